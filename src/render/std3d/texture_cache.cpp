// Textures in the device's memory. When it is full, the least recently used ones are dropped, and
// must be added again before their next use.
#include <algorithm>

#include "render/std3d/std3d_state.h"

namespace {

// Puts an entry at the newest end. It must not be in the list already. In an empty list it becomes
// the oldest as well.
void std3D_AppendTexture(TextureCacheEntry& entry)
{
    entry.previous = std3d.newest;
    entry.next = nullptr;
    (entry.previous ? entry.previous->next : std3d.oldest) = &entry;
    std3d.newest = &entry;
}

// The entry's own links stay as they were, so it must be appended again or dropped, not followed.
void std3D_UnlinkTexture(TextureCacheEntry& entry)
{
    (entry.previous ? entry.previous->next : std3d.oldest) = entry.next;
    (entry.next ? entry.next->previous : std3d.newest) = entry.previous;
}

void FreeTexture(TextureCacheEntry& entry)
{
    std3d.device->FreeTexture(entry.handle);
    std3D_UnlinkTexture(entry);
    // The handle is cleared last because the device needs it above; 0 then tells that the texture
    // must be added again.
    entry.handle = 0;
}

bool FreeOldest()  // false: the next batch needs all that are there
{
    // The list is ordered by last use, so if even its oldest entry bears the current batch number,
    // all the others do too.
    if (!std3d.oldest || std3d.oldest->last_used == std3d.batch_number) return false;
    FreeTexture(*std3d.oldest);
    return true;
}

// Devices that take only squares get the picture several times.
platform::TexturePicture FitToDevice(const TextureImage& image, bool has_key)
{
    // The key is also kept where the device offers neither keys nor alpha. Only alpha without keys
    // leads to the alpha format.
    const bool keeps_key = has_key && (std3d.caps.color_key || !std3d.caps.alpha);
    const TextureFormat& format = has_key && !keeps_key ? std3d.alpha_format : std3d.plain_format;
    // A 64 by 16 picture becomes 64 by 64 with four copies below each other, and its height_part
    // is 0.25.
    const int side = std::max(image.width, image.height);
    const int width = std3d.caps.square_only ? side : image.width;
    const int height = std3d.caps.square_only ? side : image.height;
    std::uint16_t* texel = std3d.texels.data();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const std::uint16_t color =
                image.texels[std::size_t(y % image.height * image.width + x % image.width)];
            // Gaps skip the conversion: the key must reach the device unchanged, and 0 has no
            // alpha.
            const bool is_nothing = has_key && color == kNoTexel;
            *texel++ = !is_nothing ? ConvertTexel(color, format) : keeps_key ? kNoTexel : 0;
        }
    return {width, height, std::span(std3d.texels).first(std::size_t(width * height)), format.masks,
            keeps_key ? std::optional(kNoTexel) : std::nullopt};
}

}  // namespace

bool std3D_AddToTextureCache(const TextureImage& image, TextureCacheEntry& entry, bool has_key)
{
    const platform::TexturePicture picture = FitToDevice(image, has_key);
    entry.width_part = float(image.width) / float(picture.width);
    entry.height_part = float(image.height) / float(picture.height);
    platform::DeviceResult result;
    // Each round frees one texture and tries again, so it ends with success, another failure or
    // nothing left to evict.
    while ((result = std3d.device->CreateTexture(picture, entry.handle)) ==
           platform::DeviceResult::OutOfVideoMemory)
        if (!FreeOldest()) return false;
    if (!Succeeds(result, "a texture")) return false;
    entry.last_used = std3d.batch_number;
    std3D_AppendTexture(entry);
    return true;
}

// The entry must be in the device's memory, since unlinking relies on its links.
void std3D_TouchTexture(TextureCacheEntry& entry)
{
    entry.last_used = std3d.batch_number;
    std3D_UnlinkTexture(entry);
    std3D_AppendTexture(entry);
}

void std3D_FreeAllTextures()
{
    while (std3d.oldest) FreeTexture(*std3d.oldest);
}
