// The shape of a 3-D window, row by row: the kind of the first run (1 shows the scene, -1 is
// covered by the panel), then the lengths of runs whose kinds take turns, up to the window's width.
//
// Lengths above 255 are written in one way in memory and in the masks of target windows, and in two
// others in the art of views.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/bytes.h"

enum class MaskForm : std::uint8_t { Memory, ViewArt, NarrowViewArt };  // narrow: 320 pixels

void WriteMaskRun(int length, MaskForm form, ByteWriter& mask);
int ReadMaskRun(ByteReader& mask, MaskForm form);
// The art of wide views has no way to write the length 256.
constexpr bool CanWriteMaskRun(int length, MaskForm form)
{
    constexpr int kLongest = 766;
    return length > 0 && length <= kLongest && !(form == MaskForm::ViewArt && length == 256);
}

// Converts the mask of a view's art into the form that the scene's renderer reads. `mirrored` swaps
// left and right.
std::vector<std::uint8_t> BuildViewMask(std::span<const std::uint8_t> art, MaskForm form, int width,
                                        int rows, bool mirrored);
std::vector<std::uint8_t> BuildFullViewMask(int width, int rows);  // Leaves every pixel open.
