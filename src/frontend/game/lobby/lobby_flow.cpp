/*
 * Moves a player between the lobby's screens and in and out of the session. Screens hand their
 * polled messages to FollowHost, which leaves the screen when the host's word demands it. All ways
 * out of a game meet in ReturnToJoinScreen, which clears the shared lobby state. Whoever leaves by
 * choice says goodbye before the session closes. The countdown runs on every machine, but only the
 * host sends its time, by which the others can shorten theirs.
 */
#include "frontend/game/lobby/lobby_flow.h"

#include <algorithm>
#include <utility>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

Countdown countdown;

std::string_view GetChosenAddress()
{
    return settings.networktype == kModem ? GetText(settings.phonenumber)
                                          : GetText(settings.ipaddress);
}

SessionOpening MakeSessionOpening()
{
    return {.pilot = std::string(GetText(pilot.name)),
            .rank = pilot.rank,
            .game = {},
            .network_type = settings.networktype,
            .address = std::string(GetChosenAddress()),
            .host = false};
}

bool FollowHost(LobbyMessage message)
{
    constexpr int kTextSentAway = 562;
    switch (message) {
        case LobbyMessage::BackToSetup:
            SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
            return true;
        case LobbyMessage::HostLeaves:
            CloseLobbySessionNoHandshake();
            TellHostHasGone();
            ReturnToJoinScreen();
            return true;
        case LobbyMessage::PlayerSentAway:
            // The goodbye goes out while the session is still open, and the notice follows it.
            // When the host leaves there is nobody to tell, so that case closes without a
            // handshake.
            SayGoodbye();
            ReleaseMouseCapture();
            ShowNotice(kTextSentAway);
            ReturnToJoinScreen();
            return true;
        default:
            return false;
    }
}

bool HasHostGone()
{
    if (IsSolo() || lobby.host) return false;
    RefreshLobbyPlayers();
    return !FindLobbyPlayer(GetLobbyHostId());
}

void TellHostHasGone()
{
    ReleaseMouseCapture();  // a drag may be under way
    ShowNotice(kTextHostHasEnded);
}

void TellNoLongerInGame()
{
    constexpr int kTextNoLongerIn = 733;
    ShowMessageBox(GetFrontText(kTextNoLongerIn),
                   std::string(GetText(pilot.selection.game_name)) + '.');
}

void SayGoodbye()
{
    if (lobby.host)
        SendLobbyMessage(kToAll, LobbyMessage::HostLeaves);
    else
        SendLobbyMessage(GetLobbyHostId(), LobbyMessage::PlayerLeaves);
    CloseLobbySession();
}

void LeaveGame()
{
    SayGoodbye();
    ReturnToJoinScreen();
}

void DoLobbyLeaveButton()
{
    constexpr int kTextLeave = 204;
    constexpr int kTextAllBack = 668;
    if (lobby.host) {
        // The question appears only after a click. The host merely sends the word here, and its
        // own screen changes when FollowHost sees the message.
        if (DoLeaveButton(kTextAllBack, kTextToSetup) && AskToConfirm(kTextAskBackToSetup))
            SendGoOn(kToAll, LobbyMessage::BackToSetup);
    } else if (DoLeaveButton(kTextLeave, kTextLeave) && AskToConfirm(kTextAskLeaveGame)) {
        LeaveGame();
    }
}

void GoHome()
{
    selection.play_mode = PlayMode::Home;
    SwitchScreen(RunHomeScreen, LeaveHomeScreen);
}

void ReturnToJoinScreen()
{
    lobby = {};
    selection.under_way = false;
    if (settings.networktype != kIpx) {
        GoHome();
        return;
    }
    // Must follow the reset above, which would clear it. It tells the session list to keep the
    // games found earlier.
    lobby.comes_back = true;
    selection.play_mode = PlayMode::Join;
    SwitchScreen(RunJoinScreen, LeaveJoinScreen);
}

// ---- Time

void Countdown::Start(std::int32_t milliseconds)
{
    state_ = State::Running;
    end_ = GetFrontTicks() + static_cast<std::uint32_t>(milliseconds);
    last_second_ = milliseconds / 1000;
}

std::int32_t Countdown::GetLeft() const
{
    // The signed difference stays right when the tick counter wraps. With end_ at 5 and the
    // counter 6 short of wrapping, 11 milliseconds are left. A time already past gives 0.
    return std::max(static_cast<std::int32_t>(end_ - GetFrontTicks()), 0);
}

void Countdown::Shorten(std::int32_t milliseconds)
{
    // Time is never added: with 8000 left, 5000 restarts the countdown and 9000 is ignored. Once
    // over, it stays over.
    if (state_ == State::Idle || (state_ == State::Running && milliseconds < GetLeft()))
        Start(std::max(milliseconds, 0));
}

bool Countdown::Run(LobbyMessage message)
{
    if (state_ != State::Running) return false;
    const std::int32_t left = GetLeft(), second = left / 1000;
    DrawTextCentered(kFont, FormatElapsedTime(static_cast<std::uint32_t>(second)), kCornerField);
    // Sends only when the whole second changes. Started with 30000, last_second_ is 30, so a call
    // with 29990 left sees 29 and sends 29990.
    if (std::exchange(last_second_, second) != second && lobby.host)
        SendLobbyMessage(kToAll, message, left);
    if (left > 0) return false;
    state_ = State::Over;
    return true;
}
