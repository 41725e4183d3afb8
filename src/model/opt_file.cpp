#include "model/opt_file.h"

#include <map>
#include <unordered_map>

#include "base/bytes.h"
#include "model/node_walk.h"

namespace {

constexpr std::uint32_t kHeaderSize = 14;
constexpr std::size_t kNodeHeaderSize = 24, kOldFaceSize = 48;
constexpr int kDeepestNode = 64;

struct [[gnu::packed]] StoredHeader {
    std::uint32_t base;  // where the model lay; what is called an address here counts from it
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

// The words that kinds of plain data have for each entry, or in all.
struct DataRule {
    std::size_t words = 0;
    bool is_list = false;
};
DataRule GetDataRule(NodeKind kind)
{
    switch (kind) {
        case NodeKind::Transform:
            return {12};
        case NodeKind::Coordinate3:
        case NodeKind::Normal:
            return {3, true};
        case NodeKind::Translation:
        case NodeKind::Scale:
        case NodeKind::BaseColor:
            return {3};
        case NodeKind::Rotation:
            return {9};
        case NodeKind::Material:
            return {14, true};
        case NodeKind::TextureCoordinate2:
            return {2, true};
        case NodeKind::LevelOfDetail:
            return {1, true};
        case NodeKind::Hardpoint:
            return {sizeof(HardpointRecord) / 4};
        case NodeKind::Pivot:
            return {sizeof(PivotRecord) / 4};
        case NodeKind::ComponentInfo:
            return {sizeof(ComponentInfo) / 4};
        default:
            return {};
    }
}

bool IsFaceList(NodeKind kind)
{
    return kind == NodeKind::IndexedFaceSet || kind == NodeKind::QuadMesh ||
           kind == NodeKind::FaceSet || kind == NodeKind::TriangleStripSet;
}

bool IsBinding(NodeKind kind)
{
    return kind == NodeKind::MaterialBinding || kind == NodeKind::TextureCoordinateBinding;
}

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
        model->nodes = ReadNodes(header.nodes, header.node_count, 0);
        std::erase(model->nodes, nullptr);
        NameFollowedReferences();
        ResolveReferences(*model);
        ReadVertexNormals(*model);
        return model;
    }

private:
    // What lies at an address. Hardly anything is read twice, so a file never yields more than it
    // holds.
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
                                                      int depth)
    {
        std::vector<std::unique_ptr<ModelNode>> nodes;
        if (list == 0 || count == 0) return nodes;
        ByteReader addresses = Open(list, 4 * CheckCount(count));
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

        auto node = std::make_unique<ModelNode>();
        node->kind = static_cast<NodeKind>(stored.kind);
        ReadData(*node, stored);
        if (node->kind == NodeKind::Use && node->target_name.empty())
            followed_references_.emplace_back(node.get(), stored.name);
        else if (stored.name)
            node->name = ReadName(stored.name);
        node->children = ReadNodes(stored.children, stored.child_count, depth + 1);
        KeepPlacesOfChildren(*node);
        nodes_[address] = node.get();
        return node;
    }

    // Only where one child is chosen by its number does an empty place mean something.
    static void KeepPlacesOfChildren(ModelNode& node)
    {
        const bool is_choice =
            node.kind == NodeKind::LevelOfDetail || node.kind == NodeKind::CamoSwitch;
        if (!is_choice) std::erase(node.children, nullptr);
        for (auto& child : node.children)
            if (!child) child = std::make_unique<ModelNode>();
        if (node.kind == NodeKind::LevelOfDetail) node.words.resize(node.children.size());
    }

    void ReadData(ModelNode& node, const StoredNode& stored)
    {
        const DataRule rule = GetDataRule(node.kind);
        if (IsBinding(node.kind)) {
            node.binding = stored.data_count;
        } else if (stored.data == 0) {
            // Without its data a node does nothing.
            if (IsFaceList(node.kind) || (rule.words && !rule.is_list)) node.kind = NodeKind::Group;
            if (node.kind == NodeKind::Texture2) node.texture = LoadTextureImage("");
        } else if (IsFaceList(node.kind)) {
            node.faces = ReadFaces(stored);
        } else if (node.kind == NodeKind::Texture2) {
            node.texture = ReadTexture(stored.data);
        } else if (node.kind == NodeKind::Use) {
            node.target_name = ReadName(stored.data);
        } else if (rule.words) {
            const std::size_t words =
                rule.words * (rule.is_list ? CheckCount(stored.data_count) : 1);
            ByteReader data = Open(stored.data, 4 * words);
            node.words.resize(words);
            ReadAll(data, node.words);
        }
    }

    template <class Record>
    static void ReadAll(ByteReader& reader, std::vector<Record>& records)
    {
        const auto bytes = reader.ReadBytes(records.size() * sizeof(Record));
        if (!bytes.empty()) std::memcpy(records.data(), bytes.data(), bytes.size());
    }
    std::unique_ptr<FaceList> ReadFaces(const StoredNode& stored)
    {
        const std::size_t count = CheckCount(stored.data_count);
        const std::size_t face_size =
            layout_ == OptLayout::Oldest ? kOldFaceSize : sizeof(ModelFace);
        const std::size_t size = 4 + count * (face_size + sizeof(Vec3) + sizeof(TextureAxes));
        ByteReader reader = Open(stored.data, size);
        auto list = std::make_unique<FaceList>();
        list->edge_count = reader.Read<std::int32_t>();
        list->faces.resize(count);
        list->normals.resize(count);
        list->axes.resize(count);
        if (layout_ == OptLayout::Oldest) {
            for (ModelFace& face : list->faces) {
                std::memcpy(&face, reader.ReadBytes(kOldFaceSize).data(), kOldFaceSize);
                std::ranges::copy(face.vertex, face.normal);
            }
        } else {
            ReadAll(reader, list->faces);
        }
        ReadAll(reader, list->normals);
        ReadAll(reader, list->axes);
        vertex_normals_[list.get()] = stored.data + static_cast<std::uint32_t>(size);
        return list;
    }

    // How many there are follows from the points in effect. The oldest layout has them always and
    // does not heed Normal nodes.
    void ReadVertexNormals(Model& model)
    {
        if (layout_ == OptLayout::Oldest)
            ForEachNode(model.nodes, [](ModelNode& node) {
                if (node.kind == NodeKind::Normal) node.kind = NodeKind::Group, node.words.clear();
            });
        WalkNodes(model, [this](const ModelNode& node, const NodeContext& context) {
            const auto address = vertex_normals_.find(node.faces.get());
            if (address == vertex_normals_.end()) return;
            if (!context.normals) {
                std::vector<Vec3>& normals = node.faces->vertex_normals;
                const std::size_t points = context.Points().size();
                ByteReader data = Open(address->second, points * sizeof(Vec3));
                normals.resize(points);
                ReadAll(data, normals);
            }
            vertex_normals_.erase(address);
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
                reference->target_name = node->second->name;
    }

    std::span<const std::uint8_t> body_;
    OptLayout layout_;
    std::uint32_t base_ = 0;
    std::size_t bytes_read_ = 0;
    std::vector<bool> is_node_;
    std::unordered_map<std::uint32_t, const ModelNode*> nodes_;
    std::vector<std::pair<ModelNode*, std::uint32_t>> followed_references_;
    std::unordered_map<const FaceList*, std::uint32_t> vertex_normals_;
    std::map<std::uint32_t, std::shared_ptr<ShadeTable>> shades_;
};

class Writer {
public:
    std::vector<std::uint8_t> Write(const Model& model, OptLayout layout)
    {
        const auto count = static_cast<std::int32_t>(model.nodes.size());
        file_.Write(layout);
        file_.Write(std::int32_t{0});
        file_.Write(StoredHeader{0, 0, count, kHeaderSize});
        WriteNodes(model.nodes);
        Put(4, Place());
        return std::move(file_.Bytes());
    }

private:
    static constexpr std::size_t kBody = 8;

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
            address += 4;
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
        stored.data_count = WriteData(node);
        stored.child_count = static_cast<std::int32_t>(node.children.size());
        stored.children = node.children.empty() ? 0 : Place();
        WriteNodes(node.children);
        Put(start, stored);
    }

    std::int32_t WriteData(const ModelNode& node)
    {
        const DataRule rule = GetDataRule(node.kind);
        if (IsBinding(node.kind)) return node.binding;
        if (node.faces) {
            WriteFaces(*node.faces);
            return static_cast<std::int32_t>(node.faces->faces.size());
        }
        if (node.texture) WriteTexture(*node.texture);
        if (node.kind == NodeKind::Use) WriteName(node.target_name);
        WriteAll(node.words);
        return rule.is_list ? static_cast<std::int32_t>(node.words.size() / rule.words) : 1;
    }

    void WriteFaces(const FaceList& list)
    {
        file_.Write(list.edge_count);
        WriteAll(list.faces);
        WriteAll(list.normals);
        WriteAll(list.axes);
        WriteAll(list.vertex_normals);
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
