#include "world/contacts/model_hits.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "model/model.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

constexpr float kOnPlane = 10;         // a point this near to a face counts as on it
constexpr float kImpactMargin = 0.1f;  // a part of the way

struct Segment {
    Vec3 start, end;
};

struct HitSearch {
    float nearest = 2;  // part of the way; beyond its end: nothing hit yet
    float beyond = -1;  // faces up to here do not count
    int component = -1;
};

// Returns the part of the way after which it crosses the plane of a face, if it does.
std::optional<float> FindCrossing(const Vec3& normal, const Vec3& vertex, const Segment& way)
{
    const float before = Dot3(normal, way.start - vertex), after = Dot3(normal, way.end - vertex);
    if (std::abs(before) < kOnPlane) return 0.0f;
    if (std::abs(after) < kOnPlane) return 1.0f;
    if ((before < 0) == (after < 0)) return std::nullopt;
    return std::abs(before / (before - after));
}

// Says whether a point of the face's plane lies in the face. It does when it is on the same side of
// all edges, seen along the axis that is nearest to the normal.
bool IsInFace(const Vec3& normal, std::span<const Vec3> points, const ModelFace& face,
              const Vec3& point)
{
    const float x = std::abs(normal.x), y = std::abs(normal.y), z = std::abs(normal.z);
    const int drop = x > y && x > z ? 0 : y > z ? 1 : 2;
    const int u = drop == 0 ? 1 : 0, v = drop == 2 ? 1 : 2;
    const int corners = face.Corners();
    float side = 0;
    for (int i = 0; i < corners; ++i) {
        const Vec3& a = points[face.vertex[i]];
        const Vec3& b = points[face.vertex[i + 1 < corners ? i + 1 : 0]];
        const float cross = (b[u] - a[u]) * (point[v] - a[v]) - (b[v] - a[v]) * (point[u] - a[u]);
        if (cross * side < 0) return false;
        if (cross != 0) side = cross;
    }
    return true;
}

void TestSurface(const HitSurface& surface, const Segment& way, int component, HitSearch& search)
{
    const std::vector<ModelFace>& faces = surface.faces->faces;
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const Vec3& normal = surface.faces->normals[i];
        const std::optional<float> part =
            FindCrossing(normal, surface.points[faces[i].vertex[0]], way);
        if (!part || *part >= search.nearest || *part <= search.beyond) continue;
        const Vec3 point = way.start + (way.end - way.start) * *part;
        if (normal == Vec3{} || !IsInFace(normal, surface.points, faces[i], point)) continue;
        search.nearest = *part;
        search.component = component;
    }
}

// Where a component is turned, the way is turned back instead of the component's points.
void TestComponent(const ModelComponent& component, int number, std::uint8_t angle,
                   const Segment& way, HitSearch& search)
{
    if (angle == 0 && component.box.IsMissedBy(way.start, way.end)) return;
    for (const HitSurface& surface : component.hit_surfaces) {
        Segment seen = way;
        if (angle != 0 && surface.pivot) {
            const PartTurn turn(*surface.pivot, angle);
            seen = {turn.IntoPart(way.start), turn.IntoPart(way.end)};
        }
        if (!surface.box.IsMissedBy(seen.start, seen.end))
            TestSurface(surface, seen, number, search);
    }
}

// The walls of the training course are drawn separately, so their state says "destroyed". Only
// their strength tells whether they stand.
bool IsGone(const CraftRecord& craft, int component)
{
    return world.mission.course_on ? craft.component_strength[component] == 0
                                   : craft.component_state[component] != kComponentIntact;
}

bool IsGun(int type)
{
    return type == kGunTurret || type == kSmallGun || type == kRotatingGunTurret;
}

struct HitRules {
    bool skips_guns = false;    // a ship's guns do not block one another
    bool skips_turned = false;  // a player's craft passes through parts that have been turned
    int skipped_component = -1;
};

void TestModel(int row, const Segment& way, const HitRules& rules, HitSearch& search)
{
    const Model* model = GetTypeModel(world.objects[row].type);
    if (!model) return;
    const CraftRecord* craft = GetCraft(row);
    const int count = std::min<int>(model->components.size(), kComponents);
    for (int i = 0; i < count; ++i) {
        const ModelComponent& component = model->components[i];
        const std::uint8_t angle = craft ? craft->component_angle[i] : 0;
        if ((craft && IsGone(*craft, i)) || (angle != 0 && rules.skips_turned) ||
            i == rules.skipped_component ||
            (rules.skips_guns && component.info && IsGun(component.info->type)))
            continue;
        TestComponent(component, i, angle, way, search);
    }
}

}  // namespace

HitCode HitTestModel(Contact& contact, int row, int other)
{
    const Vector32 centre = contact.target.to;
    const Segment way = {ToVec3(WorldToModel(other, contact.mover.from - centre)),
                         ToVec3(WorldToModel(other, contact.mover.to - centre))};
    HitSearch search;
    const HitRules rules = {.skips_turned = !world.mission.course_on && !contact.aiming &&
                                            world.objects[row].IsFlownByPlayer()};
    TestModel(other, way, rules, search);
    if (search.component < 0) return 0;

    const float part = std::max(0.0f, search.nearest - kImpactMargin);
    const Vec3 impact = ToVec3(contact.mover.to - contact.mover.from) * part;
    contact.impact = {static_cast<std::int32_t>(impact.x), static_cast<std::int32_t>(impact.y),
                      static_cast<std::int32_t>(impact.z)};
    return search.component + 1;
}

bool IsHullInTheWay(int row, const Vector32& from, const Vector32& to, int firing_component)
{
    const Vector32 centre = world.objects[row].position;
    const Segment way = {ToVec3(WorldToModel(row, from - centre)),
                         ToVec3(WorldToModel(row, to - centre))};
    HitSearch search;
    if (firing_component >= 0) search.beyond = kImpactMargin;
    TestModel(row, way, {.skips_guns = true, .skipped_component = firing_component}, search);
    return search.component >= 0;
}
