#include "render/type_images.h"

#include <array>

#include "base/data_file.h"
#include "render/flight_display.h"
#include "world/objects/type_tables.h"

namespace {

std::array<std::shared_ptr<const TypeImage>, kObjectTypes> images;

std::vector<ImageFrame> ReadFrames(std::string_view file)
{
    for (;;) {
        if (auto frames = ReadImageSet(ReadDataFile(file))) return std::move(*frames);
        AskToReadAgain(file, "is no set of images, or damaged");
    }
}

}  // namespace

const TypeImage* GetTypeImage(int object_type)
{
    return images[object_type].get();
}

void LoadTypeImage(std::string_view file, std::span<const int> types)
{
    const auto image = std::make_shared<TypeImage>();
    for (const ImageFrame& frame : ReadFrames(file))
        image->frames.push_back(MakeSprite(frame, flight_display.mode.bytes_per_pixel));
    for (const int type : types) images[type] = image;
}

void FreeTypeImages()
{
    images = {};
}
