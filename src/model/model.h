// A model as drawing and hit testing walk it: a tree of nodes of the kinds that its file has.
//
// A node acts on its later siblings and on all below them, never on its parent's siblings.
// Everything in here was checked when it was loaded: indexes lie inside the lists that are in
// effect, references end and run in no circle, and no child is missing.
//
// Axes: x right, y toward the tail, z up. The corners of a face run so that (P1 - P0) x (P1 - P2)
// points outward.
#pragma once

#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/vec3.h"
#include "model/queries.h"
#include "model/texture.h"

enum class NodeKind : std::int32_t {
    Separator,
    IndexedFaceSet,
    Transform,
    Coordinate3,
    Translation,
    Rotation,
    Scale,
    Use,  // stands for another node: see Followed
    Def,
    Material,
    MaterialBinding,
    Normal,
    NormalBinding,
    TextureCoordinate2,
    TextureCoordinateBinding,
    QuadMesh,
    FaceSet,
    TriangleStripSet,
    Group,
    BaseColor,
    Texture2,
    LevelOfDetail,  // draws one of its children, by distance
    Hardpoint,
    Pivot,
    CamoSwitch,  // draws one of its children, by the object's markings
    ComponentInfo,
};
constexpr int kNodeKinds = static_cast<int>(NodeKind::ComponentInfo) + 1;

constexpr bool IsChoice(NodeKind kind)
{
    return kind == NodeKind::LevelOfDetail || kind == NodeKind::CamoSwitch;
}

struct ModelFace {
    std::int32_t vertex[4];  // the fourth is -1 for a triangle
    std::int32_t edge[4];    // edge i joins corner i and the next one
    std::int32_t texture_point[4];
    std::int32_t normal[4];

    int Corners() const { return vertex[3] < 0 ? 3 : 4; }
};
static_assert(sizeof(ModelFace) == 64);

struct TextureAxes {
    Vec3 u, v;  // the way along which a texture repeats once
};
struct TexturePoint {
    float u, v;  // in repeats
    friend bool operator==(const TexturePoint&, const TexturePoint&) = default;
};

// The data of IndexedFaceSet, QuadMesh, FaceSet and TriangleStripSet nodes.
struct FaceList {
    std::int32_t edge_count = 0;
    std::vector<ModelFace> faces;
    std::vector<Vec3> normals;  // by face, like the axes; length 1, or 0 for a face without area
    std::vector<TextureAxes> axes;
    std::vector<Vec3> vertex_normals;  // by point, used when no Normal node is in effect
};

struct HardpointRecord {
    std::int32_t type;
    Vec3 point;
};
struct PartTransform {  // of a Transform node
    Vec3 translation;
    Mat3 matrix;
};

struct Materials {  // nothing is drawn with them; they are kept for the file
    static constexpr std::size_t kNumbersEach = 14;
    std::vector<float> numbers;  // six arrays, one after the other
};
struct NodeBinding {
    std::int32_t value = 0;
};
struct ModelNode;
struct NodeReference {
    std::string name;
    const ModelNode* target = nullptr;  // none: nothing bears the name
};

using NodeData = std::variant<std::monostate,             // the kinds that hold nothing
                              FaceList,                   // the four kinds of faces
                              std::vector<Vec3>,          // Coordinate3, Normal
                              std::vector<TexturePoint>,  // TextureCoordinate2
                              std::vector<float>,         // LevelOfDetail
                              Vec3,                       // Translation, Scale, BaseColor
                              Mat3,                       // Rotation
                              PartTransform, HardpointRecord, PivotRecord, ComponentInfo, Materials,
                              NodeBinding, NodeReference, std::shared_ptr<Texture>>;

// Asking a node for what its kind does not hold throws, except where the answer is a pointer.
struct ModelNode {
    NodeKind kind = NodeKind::Separator;
    NodeData data;
    std::string name;
    std::vector<std::unique_ptr<ModelNode>> children;

    // Returns the node that a reference stands for, and any other node itself.
    const ModelNode& Followed() const
    {
        const auto* reference = std::get_if<NodeReference>(&data);
        return reference && reference->target ? *reference->target : *this;
    }
    const FaceList* Faces() const { return std::get_if<FaceList>(&data); }
    FaceList* Faces() { return std::get_if<FaceList>(&data); }
    Texture* GetTexture() const
    {
        const auto* texture = std::get_if<std::shared_ptr<Texture>>(&data);
        return texture ? texture->get() : nullptr;
    }

    std::span<const Vec3> Points() const { return std::get<std::vector<Vec3>>(data); }
    std::span<const TexturePoint> TexturePoints() const
    {
        return std::get<std::vector<TexturePoint>>(data);
    }
    // A LevelOfDetail node has a threshold for each child, the finest first. The first child whose
    // threshold is at most 1 / distance is drawn.
    std::span<const float> Thresholds() const { return std::get<std::vector<float>>(data); }
    const Vec3& Vector() const { return std::get<Vec3>(data); }
    const Mat3& Matrix() const { return std::get<Mat3>(data); }
    const PartTransform& Transform() const { return std::get<PartTransform>(data); }
    const HardpointRecord& Hardpoint() const { return std::get<HardpointRecord>(data); }
    const PivotRecord& Pivot() const { return std::get<PivotRecord>(data); }
    const ComponentInfo& Info() const { return std::get<ComponentInfo>(data); }
};
std::unique_ptr<ModelNode> MakeNode(NodeKind kind, NodeData data = {});

struct ModelBox {
    Vec3 min, max;

    void Include(const Vec3& point);
    // Returns true if both ends of a segment lie beyond the same side of the box.
    bool IsMissedBy(const Vec3& start, const Vec3& end) const
    {
        return (start.x < min.x && end.x < min.x) || (start.x > max.x && end.x > max.x) ||
               (start.y < min.y && end.y < min.y) || (start.y > max.y && end.y > max.y) ||
               (start.z < min.z && end.z < min.z) || (start.z > max.z && end.z > max.z);
    }
};

ModelBox FindBox(std::span<const Vec3> points);  // The box of no points is inside out.

// Lists of points end in the two corners of their box, where the game looks for them.
bool EndsInBoxCorners(std::span<const Vec3> points);
// Appends the two corners, unless the list is empty or ends in them already.
void AppendBoxCorners(std::vector<Vec3>& points);

// A list of faces that a shot can hit. Only the finest level of detail has such lists.
struct HitSurface {
    const FaceList* faces;
    std::span<const Vec3> points;
    ModelBox box;              // of the points
    const PivotRecord* pivot;  // null if the faces stay when the component turns
};

struct ModelComponent {  // a top-level node that is no texture
    ModelBox box;        // from its info, or else its points; as the part lies unturned
    const ComponentInfo* info = nullptr;
    const PivotRecord* pivot = nullptr;
    const ModelNode* node = nullptr;
    std::span<const Vec3> points;  // its first list; the last two are the corners of its box
    std::vector<HardpointRecord> hardpoints;
    std::vector<HitSurface> hit_surfaces;
};

struct Model {
    std::vector<std::unique_ptr<ModelNode>> nodes;
    std::vector<ModelComponent> components;
    ModelBox box;
};

// The most points that any part of a model has had so far.
extern int model_max_vertices;

// The turn of a component about its pivot. The component's points stay as they are; eyes and shots
// are turned into its axes instead.
struct PartTurn {
    PartTurn(const PivotRecord& pivot, std::uint8_t angle);
    Vec3 IntoPart(const Vec3& point) const { return RotateVec3(point - center, matrix) + center; }
    Vec3 OutOfPart(const Vec3& point) const
    {
        return RotateVec3(point - center, Transpose(matrix)) + center;
    }

    Vec3 center;
    Mat3 matrix;
};

// Says what makes a model unusable, in words that end the sentence "cannot read NAME: ".
struct ModelError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Finishes a model, however its nodes were made: resolves references, checks what the top of this
// header promises, and fills in everything but the nodes. Throws ModelError.
void FinishModel(Model& model);

// Visits every node and its children, but does not follow references.
template <class Visit>
void ForEachNode(const std::vector<std::unique_ptr<ModelNode>>& nodes, const Visit& visit)
{
    for (const auto& node : nodes) {
        visit(*node);
        ForEachNode(node->children, visit);
    }
}

// load.cpp: Loads the model of an ".opt" file, and upgrades a file of an older layout. If the file
// is missing, or the program made it itself and it is out of date or damaged, the ".iv" of the same
// name is imported and the ".opt" written. On failure it returns null and says why on the standard
// error stream.
std::unique_ptr<Model> LoadModel(std::string_view file_name);
std::unique_ptr<Model> ReadModel(std::string_view file_name);  // Throws ModelError instead.
