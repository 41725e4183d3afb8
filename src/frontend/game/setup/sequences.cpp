/*
 * Runs tournaments, battles and campaigns by selecting one member mission after another in place
 * of the sequence. SelectMember makes the switch and ReturnToSequence undoes it; choosing the next
 * mission needs the sequence itself selected, so the two alternate. Progress lives in `pilot`, in
 * a state for each kind, and StoreSequence copies it to a record from which TakeUp can go on.
 * Among several players the host's stored state arrives through TakeOfferedSequence and waits in
 * `offered`, while FollowGameStart selects the mission that the host announced.
 */
#include "frontend/game/setup/sequences.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <span>

#include "base/text_table.h"
#include "frontend/game/briefing/flight_group_screen.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "profile/pilot_check.h"
#include "profile/settings.h"

namespace {

struct SequenceType {
    GameType::Code sequence, member;
};
// Searched in both directions. A type that is not found is returned unchanged, and IsSequence
// relies on that: only a sequence has a member type different from its own.
constexpr SequenceType kSequences[] = {{GameType::Tournament, GameType::Melee},
                                       {GameType::Battle, GameType::Combat},
                                       {GameType::Campaign, GameType::Training}};

enum { kTextNoneLeft = 841, kTextNotListed = 842, kTextTooLong = 847 };

bool Refuse(std::string_view reason)
{
    ShowNotice(reason);
    return false;
}

// Selects one of the selected sequence's missions in its place. Returns false when that is
// impossible, and has then said why.
bool SelectMember(std::size_t member)
{
    // An index equal to the size is how callers say that the sequence has run out or that a search
    // found nothing.
    if (member >= selection.members.size()) return Refuse(GetFrontText(kTextNoneLeft));
    const std::string& file = selection.members[member];
    const std::int32_t type = GetMemberType(pilot.selection.game_type);
    const auto list = LoadMissionList(type);
    const auto mission = std::ranges::find(list, file, &MissionListEntry::file);
    if (mission == list.end()) return Refuse(GetFrontText(kTextNotListed) + ' ' + file + '.');

    // Must be set before LoadSelectedMission, which clears the members when the flag is down.
    pilot.selection.sequence_flag = 1;
    pilot.selection.game_type = type;
    // The type has changed already, so this keeps the id selected among missions of the member's
    // type. The sequence's own id stays in its own place, where the title and the stored records
    // look it up.
    pilot.selection.previous_selection = GetSelectedMissionId();
    SetSelectedMissionId(mission->id);
    LoadSelectedMission();
    if (selection.fault.empty()) return true;
    // The fault is shown before going back, because ReturnToSequence loads the sequence and
    // replaces the fault with its own result.
    Refuse(selection.fault);
    ReturnToSequence();
    return false;
}

// Clears the states of all three kinds, whichever is about to start. A battle ends by wins and not
// by its number of members, so it gets a different value.
void ResetSequences(std::int32_t members, std::int32_t wins_needed)
{
    pilot.tournament = {};
    pilot.tournament.member_count = members;
    pilot.campaign = {};
    pilot.campaign.member_count = members;
    pilot.battle = {};
    pilot.battle.wins_needed = wins_needed;
}

// ---- The missions of a battle

// Returns the team that has won the battle's last mission, or kNoWinner; nothing before the first.
std::optional<std::int32_t> FindLastResult()
{
    // With a counter of 0 the subtraction wraps round to the largest value, which the range check
    // below turns into no result.
    const auto last = static_cast<std::size_t>(pilot.battle.mission_counter) - 1;
    if (last >= pilot.battle.result.size()) return {};
    return pilot.battle.result[last];
}

// Returns false when the mission cannot be flown.
bool SelectBattleMission(std::size_t member)
{
    // The battle's state is written only after the mission was selected, so a refusal leaves it as
    // it was. The counter must lie within the arrays here, as nothing below checks it.
    if (!SelectMember(member)) return false;
    BattleState& battle = pilot.battle;
    const auto mission = static_cast<std::size_t>(battle.mission_counter);
    battle.member_played[mission] = static_cast<std::int32_t>(member);
    battle.list_row[mission] = static_cast<std::int32_t>(selection.row);
    battle.mission_id = GetSelectedMissionId();
    return true;
}

std::size_t PickRandomMember()
{
    // Needs at least one member, or the remainder divides by zero. A sequence without members has
    // a fault, and callers turn back on that first.
    return static_cast<std::size_t>(FrontRand()) % selection.members.size();
}

bool WasPlayed(std::span<const std::int32_t> played, std::size_t member)
{
    return std::ranges::find(played, static_cast<std::int32_t>(member)) != played.end();
}

// Picks a mission that was not played yet, the same on all machines of a game. When there is none
// left, missions come again.
std::size_t PickOtherMember(std::span<const std::int32_t> played)
{
    // Counting first keeps the loop below from running forever. With three members of which 0 and
    // 2 were played, one is left and the draw repeats until it gives 1; with none left, the first
    // draw stands.
    std::size_t left = 0;
    for (std::size_t member = 0; member < selection.members.size(); ++member)
        left += !WasPlayed(played, member);
    // Seeding anew on each call makes the draw depend on just the shared seed, the members and
    // those played, and not on what a machine has drawn before.
    SeedFrontRand(static_cast<std::uint32_t>(settings.random_seed));
    std::size_t member = PickRandomMember();
    while (left > 0 && WasPlayed(played, member)) member = PickRandomMember();
    return member;
}

bool PickNextBattleMission()
{
    BattleState& battle = pilot.battle;
    std::int32_t& counter = battle.mission_counter;
    // The counter is expected to be one past the mission just flown. Without a winner it goes
    // back, say from 3 to 2, and the member in slot 2 is selected again into the same slot. Before
    // the first mission there is no result, which does not equal kNoWinner.
    if (FindLastResult() == kNoWinner) {  // the same mission comes again
        --counter;
        const std::int32_t same = battle.member_played[counter];
        return SelectBattleMission(static_cast<std::size_t>(same));
    }
    const auto next = static_cast<std::size_t>(counter);
    if (next >= battle.member_played.size()) return Refuse(GetFrontText(kTextTooLong));
    // In fixed order the members go round: with three members, a counter of 4 selects member 1. A
    // random pick looks only at the slots filled so far.
    return SelectBattleMission(settings.game.random_setup
                                   ? PickOtherMember(std::span(battle.member_played).first(next))
                                   : next % selection.members.size());
}

// ---- Stored sequences

// What the host has offered.
struct {
    std::optional<BattleRecord> battle;
    std::optional<CampaignRecord> campaign;
} offered;

// Returns what the host has offered, or null. Puts in the score of a pilot who has flown a part of
// it already.
template <class Record>
Record* CompleteOffer(std::optional<Record>& offer, const Record* own)
{
    if (!offer) return nullptr;
    // Equal keys mean the same run of the sequence, since Store takes the key from its random
    // seed. The host's score must not pass to this pilot, so without a match the sum starts at 0.
    offer->state.score_sum = own && own->key == offer->key ? own->state.score_sum : 0;
    return &*offer;
}

template <class Record>
void Offer(LobbyMessage sequence, const Record* stored)
{
    // TakeOffer reads these values in the same order: a 1, the key and the state, or a lone 0 when
    // there is nothing to go on with.
    if (stored && settings.continue_stored)
        SendLobbyMessage(kToAll, sequence, std::int32_t{1}, stored->key, stored->state);
    else
        SendLobbyMessage(kToAll, sequence, std::int32_t{0});
}

// The state will be stored with the next flight, so it is put right as a pilot's file would be. Who
// refused it would fly another mission than the host.
template <class State>
State MendState(const State& state, State PilotRecord::*place)
{
    const auto record = std::make_unique<PilotRecord>();
    (*record).*place = state;
    // Mending works on a whole pilot record, so a blank one carries the state through it.
    MendPilotRecord(*record);
    return (*record).*place;
}

template <class Record, class State>
bool TakeOffer(ByteReader& content, std::optional<Record>& offer, State PilotRecord::*place)
{
    // An earlier offer goes first, so that an empty or broken message cannot leave it to be taken
    // up.
    offer.reset();
    if (content.Read<std::int32_t>() == 0) return !content.Failed();
    Record record{};
    record.stored = 1;
    record.key = content.Read<std::int32_t>();
    record.state = MendState(content.Read<State>(), place);
    // Checked once after all reads, before anything is put into the offer.
    if (content.Failed()) return false;
    offer = record;
    return true;
}

BattleRecord* GetBattleRecord()
{
    // Looks up the battle's own id rather than the selected one, which belongs to a member while
    // the battle runs.
    return FindRecord(IsSolo() ? pilot.solo_battles : pilot.network_battles,
                      pilot.selection.mission_id[GameType::Battle]);
}

CampaignRecord* GetCampaignRecord()
{
    const std::int32_t id = pilot.selection.mission_id[GameType::Campaign];
    if (IsSolo()) return FindRecord(pilot.solo_campaigns, id);
    return lobby.host ? FindRecord(pilot.host_campaigns, id)
                      : FindRecord(pilot.client_campaigns, id);
}

// `counter` is the state's own. The stored one stands at the last mission that was flown.
template <class Record, class State>
bool TakeUp(const Record* record, State& state, std::int32_t& counter)
{
    // A player who starts over loses the stored one with the first flight, and not before.
    if (!record || !settings.continue_stored) return false;
    // `counter` lies inside `state`, so it is raised after the copy, which would overwrite it. A
    // campaign stored at member 2 moves to 3, and PickNextSequenceMission takes it back to 2 if
    // that mission was not won.
    state = record->state;
    ++counter;
    pilot.launch.continuing = 1;
    // The next mission is picked by the sequence's type, and a member may be selected at this
    // point.
    ReturnToSequence();
    return PickNextSequenceMission();
}

// Only the host stores what can be taken up: the others follow the host.
template <class Record, class State>
void Store(Record& record, const State& state)
{
    record.key = settings.random_seed;
    // A finished sequence is stored with 0 here, so FindStoredBattle and FindStoredCampaign no
    // longer return it.
    record.stored = lobby.host && !IsSequenceOver();
    record.random_setup = settings.game.random_setup;
    record.state = state;
}

// ---- After a debriefing

void PrepareNextFlight()
{
    ClearLaunchChoices();
    SendLobbyMessage(kToAll, LobbyMessage::PilotsRank, pilot.rank);
    if (IsSolo()) {
        lobby.host = true;
        EnterAlone(kSoloPlayerId);
        return;
    }
    lobby.started = true;
    DropDepartedPlayers();
}

}  // namespace

bool IsSequence(std::int32_t game_type)
{
    return GetMemberType(game_type) != game_type;
}

std::int32_t GetMemberType(std::int32_t sequence)
{
    for (const SequenceType& type : kSequences)
        if (type.sequence == sequence) return type.member;
    return sequence;
}

std::int32_t GetSequenceType(std::int32_t member)
{
    for (const SequenceType& type : kSequences)
        if (type.member == member) return type.sequence;
    return member;
}

bool IsMelee(std::int32_t game_type)
{
    return GetMemberType(game_type) == GameType::Melee;
}

bool IsCombat(std::int32_t game_type)
{
    return GetMemberType(game_type) == GameType::Combat;
}

bool IsMemberOf(GameType::Code sequence)
{
    return pilot.selection.sequence_flag && GetMemberType(sequence) == pilot.selection.game_type;
}

std::string GetSequenceTitle()
{
    const std::int32_t type = GetSequenceType(pilot.selection.game_type);
    const auto sequences = LoadMissionList(type);
    const auto sequence =
        std::ranges::find(sequences, pilot.selection.mission_id[type], &MissionListEntry::id);
    return sequence == sequences.end() ? std::string() : GetShownTitle(*sequence);
}

bool StartMissionSequence()
{
    if (!selection.fault.empty()) return Refuse(selection.fault);
    constexpr int kShortestBattle = 2;  // wins
    ResetSequences(static_cast<std::int32_t>(selection.members.size()),
                   kShortestBattle + settings.game.handicapping);
    if (pilot.selection.game_type != GameType::Battle) return SelectMember(0);
    // This draw need not match on other machines, as FollowGameStart takes the mission from the
    // host's message.
    SeedFrontRand(GetFrontTicks());
    return SelectBattleMission(settings.game.random_setup ? PickRandomMember() : 0);
}

bool PickNextSequenceMission()
{
    if (!selection.fault.empty()) return Refuse(selection.fault);
    if (pilot.selection.game_type == GameType::Battle) return PickNextBattleMission();
    if (pilot.selection.game_type == GameType::Tournament)
        return SelectMember(static_cast<std::size_t>(pilot.tournament.member_index));
    CampaignState& campaign = pilot.campaign;
    // The index must have moved past the mission just flown. After a loss at member 2 it is 3 and
    // goes back to 2; an index still at 0 would turn into a huge number and be refused.
    if (!campaign.won) --campaign.member_index;  // once more
    return SelectMember(static_cast<std::size_t>(campaign.member_index));
}

std::vector<MissionListEntry> LoadBattleMemberList()
{
    // Needs a running battle: the flag keeps the members loaded, and the counter tells how many
    // slots are filled.
    const auto played = std::span(pilot.battle.member_played)
                            .first(static_cast<std::size_t>(pilot.battle.mission_counter));
    const auto list = LoadMissionList(GameType::Combat);
    std::vector<MissionListEntry> missions;
    for (std::size_t member = 0; member < selection.members.size(); ++member) {
        const auto mission =
            std::ranges::find(list, selection.members[member], &MissionListEntry::file);
        if (mission == list.end()) continue;
        missions.push_back(*mission);
        missions.back().section.clear();
        // Replaces the lock from the combat list, so a mission that the pilot has not opened
        // elsewhere can still be chosen here.
        missions.back().locked = WasPlayed(played, member);
    }
    return missions;
}

bool ChooseBattleMission(const MissionListEntry& mission)
{
    ReturnToSequence();
    // Searched after the return, which loads the members again. A file that is not among them
    // gives an index equal to the size, and SelectMember refuses it. The counter stays, so the
    // choice overwrites the current slot.
    const auto member = std::ranges::find(selection.members, mission.file);
    return SelectBattleMission(static_cast<std::size_t>(member - selection.members.begin()));
}

Faction::Code ReadCampaignFaction()
{
    MissionFile mission;
    // Reads into a mission of its own and leaves the selected one alone. Without members, or after
    // a fault, it stays empty, no group is found and the result is Tovan.
    if (!selection.members.empty())
        ReadPlayableMission(GetMissionPath(GameType::Training, selection.members[0]), mission);
    const FlightGroupRecord* group = FindPlayerGroup(mission);
    return group && group->iff ? Faction::Kelmarin : Faction::Tovan;
}

bool MayChooseMission(int team)
{
    // False before the first result. When a mission is flown again for want of a winner, the
    // counter has gone back, and this looks at the mission before it.
    const auto last = FindLastResult();
    return last && *last != team;
}

void ReturnToSequence()
{
    // Comes before the change of type, because the id being put back is the one for the member's
    // type. The flag must be down before loading, so that the members are read afresh from the
    // sequence's file.
    SetSelectedMissionId(pilot.selection.previous_selection);
    pilot.selection.game_type = GetSequenceType(pilot.selection.game_type);
    pilot.selection.sequence_flag = 0;
    LoadSelectedMission();
}

void GoToFlightGroups()
{
    // Among several players all go to the choice once the battle has a result, winners included; a
    // pilot alone goes only if his team may choose.
    const bool has_choice =
        IsMemberOf(GameType::Battle) && settings.game.random_setup == RandomSetup::LoserChooses &&
        FindLastResult() && (CountPlayers() > 1 || MayChooseMission(pilot.selection.team));
    if (has_choice)
        SwitchScreen(RunBattleNextScreen, LeaveBattleNextScreen);
    else
        OpenFlightGroupScreen(Arrival::Anew);
}

bool ContinueStoredBattle()
{
    return TakeUp(
        lobby.host ? FindStoredBattle() : CompleteOffer(offered.battle, GetBattleRecord()),
        pilot.battle, pilot.battle.mission_counter);
}

bool ContinueStoredCampaign()
{
    // The host goes on from its own record. A guest uses the host's offer and takes no more than
    // his score from his own record.
    return TakeUp(
        lobby.host ? FindStoredCampaign() : CompleteOffer(offered.campaign, GetCampaignRecord()),
        pilot.campaign, pilot.campaign.member_index);
}

void OfferStoredSequence()
{
    if (IsMemberOf(GameType::Battle)) Offer(LobbyMessage::BattleGoesOn, FindStoredBattle());
    if (IsMemberOf(GameType::Campaign)) Offer(LobbyMessage::CampaignGoesOn, FindStoredCampaign());
}

bool TakeOfferedSequence(LobbyMessage sequence, ByteReader& offer)
{
    if (sequence == LobbyMessage::CampaignGoesOn)
        return TakeOffer(offer, offered.campaign, &PilotRecord::campaign);
    if (!TakeOffer(offer, offered.battle, &PilotRecord::battle)) return false;
    if (!offered.battle) return true;
    const BattleState& state = offered.battle->state;
    const auto flown = static_cast<std::size_t>(state.mission_counter);
    // The counter is later used as an index, so one beyond the results is refused. A negative one
    // becomes huge in the cast and is refused as well. An offer of nothing has already returned
    // true above.
    if (flown >= state.result.size()) offered.battle.reset();
    return offered.battle.has_value();
}

bool FollowGameStart(const GameStart& start)
{
    GameSelection& own = pilot.selection;
    // With the flag down, loading the sequence below reads its members again instead of keeping
    // old ones.
    own.sequence_flag = 0;
    if (!start.in_sequence) {
        own.game_type = start.game_type;
        SetSelectedMissionId(start.mission);
        LoadSelectedMission();
        return selection.fault.empty() || Refuse(selection.fault);
    }
    // The message names the member mission only, so the sequence must already be the one selected
    // for its type.
    own.game_type = GetSequenceType(start.game_type);
    LoadSelectedMission();
    ResetSequences(static_cast<std::int32_t>(selection.members.size()), start.sequence_value);
    const auto list = LoadMissionList(start.game_type);
    const auto mission = std::ranges::find(list, start.mission, &MissionListEntry::id);
    const auto member = mission == list.end() ? selection.members.end()
                                              : std::ranges::find(selection.members, mission->file);
    // If the mission is unknown here, the index equals the number of members, and SelectMember
    // refuses it.
    const auto index = static_cast<std::size_t>(member - selection.members.begin());
    return own.game_type == GameType::Battle ? SelectBattleMission(index) : SelectMember(index);
}

// Call it while the mission just flown is still selected and the counter still stands at it:
// IsMemberOf looks at the selection, and TakeUp adds one to the stored counter.
void StoreSequence()
{
    // A guest who has a battle of his own stored keeps that one, and not his score in this one.
    if (BattleRecord* record = IsMemberOf(GameType::Battle) ? GetBattleRecord() : nullptr;
        record && (lobby.host || !record->stored)) {
        Store(*record, pilot.battle);
        record->handicapping = settings.game.handicapping;
    }
    if (CampaignRecord* record = IsMemberOf(GameType::Campaign) ? GetCampaignRecord() : nullptr)
        Store(*record, pilot.campaign);
}

bool IsSequenceOver()
{
    const auto is_last = [](const auto& state) {
        // Indices start at 0, so of five members the last is 4, and 5 - 4 is 1.
        return state.member_count - state.member_index == 1;
    };
    if (IsMemberOf(GameType::Tournament)) return is_last(pilot.tournament);
    if (IsMemberOf(GameType::Campaign)) return is_last(pilot.campaign) && pilot.campaign.won;
    return std::ranges::max(CountBattleWins(pilot.battle)) >= pilot.battle.wins_needed;
}

std::array<int, 2> CountBattleWins(const BattleState& battle)
{
    // The counter is the index of the last mission, so a counter of 2 takes in three results. The
    // limit keeps the span inside the array, and a mission without a winner counts for neither
    // side.
    const auto flown = static_cast<std::size_t>(battle.mission_counter) + 1;
    const auto results = std::span(battle.result).first(std::min(flown, battle.result.size()));
    return {static_cast<int>(std::ranges::count(results, kKelmarinTeam)),
            static_cast<int>(std::ranges::count(results, kTovanTeam))};
}

BattleRecord* FindStoredBattle()
{
    BattleRecord* record = GetBattleRecord();
    return record && record->stored ? record : nullptr;
}

CampaignRecord* FindStoredCampaign()
{
    CampaignRecord* record = GetCampaignRecord();
    return record && record->stored ? record : nullptr;
}

void BreakOffSequence()
{
    if (lobby.host) {
        SendLobbyMessage(kToAll, LobbyMessage::BackToSetup);
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    } else {
        LeaveGame();
    }
}

bool RunNextMissionScreen(int)
{
    // Must come first: the next mission is chosen by the sequence's type and from its freshly
    // loaded members. The lobby is prepared only once a mission was selected.
    ReturnToSequence();
    if (PickNextSequenceMission()) {
        PrepareNextFlight();
        if (IsMemberOf(GameType::Campaign))
            OpenTeamScreen(Arrival::NextInCampaign);
        else
            GoToFlightGroups();
    } else {
        BreakOffSequence();
    }
    return false;
}

void LeaveNextMissionScreen()
{
    LeaveSetupScreen();
}

bool RunReplayMissionScreen(int)
{
    // The selection and the sequence's counters are left alone, so the same member is flown again.
    PrepareNextFlight();
    if (IsMemberOf(GameType::Campaign))
        OpenTeamScreen(Arrival::CampaignReplay);
    else
        OpenFlightGroupScreen(Arrival::Anew);
    return false;
}

void LeaveReplayMissionScreen()
{
    LeaveSetupScreen();
}
