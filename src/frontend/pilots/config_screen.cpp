/*
 * Runs the settings popup one frame at a time. A table ties each side button to the functions that
 * run and reset its page, and a single index picks the page for the title, the body and the lit
 * button. Frame 0 opens the popup and puts the caller's focus ring aside. Closing writes the
 * settings, restores that ring and, for a host, sends the game options to all. The page runs
 * before the buttons, so a click on another button shows its page in the next frame.
 */
#include "frontend/pilots/config_screen.h"

#include "base/text_table.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/widgets.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

struct ConfigPage {
    void (*run)();
    void (*reset)();
    SideButton button;
};
// The order of the rows counts: kNetworkPage is an index into this table and must be changed
// together with it.
constexpr ConfigPage kPages[] = {
    {DoNetworkPage, ResetNetworkPage, {11, 114, "config1u", "config1d", 304}},
    {DoSoloGraphicsPage, ResetSoloGraphicsPage, {12, 142, "config2u", "config2d", 219}},
    {DoMultiplayerGraphicsPage,
     ResetMultiplayerGraphicsPage,
     {13, 170, "config3u", "config3d", 641}},
    {DoSoundPage, ResetSoundPage, {14, 198, "config4u", "config4d", 310}},
    {DoJoystickPage, ResetJoystickPage, {15, 226, "config5u", "config5d", 415}},
    {DoTauntsPage, ResetTauntsPage, {18, 254, "config8u", "config8d", 794}}};
constexpr std::size_t kNetworkPage = 0;
constexpr int kFirstField = 0;  // of each page, and of the screen below

bool open = false;
std::size_t page = kNetworkPage;

// Every page change passes through here, the first one too, so that keys typed for one page never
// reach the fields of the next.
void OpenPage(std::size_t new_page)
{
    page = new_page;
    SetEditFocus(kFirstField);
    FlushFrontKeys();
    InitFrontJoysticks();  // finds what has been plugged in since
}

void Open()
{
    open = true;
    SetFrontMousePos(kOverFirstSideButton);
    // Saved before it is cleared, since CloseConfigScreen gives this ring back to the screen
    // below.
    SaveFocusRing();
    ClearFocusRing();
    OpenPage(kNetworkPage);
    // Read once for the whole popup, whichever page is shown, because the joystick page keeps its
    // list between visits.
    OpenJoystickPage();
    LoadNamedBitmap("frontres\\configb.bmp", "backconfig");
    ComposeBackdrop({{"backconfig", Layer::Opaque},
                     {"frame"},
                     {"alloff"},
                     {"configoverlay", Layer::Translucent}});
    StartFadeIn();
}

// The connection of a game with others cannot be reset.
bool CanReset()
{
    return page != kNetworkPage || IsSolo();
}

constexpr SideButton kResetButton{16, 306, "config6u", "config6d", 420};

void DoConfigTabs()
{
    MenuLights lights{};
    for (std::size_t i = 0; i < std::size(kPages); ++i)
        SetPageLight(lights, kPages[i].button, i == page);
    if (CanReset()) SetActionLight(lights, kResetButton);
    DrawMenuLights(lights);

    constexpr int kTextQuestion = 672;
    // The tests run from left to right: the question is asked only after a click, and the defaults
    // come back only after a yes.
    if (CanReset() && DoActionButton(kResetButton) && AskToConfirm(kTextQuestion))
        kPages[page].reset();
    for (std::size_t i = 0; i < std::size(kPages); ++i)
        if (DoPageButton(kPages[i].button, i == page)) OpenPage(i);
}

}  // namespace

bool RunConfigScreen(int frame)
{
    if (frame == 0) Open();
    DrawTextCentered(kLargeFont, GetFrontText(kPages[page].button.tooltip), {84, 90, 604, 106});
    kPages[page].run();
    // No page takes the Escape key, and the keys after it would wait for ever.
    if (PeekFrontKey() == kEscape) ReadFrontKey();
    DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    DoConfigTabs();
    // Returns before the leave button is looked at, so that one click cannot do both.
    if (DoMenuBar(MenuBar::Settings)) return true;
    // The menu bar may have closed the screen already.
    if (open && DoPopupLeaveButton()) CloseConfigScreen();
    return false;
}

// Undoes what Open did. The menu bar can get here too, and clearing `open` first is what keeps
// RunConfigScreen from closing a second time.
void CloseConfigScreen()
{
    open = false;
    WriteConfig();
    SetEditFocus(kFirstField);
    FlushFrontKeys();
    PopPopup();
    ReleaseMouseCapture();
    FreeNamedBitmap("backconfig");
    StopFade();
    RestoreFocusRing();
    if (selection.play_mode == PlayMode::Host) SendGameOptions(kToAll);
}
