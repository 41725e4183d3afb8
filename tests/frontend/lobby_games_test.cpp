// Games of three copies of the program, played with mouse and keys from the home screen on.
#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>

#include "base/bytes.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/lobby/movie_sync.h"
#include "frontend/game/lobby/session_list.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/screen_list.h"
#include "net/network.h"
#include "party.h"
#include "platform/files.h"
#include "profile/pilot_check.h"
#include "profile/settings.h"
#include "world/world.h"

namespace {

constexpr int kMeleeOfPairs = 3, kIceForTheStair = 1, kFirstSequence = 1;
constexpr int kTextHostLeft = 631, kTextConnectionLost = 733, kTextHostEnded = 737;

// These return a place on the team screen: among pairs, and among two sides of four.
constexpr ScreenPoint GetPairsPlace(int team, int place)
{
    // A team of two takes three rows of 15 pixels, so place 1 of team 1 is at 229 + 15 * 4 = 289.
    return {150, 229 + 15 * (3 * team + place)};
}
constexpr ScreenPoint GetSidesPlace(int team, int place)
{
    // A side of four takes five rows, so place 1 of side 1 is at 229 + 15 * 6 = 319.
    return {150, 229 + 15 * (5 * team + place)};
}
// Returns a row of the flight-group screen, for a team of up to four.
constexpr ScreenPoint GetGroupRow(int row)
{
    return {280, 360 + 17 * row};
}

// Adds the common steps of a game to Party. A test usually gathers the players, chooses and starts
// a game, launches, ends the flight and decides what comes next. Globals such as settings, lobby,
// pilot and world differ between the copies, so they are read and written inside On for one
// player. See returns a picture of a player's state at that moment and has to be called again
// after a step.
class LobbyGame : public testing::Test, protected Party {
protected:
    void Begin(GameType::Code type, int mission)
    {
        Gather();
        Choose(type, mission);
        Start();
    }
    // Takes everybody from the present screen to the waiting screen and returns the launch after
    // checking that it is the same for all.
    Sight Launch()
    {
        GoOnTo(RunWaitScreen);
        return ExpectSameLaunch();
    }
    // Ends the flight without flying it. The winner is a team number, or kNoWinner for a draw.
    void Debrief(int winner)
    {
        PretendFlight(winner);
        UntilAllOn(RunDebriefScreen);
    }
    // Lets the host answer a debriefing, by the button that goes on or by the one that leaves.
    void Decide(ScreenPoint button)
    {
        Click(kHost, button);
        // A question may come up after the click, and 200 ms give it time to appear. Without an
        // answer the debriefing would stay.
        Wait(200);
        if (See(kHost).popups) Type(kHost, "\r");
        Until("the debriefing is over", [&] {
            return std::ranges::none_of(
                GetRunning(), [&](int player) { return See(player).screen == RunDebriefScreen; });
        });
    }
    // The losers of a battle's first mission are now to choose the next one.
    void StartBattleWhoseLoserChooses()
    {
        Gather();
        Choose(GameType::Battle, kFirstSequence);
        // The host's settings must be changed before Start.
        On(kHost, [] { settings.game.random_setup = RandomSetup::LoserChooses; });
        Start();
    }
    void BeginLosersVote()
    {
        // Team 0 wins the first mission, so the choice falls to the other side, which Perrin plays
        // on.
        StartBattleWhoseLoserChooses();
        Launch();
        Debrief(0);
        Decide(kGoOn);
        UntilAllOn(RunBattleNextScreen);
    }
    std::int32_t GetGroup(const Sight& launch, int player)
    {
        // The player must have a slot in this launch. The id is used because the place of the slot
        // need not be the player's number.
        return std::ranges::find(launch.slots, See(player).id, &LaunchSlot::player_id)
            ->flight_group;
    }
    void UntilTold(int player, int text)
    {
        Until("text " + std::to_string(text) + " is shown", [&] { return IsTold(player, text); });
    }
    void TakePictures(const std::string& name)
    {
        for (const int player : GetRunning()) TakePicture(player, name);
    }
    bool HasHeard(int player, const char* line)
    {
        // The chat keeps earlier lines, so a test that asks twice needs a different line each
        // time.
        return On(player, [] { return lobby.chat; }).find(line) != std::string::npos;
    }
    bool AreAllInFilm()
    {
        return std::ranges::all_of(GetRunning(), [&](int player) { return See(player).film; });
    }
    void TakeOff()
    {
        Launch();
        // The clock of an earlier flight may still stand above 200, and UntilAllFly would then
        // take that for the new flight.
        for (const int player : GetRunning())
            On(player, [] { flight_clock = {}; });  // of an earlier flight
        UntilAllFly();
    }
    void UntilAllFly()
    {
        for (const int player : GetRunning())
            Until("the flight has begun", [&] {
                return See(player).flies &&
                       On(player, [] { return flight_clock.server_tick > 200; });
            });
    }
    // A craft that is just being destroyed takes no keys.
    void GiveUpCraft(int player)
    {
        // The keys are sent again every 500 ms until they work. The end of the mission counts as
        // well, since the player's state may then stay at Flying.
        Until("the player only watches", [&] {
            Type(player, "q ");
            Wait(500);
            return On(player, [player] {
                return world.mission.over || world.players[player].state != PlayerState::Flying;
            });
        });
    }
    std::string GetResults(int player)
    {
        // All figures go into one text, so that two machines are compared by a single check and a
        // failure shows the numbers. The spaces keep 1 23 apart from 12 3.
        return On(player, [] {
            std::string text;
            for (const LaunchSlot& slot : pilot.slots)
                for (const int value : {slot.score, slot.kills, slot.losses, slot.left})
                    text += std::to_string(value) + ' ';
            for (const TeamResult& team : pilot.teams) text += std::to_string(team.score) + ' ';
            for (const TournamentEntry& entry : pilot.tournament.entries)
                text += std::to_string(entry.points) + ' ';
            return text;
        });
    }
};

TEST_F(LobbyGame, AdmitsByPasswordAndLaunchesWhatEachHasChosen)
{
    OpenGame();
    On(kHost, [] {
        settings.game.require_password = 1;
        SetText(settings.password, "brass");
    });
    Choose(GameType::Melee, kMeleeOfPairs);
    Type(kHost, "Who flies?\r");
    // Each guest tries once with the wrong password, opens the settings, types the right one and
    // leaves them again. The second attempt has to succeed with what was typed there.
    for (const int guest : {kPerrin, kTamsin}) {
        AskToJoin(guest);
        constexpr int kTextWrongPassword = 549;
        UntilTold(guest, kTextWrongPassword);
        Type(guest, "\r");
        Wait(200);
        ASSERT_EQ(See(guest).popups, 1) << "the settings ask for the password";
        Type(guest, "brass");
        Click(guest, kLeave);
        Wait(1000);
        EXPECT_TRUE(On(guest, [] {
            return !session_list.rows.empty() && session_list.rows[0].needs_password;
        })) << "the list is as it was";
        AskToJoin(guest);
        UntilOn(guest, RunGameSetupScreen);
        // The host said this before either guest had joined, so the earlier talk must be handed to
        // newcomers.
        EXPECT_TRUE(HasHeard(guest, "Who flies?"));
    }
    Type(kTamsin, "I do\r");
    Until("all have read it", [&] { return HasHeard(kHost, "I do") && HasHeard(kPerrin, "I do"); });
    TakePictures("setup");

    Start();
    UntilAllOn(RunTeamSetupScreen);
    Drag(kHost, GetPairsPlace(0, 0), GetPairsPlace(1, 1));
    GoOnTo(RunCraftSelectScreen);
    Click(kTamsin, {32, 126});  // the next craft
    const Sight launch = Launch();
    // The host was dragged out of place 0 of team 0 and must now be in place 1 of team 1 in the
    // launch.
    EXPECT_EQ(launch.teams[1][1], launch.id);
    // A craft is told by two values, the explicit craft and the choice from the group's list, so
    // both are compared.
    const auto craft = [&](int slot) {
        return std::pair(launch.slots[slot].explicit_craft, launch.slots[slot].craft_choice);
    };
    EXPECT_NE(craft(kTamsin), craft(kPerrin));
}

TEST_F(LobbyGame, OffersNoPlaceOnceItHasStarted)
{
    OpenGame();
    Choose(GameType::Melee, kMeleeOfPairs);
    Start();
    Click(kTamsin, kJoinButton);
    Until("the game is found",
          [&] { return On(kTamsin, [] { return !session_list.rows.empty(); }); });
    Click(kTamsin, kFirstGame);
    // The game shows up in the list before its host has answered, and the number of free places
    // counts only after the answer.
    Until("its host answers", [&] { return On(kTamsin, [] { return lobby.game.answered; }); });
    EXPECT_EQ(On(kTamsin, [] { return session_list.rows[0].free_places; }), 0);
}

TEST_F(LobbyGame, CountsNoChoiceThatFollowsTheHostsLastWord)
{
    constexpr ScreenPoint kNextCraft{32, 126};
    Begin(GameType::Melee, kMeleeOfPairs);
    GoOnTo(RunCraftSelectScreen);
    Click(kTamsin, kGoOn);
    // This opens a box that asks her, and it stays open while the others go on clicking.
    Click(kTamsin, kLeave);
    // These messages pile up behind her box, and her screen reads one a frame afterwards.
    for (const ScreenPoint button : {kNextCraft, kGoOn, kGoOn, kGoOn}) Click(kPerrin, button);
    Click(kHost, kGoOn);
    Until("the box has closed", [&] { return See(kTamsin).popups == 0; });
    // The host has already gone on, so this choice comes too late. Launch fails if it reaches one
    // machine and not the others.
    Click(kTamsin, kNextCraft);
    Launch();
}

// Between the button and the next screen the host's machine reads its own messages.
TEST_F(LobbyGame, TakesNoClickOfAHostWhoHasStartedTheGame)
{
    Gather();
    Choose(GameType::Combat, kIceForTheStair);
    // Before this count has run down, the button that goes on does not start the game.
    Until("the game can start",
          [&] { return On(kHost, [] { return lobby.frames_until_start == 0; }); });
    Press(kHost, kGoOn);
    // The button is released on the device itself, and time then moves by single steps. The test
    // can so stop right after the host has said to go on and before the next screen is there.
    On(kHost, [] { GetDevices().ReleaseButton(MouseButton::Left); });
    while (!On(kHost, [] { return lobby.said_go_on; })) Wait(kStep);
    // Moving, pressing and releasing happen in one go, with no time in between for the screen to
    // change.
    On(kHost, [] {
        GetDevices().MovePointer(32, 126 + 28 * GameType::Combat);  // the mission before
        GetDevices().PressButton(MouseButton::Right);
        GetDevices().ReleaseButton(MouseButton::Right);
    });
    // Had the click still changed the mission, the host would launch another one than the guests.
    Launch();
}

TEST_F(LobbyGame, LetsTheHostSendAPlayerAwayAndTakeTheOthersBack)
{
    constexpr int kTextSentAway = 562;
    constexpr ScreenPoint kTamsinsRow{150, 368}, kBootButton{424, 322};
    Gather();
    Click(kHost, kTamsinsRow);
    Click(kHost, kBootButton);
    UntilTold(kTamsin, kTextSentAway);
    // Her program ends here, so that the steps which wait for all running players no longer wait
    // for her.
    Kill(kTamsin);
    Choose(GameType::Combat, kIceForTheStair);
    Start();
    GoOnTo(RunFlightGroupScreen);
    Click(kHost, kLeave);
    Wait(200);
    // The host is asked before the game is broken off, and this is the yes.
    Type(kHost, "\r");
    UntilAllOn(RunGameSetupScreen);
    // The host and Perrin are left, without the player who was sent away.
    EXPECT_EQ(See(kPerrin).players, 2);
}

// Whoever sets the options while the others arrive does not see the list of players.
TEST_F(LobbyGame, AsksTheHostBeforeItEndsForAll)
{
    constexpr int kTextEndForAll = 558;
    constexpr ScreenPoint kOptions{32, 334};
    OpenGame();
    Click(kHost, kOptions);
    for (const int guest : {kPerrin, kTamsin}) AskToJoin(guest);
    UntilAllOn(RunGameSetupScreen);
    Click(kHost, kLeave);
    UntilTold(kHost, kTextEndForAll);
}

class StoredSequence : public LobbyGame, public testing::WithParamInterface<GameType::Code> {};

// Both have broken it off before. The guest's missions come in another order, and the guest has
// chosen another sequence since. What the host sends has numbers that no pilot's file can hold.
TEST_P(StoredSequence, GoesOnForAGuestWhoLookedAtTheCraftMeanwhile)
{
    constexpr ScreenPoint kCraftReview{105, 20};
    const GameType::Code type = GetParam();
    Gather();
    for (const int player : {kHost, kPerrin})
        On(player, [player] {
            // The records of battles and campaigns are different types with the same field names,
            // so one generic lambda fills both.
            const auto break_off = [player](auto& record) {
                record.key = 7;
                record.stored = 1;
                record.random_setup = player == kPerrin;
                // The host's sum is enormous and the guest's is small and his own, so it shows
                // afterwards whose record each has gone on with.
                record.state.score_sum = player == kHost ? 2'000'000'000 : 1000 + player;
            };
            BattleRecord& battle = pilot.network_battles[kFirstSequence];
            break_off(battle);
            if (player == kHost) battle.state.result.back() = 77;
            battle.state.wins_needed = 3;
            battle.state.member_played[0] = 1;  // which comes again in order, never by chance
            // A campaign is stored apart for the one who hosted it and for the one who joined it;
            // a battle has one place for both.
            CampaignRecord& campaign = player == kHost ? pilot.host_campaigns[kFirstSequence]
                                                       : pilot.client_campaigns[kFirstSequence];
            break_off(campaign);
            campaign.state.member_count = 3;
            campaign.state.won = 1;
            if (player == kPerrin) pilot.selection.mission_id[GameType::Campaign] = 2;
        });
    // The box is still open on his screen while the host chooses and starts the game, so the
    // host's messages reach him behind it.
    Click(kPerrin, kCraftReview);
    ASSERT_EQ(See(kPerrin).popups, 1);
    Choose(type, kFirstSequence);
    Start();
    Launch();
    // The guest must go on with his own sum, not with the two thousand million of the host.
    EXPECT_EQ(On(kPerrin,
                 [type] {
                     return type == GameType::Battle ? pilot.battle.score_sum
                                                     : pilot.campaign.score_sum;
                 }),
              1000 + kPerrin);
    // An empty text means that nothing in his record had to be mended, so the host's 77 and the
    // huge sum have not got into it.
    EXPECT_EQ(On(kPerrin, [] { return MendPilotRecord(pilot); }), "");
}

INSTANTIATE_TEST_SUITE_P(LobbyGame, StoredSequence,
                         testing::Values(GameType::Battle, GameType::Campaign));

class HostGoes : public LobbyGame, public testing::WithParamInterface<const char*> {};

TEST_P(HostGoes, AndTheGuestsHearOfItAtOnce)
{
    Begin(GameType::Combat, kIceForTheStair);
    // Comparing with a string_view compares the letters; two plain pointers would be compared by
    // address.
    GoOnTo(GetParam() == std::string_view("AtTheTeams") ? RunTeamSetupScreen : RunWaitScreen);
    On(kHost, [] { GetDevices().CloseWindow(); });
    // "At once" means within these two seconds.
    Wait(2000);
    for (const int guest : {kPerrin, kTamsin}) EXPECT_TRUE(IsTold(guest, kTextHostLeft));
}

INSTANTIATE_TEST_SUITE_P(LobbyGame, HostGoes, testing::Values("AtTheTeams", "AtTheLaunch"));

// Over TCP/IP a game is left with a roll call, which a machine that loads does not answer.
TEST_F(LobbyGame, LetsTheHostGiveUpWhileAGuestLoads)
{
    UntilAllOn(RunHomeScreen);
    // This must be set before Begin, because the host opens the game there. The address is just a
    // colon and the port.
    On(kHost, [] {
        settings.networktype = kTcpIp;
        SetText(settings.ipaddress, ':' + std::to_string(network.nearby_port));
    });
    Begin(GameType::Melee, kMeleeOfPairs);
    Launch();
    // She counts as flying from the moment she loads, before the flight itself has begun, and that
    // is when her line is cut.
    Until("she loads", [&] { return See(kTamsin).flies; });
    CutLine(kTamsin);
    Wait(1000);  // until a box says so
    Strike(kHost, FindKeyStroke("Escape").value());
    UntilTold(kHost, kTextConnectionLost);
}

// ---- Real flights

TEST_F(LobbyGame, FliesWithAHostWhoReadsThatNothingCanBeSaved)
{
    constexpr std::size_t kWithOthers = 1;  // of the two graphics profiles
    Begin(GameType::Melee, kMeleeOfPairs);
    Launch();
    const bool dust = On(kHost, [] {
        // A directory stands where the new settings file would be written, so saving must fail.
        std::filesystem::create_directory(platform::GetDataRoots().writable / "config2.cfg.new");
        // The setting is turned over, and its new value is what the flight has to show. The stored
        // file still has the old one, so flying with that would be noticed.
        return (settings.graphics[kWithOthers].debris ^= 1) != 0;
    });
    Until("the host is told", [&] { return See(kHost).popups == 1; });
    // The others have to wait half a minute for a host who is still reading, and must not give up.
    Wait(30'000);
    TakePicture(kHost, "unsaved");
    Type(kHost, "\r");
    UntilAllFly();
    EXPECT_EQ(On(kHost, [] { return bool{local_flight.space_dust_on}; }), dust)
        << "the flight has the settings that could not be saved";
}

TEST_F(LobbyGame, FliesToEqualDebriefingsAndOnIntoTheNextRound)
{
    Gather();
    On(kHost, [] { settings.ai_opponents = 1; });
    Choose(GameType::Tournament, kFirstSequence);
    Start();
    TakeOff();
    const int first = See(kHost).mission;
    const std::string line = "abcdefghijklmnopqrstuvwxyz 0123456789";
    Type(kPerrin, "\t\t\t" + line + '\r');
    Wait(1000);
    for (const int player : GetRunning())
        EXPECT_EQ(On(player,
                     [] {
                         // Each machine is asked for its own copy of what Perrin has said. While
                         // he is still typing, the text is empty, so the check passes only for a
                         // line that has been sent.
                         const PlayerRecord& sender = world.players[kPerrin];
                         return std::string(sender.chat_line,
                                            sender.chat_mode ? 0 : sender.chat_length);
                     }),
                  line);
    // Without a score every result would be 0, and equal debriefings would prove little.
    Until("somebody has scored", [&] {
        return On(kHost, [] {
            int sum = 0;
            for (std::size_t team = 0; team < kLobbyTeams; ++team)
                sum += world.mission.kill_points[team];
            return sum > 0;
        });
    });
    for (const int player : GetRunning()) GiveUpCraft(player);
    UntilAllOn(RunDebriefScreen);
    Wait(1000);
    TakePictures("debriefing");
    // Each machine has its own copy of the results, and the guests' figures must match the host's
    // in every number.
    for (const int guest : {kPerrin, kTamsin}) EXPECT_EQ(GetResults(guest), GetResults(kHost));

    Decide(kGoOn);
    TakeOff();
    EXPECT_NE(See(kHost).mission, first);
}

TEST_F(LobbyGame, TellsADroppedPlayerAndGoesOnWithoutHer)
{
    Begin(GameType::Melee, kMeleeOfPairs);
    TakeOff();
    CutLine(kTamsin);
    UntilTold(kTamsin, kTextConnectionLost);
    TakePicture(kTamsin, "dropped");
    Type(kTamsin, "\r");
    UntilOn(kTamsin, RunDebriefScreen);
    Click(kTamsin, kLeave);
    UntilOn(kTamsin, RunHomeScreen);
    // She is back on the home screen and plays no further part, so her program ends and the steps
    // for all running players skip her.
    Kill(kTamsin);

    // The others give up their craft only after this, so that her leaving is part of the same
    // flight's results.
    Until("the host has given her up", [&] {
        return On(kHost, [] { return world.players[kTamsin].state == PlayerState::Absent; });
    });
    for (const int player : GetRunning()) GiveUpCraft(player);
    UntilAllOn(RunDebriefScreen);
    // Her slot stays in the results, marked as left, and the slots of the others keep their
    // places.
    EXPECT_EQ(See(kPerrin).slots[kTamsin].left, 1);
    EXPECT_EQ(GetResults(kPerrin), GetResults(kHost));
    Decide(kGoOn);
    TakeOff();
}

TEST_F(LobbyGame, TellsGuestsThatTheHostHasEndedTheFlight)
{
    Begin(GameType::Melee, kMeleeOfPairs);
    TakeOff();
    // The host gives up the craft first and then ends the flight for all, which needs the key and
    // an answer.
    GiveUpCraft(kHost);
    Strike(kHost, FindKeyStroke("Alt+Q").value());
    Type(kHost, " ");
    for (const int guest : {kPerrin, kTamsin}) {
        UntilTold(guest, kTextHostEnded);
        Type(guest, "\r");
    }
    UntilAllOn(RunDebriefScreen);
    for (const int guest : {kPerrin, kTamsin}) EXPECT_EQ(GetResults(guest), GetResults(kHost));
    Decide(kGoOn);
    // Ending the flight early must not have cost the game a player: all three launch again.
    EXPECT_EQ(Launch().players, 3);
}

TEST_F(LobbyGame, ShowsGuestsTheirResultsWhenTheHostHasGone)
{
    Begin(GameType::Melee, kMeleeOfPairs);
    TakeOff();
    // The host's window is closed in mid-flight, so the guests reach the debriefing and leave it
    // with nobody to go on for them.
    On(kHost, [] { GetDevices().CloseWindow(); });
    for (const int guest : {kPerrin, kTamsin}) {
        UntilTold(guest, kTextHostLeft);
        TakePicture(guest, "host_gone");
        Type(guest, "\r");
        UntilOn(guest, RunDebriefScreen);
        Click(guest, kLeave);
        UntilOn(guest, RunHomeScreen);
    }
}

// ---- After a flight

TEST_F(LobbyGame, FliesAMissionAgainAndReturnsToTheSetup)
{
    Begin(GameType::Combat, kIceForTheStair);
    const Sight first = Launch();
    Debrief(0);
    Decide(kGoOn);
    const Sight again = Launch();
    // A single combat mission is flown again with the same groups, but with a new seed, so the two
    // flights do not run alike.
    EXPECT_EQ(again.mission, first.mission);
    EXPECT_EQ(again.groups, first.groups);
    EXPECT_NE(again.seed, first.seed);

    Debrief(0);
    Decide(kLeave);
    UntilAllOn(RunGameSetupScreen);
    Choose(GameType::Tournament, kFirstSequence);
    Start();
    const Sight round = Launch();
    Debrief(0);
    Decide(kGoOn);
    // A tournament, unlike a single mission, moves on to another mission after a round.
    EXPECT_NE(Launch().mission, round.mission);
}

TEST_F(LobbyGame, RepeatsADrawnBattleLetsTheLoserChooseAndTakesItUpAgain)
{
    Gather();
    Choose(GameType::Battle, kFirstSequence);
    On(kHost, [] {
        settings.game.random_setup = RandomSetup::LoserChooses;
        settings.game.handicapping = 1;
    });
    Start();
    const Sight first = Launch();
    // A draw decides nothing, so the same mission must come again.
    Debrief(kNoWinner);
    Decide(kGoOn);
    EXPECT_EQ(Launch().mission, first.mission);

    Debrief(0);
    Decide(kGoOn);
    UntilAllOn(RunBattleNextScreen);
    const int proposed = See(kPerrin).mission;
    // The row that holds the proposed mission is not known, so up to seven rows, at y 140 to 230,
    // are tried until the mission changes.
    for (int row = 0; See(kPerrin).mission == proposed && row < 7; ++row) {
        Click(kPerrin, {425, 121});
        Click(kPerrin, {200, 140 + 15 * row});
    }
    const int chosen = See(kPerrin).mission;
    EXPECT_NE(chosen, proposed);
    EXPECT_EQ(Launch().mission, chosen);

    Debrief(kNoWinner);
    Decide(kGoOn);
    UntilAllOn(RunFlightGroupScreen);  // nobody has lost, so nobody chooses
    EXPECT_EQ(Launch().mission, chosen);

    // This decides the second mission, and the game is then broken off and started again from what
    // has been stored.
    Debrief(1);
    Decide(kLeave);
    UntilAllOn(RunGameSetupScreen);
    Start();
    const Sight resumed = Launch();
    EXPECT_NE(resumed.mission, first.mission);
    EXPECT_NE(resumed.mission, chosen);
    for (const int player : GetRunning())
        EXPECT_EQ(On(player, [] { return pilot.battle.mission_counter; }), 2);
}

TEST_F(LobbyGame, LeadsThroughACampaignWithItsFilmsInStep)
{
    constexpr int kFirstMission = 11;
    Begin(GameType::Campaign, kFirstSequence);
    Until("the film runs", [&] { return AreAllInFilm(); });
    // Two of three have seen enough, but the film goes on until the last one has, so all must
    // still be in it.
    Type(kHost, " ");
    Type(kPerrin, " ");
    On(kPerrin, [] {  // only the host may say so
        // A guest claims that all are done, and the others must not act on it.
        SendLobbyMessage(kToAll, LobbyMessage::MovieState, MovieWord::AllDone);
    });
    Wait(1500);
    EXPECT_TRUE(AreAllInFilm()) << "one still watches";
    TakePictures("film");
    // With her key all three are done, and the film ends for everybody.
    Type(kTamsin, " ");
    Wait(500);
    ASSERT_TRUE(IsOn(kHost, RunTeamSetupScreen));

    // Perrin takes the lead, and the host the last place.
    Drag(kHost, GetSidesPlace(0, 0), GetSidesPlace(0, 3));
    const Sight first = Launch();
    EXPECT_EQ(first.mission, kFirstMission);
    // The lead goes to whoever has the first place, and the leader may arrange the groups later
    // on.
    ASSERT_EQ(first.teams[0][0], See(kPerrin).id);

    // The other side wins, so the campaign's mission is lost and has to come again as 11.
    Debrief(1);
    Decide(kGoOn);
    UntilAllOn(RunFlightGroupScreen);
    // Perrin leads the side now, so it is he who moves a name here, and Tamsin's group must change
    // with it.
    Drag(kPerrin, GetGroupRow(1), GetGroupRow(3));
    const Sight again = Launch();
    EXPECT_EQ(again.mission, kFirstMission);
    EXPECT_NE(GetGroup(again, kTamsin), GetGroup(first, kTamsin));

    // Now the mission is won, and the campaign goes on to 12.
    Debrief(0);
    Decide(kGoOn);
    EXPECT_EQ(Launch().mission, kFirstMission + 1);
    Debrief(0);
    Decide(kLeave);
    UntilAllOn(RunGameSetupScreen);
    Start();
    // The win before leaving has been kept, so starting again leads to 13 and not back to 12.
    EXPECT_EQ(Launch().mission, kFirstMission + 2);

    // Whoever leaves in the film holds nobody up.
    PretendFlight(0);
    Until("the last film runs", [&] { return AreAllInFilm(); });
    Type(kHost, " ");
    Type(kPerrin, " ");
    On(kTamsin, [] { GetDevices().CloseWindow(); });
    Wait(1500);
    EXPECT_TRUE(IsOn(kHost, RunDebriefScreen));
    EXPECT_TRUE(IsOn(kPerrin, RunDebriefScreen));
}

// The campaign's film lasts 32 seconds, the one that stands in for it 12.
class MissingFilm : public LobbyGame {
protected:
    void BeginWithoutFilm(int player)
    {
        On(player, [] { platform::WriteFile("movies\\Quarle.smk", {}); });
        Begin(GameType::Campaign, kFirstSequence);
        Until("the film runs", [&] { return AreAllInFilm(); });
    }
    // Presses a key in the film and tells whether the player is out of it half a second later.
    bool EndsFilm(int player, const char* key)
    {
        Type(player, key);
        Wait(500);
        return !See(player).film;
    }
};

TEST_F(MissingFilm, LetsTheHostGoOnFiveSecondsAfterTheStandIn)
{
    BeginWithoutFilm(kHost);
    On(kPerrin, [] { GetDevices().SetFocus(false); });
    Wait(14'000);
    EXPECT_FALSE(EndsFilm(kHost, "c"));
    Wait(4000);
    TakePicture(kHost, "film_overdue");
    EXPECT_TRUE(EndsFilm(kHost, "c"));
    for (const int player : GetRunning()) EXPECT_TRUE(IsOn(player, RunTeamSetupScreen));
}

TEST_F(MissingFilm, LetsAGuestLeaveAfterTwentySeconds)
{
    BeginWithoutFilm(kPerrin);
    Wait(28'000);
    EXPECT_FALSE(EndsFilm(kPerrin, "e"));
    // Her own film would end after 32 seconds and let everybody go on, so she is cut off to keep
    // the host waiting.
    CutLine(kTamsin);  // the host goes on waiting for this one
    Wait(5000);
    EXPECT_TRUE(EndsFilm(kPerrin, "e"));
    EXPECT_TRUE(See(kHost).film);
    // An id of 0 means that he is in no game any more; he has left it and not merely the film.
    Until("the guest has left", [&] { return See(kPerrin).id == 0; });
}

TEST_F(LobbyGame, GoesOnWhenTheTimeIsOverWithTheCraftThatTheHostChoseForAll)
{
    Gather();
    Choose(GameType::Melee, kMeleeOfPairs);
    // The host's craft now counts for the guests too, whatever their own groups would bring.
    On(kHost, [] { settings.game.craft_selection = CraftSelection::HostForAll; });
    Start();
    GoOnTo(RunFlightGroupScreen);
    Click(kTamsin, kGoOn);
    Drag(kHost, GetGroupRow(0), GetGroupRow(1));  // which brings another craft
    // Perrin never says that he is ready, so only the time limit can move them on. After 115
    // seconds it must not have run out yet.
    Wait(115'000);
    EXPECT_TRUE(IsOn(kPerrin, RunFlightGroupScreen));
    UntilAllOn(RunCraftSelectScreen);
    Wait(1000);
    const auto get_craft = [] { return GetChosenCraftCode(); };
    EXPECT_EQ(On(kTamsin, get_craft), On(kHost, get_craft));
    // The change is made by the host alone and must appear in the slots of both guests.
    Click(kHost, {32, 126});  // the next craft
    // The craft screen has a shorter limit, which must not have run out after 55 seconds.
    Wait(55'000);
    EXPECT_TRUE(IsOn(kPerrin, RunCraftSelectScreen));
    UntilAllOn(RunWaitScreen);
    const Sight launch = ExpectSameLaunch();
    // The craft given to all is carried as an explicit one, since a choice from the list would
    // mean something else in each group.
    EXPECT_NE(launch.slots[kHost].explicit_craft, 0);
    for (const int guest : {kPerrin, kTamsin})
        EXPECT_EQ(launch.slots[guest].explicit_craft, launch.slots[kHost].explicit_craft);
}

class OneCraftForAll : public LobbyGame,
                       public testing::WithParamInterface<CraftSelection::Code> {};

// The groups of the guests have craft of their own, Perrin's of the other faction.
TEST_P(OneCraftForAll, IsShownFlownAndCredited)
{
    const CraftSelection::Code rule = GetParam();
    Gather();
    Choose(GameType::Tournament, kFirstSequence);
    On(kHost, [rule] { settings.game.craft_selection = rule; });
    Start();
    for (int round = 1; round <= 2; ++round) {
        GoOnTo(RunCraftSelectScreen);
        // Gives the host's choice a second to reach the guests before their screens are read.
        Wait(1000);
        // What each screen shows is noted before take-off and compared with the craft that the
        // player's group has in the flight.
        std::array<int, 3> shown{};
        for (const int player : GetRunning())
            shown[player] = On(player, [] { return GetChosenCraftCode(); });
        TakeOff();
        for (const int player : GetRunning())
            EXPECT_EQ(On(player,
                         [] {
                             const int group = GetOwnPlayer().flight_group;
                             return int{world.groups[group].craft_code};
                         }),
                      shown[player])
                << "round " << round << ", player " << player;
        for (const int player : GetRunning()) GiveUpCraft(player);
        UntilAllOn(RunDebriefScreen);
        // The career of the craft's faction gets the credit, 1 after the first round and 2 after
        // the second, also for Perrin, whose group belongs to the other side.
        for (const int player : GetRunning())
            EXPECT_EQ(On(player, [] { return pilot.careers[Faction::Tovan].missions_scored; }),
                      round)
                << "player " << player;
        Decide(kGoOn);
    }
}

INSTANTIATE_TEST_SUITE_P(LobbyGame, OneCraftForAll,
                         testing::Values(CraftSelection::Nobody, CraftSelection::HostForAll));

TEST_F(LobbyGame, GoesOnWhenTheLoserOfABattleChoosesNothing)
{
    BeginLosersVote();
    // The loser does nothing. After 115 seconds the vote is still open, and then the time limit
    // must end it with a mission that can be launched.
    Wait(115'000);
    EXPECT_TRUE(IsOn(kHost, RunBattleNextScreen));
    UntilAllOn(RunFlightGroupScreen);
    Launch();
}

TEST_F(LobbyGame, AsksNobodyWhenOnlyTheComputerHasLost)
{
    StartBattleWhoseLoserChooses();
    UntilAllOn(RunTeamSetupScreen);
    // This leaves no player on the second side, so when team 0 wins, only the computer has lost.
    Drag(kHost, GetSidesPlace(1, 0), GetSidesPlace(0, 2));
    Launch();
    Debrief(0);
    Decide(kGoOn);
    Wait(5000);
    // The screen of the vote is left out, and the host does not wait there for a choice that
    // nobody can make.
    EXPECT_TRUE(IsOn(kHost, RunFlightGroupScreen));
    Launch();
}

TEST_F(LobbyGame, TakesAllBackWhenTheHostCannotReadWhatTheLosersWant)
{
    BeginLosersVote();
    // The host's copy of the mission is emptied and the guests keep theirs, so only the host fails
    // to read it.
    On(kHost, [] { platform::WriteFile("combat\\" + FindSelectedMission()->file, {}); });
    Click(kPerrin, kGoOn);
    // The box must have run for more than one frame, or the key could come before it takes any.
    Until("the host is told", [&] { return See(kHost).popups == 1 && See(kHost).frame > 1; });
    Type(kHost, "\r");
    UntilAllOn(RunGameSetupScreen);
}

TEST_F(LobbyGame, KeepsTheTalkOfTheBriefingFromTheEnemy)
{
    Begin(GameType::Combat, kIceForTheStair);
    UntilAllOn(RunTeamSetupScreen);
    // Tamsin moves to Perrin's side, so that he has a friend and an enemy to be heard by.
    Drag(kHost, GetSidesPlace(0, 1), GetSidesPlace(1, 1));
    // Tells whether the host has heard Perrin's line, and checks each time that Tamsin has. The
    // three lines differ, because older ones stay in the chat.
    const auto reaches_enemy = [&](const std::string& line) {
        Type(kPerrin, line + '\r');
        Wait(500);
        EXPECT_TRUE(HasHeard(kTamsin, line.c_str()));
        return HasHeard(kHost, line.c_str());
    };
    // Among the teams the talk is still open to all. It closes at the flight groups and opens
    // again at the debriefing.
    EXPECT_TRUE(reaches_enemy("good luck"));
    GoOnTo(RunFlightGroupScreen);
    EXPECT_FALSE(reaches_enemy("secret plan"));
    Launch();
    Debrief(0);
    Wait(1000);
    EXPECT_TRUE(reaches_enemy("well flown"));
}

// ---- Guests who leave

// Perrin leads the second side, with Tamsin behind him.
struct Departure {
    const char* name;
    Screen screen;
    int leaver;
    int dragger = -1;  // holds the leaver's name meanwhile
    ScreenPoint from{}, to{};
};
// GoogleTest finds this function by its name and prints the case with it; otherwise it would print
// the bytes of the struct.
void PrintTo(const Departure& departure, std::ostream* out)
{
    *out << departure.name;
}

class GuestLeaves : public LobbyGame, public testing::WithParamInterface<Departure> {};

TEST_P(GuestLeaves, AndTheOthersReachTheFlight)
{
    const auto& [name, screen, leaver, dragger, from, to] = GetParam();
    Begin(GameType::Combat, kIceForTheStair);
    UntilAllOn(RunTeamSetupScreen);
    Drag(kHost, GetSidesPlace(0, 1), GetSidesPlace(1, 1));
    ASSERT_EQ(See(kHost).teams[1][1], See(kTamsin).id);
    GoOnTo(screen);
    if (dragger >= 0) {
        Press(dragger, from);
        // Makes sure that the right name is held, or the drop below would test nothing.
        ASSERT_EQ(On(dragger, [] { return lobby.dragged_player; }), See(leaver).id);
    }
    Leave(leaver);
    Wait(300);
    // The name is dropped when its player is no longer there, and the place must not be given to
    // somebody who has left.
    if (dragger >= 0) Release(dragger, to);
    EXPECT_EQ(Launch().players, 2);
}

INSTANTIATE_TEST_SUITE_P(
    LobbyGame, GuestLeaves,
    testing::Values(Departure{"LeaderAtTheTeams", RunTeamSetupScreen, kPerrin},
                    Departure{"DraggedToLeadATeam", RunTeamSetupScreen, kTamsin, kHost,
                              GetSidesPlace(1, 1), GetSidesPlace(1, 0)},
                    Departure{"LeaderAtTheGroups", RunFlightGroupScreen, kPerrin},
                    Departure{"DraggedToAGroup", RunFlightGroupScreen, kTamsin, kPerrin,
                              GetGroupRow(1), GetGroupRow(0)},
                    Departure{"LeaderAtTheCraft", RunCraftSelectScreen, kPerrin}));

// The slots are built by then, and the one in the middle is left without its player.
class GuestGoesLate : public LobbyGame, public testing::WithParamInterface<const char*> {};

TEST_P(GuestGoesLate, AndTheOthersFly)
{
    const std::string_view way = GetParam();
    Begin(GameType::Combat, kIceForTheStair);
    const Sight first = Launch();
    if (way == "LeavesTheDebriefing") {
        Debrief(0);
        Leave(kPerrin);
        Decide(kGoOn);
    } else {
        if (way == "ClosesTheWindow") On(kPerrin, [] { GetDevices().CloseWindow(); });
        // A closed window leaves him 100 ms to say goodbye before the program is killed; in the
        // case "Dies" the others hear nothing from him.
        Wait(100);
        Kill(kPerrin);
    }
    UntilAllFly();
    // The players who remain must fly the groups of the first launch: a gap in the middle may not
    // move anyone to another slot's group.
    for (const int player : GetRunning())
        EXPECT_EQ(On(player, [] { return int{GetOwnPlayer().flight_group}; }),
                  GetGroup(first, player));
}

INSTANTIATE_TEST_SUITE_P(LobbyGame, GuestGoesLate,
                         testing::Values("LeavesTheDebriefing", "ClosesTheWindow", "Dies"));

// ---- A host who is busy

TEST_F(LobbyGame, OutlastsAHostInAPopupAndInAnotherWindow)
{
    constexpr std::uint32_t kLongerThanSilenceIsBorne = 50'000;
    // With her program ended first, Gather brings together just the host and one guest.
    Kill(kTamsin);
    Gather();
    Click(kHost, {540, 20});  // the settings
    Wait(kLongerThanSilenceIsBorne);
    // The popup is still open after all that time, so it was the host's waiting in it that the
    // guest has outlasted.
    ASSERT_EQ(See(kHost).popups, 1);
    ASSERT_TRUE(IsOn(kPerrin, RunGameSetupScreen));
    Click(kHost, kLeave);

    // Without the focus the host's program must go on answering, or the guest would take the
    // silence for a lost connection.
    On(kHost, [] { GetDevices().SetFocus(false); });
    Wait(kLongerThanSilenceIsBorne);
    EXPECT_TRUE(IsOn(kPerrin, RunGameSetupScreen));
    EXPECT_EQ(See(kHost).players, 2);
}

}  // namespace
