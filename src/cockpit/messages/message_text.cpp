// From a template and its arguments to the words that a player reads.
#include <algorithm>

#include "cockpit/flight_texts.h"
#include "cockpit/messages/messages.h"
#include "render/text_output.h"
#include "world/message_numbers.h"
#include "world/world.h"

namespace {

std::string_view GetTemplate(int id)
{
    return GetFlightText(TextSection::Messages, id);
}

// Fills message.text from its current length onwards. It keeps references to both the message and
// the arguments, so it must not outlive them; ComposeMessage uses it as a temporary.
class MessageWriter {
public:
    MessageWriter(FlightMessage& message, const MessageArguments& arguments)
        : message_(message), arguments_(arguments)
    {
    }

    // A star stands for a text, an ampersand for a number, whose digits the next byte limits.
    void AddTemplate(std::string_view text)
    {
        // The byte after an ampersand is the count itself, not a digit character, and stepping
        // over it keeps it out of the words. An ampersand at the very end has no such byte and is
        // copied as it is.
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (text[i] == '*')
                AddArgument();
            else if (text[i] == '&' && i + 1 < text.size())
                AddNumber(static_cast<std::uint16_t>(TakeArgument().word), text[++i]);
            else
                Add(text[i]);
        }
    }

private:
    const MessageArgument& TakeArgument()
    {
        // A template with more placeholders than arguments gets this default for the rest. It is
        // static because a reference to it is returned.
        static const MessageArgument kNone;
        return next_ < std::size(arguments_.list) ? arguments_.list[next_++] : kNone;
    }
    void AddArgument()
    {
        const MessageArgument& argument = TakeArgument();
        // An argument that is no text holds the id of another message. Its words are copied
        // plainly, so stars and ampersands in them aren't filled in.
        if (!argument.is_text) return AddWords(GetTemplate(argument.word));
        // Names bring their colours with them; a message has its own.
        std::string_view text = argument.text;
        // An escape takes two bytes, the code and its colour. The minimum covers a text that ends
        // right after the code.
        for (std::size_t escape; (escape = text.find(kColorEscape)) != text.npos;) {
            AddWords(text.substr(0, escape));
            text.remove_prefix(std::min(escape + 2, text.size()));
        }
        AddWords(text);
    }
    void AddWords(std::string_view words)
    {
        for (const char c : words) Add(c);
    }
    void AddNumber(unsigned value, int places)
    {
        // Power starts at the highest place allowed, at most 10000, enough for 16 bits. With three
        // places, 42 starts at 100, skips that zero and gives "42"; for 0 the last place counts as
        // begun, so "0" is written.
        unsigned power = 1;
        for (int place = 1; place < std::min(places, 5); ++place) power *= 10;
        for (bool begun = false; power > 0; value %= power, power /= 10) {
            const unsigned digit = std::min(value / power, 9u);  // 9 when the number is too large
            begun |= digit > 0 || power == 1;
            if (begun) Add(static_cast<char>('0' + digit));
        }
    }
    void Add(char c)
    {
        // Words beyond the room in the message are dropped silently.
        if (message_.length < message_.text.size()) message_.text[message_.length++] = c;
    }

    FlightMessage& message_;
    const MessageArguments& arguments_;
    std::size_t next_ = 0;
};

void StampTime(FlightMessage& message)
{
    const bool ends = world.mission.final_period;  // then the time that is left counts
    // With zero hours, the log page shows only minutes and seconds.
    message.hours = ends ? 0 : world.clock.hours;
    message.minutes = ends ? world.time_limit.minutes : world.clock.minutes;
    message.seconds = ends ? world.time_limit.seconds : world.clock.seconds;
}

// Takes the mark of the kind and the digit of a colour off the front of the text.
void TakeMarks(FlightMessage& message, int side)
{
    constexpr char kColors[] = {0,           kRedText,   0,
                                kYellowText, kGreenText, kDimBlueText,
                                kGreyText,   kGreenText, kRedText};  // by kind
    constexpr char kEventColors[] = {kRedText, kGreenText, kBlueText, kYellowText};
    constexpr char kSideColors[] = {kGreenText,  kRedText, kBlueText,
                                    kYellowText, kRedText, kYellowText};
    // Only the start and the length move; the characters stay where they are in the text.
    const auto skip = [&message] {
        ++message.first;
        --message.length;
    };
    const auto mark = static_cast<std::uint8_t>(message.text[0]);
    if (mark >= kEvent && mark <= kTypedLine) {
        message.kind = static_cast<MessageKind>(mark);
        skip();
    }
    message.color = kColors[message.kind];
    // A side outside the table gets the first colour, green.
    if (message.kind == kSideEvent)
        message.color = kSideColors[side >= 0 && side < std::ssize(kSideColors) ? side : 0];
    // Checked again because taking off the mark may have left no words to read a digit from.
    if (message.kind != kEvent || message.length == 0) return;
    // The value is unsigned, so a character below '0' wraps to a large number and fails the next
    // test. A '2' turns the text blue and is removed, while a '7' stays as part of the words.
    const unsigned digit = message.GetWords()[0] - '0';
    if (digit >= std::size(kEventColors)) return;
    message.color = kEventColors[digit];
    skip();
}

}  // namespace

FlightMessage ComposeMessage(int id, const MessageArguments& arguments, const MessageOrigin& origin)
{
    constexpr int kMissionWords[] = {kMessageMissionText, kMessageColouredMissionText};
    FlightMessage message;
    message.id = static_cast<std::int16_t>(id);
    MessageWriter(message, arguments).AddTemplate(GetTemplate(id));
    // Marks are taken after the template is filled in, so a mark brought by an argument at the
    // very front counts too. An empty message has no first byte to examine.
    if (message.length > 0) TakeMarks(message, origin.side);
    if (std::ranges::count(kMissionWords, id))
        message.voice = static_cast<std::uint16_t>(origin.tag);
    StampTime(message);
    return message;
}
