// Run-length pictures of the flight, in entries of the game palette or of the picture's own. Rows
// go from the top; a row may end early.
//
// Panels and icons (Screen) and the frames of image sets have the same codes but for three:
//   0 to 250   a packed run: the lowest two bits (image sets say how many) are its length - 1,
//              the others its colour, counted from the base
//   251 b      the base colour is b (image sets: two bytes)
//   252 c n    n + 1 pixels of the colours c and c + 1 in turn (image sets: 252 n, a gap)
//   253 n c    n + 1 pixels of colour c
//   254        the row ends
//   255        the picture ends
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/bytes.h"

enum class RunDialect : std::uint8_t { Screen, ImageSet };

namespace run_code {
constexpr std::uint8_t kLastPacked = 250, kBase = 251, kPairOrGap = 252, kRun = 253,
                       kEndOfRow = 254, kEndOfImage = 255;
}
constexpr int kScreenRunBits = 2;  // of packed runs; image sets name their own

struct PixelRun {
    enum Kind : std::uint8_t { Color, Pair, Gap, EndOfRow, EndOfImage };
    Kind kind;
    int length = 0;
    int color = 0;  // of a pair: the first
};

class RunReader {
public:
    explicit RunReader(std::span<const std::uint8_t> codes, RunDialect dialect = RunDialect::Screen,
                       int run_bits = kScreenRunBits)
        : codes_(codes), dialect_(dialect), run_bits_(run_bits)
    {
    }

    PixelRun Next()  // A picture that is cut off ends there.
    {
        std::uint8_t code;
        while ((code = codes_.Read<std::uint8_t>()) == run_code::kBase) ReadBase();
        if (code > run_code::kLastPacked || codes_.Failed()) return ReadLongRun(code);
        return {PixelRun::Color, (code & ((1 << run_bits_) - 1)) + 1, base_ + (code >> run_bits_)};
    }
    void KeepBase() { keeps_base_ = true; }  // Makes the reader ignore the picture's base codes.
    std::size_t Position() const { return codes_.Position(); }

private:
    void ReadBase();
    PixelRun ReadLongRun(std::uint8_t code);

    ByteReader codes_;
    RunDialect dialect_;
    int run_bits_, base_ = 0;
    bool keeps_base_ = false;
};

// Encodes a picture of width x height entries, with its end code. No other byte is 255 as long as
// no entry is. A base above 0 makes packed runs of the 62 colours from there on.
std::vector<std::uint8_t> EncodeRunImage(std::span<const std::uint8_t> pixels, int width,
                                         int height, RunDialect dialect, int base = 0);
