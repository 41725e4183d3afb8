#include "scene/object_sprites.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <ranges>

#include "base/bounded_list.h"
#include "model/queries.h"
#include "render/type_images.h"
#include "scene/object_drawing.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

struct QueuedSprite {
    std::uint16_t picture;
    SpritePlace place;
};

BoundedList<QueuedSprite, 32> queue;  // The nearest comes first; of equals, the one added first.

void AddToQueue(const QueuedSprite& sprite)
{
    if (queue.IsFull()) return;  // further sprites are not shown
    const auto farther = std::ranges::find_if(
        queue, [&](const QueuedSprite& queued) { return queued.place.depth > sprite.place.depth; });
    queue.Insert(farther, sprite);
}

void DrawPicture(int type, int frame, const SpritePlace& place)
{
    const TypeImage* image = GetTypeImage(type);
    if (!image || frame >= static_cast<int>(image->frames.size())) return;
    DrawSprite(image->frames[static_cast<std::size_t>(frame)], place);
}

void DrawQueuedSprite(const QueuedSprite& sprite)
{
    const int type = sprite.picture >> 7 & 0xff, frame = sprite.picture & 0x7f;
    SpritePlace place = sprite.place;
    place.scale = SpriteScaleForDistance(place.depth, object_types[type].size, place.scale);
    DrawPicture(type, frame, place);
}

int GetExplosionScale(int size)  // in quarters of the picture's own, and a whole one more if large
{
    constexpr int kStep = kNaturalScale / 4, kLarge = 4;
    if (size == 0) return kNaturalScale;
    return size * kStep + (size < kLarge ? 0 : kNaturalScale);
}

// Explosions flare up and fade, where the display can show it.
std::uint8_t GetOpacity(const SpaceObject& object)
{
    constexpr std::uint8_t kOpacities[] = {0xd0, 0xe0, 0xf0, 0xf0, 0xe0, 0xd0,
                                           0xb0, 0x90, 0x70, 0x50, 0x30};
    constexpr int kFrames = 32;  // further ones would be opaque
    if (object.object_class != kExplosionClass || object.frame >= kFrames) return 255;
    return kOpacities[std::min<std::size_t>(object.frame, std::size(kOpacities) - 1)];
}

// A torn-off part of a craft is drawn from its model. Its frame is twice the component's number.
void DrawTornPart(const ObjectView& view)
{
    DrawObjectComponent(view, world.objects[view.row].frame / 2);
}

}  // namespace

std::uint16_t GetScreenAngle(const CameraRows& axes)
{
    // Follows the object's right or back axis, whichever lies flatter in the view.
    const bool right = std::abs(axes.depth.y) > std::abs(axes.depth.x);
    const int u = right ? axes.x.x : axes.x.y, v = right ? axes.y.x : axes.y.y;
    const int angle = u < 0 ? Atan2Fixed(v, -u) : -Atan2Fixed(v, u);
    return static_cast<std::uint16_t>(angle);
}

void QueueSprite(std::uint16_t picture, const Vector32& place, std::uint16_t angle, int scale,
                 std::uint8_t opacity)
{
    constexpr int kFarOutside = 0x10000;
    if (place.z <= 0) return;
    const auto [x, y] = Project(place);
    const auto is_near = [](int at) { return at >= -kFarOutside && at < kFarOutside; };
    if (is_near(x) && is_near(y)) AddToQueue({picture, {x, y, place.z, scale, angle, opacity}});
}

void AddObjectSprite(const ObjectView& view)
{
    const SpaceObject& object = world.objects[view.row];
    if (object.type == kTornPart) return DrawTornPart(view);
    const std::uint16_t* sequence = object_types[object.type].sequence;
    if (!sequence) return;
    const std::uint16_t picture = sequence[object.frame];
    if (picture < kFirstSprite) DrawObjectComponent(view, picture);
    if (!IsSprite(picture)) return;
    const ObjectExtension* extension = GetExtension(view.row);
    QueueSprite(picture, view.place, GetScreenAngle(view.axes),
                GetExplosionScale(extension ? extension->explosion_size : 0), GetOpacity(object));
}

void QueueHullFires(const ObjectView& view)
{
    const CraftRecord* craft = GetCraft(view.row);
    const SpaceObject& object = world.objects[view.row];
    const int count = GetModelComponentCount(object.type);
    if (!craft || count >= kComponents) return;
    // The byte after those of the components is the fire's place in its sequence.
    const std::uint16_t picture = hull_fire_sequence[craft->component_state[count]];
    if (!IsSprite(picture)) return;
    const auto angle = static_cast<std::uint16_t>(GetScreenAngle(view.axes) + object.roll);
    for (int component = 0; component < count; ++component)
        if (GetComponentType(object.type, component) == kFuselage &&
            craft->component_state[component] == kComponentIntact)
            QueueSprite(picture, view.place, angle);
}

void ClearSpriteQueue()
{
    queue.Clear();
}

void FlushSpriteQueue()
{
    for (const QueuedSprite& sprite : queue | std::views::reverse) DrawQueuedSprite(sprite);
    queue.Clear();
}

void DrawTypeSprite(int type, int x, int y, std::uint16_t angle)
{
    DrawPicture(type, 0, {x, y, std::numeric_limits<int>::max(), kNaturalScale, angle});
}
