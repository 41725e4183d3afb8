/*
 * Runs the chat line as a small state machine in the player's record, where the chat mode says
 * both whether a line is open and who will get it. BeginChatLine opens the line, and HandleChatKey
 * then edits, sends or drops it one key at a time. Typed lines and taunts both leave through Send,
 * which closes the line.
 */
#include "player/chat.h"

#include <string_view>

#include "base/bytes.h"
#include "net/player_table.h"
#include "player/commands/hand.h"
#include "world/message_numbers.h"
#include "world/rollback/timed_inputs.h"

namespace {

// The cursor and the closing zero come on top, so the record's buffer needs at least 50
// characters.
constexpr int kLongestLine = 48;
constexpr char kCursor = '_';
// The order counts: the mode is added to a message number to choose the prompt, and Tab steps
// through the values after kNoChat.
enum ChatMode { kNoChat, kToTeam, kToFoes, kToAll };

void ShowLine(const Hand& hand)
{
    hand.Say(kMessageChatLine + hand.player.chat_mode, {std::string_view(hand.player.chat_line)});
}

void SetCursor(PlayerRecord& player, int place)
{
    // The length leaves out the cursor. Writing the cursor and the zero also cuts off what
    // followed: "abc" with place 2 becomes "ab_".
    player.chat_length = static_cast<std::uint8_t>(place);
    player.chat_line[place] = kCursor;
    player.chat_line[place + 1] = 0;
}

bool IsMeant(const PlayerRecord& sender, const PlayerRecord& other, int mode)
{
    // The sender is not left out, so a line to the team or to all comes back to him too.
    return mode == kToAll || (mode == kToTeam && other.team == sender.team) ||
           (mode == kToFoes && !IsAllied(other.team, sender.team));
}

void Send(const Hand& hand, std::string_view text, int mode)
{
    constexpr int kSent = 378;
    for (int slot = 0; slot < kPlayers; ++slot)
        if (world.players[slot].state != PlayerState::Absent &&
            IsMeant(hand.player, world.players[slot], mode))
            ShowFlightMessage(kMessageChatLine, slot, {GetNetPlayerName(hand.slot), text},
                              {Side::Yellow});
    // This also ends a line still being typed when a taunt is sent, and its text is not sent.
    hand.player.chat_mode = kNoChat;
    hand.Say(kSent);
}

void KeepLineShown(const Hand& hand)
{
    // Shows the line anew in its last second, so that it does not vanish while the player pauses.
    if (hand.IsLocal() &&
        local_flight.player_countdowns[hand.slot][kChatCountdown] < kTicksPerSecond)
        ShowLine(hand);
}

// Tells the joystick's triggers, which only fire, from Alt with a digit, which has the same codes.
bool IsTrigger(const Hand& hand)
{
    const int held = GetCurrentInput(hand.slot).buttons;
    return (hand.key == kPrimaryFireButton && held & kFireHeld) ||
           (hand.key == kSecondaryFireButton && held & kSecondHeld);
}

void Type(const Hand& hand)
{
    const bool is_printable = hand.key >= ' ' && hand.key <= '~';
    const int length = hand.player.chat_length;
    if (!is_printable) return;
    // A full line ignores further characters but is still shown again.
    if (length < kLongestLine) {
        hand.player.chat_line[length] = static_cast<char>(hand.key);
        SetCursor(hand.player, length + 1);
    }
    ShowLine(hand);
}

}  // namespace

void BeginChatLine(const Hand& hand, int)
{
    int players = 0, team_players = 0;
    for (const PlayerRecord& player : world.players) {
        if (player.state == PlayerState::Absent) continue;
        ++players;
        team_players += player.team == hand.player.team;
    }
    // The count includes the player himself, so below 2 there is nobody to talk to. In the same
    // way, fewer than 2 on the team means no team mate, and the line starts out addressed to all.
    if (players < 2 || hand.player.chat_mode != kNoChat) return;
    hand.player.chat_mode = team_players < 2 ? kToAll : kToTeam;
    SetCursor(hand.player, 0);
    ShowLine(hand);
}

void SendTaunt(const Hand& hand, int taunt)
{
    const int mode = hand.player.chat_mode == kNoChat ? +kToAll : hand.player.chat_mode;
    Send(hand, GetText(local_flight.taunts[hand.slot][taunt]), mode);
}

void HandleChatKey(int slot)
{
    constexpr int kNotSent = 379;
    const Hand hand(slot);
    PlayerRecord& player = hand.player;
    // This has to come before the switch, where a trigger's code could be taken for a taunt.
    if (IsTrigger(hand)) return;
    switch (hand.key) {
        case kNoKey:
            return KeepLineShown(hand);
        case kBackspaceKey:
            if (player.chat_length > 0) SetCursor(player, player.chat_length - 1);
            return ShowLine(hand);
        case kTabKey:
            // Goes round without touching kNoChat: 1 to 2, 2 to 3, and 3 % 3 + 1 back to 1.
            player.chat_mode = player.chat_mode % kToAll + 1;
            return ShowLine(hand);
        case kEnterKey:
            // The length ends the text before the cursor, which is therefore not sent.
            return Send(hand, std::string_view(player.chat_line, player.chat_length),
                        player.chat_mode);
        case kEscapeKey:
            player.chat_mode = kNoChat;
            return hand.Say(kNotSent);
        case Alt('1'):
        case Alt('2'):
        case Alt('3'):
        case Alt('4'):
            return SendTaunt(hand, hand.key - Alt('1'));
        default:
            return Type(hand);
    }
}
