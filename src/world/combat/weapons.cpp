/*
 * Turns a pull of the trigger into shots. A player's trigger enters at FirePrimaryForPlayer, which
 * goes by the chosen weapon to the guns or to the warheads; both ways ask for the cooldown and
 * then for the working system before FireGuns or FireLauncher fires. Those two do not test the
 * cooldown themselves but add to it, so a caller has to ask first. A gun or tube makes its shot
 * first and pays in charge, ammunition or points afterwards, so a shot that finds no room costs
 * none of these. The craft record carries the next gun and the next tube from one trigger to the
 * next.
 */
#include "world/combat/weapons.h"

#include <algorithm>

#include "player/keys.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

// By type, from kFirstWeaponType on. The columns are the fields of WeaponKind.
constexpr WeaponKind kWeaponKinds[] = {
    {250, 2000, 1, 0, 921, 0, 0},      // kTovanBolt
    {500, 2000, 1, 32768, 921, 0, 0},  // kFullTovanBolt
    {200, 1800, 1, 0, 921, 0, 0},      // kKelmarinBolt
    {400, 1800, 1, 32768, 921, 0, 0},  // kFullKelmarinBolt
    {200, 1400, 1, 32768, 921, 0, 0},  // kIonBolt
    {400, 1600, 2, 0, 921, 0, 0},      // kFullIonBolt
    {10000, 250, 40, 0, 512, 15, 2},   // kTorpedo
    {3000, 500, 25, 0, 512, 10, 1},    // kMissile
    {1000, 1000, 3, 0, 921, 0, 0},     // kTovanLance
    {800, 900, 3, 0, 921, 0, 0},       // kKelmarinLance
    {800, 400, 5, 0, 921, 0, 0},       // kIonLance
    {15000, 300, 45, 0, 512, 20, 2},   // kLongTorpedo
    {6000, 600, 25, 0, 512, 25, 1},    // kSwiftMissile
    {65000, 25, 120, 0, 48, 40, 2},    // kSinkerCharge
    {35000, 175, 90, 0, 512, 30, 2},   // kSiegeRocket
    {3000, 600, 25, 0, 512, 10, 1},    // kStunMissile
    {6000, 350, 40, 0, 512, 25, 1},    // kStunTorpedo
    {9000, 400, 35, 0, 512, 25, 2},    // kBurrTorpedo
    {500, 500, 5, 0, 256, 10, 1},      // kDecoy
    {2000, 225, 10, 0, 256, 10, 1},    // kSpareDecoy
};

constexpr int kTicksPerShot = 47, kTicksPerVolley = 2;  // how long a bank of guns cools down
constexpr int kWarheadReload = 2 * kTicksPerSecond;
constexpr int kBackToGunsTicks = kTicksPerSecond / 2;

bool IsReady(int cooldown)  // a bank may fire up to one and a half steps early
{
    // With steps of 8 ticks a cooldown of 11 is ready and one of 12 is not. Firing early gains
    // nothing over time, because the new cooldown is added to what is left of the old one.
    return cooldown < step.ticks + step.ticks / 2;
}

// Returns the row that a craft fires at: a player's target, or a computer pilot's if that is an
// object.
std::uint16_t GetTargetRow(int row)
{
    const int player = world.objects[row].player;
    const std::uint16_t target =
        player >= 0 ? world.players[player].target : world.craft[row].target_word;
    return target < kObjectRows ? target : kNoRow;
}

// ---- Guns

int GetChargeCost(int row)
{
    const SpaceObject& object = world.objects[row];
    if (!object.IsFlownByPlayer()) return 1;
    return HasThriftyGuns(object.type) ? 3 : 4;
}

// Fires one gun, or returns kNoRow if it is missing, empty or there is no room for the shot. The
// type of bolt is read from the charge before the shot is paid for. One unit of charge is enough
// to fire whatever the cost: a player's gun with 2 left fires at a cost of 4 and is then at 0, not
// below.
int FireGun(int row, int gun, int bank_kind)
{
    Hardpoint& slot = world.craft[row].hardpoint[gun];
    if (slot.kind == 0 || slot.charge < 1) return kNoRow;
    const int shot = LaunchProjectile(row, gun, GetBoltType(bank_kind, slot));
    if (shot == kNoRow) return kNoRow;
    if (!HasStatus(world.objects[row].flight_group, kNeverDepletes))
        slot.charge = std::max(0, slot.charge - GetChargeCost(row));
    AimShot(shot, GetTargetRow(row));
    GetShot(shot)->owner = static_cast<std::uint8_t>(world.objects[row].player);
    return shot;
}

// Every other shot of a volley is heard, but the last one only if it is the first or the second.
bool IsHeard(int guns_left, int fired_before)
{
    // Of four shots the first and third are heard, of three only the first, of two both. Guns that
    // did not fire are not counted in fired_before.
    return guns_left > 1 ? fired_before % 2 == 0 : fired_before < 2;
}

// The guns first, first + step and so on, as many as `guns` says. They are numbers of hardpoints,
// not places within the bank.
struct Volley {
    int first, step, guns;
};

// Returns the guns that fire now. Single fire goes on with the next gun. Paired fire takes every
// other gun of the bank, and then those between.
Volley TakeVolley(CraftRecord& craft, int bank)
{
    const CraftTypeRecord& type = GetCraftType(craft);
    const int first = type.bank_first_gun[bank], last = type.bank_last_gun[bank];
    // The stored gun may lie outside this bank's range, so it is brought inside before it is used.
    const int cursor = std::clamp<int>(craft.bank_first_gun[bank], first, last);
    switch (craft.fire_mode[bank]) {
        case kSingle:
            craft.bank_first_gun[bank] = cursor == last ? first : cursor + 1;
            return {cursor, 1, 1};
        case kPaired: {
            // Flipping the lowest bit changes between the two halves of the bank. With guns 0 to
            // 3, one volley takes 0 and 2, the next 1 and 3.
            craft.bank_first_gun[bank] = std::clamp(cursor ^ 1, first, last);
            const int pairs = (last - first + 1) / 2;
            // The second limit counts the guns from the cursor to the end in steps of two, so that
            // the volley stays within the bank. If single fire has left the cursor at gun 3 of 0
            // to 3, only that gun fires.
            return {cursor, 2, std::min(pairs, (last - cursor) / 2 + 1)};
        }
        case kAllGuns:
            return {first, 1, last - first + 1};
        default:
            return {first, 1, 0};
    }
}

// Takes the bank's kind, not the type of each bolt: a weaker and a stronger bolt of one bank go to
// the same count. Whatever is no ion bolt counts as a laser.
void CountShots(int row, int type, int shots)
{
    CraftRecord& craft = world.craft[row];
    const int player = world.objects[row].player;
    if (IsIonBolt(type)) {
        craft.ions_fired += shots;
        if (player >= 0) world.players[player].ions.fired += shots;
    } else {
        craft.lasers_fired += shots;
        if (player >= 0) world.players[player].lasers.fired += shots;
    }
}

// ---- Warheads

void PayForWarhead(int row, int type)
{
    const int cost = GetWeaponKind(type).point_cost;
    const SpaceObject& object = world.objects[row];
    ++world.craft[row].warheads_fired;
    world.mission.kill_points[world.groups[object.flight_group].team] -= cost;
    if (!object.IsFlownByPlayer()) return;
    ++world.players[object.player].warheads.fired;
    world.players[object.player].score -= cost;
}

// The tube with more warheads left launches next.
void ChooseNextTube(CraftRecord& craft, int launcher)
{
    // This must run after the launched warhead is taken off. From 3 and 3 the first tube fires, 2
    // and 3 choose the second, and 2 and 2 the first again, since a tie goes to the first.
    const CraftTypeRecord& type = GetCraftType(craft);
    const bool second_has_more = craft.hardpoint[type.launcher_last[launcher]].ammunition >
                                 craft.hardpoint[type.launcher_first[launcher]].ammunition;
    craft.launcher_mode[launcher] =
        (craft.launcher_mode[launcher] & kFireModeBits) | (second_has_more ? kSecondTubeNext : 0);
}

void FireSelectedWarheads(int player)
{
    PlayerRecord& record = world.players[player];
    CraftRecord& craft = world.craft[record.craft_row];
    const int launcher = record.selected_bank;
    if (!IsReady(craft.launcher_cooldown[launcher])) return;
    if (!(craft.systems_working & kLauncherBit)) {
        ReportSystem(kLauncherText, player);
        return;
    }
    FireLauncher(record.craft_row, launcher);
    // A launcher that was already empty comes here too, after FireLauncher has said so, and the
    // player is put back to guns.
    if (HasWarheads(craft, launcher)) return;
    record.weapon_mode = kGunsChosen;
    record.selected_bank = 0;
    // GetCooldownAt goes by either the cooldown or the tick, so both are set. They replace what
    // was left for this bank and keep its guns quiet for about half a second if the trigger is
    // held.
    craft.bank_cooldown[0] = kBackToGunsTicks;
    craft.bank_ready_at[0] = record.last_input_tick + kBackToGunsTicks;
}

// Returns how long the bank still has to cool down when an input comes. With several players inputs
// may come late or twice, so the tick at which the bank is ready counts, not its cooldown.
int GetCooldownAt(const CraftRecord& craft, int bank, std::int32_t input_tick)
{
    const int cooldown = craft.bank_cooldown[bank];
    if (!world.fire_timing_flag || (IsSinglePlayer() && cooldown == 0)) return cooldown;
    // The result only has to answer IsReady: two steps are always beyond its limit of one and a
    // half.
    return input_tick >= craft.bank_ready_at[bank] ? 0 : 2 * step.ticks;  // too long to fire now
}

void FireSelectedGuns(int player)
{
    const PlayerRecord& record = world.players[player];
    CraftRecord& craft = world.craft[record.craft_row];
    const int bank = record.selected_bank;
    if (!IsReady(GetCooldownAt(craft, bank, record.last_input_tick))) return;
    // FireGuns adds the new cooldown to this tick, so it has to start from the present input: one
    // gun fired at tick 1000 makes the bank ready at 1049. From a tick long past, the sum would be
    // past too, and the next input could fire at once.
    craft.bank_ready_at[bank] = record.last_input_tick;
    if (craft.systems_working & kLaserBit)
        FireGuns(record.craft_row, bank);
    else
        ReportSystem(kGunText + bank, player);
}

}  // namespace

const WeaponKind& GetWeaponKind(int type)
{
    static constexpr WeaponKind kNone{};
    // Types below the table give a negative place and those beyond it one too large; both get the
    // all-zero kind, whose class of 0 makes IsWarhead say no.
    const int place = type - kFirstWeaponType;
    return place >= 0 && place < static_cast<int>(std::size(kWeaponKinds)) ? kWeaponKinds[place]
                                                                           : kNone;
}

int GetShotLifetime(int type)
{
    const WeaponKind& kind = GetWeaponKind(type);
    return kind.lifetime_seconds * kTicksPerSecond +
           ScaleByFraction(kTicksPerSecond, kind.lifetime_fraction);
}

int CountWarheads(const CraftRecord& craft, int launcher)
{
    const CraftTypeRecord& type = GetCraftType(craft);
    if (type.launcher_kind[launcher] == 0) return 0;
    return craft.hardpoint[type.launcher_first[launcher]].ammunition +
           craft.hardpoint[type.launcher_last[launcher]].ammunition;
}

int GetWarheadLoad(int flight_group, const CraftTypeRecord& type, int launcher)
{
    // The second launcher's warheads are always the same and always full.
    const std::uint16_t part =
        launcher == 0 ? GetLoadOfWarheadCode(world.groups[flight_group].warhead_code) : 0xffff;
    const int load = ScaleByFraction(type.warheads_per_hardpoint[launcher], part);
    // Doubling is asked first, so a group with both statuses gets the double load. Halving rounds
    // down but leaves at least one: 5 become 2, and 1 stays 1.
    if (HasStatus(flight_group, kDoubleWarheads)) return load * 2;
    return HasStatus(flight_group, kHalfWarheads) ? std::max(load / 2, 1) : load;
}

void FirePrimaryForPlayer(int player)
{
    const PlayerRecord& record = world.players[player];
    if (!IsCraft(record.craft_row)) return;
    // The beam holds warheads as well as guns, unless the craft is jamming.
    if (world.craft[record.craft_row].beam_effects[kDisablingBeam] != 0 &&
        !IsJamming(record.craft_row)) {
        ShowFlightMessage(kMessageGunsHeldByBeam, player);
    } else if (record.weapon_mode != kGunsChosen) {
        FireSelectedWarheads(player);
    } else {
        FireSelectedGuns(player);
    }
}

void FireGuns(int row, int bank)
{
    CraftRecord& craft = world.craft[row];
    if (craft.trim) {  // it is not in combat trim
        ShowFlightMessage(kMessageGunsLockedOut, world.objects[row].player);
        return;
    }
    const int type = GetCraftType(craft).bank_kind[bank];
    const Volley volley = TakeVolley(craft, bank);
    int fired = 0;
    for (int i = 0; i < volley.guns; ++i) {
        const int shot = FireGun(row, volley.first + i * volley.step, type);
        // A gun that cannot fire does not stop the volley; it adds neither to the count nor to the
        // cooldown.
        if (shot == kNoRow) continue;
        if (IsHeard(volley.guns - i, fired)) PlayProjectileSound(shot, local_flight.player);
        ++fired;
    }
    CountShots(row, type, fired);
    // Each shot costs its own time, so four guns at once cool down for 190 ticks and a single one
    // for 49. A volley in which no gun fired still costs 2.
    const int cooldown = kTicksPerShot * fired + kTicksPerVolley;
    craft.bank_cooldown[bank] += cooldown;
    craft.bank_ready_at[bank] += cooldown;
}

int LaunchWarheadFromSlot(int row, int slot, int type, int launcher)
{
    CraftRecord& craft = world.craft[row];
    Hardpoint& tube = craft.hardpoint[slot];
    if (tube.kind == 0 || tube.ammunition == 0) return kNoRow;
    const int shot = LaunchProjectile(row, slot, type);
    if (shot == kNoRow) return kNoRow;

    PayForWarhead(row, type);
    PlayProjectileSound(shot, local_flight.player);
    const SpaceObject& object = world.objects[row];
    if (!HasStatus(object.flight_group, kNeverDepletes)) --tube.ammunition;

    ShotRecord& record = *GetShot(shot);
    // Each full second of lock-on gives one grade of guidance: three and a half seconds give 3,
    // ten give 6.
    if (launcher != kNoLauncher)
        record.homing = std::min(craft.lock_ticks / kTicksPerSecond, kBestGuidance);
    AimShot(shot, GetTargetRow(row));
    record.target_component = object.IsFlownByPlayer()
                                  ? world.players[object.player].target_component
                                  : craft.target_component;
    record.owner = static_cast<std::uint8_t>(object.player);
    // The warning goes to the player aimed at, so the shot must have its target by now.
    NotifyWarheadLaunch(shot);
    if (launcher != kNoLauncher) ChooseNextTube(craft, launcher);
    return shot;
}

void FireLauncher(int row, int launcher)
{
    CraftRecord& craft = world.craft[row];
    const int first = GetCraftType(craft).launcher_first[launcher];
    const int second = GetCraftType(craft).launcher_last[launcher];
    const int type = craft.warhead_type[launcher];
    const int mode = craft.launcher_mode[launcher];
    // A launcher whose first and last tube are the same hardpoint must not launch from it twice.
    const bool both = (mode & kFireModeBits) == kBothTubes && first != second;
    // Taken before the launches, because each one lets ChooseNextTube rewrite this bit. Read
    // afresh after the first tube, it could send off the second as well.
    const bool second_is_next = mode & kSecondTubeNext;

    int launched = 0;
    bool failed = false;
    const auto launch = [&](int slot) {
        // Asked before the launch, which takes a warhead off. An empty tube is no failure; a
        // loaded one that gives no shot is, and then no message is shown.
        const bool was_loaded = craft.hardpoint[slot].ammunition != 0;
        if (LaunchWarheadFromSlot(row, slot, type, launcher) != kNoRow)
            ++launched;
        else
            failed |= was_loaded;
    };
    if (both || !second_is_next) launch(first);
    if (both || second_is_next) launch(second);
    // Added once for each trigger, whether one warhead, two or none left.
    craft.launcher_cooldown[launcher] += kWarheadReload;

    constexpr int kLaunchMessages[] = {kMessageNoWarheadLeft, kMessageWarheadFired,
                                       kMessageTwoWarheadsFired};
    if (!failed)
        ShowFlightMessage(kLaunchMessages[launched] + GetWarheadNumber(type),
                          world.objects[row].player);
}
