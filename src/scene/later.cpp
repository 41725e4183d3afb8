// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "scene/model_viewer.h"

[[gnu::weak]] bool LoadViewerModel(std::string_view)
{
    return false;
}
[[gnu::weak]] const std::string& GetViewerModel()
{
    static const std::string none;
    return none;
}
[[gnu::weak]] int GetViewerModelScale()
{
    return 0;
}
[[gnu::weak]] void DrawViewerModel(const ViewerPose&, int, int, int, int) {}
