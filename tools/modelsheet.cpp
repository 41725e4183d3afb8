// modelsheet NAME... -o FOLDER: draws each model ivfiles\NAME.opt as one picture, NAME.png. Across,
// four views; down, every level of detail with 16-bit colours and then with the game's palette.
#include <algorithm>
#include <cmath>
#include <iostream>
#include <numbers>
#include <png.h>

#include "base/palette.h"
#include "model/model.h"
#include "render/draw_target.h"
#include "render/scene_renderer.h"
#include "shell/flight_graphics.h"

namespace {

constexpr int kWidth = 320, kHeight = 240;

struct Picture {
    int width, height;
    // Three bytes a pixel, row after row without gaps, as WritePicture hands them to libpng. Width
    // and height must be declared first, since the size is computed from them.
    std::vector<std::uint8_t> rgb = std::vector<std::uint8_t>(std::size_t(width) * height * 3);
};

// Where the eye stands, in degrees from behind the craft: round to its left, and up.
struct SheetView {
    float turn, rise;
};

ModelInView PlaceModel(const Model& model, const SheetView& view)
{
    constexpr float kDegree = std::numbers::pi_v<float> / 180, kDistance = 1.9f;  // times its size
    const float a = view.turn * kDegree, b = view.rise * kDegree;
    ModelInView placed;
    placed.model = &model;
    // With turn and rise both 0 the rows are (1, 0, 0), (0, 0, -1) and (0, -1, 0). For other
    // angles they stay unit vectors at right angles, so this turns the model without stretching
    // it.
    placed.to_camera = {{{std::cos(a), std::sin(a), 0},
                         {-std::sin(a) * std::sin(b), std::cos(a) * std::sin(b), -std::cos(b)},
                         {std::sin(a) * std::cos(b), -std::cos(a) * std::cos(b), -std::sin(b)}}};
    const Vec3 size = model.box.max - model.box.min;
    const Vec3 middle = (model.box.max + model.box.min) * .5f;
    // Brings the middle of the box, not the model's own zero point, to the centre of the view; the
    // next step then moves it away along z.
    placed.origin = RotateVec3(middle, Transpose(placed.to_camera)) * -1;
    // Height counts 320/240 times, because the picture is lower than it is wide. A box of 30 by 20
    // by 24 counts as 32 and is put 60.8 away.
    placed.origin.z += kDistance * std::max({size.x, size.y, size.z * kWidth / kHeight});
    placed.sun = {-.45f, -.55f, .7f};
    return placed;
}

std::array<std::uint8_t, 3> ToRgb(const std::uint8_t* pixel, int bytes)
{
    // Stretches 0 to most over 0 to 255, rounding down: of 31 steps, 16 becomes 131 and 31 becomes
    // 255.
    const auto widen = [](int part, int most) {
        return static_cast<std::uint8_t>(part * 255 / most);
    };
    if (bytes == 1) {
        const PaletteColor color = game_palette[*pixel];
        return {widen(color.red, 63), widen(color.green, 63), widen(color.blue, 63)};
    }
    // The low byte comes first; red has the upper five bits, green six and blue the lower five.
    // The bytes 00 F8 make F800, which is pure red.
    const int color = pixel[0] | pixel[1] << 8;
    return {widen(color >> 11, 31), widen(color >> 5 & 63, 63), widen(color & 31, 31)};
}

void DrawView(const ModelInView& model, int bytes_per_pixel, Picture& picture, int left, int top)
{
    std::vector<std::uint8_t> pixels(std::size_t(kWidth) * kHeight * bytes_per_pixel);
    // The pixels are declared before the scope and so outlive it. They are read back through
    // draw_target below, which has to happen while the scope lasts.
    const DrawTargetScope scope(
        {pixels.data(), kWidth, kHeight, kWidth * bytes_per_pixel, bytes_per_pixel});
    BeginSceneFrame({.viewport = {.width = kWidth, .height = kHeight}, .mask = {}});
    DrawModel(model);
    DrawSceneSpans();
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            std::ranges::copy(ToRgb(draw_target.At(x, y), bytes_per_pixel),
                              &picture.rgb[(std::size_t(top + y) * picture.width + left + x) * 3]);
}

bool WritePicture(const std::string& file, const Picture& picture)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_RGB;
    // The first 0 says that the samples have 8 bits already, the second that rows follow each
    // other without gaps. There is no colour map.
    if (png_image_write_to_file(&image, file.c_str(), 0, picture.rgb.data(), 0, nullptr))
        return true;
    std::cerr << "cannot write " << file << ": " << image.message << '\n';
    return false;
}

bool DrawSheet(const std::string& name, const std::string& folder)
{
    constexpr SheetView kViews[] = {{142, 24}, {-60, 20}, {90, 0}, {20, -55}};
    constexpr int kLevels = 3, kColumns = std::size(kViews);
    Picture sheet{kColumns * kWidth, 2 * kLevels * kHeight};
    for (int row = 0; row < 2 * kLevels; ++row) {
        // Must be set before LoadModel, which is why the model is loaded anew for each row. Rows 0
        // to 2 use 16 bits and rows 3 to 5 use 8; row 4 shows detail 4 % 3 + 1 = 2.
        texture_options.bits = row < kLevels ? 16 : 8;
        const auto model = LoadModel("ivfiles\\" + name + ".opt");
        if (!model) return false;
        AllocSceneBuffers();
        for (int column = 0; column < kColumns; ++column) {
            ModelInView placed = PlaceModel(*model, kViews[column]);
            placed.detail = row % kLevels + 1;
            DrawView(placed, texture_options.bits / 8, sheet, column * kWidth, row * kHeight);
        }
    }
    return WritePicture(folder + '/' + name + ".png", sheet);
}

}  // namespace

int main(int argc, char** argv)
{
    std::vector<std::string> names(argv + 1, argv + argc);
    const auto option = std::ranges::find(names, "-o");
    // -o has to be the last word but one, with at least one name before it. Without any -o the
    // difference is 0, which is refused as well.
    if (names.end() - option != 2 || option == names.begin()) {
        std::cerr << "modelsheet NAME... -o FOLDER\nDraws the models ivfiles\\NAME.opt.\n";
        return 2;
    }
    const std::string folder = names.back();
    names.erase(option, names.end());

    LoadFlightPalette("");  // of no mission: the colours that all of them share
    const std::vector<std::uint8_t> inverse_colors =
        BuildRgb565Map(game_palette, kFirstMissionColor, kPaletteSize);
    // Only a pointer is handed over, so the vector has to live until the last sheet is drawn.
    texture_options.inverse_colors = inverse_colors.data();
    bool all_drawn = true;
    // &= does not cut the evaluation short, so the remaining models are drawn even after one has
    // failed.
    for (const std::string& name : names) all_drawn &= DrawSheet(name, folder);
    return all_drawn ? 0 : 1;
}
