/*
 * Builds a Model from a parsed Inventor scene in two passes. BuildModelNode first copies the tree
 * and converts the values of each node, but leaves face lists empty and notes them with their
 * sources. Once references are resolved, WalkNodes supplies the points, normals and texture points
 * that hold at each node, and the noted lists are filled: polygons, strips and meshes become
 * triangles and quads, their edges get numbers, and normals and texture axes are computed. Faces
 * that ask for points the scene does not have end in a ModelError.
 */
#include "model/import.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "model/node_walk.h"

namespace {

// ---- Node by node

std::vector<Vec3> ToPoints(const std::vector<float>& reals)
{
    std::vector<Vec3> points;
    // Numbers left over at the end make no point: seven reals give two points.
    for (std::size_t i = 0; i + 2 < reals.size(); i += 3)
        points.push_back({reals[i], reals[i + 1], reals[i + 2]});
    return points;
}

std::vector<TexturePoint> ToTexturePoints(const std::vector<float>& reals)
{
    std::vector<TexturePoint> points;
    for (std::size_t i = 0; i + 1 < reals.size(); i += 2)
        points.push_back({reals[i], reals[i + 1]});
    return points;
}

// Every array gets as many entries as the longest one has, by repeating its last.
Materials MakeMaterials(const std::vector<InventorValue>& values)
{
    // How many reals one entry takes in each array, so `values` may have at most six. If the first
    // array has 6 reals and the fifth has 1, there are two entries, and the fifth is filled up to
    // 2 reals.
    constexpr std::size_t kWidths[] = {3, 3, 3, 3, 1, 1};
    std::size_t entries = 1;
    for (std::size_t i = 0; i < values.size(); ++i)
        entries = std::max(entries, values[i].reals.size() / kWidths[i]);
    Materials materials;
    for (std::size_t i = 0; i < values.size(); ++i) {
        std::vector<float> reals = values[i].reals;
        // An array without numbers gets one entry of zeros, since the loop below needs something
        // to repeat.
        if (reals.empty()) reals.resize(kWidths[i]);
        // Each new real copies the one a whole entry back. From {a, b, c} with a width of 3 come
        // a, b and c again, in this order.
        while (reals.size() < entries * kWidths[i])
            reals.push_back(reals[reals.size() - kWidths[i]]);
        materials.numbers.insert(materials.numbers.end(), reals.begin(), reals.end());
    }
    return materials;
}

Vec3 ToVec3(const InventorValue& value)
{
    if (value.reals.size() < 3) throw ModelError("a point lies nowhere");
    return {value.reals.at(0), value.reals.at(1), value.reals.at(2)};
}

Mat3 ToMatrix(const InventorValue& rotation)
{
    // The first three reals are the axis and the fourth is the angle. A missing angle makes at()
    // throw.
    return AxisAngleMatrix(ToVec3(rotation), rotation.reals.at(3));
}

// The scale changes the stored translation alone, and the scene's translation counts backwards.
PartTransform MakeTransform(const InventorNode& source)
{
    const Vec3 center = ToVec3(source.Get("center")), scale = ToVec3(source.Get("scaleFactor"));
    // Without rotations the center c cancels out: -c + c is 0, scaling leaves 0, then c is
    // subtracted and added again, and minus the translation remains. With a rotation R alone the
    // result is R(-c) + c minus the translation.
    Vec3 v = RotateVec3(center * -1, ToMatrix(source.Get("scaleOrientation"))) + center;
    v = Vec3{v.x * scale.x, v.y * scale.y, v.z * scale.z} - center;
    const Mat3 rotation = ToMatrix(source.Get("rotation"));
    v = RotateVec3(v, rotation) + center - ToVec3(source.Get("translation"));
    return {v, rotation};
}

// A level at the same distance as the one before cannot be seen, nor one without a distance.
bool IsSeenLevel(const InventorNode& source, std::size_t level)
{
    // With distances 0, 100, 100 and 300 and five children, levels 0, 1 and 3 are seen. Level 2
    // repeats a distance and level 4 has none.
    const std::vector<float>& thresholds = source.values[0].reals;
    return level < thresholds.size() && (level == 0 || thresholds[level] != thresholds[level - 1]);
}

// BuildModelNode leaves out children by the same test, so the distances and the children that
// remain match one to one. A change to one must be made to the other.
std::vector<float> GetThresholds(const InventorNode& source)
{
    std::vector<float> thresholds;
    for (std::size_t level = 0; level < source.children.size(); ++level)
        if (IsSeenLevel(source, level)) thresholds.push_back(source.values[0].reals[level]);
    return thresholds;
}

// ---- Faces

// Numbers the edges of a face list as its faces are added.
class EdgeNumbers {
public:
    // How many faces may have one edge number. ByTwoFaces gives a third face on the same edge a
    // number of its own, and ByAll sets no practical limit.
    enum Sharing : int { ByTwoFaces = 2, ByAll = std::numeric_limits<int>::max() };
    explicit EdgeNumbers(Sharing sharing) : most_faces_(sharing) {}

    void AddFace(ModelFace& face)
    {
        const int corners = face.Corners();
        // The remainder joins the last corner to the first: a triangle has the edges 0-1, 1-2 and
        // 2-0.
        for (int i = 0; i < corners; ++i)
            face.edge[i] = FindOrAddEdge(face.vertex[i], face.vertex[(i + 1) % corners]);
        if (corners == 3) face.edge[3] = -1;
    }
    int Count() const { return count_; }

private:
    struct Edge {
        int number, faces;
    };

    int FindOrAddEdge(int a, int b)
    {
        // The smaller point comes first in the key, so that neighbours running along an edge in
        // opposite directions find the same entry.
        const auto [edge, is_new] = edges_.try_emplace(std::minmax(a, b), Edge{count_, 0});
        ++edge->second.faces;
        // With a limit of two, the first face gets a new number, say 7, and the second gets 7 too.
        // The third and each later one get new numbers, while the entry keeps 7.
        if (is_new || edge->second.faces > most_faces_) return count_++;
        return edge->second.number;
    }

    int most_faces_;
    int count_ = 0;
    std::map<std::pair<int, int>, Edge> edges_;
};

// Places in a list of indexes. The fourth is -1 for a triangle.
using FaceCorners = std::array<std::int32_t, 4>;

// Cuts a polygon of corners first to end - 1 into faces that share its first corner.
std::vector<FaceCorners> CutPolygon(std::int32_t first, std::int32_t end)
{
    // Takes quads as long as two more corners are left, then perhaps a triangle. Corners 0 to 4
    // give {0, 1, 2, 3} and {0, 3, 4, -1}. Fewer than three corners give nothing.
    std::vector<FaceCorners> pieces;
    std::int32_t next = first + 1;
    for (; next + 2 < end; next += 2) pieces.push_back({first, next, next + 1, next + 2});
    if (next + 1 < end) pieces.push_back({first, next, next + 1, -1});
    return pieces;
}

std::int32_t At(const std::vector<std::int32_t>& indexes, std::int32_t place)
{
    // Passes on the -1 that stands for the missing fourth corner of a triangle.
    return place < 0 ? -1 : indexes[place];
}

FaceList MakeIndexedFaces(const InventorNode& source)
{
    const std::vector<std::int32_t>& vertices = source.Get("coordIndex").integers;
    // -1 ends a polygon, so only smaller numbers are refused here. CheckIndexes finds those that
    // are too large, once the number of points is known.
    if (std::ranges::any_of(vertices, [](std::int32_t index) { return index < -1; }))
        throw ModelError("a face has a corner that is in no list");
    const auto own_or_vertices = [&](std::string_view field) -> const std::vector<std::int32_t>& {
        const InventorValue& own = source.Get(field);
        // The pieces are places in the vertex list, so another list can be read at the same places
        // only if it is just as long. Otherwise the vertex indexes serve for it too.
        return own.given && own.integers.size() == vertices.size() ? own.integers : vertices;
    };
    const auto& texture_points = own_or_vertices("textureCoordIndex");
    const auto& normals = own_or_vertices("normalIndex");

    FaceList list;
    EdgeNumbers edges(EdgeNumbers::ByTwoFaces);
    // One round for each polygon. Two -1 in a row enclose an empty polygon, which gives no pieces.
    for (auto start = vertices.begin(); start != vertices.end();) {
        const auto end = std::find(start, vertices.end(), -1);
        for (const FaceCorners& piece :
             CutPolygon(static_cast<std::int32_t>(start - vertices.begin()),
                        static_cast<std::int32_t>(end - vertices.begin()))) {
            ModelFace& face = list.faces.emplace_back();
            for (std::size_t i = 0; i < 4; ++i) {
                face.vertex[i] = At(vertices, piece[i]);
                face.texture_point[i] = At(texture_points, piece[i]);
                face.normal[i] = At(normals, piece[i]);
            }
            edges.AddFace(face);
        }
        // Steps over the -1, except after a last polygon that has none, where end + 1 would lie
        // outside the list.
        start = end == vertices.end() ? end : end + 1;
    }
    list.edge_count = edges.Count();
    return list;
}

// The face sets without indexes take the points in their order.
FaceList MakeFaces(const std::vector<FaceCorners>& corners)
{
    FaceList list;
    // Edges are matched by point number here too, but one keeps its number however many faces have
    // it.
    EdgeNumbers edges(EdgeNumbers::ByAll);
    for (const FaceCorners& points : corners) {
        ModelFace& face = list.faces.emplace_back();
        for (std::size_t i = 0; i < 4; ++i)
            face.vertex[i] = face.texture_point[i] = face.normal[i] = points[i];
        edges.AddFace(face);
    }
    list.edge_count = edges.Count();
    return list;
}

// Refuses a node whose numbers ask for more points than there are, before faces are made of them.
void RequirePoints(std::int64_t end, std::size_t points)
{
    if (end > static_cast<std::int64_t>(points)) throw ModelError("it has faces without points");
}

std::vector<FaceCorners> CutFaceSet(const InventorNode& source, std::size_t points)
{
    std::vector<FaceCorners> faces;
    std::int32_t next = 0;
    for (std::int32_t count : source.Get("numVertices").integers) {
        if (count < 3) continue;
        // The sum is formed in 64 bits, so a huge count cannot overflow and slip past the check.
        // The 32-bit sums below are then within the number of points.
        RequirePoints(std::int64_t{next} + count, points);
        std::ranges::copy(CutPolygon(next, next + count), std::back_inserter(faces));
        next += count;
    }
    return faces;
}

std::vector<FaceCorners> CutStrips(const InventorNode& source, std::size_t points)
{
    std::vector<FaceCorners> faces;
    std::int32_t first = 0;
    for (std::int32_t count : source.Get("numVertices").integers) {
        if (count < 1) continue;
        RequirePoints(std::int64_t{first} + count, points);
        // Each point from the third on makes a triangle with the two before it. Every second one
        // is turned round so that all face the same way: points 0 to 3 give {0, 1, 2} and {3, 2,
        // 1}, which run along their common edge in opposite directions.
        for (std::int32_t j = first + 2; j < first + count; ++j)
            faces.push_back((j - first) % 2 == 0 ? FaceCorners{j - 2, j - 1, j, -1}
                                                 : FaceCorners{j, j - 1, j - 2, -1});
        first += count;
    }
    return faces;
}

std::vector<FaceCorners> CutMesh(const InventorNode& source, std::size_t points)
{
    const std::int32_t first = source.Get("startIndex").integers[0];
    const std::int32_t width = source.Get("verticesPerRow").integers[0];
    const std::int32_t height = source.Get("verticesPerColumn").integers[0];
    if (width < 2 || height < 2) return {};
    if (first < 0) throw ModelError("it has faces without points");
    // Must come before the loops, whose 32-bit indexes rely on the whole grid lying within the
    // points.
    RequirePoints(first + std::int64_t{width} * height, points);
    std::vector<FaceCorners> faces;
    for (std::int32_t row = 0; row + 1 < height; ++row)
        for (std::int32_t column = 0; column + 1 < width; ++column) {
            // The corners go round the cell: with a width of 3 and a start of 0, the first cell is
            // {0, 1, 4, 3}. A grid of 3 by 2 points has two cells.
            const std::int32_t s = first + row * width + column;
            faces.push_back({s, s + 1, s + width + 1, s + width});
        }
    return faces;
}

// ---- What follows from points

Vec3 FindFaceNormal(const ModelFace& face, std::span<const Vec3> points)
{
    const auto corner = [&](int i) { return points[face.vertex[i]]; };
    Vec3 normal = Cross3(corner(1) - corner(0), corner(1) - corner(2));
    // The first three corners of a quad may coincide or lie in one line. The edges at its fourth
    // corner then give the direction.
    if (Dot3(normal, normal) == 0 && face.Corners() == 4)
        normal = Cross3(corner(3) - corner(2), corner(3) - corner(0));
    const float length = std::sqrt(Dot3(normal, normal));
    // A face without area keeps a zero normal, as dividing by its length would not give usable
    // numbers.
    return length == 0 ? normal : normal / length;
}

// Takes the first three corners whose texture points are not in one line.
TextureAxes FindTextureAxes(const ModelFace& face, std::span<const Vec3> points,
                            std::span<const TexturePoint> texture_points)
{
    constexpr int kTriples[][3] = {{0, 1, 2}, {0, 1, 3}, {0, 2, 3}, {1, 2, 3}};
    TextureAxes axes;
    for (int i = 0; i < (face.Corners() == 4 ? 4 : 1); ++i) {
        const auto [p, q, r] = kTriples[i];
        const Vec3 A = points[face.vertex[p]];
        const Vec3 AB = A - points[face.vertex[q]];
        const Vec3 AC = A - points[face.vertex[r]];
        const TexturePoint a = texture_points[face.texture_point[p]];
        const TexturePoint b = texture_points[face.texture_point[q]];
        const TexturePoint c = texture_points[face.texture_point[r]];
        // This is 0 when the three texture points lie in one line, and it divides the result
        // below.
        const float d = (a.u - c.u) * (a.v - b.v) - (a.u - b.u) * (a.v - c.v);
        const Vec3 n = AC * (a.v - b.v) - AB * (a.v - c.v);
        // The axes tell how far the point moves when u or v grows by 1. With A at the origin and
        // texture point (0, 0), B at (2, 0, 0) with (1, 0) and C at (0, 4, 0) with (0, 1), d is -1
        // and the axes are (2, 0, 0) and (0, 4, 0).
        if (d != 0 && n != Vec3{}) return {n / d, (AB * (a.u - c.u) - AC * (a.u - b.u)) / d};
        // If no triple will do, two edges of the last one tried serve as axes.
        axes = {AC, AB};
    }
    return axes;
}

// Takes the plain mean of the normals of the faces at a point, without bringing it back to length
// 1: (1, 0, 0) and (0, 1, 0) give (0.5, 0.5, 0). A point in no face keeps a zero normal.
// `list.normals` must have one entry for each face already.
std::vector<Vec3> AverageNormals(const FaceList& list, std::size_t points)
{
    std::vector<Vec3> normals(points);
    std::vector<float> faces(points);
    for (std::size_t i = 0; i < list.faces.size(); ++i)
        for (int corner = 0; corner < list.faces[i].Corners(); ++corner) {
            const auto point = static_cast<std::size_t>(list.faces[i].vertex[corner]);
            normals[point] = normals[point] + list.normals[i];
            ++faces[point];
        }
    for (std::size_t point = 0; point < points; ++point)
        if (faces[point] > 0) normals[point] = normals[point] / faces[point];
    return normals;
}

void CheckIndexes(const FaceList& list, const NodeContext& context)
{
    const std::size_t points = context.Points().size();
    // Without texture points, the texture indexes have to fit the list of points instead.
    const std::size_t texture_points =
        context.texture_points.node ? context.TexturePoints().size() : points;
    for (const ModelFace& face : list.faces)
        for (int i = 0; i < face.Corners(); ++i)
            if (static_cast<std::uint32_t>(face.vertex[i]) >= points ||
                static_cast<std::uint32_t>(face.texture_point[i]) >= texture_points)
                throw ModelError("a face has a corner that is in no list");
}

void ComputeFaceData(FaceList& list, const NodeContext& context)
{
    // Must come first, for the functions below use the indexes without looking at them.
    CheckIndexes(list, context);
    const std::span<const Vec3> points = context.Points();
    for (const ModelFace& face : list.faces) {
        // One normal and one pair of axes for each face, in the order of the faces.
        list.normals.push_back(FindFaceNormal(face, points));
        list.axes.push_back(context.texture_points.node
                                ? FindTextureAxes(face, points, context.TexturePoints())
                                : TextureAxes{});
    }
    // Only needed where the scene gives no normals, and only possible after the loop has found
    // those of all faces.
    if (!context.normals.node) list.vertex_normals = AverageNormals(list, points.size());
}

// ---- The scene

struct FacesToMake {
    FaceList* list;
    const InventorNode* source;
};
using SourcesOfFaces = std::map<const ModelNode*, FacesToMake>;

NodeData MakeData(const InventorNode& source)
{
    const auto vector = [&source](std::string_view field) { return ToVec3(source.Get(field)); };
    const auto integer = [&source](std::string_view field) {
        return source.Get(field).integers[0];
    };
    switch (source.kind) {
        case NodeKind::Coordinate3: {
            std::vector<Vec3> points = ToPoints(source.values[0].reals);
            AppendBoxCorners(points);
            return points;
        }
        case NodeKind::Normal:
            return ToPoints(source.values[0].reals);
        case NodeKind::TextureCoordinate2:
            return ToTexturePoints(source.values[0].reals);
        case NodeKind::Translation:
        case NodeKind::Scale:
        case NodeKind::BaseColor:
            return ToVec3(source.values[0]);
        case NodeKind::Rotation:
            return ToMatrix(source.values[0]);
        case NodeKind::Transform:
            return MakeTransform(source);
        case NodeKind::Use:
            return NodeReference{source.values[0].text};
        case NodeKind::Material:
            return MakeMaterials(source.values);
        case NodeKind::MaterialBinding:
        case NodeKind::TextureCoordinateBinding:
            return NodeBinding{integer("value")};
        case NodeKind::Texture2:
            return std::shared_ptr(LoadTextureImage(source.values[0].text));
        case NodeKind::LevelOfDetail:
            return GetThresholds(source);
        case NodeKind::Hardpoint:
            return HardpointRecord{integer("type"), vector("point")};
        case NodeKind::Pivot:
            return PivotRecord{vector("center"), vector("axis1"), vector("axis2"), vector("axis3")};
        case NodeKind::ComponentInfo:
            return ComponentInfo{integer("type"),    integer("flags"),     vector("size"),
                                 vector("center"),   vector("minvector"),  vector("maxvector"),
                                 integer("groupid"), vector("groupcenter")};
        case NodeKind::IndexedFaceSet:
        case NodeKind::QuadMesh:
        case NodeKind::FaceSet:
        case NodeKind::TriangleStripSet:
            // Left empty because the points that hold at this node are not known yet. MakeFaceList
            // fills it by the same kinds, so a new kind of face set needs a case in both.
            return FaceList{};
        default:
            return {};
    }
}

std::unique_ptr<ModelNode> BuildModelNode(const InventorNode& source, SourcesOfFaces& faces)
{
    auto node = MakeNode(source.kind, MakeData(source));
    node->name = source.name;
    for (std::size_t i = 0; i < source.children.size(); ++i)
        if (source.kind != NodeKind::LevelOfDetail || IsSeenLevel(source, i))
            node->children.push_back(BuildModelNode(source.children[i], faces));
    // The node's address is the key. It stays valid while the tree grows, since each node has its
    // own allocation and only the pointer to it moves.
    if (node->Faces()) faces[node.get()] = {node->Faces(), &source};
    return node;
}

FaceList MakeFaceList(const InventorNode& source, std::size_t points)
{
    switch (source.kind) {
        case NodeKind::FaceSet:
            return MakeFaces(CutFaceSet(source, points));
        case NodeKind::TriangleStripSet:
            return MakeFaces(CutStrips(source, points));
        case NodeKind::QuadMesh:
            return MakeFaces(CutMesh(source, points));
        default:
            return MakeIndexedFaces(source);
    }
}

}  // namespace

std::unique_ptr<Model> BuildModelFromInventor(const std::vector<InventorNode>& scene)
{
    auto model = std::make_unique<Model>();
    SourcesOfFaces sources;
    for (const InventorNode& node : scene) model->nodes.push_back(BuildModelNode(node, sources));

    // Faces come last: what they need may lie behind a reference to a later node.
    ResolveReferences(*model);
    WalkNodes(*model, [&](const ModelNode& node, const NodeContext& context) {
        const auto found = sources.find(&node);
        // Passes over nodes without faces, and over those whose faces are made already.
        if (found == sources.end()) return;
        const auto [list, source] = found->second;
        *list = MakeFaceList(*source, context.Points().size());
        ComputeFaceData(*list, context);
        // If the walk comes to this node again, it keeps the faces that were made with the points
        // of the first visit.
        sources.erase(found);
    });
    FinishModel(*model);
    return model;
}
