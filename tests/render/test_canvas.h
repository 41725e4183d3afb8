// A small target that shows what was drawn on it as text: '.' is colour 0, 'a' colour 1 and so on.
#pragma once

#include <string>
#include <vector>

#include "render/pixels.h"
#include "render/text_output.h"

constexpr int kBothDepths[] = {1, 2};  // bytes per pixel

class TestCanvas {
public:
    TestCanvas(int width, int height, int bytes_per_pixel)
        : pixels_(static_cast<std::size_t>((width + kMargin) * height * bytes_per_pixel)),
          scope_(
              {pixels_.data(), width, height, (width + kMargin) * bytes_per_pixel, bytes_per_pixel})
    {
        for (int i = 0; i < 256; ++i)
            hicolor_table[static_cast<std::size_t>(i)] = static_cast<std::uint16_t>(i << 8 | i);
        text_state = {};
        SetClipRect(0, 0, width, height);
    }

    // Rows from the top; what lies beside the target must stay empty.
    std::string Show() const
    {
        std::string text;
        for (int y = 0; y < draw_target.height; ++y) {
            for (int x = 0; x < draw_target.width + kMargin; ++x) {
                const int color = *draw_target.At(x, y);
                if (x < draw_target.width)
                    text += color == 0 ? '.' : static_cast<char>('a' + color - 1);
                else if (color != 0)
                    text += '!';
            }
            text += '\n';
        }
        return text;
    }

private:
    static constexpr int kMargin = 3;
    std::vector<std::uint8_t> pixels_;
    DrawTargetScope scope_;
};
