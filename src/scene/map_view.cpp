/*
 * Paints the map as a stack of finished objects with the grid slipped in between. DrawMapView sets
 * up the text state and the clip window, rebuilds the visible list from the world's rows, and then
 * draws the objects beyond the grid's plane, the grid, and the objects on the eye's side. Each
 * object gets its icon or model, its markers and its label before the next one begins, so that
 * within a pass a nearer object is painted over a farther one.
 */
#include "scene/map_view.h"

#include "player/camera.h"
#include "player/target_selection.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "scene/map_labels.h"
#include "scene/object_drawing.h"
#include "scene/object_markers.h"
#include "scene/object_sprites.h"
#include "scene/visible_list.h"
#include "scene/world_view.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

VisibleList visible;

// ---- What the map shows

bool HasIcon(int object_class)
{
    return IsCraftClass(object_class) || object_class == kMineClass ||
           object_class == kStationaryClass;
}

bool IsSeen(int row)
{
    const SpaceObject& object = world.objects[row];
    const int radius = object_types[object.type].size;
    const Vector32 place = GetPlaceInView(row);
    if (HasIcon(object.object_class)) return IsInMapView(place, radius);
    // Classes without an icon need an extension and must pass IsObjectInView, which also drops
    // what is too small to be seen from so far.
    return GetExtension(row) && object.object_class != kCourseClass &&
           object.object_class != kBackdropClass && IsObjectInView(place, radius);
}

void BuildVisibleList()
{
    visible.Clear();
    for (int row = 0; row < kObjectRows; ++row)
        if (!IsDustRow(row) && IsInUse(row) && IsSeen(row)) visible.Add(row, GetPlaceInView(row).z);
    visible.SortFarthestFirst();
}

// ---- The grid

void DrawMapViewGrid()
{
    constexpr int kLines = 33, kSpacing = 0x10000, kEdge = 0x100000, kGridColor = 49;
    const auto draw = [](int x0, int y0, int x1, int y1) {
        DrawLineInView(ToCamera(Vector32{x0, y0, kMapPlane} - camera.eye),
                       ToCamera(Vector32{x1, y1, kMapPlane} - camera.eye), kGridColor);
    };
    for (int line = 0; line < kLines; ++line) {
        const int at = line * kSpacing - kEdge;
        draw(-kEdge, at, kEdge, at);
        draw(at, -kEdge, at, kEdge);
    }
}

// ---- Objects

// Marks a player's craft, unless it is veiled or an enemy that nobody has identified.
void DrawMapMarker(int row)
{
    const PlayerRecord& player = GetOwnPlayer();
    const SpaceObject& object = world.objects[row];
    const CraftRecord* craft = GetCraft(row);
    const bool known = world.mission.locate_players || !craft ||
                       craft->known_to_team[player.team] ||
                       IsAllied(player.team, world.groups[object.flight_group].team);
    // The target is left out here because DrawMarkers gives it a marker in its own colour.
    if (known && row != player.target && !IsVeiled(row))
        DrawObjectMarker(row, kNoComponent, GetSideColor(GetObjectSide(row)));
}

void DrawMarkers(int row)
{
    constexpr int kWatchedColor = 47;
    const PlayerRecord& player = GetOwnPlayer();
    if (row != player.view_object && world.objects[row].IsFlownByPlayer()) DrawMapMarker(row);
    if (row == player.view_object) DrawObjectMarker(row, kNoComponent, kWatchedColor);
    if (row == player.target) DrawObjectMarker(row, kNoComponent, kTargetMarkerColor);
}

void DrawMapObject(const VisibleObject& visible_object)
{
    const auto [depth, row, number] = visible_object;
    const SpaceObject& object = world.objects[row];
    const Vector32 place = GetPlaceInView(row);
    // An object of size 512 becomes an icon from depth 8208 on, where depth / 16 first exceeds
    // 512. Classes without an icon take the other branch at any depth.
    if (HasIcon(object.object_class) && object_types[object.type].size < depth / 16) {
        DrawObjectIcon(row, place);
    } else {
        // The queue serves one object at a time: if it were flushed only after the whole pass, the
        // fires of a far craft would lie over nearer objects.
        ClearSpriteQueue();
        DrawSceneObject(row);
        DrawSceneSpans();
        FlushSpriteQueue();
    }
    DrawMarkers(row);
    EndSceneFrame();  // a 3-D device must have painted the object before its label
    DrawObjectLabel(row, place);
}

void DrawVisibleObjects(bool above_plane)
{
    // An object exactly in the plane counts as above it, so each one falls into just one of the
    // two passes.
    for (const VisibleObject& object : visible)
        if ((world.objects[object.row].position.z >= kMapPlane) == above_plane)
            DrawMapObject(object);
}

}  // namespace

void DrawLineInView(const Vector32& from, const Vector32& to, int color)
{
    if (from.z <= 0 && to.z <= 0) return;
    const Viewport& view = camera.viewport;
    // Project needs a positive depth, so an end at or behind the eye is first moved to the near
    // plane.
    const auto [x0, y0] = Project(from.z > 0 ? from : ClipToNearPlane(from, to));
    const auto [x1, y1] = Project(to.z > 0 ? to : ClipToNearPlane(to, from));
    DrawLine(view.left + x0, view.top + y0, view.left + x1, view.top + y1, color);
}

void DrawMapView()
{
    const Viewport& view = camera.viewport;
    const TextStateScope text;
    text_state = {};
    SetTextFont(0);
    SetClipRect(view.left, view.top, view.left + view.width, view.top + view.height);
    BuildVisibleList();
    BeginSceneFrame(GetMainView());
    const bool from_above = camera.eye.z >= kMapPlane;
    DrawVisibleObjects(!from_above);
    DrawMapViewGrid();
    DrawVisibleObjects(from_above);
}
