/*
 * Draws a frame of the main view. The rows of world objects that lie in view are gathered in one
 * shared list, sorted nearest first and drawn from it, while sky, spans, queued sprites and
 * markers have their fixed places between BeginSceneFrame and EndSceneFrame. The list is emptied
 * and refilled on each frame.
 */
#include "scene/world_view.h"

#include "player/camera.h"
#include "render/flight_display.h"
#include "scene/backdrop.h"
#include "scene/object_drawing.h"
#include "scene/object_markers.h"
#include "scene/object_sprites.h"
#include "scene/visible_list.h"
#include "world/jump_stage.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

VisibleList visible;

bool ShowsDust(const PlayerRecord& player)
{
    return local_flight.space_dust_on && !world.mission.course_on &&
           player.hyperspace_stage != kJumping;
}

// Objects that never move have rows of their own, without an extension. Debris may be in any row.
bool IsDrawnIn(int row, int object_class)
{
    // The test rests on the numbering of the classes: whatever lies from kMineClass to kFieldClass
    // counts as still and is drawn only from a row without an extension.
    const bool is_still = object_class >= kMineClass && object_class <= kFieldClass;
    const bool is_row_of_still = GetExtension(row) == nullptr;
    return object_class == kDebrisClass ||
           (object_class != kBackdropClass && is_still == is_row_of_still);
}

void BuildVisibleList()
{
    const PlayerRecord& player = GetOwnPlayer();
    // No row has the number -1, so in the external view nothing is left out and the viewed craft
    // is drawn as well.
    const int own_row = player.external_view ? -1 : player.view_object;
    const bool shows_dust = ShowsDust(player);
    visible.Clear();
    for (int row = 0; row < kObjectRows; ++row) {
        const SpaceObject& object = world.objects[row];
        if (object.type == kNoObject || row == own_row || !IsDrawnIn(row, object.object_class) ||
            (IsDustRow(row) && !shows_dust))
            continue;
        const Vector32 place = GetPlaceInView(row);
        if (IsObjectInView(place, object_types[object.type].size)) visible.Add(row, place.z);
    }
    visible.SortNearestFirst();
}

void DrawSky()
{
    DrawBackdropPictures();
    DrawPointStars();
}

void MarkTarget()
{
    const PlayerRecord& player = GetOwnPlayer();
    if (player.target == kNoRow) return;
    const int object_class = world.objects[player.target].object_class;
    // An object of a giant class is marked at the component the player has chosen, other targets
    // as a whole.
    const bool has_parts = IsGiantClass(object_class);
    DrawObjectMarker(player.target, has_parts ? player.target_component : kNoComponent,
                     kTargetMarkerColor);
}

}  // namespace

void DrawWorldView()
{
    BeginSceneFrame(GetMainView());
    ClearSpriteQueue();
    // A 3-D device draws over the sky. Without one, the sky's pictures hide behind the faces, which
    // must be known by then but are painted later.
    if (flight_display.hardware_3d) DrawSky();
    BuildVisibleList();
    for (const VisibleObject& object : visible) DrawSceneObject(object.row);
    if (!flight_display.hardware_3d) DrawSky();
    DrawSceneSpans();
    FlushSpriteQueue();
    MarkTarget();
    DrawObjectMarkers();
    EndSceneFrame();
}

std::vector<std::uint8_t> view_mask;

SceneView GetMainView()
{
    return {camera.viewport, view_mask};
}
