// Tournaments, battles and campaigns: sequences of missions of another type, which their files
// name. While one runs, the pilot's game type is that of its missions, and the sequence flag is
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
std::int32_t GetSequenceType(std::int32_t member);  // of the type that its missions have
bool IsMelee(std::int32_t game_type);               // or a tournament
bool IsCombat(std::int32_t game_type);              // or a battle
bool IsMemberOf(GameType::Code sequence);           // the current mission
std::string GetSequenceTitle();                     // that it belongs to; empty without one

// Select the sequence's first mission, or its next one. False: it cannot be, and the player was
// told.
bool StartMissionSequence();
bool PickNextSequenceMission();
// In a battle: its missions as their list has them, locked once they were flown, and the choice of
// another one in place of the selected one.
std::vector<MissionListEntry> LoadBattleMemberList();
bool ChooseBattleMission(const MissionListEntry& mission);
bool MayChooseMission(int team);     // who has won the last one may not
Faction::Code GetCampaignFaction();  // for whom the selected campaign is flown
// The current mission is over with its sequence; that is selected again.
void ReturnToSequence();
// On from the teams, or from the last mission, by way of the next mission's choice if there is one.
void GoToFlightGroups();

// A battle or campaign can be taken up again on another day, after the last mission that was flown.
// These go on with the stored one, if there is one and the player wants it. False: the mission that
// is selected stays.
bool ExchangeBattleState();
bool ExchangeCampaignState();
// Among several players all take up the host's stored sequence: the host offers it before the game
// starts, and then says what was chosen. False means that the offer makes no sense, or cannot be
// flown here.
void OfferStoredSequence();
enum class LobbyMessage : std::int32_t;
class ByteReader;
bool TakeOfferedSequence(LobbyMessage sequence, ByteReader& offer);
bool FollowGameStart(const GameStart& start);

void StoreSequence();  // after each of its missions; a finished one is forgotten
bool IsSequenceOver();

std::array<int, 2> CountBattleWins(const BattleState& battle);  // of team 0 and team 1

// The one stored for the selected battle or campaign; none when there is none.
BattleRecord* FindStoredBattle();
CampaignRecord* FindStoredCampaign();

// After a debriefing: the next mission of the sequence, or the same once more.
bool RunNextMissionScreen(int frame);
void LeaveNextMissionScreen();
bool RunReplayMissionScreen(int frame);
void LeaveReplayMissionScreen();
