#include "scene/object_drawing.h"

#include <algorithm>
#include <cstdlib>

#include "model/queries.h"
#include "scene/light_sources.h"
#include "scene/object_sprites.h"
#include "world/mission/training_course.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Returns the object's place in camera axes, more exactly than ObjectView has it: rounded to whole
// numbers, large craft would tremble.
Vec3 GetOrigin(int row)
{
    const Vec3 way = ToVec3(world.objects[row].position - camera.eye);
    return RotateVec3(way, Transpose(ToMat3(camera.rows)));
}

// The sun stands still over the world, but turns with the segments of the course.
Vec3 GetSun(const ObjectView& view)
{
    constexpr float kSun = 18900 / 32768.0f;
    const Vec3 sun{kSun, kSun, kSun};
    if (world.objects[view.row].object_class == kCourseClass) return sun;
    return ToObjectAxes(sun, view.basis);
}

// Turns the hull of a Swivel about its bridge, which stays as it is.
void TurnHullAboutBridge(ModelInView& model, std::span<SceneLight> lights)
{
    const int bridge = FindBridgeComponent(kSwivel);
    if (bridge < 0 || model.angles[static_cast<std::size_t>(bridge)] == 0) return;
    const float angle = PartAngleToRadians(model.angles[static_cast<std::size_t>(bridge)]);
    const Mat3 turn = AxisAngleMatrix({0, -1, 0}, angle);
    model.to_camera = MultiplyMatrix3(model.to_camera, turn);
    model.sun = RotateVec3(model.sun, turn);
    for (SceneLight& light : lights) light.position = RotateVec3(light.position, turn);
}

ModelInView MakeModelInView(const ObjectView& view, const LightSources& lights)
{
    const SpaceObject& object = world.objects[view.row];
    const ObjectExtension* extension = GetExtension(view.row);
    ModelInView model;
    model.model =
        GetTypeModel(object.type == kTornPart && extension ? extension->source_type : object.type);
    model.origin = GetOrigin(view.row);
    model.to_camera = ToMat3(view.axes);
    model.sun = GetSun(view);
    model.lights = lights;
    model.glows = IsShotClass(object.object_class);
    model.filters = object.type != kTrellis;  // its lattice stays sharp
    model.markings = extension ? extension->markings : 0;
    return model;
}

void DrawComponents(const ObjectView& view)
{
    LightSources lights = CollectLightSources(view.row, view.basis);
    ModelInView model = MakeModelInView(view, lights);
    if (const CraftRecord* craft = GetCraft(view.row)) {
        model.lost = craft->component_state;
        model.angles = craft->component_angle;
        if (world.objects[view.row].type == kSwivel) TurnHullAboutBridge(model, lights);
    }
    if (model.model) DrawModel(model);
}

// Returns the first main hull, or else the last component.
int FindTunnel(int type)
{
    const int last = GetModelComponentCount(type) - 1;
    int component = 0;
    while (component < last && GetComponentType(type, component) != kMainHull) ++component;
    return component;
}

// Draws a craft or anything else that has a model, with the fires on its hull.
void DrawObjectModel(const ObjectView& view)
{
    QueueHullFires(view);
    DrawComponents(view);
}

// Draws a flat shot, rolled so that its broad side faces the eye.
void DrawObjectFacingCamera(int row)
{
    const SpaceObject& object = world.objects[row];
    const Vec3 to_eye = ToObjectAxes(ToVec3(camera.eye - object.position), GetObjectBasis(row));
    // Seen along its axis, the shot would be turned by rounding alone, differently in each frame.
    constexpr int kInLine = 16;
    const int up = static_cast<int>(to_eye.z), right = static_cast<int>(to_eye.x);
    const int turn = std::max(std::abs(up), std::abs(right)) <= kInLine
                         ? 0
                         : Atan2Fixed(up, right) - kQuarterTurn;
    DrawComponents(ViewObject(row, MakeObjectBasis(static_cast<std::uint16_t>(object.roll + turn),
                                                   object.pitch, object.heading)));
}

// Draws what never moves: mines, buoys and rocks.
void DrawStillObject(const ObjectView& view)
{
    const SpaceObject& object = world.objects[view.row];
    const std::uint16_t* sequence = object_types[object.type].sequence;
    if (!sequence) {
        if (object.frame == 0) DrawObjectModel(view);
        return;
    }
    const std::uint16_t picture = sequence[object.frame];
    if (IsSprite(picture))
        QueueSprite(picture, view.place, GetScreenAngle(view.axes));
    else if (picture < kFirstSprite)
        DrawComponents(view);
}

// All of the course's tunnel can be seen, but of its obstacles only the next ones.
void DrawCourseSegment(int row)
{
    constexpr int kTunnelPaint = 1;
    const ObjectView view = ViewObject(row);
    const int gate = GetPassedGate();
    if (row == gate || row == GetNextGate(gate)) DrawObjectModel(view);
    DrawObjectComponent(view, FindTunnel(world.objects[row].type), kTunnelPaint);
}

}  // namespace

void DrawObjectComponent(const ObjectView& view, int component, int paint)
{
    const LightSources lights = CollectLightSources(view.row, view.basis);
    ModelInView model = MakeModelInView(view, lights);
    if (paint != kOwnPaint) model.markings = static_cast<std::uint8_t>(paint);
    if (model.model) DrawModelPart(model, component);
}

void DrawSceneObject(int row)
{
    const SpaceObject& object = world.objects[row];
    if (object.object_class == kCourseClass)
        DrawCourseSegment(row);
    else if (!GetExtension(row))
        DrawStillObject(ViewObject(row));
    else if (IsShotClass(object.object_class))
        DrawObjectFacingCamera(row);
    else if (object.object_class == kDebrisClass || object.object_class == kExplosionClass)
        AddObjectSprite(ViewObject(row));
    else
        DrawObjectModel(ViewObject(row));
}
