/*
 * Draws the tables of the pilot's record and formats their times and kills. A page function passes
 * its row maker to DoTablePage, which calls it when a rebuild is asked for and otherwise reuses
 * the stored rows. DoRecordTable then picks the rows that are in view, and DrawRecordRow puts
 * cells, award and title on the screen. Each part that narrows the draw clip puts the old one
 * back.
 */
#include "frontend/pilots/record_pages.h"

#include <algorithm>

#include "base/text_table.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/widgets.h"

namespace {

constexpr int kFirstRowY = 111, kScrollBarId = 3;
constexpr int kTitleLeft = 125, kTitleRight = 303;

std::string FormatTwoDigits(std::uint32_t number)
{
    return (number < 10 ? "0" : "") + std::to_string(number);
}

void DrawPicture(const RecordCell& cell, int y)
{
    const int height = GetNamedBitmapSize(cell.text).height;
    // Centres the picture in the row. One taller than the row starts at its top instead of
    // reaching into the row above.
    DrawNamedBitmap(cell.text, cell.x, y + std::max(kRecordPitch - height, 0) / 2);
}

// A text is cut where the next cell begins.
void DrawCells(const std::vector<RecordCell>& cells, int y)
{
    constexpr int kGap = 2;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const RecordCell& cell = cells[i];
        if (cell.picture) {
            DrawPicture(cell, y);
            continue;
        }
        const ScreenRect clip = GetDrawClip();
        ScreenRect room = clip;
        // Cells must be ordered by x. A next cell at 373 ends this one at 371, and the last one
        // runs on to the edge of the old clip.
        if (i + 1 < cells.size()) room.right = std::min(room.right, cells[i + 1].x - kGap);
        SetDrawClip(room);
        DrawTextAt(kFont, cell.text, cell.x, y, cell.color);
        SetDrawClip(clip);
    }
}

void DrawAward(const RecordRow& row, int y)
{
    if (row.award.empty()) return;
    DrawNamedBitmap(row.award, kRecordLeft, y);
    // The tooltip covers the whole space left of the title, however small the bitmap is.
    ShowTooltip({kRecordLeft, y, kTitleLeft, y + kRecordPitch - 1},
                GetFrontText(row.award_tooltip));
}

void DoTablePage(bool rebuild, std::vector<RecordRow> (*make_rows)())
{
    // Shared by all pages, so the first call for another page must ask for a rebuild. That
    // replaces the scroll position along with the rows.
    static RecordTable table;  // of the page on show
    if (rebuild) table = {make_rows()};
    DoRecordTable(table);
}

}  // namespace

void DrawRecordRow(const RecordRow& row, int y)
{
    DrawCells(row.cells, y);
    DrawAward(row, y);
    if (row.title.empty()) return;
    const ScreenRect clip = SetDrawClip({kTitleLeft, y, kTitleRight, y + kRecordPitch});
    const int cut = DrawTextAt(kFont, row.title, kTitleLeft, y, row.title_color);
    SetDrawClip(clip);
    // The mark starts where the title's clip ends, so the old clip has to be back before it is
    // drawn.
    if (cut & kCutRight) DrawTextAt(kFont, row.cut_mark, kTitleRight, y, row.title_color);
}

void DoRecordTable(RecordTable& table)
{
    const int count = static_cast<int>(table.rows.size());
    // A table that fits has no scroll bar and leaves first_row alone.
    if (count > kShownRecords)
        table.first_row = DoScrollBar(kRecordScrollBar, table.first_row, count, kScrollBarId);
    const int last = std::min(count, table.first_row + kShownRecords);
    for (int row = table.first_row; row < last; ++row)
        DrawRecordRow(table.rows[row], kFirstRowY + kRecordPitch * (row - table.first_row));
}

std::string FormatElapsedTime(std::uint32_t seconds)
{
    const std::string short_time =
        FormatTwoDigits(seconds / 60 % 60) + ':' + FormatTwoDigits(seconds % 60);
    // Hours appear from 3600 seconds on: 125 gives 02:05 and 3725 gives 01:02:05.
    const std::uint32_t hours = seconds / 3600;
    return hours ? FormatTwoDigits(hours) + ':' + short_time : short_time;
}

std::string FormatKills(int full, int shared, std::string_view gap)
{
    // With 3, 1 and a blank as the gap this gives 3 (1).
    return std::to_string(full).append(gap) + '(' + std::to_string(shared) + ')';
}

void DoStatisticsPage(bool rebuild)
{
    DoTablePage(rebuild, MakeStatisticsRows);
}

void DoMissionRecordPage(bool rebuild)
{
    DoTablePage(rebuild, MakeMissionRecordRows);
}
