// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "render/scene_renderer.h"
#include "render/sprites.h"

[[gnu::weak]] void BeginSceneFrame(const SceneView&, bool) {}
[[gnu::weak]] void DrawSceneSpans() {}
[[gnu::weak]] void DrawModel(const ModelInView&) {}
[[gnu::weak]] void DrawModelPart(const ModelInView&, int) {}
[[gnu::weak]] void DrawSprite(const ImageFrame&, std::span<const std::uint16_t>, const SpritePlace&)
{
}
[[gnu::weak]] int SpriteScaleForDistance(int, int, int)
{
    return {};
}
[[gnu::weak]] void DrawTargetBracket(int, int, int, int, int, int) {}
