// What a briefing shows at which time, in small missions that the tests compile.
#include <gmock/gmock.h>

#include "frontend/game/briefing/briefing_map.h"
#include "frontend/ui/fonts.h"
#include "game_test.h"
#include "tools/missions/compiler.h"

namespace {

constexpr ScreenRect kMap{84, 96, 443, 335};

// Each test compiles a small mission with its own events, puts it into the global selection and
// then runs the map frame by frame, reading the global briefing between the frames.
class Briefing : public GameTest {
protected:
    Briefing() { LoadFrontFont(10); }

    static void Open(std::string_view events)
    {
        const std::string groups =
            "[group Tench]\ncraft Hackle\nplayer 1\nmap 0 0\n[group Corks]\nside blue\n";
        auto [mission, mistakes] =
            CompileMission(groups + "[briefing]\nfor 0\nlength 20\n" + std::string(events));
        // A failed ASSERT leaves Open but not the test that called it. The message is built only
        // on failure, so mistakes[0] is not read from an empty list.
        ASSERT_TRUE(mistakes.empty()) << mistakes[0].what;
        selection.mission = std::move(mission);
        // The text above gives the briefing to team 0, so the pilot must be in that team before
        // the map starts.
        pilot.selection.team = 0;
        StartBriefingMap();
    }
    // A frame is a step and then a drawing. BearsDamagedEvents depends on both, since damaged
    // words and texts must get through each of them.
    static void Watch(int frames)
    {
        while (frames-- > 0) {
            StepBriefingMap();
            DrawBriefingMap(kMap);
        }
    }
};

TEST_F(Briefing, EasesTheMapToItsNextPlace)
{
    // The events of second 0 are in force as soon as Open returns, without easing. Those of second
    // 1 come due at 24 frames: by then the target has changed and the view has not moved yet.
    Open("0 pan 100 50\n0 zoom 64\n1 pan 800 50\n1 zoom 80");
    EXPECT_EQ(briefing.view.middle, (MapPoint{100, 50}));
    Watch(24);
    EXPECT_EQ(briefing.view.middle, (MapPoint{100, 50}));
    EXPECT_EQ(briefing.target.middle, (MapPoint{800, 50}));
    Watch(1);
    EXPECT_EQ(briefing.view.zoom, (MapPoint{72, 72}));
    // One frame moves the middle by 4 * 4 = 16 units, from 100 to 116, while the zoom goes from 64
    // to 72 on its way to 80.
    EXPECT_EQ(briefing.view.middle, (MapPoint{116, 50})) << "four pixels of four units";

    // A paused briefing holds its view halfway however many frames pass, and later goes on from
    // there.
    briefing.playing = false;
    Watch(100);
    EXPECT_EQ(briefing.view.middle, (MapPoint{116, 50}));
    briefing.playing = true;
    Watch(100);
    EXPECT_EQ(briefing.view.middle, (MapPoint{800, 50}));
    EXPECT_EQ(briefing.view.zoom, (MapPoint{80, 80}));
}

TEST_F(Briefing, StopsAtEachPageWhenThePlayerSkips)
{
    Open(
        "0 page \"one\"\n2 mark 1 Corks\n4 clear\n5 caption \"two\"\n5 tag 1 \"here\" 0 0 red\n"
        "7 caption \"two and a half\"\n9 page \"three\"");
    Watch(1);
    // Captions count from 0 in the order of the events. The clear at second 4 makes "two" a new
    // page, so a skip stops there. "Two and a half" follows without a clear and is passed over, so
    // the caption goes from 1 to 3. After the last page a skip returns to the first.
    const struct {
        std::size_t caption;
        int second, pages;
    } stops[] = {{0, 0, 1}, {1, 5, 2}, {3, 9, 3}, {0, 0, 1}, {1, 5, 2}};
    for (const auto& [caption, second, pages] : stops) {
        EXPECT_EQ(briefing.caption, caption);
        EXPECT_EQ(briefing.pages, pages);
        // The clock counts 24 to the second, so second 5 is 120. The margin covers the frame
        // watched after each skip.
        EXPECT_NEAR(briefing.clock, second * 24, 3);
        SkipToNextBriefingStop();
        Watch(1);
    }
    // The loop has skipped once more and stands at page "three". Since the return to the start at
    // most two frames were watched with the mark of second 2, yet its age is past 12.
    EXPECT_TRUE(briefing.highlights[0]);
    EXPECT_GT(briefing.highlights[0]->age, 12) << "what was skipped is there at once";
}

TEST_F(Briefing, BeginsAgainWhenItIsOver)
{
    Open("0 page \"one\"\n3 page \"two\"");
    Watch(100);
    EXPECT_EQ(briefing.caption, 1u);
    // The length of 20 seconds is 480 frames. After 500 the briefing has begun again and stands at
    // about 20, well before page "two" at 72.
    Watch(400);
    EXPECT_EQ(briefing.caption, 0u);
    EXPECT_EQ(briefing.pages, 1);

    pilot.selection.team = 3;  // nobody has anything to tell it
    StartBriefingMap();
    EXPECT_FALSE(briefing.caption);
    // Without a briefing the clock still runs: it stands at 1 after the start, reaches 200 after
    // 199 frames and then returns to 1.
    Watch(199);
    EXPECT_EQ(briefing.clock, 200);
    Watch(1);
    EXPECT_EQ(briefing.clock, 1);
}

// The words of the events, then the same word to the end of the record.
TEST_F(Briefing, BearsDamagedEvents)
{
    const std::string endless(2000, 'w');
    // Words are a time, a type and its arguments. In the sixth case the pan has one argument of
    // its own and takes the other from the rest, 32767. The mission has two groups, so groups 2
    // and -1 do not exist.
    const struct {
        std::vector<std::int16_t> words;
        std::int16_t rest;
    } cases[] = {
        {{}, 0},
        {{}, -1},
        {{0, kShowCaption, 0}, 1},                  // stop marks to the end, and none after it
        {{0, kShowCaption, 0, 5, 36}, 0},           // an unknown type
        {{0, kShowCaption, 0, 2, kZoomMap, 0}, 0},  // no size at all
        {{0, kShowCaption, 0, 2, kZoomMap, 32767, -32768, 2, kPanMap, -32768}, 32767},
        {{0, kShowCaption, 0, 1, kShowCaption, 32, 1, kHighlightGroup, 2, 1, kHighlightGroup, -1},
         0},
        {{0, kShowCaption, 0, 1, kShowTag, 0, 0, 0, 99, 1, kShowTag, 32, 0, 0, 0}, 0},
    };
    for (const auto& [words, rest] : cases) {
        Open("0 caption \"one\"");
        MissionBriefing& damaged = selection.mission.briefings[0];
        damaged.record.events.fill(rest);
        std::ranges::copy(words, damaged.record.events.begin());
        damaged.record.length = 32767;
        // The text holds a word of 2000 letters without a space, once inside brackets and once
        // after them, mixed with marks that do not pair up.
        damaged.captions[0] = damaged.tags[0] = "[" + endless + "$$]> " + endless;
        StartBriefingMap();
        Watch(50);
        // The cases with words show caption 0 at time 0, and it must stay up whatever the damaged
        // events after it say.
        EXPECT_EQ(briefing.caption.has_value(), !words.empty());
        for (int i = 0; i < 3; ++i) {
            SkipToNextBriefingStop();
            Watch(2);
        }
    }
}

}  // namespace
