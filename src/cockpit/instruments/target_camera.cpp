// Draws the player's target into a window of the panel, as a second scene in the same frame.
// Besides the target it shows explosions and the shots of the target and of the player, but no
// other craft.
#include "cockpit/cockpit.h"
#include "cockpit/instruments/own_craft.h"
#include "cockpit/panel.h"
#include "model/queries.h"
#include "player/camera.h"
#include "player/views.h"
#include "render/scene_renderer.h"
#include "render/sprites.h"
#include "scene/object_drawing.h"
#include "scene/object_sprites.h"
#include "scene/object_view.h"
#include "world/objects/objects.h"

namespace {

// Restores the main view's camera at its end, and the player's eye, which is part of the world.
class CameraScope {
public:
    CameraScope() : saved_(camera), saved_eye_(GetOwnPlayer().camera_position) {}
    ~CameraScope()
    {
        camera = saved_;
        GetOwnPlayer().camera_position = saved_eye_;
    }
    CameraScope(const CameraScope&) = delete;
    CameraScope& operator=(const CameraScope&) = delete;

private:
    Camera saved_;
    Vector32 saved_eye_;
};

bool IsShown(int row, int target)
{
    const SpaceObject& object = world.objects[row];
    if (!IsInUse(row) || row == target) return false;
    if (!IsShotClass(object.object_class)) return object.object_class == kExplosionClass;
    const PlayerRecord& player = GetOwnPlayer();
    const int launcher = world.extensions[row].launcher;
    return launcher == target || (!player.map_mode && launcher == player.craft_row);
}

void DrawAround(int target)
{
    for (int row = 0; row < kExtendedRows; ++row)
        if (IsShown(row, target) &&
            IsObjectInView(GetPlaceInView(row), object_types[world.objects[row].type].size))
            DrawSceneObject(row);
}

void MarkComponent(int target)
{
    constexpr int kSize = 4, kColor = 206;
    const int component = GetOwnPlayer().target_component;
    if (component == kNoComponent || !IsCraft(target) ||
        world.objects[target].object_class == kFighterClass)
        return;
    const ModelPoint centre = GetComponentGroupCentre(world.objects[target].type, component);
    const Vector32 point = ToCamera(GetModelPlace(target, centre) - camera.eye);
    if (point.z > 0)
        DrawTargetBracket(ProjectScreenX(point.x, point.z) - kSize / 2,
                          ProjectScreenY(point.y, point.z) - kSize / 2, kSize, kSize, kColor,
                          kBeforeAll);
}

void RenderTargetView(const PanelElement& window, int target)
{
    const CameraScope scope;
    camera.viewport = {window.WindowWidth(), window.WindowHeight(), window.x, window.y,
                       camera.viewport.projection_shift};
    LookAtObject(target, local_flight.player, window.WindowHeight());
    BeginSceneFrame({camera.viewport,
                     cockpit.target_masks[static_cast<std::size_t>(panel.bank / kElementBank)]});
    FillSceneGround(kTargetDisplayGround);
    ClearSpriteQueue();
    DrawSceneObject(target);
    DrawAround(target);
    DrawSceneSpans();
    FlushSpriteQueue();
    MarkComponent(target);
    EndSceneFrame();
}

bool HasWindow()
{
    if (panel.bank == kMapBank) return true;
    const bool has_instruments = panel.view == PlayerView::Cockpit || panel.bank == kReducedBank;
    return has_instruments && HasLocalCraft() && GetOwnCraft().Shows(PanelSystem::TargetDisplay);
}

}  // namespace

void DrawTargetCamera()
{
    const PlayerRecord& player = GetOwnPlayer();
    if (player.dead || world.mission.over || world.mission.course_on || !IsInUse(player.target) ||
        !HasWindow())
        return;
    const PanelElement& window = GetElement(InBank(kTargetWindowElement));
    if (window.WindowWidth() > 0 && window.WindowHeight() > 0)
        RenderTargetView(window, player.target);
}
