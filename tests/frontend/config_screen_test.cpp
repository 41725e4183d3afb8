// What the pages of the settings leave in the player's file.
#include <gmock/gmock.h>

#include "base/text_table.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "platform/files.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"
#include "support/scripted_player.h"

namespace {

// Some settings of each page differ from their defaults.
constexpr std::string_view kChanged =
    "networktype 2\nserver_update_rate 4\nbpp1 1\nbrightness1 5\nbpp2 1\nuse_3d_hardware2 1\n"
    "music_volume 1\nvoice_pilot 0\njoybutton1 116\njoybutton12 116\ntaunt2 Mine\n";

// Opens a page, plays the lines of a script on it, leaves, and returns the file.
std::string EditSettings(int page, const std::string& lines)
{
    // The tabs stand 28 pixels apart, so page 3 is opened at y = 126 + 84 = 210. The click at 130
    // 459 leaves the screen before the window is closed.
    const std::string script = "at 300 click 540 30\nafter 200 click 32 " +
                               std::to_string(126 + 28 * page) + "\nafter 200 wait\n" + lines +
                               "\nafter 200 click 130 459\nafter 200 close window\n";
    std::string text;
    const ScriptedRun run = PlayScriptText(script, "build/pictures/config_pages", [&](auto) {
        // The changed settings must be there before the shell starts, because its start is what
        // brings up the front end with them.
        PutPlayersFile("config2.cfg", kChanged);
        const auto start = [] {
            InitFrontEnd();
            CreatePilot("Issa");
            unsetenv("DRAVOLIS_STICK");  // a joystick is plugged in after the start
        };
        // The variable is set while InitFrontEnd runs and removed at the end of the start, so the
        // pages run without it and the stick lines of a script can work.
        setenv("DRAVOLIS_STICK", "mouse", 1);
        const int status = RunFrontShell({RunHomeScreen, LeaveHomeScreen, start});
        // Read only after the shell has returned, so that it holds what leaving the page and
        // closing the window have written.
        const auto file = platform::ReadFile("config2.cfg").value();
        text.assign(file.begin(), file.end());
        return status;
    });
    ClearPilot();
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    return text;
}

TEST(ConfigScreen, SavesWhatWasChosenOnItsPages)
{
    // The values are the places of the tabs from top to bottom, from which EditSettings works out
    // where to click, so their order matters.
    enum { kNetwork, kSolo, kMultiplayer, kSound, kJoystick, kTaunts };
    // Must come before the table below, whose last row takes the second default taunt while it is
    // built.
    LoadFrontTexts("fronttxt.txt");  // the default taunts
    const std::string reset = "click 32 318\nafter 300 key Return\n";
    // A reset may touch its own page only. So most rows with a reset also name a setting of
    // another page that must keep its value from kChanged, such as bpp1 1 after the network page
    // is reset. In the rows with keys, Tab and Alt+Tab leave button 1 at 116, while a typed "r"
    // stores 114, its character code. Pressing button 3 or moving the hat picks the row that the
    // next key goes to, so F9 lands in joybutton3 and button 1 stays.
    const struct {
        int page;
        std::string script;
        std::vector<std::string> lines;
    } cases[] = {
        {kNetwork, reset, {"networktype 0", "server_update_rate 8", "bpp1 1"}},
        {kSolo, reset, {"bpp1 0", "brightness1 2", "bpp2 1"}},
        {kMultiplayer, reset, {"bpp2 0", "use_3d_hardware2 0", "brightness1 5"}},
        {kSound, reset, {"music_volume 5", "voice_pilot 2", "networktype 2"}},
        {kSound, "click 366 268\nafter 100 click 595 133", {"voice_special 0", "voice_pilot 2"}},
        {kJoystick, reset, {"joybutton1 156", "joybutton12 0", "taunt2 Mine"}},
        {kJoystick, "key Tab\nafter 100 key Alt+Tab", {"joybutton1 116"}},
        {kJoystick, "type \"r\"\nafter 100 key Tab", {"joybutton1 114"}},
        {kJoystick,
         "stick button 3 down\nafter 200 stick button 3 up\nafter 200 key F9",
         {"joybutton1 116", "joybutton3 203"}},
        {kJoystick,
         "stick hat right\nafter 200 stick hat centre\nafter 200 key Alt+2",
         {"joybutton18 156"}},
        {kTaunts, "key Tab\nafter 100 type \" too\"", {"taunt2 Mine too"}},
        {kTaunts,
         reset,
         {std::string("taunt2 ") + GetDefaultSettings().taunt[1], "music_volume 1"}}};
    for (const auto& [page, script, lines] : cases) {
        const std::string file = EditSettings(page, script);
        // The line breaks on both sides make whole lines match, so "bpp1 1" is not found in "bpp1
        // 10".
        for (const std::string& line : lines)
            EXPECT_NE(file.find('\n' + line + '\n'), file.npos) << line << " after " << script;
    }
}

}  // namespace
