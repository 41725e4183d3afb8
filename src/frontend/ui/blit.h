// Puts bitmaps and glyphs on what is being drawn. All return the edges that were cut (ClipBits).
#pragma once

#include "base/bmp_file.h"
#include "frontend/ui/rects.h"

// A bitmap and its palette as pixels of the display.
struct NamedBitmap : Bitmap {
    std::array<FrontColor, 256> colors{};
};

int DrawBitmap(const NamedBitmap& bitmap, int x, int y);
int DrawBitmapOpaque(const NamedBitmap& bitmap, int x, int y);

// These three draw nothing of encoded bitmaps.
int DrawBitmapTranslucent(const NamedBitmap& bitmap, int x, int y);
int DrawBitmapRect(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y);
int DrawBitmapRectTinted(const NamedBitmap& bitmap, const ScreenRect& source, int x, int y,
                         FrontColor color);

// One character: run-length lines in which every value but 0 is ink.
struct FrontGlyph {
    int width, height;
    const std::uint8_t* lines;
};
int DrawFrontGlyph(const FrontGlyph& glyph, int x, int y, FrontColor color);
