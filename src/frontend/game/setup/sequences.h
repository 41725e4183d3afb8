// Tournaments, battles and campaigns are sequences: their files name missions of another type of
// game. While one runs, the pilot's game type is that of its missions, and the sequence flag is
// set.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "frontend/shared/lobby.h"
#include "frontend/shared/mission_lists.h"
#include "profile/pilot_record.h"

bool IsSequence(std::int32_t game_type);
std::int32_t GetMemberType(std::int32_t sequence);
// Returns the type of sequence whose missions have this type.
std::int32_t GetSequenceType(std::int32_t member);
// True for melees and tournaments.
bool IsMelee(std::int32_t game_type);
// True for combat missions and battles.
bool IsCombat(std::int32_t game_type);
// True when the current mission is flown as part of a sequence of this type.
bool IsMemberOf(GameType::Code sequence);
// Returns the title of the current mission's sequence, or an empty text.
std::string GetSequenceTitle();

// These select the sequence's first mission, or its next one. They return false when that is
// impossible, and have then told the player why.
bool StartMissionSequence();
bool PickNextSequenceMission();
// Returns a battle's missions as their list has them; those that were flown are locked.
std::vector<MissionListEntry> LoadBattleMemberList();
// Puts another of the battle's missions in place of the selected one.
bool ChooseBattleMission(const MissionListEntry& mission);
// True for a team that has not won the battle's last mission.
bool MayChooseMission(int team);
// Reads for which faction the selected campaign is flown, from its first mission.
Faction::Code ReadCampaignFaction();
// Selects the sequence itself again in place of its current mission.
void ReturnToSequence();
// Switches to the flight groups, or first to the choice of a battle's next mission if there is one.
void GoToFlightGroups();

// A battle or campaign can be taken up again on another day, after the last mission that was flown.
// These go on with the stored one, if there is one and the player wants it. They return false when
// the selected mission stays, or when the sequence itself is selected again because its next
// mission cannot be flown.
bool ContinueStoredBattle();
bool ContinueStoredCampaign();
// Leads away from a sequence whose next mission cannot be flown on this machine: the host takes all
// back to the set-up screen, a guest leaves the others.
void BreakOffSequence();
// Among several players all take up the host's stored sequence. The host offers it before the game
// starts, and then announces the start. The two functions that receive these messages return false
// when the content makes no sense or cannot be flown on this machine.
void OfferStoredSequence();
class ByteReader;
bool TakeOfferedSequence(LobbyMessage sequence, ByteReader& offer);
bool FollowGameStart(const GameStart& start);

// Stores the sequence after each of its missions, and forgets a finished one.
void StoreSequence();
bool IsSequenceOver();

// Returns the wins of Kelmarin and of Tovan.
std::array<int, 2> CountBattleWins(const BattleState& battle);

// These return the record stored for the selected battle or campaign, or null.
BattleRecord* FindStoredBattle();
CampaignRecord* FindStoredCampaign();

// These screens follow a debriefing. They prepare the sequence's next mission, or the same once
// more.
bool RunNextMissionScreen(int frame);
void LeaveNextMissionScreen();
bool RunReplayMissionScreen(int frame);
void LeaveReplayMissionScreen();
