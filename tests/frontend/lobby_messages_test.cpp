// What the menus make of messages that others send them, right and wrong ones. The others are bare
// ends of the session in the same program.

#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>
#include <random>
#include <set>

#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/lobby/session_list.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/screen_list.h"
#include "game_test.h"
#include "net/ends.h"
#include "support/free_port.h"

namespace {

// Lays a message out as its code followed by each number in 32 bits. The code takes four bytes
// itself, so the first number starts at byte 4 and the second at byte 8; MakeRequest and MakeNoise
// count on these offsets.
std::vector<std::uint8_t> Make(LobbyMessage code, const std::vector<std::int32_t>& content = {})
{
    ByteWriter message;
    message.Write(code);
    for (const std::int32_t value : content) message.Write(value);
    return message.Bytes();
}

// Builds a request to play: code, version, then a password field of 16 bytes, 24 in all. The
// resize fills the field with zeros, so a shorter password ends in a zero. One of more than 16
// letters would be copied past the end of the vector.
std::vector<std::uint8_t> MakeRequest(std::int32_t version, std::string_view password)
{
    std::vector<std::uint8_t> message = Make(LobbyMessage::Request, {version});
    message.resize(message.size() + 16);
    std::ranges::copy(password, message.begin() + 8);
    return message;
}

// Sets up the menus as one side of a session and keeps the other sides in others_. Tests send raw
// messages through an End's transport, let time pass with Run or RunFrames so that both sides can
// work, and then look at the lobby's tables or at what the End has heard.
class LobbyMessages : public GameTest {
protected:
    LobbyMessages()
    {
        // The hook goes through others_ afresh at each call, so ends that a test adds later are
        // listened to without setting it again. JoinHost and the test with the pests put hooks of
        // their own in its place.
        network_.every_ms = [this] {
            for (const auto& other : others_) other->Listen();
            CloseBoxes();
        };
        settings.networktype = kTcpIp;
    }
    // The body of a destructor runs before the members go, so network_ and the other ends still
    // exist while the session closes.
    ~LobbyMessages() override { CloseLobbySessionNoHandshake(); }

    void OpenAsHost()
    {
        // The address has no machine in it, only a colon and the port, since this side waits for
        // others instead of calling one.
        SetText(settings.ipaddress, ":" + std::to_string(port_));
        ASSERT_TRUE(OpenGame());
        RunGameSetupScreen(0);
    }
    // Connects one more end, which is in the session but not yet among the players: that takes a
    // request, which the test sends itself. The reference stays good when more guests follow,
    // because others_ holds pointers and the ends themselves don't move.
    End& AddGuest()
    {
        End& guest = *others_.emplace_back(std::make_unique<End>(kMenuRules));
        // Counted after the new end is in the list, so the first is "Guest 1" and stands at
        // others_[0].
        const std::string name = "Guest " + std::to_string(others_.size());
        EXPECT_TRUE(guest.session.Join({platform::kThisMachine, port_}, 0, {name, "\3"}));
        Run(100);
        EXPECT_TRUE(guest.session.IsOpen());
        return guest;
    }
    // This machine becomes the guest of a bare host.
    End& JoinHost()
    {
        End& host = *others_.emplace_back(std::make_unique<End>(kMenuRules));
        EXPECT_TRUE(host.session.Host("A game", {"Host", "\3"}, port_));
        // Set before the session is opened, so that the host can already listen and reply during
        // that call. Each notice is answered once with the session's state, sent to the id that
        // its content starts with; greeted_ remembers how far the replies have come.
        network_.every_ms = [this, &host] {
            host.Listen();
            CloseBoxes();
            for (; greeted_ < host.notices.size(); ++greeted_)
                host.transport.SendSessionState(
                    ByteReader(host.notices[greeted_].content).Read<std::int32_t>(), 2);
        };
        selection.play_mode = PlayMode::Join;
        lobby.host = false;
        EXPECT_TRUE(OpenLobbySession({.pilot = "Issa",
                                      .rank = 2,
                                      .game = {},
                                      .network_type = kTcpIp,
                                      .address = "127.0.0.1:" + std::to_string(port_),
                                      .host = false}));
        return host;
    }
    static void CloseBoxes()
    {
        // Presses Enter when a box is open, but only if no key is waiting. Without that check
        // every call would add another key, and those left over would reach whatever screen comes
        // next.
        if (front.screens.depth > 0 && PeekFrontKey() == 0) Type("\r");
    }
    // Returns how many messages counted.
    static int Run(int milliseconds)
    {
        // Polls once per millisecond, so the result can't exceed the number of milliseconds, even
        // if more messages are waiting.
        int taken = 0;
        for (; milliseconds > 0; --milliseconds) {
            platform::SleepMs();
            taken += PollLobbyMessage() != LobbyMessage::None;
        }
        return taken;
    }
    // Runs the menus frame by frame, as the program's main loop does.
    static void RunFrames(int milliseconds)
    {
        // Time is rounded up to whole frames: 1000 ms makes 25 frames, as 24 of them cover only
        // 984.
        constexpr int kFrame = 41;
        for (; milliseconds > 0; milliseconds -= kFrame) {
            RunOneFrame(QueuedPopup::Opens);
            platform::SleepMs(kFrame);
        }
    }
    static bool HasHeard(const End& end, std::int32_t type)
    {
        return std::ranges::count(end.heard, type, &Heard::type) > 0;
    }
    static std::int32_t LastHeard(const End& end)
    {
        // Gives 0 if nothing has come. Only the newest message counts here; HasHeard finds one
        // that others have followed.
        return end.heard.empty() ? 0 : end.heard.back().type;
    }

    // Whatever has come, the game can go on.
    static void CheckTables()
    {
        // The assertions return from this function alone, so a caller that should stop as well has
        // to ask HasFatalFailure, as SendNoise does.
        for (const LobbyPlayer& player : lobby.players) {
            ASSERT_EQ(player.name[sizeof player.name - 1], 0);
            ASSERT_TRUE(player.rank >= 0 && player.rank <= kHighestRank);
            ASSERT_TRUE(player.craft_choice >= -1 && player.craft_choice <= 9);
        }
        ASSERT_LE(lobby.chat.size(), 1023u);
        ASSERT_LE(lobby.dragged_players.size(), kLobbyPlayers);
        ASSERT_TRUE(AreGameOptions(settings.game));
        // The slots are built anew from the tables as they are now, noise included. A slot without
        // a player may hold any flight group, but one that is taken must point to a group the
        // mission has.
        BuildLaunchSlots();
        for (const LaunchSlot& slot : pilot.slots)
            ASSERT_TRUE(slot.player_id == 0 || static_cast<std::size_t>(slot.flight_group) <
                                                   selection.mission.groups.size());
    }

    // Makes a message with a code that exists. Its numbers could mostly be right, and are now and
    // then nothing but noise.
    std::vector<std::uint8_t> MakeNoise(std::mt19937& random, std::int32_t sender)
    {
        // Gives codes from 58 to 125. All choices come from the generator passed in, so a seed
        // repeats the same run of choices.
        std::vector<std::uint8_t> message = Make(static_cast<LobbyMessage>(58 + random() % 68));
        // Three times in four the content is 0 to 13 whole numbers, at most 52 bytes. Otherwise it
        // is any length up to 507 bytes, which may end in the middle of a number.
        const std::size_t size = random() % 4 ? random() % 14 * 4 : random() % 508;
        while (message.size() < 4 + size) {
            const std::int32_t likely[] = {static_cast<std::int32_t>(random() % 12),
                                           GetLobbyLocalId(), sender, -1,
                                           static_cast<std::int32_t>(random())};
            // Two times in three this takes the small number from 0 to 11, which often passes for
            // a valid index or choice. The rest is spread evenly over all five, so that ids of
            // both sides, -1 and wild values turn up too.
            const std::int32_t value = likely[random() % 9 < 6 ? 0 : random() % 5];
            for (int byte = 0; byte < 4; ++byte)
                message.push_back(static_cast<std::uint8_t>(value >> 8 * byte));
        }
        // The loop adds four bytes at a time and may overshoot. For a size of 5 it writes two
        // numbers, and this cuts the eight bytes back to five.
        message.resize(4 + size);
        return message;
    }
    // Every screen must cope with whatever the tables hold then.
    static void ShowScreens()
    {
        // Each screen gets its first frame and up to two more, but none once it has asked for
        // another screen, as the main loop would not call it then either.
        for (const auto screen :
             {RunGameSetupScreen, RunTeamSetupScreen, RunFlightGroupScreen, RunCraftSelectScreen}) {
            SwitchScreen(screen);
            for (int frame = 0; frame < 3 && IsNextScreen(screen); ++frame) screen(frame);
        }
    }
    // Sends a long run of noise from the given end to the menus. The repair runs before every
    // twentieth message, because noise can undo what later messages need in order to be looked at,
    // such as the sender's place among the players. Tables are checked every 50 messages and
    // screens drawn every 500, starting with the first.
    template <class Repair>
    void SendNoise(End& end, unsigned seed, const Repair& repair)
    {
        constexpr int kMessages = 10'000;
        std::mt19937 random(seed);
        int taken = 0;
        for (int i = 0; i < kMessages; ++i) {
            if (i % 20 == 0) repair();
            end.transport.Send(GetLobbyLocalId(), MakeNoise(random, end.Id()));
            taken += Run(2);
            if (i % 50 == 0) CheckTables();
            if (i % 500 == 0) ShowScreens();
            // Stops at the first broken table and names the message and the seed, which together
            // lead back to the same spot.
            if (HasFatalFailure()) FAIL() << "message " << i << " of seed " << seed;
        }
        // If the messages were lost on the way, the checks above would pass without having tested
        // anything. More than 1000 of the 10,000 must have counted.
        EXPECT_GT(taken, kMessages / 10) << "most of them never came";
        RecordProperty("taken", taken);
    }

    const std::uint16_t port_ = FindFreePort();
    TestNetwork network_;
    // Held by pointer, since tests and the hook in JoinHost keep references to ends while the
    // vector grows.
    std::vector<std::unique_ptr<End>> others_;
    std::size_t greeted_ = 0;
};

TEST_F(LobbyMessages, AdmitWhoeverMayPlay)
{
    OpenAsHost();
    settings.game.require_password = 1;
    // The longest password that still leaves a zero at the end of the 16 bytes in a request.
    SetText(settings.password, "fifteen letters");
    const auto right = MakeRequest(kGameVersion, "fifteen letters");
    // Some requests have more than one thing wrong, and the answer shows which comes first: the
    // last has the wrong version and no password, yet is told that the game has started. The first
    // shows that the beginning of the password isn't enough.
    struct {
        std::vector<std::uint8_t> request;
        bool started;
        LobbyMessage answer;
    } cases[] = {
        {MakeRequest(kGameVersion, "fifteen"), false, LobbyMessage::WrongPassword},
        {MakeRequest(kGameVersion + 1, "fifteen letters"), false, LobbyMessage::OtherVersion},
        {MakeRequest(kGameVersion + 1, ""), true, LobbyMessage::AlreadyStarted}};
    End& guest = AddGuest();
    for (const auto& [request, started, answer] : cases) {
        lobby.started = started;
        guest.transport.Send(GetLobbyLocalId(), request);
        Run(100);
        EXPECT_EQ(LastHeard(guest), static_cast<std::int32_t>(answer));
        EXPECT_EQ(CountPlayers(), 1);
    }
    lobby.started = false;
    for (int players = 2; players <= 8; ++players) {
        // The guest refused above becomes the second player, so earlier refusals don't shut him
        // out. Six new ones follow and fill the game at eight.
        End& next = players == 2 ? guest : AddGuest();
        next.transport.Send(GetLobbyLocalId(), right);
        Run(100);
        EXPECT_EQ(CountPlayers(), players);
    }
    End& last = AddGuest();
    // The version is wrong here too, but a full game is the answer that counts.
    last.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion + 1, ""));
    Run(100);
    EXPECT_EQ(LastHeard(last), static_cast<std::int32_t>(LobbyMessage::GameFull));

    guest.transport.Send(GetLobbyLocalId(), Make(LobbyMessage::PlayerLeaves));
    Run(100);
    EXPECT_EQ(CountPlayers(), 7);
    // Guest 1 held this place until he left. Guest 2, who takes it, is others_[1], the one whose
    // connection is closed next without a word of leaving.
    EXPECT_EQ(GetText(lobby.players[1].name), "Guest 2") << "the others move up";
    others_[1]->session.Close();
    Run(200);
    EXPECT_EQ(CountPlayers(), 6) << "who is lost need not say so";
}

TEST_F(LobbyMessages, AllowThreeGuessesAtThePassword)
{
    OpenAsHost();
    settings.game.require_password = 1;
    SetText(settings.password, "brass");
    End& guest = AddGuest();
    // All four guesses are sent before the host polls once, so the right one is already on its way
    // when the third wrong one is refused. It must not count any more.
    for (const char* guess : {"gold", "iron", "tin", "brass"})
        guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, guess));
    Run(200);
    EXPECT_EQ(CountPlayers(), 1);
    EXPECT_EQ(guest.heard.size(), 4u) << "the session's state and three refusals";
    EXPECT_TRUE(guest.session.IsOver());
}

TEST_F(LobbyMessages, CountTheGuessesOfAPlayerWhoConnectsAgain)
{
    OpenAsHost();
    settings.game.require_password = 1;
    SetText(settings.password, "brass");
    // Every guess comes over a new connection and under a new name, "Guest 1", "Guest 2" and so
    // on, but from the same machine. What the guest heard is kept in the End and can still be
    // searched after the session is closed.
    const auto is_answered = [this](const char* guess, LobbyMessage answer) {
        End& guest = AddGuest();
        guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, guess));
        Run(100);
        guest.session.Close();
        return HasHeard(guest, static_cast<std::int32_t>(answer));
    };
    // Sixteen wrong guesses are each still answered. After them even the right password doesn't
    // get in, until ten seconds have passed.
    for (int guess = 0; guess < 16; ++guess)
        ASSERT_TRUE(is_answered("tin", LobbyMessage::WrongPassword)) << guess;
    EXPECT_FALSE(is_answered("brass", LobbyMessage::Admitted));
    Run(10'000);
    EXPECT_TRUE(is_answered("brass", LobbyMessage::Admitted));
}

// A visitor who means to be the only one that is heard.
class Pest {
public:
    // Works on a Session directly and writes its own packets, so it can send as fast as the hook
    // calls it.
    explicit Pest(std::uint16_t port)
    {
        session_.Join({platform::kThisMachine, port}, 0, {"Visitor", "\3"});
    }
    ~Pest() { session_.Close(); }
    // Asks again for every answer, and has so many questions open that the host drops none.
    void Ask()
    {
        constexpr int kMostOpen = 38;
        while (const auto received = session_.Receive()) {
            const auto packet = ReadPacket(received->bytes);
            // Only an answer from another end closes a question. What the session itself reports
            // and packets that can't be read leave the count as it is.
            open_ -= received->from != kFromSession && packet &&
                     packet->type == static_cast<std::uint8_t>(LobbyMessage::Answer);
        }
        // Fills up to the limit: 38 questions at the first call on an open session, afterwards one
        // for each answer that came.
        for (; session_.IsOpen() && open_ < kMostOpen; ++open_)
            Send(kHostId, LobbyMessage::Question, 0);
    }
    // What has been received is thrown away unread, to keep it from piling up. Each call then
    // sends one chat line of the largest size, filled with zeros.
    void Shout()
    {
        while (session_.Receive()) continue;
        Send(kEverybody, LobbyMessage::ChatLine, kLargestContent);
    }

private:
    void Send(std::int32_t to, LobbyMessage code, std::size_t size)
    {
        const std::vector<std::uint8_t> content(size);
        WritePacket(packet_, {.type = static_cast<std::uint8_t>(code),
                              .sequence = static_cast<std::uint8_t>(number_++ & 0x7F),
                              .content = content});
        session_.Send(to, packet_.Bytes());
    }

    Session session_;
    ByteWriter packet_;
    int open_ = 0, number_ = 0;
};

TEST_F(LobbyMessages, ArriveThroughThoseOfEightPests)
{
    OpenAsHost();
    End& guest = AddGuest();
    guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, ""));
    Run(100);
    // The host and the guest. Each round adds one joiner, so this also tells the rounds apart
    // further down.
    int players = 2;
    for (const auto annoy : {&Pest::Ask, &Pest::Shout}) {
        std::vector<std::unique_ptr<Pest>> pests;
        while (pests.size() < 8) pests.push_back(std::make_unique<Pest>(port_));
        // Takes the place of the fixture's hook, so it has to listen for the other ends as well,
        // or the guest and the joiner would hear nothing.
        network_.every_ms = [&] {
            for (const auto& other : others_) other->Listen();
            for (const auto& pest : pests) (*pest.*annoy)();
        };
        // The flood runs for ten seconds before anything is asked of the host, so that the checks
        // meet queues that are already under load.
        RunFrames(10'000);

        // The pests' lines hold nothing but zeros, so after this a 'Y' can only be the guest's.
        lobby.chat.clear();
        guest.transport.Send(GetLobbyLocalId(), Make(LobbyMessage::ChatLine, {'Y'}));
        SendLobbyMessage(guest.Id(), LobbyMessage::VoteTime, players);
        RunFrames(1000);
        EXPECT_NE(lobby.chat.find('Y'), std::string::npos);
        // The guest keeps all he has heard, so the count grows by one a round: 1 when there are
        // two players, 2 when there are three.
        EXPECT_EQ(std::ranges::count(guest.heard, static_cast<std::int32_t>(LobbyMessage::VoteTime),
                                     &Heard::type),
                  players - 1);

        // A newcomer must get through each step under the same flood: the session's state, an
        // answer to a question, and at last a place among the players.
        End& joiner = *others_.emplace_back(std::make_unique<End>(kMenuRules));
        joiner.session.Join({platform::kThisMachine, port_}, 0, {"Joiner", "\3"});
        RunFrames(5000);
        EXPECT_TRUE(HasHeard(joiner, kSessionState));
        joiner.transport.Send(GetLobbyLocalId(), Make(LobbyMessage::Question));
        RunFrames(2000);
        EXPECT_TRUE(HasHeard(joiner, static_cast<std::int32_t>(LobbyMessage::Answer)));
        joiner.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, ""));
        RunFrames(1000);
        EXPECT_EQ(CountPlayers(), ++players);
    }
}

TEST_F(LobbyMessages, CountOnlyFromThoseWhoMaySaySo)
{
    OpenAsHost();
    End& guest = AddGuest();
    guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, ""));
    Run(100);
    ASSERT_EQ(CountPlayers(), 2);
    const std::int32_t mission = GetSelectedMissionId();
    // These are the host's to say. They come from an admitted player, so they must be turned down
    // for who sent them and not because the sender is unknown.
    for (const LobbyMessage code :
         {LobbyMessage::HostLeaves, LobbyMessage::GameStarts, LobbyMessage::TeamsCleared,
          LobbyMessage::BackToSetup, LobbyMessage::PlayerSentAway, LobbyMessage::GameEnds}) {
        guest.transport.Send(GetLobbyLocalId(), Make(code, {9, 0, 0, 0}));
        std::int32_t heard = 0;
        for (int i = 0; i < 50; ++i) {
            platform::SleepMs();
            // Collects the codes of all 50 polls, so a single message that counted leaves
            // something other than 0.
            heard |= static_cast<std::int32_t>(PollLobbyMessage());
        }
        EXPECT_EQ(heard, 0) << static_cast<char>(code);
    }
    EXPECT_EQ(GetSelectedMissionId(), mission);
}

// The host may have drawn the first mission; his guests hear only its number.
TEST_F(LobbyMessages, StartTheHostsSequence)
{
    selection.play_mode = PlayMode::Host;
    settings.game.random_setup = 1;
    for (const GameType::Code type : {GameType::Tournament, GameType::Battle, GameType::Campaign}) {
        Select(type, 1);
        ASSERT_TRUE(StartMissionSequence());
        // Kept before the state is set back, because the same program plays both parts: first the
        // host who starts the sequence, then a guest who has only the four numbers.
        const GameSelection hosts = pilot.selection;
        const BattleState battle = pilot.battle;
        // A battle passes on the wins it needs, and the other types a plain 3.
        const std::int32_t value = type == GameType::Battle ? battle.wins_needed : 3;

        Select(type, 1);
        pilot.battle = {};
        ASSERT_TRUE(FollowGameStart({hosts.mission_id[static_cast<std::size_t>(hosts.game_type)],
                                     hosts.game_type, 1, value}));
        EXPECT_EQ(pilot.selection.game_type, hosts.game_type);
        EXPECT_EQ(std::array(pilot.selection.mission_id), std::array(hosts.mission_id));
        EXPECT_EQ(pilot.selection.sequence_flag, 1);
        // Compares the whole state byte by byte, so a field added to it later is covered without a
        // change here.
        EXPECT_EQ(std::memcmp(&pilot.battle, &battle, sizeof battle), 0) << type;
    }
}

TEST_F(LobbyMessages, LetTheLosersLeaderChooseTheNextMission)
{
    OpenAsHost();
    End& guest = AddGuest();
    guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, ""));
    Run(100);
    Select(GameType::Battle, 1);
    settings.game.random_setup = 2;
    ASSERT_TRUE(StartMissionSequence());
    // Each side has one player, who therefore leads it: this machine the first team, the guest the
    // second.
    lobby.teams[0][0] = GetLobbyLocalId();
    lobby.teams[1][0] = guest.Id();
    pilot.selection.team = 0;
    pilot.battle.mission_counter = 1;
    ReturnToSequence();
    ASSERT_TRUE(PickNextSequenceMission());
    const auto missions = LoadBattleMemberList();
    // Neither locked nor the present mission, so the wish could be granted and would show if it
    // were.
    const auto wanted = std::ranges::find_if(missions, [](const MissionListEntry& mission) {
        return !mission.locked && mission.id != GetSelectedMissionId();
    });
    ASSERT_NE(wanted, missions.end());

    // With 1 the guest's own team has won, so his wish must be passed over and the screen stays
    // for all 50 frames. With 0 he leads the losers, and the same wish moves on to the flight
    // groups. The refusal comes first, while the old mission still stands.
    for (const int winner : {1, 0}) {
        pilot.battle.result[0] = winner;
        SwitchScreen(RunBattleNextScreen);
        guest.transport.Send(GetLobbyLocalId(), Make(LobbyMessage::MissionWanted, {wanted->id}));
        for (int frame = 0; frame < 50 && IsNextScreen(RunBattleNextScreen); ++frame) {
            RunBattleNextScreen(frame);
            platform::SleepMs(5);
        }
        EXPECT_EQ(IsNextScreen(RunFlightGroupScreen), winner == 0);
    }
    EXPECT_EQ(GetSelectedMissionId(), wanted->id);
    EXPECT_EQ(pilot.battle.mission_id, wanted->id);
    EXPECT_EQ(LastHeard(guest), static_cast<std::int32_t>(LobbyMessage::MissionChosen));
}

TEST_F(LobbyMessages, KeepTheNewestOfTheTalk)
{
    OpenAsHost();
    End& guest = AddGuest();
    for (int line = 0; line < 30; ++line) {
        // Each line has 65 or 66 characters, 1970 for all thirty, so nearly half of the talk has
        // to go.
        const std::string text = "\3Guest: \1line " + std::to_string(line) + std::string(50, '.');
        AddChatLine(guest.Id(), {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    }
    EXPECT_EQ(lobby.chat.size(), 1023u);
    EXPECT_NE(lobby.chat.find("line 29"), std::string::npos);
    guest.transport.Send(GetLobbyLocalId(), Make(LobbyMessage::ChatQuestion));
    Run(200);
    std::string history;
    // The history may come in several pieces. Each starts with four bytes that aren't text, and
    // the rest, joined in the order of arrival, must equal the host's own chat.
    for (const Heard& heard : guest.heard)
        if (heard.type == static_cast<std::int32_t>(LobbyMessage::ChatHistory))
            history.append(heard.content.begin() + 4, heard.content.end());
    EXPECT_EQ(history, lobby.chat);
}

TEST_F(LobbyMessages, DoNoHarmToAHost)
{
    OpenAsHost();
    End& guest = AddGuest();
    SendNoise(guest, 1, [&] {
        // A request is refused once the game has started, so the flag is cleared before the guest
        // asks for his place again. The short run lets the request arrive before teams are handed
        // out.
        lobby.started = false;
        guest.transport.Send(GetLobbyLocalId(), MakeRequest(kGameVersion, ""));
        Run(5);
        AssignTeamsInTurn();
    });
}

TEST_F(LobbyMessages, DoNoHarmToAGuest)
{
    End& host = JoinHost();
    // A guest can't ask a bare host for a place, as nobody there would answer with the menus'
    // rules, so the repair writes this machine into the tables directly.
    SendNoise(host, 2, [] {
        Select(GameType::Melee, 3);
        AdmitPlayer(GetLobbyLocalId());
        EnterAlone(GetLobbyLocalId());
    });
}

class ChatPanel : public GameTest {
protected:
    // Returns how far letters stand out from their ground; below 3 they are hard to read.
    static double GetContrast(FrontColor one, FrontColor other)
    {
        const auto get_light = [](FrontColor color) {
            // Splits a 16-bit colour into 5 bits of red, 6 of green and 5 of blue and weighs them
            // by how bright they look. The 0.05 keeps black from making the ratio endless: white
            // on black gives 1.05 / 0.05 = 21, and equal colours give 1.
            return 0.05 + 0.2126 * std::pow((color >> 11) / 31.0, 2.2) +
                   0.7152 * std::pow((color >> 5 & 63) / 63.0, 2.2) +
                   0.0722 * std::pow((color & 31) / 31.0, 2.2);
        };
        const double light = get_light(one), other_light = get_light(other);
        return std::max(light, other_light) / std::min(light, other_light);
    }
};

TEST_F(ChatPanel, CanBeReadInEveryColourOverAnyPicture)
{
    InitFrontEnd();
    for (const FrontColor picture : {kBlack, MakeFrontColor(128, 128, 128), kWhite})
        for (char color = TextColor::Plain; color <= TextColor::LightBlue; ++color) {
            // Painted again each time, so nothing of the last colour's panel is left under the new
            // one.
            FillScreenRect(kWholeScreen, picture);
            lobby.chat = color + std::string("HHHH");
            DoChatPanel(1);
            std::set<FrontColor> seen;
            for (int y = 120; y < 128; ++y)
                for (int x = 461; x < 480; ++x) seen.insert(GetPixel(x, y));
            // One colour would mean that the letters can't be seen at all, and then the two ends
            // of the set compared below would be the same.
            ASSERT_EQ(seen.size(), 2u) << "letters and their ground";
            EXPECT_GT(GetContrast(*seen.begin(), *seen.rbegin()), 3)
                << "colour " << int{color} << " over " << picture;
        }
}

TEST_F(ChatPanel, IsFullOfTheNewestLines)
{
    InitFrontEnd();
    for (int i = 0; i < 25; ++i) lobby.chat += "H\n";
    DoChatPanel(1);
    // The top of the twentieth row, at 14 pixels a row: 117 + 266 = 383.
    constexpr int kLastRow = 117 + 19 * 14;
    std::set<FrontColor> seen;
    // Goes down a single column that crosses an H. If the panel stopped short, or left an empty
    // row for the last line break, only the ground would be found.
    for (int y = kLastRow; y < kLastRow + 12; ++y) seen.insert(GetPixel(464, y));
    EXPECT_EQ(seen.size(), 2u) << "a letter and its ground";
}

}  // namespace
