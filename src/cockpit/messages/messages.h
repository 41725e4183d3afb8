// The messages that the local player reads over his scene, each in one of three places: the line,
// where others wait for their turn; notices, which replace each other; and the line he types.
//
// What is shown changes in the steps of the world; it is painted when the next frame is drawn.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "cockpit/text_sections.h"
#include "render/pixel_draw.h"
#include "world/reports.h"

enum MessagePlace : int { kMessageLine, kNoticePlace, kChatPlace, kMessagePlaces };

// The first byte of a message's template.
enum MessageKind : std::uint8_t {
    kEvent = 1,      // its own colour
    kSideEvent = 2,  // the colour of its side
    kNotice = 3,
    kQuestion = 4,  // stays longer, and no notice takes its place
    kOwnAct = 5,
    kOtherMessage = 6,
    kUrgentNotice = 7,
    kTypedLine = 8,
};

struct FlightMessage {
    std::int16_t id = -1;
    MessageKind kind = kOtherMessage;
    std::uint8_t color = 0;   // a code
    std::uint16_t voice = 0;  // of a line of the mission; 0 none
    std::uint8_t hours = 0, minutes = 0, seconds = 0;
    std::uint8_t age = 0;  // whole seconds in its place
    std::uint8_t times_shown = 0;
    std::uint8_t first = 0, length = 0;  // of the words in the text
    std::array<char, kLongestMessage> text{};

    bool IsThere() const { return id >= 0; }
    std::string_view GetWords() const { return {text.data() + first, length}; }
};

FlightMessage ComposeMessage(int id, const MessageArguments& arguments,
                             const MessageOrigin& origin);

MessagePlace GetPlace(MessageKind kind);
const FlightMessage& GetShownMessage(MessagePlace place);
void NoteTargetTask(int task);  // what the player was just told of his target

// ---- The log of events, in the order in which they were told

constexpr int kLogLength = 300;  // of what the player can read, and of a file

void ResetMessageLog();
void AddToMessageLog(const FlightMessage& message);
void WriteFullMessageLog();  // the part that has come to its end

// ---- Painting

void RepaintMessages(MessagePlace place);        // before the next frame
PixelWindow GetMessageArea(MessagePlace place);  // Draws some of a message's words at the cursor,
                                                 // in the colour that is set; the last part of a
// message gets its full stop.
void DrawMessagePart(std::string_view words, bool is_last);
