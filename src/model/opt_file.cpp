#include "model/opt_file.h"

#include <map>
#include <unordered_map>

#include "base/bytes.h"
#include "model/node_walk.h"

namespace {

constexpr std::uint32_t kHeaderSize = 14;
constexpr std::size_t kAddressSize = 4, kNodeHeaderSize = 24, kOldFaceSize = 48;

struct [[gnu::packed]] StoredHeader {
    std::uint32_t base;  // the address at which this header lay in memory
    std::uint16_t handle;
    std::int32_t node_count;
    std::uint32_t nodes;
};
static_assert(sizeof(StoredHeader) == kHeaderSize);

struct StoredNode {
    std::uint32_t name;
    std::int32_t kind, child_count;
    std::uint32_t children;
    std::int32_t data_count;
    std::uint32_t data;
};
static_assert(sizeof(StoredNode) == kNodeHeaderSize);

class Reader {
public:
    Reader(std::span<const std::uint8_t> body, OptLayout layout)
        : body_(body), layout_(layout), is_node_(body.size())
    {
    }

    std::unique_ptr<Model> Read()
    {
        auto model = std::make_unique<Model>();
        const auto header = ByteReader(body_).Read<StoredHeader>();
        base_ = header.base;
        if (body_.size() < kHeaderSize) throw ModelError("the file breaks off");
        model->nodes = ReadNodes(header.nodes, header.node_count);
        std::erase(model->nodes, nullptr);
        NameFollowedReferences();
        ResolveReferences(*model);
        ReadVertexNormals(*model);
        return model;
    }

private:
    // Returns a reader of what lies at an address. Hardly anything may be read twice, so that a
    // file never yields more than it holds.
    ByteReader Open(std::uint32_t address, std::size_t size)
    {
        const std::uint32_t place = address - base_;
        if (place > body_.size() || size > body_.size() - place)
            throw ModelError("it refers to what lies outside of it");
        bytes_read_ += size;
        if (bytes_read_ > 2 * body_.size()) throw ModelError("its parts overlap");
        return ByteReader(body_.subspan(place));
    }

    static std::size_t CheckCount(std::int32_t count)
    {
        if (count < 0) throw ModelError("it has a list of negative length");
        return static_cast<std::size_t>(count);
    }

    std::string ReadName(std::uint32_t address)
    {
        const auto rest = Open(address, 0).ReadBytes(body_.size() - (address - base_));
        const auto end = std::ranges::find(rest, 0);
        if (end == rest.end()) throw ModelError("a name has no end");
        Open(address, static_cast<std::size_t>(end - rest.begin()));
        return {rest.begin(), end};
    }

    std::vector<std::unique_ptr<ModelNode>> ReadNodes(std::uint32_t list, std::int32_t count,
                                                      int depth = 0)
    {
        std::vector<std::unique_ptr<ModelNode>> nodes;
        if (list == 0 || count == 0) return nodes;
        ByteReader addresses = Open(list, kAddressSize * CheckCount(count));
        for (std::int32_t i = 0; i < count; ++i) {
            const auto address = addresses.Read<std::uint32_t>();
            nodes.push_back(address ? ReadNode(address, depth) : nullptr);
        }
        return nodes;
    }

    std::unique_ptr<ModelNode> ReadNode(std::uint32_t address, int depth)
    {
        if (depth > kDeepestNode) throw ModelError("its nodes are nested too deep");
        const auto stored = Open(address, kNodeHeaderSize).Read<StoredNode>();
        if (is_node_[address - base_]) throw ModelError("a node has two places in it");
        is_node_[address - base_] = true;
        if (stored.kind < 0 || stored.kind >= kNodeKinds)
            throw ModelError("it has a node of an unknown kind");

        auto node = MakeNode(static_cast<NodeKind>(stored.kind));
        node->data = stored.data ? ReadData(node->kind, stored) : MakeMissingData(*node, stored);
        if (FaceList* faces = node->Faces())
            vertex_normals_[node.get()] = {
                faces, stored.data + static_cast<std::uint32_t>(MeasureFaces(faces->faces.size()))};
        auto* reference = std::get_if<NodeReference>(&node->data);
        if (reference && reference->name.empty())
            followed_references_.emplace_back(reference, stored.name);
        else if (stored.name)
            node->name = ReadName(stored.name);
        node->children = ReadNodes(stored.children, stored.child_count, depth + 1);
        TidyChildren(*node);
        nodes_[address] = node.get();
        return node;
    }

    // Drops empty places. Where one child is chosen by its number, empty nodes fill them instead.
    static void TidyChildren(ModelNode& node)
    {
        if (!IsChoice(node.kind)) std::erase(node.children, nullptr);
        for (auto& child : node.children)
            if (!child) child = MakeNode(NodeKind::Separator);
        if (auto* thresholds = std::get_if<std::vector<float>>(&node.data))
            thresholds->resize(node.children.size());
    }

    NodeData ReadData(NodeKind kind, const StoredNode& stored)
    {
        switch (kind) {
            case NodeKind::IndexedFaceSet:
            case NodeKind::QuadMesh:
            case NodeKind::FaceSet:
            case NodeKind::TriangleStripSet:
                return ReadFaces(stored);
            case NodeKind::Coordinate3:
            case NodeKind::Normal:
                return ReadList<Vec3>(stored);
            case NodeKind::TextureCoordinate2:
                return ReadList<TexturePoint>(stored);
            case NodeKind::LevelOfDetail:
                return ReadList<float>(stored);
            case NodeKind::Material:
                return Materials{ReadList<float>(stored, Materials::kNumbersEach)};
            case NodeKind::Translation:
            case NodeKind::Scale:
            case NodeKind::BaseColor:
                return ReadRecord<Vec3>(stored);
            case NodeKind::Rotation:
                return ReadRecord<Mat3>(stored);
            case NodeKind::Transform:
                return ReadRecord<PartTransform>(stored);
            case NodeKind::Hardpoint:
                return ReadRecord<HardpointRecord>(stored);
            case NodeKind::Pivot:
                return ReadRecord<PivotRecord>(stored);
            case NodeKind::ComponentInfo:
                return ReadRecord<ComponentInfo>(stored);
            case NodeKind::MaterialBinding:
            case NodeKind::TextureCoordinateBinding:
                return NodeBinding{stored.data_count};
            case NodeKind::Texture2:
                return std::shared_ptr(ReadTexture(stored.data));
            case NodeKind::Use:
                return NodeReference{ReadName(stored.data)};
            default:
                return {};
        }
    }

    // Without its data a list is empty, a texture is white, and any other node only a group.
    NodeData MakeMissingData(ModelNode& node, const StoredNode& stored)
    {
        switch (node.kind) {
            case NodeKind::Coordinate3:
            case NodeKind::Normal:
            case NodeKind::TextureCoordinate2:
            case NodeKind::LevelOfDetail:
            case NodeKind::Material:
            case NodeKind::MaterialBinding:
            case NodeKind::TextureCoordinateBinding:
                return ReadData(node.kind, stored);
            case NodeKind::Texture2:
                return std::shared_ptr(LoadTextureImage(""));
            case NodeKind::Use:
                return NodeReference{};
            case NodeKind::Separator:
            case NodeKind::CamoSwitch:
                return {};
            default:
                node.kind = NodeKind::Group;
                return {};
        }
    }

    template <class Record>
    Record ReadRecord(const StoredNode& stored)
    {
        return Open(stored.data, sizeof(Record)).template Read<Record>();
    }

    template <class Record>
    std::vector<Record> ReadList(const StoredNode& stored, std::size_t records_each = 1)
    {
        if (stored.data == 0) return {};
        const std::size_t count = records_each * CheckCount(stored.data_count);
        ByteReader reader = Open(stored.data, count * sizeof(Record));
        std::vector<Record> records(count);
        ReadAll(reader, records);
        return records;
    }

    template <class Record>
    static void ReadAll(ByteReader& reader, std::vector<Record>& records)
    {
        const auto bytes = reader.ReadBytes(records.size() * sizeof(Record));
        if (!bytes.empty()) std::memcpy(records.data(), bytes.data(), bytes.size());
    }

    std::size_t MeasureFaces(std::size_t count) const  // bytes, without the normals of the points
    {
        const std::size_t face_size =
            layout_ == OptLayout::Oldest ? kOldFaceSize : sizeof(ModelFace);
        return sizeof(FaceList::edge_count) +
               count * (face_size + sizeof(Vec3) + sizeof(TextureAxes));
    }

    FaceList ReadFaces(const StoredNode& stored)
    {
        const std::size_t count = CheckCount(stored.data_count);
        ByteReader reader = Open(stored.data, MeasureFaces(count));
        FaceList list;
        list.edge_count = reader.Read<std::int32_t>();
        list.faces.resize(count);
        list.normals.resize(count);
        list.axes.resize(count);
        if (layout_ == OptLayout::Oldest) {
            for (ModelFace& face : list.faces) {
                std::memcpy(&face, reader.ReadBytes(kOldFaceSize).data(), kOldFaceSize);
                std::ranges::copy(face.vertex, face.normal);
            }
        } else {
            ReadAll(reader, list.faces);
        }
        ReadAll(reader, list.normals);
        ReadAll(reader, list.axes);
        return list;
    }

    // Reads as many normals as there are points in effect. The oldest layout always has them and
    // does not heed Normal nodes.
    void ReadVertexNormals(Model& model)
    {
        if (layout_ == OptLayout::Oldest)
            ForEachNode(model.nodes, [](ModelNode& node) {
                if (node.kind != NodeKind::Normal) return;
                node.kind = NodeKind::Group;
                node.data = {};
            });
        WalkNodes(model, [this](const ModelNode& node, const NodeContext& context) {
            const auto found = vertex_normals_.find(&node);
            if (found == vertex_normals_.end()) return;
            if (!context.normals.node) {
                const auto [faces, address] = found->second;
                const std::size_t points = context.Points().size();
                ByteReader data = Open(address, points * sizeof(Vec3));
                faces->vertex_normals.resize(points);
                ReadAll(data, faces->vertex_normals);
            }
            vertex_normals_.erase(found);
        });
    }

    std::unique_ptr<Texture> ReadTexture(std::uint32_t address)
    {
        ByteReader reader = Open(address, sizeof(TextureHeader));
        const auto header = ByteReader(reader).Read<TextureHeader>();
        std::unique_ptr<Texture> texture = ReadTexturePixels(reader);
        const auto own_table = base_ + static_cast<std::uint32_t>(body_.size() - reader.Left());
        texture->shades =
            ReadShades(header.shades ? own_table : static_cast<std::uint32_t>(header.table));
        return texture;
    }

    std::shared_ptr<ShadeTable> ReadShades(std::uint32_t address)
    {
        std::shared_ptr<ShadeTable>& shades = shades_[address];
        if (!shades) {
            shades = std::make_shared<ShadeTable>();
            ByteReader reader = Open(address, sizeof shades->remap + sizeof shades->colors);
            shades->remap = reader.Read<decltype(shades->remap)>();
            shades->colors = reader.Read<decltype(shades->colors)>();
        }
        return shades;
    }

    // Files may hold references that were followed before they were written. These have the address
    // of their target in the place of their own name.
    void NameFollowedReferences()
    {
        for (const auto& [reference, target] : followed_references_)
            if (const auto node = nodes_.find(target); node != nodes_.end())
                reference->name = node->second->name;
    }

    std::span<const std::uint8_t> body_;
    OptLayout layout_;
    std::uint32_t base_ = 0;
    std::size_t bytes_read_ = 0;
    std::vector<bool> is_node_;  // by place
    std::unordered_map<std::uint32_t, const ModelNode*> nodes_;
    std::vector<std::pair<NodeReference*, std::uint32_t>> followed_references_;
    std::unordered_map<const ModelNode*, std::pair<FaceList*, std::uint32_t>> vertex_normals_;
    std::map<std::uint32_t, std::shared_ptr<ShadeTable>> shades_;
};

class Writer {
public:
    std::vector<std::uint8_t> Write(const Model& model, OptLayout layout)
    {
        const auto count = static_cast<std::int32_t>(model.nodes.size());
        file_.Write(layout);
        file_.Write(std::int32_t{0});  // the size, which is known at the end
        file_.Write(StoredHeader{0, 0, count, kHeaderSize});
        WriteNodes(model.nodes);
        Put(kSizeField, Place());
        return std::move(file_.Bytes());
    }

private:
    static constexpr std::size_t kSizeField = 4, kBody = 8;  // their places in the file

    std::uint32_t Place() const { return static_cast<std::uint32_t>(file_.Size() - kBody); }

    template <class Record>
    void Put(std::size_t at, const Record& record)
    {
        std::memcpy(&file_.Bytes()[at], &record, sizeof record);
    }

    template <class Record>
    void WriteAll(const std::vector<Record>& records)
    {
        file_.WriteBytes({reinterpret_cast<const std::uint8_t*>(records.data()),
                          records.size() * sizeof(Record)});
    }

    void WriteName(const std::string& name) { file_.WriteText(name, name.size() + 1); }

    void WriteNodes(const std::vector<std::unique_ptr<ModelNode>>& nodes)
    {
        std::size_t address = file_.Size();
        for (std::size_t i = 0; i < nodes.size(); ++i) file_.Write(std::uint32_t{0});
        for (const auto& node : nodes) {
            Put(address, Place());
            address += kAddressSize;
            WriteNode(*node);
        }
    }

    void WriteNode(const ModelNode& node)
    {
        const std::size_t start = file_.Size();
        StoredNode stored{};
        file_.Write(stored);
        stored.kind = static_cast<std::int32_t>(node.kind);
        stored.name = node.name.empty() ? 0 : Place();
        if (!node.name.empty()) WriteName(node.name);
        stored.data = Place();
        stored.data_count = static_cast<std::int32_t>(
            std::visit([this](const auto& data) { return WriteData(data); }, node.data));
        stored.child_count = static_cast<std::int32_t>(node.children.size());
        stored.children = node.children.empty() ? 0 : Place();
        WriteNodes(node.children);
        Put(start, stored);
    }

    // Each of these returns what the file has as the node's count.
    template <class Record>
    std::size_t WriteData(const Record& record)
    {
        file_.Write(record);
        return 1;
    }
    template <class Record>
    std::size_t WriteData(const std::vector<Record>& list)
    {
        WriteAll(list);
        return list.size();
    }
    std::size_t WriteData(std::monostate) { return 1; }
    std::size_t WriteData(NodeBinding binding) { return static_cast<std::size_t>(binding.value); }
    std::size_t WriteData(const Materials& materials)
    {
        return WriteData(materials.numbers) / Materials::kNumbersEach;
    }
    std::size_t WriteData(const NodeReference& reference)
    {
        WriteName(reference.name);
        return 1;
    }
    std::size_t WriteData(const std::shared_ptr<Texture>& texture)
    {
        WriteTexture(*texture);
        return 1;
    }
    std::size_t WriteData(const FaceList& list)
    {
        file_.Write(list.edge_count);
        WriteAll(list.faces);
        WriteAll(list.normals);
        WriteAll(list.axes);
        WriteAll(list.vertex_normals);
        return list.faces.size();
    }

    void WriteTexture(const Texture& texture)
    {
        const auto [table, is_new] = shades_.try_emplace(
            texture.shades.get(),
            Place() + static_cast<std::uint32_t>(sizeof(TextureHeader) + texture.pixels.size()));
        TextureHeader header = MakeTextureHeader(texture);
        if (!is_new) {
            header.shades = 0;
            header.table = static_cast<std::int32_t>(table->second);
        }
        file_.Write(header);
        WriteAll(texture.pixels);
        if (!is_new) return;
        file_.Write(texture.shades->remap);
        file_.Write(texture.shades->colors);
    }

    ByteWriter file_;
    std::map<const ShadeTable*, std::uint32_t> shades_;
};

}  // namespace

OptModel ReadOptModel(std::span<const std::uint8_t> file)
{
    // The oldest files begin with their size, the others with their layout.
    ByteReader reader(file);
    const auto marker = reader.Read<std::int32_t>();
    const auto size = marker > 0 ? marker : reader.Read<std::int32_t>();
    const OptLayout layout = marker > 0     ? OptLayout::Oldest
                             : marker >= -1 ? OptLayout::Previous
                                            : OptLayout::Current;
    const auto body = reader.ReadBytes(static_cast<std::size_t>(std::max(size, 0)));
    if (reader.Failed() || size <= 0) throw ModelError("the file breaks off");
    return {layout, Reader(body, layout).Read()};
}

std::vector<std::uint8_t> WriteOptModel(const Model& model, OptLayout layout)
{
    return Writer().Write(model, layout);
}
