/*
 * Shows the list of pilots and one page of records for the current pilot and career. Arriving
 * resets the selection, the lobby and the page, and may go straight on to hosting or joining a
 * game. A change of pilot, career or page redraws the backdrop and sets a flag, and the next page
 * to run takes that flag as the order to read the record again. Leaving frees the two backgrounds
 * that arriving has loaded.
 */
#include "frontend/pilots/home_screen.h"

#include <utility>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

// `run` gets true when the record may have changed since its last call, so a page can keep what it
// has worked out until then.
struct RecordPage {
    std::string_view overlay;
    void (*run)(bool rebuild);
    SideButton button;
    int title_right = 404;
};
constexpr RecordPage kPages[] = {
    {"regoverlay", DoStatisticsPage, {11, 114, "reg1u", "reg1d", 7}, 434},
    {"awardoverlay", DrawMedalsPage, {12, 142, "reg2u", "reg2d", 9}},
    {"promotionoverlay", DrawRanksPage, {13, 170, "reg3u", "reg3d", 8}},
    {"regoverlay", DoMissionRecordPage, {14, 198, "reg4u", "reg4d", 10}},
    {"regoverlay", DoCampaignAwardsPage, {15, 226, "reg5u", "reg5d", 826}},
    {{}, DoFilmsPage, {18, 254, "reg8u", "reg8d", 796}}};
// An index into kPages, by which DrawHomeBackdrop knows when to add the medal stands.
constexpr std::size_t kMedalsPage = 1;

struct HomeScreen {
    std::size_t page = 0;
    bool rebuild = true;  // the page has to look at the record again
} home;

// Without a pilot the title is just the name of the page; otherwise a colon, the rank and the name
// follow it.
void DrawRecordTitle(int text, int right)
{
    std::string title = GetFrontText(text);
    const std::string_view name = GetText(pilot.name);
    if (!name.empty())
        title += ": " + InColor(TextColor::LightBlue, GetText(pilot.rank_title)) + ' ' +
                 InColor(TextColor::Yellow, name);
    DrawTextCentered(kLargeFont, title, {84, 90, right, 106});
}

// Call it after the new page or career has been stored, because the backdrop is composed from both
// at once.
void ShowOtherRecords()
{
    home.rebuild = true;
    DrawHomeBackdrop();
}

// ---- The buttons at the left

void DoRecordPageButtons()
{
    constexpr std::size_t kCareerLights = 6;
    const auto career = static_cast<std::size_t>(pilot.career_faction);
    MenuLights lights;
    // Every light starts as active, and then the current page and career are set over that. Career
    // lights begin at index 6, with the faction's number added.
    lights.fill(kLightActive);
    SetPageLight(lights, kPages[home.page].button, true);
    lights[kCareerLights + career] = kLightLit;
    DrawMenuLights(lights);

    const std::int32_t chosen = DoCareerButtons(pilot.career_faction);
    // The buttons return the current faction when nothing was chosen, so the selection is taken
    // over only on a real change.
    if (chosen != pilot.career_faction) {
        pilot.career_faction = chosen;
        TakeCareerSelection();
        ShowOtherRecords();
    }
    for (std::size_t page = 0; page < std::size(kPages); ++page) {
        if (!DoPageButton(kPages[page].button, page == home.page)) continue;
        // Stored before the backdrop is drawn. Its page runs in the next frame, since the page of
        // this one has already run.
        home.page = page;
        ShowOtherRecords();
    }
}

// ---- Arriving

// These two go straight to the game for which a matchmaking program has started this one.
bool HostAtOnce()
{
    // Cleared first, so that coming back to the home screen later does not host again.
    launch_options.is_host = false;
    settings.networktype = kTcpIp;
    SetText(pilot.selection.game_name, "Internet game.");
    return OpenGame();
}

void JoinAtOnce()
{
    launch_options.is_client = false;
    settings.networktype = kTcpIp;
    selection.play_mode = PlayMode::Join;
    SwitchScreen(RunJoinScreen, LeaveJoinScreen);
}

void ReportMissingMusic()
{
    constexpr int kTextNoMusic = 765;
    static bool reported = false;
    // The exchange is reached only when the music is missing, so the notice appears once in a run
    // of the program, not on each visit.
    if (!HasMenuMusic() && !std::exchange(reported, true)) ShowNotice(kTextNoMusic);
}

// Returns false when the screen is left at once.
bool Arrive()
{
    FlushFrontKeys();
    ClearFrontCanvas();
    ReportMissingMusic();
    SetFrontMousePos(kOverFirstSideButton);
    // Drops what the last visit or game has left. It has to come before the career's selection is
    // taken and before a game is hosted or joined, as those fill it in again.
    selection = {};
    lobby = {};
    home = {};
    // With this option every visit selects the career's game, not only the choice of a pilot.
    if (launch_options.skip_intro) TakeCareerSelection();
    // If hosting fails, the visit goes on and the home screen appears as usual.
    if (launch_options.is_host && HostAtOnce()) return false;
    if (launch_options.is_client) {
        JoinAtOnce();
        return false;
    }

    // Loaded only after the ways out above, and before the backdrop, which needs one of the two.
    LoadNamedBitmap("frontres\\reg0.bmp", "background0");
    LoadNamedBitmap("frontres\\reg1.bmp", "background1");
    DrawHomeBackdrop();
    StartFadeIn();
    return true;
}

// Returns true when there is no joystick, not even the mouse as one.
bool ReportMissingJoystick()
{
    constexpr int kErrorLine = 2;
    if (CountFrontJoysticks() > 0) return false;
    ShowWarningBox(GetErrorText(kErrorLine)
                       .value_or("ERROR:  Joystick not detected!\n\n"
                                 "The game will not work properly\n"
                                 "without a joystick attached.\n\n"
                                 "Press ENTER to exit."));
    return true;
}

}  // namespace

void DrawHomeBackdrop()
{
    const bool kelmarin = pilot.career_faction == Faction::Kelmarin;
    const bool medals = home.page == kMedalsPage;
    // Gives an empty name on every page but the medals, so one list of layers serves all pages.
    const auto stand = [&](std::string_view of_tovan, std::string_view of_kelmarin) {
        return BackdropLayer{!medals ? "" : kelmarin ? of_kelmarin : of_tovan};
    };
    ComposeBackdrop({{kelmarin ? "background1" : "background0", Layer::Opaque},
                     {"frame"},
                     {"allactive"},
                     {"nameoverlay", Layer::Translucent},
                     {kPages[home.page].overlay, Layer::Translucent},
                     stand("tovplaque", "kelplaque"),
                     stand("tovmedal", "kelmedal"),
                     stand("tovtrophy", "keltrophy"),
                     stand("tovcitation", "kelcitation")});
}

void TakeCareerSelection()
{
    TakeSelection(pilot.Career().selection);
}

bool RunHomeScreen(int frame)
{
    if (frame == 0) {
        // Checked before Arrive, so nothing has been loaded or reset when the screen ends here.
        if (ReportMissingJoystick()) return true;
        if (!Arrive()) return false;
    }
    // Comes before the page, so that a newly chosen pilot's record is read in this same frame.
    if (DoPilotRoster(frame)) ShowOtherRecords();
    DrawVersionLine();
    DrawPilotBetweenEmblems(frame, pilot.career_faction, pilot.career_faction);
    const RecordPage& page = kPages[home.page];
    DrawRecordTitle(page.button.tooltip, page.title_right);
    const bool has_pilot = !GetText(pilot.name).empty();
    // The exchange hands the flag over once and clears it. Without a pilot it stays set and waits
    // for the first one.
    if (has_pilot) page.run(std::exchange(home.rebuild, false));
    DoRecordPageButtons();
    return DoMenuBar(MenuBar::Home);
}

void LeaveHomeScreen()
{
    FreeNamedBitmap("background0");
    FreeNamedBitmap("background1");
    ClearFocusRing();
}
