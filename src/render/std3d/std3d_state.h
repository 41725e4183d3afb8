// The state that the sources of render/std3d share. Code outside of this folder uses std3d.h.
#pragma once

#include <optional>
#include <vector>

#include "render/std3d/std3d.h"
#include "render/std3d/texture_format.h"

struct Std3D {
    std::vector<DeviceCaps> devices;
    DeviceCaps caps;                           // of the open one
    std::optional<platform::Device3D> device;  // none: closed
    platform::Frame3D frame;
    platform::Compare depth_function = platform::kAlways;

    // These are the formats for pictures without gaps and with gaps.
    TextureFormat plain_format, alpha_format;
    std::vector<std::uint16_t> texels;                       // on their way to the device
    TextureCacheEntry *oldest = nullptr, *newest = nullptr;  // by their last use

    std::vector<std::byte> buffer;  // of the batch
    std::size_t written = 0, first_instruction = 0;
    std::uint32_t batch_number = 0;
    std::optional<std::uint32_t> texture;  // the batch's current texture; none: not set yet
    std::uint32_t render_flags = 0;        // the flags that are in force on the device
};
extern Std3D std3d;

void std3D_InitRenderState();  // batch.cpp

// results.cpp: Returns false for a failure, and says on the standard error stream what the device
// refused and why.
bool Succeeds(platform::DeviceResult result, std::string_view what);
