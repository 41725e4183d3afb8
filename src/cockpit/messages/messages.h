// The messages that the local player reads over the scene. Each has one of three places: the
// message line, for which others queue; the notice, which the next one replaces (players can switch
// these "priority messages" off); and the chat line that the player is typing.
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
    kEvent = 1,      // A digit after the mark may choose its colour.
    kSideEvent = 2,  // It has the colour of the side that it is about.
    kNotice = 3,
    kQuestion = 4,  // It stays longer, and only an urgent notice replaces it.
    kOwnAct = 5,
    kOtherMessage = 6,
    kUrgentNotice = 7,
    kTypedLine = 8,
};

struct FlightMessage {
    std::int16_t id = -1;
    MessageKind kind = kOtherMessage;
    std::uint8_t color = 0;   // a colour code of render/text_output.h
    std::uint16_t voice = 0;  // the sound slot of a mission's spoken line; 0: none
    std::uint8_t hours = 0, minutes = 0, seconds = 0;
    std::uint8_t age = 0;  // whole seconds in its place
    std::uint8_t times_shown = 0;
    std::uint8_t first = 0, length = 0;  // of the words in the text
    std::array<char, kLongestMessage> text{};

    bool IsThere() const { return id >= 0; }
    std::string_view GetWords() const { return {text.data() + first, length}; }
};

// message_text.cpp: Fills a template with its arguments and stamps the message with the time.
FlightMessage ComposeMessage(int id, const MessageArguments& arguments,
                             const MessageOrigin& origin);

// ---- messages.cpp: what is shown

const FlightMessage& GetShownMessage(MessagePlace place);
// Notes the task that the player was just told for the target, so that only a change is told again.
void NoteTargetTask(int task);

// ---- message_log.cpp: the log of events, in the order in which they were told

constexpr int kLogLength = 300;  // messages on the log page, and in one file

void ResetMessageLog();
void AddToMessageLog(const FlightMessage& message);
void WriteFullMessageLog();  // Writes the last complete kLogLength messages to a file.

// ---- message_view.cpp: painting

void RepaintMessages(MessagePlace place);        // Has the place painted anew with the next frame.
PixelWindow GetMessageArea(MessagePlace place);  // Returns its rectangle in the pages' buffer.
// Draws some of a message's words at the cursor, in the current colour. The last part of a message
// gets its full stop.
void DrawMessagePart(std::string_view words, bool is_last);
