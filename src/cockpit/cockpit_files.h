// The records of a cockpit's files, in the folder of its picture size:
//   NAME.INT   views, elements of the full and the reduced cockpit, image set, masks of their
//              target windows. The map's view names another one, with its elements and its mask.
//   NAME.PNL   the images of the panel elements, each up to its end byte 255.
//   NAME.LFD   a view's art in three resources: painting, window mask in file form, colours.
#pragma once

#include <cstddef>
#include <cstdint>

constexpr int kCockpitViews = 28;  // by PlayerView (player/views.h)
constexpr int kElementBank = 144;  // elements in each of the three banks
enum PanelBank : int { kFullBank = 0, kReducedBank = kElementBank, kMapBank = 2 * kElementBank };
constexpr int kPanelElements = kMapBank + kElementBank;
constexpr int kPanelColors = 64;

#pragma pack(push, 1)

struct CockpitView {
    std::uint8_t kind;  // see ViewKind
    char name[9];       // of the ".LFD" file
    std::int16_t x, y;  // of the 3-D window on the screen
    std::uint16_t width, height;
    std::int16_t vertical_offset;  // of the projection's centre
    char title[16];
};
static_assert(sizeof(CockpitView) == 36);

enum ViewKind : std::uint8_t {
    kNoView = 0,
    kPreloadedView = 1,   // Its art is read at once; that of kinds 2 to 127 when first shown.
    kSharedView = 128,    // + the view whose art it shows
    kMirroredView = 192,  // + the view whose art it shows mirrored
};

// What the last four values mean depends on the element: the tables in data/art/cockpit say it for
// each. The functions name the usual meanings.
struct PanelElement {
    std::int16_t x, y;
    std::int16_t field_4, field_6, field_8, field_10;

    int FirstPicture() const { return field_4; }
    int SeeThroughColor() const { return field_6; }  // of its pictures
    int LowestColor() const { return field_8; }      // of pictures that are recoloured
    int Digits() const { return field_4; }
    int TextColor() const { return field_6; }
    int TextWidth() const { return field_8; }
    int TextHeight() const { return field_10; }
    int LabelLetters() const { return field_4; }  // 0: the panel has no such label
    int LabelGround() const { return field_6; }
    int LabelColor() const { return field_10; }
    int WindowWidth() const { return field_4; }
    int WindowHeight() const { return field_6; }
};
static_assert(sizeof(PanelElement) == 12);

struct PanelImageSet {
    char name[9];                   // of the ".PNL" file
    std::uint8_t count_1, count_2;  // Their sum is the number of images.
};
static_assert(sizeof(PanelImageSet) == 11);

struct LfdResourceHeader {
    char tag[4];  // The body of a "PLTT" is two unused bytes and 64 colours of 8 bits a channel.
    char name[8];
    std::int32_t length;
};
static_assert(sizeof(LfdResourceHeader) == 16);

#pragma pack(pop)

// Returns the bytes that an ".INT" file reserves for the mask of a target window.
constexpr std::size_t GetTargetMaskSize(int screen_width)
{
    return screen_width == 320 ? 200 : 480;
}
