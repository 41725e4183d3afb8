// Two scopes: what lies before the nose, and what lies behind. Each object is a point whose
// distance from the middle grows with its angle to the craft's axis, up to the scope's rim.
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "ai/pilots.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/panel.h"
#include "player/camera.h"
#include "player/target_selection.h"
#include "render/pixel_draw.h"
#include "scene/object_markers.h"
#include "world/objects/objects.h"

namespace {

constexpr int kFrontScope = 0, kRearScope = 1;  // elements

class Scope {
public:
    void Clear() { now_ = before_ = {}; }
    void BeginFrame()
    {
        before_ = now_;
        now_.count = 0;
    }
    void Add(const RadarBlip& blip)  // replaces the last one in a full scope
    {
        if (now_.count == static_cast<int>(now_.blips.size())) --now_.count;
        now_.blips[static_cast<std::size_t>(now_.count++)] = blip;
    }
    void Draw()
    {
        EraseRadarBlips(before_.Used());
        DrawRadarBlips(now_.Used());
    }

private:
    struct Blips {
        static constexpr std::size_t kMost = 48;
        std::array<RadarBlip, kMost> blips{};
        int count = 0;
        std::span<RadarBlip> Used() { return {blips.data(), static_cast<std::size_t>(count)}; }
    };
    Blips now_, before_;
};

struct RingPlace {
    int x, y;
};

struct {
    Scope scopes[2];
    RingMarker ring;
    bool is_ring_shown = false;
    std::optional<RingPlace> target;  // where it was seen last, on this panel
} radar;

// ---- One object

constexpr int kPurple = 211;

int GetBlipColor(int row)
{
    constexpr int kStationary = 47, kShot = 55, kBrightShot = 59, kFlickerTicks = 4;
    const ObjectExtension* extension = GetExtension(row);
    if (!extension || world.objects[row].object_class == kStationaryClass) return kStationary;
    if (extension->kind == ObjectKind::Shot)
        return world.clock.countdown & kFlickerTicks ? kBrightShot : kShot;
    return extension->iff == Side::Purple ? kPurple : GetSideColor(extension->iff);
}

// Purple grows darker towards higher entries of the palette, all other colours towards lower ones.
int Darken(int color, std::uint32_t distance)
{
    constexpr std::uint32_t kFar = 61083, kVeryFar = 122166;  // 1.5 and 3 km
    const int steps = distance > kVeryFar ? 2 : distance > kFar ? 1 : 0;
    return color == kPurple ? color + steps : color - steps;
}

void PlotRadarBlip(const OwnCraft& own, int row)
{
    const Vector32 place = WorldToModel(own.row, world.objects[row].position - own.object.position);
    const int ahead = -place.y;
    const int scope = ahead >= 0 ? kFrontScope : kRearScope;
    const RadarPoint point = ClampToRadar(place.x, -place.z, std::abs(ahead), GetPictureSize(),
                                          camera.viewport.projection_shift);
    const PanelElement& middle = GetElement(InBank(scope));
    const int x = middle.x + point.x, y = std::max(middle.y + point.y, 0);
    const int color = Darken(GetBlipColor(row), EstimateDistanceBetween(own.row, row));
    radar.scopes[scope].Add({static_cast<std::uint16_t>(x), static_cast<std::uint16_t>(y),
                             static_cast<std::uint8_t>(color)});
    if (row == own.player.target) radar.target = {x, y};
}

bool IsHidden(int row)
{
    return IsVeiled(row) || (IsCraft(row) && !IsCraftPresent(row));
}

}  // namespace

void UpdateRadar(const OwnCraft& own)
{
    // One damaged scope stops both; the panel's lamps cover it.
    if (!own.Shows(PanelSystem::FrontRadar) || !own.Shows(PanelSystem::RearRadar)) return;
    for (Scope& scope : radar.scopes) scope.BeginFrame();
    for (int row = 0; row < kCraftRows; ++row)
        if (row != own.row && MayTarget(row) && (row == own.player.target || !IsHidden(row)))
            PlotRadarBlip(own, row);
    for (int row = kShotBase; row < kShotEnd; ++row)
        if (MayTarget(row)) PlotRadarBlip(own, row);
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (MayTarget(row)) PlotRadarBlip(own, row);

    if (radar.is_ring_shown) EraseRingMarker(radar.ring);
    for (Scope& scope : radar.scopes) scope.Draw();
    radar.is_ring_shown = own.player.target != kNoRow && radar.target;
    if (radar.is_ring_shown) DrawRingMarker(radar.ring, radar.target->x, radar.target->y);
}

void ForgetRadar()
{
    for (Scope& scope : radar.scopes) scope.Clear();
    radar.is_ring_shown = false;
    radar.target.reset();
}
