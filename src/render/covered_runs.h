// Reads from a view's mask (window_mask.h) which runs of pixels the panel covers.
#pragma once

#include <algorithm>

#include "render/scene_renderer.h"
#include "render/window_mask.h"

// Calls visit(row, first, end) for each covered run, from top to bottom and from left to right.
template <class Visit>
void ForEachCoveredRun(const SceneView& view, const Visit& visit)
{
    ByteReader mask(view.mask);
    const int width = view.viewport.width, height = view.viewport.height;
    for (int row = 0; row < height && !mask.Failed(); ++row) {
        bool is_open = mask.Read<std::int8_t>() > 0;
        for (int x = 0; x < width && !mask.Failed(); is_open = !is_open) {
            const int end = std::min(x + ReadMaskRun(mask, MaskForm::Memory), width);
            if (!is_open) visit(row, x, end);
            x = end;
        }
    }
}
