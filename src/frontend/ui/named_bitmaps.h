// The pictures of the menus: 8-bit bitmaps loaded from BMP files and drawn by name. Colour 0 is
// transparent.
#pragma once

#include <string_view>

#include "frontend/ui/rects.h"

struct NamedBitmap;

// Returns false when the file cannot be read, the name is taken or 512 bitmaps are loaded. Encoded
// bitmaps are smaller and drawn faster, but not translucent, tinted or in parts.
bool LoadNamedBitmapEx(std::string_view file, std::string_view name, bool encode);
bool LoadNamedBitmap(std::string_view file, std::string_view name);  // encoded
void FreeNamedBitmap(std::string_view name);
// Returns null when no bitmap has this name.
const NamedBitmap* FindNamedBitmap(std::string_view name);
struct BitmapSize {
    int width, height;
};
BitmapSize GetNamedBitmapSize(std::string_view name);  // 0 by 0 for an unknown name

// All return the edges that were cut (ClipBits) and draw nothing for a name that is not loaded.
int DrawNamedBitmap(std::string_view name, int x = 0, int y = 0);
int DrawNamedBitmapOpaque(std::string_view name, int x = 0, int y = 0);  // colour 0 too
int DrawNamedBitmapTranslucent(std::string_view name, int x = 0, int y = 0);
int DrawNamedBitmapRect(std::string_view name, const ScreenRect& source, int x, int y);
// Draws in shades of the colour: the bitmap's blue is the strength.
int DrawNamedBitmapRectTinted(std::string_view name, const ScreenRect& source, int x, int y,
                              FrontColor color);
