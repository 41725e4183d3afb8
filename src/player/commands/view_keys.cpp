// Where a player looks: from the seat, from outside, on the map.
#include "player/camera.h"
#include "player/commands/hand.h"
#include "player/seats.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "world/mission/arrivals.h"
#include "world/mission/player_craft.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"

namespace {

// Half of a quarter turn, the step between two neighbouring sideways views; eight of them make the
// full circle.
constexpr int kEighthTurn = kQuarterTurn / 2;

int GetSize(int row)
{
    return object_types[world.objects[row].type].size;
}

// ---- From the cockpit

bool SitsInCockpit(const PlayerRecord& player)
{
    // Both tests are needed: the map commands can point view_object at a followed craft or set it
    // to kNoRow, and an outside view may still have the player's own craft as its object.
    return !player.external_view && player.view_object == player.craft_row;
}

constexpr std::uint8_t kRaised = 8;  // in `look_base` and in the numbers of the views

// A raised eye looks up by an eighth of a turn.
std::int16_t GetBasePitch(const PlayerRecord& player)
{
    // RaiseView flips look_base between 0 and 8, so this gives level or exactly one eighth of a
    // turn: 8 * kEighthTurn / 8.
    return static_cast<std::int16_t>(player.look_base * kEighthTurn / kRaised);
}

// Turns the eye to the left by eighths of a turn. The cockpit has a painting for each of them, and
// another one for each with the eye raised.
void LookAside(const Hand& hand, int eighths)
{
    PlayerRecord& player = hand.player;
    // Level views come out as 0 to 7 and raised ones as 8 to 15; two eighths to the left with the
    // eye raised is 2 + 8 = 10.
    const int view = eighths + player.look_base;
    // Number 0, level and straight ahead, has no painting of its own and stands for whichever
    // cockpit the player chose. Raised and straight ahead is 8, so it keeps its own number. The
    // painting changes only for a player in the seat, but the angles below are set in any case.
    if (SitsInCockpit(player)) SetPlayerView(view ? view : +player.cockpit_choice, hand.slot);
    player.look_pitch = GetBasePitch(player);
    player.look_yaw = static_cast<std::int16_t>(-eighths * kEighthTurn);
}

// Leaves look_base alone, so the next LookAside brings the eye back to the height it had before,
// raised or level.
void LookUp(const Hand& hand, int)
{
    if (SitsInCockpit(hand.player)) SetPlayerView(PlayerView::Up, hand.slot);
    hand.player.look_pitch = kQuarterTurn;
    hand.player.look_yaw = 0;
}

void RaiseView(const Hand& hand, int)
{
    PlayerRecord& player = hand.player;
    // Raising works by flipping one bit of the view's number, so from the seat the views numbered
    // from Up onwards are refused. Seen from outside, view_mode isn't touched and only look_base
    // and the pitch change.
    if (player.view_mode >= PlayerView::Up && !player.external_view) return;
    player.look_base ^= kRaised;
    player.look_pitch = GetBasePitch(player);
    // The same flip serves both ways and keeps the direction: view 3 becomes 11, and 11 becomes 3
    // again. The yaw stays as it was for the same reason.
    if (SitsInCockpit(player)) SetPlayerView(player.view_mode ^ kRaised, hand.slot);
}

void ChangeCockpit(const Hand& hand, int)
{
    PlayerRecord& player = hand.player;
    if (SitsInCockpit(player)) {
        // Whatever is shown other than the reduced cockpit leads to the reduced one, so a player
        // who is looking aside gets that first, facing ahead.
        player.cockpit_choice = player.view_mode == PlayerView::ReducedCockpit
                                    ? PlayerView::Cockpit
                                    : PlayerView::ReducedCockpit;
        SetPlayerView(player.cockpit_choice, hand.slot);
    }
    player.look_pitch = player.look_yaw = 0;
}

// ---- From outside

void SwitchTargetView(const Hand& hand, int)
{
    constexpr int kNoTarget = 223;
    PlayerRecord& player = hand.player;
    // Tested before HasTarget, so that the player can get back to the cockpit even when the target
    // has gone in the meantime.
    if (player.target_view) return ReturnToCockpit(hand.slot, player.cockpit_choice);
    if (!hand.HasTarget()) return hand.Say(kNoTarget);
    // Has to come before external_view is set, and only on the way out of the cockpit; from the
    // outside view SwitchOutsideView has already had its turn.
    if (!player.external_view) KeepCockpitView(hand.slot);
    player.external_view = player.target_view = 1;
    player.view_object = player.target;
    if (hand.IsLocal()) RefreshTargetDisplay();
    UpdateOutsideView(hand.slot);
}

void SwitchOutsideView(const Hand& hand, int)
{
    PlayerRecord& player = hand.player;
    // The target view is also external, so toggling here would clear external_view and leave
    // target_view set. SwitchTargetView is the way out of it.
    if (player.target_view) return;
    player.external_view = !player.external_view;
    // Runs after the flip, so external_view being set means that the player is just going outside.
    if (player.external_view && player.view_object == player.craft_row) KeepCockpitView(hand.slot);
    UpdateOutsideView(hand.slot);
}

// The stick moves the camera instead of the craft.
void SwitchCameraSteering(const Hand& hand, int)
{
    // Can only become true outside; pressed in the cockpit, the key switches the steering off.
    // While it is on, PickTarget and Fire do nothing.
    hand.player.steers_camera = hand.player.external_view && !hand.player.steers_camera;
    hand.Sound(hand.player.external_view ? kSoundDone : kSoundClick);
}

// ---- On the map

void CentreMap(const Hand& hand, int)
{
    if (hand.player.map_mode != kTiltedMap && hand.HasTarget())
        CentreMapOn(hand.player, hand.player.target);
}

void FrameOnMap(const Hand& hand, int)
{
    constexpr int kSizesAbove = 16;
    PlayerRecord& player = hand.player;
    // With an object being followed on the tilted map, only the distance is set. Otherwise the
    // target is framed, and without a target nothing moves.
    if (player.map_mode == kTiltedMap && player.view_object != kNoRow) {
        player.camera_distance = GetNearestDistance(player.view_object);
    } else if (hand.HasTarget()) {
        const Vector32 place = world.objects[player.target].position;
        player.camera_position = place;
        if (player.map_mode == kTiltedMap) {
            player.camera_distance = GetNearestDistance(player.target);
            // Steps back from the target against the camera's depth axis, hence the minus sign, so
            // that the target ends up camera_distance ahead in the middle of the picture.
            player.camera_position =
                GoAlong(place, GetMapCameraRows(player).depth, -player.camera_distance);
        } else {
            // The flat map's camera hangs above the target: for an object of size 100 it is put
            // 1600 higher than the object.
            player.camera_position.z += kSizesAbove * GetSize(player.target);
        }
    }
}

void LeaveFlatMap(PlayerRecord& player)
{
    // A player who already has the tilted map keeps the pitch chosen there; only the change from
    // the flat map resets it.
    if (player.map_mode == kTiltedMap) return;
    player.map_mode = kTiltedMap;
    player.look_pitch = 0;
}

void WatchTarget(const Hand& hand, int)
{
    if (!hand.HasTarget()) return;
    hand.player.watched_object = hand.player.target;
    LeaveFlatMap(hand.player);
}

void StopWatching(const Hand& hand, int)
{
    hand.player.watched_object = kNoRow;
}

void FollowTarget(const Hand& hand, int)
{
    constexpr int kSizesAway = 4;
    if (!hand.HasTarget()) return;
    // Once view_object is set, FrameOnMap works on this object and not on the current target,
    // until StopFollowing puts kNoRow back.
    hand.player.view_object = hand.player.target;
    hand.player.camera_distance = kSizesAway * GetSize(hand.player.target);
    LeaveFlatMap(hand.player);
}

void StopFollowing(const Hand& hand, int)
{
    hand.player.view_object = kNoRow;
}

void EnterMap(const Hand& hand)
{
    PlayerRecord& player = hand.player;
    // Noted before the craft is released, because its row becomes the target if the player has
    // none.
    const int old_craft = hand.row;
    // This is the only difference between the two map keys: 'm' leaves the craft adrift, and in a
    // melee 'M' does so too.
    const bool gives_orders = hand.key == 'M' && !world.header.IsMelee();
    SilenceCraft(hand.slot);
    ReleasePlayerCraft(hand.slot, gives_orders ? Handover::ToOrders : Handover::Adrift);
    // The map comes first, so that a new target is described although the craft is gone.
    player.map_mode = kFlatMap;
    if (!hand.HasTarget()) SetPlayerTarget(old_craft, hand.slot);
    ShowMapToPlayer(hand.slot);
}

void LeaveMap(const Hand& hand)
{
    PlayerRecord& player = hand.player;
    // Kept so that a failed takeover can put it back: the player then stays on the same map
    // instead of being left with neither map nor craft.
    const std::uint8_t map_mode = player.map_mode;
    SendWaveForPlayer(player.flight_group);
    player.map_mode = 0;
    if (!TakeOverFlightGroupCraft(hand.slot, -1, player.craft_serial)) player.map_mode = map_mode;
}

void SwitchMap(const Hand& hand, int)
{
    // The key is ignored in hyperspace. On the map, a player whose state is Out can't leave it
    // again this way.
    if (hand.player.hyperspace_stage) return;
    if (!hand.player.map_mode)
        EnterMap(hand);
    else if (hand.player.state != PlayerState::Out)
        LeaveMap(hand);
}

// The keypad's digits lie around the 5 as the views lie around the pilot: 8 is ahead, 4 is two
// eighths to the left, 2 is behind, and 9 is seven eighths to the left, which is one to the right.
// '/', '*' and 'z' appear twice, kept apart by kInFlight and kOnMap; the map keys have neither
// flag, as they work in both places.
constexpr KeyCommand kKeys[] = {
    {kKeypad8, kInFlight | kOnce, LookAside, 0},
    {kKeypad0 + 7, kInFlight | kOnce, LookAside, 1},
    {kKeypad0 + 4, kInFlight | kOnce, LookAside, 2},
    {kKeypad0 + 1, kInFlight | kOnce, LookAside, 3},
    {kKeypad0 + 2, kInFlight | kOnce, LookAside, 4},
    {kKeypad0 + 3, kInFlight | kOnce, LookAside, 5},
    {kKeypad0 + 6, kInFlight | kOnce, LookAside, 6},
    {kKeypad0 + 9, kInFlight | kOnce, LookAside, 7},
    {kKeypad0 + 5, kInFlight | kOnce, LookUp},
    {kKeypad0, kInFlight | kOnce, RaiseView},
    {'.', kInFlight | kOnce, ChangeCockpit},
    {kKeypadPoint, kInFlight | kOnce, ChangeCockpit},
    {'z', kInFlight | kOnce, SwitchTargetView},
    {'/', kInFlight | kOnce, SwitchOutsideView},
    {kKeypadDivide, kInFlight | kOnce, SwitchOutsideView},
    {'*', kInFlight | kOnce, SwitchCameraSteering},
    {kKeypadMultiply, kInFlight | kOnce, SwitchCameraSteering},

    {'c', kOnMap, CentreMap},
    {'z', kOnMap, FrameOnMap},
    {kKeypadPlus, kOnMap, WatchTarget},
    {kKeypadMinus, kOnMap, StopWatching},
    {'/', kOnMap | kOnce, FollowTarget},
    {kKeypadDivide, kOnMap | kOnce, FollowTarget},
    {'*', kOnMap | kOnce, StopFollowing},
    {kKeypadMultiply, kOnMap | kOnce, StopFollowing},
    {'m', kOnce, SwitchMap},
    {'M', kOnce, SwitchMap},
};

}  // namespace

KeyTable GetViewKeys()
{
    return kKeys;
}
