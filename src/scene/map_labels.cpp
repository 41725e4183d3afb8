/*
 * Shows one object on the map by a coloured icon, by lines that tie it to the grid and to its
 * goal, and by its name and distance. The map view hands in a row of world.objects with its place
 * in the camera's axes; a place at or behind the eye draws nothing, since Project needs a positive
 * depth. Lines are built from points in the camera's axes, while icons and texts are set in pixels
 * from the projected centre. The pictures in map_icons must be loaded before the first icon is
 * drawn.
 */
#include "scene/map_labels.h"

#include <algorithm>
#include <array>

#include "ai/pilots.h"
#include "base/table_reader.h"
#include "base/units.h"
#include "player/reports.h"
#include "player/target_geometry.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/run_draw.h"
#include "render/run_image.h"
#include "render/text_output.h"
#include "scene/map_view.h"
#include "scene/object_markers.h"
#include "scene/object_view.h"
#include "world/objects/objects.h"
#include "world/world.h"

std::vector<std::vector<std::uint8_t>> map_icons;

namespace {

// ---- Icons

constexpr TableText kIconText = {
    "data/art/flight/icon_types.tsv",
#include "data/art/flight/icon_types.inc"
};

struct IconNumbers {
    std::uint8_t wide, narrow;  // in the set for views of 640 columns, and for others
};
constexpr int kIconTypes = 106;
constexpr IconNumbers kOtherIcon = {19, 19};

std::array<IconNumbers, kIconTypes> ReadIconTypes()
{
    std::array<IconNumbers, kIconTypes> icons;
    icons.fill(kOtherIcon);
    for (TableReader table(kIconText); table.NextRow();) {
        const int type = table.Number();
        if (type >= kIconTypes) table.Fail("is beyond the last type with an icon");
        auto& [wide, narrow] = icons[static_cast<std::size_t>(type)];
        table.Read(wide, narrow);
        // A number of 72 or more would reach into the next colour's block, or from the last block
        // past the end of map_icons.
        if (std::max(wide, narrow) >= kIconsInBlock) table.Fail("names an icon beyond the last");
    }
    return icons;
}
const std::array<IconNumbers, kIconTypes> icon_types = ReadIconTypes();

// Sides 0 to 4 take green, red, blue, red and red, and a higher side takes purple. No block is
// yellow, so DrawObjectIcon recolours the picture for Side::Yellow.
std::size_t GetIconBlock(int side)
{
    enum Block { kGreen, kPurple, kRed, kBlue };  // as they lie in a set
    constexpr Block kBlocks[] = {kGreen, kRed, kBlue, kRed, kRed};
    return side < std::ssize(kBlocks) ? kBlocks[side] : kPurple;
}

struct IconSize {
    int width = 0, height = 1;
};
// Adds up run lengths row by row. The height starts at 1 because the last row ends with
// EndOfImage, not EndOfRow: runs of 3 and 4, EndOfRow, a run of 5 and EndOfImage give width 7 and
// height 2.
IconSize MeasureIcon(std::span<const std::uint8_t> codes)
{
    IconSize size;
    int x = 0;
    for (RunReader reader(codes);;) {
        const PixelRun run = reader.Next();
        if (run.kind == PixelRun::EndOfImage) return size;
        x = run.kind == PixelRun::EndOfRow ? 0 : x + run.length;
        size.height += run.kind == PixelRun::EndOfRow;
        size.width = std::max(size.width, x);
    }
}

// ---- Lines

Vector32 See(const Vector32& position)
{
    return ToCamera(position - camera.eye);
}

// Draws a line from the player's target to the object or waypoint that it heads for.
void DrawCourse(int row, const Vector32& place)
{
    constexpr int kCourseColor = 54;
    const CraftRecord* craft = GetCraft(row);
    const ShotRecord* shot = GetShot(row);
    // A craft's goal is its target word, a shot's its target row; anything else has none and gets
    // no line.
    const auto goal = static_cast<std::uint16_t>(craft  ? craft->target_word
                                                 : shot ? shot->target_row
                                                        : kNoRow);
    if (goal == kNoRow) return;
    const Vector32 point = GetPointPosition(goal, world.objects[row].flight_group);
    DrawLineInView(See(point), place, kCourseColor);
}

// Draws a line down to the grid, and on the grid the way that a craft will go.
void DrawFoot(int row, const Vector32& place)
{
    constexpr int kShortest = 256, kPerSpeed = 32, kLongest = 0x8000;
    const Vector32 position = world.objects[row].position;
    const Vector32 foot{position.x, position.y, kMapPlane};
    const int color = GetSideColor(GetObjectSide(row));
    DrawLineInView(place, See(foot), color);
    if (!IsCraft(row)) return;
    const Vector32 back = GetObjectBasis(row).back;
    // A speed of 100 gives 256 + 3200 = 3456 units, and a craft at rest still shows 256. The cap
    // holds the length to 33024, so that its product with an axis part of up to 32767 fits in 32
    // bits.
    const int length = kShortest + std::min(world.extensions[row].speed * kPerSpeed, kLongest);
    // The craft heads against its back axis, hence the minus. The z part is dropped, so the line
    // stays on the grid and gets shorter as the craft climbs or dives.
    const auto part = [&](std::int32_t axis) { return static_cast<int>(-axis * length / 0x8000); };
    DrawLineInView(See(foot), See(foot + Vector32{part(back.x), part(back.y), 0}), color);
}

// ---- Texts

void DrawName(int row, int x, int bottom)
{
    const std::string_view name = FormatObjectName(row, kGroupAlone);
    SetTextPos(x - GetTextWidth(name) / 2, bottom - text_state.font->line_height - 1);
    DrawString(name);
}

void DrawDistance(int row, int x, int y)
{
    const int from = GetOwnPlayer().view_object;
    if (from == kNoRow) return;
    const auto [whole, hundredths] = ToKilometres(GetDirectionBetween(from, row).distance);
    SetTextColor(kGreyText);
    SetTextPos(x - GetTextWidth("00"), y);
    DrawNumber32(whole, 2, 1);
    DrawGlyph('.');
    DrawNumber32(hundredths, 2, 2);
}

}  // namespace

void DrawObjectIcon(int row, const Vector32& place)
{
    if (place.z <= 0) return;
    const int type = world.objects[row].type;
    const IconNumbers icon =
        type < kIconTypes ? icon_types[static_cast<std::size_t>(type)] : kOtherIcon;
    const int side = GetObjectSide(row);
    const bool wide = GetViewSize() == kWideView;
    // The block's start plus the icon's number: with 288 pictures a block holds 72, so icon 19 for
    // side 2, whose block is 3, is picture 3 * 72 + 19 = 235.
    const std::span<const std::uint8_t> picture =
        map_icons[map_icons.size() / kIconBlocks * GetIconBlock(side) +
                  (wide ? icon.wide : icon.narrow)];

    const IconSize size = MeasureIcon(picture);
    const auto [screen_x, screen_y] = Project(place);
    const int x = camera.viewport.left + screen_x - size.width / 2;
    const int y = camera.viewport.top + screen_y - size.height / 2;
    const PixelWindow window = GetClipWindow();
    // An icon that would cross an edge of the clip window is left out whole.
    if (x < window.left || y < window.top || x + size.width > window.right ||
        y + size.height > window.bottom)
        return;
    if (side == Side::Yellow)
        DrawRedIconYellow(picture, x, y, 0);  // makes red icons yellow
    else
        DrawRleSprite(picture, x, y, 0);
}

void DrawObjectLabel(int row, const Vector32& place)
{
    const SpaceObject& object = world.objects[row];
    if (place.z <= 0 || object.object_class == kDebrisClass ||
        object.object_class == kExplosionClass)
        return;
    if (row == GetOwnPlayer().target) DrawCourse(row, place);
    const bool is_shot = IsShotClass(object.object_class);
    if (!is_shot) DrawFoot(row, place);

    const Viewport& view = camera.viewport;
    const auto [screen_x, screen_y] = Project(place);
    const int x = view.left + screen_x, y = view.top + screen_y;
    const float radius = static_cast<float>(GetObjectRadius(row));
    // In a view 640 pixels wide the size is held between 8 and 320. A far object that would
    // measure 3 counts as 8, which puts its name above y - 6 and its distance at y + 7.
    const int size = std::clamp(static_cast<int>(radius * view.ProjectionScale() / place.z),
                                view.width / 80, view.width / 2);
    // The texts keep clear of the marker around the object.
    if (object.object_class != kMineClass) DrawName(row, x, y - (size + 4) / 2);
    if (!is_shot) DrawDistance(row, x, y + size / 2 + 3);
}
