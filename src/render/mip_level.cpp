/*
 * Steps down a texture's levels, each with a quarter of the texels: at scale 1, density 20 takes
 * three steps, through 5 and 1.25 to .31.
 */
#include "render/mip_level.h"

#include "profile/engine_options.h"

MipLevel ChooseMipLevel(const Texture& texture, float density)
{
    MipLevel level(texture);
    if (texture.has_levels)
        for (density *= engine_options.mipmap_scale; density > 1 && !level.IsSmallest();
             density /= 4)
            level.GoSmaller();
    return level;
}
