/*
 * Writes pictures byte by byte, loads them by name and checks the reduced result, then fits some
 * of them to a display. A pixel is an index into 256 colours, and the shade table holds 16 rows of
 * 256 entries, of which row 8 shows the colours as they are. Fitting depends on global options,
 * which therefore have to be set before the call and put back after each test.
 */
#include "model/texture.h"

#include <gmock/gmock.h>

#include "base/palette.h"
#include "support/fresh_home.h"

using testing::ElementsAre;

namespace {

class Textures : public testing::Test {
protected:
    // The options are global, and FitTheDisplay leaves a pointer to its own local table in them.
    // Clearing them here keeps that pointer from reaching the next test.
    ~Textures() override { texture_options = {}; }
    FreshHome home_;
};

// Six 32-bit words in the machine's byte order, 24 bytes in all, with the pixels and the shade
// table to follow.
std::string Header(int first, int mark, int bytes, int width, int height)
{
    const std::int32_t words[] = {first, 0, mark, bytes, width, height};
    return {reinterpret_cast<const char*>(words), sizeof words};
}

// An uncompressed picture: three planes of the colours that color(x, y) gives.
template <class Color>
std::string MakeRgbFile(int width, int height, const Color& color)
{
    // The head is 512 bytes, with width and height stored high byte first. The rest stays zero,
    // which marks the picture as not compressed.
    std::string file(512, '\0');
    file[6] = static_cast<char>(width >> 8), file[7] = static_cast<char>(width);
    file[8] = static_cast<char>(height >> 8), file[9] = static_cast<char>(height);
    for (int channel = 0; channel < 3; ++channel)
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) file += static_cast<char>(color(x, y)[channel]);
    return file;
}

TEST_F(Textures, AreReducedTo256ColoursIn16Shades)
{
    // 1024 colours, each in four pixels; the first is white.
    home_.Put("own/art/many.rgb", MakeRgbFile(64, 64, [](int x, int y) {
                  // Halving x and y gives each block of two by two pixels one colour, so pixels 0
                  // and 1 share index 0 and pixel 2 starts index 1. Red and green fall in 32 steps
                  // from 255 to 7.
                  return std::array{255 - x / 2 * 8, 255 - y / 2 * 8, 255};
              }));
    const auto texture = LoadTextureImage("art\\many.rgb");
    EXPECT_EQ(texture->width, 64);
    EXPECT_EQ(texture->pixels[0], 0);
    EXPECT_EQ(texture->pixels[1], 0);
    EXPECT_EQ(texture->pixels[2], 1);
    EXPECT_THAT(texture->pixels, testing::Contains(255));
    const auto& colors = texture->shades->colors;
    // Green has its five bits shifted by 6, so the lowest bit of the six stays 0 and white is
    // 0xffdf, not 0xffff. Row 0 halves each part: 31 becomes 15.
    EXPECT_EQ(colors[8 * 256], 0xffdf);
    EXPECT_EQ(colors[0], 15 << 11 | 15 << 6 | 15);
    // Index 255 is 7 * 32 + 31, the last colour of the eighth row. Its red, 7, vanishes in five
    // bits, and its green, 199, becomes 24, which is halved to 12.
    EXPECT_EQ(colors[255], (31 - 7) / 2 << 6 | 15);
    // Colours that found no room take the nearest one: the last row is nearest to the eighth.
    EXPECT_EQ(texture->pixels[63 * 64], texture->pixels[15 * 64]);
}

TEST_F(Textures, AreTakenFromAConvertedFileOfTheSameName)
{
    // The two files differ in size and content, so the width alone tells which was read. The name
    // asked for also differs in case.
    home_.Put("own/skin.rgb", MakeRgbFile(16, 16, [](int, int) { return std::array{0, 0, 0}; }));
    home_.Put("own/skin.tex",
              Header(77, 0, 0, 8, 8) + std::string(64, 5) + std::string(8192, '\x11'));
    const auto texture = LoadTextureImage("skin.RGB");
    EXPECT_EQ(texture->width, 8);
    EXPECT_EQ(texture->pixels[63], 5);
    EXPECT_EQ(texture->shades->colors[4095], 0x1111);
}

TEST_F(Textures, AreWhiteWhenThereIsNoSuchPicture)
{
    home_.Put("own/short.tex", Header(0, 0, 0, 64, 64));
    // The product of the sides is 2 to the 40th, whose low 32 bits are zero, so the size can't be
    // judged in 32 bits.
    home_.Put("own/huge.tex", Header(0, 0, 0, 1 << 20, 1 << 20));
    home_.Put("own/empty.rgb", MakeRgbFile(0, 8, [](int, int) { return std::array{0, 0, 0}; }));
    for (const char* name :
         {"none.rgb", "none.tex", "short.tex", "huge.tex", "empty.rgb", "x.gif", ""}) {
        const auto texture = LoadTextureImage(name);
        EXPECT_EQ(texture->width * texture->height, 64) << name;
        EXPECT_EQ(texture->shades->colors[8 * 256 + texture->pixels[9]], 0xffdf) << name;
    }
}

TEST_F(Textures, FitTheDisplay)
{
    game_palette[200] = {62, 0, 0};
    std::vector<std::uint8_t> inverse(65536, 64);
    // One entry for each 16-bit colour: pure red leads to palette colour 200, anything else to 64.
    inverse[31 << 11] = 200;
    const auto make = [this](int bits) {
        // Columns of red and black, so that the next level is of the darker of two reds.
        home_.Put("own/stripes.rgb", MakeRgbFile(256, 256, [](int x, int y) {
                      // Row 0 is all 127, which gives the average of red and black a colour of its
                      // own, at index 0.
                      return std::array{y ? (x % 2 ? 255 : 0) : 127, 0, 0};
                  }));
        texture_options.bits = bits;
        auto texture = LoadTextureImage("stripes.rgb");
        FitTextureToDisplay(*texture);
        return texture;
    };
    auto& options = texture_options;
    options = {.finest_level = true, .make_levels = true, .inverse_colors = inverse.data()};
    EXPECT_EQ(make(0)->pixels.size(), 65536u);

    const auto high = make(16);
    // The sum of nine levels, from 65536 for 256 by 256 down to 1.
    EXPECT_EQ(high->pixels.size(), 87381u);
    EXPECT_TRUE(high->has_levels);
    EXPECT_EQ(high->pixels[0], 0);
    // The second level starts at 65536 and is 128 wide, so this is the start of its second row,
    // averaged from stripes only.
    EXPECT_EQ(high->pixels[65536 + 128], 0);  // 127 red is nearest to the average
    const std::uint8_t red = high->pixels[256 + 1];
    EXPECT_EQ(high->shades->hicolor[8 * 256 + red], 31 << 11);
    EXPECT_EQ(make(8)->shades->remap[8 * 256 + red], 200);

    options.finest_level = false;
    // The texture already has its levels, so dropping the finest one just removes the first 65536
    // pixels.
    FitTextureToDisplay(*high);
    EXPECT_EQ(high->width, 128);
    EXPECT_EQ(high->pixels.size(), 87381u - 65536);
}

TEST_F(Textures, ShrinkToPowersOfTwoInEveryLevel)
{
    // Sizes 12 by 6, 6 by 3 and 3 by 1 make 72 + 18 + 3 = 93 bytes. Each side goes down to a power
    // of two, giving 8 by 4, 4 by 2 and 2 by 1, and the different fill values show that no level
    // took pixels from another.
    const std::string levels = std::string(12 * 6, 1) + std::string(6 * 3, 2) + std::string(3, 3);
    home_.Put("own/odd.tex", Header(0, 12 * 6, 93, 12, 6) + levels + std::string(8192, 0));
    const auto texture = LoadTextureImage("odd.tex");
    FitTextureToDisplay(*texture);
    EXPECT_EQ(std::pair(texture->width, texture->height), std::pair(8, 4));
    EXPECT_EQ(std::string(texture->pixels.begin(), texture->pixels.end()),
              std::string(8 * 4, 1) + std::string(4 * 2, 2) + std::string(2, 3));
}

}  // namespace
