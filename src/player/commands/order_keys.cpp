// The keys that give orders to wingmen, make requests of other players, and answer theirs.
#include <algorithm>

#include "ai/ai_context.h"
#include "net/player_table.h"
#include "player/commands/hand.h"
#include "player/goal_targets.h"
#include "player/prompts.h"
#include "player/target_selection.h"
#include "player/wingmen.h"
#include "world/scoring/group_events.h"

namespace {

using enum BuiltinPlan;

constexpr int kRefused = 146;
// The messages that put a request to another player.
constexpr int kAskToAttack = 270, kAskToIgnore = 271, kAskToGoHome = 272, kAskToWait = 273,
              kAskToGoOn = 274, kAskToFightAtWill = 275;
constexpr int kRequestTicks = 6 * kTicksPerSecond;

// ---- Requests to other players

struct Request {
    Prompt prompt;
    int message;
    // AskPlayers also leaves out the player who flies this row, so nobody is asked to attack or
    // ignore himself.
    int row = kNoRow;  // what it is about
};

// The prompt goes into the world on each machine, while the sound and the text appear only where
// the asked player sits. A prompt still open is overwritten; AskPlayers avoids that through
// CanBeAsked.
void Ask(const Hand& hand, int slot, const Request& request)
{
    PlayerRecord& asked = world.players[slot];
    asked.prompt_kind = static_cast<std::uint8_t>(request.prompt);
    asked.prompt_object = static_cast<std::uint16_t>(request.row);
    asked.prompt_from = static_cast<std::uint16_t>(hand.slot);
    asked.prompt_timer = kRequestTicks;
    if (slot != local_flight.player) return;
    PlaySoundEffect(kSoundCalled, kInCockpit, slot);
    ShowFlightMessage(request.message, slot, {GetNetPlayerName(hand.slot)});
}

bool CanBeAsked(int slot)
{
    const PlayerRecord& player = world.players[slot];
    // IsCraft must come before the radio test, which uses craft_row as an index. A prompt_kind of
    // 0 means that no request is waiting.
    return player.state == PlayerState::Flying && IsCraft(player.craft_row) &&
           player.prompt_kind == 0 && (world.craft[player.craft_row].systems_working & kRadioBit);
}

template <class Test>
void AskPlayers(const Hand& hand, const Request& request, const Test& test)
{
    for (int slot = 0; slot < kPlayers; ++slot)
        if (slot != hand.slot && CanBeAsked(slot) && world.players[slot].craft_row != request.row &&
            test(world.players[slot]))
            Ask(hand, slot, request);
}

// ---- Orders to all who follow the player

void AttackMyTarget(const Hand& hand, int)
{
    const int target = hand.player.target;
    if (target == kNoRow) return;
    // Takes back an earlier IgnoreMyTarget for the same row. The key also works from the map,
    // where there may be no craft, hence the null test.
    if (hand.craft && hand.craft->excluded_row == target) hand.craft->excluded_row = kNoRow;
    OrderWingmen(target, kAttackOrder, hand.slot);
    AskPlayers(hand, {Prompt::TakeTarget, kAskToAttack, target},
               [&](const PlayerRecord& other) { return other.team == hand.player.team; });
}

void IgnoreMyTarget(const Hand& hand, int)
{
    const int target = hand.player.target;
    if (target == kNoRow) return;
    // There is one such field, so ignoring a second target replaces the first.
    if (hand.craft) hand.craft->excluded_row = static_cast<std::uint16_t>(target);
    OrderWingmen(target, kIgnoreOrder, hand.slot);
    // Only team mates who have this same object as their target are asked to drop it.
    AskPlayers(hand, {Prompt::DropTarget, kAskToIgnore, target}, [&](const PlayerRecord& other) {
        return other.team == hand.player.team && other.target == target;
    });
}

void CallForHelp(const Hand& hand, int)
{
    constexpr int kMyAttacker = 277, kMyCraft = 278;
    const int attacker = FindAttacker(hand.row, hand.row);
    // Wingmen need an attacker to go for. Other players are asked even without one, and the
    // request then names the caller's own craft. It goes to allied teams too, not just the
    // caller's own.
    if (attacker != kNoRow) OrderWingmen(attacker, kHelpOrder, hand.slot);
    const Request request = attacker != kNoRow ? Request{Prompt::Help, kMyAttacker, attacker}
                                               : Request{Prompt::Help, kMyCraft, hand.row};
    AskPlayers(hand, request,
               [&](const PlayerRecord& other) { return IsAllied(hand.player.team, other.team); });
}

// ---- Orders to the player's target

bool FightAtWill(int row)
{
    // A large ship goes on waiting.
    if (GetBuiltinPlan(world.craft[row].plan) == craftwaitforgopln) ReleaseFromWaiting(row);
    // Set even when the craft was not waiting, so the order is always accepted.
    world.craft[row].ordered_target = kDropTarget;
    return true;
}

bool GoOn(int row)
{
    return ReleaseFromWaiting(row);
}

bool GoHome(int row)
{
    CraftRecord& craft = world.craft[row];
    const bool is_ship = world.objects[row].object_class == kCapitalShipClass;
    const BuiltinPlan way_home = is_ship ? starshipintohyperpln : flyhomeevadepln;
    const BuiltinPlan plan = GetBuiltinPlan(craft.plan);
    // A craft already on its way home accepts the order, but its plan is not started afresh.
    if (plan == flyhomeevadepln || plan == starshipintohyperpln) return true;
    // ordered_home makes the event count once for a craft, even if it is sent home again after
    // another plan.
    if (!craft.ordered_home) CountGroupEvent(row, kEventOrderedHome);
    craft.ordered_home = 1;
    StartCraftPlan(row, way_home);
    return true;
}

bool Halt(int row)
{
    static constexpr PlanSet kCannotHalt = {craftwaitforgopln, starshipwaitforgopln,
                                            intohyperspacepln, outofhyperspacepln};
    CraftRecord& craft = world.craft[row];
    // A craft that already waits must not get past this line: its waiting plan would be stored as
    // saved_plan and the real one lost.
    if (kCannotHalt.Has(GetBuiltinPlan(craft.plan))) return false;
    // The plan has to be saved before StartCraftPlan puts another in its place.
    craft.saved_plan = craft.plan;
    const bool is_ship = world.objects[row].object_class == kCapitalShipClass;
    StartCraftPlan(row, is_ship ? starshipwaitforgopln : craftwaitforgopln);
    return true;
}

constexpr struct DirectOrder {
    std::uint8_t key;
    bool (*obey)(int row);  // false: there was nothing to do
    int accepted;           // the text that says so
    Request request;        // asked instead if a player flies the target
} kDirectOrders[] = {
    {'E', FightAtWill, kFightAtWillOrder, {Prompt::FightAtWill, kAskToFightAtWill}},
    {'G', GoOn, kGoOnOrder, {Prompt::GoOn, kAskToGoOn}},
    {'H', GoHome, kGoHomeOrder, {Prompt::GoHome, kAskToGoHome}},
    {'W', Halt, kWaitOrder, {Prompt::Wait, kAskToWait}},
};

void OrderTarget(const Hand& hand, int)
{
    // The result is used without a check, so each key that leads here from kKeys must have an
    // entry in kDirectOrders.
    const DirectOrder& order = *std::ranges::find(kDirectOrders, hand.key, &DirectOrder::key);
    const int target = hand.player.target;
    if (IsWingmanTarget(hand.slot)) {
        // obey stands first because it changes the world and must run on every machine. The answer
        // is shown only to the player who gave the order.
        if (order.obey(target) && hand.IsLocal())
            ShowOrderAnswer(target, order.accepted, GetOrderSpeech(order.accepted), false);
        return;
    }
    // The target is no wingman, so a player may be flying it. One of the same team gets the
    // request as a prompt, and for one of another team the caller reads a refusal.
    for (int slot = 0; slot < kPlayers; ++slot) {
        if (slot == hand.slot || world.players[slot].craft_row != target) continue;
        if (world.players[slot].team == hand.player.team)
            Ask(hand, slot, order.request);
        else
            hand.Say(kRefused);
    }
}

// ---- A boarder, a report

void CallBoarder(const Hand& hand, int)
{
    constexpr int kComing = 258, kOnMyWay = 51;
    const int boat = hand.player.target;
    if (!IsCraft(boat)) return;
    const BuiltinPlan plan = GetBuiltinPlan(world.craft[boat].plan);
    const bool delivers = plan == boardtogivepln || plan == board3pln;
    // The boat must be on a delivery plan, and the player's craft must be among the targets of its
    // current order. Otherwise it refuses.
    if (!delivers || !IsOrderTarget(boat, world.craft[boat].current_order, hand.row))
        return hand.Say(kRefused);
    // From here on the boat has the caller as its ordered target.
    world.craft[boat].ordered_target = static_cast<std::uint16_t>(hand.row);
    ShowOrderAnswer(boat, kComing, 0, false);
    // The officer says "alongside you", so only the caller hears him.
    if (hand.IsLocal()) SayReactionLine(kAboutCraft, kOnMyWay, boat, kAlways);
}

void AskForReport(const Hand& hand, int)
{
    constexpr int kWantsReport = 276;
    const int target = hand.player.target;
    if (!IsCraft(target) || IsFoe(target, hand.slot)) return;
    const int pilot = world.objects[target].player;
    // Below zero no player flies the craft, and its plan supplies the report. An activity of 0 has
    // no text, so nothing is shown.
    if (pilot < 0) {
        const int activity = GetActivityText(world.craft[target].plan);
        if (activity != 0 && hand.IsLocal()) ShowCraftReport(target, activity);
    } else if (pilot == local_flight.player && pilot != hand.slot &&
               world.players[pilot].team == hand.player.team) {
        // This runs on the asked pilot's machine and sets no prompt, so AnswerPrompt has nothing
        // to answer.
        PlaySoundEffect(kSoundCalled, kInCockpit, pilot);
        ShowFlightMessage(kWantsReport, pilot, {GetNetPlayerName(hand.slot)});
    }
}

// Rows without kInFlight also work from the map, where CheckWhatItNeeds does not ask for the
// radio. The calls for help and for a boarder use the caller's own row and so need the seat.
constexpr KeyCommand kKeys[] = {
    {'A', kRadio, AttackMyTarget},
    {'I', kRadio, IgnoreMyTarget},
    {'C', kInFlight | kRadio, CallForHelp},
    {'E', kRadio, OrderTarget},
    {'G', kRadio, OrderTarget},
    {'H', kRadio, OrderTarget},
    {'W', kRadio, OrderTarget},
    {'B', kInFlight | kRadio, CallBoarder},
    {'R', kRadio, AskForReport},
    {'S', kRadio, AskForSupport},
    {' ', 0, AnswerPrompt},
};

}  // namespace

KeyTable GetOrderKeys()
{
    return kKeys;
}
