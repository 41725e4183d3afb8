/*
 * Writes and reads the lengths of runs in a window mask as one, two or three bytes. A first byte
 * above 0 is the length itself; a 0 announces a longer one, counted from the starts that GetSteps
 * gives for the form.
 */
#include "cockpit/window_mask.h"

namespace {

// A length of n bytes is n - 1 zeros and the rest above a start.
struct Steps {
    int second, third;
};
constexpr Steps GetSteps(MaskForm form)
{
    return form == MaskForm::Memory ? Steps{255, 511} : Steps{256, 512};
}

}  // namespace

void WriteMaskRun(int length, MaskForm form, ByteWriter& mask)
{
    const auto [second, third] = GetSteps(form);
    const auto put = [&mask](int byte) { mask.Write(static_cast<std::uint8_t>(byte)); };
    if (length > 255) put(0);
    if (length <= 255) {
        put(length);
    } else if (length < third) {
        put(length - second);
    } else {
        put(0);
        put(length - third);
    }
}

int ReadMaskRun(ByteReader& mask, MaskForm form)
{
    const auto [second, third] = GetSteps(form);
    if (const int length = mask.Read<std::uint8_t>()) return length;
    const int rest = mask.Read<std::uint8_t>();
    // The narrow art has no third byte, so there a rest of 0 means exactly 256.
    if (rest > 0 || form == MaskForm::NarrowViewArt) return second + rest;
    return third + mask.Read<std::uint8_t>();
}
