/*
 * Shows the lobby's chat with its tabs, scroll bar and input field, and carries the lines between
 * the players. A typed line gets a colour code and the pilot's name and is sent as a message; it
 * is not added to the chat on the way out. Lines handed to AddChatLine are cleaned, appended to
 * `lobby.chat` and cut to a fixed length, and the panel draws that text anew in each frame. A
 * player's copy of the chat can be filled in numbered pieces, which must be taken in order from
 * zero.
 */
#include "frontend/game/lobby/chat_panel.h"

#include <algorithm>
#include <string>

#include "base/text_table.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

namespace {

constexpr std::size_t kLongestChat = 1022;  // without the end of its last line
// Sender and receiver both work out a piece's position from this size, so it must be the same on
// both sides.
constexpr std::size_t kLargestPiece = 400;
constexpr int kLineGap = 2;

// Kept between frames. Scrolling is counted from the end, so a view at 0 stays with the newest
// lines when others arrive.
struct {
    int lines_back = 0;  // from the newest ones
    std::string input;
} panel;

// ---- Saying something

std::string MakeLine(std::string_view text)
{
    // Somebody not yet admitted writes in yellow whatever the tab is. The code is the first
    // character of the line, and AddChatLine relies on that.
    const TextColor::Code color = !IsAdmitted(GetLobbyLocalId())        ? TextColor::Yellow
                                  : lobby.chat_tab == ChatTabMode::Team ? TextColor::Green
                                                                        : TextColor::Red;
    std::string line(1, color);
    line += std::string(GetText(pilot.name)) + ": ";
    return line + char{TextColor::Plain} + std::string(text);
}

void Say(std::string_view text)
{
    ByteWriter message;
    message.Write(LobbyMessage::ChatLine);
    const std::string line = MakeLine(text);
    message.WriteBytes({reinterpret_cast<const std::uint8_t*>(line.data()), line.size()});
    const int team = FindTeam(GetLobbyLocalId());
    // A player without a team has nobody to address on the team tab, so his line goes to all.
    if (lobby.chat_tab == ChatTabMode::All || team == kNoTeam) {
        SendFrontNetMessage(kToAll, message.Bytes());
        return;
    }
    // An id of 0 is an empty place in the team.
    for (const std::int32_t player : lobby.teams[team])
        if (player) SendFrontNetMessage(player, message.Bytes());
}

// ---- Drawing

void DoTabs()
{
    constexpr int kTextAll = 402;
    struct Tab {
        ChatTabMode tab;
        ScreenRect rect;
        std::string_view bitmap;
        int text;
    };
    constexpr Tab kTabs[] = {{ChatTabMode::All, {520, 95, 552, 105}, "tab1", kTextAll},
                             {ChatTabMode::Team, {556, 95, 588, 105}, "tab2", kTextTeam}};
    const bool to_team = lobby.chat_tab == ChatTabMode::Team;
    // The flag serves as an index, so kTabs must keep All first and Team second.
    const Tab &current = kTabs[to_team], &other = kTabs[!to_team];
    DrawNamedBitmap(other.bitmap);
    DrawTextCentered(kSmallFont, GetFrontText(other.text), other.rect, front_colors.grey);
    DrawNamedBitmap(current.bitmap);  // lies over the other one
    DrawTextCentered(kSmallFont, GetFrontText(current.text), current.rect);
    if (!WasClickedIn(other.rect)) return;
    PlayButtonSound("jewelsound");
    lobby.chat_tab = other.tab;
}

void DoChatText()
{
    constexpr ScreenRect kPage{453, 107, 603, 403};
    constexpr ScreenRect kText{461, 117, 595, 398}, kBar{596, 117, 605, 407};
    constexpr int kRows = 20, kBarId = 7;
    const int lines = CountWrappedLines(kFont, lobby.chat, kText) - 1;  // the last one is empty
    const int newest = std::max(lines - kRows, 0);  // the first row while the newest lines show
    FillScreenRect(kPage, kBlack);                  // hides the picture behind the panel
    // The chat may have become shorter since the last frame, and the old position could then lie
    // before its first line.
    panel.lines_back = std::min(panel.lines_back, newest);
    // The bar counts rows from the top and lines_back from the bottom, so both are turned round.
    // With 50 lines `newest` is 30, and 4 lines back puts the bar at 26 of 31 positions; moved to
    // 10 it gives 20 lines back.
    if (newest > 0)
        panel.lines_back =
            newest - DoScrollBar(kBar, newest - panel.lines_back, newest + 1, kBarId);
    const FrontColor behind_own_lines = MakeFrontColor(160, 184, 196);
    DrawWrappedText(kFont, lobby.chat, kText, kWhite, kLineGap, newest - panel.lines_back,
                    behind_own_lines);
}

}  // namespace

void DoChatPanel(int frame)
{
    constexpr int kField = 0;
    constexpr std::size_t kLongestInput = 100;
    // The first frame drops keys pressed earlier and shows the newest lines. Text that was typed
    // but not sent stays in the field.
    if (frame == 0) {
        FlushFrontKeys();
        SetEditFocus(kField);
        panel.lines_back = 0;
    }
    // Until the lobby has started there are no tabs, and resetting the choice keeps Say from
    // addressing a team.
    if (lobby.started)
        DoTabs();
    else
        lobby.chat_tab = ChatTabMode::All;
    if (DoEditField({461, 406, 595, 424}, panel.input, kLongestInput, kField, kFont) &&
        !panel.input.empty()) {
        Say(panel.input);
        panel.input.clear();
    }
    DoChatText();
}

void AddChatLine(std::int32_t from, std::span<const std::uint8_t> line)
{
    // Of a line that is too long the end is kept, as with the whole chat below.
    const std::size_t first = line.size() > kLongestChat ? line.size() - kLongestChat : 0;
    std::string text(line.begin() + static_cast<std::ptrdiff_t>(first), line.end());
    // Of the control characters only the colours stay.
    std::erase_if(text, [](char letter) { return letter > TextColor::LightBlue && letter < ' '; });
    // The range above begins after the colour codes and so lets zeros through.
    std::erase(text, '\0');
    if (text.empty()) return;
    // Replaces the sender's colour code, so own lines look the same whichever tab they were sent
    // from.
    if (from == GetLobbyLocalId()) text[0] = TextColor::Blue;
    lobby.chat += text;
    // Cut before the line end is added, so the chat holds at most 1023 characters, the limit that
    // TakeChatHistory checks.
    if (lobby.chat.size() > kLongestChat) lobby.chat.erase(0, lobby.chat.size() - kLongestChat);
    lobby.chat += '\n';
}

void SendChatHistory(std::int32_t to)
{
    std::int32_t piece = 0;
    // The first piece is sent even when the chat is empty, because piece 0 makes the receiver
    // clear his. A chat of 1023 characters goes out as 400, 400 and 223.
    do {
        const auto text =
            std::string_view(lobby.chat)
                .substr(static_cast<std::size_t>(piece) * kLargestPiece, kLargestPiece);
        ByteWriter message;
        message.Write(LobbyMessage::ChatHistory);
        message.Write(piece++);
        message.WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        SendFrontNetMessage(to, message.Bytes());
    } while (static_cast<std::size_t>(piece) * kLargestPiece < lobby.chat.size());
}

bool TakeChatHistory(std::int32_t piece, std::span<const std::uint8_t> text)
{
    if (piece == 0) lobby.chat.clear();
    // A piece must begin exactly where the chat ends, so piece 2 is taken only at 800 characters.
    // One that is repeated, early or too long is refused and adds nothing.
    if (piece < 0 || static_cast<std::size_t>(piece) * kLargestPiece != lobby.chat.size() ||
        text.size() > kLargestPiece || lobby.chat.size() + text.size() > kLongestChat + 1)
        return false;
    // Lines from before this player came all have the same colour.
    for (const std::uint8_t letter : text)
        lobby.chat +=
            letter <= TextColor::LightBlue ? char{TextColor::LightBlue} : static_cast<char>(letter);
    return true;
}
