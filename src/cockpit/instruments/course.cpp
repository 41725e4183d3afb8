/*
 * Draws the training course's figures: the clock with the bonus over the view, and a panel of five
 * lines at a place that the caller gives. Both choose their measures by the size of the view. In
 * the panel, words and fixed values are drawn only when it is new, while the changing numbers are
 * drawn at every call.
 */
#include "cockpit/instruments/course.h"

#include <algorithm>

#include "cockpit/flight_texts.h"
#include "cockpit/panel.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

bool IsWide()
{
    return GetViewSize() == kWideView;
}

// In these craft the figures stand a little further right than in all others.
bool StandFurtherRight()
{
    constexpr int kTypes[] = {kLancet, kOriel, kBarrow, kPlinth};
    const CraftRecord* craft = GetCraft(GetOwnPlayer().craft_row);
    // Without a craft the answer is no, and the panel takes the place that most types have.
    return craft && std::ranges::count(kTypes, craft->craft_type, GetCraftTypeRow) > 0;
}

}  // namespace

void DrawCourseClock(int seconds_left, int bonus)
{
    struct Places {
        int time, bonus, y;
    };
    const auto [time, bonus_place, y] = IsWide() ? Places{360, 465, 456} : Places{200, 255, 190};
    const TextStateScope text;
    ClipToView();
    SetTextFont(kReadingFont);
    SetTextColor(kWhiteText);
    SetTextBackColor(kPanelGround);
    SetClearToEol(false);
    text_state.shadow_on = true;
    SetTextPos(time, y);
    // 75 seconds are drawn as 1 and 15, with the colon between them.
    DrawNumber32(seconds_left / 60, 2, 2);
    DrawGlyph(':');
    DrawNumber32(seconds_left % 60, 2, 2);
    SetTextPos(bonus_place, y);
    DrawNumber32(bonus, 5, 1);
}

void DrawCoursePanel(int x, int y, bool new_panel)
{
    const int unit = IsWide() ? 16 : 8;
    // In the wide view this is x + 16 for the four types above and x - 16 for the others.
    const int left = x + (StandFurtherRight() ? unit : -unit);
    const MissionState& mission = world.mission;
    // The order must match the entries of TextSection::CoursePanel, because a line's index also
    // picks its word.
    const struct {
        char word_color, number_color;
        int value, places;
        bool changes;
    } lines[] = {{kWhiteText, kWhiteText, mission.level, 2, false},
                 {kDimRedText, kRedText, mission.gates_left, 3, true},
                 {kDimGreenText, kGreenText, mission.gates_passed, 3, true},
                 {kDimBlueText, kBlueText, mission.course_hits, 3, true},
                 {kDimYellowText, kYellowText, mission.course_score, 6, true}};
    const TextStateScope text;
    ClipToView();
    SetTextFont(kLabelFont);
    SetTextBackColor(kTargetDisplayGround);
    const int line_step = text_state.font->line_height + 2;
    const int number_end = left + GetTextWidth("000000 000000");
    for (int i = 0; const auto& line : lines) {
        const int row = y + unit / 2 + i * line_step;
        if (new_panel) {
            SetTextColor(line.word_color);
            SetTextPos(left, row);
            DrawString(GetFlightText(TextSection::CoursePanel, i));
        }
        if (new_panel || line.changes) {
            SetTextColor(line.number_color);
            // Aligns the numbers on the right: one of 3 places starts three zeros' widths before
            // number_end, one of 6 places starts six.
            SetTextPos(number_end - GetTextWidth("0") * line.places, row);
            DrawNumber32(line.value, line.places, 1);
        }
        ++i;
    }
}
