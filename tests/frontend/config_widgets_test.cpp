/*
 * Drives the widgets and pages of the settings directly, without the shell or a script. A test
 * puts a mouse click or typed text into the input state, calls the function that both draws a page
 * and reacts to it, and then looks at the global settings. The settings start from their defaults
 * for each test. The selection decides whether the network page obeys, so it is emptied
 * afterwards.
 */
#include "frontend/pilots/config_widgets.h"

#include <gtest/gtest.h>

#include "frontend/front_test.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_screen.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/screens.h"
#include "profile/settings.h"
#include "support/built_data.h"

namespace {

class ConfigPages : public FrontTest {
protected:
    ConfigPages()
    {
        settings = GetDefaultSettings();
        EXPECT_TRUE(LoadBitmapList("frontres\\icons.lst"));  // the widgets have their sizes
    }
    ~ConfigPages() override { selection = {}; }

    // The press and release must come before the draw call, which is where a page reacts to them.
    // The click is then cleared, or the next page drawn would react to it too.
    template <class Draw>
    static void Click(ScreenPoint at, Draw&& draw)
    {
        PressButton(at);
        ReleaseButton();
        draw();
        ClearClicks();
    }

private:
    // Members are constructed before the constructor's body runs, so the data is already in place
    // when the icon list is loaded.
    BuiltDataHome home_;
};

TEST_F(ConfigPages, SlidersTakeThePositionWhereTheirHandleStands)
{
    constexpr ScreenRect kRect{88, 258, 332, 272};
    for (const int positions : {8, 10, 20})
        for (int wanted = 0; wanted < positions; ++wanted) {
            std::uint8_t setting = 5;
            // The handle travels 244 pixels from two pixels inside the left edge. For 10
            // positions, position 3 is at 88 + 2 + 732 / 9 = 171. The last position is at 334, two
            // pixels beyond the right edge of the rectangle, and must still be taken. Unlike in
            // Click, the button is still down while the slider runs.
            PressButton({kRect.left + 2 + wanted * 244 / (positions - 1), 260});
            DoSlider(setting, kRect, positions, 0);
            ReleaseButton();
            ClearClicks();
            EXPECT_EQ(setting, wanted) << "of " << positions;
        }
}

TEST_F(ConfigPages, KeepGraphicsSettingsThatFitTogether)
{
    constexpr ScreenPoint kSmallScreen{98, 133}, kLargeScreen{322, 133}, kLargeView{322, 182},
        kHardwareOn{496, 381}, kEightBits{98, 231};
    GraphicsProfile& profile = settings.graphics[0];
    Click(kSmallScreen, DoSoloGraphicsPage);
    EXPECT_EQ(profile.windowsize, 0);
    Click(kLargeView, DoSoloGraphicsPage);
    EXPECT_EQ(profile.windowsize, 0) << "larger than the screen";
    // The larger screen brings its own view size, 2, without a click on it. With the small screen
    // the same view was refused and the size stayed 0.
    Click(kLargeScreen, DoSoloGraphicsPage);
    EXPECT_EQ(profile.windowsize, 2);

    Click(kEightBits, DoSoloGraphicsPage);
    EXPECT_EQ(profile.bpp, 0);
    // Turning the hardware on raises the colour depth from 0 to 1 by itself, and it then holds
    // against a click on eight bits.
    Click(kHardwareOn, DoSoloGraphicsPage);
    EXPECT_EQ(profile.bpp, 1);
    Click(kEightBits, DoSoloGraphicsPage);
    EXPECT_EQ(profile.bpp, 1) << "locked with the hardware on";
    // The solo page writes to profile 0; the profile for several players must stay as it was.
    EXPECT_EQ(settings.graphics[1].use_3d_hardware, 0);
}

TEST_F(ConfigPages, GoOnTypingAfterEscape)
{
    PushPopup(RunConfigScreen);
    RunConfigScreen(0);
    // The dot ends the hex escape. A letter such as b right after it would be read as another hex
    // digit.
    Type("a\x1B.b");
    // The first call opened the screen; these frames take in the typed characters. Escape must
    // neither close the field nor empty it.
    for (int frame = 1; frame < 5; ++frame) RunConfigScreen(frame);
    EXPECT_STREQ(settings.ipaddress, "a.b");
    CloseConfigScreen();
}

TEST_F(ConfigPages, ShowAGuestWhatTheHostHasSet)
{
    constexpr ScreenPoint kModemSlot{98, 188}, kStandardMode{98, 340};
    settings.networktype = kTcpIp;
    settings.async_flag = 1;
    settings.server_update_rate = 7;
    // A guest who joins cannot change these settings, even before the connection is open. The same
    // two clicks take effect below, once the selection is empty, and the update rate then goes
    // from 7 to 6 as well.
    selection.play_mode = PlayMode::Join;
    selection.connection_open = false;
    Click(kModemSlot, DoNetworkPage);
    Click(kStandardMode, DoNetworkPage);
    EXPECT_EQ(settings.networktype, kTcpIp);
    EXPECT_EQ(settings.async_flag, 1);
    EXPECT_EQ(settings.server_update_rate, 7);

    selection = {};
    Click(kModemSlot, DoNetworkPage);
    EXPECT_EQ(settings.networktype, kModem);
    EXPECT_EQ(settings.async_flag, 0);
    EXPECT_EQ(settings.server_update_rate, 6);
}

}  // namespace
