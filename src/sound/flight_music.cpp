// The flight's own track repeats without end, from one of four places. When a mission flown alone
// is decided, a track for its outcome plays once.
#include "sound/flight_music.h"

#include <iterator>

#include "platform/clock.h"
#include "profile/engine_options.h"
#include "profile/settings.h"
#include "sound/flight_sound.h"
#include "sound/music_tracks.h"
#include "world/mission/mission_codes.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr int kFlightTrack = 2, kTovanWonTrack = 3, kKelmarinWonTrack = 5, kLostTrack = 7;

struct FlightMusic {
    int track = 0;  // 0: there is no music
    int due = 0;    // the track that is to begin
    std::uint32_t end_time = 0;
    bool was_decided = false;
};
FlightMusic music;

// A position beyond the end of the track counts on from its beginning.
void Begin(int track, std::uint32_t position = 0)
{
    const std::uint32_t length = GetMusicTrackLength(track);
    if (length > 0) position %= length;
    music.track = PlayMusicTrack(track, position) && length > 0 ? track : 0;
    music.due = 0;
    music.end_time = platform::NowMs() + length - position;
}

// Returns the track for what the local player's team has achieved, or 0 while that is open.
int FindOutcomeTrack()
{
    const PlayerRecord& player = GetOwnPlayer();
    const auto& outcome = world.mission.outcome[player.team];
    if (outcome[kPrimaryGoals] == GoalOutcome::Failed ||
        outcome[kFailureConditions] == GoalOutcome::Complete)
        return kLostTrack;
    const int style = world.header.style;
    if (outcome[kPrimaryGoals] != GoalOutcome::Complete || style == MissionStyle::Melee) return 0;
    const int side_tracks = player.side == Side::Kelmarin ? kKelmarinWonTrack : kTovanWonTrack;
    return side_tracks + (style == MissionStyle::Combat ? 1 : 0);  // the second is for combat
}

}  // namespace

void StartFlightMusic()
{
    constexpr std::uint32_t kStarts[] = {0, 241'000, 520'000, 772'000};  // milliseconds
    music = {};
    if (!engine_options.music_on || !settings.music || settings.music_volume == 0) return;
    SetMusicTrackVolume(GetChosenMusicVolume());
    Begin(kFlightTrack, kStarts[GetLocalRandom() % std::size(kStarts)]);
}

void UpdateMusicCue()
{
    if (music.track == 0 || music.due != 0) return;
    if (music.track == kFlightTrack && !music.was_decided && IsSinglePlayer()) {
        music.due = FindOutcomeTrack();
        music.was_decided = music.due != 0;
    }
    const bool is_over = static_cast<std::int32_t>(platform::NowMs() - music.end_time) >= 0;
    if (music.due == 0 && is_over) music.due = kFlightTrack;
}

void PlayDueMusic()
{
    if (music.due == 0) return;
    Begin(music.due);
    if (music.track == 0) Begin(kFlightTrack);  // there is none for the outcome
}

void StopFlightMusic()
{
    constexpr std::uint32_t kFadeMs = 1000;
    if (music.track == 0) return;
    const int volume = GetChosenMusicVolume();
    FadeMusicTrack(volume, volume / 8, kFadeMs);
    StopMusicTrack();
    music = {};
}
