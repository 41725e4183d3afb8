// The pages of the current pilot's records on the home screen, drawn only while there is a pilot. A
// page reads the record when it is told to rebuild, which it must be whenever the pilot, the career
// or the page has changed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "frontend/ui/rects.h"

void DrawPilotRecordPage(bool rebuild);  // the career in numbers
void DrawMedalsPage(bool rebuild);
void DrawRanksPage(bool rebuild);
void DrawMissionRecordPage(bool rebuild);  // what was reached in each mission
void DrawCampaignAwardsPage(bool rebuild);
void DrawCampaignRecordPage(bool rebuild);  // the films that can be watched again

std::string FormatElapsedTime(std::uint32_t seconds);  // "59:59", "25:00:00"

// ---- What the pages share

inline constexpr int kRecordLeft = 88, kRecordPitch = 15;

struct RecordCell {
    int x;
    std::string text;
    FrontColor color = kWhite;
    bool picture = false;  // the text names a bitmap
};
struct RecordRow {
    std::vector<RecordCell> cells;
    // A mission's row has an award in front of its title. A title that is too long ends in
    // `cut_mark`.
    std::string title = {};
    FrontColor title_color = kWhite;
    std::string_view cut_mark = {};
    std::string award = {};
    int award_tooltip = 0;
};
std::vector<RecordRow> MakeStatisticsRows();
std::vector<RecordRow> MakeMissionRecordRows();

void DrawRecordRow(const RecordRow& row, int y);

struct RecordTable {
    std::vector<RecordRow> rows;
    int first_row = 0;  // the first row on show; the scroll bar moves it
};
void DrawRecordTable(RecordTable& table);

// Levels run from 1, the best, to 6; 0 is none. Missions earn citations, everything else medals.
struct Award {
    std::string bitmap;
    int text;  // its name
};
Award GetMedal(int level);
// Returns the citation of the current career.
Award GetCitation(int level);
Award GetCitation(int level, int career);
