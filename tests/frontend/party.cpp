/*
 * Plays a session of several players through the menus: it sends pointer and key events to the
 * machines and waits until their state answers. On runs a function on one machine, and See uses it
 * to take a snapshot, which most of the waiting polls by way of Until. The menu steps build on one
 * another: Gather opens a game and brings the guests in, then Choose, Start and GoOnTo lead on
 * towards the launch. ExpectSameLaunch compares what the machines hold by then, and PretendFlight
 * puts a result in place of the flight.
 */
#include "party.h"

#include <algorithm>
#include <filesystem>
#include <gtest/gtest.h>
#include <set>
#include <stdexcept>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/craft/craft_lobby.h"
#include "frontend/game/lobby/session_list.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/screen_list.h"
#include "profile/settings.h"
#include "support/screen_picture.h"

namespace {

// A press and its release lie this far apart, so that a frame can fall between them and see the
// button or key held down.
constexpr std::uint32_t kOverAFrame = 60;  // milliseconds

std::string Describe(const Sight& sight)
{
    std::string text = "type " + std::to_string(sight.game_type) + ", mission " +
                       std::to_string(sight.mission) + ", seed " + std::to_string(sight.seed);
    for (const LaunchSlot& slot : sight.slots) {
        text += "; ";
        // The separator is already written, so an empty slot still leaves its mark: the same
        // player one slot further on gives a different text.
        if (!slot.player_id) continue;
        text += GetText(slot.name);
        for (const std::int32_t value :
             {slot.flight_group, slot.player_id, slot.rank, slot.explicit_craft, slot.craft_choice,
              slot.warhead_choice, slot.beam_choice, slot.countermeasure_choice, slot.left})
            text += ' ' + std::to_string(value);
    }
    return text;
}

}  // namespace

// The order of the names fixes the player numbers: the host is 0, then come kPerrin with 1 and
// kTamsin with 2.
Party::Party() : Machines({"Odran", "Perrin", "Tamsin"}) {}

// ---- Eyes

Sight Party::See(int player)
{
    return On(player, [] {
        // target gives null unless the frame function is a plain function of this type. A lambda
        // as screen is thus seen as a null screen, which equals none of the named ones.
        const Screen* screen = front.screens.levels[0].frame.target<Screen>();
        return Sight{.screen = screen ? *screen : nullptr,
                     .popups = front.screens.depth,
                     .frame = GetFrameCounter(),
                     .film = lobby.film_runs,
                     .flies = !AreMenusShown(),
                     .id = GetOwnPlayerId(),
                     .players = CountPlayers(),
                     .game_type = pilot.selection.game_type,
                     .mission = GetSelectedMissionId(),
                     .seed = settings.random_seed,
                     .craft_group = static_cast<std::int32_t>(craft_choice.group),
                     .teams = lobby.teams,
                     .groups = lobby.flight_groups,
                     .slots = pilot.slots};
    });
}

bool Party::IsOn(int player, Screen screen)
{
    const Sight sight = See(player);
    // The first two frames do not count yet, so input sent after this meets a screen that is
    // already running.
    return sight.screen == screen && sight.popups == 0 && sight.frame > 1;
}

// A text that is there already changes nothing when it is drawn again.
bool Party::IsTold(int player, int text)
{
    return On(player, [text] {
        constexpr ScreenRect kFirstLine{166, 225, 518, 245};  // of a message box (dialogs.cpp)
        if (front.screens.depth == 0 || front.fade.frames_left > 0) return false;
        Canvas canvas = front.screens.last_frame;
        // Draws on a copy of the last frame, which takes the canvas's place just for the one call.
        // If the copy still equals the frame afterwards, the text was there before, and the real
        // canvas is back untouched.
        std::swap(canvas, front.display.canvas);
        DrawTextCentered(kMessageFont, GetFrontText(text), kFirstLine);
        std::swap(canvas, front.display.canvas);
        return canvas == front.screens.last_frame;
    });
}

void Party::TakePicture(int player, const std::string& name)
{
    const auto file = "build/pictures/lobby/" + name + '_' + std::to_string(player) + ".png";
    const std::string shown = On(player, [] {
        const Canvas& canvas = front.display.shown;
        // The pixels leave the machine as a string of bytes, two to a pixel, which is why the size
        // is halved again below.
        return std::string(reinterpret_cast<const char*>(canvas.data()), canvas.size() * 2);
    });
    if (shown.empty()) return;
    ScreenPicture picture{kScreenWidth, kScreenHeight, Canvas(shown.size() / 2)};
    std::memcpy(picture.pixels.data(), shown.data(), shown.size());
    std::filesystem::create_directories("build/pictures/lobby");
    WritePng(picture, file);
}

void Party::Until(std::string_view what, const std::function<bool()>& condition)
{
    constexpr std::uint32_t kPatience = 70'000;
    // The condition is tried before the first wait, so one that already holds costs no time. It
    // may also act, as in Choose and GoOnTo, and the time it takes counts towards the patience.
    for (const std::uint32_t start = GetTime(); !condition();) {
        if (GetTime() - start >= kPatience) {
            std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
            // Parameterized tests have a slash in their names, which would point the picture into
            // a directory that nobody creates.
            std::ranges::replace(test, '/', '_');
            for (const int player : GetRunning()) TakePicture(player, "stuck_" + test);
            throw std::runtime_error("they wait in vain until " + std::string(what));
        }
        Wait(kOverAFrame);
    }
}

void Party::UntilOn(int player, Screen screen)
{
    Until("player " + std::to_string(player) + " is on his screen",
          [&] { return IsOn(player, screen); });
}

void Party::UntilAllOn(Screen screen)
{
    // The players are awaited one after another, each with a patience of his own, and one who has
    // arrived is not looked at again.
    for (const int player : GetRunning()) UntilOn(player, screen);
}

// ---- Hands

void Party::Press(int player, ScreenPoint at)
{
    On(player, [at] {
        GetDevices().MovePointer(at.x, at.y);
        GetDevices().PressButton(MouseButton::Left);
    });
    Wait(kOverAFrame);
}

void Party::Release(int player, ScreenPoint at)
{
    On(player, [at] {
        GetDevices().MovePointer(at.x, at.y);
        GetDevices().ReleaseButton(MouseButton::Left);
    });
    Wait(kOverAFrame);
}

void Party::Click(int player, ScreenPoint at)
{
    Press(player, at);
    Release(player, at);
}

// The pointer jumps to the target in the same call that lets the button go, so the drop lands
// there.
void Party::Drag(int player, ScreenPoint from, ScreenPoint to)
{
    Press(player, from);
    Release(player, to);
    Wait(5 * kOverAFrame);  // until everybody has heard of it
}

void Party::Strike(int player, const KeyStroke& stroke)
{
    On(player, [stroke] { GetDevices().PressKey(stroke); });
    Wait(kOverAFrame);
    On(player, [stroke] { GetDevices().ReleaseKey(stroke); });
    Wait(kStep);
}

void Party::Type(int player, std::string_view keys)
{
    for (const char key : keys)
        Strike(player, (key == '\r'   ? FindKeyStroke("Return")
                        : key == '\t' ? FindKeyStroke("Tab")
                                      : FindKeyStroke(key))
                           .value());
}

// ---- Ways through the menus

void Party::OpenGame()
{
    UntilAllOn(RunHomeScreen);
    Click(kHost, kHostButton);
    UntilOn(kHost, RunCreateGameScreen);
    Type(kHost, "\r");
    UntilOn(kHost, RunGameSetupScreen);
}

// Returns once the guest has asked, not when he is in: Gather waits for that. A guest who is
// already past the home screen, on the list of games, skips the join button.
void Party::AskToJoin(int guest)
{
    if (IsOn(guest, RunHomeScreen)) Click(guest, kJoinButton);
    Until("a game is found", [&] { return On(guest, [] { return !session_list.rows.empty(); }); });
    Click(guest, kFirstGame);
    Until("its host answers", [&] { return On(guest, [] { return lobby.game.answered; }); });
    Click(guest, kGoOn);
}

void Party::Gather()
{
    OpenGame();
    for (const int guest : GetRunning())
        if (guest != kHost) AskToJoin(guest);
    UntilAllOn(RunGameSetupScreen);
}

void Party::Choose(GameType::Code type, int mission)
{
    Until("the mission is chosen", [&] {
        const Sight sight = See(kHost);
        if (sight.game_type == type && sight.mission == mission) return true;
        // The buttons of the game types are 28 pixels apart, so type 2 is clicked at 126 + 56 =
        // 182. Clicking the same button again has to bring up the next mission; the look before
        // each click keeps it from going one too far.
        Click(kHost, {32, 126 + 28 * type});
        return false;
    });
}

void Party::Start()
{
    Until("the game can start",
          [&] { return On(kHost, [] { return lobby.frames_until_start == 0; }); });
    Click(kHost, kGoOn);
    Until("it has started", [&] {
        // Asks just whether everybody has left the set-up screen, since what follows it need not
        // be the same for all game types.
        return std::ranges::none_of(
            GetRunning(), [&](int player) { return See(player).screen == RunGameSetupScreen; });
    });
}

void Party::Leave(int guest)
{
    Click(guest, kLeave);
    // The box must be past its first frames before Enter is typed, or the key could come too early
    // to count.
    Until("he is asked", [&] { return See(guest).popups == 1 && See(guest).frame > 1; });
    Type(guest, "\r");
    Until("he has left", [&] { return IsOn(guest, RunJoinScreen) || IsOn(guest, RunHomeScreen); });
    // The machine goes off after the guest is out of the game, so the others see him leave by the
    // menu and not vanish.
    Kill(guest);
}

void Party::GoOnTo(Screen screen)
{
    Until("all have gone on", [&] {
        bool all_there = true;
        for (const int player : GetRunning()) {
            const Sight sight = See(player);
            // A film can run while its screen is already the right one, so such a player has not
            // arrived yet.
            if (sight.screen == screen && !sight.film) continue;
            all_there = false;
            const bool is_ready = On(player, [] { return IsLocalPlayerReady(); });
            if (sight.film) {
                Type(player, " ");
            } else if (!is_ready && sight.frame > 1) {
                // The release must not press the next screen's button.
                Press(player, kGoOn);
                // If the press alone has already changed the screen, the button is let go in the
                // corner at 0, 0 instead.
                Release(player, See(player).screen == sight.screen ? kGoOn : ScreenPoint{});
                Wait(2 * kOverAFrame);
            }
        }
        // This tells of the looks taken before this round's clicks, so whoever was clicked on is
        // looked at again in the next round.
        return all_there;
    });
    UntilAllOn(screen);
}

Sight Party::ExpectSameLaunch()
{
    const Sight host = See(kHost);
    std::set<std::int32_t> groups;
    for (const int player : GetRunning()) {
        const Sight sight = See(player);
        EXPECT_EQ(Describe(sight), Describe(host)) << "player " << player;
        EXPECT_EQ(sight.teams, host.teams) << "player " << player;
        const auto slot = std::ranges::find(host.slots, sight.id, &LaunchSlot::player_id);
        if (slot == host.slots.end()) throw std::runtime_error("a player has no slot");
        EXPECT_EQ(slot->flight_group, sight.craft_group) << "player " << player;
        // insert reports false for a group that is already in the set, that is, when two players
        // would fly in the same one.
        EXPECT_TRUE(groups.insert(slot->flight_group).second) << Describe(host);
    }
    // Slots with a player id other than 0 count as taken. Had one of three players left and kept
    // his slot, there would be 3 slots against 2 groups.
    EXPECT_EQ(std::ranges::count_if(host.slots, &LaunchSlot::player_id), std::ssize(groups));
    return host;
}

void Party::PretendFlight(int winner)
{
    for (const int player : GetRunning())
        On(player, [winner] {
            // Each machine is given the same winner, but a campaign counts as won just where the
            // winner is the player's own team.
            pilot.teams[winner].won = 1;
            if (IsMemberOf(GameType::Battle))
                pilot.battle.result[pilot.battle.mission_counter] = winner;
            if (IsMemberOf(GameType::Campaign)) pilot.campaign.won = winner == pilot.selection.team;
            StoreSequence();
            // The change of screen is left to the machine's next frame, which runs this in place
            // of the old screen; the wait below gives it time to happen.
            front.screens.levels[0].frame = [](int) {
                ReleaseScreenBackground();
                SwitchScreen(RunDebriefScreen, LeaveDebriefScreen);
                return false;
            };
        });
    Wait(2 * kOverAFrame);
}
