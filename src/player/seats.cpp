/*
 * Moves players between flying, watching from the map and being absent. CheckPlayersForRespawn,
 * which skips predicted steps, notices craft that have vanished, marks their pilots dead, and
 * calls FlyNextCraft once the old craft has left its row. A craft that gets home goes to
 * FlyNextCraft directly, without a death. If no craft can be taken over, the player is retired,
 * and the mission ends when nobody flies any more. A player's craft is known by its row together
 * with its serial, because the row may hold something else by now.
 */
#include "player/seats.h"

#include <algorithm>
#include <string_view>

#include "ai/pilots.h"
#include "net/player_table.h"
#include "player/reports.h"
#include "player/session.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "profile/settings.h"
#include "world/combat/ship_systems.h"
#include "world/jump_stage.h"
#include "world/message_numbers.h"
#include "world/mission/arrivals.h"
#include "world/mission/player_craft.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/scoring/group_events.h"
#include "world/world.h"

namespace {

void TellLocalPlayer(int message, const MessageArguments& arguments = {})
{
    ShowFlightMessage(message, local_flight.player, arguments);
}

// Copies a name, because the cockpit keeps only the last one that it made.
class NameCopy {
public:
    // Cuts a name off at 64 characters and stores no terminator, so the length has to go with it.
    // Views from Get point into this object and are good only while it lives.
    explicit NameCopy(std::string_view name) : length_(name.copy(text_, sizeof text_)) {}
    std::string_view Get() const { return {text_, length_}; }

private:
    char text_[64];
    std::size_t length_;
};

// ---- Who shot the player down

// Returns a player's name if the local player may know who that is, else what the craft is.
std::string_view ComposeKillerName(int row)
{
    const bool is_concealed = IsConcealed(row, local_flight.player);
    const int pilot = world.objects[row].player;
    if (!is_concealed && pilot >= 0) return GetNetPlayerName(pilot);
    const bool hides_group = is_concealed && world.header.IsMelee();
    return FormatObjectName(row, hides_group ? kTypeAlone : kTypeAndGroup);
}

void NameKiller(int row, int credited_player)
{
    constexpr int kDestroyedBy = 398, kCreditTo = 399;
    const int credited_row = credited_player < 0 ? -1 : world.players[credited_player].craft_row;
    // Copied because ComposeKillerName below may write a second name over the first before the
    // message is shown.
    const NameCopy killer(local_flight.active_players <= 1 ? FormatObjectName(row, kTypeAndGroup)
                                                           : ComposeKillerName(row));
    // Credit goes to another player only in a game of several, if he still has a craft and didn't
    // strike the last blow himself.
    if (local_flight.active_players <= 1 || !IsCraft(credited_row) || credited_row == row)
        TellLocalPlayer(kDestroyedBy, {killer.Get()});
    else
        TellLocalPlayer(kCreditTo, {killer.Get(), ComposeKillerName(credited_row)});
}

// ---- Another craft

// Tells the other players that this one is out.
void AnnouncePlayerOut(int slot)
{
    constexpr int kIsOut = 381, kStillFly = 382, kYouAlone = 383;
    if (slot == local_flight.player) return;
    TellLocalPlayer(kIsOut, {GetNetPlayerName(slot)});
    if (GetOwnPlayer().state != PlayerState::Flying) return;
    // The player who is out must have been retired already, or he would be counted here. If two of
    // three still fly, the text gives 2; a count of 1 is the local player himself.
    const int flying = CountFlyingPlayers();
    if (flying == 1)
        TellLocalPlayer(kYouAlone);
    else
        TellLocalPlayer(kStillFly, {flying});
}

void FlyNextCraft(int slot, int message)
{
    // Comes first, so that the takeover below can find craft that the wave brings.
    SendWaveForPlayer(world.players[slot].flight_group);
    if (TakeOverFlightGroupCraft(slot, -1, 0)) {
        if (slot == local_flight.player) ShowOwnCraftMessage(message);
    } else {
        RetirePlayer(slot);
        AnnouncePlayerOut(slot);
    }
}

// Says whether the player's craft is still in its row, even if only as a wreck or an explosion.
bool IsHisCraftThere(const PlayerRecord& player)
{
    return IsInUse(player.craft_row) && world.objects[player.craft_row].serial ==
                                            static_cast<std::uint16_t>(player.craft_serial);
}

// Says whether the player's craft has gone without being shot down: it was carried away, or has
// blown itself up.
bool HasLostCraft(const PlayerRecord& player)
{
    // Players who were shot down are left out by the dead flag, and those on the map by map_mode;
    // CheckSpectator sees to the latter.
    return player.state == PlayerState::Flying && !player.dead && !player.map_mode &&
           player.craft_row >= 0 && !(IsCraft(player.craft_row) && IsHisCraftThere(player));
}

bool PlayerHasCraftLeft(int slot)
{
    for (int row = 0; row < kCraftRows; ++row)
        if (CanBeTaken(row, slot)) return true;
    return false;
}

// Takes out a player who watches the map, once no craft is left to go back to.
void CheckSpectator(int slot)
{
    if (PlayerHasCraftLeft(slot)) return;
    // A wave is sent for only when nothing is left, and the search is repeated because it may have
    // brought a craft.
    SendWaveForPlayer(world.players[slot].flight_group);
    if (PlayerHasCraftLeft(slot)) return;
    RetirePlayer(slot);
    AnnouncePlayerOut(slot);
}

bool HasDroppedOut(int slot)
{
    const auto& dropped_at = local_flight.dropped_at[slot];
    // DropPlayer makes the slot absent, so the first test keeps him from being dropped again in
    // the next step. The drop waits for the server's clock to reach the noted tick.
    return world.players[slot].state != PlayerState::Absent && dropped_at &&
           flight_clock.server_tick >= *dropped_at;
}

void DropPlayer(int slot)
{
    ReleasePlayerCraft(slot);
    LeaveSession(slot);
    TellLocalPlayer(kMessageHasLeft, {GetNetPlayerName(slot)});
}

// ---- The jump

void NameWaysHome(int slot)
{
    constexpr int kOneWay = 110, kTwoWays = 111;
    int ships[2], count = 0;
    for (int home = 0; home < 2; ++home) {
        const GroupLink& link = world.groups[world.players[slot].flight_group].departure[home];
        const int ship = link.on ? FindFlightGroupLeader(link.group) : kNoRow;
        // Filled without gaps: if only the second home has a ship, it becomes ships[0] and the
        // message for one way is used.
        if (ship != kNoRow) ships[count++] = ship;
    }
    if (count == 0) return;
    const NameCopy first(FormatCraftName(ships[0]));
    if (count == 1)
        ShowFlightMessage(kOneWay, slot, {first.Get()});
    else
        ShowFlightMessage(kTwoWays, slot, {first.Get(), FormatCraftName(ships[1])});
}

// Says whether an enemy ship that still works keeps the player from jumping.
bool IsDriveHeld(const PlayerRecord& player)
{
    constexpr int kBlockaders[] = {kBarbican, kBoom};
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && std::ranges::count(kBlockaders, +world.objects[row].type) &&
            world.extensions[row].iff != player.side && !world.craft[row].IsDisabled())
            return true;
    return false;
}

void BeginJump(int slot)
{
    constexpr int kBegins = 106, kPlayerJumps = 113;
    PlayerRecord& player = world.players[slot];
    const bool is_local = slot == local_flight.player;
    if (is_local) ClearMessagesButChat();
    ShowFlightMessage(kBegins, slot);
    player.hyperspace_stage = kLevelling;
    player.hyperspace_ticks = 0;
    ReturnToCockpit(slot);
    world.craft[player.craft_row].throttle = 0;
    if (CanChangeTrim(player.craft_row)) ChangeTrim(slot, true);
    if (!is_local) TellLocalPlayer(kPlayerJumps, {GetNetPlayerName(slot)});
}

}  // namespace

// A dead player who waits for his next craft is counted, because KillPlayer leaves his state at
// Flying.
int CountFlyingPlayers()
{
    return static_cast<int>(std::ranges::count_if(world.players, [](const PlayerRecord& player) {
        return player.state == PlayerState::Flying;
    }));
}

void SilenceCraft(int slot)
{
    UpdateBeamWeaponLoop(false, slot);
    StopJumpSounds(slot);
    if (slot == local_flight.player) UpdateIncomingLockTone(kNoLock);
}

void KillPlayer(int slot, int killer_row, int credited_player)
{
    constexpr int kOwnEnd = 41;
    PlayerRecord& player = world.players[slot];
    const bool is_local = slot == local_flight.player;
    player.hyperspace_stage = kNoJump;
    player.dead = 1;
    if (is_local) ClearMessagesButChat();
    if (player.map_mode) return;

    // The craft's row must be valid here, as it is read for the camera's place. With steers_camera
    // set below, the stick moves the view and no longer the craft.
    player.camera_position = world.extensions[player.craft_row].previous;
    player.view_object = kNoRow;
    player.external_view = player.steers_camera = 1;
    player.target_view = 0;
    player.look_pitch = player.look_yaw = 0;
    SilenceCraft(slot);
    PlaySoundEffect(kOwnEnd, kInCockpit, slot);
    SetPlayerView(PlayerView::Outside, slot);
    if (is_local && IsCraft(killer_row)) NameKiller(killer_row, credited_player);
}

void RetirePlayer(int slot)
{
    PlayerRecord& player = world.players[slot];
    player.state = PlayerState::Out;
    // He is already out, so he isn't counted. Zero means that nobody else flies, and the rest of
    // his record is left as it is.
    if (CountFlyingPlayers() == 0) {
        world.mission.over = 1;
        return;
    }
    // With the flag cleared and no row, the respawn check finds nothing more to do for him.
    player.dead = 0;
    player.craft_row = -1;
    ShowMapToPlayer(slot);
}

void CheckPlayersForRespawn()
{
    constexpr int kLostCraft = 290;
    if (step.predicting) return;
    for (int slot = 0; slot < kPlayers; ++slot) {
        const PlayerRecord& player = world.players[slot];
        if (player.state == PlayerState::Absent) continue;
        if (HasLostCraft(player)) {
            KeepCraftSettings(slot);
            KillPlayer(slot);
        }
        // KillPlayer above may just have set this, so a craft that has vanished is replaced in the
        // same pass, while one that was shot down waits until its wreck has left the row.
        if (player.dead) {
            if (player.craft_row >= 0 && !IsHisCraftThere(player)) FlyNextCraft(slot, kLostCraft);
        } else if (player.map_mode && player.state != PlayerState::Out) {
            CheckSpectator(slot);
        }
    }
    for (int slot = 0; slot < kPlayers; ++slot)
        if (HasDroppedOut(slot)) DropPlayer(slot);
}

void TakeCraftHome(int slot, GroupEvent how, int next_craft_message)
{
    // A craft with a point value of 5 brings 200 points.
    constexpr int kPointsPerValue = 40;
    PlayerRecord& player = world.players[slot];
    const int row = player.craft_row;
    const FlightGroupRecord& group = GetGroupOf(row);
    RecordCraftRemoved(row, how);
    // No points where a setting changes the number of craft, or where they never run out.
    if (!world.header.IsMelee() && world.mission.craft_waves == CraftWaves::AsPlanned &&
        group.waves != kEndlessWaves)
        player.score += kPointsPerValue * GetCraftType(world.craft[row]).point_value;
    SilenceCraft(slot);
    // This empties the row, so the record and the points, which read the craft, have to come
    // before it.
    world.objects[row].type = kNoObject;
    KeepCraftSettings(slot);
    // A stage left over from the jump would keep him from steering his next craft.
    player.hyperspace_stage = kNoJump;
    FlyNextCraft(slot, next_craft_message);
}

void LeaveSession(int slot)
{
    PlayerRecord& player = world.players[slot];
    const bool is_local = slot == local_flight.player;
    if (is_local) world.mission.over = 1;
    player.state = PlayerState::Absent;
    NoteActivePlayers();
    if (player.net_player_id != GetHostPlayerId()) MarkPlayerGone(slot);
    if (is_local && IsNetHost()) SendQuitMessage();
}

bool CanChangeTrim(int row)
{
    constexpr int kFoldingTypes[] = {kHackle, kSwivel};
    return std::ranges::count(kFoldingTypes, +world.objects[row].type) != 0;
}

void ChangeTrim(int slot, bool to_cruise)
{
    constexpr int kMotor = 85;
    std::uint8_t& trim = world.craft[world.players[slot].craft_row].trim;
    if (to_cruise == ((trim & kCruiseTrim) != 0)) return;
    // Flips the cruise bit and marks the change as under way: 0 becomes 3, and 2 becomes 1.
    trim = static_cast<std::uint8_t>((trim ^ kCruiseTrim) | kTrimChanges);
    PlaySoundEffect(kMotor, kInCockpit, slot);
}

void EngageHyperspace(int slot)
{
    constexpr int kDriveHeld = 109;
    PlayerRecord& player = world.players[slot];
    if (step.predicting || !IsCraft(player.craft_row)) return;
    step.sound_gate = SoundGate::ForGood;  // no predicted step has played the motor's sound yet
    const CraftRecord& craft = world.craft[player.craft_row];
    // The player of a craft without a drive is told which ships can take him home; a drive that is
    // fitted but broken gets a report further down.
    if (!(craft.systems_fitted & kJumpDriveBit)) return NameWaysHome(slot);
    if (world.mission.course_on) {  // there the jump only ends the mission
        world.mission.over = 1;
        player.state = PlayerState::Out;
    } else if (!(craft.systems_working & kJumpDriveBit)) {
        ReportSystem(GetSystemText(kJumpDriveBit), slot);
    } else if (IsDriveHeld(player)) {
        ShowFlightMessage(kDriveHeld, slot);
    } else {
        BeginJump(slot);
    }
}
