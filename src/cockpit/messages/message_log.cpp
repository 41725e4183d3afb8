// The events of the flight, to read again: the last 300 on a page over the message line, and all of
// them in files.
#include <algorithm>
#include <array>
#include <iostream>
#include <string>
#include <vector>

#include "cockpit/cockpit.h"
#include "cockpit/messages/messages.h"
#include "cockpit/pages/page_painting.h"
#include "platform/files.h"
#include "render/flight_display.h"
#include "render/text_output.h"

bool message_log_on = false;

namespace {

// Has room for more than the messages of one file (kLogLength): a full file is written only after
// the step, which may have added more.
constexpr int kLogRoom = 512;

struct {
    std::array<FlightMessage, kLogRoom> messages;
    int count = 0;       // of the whole flight
    int part_start = 0;  // the first message of the next file
} event_log;

const FlightMessage& GetLogged(int number)
{
    return event_log.messages[number % kLogRoom];
}

// ---- Files

// A hundred files at most; the last one grows.
void WriteLogFile(const std::string& text)
{
    constexpr std::string_view kLastName = "msglog99.txt";
    std::string name = platform::FindFreeName("msglog", ".txt");
    std::vector<std::uint8_t> file;
    if (name.size() > kLastName.size()) {
        name = kLastName;
        const auto old = platform::ReadFile(name);
        if (old.IsUnreadable()) {
            std::cerr << "Dravolis: " << old.fault << '\n';
            return;
        }
        file = old.value_or(file);
    }
    file.insert(file.end(), text.begin(), text.end());
    if (const auto saved = platform::WriteFile(name, file); !saved)
        std::cerr << "Dravolis: " << saved.fault << '\n';
}

void WriteMessages(int first, int end)
{
    std::string text;
    for (int i = first; i < end; ++i) {
        const FlightMessage& message = GetLogged(i);
        text.append(message.GetWords()).append("\t");
        text.append(std::to_string(message.hours)).append(":");
        text.append(std::to_string(message.minutes)).append(":");
        text.append(std::to_string(message.seconds)).append("\n");
    }
    if (!text.empty()) WriteLogFile(text);
}

}  // namespace

void ResetMessageLog()
{
    event_log.count = event_log.part_start = 0;
    message_log_on = false;
}

void AddToMessageLog(const FlightMessage& message)
{
    if (event_log.count - event_log.part_start == kLogLength) {
        event_log.part_start += kLogLength;
        if (message_log_on) WishFor(FlightWish::FullMessageLog);
    }
    event_log.messages[event_log.count++ % kLogRoom] = message;
}

void WriteFullMessageLog()
{
    WriteMessages(event_log.part_start - kLogLength, event_log.part_start);
}

void WriteMessageLog()
{
    WriteMessages(event_log.part_start, event_log.count);
}

// ---- The page

namespace {

// "1:02:07 ", without hours " 2:07 ".
void DrawTimeStamp(const FlightMessage& message, int right, int y)
{
    const bool has_hours = message.hours > 0;
    SetTextColor(kGreyText);
    SetTextPos(right - GetTextWidth(has_hours ? "00:00:00 " : "00:00 "), y);
    if (has_hours) {
        DrawNumber(message.hours, 2, 1);
        DrawGlyph(':');
    }
    DrawNumber(message.minutes, 2, has_hours ? 2 : 1);
    DrawGlyph(':');
    DrawNumber(message.seconds, 2, 2);
}

// Visits the rows of all messages that can be read, the newest first. A long message has several.
template <class Visit>
int VisitRows(int width, const Visit& visit)
{
    int row = 0;
    for (int age = 0; age < std::min(event_log.count, kLogLength); ++age) {
        const FlightMessage& message = GetLogged(event_log.count - 1 - age);
        SetTextColor(message.color);
        std::string_view rest = message.GetWords();
        do {
            const std::string_view words = TakeRow(rest, width);
            visit(row++, message, words, rest.empty());
        } while (!rest.empty());
    }
    return row;
}

}  // namespace

bool DrawMessageLogPage(PageVisit& page)
{
    const PixelWindow box = page.GetInside();
    FrameBox(page, box, flight_display.background_index);
    const int row_height = text_state.font->line_height + 2, rows = CountRows(box, row_height);
    const int width = box.right - box.left - GetTextWidth(".00:00:00 ");
    page.Scroll(VisitRows(width, [](auto&&...) {}), rows, true);
    SetTextShadowColor(kDarkText);
    text_state.shadow_on = true;
    VisitRows(width, [&](int row, const FlightMessage& message, std::string_view words, bool last) {
        if (row < page.first_row || row >= page.first_row + rows) return;
        const int y = box.top + (row - page.first_row) * row_height;
        SetTextPos(box.left, y);
        DrawMessagePart(words, last);
        if (last) DrawTimeStamp(message, box.right, y);
    });
    return true;
}
