// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "model/queries.h"

[[gnu::weak]] Model* GetTypeModel(int)
{
    return {};
}
[[gnu::weak]] bool LoadTypeModel(int, std::string_view)
{
    return {};
}
[[gnu::weak]] void FreeTypeModels() {}
[[gnu::weak]] int GetModelComponentCount(int)
{
    return {};
}
[[gnu::weak]] const ComponentInfo* GetComponentInfo(int, int)
{
    return {};
}
[[gnu::weak]] int GetComponentType(int, int)
{
    return {};
}
[[gnu::weak]] int GetComponentVertexCount(int, int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetComponentVertex(int, int, int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetComponentCentre(int, int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetComponentMin(int, int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetComponentMax(int, int)
{
    return {};
}
[[gnu::weak]] int GetComponentGroupId(int, int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetComponentGroupCentre(int, int)
{
    return {};
}
[[gnu::weak]] int GetComponentLargestSize(int, int)
{
    return {};
}
[[gnu::weak]] bool TestComponentFlag1(int, int)
{
    return {};
}
[[gnu::weak]] bool TestComponentFlag2(int, int)
{
    return {};
}
[[gnu::weak]] const PivotRecord* GetComponentPivot(int, int)
{
    return {};
}
[[gnu::weak]] int CountComponentHardpoints(int, int)
{
    return {};
}
[[gnu::weak]] ModelHardpoint GetComponentHardpoint(int, int, int)
{
    return {};
}
[[gnu::weak]] bool HasComponentType3(int)
{
    return {};
}
[[gnu::weak]] int FindNearestMainHull(int, int, int, int)
{
    return {};
}
[[gnu::weak]] int FindNthNearestVertex(int, int, int, int, int, int)
{
    return {};
}
[[gnu::weak]] int FindBridgeComponent(int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetModelMin(int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetModelMax(int)
{
    return {};
}
[[gnu::weak]] ModelPoint GetModelSize(int)
{
    return {};
}
[[gnu::weak]] int GetModelLargestSize(int)
{
    return {};
}
