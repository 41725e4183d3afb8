// The questions that the world, the computer pilots and the drawing ask of an object type's model.
// A component is a top-level part, counted from 0. A type without a loaded model answers 0 or none;
// a component number past the last one means the last. Hits steer the world, so the answers are
// equal on all machines.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/handles.h"
#include "base/vec3.h"

struct Model;  // model/model.h

// Loads a model as LoadModel does, but offers the player another try when that fails. Returns
// kNoHandle if the player gives up. The caller frees the handle.
Handle LoadModelHandle(std::string_view file_name);
// Sets the model that the queries use for an object type. Several types may share one.
void SetTypeModel(int object_type, Handle model);
Model* GetTypeModel(int object_type);

enum ComponentType : int {
    kDefaultPart = 0,
    kMainHull = 1,
    kWing = 2,
    kFuselage = 3,
    kGunTurret = 4,
    kSmallGun = 5,
    kEngine = 6,
    kBridge = 7,
    kShieldGenerator = 8,
    kEnergyGenerator = 9,
    kLauncher = 10,
    kCommSystem = 11,
    kBeamSystem = 12,
    kCommandBeam = 13,
    kDockingPlatform = 14,
    kLandingPlatform = 15,
    kHangar = 16,
    kCargoPod = 17,
    kMiscHull = 18,
    kAntenna = 19,
    kRotatingWing = 20,
    kRotatingGunTurret = 21,
    kRotatingLauncher = 22,
    kRotatingCommSystem = 23,
    kRotatingBeamSystem = 24,
    kRotatingCommandBeam = 25,
};

enum HardpointType : int {
    kInsideHangar = 25,
    kOutsideHangar = 26,
    kDockFromBig = 27,
    kDockFromSmall = 28,
    kDockToBig = 29,
    kDockToSmall = 30,
    kCockpitPoint = 31,
};

struct ModelPoint {  // x right, y toward the tail, z up
    std::int32_t x = 0, y = 0, z = 0;
};

struct ComponentInfo {  // as model files hold it
    std::int32_t type, flags;
    Vec3 size, center, min, max;
    std::int32_t group_id;
    Vec3 group_center;
};
static_assert(sizeof(ComponentInfo) == 72);

struct PivotRecord {
    Vec3 center;
    Vec3 axis, axis2, axis3;  // scaled by 32768; a component turns about the first
};
static_assert(sizeof(PivotRecord) == 48);

int GetModelComponentCount(int type);  // at most 50
const ComponentInfo* GetComponentInfo(int type, int component);
int GetComponentType(int type, int component);
int GetComponentVertexCount(int type, int component);
ModelPoint GetComponentVertex(int type, int component, int vertex);
ModelPoint GetComponentCentre(int type, int component);
ModelPoint GetComponentMin(int type, int component);
ModelPoint GetComponentMax(int type, int component);
int GetComponentGroupId(int type, int component);
// Returns the centre of the component's group, or its own centre if it has no group.
ModelPoint GetComponentGroupCentre(int type, int component);
int GetComponentLargestSize(int type, int component);
bool IsComponentExposed(int type, int component);       // hits may damage it before any shield
bool IsComponentDestructible(int type, int component);  // it can be destroyed, and breaks away
const PivotRecord* GetComponentPivot(int type, int component);
// Returns where a point of the component lies after it has turned by `angle` 256ths of a turn.
ModelPoint RotateAboutPivotAxis(int type, int component, std::uint8_t angle,
                                const ModelPoint& point);

struct ModelHardpoint {
    int type = 0;
    ModelPoint point;  // y points forward here
};
int CountComponentHardpoints(int type, int component);
ModelHardpoint GetComponentHardpoint(int type, int component, int n);

bool HasFuselage(int type);
int FindNearestMainHull(int type, int x, int y, int z);
int FindNthNearestVertex(int type, int component, int x, int y, int z, int n);
int FindBridgeComponent(int type);  // Returns -1 if there is none.

ModelPoint GetModelMin(int type);
ModelPoint GetModelMax(int type);
ModelPoint GetModelSize(int type);
int GetModelLargestSize(int type);
