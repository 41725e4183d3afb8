// Games of several processes on this machine: each has menus of its own and uses them as players
// do. The pictures stay in build/pictures/lobby/.
#include <filesystem>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

#include "frontend/game/lobby/session_list.h"
#include "frontend/pilots/config_screen.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"
#include "game_test.h"
#include "net/lobby_session.h"
#include "platform/datagram.h"
#include "support/screen_picture.h"

namespace {

constexpr ScreenPoint kGoOn{40, 437}, kLeave{130, 459}, kFirstGame{150, 121};
constexpr int kMeleeOfPairs = 3;

class Seat : public GameTest {
public:
    Seat(const char* name, std::uint16_t port)
    {
        InitFrontEnd();
        if (!CreatePilot(name)) throw std::runtime_error("no pilot");
        name_ = name;
        settings.networktype = kIpx;
        SetText(settings.ipaddress, ":" + std::to_string(port));
        SetText(settings.password, "brass");
        // A tenth of the time that it takes players; boxes are read and closed.
        platform::UseManualClock([this](std::uint32_t now) {
            usleep(50);
            if (front.screens.depth > 0 && now % 1000 == 0 && answers_boxes_)
                FrontWindowProc(MakeKey(kEnter));
        });
    }
    ~Seat() override
    {
        platform::UseManualClock([](std::uint32_t) {});
    }

    using GameTest::Type;
    static bool IsOn(bool (*screen)(int)) { return IsNextScreen(screen); }
    void Frame()
    {
        WaitForNextFrame();
        RunOneFrame(QueuedPopup::Opens);
        FinishFrame();
    }
    template <class Condition>
    void Until(const char* what, const Condition& condition)
    {
        constexpr int kPatience = 2500;
        for (int frame = 0; !condition(); ++frame) {
            if (frame == kPatience) {
                Picture("stuck");
                throw std::runtime_error(name_ + " waits in vain until " + what);
            }
            Frame();
        }
    }
    void UntilScreen(const char* what, bool (*screen)(int))
    {
        Until(what, [screen] { return IsNextScreen(screen) && GetFrameCounter() > 1; });
    }
    void Click(ScreenPoint at)
    {
        PressButton(at);
        Frame();
        ReleaseButton();
        Frame();
        Frame();
    }
    void Drag(ScreenPoint from, ScreenPoint to)
    {
        PressButton(from);
        Frame();
        Frame();
        SetFrontMousePos(to);
        Frame();
        ReleaseButton();
        Frame();
        Frame();
    }
    void Say(const std::string& line)
    {
        Type(line + '\r');
        Frame();
    }
    void Picture(const std::string& name)
    {
        for (int frame = 0; frame < 20; ++frame) Frame();  // the texts have risen
        const auto& canvas = front.screens.last_frame;
        ScreenPicture picture{640, 480, {}};
        const auto* pixels = reinterpret_cast<const std::uint16_t*>(canvas.data());
        picture.pixels.assign(pixels, pixels + 640 * 480);
        std::filesystem::create_directories("build/pictures/lobby");
        WritePng(picture, "build/pictures/lobby/" + name + '_' + name_ + ".png");
    }
    void AnswerBoxes(bool answer) { answers_boxes_ = answer; }

private:
    void TestBody() override {}

    std::string name_;
    bool answers_boxes_ = true;
};

void Check(bool condition, const char* what)
{
    if (!condition) throw std::runtime_error(what);
}

bool HasHeard(std::string_view text)
{
    return lobby.chat.find(text) != std::string::npos;
}

void Host(Seat& seat)
{
    settings.game.require_password = 1;
    SwitchScreen(RunCreateGameScreen, ReleaseScreenBackground);
    seat.UntilScreen("he is asked for a name", RunCreateGameScreen);
    seat.Picture("create");
    seat.Type("\r");
    seat.UntilScreen("the game is open", RunGameSetupScreen);
    seat.Click({32, 154});
    while (GetSelectedMissionId() != kMeleeOfPairs) seat.Click({32, 154});
    seat.Say("Who flies with me?");
    seat.Until("all are here", [] { return CountPlayers() == 3; });
    seat.Until("they have read", [] { return HasHeard("I do") && HasHeard("Me too"); });
    seat.Picture("setup");
    seat.Until("the last one knows the game", [] { return lobby.admission_frames == 0; });
    seat.Click(kGoOn);

    seat.UntilScreen("there are teams", RunTeamSetupScreen);
    seat.Frame();
    const TeamTable before = lobby.teams;
    seat.Drag({150, 229}, {150, 289});  // to the second team's free place
    seat.Until("everybody sees it", [] { return lobby.dragged_players.empty(); });
    seat.Picture("teams");
    Check(lobby.teams != before, "nobody was dragged");
    seat.Click(kGoOn);
}

void Join(Seat& seat, const char* answer)
{
    SwitchScreen(RunJoinScreen, LeaveJoinScreen);
    selection.play_mode = PlayMode::Join;
    seat.Until("a game is found", [] { return !session_list.rows.empty(); });
    const auto ask = [&seat] {
        seat.Until("the host answers", [&seat] {
            if (!FindSelectedSession()) seat.Click(kFirstGame);
            return FindSelectedSession() && HasHeard("Who flies with me?");
        });
        seat.Frame();
        seat.Picture("join");
        seat.Click(kGoOn);
    };
    SetText(settings.password, "tin");
    ask();
    seat.Until("the settings ask for the password", [] { return front.screens.depth == 1; });
    seat.Until("they are there", [] {
        const auto* popup = front.screens.levels[1].frame.target<bool (*)(int)>();
        return front.screens.depth == 1 && popup && *popup == RunConfigScreen;
    });
    Check(!IsPlayerReady(GetLobbyLocalId()), "the password does not count");
    SetText(settings.password, "brass");
    seat.Until("they are closed", [&seat] {
        seat.Click(kLeave);
        return front.screens.depth == 0;
    });
    ask();
    seat.UntilScreen("the host lets him in", RunGameSetupScreen);
    Check(HasHeard("Who flies with me?"), "what was said has gone");
    seat.Until("the others are known", [] { return CountPlayers() > 1; });
    seat.Say(answer);
    seat.UntilScreen("there are teams", RunTeamSetupScreen);
    seat.Until("the teams are final", [] { return !Seat::IsOn(RunTeamSetupScreen); });
}

void PrepareFlight(Seat& seat, int number)
{
    seat.UntilScreen("there are flight groups", RunFlightGroupScreen);
    seat.Picture("groups");
    seat.Click(kGoOn);
    seat.UntilScreen("there are craft", RunCraftSelectScreen);
    for (int step = 0; step < number; ++step) seat.Click({32, 126});
    seat.Picture("craft");
    seat.Click(kGoOn);
    seat.Until("all are ready", [] { return Seat::IsOn(RunWaitScreen); });
}

// What has to be the same on all machines.
struct Outcome {
    std::array<LaunchSlot, 8> slots;
    TeamTable teams;
    std::int32_t random_seed, mission;
};

std::string Describe(const Outcome& outcome)
{
    std::string text;
    for (const LaunchSlot& slot : outcome.slots) {
        text += std::string(GetText(slot.name)) + ':';
        for (const std::int32_t value :
             {slot.flight_group, slot.player_id, slot.rank, slot.explicit_craft, slot.craft_choice,
              slot.warhead_choice, slot.beam_choice, slot.countermeasure_choice, slot.left})
            text += ' ' + std::to_string(value);
        text += "; ";
    }
    return text;
}

[[noreturn]] void Play(int number, std::uint16_t port, int result)
{
    alarm(60);
    constexpr const char *kNames[] = {"Odran", "Perrin", "Tamsin"},
                         *kAnswers[] = {"", "I do", "Me too"};
    try {
        Seat seat(kNames[number], port);
        number == 0 ? Host(seat) : Join(seat, kAnswers[number]);
        PrepareFlight(seat, number);
        const Outcome outcome{pilot.slots, lobby.teams, settings.random_seed,
                              GetSelectedMissionId()};
        Check(write(result, &outcome, sizeof outcome) == sizeof outcome, "the test has gone");
        for (int frame = 0; frame < 100; ++frame) platform::SleepMs(42);
        _exit(0);
    } catch (const std::exception& fault) {
        std::cerr << fault.what() << '\n';
        _exit(1);
    }
}

TEST(LobbyGame, LeadsAllToTheSameFlight)
{
    platform::DatagramSocket socket;
    socket.Open();
    const std::uint16_t port = socket.Port();
    socket.Close();
    std::array<std::array<int, 2>, 3> results;
    std::array<pid_t, 3> players;
    for (int number = 0; number < 3; ++number) {
        auto& result = results[static_cast<std::size_t>(number)];
        ASSERT_EQ(pipe(result.data()), 0);
        pid_t& player = players[static_cast<std::size_t>(number)];
        player = fork();
        if (player == 0) Play(number, port, result[1]);
        close(result[1]);
    }
    std::array<Outcome, 3> outcomes{};
    for (std::size_t i = 0; i < players.size(); ++i) {
        EXPECT_EQ(read(results[i][0], &outcomes[i], sizeof(Outcome)), sizeof(Outcome)) << i;
        close(results[i][0]);
        int status = 0;
        waitpid(players[i], &status, 0);
        EXPECT_EQ(status, 0) << i;
        EXPECT_EQ(std::memcmp(&outcomes[i].slots, &outcomes[0].slots, sizeof(Outcome::slots)), 0)
            << Describe(outcomes[0]) << "\n"
            << Describe(outcomes[i]);
        EXPECT_EQ(outcomes[i].teams, outcomes[0].teams);
        EXPECT_EQ(outcomes[i].random_seed, outcomes[0].random_seed);
        EXPECT_EQ(outcomes[i].mission, outcomes[0].mission);
    }
    for (std::size_t i = 0; i < players.size(); ++i)
        EXPECT_NE(outcomes[0].slots[i].player_id, 0) << "everybody has a slot";
}

}  // namespace
