#include "render/type_images.h"

#include <array>

#include "base/data_file.h"
#include "render/flight_display.h"
#include "world/type_tables.h"

namespace {

std::array<std::shared_ptr<const TypeImage>, kObjectTypes> images;

std::vector<std::uint16_t> MakePixels(std::span<const ImageColor> colors)
{
    if (flight_display.mode.bytes_per_pixel == 2) return ConvertImagePalette16(colors);
    const auto entries = MapImagePalette8(colors);
    return {entries.begin(), entries.end()};
}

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
    for (ImageFrame& frame : ReadFrames(file)) {
        std::vector<std::uint16_t> pixels = MakePixels(frame.palette);
        image->frames.push_back({std::move(frame), std::move(pixels)});
    }
    for (const int type : types) images[type] = image;
}

void FreeTypeImages()
{
    images = {};
}
