/*
 * Puts a small craft near a large one and checks what the ship does to it: turret fire, burning
 * exhaust and guns held near the hangar. Each test starts the same mission, places the craft by
 * hand and calls the routines for one step directly. Shots are looked for in their rows of the
 * shared world, so a test that counts them again has to free those rows in between.
 */
#include "world/combat/large_craft.h"

#include "model/model.h"
#include "support/battle.h"
#include "world/combat/craft_systems.h"
#include "world/combat/damage.h"
#include "world/combat/weapons.h"
#include "world/contacts/hit_code.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"

namespace {

constexpr const char* kVisit = R"(
[group Tench]
craft Hackle
side tovan
team 0
player 1
order patrol
[group Perch]
craft Cloister
side kelmarin
team 1
rank ace
order hold)";

// The offset is turned with the craft and added to its position, so the craft must be in place
// before this is called.
Vector32 GetWorldPoint(int row, const Vector32& in_model)
{
    return world.objects[row].position + ModelToWorld(row, in_model);
}

int CountShots()
{
    int shots = 0;
    for (int row = kComputerShotBase; row < kShotEnd; ++row) shots += IsInUse(row);
    return shots;
}

TEST_F(Battle, TurretsFireAtWhatTheySee)
{
    Start(kVisit, 1);
    const int ship = FindCraft("Perch"), visitor = FindCraft("Tench");
    // With the ship turned, a point in its model and the same point in the world differ, so a turn
    // left out would show.
    Place(ship, {0, 0, 0}, 0x3000);
    CraftRecord& craft = world.craft[ship];
    const CraftTypeRecord& type = GetCraftType(craft);
    ASSERT_EQ(craft.hardpoint[0].kind, kTurretHardpoint);
    const Vector32 mount = type.guns[0].position;
    // The type's table has its axes in another order than the model: {10, 20, 30} there is {10,
    // -30, 20} here. The hangar point further down is converted in the same way.
    const Vector32 turret = {mount.x, -mount.z, mount.y};
    // The visitor is straight out from the turret, or on the other side of the hull.
    const int out = turret.z > 0 ? 1 : -1;
    const struct {
        const char* where;
        Vector32 visitor;
        int shots;
    } cases[] = {
        {"before the muzzle", {turret.x, turret.y, turret.z + out * 20000}, 1},
        {"behind the hull", {0, 0, -out * 20000}, 0},
        {"too far away", {turret.x, turret.y, turret.z + out * 82000}, 0},
    };
    for (const auto& [where, place, shots] : cases) {
        Place(visitor, GetWorldPoint(ship, place));
        // At 0 the turret may fire at once; the 59 that follows holds back the second call.
        craft.hardpoint[0].charge = 0;
        FireTurret(ship, 0, visitor);
        EXPECT_EQ(CountShots(), shots) << where;
        EXPECT_EQ(craft.hardpoint[0].charge, 59) << where;  // it loads again in any case
        FireTurret(ship, 0, visitor);
        EXPECT_EQ(CountShots(), shots) << where;
        if (shots) {  // it flies toward the visitor
            const int shot = kComputerShotBase;
            const Vector32 way = world.objects[visitor].position - world.extensions[shot].previous;
            const Direction aim = VectorToAngles(way);
            EXPECT_EQ(world.objects[shot].heading, aim.heading);
            EXPECT_EQ(world.objects[shot].pitch, aim.pitch);
            // Frees the row, so that the next case counts from zero and its shot lands in the
            // first row again.
            world.objects[shot].type = 0;
        }
    }
    // The place that drew a shot before stays quiet now, which leaves the broken component as the
    // reason.
    Place(visitor, GetWorldPoint(ship, cases[0].visitor));
    craft.hardpoint[0].charge = 0;
    craft.component_strength[type.guns[0].component] = 0;
    FireTurret(ship, 0, visitor);
    EXPECT_EQ(CountShots(), 0);
}

TEST_F(Battle, TheTurretsOfAWreckAreSilent)
{
    Start(kVisit, 1);
    const int ship = FindCraft("Perch"), visitor = FindCraft("Tench");
    Place(ship, {0, 0, 0});
    CraftRecord& craft = world.craft[ship];
    for (const int hull_left : {1, 0}) {
        // One place on each side of the hull, since a turret doesn't fire through its own ship.
        for (const int height : {-20000, 20000}) {
            Place(visitor, {0, 0, height});
            for (int slot = 0; slot < craft.gun_count; ++slot) {
                craft.hardpoint[slot].charge = 0;
                if (hull_left)
                    craft.hardpoint_target[slot].row = static_cast<std::int16_t>(visitor);
            }
            UpdateCraftSystems();
        }
        EXPECT_EQ(CountShots() != 0, hull_left != 0);
        for (int row = kComputerShotBase; row < kShotEnd; ++row) world.objects[row].type = 0;
        craft.front_shield = 0;
        // One point short of the hull's strength, so that a single hit makes the ship a wreck for
        // the second pass.
        craft.hull_damage = craft.hull_strength - 1;
        ApplyDamage(ship, kHitAsWhole, visitor, 0);
        EXPECT_EQ(craft.state, CraftState::Dying);
    }
}

TEST_F(Battle, ExhaustBurnsMostAtTheNozzle)
{
    Start(kVisit, 1);
    const int ship = FindCraft("Perch"), visitor = FindCraft("Tench");
    const int type = world.objects[ship].type;
    int engine = 0;
    while (GetComponentType(type, engine) != kEngine) ++engine;
    const ModelPoint centre = GetComponentCentre(type, engine);
    // The stern lies toward larger y, so the engine's greatest y is the nozzle and a negative
    // distance leads ahead of the ship.
    const int nozzle = GetComponentMax(type, engine).y;
    const auto burn = [&](int behind) {
        Place(visitor, GetWorldPoint(ship, {centre.x, nozzle + behind, centre.z}));
        // Cleared on each call, so that the result comes from this place alone.
        world.players[0].hazard_strength = 0;
        BurnInExhaust(visitor, ship);
        return +world.players[0].hazard_strength;
    };
    const int near = burn(100), far = burn(6 * GetComponentLargestSize(type, engine));
    EXPECT_GT(near, far);
    EXPECT_GT(far, 0);
    EXPECT_EQ(world.players[0].hazard_object, ship);
    EXPECT_EQ(burn(2 * object_types[type].size), 0);
    EXPECT_EQ(burn(-object_types[type].size), 0);  // ahead of the bow
}

TEST_F(Battle, AHostileHangarSilencesTheGuns)
{
    Start(kVisit, 1);
    const int ship = FindCraft("Perch"), visitor = FindCraft("Tench");
    const Vector32 gate = GetCraftType(world.craft[ship]).hangar_point;
    Place(visitor, GetWorldPoint(ship, {gate.x, -gate.z, gate.y}));
    step.ticks = 29;
    UpdateCraftSystems();
    FirePrimaryForPlayer(0);
    EXPECT_FALSE(IsInUse(kShotBase));
    EXPECT_TRUE(WasShown(kMessageGunsHeldByBeam));
    // Far from the gate, the next update frees the guns again.
    Place(visitor, {200000, 0, 0});
    UpdateCraftSystems();
    FirePrimaryForPlayer(0);
    EXPECT_TRUE(IsInUse(kShotBase));
}

}  // namespace
