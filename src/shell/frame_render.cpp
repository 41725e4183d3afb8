#include "shell/frame_render.h"

#include "cockpit/cockpit.h"
#include "cockpit/pages/pages.h"
#include "player/camera.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/scene_renderer.h"
#include "scene/hyperspace.h"
#include "scene/light_sources.h"
#include "scene/map_view.h"
#include "scene/world_view.h"
#include "world/jump_stage.h"
#include "world/world.h"

namespace {

// The first step of a jump may still find its way blocked.
bool SeesJump(const PlayerRecord& player)
{
    return player.hyperspace_stage == kJumping && player.hyperspace_ticks > 0 &&
           player.hyperspace_ticks < kLeftBehind;
}

void DrawJump()
{
    BeginSceneFrame(GetMainView());
    DrawHyperspaceEffect();
    DrawSceneSpans();
    EndSceneFrame();
}

// Puts the panel of another view under the scene as soon as the player looks that way.
void SwitchView()
{
    const FlightTargetScope target(FlightBuffer::View);
    UpdateCockpitView();
}

// What the cockpit draws now lies under the scene of the next frame.
void FinishFrame()
{
    {
        const FlightTargetScope target(FlightBuffer::View);
        DrawCockpit();
    }
    PresentFrame();
}

}  // namespace

void RenderScene()
{
    CopyViewToBackBuffer();  // only now: until here, boxes lie over the last frame
    const PlayerRecord& player = GetOwnPlayer();
    const FlightTargetScope target(FlightBuffer::Back);
    CollectExplosions();
    if (player.hyperspace_stage == kLevelling) ArmHyperspaceEffect();
    if (player.map_mode)
        DrawMapView();
    else if (SeesJump(player))
        DrawJump();
    else
        DrawWorldView();
    DrawTargetCamera();
    DrawMessageFrame();
    CopyPagesToScene();
    BlitLauncherCounts();
}

void RenderAllViews()
{
    PlaceCameras();
    SwitchView();
    RenderScene();
    FinishFrame();
}

void ShowFrame(const std::function<void()>& draw_over_it)
{
    RenderScene();
    {
        const FlightTargetScope target(FlightBuffer::Back);
        draw_over_it();
    }
    FinishFrame();
}
