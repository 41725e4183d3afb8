// After the flight: what came of it, and how the game goes on. That is the host's decision, which
// reaches everybody as a message, the host too. A player alone decides at once.
#include <utility>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/debriefing/debrief_pages.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/lobby/movie_sync.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/pilots/menu_bar.h"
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
#include "frontend/ui/widgets.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"
#include "shell/netplay/network_play.h"

namespace {

// From top to bottom as their buttons stand at the side.
enum Page { kStatsPage, kRankPage, kSequencePage };

// Why this machine is no longer in the game. The results stay until the player has read them.
enum class Parting {
    None,
    Dropped,  // by a broken connection, or sent away by the host
    HostGone,
};

struct Debriefing {
    Page page = kRankPage;
    bool rebuild = true;  // the page has to look at the record again
    Parting parting = Parting::None;
    // Kept apart from `parting`, which can be set in any frame, so that the message appears once
    // and not in each frame after it.
    bool told = false;  // the player knows of the parting
    DebriefResults results;
    std::string sequence_title;
} debriefing;

// ---- Decisions

void LeaveSession(Parting reason)
{
    // Closes the session but stays on this screen. From now on DoLeaveAndFlyButtons offers just
    // the way out, even to a former host.
    debriefing.parting = reason;
    CloseLobbySessionNoHandshake();
}

void LeaveFlownGame()
{
    // Comes before the lobby is cleared, while its state still describes the game that is being
    // left.
    SayGoodbye();
    lobby = {};
    GoHome();
}

// Ends the mission but not the session: `lobby` keeps its other contents, and the players meet
// again in the setup.
void ReturnToSetup()
{
    lobby.started = false;
    selection.quick_fly = selection.under_way = false;
    CompactPlayerTable();
    SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
}

void FlyAgain()
{
    // The old results have to go before the same mission is flown again. The page is lost with
    // them, so this runs when the decision is made and not earlier.
    ClearLaunchResults();
    DropDepartedPlayers();
    SwitchScreen(RunWaitScreen);
}

// Moves the counter of the sequence before the next screen opens. Each machine does this for its
// own record when the decision arrives, so it must happen once per decision.
void GoOnInSequence(LobbyMessage decision)
{
    switch (decision) {
        case LobbyMessage::NextTournamentMission:
            ++pilot.tournament.member_index;
            break;
        case LobbyMessage::NextBattleMission:
            ++pilot.battle.mission_counter;
            selection.quick_fly = false;
            break;
        case LobbyMessage::NextCampaignMission:
            ++pilot.campaign.member_index;
            selection.quick_fly = false;
            break;
        // A battle or campaign mission flown again: the counters stay where they are.
        default:
            SwitchScreen(RunReplayMissionScreen, LeaveReplayMissionScreen);
            return;
    }
    SwitchScreen(RunNextMissionScreen, LeaveNextMissionScreen);
}

void PrepareNextLaunch()
{
    // Replaces the whole launch record. Fields not named here go back to their defaults, so
    // nothing remains from the last flight.
    pilot.launch = {.player_id = IsSolo() ? kSoloPlayerId : GetLobbyLocalId(),
                    .continuing = 1,
                    .host = lobby.host,
                    .player_count = CountPlayers(),
                    .play_mode = static_cast<std::int32_t>(selection.play_mode)};
}

// Returns true when the screen is left.
bool Follow(LobbyMessage message)
{
    // The first two cases end the session but keep the results on the screen, hence false. The
    // others switch to another screen, and the caller must then stop drawing this one.
    switch (message) {
        case LobbyMessage::HostLeaves:
            LeaveSession(Parting::HostGone);
            return false;
        case LobbyMessage::PlayerSentAway:
            LeaveSession(Parting::Dropped);
            return false;
        case LobbyMessage::GameEnds:
            ReturnToSetup();
            return true;
        case LobbyMessage::FlyAgain:
            FlyAgain();
            return true;
        case LobbyMessage::NextTournamentMission:
        case LobbyMessage::NextBattleMission:
        case LobbyMessage::NextCampaignMission:
        case LobbyMessage::BattleMissionAgain:
        case LobbyMessage::CampaignMissionAgain:
            PrepareNextLaunch();
            GoOnInSequence(message);
            return true;
        // Also reached when there is no message for this screen.
        default:
            return false;
    }
}

// With several players this merely sends. Nothing changes here until the message comes back to the
// host through PollLobbyMessage in RunDebriefScreen and is passed to Follow, as on the guests'
// machines.
void Decide(LobbyMessage decision)
{
    if (IsSolo()) {
        Follow(decision);
        return;
    }
    SendGameSettings(kToAll);  // who is still there, for guests that have landed after the host
    // The end of the game needs no seed. Other decisions carry the host's ticks, so that all
    // machines get the same number.
    if (decision == LobbyMessage::GameEnds)
        SendGoOn(kToAll, decision);
    else
        SendGoOn(kToAll, decision, GetFrontTicks());  // the next random seed
}

// ---- The buttons below

// What can follow.
struct Choice {
    struct Button {
        int label, tooltip;  // texts
    };
    LobbyMessage decision;  // None: there is nothing left to fly
    Button fly, leave;
    int question = 0;  // that a lone player is asked before leaving; 0: none
};

// Works out what the two buttons say and do, from the kind of sequence and the result of the
// mission just flown. It reads the record as it is now, before Follow moves a counter.
Choice FindChoice()
{
    using enum LobbyMessage;
    using Button = Choice::Button;
    constexpr int kTextGoOnFlying = 666, kTextAgain = 711;
    constexpr Button kFlyAgain{476, 476}, kNextOfTournament{kTextGoOnFlying, 317},
        kNextOfBattle{kTextGoOnFlying, 316}, kNextOfCampaign{kTextGoOnFlying, 784},
        kBattleAgain{kTextAgain, 710}, kCampaignAgain{kTextAgain, 783};
    constexpr Button kBack{700, kTextToSetup}, kLeaveTournament{kTextBreakOff, 391},
        kLeaveBattle{kTextBreakOff, 392}, kLeaveCampaign{kTextBreakOff, 782};

    // `FlyAgain` is the message here: `using enum` hides the function of that name within this
    // one.
    if (!pilot.selection.sequence_flag) return {FlyAgain, kFlyAgain, kBack};
    // Must come before the kinds of sequence, which would offer another mission. With the decision
    // None no fly button appears, and leaving needs no question.
    if (IsSequenceOver()) return {None, {}, kBack};
    if (IsMemberOf(GameType::Tournament))
        return {NextTournamentMission, kNextOfTournament, kLeaveTournament,
                kTextAskLeaveTournament};
    if (IsMemberOf(GameType::Battle)) {
        // The counter still points at the mission just flown, since GoOnInSequence raises it
        // later. A mission without a winner is flown again instead of being passed over.
        const auto mission = static_cast<std::size_t>(pilot.battle.mission_counter);
        if (pilot.battle.result[mission] == kNoWinner)
            return {BattleMissionAgain, kBattleAgain, kLeaveBattle, kTextAskLeaveBattle};
        return {NextBattleMission, kNextOfBattle, kLeaveBattle, kTextAskLeaveBattle};
    }
    // A campaign goes on only after a success.
    if (!pilot.campaign.won)
        return {CampaignMissionAgain, kCampaignAgain, kLeaveCampaign, kTextAskLeaveCampaign};
    return {NextCampaignMission, kNextOfCampaign, kLeaveCampaign, kTextAskLeaveCampaign};
}

// Someone still in the game is asked before leaving. Once the parting is known there is nothing to
// give up, so the button says that the player has finished and works at once.
void DoLeaveButtonOfGuest()
{
    constexpr int kTextLeave = 701, kTextLeaveGame = 702;
    const bool has_left = debriefing.parting != Parting::None;
    const int label = has_left ? kTextFinished : kTextLeave;
    if (DoLeaveButton(label, has_left ? kTextFinished : kTextLeaveGame) &&
        (has_left || AskToConfirm(kTextAskLeaveGame)))
        LeaveFlownGame();
}

void DoLeaveAndFlyButtons()
{
    // Guests cannot decide how the game goes on, and a host whose session is closed cannot either.
    if (!IsSolo() && (!lobby.host || debriefing.parting != Parting::None)) {
        DoLeaveButtonOfGuest();
        return;
    }
    const Choice choice = FindChoice();
    // A choice without a question stays without one. Otherwise a host is asked about ending the
    // game for everybody, and a lone player about the sequence.
    const int question = choice.question && !IsSolo() ? kTextAskEndForAll : choice.question;
    // The question opens after the click, as `&&` looks at the right side only when the button was
    // used.
    if (DoLeaveButton(choice.leave.label, choice.leave.tooltip) &&
        (!question || AskToConfirm(question)))
        Decide(LobbyMessage::GameEnds);
    if (choice.decision != LobbyMessage::None && DoFlyButton(choice.fly.label, choice.fly.tooltip))
        Decide(choice.decision);
}

// ---- Pages

bool HasPage(Page page)
{
    // A lone player has the statistics page only after a melee. Every game has the rank page, and
    // the last page belongs to a sequence.
    if (page == kStatsPage) return !IsSolo() || pilot.selection.game_type == GameType::Melee;
    return page == kRankPage || pilot.selection.sequence_flag;
}

SideButton GetPageButton(Page page)
{
    constexpr int kTextDebriefing = 822;
    if (page == kStatsPage) return {11, 114, "debrief1u", "debrief1d", kTextFlightStatistics};
    if (page == kRankPage) return {12, 142, "debrief2u", "debrief2d", kTextYourResult};
    // The third button changes picture and text with the kind of sequence but keeps its place.
    if (IsMemberOf(GameType::Campaign)) return {14, 170, "deb4u", "deb4d", kTextDebriefing};
    return {14, 170, "debrief4u", "debrief4d",
            IsMemberOf(GameType::Tournament) ? kTextTournamentStandings : kTextBattleResults};
}

void DoPageButtons()
{
    MenuLights lights{};
    // Collects the lights of all the buttons shown and draws them in one go, before the buttons
    // themselves.
    for (const Page page : {kStatsPage, kRankPage, kSequencePage})
        if (HasPage(page)) SetPageLight(lights, GetPageButton(page), page == debriefing.page);
    DrawMenuLights(lights);
    // From the bottom up, so that no button lies over a tooltip of the one above it.
    for (const Page page : {kSequencePage, kRankPage, kStatsPage}) {
        // The first test keeps a button that is not shown from taking clicks.
        if (!HasPage(page) || !DoPageButton(GetPageButton(page), page == debriefing.page)) continue;
        debriefing.page = page;
        // Makes the rank page read the record again on its next showing. Other pages leave the
        // flag alone.
        debriefing.rebuild = true;
    }
}

void DoPage(int frame)
{
    const DebriefResults& results = debriefing.results;
    if (debriefing.page == kStatsPage)
        DrawDebriefStatsPage(results, frame);
    else if (debriefing.page == kRankPage)
        DoDebriefRankPage(results, std::exchange(debriefing.rebuild, false));
    else if (IsMemberOf(GameType::Campaign))
        DoDebriefTextBox();
    else if (IsMemberOf(GameType::Tournament))
        DrawTournamentStandingsPage(debriefing.sequence_title, results, frame);
    else
        DrawBattleSummaryPage(debriefing.sequence_title);
}

// A tournament shows its standings once it is over.
Page ChooseFirstPage()
{
    // A single melee opens with its statistics and other single missions with the pilot's own
    // result. In a sequence the third page comes first, except in a tournament that still goes on.
    const bool melee = pilot.selection.game_type == GameType::Melee;
    if (!pilot.selection.sequence_flag) return melee ? kStatsPage : kRankPage;
    return melee && !IsSequenceOver() ? kStatsPage : kSequencePage;
}

// ---- Arriving

void AdmitRemainingPlayers()
{
    for (const LaunchSlot& slot : pilot.slots)
        if (slot.player_id && !slot.left) AdmitPlayer(slot.player_id);
}

// The session goes on without those who have left the flight.
void RejoinSession()
{
    // Withdraws the admission of those who left, refreshes the list of players, and then admits
    // the rest. If the own slot is marked as left, the connection was lost during the flight.
    bool dropped = false;
    for (const LaunchSlot& slot : pilot.slots) {
        if (!slot.player_id || !slot.left) continue;
        ClearAdmission(slot.player_id);
        dropped |= slot.player_id == GetOwnPlayerId();
    }
    RefreshLobbyPlayers();
    // The name is set together with the rank, so a new rank has to be announced again.
    if (pilot.promotion_flag) SetLobbyPlayerName(GetText(pilot.name), pilot.rank);
    AdmitRemainingPlayers();
    // A dropped player misses the host too, but cannot know that the host has gone.
    if (dropped)
        LeaveSession(Parting::Dropped);
    else if (HasHostGone())
        LeaveSession(Parting::HostGone);
}

// A notice for guests only: the host has ended the flight, but the session may well go on.
bool HasHostEndedFlight()
{
    return !lobby.host && FlightQuitReceived();
}

void PointAtExpectedButton()
{
    constexpr ScreenPoint kOverLeaveButton{149, 463};
    // The fly button is expected only where a sequence goes on and this machine may decide. In all
    // other cases the pointer starts over the leave button.
    const bool goes_on =
        pilot.selection.sequence_flag && !IsSequenceOver() && (IsSolo() || lobby.host);
    SetFrontMousePos(goes_on ? kOverLargeButton : kOverLeaveButton);
}

// Returns false when the game is left at once.
bool Arrive()
{
    ShowSoftCursor();
    FlushFrontKeys();
    // Must come before RejoinSession, which may already set the parting.
    debriefing = {};
    lobby.chat_tab = ChatTabMode::All;
    lobby.ready = {};
    if (!IsSolo()) RejoinSession();
    if (pilot.selection.sequence_flag) debriefing.sequence_title = GetSequenceTitle();
    SendGameSettings(kToAll);
    // After a campaign success a film comes first. If it returns false, the game is left before
    // anything of this screen is built.
    if (pilot.campaign.won && !PlayMissionCutscene(kAfterMission)) {
        LeaveFlownGame();
        return false;
    }
    // The results look up flight groups in the mission, so it must be loaded before they are
    // computed. The first page, the pointer and the picture depend on what comes before them in
    // turn.
    LoadSelectedMission();
    debriefing.results = ComputeDebriefResults();
    debriefing.page = ChooseFirstPage();
    PointAtExpectedButton();

    LoadSetupBackground(GetDebriefPicture(debriefing.results));
    ComposeBackdrop({{"background", Layer::Opaque},
                     {"frame"},
                     {"alloff"},
                     {"regoverlay", Layer::Translucent},
                     GetChatLayer()});
    // A box that is about to open would freeze the results while they are still dark.
    if (debriefing.parting != Parting::None || HasHostEndedFlight() || IsScreenChangeUnread())
        StopFade();
    else
        StartFadeIn();
    return true;
}

// ---- Among several players

void DrawNoLongerInGame()
{
    constexpr int kTextNoLongerIn = 748;
    // Without this the text could stand half dark behind the box that stops the frames.
    StopFade();
    DrawTextCentered(kLargeFont, GetFrontText(kTextNoLongerIn), {84, 107, 434, 433});
}

void TellWhyItEnded(int frame)
{
    constexpr int kTextHostEnded = 737;
    if (debriefing.parting == Parting::None) {
        // The host's ending is known on arrival, so one look in frame 1 is enough. A parting may
        // come in any frame and therefore uses `told`.
        if (frame == 1 && HasHostEndedFlight()) ShowNotice(kTextHostEnded);
    } else if (!std::exchange(debriefing.told, true)) {
        if (debriefing.parting == Parting::HostGone)
            TellHostHasGone();
        else
            TellNoLongerInGame();
    }
}

}  // namespace

// Runs one frame of the screen: messages first, then the page, then the buttons. Frame 0 also sets
// everything up through Arrive. True is returned only when the menu bar asks for it.
bool RunDebriefScreen(int frame)
{
    if (frame == 0 && !Arrive()) return false;
    if (debriefing.parting == Parting::Dropped && frame <= 1) {
        DrawNoLongerInGame();  // stands behind the box that frame 1 opens
    } else {
        DrawMissionTitle();
        if (!IsSolo()) {
            // Comes before any drawing. If the message leads to another screen, the rest of the
            // frame is skipped and the buttons cannot make a second decision.
            if (Follow(PollLobbyMessage())) return false;
            DoChatPanel(frame);
        }
        DoPage(frame);
        DrawPilotBetweenEmblems(frame, pilot.career_faction, pilot.career_faction);
        DoPageButtons();
        // A menu choice ends the frame here, before the leave and fly buttons can react.
        if (DoMenuBar(MenuBar::Debriefing)) return true;
        DoLeaveAndFlyButtons();
    }
    const bool stays = GetFrameCounter() == frame;  // SwitchScreen sets the counter back
    // Not in frame 0, so that one frame has been drawn before a box opens. If a button has just
    // switched the screen, the box would belong to a screen that is already left.
    if (frame > 0 && stays && !IsSolo()) TellWhyItEnded(frame);
    return false;
}

void LeaveDebriefScreen()
{
    LeaveSetupScreen();
}
