// What the simulation reports, as the player hears it.
#include <algorithm>
#include <functional>
#include <gmock/gmock.h>
#include <random>
#include <set>

#include "marked_sounds.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/sound.h"
#include "player/seats.h"
#include "player/views.h"
#include "profile/engine_options.h"
#include "profile/settings.h"
#include "scene/hyperspace.h"
#include "shell/frame_render.h"
#include "sound/flight_sound.h"
#include "sound/radio.h"
#include "sound/sound_slots.h"
#include "support/flight_scene.h"
#include "support/test_mission.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/jump_stage.h"
#include "world/line_numbers.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

using testing::AllOf;
using testing::AnyOf;
using testing::ElementsAre;
using testing::Ge;
using testing::IsEmpty;
using testing::Le;

// Checks sounds by what comes out of the mixer. A test changes the world, calls the code that
// reports or renders, flushes the sound queue and mixes some milliseconds; the samples are marked
// by their level, so the level heard tells which one plays. Queued effects need FlushSoundQueue
// before they can be heard, and radio lines need PlayNextVoiceMessage before that. The world, the
// settings, the step and the sound slots are global, so the fixture prepares them and the tests
// stop earlier sounds before they measure the next.
constexpr char kMission[] = R"(
[mission]
type training
seed 21
[team 0 Tovan]
[team 1 Kelmarin]
[group Tench]
craft Hackle 3
player 1
start 0 0
[group Mallet]
craft Quoin
role all primary
team 1
side kelmarin
start 0 300
)";

class FlightSounds : public testing::Test {
protected:
    // The marked files must exist before Reload reads them. The view is set at the player's own
    // craft, so a distance from that craft is also the distance from the listener.
    FlightSounds()
    {
        settings = GetDefaultSettings();
        settings.sfx_exterior_volume = settings.sfx_interior_volume = settings.voice_volume = 10;
        MarkSounds();
        Reload();
        own_row = world.players[0].craft_row;
        enemy = FindCraft("Mallet");
        scene.LookFrom(world.objects[own_row].position);
    }
    // Settings and playing sounds are global and would otherwise carry over into the next test.
    ~FlightSounds() override
    {
        StopAllSlotSounds();
        settings = GetDefaultSettings();
    }

    // Tests call this again after they change a file, the player's side or the group's size, since
    // the choice of voice lists is made while loading. Old samples and slots go first, so that no
    // slot keeps a sound from the earlier lists.
    static void Reload()
    {
        ReleaseAllSamples();
        ClearSoundSlots();
        ResetVoiceState();
        LoadSoundList("wave\\SFXBLAST.LST", kEffectSlots);
        LoadVoiceLists("train\\test.zun");
    }

    struct Heard {
        int left, right;
    };
    // Mixes 44 stereo frames for each millisecond, 264 for the usual 6, and returns the last
    // frame. One frame is enough because a marked sample keeps one level, and taking the last
    // leaves the start of the sound out of the measurement.
    static Heard Listen(int milliseconds = 6)
    {
        std::vector<std::int16_t> mixed(static_cast<std::size_t>(milliseconds) * 44 * 2);
        platform::GetSoundDevice().Mix(mixed);
        return {mixed[mixed.size() - 2], mixed.back()};
    }

    // Returns the lines that the radio says until it falls silent.
    static std::vector<int> HearRadio()
    {
        std::vector<int> lines;
        std::optional<int> last;
        // Five empty rounds of 5 ms in a row count as the end, so a short gap between two lines
        // does not cut the list off.
        for (int silence = 0; silence < 5;) {
            PlayNextVoiceMessage();
            FlushSoundQueue();
            const auto heard = Recognize(Listen(5).right, kFullVolume);
            // A line that sounds over several rounds is listed once. Silence resets last, so the
            // same line said again after a gap is listed a second time.
            if (heard && heard != last) lines.push_back(*heard);
            silence = heard ? 0 : silence + 1;
            last = heard;
        }
        return lines;
    }

    // Plays an effect this far from the player's craft. Returns how loud it is on both sides.
    Heard HearFrom(const Vector32& way, int slot)
    {
        // The enemy's craft serves as the source of the sound; it is moved first because the
        // effect takes its distance and side from that row.
        scene.Place(enemy, world.objects[own_row].position + way);
        StopAllSlotSounds();
        PlaySoundEffect(slot, enemy, 0);
        FlushSoundQueue();
        return Listen();
    }

    // Comes before the rows, and is built before the constructor's body, which looks the craft up
    // in this mission.
    FlightScene scene{kMission};
    int own_row, enemy;
};

// ---- Effects

TEST_F(FlightSounds, BeginAndEndAJumpWithTheDriveOfThePlayersSide)
{
    PlayerRecord& player = world.players[0];
    player.hyperspace_stage = kJumping;
    const auto hear = [](const std::function<void()>& play) {
        StopAllSlotSounds();
        play();
        FlushSoundQueue();
        return Listen().right;
    };
    constexpr int kSilence = -1;
    // The frames build on each other. At 472 the end sounds, and at 480 it stays silent because it
    // has been played since the last arming. The frame of side 1 at 8 ticks arms the effect again,
    // so the end can sound at 500.
    const struct {
        std::uint8_t side;
        int ticks, slot;
    } frames[] = {{0, 0, kSilence},
                  {0, 8, kSoundTovanJump},
                  {0, 471, kSilence},
                  {0, 472, kSoundTovanJumpEnd},
                  {0, 480, kSilence},
                  {1, 8, kSoundKelmarinJump},
                  {1, 500, kSoundKelmarinJumpEnd}};
    for (const auto& frame : frames) {
        player.side = frame.side;
        player.hyperspace_ticks = frame.ticks;
        if (frame.ticks <= 8) ArmHyperspaceEffect();
        // The expected level is measured by playing the effect directly, and the next check makes
        // sure that it is not zero, or a missing sample would pass as silence.
        const int expected =
            frame.slot == kSilence ? 0 : hear([&] { PlaySoundEffect(frame.slot, kInCockpit, 0); });
        EXPECT_EQ(expected == 0, frame.slot == kSilence);
        EXPECT_EQ(hear(RenderScene), expected) << frame.slot;
    }
}

TEST_F(FlightSounds, FadeWithTheirDistance)
{
    const double near = HearFrom({0, 1, 0}, kSoundBlast).right;
    // Measured against the same effect at distance 1. The volume is 31 at 30'000 and half of that,
    // 15, at 60'000; setting 5 instead of 10 also halves the 31 to 15.
    const auto volume_of = [near](int volume) { return near * GetLevel(volume); };
    const auto ahead = [&](int distance) { return HearFrom({0, distance, 0}, kSoundBlast).right; };
    EXPECT_NEAR(ahead(30'000), volume_of(31), 2);
    EXPECT_NEAR(ahead(60'000), volume_of(15), 2);
    EXPECT_EQ(ahead(100'000), 0);
    settings.sfx_exterior_volume = 5;
    EXPECT_NEAR(ahead(30'000), volume_of(15), 2);

    // The switch silences the effect even at distance 1, whatever the volume setting says.
    settings.sfx_exterior = 0;
    EXPECT_EQ(ahead(1), 0);
}

TEST_F(FlightSounds, ComeFromTheirSide)
{
    const auto balance = [&](const Vector32& way) {
        const Heard heard = HearFrom(way, kSoundBlast);
        return static_cast<double>(heard.right) / heard.left;
    };
    // The balance is right divided by left: about 1 straight ahead, above 9 on the right, and
    // below 0.11, about one ninth, on the left.
    EXPECT_NEAR(balance({0, 1000, 0}), 1, 0.05);
    EXPECT_GT(balance({1000, 1000, 0}), 9);
    EXPECT_LT(balance({-1000, 1000, 0}), 0.11);
    EXPECT_GT(balance({1000, -1000, 0}), 9);
    EXPECT_GT(balance({40'000, 20'000, 0}), 9) << "far away, too";

    const Heard ahead = HearFrom({0, 1000, 0}, kSoundBlast),
                behind = HearFrom({0, -1000, 0}, kSoundBlast);
    // From behind both sides are equal as well, so the lower level is what tells behind from
    // ahead.
    EXPECT_NEAR(behind.left, behind.right, behind.left * 0.05);
    EXPECT_LT(behind.right, ahead.right * 0.7);
}

// Among several players each step is computed twice: as a prediction, and as the host decides.
TEST_F(FlightSounds, AreHeardOnceByWhomTheyConcern)
{
    using enum SoundGate;
    // Tries one combination of step and gate, then resets step so that the next call starts from
    // the defaults. ForGood sounds in the deciding run and Predicted in the predicting one, so a
    // sound reported in both is heard once.
    const auto is_heard = [&](bool predicting, SoundGate gate, int player) {
        step.predicting = predicting;
        step.sound_gate = gate;
        PlaySoundEffect(kSoundClick, kInCockpit, player);
        FlushSoundQueue();
        const bool heard = Listen().right != 0;
        StopAllSlotSounds();
        step = {};
        return heard;
    };
    EXPECT_TRUE(is_heard(false, ForGood, 0));
    EXPECT_FALSE(is_heard(true, ForGood, 0));
    EXPECT_TRUE(is_heard(true, Predicted, 0)) << "what he does himself";
    EXPECT_FALSE(is_heard(false, Predicted, 0));
    EXPECT_FALSE(is_heard(false, Closed, 0));
    EXPECT_FALSE(is_heard(false, ForGood, 1));
}

TEST_F(FlightSounds, WhatMattersMostIsPlayed)
{
    // The level that the marked sample of an effect has at full volume: the effect's number times
    // three, plus one, times ten.
    const auto level = [](int slot) { return (3 * (kEffect + slot - kEffectSlots) + 1) * 10; };
    const auto queue = [](int slot, int priority) {
        QueueSound(slot, {.priority = priority, .pan = kCentre});
    };
    // These belong to slots 4 to 8. Five sounds compete for four places, and slot 7 with priority
    // 5 is the one left out.
    int priority[] = {10, 20, 20, 5, 30}, all = 0;
    for (int i = 0; i < 5; ++i) queue(4 + i, priority[i]);
    for (int i = 0; i < 5; ++i) all += level(4 + i);
    FlushSoundQueue();
    EXPECT_EQ(Listen().right, all - level(7)) << "four at a time";

    // A radio line among voices that are all busy.
    SayCommandLine(0);
    PlayNextVoiceMessage();
    for (int slot = 10; slot < 13; ++slot) queue(slot, 40);
    FlushSoundQueue();
    const int busy = Listen().right;
    queue(14, 0);
    FlushSoundQueue();
    EXPECT_EQ(Listen().right, busy);
    // Slot 8 was queued with priority 30 and still gives way to priority 1: a new sound is not
    // weighed against those already playing. Priority 0, tried just before, replaces nothing.
    queue(14, 1);
    FlushSoundQueue();
    EXPECT_EQ(Listen().right, busy - level(8) + level(14)) << "any priority takes the first voice";
}

TEST_F(FlightSounds, AListsLineEndsAtItsFirstCarriageReturn)
{
    PutSoundFile("one.wav", MakeWave(1000, std::vector<std::int16_t>(10, 1)));
    // The first line is empty up to its carriage return and takes no slot, so one.wav gets the
    // first one. Had skipped.wav been read as a name, that slot would stay empty, as there is no
    // such file.
    PutSoundFile("test.lst", "\rskipped.wav\none.wav\rtwo.wav\n");
    Reload();
    EXPECT_TRUE(IsSlotLoaded(kMissionVoiceSlots));
}

TEST_F(FlightSounds, VoicesAreThoseOfTheSideTheSwitchesAndTheGroup)
{
    // Each list gets one line, whose level tells which list it is.
    const std::vector<std::string> kinds = {"RTO",  "ITO", "RCMD", "ICMD",
                                            "PCMD", "RSP", "ISP",  "test"};
    for (std::size_t kind = 0; kind < kinds.size(); ++kind)
        for (const std::string digit : {"", "1", "2", "3", "4", "5", "6"}) {
            const std::string name = kinds[kind] + digit;
            PutSoundFile(name + ".LST", name + ".wav");
            // RTO gets 100, ITO 200 and so on up to 800 for the mission's own list. The digits of
            // a kind share its level, so the test tells kinds apart but not digits.
            const auto level = static_cast<std::int16_t>(100 * (kind + 1));
            PutSoundFile(name + ".wav", MakeWave(1000, std::vector(100, level)));
        }
    // The lists appear in the order of slots below: officer, commander, wingmen, mission. A group
    // of one has no wingman's voice, groups of two and three have as many as craft, and a group of
    // eight has six.
    const struct {
        int side, craft;
        std::uint8_t SoundSettings::*off;
        const char* lists;
    } cases[] = {{0, 3, nullptr, "RTO RCMD RSP RSP RSP test "},
                 {1, 2, nullptr, "ITO ICMD ISP ISP test "},
                 {2, 2, nullptr, "ITO PCMD RSP RSP test "},
                 {0, 1, nullptr, "RTO RCMD test "},
                 {0, 8, &SoundSettings::voice_special, "RTO RCMD RSP RSP RSP RSP RSP RSP "},
                 {0, 2, &SoundSettings::voice_pilot, "RTO RCMD test "},
                 {0, 2, &SoundSettings::voice_commander, "RTO RSP RSP test "},
                 {0, 2, &SoundSettings::voice_tactical_officer, "RCMD RSP RSP test "},
                 {0, 2, &SoundSettings::voice_volume, ""}};
    std::vector<int> slots = {kOfficerSlots, kCommanderSlots};
    for (int voice = 0; voice < kWingmanVoices; ++voice)
        slots.push_back(kWingmanSlots + voice * kWingmanLines);
    slots.push_back(kMissionVoiceSlots);
    for (const auto& [side, craft, off, lists] : cases) {
        settings = GetDefaultSettings();
        if (off) settings.*off = 0;
        world.players[0].side = static_cast<std::uint16_t>(side);
        world.groups[FindGroup("Tench")].wave_size = static_cast<std::uint8_t>(craft);
        Reload();
        std::string heard;
        for (const int slot : slots) {
            StopAllSlotSounds();
            // An empty slot adds nothing. Adding 50 rounds to the nearest hundred: 300 gives 3,
            // less 1 is index 2, RCMD. A sound that plays but is silent gives index -1, on which
            // at() throws.
            if (PlaySoundNow(slot, {})) heard += kinds.at((Listen().right + 50) / 100 - 1) + ' ';
        }
        EXPECT_EQ(heard, lists);
    }
}

TEST_F(FlightSounds, TheMusicGoesRoundAloneAndWithOthers)
{
    // A track of 7 seconds, whose level tells the second.
    std::vector<std::int16_t> track;
    for (int second = 0; second < 7; ++second) track.insert(track.end(), 8000, 1000 * (second + 1));
    const std::string wave = MakeWave(8000, track);
    ASSERT_TRUE(platform::WriteFile("music\\track02.ogg",
                                    std::vector<std::uint8_t>(wave.begin(), wave.end())));
    // With the manual clock SleepMs moves the time on without waiting, so 12 flights of 16 seconds
    // take no real minutes.
    platform::UseManualClock([](std::uint32_t) {});
    engine_options.music_on = true;
    settings.music_volume = 9;

    std::set<int> first_seconds;
    for (int flight = 0; flight < 12; ++flight) {
        world.session_player_count = flight % 2 ? 2 : 1;
        StartFlightMusic();
        // Sixteen seconds take the track of seven round at least twice, so a gap where it starts
        // again would show as a level below 500.
        for (int second = 0; second < 16; ++second) {
            const int level = Listen(500).right;
            ASSERT_GT(level, 500) << "flight " << flight << ", second " << second;
            // Level 3000, for example, gives 3 less 1, the third second, counted from 0.
            if (second == 0) first_seconds.insert((level + 500) / 1000 - 1);
            Listen(500);
            // Moves the clock on by about as much as was just mixed, so that the cue and the music
            // stay in step.
            platform::SleepMs(1000);
            UpdateMusicCue();
            FlushSoundQueue();
        }
        StopFlightMusic();
    }
    platform::UseSystemClock();
    EXPECT_GT(first_seconds.size(), 1u) << "flights start at different places";
}

TEST_F(FlightSounds, TheEngineFollowsTheThrottle)
{
    std::vector<std::int16_t> wave(110, 1000);  // 100 waves a second
    std::fill_n(wave.begin(), 55, -1000);
    PutSoundFile("engine_tovan.wav", MakeWave(11000, wave));
    Reload();

    const auto count_waves = [&](int throttle) {
        world.craft[own_row].throttle = static_cast<std::uint16_t>(throttle);
        for (int i = 0; i < 2; ++i) {
            UpdateCockpitSounds();
            FlushSoundQueue();
        }
        std::vector<std::int16_t> second(44100 * 2);
        platform::GetSoundDevice().Mix(second);
        int waves = 0;
        // Counts the left side's changes from negative to positive, one for each wave.
        for (std::size_t i = 2; i < second.size(); i += 2)
            waves += second[i - 2] < 0 && second[i] >= 0;
        return waves;
    };
    // Pitch follows the throttle: the sample's own 100 waves a second when closed, half as many
    // again when fully open.
    EXPECT_NEAR(count_waves(0), 100, 1);
    EXPECT_NEAR(count_waves(0xffff), 150, 1);
    world.players[0].dead = 1;
    EXPECT_LE(count_waves(0xffff), 1);  // fades
}

TEST_F(FlightSounds, LoopsLastAsLongAsWhatTheyTell)
{
    constexpr int kEngine = 67, kTow = 53, kTowHolds = 54;
    CraftRecord& own = world.craft[own_row];
    PlayerRecord& player = world.players[0];
    // The jammer and the beam must be fitted before their loops are tried.
    own.countermeasure_kind = own.beam_fitted = 1;
    const auto beam = [&](bool on, int held) {
        local_flight.beam_target_row = static_cast<std::uint16_t>(held);
        UpdateBeamWeaponLoop(on, 0);
    };
    const struct {
        int slot;
        std::function<void(bool)> set;
    } cases[] = {
        {kSoundJammer, [&](bool on) { own.countermeasure_timer = on; }},
        {kSoundHeld, [&](bool on) { own.beam_effects[kHoldingBeam] = on; }},
        {kSoundJammed, [&](bool on) { own.beam_effects[kDisablingBeam] = on; }},
        {kEngine, [&](bool on) { own.systems_working = on ? +kEngineBit : 0; }},
        {kSoundWake,
         [&](bool on) { player.hazard_object = on ? static_cast<std::uint16_t>(enemy) : kNoRow; }},
        {kSoundIncomingLock, [](bool on) { UpdateIncomingLockTone(on ? kLockHolds : kNoLock); }},
        {kSoundIncomingSeeker,
         [](bool on) { UpdateIncomingLockTone(on ? kLockThreatens : kNoLock); }},
        {kSoundLocking, [](bool on) { UpdateLockTones(on ? kSightLocking : kSightWarheads); }},
        {kSoundLocked, [](bool on) { UpdateLockTones(on ? kSightLocked : kSightGuns); }},
        {kTow, [&](bool on) { beam(on, kNoRow); }},
        {kTowHolds, [&](bool on) { beam(on, enemy); }},
    };
    for (const auto& [slot, set] : cases)
        for (const bool on : {true, true, false}) {
            set(on);
            UpdateCockpitSounds();
            FlushSoundQueue();
            // Half a second gives a loop that was told to end the time to fade out before it is
            // counted.
            Listen(500);
            EXPECT_EQ(CountSlotSounds(slot), on) << slot;
        }
}

TEST_F(FlightSounds, AnEnemysLockIsHeardWhereverThePlayerLooks)
{
    constexpr int kLeft = 2, kBack = 4;
    CraftRecord& hunter = world.craft[enemy];
    // The warning depends on the enemy: it has the player's craft as its target, flies a rocket
    // attack and has lock time left.
    hunter.target_word = static_cast<std::uint16_t>(own_row);
    hunter.manoeuvre = Manoeuvre::RocketAttack;
    PlayerRecord& player = world.players[0];
    player.target = static_cast<std::uint16_t>(enemy);
    const auto is_heard = [](int slot) {
        RenderAllViews();
        FlushSoundQueue();
        // Exactly one, since several views are rendered in a frame and must not each start a tone.
        return CountSlotSounds(slot) == 1;
    };
    for (const int view : {+PlayerView::Cockpit, kLeft, kBack, +PlayerView::ReducedCockpit,
                           +PlayerView::Outside, +PlayerView::Target, +PlayerView::Up}) {
        SetPlayerView(view, 0);
        for (const bool locks : {true, false}) {
            hunter.lock_ticks = locks ? 5 * kTicksPerSecond : 0;
            EXPECT_EQ(is_heard(kSoundIncomingLock), locks) << view;
        }
    }

    SetPlayerView(PlayerView::Cockpit, 0);
    player.weapon_mode = 1;
    player.warhead_lock_state = 2;
    EXPECT_TRUE(is_heard(kSoundLocked));
    KillPlayer(0, enemy, -1);
    EXPECT_FALSE(is_heard(kSoundLocked)) << "his own lock ends with him";
}

TEST_F(FlightSounds, ACraftIsHeardAsItComesNear)
{
    constexpr int kPass = 72;
    world.extensions[enemy].speed = 100;
    const Vector32 own = world.objects[own_row].position;
    // Makes the enemy's last step lead from one distance ahead to another. previous is set after
    // Place so that it holds the wanted start of the step.
    const auto is_heard = [&](int from, int to) {
        StopAllSlotSounds();
        scene.Place(enemy, own + Vector32{0, to, 0});
        world.extensions[enemy].previous = own + Vector32{0, from, 0};
        UpdateCockpitSounds();
        return CountSlotSounds(kPass);
    };
    // Coming in from 5000 to 500 sounds the pass. From 500 to 400 the craft was near already, and
    // from 500 to 5000 it is leaving.
    EXPECT_TRUE(is_heard(5000, 500));
    EXPECT_FALSE(is_heard(500, 400));
    EXPECT_FALSE(is_heard(500, 5000));
}

// ---- The radio

TEST_F(FlightSounds, TheRadioSaysOneThingAfterAnother)
{
    constexpr int kPrimaryTarget = 7;
    EXPECT_TRUE(SayFlightGroupLine(0, -1, kWingmanWarheadComing, -1, own_row, kAlways));
    EXPECT_TRUE(SayReactionLine(kAboutCraft, kLineAttacked, enemy, kAlways));
    SayCommandLine(0);
    // The officer's report is two samples, first what the craft is to the player, here a primary
    // target, then what happened to it. The wingman picks one of four lines and the commander one
    // of two.
    EXPECT_THAT(HearRadio(),
                ElementsAre(AllOf(Ge(kWingmanLine + 46), Le(kWingmanLine + 49)),
                            kOfficerLine + kPrimaryTarget, kOfficerLine + kLineAttacked,
                            AnyOf(kCommanderLine, kCommanderLine + 1)));

    // Nobody is left to warn him.
    for (const int member : {0, 2}) world.objects[FindCraft("Tench", member)].type = 0;
    EXPECT_FALSE(SayFlightGroupLine(0, -1, kWingmanWarheadComing, -1, own_row, kAlways));
    constexpr int kWarning = kEffect + kSoundWarheadWarning - kEffectSlots;
    EXPECT_THAT(HearRadio(), ElementsAre(kWarning, kWarning));
}

TEST_F(FlightSounds, TheOfficerDoesNotRepeatHimself)
{
    constexpr int kPrimary = kOfficerLine + 7;
    const auto report = [&](int line, int second) {
        world.clock.seconds = static_cast<std::uint8_t>(second);
        SayReactionLine(kAboutCraft, line, enemy, kAlways);
    };
    // The report at 25 comes 5 seconds after the first and is dropped; the one at 31, 11 seconds
    // after it, is spoken. The words for the primary target are not repeated between lines about
    // the same craft.
    for (const int second : {20, 25, 31}) report(kLineAttacked, second);
    EXPECT_THAT(HearRadio(),
                ElementsAre(kPrimary, kOfficerLine + kLineAttacked, kOfficerLine + kLineAttacked));
    // Different lines about one craft do not hold each other back, even within the same second.
    for (const int line : {kLineDisabled, kLineDestroyed}) report(line, 32);
    EXPECT_THAT(HearRadio(),
                ElementsAre(kPrimary, kOfficerLine + kLineDisabled, kOfficerLine + kLineDestroyed));

    // What a craft did before it was lost is no news any more.
    report(kLineAttacked, 50);
    report(kLineDestroyed, 50);
    // The craft vanishes after both reports are queued, so the attack must be dropped when its
    // turn comes to be played, not when it is reported.
    world.objects[enemy].type = 0;
    EXPECT_THAT(HearRadio(), ElementsAre(kPrimary, kOfficerLine + kLineDestroyed));
    report(kLineAttacked, 70);
    EXPECT_THAT(HearRadio(), IsEmpty());
}

TEST_F(FlightSounds, WingmenSayEachLineOnce)
{
    const int wingman = FindCraft("Tench", 2);
    const auto say = [&](int type) {
        return SayFlightGroupLine(0, wingman, type, -1, wingman, kAlways);
    };
    // Dying has two lines. Each round uses up one, and a second request is refused while the first
    // is pending; after both rounds none is left and the call returns false.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(say(kWingmanDying));
        EXPECT_FALSE(say(kWingmanDying)) << "while he speaks";
        EXPECT_THAT(HearRadio(), ElementsAre(AnyOf(kWingmanLine + 27, kWingmanLine + 28)));
    }
    EXPECT_FALSE(say(kWingmanDying));
    EXPECT_TRUE(say(kWingmanUnderFire));
    EXPECT_THAT(HearRadio(),
                ElementsAre(kWingmanLine + 16, AllOf(Ge(kWingmanLine + 20), Le(kWingmanLine + 23))))
        << "number three calls";

    // The enemy's craft is no wingman of the player and gets no line. A predicted step says
    // nothing either, which keeps the line for the step that counts.
    EXPECT_FALSE(SayFlightGroupLine(0, enemy, kWingmanDying, -1, enemy, kAlways));
    step.predicting = true;
    EXPECT_FALSE(say(kWingmanUnderFire));
    step = {};
    EXPECT_THAT(HearRadio(), IsEmpty());
}

// ---- Lists

TEST_F(FlightSounds, ListsNameTheirSlotsInTurn)
{
    const auto load = [](std::string_view list, int first_slot) {
        PutSoundFile("test.lst", list);
        ReleaseAllSamples();
        ClearSoundSlots();
        LoadSoundList("wave\\test.lst", first_slot);
    };
    load("\r\nbolt_ion.wav\r\n\r\nmissing.wav\nbolt_ion.wav\n..\\wave\\torpedo.wav\nmissile.wav",
         kMissionVoiceSlots);
    // The list starts at slot 95 and empty lines take no number. The missing file, the repeated
    // name and the name with a path leave 96 to 98 empty but use them up, so missile.wav lands in
    // 99.
    const int loaded[] = {95, 99};
    for (int slot = 0; slot < kSoundSlots; ++slot)
        EXPECT_EQ(IsSlotLoaded(slot), std::ranges::count(loaded, slot) == 1) << slot;

    std::string too_long;
    // The first name that can be loaded is the 21st, 20 slots after the list's first. A list
    // longer than its own range must not run on into the wingmen's slots.
    for (int i = 0; i < 40; ++i) too_long += i < 20 ? "missing.wav\n" : "bolt_ion.wav\n";
    load(too_long, kMissionVoiceSlots);
    EXPECT_FALSE(IsSlotLoaded(kWingmanSlots + 1)) << "others' slots";

    std::mt19937 random(1);
    for (int i = 0; i < 50; ++i) {
        std::string noise(2000, 0);
        // Twelve characters are written out and the literal's closing zero is the thirteenth, so
        // zero comes up twice as often as each other one. The fixed seed makes the noise the same
        // in each run.
        for (char& c : noise) c = "\r\n\\.:/ab\0\x1a\xff "[random() % 13];
        load(noise, kCommanderSlots);
        // Goes one slot too low and one too high on purpose: queueing a number outside the table
        // must do nothing.
        for (int slot = -1; slot <= kSoundSlots; ++slot) QueueSound(slot, {});
        FlushSoundQueue();
    }
    EXPECT_EQ(Listen().right, 0);
}

}  // namespace
