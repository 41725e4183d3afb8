/*
 * Checks three separate steps on the way to a flight: reading the launch line, turning the
 * graphics sliders into engine options, and choosing a display mode. Each is a plain function of
 * its arguments, so the tests need neither a window nor game data.
 */
#include <gtest/gtest.h>

#include "profile/engine_options.h"
#include "profile/launch_line.h"
#include "render/flight_display.h"

namespace {

TEST(LaunchCommandLine, HasSevenFieldsAndThenWords)
{
    // The tildes enclose fields that are empty or hold blanks; the words after the seventh field
    // are options.
    const auto launch =
        ReadLaunchLine("train\\first.zun ~~ ~Issa Corker~ 1 ~My Game~ 0 1 nopageflip nopilot");
    ASSERT_TRUE(launch);
    EXPECT_EQ(launch->mission, "train\\first.zun");
    EXPECT_EQ(launch->launch_text, "");
    EXPECT_EQ(launch->pilot_name, "Issa Corker");
    EXPECT_TRUE(launch->host);
    EXPECT_EQ(launch->game_name, "My Game");
    EXPECT_EQ(launch->player_count, 1);
    EXPECT_TRUE(launch->seats_by_number);
    EXPECT_FALSE(launch->training_course);

    const struct {
        const char* line;
        bool valid;
        const char* second;
    } cases[] = {
        {"", false, ""},
        {"a b c d e f", false, ""},
        {"a b c d e f ", false, ""},  // a blank at the end begins no field
        {"a  c d e f 7", true, ""},
        {"a x~b c~y d e f g 7", true, "b c"},
        {"a ~b c d e f g", false, ""},  // never closed
    };
    for (const auto& [line, valid, second] : cases) {
        const auto fields = ReadLaunchLine(line);
        EXPECT_EQ(fields.has_value(), valid) << line;
        // A line that is refused has no second field to compare, so its row expects an empty one.
        EXPECT_EQ(fields ? fields->launch_text : "", second) << line;
    }
}

TEST(LaunchCommandLine, FindsItsWordsInNoName)
{
    const auto read = [](std::string pilot, std::string words) {
        // The result is used unchecked, so pilot and words must leave the line valid.
        return *ReadLaunchLine("m s " + pilot + " 1 g 0 1 " + words);
    };
    EXPECT_TRUE(read("music", "").music);
    // A pilot called nomusic keeps his music, because only what follows the seven fields counts as
    // an option. The same word in that place turns it off below.
    EXPECT_TRUE(read("nomusic", "").music);
    EXPECT_FALSE(ReadLaunchLine("m s p 0 ~inprogress~ 0 2")->in_progress);
    EXPECT_FALSE(read("p", "nomusic").music);
    EXPECT_FALSE(read("p", "nosfx").sound_effects);
    EXPECT_FALSE(read("p", "novoice").voices);
    // This flag comes from the mission's file name and not from a word.
    EXPECT_TRUE(ReadLaunchLine("train\\traincourse.zun s p 1 g 0 1")->training_course);
    EXPECT_TRUE(read("p", "inprogress newnet").in_progress);
}

TEST(EngineOptions, ScaleDetailByTheSliders)
{
    const struct {
        std::uint8_t lod;
        float scale;
    } details[] = {{0, 2.5f}, {10, 0.8f}, {15, 0.4f}, {19, 0.4f}};
    // The scale falls as the slider rises and has reached its floor by 15, so 19 gives the same
    // 0.4.
    for (const auto& [lod, scale] : details) {
        GraphicsProfile profile{};
        profile.lod = lod;
        EXPECT_FLOAT_EQ(MakeEngineOptions({}, profile).lod_scale, scale) << int{lod};
    }
    GraphicsProfile profile{};
    // The slider is at 0 here, where the scale must still be a finite number.
    EXPECT_LE(MakeEngineOptions({}, profile).mipmap_scale, 19.01f);  // not infinite
    profile.mipmap = 19;
    EXPECT_FALSE(MakeEngineOptions({}, profile).mipmaps_on);
}

TEST(FlightDisplay, FallsBackToLargerScreensThenToTheOtherDepth)
{
    constexpr DisplayMode kSmall{320, 240, 2}, kMiddle{512, 384, 2}, kLarge{640, 480, 2},
        kLarge8{640, 480, 1}, kSmall8{320, 240, 1};
    // A larger screen of the asked depth goes before any of the other depth: asked for kSmall,
    // kLarge wins over kLarge8. In the other depth the smallest that is large enough wins, so
    // kSmall8 goes before kLarge8. A smaller screen is no substitute: kLarge with only kSmall
    // offered gives nothing.
    const struct {
        DisplayMode asked;
        std::vector<DisplayMode> offered;
        std::optional<DisplayMode> chosen;
    } cases[] = {
        {kSmall, {kLarge, kSmall, kMiddle}, kSmall}, {kSmall, {kLarge, kMiddle}, kMiddle},
        {kMiddle, {kSmall, kLarge8}, kLarge8},       {kSmall, {kLarge8, kSmall8}, kSmall8},
        {kSmall, {kLarge8, kLarge}, kLarge},         {kLarge, {kSmall}, {}},
    };
    for (const auto& [asked, offered, chosen] : cases)
        EXPECT_EQ(ChooseDisplayMode(asked, offered), chosen);
}

}  // namespace
