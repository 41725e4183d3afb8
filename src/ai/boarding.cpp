// Boarding: fly above the other craft, dock, stay for the time that the order gives, do what the
// mission order wants done, and let go. Nobody can dock with a player who does not hold still.
#include <algorithm>
#include <cstring>
#include <utility>

#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"
#include "ai/steering.h"
#include "model/queries.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/kill_credit.h"
#include "world/sound_numbers.h"

namespace {

using enum BuiltinPlan;

// Zero tells AwaitBoardOrder that no visit waits to be dealt with. The tasks that hand over, take,
// swap, make contact or repair set another value, and that wakes the order. kReceived can
// therefore stand on a craft whose cargo has not changed.
enum CargoState : std::uint8_t { kNothing = 0, kHandedOver = 1, kReceived = 2, kRepaired = 3 };

void Say(int row, ReactionLine line)
{
    SayReactionLine(kAboutCraft, line, row, kAlways);
}

// Returns the height above the other craft's middle to which the boarder flies in this phase.
int GetDockingHeight(const AiContext& ai, int row, BoardingPhase phase)
{
    // Stands in where the sum below falls under the other craft's middle.
    constexpr int kFarAbove = 0x7000;
    const DockPoints& other = GetCraftType(world.craft[row]).dock_points;
    const DockPoints& own = GetCraftType(ai.craft).dock_points;
    const bool other_is_small = IsLighterThanTransport(world.objects[row].object_class);
    const bool is_small = IsLighterThanTransport(ai.object.object_class);
    // The height lies between a point on the other craft and one on the boarder. A small craft on
    // either side selects the other's `from_small`, but the boarder's own point depends only on
    // the other's size.
    const int docked = (other_is_small || is_small ? other.from_small : other.from_big) -
                       (other_is_small ? own.to_small : own.to_big);
    if (phase == kDocking) return docked;

    // Between two big craft with `from_big` 0x600 and `to_big` -0x200, `docked` is 0x800 and
    // `room` 2 * 0x800 + 0x600 = 0x1600, so the approach ends at 0x1e00.
    const int room = 2 * (other.from_big - own.to_big) + (other_is_small ? 0 : other.from_big);
    return docked + room >= 0 ? docked + room : kFarAbove;  // never from below
}

Vector32 GetDockingPoint(const AiContext& ai, int row, BoardingPhase phase)
{
    // What has no craft record has no dock points either. The boarder stops 50 m above it, then
    // comes down to about 3 m, measured along the world's axes and not the object's.
    if (!GetCraft(row))
        return world.objects[row].position + Vector32{0, 0, phase == kDocking ? 0x80 : 0x800};
    const int ahead = GetCraftType(world.craft[row]).dock_points.ahead;
    return GetPlaceOn(row, {0, GetDockingHeight(ai, row, phase), ahead});
}

bool IsMovingPlayer(int row)
{
    // GetCraft stands first because rows without a craft record must not get as far as the other
    // tests. The slightest speed counts as moving.
    return GetCraft(row) && world.objects[row].IsFlownByPlayer() &&
           world.extensions[row].speed != 0;
}

// ---- Approach and docking

void AskToHoldStill(const AiContext& ai, int player)
{
    // Approach comes here on each call while the player moves, so a message that still waits in
    // the queue must not be added again.
    if (IsMessageQueued(kMessageHoldStill)) return;
    ShowFlightMessage(kMessageHoldStill, player, {}, {.side = ai.flight_group.iff});
    PlaySoundEffect(kSoundAlert, kInCockpit, player);
}

void Approach(AiContext& ai, int row)
{
    // Worked out anew on each call, so that the boarder follows a craft that is under way.
    ai.craft.target_point = GetDockingPoint(ai, row, kApproaching);
    const Direction aim = SteerTowardPoint(ai);
    if (aim.distance > 0x800) {
        // A point inside the turning circle cannot be reached by flying on, so the boarder stops
        // and turns first. Otherwise it flies at half throttle beyond 200 m, and at a quarter from
        // there down to 50 m.
        ai.craft.throttle = IsInsideTurn(ai, aim)   ? 0
                            : aim.distance > 0x2000 ? kHalfThrottle
                                                    : kQuarterThrottle;
    } else if (IsMovingPlayer(row)) {
        // The phase stays at kApproaching until the player's speed is zero. Docking must not begin
        // earlier, because AbortBoardOrder gives up on a moving player in the later phases.
        AskToHoldStill(ai, world.objects[row].player);
    } else {
        ai.craft.throttle = 0;
        ai.craft.manoeuvre_phase = kDocking;
    }
}

// Sets a goal only for those axes that still differ, and turns at half rate. PullAlongside calls
// it again and again while it closes in, but does not wait for the turn to end before it docks.
void MatchAttitude(AiContext& ai, int row)
{
    const SpaceObject& other = world.objects[row];
    const bool has_attitude = GetCraft(row) != nullptr;  // what is no craft lies level
    const std::uint16_t roll = has_attitude ? other.roll : 0;
    const std::uint16_t heading = has_attitude ? other.heading : 0;
    const std::uint16_t pitch = has_attitude ? std::uint16_t{other.pitch} : kLevel;
    if (ai.object.roll != roll) {
        RollTo(ai.craft, roll);
        ai.craft.roll_effort = kHalfRate;
    }
    if (ai.object.heading != heading) {
        ai.craft.heading_mode = kHeadingTurning;
        ai.craft.heading_goal = heading;
        ai.craft.heading_effort = kHalfRate;
    }
    if (ai.object.pitch != pitch) {
        PitchTo(ai.craft, pitch);
        ai.craft.pitch_effort = kHalfRate;
    }
}

void AnnounceDocking(const AiContext& ai, int row)
{
    constexpr PlanSet kHelps = {boardtogivepln, boardtoexchangepln, boardtocontactpln,
                                boardtopickuppln, boardtorepairpln};
    constexpr PlanSet kTakes = {boardtocapturepln, boardtotakepln, boardtodestroypln};
    // The boarder speaks only if the order's count is 2 or more, which is a stay of at least 10
    // seconds. The boarded craft has its say however short the stay.
    constexpr int kLongStay = 2;  // of 5 seconds each
    ShowBoarding(ai.row, row);
    if (ai.Order().count >= kLongStay) {
        if (kHelps.Has(ai.MissionPlan())) Say(ai.row, kLineComesToHelp);
        if (kTakes.Has(ai.MissionPlan())) Say(ai.row, kLineComesToTake);
    }
    Say(row, kLineBeingBoarded);
}

void Dock(AiContext& ai, int row)
{
    CraftRecord& craft = ai.craft;
    // PullAlongside has just set the push to the rest of the way; left standing, it would go on
    // moving the docked boarder.
    craft.push = {};
    craft.manoeuvre_phase = kDocked;
    // The order's count is in steps of 5 seconds: 3 means 15 seconds on board.
    craft.manoeuvre_timer = ai.GetOrderedTicks();
    craft.wait_timer = kTicksPerSecond;
    // Lets the event count once for each boarder, however many craft it docks with.
    if (!craft.boarding_begun) {
        craft.boarding_begun = 1;
        CountGroupEvent(ai.row, kEventBeganDocking);
    }
    CraftRecord* other = GetCraft(row);
    // A craft remembers that it has been docked with, and counts once. Other objects have no
    // record to remember it in, so they count at every docking.
    if (!other || !other->being_boarded) {
        if (other) other->being_boarded = 1;
        CountGroupEvent(row, kEventDockedWith);
    }
    AnnounceDocking(ai, row);
}

void PullAlongside(AiContext& ai, int row)
{
    // About 0.4 m.
    constexpr int kTouching = 15;
    const Vector32 way = GetDockingPoint(ai, row, kDocking) - ai.object.position;
    // The push is the whole way that is left, measured afresh on each call, so it shrinks as the
    // boarder closes in and follows the other craft if that drifts.
    ai.craft.push = way;
    MatchAttitude(ai, row);
    if (GetRoughLength(way) <= kTouching) Dock(ai, row);
}

// ---- Supplying a player

bool AddWarheads(int row)
{
    CraftRecord& craft = world.craft[row];
    const CraftTypeRecord& type = GetCraftType(craft);
    bool added = false;
    for (int launcher = 0; launcher < 2; ++launcher) {
        if (craft.warhead_type[launcher] == 0) continue;
        const int full = GetWarheadLoad(world.objects[row].flight_group, type, launcher);
        for (int slot = type.launcher_first[launcher]; slot <= type.launcher_last[launcher];
             ++slot) {
            // Each slot gets one warhead a round, so the emptiest slot decides how many rounds it
            // takes.
            if (craft.hardpoint[slot].ammunition >= full) continue;
            ++craft.hardpoint[slot].ammunition;
            added = true;
        }
    }
    return added;
}

// Mends the first broken system in the sequence of kShipSystems, and returns false if there was
// none, which lets Supply see that the work is done.
bool RepairOneSystem(CraftRecord& craft)
{
    for (const ShipSystem& system : kShipSystems) {
        // Only a system that is fitted and does not work passes: with 0b111 fitted and 0b101
        // working, just the bit 0b010 is left.
        if (!(craft.systems_fitted & ~craft.systems_working & system.bit)) continue;
        craft.systems_working |= system.bit;
        return true;
    }
    return false;
}

// Gives the player a warhead for every tube, repairs a system and charges the guns. That happens
// every two seconds until nothing is missing.
void Supply(AiContext& ai, int row)
{
    CraftRecord& craft = world.craft[row];
    const bool added = AddWarheads(row);
    // Guns and countermeasures are filled in one go and do not count as something missing, so they
    // never prolong the stay.
    for (Hardpoint& hardpoint : craft.hardpoint)
        if (hardpoint.kind != 0) hardpoint.charge = kFullCharge;
    if (craft.countermeasure_kind != 0)
        craft.countermeasure_count = GetCraftType(craft).countermeasure_load;
    const bool repaired = RepairOneSystem(craft);
    ai.craft.wait_timer = 2 * kTicksPerSecond;
    // Sets the end of the stay to six seconds after the last round that found something to do. As
    // rounds come every two seconds, the next one is sure to run before the timer is out. A round
    // that changes nothing leaves the timer to run down, and StayDocked then finishes.
    if (added || repaired) ai.craft.manoeuvre_timer = 6 * kTicksPerSecond;
}

// Puts the damage report back to its plain sequence, with each system marked as working and no
// repair counting down, and switches on all fitted panels. It needs a row that a player flies, as
// it redraws his cockpit.
void ResetDamageReport(int row)
{
    CraftRecord& craft = world.craft[row];
    for (std::size_t i = 0; i < kShipSystems.size(); ++i) {
        craft.repair_order[i] = static_cast<std::uint8_t>(i);
        craft.repair_marker[i] = kSystemWorks;
        craft.repair_countdown[i] = 0;
    }
    craft.panel_working = craft.panel_fitted;
    RefreshCockpitLayout(world.objects[row].player);
}

// ---- What is done on board

void ReportBoarding(const AiContext& ai)
{
    ShowCraftMessage(ai.row, kMessageBoardingFinished);
}

void GiveCargo(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        std::memcpy(other->cargo, ai.craft.cargo, sizeof other->cargo);
        other->cargo_state = kReceived;
        // RecordBoarding counts this visit only after the task has run, hence the 1. If the order
        // wants 3 boardings and 2 are counted, 2 + 1 reaches 3 and the boarder's hold is emptied;
        // before that it keeps its cargo and gives each craft a copy.
        const int boardings = ai.craft.order_counters[ai.craft.current_order] + 1;
        if (ai.Order().second_count <= boardings) ai.craft.cargo[0] = 0;  // the last takes the rest
        ai.craft.cargo_state = kHandedOver;
        if (world.objects[row].IsFlownByPlayer()) ResetDamageReport(row);
        ReportBoarding(ai);
    }
    Say(ai.row, kLineGoodsAreOver);
}

void TakeCargo(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        std::memcpy(ai.craft.cargo, other->cargo, sizeof other->cargo);
        other->cargo[0] = 0;
        other->cargo_state = kHandedOver;
        ai.craft.cargo_state = kReceived;
        ReportBoarding(ai);
    }
    Say(ai.row, kLineBoardingDone);
}

void ExchangeCargo(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        std::swap(other->cargo, ai.craft.cargo);
        other->cargo_state = ai.craft.cargo_state = kReceived;
        ReportBoarding(ai);
    }
}

void MakeContact(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        // No cargo moves. The state is set only so that a craft waiting to be boarded notices the
        // visit.
        other->cargo_state = kReceived;
        ReportBoarding(ai);
    }
    Say(ai.row, kLineBoardingDone);
}

// Used for repaired and captured craft alike. The ion hits go back to zero along with the systems,
// so that old hits do not count against a craft that works again.
void StartSystems(CraftRecord& craft)
{
    craft.systems_working = craft.systems_fitted;
    craft.ion_hits_taken = 0;
    craft.state = CraftState::Flying;
}

void Repair(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        StartSystems(*other);
        other->cargo_state = kRepaired;
        ReportBoarding(ai);
        Say(row, kLineRepairThanks);
    }
    Say(ai.row, kLineBoardingDone);
}

// Returns the team that had captured the craft before.
int GetFormerCaptor(const CraftRecord& craft)
{
    // `captured_by` holds the captor's group with the flag kCaptured added, which keeps group 0
    // apart from "not captured". Ask only when the field is not zero.
    return world.groups[craft.captured_by & ~kCaptured].team;
}

void CountCapture(const AiContext& ai, int row)
{
    CraftRecord& craft = world.craft[row];
    const int group = world.objects[row].flight_group;
    const int captor = ai.extension.team;
    if (captor == world.groups[group].team) {  // home again
        // Takes back the event that was counted when the craft was first captured.
        CountGroupEvent(row, kEventCaptured, -1);
        craft.captured_by = 0;
        return;
    }
    // The event counts only on the first capture. When a third team takes the craft from its
    // captor, it just moves from one team's tally to the other's.
    if (craft.captured_by == 0)
        CountGroupEvent(row, kEventCaptured);
    else
        --world.mission.held_craft[GetFormerCaptor(craft)][group];
    ++world.mission.held_craft[captor][group];
    craft.captured_by = static_cast<std::uint8_t>(ai.group) | kCaptured;
}

void CaptureCraft(const AiContext& ai, int row)
{
    ObjectExtension& extension = world.extensions[row];
    // This must come before the team is overwritten below; afterwards the two would always be
    // equal and no capture would be counted.
    if (extension.team != ai.extension.team) CountCapture(ai, row);
    extension.iff = ai.extension.iff;
    extension.team = ai.extension.team;
    StartSystems(world.craft[row]);
    world.craft[row].attacker_row = kNoRow;
}

// Sends the craft back to its own side's orders, from the first one on.
void ResumeOrders(int row)
{
    CraftRecord& craft = world.craft[row];
    const int code = GetGroupOf(row).orders[0].code;
    craft.current_order = 0;
    // The mission plan is the leader's even for a wingman; only the plan that he starts to fly is
    // the follower's.
    craft.mission_plan = GetPlanSlot(GetLeaderPlan(code));
    StartCraftPlan(row, craft.leader == kNoLeader ? GetLeaderPlan(code) : GetFollowerPlan(code));
}

void Capture(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        CaptureCraft(ai, row);
        // Zero here means that the craft is back with its own team, or had never left it.
        // CaptureCraft must have run first, as it settles this field.
        if (other->captured_by == 0) {
            ResumeOrders(row);
        } else {
            const bool can_fly = other->own_top_speed != 0;
            StartCraftPlan(row, can_fly ? flyhomeevadepln : stationaryldrpln);
            ShowCraftMessage(row, kMessageCaptured);
        }
        Say(row, kLineSurrenders);
    }
    Say(ai.row, kLineBoardingDone);
}

void Sabotage(AiContext& ai, int row)
{
    if (GetCraft(row)) {
        AwardKillCredit(ai.row, row);
        ObjectExtension& extension = world.extensions[row];
        // A countdown that already runs is replaced by one of 15 to 30 seconds.
        if (extension.lifetime != 0) extension.lifetime = RandomSeconds(15, 30);
        StartCraftPlan(row, selfdestroypln);  // gives it a lifetime if it has none
    }
    Say(ai.row, kLineBoardingDone);
}

void PickUp(AiContext& ai, int row)
{
    if (CraftRecord* other = GetCraft(row)) {
        CaptureCraft(ai, row);
        // The two craft point at each other from now on, and IsClearOf relies on `carried_row` to
        // let the boarder leave with its load.
        ai.craft.carried_row = static_cast<std::int16_t>(row);
        other->docked_to = static_cast<std::int16_t>(ai.row);
        // Has to follow CaptureCraft, which switches the systems on.
        other->systems_working = 0;
    } else {
        CountGroupEvent(row, kEventCaptured);
        world.objects[row].type = 0;
    }
    Say(ai.row, kLineGoodsAreOver);
}

// Ties a mission plan to what is done at the end of the stay. FinishBoarding looks the plan up
// here; a plan without an entry does nothing on board, but the visit is still recorded.
struct BoardingTask {
    BuiltinPlan plan;
    void (*carry_out)(AiContext& ai, int row);
};
constexpr BoardingTask kBoardingTasks[] = {
    {boardtogivepln, GiveCargo},         {boardtotakepln, TakeCargo},
    {boardtoexchangepln, ExchangeCargo}, {boardtocontactpln, MakeContact},
    {boardtorepairpln, Repair},          {boardtocapturepln, Capture},
    {boardtodestroypln, Sabotage},       {boardtopickuppln, PickUp},
};

// A friend who boards a craft identifies it; an enemy only sets off an alert.
void Identify(const AiContext& ai, int row)
{
    if (ai.extension.iff != world.extensions[row].iff) {
        PlaySoundEffect(kSoundAlert, kInCockpit, local_flight.player);
        return;
    }
    auto& known = world.craft[row].known_to_team;
    if (known[ai.extension.team] != 0) return;
    // The value tells in which sequence the teams came to know the craft: if the others hold 0, 2
    // and 1, this team gets 3. Zero means not known, so a second visit changes nothing.
    known[ai.extension.team] = *std::ranges::max_element(known) + 1;
    CountGroupEvent(row, kEventIdentified);
}

void RecordBoarding(AiContext& ai, int row, std::uint16_t serial)
{
    constexpr int kMostRecorded = 9;
    CraftRecord& craft = ai.craft;
    ++craft.order_counters[craft.current_order];
    // The count stops at 9, so later visits overwrite the entry at index 9. The group's event is
    // counted only when the count goes from 0 to 1.
    craft.boarded_serials[craft.boarded_count] = serial;
    if (craft.boarded_count < kMostRecorded && ++craft.boarded_count == 1)
        CountGroupEvent(ai.row, kEventBoardedOther);
    if (CraftRecord* other = GetCraft(row)) {
        ++other->times_boarded;
        CountGroupEvent(row, kEventBoarded);
    }
}

void FinishBoarding(AiContext& ai, int row)
{
    // Read before the task runs, because PickUp may clear the object's type.
    const std::uint16_t serial = world.objects[row].serial;
    for (const BoardingTask& task : kBoardingTasks)
        if (task.plan == ai.MissionPlan()) task.carry_out(ai, row);
    // Comes after the task, since a captured craft has by then taken the boarder's side and is
    // identified as a friend.
    if (GetCraft(row)) Identify(ai, row);
    RecordBoarding(ai, row, serial);
    ai.craft.manoeuvre_phase = kLettingGo;
    ai.craft.manoeuvre_timer = 10 * kTicksPerSecond;
    if (GetOwnPlayer().target == row) RefreshTargetDisplay();
    if (world.objects[row].IsFlownByPlayer()) ai.craft.ordered_target = kNoRow;
}

void StayDocked(AiContext& ai, int row)
{
    // The end of the stay goes before another round of supplies. Only a player who is being given
    // cargo is supplied; for all others the boarder just waits.
    if (ai.craft.manoeuvre_timer == 0)
        FinishBoarding(ai, row);
    else if (ai.craft.wait_timer == 0 && ai.MissionPlan() == boardtogivepln && GetCraft(row) &&
             world.objects[row].IsFlownByPlayer())
        Supply(ai, row);
}

// Returns how far a boat rises when it leaves: well above the highest part of the other craft.
int GetRetreat(int row)
{
    // At least 400 m, or 50 m above the highest part: a top at 0x5000 gives 0x5800, one at 0x1000
    // gives 0x4000.
    return std::max(0x4000, GetModelMax(world.objects[row].type).z + 0x800);
}

// Says whether the craft is high enough above the other, or far enough away from it.
bool IsClearOf(const AiContext& ai, int row)
{
    // A craft that is carried comes along and would never be left behind, so it must not hold up
    // the departure.
    if (!GetCraft(row) || !IsInUse(row) || row == ai.craft.carried_row) return true;
    const int type = world.objects[row].type;
    const Vector32 way = ai.object.position - world.objects[row].position;
    // The height is measured along the other craft's own axes, so "above" is right even if it lies
    // on its side.
    return WorldToModel(row, way).z > GetModelMax(type).z ||
           static_cast<int>(EstimateDistance(ai, row)) > object_types[type].size;
}

// Ends only when the 10 seconds are over and the boarder is clear; until then it renews the push
// on each call.
bool LetGo(AiContext& ai, int row)
{
    if (ai.craft.manoeuvre_timer == 0 && IsClearOf(ai, row)) {
        ClearTarget(ai);
        return true;
    }
    if (GetCraft(row) && IsInUse(row))
        ai.craft.push = world.objects[row].position - ai.object.position +
                        ObjectLocalToWorld(ai.row, 0, GetRetreat(row), 0);
    else
        ai.craft.push = {0, 0, 500};
    return false;
}

}  // namespace

void StartBoardManoeuvre(AiContext& ai)
{
    ai.craft.manoeuvre_phase = kApproaching;
}

// Runs one phase per call, and each phase sets the next: approach, docking, stay, letting go. It
// returns true once the boarder is clear, or at once if the target is no object.
bool TickBoardManoeuvre(AiContext& ai)
{
    const int row = ai.craft.target_word;
    if (row >= kObjectRows) return true;  // edited plans may target a waypoint or nothing
    switch (ai.craft.manoeuvre_phase) {
        case kApproaching:
            Approach(ai, row);
            return false;
        case kDocking:
            PullAlongside(ai, row);
            return false;
        case kDocked:
            StayDocked(ai, row);
            return false;
        default:
            return LetGo(ai, row);
    }
}

bool AbortBoardOrder(AiContext& ai)
{
    const int row = ai.craft.target_word;
    // The work is done by now, and the boarder must still get clear, even if the other craft is
    // gone or moves off.
    if (ai.craft.manoeuvre_phase == kLettingGo) return false;
    // A row can be used again for another object; the serial shows whether it is still the same
    // one.
    const bool is_gone = !IsLive(row) || world.objects[row].serial != ai.craft.target_serial;
    // During the approach a moving player is merely asked to hold still. Once docking has begun,
    // his moving ends the boarding.
    const bool has_moved = ai.craft.manoeuvre_phase != kApproaching && IsMovingPlayer(row);
    if (!is_gone && !has_moved && !ai.craft.IsDisabled()) return false;
    // Without this the last pull toward the other craft would stay in force after the order is
    // given up.
    ai.craft.push = {};
    SetWaypointTarget(ai, kStartPoint);
    return true;
}

// ---- Being boarded

bool AwaitBoardOrder(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    // The boarder's task sets this state, and RecordBoarding raises `times_boarded` right after
    // it, so both are up to date here. This order never returns true; its work is in what it
    // changes.
    if (craft.cargo_state == kNothing) return false;
    ++craft.order_counters[craft.current_order];
    // With a count of 2, the first visit only clears the state, so that it is not counted again
    // and the next one is noticed. The second starts the systems.
    if (craft.times_boarded < ai.Order().count) {
        craft.cargo_state = kNothing;
        return false;
    }
    craft.systems_working = craft.systems_fitted;
    craft.ion_hits_taken = 0;
    // The state stays set after the last visit, so later calls get this far too; the message
    // depends on the order still being open.
    const bool is_order_open = craft.order_states[craft.current_order] == 0;
    if (is_order_open && craft.times_boarded == ai.Order().count && ai.MissionPlan() == disabledpln)
        ShowCraftMessage(ai.row, kMessageRepaired);
    return false;
}

bool MakeDisabledOrder(AiContext& ai)
{
    // Switches off whatever works, on each call. The systems come back through AwaitBoardOrder, or
    // through a boarder that repairs or captures the craft.
    ai.craft.systems_working = 0;
    return false;
}
