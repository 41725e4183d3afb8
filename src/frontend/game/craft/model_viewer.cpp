#include "frontend/game/craft/model_viewer.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "base/palette.h"
#include "base/vec3.h"
#include "frontend/ui/front_display.h"
#include "model/model.h"
#include "player/camera.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/scene_renderer.h"
#include "scene/object_view.h"

namespace {

// In the units of a pose's position: the longest side of every model, and where the eye stands.
constexpr float kShownSize = 500, kEyeDistance = 1280;

struct ModelViewer {
    std::string file;
    std::unique_ptr<const Model> model;
    float longest_side = 1;  // in the model's own units
};
ModelViewer viewer;

// The middle that the model turns about always counts as a part of it.
float MeasureLongestSide(const Model& model)
{
    ModelBox box;
    ForEachNode(model.nodes, [&box](const ModelNode& node) {
        if (node.kind == NodeKind::Coordinate3)
            for (const Vec3& point : node.Points()) box.Include(point);
    });
    const Vec3 size = box.max - box.min;
    return std::max({size.x, size.y, size.z, 1.0f});
}

// Gives a setting of the flight another value for as long as this lives, so that the menus draw
// models in their own way and a flight finds its settings as they were.
template <class Value>
class Borrowed {
public:
    Borrowed(Value& value, const Value& meanwhile) : value_(value), before_(value)
    {
        value = meanwhile;
    }
    ~Borrowed() { value_ = before_; }
    Borrowed(const Borrowed&) = delete;
    Borrowed& operator=(const Borrowed&) = delete;

private:
    Value& value_;
    Value before_;
};

std::uint16_t ToAngle(float degrees)
{
    return static_cast<std::uint16_t>(static_cast<int>(degrees * (65536 / 360.0f)));
}

ModelInView PlaceModel(const ViewerPose& pose)
{
    const Basis basis =
        MakeObjectBasis(ToAngle(pose.roll), ToAngle(pose.pitch), ToAngle(pose.heading));
    ModelInView model;
    model.model = viewer.model.get();
    model.markings = pose.markings;
    model.to_camera = ToMat3(GetCameraRowsInObject(basis));
    // Models are not scaled to one size: a larger one is placed farther away.
    const Vec3 place = ToVec3(pose.position) + Vec3{0, kEyeDistance, 0};
    model.origin = Vec3{place.x, -place.z, place.y} * (viewer.longest_side / kShownSize);
    const Vec3 light{static_cast<float>(pose.light.x), static_cast<float>(-pose.light.y),
                     static_cast<float>(pose.light.z)};
    const float length = std::sqrt(Dot3(light, light));
    const auto along = [&](const Vector32& axis) {
        constexpr float kAxisLength = 32767;
        return length == 0 ? 0 : Dot3(light, ToVec3(axis)) / length / kAxisLength;
    };
    model.sun = {along(basis.right), along(basis.back), along(basis.up)};
    return model;
}

}  // namespace

bool LoadViewerModel(std::string_view file)
{
    const Borrowed options(
        texture_options,
        {.bits = 16, .finest_level = true, .make_levels = true, .inverse_colors = nullptr});
    const Borrowed brightness(brightness_factor, kPlainBrightness);
    const std::string name = std::string(file.substr(0, file.find('.'))) + ".opt";
    auto model = LoadModel(name);
    if (!model) return false;
    viewer = {name, std::move(model)};
    viewer.longest_side = MeasureLongestSide(*viewer.model);
    AllocSceneBuffers();
    return true;
}

const std::string& GetViewerModel()
{
    return viewer.file;
}

int GetViewerModelLength()
{
    constexpr float kMetresPerUnit = 1600 / 65536.0f;
    return viewer.model ? static_cast<int>(viewer.longest_side * kMetresPerUnit) : 0;
}

void DrawViewerModel(const ViewerPose& pose, int x, int y, int width, int height)
{
    width = std::min(width, kScreenWidth - x) + std::min(x, 0);
    height = std::min(height, kScreenHeight - y) + std::min(y, 0);
    if (!viewer.model || width <= 0 || height <= 0) return;

    const Borrowed options(engine_options, {});
    const Borrowed eye(
        camera,
        {MakeViewRows(0, kLevel, 0, 0, 0),  // looks straight ahead
         {},
         {.width = width, .height = height, .left = std::max(x, 0), .top = std::max(y, 0)}});
    const DrawTargetScope target({.base = static_cast<std::uint8_t*>(GetDrawPixels()),
                                  .width = kScreenWidth,
                                  .height = kScreenHeight,
                                  .pitch = GetDrawPitch(),
                                  .bytes_per_pixel = 2});
    BeginSceneFrame({camera.viewport, {}});
    DrawModel(PlaceModel(pose));
    DrawSceneSpans();
    EndSceneFrame();
}
