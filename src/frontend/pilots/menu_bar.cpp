/*
 * Runs the row of buttons and keeps leaving a game orderly. DoMenuBar is called once a frame: it
 * runs help, then exit unless a popup is open, then settings and review, and last the activities
 * where the screen has them. Exit and the activities share FindLeaveQuestion, which picks the
 * question from selection, lobby and pilot. After a yes the other players are told first, then the
 * session is closed, and only then does the program end or SwitchScreen start the new activity.
 * The message must come first because TellOthers still reads lobby.host, which LeaveFor clears.
 */
#include "frontend/pilots/menu_bar.h"

#include "base/text_table.h"
#include "frontend/pilots/config_screen.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/reports.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "net/lobby_session.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

// One button of the bar. The tooltip is not part of it but is passed with each call, since the
// same button needs another one while its popup is open or when the connection changes.
struct BarButton {
    int id;
    ScreenRect rect;
    std::string_view down;
    int label;                 // a text
    std::string_view up = {};  // usually part of the backdrop
};
constexpr BarButton kHome{0, {9, 4, 62, 71}, "pilotregdown", 565};
constexpr BarButton kReview{1, {63, 4, 147, 57}, "reviewcraftdown", 566};
constexpr BarButton kSolo{2, {153, 4, 252, 43}, "flysolodown", 2};
constexpr BarButton kJoin{3, {390, 4, 496, 43}, "joinindown", 3};
constexpr BarButton kHost{4, {257, 4, 389, 42}, "creategamedown", 4};
constexpr BarButton kConfig{5, {503, 4, 581, 56}, "configdown", 567};
constexpr BarButton kExit{6, {586, 4, 633, 71}, "exitdown", 568};

ImageButton MakeButton(const BarButton& button, int tooltip)
{
    return {.rect = button.rect,
            .up = button.up,
            .down = button.down,
            .tooltip = GetFrontText(tooltip),
            .label = GetFrontText(button.label),
            .id = button.id};
}

bool DoBarButton(const BarButton& button, int tooltip)
{
    return DoImageButton(MakeButton(button, tooltip));
}

// Runs the button of the popup that is open. Returns true when it was clicked: the popup closes.
bool DoLitButton(const BarButton& button, int tooltip)
{
    DrawLitButton(MakeButton(button, tooltip));
    // The lit button is just drawn, so the click is tested and the sound played by hand.
    if (!WasClickedIn(button.rect)) return false;
    PlayButtonSound("buttonsound");
    return true;
}

bool HasActivities(MenuBar bar)
{
    // The debriefing and the two popups offer no change of activity. DoPopupButtons uses the same
    // test to withhold the review button from the debriefing.
    return bar == MenuBar::Home || bar == MenuBar::Setup;
}

// ---- Leaving

constexpr int kNoQuestion = 0;

// Returns the first text of the question that is asked before a game is left.
int FindLeaveQuestion()
{
    // Before a game is under way nothing is lost by leaving, whatever the mode.
    if (!selection.under_way) return kNoQuestion;
    if (!IsSolo()) return lobby.host ? kTextAskEndForAll : kTextAskLeaveGame;
    // Alone, a single game is left without a question; one that belongs to a sequence asks. With
    // sequence_flag set and the type Melee the text is that of a tournament, with Combat that of a
    // battle, and otherwise that of a campaign.
    if (!pilot.selection.sequence_flag) return kNoQuestion;
    switch (pilot.selection.game_type) {
        case GameType::Melee:
            return kTextAskLeaveTournament;
        case GameType::Combat:
            return kTextAskLeaveBattle;
        default:
            return kTextAskLeaveCampaign;
    }
}

bool AskBeforeLeaving()
{
    const int question = FindLeaveQuestion();
    // Without a question the answer counts as yes, and no dialog appears.
    return question == kNoQuestion || AskToConfirm(question);
}

void TellOthers(MenuBar bar)
{
    if (IsSolo()) return;
    // A host who leaves at the debriefing of a single game sends HostQuits; during setup or within
    // a sequence it is HostLeaves. A guest writes to the host alone.
    const bool others_go_on = bar == MenuBar::Debriefing && !pilot.selection.sequence_flag;
    if (lobby.host)
        SendLobbyMessage(kToAll, others_go_on ? LobbyMessage::HostQuits : LobbyMessage::HostLeaves);
    else
        SendLobbyMessage(GetLobbyHostId(), LobbyMessage::PlayerLeaves);
}

void LeaveFor(PlayMode mode, MenuBar bar)
{
    // This has to precede the lines below: they close the session and clear lobby.host, which
    // decides who gets which message.
    if (bar == MenuBar::Setup) TellOthers(bar);
    CloseLobbySession();
    lobby.players = {};
    lobby.host = lobby.started = false;
    selection.play_mode = mode;
}

// Returns true when there is no pilot.
bool ReportMissingPilot()
{
    constexpr int kTextNoPilot = 524;
    if (!GetCurrentPilotFile().empty()) return false;
    ShowNotice(kTextNoPilot);
    return true;
}

// ---- Buttons

void DoHelpButton()
{
    constexpr int kTextShowNames = 703, kTextHideNames = 704;
    constexpr ScreenRect kRect{610, 445, 634, 469};
    DrawNamedBitmap(settings.help_on ? "helpdown" : "helpup", kRect.left, kRect.top);
    if (DoImageButton({.rect = kRect,
                       .tooltip = GetFrontText(settings.help_on ? kTextHideNames : kTextShowNames),
                       .id = 35}))
        settings.help_on = !settings.help_on;
}

bool DoExitButton(MenuBar bar)
{
    constexpr int kTextExit = 6, kTextQuestion = 634;
    BarButton button = kExit;
    if (bar == MenuBar::Debriefing) {  // whose backdrop shows all buttons switched off
        // DoPopupButtons runs the settings button without an up picture, so on this backdrop its
        // picture must be drawn here beforehand.
        DrawNamedBitmap("configup");
        button.up = "exitup";
    }
    bool pressed = DoBarButton(button, kTextExit);
    // The screens of a game that is flown alone have nothing to type into, so no key may wait
    // there.
    const bool drops_keys = IsSolo() && bar != MenuBar::Home;
    while (drops_keys && PeekFrontKey() != 0 && PeekFrontKey() != kEscape) ReadFrontKey();
    // The loop above stops at Escape, so it is still in the queue here. It is taken out before the
    // question opens and then counts like a click on the button.
    if (PeekFrontKey() == kEscape) {
        ReadFrontKey();
        pressed = true;
    }
    if (!pressed) return false;

    const int question = FindLeaveQuestion();
    // Leaving the program is confirmed even when no game would be lost; then the general question
    // stands in. A no leaves the settings, the session and the other players untouched.
    if (!AskToConfirm(question == kNoQuestion ? kTextQuestion : question)) return false;
    if (bar != MenuBar::Home) TellOthers(bar);
    WriteConfig();
    CloseLobbySessionQuiet();
    return true;
}

void DoPopupButtons(MenuBar bar)
{
    constexpr int kTextConfig = 5, kTextCloseConfig = 570, kTextCloseReview = 571;
    // While a popup is open its own button is lit and closes it, and the other one is not run. So
    // a second popup cannot be queued from here.
    if (bar == MenuBar::Settings) {
        if (DoLitButton(kConfig, kTextCloseConfig)) CloseConfigScreen();
    } else if (bar == MenuBar::Review) {
        if (DoLitButton(kReview, kTextCloseReview)) CloseCraftReview();
    } else {
        if (DoBarButton(kConfig, kTextConfig)) QueuePopup(RunConfigScreen);
        if (HasActivities(bar) && DoBarButton(kReview, kTextReview))
            QueuePopup(RunCraftReviewScreen);
    }
}

// The tooltips by NetworkType, and in each pair by async_flag.
constexpr struct {
    int join[2], create[2];
} kConnectionTexts[] = {{{728, 727}, {722, 721}},
                        {{730, 729}, {724, 723}},
                        {{731, 731}, {725, 725}},
                        {{732, 732}, {726, 726}}};

// An activity the bar can switch to. Both functions are handed to SwitchScreen when its button is
// clicked.
struct Activity {
    BarButton button;
    PlayMode mode;
    bool (*frame)(int);
    void (*leave)();
};
constexpr Activity kActivities[] = {
    {kJoin, PlayMode::Join, RunJoinScreen, LeaveJoinScreen},
    {kHost, PlayMode::Host, RunCreateGameScreen, ReleaseScreenBackground},
    {kSolo, PlayMode::Solo, RunGameSetupScreen, LeaveGameSetupScreen},
    {kHome, PlayMode::Home, RunHomeScreen, LeaveHomeScreen}};

int FindActivityText(PlayMode mode)
{
    constexpr int kTextHome = 0, kTextSolo = 2;
    if (mode == PlayMode::Home) return kTextHome;
    if (mode == PlayMode::Solo) return kTextSolo;
    // The type is used as an index unchecked, so it must lie between 0 and 3. With type 1, joining
    // and async_flag set, the pair is {730, 729} and the text 729.
    const auto& texts = kConnectionTexts[settings.networktype];
    return (mode == PlayMode::Join ? texts.join : texts.create)[settings.async_flag ? 1 : 0];
}

void DoActivityButton(const Activity& activity, MenuBar bar)
{
    const int tooltip = FindActivityText(activity.mode);
    // The activity that is running is shown lit and takes no click, so it cannot be restarted from
    // the bar.
    if (selection.play_mode == activity.mode) {
        DrawLitButton(MakeButton(activity.button, tooltip));
        return;
    }
    if (!DoBarButton(activity.button, tooltip)) return;
    // Home can be entered without a pilot, the others cannot. This comes before the question, so
    // that nobody agrees to leave a game and is then turned back.
    if (activity.mode != PlayMode::Home && ReportMissingPilot()) return;
    if (!AskBeforeLeaving()) return;
    LeaveFor(activity.mode, bar);
    SwitchScreen(activity.frame, activity.leave);
}

}  // namespace

bool DoMenuBar(MenuBar bar)
{
    DoHelpButton();
    const bool popup = bar == MenuBar::Settings || bar == MenuBar::Review;
    // Exit and its Escape key are not run under a popup. When the player does leave, the remaining
    // buttons are skipped for this frame.
    if (!popup && DoExitButton(bar)) return true;
    DoPopupButtons(bar);
    if (!HasActivities(bar)) return false;
    for (const Activity& activity : kActivities) DoActivityButton(activity, bar);
    return false;
}

bool DoPopupLeaveButton()
{
    // The button stands first so that it is run in each frame; the other conditions are looked at
    // when it was not pressed. A joining player matters to a host alone.
    return DoLeaveButton(kTextFinished, kTextFinished) || IsLobbyInterruptQueued() ||
           (selection.play_mode == PlayMode::Host && HasLobbyPlayerJoined());
}
