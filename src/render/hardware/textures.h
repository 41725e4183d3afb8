// Pictures of the game as textures of the 3-D device. Each is brought there once, and again when
// the device had to make room.
#pragma once

#include "render/mip_level.h"
#include "render/sprites.h"
#include "render/std3d/std3d.h"

// None: the device cannot take it.
const TextureCacheEntry* AddPlainTexture(const Texture& texture, const MipLevel& level);
// Lamps, windows and engine fire: colours that are the same in all shades. None: it has no such.
const TextureCacheEntry* AddAlphaTexture(const Texture& texture, const MipLevel& level);
const TextureCacheEntry* AddRleTexture(const SpriteImage& image);  // at its left top corner
int FindTextureSide(int picture_side);
void ForgetHardwareTextures();
