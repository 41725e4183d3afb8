/*
 * Switches a player between cockpit, outside cameras and map by changing the view fields of the
 * player's record. Each switch sets flags such as external_view and steers_camera itself and
 * leaves view_mode to SetPlayerView, which also tells this machine's cockpit when the player is
 * the local one. KeepCockpitView has to run before the cockpit is left, as UpdateOutsideView later
 * restores what it saved.
 */
#include "player/views.h"

#include "player/reports.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

constexpr int kMapHeight = 0x40000;  // of the map's camera where it has no target

}  // namespace

void SetPlayerView(int view, int slot)
{
    PlayerRecord& player = world.players[slot];
    if (player.view_mode == view) return;
    player.view_mode = player.view_mode_copy = static_cast<std::uint8_t>(view);
    if (slot == local_flight.player) NoteCockpitView(view, slot);
}

// SetPlayerView returns early when the view is already set. Writing 255 first, which is no view's
// code, makes it go through in every case.
void ResetPlayerView(int view, int slot)
{
    constexpr std::uint8_t kNoView = 255;
    world.players[slot].view_mode = kNoView;
    SetPlayerView(view, slot);
    if (slot == local_flight.player) ClearAllMessages();
}

void ReturnToCockpit(int slot, int view)
{
    PlayerRecord& player = world.players[slot];
    player.target_view = player.external_view = player.steers_camera = 0;
    player.view_object = static_cast<std::uint16_t>(player.craft_row);
    player.look_pitch = player.look_yaw = 0;
    // Asked for here because SetPlayerView may return early and do nothing.
    if (slot == local_flight.player) RefreshTargetDisplay();
    SetPlayerView(view, slot);
}

void KeepCockpitView(int slot)
{
    PlayerRecord& player = world.players[slot];
    player.saved_view = player.view_mode;
    player.saved_look_pitch = player.look_pitch;
    player.saved_look_yaw = player.look_yaw;
}

// With external_view off, only a player looking at the own craft gets the saved cockpit view back.
// If view_object is another row, external_view is set to 1 again and the camera stays outside.
void UpdateOutsideView(int slot)
{
    PlayerRecord& player = world.players[slot];
    if (player.external_view)
        return SetPlayerView(player.target_view ? PlayerView::Target : PlayerView::Outside, slot);
    player.steers_camera = 0;
    if (player.view_object == player.craft_row) {
        player.look_pitch = player.saved_look_pitch;
        player.look_yaw = player.saved_look_yaw;
        SetPlayerView(player.saved_view, slot);
    } else {  // others can only be seen from outside
        player.look_pitch = player.look_yaw = 0;
        player.external_view = 1;
        SetPlayerView(PlayerView::Outside, slot);
    }
}

void ShowMapToPlayer(int slot)
{
    constexpr int kSizesAway = 16;
    PlayerRecord& player = world.players[slot];
    player.map_mode = kFlatMap;
    SetPlayerView(PlayerView::Map, slot);
    player.steers_camera = player.external_view = 1;
    player.view_object = player.watched_object = kNoRow;
    // Without a target this distance holds and the camera keeps its x and y. With one, the
    // distance becomes 16 sizes, for example 16000 for a size of 1000, while the height stays at
    // kMapHeight.
    player.camera_distance = player.camera_position.z = kMapHeight;
    if (player.target != kNoRow) {
        CentreMapOn(player, player.target);
        player.camera_distance = kSizesAway * object_types[world.objects[player.target].type].size;
    }
    player.prompt_timer = 0;
    player.prompt_kind = 0;
    if (slot == local_flight.player) UpdateCockpitSounds();  // ends the sounds of his craft
}

void CentreMapOn(PlayerRecord& player, int row)
{
    player.camera_position.x = world.objects[row].position.x;
    player.camera_position.y = world.objects[row].position.y;
}

// Flipping kMapReturnsFlat turns the camera's course round: kTiltedMap 1 becomes 0x81 and starts
// to rise, kFlatMap 0xff becomes 0x7f and starts to sink. A camera still on its way reverses from
// where it is, as 0x40 becomes 0xc0.
void TiltMap(int slot)
{
    PlayerRecord& player = world.players[slot];
    const auto follow = [&player](int row) {
        player.camera_distance =
            ApproxDistance(world.objects[row].position - Vector32(player.camera_position));
        player.view_object = static_cast<std::uint16_t>(row);
    };
    if (player.map_mode == kTiltedMap) {
        const int row = player.view_object != kNoRow      ? player.view_object
                        : player.watched_object != kNoRow ? player.watched_object
                                                          : player.target;
        if (row != kNoRow) {
            // Must come before CentreMapOn, since it measures the distance from the camera's old
            // place. Afterwards only the difference in height would be left.
            follow(row);
            CentreMapOn(player, row);
        } else {
            player.camera_distance = player.camera_position.z = kMapHeight;
        }
        player.watched_object = kNoRow;
    } else if (player.target != kNoRow) {
        follow(player.target);
    }
    player.map_mode ^= kMapReturnsFlat;
}
