/*
 * Keeps what the simulation would show or play as lines of text in one shared vector, where a test
 * looks for them afterwards by their beginning. Reporting functions hand a few words and their
 * numbers to Note, which drops them while a step is predicted; flight messages build their own
 * line because they can carry texts. The others do nothing or give a fixed answer. Starting a test
 * mission empties the vector, so a search sees what came since then.
 */
#include "support/simulation_reports.h"

#include <algorithm>

#include "player/reports.h"
#include "world/world.h"

std::vector<std::string> simulation_reports;

// Compares beginnings, so "sound 2" also finds "sound 21 3 0". Put a space after the number to
// tell them apart, unless it ends the line.
bool WasReported(const std::string& beginning)
{
    return std::any_of(simulation_reports.begin(), simulation_reports.end(),
                       [&](const std::string& line) { return line.starts_with(beginning); });
}

// The " for 0" after the number keeps message 5 from matching message 53. Arguments may follow,
// since the rest of the line is not compared.
bool WasShown(int message)
{
    return WasReported("message " + std::to_string(message) + " for 0");
}

namespace {

// As on a player's screen: what a predicted step says is not shown.
template <class... T>
void Note(const char* what, const T&... numbers)
{
    if (step.predicting) return;
    // The fold adds the numbers in their order, each after a space: "view" with 2 and 0 becomes
    // "view 2 0".
    std::string line = what;
    ((line += ' ' + std::to_string(numbers)), ...);
    simulation_reports.push_back(line);
}

}  // namespace

void ShowFlightMessage(int id, int player, const MessageArguments& arguments, MessageOrigin)
{
    if (step.predicting || player < 0) return;
    std::string line = "message " + std::to_string(id) + " for " + std::to_string(player);
    for (int i = 0; i < arguments.count; ++i) {
        const MessageArgument& argument = arguments.list[i];
        // A message without arguments ends after the player's number, with no colon.
        line += i ? " " : ": ";
        // The quotes keep the text '5' apart from the number 5.
        line += argument.is_text ? "'" + std::string(argument.text) + "'"
                                 : std::to_string(argument.word);
    }
    simulation_reports.push_back(line);
}
void ShowCraftMessage(int row, int value)
{
    Note("craft message", row, value);
}
void ShowCraftReport(int row, int value)
{
    Note("craft event", row, value);
}
void ShowOrderAnswer(int row, int value, int, bool)
{
    Note("group event", row, value);
}
void ShowCraftGoesHome(int row)
{
    Note("goes home", row);
}
void ShowBoarding(int boarder_row, int row)
{
    Note("boards", boarder_row, row);
}
void ShowOwnCraftMessage(int id)
{
    Note("own craft", id);
}
void ShowGroupArrival(int group, int row)
{
    Note("arrival", group, row);
}
void AnnouncePlayerDone(int player, int place_text)
{
    Note("player done", player, place_text);
}
void ClearMessagesButChat() {}
bool IsNoticeShown(int)
{
    return false;
}
bool IsMessageQueued(int)
{
    return false;
}

void PlaySoundEffect(int slot, int row, int player)
{
    Note("sound", slot, row, player);
}
void PlayProjectileSound(int row, int player)
{
    Note("shot sound", row, player);
}
void StopJumpSounds(int) {}
void UpdateBeamWeaponLoop(bool, int) {}
void UpdateIncomingLockTone(int) {}
void UpdateCockpitSounds() {}
bool SayFlightGroupLine(int player, int speaker, int type, int line, int subject, int)
{
    Note("group line", player, speaker, type, line, subject);
    // The line is noted, yet the caller hears false; SayReactionLine answers true.
    return false;
}
bool SayReactionLine(Topic topic, int line, int row, int)
{
    Note("reaction", topic, line, row);
    return true;
}
void SayCommandLine(int line)
{
    Note("command", line);
}
void QueueVoiceMessage(int slot)
{
    Note("voice", slot);
}
void PlayNextVoiceMessage() {}
void UpdateMusicCue() {}

void AgeMessageSlots() {}
void UpdateMessageArea() {}
void RefreshSystemLights() {}
void RefreshTargetDisplay() {}
void RefreshCockpitLayout(int) {}
void NoteCockpitView(int mode, int player)
{
    Note("view", mode, player);
}
void NoteShieldHit(int side)
{
    Note("shield hit", side);
}
void WishFor(FlightWish) {}
void StepLoadingBar() {}

std::string_view FormatObjectName(int row, int)
{
    // The view points into this one string, which the next call overwrites, also a call through
    // FormatCraftName. Copy a name before asking for another.
    static std::string name;
    return name = "object " + std::to_string(row);
}
std::string_view FormatCraftName(int row)
{
    return FormatObjectName(row, kTypeAndGroup);
}
void DescribeTarget(int row, int player)
{
    Note("target", row, player);
}
void ClearAllMessages() {}
void SendQuitMessage()
{
    Note("quits");
}
