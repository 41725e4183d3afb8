/*
 * Moves craft between a player and the computer and carries the player's settings from one to the
 * next. ReleasePlayerCraft copies the settings into the player's record, then gives the craft its
 * group's orders or lets it drift. TakeOverFlightGroupCraft finds a craft of the player's groups
 * and writes the saved settings into it. A player and his craft are linked from both sides, by the
 * object's player and the player's craft row, so both change together. A change of craft needs the
 * release first, because the take-over only reads what was saved.
 */
#include "world/mission/player_craft.h"

#include <algorithm>

#include "ai/pilots.h"
#include "ai/target_search.h"
#include "player/seats.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "profile/pilot_record.h"
#include "world/combat/craft_systems.h"
#include "world/combat/weapons.h"
#include "world/contacts/threat_lists.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kComputer = -1;  // in place of a player

int FindOwnCraft(int slot, int start_row, int serial)
{
    // A serial of 0 asks for no particular craft and skips this search.
    for (int row = 0; serial && row < kCraftRows; ++row)
        if (CanBeTaken(row, slot) && world.objects[row].serial == serial) return row;
    // Starts behind start_row and wraps round, so start_row itself is tried last: from row 3 the
    // order is 4, 5 and so on, then 0 to 3. With -1 it runs from row 0 to the last.
    for (int i = 1; i <= kCraftRows; ++i) {
        const int row = (start_row + i) % kCraftRows;
        if (CanBeTaken(row, slot)) return row;
    }
    return kNoRow;
}

void ChangeOwner(int row, int slot)
{
    world.objects[row].player = slot;
    world.extensions[row].MarkTurned();
    RefreshThreatLists(row);
}

// Shares out the shield, which the computer has kept all in front.
void SplitShields(CraftRecord& craft, int mode)
{
    // The old rear shield is overwritten, not added, so all strength must be in front beforehand.
    // With a maximum of 100 and a total of 150, front and rear become 100 and 50 for kFrontAlone,
    // 75 and 75 for kEven, and 50 and 100 otherwise. An odd point goes to the front when even.
    const std::int32_t full = GetShieldMaximum(craft), total = craft.front_shield;
    craft.front_shield = mode == kFrontAlone ? std::min(total, full)
                         : mode == kEven     ? total - total / 2
                                             : std::max(total - full, 0);
    craft.rear_shield = total - craft.front_shield;
    craft.shield_mode = static_cast<std::uint8_t>(mode);
}

void RestoreCraftSettings(CraftRecord& craft, const PlayerRecord& player)
{
    const CraftTypeRecord& type = GetCraftType(craft);
    for (int bank : {0, 1}) {
        craft.fire_mode[bank] = player.fire_mode[bank];
        craft.burst_left[bank] = 0;
        craft.bank_cooldown[bank] = 0;
        craft.bank_ready_at[bank] = 0;
        if (type.bank_mode[bank] != kTurretBank)
            craft.bank_first_gun[bank] = type.bank_first_gun[bank];
        // Which tube is next belongs to the craft and stays; the mode comes from the player, whose
        // record holds the fire mode bits alone.
        craft.launcher_mode[bank] =
            (craft.launcher_mode[bank] & kSecondTubeNext) | player.launcher_mode[bank];
    }
    craft.gun_recharge = player.gun_recharge;
    craft.shield_recharge = player.shield_recharge;
    craft.beam_recharge = player.beam_recharge;
}

void ClearControls(PlayerRecord& player)
{
    player.roll_mode = player.turn_rate_x = player.turn_rate_y = 0;
    player.prev_buttons = player.hold_ticks = 0;
}

// A player without a target gets that of his last craft, if it still flies.
void TakeTargetOf(int old_row, int old_serial, int slot)
{
    PlayerRecord& player = world.players[slot];
    if (player.target == player.craft_row) player.target = kNoRow;
    // A row can be used again by another craft, so the serial must match too.
    if (player.target == kNoRow && IsCraft(old_row) &&
        world.objects[old_row].serial == old_serial) {
        const CraftRecord& old = world.craft[old_row];
        const int target = old.ordered_target != kNoRow ? old.ordered_target : old.target_word;
        // Words from kStartPointWord up name start points, not objects, and cannot become a
        // player's target.
        if (target < kStartPointWord && target != player.craft_row) {
            player.target = static_cast<std::uint16_t>(target);
            player.target_component = 0;
        }
    }
    ValidatePlayerTarget(slot);
}

// The craft follows its group's orders. It goes on with the player's target if they allow that.
void GiveOrders(int row, int target)
{
    CraftRecord& craft = world.craft[row];
    const MissionOrder& order = GetGroupOf(row).orders[0];
    const BuiltinPlan plan = GetLeaderPlan(order.code);
    craft.mission_plan = GetPlanSlot(plan);
    craft.current_order = craft.got_signal = 0;
    craft.throttle = GetStartThrottle(order);
    // The speed is set to fit the new throttle at once, not approached from the player's last
    // speed.
    world.extensions[row].speed = ScaleByFraction(GetCraftType(craft).top_speed, craft.throttle);
    StartCraftPlan(row, plan);
    const bool is_craft_or_mine = GetCraft(target) || target >= kExtraBase;
    if (!is_craft_or_mine || !IsInUse(target) || !IsHostile(row, target)) return;
    // The player's target is kept only if one of the group's orders names it; otherwise the plan
    // goes on without it.
    for (int i = 0; i < kOrdersInTurn; ++i)
        if (IsOrderTarget(row, i, target))
            craft.ordered_target = static_cast<std::uint16_t>(target);
}

void LeaveDrifting(int row)
{
    CraftRecord& craft = world.craft[row];
    StartCraftPlan(row, BuiltinPlan::nullpln);
    craft.climb_mode = craft.descent_mode = 0;
    craft.pitch_mode = craft.roll_mode = craft.heading_mode = 0;
}

// Begins the player's time in a craft: he looks ahead, and no question or line of chat is open.
void ResetSeat(int slot)
{
    PlayerRecord& player = world.players[slot];
    // The caller must have set craft_row already, as the eye and the view are taken from it.
    const int row = player.craft_row;
    local_flight.player_countdowns[slot] = {};
    player.chat_length = player.chat_mode = 0;
    player.prompt_kind = 0;  // the question has left the screen
    player.eye_offset = GetEyeOffset(row);
    player.previous_eye_offset = player.eye_offset;
    player.view_object = static_cast<std::uint16_t>(row);
    player.look_pitch = player.look_yaw = 0;
    player.look_base = 0;
    player.camera_distance = 1024;
    ResetPlayerView(player.cockpit_choice, slot);
}

}  // namespace

// Who flies the craft now is not asked, so a player's own craft passes as well.
bool CanBeTaken(int row, int slot)
{
    return IsCraftPresent(row) && world.craft[row].state != CraftState::JumpingOut &&
           GetGroupOf(row).player_slot == slot;
}

void ResetPlayer(int slot)
{
    PlayerRecord& player = world.players[slot];
    player.target = player.last_target = kNoRow;
    player.target_component = player.last_component = kNoComponent;
    for (int i = 0; i < 4; ++i) player.target_memory[i] = kNoRow;
    player.markers_on = 1;
    player.warhead_lock_state = player.selected_bank = 0;
    player.weapon_mode = kGunsChosen;
    player.hazard_object = kNoRow;
    player.hazard_strength = 0;
    // Each pair is two presets: the first has a third of the throttle and neutral recharge, the
    // second full throttle and high gun recharge.
    player.energy_presets = {.throttle = {kFullThrottle / 3, kFullThrottle},
                             .gun_recharge = {kRechargeNeutral, kRechargeHigh},
                             .shield_recharge = {kRechargeNeutral, kRechargeNeutral},
                             .beam_recharge = {kRechargeNeutral, kRechargeNeutral}};
    player.prompt_kind = player.cockpit_choice = 0;
    player.dead = player.map_mode = player.hyperspace_stage = 0;
    player.chat_line[0] = player.chat_line[1] = 0;
    player.chat_length = player.chat_mode = 0;
    if (IsCraft(player.craft_row))
        ResetSeat(slot);
    else
        ResetPlayerView(PlayerView::Cockpit, slot);
}

Vector32 GetEyeOffset(int row)
{
    const std::int16_t(&eye)[2] = GetCraftType(world.craft[row]).eye_offset;
    // The offset turns with the craft, so it holds only for the craft's present attitude.
    return ObjectLocalToWorld(row, 0, eye[0], eye[1]);
}

bool TakeOverFlightGroupCraft(int slot, int start_row, int serial)
{
    const int row = FindOwnCraft(slot, start_row, serial);
    // Nothing has been changed yet, so a failed search leaves player and craft as they were.
    if (row == kNoRow) return false;
    PlayerRecord& player = world.players[slot];
    CraftRecord& craft = world.craft[row];
    const bool is_his_last = serial && world.objects[row].serial == serial;
    const bool changes_craft = start_row >= 0;  // he has left one, and lost none
    const int old_row = is_his_last ? row : changes_craft ? start_row : +player.craft_row;
    // Read before the new serial replaces it below; TakeTargetOf needs the old one.
    const int old_serial = player.craft_serial;

    ChangeOwner(row, slot);
    RestoreCraftSettings(craft, player);
    SplitShields(craft, player.shield_mode);
    // After a loss the new craft keeps its own throttle; otherwise the player's saved one goes
    // with him.
    if (changes_craft || is_his_last) craft.throttle = player.throttle;
    craft.plan = GetPlanSlot(BuiltinPlan::nullpln);

    player.craft_row = row;
    player.craft_serial = world.objects[row].serial;
    player.saved_serial = 0;  // the craft has moved on since he last flew it
    player.dead = player.map_mode = 0;
    player.steers_camera = player.external_view = player.target_view = 0;
    ClearControls(player);
    player.last_target = kNoRow;  // the search for targets begins anew
    TakeTargetOf(old_row, old_serial, slot);
    LoseLock(slot);  // the craft's lock may be on another target
    // Cleared only after TakeTargetOf, which may read these words from this same craft when he
    // returns to his last one.
    craft.target_word = craft.ordered_target = kNoRow;
    ResetSeat(slot);
    if (slot == local_flight.player) PlaySoundEffect(kSoundOwnCraftTaken, row, slot);
    return true;
}

bool HasOtherCraft(int slot)
{
    int count = 0;
    for (int row = 0; row < kCraftRows; ++row) count += CanBeTaken(row, slot);
    // The craft he flies is counted too, so one alone is no other craft.
    return count > 1;
}

bool ReleasePlayerCraft(int slot, Handover handover)
{
    PlayerRecord& player = world.players[slot];
    const int row = player.craft_row;
    if (!IsCraft(row)) return false;

    const bool gets_orders = handover == Handover::ToOrders;
    // Must come first: the modes and shields are overwritten below, and without a craft row
    // nothing would be saved.
    KeepCraftSettings(slot);
    if (gets_orders && CanChangeTrim(row)) ChangeTrim(slot, false);  // cruise trim locks the guns
    ChangeOwner(row, kComputer);
    RefreshThreatListsNearby(row);
    CraftRecord& craft = world.craft[row];
    for (int bank : {0, 1}) {
        craft.fire_mode[bank] = kHoldFire;
        craft.burst_left[bank] = 0;
        craft.launcher_mode[bank] = (craft.launcher_mode[bank] & kSecondTubeNext) | kOneTube;
    }
    // Gathers the whole shield in front, as SplitShields expects when a player takes the craft
    // again.
    craft.front_shield += craft.rear_shield;
    craft.rear_shield = 0;
    craft.shield_mode = kFrontAlone;
    // The serial and the target stay in the record: the next take-over compares the serial, and
    // GiveOrders gets the target below.
    player.craft_row = -1;
    ClearControls(player);
    if (gets_orders) {
        GiveOrders(row, player.target);
    } else {
        LeaveDrifting(row);
    }
    return true;
}

void KeepCraftSettings(int slot)
{
    PlayerRecord& player = world.players[slot];
    const CraftRecord* craft = GetCraft(player.craft_row);
    // Without a craft the settings saved earlier remain.
    if (!craft) return;
    player.throttle = craft->throttle;
    player.gun_recharge = craft->gun_recharge;
    player.shield_recharge = craft->shield_recharge;
    player.beam_recharge = craft->beam_recharge;
    player.shield_mode = craft->shield_mode;
    for (int bank : {0, 1}) {
        player.fire_mode[bank] = craft->fire_mode[bank];
        player.launcher_mode[bank] = craft->launcher_mode[bank] & kFireModeBits;
    }
}

void NoteNetworkPlayers(std::span<const std::int32_t> ids)
{
    // The place in `ids` decides the slot, whatever the order of the launch slots. With ids 7, 0,
    // 9 and launch ids 9 and 7, players 0 and 2 get 7 and 9, and player 1 keeps what he had. Ids
    // beyond kPlayers are ignored.
    for (std::size_t slot = 0; slot < std::min<std::size_t>(ids.size(), kPlayers); ++slot)
        for (const LaunchSlot& launch : pilot.slots)
            if (launch.player_id != 0 && launch.player_id == ids[slot])
                world.players[slot].net_player_id = ids[slot];
}
