/*
 * Keeps each row of the view as a linked list of spans, sorted by column and never overlapping.
 * The first entries of the shared array are the rows' heads, so a row's number doubles as the
 * place before its first span. InsertSpan walks the list and lets Settle decide, overlap by
 * overlap, which span shows, by the planes that FindHidden compares. AddFace must come before the
 * spans that use its number.
 */
#include "render/span/row_spans.h"

#include <cmath>

namespace {

constexpr std::size_t kUsualSpans = 20000, kUsualFaces = 5001;  // frames with more allocate
// An even 1 / depth far beyond that of a face past the near plane, so FindHidden's first test lets
// it win.
constexpr FaceDepth kCockpit = {0, 0, 1e32f, 1e32f, 1e32f};

void MoveStart(RowSpan& span, int first)
{
    span.light += float(first - span.first) * span.light_slope;
    span.first = first;
}

RowSpan Cut(RowSpan span, int first, int end)
{
    MoveStart(span, first);
    span.end = end;
    return span;
}

}  // namespace

void RowSpans::Begin(int height)
{
    spans_.reserve(kUsualSpans);
    spans_.assign(std::size_t(height), RowSpan{});
    free_ = -1;
    depths_.reserve(kUsualFaces);
    depths_.assign(1, kCockpit);
}

int RowSpans::AddFace(const FaceDepth& depth)
{
    depths_.push_back(depth);
    return int(depths_.size()) - 1;
}

int RowSpans::Link(int before, RowSpan span)
{
    int place = free_;
    if (place >= 0) {
        free_ = At(place).next;
    } else {
        place = int(spans_.size());
        spans_.emplace_back();
    }
    span.next = At(before).next;
    At(place) = span;
    At(before).next = place;
    return place;
}

void RowSpans::UnlinkNext(int before)
{
    const int span = At(before).next;
    At(before).next = At(span).next;
    At(span).next = free_;
    free_ = span;
}

void RowSpans::AppendCockpit(int row, int first, int end)
{
    int last = row;
    while (At(last).next >= 0) last = At(last).next;
    Link(last, {.first = first, .end = end});
}

Columns RowSpans::FindHidden(int row, int face, const FaceDepth& other, Columns columns) const
{
    const FaceDepth& there = depths_[std::size_t(face)];
    const auto [first, end] = columns;
    if (other.nearest <= there.farthest) return columns;
    if (other.farthest >= there.nearest) return {end, end};

    const float lead = there.At(first, row) - other.At(first, row);
    const float last_lead = there.At(end - 1, row) - other.At(end - 1, row);
    if (lead >= 0 && last_lead >= 0) return columns;
    if (!(lead >= 0 || last_lead >= 0)) return {end, end};
    // One lead is negative here and the other is not, and the planes cross where the lead is 0.
    // With columns 10 to 20, a lead of 3 at the first and -2 at the last, the crossing is 3 / 5 *
    // 10 = 6, and `face` hides columns 10 to 16. The limits leave each side at least one column.
    const float crossing = lead / (lead - last_lead) * float(end - 1 - first);
    if (lead >= 0) return {first, std::min(first + int(crossing) + 1, end - 1)};
    return {std::max(first + int(std::ceil(crossing)), first + 1), end};
}

void RowSpans::InsertSpan(int row, RowSpan span)
{
    int before = row;
    while (At(before).next >= 0 && At(At(before).next).end <= span.first) before = At(before).next;
    while (span.first < span.end) {
        const int next = At(before).next;
        if (next < 0 || At(next).first >= span.end) {
            Link(before, span);
            return;
        }
        before = Settle(before, span, row);
    }
}

// Decides which span shows in the columns that the new one shares with the next one of the row.
// Returns the span after which the rest of the new one belongs, which may still be all of it.
int RowSpans::Settle(int before, RowSpan& span, int row)
{
    const int at = At(before).next;
    // A copy, because its place is freed and may be reused before its right part is linked.
    const RowSpan old = At(at);
    const Columns shared = {std::max(old.first, span.first), std::min(old.end, span.end)};
    const Columns hidden = FindHidden(row, old.face, depths_[std::size_t(span.face)], shared);

    // The old span keeps its own columns to the left, and what it hides of the new one's start.
    const bool hides_start = hidden.first == shared.first && !hidden.IsEmpty();
    const int left_end = hides_start ? hidden.end : shared.first;
    const bool hides_end = hidden.end == shared.end && !hidden.IsEmpty();
    const int right_first = hides_end ? hidden.first : shared.end;

    if (hides_start && span.first < shared.first) {
        before = Link(before, Cut(span, span.first, shared.first));
    }
    if (hides_start && hides_end) {  // all of the old span stays as it is
        MoveStart(span, shared.end);
        return at;
    }
    // The old span is taken out and its visible pieces are put back. A new span over columns 40 to
    // 60, in front of an old one over 0 to 100, leaves 0 to 40 and 60 to 100.
    UnlinkNext(before);
    if (old.first < left_end) before = Link(before, Cut(old, old.first, left_end));
    if (hides_start) MoveStart(span, hidden.end);
    if (right_first < old.end) {
        if (hides_end) {
            before = Link(before, Cut(span, span.first, hidden.first));
            MoveStart(span, shared.end);
            return Link(before, Cut(old, right_first, old.end));
        }
        // `before` stays to the left of this piece, as the rest of the new span goes between.
        Link(before, Cut(old, right_first, old.end));
    }
    return before;
}
