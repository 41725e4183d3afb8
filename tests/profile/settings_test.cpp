/*
 * Reads, writes and rereads the settings in a fresh home folder and checks which source wins. The
 * player's config2.cfg comes first, the shipped config.cfg files stand in when he has none, and
 * built-in defaults fill what is not written. The settings and the pilot are global, so tests wipe
 * or reread them where an old value could hide a failure.
 */
#include "profile/settings.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "base/bytes.h"
#include "base/text_table.h"
#include "platform/joystick.h"
#include "profile/pilot_record.h"
#include "support/foundation_reports.h"
#include "support/fresh_home.h"
#include "support/without_privileges.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

TEST(Settings, HaveDefaultsWhereTheFileSaysNothing)
{
    FreshHome home;
    std::string texts;
    for (int line = 0; line < 795; ++line) texts += "text " + std::to_string(line) + "\n";
    home.Put("own/fronttxt.txt", texts);
    LoadFrontTexts("fronttxt.txt");

    home.Put("home/config2.cfg", "music 0\n");
    home.Put("own/config.cfg", "music_volume 1\n");
    // A value left in memory must give way to the default when the file doesn't name it.
    settings.async_flag = 1;
    ReadConfig();
    EXPECT_EQ(settings.music, 0);
    EXPECT_EQ(settings.music_volume, 5);
    EXPECT_EQ(GetDefaultSettings().music_volume, 5) << "not the shipped file's";
    EXPECT_EQ(settings.async_flag, 0);
    EXPECT_EQ(settings.graphics[1].screenres, 2);
    EXPECT_EQ(settings.game.mission_time_limit, 255);
    EXPECT_EQ(settings.server_update_rate, 8);
    EXPECT_EQ(settings.continue_stored, 1);
    EXPECT_STREQ(settings.taunt[3], "text 793");

    // The result depends on the joystick of the machine, so the expected codes are worked out from
    // its buttons, at most 10.
    const int buttons = platform::GetJoystickInfo(0)->buttons;
    EXPECT_EQ(settings.joybutton[0], buttons > 0 ? 156 : 0);
    EXPECT_EQ(std::ranges::count_if(settings.joybutton, [](int code) { return code != 0; }),
              std::min(buttons, 10));
    FreeFrontTexts();
}

TEST(Settings, ReadWhatAPersonWrites)
{
    FreshHome home;
    home.Put("home/config2.cfg",
             "music_volume 300\r\n"
             "screenres1 -4\r\n"
             "Music 0\r\n"
             "sfx_engine  0\r\n"
             "phonenumber\r\n"
             "taunt1 two words\r\n"
             "joybutton3 124\r\n"
             "joybutton21 5\r\n"
             "random_seed -77 and more\r\n"
             "password a password beyond its length\r\n"
             "help_on 0\r\n"
             "help_on nonsense\r\n"
             "ipaddress ");
    ReadConfig();
    EXPECT_EQ(settings.music_volume, 9);
    EXPECT_EQ(settings.graphics[0].screenres, 0);
    // Keys are matched by case, so the line with Music is passed over and the default stays.
    EXPECT_EQ(settings.music, 1);
    EXPECT_EQ(settings.sfx_engine, 0);
    EXPECT_STREQ(settings.taunt[0], "two words");
    EXPECT_EQ(settings.joybutton[2], 124);
    EXPECT_EQ(settings.random_seed, -77);
    // Text is cut to what fits, here 15 characters and the closing zero.
    EXPECT_STREQ(settings.password, "a password beyo");
    EXPECT_EQ(settings.help_on, 0);
    EXPECT_STREQ(settings.ipaddress, "");
}

TEST(Settings, OfTheShippedFileHaveOtherKeyCodes)
{
    FreshHome home;
    home.Put("own/config.cfg", "music 1\nmusic_volume 1\n");
    home.Put("base/config.cfg", "joybutton3 124\njoybutton4 230\njoybutton5 229\nmusic 0\n");
    ReadConfig();
    // In the shipped file 124 becomes 128 and 229 becomes 233, while 230 stays. The player's own
    // file is taken as it is, as the test above shows with 124.
    EXPECT_EQ(settings.joybutton[2], 128);
    EXPECT_EQ(settings.joybutton[3], 230);
    EXPECT_EQ(settings.joybutton[4], 233);
    EXPECT_EQ(settings.music, 0) << "the base game's file counts over the program's own";
    EXPECT_EQ(settings.music_volume, 1);
}

TEST(Settings, AreTheSameAfterWritingAndReading)
{
    FreshHome home;
    ReadConfig();
    settings.graphics[0].bpp = 1;
    settings.graphics[1].use_3d_hardware = 1;
    settings.game.difficulty = 3;
    settings.random_seed = -5;
    settings.joybutton[19] = 255;
    SetText(settings.phonenumber, "555 12 34");
    SetText(pilot.name, "Ace");
    EXPECT_TRUE(WriteConfig());
    EXPECT_STREQ(settings.lastpilot, "Ace");

    // The copy is taken after writing, because WriteConfig puts the pilot's name into lastpilot.
    // Wiping the settings then leaves the file as the one source of the values.
    const SettingsBlock written = settings;
    settings = {};
    ReadConfig();
    EXPECT_EQ(std::memcmp(&settings, &written, sizeof settings), 0);
    const std::string text = home.Get("home/config2.cfg");
    EXPECT_THAT(text, StartsWith("lastpilot Ace\nbackdrop1 1\nstardensity1 2\n"));
    EXPECT_THAT(text, HasSubstr("\nbackdrop2 1\nstardensity2 2\n"));
    pilot = {};
}

TEST(Settings, HoldInMemoryWhileTheirFileFails)
{
    const struct {
        const char* locked;
        mode_t mode;
        const char* fault;
    } cases[] = {{"home", 0500, "cannot write /"}, {"home/config2.cfg", 0, "cannot read /"}};
    for (const auto& [locked, mode, fault] : cases) {
        FreshHome home;
        home.Put("home/config2.cfg", "difficulty 0\n");
        const WithoutPrivileges as_player;
        chmod((home.Folder() / locked).c_str(), mode);
        file_faults.clear();
        ReadConfig();
        settings.game.difficulty = 2;
        for (int flight = 0; flight < 2; ++flight) {
            EXPECT_FALSE(WriteConfig());
            // Reading again must not bring back the 0 of the file after a failed write. The two
            // rounds report one fault between them.
            ReadConfigAgain();
            EXPECT_EQ(settings.game.difficulty, 2);
        }
        EXPECT_THAT(file_faults,
                    testing::ElementsAre(testing::AllOf(
                        StartsWith(fault), HasSubstr("home/config2.cfg: Permission denied"))));
        chmod((home.Folder() / locked).c_str(), 0700);
        EXPECT_EQ(home.Get("home/config2.cfg"), "difficulty 0\n");
    }
    ReadConfig();
}

}  // namespace
