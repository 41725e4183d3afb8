// How a player shares the craft's energy between shields, guns, beam and engines.
#include <algorithm>

#include "player/commands/hand.h"
#include "world/combat/craft_systems.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"

namespace {

// Tells missing shields from damaged ones: the first case is reported here, the second by
// CheckSystem. Both end with a click and false.
bool CheckShields(const Hand& hand)
{
    if (hand.IsFitted(kShieldBit)) return hand.CheckSystem(kShieldBit);
    hand.Say(kMessageNoShields);
    hand.Sound(kSoundClick);
    return false;
}

// Returns the shield points for one unit of a gun's charge.
int GetExchangeRate(const Hand& hand)
{
    // Both rates are even, so the halves that EmptyGunsIntoShields gives to each side lose
    // nothing.
    return world.objects[hand.row].type == kBarrow ? 32 : 4;
}

int GetShieldRoom(const Hand& hand)
{
    const CraftRecord& craft = *hand.craft;
    // The maximum holds for one side, hence the doubling. Shields above it count as no room: with
    // a maximum of 100, 120 in front and 90 behind, 200 - 210 becomes 0.
    return std::max(2 * GetShieldMaximum(craft) - craft.front_shield - craft.rear_shield, 0);
}

// Gives and takes charge a unit at a time, from gun to gun.
class GunCycle {
public:
    explicit GunCycle(CraftRecord& craft) : craft_(craft) {}
    bool Change(int amount)  // false: this gun has no charge, or no room for it
    {
        // Without guns the remainder below would divide by zero.
        if (craft_.gun_count == 0) return false;
        Hardpoint& gun = craft_.hardpoint[next_];
        // The turn passes on even if this gun then refuses, so a caller that simply tries again
        // reaches the next gun.
        next_ = (next_ + 1) % craft_.gun_count;
        const int charge = gun.charge + amount;
        if (charge < 0 || charge > kFullCharge) return false;
        gun.charge = static_cast<std::int8_t>(charge);
        return true;
    }

private:
    CraftRecord& craft_;
    int next_ = 0;
};

int SumCharge(const CraftRecord& craft)
{
    int charge = 0;
    // A negative charge counts as none, because GunCycle cannot take units from such a gun. Guns
    // at -5 and 10 give 10, the number of units that can really be moved.
    for (int i = 0; i < craft.gun_count; ++i) charge += std::max<int>(craft.hardpoint[i].charge, 0);
    return charge;
}

// ---- From guns to shields and back

// Adds one unit more than the guns had, even when they are empty.
void EmptyGunsIntoShields(const Hand& hand, int)
{
    constexpr int kAllMoved = 360;
    if (!hand.IsFitted(kShieldBit)) return hand.Say(kMessageNoShields);  // here without a click
    if (!CheckShields(hand)) return;
    // Full shields end it here, before the extra unit at the bottom.
    if (GetShieldRoom(hand) == 0) return hand.Sound(kSoundClick);
    CraftRecord& craft = *hand.craft;
    const int rate = GetExchangeRate(hand), full = GetShieldMaximum(craft);
    int charge = SumCharge(craft);
    if (charge == 0) {
        hand.Sound(kSoundClick);
    } else {
        // charge equals the units the guns can still give, so while it is above 0 some gun will
        // yield one and the loop must end. A refusal costs nothing but a turn.
        for (GunCycle guns(craft); charge > 0 && GetShieldRoom(hand) > 0;) {
            if (!guns.Change(-1)) continue;
            --charge;
            // At a rate of 4, one unit gives 2 points to each side while both are below the
            // maximum. Once one side is full, the other gets all 4.
            for (int side : {kFrontShield, kRearShield})
                if (GetShield(craft, side) < full)
                    AddShieldEnergy(craft, side,
                                    GetShield(craft, 1 - side) < full ? rate / 2 : rate);
        }
        hand.Sound(kSoundDone);
        hand.Say(kAllMoved);
    }
    AddShieldEnergyByMode(craft, rate);
}

// In MoveChargeToShields this limits the tries, in MoveShieldsToCharge the units wanted.
constexpr int kBurst = 100;  // units of charge

void MoveChargeToShields(const Hand& hand, int)
{
    constexpr int kMoved = 132, kMostPoints = 800;
    if (!CheckShields(hand)) return;
    CraftRecord& craft = *hand.craft;
    const int rate = GetExchangeRate(hand), full = GetShieldMaximum(craft);
    // At a rate of 4 the 800 points allow 200 units, so kBurst is the tighter limit; at 32 they
    // allow only 25. Room for less than one unit gives 0 and just a click.
    int units = std::min(GetShieldRoom(hand), kMostPoints) / rate;
    if (units == 0) return hand.Sound(kSoundClick);
    GunCycle guns(craft);
    // Refused tries count too, which ends the loop when the guns run dry. With two of four guns
    // empty, 100 tries move at most 50 units.
    for (int i = 0; i < kBurst && units > 0; ++i) {
        if (!guns.Change(-1)) continue;
        --units;
        const int side = GetChosenShieldSide(craft);
        // Outside the even mode the chosen side is filled first, and the units that follow go to
        // the other. This is decided anew for each unit.
        if (craft.shield_mode == kEven)
            AddShieldEnergyByMode(craft, rate);
        else
            AddShieldEnergy(craft, GetShield(craft, side) < full ? side : 1 - side, rate);
    }
    hand.Sound(kSoundDone);
    hand.Say(kMoved);
}

void MoveShieldsToCharge(const Hand& hand, int)
{
    constexpr int kMoved = 131;
    CraftRecord& craft = *hand.craft;
    if (!hand.IsFitted(kShieldBit)) {  // broken ones can still be emptied
        hand.Sound(kSoundClick);
        return hand.Say(kMessageNoShields);
    }
    // room is in units of charge, wanted in shield points.
    const int room = std::min(craft.gun_count * kFullCharge - SumCharge(craft), kBurst);
    const int rate = GetExchangeRate(hand), wanted = room * rate;
    const int front = craft.shield_mode == kEven         ? wanted / 2
                      : craft.shield_mode == kFrontAlone ? wanted
                                                         : 0;
    const int rear = craft.shield_mode == kEven ? wanted / 2 : wanted - front;
    // A side gives no more than it holds, and one below zero gives nothing. The inner maximum also
    // keeps the upper bound of std::clamp from falling under the lower one.
    const int from_front = std::clamp(front, 0, std::max(craft.front_shield, 0));
    const int from_rear = std::clamp(rear, 0, std::max(craft.rear_shield, 0));
    // At a rate of 4 with room for 100 units in even mode, each side is asked for 200 points. If
    // the front holds 50 and the rear 300, 250 points make 62 units, and the odd 2 points are
    // spent as well.
    const int units = (from_front + from_rear) / rate;
    if (units == 0) return hand.Sound(kSoundClick);
    craft.front_shield -= from_front;
    craft.rear_shield -= from_rear;
    GunCycle guns(craft);
    for (int i = 0; i < units; ++i) guns.Change(1);  // a full gun wastes its unit
    hand.Sound(kSoundDone);
    hand.Say(kMoved);
}

// ---- Shields

void TransferEnergy(const Hand& hand, int to)
{
    CraftRecord& craft = *hand.craft;
    const int from = 1 - to;
    // Moves no more than one side has and the other can take. With a maximum of 100, 60 on the
    // giving side and 80 on the other, 20 points move. An empty giver or a full receiver leaves
    // both as they are.
    const int amount =
        std::min(GetShield(craft, from), GetShieldMaximum(craft) - GetShield(craft, to));
    if (amount <= 0) return;
    SetShield(craft, to, GetShield(craft, to) + amount);
    SetShield(craft, from, GetShield(craft, from) - amount);
}

void ChangeShieldMode(const Hand& hand, int)
{
    constexpr int kModeMessages = 68;
    if (!CheckShields(hand)) return;
    CraftRecord& craft = *hand.craft;
    craft.shield_mode = craft.shield_mode >= kRearAlone ? kFrontAlone : craft.shield_mode + 1;
    if (craft.shield_mode == kEven) {
        const std::int32_t total = craft.front_shield + craft.rear_shield;
        craft.rear_shield = total / 2;
        // The front gets the odd point: a total of 101 becomes 50 behind and 51 in front.
        craft.front_shield = total - total / 2;
    } else {
        // The new mode is already set, and the side to be filled is taken from it.
        TransferEnergy(hand, GetChosenShieldSide(craft));
    }
    hand.Say(kModeMessages + craft.shield_mode);
    hand.Sound(kSoundDone);
}

// ---- Recharge rates

void StepRate(const Hand& hand, std::uint8_t& rate, int first_message)
{
    // Steps up through 0 to kRechargeFull and then back to 0. The messages and sounds for the
    // rates are numbered in the same order, so the rate is added to the first of them. A
    // first_message of 0 means no text.
    rate = (rate + 1) % (kRechargeFull + 1);
    if (first_message) hand.Say(first_message + rate);
    hand.Sound(kSoundFirstRate + rate);
}

void ChangeBeamRate(const Hand& hand, int)
{
    constexpr int kRateMessages = 81;
    if (!hand.IsFitted(kBeamBit)) {
        hand.Sound(kSoundClick);
        return hand.Say(kMessageNoBeam);
    }
    if (hand.CheckSystem(kBeamBit)) StepRate(hand, hand.craft->beam_recharge, kRateMessages);
}

// This works with broken guns too: the new rate counts once they are repaired.
void ChangeLaserRate(const Hand& hand, int)
{
    constexpr int kRateMessages = 71;
    const bool works = hand.craft->systems_working & kLaserBit;
    // The damage report stands in for the rate message, so StepRate gets 0 below and only plays
    // its sound.
    if (!works) ReportSystem(kGunText, hand.slot);
    StepRate(hand, hand.craft->gun_recharge, works ? kRateMessages : 0);
}

void ChangeShieldRate(const Hand& hand, int)
{
    constexpr int kRateMessages = 76;
    if (CheckShields(hand)) StepRate(hand, hand.craft->shield_recharge, kRateMessages);
}

// hand.craft is used unchecked above, so each row needs kInFlight.
constexpr KeyCommand kKeys[] = {
    {'"', kInFlight, EmptyGunsIntoShields},
    {'\'', kInFlight, MoveChargeToShields},
    {ShiftF(10), kInFlight, MoveChargeToShields},
    {';', kInFlight, MoveShieldsToCharge},
    {ShiftF(9), kInFlight, MoveShieldsToCharge},
    {'s', kInFlight, ChangeShieldMode},
    {F(8), kInFlight, ChangeBeamRate},
    {F(9), kInFlight, ChangeLaserRate},
    {F(10), kInFlight, ChangeShieldRate},
};

}  // namespace

KeyTable GetEnergyKeys()
{
    return kKeys;
}
