// What a briefing looks like.
#include <algorithm>
#include <string>

#include "base/table_reader.h"
#include "base/text_table.h"
#include "frontend/game/briefing/briefing_map.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/named_bitmaps.h"
#include "profile/pilot_record.h"

namespace {

// ---- Icons of flight groups

constexpr TableText kIconText = {
    "data/art/frontend/mapicons.tsv",
#include "data/art/frontend/mapicons.inc"
};

struct MapIcons {
    std::array<ScreenRect, 70> rects;       // in "greyicon" and each "mapicon"
    std::array<std::size_t, 106> of_craft;  // by craft code
};

// The table mixes two kinds of rows: "sign" rows give the rectangle of an icon, the others give
// the icon number for a craft code. Both begin with the index that they fill.
MapIcons ReadMapIcons()
{
    MapIcons icons;
    for (TableReader table(kIconText); table.NextRow();) {
        const bool is_icon = table.Text() == "sign";
        const auto row = static_cast<std::size_t>(table.Number());
        // Each kind of row is checked against its own array before anything is written. The cast
        // makes a negative index huge, so it fails here too.
        if (row >= (is_icon ? icons.rects.size() : icons.of_craft.size()))
            table.Fail("is beyond the last one");
        if (!is_icon) {
            table.Read(icons.of_craft[row]);
            continue;
        }
        auto& [left, top, right, bottom] = icons.rects[row];
        table.Read(left, top, right, bottom);
    }
    return icons;
}
// Read once at program start; the drawing code only looks things up in it.
const MapIcons map_icons = ReadMapIcons();

// Goes from craft code to icon number to rectangle. The rectangle is the same in every icon
// bitmap, so the side only decides which bitmap is drawn.
const ScreenRect& GetIcon(const FlightGroupRecord& group)
{
    return map_icons.rects[map_icons.of_craft[group.craft_code]];
}

struct SideColors {
    const char* icons;
    int highlight;  // a colour ramp
};
const SideColors& GetSideColors(const FlightGroupRecord& group)
{
    // Indexed by the group's `iff`, which must be 0 to 5; 1 and 4 look the same. The ramp number
    // need not match that of the bitmap: "mapicon2" goes with ramp 3, which is blue.
    static constexpr SideColors kSides[] = {{"mapicon0", 0}, {"mapicon1", 1}, {"mapicon2", 3},
                                            {"mapicon3", 2}, {"mapicon1", 1}, {"mapicon4", 4}};
    return kSides[group.iff];
}

// The colour ramps are green, red, yellow, blue and magenta, each from dark to bright.
FrontColor GetRampColor(int ramp, int level)
{
    constexpr int kRamps[][3] = {{0, 1, 0}, {1, 0, 0}, {1, 1, 0}, {0, 0, 1}, {1, 0, 1}};
    constexpr int kLevels[] = {72, 96, 120, 148, 172, 200, 224, 252};
    const auto& [red, green, blue] = kRamps[ramp];
    // The parts of a ramp are 0 or 1 and so switch channels on or off: ramp 2 at level 6 is (224,
    // 224, 0).
    const int value = kLevels[level];
    return MakeFrontColor(red * value, green * value, blue * value);
}

// ---- Places

ScreenPoint GetMiddle(const ScreenRect& area)
{
    return {area.left + (area.right - area.left) / 2, area.top + (area.bottom - area.top) / 2};
}

// The middle of the view falls on the middle of the area. Multiplying before the division keeps
// the fractions of the zoom, and the rest is cut off towards the middle.
ScreenPoint MapToScreen(const ScreenRect& area, const MapPoint& point)
{
    const auto& [middle, zoom] = briefing.view;
    const auto [x, y] = GetMiddle(area);
    return {x + (point.x - middle.x) * zoom.x / BriefingMap::kFullZoom,
            y + (point.y - middle.y) * zoom.y / BriefingMap::kFullZoom};
}

// Returns where the group's icon lies.
ScreenRect GetGroupRect(const ScreenRect& area, const FlightGroupRecord& group)
{
    const ScreenRect& icon = GetIcon(group);
    // The right and bottom edges belong to the rectangle, hence + 1 here and - 1 below. An icon
    // from 10 to 20 is 11 wide; around x = 100 it reaches from 95 to 105.
    const int width = icon.right - icon.left + 1, height = icon.bottom - icon.top + 1;
    const std::size_t at = briefing.waypoint;
    const auto [x, y] = MapToScreen(area, {group.waypoint_x[at], group.waypoint_y[at]});
    const int left = x - width / 2, top = y - height / 2;
    return {left, top, left + width - 1, top + height - 1};
}

// ---- The grid: a line every 256 units, which are `zoom` pixels. Every fourth line is a major one

enum class Lines { Minor, Major };

// The minor lines appear as the map grows: first those halfway between two major ones.
bool IsLineShown(int number, int zoom, Lines lines)
{
    // The mask also works for lines below zero, where % would give negative rests: -1 gives 3 and
    // -4 gives 0.
    const int quarter = number & 3;
    if (lines == Lines::Major) return quarter == 0;
    return quarter == 2 ? zoom >= 16 : quarter != 0 && zoom >= 32;
}

// Calls `draw` with the screen position of each line that is shown up to `to`. `zoom` must be
// above 0, as it is both divisor and step. With middle 300, zoom 32, center 180 and from 0, the
// first line after the middle is number 2, 212 units on, at 26 + 180 = 206. Seven steps back make
// it line -5 at -18, where the loop begins.
template <class DrawLine>
void ForEachGridLine(int middle, int zoom, int from, int center, int to, Lines lines, DrawLine draw)
{
    // Begins with the first line at or after the middle, and goes back from there.
    int number = middle / 256 + (middle > 0 && middle % 256 != 0);
    int at = ((-middle & 255) * zoom >> 8) + center;
    // Rounded up, so the loop begins at or just before `from` and misses no line.
    const int before = std::max((at - from + zoom - 1) / zoom, 0);
    number -= before;
    at -= before * zoom;
    for (; at < to; at += zoom, ++number)
        if (IsLineShown(number, zoom, lines)) draw(at);
}

void DrawMapGrid(const ScreenRect& area)
{
    const auto& [middle, zoom] = briefing.view;
    const ScreenPoint center = GetMiddle(area);
    // The major lines come second and so lie over the minor ones where they cross.
    for (const Lines lines : {Lines::Minor, Lines::Major}) {
        const FrontColor color = MakeFrontColor(lines == Lines::Major ? 150 : 80, 0, 0);
        ForEachGridLine(middle.x, zoom.x, area.left, center.x, area.right, lines,
                        [&](int x) { DrawVLine(x, area.top, area.bottom, color); });
        ForEachGridLine(middle.y, zoom.y, area.top, center.y, area.bottom, lines,
                        [&](int y) { DrawHLine(area.left, area.right, y, color); });
    }
}

// ---- Highlights: shadows of the icon close in on it from four corners and become a box

void DrawBox(const ScreenRect& rect, int ramp, int edge)
{
    FillScreenRect(rect, GetRampColor(ramp, 2));
    FrameScreenRect(rect, GetRampColor(ramp, edge));
}

// Runs by age. From 0 to 3 another shadow joins at each step, beginning 16 pixels out; from 4 on
// all four move inwards by 2 pixels a step. From 8 to 11 the box grows and the shadows go one by
// one, and after 11 only the box is left.
void DrawFlightGroupHighlight(const ScreenRect& area, const FlightGroupRecord& group, int age)
{
    constexpr int kShadowsCloseIn = 4, kBoxBegins = 8, kLastStep = 11;
    const ScreenRect rect = GetGroupRect(area, group);
    const int ramp = GetSideColors(group).highlight;
    const int steps_left = kLastStep - age;
    if (steps_left < 0) return DrawBox(InsetScreenRect(rect, -2, -2), ramp, 6);

    int level = 1, shadows = 4, distance = 2 * steps_left;
    if (age < kShadowsCloseIn) {
        // The first shadow starts at full brightness and darkens as others join: levels 7, 5, 3,
        // 1. At age 3 the four have levels 1, 3, 5, 7 at distances 16, 14, 12, 10.
        level = 7 - 2 * age;
        shadows = age + 1;
        distance = 16;
    } else if (age >= kBoxBegins) {
        shadows = steps_left + 1;
        DrawBox(InsetScreenRect(rect, steps_left, steps_left), ramp, age - 6);
    }
    // Draws from the outermost and darkest shadow to the innermost and brightest, which thus lies
    // on top. Each one is four copies of the icon, one towards each corner.
    for (; shadows > 0; --shadows, level += 2, distance -= 2)
        for (const int dy : {-distance, distance})
            for (const int dx : {-distance, distance})
                DrawNamedBitmapRectTinted("greyicon", GetIcon(group), rect.left + dx, rect.top + dy,
                                          GetRampColor(ramp, level));
}

// ---- Texts

// Colours the words that stand in brackets.
std::string ColorBrackets(std::string text)
{
    // Swaps one character for one, so the text keeps its length and counts of typed letters stay
    // valid.
    std::ranges::replace(text, '[', char{TextColor::Green});
    std::ranges::replace(text, ']', char{TextColor::Plain});
    return text;
}

// The last letters are still dark, and a cursor runs ahead of them. Once all are typed the text
// flashes and fades to its own brightness.
void DrawTypedText(std::string_view text, ScreenPoint at, int typed, int ramp)
{
    const int length = static_cast<int>(text.size());
    const auto draw = [&](std::string_view part, int level) {
        DrawTextAt(kSmallFont, part, at.x, at.y, GetRampColor(ramp, level));
    };
    // The flash starts at level 7, two counts after the last letter, and falls by one for each
    // further count until it stays at 4.
    if (typed >= length + 2) return draw(text, std::max(9 + length - typed, 4));

    std::string_view part = text.substr(0, static_cast<std::size_t>(typed));
    const int cursor = at.x + MeasureText(part, kSmallFont) + 2;
    // Draws the same beginning repeatedly, each time a letter shorter and a level brighter. With
    // ten letters typed, all ten are drawn at level 0, nine at 1, and so on to four at 6. With
    // fewer than three typed it starts at a higher level, so a single letter has level 4.
    for (int level = 2 * (3 - std::min(typed, 3)); level <= 6 && !part.empty(); ++level) {
        draw(part, level);
        part.remove_suffix(1);
    }
    if (typed < length) FillScreenRect({cursor, at.y, cursor + 6, at.y + 6}, GetRampColor(ramp, 7));
}

void DrawMapTag(const ScreenRect& area, const BriefingMap::Tag& tag)
{
    constexpr int kLettersPerTick = 2;
    DrawTypedText(ColorBrackets(briefing.texts->tags[tag.text].substr(0, kLongestTag)),
                  MapToScreen(area, tag.place), kLettersPerTick * tag.age, tag.color_ramp);
}

// Takes a line from the text: as many words as fit, one at least.
std::string_view TakeCaptionLine(std::string_view& text, int width)
{
    // A '$' forces the end of a line. If there is none, find returns the largest possible number
    // and min turns it into the end of the text.
    const std::size_t all = std::min(text.find('$'), text.size());
    // The first word is taken without measuring. Even one that is too wide leaves the text, so the
    // caller's loop always ends.
    std::size_t end = std::min(text.find(' '), all);
    while (end < all) {
        const std::size_t next = std::min(text.find(' ', end + 1), all);
        if (MeasureText(text.substr(0, next), kSmallFont) >= width) break;
        end = next;
    }
    const std::string_view line = text.substr(0, end);
    // Drops the space or '$' behind the line as well. In "two words$next" the line ends at 9 if it
    // fits, and "next" remains. A '$' at the very start gives an empty line.
    text.remove_prefix(std::min(end + 1, text.size()));
    return line;
}

void DrawBriefingCaption(const ScreenRect& rect, const std::string& caption)
{
    constexpr int kLineHeight = 13, kLinePitch = 14;
    // Must outlive the loop, since `rest` and `line` only point into it.
    const std::string colored = ColorBrackets(caption);
    std::string_view rest = colored;
    TextColor::Code color = TextColor::Plain;  // stays from line to line
    for (ScreenRect row{rect.left, rect.top, rect.right, rect.top + kLineHeight};
         !rest.empty() && row.top <= rect.bottom; row = MoveScreenRect(row, 0, kLinePitch)) {
        const std::string_view line = TakeCaptionLine(rest, rect.right - rect.left);
        if (line.starts_with('>'))  // a heading
            DrawTextCentered(kSmallFont, InColor(color, line.substr(1)), MoveScreenRect(row, 0, 1),
                             front_colors.yellow);
        else
            DrawTextInRect(kSmallFont, InColor(color, line), row, TextAlign::Left);
        // Remembers the last colour code of the line, so a bracket that spans a line break goes on
        // in green.
        for (const char letter : line)
            if (letter == TextColor::Plain || letter == TextColor::Green)
                color = TextColor::Code{letter};
    }
}

// ---- All of it

void DrawMapIcons(const ScreenRect& area)
{
    const auto& groups = selection.mission.groups;
    // Highlights come first, then tags, then icons, so the icons lie on top and a box never hides
    // its own icon.
    for (const auto& highlight : briefing.highlights)
        if (highlight) DrawFlightGroupHighlight(area, groups[highlight->group], highlight->age);
    for (const auto& tag : briefing.tags)
        if (tag) DrawMapTag(area, *tag);
    // Numbers the player groups of the pilot's own team in list order, from 1. Groups that are off
    // at this waypoint are passed over without using up a number.
    int seat = 0;
    for (const FlightGroupRecord& group : groups) {
        if (!group.waypoint_on[briefing.waypoint]) continue;
        const ScreenRect rect = GetGroupRect(area, group);
        DrawNamedBitmapRect(GetSideColors(group).icons, GetIcon(group), rect.left, rect.top);
        if (group.player_group && group.team == pilot.selection.team)
            DrawTextAt(kSmallFont, std::to_string(++seat), rect.right + 1, rect.bottom + 1);
    }
}

void DrawPageLine(const ScreenRect& area)
{
    constexpr int kTextPage = 640;
    DrawTextAt(kSmallFont, GetFrontText(kTextPage) + ' ' + std::to_string(briefing.pages),
               area.right - 60, area.bottom - 14);
}

void CountPage()
{
    // This runs with each drawing of a caption, so only a change of caption may count as a new
    // page.
    if (briefing.caption == briefing.last_caption) return;
    ++briefing.pages;
    briefing.last_caption = briefing.caption;
}

ScreenRect GetMapRect(const ScreenRect& place)
{
    constexpr int kWidth = 360, kHeight = 236;
    return {place.left, place.top, place.left + kWidth, place.top + kHeight};
}

}  // namespace

// The caption takes the lowest 27 pixels of the map's rectangle. With the place's top at 100 the
// rectangle ends at 336, the caption begins at 309 and the map itself stops at 308.
ScreenRect GetCaptionRect(const ScreenRect& place)
{
    constexpr int kHeight = 27;
    ScreenRect rect = GetMapRect(place);
    rect.top = rect.bottom - kHeight;
    return rect;
}

void DrawBriefingMap(const ScreenRect& place)
{
    // Keeps the former clip, which is set again at the end.
    const ScreenRect clip = SetDrawClip(place);
    // The caption is drawn while the clip still covers the whole place; the narrower one below
    // would cut it off. Counting here also lets the page line show the new number at once.
    if (briefing.caption) {
        DrawBriefingCaption(GetCaptionRect(place),
                            briefing.texts->captions[*briefing.caption].substr(0, kLongestCaption));
        CountPage();
    }
    // Only `visible` is cut to the draw area. `area` keeps its full size, because the middle of
    // the map is worked out from it and would shift otherwise.
    ScreenRect area = GetMapRect(place), visible = area;
    visible.bottom = area.bottom = GetCaptionRect(place).top - 1;
    ClipToDrawArea(visible);
    SetDrawClip(visible);
    DrawMapGrid(area);
    DrawMapIcons(area);
    DrawPageLine(area);
    SetDrawClip(clip);
}
