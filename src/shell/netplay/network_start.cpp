/*
 * Brings all machines to a common start in two stages: first picture sizes, ranks and taunts, then
 * the clocks. Each stage sends its messages and sits in AwaitOthers, which keeps receiving; the
 * Take functions at the end note in `start` what has come, and the waits test it there. The host
 * answers only when everybody present has reported or asked. StartNetworkGame must run before
 * StartNetworkClock, because it clears `start`.
 */
#include "shell/netplay/network_start.h"

#include <algorithm>
#include <cstring>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "platform/clock.h"
#include "profile/engine_options.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "render/flight_display.h"
#include "shell/flight_window.h"
#include "shell/frame_loop.h"
#include "shell/netplay/flight_network.h"
#include "shell/netplay/network_play.h"
#include "shell/netplay/network_wait.h"
#include "shell/netplay/server_frames.h"
#include "shell/netplay/world_sync.h"
#include "world/world.h"

namespace {

constexpr int kPatience = 60, kTauntPatience = 30;  // seconds without any message

// What the world must know of a player.
struct StartReport {
    std::int32_t display_mode, rank;
};

// What has come from each player.
struct Progress {
    // These defaults go into the table for a player who left before his report came.
    StartReport report{.display_mode = k320Picture, .rank = 0};
    bool reported = false, taunted = false, asks_for_clock = false;
};
struct {
    std::array<Progress, kPlayers> players;
    bool has_table = false, clock_runs = false, given_up = false;
} start;

StartReport GetOwnReport()
{
    return {GetPictureSize(), pilot.rank};
}

StartReport ReadReport(ByteReader& content)
{
    const auto report = content.Read<StartReport>();
    return {report.display_mode, std::clamp(report.rank, 0, kHighestRank)};
}

void ApplyReports()
{
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot) {
        const StartReport& report = start.players[slot].report;
        world.players[slot].display_mode = static_cast<std::uint16_t>(report.display_mode);
        world.players[slot].pilot_rank = static_cast<std::uint16_t>(report.rank);
    }
}

void TakeOwnTaunts()
{
    std::memcpy(local_flight.taunts[local_flight.player], settings.taunt, sizeof settings.taunt);
}

// Whoever has left is not waited for.
bool HaveAll(bool Progress::*step)
{
    // The local slot counts too: its flag is set when its own message comes back through a Take
    // function.
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot)
        if (IsNetPlayerPresent(slot) && !(start.players[slot].*step)) return false;
    return true;
}

std::string DescribeLoading(int slot, bool other)
{
    const std::string name(GetNetPlayerName(slot));
    const EngineText text = name.empty() ? EngineText::NamelessIsLoading
                            : other      ? EngineText::IsStillLoading
                                         : EngineText::IsLoading;
    return name + std::string(GetEngineText(text));
}

// Returns false when nothing comes any more, or the player has given up, in this wait or in one
// before it. What he types meanwhile is not meant for the flight.
template <class IsDone>
bool AwaitOthers(int seconds, const IsDone& is_done)
{
    constexpr std::uint32_t kBlinkMs = 200;
    std::optional<NetworkWait> box;  // a short wait shows none
    const std::uint32_t start_time = platform::NowMs();
    std::uint32_t heard_at = start_time;
    // Tested first, so a wait that is already fulfilled succeeds even after the player has given
    // up.
    while (!is_done()) {
        const std::uint32_t now = platform::NowMs();
        if (!box && now - start_time > kBlinkMs)
            box.emplace(EngineText::WaitingForOthers, "", kStartColor);
        // Any message restarts the patience: with 60 seconds allowed and one arriving after 50,
        // the wait can last until 110.
        if (std::exchange(flight_network.messages_taken, 0) > 0) heard_at = now;
        // An Escape from before the box may have been meant for the loading bar.
        start.given_up |= PollGivingUp() && (box || IsWindowClosed());
        if (start.given_up || !IsSlotActive(local_flight.player) ||
            now - heard_at > static_cast<std::uint32_t>(seconds) * 1000)
            return false;
        // The texts alternate every 200 ms: at 1000 ms the quotient is 5 and `other` is true, at
        // 1200 ms it is 6 and false.
        if (const int loading = flight_network.loading_player; box && loading >= 0)
            box->ShowStatus(DescribeLoading(loading, now / kBlinkMs % 2));
        platform::SleepMs();
        DiscardTime();  // a machine that stood still is not overloaded
        ReceiveNetworkMessages();
    }
    return true;
}

void SendStartTable()
{
    // No count is sent: TakeStartTable reads as many reports as its own player table has, in the
    // same order, so the tables must agree.
    ByteWriter table;
    table.Write(GameMessage::StartTable);
    table.Write(std::int32_t{engine_options.new_net});
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot) table.Write(start.players[slot].report);
    SendToAllPlayers(table.Bytes());
}

bool ExchangeReports()
{
    SendToHost(ComposeMessage(GameMessage::StartReport, GetOwnReport()));
    if (IsNetHost()) {
        if (!AwaitOthers(kPatience, [] { return HaveAll(&Progress::reported); })) return false;
        SendStartTable();
    }
    // The host waits here as well, since has_table is set only when the table it sent comes back
    // to it.
    return AwaitOthers(kPatience, [] { return start.has_table; });
}

void ExchangeTaunts()
{
    SendNetMessage(kEverybody, ComposeMessage(GameMessage::TauntLines,
                                              std::int32_t{local_flight.player}, settings.taunt));
    // The result is dropped, so missing taunts do not stop the start. An Escape here still stays
    // in given_up and ends the next wait that is not yet fulfilled.
    AwaitOthers(kTauntPatience, [] { return HaveAll(&Progress::taunted); });
}

// All clocks start at the same moment, apart from the time that the host's message takes.
bool StartTogether()
{
    SendToHost(ComposeMessage(GameMessage::ClockRequest));
    if (IsNetHost()) {
        if (!AwaitOthers(kPatience, [] { return HaveAll(&Progress::asks_for_clock); }))
            return false;
        SendToAllPlayers(ComposeMessage(GameMessage::ClockStart));
    }
    if (!AwaitOthers(kPatience, [] { return start.clock_runs; })) return false;
    SendToHost(ComposeMessage(GameMessage::Ready));
    return true;
}

bool IsAnyGuestReady()
{
    // The host's own slot is skipped, as it sends Ready too and would otherwise answer itself.
    for (int slot = 0; slot < kPlayers; ++slot)
        if (slot != local_flight.player && flight_network.peers[slot].is_ready) return true;
    return false;
}

// The host's first measure of the lag is the time until somebody answers.
void MeasureFirstLag()
{
    // Counts on the tick counter having started from 0. An answer after 12 ticks turns the clock
    // on by 23 and gives a lag of 35, one after 60 leaves 60, and without any answer the wait ends
    // at about 100.
    constexpr int kLongestLag = 100, kShortestLag = 35;
    while (CountActivePlayers() > 1 && !IsAnyGuestReady() &&
           flight_clock.tick_counter < kLongestLag) {
        platform::SleepMs();
        ReceiveNetworkMessages();
    }
    if (flight_clock.tick_counter < kShortestLag)
        TurnClock(kShortestLag - flight_clock.tick_counter);
    flight_clock.net_lag = flight_clock.tick_counter;
    // While this is set IsServerFrameDue refuses, so no frame is timed by a net_lag that is not
    // yet measured.
    flight_network.holds_frames = false;
}

}  // namespace

bool StartNetworkGame()
{
    ResetNetworkPlay();
    start = {};
    // Alone, this is what ApplyReports uses; with others, the host's table overwrites it.
    start.players[local_flight.player].report = GetOwnReport();
    TakeOwnTaunts();
    if (GetNetPlayerCount() > 1) {
        if (!ExchangeReports()) return false;
        ExchangeTaunts();
    }
    ApplyReports();
    return true;
}

bool StartNetworkClock()
{
    constexpr int kStartLag = 30, kAsyncLag = 130;
    if (!IsSinglePlayer() && !StartTogether()) return false;
    // Cleared only after the wait, so that its length does not count as flight time.
    frame_loop = {};
    flight_clock = {};
    flight_clock.net_lag = local_flight.async_mode && !IsSinglePlayer() ? kAsyncLag : kStartLag;
    DiscardTime();
    if (IsSinglePlayer()) {
        flight_clock.tick_counter = kStartLag;
        return true;
    }
    flight_clock.server_frame_step = GetServerFrameStep(settings.server_update_rate);
    SetServerFrameStep(flight_clock.server_frame_step);
    // Applies the frames that came before the clock started, and so needs the cleared flight_clock
    // and the frame step from above.
    StartWorldSync();
    // A guest who starts late has applied frames by now.
    if (flight_clock.server_tick > 0) TurnClock(flight_clock.server_tick + flight_clock.net_lag);
    if (IsNetHost()) MeasureFirstLag();
    return true;
}

// ---- What comes meanwhile

void TakeStartReport(GameLetter& letter)
{
    const StartReport report = ReadReport(letter.content);
    if (letter.content.Failed()) return;
    start.players[letter.slot].report = report;
    start.players[letter.slot].reported = true;
}

void TakeStartTable(GameLetter& letter)
{
    // Only the first complete table counts; one cut short leaves has_table false, and the wait
    // goes on.
    if (start.has_table) return;
    const auto new_net = letter.content.Read<std::int32_t>();
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot)
        start.players[slot].report = ReadReport(letter.content);
    engine_options.new_net = new_net == 1;
    start.has_table = !letter.content.Failed();
}

void TakeTaunts(GameLetter& letter)
{
    const auto slot = letter.content.Read<std::int32_t>();
    const Bytes taunts = letter.content.ReadBytes(sizeof local_flight.taunts[0]);
    // The slot named inside must be the sender's, so that no player's message overwrites the lines
    // of another.
    if (letter.content.Failed() || slot != letter.slot) return;
    std::ranges::copy(taunts, reinterpret_cast<std::uint8_t*>(local_flight.taunts[slot]));
    for (auto& taunt : local_flight.taunts[slot]) taunt[sizeof taunt - 1] = '\0';
    start.players[slot].taunted = true;
}

void TakeClockRequest(GameLetter& letter)
{
    start.players[letter.slot].asks_for_clock = true;
}

void TakeClockStart(GameLetter&)
{
    start.clock_runs = true;
}
