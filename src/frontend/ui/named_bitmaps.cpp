/*
 * Keeps the menus' pictures in one map, front.bitmaps, and passes drawing calls on to the blitter.
 * Reading, encoding and the translation of the palette happen once, at loading, so drawing only
 * looks the name up. The drawing functions share DrawByName, which deals with empty and unknown
 * names. A pointer from FindNamedBitmap must not be used after that bitmap has been freed.
 */
#include "frontend/ui/named_bitmaps.h"

#include <algorithm>
#include <string>

#include "base/data_file.h"
#include "frontend/ui/blit.h"
#include "frontend/ui/front_state.h"

namespace {

constexpr std::size_t kMostBitmaps = 512;

// Translates the palette into pixel values of the current display format. The result fits only
// that format, so a bitmap loaded under another one would show wrong colours.
void AdaptToDisplay(NamedBitmap& bitmap)
{
    std::ranges::transform(bitmap.palette, bitmap.colors.begin(), [](const ImageColor& color) {
        return MakeFrontColor(color.red, color.green, color.blue);
    });
    // Index 0 stands for itself, for MakeFrontColor never chooses it.
    if (front.display.format == PixelFormat::Indexed) bitmap.colors[0] = 0;
}

template <class Draw>
int DrawByName(std::string_view name, Draw&& draw)
{
    // An empty name means that no picture is wanted and passes silently; an unknown one is
    // reported. Both return 0, the same as a picture of which nothing was cut.
    if (name.empty()) return 0;
    if (const NamedBitmap* bitmap = FindNamedBitmap(name)) return draw(*bitmap);
    ReportMissing("picture " + std::string(name));
    return 0;
}

}  // namespace

bool LoadNamedBitmap(std::string_view file, std::string_view name)
{
    return LoadNamedBitmapEx(file, name, true);
}

bool LoadNamedBitmapEx(std::string_view file, std::string_view name, bool encode)
{
    // A taken name keeps its first picture, and the file is not even read. The emplace below
    // therefore cannot meet an existing entry.
    if (name.empty() || FindNamedBitmap(name) || front.bitmaps.size() >= kMostBitmaps) return false;
    const auto bytes = ReadOptionalFile(file);
    auto picture = bytes ? ReadBmpFile(*bytes) : std::nullopt;
    if (!picture) return false;
    if (encode) EncodeBitmapRuns(*picture);
    NamedBitmap bitmap{std::move(*picture)};
    AdaptToDisplay(bitmap);
    front.bitmaps.emplace(name, std::move(bitmap));
    return true;
}

// Does nothing for an unknown name, so a list can be unloaded even if some of its pictures did not
// load.
void FreeNamedBitmap(std::string_view name)
{
    if (const auto at = front.bitmaps.find(name); at != front.bitmaps.end())
        front.bitmaps.erase(at);
}

const NamedBitmap* FindNamedBitmap(std::string_view name)
{
    const auto at = front.bitmaps.find(name);
    return at == front.bitmaps.end() ? nullptr : &at->second;
}

BitmapSize GetNamedBitmapSize(std::string_view name)
{
    const NamedBitmap* bitmap = FindNamedBitmap(name);
    return bitmap ? BitmapSize{bitmap->width, bitmap->height} : BitmapSize{};
}

int DrawNamedBitmap(std::string_view name, int x, int y)
{
    return DrawByName(name, [&](const auto& bitmap) { return DrawBitmap(bitmap, x, y); });
}

int DrawNamedBitmapOpaque(std::string_view name, int x, int y)
{
    return DrawByName(name, [&](const auto& bitmap) { return DrawBitmapOpaque(bitmap, x, y); });
}

int DrawNamedBitmapTranslucent(std::string_view name, int x, int y)
{
    return DrawByName(name,
                      [&](const auto& bitmap) { return DrawBitmapTranslucent(bitmap, x, y); });
}

int DrawNamedBitmapRect(std::string_view name, const ScreenRect& source, int x, int y)
{
    return DrawByName(name,
                      [&](const auto& bitmap) { return DrawBitmapRect(bitmap, source, x, y); });
}

int DrawNamedBitmapRectTinted(std::string_view name, const ScreenRect& source, int x, int y,
                              FrontColor color)
{
    return DrawByName(name, [&](const auto& bitmap) {
        return DrawBitmapRectTinted(bitmap, source, x, y, color);
    });
}
