/*
 * Turns the text of a test script into a Script: starts of the program, files it uses, actions
 * with their times, and expectations about the run. Each line is either a statement or an action
 * with an optional time before it; both are found by their first word in a table of methods, which
 * then take their arguments from what is left of the line. Nothing is done while reading: actions
 * and most expectations are stored as functions for later. A running clock, shared by all lines
 * and included files, gives each action its time.
 */
#include "support/script.h"

#include <SDL.h>
#include <algorithm>
#include <fstream>
#include <optional>
#include <stdexcept>
#include <utility>

#include "base/text_lines.h"
#include "platform/files.h"

namespace {

// How long a key or button stays down, what one typed character takes, and the pause before the
// window is closed for a script that doesn't close it.
constexpr std::uint32_t kStrokeMs = 60, kTypingMs = 50, kClosingMs = 1000;
constexpr double kAlike = 0.01;  // of the pixels may differ
constexpr double kAudible = 30;  // of 32767

// Reads a script once, from top to bottom. A reading method must take exactly its own words from
// rest_, because ReadLines rejects a line of which something is left.
class ScriptReader {
public:
    explicit ScriptReader(Script& script) : script_(script) {}
    void Read(std::string_view text);

private:
    // To add a word to the language, add a method and a row in one of the two tables. Take
    // compares whole words, so the order of rows doesn't matter while names differ.
    struct Verb {
        std::string_view name;
        void (ScriptReader::*read)();
    };
    static const Verb kStatements[], kActions[];

    [[noreturn]] void Fail(const std::string& reason) const;
    std::string_view Word();
    int Number();
    std::optional<int> OptionalNumber();
    bool Take(std::string_view word);
    std::string Quoted();
    std::string Rest();
    KeyStroke Stroke();
    MouseButton Button();

    bool ReadWith(std::span<const Verb> verbs);
    void ReadTiming();
    void ReadAction();
    void Do(std::function<void(Stage&)> run, std::uint32_t milliseconds = 0);
    void Expect(std::function<std::string(const ScriptedRun&)> check);
    void Click(int times);

    void ReadArguments();
    void ReadUse();
    void ReadInclude();
    void ReadLines(std::string_view text);
    void ReadExpect();
    void ExpectFile();
    void ExpectPicture();
    void ExpectLoudness(bool audible);

    void ReadType();
    void ReadKey();
    void ReadHold();
    void ReadRelease();
    void ReadMove();
    void ReadClick();
    void ReadDouble();
    void ReadPress();
    void ReadWheel();
    void ReadStick();
    void ReadPicture();
    void ReadWait();
    void ReadFocus();
    void ReadClose();
    void Close();

    Script& script_;
    // Views the text being read and owns nothing, so it must not be used after that text is gone.
    std::string_view rest_;
    int line_ = 0, last_line_ = 0;        // last_line_: with an action
    std::uint32_t now_ = 0, period_ = 0;  // of the next action
    // Set by the script's own close, so that Read adds no second one.
    bool closes_ = false;
};

constexpr ScriptReader::Verb ScriptReader::kStatements[] = {
    {"arguments", &ScriptReader::ReadArguments},
    {"use", &ScriptReader::ReadUse},
    {"include", &ScriptReader::ReadInclude},
    {"expect", &ScriptReader::ReadExpect},
};

constexpr ScriptReader::Verb ScriptReader::kActions[] = {
    {"type", &ScriptReader::ReadType},       {"key", &ScriptReader::ReadKey},
    {"hold", &ScriptReader::ReadHold},       {"release", &ScriptReader::ReadRelease},
    {"move", &ScriptReader::ReadMove},       {"click", &ScriptReader::ReadClick},
    {"double", &ScriptReader::ReadDouble},   {"press", &ScriptReader::ReadPress},
    {"wheel", &ScriptReader::ReadWheel},     {"stick", &ScriptReader::ReadStick},
    {"picture", &ScriptReader::ReadPicture}, {"wait", &ScriptReader::ReadWait},
    {"focus", &ScriptReader::ReadFocus},     {"close", &ScriptReader::ReadClose},
};

void ScriptReader::Fail(const std::string& reason) const
{
    throw std::runtime_error(script_.name + ':' + std::to_string(line_) + ": " + reason);
}

std::string_view ScriptReader::Word()
{
    const std::string_view word = TakeWord(rest_);
    if (word.empty()) Fail("the line ends too early");
    return word;
}

int ScriptReader::Number()
{
    const std::string_view word = Word();
    const auto number = ParseNumber(word);
    if (!number) Fail('"' + std::string(word) + "\" is no number");
    return *number;
}

// Looks ahead on a copy. Only the end of the line means that there is no number; any other word
// that is no number fails.
std::optional<int> ScriptReader::OptionalNumber()
{
    std::string_view ahead = rest_;
    if (TakeWord(ahead).empty()) return {};
    return Number();
}

// Moves on only if the next word is the wanted one, so callers can try one word after another.
bool ScriptReader::Take(std::string_view word)
{
    std::string_view ahead = rest_;
    if (TakeWord(ahead) != word) return false;
    rest_ = ahead;
    return true;
}

std::string ScriptReader::Quoted()
{
    // From the first quote to the last, so quotes within the text need no escape: "say "hi"" gives
    // say "hi".
    const std::size_t first = rest_.find('"'), last = rest_.rfind('"');
    if (first == std::string_view::npos || first == last) Fail("a text stands in quotes");
    const std::string text(rest_.substr(first + 1, last - first - 1));
    rest_ = rest_.substr(last + 1);
    return text;
}

// Needs at least one word and puts single spaces between words, however many the script has.
std::string ScriptReader::Rest()
{
    std::string all(Word());
    while (!rest_.empty())
        if (const auto word = TakeWord(rest_); !word.empty()) all.append(" ").append(word);
    return all;
}

KeyStroke ScriptReader::Stroke()
{
    const std::string name = Rest();
    const auto stroke = FindKeyStroke(name);
    if (!stroke) Fail("there is no key \"" + name + '"');
    return *stroke;
}

MouseButton ScriptReader::Button()
{
    if (Take("right")) return MouseButton::Right;
    // The word may be left out, as left is the default.
    Take("left");
    return MouseButton::Left;
}

void ScriptReader::Read(std::string_view text)
{
    ReadLines(text);
    // A script without arguments still starts the program once.
    if (script_.starts.empty()) script_.starts.emplace_back();
    if (!closes_) {
        now_ += kClosingMs;
        period_ = 0;
        line_ = 0;
        Close();
    }
}

// Also called by ReadInclude in the middle of an outer call. The outer loop keeps its own lines,
// but rest_, line_ and the clock are shared.
void ScriptReader::ReadLines(std::string_view text)
{
    TextLines lines({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    while (const auto line = lines.Next()) {
        line_ = lines.Number();
        // A # ends the line even between quotes, so a quoted text cannot contain one.
        rest_ = line->substr(0, line->find('#'));
        std::string_view ahead = rest_;
        if (TakeWord(ahead).empty()) continue;
        // Statements are tried before the timing, so none of them can have a time.
        if (!ReadWith(kStatements)) {
            ReadTiming();
            ReadAction();
        }
        if (!TakeWord(rest_).empty()) Fail("too much in the line");
    }
}

bool ScriptReader::ReadWith(std::span<const Verb> verbs)
{
    for (const Verb& verb : verbs) {
        if (!Take(verb.name)) continue;
        (this->*verb.read)();
        return true;
    }
    return false;
}

// Without a time, an action comes where the last one left the clock: after "at 1000 key a", which
// lets go of the key at 1060, the next line begins at 1060. "at" sets the clock and may also turn
// it back, "after" moves it on, and "every" leaves it alone and sets a period for this line only.
void ScriptReader::ReadTiming()
{
    period_ = 0;
    if (Take("at")) {
        now_ = static_cast<std::uint32_t>(Number());
    } else if (Take("after")) {
        now_ += static_cast<std::uint32_t>(Number());
    } else if (Take("every")) {
        period_ = static_cast<std::uint32_t>(Number());
        if (period_ == 0) Fail("every 0 ms is too often");
    }
}

void ScriptReader::ReadAction()
{
    if (!ReadWith(kActions)) Fail('"' + Rest() + "\" is no action");
}

// Stores an action at the clock's time and then moves the clock on by the given milliseconds. A
// repeated action first comes after one whole period: with the clock at 2000, "every 500 key a"
// presses at 2500 and releases at 2560, each with a period of 500.
void ScriptReader::Do(std::function<void(Stage&)> run, std::uint32_t milliseconds)
{
    constexpr std::uint32_t kFirstMoment = 1;  // time has to move before anything is done
    // Only the first action of a line carries its number; the rest of a click or a typed text get
    // 0.
    const bool is_first = std::exchange(last_line_, line_) != line_;
    script_.actions.push_back(
        {std::max(now_ + period_, kFirstMoment), period_, is_first ? line_ : 0, std::move(run)});
    now_ += milliseconds;
}

// The check returns an empty string if all is as expected, otherwise what is wrong.
void ScriptReader::Expect(std::function<std::string(const ScriptedRun&)> check)
{
    script_.expectations.push_back({line_, std::move(check)});
}

void ScriptReader::ReadArguments()
{
    // Each such line adds a start of its own, even without any words after it.
    auto& arguments = script_.starts.emplace_back();
    while (!rest_.empty())
        if (const auto word = TakeWord(rest_); !word.empty()) arguments.emplace_back(word);
}

void ScriptReader::ReadUse()
{
    const std::string file(Word());
    const std::string_view name = TakeWord(rest_);
    // Without a second word the file keeps its name but not its folder: "use maps/a.dat" gives
    // a.dat.
    script_.files.emplace_back(
        file, name.empty() ? std::filesystem::path(file).filename().string() : std::string(name));
}

void ScriptReader::ReadInclude()
{
    const std::string name(Word());
    // Looked up in the script's folder, also when an included file includes another.
    std::ifstream file(script_.folder / name);
    if (!file) Fail("there is no file " + name);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    ReadLines(text);
    // The text dies with this method, and the outer ReadLines still looks at rest_ afterwards.
    rest_ = {};
}

// Exit code and messages are kept as plain values; the other kinds become checks on the finished
// run.
void ScriptReader::ReadExpect()
{
    if (Take("exit"))
        script_.expected_exit = Number();
    else if (Take("message"))
        script_.expected_messages.push_back(Quoted());
    else if (Take("file"))
        ExpectFile();
    else if (Take("picture"))
        ExpectPicture();
    else if (Take("sound"))
        ExpectLoudness(true);
    else if (Take("silence"))
        ExpectLoudness(false);
    else
        Fail('"' + Rest() + "\" cannot be expected");
}

void ScriptReader::ExpectFile()
{
    const std::string name(Word());
    const auto size = OptionalNumber();
    // The file is read when the check runs, not while the script is being read. Without a size it
    // is enough that the file exists.
    Expect([name, size](const ScriptedRun&) -> std::string {
        const auto file = platform::ReadFile(name);
        if (!file) return "there is no file " + name;
        if (!size || file->size() == static_cast<std::size_t>(*size)) return {};
        return name + " has " + std::to_string(file->size()) + " bytes, not " +
               std::to_string(*size);
    });
}

void ScriptReader::ExpectPicture()
{
    const std::string name(Word());
    const bool like = Take("like");
    if (!like && !Take("unlike")) Fail("pictures are like or unlike others");
    const std::string other(Word());
    std::optional<ScreenRegion> part;
    if (Take("in")) {
        part.emplace();
        // The order of the list is the order of the numbers in the script.
        for (int* number : {&part->x, &part->y, &part->width, &part->height}) *number = Number();
    }
    Expect([=](const ScriptedRun& run) -> std::string {
        // Reports a missing picture by name, where at() below would throw.
        for (const std::string& wanted : {name, other})
            if (!run.pictures.contains(wanted)) return "there is no picture " + wanted;
        const ScreenPicture& picture = run.pictures.at(name);
        const double difference =
            FindDifference(picture, run.pictures.at(other), part.value_or(picture.Whole()));
        // Of 640 by 480 pixels, 3072 may differ for pictures to be alike; one more makes them
        // unlike. Pictures of different sizes have a difference of 1 and so are unlike.
        if ((difference <= kAlike) == like) return {};
        return "of the pixels of " + name + " and " + other + ", " +
               std::to_string(difference * 100) + " per cent differ";
    });
}

void ScriptReader::ExpectLoudness(bool audible)
{
    const auto from = static_cast<std::uint32_t>(Number()),
               to = static_cast<std::uint32_t>(Number());
    Expect([=](const ScriptedRun& run) -> std::string {
        // The louder channel decides: sound on one side is enough to be heard, and silence must be
        // on both.
        const double loudness = std::max(run.Loudness(from, to, 0), run.Loudness(from, to, 1));
        if ((loudness >= kAudible) == audible) return {};
        return "the sound's loudness is " + std::to_string(loudness);
    });
}

// Characters that an American keyboard lacks come as text without a key.
void ScriptReader::ReadType()
{
    const std::string text = Quoted();
    for (std::size_t i = 0, length = 1; i < text.size(); i += length) {
        const auto continues_utf8 = [&](std::size_t at) { return (text[at] & 0xC0) == 0x80; };
        // Takes a whole UTF-8 character, as later bytes have the form 10xxxxxx: C3 A9 has length 2
        // and is sent as one text.
        for (length = 1; i + length < text.size() && continues_utf8(i + length);) ++length;
        if (const auto stroke = FindKeyStroke(text[i])) {
            // Down for one half of the time and up for the other, so that equal letters in a row
            // are separate strokes: "aa" presses at 0 and 50 and releases at 25 and 75.
            Do([=](Stage& stage) { stage.devices.PressKey(*stroke); }, kTypingMs / 2);
            Do([=](Stage& stage) { stage.devices.ReleaseKey(*stroke); }, kTypingMs / 2);
        } else {
            const std::string character = text.substr(i, length);
            Do([=](Stage& stage) { stage.devices.TypeText(character); }, kTypingMs);
        }
    }
}

void ScriptReader::ReadKey()
{
    const KeyStroke stroke = Stroke();
    Do([=](Stage& stage) { stage.devices.PressKey(stroke); }, kStrokeMs);
    // Takes no time, so the next line without a time follows at the moment of the release.
    Do([=](Stage& stage) { stage.devices.ReleaseKey(stroke); });
}

void ScriptReader::ReadHold()
{
    if (!Take("key")) Fail("only a key can be held; press holds a button");
    // The key stays down until a "release key" line.
    Do([stroke = Stroke()](Stage& stage) { stage.devices.PressKey(stroke); });
}

void ScriptReader::ReadRelease()
{
    if (Take("key"))
        return Do([stroke = Stroke()](Stage& stage) { stage.devices.ReleaseKey(stroke); });
    const MouseButton button = Button();
    // With a place given, the pointer goes there before the button is let go, which ends a drag.
    if (const auto x = OptionalNumber())
        Do([x = *x, y = Number()](Stage& stage) { stage.devices.MovePointer(x, y); });
    Do([=](Stage& stage) { stage.devices.ReleaseButton(button); });
}

void ScriptReader::ReadMove()
{
    const int x = Number(), y = Number();
    Do([=](Stage& stage) { stage.devices.MovePointer(x, y); });
}

// Moves the pointer to the place and clicks there. Each press carries its count, so the second of
// a double click says 2. A double click presses at 0 and 120 ms and releases at 60 and 180.
void ScriptReader::Click(int times)
{
    const MouseButton button = Button();
    ReadMove();
    for (int click = 1; click <= times; ++click) {
        Do([=](Stage& stage) { stage.devices.PressButton(button, click); }, kStrokeMs);
        Do([=](Stage& stage) { stage.devices.ReleaseButton(button); },
           click < times ? kStrokeMs : 0);
    }
}

void ScriptReader::ReadClick()
{
    Click(1);
}

void ScriptReader::ReadDouble()
{
    if (!Take("click")) Fail("only a click can be double");
    Click(2);
}

void ScriptReader::ReadPress()
{
    const MouseButton button = Button();
    // Reads the place and stores the move ahead of the press, both at the same time.
    ReadMove();
    Do([=](Stage& stage) { stage.devices.PressButton(button); });
}

void ScriptReader::ReadWheel()
{
    Do([notches = Number()](Stage& stage) { stage.devices.RollWheel(notches); });
}

void ScriptReader::ReadStick()
{
    // Any stick action, be it a button, the hat or the axes, marks the script as one that needs a
    // stick.
    script_.with_stick = true;
    if (Take("button")) {
        const int number = Number();
        const bool down = Take("down");
        if (!down && !Take("up")) Fail("a button goes down or up");
        return Do([=](Stage& stage) { stage.devices.SetStickButton(number, down); });
    }
    if (Take("hat")) {
        constexpr std::pair<std::string_view, int> kDirections[] = {{"up", SDL_HAT_UP},
                                                                    {"right", SDL_HAT_RIGHT},
                                                                    {"down", SDL_HAT_DOWN},
                                                                    {"left", SDL_HAT_LEFT},
                                                                    {"centre", SDL_HAT_CENTERED}};
        for (const auto& hat : kDirections)
            if (Take(hat.first))
                return Do([hat](Stage& stage) { stage.devices.SetStickHat(hat.second); });
        Fail("a hat goes up, right, down, left or to the centre");
    }
    // Braces evaluate from left to right, so the numbers go to axes 0, 1 and 2 in the order
    // written.
    const int axes[] = {Number(), Number(), Number()};
    Do([=](Stage& stage) {
        for (int axis = 0; axis < 3; ++axis) stage.devices.MoveStickAxis(axis, axes[axis]);
    });
}

void ScriptReader::ReadPicture()
{
    // Whether the picture is repeated is settled now, since period_ changes with the next line.
    Do([name = std::string(Word()), repeated = period_ != 0](Stage& stage) {
        std::string time = std::to_string(stage.now);
        // Repeated pictures need names of their own: at 500 ms "every" gives name-000500. The
        // zeros keep names in order of time up to six digits; longer times get none, as the
        // minimum keeps the count from going below zero.
        time.insert(0, 6 - std::min<std::size_t>(time.size(), 6), '0');
        stage.take_picture(repeated ? name + '-' + time : name);
    });
}

void ScriptReader::ReadWait()
{
    // Does nothing, but its timing moves the clock: "after 2000 wait" as the last line puts the
    // automatic closing 3000 ms after the action before.
    Do([](Stage&) {});
}

void ScriptReader::ReadFocus()
{
    const bool back = Take("back");
    if (!back && !Take("away")) Fail("the focus goes away or comes back");
    Do([back](Stage& stage) { stage.devices.SetFocus(back); });
}

void ScriptReader::ReadClose()
{
    if (!Take("window")) Fail("only the window can be closed");
    Close();
}

// Serves both the script's own "close window" and the closing that Read adds.
void ScriptReader::Close()
{
    closes_ = true;
    Do([](Stage& stage) { stage.devices.CloseWindow(); });
}

}  // namespace

// Throws std::runtime_error with the script's name and a line number if the text has a mistake.
// The text need only live as long as this call, for stored actions and checks hold copies of their
// words.
Script ReadScript(std::string_view text, const std::string& name,
                  const std::filesystem::path& folder)
{
    Script script;
    script.name = name;
    script.folder = folder;
    ScriptReader(script).Read(text);
    return script;
}
