/*
 * Works out what one blow, or the heat of an exhaust, does to a craft. Both entry points fill a
 * Blow and pass it to Strike, which divides the damage by the armour, books it by its source and
 * sends it through an exposed component, the shield on the side that was hit, and at last the hull
 * or, for ion weapons, the ship's systems. Each stage can lower the damage held in the Blow, so
 * their order decides the result. When the hull damage reaches the hull's strength, the craft is
 * handed to BreakUp.
 */
#include "world/combat/damage.h"

#include <algorithm>
#include <utility>

#include "model/queries.h"
#include "profile/settings.h"
#include "world/combat/component_damage.h"
#include "world/combat/craft_systems.h"
#include "world/combat/destruction.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/contacts/hit_code.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kCrush = 0x20000;  // the damage of a blow by no object, or by a huge one
constexpr int kHitMarkerTicks = kTicksPerSecond / 4;
// How often wingmen speak, up to kAlways.
constexpr int kOneIn8 = 0x2000, kOneIn4 = 0x4000, kThreeIn8 = 0x6000;

// One blow on its way through the stages of Strike. The defaults describe a blow by no object. The
// side must be 0 or 1, because the opposite side is found as 1 - side.
struct Blow {
    int row, source;
    HitCode hit;
    int side;
    int type = kNoObject;  // of the object that struck
    int damage = kCrush;
    bool is_heat = false;  // of exhaust: nothing struck
    bool is_heard = true;

    // A component's hit code is its index plus one, so code 3 means component 2. Component() is
    // usable only when this returns true.
    bool HitsComponent() const { return hit > 0 && hit != kHitAsWhole; }
    int Component() const { return hit - 1; }
    CraftRecord& Craft() const { return world.craft[row]; }
    int Player() const { return world.objects[row].player; }
    bool HitsOwnPlayer() const { return Player() >= 0 && Player() == local_flight.player; }
    int Class() const { return world.objects[row].object_class; }
};

// While this lives, random numbers come from the craft's own generator. The shared one must yield
// the same numbers in predicted steps, which do no damage.
class OwnChance {
public:
    // This swap puts the craft's number into the shared state; the one at the end stores the
    // advanced number in the craft and restores the shared one. A copy would swap once more at its
    // end and mix them up.
    explicit OwnChance(int row) : craft_(world.craft[row]) { Swap(); }
    ~OwnChance() { Swap(); }
    OwnChance(const OwnChance&) = delete;

private:
    void Swap()
    {
        const std::uint16_t seed = craft_.ai_random;
        craft_.ai_random = std::exchange(world.random.state, seed);
    }
    CraftRecord& craft_;
};

// Craft of an invulnerable group neither take damage nor deal it by ramming.
bool IsSpared(int row, int source)
{
    return HasStatus(world.objects[row].flight_group, kInvulnerable) ||
           (IsCraft(source) && HasStatus(world.objects[source].flight_group, kInvulnerable));
}

bool IsArmouredGunboat(int type)  // in the newest missions alone
{
    return world.mission_version == kNewestMission && (type == kBawley || type == kMerlon);
}

// Returns the number by which all damage to the craft is divided.
int GetArmour(const SpaceObject& object)
{
    if (IsGiantClass(object.object_class)) return 16;
    return object.object_class == kEscortShipClass || IsArmouredGunboat(object.type) ? 4 : 1;
}

// ---- How strong a blow is, and who dealt it

// Returns the damage that a craft does by ramming. In the newest missions its warheads add to it
// against giants, and a Brander with sinker charges is a fireship that ends the flagship.
std::int32_t GetRamDamage(int victim_row, int attacker_row)
{
    constexpr int kFireshipDamage = 4800000;
    const SpaceObject &victim = world.objects[victim_row], &attacker = world.objects[attacker_row];
    std::int32_t power = world.extensions[attacker_row].impact_damage;
    if (world.mission_version == kNewestMission && IsGiantClass(victim.object_class) &&
        IsCraft(attacker_row)) {
        const CraftRecord& craft = world.craft[attacker_row];
        for (int bank = 0; bank < craft.launchers; ++bank) {
            const bool is_fireship = craft.warhead_type[bank] == kSinkerCharge &&
                                     attacker.type == kBrander &&
                                     craft.state != CraftState::Dying && victim.type == kFlagship;
            const int damage = GetWeaponKind(craft.warhead_type[bank]).damage;
            // Ordinary warheads add an eighth of their joint damage: 6 of 2000 points each add
            // 1500. A fireship's bank adds 4800000, of which 300000 remain once Strike has divided
            // by 16.
            power += is_fireship ? kFireshipDamage : CountWarheads(craft, bank) * damage / 8;
        }
    }
    // The factor equals the armour of giants, so the division in Strike cancels it out.
    return attacker.type == kFlagship ? power * 16 : power;  // it crushes even giants
}

// Craft come first, because GetRamDamage adds more than the plain impact damage. Objects without
// an extension hurt by their size, and the rules meet at the limit: size 0x7fff gives 131068, and
// from 0x8000 on the default kCrush of 131072 stands.
void MeasureBlow(Blow& blow)
{
    constexpr int kHuge = 0x8000;
    const SpaceObject& source = world.objects[blow.source];
    blow.type = source.type;
    const int size = object_types[source.type].size;
    if (IsCraft(blow.source))
        blow.damage = GetRamDamage(blow.row, blow.source);
    else if (const ObjectExtension* extension = GetExtension(blow.source))
        blow.damage = extension->impact_damage;
    else if (size < kHuge)
        blow.damage = 4 * size;
}

// Books a shot that no player fired. Fighters are booked by the rank of their group, and whatever
// is neither a mine nor a fighter goes to the unowned damage.
void BookByLauncher(CraftRecord& victim, int launcher, int damage)
{
    const SpaceObject& object = world.objects[launcher];
    if (launcher >= kExtraBase)
        victim.damage_by_mines += damage;
    else if (launcher < kCraftRows && object.object_class == kFighterClass)
        victim.damage_by_rank[world.groups[object.flight_group].ai_rank] += damage;
    else
        victim.damage_unowned += damage;
}

// Runs after the division by armour but before anything absorbs the blow, so damage that stops at
// the shield is booked as well. One blow can enter several sums, which are not shares of the
// total.
void BookDamage(const Blow& blow)
{
    CraftRecord& victim = blow.Craft();
    const int damage = blow.damage;
    victim.damage_total += damage;
    if (blow.Player() >= 0) victim.damage_while_player_flew += damage;
    if (blow.source < 0) {
        if (blow.is_heat) victim.damage_unowned += damage;
        return;
    }
    if (!GetExtension(blow.source)) {
        if (world.objects[blow.source].object_class == kFieldClass) victim.damage_rammed += damage;
        return;
    }
    const ShotRecord* shot = GetShot(blow.source);
    const int dealer = GetDealer(blow.source);
    const int owner = !shot                    ? +world.objects[dealer].player
                      : shot->owner < kPlayers ? +shot->owner
                                               : -1;
    if (owner >= 0) victim.damage_by_player[owner] += damage;
    // A player's ramming is booked twice, under his number and as rammed damage.
    if (!shot)
        victim.damage_rammed += damage;
    else if (owner < 0)
        BookByLauncher(victim, dealer, damage);
    const int group = world.objects[dealer].flight_group;
    if (group < kFlightGroups) victim.damage_by_group[group] += damage;
}

// ---- The shield

void BalanceShields(CraftRecord& craft, int moved_to, int amount)
{
    SetShield(craft, moved_to, GetShield(craft, moved_to) + amount);
    SetShield(craft, 1 - moved_to, GetShield(craft, 1 - moved_to) - amount);
    craft.shield_mode = kEven;
}

void SayUnderFire(const Blow& blow, WingmanLineType line, int chance)
{
    if (!blow.HitsOwnPlayer())
        SayFlightGroupLine(local_flight.player, blow.row, line, kAnyLine, blow.row, chance);
}

void AbsorbBlow(const Blow& blow)
{
    CraftRecord& craft = blow.Craft();
    const int side = blow.side;
    SetShield(craft, side, GetShield(craft, side) - blow.damage);
    if (blow.Player() >= 0) {
        local_flight.player_countdowns[blow.Player()][kShieldHitCountdown] = kHitMarkerTicks;
        if (blow.HitsOwnPlayer()) NoteShieldHit(side);
        const int difference = GetShield(craft, 1 - side) - GetShield(craft, side);
        // A player's shield evens itself out toward the side that was hit. With 60 and 100 points,
        // a blow of 20 on the weaker side leaves 40, the difference is 60, and moving 30 gives 70
        // on both.
        if (difference > 0) BalanceShields(craft, side, difference / 2);
    }
    SayUnderFire(blow, kWingmanUnderFire, kOneIn8);
}

void BreakShield(Blow& blow)
{
    CraftRecord& craft = blow.Craft();
    const int shield = GetShield(craft, blow.side);
    // Said while the side still held something and the hull is whole, so later blows on an empty
    // side do not repeat it.
    if (IsReportedInFull(blow.row) && shield != 0 && craft.hull_damage == 0)
        SayReactionLine(kAboutCraft, kLineShieldsDown, blow.row, kAlways);
    SetShield(craft, blow.side, 0);
    if (blow.Player() >= 0) {
        if (blow.side == kFrontShield && !blow.is_heat && GetGameRandom() < 4096)
            PlaySoundEffect(kSoundShieldFailing, kInCockpit, blow.Player());
        // The points that move over stop nothing of this blow, because the value read at the top
        // is what is subtracted below. A blow of 100 on a side with 30, with 80 opposite, sends 70
        // on and leaves 40 on both sides.
        BalanceShields(craft, blow.side, GetShield(craft, 1 - blow.side) / 2);
    }
    blow.damage -= shield;
}

// ---- Systems

void KnockOutSystem(const Blow& blow, int system)
{
    CraftRecord& craft = blow.Craft();
    craft.systems_working &= ~kShipSystems[system].bit;
    if (blow.Player() < 0) return;  // computer pilots repair nothing
    StartRepair(craft, system);
    if (blow.HitsOwnPlayer()) RefreshSystemLights();
}

bool IsSystemWorking(const CraftRecord& craft, int system)
{
    return craft.systems_working & kShipSystems[system].bit;
}

void SayDisabled(const Blow& blow)
{
    ShowCraftMessage(blow.row, kMessageDisabled);
    const bool is_said = SayReactionLine(kAboutCraft, kLineDisabled, blow.row, kAlways);
    const int player = local_flight.player;
    const PlayerRecord& local = world.players[player];
    const int team = GetGroupOf(blow.row).team;
    if (!is_said || !IsAllied(local.team, team)) return;
    const bool flies_tovan =
        IsCraft(local.craft_row) && IsTovanFighter(world.objects[local.craft_row].type);
    PlaySoundEffect(flies_tovan ? kSoundTovanAlert : kSoundAlert, kInCockpit, player);
}

void Disable(const Blow& blow)
{
    CraftRecord& craft = blow.Craft();
    craft.systems_working = 0;
    // The count is set to the exact limit, whether the last system failed early or the hits went
    // past it.
    craft.ion_hits_taken = GetCraftType(craft).ion_hits_to_disable;
    craft.front_shield = craft.rear_shield = 0;
    SayDisabled(blow);
    if (blow.Player() < 0) HoldFire(craft);
    if (!craft.was_disabled) CountGroupEvent(blow.row, kEventDisabled);
    craft.was_disabled = 1;
}

// The last ten hits before a craft is disabled put single systems out of action.
void ApplyIonHit(const Blow& blow)
{
    constexpr int kMostCounted = 1000, kLastHits = 10, kDamageToSystem = 200;
    CraftRecord& craft = blow.Craft();
    if (craft.ion_hits_taken < kMostCounted)
        craft.ion_hits_taken += blow.type == kIonBolt ? 1 : blow.type == kFullIonBolt ? 2 : 4;
    if (blow.HitsOwnPlayer()) PlaySoundEffect(kSoundOwnIonHit, kInCockpit, blow.Player());
    const int hits_left = GetCraftType(craft).ion_hits_to_disable - craft.ion_hits_taken;
    if (!(craft.systems_working & kAllSystemBits) || hits_left > kLastHits) return;

    const int all = static_cast<int>(kShipSystems.size());
    // One system fails for each 200 points begun of the damage that passed the shield: 450 gives
    // (450 + 199) / 200 = 3. Once the limit of hits is reached, all fail.
    int failing = hits_left < 1 ? all : (blow.damage + kDamageToSystem - 1) / kDamageToSystem;
    for (int system = 0; system < all && failing > 0; ++system)
        if (IsSystemWorking(craft, system)) {
            KnockOutSystem(blow, system);
            --failing;
        }
    if (!(craft.systems_working & kAllSystemBits)) Disable(blow);
}

// ---- The hull

void ReportHullLoss(const Blow& blow, int before)
{
    if (!IsReportedInFull(blow.row)) return;
    constexpr struct {
        std::uint16_t fraction;
        int line;
    } kStages[] = {{0xf333, kLineHullFailing},  // 95 %
                   {0xc000, kLineHullBadlyDamaged},
                   {0x4000, kLineHullDamaged}};
    const CraftRecord& craft = blow.Craft();
    // The worst stage stands first, and the search ends at the first mark that this blow crossed.
    // With a strength of 1000, a hull going from 200 to 800 passes the marks at 250 and 750, and
    // the line for 750 is said.
    for (const auto& [fraction, line] : kStages) {
        const int mark = MulFraction32(craft.hull_strength, fraction);
        if (before >= mark || craft.hull_damage < mark) continue;
        SayReactionLine(kAboutCraft, line, blow.row, kAlways);
        return;
    }
}

void ShakePlayerSystem(const Blow& blow)
{
    local_flight.player_countdowns[blow.Player()][kHullHitCountdown] += kHitMarkerTicks;
    if (GetGameRandom() > 0x3fff) return;
    // Middle systems are likelier: 2 to 7 come up one time in 8 each, 0 and 9 once in 32. The
    // draws stand in separate statements because their order within one expression would not be
    // fixed, and each mask must meet the same number every time.
    int system = GetGameRandom() & 1;  // the sum is from 0 to 9
    system += GetGameRandom() & 7;
    system += GetGameRandom() & 1;
    // If the drawn system is already broken, no other is broken in its place.
    if (!IsSystemWorking(blow.Craft(), system)) return;
    KnockOutSystem(blow, system);
    if (!world.players[blow.Player()].dead) ReportSystem(kShipSystems[system].text, blow.Player());
}

// In the cockpits of Tovan fighters an instrument goes out with its neighbours.
int AddNeighbours(int bits, int type)
{
    using enum PanelSystem;
    if (!IsTovanFighter(type)) return bits;
    constexpr int kWeapons = GetPanelBits(UpperGuns, LowerGuns, Warheads);
    constexpr int kRadars = GetPanelBits(FrontRadar, RearRadar);
    constexpr int kEnergy = GetPanelBits(LaserEnergy, EngineEnergy, ShieldEnergy);
    constexpr struct {
        int any_of, together;
    } kNeighbours[] = {
        {kWeapons, kWeapons}, {kRadars, kRadars}, {kEnergy | GetPanelBits(BeamEnergy), kEnergy}};
    for (const auto& [any_of, together] : kNeighbours)
        if (bits & any_of) return together;
    return bits;
}

void DestroyRandomInstrument(const Blow& blow)
{
    using enum PanelSystem;
    // Sixteen places match the mask of 15 below, and a repeated name raises its chance: Shields 3
    // in 16, LaserEnergy 1 in 16.
    constexpr PanelSystem kInstruments[16] = {LaserEnergy,  BeamGauge,     Shields,   UpperGuns,
                                              EngineEnergy, FrontRadar,    BeamGauge, Warheads,
                                              ShieldEnergy, FrontRadar,    Shields,   UpperGuns,
                                              BeamEnergy,   TargetDisplay, Shields,   Warheads};
    CraftRecord& craft = blow.Craft();
    const PanelSystem hit = kInstruments[GetGameRandom() & 15];
    // The two radars go out together.
    int bits = hit == FrontRadar ? GetPanelBits(FrontRadar, RearRadar) : GetPanelBits(hit);
    if (!(craft.panel_fitted & bits) || (world.mission.course_on && hit == TargetDisplay)) return;
    if (blow.Player() >= 0) {
        PlaySoundEffect(kSoundOwnSystemLost, kInCockpit, blow.Player());
        bits = AddNeighbours(bits, world.objects[blow.row].type);
    }
    craft.panel_working &= ~bits;
    if (blow.HitsOwnPlayer()) RefreshSystemLights();
}

void ApplyHullHit(Blow& blow)
{
    CraftRecord& craft = blow.Craft();
    // The component takes its share first, and what DamageComponent returns goes on to the hull.
    if (blow.HitsComponent() &&
        IsComponentDestructible(world.objects[blow.row].type, blow.Component()))
        blow.damage = DamageComponent(blow.row, blow.hit, blow.damage, blow.source);
    const int before = craft.hull_damage;
    craft.hull_damage += blow.damage;
    ReportHullLoss(blow, before);
    if (blow.Player() >= 0 && !blow.is_heat) ShakePlayerSystem(blow);

    // On a weak hull a blow goes on to the instruments, but heat stops here however weak the hull
    // is.
    if (!craft.IsHullWeak() || blow.is_heat) {
        if (blow.HitsOwnPlayer()) {
            PlaySoundEffect(GetLocalRandom() & 1 ? kSoundHardHullBlow : kSoundHullBlow, kInCockpit,
                            blow.Player());
            // The cockpit sound stands in for the sound of the blow, so the caller is told to
            // leave that out.
            blow.is_heard = false;
        }
        SayUnderFire(blow, kWingmanUnderFire, kOneIn4);
        return;
    }
    DestroyRandomInstrument(blow);
    if (craft.state == CraftState::Flying) SayUnderFire(blow, kWingmanSystemLost, kThreeIn8);
}

// Damages the component that was hit before the shield takes anything. That happens to craft
// without shields, on the training course and in easy games.
void HitExposedComponent(Blow& blow)
{
    const bool is_bare = blow.Class() == kCourseClass || !blow.Craft().HasShields();
    if (blow.HitsComponent() && (is_bare || world.mission.difficulty == Difficulty::Easy) &&
        IsComponentExposed(world.objects[blow.row].type, blow.Component()))
        blow.damage = DamageComponent(blow.row, blow.hit, blow.damage, blow.source);
}

bool IsIonDamage(int type)
{
    return IsIonBolt(type) || type == kIonLance;
}

// Returns whether the blow itself is to be heard.
bool Strike(Blow blow)
{
    if (step.predicting || IsSpared(blow.row, blow.source)) return true;
    const OwnChance chance(blow.row);
    // Whole numbers are divided, so a giant takes 6 from a blow of 100 and nothing from one below
    // 16.
    blow.damage /= GetArmour(world.objects[blow.row]);
    BookDamage(blow);
    HitExposedComponent(blow);
    if (blow.Class() == kCourseClass) blow.damage = 0;  // of the course only parts break

    CraftRecord& craft = blow.Craft();
    // A blow equal to the shield counts as breaking it, but nothing is left over for the hull.
    if (blow.damage < GetShield(craft, blow.side)) {
        AbsorbBlow(blow);
    } else {
        BreakShield(blow);
        if (blow.damage > 0 && IsIonDamage(blow.type))
            ApplyIonHit(blow);
        else if (blow.damage > 0)
            ApplyHullHit(blow);
    }
    // The &= calls BreakUp whatever is_heard holds. With && a craft whose blow was already
    // silenced would be skipped and keep flying with its hull gone. BreakUp runs while `chance`
    // lives, so its game random numbers come from the craft too.
    if (IsCraftPresent(blow.row) && craft.hull_damage >= craft.hull_strength)
        blow.is_heard &= BreakUp(blow.row, blow.source);
    return blow.is_heard;
}

}  // namespace

// A negative source keeps the defaults of Blow, a crush of 131072 points before armour.
bool ApplyDamage(int row, HitCode hit, int source_row, int side)
{
    Blow blow{row, source_row, hit, side};
    if (source_row >= 0) MeasureBlow(blow);
    return Strike(blow);
}

// Heat strikes the front shield and no component. It passes through armour, shield and hull like
// other blows and can destroy the craft, but its hull damage breaks neither systems nor
// instruments.
void ApplyHeat(int row, int damage)
{
    Blow blow{row, kNoSource, kHitAsWhole, kFrontShield};
    blow.damage = damage;
    blow.is_heat = true;
    Strike(blow);
}

bool IsReportedInFull(int row)
{
    constexpr int kAllLines = 2;
    return settings.voice_tactical_officer == kAllLines &&
           world.objects[row].object_class != kFighterClass;
}
