// Which devices there are, and which one is opened.
#include <algorithm>

#include "render/std3d/std3d_state.h"

// The one instance that the sources of this folder share. Its device stays empty until std3D_Open
// succeeds in filling it, so an empty device is what marks the layer as closed.
Std3D std3d;

namespace {

// std3D_Startup drops the devices beyond this number from the end of the list, so the indices of
// those it keeps still agree with platform::GetDevices3D.
constexpr std::size_t kMostDevices = 4;

// Returns how many of the tests a device passes, one after the other, before it fails one.
int RateDevice(const DeviceCaps& device, const DeviceCaps& wanted)
{
    // The order of the tests is their weight: a device without a wanted perspective rates 0
    // whatever else it has.
    if (wanted.perspective && !device.perspective) return 0;
    if (wanted.z_buffer && !device.z_buffer) return 1;
    if ((device.color_models & wanted.color_models) == 0) return 2;
    // Hardware is compared for equality, so a wish for software rates a software device 4 and a
    // hardware one 3.
    return device.hardware == wanted.hardware ? 4 : 3;
}

// Converts the published bits, which go down from 0x4000 for one bit a pixel.
std::uint32_t RenderDepthsToFlags(std::uint32_t published)
{
    constexpr int kDepths = 7;
    // Bit 0 stands for one bit a pixel and bit 6 for 32. Published 0x0500, which is 0x4000 >> 4
    // and 0x4000 >> 6, becomes 0x50: 16 and 32 bits a pixel.
    std::uint32_t flags = 0;
    for (int depth = 0; depth < kDepths; ++depth)
        if (published & 0x4000u >> depth) flags |= 1u << depth;
    return flags;
}

// The formats must not be empty, as the search then returns 0 and there is no element 0.
// std3D_Open checks this before it calls.
TextureFormat ChooseTextureFormat(const platform::TexelMasks& wanted,
                                  std::span<const platform::TexelMasks> formats)
{
    const std::size_t nearest = std3D_FindTextureFormat(DescribeTextureFormat(wanted), formats);
    return DescribeTextureFormat(formats[nearest]);
}

}  // namespace

DeviceCaps DeriveDeviceCaps(const platform::Device3DInfo& device)
{
    using namespace platform;
    constexpr std::uint32_t kCompareCaps = 0xff;  // a bit for each comparison
    // A hardware description without a colour model counts as absent, and then all that follows is
    // read from the emulation's.
    const bool hardware = device.hardware.color_model != 0;
    const DeviceDescription& description = hardware ? device.hardware : device.emulation;
    const auto textures = [&](std::uint32_t cap) { return (description.texture_caps & cap) != 0; };
    // Only stippling without blending counts here; a device with both bits is not marked as
    // stippled.
    const bool stippled =
        (description.shade_caps & (shade_cap::kFlatStippled | shade_cap::kFlatBlend)) ==
        shade_cap::kFlatStippled;
    const bool blends = (description.texture_blend_caps & texture_blend_cap::kModulateAlpha) &&
                        (description.shade_caps & shade_cap::kGouraudBlend);
    return {.hardware = hardware,
            .perspective = textures(texture_cap::kPerspective),
            .z_buffer = description.z_depths != 0,
            .color_key = textures(texture_cap::kTransparency),
            .alpha = textures(texture_cap::kAlpha),
            .stippled_alpha = stippled,
            .translucency = stippled || blends,
            .square_only = textures(texture_cap::kSquareOnly),
            .render_depths = RenderDepthsToFlags(description.render_depths),
            .color_models = description.color_model & (color_model::kMono | color_model::kRgb),
            .z_compare_caps = description.z_compare_caps & kCompareCaps,
            .largest_buffer = description.largest_buffer,
            .most_vertices = description.most_vertices};
}

int FindDevice(std::span<const DeviceCaps> devices, const DeviceCaps& wanted)
{
    // max_element returns the first of equal ratings, so 3, 4, 4 gives index 1. An empty list
    // gives 0, which is no valid index.
    const auto best = std::ranges::max_element(
        devices, {}, [&](const DeviceCaps& device) { return RateDevice(device, wanted); });
    return static_cast<int>(best - devices.begin());
}

bool std3D_Startup()
{
    // A repeated call rebuilds the list instead of adding to it. References from
    // std3D_GetDeviceCaps end here.
    std3d.devices.clear();
    for (const platform::Device3DInfo& device : platform::GetDevices3D())
        if (std3d.devices.size() < kMostDevices) std3d.devices.push_back(DeriveDeviceCaps(device));
    return !std3d.devices.empty();
}

int std3D_FindDevice(const DeviceCaps& wanted)
{
    return FindDevice(std3d.devices, wanted);
}

const DeviceCaps& std3D_GetDeviceCaps(int device)
{
    return std3d.devices[static_cast<std::size_t>(device)];
}

bool std3D_Open(int device, const platform::Frame3D& frame)
{
    constexpr std::uint32_t kUsualBuffer = 65536, kSmallestBuffer = 4096;
    constexpr platform::TexelMasks k565 = {0xf800, 0x07e0, 0x001f},
                                   k1555 = {0x7c00, 0x03e0, 0x001f, 0x8000};
    // The same index is used for the platform's list and for std3d.devices, which works because
    // std3D_Startup keeps their order.
    const platform::Device3DInfo& info = platform::GetDevices3D()[static_cast<std::size_t>(device)];
    // The earlier device goes first, since its textures have to be freed through it. If opening
    // then fails, no device is open.
    std3D_Close();
    // This is a copy, so the default size set below does not change the listed device, whose 0
    // still means that nothing was said.
    std3d.caps = std3D_GetDeviceCaps(device);
    if (std3d.caps.largest_buffer == 0) std3d.caps.largest_buffer = kUsualBuffer;
    if (info.texture_formats.empty() || std3d.caps.largest_buffer < kSmallestBuffer) return false;
    std3d.device.emplace(info, frame);
    std3d.frame = frame;
    // Where the device can compare for greater, larger depths are nearer; otherwise smaller ones
    // are. std3D_IsNearLarge and std3D_ClearZBuffer follow this choice.
    std3d.depth_function = std3d.caps.z_compare_caps & platform::z_compare_cap::kGreater
                               ? platform::kGreater
                               : platform::kLess;
    std3d.plain_format = ChooseTextureFormat(k565, info.texture_formats);
    std3d.alpha_format = ChooseTextureFormat(k1555, info.texture_formats);
    // FitToDevice writes into this without checking, so it must hold the largest picture.
    std3d.texels.resize(platform::kLargestTextureSide * platform::kLargestTextureSide);
    std3d.buffer.resize(std3d.caps.largest_buffer);
    std3D_InitRenderState();
    return true;
}

void std3D_Close()
{
    // This makes a second close, or one before the first opening, do nothing.
    if (!std3d.device) return;
    // FreeTexture calls the device, so this must come before the reset.
    std3D_FreeAllTextures();
    std3d.device.reset();
}

std::span<std::uint16_t> std3D_GetZRow(int row)
{
    const auto width = static_cast<std::size_t>(std3d.frame.width);
    // Rows lie one after the other without padding: in a frame 640 wide, row 2 starts at depth
    // 1280. The device must be open.
    return std3d.device->GetDepths().subspan(static_cast<std::size_t>(row) * width, width);
}

bool std3D_IsNearLarge()
{
    return std3d.depth_function == platform::kGreater;
}

void std3D_ClearZBuffer(int left, int top, int width, int height)
{
    // The farthest value loses against whatever is drawn next: 0 if greater is nearer, else
    // 0xffff.
    const std::uint16_t farthest = std3D_IsNearLarge() ? 0 : 0xffff;
    // Nothing is clipped here, so the rectangle must lie within the frame. A height of 0 clears
    // nothing.
    for (int row = top; row < top + height; ++row)
        std::ranges::fill(
            std3D_GetZRow(row).subspan(static_cast<std::size_t>(left), std::size_t(width)),
            farthest);
}
