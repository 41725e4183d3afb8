/*
 * Passes a flight's messages between the game and network.transport. Messages from the session
 * itself are handled here while the game polls, so callers see only what players have sent. News
 * of players therefore takes effect only when somebody polls or waits.
 */
#include "net/flight_messages.h"

#include "net/network.h"
#include "net/player_table.h"

namespace {

// Sends a player who joins a running flight the mission clock and everybody's message numbers.
void BringUpToDate(const SessionPlayer& newcomer)
{
    network.transport.SendSessionState(newcomer.id);
    ByteWriter message;
    // Each value is written as 32 bits, so the message has 16 bytes.
    for (const std::int32_t value : {std::int32_t{kInFlight}, TellMissionClock(), kGameVersion, 0})
        message.Write(value);
    network.transport.Send(newcomer.id, message.Bytes());
}

void HandleNetSystemMessage(const NetMessage& notice)
{
    const auto player = ByteReader(notice.content).Read<SessionPlayer>();
    if (notice.type == SessionNotice::PlayerRenamed) RenameNetPlayer(player);
    if (notice.type == SessionNotice::PlayerJoined && IsNetHost()) BringUpToDate(player);
    if (notice.type == SessionNotice::PlayerLeft) {
        network.transport.RemovePlayer(player.id);
        // The host's departure is queued under the host's own id, before the player is marked as
        // gone.
        if (player.id == GetHostPlayerId()) network.transport.QueueAs(player.id, kHostLeaves);
        MarkNetPlayerGone(player.id);
        if (!IsNetHost()) return;
        // A wait for this player's hello wakes up and sees that the player has left.
        SendNetMessage(GetLocalPlayerId(), kBareMessage<kHello>);
    }
}

}  // namespace

FlightMessageHook& GetFlightMessageHook()
{
    static FlightMessageHook hook;
    return hook;
}

bool SendNetMessage(std::int32_t to, Bytes message)
{
    // The hook sees the message even if sending it then fails. An empty hook counts as false.
    if (const auto& hook = GetFlightMessageHook()) hook(to, message);
    return network.transport.Send(to, message);
}

void SendToAllPlayers(Bytes message)
{
    for (const NetPlayerEntry& player : GetNetPlayerTable())
        if (player.present) SendNetMessage(player.id, message);
}

std::optional<NetMessage> PollNetMessage()
{
    if (!network.session.IsOpen()) return std::nullopt;
    // One call may handle several notices before it finds a player's message or runs out.
    while (const auto message = network.transport.GetNextNetMessage()) {
        if (message->from != kFromSession) return message;
        HandleNetSystemMessage(*message);
    }
    return std::nullopt;
}

std::optional<NetMessage> WaitNetMessage(int seconds)
{
    std::optional<NetMessage> message;
    // Polling comes first, so a message that is already there is returned even if the session is
    // over. The result is empty when the time runs out or the session ends.
    WaitUntil([&] { return (message = PollNetMessage()) || network.session.IsOver(); },
              static_cast<std::uint32_t>(seconds) * 1000);
    return message;
}

void DropMessagesOfGuests()
{
    network.transport.DropQueuedOfGuests();
}

void DropAllMessages()
{
    network.transport.DropQueued();
}

void SetServerFrameStep(int ticks)
{
    network.transport.SetFrameStep(ticks);
}
