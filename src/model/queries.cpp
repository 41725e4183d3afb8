#include "model/queries.h"

#include <algorithm>
#include <array>
#include <limits>

#include "base/reports.h"
#include "model/model.h"
#include "platform/files.h"

namespace {

constexpr int kMostComponents = 50;
constexpr int kMostCandidates = 256;

std::array<Handle, 256> type_models;

const ModelComponent* FindComponent(int type, int component)
{
    const Model* model = GetTypeModel(type);
    if (!model || component < 0 || model->components.empty()) return nullptr;
    const int last = static_cast<int>(model->components.size()) - 1;
    return &model->components[std::min(component, last)];
}

const ComponentInfo kNoInfo{};
const ComponentInfo& InfoOrNone(int type, int component)
{
    const ComponentInfo* info = GetComponentInfo(type, component);
    return info ? *info : kNoInfo;
}

// Drops the fractions. A turned point, or the size of a box, is held inside the limits of a model's
// own points.
ModelPoint Truncate(const Vec3& point)
{
    const auto whole = [](float part) {
        constexpr float kMost = 1 << 30;
        return static_cast<std::int32_t>(std::clamp(part, -kMost, kMost));
    };
    return {whole(point.x), whole(point.y), whole(point.z)};
}

int LargestOf(const ModelPoint& sizes)
{
    return std::max({sizes.x, sizes.y, sizes.z});
}

const ModelBox& BoxOrNone(int type)
{
    static const ModelBox none{};
    const Model* model = GetTypeModel(type);
    return model ? model->box : none;
}

// Returns how far the point lies outside of the box, along the axis where that is most.
float DistanceToBox(const ModelBox& box, const Vec3& point)
{
    float distance = 0;
    for (int axis = 0; axis < 3; ++axis)
        distance = std::max({distance, box.min[axis] - point[axis], point[axis] - box.max[axis]});
    return distance;
}

Vec3 ToVec3(int x, int y, int z)
{
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
}

// Returns null when the player gives up. Nobody sees or hits craft of that type then.
std::unique_ptr<Model> ReadModelOrAsk(std::string_view file_name)
{
    for (;;) {
        try {
            return ReadModel(file_name);
        } catch (const ModelError& error) {
            if (!AskToRetryFile(file_name, platform::DescribeDamage(file_name, error.what())))
                return nullptr;
        }
    }
}

}  // namespace

Model* GetTypeModel(int object_type)
{
    const auto row = static_cast<std::size_t>(object_type);
    return row < type_models.size() ? DerefHandle<Model>(type_models[row]) : nullptr;
}

Handle LoadModelHandle(std::string_view file_name)
{
    std::unique_ptr<Model> model = ReadModelOrAsk(file_name);
    return model ? RequireHandle(AllocHandle(std::move(model))) : kNoHandle;
}

void SetTypeModel(int object_type, Handle model)
{
    type_models.at(static_cast<std::size_t>(object_type)) = model;
}

int GetModelComponentCount(int type)
{
    const Model* model = GetTypeModel(type);
    return model ? std::min(static_cast<int>(model->components.size()), kMostComponents) : 0;
}

const ComponentInfo* GetComponentInfo(int type, int component)
{
    const ModelComponent* part = FindComponent(type, component);
    return part ? part->info : nullptr;
}

int GetComponentType(int type, int component)
{
    return InfoOrNone(type, component).type;
}

int GetComponentVertexCount(int type, int component)
{
    const ModelComponent* part = FindComponent(type, component);
    return part ? static_cast<int>(part->points.size()) : 0;
}

ModelPoint GetComponentVertex(int type, int component, int vertex)
{
    const int last = GetComponentVertexCount(type, component) - 1;
    if (last < 0 || vertex < 0) return {};
    return Truncate(FindComponent(type, component)->points[std::min(vertex, last)]);
}

ModelPoint GetComponentCentre(int type, int component)
{
    return Truncate(InfoOrNone(type, component).center);
}

ModelPoint GetComponentMin(int type, int component)
{
    return Truncate(InfoOrNone(type, component).min);
}

ModelPoint GetComponentMax(int type, int component)
{
    return Truncate(InfoOrNone(type, component).max);
}

int GetComponentGroupId(int type, int component)
{
    return InfoOrNone(type, component).group_id;
}

ModelPoint GetComponentGroupCentre(int type, int component)
{
    const ComponentInfo& info = InfoOrNone(type, component);
    return Truncate(info.group_id ? info.group_center : info.center);
}

int GetComponentLargestSize(int type, int component)
{
    return LargestOf(Truncate(InfoOrNone(type, component).size));
}

bool IsComponentExposed(int type, int component)
{
    return InfoOrNone(type, component).flags & 1;
}

bool IsComponentDestructible(int type, int component)
{
    return InfoOrNone(type, component).flags & 2;
}

const PivotRecord* GetComponentPivot(int type, int component)
{
    const ModelComponent* part = FindComponent(type, component);
    return part ? part->pivot : nullptr;
}

ModelPoint RotateAboutPivotAxis(int type, int component, std::uint8_t angle,
                                const ModelPoint& point)
{
    const PivotRecord* pivot = GetComponentPivot(type, component);
    if (!pivot || angle == 0) return point;
    return Truncate(PartTurn(*pivot, angle).OutOfPart(ToVec3(point.x, point.y, point.z)));
}

int CountComponentHardpoints(int type, int component)
{
    const ModelComponent* part = FindComponent(type, component);
    return part ? static_cast<int>(part->hardpoints.size()) : 0;
}

ModelHardpoint GetComponentHardpoint(int type, int component, int n)
{
    if (n < 0 || n >= CountComponentHardpoints(type, component)) return {};
    const HardpointRecord& record = FindComponent(type, component)->hardpoints[n];
    ModelPoint point = Truncate(record.point);
    point.y = -point.y;
    return {record.type, point};
}

bool HasFuselage(int type)
{
    for (int component = 0; component < GetModelComponentCount(type); ++component)
        if (GetComponentType(type, component) == kFuselage) return true;
    return false;
}

int FindNearestMainHull(int type, int x, int y, int z)
{
    const Model* model = GetTypeModel(type);
    if (!model) return 0;
    int nearest = 0;
    float smallest = std::numeric_limits<float>::infinity();
    for (std::size_t component = 0; component < model->components.size(); ++component) {
        const ModelComponent& part = model->components[component];
        if (!part.info || part.info->type != kMainHull) continue;
        const float distance = DistanceToBox(part.box, ToVec3(x, y, z));
        if (distance >= smallest) continue;
        smallest = distance;
        nearest = static_cast<int>(component);
    }
    return nearest;
}

int FindNthNearestVertex(int type, int component, int x, int y, int z, int n)
{
    const ModelComponent* part = FindComponent(type, component);
    if (!part || part->points.empty()) return 0;
    const int points = static_cast<int>(part->points.size());
    // The last two are the corners of the component's box.
    const int candidates = std::min(points > 2 ? points - 2 : points, kMostCandidates);
    n = std::clamp(n, 0, candidates - 1);

    struct Candidate {
        float distance;
        int vertex;
    };
    std::array<Candidate, kMostCandidates> ranking;
    for (int vertex = 0; vertex < candidates; ++vertex) {
        const Vec3 offset = part->points[vertex] - ToVec3(x, y, z);
        ranking[vertex] = {Dot3(offset, offset), vertex};
    }
    const auto end = ranking.begin() + candidates;
    for (auto rank = ranking.begin(); rank <= ranking.begin() + n; ++rank)
        std::iter_swap(rank, std::min_element(rank, end, [](const auto& a, const auto& b) {
                           return a.distance < b.distance;
                       }));
    return ranking[n].vertex;
}

int FindBridgeComponent(int type)
{
    for (int component = 0; component < GetModelComponentCount(type); ++component)
        if (GetComponentType(type, component) == kBridge) return component;
    return -1;
}

ModelPoint GetModelMin(int type)
{
    return Truncate(BoxOrNone(type).min);
}

ModelPoint GetModelMax(int type)
{
    return Truncate(BoxOrNone(type).max);
}

ModelPoint GetModelSize(int type)
{
    const ModelBox& box = BoxOrNone(type);
    return Truncate(box.max - box.min);
}

int GetModelLargestSize(int type)
{
    return LargestOf(GetModelSize(type));
}
