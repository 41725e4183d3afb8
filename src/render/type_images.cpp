/*
 * Loads a file of images as sprites and hands them to the type table under one handle, by which
 * the lookup finds them again for each of the given types.
 */
#include "render/type_images.h"

#include "base/data_file.h"
#include "render/flight_display.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"

namespace {

std::vector<ImageFrame> ReadFrames(std::string_view file)
{
    for (;;) {
        if (auto frames = ReadImageSet(ReadWholeFile(file))) return std::move(*frames);
        AskToReadAgain(file, "is no set of images, or damaged");
    }
}

}  // namespace

const TypeImage* GetTypeImage(int object_type)
{
    return DerefHandle<TypeImage>(object_types[object_type].graphics_handle);
}

void LoadTypeImage(std::string_view file, std::span<const int> types)
{
    auto image = std::make_unique<TypeImage>();
    // Sprites are made for the current pixel size, so the display mode must be set first.
    for (const ImageFrame& frame : ReadFrames(file))
        image->frames.push_back(MakeSprite(frame, flight_display.mode.bytes_per_pixel));
    SetTypeGraphics(types, RequireHandle(AllocHandle(std::move(image))));
}
