// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "render/flight_display.h"
#include "scene/course.h"
#include "scene/frame_render.h"

// Without a scene the window shows what the back buffer holds.
[[gnu::weak]] void RenderAllViews()
{
    PresentFrame();
}
[[gnu::weak]] void RenderFrame()
{
    PresentFrame();
}
[[gnu::weak]] void DrawCourseClock(int, int) {}
