// The "3-D hardware": draws textured, lit triangles into a frame in ordinary memory, and hides what
// lies behind by a depth for every pixel. Buffers of instructions (execute_buffer.h) tell it what
// to do; textures lie in its own memory.
//
// Whatever stands in a buffer, the device writes nothing but its frame and its depths.
#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/triangle_fill.h"

namespace platform {

// The result of a call, by its published number.
enum class DeviceResult : std::uint32_t {
    Ok = 0,
    InvalidParams = 0x80070057,
    OutOfVideoMemory = 0x8876017c,
};

// What a device can do, as sets of published bits.
struct DeviceDescription {
    std::uint32_t color_model = 0;  // 0: there is no such device
    std::uint32_t texture_caps = 0, texture_blend_caps = 0, shade_caps = 0, z_compare_caps = 0;
    std::uint32_t render_depths = 0;
    std::uint32_t z_depths = 0;                           // 0: it has no depths
    std::uint32_t largest_buffer = 0, most_vertices = 0;  // 0: it does not say
};
namespace color_model {
constexpr std::uint32_t kMono = 1, kRgb = 2;
}
namespace texture_cap {
constexpr std::uint32_t kPerspective = 1, kAlpha = 4, kTransparency = 8, kSquareOnly = 0x20;
}
namespace texture_blend_cap {
constexpr std::uint32_t kModulateAlpha = 8;
}
namespace shade_cap {
constexpr std::uint32_t kFlatBlend = 0x1000, kFlatStippled = 0x2000, kGouraudBlend = 0x4000;
}
namespace z_compare_cap {
constexpr std::uint32_t kLess = 2, kGreater = 0x10;
}
constexpr std::uint32_t kDepth16 = 0x400;

struct TexelMasks {  // of 16-bit texels
    std::uint16_t red, green, blue, alpha = 0;
};

struct Device3DInfo {
    std::string name;
    DeviceDescription hardware, emulation;
    std::vector<TexelMasks> texture_formats = {};
    std::size_t texture_memory = 0;  // bytes
};
// Returns the devices of this machine. Tests put others into the list.
std::vector<Device3DInfo>& GetDevices3D();

struct TexturePicture {
    int width, height;  // powers of two, up to kLargestTextureSide
    std::span<const std::uint16_t> texels;
    TexelMasks masks;
    std::optional<std::uint16_t> color_key;  // texels of this value are transparent
};

class Device3D {
public:
    Device3D(const Device3DInfo& info, const Frame3D& frame);

    std::span<std::uint16_t> GetDepths() { return depths_; }  // by rows, as wide as the frame

    // A texture's handle is never 0.
    DeviceResult CreateTexture(const TexturePicture& picture, std::uint32_t& handle);
    void FreeTexture(std::uint32_t handle);

    // The instructions follow the vertices. A malformed instruction ends the run.
    DeviceResult Execute(std::span<const std::byte> buffer, std::size_t first_instruction);

private:
    bool Run(Instruction instruction, std::span<const std::byte> records);
    bool DrawTriangles(std::span<const std::byte> records);
    FillJob MakeFillJob();
    std::uint32_t GetState(RenderState state) const { return states_[std::size_t(state)]; }

    Frame3D frame_;
    std::vector<std::uint16_t> depths_;
    std::size_t free_memory_;
    std::vector<Texture3D> textures_;  // by handle - 1; a free one has no texels
    std::array<std::uint32_t, kRenderStates> states_{};
    std::span<const std::byte> vertices_;  // of the buffer that is run
    std::uint32_t vertex_count_ = 0;
};

}  // namespace platform
