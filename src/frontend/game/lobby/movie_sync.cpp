/*
 * Shows a campaign's films and, in a session, keeps the players together until all have finished.
 * PlayCutscene hands RunNetMovieSync and TakeMovieKey to the movie player. Each machine says Done,
 * TakeMovieWord marks that in lobby.watchers, and once nobody is left watching the host sends
 * AllDone. Its arrival clears lobby.film_runs, which RunNetMovieSync reports as the end. The film
 * record holds only the local player's progress and is reset at frame 0.
 */
#include "frontend/game/lobby/movie_sync.h"

#include <algorithm>
#include <cctype>
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/movie_player.h"
#include "frontend/ui/reports.h"
#include "profile/pilot_record.h"

namespace {

struct {
    std::uint32_t said_done = 0;  // when this player said it last; 0: not yet
    std::uint32_t ended = 0;      // when the last frame was shown here; 0: not yet
    bool may_stop = false;        // the player need not wait any longer
} film;

void SayDone()
{
    film.said_done = GetFrontTicks();
    SendLobbyMessage(kToAll, LobbyMessage::MovieState, MovieWord::Done);
}

// RunNetMovieSync may come here again before the word has made its round, and said_go_on keeps it
// from being sent twice. The film does not end here but when TakeMovieWord takes AllDone.
void EndForAll()
{
    if (lobby.said_go_on) return;
    lobby.said_go_on = true;
    SendLobbyMessage(kToAll, LobbyMessage::MovieState, MovieWord::AllDone);
}

void StartWatching()
{
    film = {};
    lobby.film_runs = true;
    for (std::size_t i = 0; i < kLobbyPlayers; ++i)
        lobby.watchers[i] = {lobby.players[i].id, false};
}

// Says in the band above the film who still watches.
void DrawMovieSyncStatus(const ScreenRect& picture)
{
    enum { kTextWatches = 804, kTextReady = 805 };
    constexpr int kColumns = 4, kMargin = 32, kWidth = 144;
    const int height = picture.top / 2;
    if (height < kFont) return;
    FillScreenRect({0, 0, kWholeScreen.right, picture.top - 1}, kBlack);
    // Four names fit in a row: cell 5 is in column 1 of row 1, with its left edge at 32 + 144 =
    // 176. The cell is counted even if the player has left, so the other names do not move.
    for (int cell = 0; const auto& [id, done] : lobby.watchers) {
        const int left = kMargin + cell % kColumns * kWidth, top = cell / kColumns * height;
        ++cell;
        if (const LobbyPlayer* player = FindPlayer(id))
            DrawTextCentered(kFont,
                             std::string(GetText(player->name)) + ' ' +
                                 GetFrontText(done ? kTextReady : kTextWatches),
                             {left, top, left + kWidth - 1, top + height - 1});
    }
}

// Runs once the film is over here, while others still watch. The host may soon go on without them;
// a guest may give up, much later.
void WaitForOthers(const ScreenRect& picture)
{
    enum { kTextLeave = 806, kTextGoOn = 807 };
    constexpr std::uint32_t kHostsWait = 5000, kGuestsWait = 20'000;
    // Done only on the first call after the last frame, which starts the wait.
    if (!film.ended) {
        film.ended = GetFrontTicks();
        SayDone();
        FillScreenRect(picture, kBlack);
    }
    // For a film that ended at tick 12,000, the host may go on from 17,000 and a guest may leave
    // from 32,000. may_stop then ends this early, so the hint is drawn once.
    if (film.may_stop || GetFrontTicks() - film.ended < (lobby.host ? kHostsWait : kGuestsWait))
        return;
    film.may_stop = true;
    DrawTextCentered(kFont, GetFrontText(lobby.host ? kTextGoOn : kTextLeave),
                     {0, picture.bottom + 1, kWholeScreen.right, kWholeScreen.bottom});
}

bool RunNetMovieSync(const MovieProgress& progress)
{
    // Repeats the word, because a machine that is still in the flight does not hear it.
    constexpr std::uint32_t kRepeatDone = 1000;
    // The watchers must be set up before ServeLobby takes any messages, or a Done that is already
    // waiting would be wiped out.
    if (progress.frame == 0) StartWatching();
    ServeLobby();
    if (!lobby.film_runs || IsScreenChangeUnread()) return true;
    // A watcher who is no longer among the players is not waited for.
    const auto watches = [](const MovieWatcher& each) { return FindPlayer(each.id) && !each.done; };
    if (lobby.host && std::ranges::none_of(lobby.watchers, watches)) EndForAll();

    if (progress.over) WaitForOthers(progress.picture);
    // Until the local player has finished or skipped, the band stays empty.
    if (!film.said_done) return false;
    if (!lobby.said_go_on && GetFrontTicks() - film.said_done >= kRepeatDone) SayDone();
    DrawMovieSyncStatus(progress.picture);
    return false;
}

bool TakeMovieKey(bool skips, int character)
{
    constexpr char kGoOn = 'C', kLeaveGame = 'E';
    // Skipping only tells the others; this call still returns false. The later keys count only
    // once WaitForOthers has set may_stop.
    if (skips && !film.said_done) SayDone();
    if (!film.may_stop) return false;
    if (lobby.host && std::toupper(character) == kGoOn) EndForAll();
    return !lobby.host && std::toupper(character) == kLeaveGame;
}

bool PlayCutscene(const CutsceneEntry& cutscene)
{
    enum { kTextNotShown = 848, kTextWithoutYou, kTextEndsForAll };
    constexpr MovieSync kInStep{TakeMovieKey, RunNetMovieSync};
    const bool shared = IsLobbySessionOpen();
    const MovieResult result = PlayMovieBetweenScreens(cutscene.movie, shared ? &kInStep : nullptr);
    // From here on, a Done from somebody still watching is answered by AnswerWithoutFilm.
    lobby.film_runs = false;
    if (shared && (result == MovieResult::Missing || result == MovieResult::TooLarge))
        ShowMessageBoxOffline(GetFrontText(kTextNotShown),
                              GetFrontText(lobby.host ? kTextEndsForAll : kTextWithoutYou));
    return result == MovieResult::Played;
}

// Whoever has no film to show holds nobody up.
void AnswerWithoutFilm(std::int32_t watcher)
{
    if (watcher == GetLobbyLocalId()) return;
    if (IsLobbyHost())
        SendLobbyMessage(watcher, LobbyMessage::MovieState, MovieWord::AllDone);
    else if (watcher == GetLobbyHostId())
        SendLobbyMessage(watcher, LobbyMessage::MovieState, MovieWord::Done);
}

}  // namespace

// Plays the matching entries in table order and stops at the first that was not played to a proper
// result. That gives false only in a session; a player alone goes on to the mission regardless.
bool PlayMissionCutscene(CutsceneStage stage)
{
    if (!IsMemberOf(GameType::Campaign)) return true;
    const auto& selected = pilot.selection.mission_id;
    for (const CutsceneEntry& entry : GetCutscenes())
        if (entry.campaign_id == selected[GameType::Campaign] && entry.stage == stage &&
            entry.mission_id == selected[GameType::Training] && !PlayCutscene(entry))
            return !IsLobbySessionOpen();
    return true;
}

bool TakeMovieWord(std::int32_t from, MovieWord word, std::int32_t player)
{
    // Anybody may say Done for themselves, but Gone and AllDone count only from the host.
    if (word != MovieWord::Done && from != GetLobbyHostId()) return false;
    for (MovieWatcher& watcher : lobby.watchers) {
        // A mark is only ever added, so repeated words do no harm.
        watcher.done |=
            word == MovieWord::AllDone || (word == MovieWord::Done && watcher.id == from);
        if (word == MovieWord::Gone && watcher.id == player) watcher.id = 0;
    }
    if (word == MovieWord::Done && !lobby.film_runs) AnswerWithoutFilm(from);
    // said_go_on is cleared as well, or EndForAll would return at once in the next film.
    if (word == MovieWord::AllDone && lobby.film_runs) lobby.film_runs = lobby.said_go_on = false;
    return true;
}
