// Draws bitmaps and glyphs on the canvas or background. All return the edges that were cut
// (ClipBits).
#pragma once

#include "base/bmp_file.h"
#include "frontend/ui/rects.h"

struct NamedBitmap : Bitmap {
    std::array<FrontColor, 256> colors{};  // the palette, in the pixel format of the display
};

int DrawBitmap(const NamedBitmap& bitmap, int x, int y);
int DrawBitmapOpaque(const NamedBitmap& bitmap, int x, int y);

// These three do not draw encoded bitmaps (bmp_file.h).
int DrawBitmapTranslucent(const NamedBitmap& bitmap, int x, int y);
int DrawBitmapRect(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y);
int DrawBitmapRectTinted(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y,
                         FrontColor color);

// One character.
struct FrontGlyph {
    int width, height;
    const std::uint8_t* lines;  // run-length lines (bmp_file.h), in which every value but 0 is ink
};
int DrawFrontGlyph(const FrontGlyph& glyph, int x, int y, FrontColor color);
