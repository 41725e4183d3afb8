/*
 * Takes a player's craft out of the mission in two stages, both run from one update. Levelling
 * turns the craft north and brakes it, and hands over to the jump once it is level and five
 * seconds have passed. The first update of the jump looks for obstacles and may give up; otherwise
 * the craft is pushed north until TakeCraftHome ends the flight. Both stages share
 * hyperspace_stage and hyperspace_ticks in the player's record, and the ticks are added before the
 * stage is looked at.
 */
#include "player/hyperspace_exit.h"

#include <cstdlib>

#include "player/seats.h"
#include "world/jump_stage.h"
#include "world/objects/craft_motion.h"
#include "world/objects/object_motion.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kStageTicks = 5 * kTicksPerSecond;

// Turns the craft to the north, where every jump goes.
void LevelOut(PlayerRecord& player, int row)
{
    constexpr int kRollPerTick = 32, kTurnPerTick = 16, kBraking = 200;
    SpaceObject& object = world.objects[row];
    object.roll = TurnToward(object.roll, 0, kRollPerTick * step.ticks);
    object.heading = TurnToward(object.heading, 0, kTurnPerTick * step.ticks);
    object.pitch = TurnToward(object.pitch, kLevel, kTurnPerTick * step.ticks);
    world.extensions[row].MarkTurned();
    world.craft[row].pitch_command = static_cast<std::int16_t>(object.pitch);
    Decelerate(row, kBraking);

    const bool is_level = object.roll == 0 && object.heading == 0 && object.pitch == kLevel;
    if (!is_level || player.hyperspace_ticks < kStageTicks) return;
    player.hyperspace_stage = kJumping;
    // The count starts again at zero, so the next update finds exactly one step in it and knows
    // that the jump has just begun.
    player.hyperspace_ticks = 0;
}

bool IsInTheWay(int row, int other)
{
    constexpr int kFarthest = 0x3ffff;
    if (!IsInUse(other)) return false;
    const Vector32 way = world.objects[other].position - world.objects[row].position;
    const int room =
        object_types[world.objects[row].type].size + object_types[world.objects[other].type].size;
    return std::abs(way.x) < room && std::abs(way.z) < room && way.y > 0 && way.y <= kFarthest;
}

bool IsWayBlocked(int row)
{
    for (int other = 0; other < kObjectRows; ++other) {
        if (other == kCraftRows) other = kExtraBase;  // shots and debris block nothing
        if (IsInTheWay(row, other)) return true;
    }
    return false;
}

void GiveUpJump(PlayerRecord& player, int row)
{
    constexpr int kWayIsBlocked = 112, kSpeedAfterwards = 10;
    const int slot = world.objects[row].player;
    ShowFlightMessage(kWayIsBlocked, slot);
    PlaySoundEffect(IsTovanFighter(world.objects[row].type) ? kSoundTovanAlert : kSoundAlert,
                    kInCockpit, slot);
    player.hyperspace_stage = kNoJump;
    world.extensions[row].speed = kSpeedAfterwards;
}

// Needs fewer than kStageTicks on the count, or second would run past the five rates. The first
// second has no extra push; in the fifth, a step of 2 ticks adds 4 * 2 * 224 = 1792.
void RunUp(const PlayerRecord& player, int row)
{
    constexpr int kRates[] = {10, 25, 50, 100, 1000};  // by second
    constexpr int kPushPerTick = 224;                  // more with each second
    const int second = player.hyperspace_ticks / kTicksPerSecond;
    Accelerate(row, kRates[second]);
    MoveObjectBy(row, {0, second * step.ticks * kPushPerTick, 0});
}

}  // namespace

void UpdatePlayerHyperspaceExit(int slot)
{
    constexpr int kJumpBegins = 108, kFliesNextCraft = 291;
    PlayerRecord& player = world.players[slot];
    const int row = player.craft_row;
    if (!GetCraft(row)) return;
    if (world.craft[row].state != CraftState::Flying) player.hyperspace_stage = kNoJump;
    player.hyperspace_ticks += step.ticks;
    if (player.hyperspace_stage == kLevelling) {
        LevelOut(player, row);
    } else if (player.hyperspace_stage == kJumping) {
        const bool has_just_begun = player.hyperspace_ticks <= step.ticks;
        if (player.hyperspace_ticks >= kStageTicks) {
            TakeCraftHome(slot, kEventLeftByHyperspace, kFliesNextCraft);
        } else if (has_just_begun && IsWayBlocked(row)) {
            GiveUpJump(player, row);
        } else {
            if (has_just_begun) ShowFlightMessage(kJumpBegins, slot);
            RunUp(player, row);
        }
    }
}
