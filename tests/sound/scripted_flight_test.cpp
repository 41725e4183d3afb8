// Whole flights, and what a player heard of them.
#include <algorithm>
#include <gmock/gmock.h>

#include "marked_sounds.h"
#include "missions/compiler.h"
#include "platform/media.h"
#include "support/built_data.h"
#include "support/flight_program.h"
#include "support/scripted_player.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::Ge;
using testing::Le;
using testing::Ne;

constexpr std::string_view kNoSounds = "sfx_exterior 0\nsfx_interior 0\nsfx_engine 0\n";
constexpr std::string_view kNoVoices =
    "voice_pilot 0\nvoice_tactical_officer 0\nvoice_commander 0\n";

// Each test compiles a mission from text, flies it with scripted hands and measures the sound that
// was recorded. The recording holds left and right samples by turns, and the times in scripts and
// measurements are milliseconds.
class ScriptedFlight : public testing::Test {
protected:
    // The settings are lines of the player's configuration, the hands a script of his input.
    // prepare runs after the files are written and right before the flight, so it can still put
    // sounds into the home. It is a plain function pointer, so a lambda given for it can't capture
    // anything.
    ScriptedRun Fly(
        std::string_view mission, const std::string& settings, const std::string& hands,
        void (*prepare)() = [] {}) const
    {
        return PlayScriptText(hands, home.Folder() / "run", [&](auto) {
            // The settings have to end with a line break, or their last line would run into this
            // one.
            PutPlayersFile("config2.cfg", settings + "music_volume 9\n");
            platform::WriteFile("sound.zun", WriteMissionFile(CompileMission(mission).mission));
            prepare();
            return RunFlightProgram("sound.zun ~~ Issa 1 Game 0 1 nopilot");
        });
    }
    BuiltDataHome home;
};

// The passer starts at x -70 and heads for 300, so its sound should move from left to right, and
// grow before it fades. Music, voices, engine and interior sounds are off, so that they can't
// cover it.
TEST_F(ScriptedFlight, ACraftPassesFromTheLeftToTheRight)
{
    constexpr char kPass[] = R"(
[mission]
type training
[team 0 Own]
allies Passers
[team 1 Drones]
[team 2 Passers]
[group Tench]
craft Hackle
player 1
way1 0 -300
[group Passer]                  # shoots all the way at a target far to the right
craft Hackle
team 2
rank master
status endless
start -70 -8
way1 300 -8
order attack speed 10
target group Float
[group Float]
craft Shim
team 1
side kelmarin
status invulnerable
start 130 -8
way1 400 -8
order lie-disabled count 250
)";
    const ScriptedRun run =
        Fly(kPass, "music 0\nsfx_engine 0\nsfx_interior 0\n" + std::string(kNoVoices),
            "at 500 stick 0 0 -100\nat 12000 close window");
    EXPECT_THAT(run.faults, testing::IsEmpty());

    std::vector<double> left, right, both;  // by the second
    // Ten readings, the last of which ends at 12000, when the window closes. Index 5 is the second
    // from 7000 to 8000.
    for (std::uint32_t second = 2; second < 12; ++second) {
        left.push_back(run.Loudness(second * 1000, second * 1000 + 1000, 0));
        right.push_back(run.Loudness(second * 1000, second * 1000 + 1000, 1));
        both.push_back(left.back() + right.back());
    }
    EXPECT_GT(left.front(), right.front() * 5);
    EXPECT_GT(right[5], left[5] * 1.5);
    const double loudest = *std::ranges::max_element(both);
    EXPECT_GT(loudest, both.front() * 1.2);
    // By now the passer goes away. It must still be heard, as the next line checks, so that plain
    // silence doesn't count as distance.
    EXPECT_LT(both.back(), loudest * 0.6);
    EXPECT_GT(both.back(), 0);
}

// Three tests fly this mission. The last group arrives after 20 seconds, which meets the primary
// goal. The player's group and the hunters are invulnerable, so that the fight can go on until
// then.
constexpr char kHunted[] = R"(
[mission]
type training
[team 0 Own]
[team 1 Hunters]
[group Tench]
craft Hackle 3
rank master
status invulnerable
player 1
way1 0 -300
[group Hunter]
craft Hackle 2
team 1
rank master
warhead missile
status invulnerable endless
start 0 -250
way1 0 300
order attack speed 10
target group Tench
[group Late]
craft Shim
start 100 100
way1 100 200
after 0:20
[goal 0 primary]
when Late arrived
)";

TEST_F(ScriptedFlight, AnEngineRunsAndGunsFire)
{
    const ScriptedRun run =
        Fly(kHunted, "music 0\nsfx_exterior 9\n" + std::string(kNoVoices),
            "at 100 stick 0 0 100\nat 2000 stick button 1 down\nat 3000 stick button 1 up\n"
            "at 3500 close window");
    // The first stretch ends before the button goes down at 2000, the second lies within the time
    // it is held, so the guns make the difference.
    const auto engine = run.Loudness(1200, 1900, 0), guns = run.Loudness(2100, 3000, 0);
    EXPECT_GT(engine, 30);
    EXPECT_NEAR(run.Loudness(1200, 1900, 1), engine, engine * 0.1);
    EXPECT_GT(guns, engine * 1.5);
}

// Music and effects are off, because anything mixed with a voice would spoil its mark.
TEST_F(ScriptedFlight, TheRadioNeverSpeaksTwiceAtOnce)
{
    const ScriptedRun run = Fly(kHunted, "music 0\n" + std::string(kNoSounds),
                                "at 500 stick 0 0 100\nat 25000 close window", MarkSounds);
    std::vector<int> lines;
    // Recognize divides by the level of this volume, about 0.83. If the voices played at another
    // volume, their marks could be taken for mixtures or other lines.
    constexpr int kVoiceVolume = 117;
    // The right samples have the odd places. Silence is skipped and a run of the same line is
    // entered once, so the list tells in which order the voices changed.
    for (std::size_t i = 1; i < run.sound.size(); i += 2)
        if (const auto line = Recognize(run.sound[i], kVoiceVolume))
            if (lines.empty() || *line != lines.back()) lines.push_back(*line);
    // This would also hold for an empty list; the expectations after it make sure that something
    // was spoken.
    EXPECT_THAT(lines, Each(Ne(kMixture)));
    EXPECT_THAT(lines, Contains(AllOf(Ge(kWingmanLine + 46), Le(kWingmanLine + 49))))
        << "a warhead follows him";
    EXPECT_THAT(lines, Contains(AllOf(Ge(kCommanderLine), Le(kCommanderLine + 1)))) << "he has won";
}

TEST_F(ScriptedFlight, AMissionsMessageIsSpokenWhenItIsShown)
{
    constexpr char kTold[] = R"(
[mission]
type training
[team 0 Own]
[group Tench]
craft Hackle
player 1
way1 0 -300
[group Late]
craft Shim
start 100 100
after 0:05
[message]
for 0
when Late destroyed
green "Never said."
[message]
for 0
when Late arrived
green "There she is."
)";
    const ScriptedRun run =
        Fly(kTold, "music 0\n" + std::string(kNoSounds) + std::string(kNoVoices),
            "at 9000 close window", [] {
                const std::vector<std::int16_t> silence(1000), voice(1000, 5000);
                // One line for each message, in their order. The first message isn't due in this
                // flight and its wave is silent, so a voice taken from the wrong line would fail
                // the last expectation.
                PutSoundFile("SOUND.LST", "other.wav\nsaid.wav\n");
                PutSoundFile("other.wav", MakeWave(1000, silence));
                PutSoundFile("said.wav", MakeWave(1000, voice));
            });
    // The group arrives after 5 seconds, and this stretch ends half a second before that.
    EXPECT_EQ(run.Loudness(1000, 4500, 0), 0);
    EXPECT_GT(run.Loudness(4500, 8500, 0), 0);
}

// Returns the millisecond at which a track began, found by what it plays a second later.
std::optional<std::uint32_t> FindTrack(const ScriptedRun& run, const char* track)
{
    // The search wants exactly equal samples, so the track has to play alone and at an unchanged
    // level.
    constexpr int kRate = 44100, kFrames = 1000;
    const auto file = platform::AudioFile::Open(*platform::FindFile(track));
    std::vector<std::int16_t> second(kRate * 2), part(kFrames * 2);
    file->Read(second.data(), kRate);
    file->Read(part.data(), kFrames);
    const auto found = std::ranges::search(run.sound, part);
    if (found.empty()) return {};
    const auto frame = (found.begin() - run.sound.begin()) / 2;
    // Goes back by the second that was skipped, then turns frames into milliseconds: frame 948150
    // gives 904050 x 1000 / 44100 = 20500.
    return static_cast<std::uint32_t>((frame - kRate) * 1000 / kRate);
}

// Leaves the music on and turns effects and voices off, so that FindTrack can match the track
// sample by sample.
TEST_F(ScriptedFlight, TheMusicKnowsWhoHasWon)
{
    const ScriptedRun run =
        Fly(kHunted, std::string(kNoSounds) + std::string(kNoVoices), "at 25000 close window");
    const auto victory = FindTrack(run, "music\\track03.ogg");
    // Has to end the test when nothing was found, since the value is read below.
    ASSERT_TRUE(victory);
    EXPECT_GT(run.Loudness(1000, 19'000, 0), 100) << "the flight's own track, from any place";
    // The goal is met at about 20 seconds, so the track may begin between 19000 and 22000.
    EXPECT_NEAR(*victory, 20'500, 1500);
    EXPECT_LT(run.Loudness(run.milliseconds - 100, run.milliseconds, 0),
              run.Loudness(24'000, 25'000, 0) / 3)
        << "it fades at the end";
}

}  // namespace
