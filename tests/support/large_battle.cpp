#include "support/large_battle.h"

#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

constexpr int kObjects = 200;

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
)";

// Spread over the whole view, the larger the farther away.
Vector32 ChoosePlace(int number, int size)
{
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
    return count + 1;
}

void AddObjects(int count)
{
    constexpr int kShots = 100, kExplosions = 12, kDebris = 14, kMines = 20;
    const auto add = [&](int amount, int type, int types, int frame, int object_class = -1) {
        for (int i = 0; i < amount; ++i, ++count)
            FlightScene::Add(type + i % types, ChoosePlace(count, 400), frame, object_class);
    };
    add(kShots, 137, 6, 0, kPlayerShotClass);
    add(kExplosions, 127, 4, 4);
    add(kDebris, 93, 5, 0);
    add(kMines, 75, 3, 0);
    add(kObjects - count, 100, 3, 0);
}

}  // namespace

LargeBattle::LargeBattle(int bytes_per_pixel) : FlightScene(kFleets, bytes_per_pixel)
{
    AddObjects(PlaceFleets());
    Place(world.players[0].craft_row, {});
    LookFrom({});
}
