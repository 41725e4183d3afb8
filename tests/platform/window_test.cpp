// The window's translation of what the system reports, on a driver without a display.
#include "platform/window.h"

#include <SDL.h>
#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/clock.h"
#include "platform/font.h"
#include "platform/instance.h"
#include "platform/joystick.h"
#include "platform/mouse_stick.h"
#include "support/scripted_devices.h"

namespace platform {
namespace {

// Opens a window on SDL's dummy driver, keeps a copy of the last frame presented, and puts made-up
// events into SDL's queue, which the window takes in when a test next asks it for something.
class WindowTest : public testing::Test {
protected:
    WindowTest()
    {
        // SDL picks its driver when video starts, so this has to come before the window is opened.
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
        GetWindowHooks().on_present = [this](const std::uint16_t* pixels, int width, int height) {
            shown.assign(pixels, pixels + width * height);
        };
        window.emplace("Dravolis", false);
        // Clears what opening the window reported, so a test starts with an empty queue.
        while (window->Poll()) {}
    }
    // The hook holds a pointer to this fixture and would outlive it, so a later window would write
    // its frames into a destroyed object.
    ~WindowTest() override { GetWindowHooks() = {}; }

    static void PushKey(SDL_Scancode code, bool down, bool repeat = false)
    {
        SDL_Event event{};
        event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        // The modifiers stay 0 even for a key pressed along with Ctrl or Alt, so the window has to
        // work these out from the presses and releases of the modifier keys.
        event.key.keysym = {code, SDL_GetKeyFromScancode(code), 0, 0};
        event.key.repeat = repeat;
        SDL_PushEvent(&event);
    }

    static void PushText(const char* text)
    {
        SDL_Event event{};
        event.type = SDL_USEREVENT;
        SDL_strlcpy(event.text.text, text, sizeof event.text.text);
        SDL_PushEvent(&event);
    }

    static void PushWindowEvent(SDL_WindowEventID id)
    {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = static_cast<std::uint8_t>(id);
        SDL_PushEvent(&event);
    }

    // Empties the whole queue and keeps the characters; events of other kinds are gone for the
    // test afterwards.
    std::string ReadCharacters()
    {
        std::string characters;
        while (const auto event = window->Poll())
            if (event->kind == EventKind::Char) characters += static_cast<char>(event->code);
        return characters;
    }

    std::vector<std::uint16_t> shown;
    std::optional<Window> window;
};

TEST_F(WindowTest, TextArrivesInTheGamesCharacterSetAndControlKeysAreCharacters)
{
    PushText("Jörg €");
    PushText("漢");  // not in it
    PushKey(SDL_SCANCODE_RETURN, true);
    PushKey(SDL_SCANCODE_LCTRL, true);
    PushKey(SDL_SCANCODE_C, true);
    PushKey(SDL_SCANCODE_LCTRL, false);
    PushKey(SDL_SCANCODE_LALT, true);
    PushKey(SDL_SCANCODE_RETURN, true);
    PushText("o");
    // Return gives 13 and Ctrl with C gives 3. While Alt is held, neither Return nor the o may add
    // a character.
    EXPECT_EQ(ReadCharacters(), "J\xF6rg \x80\r\x03");
    // 18 stands for Alt, which was not let go, and 17 for Ctrl, which was.
    EXPECT_TRUE(window->VirtualKeyHeld(18));
    EXPECT_FALSE(window->VirtualKeyHeld(17));
}

TEST_F(WindowTest, AKeyKnowsItsCharacterWhileTextIsTaken)
{
    const struct {
        const char* text;
        bool taken;
        int character;
    } cases[] = {{"/", false, 0}, {"/", true, '/'}, {"č", true, kOtherLatinLetter}, {"ч", true, 0}};
    for (const auto& [text, taken, character] : cases) {
        window->TakeText(taken);
        PushKey(SDL_SCANCODE_INTERNATIONAL1, true);
        PushText(text);
        EXPECT_EQ(window->PeekKey()->character, character) << text;
        EXPECT_EQ(ReadCharacters(), character == '/' ? "/" : "");
        // PeekKey leaves the key in the buffer, so it has to go before the next case looks.
        window->DropKey();
    }
}

// Somebody quick lets go of both keys before the program looks.
TEST_F(WindowTest, KeysKnowWhetherAltWasHeld)
{
    // The events are all queued before the first Poll. Alt must therefore be judged at the place
    // of each release in the queue: the first O comes up while Alt is down, the second after it.
    for (const auto& [key, down] : {std::pair(SDL_SCANCODE_LALT, true),
                                    {SDL_SCANCODE_O, true},
                                    {SDL_SCANCODE_O, false},
                                    {SDL_SCANCODE_LALT, false},
                                    {SDL_SCANCODE_O, false}})
        PushKey(key, down);
    std::vector<bool> alt;
    while (const auto event = window->Poll())
        if (event->kind == EventKind::KeyUp && event->code == 0x18) alt.push_back(event->alt);
    EXPECT_EQ(alt, (std::vector{true, false}));
}

TEST_F(WindowTest, TheBufferedKeyboardHoldsPressesNotRepeatsAndForgetsThemWithTheFocus)
{
    PushKey(SDL_SCANCODE_UP, true);
    PushKey(SDL_SCANCODE_UP, true, true);
    PushKey(SDL_SCANCODE_UP, false);
    for (const bool down : {true, false}) {
        const auto key = window->PeekKey();
        ASSERT_TRUE(key);
        EXPECT_EQ(key->scan, 200);
        EXPECT_EQ(key->down, down);
        window->DropKey();
    }
    EXPECT_FALSE(window->PeekKey());

    // Twenty presses and twenty releases are more than the buffer takes, which stops at 32.
    for (int i = 0; i < 40; ++i) PushKey(SDL_SCANCODE_F1, i % 2 == 0);
    int buffered = 0;
    for (; window->PeekKey(); window->DropKey()) ++buffered;
    EXPECT_EQ(buffered, 32);

    // No release of the space bar follows. Losing the focus has to count as one, or the key would
    // seem held for good, and the buffered press has to go too.
    PushKey(SDL_SCANCODE_SPACE, true);
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
    EXPECT_FALSE(window->PeekKey());
    EXPECT_FALSE(window->VirtualKeyHeld(' '));
    EXPECT_FALSE(window->Active());
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
    // Key events from the steps above still wait in the queue. Forgetting them must spare the two
    // changes of focus, which arrive in their order.
    window->ForgetInput();
    EXPECT_EQ(window->Poll()->kind, EventKind::Deactivate);
    EXPECT_EQ(window->Poll()->kind, EventKind::Activate);
    EXPECT_FALSE(window->Poll());
}

TEST_F(WindowTest, FramesAreShownInColoursWhateverTheirPitch)
{
    std::uint16_t palette[256] = {};
    palette[7] = 0xF800;
    // Rows are 3 bytes apart but 2 pixels wide, so the 9s are padding that must not be shown.
    const std::uint8_t indexes[] = {7, 0, 9, 0, 7, 9};
    window->Present({indexes, 2, 2, 3, palette});
    EXPECT_THAT(shown, testing::ElementsAre(0xF800, 0, 0, 0xF800));
    // The pitch counts bytes here too: 6 of them are three colours, the third being padding.
    const std::uint16_t colours[] = {1, 2, 99, 3, 4, 99};
    window->Present({colours, 2, 2, 6});
    EXPECT_THAT(shown, testing::ElementsAre(1, 2, 3, 4));
}

TEST_F(WindowTest, AGamepadHasNoThrottle)
{
    const ScriptedDevices devices(false);
    for (const auto type : {SDL_JOYSTICK_TYPE_FLIGHT_STICK, SDL_JOYSTICK_TYPE_GAMECONTROLLER}) {
        const int index = SDL_JoystickAttachVirtual(type, 6, 15, 0);
        SDL_Joystick* stick = SDL_JoystickOpen(index);
        SDL_JoystickSetVirtualAxis(stick, 2, 30000);
        FindJoysticks();
        // The third axis at 30000 reads as 32768 + 30000 = 62768 on a flight stick. On a gamepad
        // it is no throttle, so z stays in the middle.
        EXPECT_EQ(ReadJoystick(0)->z, type == SDL_JOYSTICK_TYPE_FLIGHT_STICK ? 62768u : 32768u);
        SDL_JoystickClose(stick);
        SDL_JoystickDetachVirtual(index);
    }
    // Lets go of the stick that was just detached, so that later tests do not start with it.
    FindJoysticks();
}

TEST_F(WindowTest, TheMouseIsTheStickWhereNoneIsAttached)
{
    // The easing further down is measured in time, and with the manual clock it does not depend on
    // the machine's speed.
    UseManualClock({});
    IgnoreAttachedJoysticks();
    ASSERT_EQ(FindJoysticks(), 1);
    auto push = [](std::uint32_t type, auto fill) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        SDL_PushEvent(&event);
    };
    auto press = [](SDL_Event& event) { event.button.button = SDL_BUTTON_RIGHT; };
    auto move = [](SDL_Event& event) { event.motion.xrel = 100; };
    auto roll = [](SDL_Event& event) { event.wheel.y = -1; };
    auto expect_rest = [](const JoystickState& state) {
        EXPECT_EQ(state.x, 32768u);
        EXPECT_EQ(state.y, 32768u);
        EXPECT_EQ(state.buttons, 0u);
    };

    // Until FlyWithMouse is switched on, moving and clicking must leave the stick at rest.
    push(SDL_MOUSEMOTION, move);
    push(SDL_MOUSEBUTTONDOWN, press);
    expect_rest(*ReadJoystick(0));

    {
        const ScriptedDevices pulled_out(true);
        EXPECT_FALSE(ReadJoystick(0)) << "the mouse gives way";
        // An attached stick silences the mouse at once, but it takes another search to be read
        // itself. Its buttons tell the two apart: the mouse has exactly 10.
        FindJoysticks();
        EXPECT_GT(GetJoystickInfo(0)->buttons, 10);
        setenv("DRAVOLIS_STICK", "mouse", 1);
        // The variable brings the mouse back although a stick is attached. The choice outlasts
        // this block, and the readings below rely on it.
        FindJoysticks();
        EXPECT_EQ(GetJoystickInfo(0)->buttons, 10);
        unsetenv("DRAVOLIS_STICK");
    }
    FlyWithMouse(true);
    push(SDL_MOUSEMOTION, move);
    push(SDL_MOUSEBUTTONDOWN, press);
    push(SDL_MOUSEBUTTONUP, press);
    // 0 is full throttle and larger values are less. One notch of the wheel adds 4096, a sixteenth
    // of the range.
    SetMouseThrottle(0);
    push(SDL_MOUSEWHEEL, roll);
    const JoystickState turned = *ReadJoystick(0);
    EXPECT_GT(turned.x, 40000u);
    EXPECT_EQ(turned.y, 32768u);
    EXPECT_EQ(turned.z, 4096u) << "a notch below full throttle";
    // The right button is bit 1. It was pressed and released before this reading, so the click has
    // to be kept until somebody reads it.
    EXPECT_EQ(turned.buttons, 2u) << "a click between two readings counts";
    SleepMs(100);
    const JoystickState easing = *ReadJoystick(0);
    EXPECT_LT(easing.x, turned.x);
    // 3276 is a tenth of the way from the middle to the end.
    EXPECT_GT(easing.x, 32768u + 3276u) << "within reach of the readers";
    SleepMs(2000);
    expect_rest(*ReadJoystick(0));
    FlyWithMouse(false);
    UseSystemClock();
}

TEST(Instance, ASecondCopyAsksTheFirstToComeForward)
{
    // The process number keeps runs side by side apart. It stands behind more than 200 characters,
    // so a name cut short would lose it.
    const std::string name =
        "a name of this test " + std::string(200, 'x') + std::to_string(getpid());
    EXPECT_TRUE(BeginInstance(name));
    EXPECT_FALSE(TakeRaiseRequest());
    EXPECT_FALSE(BeginInstance(name));
    // The refused start left one request, and taking it uses it up.
    EXPECT_TRUE(TakeRaiseRequest());
    EXPECT_FALSE(TakeRaiseRequest());

    // Under the manual clock the name is not contested: the start succeeds while the first copy
    // holds it, and no request reaches that copy.
    UseManualClock({});
    EXPECT_TRUE(BeginInstance(name)) << "a scripted run starts whoever else plays";
    EXPECT_FALSE(TakeRaiseRequest());
    UseSystemClock();
}

TEST(Instance, TakesTheNameOfACopyThatIsEnding)
{
    const std::string name = "ending " + std::to_string(getpid());
    const pid_t other = fork();
    if (other == 0) {
        // The child stops while it has the name, and once continued it keeps it for another 300
        // ms. It ends without EndInstance, so its end alone must free the name.
        BeginInstance(name);
        raise(SIGSTOP);
        SleepMs(300);
        _exit(0);
    }
    // WUNTRACED makes this return when the child stops, by which time it has taken the name.
    waitpid(other, nullptr, WUNTRACED);
    kill(other, SIGCONT);
    // The name is still held at first, so this can succeed only by waiting for the child to end.
    EXPECT_TRUE(BeginInstance(name));
    EndInstance();
    waitpid(other, nullptr, 0);
}

// The system's message boxes run in a separate process, which may outlive a killed program.
TEST(Instance, ChildrenDoNotHoldTheName)
{
    const std::string name = "parent " + std::to_string(getpid());
    ASSERT_TRUE(BeginInstance(name));
    // A forked child inherits the parent's open descriptors, so it could keep the name taken after
    // the parent has let go.
    const pid_t child = fork();
    if (child == 0) _exit(raise(SIGSTOP));
    waitpid(child, nullptr, WUNTRACED);
    EndInstance();
    EXPECT_TRUE(BeginInstance(name)) << "the child still has it";
    EndInstance();
    // SIGKILL ends even a stopped process, which would otherwise stay behind.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

TEST(Font, HasTheCellsOfItsTypeface)
{
    for (const auto& [size, height] : {std::pair(20, 23), {15, 18}, {12, 14}, {10, 12}}) {
        const auto font = RasteriseTimes(size);
        ASSERT_TRUE(font);
        const auto has_ink = [&](std::uint8_t c) {
            // Looks for pixels of full ink, so a glyph with nothing but paler ones would count as
            // empty.
            return std::ranges::count((*font)[c].ink, 255) > 0;
        };
        for (int c = 32; c < 256; ++c)
            EXPECT_EQ((*font)[static_cast<std::size_t>(c)].height, height);
        EXPECT_GT((*font)['W'].width, 2 * (*font)['i'].width);
        // 0x80 and 0xFC are places in the same character set that the typed text arrives in.
        EXPECT_TRUE(has_ink('A') && has_ink(0x80) && has_ink(0xFC))
            << "A, the euro sign and u-umlaut";
        EXPECT_FALSE(has_ink(' '));
    }
}

}  // namespace
}  // namespace platform
