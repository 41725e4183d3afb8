/*
 * Turns the bytes of a PNG file into a Picture of palette entries by way of libpng, and cuts areas
 * out of such pictures. ReadPicture owns all the objects and gives libpng two callbacks, one that
 * feeds it bytes and one that takes its faults; both work on the same PngFile. A fault jumps back
 * into ReadPng, which then returns false, so that ReadPicture still frees the libpng structures
 * before it complains and returns an empty picture.
 */
#include "picture.h"

#include <cstring>
#include <png.h>

namespace {

struct PngFile {
    std::span<const std::uint8_t> rest;
    std::string fault;
};

void ReadBytes(png_structp png, png_bytep to, std::size_t count)
{
    auto& file = *static_cast<PngFile*>(png_get_io_ptr(png));
    if (count > file.rest.size()) png_error(png, "the file is cut off");
    std::memcpy(to, file.rest.data(), count);
    file.rest = file.rest.subspan(count);
}

void KeepFault(png_structp png, png_const_charp fault)
{
    static_cast<PngFile*>(png_get_error_ptr(png))->fault = fault;
    // libpng requires that its error handler does not return, so this goes back to the setjmp in
    // ReadPng.
    png_longjmp(png, 1);
}

void ReadHeader(png_structp png, png_infop info, Picture& picture)
{
    png_read_info(png, info);
    const int kind = png_get_color_type(png, info);
    const int bits = png_get_bit_depth(png, info);
    if (kind != PNG_COLOR_TYPE_PALETTE && !(kind == PNG_COLOR_TYPE_GRAY && bits == 1))
        png_error(png, "the picture has no palette");
    png_set_packing(png);  // one byte for each pixel
    picture.width = static_cast<int>(png_get_image_width(png, info));
    picture.height = static_cast<int>(png_get_image_height(png, info));
    png_colorp colors = nullptr;
    int count = 0;
    // A grey picture of 1 bit has no palette: count then stays 0 and so does the size of
    // picture.palette.
    png_get_PLTE(png, info, &colors, &count);
    for (int i = 0; i < count; ++i)
        picture.palette.push_back({colors[i].red, colors[i].green, colors[i].blue, 0});
}

// libpng reports faults by a jump out of its functions, so nothing here may need a destructor.
bool ReadPng(png_structp png, png_infop info, Picture& picture, std::vector<png_bytep>& rows)
{
    if (setjmp(png_jmpbuf(png))) return false;
    ReadHeader(png, info, picture);
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height);
    for (int y = 0; y < picture.height; ++y)
        rows.push_back(picture.pixels.data() + std::ptrdiff_t{picture.width} * y);
    png_read_image(png, rows.data());
    return true;
}

}  // namespace

bool Picture::Contains(const PictureArea& area) const
{
    // An area may touch the edges: in a picture 10 pixels wide, x = 6 with width 4 fits, with
    // width 5 it does not.
    return area.x >= 0 && area.y >= 0 && area.width >= 0 && area.height >= 0 &&
           area.x + area.width <= width && area.y + area.height <= height;
}

Picture Picture::Cut(const PictureArea& area) const
{
    // The palette is taken over whole, so that the entries in the cut pixels keep their meaning.
    Picture part{area.width, area.height, {}, palette};
    for (int y = area.y; y < area.y + area.height; ++y)
        part.pixels.insert(part.pixels.end(), Row(y) + area.x, Row(y) + area.x + area.width);
    return part;
}

Picture ReadPicture(const Source& source)
{
    if (source.Content().empty()) return {};  // missing: complained about already
    PngFile file{source.Content(), {}};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &file, KeepFault, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_read_fn(png, &file, ReadBytes);
    Picture picture;
    std::vector<png_bytep> rows;
    const bool read = ReadPng(png, info, picture, rows);
    png_destroy_read_struct(&png, &info, nullptr);
    if (read) return picture;
    source.Complain(0, "is no picture that can be used: " + file.fault);
    return {};
}
