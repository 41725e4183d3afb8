// Pictures of the game as textures of the 3-D device. Each is brought there once, and again when
// the device had to make room.
#pragma once

#include "render/mip_level.h"
#include "render/sprites.h"
#include "render/std3d/std3d.h"

// Returns a level of a model's texture on the device, or null if the device cannot take it.
const TextureCacheEntry* UseModelTexture(const Texture& texture, const MipLevel& level);
// Returns only the level's lamps, windows and engine fire, which are the colours that are the same
// in all shades. Returns null if it has none.
const TextureCacheEntry* UseLampTexture(const Texture& texture, const MipLevel& level);
// Returns a sprite as a texture, with the picture in its top left corner.
const TextureCacheEntry* UseSpriteTexture(const SpriteImage& image);
int FindTextureSide(int picture_side);
void ForgetHardwareTextures();
