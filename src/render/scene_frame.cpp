/*
 * Holds the shared scene and sends each step of a frame to the device or to the spans. The choice
 * is copied when a frame begins, so painting and ending take the same path even if the display's
 * setting changes meanwhile.
 */
#include "render/scene_frame.h"

#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "render/span/scene_spans.h"

SceneFrame scene;

void AllocSceneBuffers()
{
    auto white = LoadTextureImage({});
    FitTextureToDisplay(*white);
    scene.white = std::move(white);
    scene.parts.reserve(kMostParts);
    scene.vertices.resize(static_cast<std::size_t>(model_max_vertices));
}

void BeginSceneFrame(const SceneView& view)
{
    scene.viewport = view.viewport;
    // Set before the next line, which reads it.
    scene.on_device = flight_display.hardware_3d;
    scene.light_options = {engine_options.diffuse_on, engine_options.specular_on, scene.on_device};
    scene.objects.clear();
    scene.parts.clear();
    scene.face_count = 0;
    if (scene.on_device)
        BeginHardwareFrame(view);
    else
        BeginSpanFrame(view);
}

void DrawSceneSpans()
{
    if (!scene.on_device) PaintNewSpans();  // a device has its faces already
}

void EndSceneFrame()
{
    if (scene.on_device) EndHardwareFrame();
}
