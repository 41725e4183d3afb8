/*
 * Runs buffers of instructions that draw textured triangles into a frame, with a depth for every
 * pixel. Pictures are first turned into textures in the frame's own colour layout, and a buffer
 * then picks one by its handle through a render state. Execute() walks the instructions and gives
 * them to Run(), which sets the vertex count, changes states or has triangles filled. States
 * outlast a buffer but the vertex count does not, so a buffer has to announce its vertices before
 * its triangles.
 */
#include "platform/device3d.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <stdexcept>

namespace platform {

namespace {

constexpr TexelMasks kRgb565 = {0xf800, 0x07e0, 0x001f};

template <class Record>
Record ReadRecord(std::span<const std::byte> from)
{
    Record record;
    // A record may start at any address, so its bytes are copied rather than read through a cast
    // pointer. The caller makes sure that enough of them are left.
    std::memcpy(&record, from.data(), sizeof record);
    return record;
}

bool IsTextureSide(int side)
{
    return side >= 1 && side <= kLargestTextureSide && std::has_single_bit(unsigned(side));
}

// Returns a channel of the texel, scaled to `bits` bits.
int GetChannel(std::uint16_t texel, std::uint16_t mask, int bits)
{
    // Without this an absent channel would make `most` 0, and the division below would fail.
    if (mask == 0) return 0;
    const int shift = std::countr_zero(mask), most = mask >> shift, value = (texel & mask) >> shift;
    // Rounds to the nearest step and keeps full at full: 8 of 15 in a 4-bit channel becomes (8 *
    // 31 + 7) / 15 = 17 of 31.
    return (value * ((1 << bits) - 1) + most / 2) / most;
}

std::uint16_t ToFrameColor(std::uint16_t texel, const TexelMasks& masks)
{
    return static_cast<std::uint16_t>(GetChannel(texel, masks.red, 5) << 11 |
                                      GetChannel(texel, masks.green, 6) << 5 |
                                      GetChannel(texel, masks.blue, 5));
}

// Gives the transparent texels of a block the colour of one beside them.
void FillGaps(TexelBlock& block)
{
    // Rows come before columns, so that one colour reaches the whole block: if only texel 3 has
    // one, 2 takes it from 3, then 0 from 2 and 1 from 3. Copies lack kOpaque and so stay
    // transparent.
    for (const auto& [one, other] : {std::pair(0, 1), {2, 3}, {0, 2}, {1, 3}}) {
        const auto copy = [&](std::uint16_t& to, std::uint16_t from) {
            if (to == 0) to = static_cast<std::uint16_t>(from & ~kOpaque);
        };
        copy(block[std::size_t(one)], block[std::size_t(other)]);
        copy(block[std::size_t(other)], block[std::size_t(one)]);
    }
}

// Keeps each texel with its right, lower and diagonal neighbours, so that all four can be read in
// one place.
void MakeTexture(const TexturePicture& picture, Texture3D& texture)
{
    const int width = picture.width, height = picture.height;
    const auto texels = picture.texels;
    const auto masks = picture.masks;
    const auto key = picture.color_key;
    texture.log2_width = std::countr_zero(unsigned(width));
    texture.log2_height = std::countr_zero(unsigned(height));
    texture.has_gaps = key || masks.alpha != 0;
    texture.texels.resize(texels.size());
    const auto read = [&](int x, int y) -> std::uint16_t {
        // The masks wrap the neighbours at the far edges to the other side, which works only for
        // powers of two: with a width of 8, x = 8 reads column 0.
        const std::uint16_t texel =
            texels[std::size_t((y & (height - 1)) * width + (x & (width - 1)))];
        if (!texture.has_gaps) return ToFrameColor(texel, masks);
        // The key is compared with the raw texel, before any conversion. An absent key equals no
        // texel.
        const bool is_nothing = texel == key || (masks.alpha != 0 && (texel & masks.alpha) == 0);
        return is_nothing ? 0 : ToFrameColor(texel, masks) | kOpaque;
    };
    TexelBlock* block = texture.texels.data();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, ++block) {
            *block = {read(x, y), read(x + 1, y), read(x, y + 1), read(x + 1, y + 1)};
            if (texture.has_gaps) FillGaps(*block);
        }
}

}  // namespace

std::vector<Device3DInfo>& GetDevices3D()
{
    constexpr std::size_t kTextureMemory = 16 << 20;
    static std::vector<Device3DInfo> devices = {
        {.name = "Triangles on the processor",
         .hardware = {.color_model = color_model::kRgb,
                      .texture_caps = texture_cap::kPerspective | texture_cap::kTransparency,
                      .texture_blend_caps = texture_blend_cap::kModulateAlpha,
                      .shade_caps = shade_cap::kFlatBlend | shade_cap::kGouraudBlend,
                      .z_compare_caps = z_compare_cap::kLess | z_compare_cap::kGreater,
                      .render_depths = kDepth16,
                      .z_depths = kDepth16},
         .emulation = {},
         .texture_formats = {kRgb565},
         .texture_memory = kTextureMemory}};
    return devices;
}

Device3D::Device3D(const Device3DInfo& info, const Frame3D& frame)
    : frame_(frame),
      depths_(std::size_t(frame.width) * std::size_t(frame.height)),
      free_memory_(info.texture_memory)
{
    if (frame.width % 8 != 0) throw std::invalid_argument("a frame's width is no multiple of 8");
}

DeviceResult Device3D::CreateTexture(const TexturePicture& picture, std::uint32_t& handle)
{
    // The sides are checked first, so the product is known to be positive and small. MakeTexture()
    // relies on the exact number of texels.
    if (!IsTextureSide(picture.width) || !IsTextureSide(picture.height) ||
        picture.texels.size() != std::size_t(picture.width * picture.height))
        return DeviceResult::InvalidParams;
    if (picture.texels.size_bytes() > free_memory_) return DeviceResult::OutOfVideoMemory;
    // Counts 16 bits for each texel of the picture, not the larger blocks that are stored.
    // FreeTexture() must give back the same amount.
    free_memory_ -= picture.texels.size_bytes();

    // Freed slots stay in the list, so other handles keep their meaning. After 2 of 1, 2 and 3 is
    // freed, the next texture gets handle 2.
    auto texture = std::ranges::find_if(textures_, [](const auto& t) { return t.texels.empty(); });
    if (texture == textures_.end()) texture = textures_.emplace(texture);
    MakeTexture(picture, *texture);
    handle = static_cast<std::uint32_t>(texture - textures_.begin()) + 1;
    return DeviceResult::Ok;
}

void Device3D::FreeTexture(std::uint32_t handle)
{
    std::vector<TexelBlock>& texels = textures_[handle - 1].texels;
    free_memory_ += texels.size() * sizeof(std::uint16_t);
    // Having no texels is what marks the slot as free.
    texels.clear();
}

DeviceResult Device3D::Execute(std::span<const std::byte> buffer, std::size_t first_instruction)
{
    if (first_instruction > buffer.size()) return DeviceResult::InvalidParams;
    vertices_ = buffer.first(first_instruction);
    // Triangles that come before a Vertices instruction are thus refused.
    vertex_count_ = 0;
    for (auto code = buffer.subspan(first_instruction); code.size() >= sizeof(Instruction);) {
        const auto instruction = ReadRecord<Instruction>(code);
        if (instruction.code == Opcode::Exit) return DeviceResult::Ok;
        code = code.subspan(sizeof instruction);
        const std::size_t size = std::size_t{instruction.record_size} * instruction.count;
        // An instruction whose records run past the end is not started, but what earlier ones have
        // drawn or set remains.
        if (size > code.size() || !Run(instruction, code.first(size))) break;
        code = code.subspan(size);
    }
    return DeviceResult::InvalidParams;
}

bool Device3D::Run(Instruction instruction, std::span<const std::byte> records)
{
    switch (instruction.code) {
        case Opcode::Vertices:
            if (records.size() != sizeof(VerticesRecord)) return false;
            vertex_count_ = ReadRecord<VerticesRecord>(records).count;
            // Only whole vertices before the instructions count: 100 bytes allow 3.
            // DrawTriangles() relies on this limit.
            return vertex_count_ <= vertices_.size() / sizeof(Vertex3D);
        case Opcode::States:
            if (instruction.record_size != sizeof(StateRecord)) return false;
            for (; !records.empty(); records = records.subspan(sizeof(StateRecord))) {
                const auto [state, value] = ReadRecord<StateRecord>(records);
                // Unknown states are skipped and don't end the run.
                if (std::uint32_t(state) < kRenderStates) states_[std::size_t(state)] = value;
            }
            return true;
        case Opcode::Triangles:
            return instruction.record_size == sizeof(TriangleRecord) && DrawTriangles(records);
        default:
            return false;
    }
}

FillJob Device3D::MakeFillJob()
{
    const std::uint32_t handle = GetState(RenderState::TextureHandle);
    // Handle 0, a freed one or one never given out draws without a texture.
    const bool has_texture =
        handle > 0 && handle <= textures_.size() && !textures_[handle - 1].texels.empty();
    return {.frame = frame_,
            .depths = depths_.data(),
            .texture = has_texture ? &textures_[handle - 1] : nullptr,
            .compare = static_cast<Compare>(GetState(RenderState::ZFunction)),
            .writes_depth = GetState(RenderState::ZWriteEnable) != 0,
            .filters = GetState(RenderState::TextureMag) == kLinear,
            .blends = GetState(RenderState::AlphaBlendEnable) != 0,
            .dithers = GetState(RenderState::DitherEnable) != 0};
}

bool Device3D::DrawTriangles(std::span<const std::byte> records)
{
    const FillJob job = MakeFillJob();
    const auto read_corner = [this](std::size_t number) {
        return ReadRecord<Vertex3D>(vertices_.subspan(number * sizeof(Vertex3D)));
    };
    for (; !records.empty(); records = records.subspan(sizeof(TriangleRecord))) {
        const auto [corners, flags] = ReadRecord<TriangleRecord>(records);
        // Corners are checked before any is read, since read_corner() does not check. Earlier
        // triangles of the same instruction are already drawn by then.
        if (std::ranges::max(corners) >= vertex_count_) return false;
        FillTriangle(job, read_corner(corners[0]), read_corner(corners[1]),
                     read_corner(corners[2]));
    }
    return true;
}

}  // namespace platform
