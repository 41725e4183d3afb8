// The light of what shines near a face, known at every 16th column and row of the view and evened
// out between them. A sample is costly, so every column keeps the last two: of the rows above and
// below.
#pragma once

#include <cstdint>
#include <vector>

#include "render/span/textured_span.h"

struct LightColumn {
    std::int64_t row = -2;  // of the grid; -2: not sampled yet
    float top, change;      // light at the row, and how it changes until the next one
};

struct LightColumns {
    explicit LightColumns(int view_width = 0) : columns(view_width / kSegment + 2) {}
    std::vector<LightColumn> columns;
    std::int64_t face_row = 0;  // no two faces have a row in common, so nothing has to be emptied
};

template <class Sample>  // float(int x, int y, float q), q being 1 / depth
class LightGrid {
public:
    LightGrid(LightColumns& columns, const Sample& sample)
        : columns_(columns.columns.data()),
          first_row_(columns.face_row += kRowsOfFace),
          sample_(sample)
    {
    }

    // The face's rows come from top to bottom.
    void BeginRow(int y)
    {
        y_ = y;
        part_ = float(y & (kSegment - 1)) * (1.0f / kSegment);
        if (row_ == first_row_ + (y >> kSegmentShift)) return;
        row_ = first_row_ + (y >> kSegmentShift);
        first_ = last_ = -1;
    }

    // Brings the samples for a span's columns up to date. It must be called before At.
    void Cover(const FacePlanes& face, int x, int end)
    {
        const int first = x >> kSegmentShift, last = (end + kSegment - 1) >> kSegmentShift;
        if (first < first_ || last > last_) Renew(face, x, first, last);
    }
    float At(int column) const  // Returns the light at a grid column in the current row.
    {
        return columns_[column].top + part_ * columns_[column].change;
    }

private:
    static constexpr int kRowsOfFace = 4096;

    [[gnu::noinline]] void Renew(const FacePlanes& face, int x, int first, int last)
    {
        const int below = y_ & (kSegment - 1);
        const float q_line = face.At(x, y_)[kQ] - float(x & (kSegment - 1)) * face.dx[kQ];
        RenewColumn(first, q_line - float(below) * face.dy[kQ],
                    q_line + float(kSegment - below) * face.dy[kQ]);
        // The other columns are lit at the depth of the row that is being drawn.
        float q = face.At((first + 1) * kSegment, y_)[kQ];
        for (int column = first + 1; column <= last; ++column, q += face.dx[kQ] * kSegment)
            RenewColumn(column, q, q);
        first_ = first;
        last_ = last;
    }
    void RenewColumn(int column, float q_top, float q_bottom)
    {
        LightColumn& light = columns_[column];
        if (light.row == row_) return;
        const int x = column * kSegment, top = y_ & ~(kSegment - 1);
        light.top = light.row == row_ - 1 ? light.top + light.change : sample_(x, top, q_top);
        light.change = sample_(x, top + kSegment, q_bottom) - light.top;
        light.row = row_;
    }

    LightColumn* columns_;
    std::int64_t first_row_, row_ = -1;
    int y_ = 0, first_ = -1, last_ = -1;  // columns that are up to date
    float part_ = 0;                      // of the way to the next row of the grid
    const Sample& sample_;
};

struct NoLightGrid {
    void BeginRow(int) {}
    void Cover(const FacePlanes&, int, int) {}
    float At(int) const { return 0; }
};
