// The pages of the current pilot's records on the home screen, drawn only while there is a pilot. A
// page reads the record only when `rebuild` is true. It must be true in the first frame after the
// pilot, the career or the page has changed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "frontend/ui/rects.h"

// The rows of every page: where they begin, how high they are, and how many show at once.
inline constexpr int kRecordLeft = 88, kRecordPitch = 15, kShownRecords = 21;
inline constexpr ScreenRect kRecordScrollBar{425, 107, 434, 433};

struct RecordCell {
    int x;
    std::string text;
    FrontColor color = kWhite;
    bool picture = false;  // the text names a bitmap
};
struct RecordRow {
    std::vector<RecordCell> cells;
    // Only a mission's row has these: its title, which ends in `cut_mark` when it is too long, and
    // an award in front of it.
    std::string title = {};
    FrontColor title_color = kWhite;
    std::string_view cut_mark = {};
    std::string award = {};
    int award_tooltip = 0;  // a text
};

struct RecordTable {
    std::vector<RecordRow> rows;
    int first_row = 0;  // the first row on show; the scroll bar moves it
};

// Levels run from 1, the best, to 6; 0 is none. Training and combat earn citations; melees,
// tournaments and battles earn medals.
struct Award {
    std::string bitmap;
    int text;  // its name
};

// ---- record_pages.cpp

void DoStatisticsPage(bool rebuild);                   // the career in numbers
void DoMissionRecordPage(bool rebuild);                // what was reached in each mission
std::string FormatElapsedTime(std::uint32_t seconds);  // "59:59", "25:00:00"
// "3(1)": 3 full ones, 1 shared.
std::string FormatKills(int full, int shared, std::string_view gap = "");
void DrawRecordRow(const RecordRow& row, int y);
void DoRecordTable(RecordTable& table);

// ---- award_pages.cpp

void DrawMedalsPage(bool rebuild);
void DrawRanksPage(bool rebuild);

// ---- campaign_pages.cpp

void DoCampaignAwardsPage(bool rebuild);
void DoFilmsPage(bool rebuild);  // the films that can be watched again

// ---- statistics_rows.cpp

std::vector<RecordRow> MakeStatisticsRows();

// ---- mission_record_page.cpp

std::vector<RecordRow> MakeMissionRecordRows();
Award GetMedal(int level);
Award GetCitation(int level);  // of the current career
Award GetCitation(int level, int career);
