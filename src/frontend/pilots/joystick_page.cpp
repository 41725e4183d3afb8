// What the buttons of the joystick and the directions of its hat do in flight: each sends the code
// of a flight key. An action is such a code with its name.
#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "base/data_file.h"
#include "base/text_lines.h"
#include "base/text_table.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_widgets.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/widgets.h"
#include "player/keys.h"
#include "profile/settings.h"

namespace {

constexpr int kTextButton = 416, kTextDoes = 417, kTextHat = 646;  // its directions follow
// Together they give the layout of `settings.joybutton`: 0 to 15 are buttons, 16 to 19 the
// directions of the hat.
constexpr int kButtons = 16, kDirections = 4;

struct JoystickAction {
    std::uint8_t code;
    std::string name, description;
};

// Lives as long as the popup and is filled anew by OpenJoystickPage. `first_input` and
// `first_action` are the rows at the top of the two lists.
struct JoystickPage {
    std::vector<JoystickAction> actions;
    int input = 0;   // the selected one: a button, or kButtons + a direction of the hat
    int action = 0;  // the selected row
    int first_input = 0, first_action = 0;
} page;

// Each line holds a code, a name of one word and a description that runs to the end. Without the
// file the list is empty, and the page still works with no actions to choose.
std::vector<JoystickAction> ReadJoystickActions()
{
    std::vector<JoystickAction> actions;
    const auto file = ReadOptionalFile("joystick.txt");
    if (!file) return actions;
    TextLines lines(*file);
    while (auto line = lines.Next()) {
        const int code = ParseLeadingNumber(TakeWord(*line));
        std::string name(TakeWord(*line));
        // Skips blank lines and those with nothing but a code.
        if (name.empty()) continue;
        // A line may end after the name, and removing a character from an empty view is not
        // allowed, hence the minimum.
        line->remove_prefix(std::min<std::size_t>(line->size(), 1));  // the blank between the two
        // Codes are kept in one byte, like those in the settings, so the two can be compared
        // directly; 300 in the file would become 44.
        actions.push_back({static_cast<std::uint8_t>(code), std::move(name), std::string(*line)});
    }
    return actions;
}

// Does not check the row. It must come from a loop over the list, or the list must be known not to
// be empty.
const JoystickAction& GetAction(int row)
{
    return page.actions[row];
}

// Returns the code that the settings have for a button or direction.
std::uint8_t GetCode(int input)
{
    return settings.joybutton[input];
}

// Selects the row of the action that the selected input has, if the list has it.
void SelectActionOfInput()
{
    // Runs to the end, so of several actions with the same code the last is selected. With no
    // match the selection stays as it is.
    for (int row = 0; row < std::ssize(page.actions); ++row)
        if (GetAction(row).code == GetCode(page.input)) page.action = row;
}

void SelectInput(int input)
{
    // TakePressedInput calls this in every frame while a button is held, so only a change may be
    // heard.
    if (page.input != input) PlayButtonSound("configsound");
    page.input = input;
}

void AssignAction(int row)
{
    if (page.action != row) PlayButtonSound("settingsound");
    page.action = row;
    // Written even when the row was selected already: the input may have a code that is not in the
    // list, and then a click on the selected row still has to assign it.
    settings.joybutton[page.input] = GetAction(row).code;
}

std::string GetInputName(int input)
{
    // Buttons are counted from 0 inside and from 1 on the screen.
    if (input < kButtons) return GetFrontText(kTextButton) + ' ' + std::to_string(input + 1);
    // The texts of the directions follow the word for the hat: input 17, the second direction,
    // takes text 646 + 1 + 17 - 16 = 648.
    return GetFrontText(kTextHat) + ' ' + GetFrontText(kTextHat + 1 + input - kButtons);
}

std::string GetActionText(const JoystickAction& action)
{
    return InColor(TextColor::Green, action.name + ": ") +
           InColor(TextColor::Plain, action.description);
}

// ---- Lists

constexpr int kRowPitch = 15;

// Draws a list's edge and calls do_row with each row that shows.
template <class DoRow>
void DoList(const ScreenRect& list, int first, int last, DoRow&& do_row)
{
    FrameScreenRect(list, kWhite);
    FrameScreenRect(InsetScreenRect(list, 2, 2), kBlack);
    // The first row. Ten of them at a pitch of 15 need 150 of the input list's 154, and nineteen
    // need 285 of the action list's 289, so a taller row or a higher count needs a taller list.
    ScreenRect row{list.left + 4, list.top + 2, list.right - 4, list.top + 15};
    for (int i = first; i < last; ++i, row = MoveScreenRect(row, 0, kRowPitch)) do_row(i, row);
}

bool DoTextRow(const ScreenRect& row, const std::string& text, bool selected)
{
    const bool clicked = DoListRow(row);
    DrawCutText(kFont, text, row, TextAlign::Left, selected ? front_colors.yellow : kWhite);
    return clicked;
}

// ---- Inputs: the buttons that the joystick has, then its hat

constexpr int kShownInputs = 10;

int CountButtons()
{
    // A joystick may have more buttons than the settings have places for; number 16 would already
    // be the first direction of the hat.
    return std::min(GetJoystickButtonCount(0), kButtons);
}

int GetInputOfRow(int row)
{
    // Rows have no gap between the last button and the hat, but inputs do. With 4 buttons, row 5
    // is input 16 + 5 - 4 = 17.
    return row < CountButtons() ? row : kButtons + row - CountButtons();
}

// Selects the input that the player is pressing on the joystick itself. A button goes before the
// hat, and with neither in use the selection stays.
void TakePressedInput()
{
    const int button = GetHeldJoystickButton(0), direction = GetJoystickHat(0);
    int input, row;
    if (button >= 0 && button < kButtons) {
        input = row = button;
    } else if (direction > 0) {
        // Directions count from 1, so 1 to 4 become the inputs 16 to 19. The row is worked out
        // apart from that: with 8 buttons, direction 2 is input 17 but row 9.
        input = kButtons + direction - 1;
        row = CountButtons() + direction - 1;
    } else {
        return;
    }
    SelectInput(input);
    // Scrolls only when the row is out of sight, so the list does not jump while visible inputs
    // are pressed.
    if (row < page.first_input || row >= page.first_input + kShownInputs) page.first_input = row;
    SelectActionOfInput();
}

void DoInputRow(int row, const ScreenRect& place)
{
    const int input = GetInputOfRow(row);
    // Finds the action by the code in the settings. An input whose code is not in the list leaves
    // its row blank, and that row cannot be clicked.
    const auto action = std::ranges::find(page.actions, GetCode(input), &JoystickAction::code);
    if (action == page.actions.end()) return;
    if (!DoTextRow(place, GetInputName(input) + ": " + InColor(TextColor::Green, action->name),
                   input == page.input))
        return;
    SelectInput(input);
    // Shows the action that the input has already; nothing is written to the settings here.
    page.action = static_cast<int>(action - page.actions.begin());
}

void DoInputList()
{
    constexpr int kTextTitle = 652, kScrollBar = 1;
    constexpr ScreenRect kList{88, 261, 322, 415};
    DrawTextCentered(kFont, GetFrontText(kTextTitle), {88, 246, 322, 260}, front_colors.yellow);
    const int rows = CountButtons() + (HasJoystickHat(0) ? kDirections : 0);
    // Goes back to the top when everything fits, or when the list has become shorter than the
    // scrolled distance, as after a change of joystick.
    if (rows <= kShownInputs || page.first_input >= rows) page.first_input = 0;
    ScreenRect list = kList;
    if (rows > kShownInputs) {
        // Makes room for the scroll bar, which takes the strip from 313 to 322.
        list.right = 312;
        page.first_input = DoScrollBar({313, 261, 322, 415}, page.first_input, rows, kScrollBar);
    }
    DoList(list, page.first_input, std::min(page.first_input + kShownInputs, rows), DoInputRow);
}

// ---- Actions

void DoActionRow(int row, const ScreenRect& place)
{
    // A click gives the action to whichever input is selected at this moment, including one picked
    // in the input list earlier in the frame.
    if (DoTextRow(place, GetActionText(GetAction(row)), row == page.action)) AssignAction(row);
}

void DoActionList()
{
    constexpr int kTextTitle = 651, kScrollBar = 2, kShownActions = 19;
    constexpr ScreenRect kList{330, 126, 590, 415};
    BlendFillRect({330, 111, 590, 415}, MakeFrontColor(0, 0, 64));
    DrawTextCentered(kFont, GetFrontText(kTextTitle), {330, 111, 590, 125}, front_colors.yellow);
    const int rows = static_cast<int>(page.actions.size());
    page.first_action = DoScrollBar({591, 126, 600, 415}, page.first_action, rows, kScrollBar);
    DoList(kList, page.first_action, std::min(page.first_action + kShownActions, rows),
           DoActionRow);
}

// ---- Keys: an action is also chosen by the key that does it in flight

// Keys with consecutive virtual keys and flight key codes.
struct KeyRun {
    // Saves a line for each key: the key at place i of the run has the code at place i. In the Alt
    // run, 'C' is 2 after 'A' and gives kAltA + 2.
    int virtual_key, code, count = 1;
};
constexpr KeyRun kAltKeys[] = {{'A', kAltA, 26}, {'0', kAltDigits, 10}};
constexpr KeyRun kShiftKeys[] = {{VirtualKey::F1, kShiftF1, 12}};
constexpr KeyRun kPlainKeys[] = {{VirtualKey::F1, kF1, 12},
                                 {VirtualKey::Left, kLeftKey},
                                 {VirtualKey::Right, kLeftKey + 1},
                                 {VirtualKey::Up, kUpKey},
                                 {VirtualKey::Down, kDownKey},
                                 {VirtualKey::Insert, kInsertKey},
                                 {VirtualKey::Delete, kDeleteKey},
                                 {VirtualKey::Home, kHomeKey},
                                 {VirtualKey::End, kEndKey},
                                 {VirtualKey::PageUp, kPageUpKey},
                                 {VirtualKey::PageDown, kPageDownKey},
                                 {VirtualKey::PrintScreen, kPrintScreenKey},
                                 {VirtualKey::ScrollLock, kScrollLockKey},
                                 {VirtualKey::CapsLock, kCapsLockKey},
                                 {VirtualKey::Keypad0, kKeypad0, 10},
                                 {VirtualKey::NumLock, kNumLockKey},
                                 {VirtualKey::KeypadMultiply, kKeypadMultiply},
                                 {VirtualKey::KeypadPlus, kKeypadPlus},
                                 {VirtualKey::KeypadMinus, kKeypadMinus},
                                 {VirtualKey::KeypadPoint, kKeypadPoint},
                                 {VirtualKey::KeypadDivide, kKeypadDivide}};

// The first match in table order wins when several keys are down.
int FindHeldKey(std::span<const KeyRun> runs)
{
    for (const KeyRun& run : runs)
        for (int i = 0; i < run.count; ++i)
            if (IsFrontKeyDown(static_cast<std::uint8_t>(run.virtual_key + i))) return run.code + i;
    return kNoKey;
}

// Returns the flight key code of the next typed character, else of the first key that is held.
int CaptureKeyCode()
{
    // A typed character comes from the queue and goes first. The tables are for keys and
    // combinations that are found by whether they are held.
    if (const int typed = ReadFrontKey()) return typed;
    // While Alt is down only its own table counts, so Alt with a function key gives no code here,
    // not the plain key's. Shift works the same way.
    if (IsFrontKeyDown(VirtualKey::Alt)) return FindHeldKey(kAltKeys);
    if (IsFrontKeyDown(VirtualKey::Shift)) return FindHeldKey(kShiftKeys);
    return FindHeldKey(kPlainKeys);
}

void TakePressedKey()
{
    const int code = CaptureKeyCode();
    if (code == kNoKey) return;
    // Goes through all rows, so when actions share a code the last one stays selected, as in
    // SelectActionOfInput. Each match also moves to the top of the list.
    for (int row = 0; row < std::ssize(page.actions); ++row) {
        if (GetAction(row).code != code) continue;
        page.first_action = row;
        AssignAction(row);
    }
}

void DrawSelection()
{
    constexpr int kTextHelp = 653, kHelpLines = 5;
    ScreenRect line{88, 111, 322, 125};
    const auto draw = [&](const std::string& text, FrontColor color = kWhite) {
        DrawTextInRect(kFont, text, line, TextAlign::Left, color);
        // Each call moves the line down, so the texts need no places of their own. With the gap
        // there are eight lines, the last ending at 230, above the title of the input list at 246.
        line = MoveScreenRect(line, 0, kRowPitch);
    };
    draw(InColor(TextColor::Yellow, GetInputName(page.input)) + ' ' +
         InColor(TextColor::Plain, GetFrontText(kTextDoes)));
    std::string does;
    // Without the file there is no action to look up, and an empty line keeps the help texts in
    // their place.
    if (!page.actions.empty()) {
        const JoystickAction& action = GetAction(page.action);
        // The first line of joystick.txt has to be the action that does nothing, because it is
        // known by its row and not by its code.
        const bool is_nothing = page.action == 0;  // which needs no description
        does = is_nothing ? InColor(TextColor::Green, action.name) : GetActionText(action);
    }
    draw(does);
    line = MoveScreenRect(line, 0, kRowPitch);
    for (int i = 0; i < kHelpLines; ++i)
        draw(GetFrontText(kTextHelp + i), front_colors.highlight_green);
}

}  // namespace

void OpenJoystickPage()
{
    // Replaces the whole state: the first button is selected again and both lists are at the top.
    // The actions must be in place before one of them can be selected.
    page = {ReadJoystickActions()};
    SelectActionOfInput();
}

// The joystick is read before the lists, so they show its input at once, and the keyboard last, so
// a key goes to the input selected in this frame. The text at the top was drawn before all that
// and follows one frame later.
void DoJoystickPage()
{
    DrawSelection();
    TakePressedInput();
    DoInputList();
    DoActionList();
    TakePressedKey();
}

void ResetJoystickPage()
{
    settings.joybutton = GetDefaultSettings().joybutton;
    // The selected input may have another action now, and without this the old one would stay
    // marked.
    SelectActionOfInput();
}
