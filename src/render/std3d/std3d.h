// The layer between the renderer and the 3-D device (platform/device3d.h). It chooses a device and
// opens it, keeps textures in its memory for as long as there is room, and hands it triangles in
// batches: states and textures only where they change.
//
// A batch: StartBatch, AddVertices, StartTriangles, AddTriangles, FlushBatch. Textures that were
// added or touched since the last batch was started stay until the next one is drawn.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "platform/device3d.h"

// ---- Devices (devices.cpp)

struct DeviceCaps {
    bool hardware = false, perspective = false, z_buffer = false;
    bool color_key = false, alpha = false;  // of textures
    bool stippled_alpha = false, translucency = false, square_only = false;
    std::uint32_t render_depths = 0;  // a bit each for 1, 2, 4, 8, 16, 24 and 32 bits a pixel
    std::uint32_t color_models = 0, z_compare_caps = 0;   // bits (device3d.h)
    std::uint32_t largest_buffer = 0, most_vertices = 0;  // 0: not said
};
DeviceCaps DeriveDeviceCaps(const platform::Device3DInfo& device);
// Returns the first device that has all that is wanted, or else the one that comes closest.
int FindDevice(std::span<const DeviceCaps> devices, const DeviceCaps& wanted);

// results.cpp: Returns the name of a device's result, or "Unknown Error" if it has none.
std::string_view D3DResultName(platform::DeviceResult result);

bool std3D_Startup();                            // Returns false if there is no device.
int std3D_FindDevice(const DeviceCaps& wanted);  // among those that std3D_Startup has found
const DeviceCaps& std3D_GetDeviceCaps(int device);

// Opens a device, which draws into the frame with a depth buffer until it is closed.
bool std3D_Open(int device, const platform::Frame3D& frame);
void std3D_Close();

// ---- Depths (devices.cpp)

std::span<std::uint16_t> std3D_GetZRow(int row);  // Returns the depths of one row of the frame.
bool std3D_IsNearLarge();  // Tells whether 1 is the nearest z. Otherwise 0 is.
void std3D_ClearZBuffer(int left, int top, int width, int height);

// ---- Textures (texture_cache.cpp)

struct TextureCacheEntry {
    std::uint32_t handle = 0;     // 0: it is not in the device's memory
    std::uint32_t last_used = 0;  // the number of the batch
    // The picture fills these fractions of the texture's sides; the rest repeats it.
    float width_part = 1, height_part = 1;
    TextureCacheEntry *previous = nullptr, *next = nullptr;  // by their last use
};

struct TextureImage {
    int width, height;                      // powers of two, up to 256
    std::span<const std::uint16_t> texels;  // 5-6-5
};
constexpr std::uint16_t kNoTexel = 0x0020;  // marks a gap in a picture with a colour key

// Brings a picture to the device, and evicts textures that the next batch does not need to make
// room. Returns false if there is still no room.
bool std3D_AddToTextureCache(const TextureImage& image, TextureCacheEntry& entry, bool has_key);
void std3D_TouchTexture(TextureCacheEntry& entry);
void std3D_FreeAllTextures();

// ---- Batches (batch.cpp)

namespace render_flag {
constexpr std::uint32_t kPerspective = 0x1, kDither = 0x2, kSpecular = 0x4, kAntialias = 0x8,
                        kSubpixel = 0x10, kSubpixelX = 0x20, kFog = 0x40, kFilterLarge = 0x80,
                        kFilterSmall = 0x100, kBlend = 0x200, kBlendTexture = 0x400,
                        kDepthTest = 0x800, kDepthWrite = 0x1000, kColored = 0x8000;
}

struct Std3DTriangle {
    std::array<std::uint16_t, 3> corners;  // vertices of the batch
    std::uint32_t render_flags;
    const TextureCacheEntry* texture;  // none: the corners' colours alone
};

struct BatchLimits {
    std::size_t vertices, triangles;
};
// Returns how much a batch holds even if the state changes between all its triangles.
BatchLimits std3D_GetBatchLimits();

void std3D_StartBatch();
bool std3D_AddVertices(std::span<const platform::Vertex3D> vertices);  // false: too many
void std3D_StartTriangles();
bool std3D_AddTriangles(std::span<const Std3DTriangle> triangles);  // false: too many
bool std3D_FlushBatch();
// Returns the instructions of the last batch, as far as they are written. Tests read them.
std::span<const std::byte> std3D_GetInstructions();
