// What the view shows, row by row: spans of faces from left to right, none over another.
//
// This is the whole hidden-surface solution. A span that is put in meets the ones that are there:
// where the planes of two faces cross inside a row, each keeps its own side. So every pixel is
// drawn once, and sprites and brackets find here what stands in front of them.
#pragma once

#include <vector>

#include "render/columns.h"
#include "render/span/textured_span.h"

struct FaceDepth {  // All values are 1 / depth, so larger is nearer.
    float dx, dy, origin;
    float nearest, farthest;  // at the face's corners
    float At(int x, int y) const { return float(y) * dy + origin + float(x) * dx; }
};

struct RowSpan {
    int next = -1;           // of the row; -1: none
    int first = 0, end = 0;  // columns; the end lies outside
    int face = 0;
    float light = 0, light_slope = 0;  // at the first column, and from column to column
};

class RowSpans {
public:
    // Empties all rows. Face 0 is in front of everything: the cockpit.
    void Begin(int height);
    int AddFace(const FaceDepth& depth);
    void InsertSpan(int row, RowSpan span);
    // Adds a run of the cockpit. The runs must come before any face, and from left to right.
    void AppendCockpit(int row, int first, int end);

    // Returns the columns in which `face` hides `other`. Both are planes, so these are either the
    // first or the last of the given columns. At equal depth `face` wins.
    Columns FindHidden(int row, int face, const FaceDepth& other, Columns columns) const;

    // Calls paint(Columns) for those of the columns where nothing in the row is nearer than 1 / q.
    template <class Paint>
    void PaintWhereVisible(int row, float q, Columns columns, const Paint& paint) const
    {
        const FaceDepth even{0, 0, q, q, q};
        ForEach(row, [&](const RowSpan& span) {
            const Columns shared = {std::max(span.first, columns.first),
                                    std::min(span.end, columns.end)};
            if (shared.IsEmpty()) return;
            const Columns hidden = FindHidden(row, span.face, even, shared);
            if (hidden.IsEmpty()) return;
            if (columns.first < hidden.first) paint(Columns{columns.first, hidden.first});
            columns.first = hidden.end;
        });
        if (!columns.IsEmpty()) paint(columns);
    }

    // Calls visit(const RowSpan&) from left to right.
    template <class Visit>
    void ForEach(int row, const Visit& visit) const
    {
        for (int span = spans_[std::size_t(row)].next; span >= 0;
             span = spans_[std::size_t(span)].next)
            visit(spans_[std::size_t(span)]);
    }

private:
    int Link(int before, RowSpan span);
    void UnlinkNext(int before);
    int Settle(int before, RowSpan& span, int row);

    RowSpan& At(int span) { return spans_[std::size_t(span)]; }

    std::vector<RowSpan> spans_;  // the first ones are the heads of the rows
    int free_ = -1;               // the head of the list of unused spans
    std::vector<FaceDepth> depths_;
};
