// Every widget of the menus once, as players see and hear them. The pictures stay in
// build/pictures/gallery/.
#include <gtest/gtest.h>

#include "base/text_table.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/widgets.h"
#include "profile/settings.h"
#include "support/scripted_player.h"

namespace {

constexpr ScreenRect kField{461, 321, 595, 340}, kTextButton{451, 358, 605, 378};

// What the widgets need from one frame to the next and what the test checks after the run. The
// screen functions write it, and nothing resets it.
struct Gallery {
    std::string typed = "Issa";
    int scroll = 0, text_clicks = 0, page = 0, popups = 0;
    int mission = kNoMission, first_mission = 0;
    bool answer = false;
} gallery;

void InitGallery()
{
    SetClearColor(kBlack);
    DisableAutoClear();
    EnableBackgroundRestore();
    ShowSoftCursor();
    for (int size : {15, 12, 10}) LoadFrontFont(size);
    for (auto list : {"top", "side", "awards", "promo", "icons"})
        EXPECT_TRUE(LoadBitmapList("frontres\\" + std::string(list) + ".lst"));
    EXPECT_TRUE(LoadFrontSoundList("sfx\\sfx.lst"));
    SetCursorBitmap("cursor");
    LoadFrontTexts("fronttxt.txt");
    // The script expects to hear a sound when the first button is clicked, so the effects are
    // switched on whatever the stored settings say.
    settings.help_on = 1;
    settings.sfx_datapad = 1;
    settings.sfx_datapad_volume = 9;
}

std::string MakeLongText()
{
    std::string text;
    // The $ ends a line, so this gives 60 of them, each long enough to wrap. That is far more than
    // the panel shows at once, so there is something to scroll.
    for (int line = 1; line <= 60; ++line)
        text += "Line " + std::to_string(line) + " is \x04long\x01 enough to need a second row " +
                "when the panel is as narrow as it is here.$";
    return text;
}

void DrawRightPanel()
{
    DrawTextCentered(12, "Widgets", {451, 90, 605, 106});
    // The literal is split before "blue" because a hexadecimal escape takes in all hexadecimal
    // digits that follow. Joined, \x05 and the b would become the one character 0x5b, and "lue"
    // would be left.
    DrawTextAt(12,
               "\x02green \x03red \x04yellow \x05"
               "blue",
               461, 120);
    // Code \x01 returns to the colour passed with the call, here yellow, and not to a fixed one.
    DrawTextAt(12, "\x06light blue \x01own colour", 461, 135, front_colors.yellow);
    BlendFillRect({461, 152, 595, 166}, front_colors.highlight_green);
    DrawTextInRect(12, "A chosen row", {461, 152, 595, 166}, TextAlign::Left);
    if (DoEditField(kField, gallery.typed, 13, 0)) ++gallery.page;
    // The script holds this button for many frames, yet the test expects one click, so
    // DoTextButton may report it just once.
    if (DoTextButton(kTextButton, "A text button", 15, 20)) ++gallery.text_clicks;
}

// Opens popups on top of each other until RunPopup refuses one, and returns how many were open at
// once. The refused call returns 0 and each one beneath adds 1, so nine open popups come back as
// 1, 2 and so on up to 9.
int OpenPopups(int depth)
{
    int deeper = 0;
    const bool opened = RunPopup([&](int frame) {
        // Every level lies 18 pixels further right and down, so the edges of those beneath stay
        // visible: the first box starts at x 108, the second at 126.
        const int inset = depth * 18;
        const ScreenRect box{90 + inset, 96 + inset, 390 + inset, 216 + inset};
        FillScreenRect(box, MakeFrontColor(0, 0, 64 + depth * 20));
        FrameScreenRect(box, kWhite);
        DrawTextAt(12, "Popup " + std::to_string(depth), box.left + 6, box.top + 2);
        if (frame < 2) return false;
        // The next popup runs inside this frame. The call returns only when it and all above it
        // have closed, and until then this popup's frame count stands still.
        if (frame == 2) deeper = OpenPopups(depth + 1);
        // The innermost popup, with nothing deeper, stays until frame 25, which leaves time for a
        // picture of the whole stack. The others close at frame 4, soon after the one above them.
        return frame > (deeper ? 3 : 24);
    });
    return opened + deeper;
}

// The result leaves through gallery.mission, since a queued popup has no caller waiting for it.
// The popup is closed by PopPopup, and the return value is false on every frame.
bool RunMissionList(int)
{
    std::vector<std::string> names;
    for (int i = 0; i < 30; ++i) names.push_back("Mission " + std::to_string(i));
    std::vector<MissionRow> rows;
    for (const std::string& name : names)
        rows.push_back({.title = name, .award = "medlvl2", .award_tooltip = "Second level"});
    // The heading takes the place of "Mission 0", so the other rows keep the index that is in
    // their name. The test expects an index above 0, that is, a mission and not the heading.
    rows[0] = {.title = "A heading", .color = front_colors.red, .heading = true};
    const int row = DoMissionList(rows, gallery.first_mission);
    if (row != kNoMission) {
        gallery.mission = row;
        PopPopup();
    }
    return false;
}

bool RunGallery(int frame)
{
    static const std::string text = MakeLongText();
    if (frame == 0) {
        // The picture must be loaded under this name before ComposeBackdrop can use it as its
        // lowest layer.
        LoadNamedBitmap("frontres\\reg0.bmp", "background");
        ComposeBackdrop({{"background", Layer::Opaque},
                         {"frame"},
                         {"allactive"},
                         {"nameoverlay", Layer::Translucent},
                         {"regoverlay", Layer::Translucent}});
        StartFadeIn();
    }
    DrawRightPanel();
    DrawVersionLine();
    // The position goes in and comes back changed, so it has to be stored for the next frame.
    gallery.scroll = DoScrolledText({88, 112, 430, 430}, text, gallery.scroll, 9);

    DrawMenuLights({1, 2, 2, 1, 1, 1, 1, 2});
    DrawLitButton({.rect = {22, 142, 42, 166}, .down = "reg2d", .tooltip = "Lit"});
    if (DoImageButton({.rect = {22, 114, 42, 138},
                       .up = "reg1u",
                       .down = "reg1d",
                       .tooltip = "Opens a question",
                       .id = 11,
                       .sound = "jewelsound"}))
        gallery.answer = AskToConfirm(634);
    // Both this popup and the question above run inside the click's frame, so their results can be
    // stored at once. The mission list below is only queued.
    if (DoImageButton({.rect = {22, 170, 42, 194}, .up = "reg3u", .down = "reg3d", .id = 12}))
        gallery.popups = OpenPopups(1);
    if (DoImageButton({.rect = {22, 198, 42, 222}, .up = "reg4u", .down = "reg4d", .id = 13}))
        QueuePopup(RunMissionList);
    return DoLeaveButton(569, 258);
}

TEST(Gallery, ShowsEveryWidget)
{
    // The points belong to the rectangles in RunGallery and DrawRightPanel: 32 125 opens the
    // question, 500 365 is the text button, 32 182 opens the stack of popups and 32 210 the
    // mission list. The press at 426 425 falls on the lower right corner of the scrolled text.
    // Moving a widget means changing its point here.
    constexpr std::string_view kScript = R"(
at 300 picture fading
at 1200 picture first
at 1300 move 32 125
after 100 picture tooltip
after 0 click 32 125
after 1500 picture question
after 0 key Return
after 200 click 300 200
type " C"
after 200 picture typed
after 0 press 500 365
after 100 picture pressed
after 0 release 500 365
after 100 press 426 425
after 3000 picture scrolled
after 0 release 426 425
after 100 click 32 182
after 2500 picture popups
after 3000 click 32 210
after 300 move 200 200
after 100 picture missions
after 0 click 200 200
after 300 click 130 460
expect sound 1300 1800
expect picture first unlike scrolled
)";
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/gallery", [](auto arguments) {
        launch_options = ReadLaunchOptions(arguments);
        return RunFrontShell({RunGallery, ReleaseScreenBackground, InitGallery});
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    EXPECT_TRUE(gallery.answer);
    // The field starts with "Issa" and the script types a space and a C, so the old text must be
    // kept and added to.
    EXPECT_EQ(gallery.typed, "Issa C");
    EXPECT_EQ(gallery.text_clicks, 1);
    EXPECT_GT(gallery.scroll, 20);
    // The number of popups that can be open at once: nine are opened and the next is refused.
    EXPECT_EQ(gallery.popups, 9);
    EXPECT_GT(gallery.mission, 0);
}

}  // namespace
