/*
 * Turns a reported hit into its consequences. For a shot on a craft, ApplyShotHit first records
 * what the hit means to the two sides, then lets it act on the craft, and last turns the shot's
 * own row into the flash. That order matters, because the earlier steps read the shot's type and
 * launcher from the row that the flash takes over. ApplyObstacleHit does the same for mines, buoys
 * and rocks, but a craft may be the hitter there too. The steps share the target's `team_hit` byte
 * for the launcher's team.
 */
#include "world/contacts/hits.h"

#include <algorithm>

#include "world/combat/craft_systems.h"
#include "world/combat/damage.h"
#include "world/combat/destruction.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/contacts/bounce.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/kill_credit.h"
#include "world/scoring/points.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// Added to whatever is left on the timer, so stuns that follow one another add up.
constexpr int kStunTicks = 15 * kTicksPerSecond;  // of a small craft; large ones twice that

// The bits of a craft's `team_hit`, which has a byte for each team.
constexpr int kHitOnce = 0x01, kFriendlyFire = 0x70, kBonusPaid = 0x80;
// The largest count that three bits hold. A count of 8, shifted by 4, would be 0x80 and so set
// kBonusPaid.
constexpr int kMaxFriendlyFire = 7;  // then the craft fights back

// Expects a row that has already become a flash, since it compares the type with impact types and
// not with those of shots.
void PlayImpactSound(int row)
{
    const int type = world.objects[row].type;
    if (type == kLaserImpact || type == kIonImpact)
        PlaySoundEffect(kSoundImpact, row, local_flight.player);
    else
        PlayExplosionSound(row);
}

// ---- What the hit means to the craft

ReactionLine GetAttackLine(int shot_type, int launcher)
{
    // A warhead is named by its own type, whoever launched it. Only other shots are described by
    // the class of the craft that fired.
    switch (shot_type) {
        case kMissile:
        case kSwiftMissile:
            return kLineHitByMissile;
        case kTorpedo:
        case kLongTorpedo:
            return kLineHitByTorpedo;
        case kSiegeRocket:
            return kLineHitBySiegeRocket;
        case kSinkerCharge:
            return kLineHitBySinker;
        default:
            break;
    }
    if (!IsCraft(launcher)) return kLineAttacked;
    const int object_class = world.objects[launcher].object_class;
    return object_class == kFighterClass       ? kLineAttackedByFighter
           : object_class == kCapitalShipClass ? kLineAttackedByShip
                                               : kLineAttacked;
}

void NoteFirstHit(int target, int shot, int launcher, int team)
{
    CraftRecord& craft = world.craft[target];
    // Tests the whole byte, not just kHitOnce, so this must run before PayForAttack and
    // ForgiveFriend, which set other bits of it.
    if (craft.team_hit[team] != 0) return;
    craft.team_hit[team] = kHitOnce;
    CountGroupEvent(target, kEventAttacked);
    if (IsReportedInFull(target) && team == GetOwnPlayer().team)
        SayReactionLine(kAboutCraft, GetAttackLine(world.objects[shot].type, launcher), target,
                        kAlways);
}

void PayForAttack(int target, int player, int team)
{
    CraftRecord& craft = world.craft[target];
    // A hit by a computer pilot leaves the bit clear, so the first player of that team to hit the
    // craft later still earns the bonus.
    if (player < 0 || (craft.team_hit[team] & kBonusPaid)) return;
    craft.team_hit[team] |= kBonusPaid;
    const int group = world.objects[target].flight_group;
    const bool special = IsSpecialCraft(target);
    const int player_team = world.players[player].team;
    AwardGoalBonusPoints(Condition::Attacked, group, player, kPaidInFull, special, player_team);
    AwardGoalBonusPoints(Condition::Attacked, group, kWholeTeam, kPaidInFull, special, player_team);
}

// Counts a hit by a player of the craft's own side. Returns whether it forgives this one: all but
// fighters forgive some.
bool ForgiveFriend(int target, int shot, int launcher, int team)
{
    const int target_team = GetGroupOf(target).team;
    if (!world.objects[launcher].IsFlownByPlayer() || !IsAllied(team, target_team) ||
        world.objects[target].object_class == kFighterClass)
        return false;
    CraftRecord& craft = world.craft[target];
    constexpr int kShift = 4;  // of the count within its byte
    int count = (craft.team_hit[team] & kFriendlyFire) >> kShift;
    // A warhead weighs as much as four bolts. Bolts are forgiven up to the sixth, and the seventh
    // brings the count to 7. Of two warheads the first is forgiven with 4, while the second gives
    // 8, is held at 7 and is not.
    count = std::min(kMaxFriendlyFire, count + (IsWarhead(world.objects[shot].type) ? 4 : 1));
    craft.team_hit[team] = (craft.team_hit[team] & ~kFriendlyFire) | count << kShift;
    return count < kMaxFriendlyFire;
}

// Computer pilots do not turn on a friend whose shot was meant for somebody else.
bool IsStrayShotOfFriend(int target, int shot, int launcher, int team)
{
    return !world.objects[launcher].IsFlownByPlayer() && GetShot(shot)->target_row != target &&
           IsAllied(team, GetGroupOf(target).team);
}

// Says whether the craft that fired is no more; one of another group may be in its row by now.
bool IsLauncherGone(int launcher, int shot)
{
    // A launcher that has no craft record never counts as gone. For the others, the shot's flight
    // group shows whether the row still holds the craft that fired.
    const CraftRecord* craft = GetCraft(launcher);
    return craft && (!IsInUse(launcher) || craft->removal_counted == 1 ||
                     world.objects[launcher].flight_group != world.objects[shot].flight_group);
}

void NoteAttacker(int target, int shot, int launcher, int team)
{
    CraftRecord& craft = world.craft[target];
    if (IsStrayShotOfFriend(target, shot, launcher, team) || IsLauncherGone(launcher, shot)) return;
    // Set even if the hit is then forgiven or came from a large craft. Only `attacker_row` depends
    // on the checks below.
    craft.last_shooter = launcher;
    // Pilots turn on small craft alone, and those of the computer stay with the first one.
    if (!IsCraft(launcher) || IsLargeCraftClass(world.objects[launcher].object_class)) return;
    // A player's craft takes over each new attacker, and ForgiveFriend is not asked then, so such
    // hits do not add to the friendly fire count.
    if (craft.attacker_row != kNoRow) {
        if (!world.objects[target].IsFlownByPlayer()) return;
    } else if (ForgiveFriend(target, shot, launcher, team)) {
        return;
    }
    craft.attacker_row = launcher;
    craft.attacked_at = GetMissionClock();
}

// ---- What the shot does to it

void StunComputerCraft(int target)
{
    const bool small = IsSmallCraftClass(world.objects[target].object_class);
    CraftRecord& craft = world.craft[target];
    // Held at 65535, however many stuns add up.
    craft.disabled_timer =
        std::min(0xffff, craft.disabled_timer + (small ? kStunTicks : 2 * kStunTicks));
}

void StunPlayerCraft(int target, int player)
{
    CraftRecord& craft = world.craft[target];
    for (int i = 0; i < craft.gun_count; ++i) craft.hardpoint[i].charge = 0;
    // The guns lose their charge with every stun, but the laser system can fail only while it
    // works. A second hit before its bit is set again gives the message and starts no new repair.
    if (!(craft.systems_working & kLaserBit)) {
        ShowFlightMessage(kMessageStunnedWithoutGuns, player);
        return;
    }
    craft.systems_working &= kAllSystemBits & ~kLaserBit;
    StartRepair(craft, kLaserSystemIndex);
    if (!world.players[player].dead) ReportSystem(kShipSystems[kLaserSystemIndex].text, player);
}

// Lets the shot do to the craft what its type does. Returns whether the hit is heard.
bool StrikeByType(int target, int shot, HitCode hit, int side)
{
    const int type = world.objects[shot].type;
    const int player = world.objects[target].player;
    // Comes before the test for jamming, so a jammer does not turn a stun missile away.
    if (type == kStunMissile) {
        if (player < 0)
            StunComputerCraft(target);
        else
            StunPlayerCraft(target, player);
        return true;
    }
    // A player's jammer covers only his tail; hits on computer pilots have no side.
    if (IsJamming(target) && IsWarhead(type) && (player < 0 || side == kRearShield)) {
        ShowFlightMessage(kMessageWarheadTurnedAway, player);
        return true;
    }
    return ApplyDamage(target, hit, shot, side);
}

void TurnShotIntoImpact(const Contact& contact, int shot, int target)
{
    SpaceObject& object = world.objects[shot];
    const int type = GetImpactType(object.type);
    // The place where they met, not the end of the shot's way through the step.
    object.position = contact.mover.from + contact.impact;
    // The flash flies on with the target.
    object.heading = world.objects[target].heading;
    object.pitch = world.objects[target].pitch;
    if (const ObjectExtension* extension = GetExtension(target))
        world.extensions[shot].speed = extension->speed;
    TurnIntoExplosion(shot, type);
}

// ---- What a hit does to an obstacle

void DestroyMineOrBuoy(int row, int killer, bool by_shot)
{
    // The type is cleared last because the test for a rocket mine reads it, and the event and the
    // credit are counted while the row still has it. A mine that is rammed launches nothing.
    CountGroupEvent(row, kEventDestroyed);
    if (by_shot && world.objects[row].type == kRocketMine) LaunchFlightGroupWarhead(row, killer);
    AwardKillCredit(killer, row);
    world.objects[row].type = 0;
}

}  // namespace

// Goes by the movement of the other relative to the craft. If the craft flies 100 ahead and a shot
// 300 the same way, the difference is 200 forward, so it comes from behind and hits the rear. A
// shot that covers only 50 gives -50: the craft runs into it with its front. Exactly sideways, or
// no relative movement, counts as rear.
ShieldSide GetHitSide(int row, const Way& own, const Way& other)
{
    const Vector32 way = (other.to - other.from) - (own.to - own.from);
    const Vector32 forward = GetWayAhead(row, 0x8000);
    // Needs 64 bits: the direction is scaled to 0x8000, so a way of 65536 straight ahead already
    // gives 2^31, one more than 32 bits hold.
    const std::int64_t along = std::int64_t{way.x} * forward.x + std::int64_t{way.y} * forward.y +
                               std::int64_t{way.z} * forward.z;
    return along >= 0 ? kRearShield : kFrontShield;
}

void ApplyShotHit(const Contact& contact, int shot_row, int target_row, HitCode hit)
{
    const int launcher = world.extensions[shot_row].launcher;
    // A shot does nothing to the craft that fired it and flies on, as its row is left alone.
    if (launcher == target_row) return;
    const int team = GetGroupOf(launcher).team;
    CraftRecord& craft = world.craft[target_row];
    NoteFirstHit(target_row, shot_row, launcher, team);
    PayForAttack(target_row, world.objects[launcher].player, team);
    NoteAttacker(target_row, shot_row, launcher, team);
    ++craft.hits_taken;
    world.extensions[target_row].fought_at = GetMissionClock();

    const int player = world.objects[target_row].player;
    // The shot is the mover here, so the craft's own way is `contact.target`. Where a player's
    // craft rams something, it is the other way round.
    const int side =
        player < 0 ? kFrontShield : GetHitSide(target_row, contact.target, contact.mover);
    // Done before the damage, so it goes by the state that the craft was in when the warhead
    // arrived.
    if (world.mission.warhead_knock && craft.state == CraftState::Flying &&
        IsWarhead(world.objects[shot_row].type))
        BounceObjects(target_row, shot_row);
    const bool is_heard = StrikeByType(target_row, shot_row, hit, side);
    // Happens even if the hit is not heard, and before the sound, which is chosen by the type of
    // the flash.
    TurnShotIntoImpact(contact, shot_row, target_row);
    if (!is_heard) return;
    if (player == local_flight.player)
        PlaySoundEffect(kSoundOwnShieldHit, kInCockpit, player);
    else
        PlayImpactSound(shot_row);
}

void ApplyObstacleHit(const Contact& contact, int hitter_row, int row)
{
    const bool by_shot = hitter_row >= kCraftRows;
    const int hitter_type = world.objects[hitter_row].type;
    // The flash for a rock, which takes no damage itself. A craft has no impact type of its own,
    // so it leaves that of a laser.
    int impact = by_shot ? GetImpactType(hitter_type) : kLaserImpact;
    const bool is_rock = world.objects[row].object_class == kFieldClass;
    if (!is_rock) {
        if (by_shot && IsIonBolt(hitter_type)) {
            // An ion bolt disables a mine or buoy instead of destroying it. The event counts only
            // while there is strength left, so further bolts do not count it again.
            if (world.objects[row].strength != 0) CountGroupEvent(row, kEventDisabled);
            world.objects[row].strength = 0;
        } else {
            DestroyMineOrBuoy(row, GetDealer(hitter_row), by_shot);
            impact = kExplosion;
        }
    }
    const Vector32 place = contact.mover.from + contact.impact;
    // A shot is used up, so its row becomes the flash. A craft that rams still needs its row, so
    // the flash gets a new one, and without one there is no sound.
    int flash = hitter_row;
    if (by_shot) {
        world.objects[flash].position = place;
        // Unlike a flash on a craft, this one stays where it is.
        world.objects[flash].heading = world.objects[flash].pitch = 0;
        world.extensions[flash].speed = 0;
        TurnIntoExplosion(flash, impact);
    } else {
        flash = CreateExplosion(impact, place);
    }
    if (flash != kNoRow) PlayImpactSound(flash);
}
