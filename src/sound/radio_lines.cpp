// Who says what on the radio: the player's wingmen, the officer who watches the battle, and the
// commander. The lists of a side hold their lines in the same places.
#include <array>
#include <iterator>

#include "profile/settings.h"
#include "sound/radio.h"
#include "sound/sound_slots.h"
#include "world/line_numbers.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// ---- What wingmen say

// By WingmanLineType: where the lines stand in a wingman's list, and how often each may be said
// about the same comrade (0: any number of times).
struct Lines {
    int first, count, limit;
};
constexpr std::array<Lines, 24> kLines = {{
    {0, 6, 0},  {6, 8, 0},  {14, 6, 0}, {20, 4, 1}, {24, 1, 1}, {25, 2, 1}, {27, 2, 1}, {29, 1, 1},
    {31, 1, 1}, {32, 8, 2}, {40, 5, 2}, {45, 1, 1}, {46, 5, 1}, {56, 1, 2}, {57, 1, 1}, {58, 2, 1},
    {60, 4, 2}, {64, 6, 0}, {70, 1, 1}, {71, 5, 1}, {76, 6, 0}, {82, 8, 2}, {90, 2, 1}, {92, 5, 1},
}};

struct SaidLines {
    std::array<std::array<std::uint8_t, kWingmanLines>, kWingmanVoices> by_subject;
    std::array<int, kCraftRows> craft_named_at;  // mission second
};
SaidLines said;

// Returns which of the six voices and names a wingman has. Larger groups share them.
int GetVoice(int row)
{
    return IsCraft(row) ? world.craft[row].member % kWingmanVoices : 0;
}

// Picks a line and counts it as said. Returns -1 if all have been said often enough.
int PickUnusedLine(int type, int subject_row)
{
    const Lines& lines = kLines[type];
    auto& uses = said.by_subject[GetVoice(subject_row)];
    const int chosen = RandomBelow(lines.count);
    if (lines.limit == 0) return chosen;
    for (int i = 0; i < lines.count; ++i) {
        const int line = (chosen + i) % lines.count;
        std::uint8_t& used = uses[lines.first + line];
        if (used >= lines.limit) continue;
        ++used;
        return line;
    }
    return -1;
}

// What one wingman says in one go.
class WingmanMessage {
public:
    explicit WingmanMessage(int speaker_row)
        : speaker_(world.craft[speaker_row]),
          first_slot_(kWingmanSlots + GetVoice(speaker_row) * kWingmanLines)
    {
    }
    void Say(int type, int line)
    {
        const int slot = first_slot_ + kLines[type].first + line;
        begun_ |= QueueLine({.slot = slot, .continues = begun_});
    }
    void SayCallSign(WingmanLineType type)
    {
        const int number = static_cast<int>(speaker_.number);
        if (number >= 1 && number <= kLines[type].count) Say(type, number - 1);
    }

private:
    const CraftRecord& speaker_;
    int first_slot_;
    bool begun_ = false;
};

bool IsWingman(int row, int own_row)
{
    return IsCraft(row) && world.objects[row].flight_group == world.objects[own_row].flight_group;
}

// Picks another craft of the player's group to speak, but not the one that is spoken of.
int ChooseWingman(int own_row, int subject_row)
{
    std::array<int, 6> candidates;
    int count = 0;
    for (int row = 0; row < kCraftRows && count < std::ssize(candidates); ++row)
        if (IsWingman(row, own_row) && world.objects[row].player != local_flight.player)
            candidates[count++] = row;
    if (count == 0) return -1;
    const int chosen = RandomBelow(count);
    const int row = candidates[chosen];
    if (row != subject_row) return row;
    return count == 1 ? -1 : candidates[(chosen + 1) % count];
}

bool IsLucky(int chance)
{
    return chance == kAlways || GetLocalRandom() < chance;
}

bool SayGivenLine(WingmanMessage& message, int type, int line)
{
    constexpr int kOneIn3 = 0x5555, kOneIn2 = 0x8000, kExclamations = 5;
    if (type == kWingmanOrderAnswers) {
        message.SayCallSign(kWingmanCallSigns);
        if (line != 0 && GetLocalRandom() < kOneIn3) message.Say(type, 0);  // "Aye."
    } else if (type == kWingmanPartShotOff && GetLocalRandom() < kOneIn2) {
        message.Say(kWingmanPraise, RandomBelow(kExclamations));
    }
    if (line >= kLines[type].count) return false;
    message.Say(type, line);
    return true;
}

bool SayAnyLine(WingmanMessage& message, int type, int subject_row)
{
    constexpr int kWarheadCalls = 4;  // the list's fifth is never said
    const bool can_wait =
        type != kWingmanUnderFire && type != kWingmanSystemLost && type != kWingmanDying;
    if (!can_wait && !IsVoiceQueueEmpty()) return false;
    const int line = type == kWingmanWarheadComing ? RandomBelow(kWarheadCalls)
                                                   : PickUnusedLine(type, subject_row);
    if (line < 0) return false;
    if (type == kWingmanUnderFire || type == kWingmanSystemLost)
        message.SayCallSign(kWingmanInTrouble);
    message.Say(type, line);
    if (type == kWingmanComradeLost) message.Say(kWingmanNames, GetVoice(subject_row));
    return true;
}

// ---- What the officer calls a craft, by the role that the mission gives its group

int FindIdentityLine(int row)
{
    constexpr int kLinesOfRoles[] = {-1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 13, 14};
    constexpr int kOurConvoy = 4, kOurStrikeCraft = 5, kFromOursToTheirs = 6;
    const int group = world.objects[row].flight_group, team = GetOwnPlayer().team;
    if (group >= kFlightGroups) return -1;
    const std::size_t role = world.mission.roles[team][group];
    const int line = role < std::size(kLinesOfRoles) ? kLinesOfRoles[role] : -1;
    const bool says_ours = line == kOurConvoy || line == kOurStrikeCraft;
    return says_ours && world.groups[group].team != team ? line + kFromOursToTheirs : line;
}

bool WasJustNamed(int row)
{
    constexpr int kRestSeconds = 10;
    return GetMissionClock() <= said.craft_named_at[row] + kRestSeconds;
}

bool HasOwnCraft()
{
    return IsCraft(GetOwnPlayer().craft_row);
}

}  // namespace

void ForgetSaidLines()
{
    constexpr int kNever = -1000;
    said = {};
    said.craft_named_at.fill(kNever);
}

int RandomBelow(int n)
{
    return n > 0 ? GetLocalRandom() % n : 0;
}

bool SayFlightGroupLine(int player, int speaker_row, int type, int line, int subject_row,
                        int chance)
{
    constexpr int kFew = 1;
    if (step.predicting || settings.voice_pilot == 0 || player != local_flight.player ||
        !HasOwnCraft())
        return false;
    const int own_row = world.players[player].craft_row;
    if (settings.voice_pilot == kFew && chance != kAlways) chance /= 2;
    if (!IsLucky(chance)) return false;

    if (speaker_row < 0) {
        speaker_row = ChooseWingman(own_row, subject_row);
        // When nobody is there to warn the player, an alarm sounds twice.
        if (speaker_row < 0 && type == kWingmanWarheadComing)
            for (int i = 0; i < 2; ++i) QueueLine({.slot = kSoundWarheadWarning});
    } else if (type != kWingmanOrderAnswers && !IsWingman(speaker_row, own_row)) {
        return false;
    }
    if (!IsCraft(speaker_row)) return false;
    WingmanMessage message(speaker_row);
    return line < 0 ? SayAnyLine(message, type, subject_row) : SayGivenLine(message, type, line);
}

bool SayReactionLine(Topic topic, int line, int row, int chance)
{
    if (step.predicting || settings.voice_tactical_officer == 0 || !HasOwnCraft() ||
        !IsLucky(chance))
        return false;
    if (topic != kAboutCraft) return QueueLine({.slot = kOfficerSlots + line});

    if (!GetCraft(row)) return false;
    const int identity = FindIdentityLine(row);
    if (identity < 0) return false;
    if (line != kLineDestroyed && line != kLineDisabled) {  // these two are always told
        if (WasJustNamed(row)) return false;
        said.craft_named_at[row] = GetMissionClock();
    }
    const std::uint16_t craft = world.objects[row].serial;
    QueueLine({.slot = kOfficerSlots + identity, .craft = craft});
    QueueLine({.slot = kOfficerSlots + line, .continues = true, .craft = craft});
    return true;
}

void SayCommandLine(int number)
{
    // For each number, the first line and how many lines say the same. Other lines are not used.
    constexpr struct {
        int first, count;
    } kCommands[] = {{0, 2},  {2, 8},  {10, 2}, {12, 1}, {13, 1},
                     {14, 4}, {18, 2}, {20, 6}, {26, 4}, {30, 4}};
    if (!settings.voice_commander || number < 0 || number >= static_cast<int>(std::size(kCommands)))
        return;
    const auto& lines = kCommands[number];
    QueueLine({.slot = kCommanderSlots + lines.first + RandomBelow(lines.count)});
}
