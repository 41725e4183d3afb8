/*
 * Turns rows of palette entries into run codes and reads the longer codes back. EncodeRunImage
 * sends each row through a RunWriter, which picks a pair, a gap, packed runs or a three-byte run.
 * On the way back, RunReader::Next unpacks the short runs itself and leaves the base and the codes
 * above it to the two methods here.
 */
#include "render/run_image.h"

#include <algorithm>

namespace {

constexpr int kLongestRun = 255;  // one more could be stored, but then a byte would be 255

class RunWriter {
public:
    RunWriter(RunDialect dialect, int base) : dialect_(dialect), base_(base)
    {
        // Base 0 needs no code, since a reader starts with it.
        if (base_ == 0) return;
        Put({run_code::kBase, base_});
        if (dialect_ == RunDialect::ImageSet) Put({base_ >> 8});
    }

    void WriteRow(std::span<const std::uint8_t> row)
    {
        while (!row.empty()) {
            // Both counts are at least 1, so the row always gets shorter.
            const int run = CountRun(row, 0), pair = CountRun(row, 1);
            const std::uint8_t color = row.front();
            // Pairs take three bytes, and are never transparent, as colour 0 may be.
            if (dialect_ == RunDialect::Screen && color != 0 && pair > run && pair > 4) {
                Put({run_code::kPairOrGap, color, pair - 1});
                row = row.subspan(pair);
            } else {
                WriteRun(color, run);
                row = row.subspan(run);
            }
        }
    }
    void Put(std::initializer_list<int> bytes)
    {
        for (int byte : bytes) codes_.push_back(static_cast<std::uint8_t>(byte));
    }
    std::vector<std::uint8_t> Take() { return std::move(codes_); }

private:
    // Counts the first pixels that have the row's first colour and, in turn, the one `step` above.
    static int CountRun(std::span<const std::uint8_t> row, int step)
    {
        // The sum in the comparison below is an int, so colour 255 pairs with nothing instead of
        // wrapping to 0.
        const int most = std::min<int>(static_cast<int>(row.size()), kLongestRun);
        int length = 1;
        while (length < most && row[length] == row.front() + (length & 1) * step) ++length;
        return length;
    }

    void WriteRun(int color, int length)
    {
        constexpr int kPackedLength = 1 << kScreenRunBits;
        // Packed runs have kScreenRunBits length bits in both dialects, so an image set written
        // here must be read with the same number.
        const int first_code = (color - base_) * kPackedLength;
        // Codes must not pass 250. The 62nd colour above the base starts at 248, which leaves
        // lengths 1 to 3; the 63rd would start at 252 and cannot be packed.
        const int longest = std::min(kPackedLength, run_code::kLastPacked + 1 - first_code);
        if (color == 0 && dialect_ == RunDialect::ImageSet) {
            Put({run_code::kPairOrGap, length - 1});
        } else if (color < base_ || longest < 1 || length > 2 * longest) {  // three bytes
            Put({run_code::kRun, length - 1, color});
        } else {
            // With base 0, seven pixels of colour 5 become 23 (four pixels) and 22 (three).
            for (; length > 0; length -= longest) Put({first_code + std::min(length, longest) - 1});
        }
    }

    RunDialect dialect_;
    int base_;
    std::vector<std::uint8_t> codes_;
};

}  // namespace

void RunReader::ReadBase()
{
    const int base =
        dialect_ == RunDialect::Screen ? codes_.Read<std::uint8_t>() : codes_.Read<std::uint16_t>();
    // The bytes are read even if the base is kept, or the next code would be taken from the middle
    // of this one.
    if (!keeps_base_) base_ = base;
}

PixelRun RunReader::ReadLongRun(std::uint8_t code)
{
    const auto next = [this] { return int{codes_.Read<std::uint8_t>()}; };
    PixelRun run{PixelRun::EndOfImage};
    switch (code) {
        case run_code::kRun:
            run.kind = PixelRun::Color;
            run.length = next() + 1;
            run.color = next();
            break;
        case run_code::kPairOrGap:
            run.kind = dialect_ == RunDialect::Screen ? PixelRun::Pair : PixelRun::Gap;
            if (run.kind == PixelRun::Pair) run.color = next();
            run.length = next() + 1;
            break;
        case run_code::kEndOfRow:
            run.kind = PixelRun::EndOfRow;
            break;
        default:
            break;
    }
    // Next also comes here when it could not read a code, so a cut-off picture ends instead of
    // giving a run made of missing bytes.
    return codes_.Failed() ? PixelRun{PixelRun::EndOfImage} : run;
}

std::vector<std::uint8_t> EncodeRunImage(std::span<const std::uint8_t> pixels, int width,
                                         int height, RunDialect dialect, int base)
{
    RunWriter codes(dialect, base);
    for (int y = 0; y < height; ++y) {
        // The code stands between rows only. Two rows of three pixels of colour 5 give 22, 254,
        // 22, 255.
        if (y > 0) codes.Put({run_code::kEndOfRow});
        codes.WriteRow(pixels.subspan(std::size_t(y) * width, width));
    }
    codes.Put({run_code::kEndOfImage});
    return codes.Take();
}
