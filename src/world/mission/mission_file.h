// Mission files (".zun") as a whole: the flight, the menus and the mission compiler read and write
// them through this. What ReadMissionFile lets through is safe to fly: every code that is a place
// in a table lies inside it.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "world/mission/mission_records.h"

constexpr int kBriefings = 8, kBriefingTexts = 32;
constexpr int kBriefingWords = 400;  // of events: time, type and its numbers
constexpr std::size_t kLongestTag = 39, kLongestCaption = 319, kLongestGoalText = 63;

// The types of a briefing's events, with the numbers that follow each. Types 10 to 16 and 19 to 25
// are further places for marks and tags; what is not named here does nothing.
enum BriefingEventType {
    kStopMark = 1,
    kClearTexts = 3,
    kShowTitle,    // caption
    kShowCaption,  // caption
    kPanMap,       // x, y of its middle
    kZoomMap,      // across, down; at 256 a unit is as large as a pixel
    kClearHighlights,
    kHighlightGroup,  // group
    kClearTags = 17,
    kShowTag,  // tag, x, y, colour
    kEndOfBriefing = 34,
    kBriefingEventTypes = 36,
};
constexpr int kBriefingSlots = 8;  // places for marks, and as many for tags

struct BriefingRecord {
    std::int16_t length;           // ticks, 24 a second
    std::int16_t clock, position;  // where it stands while it is shown
    std::int16_t spare[2];
    std::array<std::int16_t, kBriefingWords> events;
};
static_assert(sizeof(BriefingRecord) == 810);

struct MissionBriefing {
    BriefingRecord record{};
    std::array<std::uint8_t, kTeams> for_team{};
    std::array<std::string, kBriefingTexts> tags, captions;
};

struct NumberedMessage {
    std::int16_t index;
    MissionMessage message;
};

struct MissionFile {
    std::int16_t version = kNewestMission;
    MissionHeader header{};
    std::vector<FlightGroupRecord> groups;
    std::vector<NumberedMessage> messages;
    std::array<std::vector<TeamGoalRecord>, kTeams> goals;
    std::array<std::optional<TeamRecord>, kTeams> teams;
    std::array<MissionBriefing, kBriefings> briefings;
    std::vector<std::array<GoalText, kGroupGoals>> group_texts;                      // by group
    std::array<std::array<std::array<GoalText, 4>, kTeamGoals>, kTeams> goal_texts;  // by trigger
    std::string won, lost, description;  // the debriefings are from version 14 on
};

// Returns an empty text, or what is wrong with the file; the mission is of no use then.
std::string ReadMissionFile(std::span<const std::uint8_t> file, MissionFile& mission);

// Writes versions 12 to 14. A mission that was read from such a file is written back byte for byte.
std::vector<std::uint8_t> WriteMissionFile(const MissionFile& mission);

// Two parts of ReadMissionFile have sources of their own: the old layout (version -1) in
// mission_old_layout.cpp, and the tests of codes in mission_codes.cpp.
class ByteReader;
std::string FindWrongCounts(int groups, int messages, int goals = 0);
std::string ReadOldMission(ByteReader& reader, MissionFile& mission);
std::string FindWrongCode(const MissionFile& mission);
