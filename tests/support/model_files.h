// Model files as other programs make them, and a model with every kind of node.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "model/import.h"

// A node of a file that is put together by hand. A node's children lie before its data, unlike in
// files of ours.
struct FileNode {
    NodeKind kind;
    std::string data;
    // How many items the data holds, such as points or faces; it is not the number of children.
    int count = 1;
    std::vector<FileNode> children = {};
    std::string name = "";
};

// Joins the bytes of the values as they lie in memory, with no gaps between the values. The type
// of each argument therefore decides the layout: a 16-bit number takes two bytes, and a literal
// such as -1 takes four.
template <class... T>
std::string Pack(const T&... values)
{
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

// Pointers in the file are this address plus an offset in the body. Zero stands for no children or
// no name.
constexpr std::uint32_t kFileAddress = 0x00a10000;

class FileBody {
public:
    explicit FileBody(const std::vector<FileNode>& nodes)
    {
        // Address, handle, number of nodes and address of their list: 4 + 2 + 4 + 4 bytes. The
        // list follows at once, so this has to match what Pack writes below.
        constexpr std::uint32_t kHeaderBytes = 14;
        constexpr std::uint16_t kAnyHandle = 9;
        bytes_ = Pack(kFileAddress, kAnyHandle, static_cast<std::int32_t>(nodes.size()),
                      kFileAddress + kHeaderBytes);
        AddNodes(nodes);
    }
    const std::string& Bytes() const { return bytes_; }

private:
    std::uint32_t NextAddress() const
    {
        return kFileAddress + static_cast<std::uint32_t>(bytes_.size());
    }
    // Overwrites bytes that were reserved earlier. The range has to exist already, or addresses
    // that were handed out would no longer fit.
    void Put(std::size_t at, const std::string& bytes) { bytes_.replace(at, bytes.size(), bytes); }

    void AddNodes(const std::vector<FileNode>& nodes)
    {
        // The list of addresses is reserved first and filled in as each node's place becomes
        // known. With a single root the list takes bytes 14 to 17 and the node begins at 18, which
        // is address 0x00a10012.
        std::size_t list = bytes_.size();
        bytes_.append(4 * nodes.size(), '\0');
        for (const FileNode& node : nodes) {
            Put(list, Pack(NextAddress()));
            list += 4;
            AddNode(node);
        }
    }

    void AddNode(const FileNode& node)
    {
        constexpr std::size_t kNodeBytes = 24;
        const std::size_t start = bytes_.size();
        // The record comes before its children, data and name but needs their addresses, so it
        // stays blank until they are written. A leaf at offset 18 has its data at 18 + 24 = 42.
        bytes_.append(kNodeBytes, '\0');
        const std::uint32_t children = node.children.empty() ? 0 : NextAddress();
        AddNodes(node.children);
        const std::uint32_t data = NextAddress();
        bytes_ += node.data;
        const std::uint32_t name = node.name.empty() ? 0 : NextAddress();
        if (name) bytes_ += node.name + '\0';
        Put(start, Pack(name, node.kind, static_cast<std::int32_t>(node.children.size()), children,
                        node.count, data));
    }

    std::string bytes_;
};

// The layout is a number of OptLayout (model/opt_file.h). Files of the oldest one don't name it.
inline std::string MakeFile(std::int32_t layout, const std::vector<FileNode>& nodes)
{
    const std::string body = FileBody(nodes).Bytes();
    const auto size = static_cast<std::int32_t>(body.size());
    // Layouts below zero are written before the size; any other value is left out of the file. The
    // size covers the body alone, not these leading words.
    return (layout < 0 ? Pack(layout, size) : Pack(size)) + body;
}

inline FileNode MakePoints(const std::vector<Vec3>& points)
{
    std::string data;
    for (const Vec3& point : points) data += Pack(point);
    return {NodeKind::Coordinate3, data, static_cast<int>(points.size())};
}

// Triangles in the oldest layout: no indexes of normals, a normal for every point.
inline FileNode MakeTriangles(const std::vector<std::array<int, 3>>& triangles, int points)
{
    std::string faces, normals, axes;
    // The triangles share no edges: two of them use 0 to 2 and 3 to 5, and the total of 6 goes in
    // front of the data.
    int edge = 0;
    for (const auto& [a, b, c] : triangles) {
        // Three groups of four, each closed by -1 because a triangle has no fourth corner. The
        // normals and axes follow after all the faces, hence the separate strings.
        faces += Pack(a, b, c, -1, edge, edge + 1, edge + 2, -1, a, b, c, -1);
        normals += Pack(Vec3{0, 1, 0});
        axes += Pack(TextureAxes{{1, 0, 0}, {0, 0, 1}});
        edge += 3;
    }
    std::string vertex_normals;
    // The last coordinate is the point's number, so a test can tell which normal ended up where.
    // The caller's number of points has to match the Coordinate3 node that the faces use.
    for (int i = 0; i < points; ++i) vertex_normals += Pack(Vec3{0, 1, static_cast<float>(i)});
    return {NodeKind::IndexedFaceSet, Pack(edge) + faces + normals + axes + vertex_normals,
            static_cast<int>(triangles.size())};
}

inline FileNode MakeTexture(char color)
{
    constexpr std::size_t kShadeBytes = sizeof ShadeTable::remap + sizeof ShadeTable::colors;
    return {NodeKind::Texture2, Pack(TextureHeader{.width = 8, .height = 8}) +
                                    std::string(64, color) + std::string(kShadeBytes, 'c')};
}

inline FileNode MakeGroup(NodeKind kind, std::vector<FileNode> children)
{
    return {kind, "", 1, std::move(children)};
}

// A component as it was once made: every level of detail has points of its own.
inline std::vector<FileNode> MakeOldCraft()
{
    // Two textures come in turn before their triangles, and the switch holds two versions of one
    // triangle with opposite winding. The last node has two faces, so counts above one are covered
    // too.
    const FileNode fine =
        MakeGroup(NodeKind::Separator,
                  {MakePoints({{0, 0, 0}, {10, 0, 0}, {10, 0, 20}, {0, 0, 20}}), MakeTexture(1),
                   MakeTriangles({{0, 1, 2}}, 4), MakeTexture(2), MakeTriangles({{0, 2, 3}}, 4),
                   MakeGroup(NodeKind::CamoSwitch,
                             {MakeGroup(NodeKind::Separator, {MakeTriangles({{1, 2, 3}}, 4)}),
                              MakeGroup(NodeKind::Separator, {MakeTriangles({{3, 2, 1}}, 4)})}),
                   MakeTriangles({{0, 2, 1}, {1, 3, 0}}, 4)});
    const FileNode coarse = MakeGroup(
        NodeKind::Separator,
        {MakePoints({{0, -5, 0}, {10, 0, 0}, {0, 0, 20}}), MakeTriangles({{0, 1, 2}}, 3)});
    FileNode levels = MakeGroup(NodeKind::LevelOfDetail, {fine, coarse});
    // One threshold for each level, in the order of the children. MakeGroup leaves the data empty
    // and the count at 1, so both are set here.
    levels.data = Pack(.5f, 0.f);
    levels.count = 2;
    return {levels};
}

inline std::unique_ptr<Model> MakeOneOfEverything()
{
    // The separators share the four points by name, so the first one has to define them before the
    // others use them. Each kind of face fits these four: one polygon, a strip of four, and a mesh
    // of 2 by 2.
    return BuildModelFromInventor(ParseInventorFile(R"(#Inventor V2.1 ascii
        Texture2 { }
        DEF hull Separator {
            ComponentInfo { type 1 flags 3 size 9 9 9 maxvector 9 9 9 groupid 2 }
            Pivot { center 1 2 3 axis1 0 0 32768 }
            DEF points Coordinate3 { point [ 0 0 0, 9 0 0, 9 0 9, 0 0 9 ] }
            TextureCoordinate2 { point [ 0 0, 1 0, 1 1, 0 1 ] }
            Material { } MaterialBinding { value PER_FACE } BaseColor { }
            Transform { } Translation { } Rotation { } Scale { } NormalBinding { value 1 }
            LevelOfDetail { screenArea [ 2 1 ]
                Group { DEF skin Texture2 { } IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] } }
                Group { USE skin CamoSwitch { Texture2 { } } FaceSet { numVertices [ 4 ] } } }
            Hardpoint { type HARDPOINT_COCKPIT point 4 5 6 } }
        Separator { USE points Normal { vector [ 0 1 0, 0 1 0, 0 1 0, 0 1 0 ] }
            TriangleStripSet { numVertices [ 4 ] } }
        Separator { USE points QuadMesh { verticesPerRow 2 verticesPerColumn 2 } })"));
}
