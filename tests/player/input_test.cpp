/*
 * Follows a player's input from the keyboard and joystick to the flight. GetFlightKeyCode turns a
 * key and its modifiers into one code, InputSampler puts keys, buttons and throttle moves in a row
 * and hands out one code a sample, and SetFlightControls and ApplyDeadZones make stick values of a
 * sample. The last test counts the players of a session. Settings, controls, world and local
 * flight are globals, so the tests set what they read.
 */
#include <gtest/gtest.h>
#include <vector>

#include "player/controls.h"
#include "player/keys.h"
#include "player/session.h"
#include "profile/settings.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"

namespace {

TEST(Keys, HaveOneCodeForEveryModifier)
{
    const struct {
        std::uint8_t scan;
        int plain, shift, control, alt;
    } cases[] = {
        {16, 'q', 'Q', 17, 144},   {2, '1', '!', '!', 155},  {11, '0', ')', ')', 154},
        {63, 199, 211, 211, 211},  {28, 13, 13, 10, 13},     {26, '[', '{', 27, '{'},
        {40, '\'', '"', '"', '"'}, {39, ';', ':', ';', ':'}, {203, 164, 164, 164, 164},
        {209, 173, 173, 173, 173}, {82, 178, 178, 178, 178}, {73, 187, 187, 187, 187},
        {156, 193, 193, 193, 193}, {88, 206, 218, 218, 218}, {183, 174, 174, 232, 232},
        {219, 0, 0, 0, 0},
    };
    for (const auto& [scan, plain, shift, control, alt] : cases) {
        EXPECT_EQ(GetFlightKeyCode({scan, true, false, false, false}), plain);
        EXPECT_EQ(GetFlightKeyCode({scan, true, true, false, true}), shift);  // Shift wins
        // Alt is held here too, so Control must win over it: key 16 gives 17 and not 144.
        EXPECT_EQ(GetFlightKeyCode({scan, true, false, true, true}), control);
        EXPECT_EQ(GetFlightKeyCode({scan, true, false, false, true}), alt);
    }
}

TEST(Keys, AreTheCharactersThatTheKeyboardTypes)
{
    // A typed character goes before the scan code: key 16 gives 'a' here, though the table above
    // expects 'q' without one. With character 0 the scan code decides again, so key 28 gives 13.
    const struct {
        std::uint8_t scan;
        bool alt;
        int character, code;
    } cases[] = {{16, false, 'a', 'a'},  // French
                 {16, true, '@', '@'},   // German
                 {2, true, '1', 155},    // American: the right Alt key is as good as the left one
                 {3, false, 0xE9, 0},    // not ASCII
                 {28, false, 0, 13}};
    for (const auto& [scan, alt, character, code] : cases)
        EXPECT_EQ(
            GetFlightKeyCode({scan, true, false, false, alt, static_cast<std::uint8_t>(character)}),
            code);
}

class Sampling : public testing::Test {
protected:
    Sampling()
    {
        settings = {};
        settings.joybutton[0] = kPrimaryFireButton;
        settings.joybutton[1] = 'x';
        settings.joybutton[2] = 181;  // look back and to the right
        settings.joybutton[19] = kSecondaryFireButton;
    }
    // Stick and throttle rest at 0, so that codes can come only from the key and the buttons.
    FlightInput Press(std::uint32_t buttons, std::uint8_t key = 0)
    {
        return sampler.Sample(key, {0, 0, 0, buttons});
    }
    InputSampler sampler;
};

TEST_F(Sampling, DeliversOneCodeAtATimeAndForgetsNone)
{
    // One sampler takes these rows in order, so each depends on those before it. Codes wait for
    // their turn, but fire follows the buttons at once: 0x80000 is button 19, and fire is 2 in the
    // row where 'k' still goes first.
    const struct {
        std::uint32_t buttons;
        int key, code, fire;
    } samples[] = {
        {0b011, 'k', 'k', 1},  // the key wins; both buttons wait
        {0b011, 0, kPrimaryFireButton, 1},
        {0b011, 0, 'x', 1},
        {0b111, 0, 181, 1},  // held buttons send nothing again
        {0b100, 0, 0, 0},
        {0x80000, 'k', 'k', 2},  // the release waits too
        {0x80000, 0, kKeypad8, 2},
        {0x80000, 0, kSecondaryFireButton, 2},
        {0, 0, 0, 0},
    };
    for (const auto& [buttons, key, code, fire] : samples) {
        const FlightInput input = Press(buttons, static_cast<std::uint8_t>(key));
        EXPECT_EQ(input.key, code);
        EXPECT_EQ(input.buttons, fire);
    }
}

TEST_F(Sampling, StepsTheThrottleThroughAllItsCodes)
{
    const auto move = [&](int from, int to, int step) {
        std::vector<int> codes;
        // Ends one step beyond the last position, so that this one is sampled too. Eight samples
        // at each position give waiting codes time to come out.
        for (int position = from; position != to + step; position += step)
            for (int settle = 0; settle < 8; ++settle)
                if (const int code = sampler.Sample(0, {0, 0, position, 0}).key)
                    codes.push_back(code);
        return codes;
    };
    EXPECT_EQ(move(127, -128, -1), (std::vector<int>{219, 220, 221, 222, 91, 223, 224, 225, 226,
                                                     227, 93, 228, 229, 230, 231, 8}));
    EXPECT_EQ(move(-128, 127, 1).back(), 92);

    std::vector<int> codes;
    // The throttle stands at 127 after the moves above and now falls to -128 in one jump. Nine
    // codes come out instead of sixteen, and they still end with 8.
    for (int sample = 0; sample < 13; ++sample)
        if (const int code = sampler.Sample(0, {0, 0, -128, 0}).key) codes.push_back(code);
    EXPECT_EQ(codes, (std::vector<int>{222, 224, 226, 93, 228, 229, 230, 231, 8}));
}

TEST(Controls, ScaleTheStickAndLeaveItsCentreOut)
{
    // x grows by 120 and y by 50: -128 becomes -15360 and 126 becomes 6300. Of the buttons in 7
    // only the lowest two remain, which makes 3.
    SetFlightControls({.key = 'x', .x = -128, .y = 126, .buttons = 7});
    EXPECT_EQ(flight_controls.key, 'x');
    EXPECT_EQ(flight_controls.x, -15360);
    EXPECT_EQ(flight_controls.y, 6300);
    EXPECT_EQ(flight_controls.buttons, 3);
    flight_controls.x = 64;
    flight_controls.y = -25;
    ApplyDeadZones();
    EXPECT_EQ(flight_controls.x, 0);
    EXPECT_EQ(flight_controls.y, -25);
}

TEST(Session, IsOverWhenNobodyFliesOrTheLocalPlayerHasLeft)
{
    using enum PlayerState;
    // A player who is Out still counts as active and an Absent one does not, so Out beside Flying
    // makes two players and goes on.
    const struct {
        PlayerState local, other;
        bool over;
        int players;
    } cases[] = {{Flying, Absent, false, 1},
                 {Out, Flying, false, 2},
                 {Out, Out, true, 2},
                 {Absent, Flying, true, 1}};
    for (const auto& [local, other, over, players] : cases) {
        world = {};
        local_flight.player = 1;
        world.players[1].state = local;
        world.players[4].state = other;
        EXPECT_EQ(CheckSessionOver(), over);
        EXPECT_EQ(local_flight.active_players, players);
    }
    local_flight = {};
    world = {};
}

}  // namespace
