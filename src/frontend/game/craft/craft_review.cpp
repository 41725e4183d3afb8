// All craft with their figures, as a popup over any screen that has the menu bar.
#include <algorithm>
#include <array>
#include <charconv>

#include "base/text_table.h"
#include "frontend/game/craft/craft_models.h"
#include "frontend/game/craft/model_viewer.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "world/objects/type_tables.h"

namespace {

// State of the popup while it is up. CloseCraftReview puts everything back to these defaults, and
// RunCraftReviewScreen reads open to notice a close that happened in the middle of a frame.
struct CraftReview {
    bool open = false;
    std::vector<CraftModel> craft;
    std::vector<CraftDescription> descriptions;
    std::size_t shown = 0;
    ViewerPose pose{.pitch = 110, .heading = 225};
    std::string model_before;  // of the screen below
} review;

// Loads the model and moves only the position of the pose, so the angles and the light that the
// player has set carry over from one craft to the next.
void ShowCraft(std::size_t index)
{
    // Covers an empty list too: Open asks for craft 0 without looking whether there is one.
    if (index >= review.craft.size()) return;
    review.shown = index;
    const CraftModel& craft = review.craft[index];
    LoadViewerModel(craft.file);
    // The second part of the position points away from the eye, so these two stand 100 units
    // farther back than the rest.
    const bool farther_away = craft.craft_type == kQuoin || craft.craft_type == kCorbel;
    review.pose.position = {0, farther_away ? 100 : 0, 0};
}

void Open()
{
    constexpr ScreenPoint kOverNextCraft{32, 319};
    SetFrontMousePos(kOverNextCraft);
    // The viewer holds one model and shares it with the screen below. Its file name has to be
    // noted here, before ShowCraft loads another model over it.
    review = {.open = true,
              .craft = LoadCraftModels(),
              .descriptions = LoadCraftDescriptions(),
              .model_before = GetViewerModel()};
    ShowCraft(0);
    LoadNamedBitmap("frontres\\review.bmp", "backreview");
    ComposeBackdrop({{"backreview", Layer::Opaque},
                     {"frame"},
                     {"alloff"},
                     {"configoverlay", Layer::Translucent}});
    StartFadeIn();
}

// ---- The sheet

constexpr int kRowPitch = 15;

// "four plain and two ion"
std::string DescribeGuns(const CraftPerformance& figures)
{
    constexpr int kTextLaser = 516, kTextIon = 517, kTextOne = 518, kMostInWords = 4;
    const auto describe = [](int count, int kind) {
        // A count of 1 picks text 518 and 4 picks 521; from 5 on the number is written in digits.
        // The count must not be 0, since that would pick 517, the word for ion guns. DescribeGuns
        // tests for this before each call.
        const std::string number =
            count <= kMostInWords ? GetFrontText(kTextOne + count - 1) : std::to_string(count);
        return number + ' ' + GetFrontText(kind);
    };
    std::string guns;
    if (figures.lasers) guns = describe(figures.lasers, kTextLaser);
    if (figures.lasers && figures.ion_guns) guns += ' ' + GetFrontText(kTextAnd) + ' ';
    if (figures.ion_guns) guns += describe(figures.ion_guns, kTextIon);
    return guns;
}

// Measures the model now in the viewer instead of reading a table, so the craft must have been
// loaded by ShowCraft first.
std::string DescribeLength()
{
    constexpr int kTextMetres = 712, kTextKilometres = 522, kKilometre = 1000;
    const int length = GetViewerModelLength();
    const bool in_kilometres = length >= kKilometre;
    char digits[32];
    // Both branches become a double, so metres get one decimal as well: a length of 850 is written
    // as 850.0 and one of 1600 as 1.6.
    const auto end = std::to_chars(std::begin(digits), std::end(digits),
                                   in_kilometres ? length / double{kKilometre} : length,
                                   std::chars_format::fixed, 1);
    return std::string(digits, end.ptr) + ' ' +
           GetFrontText(in_kilometres ? kTextKilometres : kTextMetres);
}

// Writes from the top down: each Add function draws at row_ and then moves it, so the order of the
// calls is the layout of the sheet.
class SpecSheet {
public:
    void AddText(std::string_view text, FrontColor color = kWhite)
    {
        DrawTextInRect(kFont, text, row_, TextAlign::Left, color);
        Skip(1);
    }
    void AddValue(int label, const std::string& value)
    {
        AddText(InColor(TextColor::Yellow, GetFrontText(label)) + ' ' +
                InColor(TextColor::Plain, value));
    }
    void AddFigure(int label, int figure, int unit)
    {
        AddValue(label, std::to_string(figure) + ' ' + GetFrontText(unit));
    }
    void AddParagraph(std::string_view text)
    {
        constexpr int kIndent = 20, kHeight = 120, kGap = 3;
        const ScreenRect place{row_.left + kIndent, row_.top, row_.right, row_.top + kHeight};
        // The sheet moves on by one row more than DrawWrappedText returns, so what follows sits
        // lower under a longer description.
        Skip(DrawWrappedText(kFont, text, place, kWhite, kGap) + 1);
    }
    void Skip(int rows) { row_ = MoveScreenRect(row_, 0, rows * kRowPitch); }

private:
    ScreenRect row_{88, 111, 332, 125};
};

void AddFighterFigures(SpecSheet& sheet, const CraftPerformance& figures)
{
    enum { kTextSpeed = 487, kTextAcceleration, kTextTurning, kTextGuns, kTextWarheads };
    enum { kTextSpeedUnit = 513, kTextAccelerationUnit = 514, kTextTurningUnit = 714 };
    sheet.AddFigure(kTextSpeed, figures.speed, kTextSpeedUnit);
    sheet.AddFigure(kTextAcceleration, figures.acceleration, kTextAccelerationUnit);
    sheet.AddFigure(kTextTurning, figures.turning, kTextTurningUnit);
    sheet.AddValue(kTextGuns, DescribeGuns(figures));
    sheet.AddValue(kTextWarheads, std::to_string(figures.warheads));
}

// Joins three sources by craft type: the texts of the description file, the performance figures
// and the object class. The class decides which rows appear.
void DrawCraftSpecSheet()
{
    enum { kTextClass = 483, kTextBuilder, kTextRole, kTextDescription, kTextCrew = 493 };
    enum { kTextLength = 492, kTextShield = 494, kTextHull = 495, kTextClasses = 496 };
    enum { kTextHullUnit = 713, kTextShieldUnit = 715 };
    // With no craft, shown is still 0 and would index an empty vector.
    if (review.craft.empty()) return;
    const int type = review.craft[review.shown].craft_type;
    // The descriptions start with type 1, so type 5 reads entry 4.
    const std::size_t index = static_cast<std::size_t>(std::max(type - 1, 0));
    // A type beyond the end of the file gets empty texts; the labels are still drawn, with nothing
    // after them.
    const CraftDescription text =
        index < review.descriptions.size() ? review.descriptions[index] : CraftDescription();
    const CraftPerformance figures = GetCraftPerformance(type).value_or(CraftPerformance{});
    const int object_class = object_types[type].object_class;

    SpecSheet sheet;
    sheet.AddText(text.name);
    sheet.Skip(1);
    sheet.AddValue(kTextClass, GetFrontText(kTextClasses + object_class));
    sheet.AddValue(kTextBuilder, text.builder);
    sheet.AddValue(kTextRole, text.role);
    sheet.AddText(GetFrontText(kTextDescription), front_colors.yellow);
    sheet.AddParagraph(text.description);
    sheet.Skip(1);
    // Fighters show speed, turning and arms, larger craft show length and crew, and mines and
    // stationary objects go straight on to shield and hull.
    if (object_class == kFighterClass) {
        AddFighterFigures(sheet, figures);
    } else if (object_class != kMineClass && object_class != kStationaryClass) {
        sheet.AddValue(kTextLength, DescribeLength());
        sheet.AddValue(kTextCrew, text.crew);
    }
    sheet.AddFigure(kTextShield, figures.shield, kTextShieldUnit);
    sheet.AddFigure(kTextHull, figures.hull, kTextHullUnit);
}

// ---- Buttons

enum { kTextTurn = 292, kTextTilt, kTextMoveLight, kTextNextCraft, kTextPreviousCraft };
constexpr SideButton kPitchButton{11, 114, "review1u", "review1d", kTextTilt},
    kHeadingButton{12, 142, "review2u", "review2d", kTextTurn},
    kLightButton{13, 170, "review3u", "review3d", kTextMoveLight},
    kNextButton{16, 306, "review6u", "review6d", kTextNextCraft},
    kPreviousButton{17, 334, "review7u", "review7d", kTextPreviousCraft};

// Turns the craft backward with the left mouse button and forward with the right one, for as long
// as it is held.
void DoTurnButton(const SideButton& button, float& angle)
{
    constexpr float kStep = 5, kFullTurn = 360;
    DoActionButton(button);
    // Turning depends on the button being held over the rectangle, not on the click that
    // DoActionButton reports, so it goes on by 5 degrees in every frame, a full turn in 72.
    if (!IsMouseIn(GetSideButtonRect(button))) return;
    if (IsLeftButtonDown()) {
        angle -= kStep;
        // 0 and 360 are the same direction. Going back, 5 becomes 0 and is stored as 360, so the
        // next step gives 355; going forward, 355 becomes 360 and is stored as 0.
        if (angle <= 0) angle = kFullTurn;
    }
    if (IsRightButtonDown()) {
        angle += kStep;
        if (angle >= kFullTurn) angle = 0;
    }
}

// The light comes from each of 27 directions in turn: each part of its vector takes 1, 0 and -1,
// and whenever one starts again at 1 the next one moves on.
void MoveLight()
{
    // Starting from 1, 1, 1 the next lights are 0, 1, 1 then -1, 1, 1 then 1, 0, 1. The 13th step
    // reaches 0, 0, 0, for which the viewer sets no sun, and the 27th is back at the start.
    Vector32& light = review.pose.light;
    for (std::int32_t* digit : {&light.x, &light.y, &light.z}) {
        if (--*digit >= -1) return;
        *digit = 1;
    }
}

void DoSideButtons()
{
    MenuLights lights{};
    for (const SideButton& button :
         {kPitchButton, kHeadingButton, kLightButton, kNextButton, kPreviousButton})
        SetActionLight(lights, button);
    DrawMenuLights(lights);

    // The max keeps an empty list from wrapping round to a huge index: last is then 0 and
    // ShowCraft turns it down. With three craft last is 2, and the next one after 2 is 0.
    const std::size_t last = std::max<std::size_t>(review.craft.size(), 1) - 1;
    if (DoActionButton(kPreviousButton)) ShowCraft(review.shown == 0 ? last : review.shown - 1);
    if (DoActionButton(kNextButton)) ShowCraft(review.shown == last ? 0 : review.shown + 1);
    if (DoActionButton(kLightButton)) MoveLight();
    DoTurnButton(kHeadingButton, review.pose.heading);
    DoTurnButton(kPitchButton, review.pose.pitch);
}

}  // namespace

bool RunCraftReviewScreen(int frame)
{
    if (frame == 0) Open();
    DrawViewerModel(review.pose, 280, 107, 327, 327);
    DrawTextCentered(kLargeFont, GetFrontText(kTextReview), {84, 90, 604, 106});
    DrawCraftSpecSheet();
    DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    if (DoMenuBar(MenuBar::Review)) return true;
    // The state has been emptied by then, and the buttons below must not work on it.
    if (!review.open) return false;  // the bar has closed it
    DoSideButtons();
    if (DoPopupLeaveButton()) CloseCraftReview();
    return false;
}

void CloseCraftReview()
{
    FlushFrontKeys();
    PopPopup();
    ReleaseMouseCapture();
    FreeNamedBitmap("backreview");
    // This has to come before the reset, which clears the name. The name is empty when the viewer
    // held no model at opening, and then there is nothing to bring back.
    if (!review.model_before.empty()) LoadViewerModel(review.model_before);
    // Frees both lists and sets open to false, which ends the frame early in RunCraftReviewScreen.
    review = {};
    StopFade();
}
