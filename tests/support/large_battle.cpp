/*
 * Builds a dense and repeatable battle on top of a small mission: the craft of the mission's
 * fleets are spread through the view, then shots, explosions and debris join them, and mines and
 * rocks on request. A running number ties this together, since it picks the place of each object
 * and tells how many are still wanted. So the fleets have to be placed and counted before anything
 * else is added.
 */
#include "support/large_battle.h"

#include <stdexcept>

#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

constexpr int kObjects = 200;

// A flight loads the models of mines and rocks only when its mission has such groups.
constexpr char kFleets[] = R"(
[mission]
type training
seed 21
[team 0 Tovan]
[team 1 Kelmarin]
[group Tench]
craft Hackle
player 1
[group Rudd]
craft Dredge 6
[group Dace]
craft Barb 6
[group Gauge]
craft Quoin 6
team 1
side kelmarin
[group Rasp]
craft Lancet 6
team 1
side kelmarin
[group Dray]
craft Dray 3
team 1
side kelmarin
[group Abbot]
craft Cloister
team 1
side kelmarin
[group Beacon]
craft Minster
team 1
side kelmarin
[group Shoal]
craft Seawall
[group Quay]
craft Quay
[group Guns]
craft "Gun mine"
[group Ions]
craft "Ion mine"
[group Rockets]
craft "Rocket mine"
[group Rocks]
craft "Rock field"
)";

// Spread over the whole view, the larger the farther away.
Vector32 ChoosePlace(int number, int size)
{
    // Number 1 with size 400 lies 1200 + 500 + 37 = 1737 away, at x = 11 * 1737 / 60 = 318 and z =
    // -7 * 1737 / 80 = -151. Both offsets grow with the distance, so x stays within 5/6 of it and
    // z within 5/8.
    const int distance = 3 * size + 500 + number * 37 % 4000;
    const int x = (number * 61 % 101 - 50) * distance / 60;
    const int z = (number * 43 % 101 - 50) * distance / 80;
    return {x, distance, z};
}

int PlaceFleets()
{
    int count = 0;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraft(row) || row == world.players[0].craft_row) continue;
        const int size = object_types[world.objects[row].type].size;
        FlightScene::Place(row, ChoosePlace(++count, size), static_cast<std::uint16_t>(row * 5000));
    }
    // The extra one is the player's craft, which the loop skips. It also keeps the next object
    // from getting a number that a craft has used.
    return count + 1;
}

}  // namespace

LargeBattle::LargeBattle(int bytes_per_pixel) : FlightScene(kFleets, bytes_per_pixel)
{
    constexpr int kShots = 100, kExplosions = 12, kBurning = 4;  // the frame of an explosion
    constexpr int kChips = 14, kFirstChip = 93;  // the first of five types of debris
    // The mission's own mines and rocks have done their part.
    for (int row = kExtendedRows; row < kObjectRows; ++row) world.objects[row].type = kNoObject;
    count_ = PlaceFleets();
    AddObjects(kShots, kTovanBolt, 6, 0, kPlayerShotClass);
    AddObjects(kExplosions, kSmallExplosion, 4, kBurning);
    AddObjects(kChips, kFirstChip, 5);
    Place(world.players[0].craft_row, {});
    LookFrom({});
}

void LargeBattle::AddMinesAndRocks()
{
    constexpr int kMines = 20;
    AddObjects(kMines, kGunMine, 3);
    // The mines are in count_ by now, so the rocks fill exactly what is left. A second call would
    // still add its 20 mines.
    AddObjects(kObjects - count_, kFirstRock, 3);
}

void LargeBattle::AddObjects(int amount, int first_type, int types, int frame, int object_class)
{
    constexpr int kSmall = 400;
    for (int i = 0; i < amount; ++i, ++count_) {
        // 14 chips of five types from 93 on give 93 to 96 three times and 97 twice.
        const int type = first_type + i % types;
        const ObjectTypeRecord& record = object_types[type];
        if (record.graphics_handle == kNoHandle)
            throw std::logic_error("the battle has an object that cannot be drawn");
        const int size = record.object_class == kFieldClass ? record.size : kSmall;
        Add(type, ChoosePlace(count_, size), frame, object_class);
    }
}
