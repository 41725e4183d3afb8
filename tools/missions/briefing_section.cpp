/*
 * Compiles a briefing section into the mission's next free briefing: its teams, length and texts,
 * and a stream of 16-bit words for the events. CompileBriefing sends each line to one of two key
 * tables, by whether it begins with a time, and the handlers write through BriefingWork, which
 * keeps the current time and the number of words used. Checks on the briefing as a whole follow
 * the lines. The end mark comes last, because it changes the time that those checks look at.
 */
#include <algorithm>
#include <span>

#include "base/text_lines.h"
#include "sections.h"

namespace {

constexpr int kBriefingTicks = 24;     // a second
constexpr int kLongestBriefing = 400;  // seconds
constexpr int kFarthest = 32767;
// Later than an event can be, for 400 seconds are 9600 ticks, and still within 16 bits.
constexpr std::int16_t kEndTime = 9999;

// Events are written one after the other, each as its time, its type and the type's numbers.
class BriefingWork {
public:
    BriefingWork(MissionBriefing& written, const MissionNames& mission_names)
        : briefing(written), names(mission_names)
    {
    }

    MissionBriefing& briefing;
    const MissionNames& names;

    // Ten seconds become 240 ticks. Several events may share a time, but a time may not be less
    // than the one before.
    void StartTime(int seconds)
    {
        const int time = seconds * kBriefingTicks;
        if (time < time_) throw Mistake{"events must stand in the order of their times"};
        time_ = time;
    }
    // A pan to 100, -50 at 2 seconds becomes the words 48, kPanMap, 100, -50.
    void Add(int type, std::initializer_list<int> numbers = {})
    {
        Write(time_);
        Write(type);
        for (int number : numbers) Write(number);
    }
    bool HasEvents() const { return used_ > 0; }
    // Times do not fall, so the last one speaks for the rest. With a length of 240 ticks an event
    // at 240 is too late. This must be asked before End, which sets the time to 9999.
    bool IsCutShort() const { return time_ >= briefing.record.length; }
    void End()
    {
        time_ = kEndTime;
        Add(kEndOfBriefing);
    }
    // Takes the first empty place and returns its number for the event to store. Equal texts are
    // not shared: the same title twice fills two places.
    int AddText(std::array<std::string, kBriefingTexts>& texts, std::string text) const
    {
        const auto free = std::find(texts.begin(), texts.end(), std::string());
        if (free == texts.end()) throw Mistake{"a briefing has at most 32 of these texts"};
        *free = text.empty() ? " " : std::move(text);  // an empty one would leave its place free
        return static_cast<int>(free - texts.begin());
    }

private:
    void Write(int word)
    {
        // The end mark is a time and a type. Two words are held back for it, so End finds room
        // even when the events have used up the rest.
        constexpr int kEndWords = 2;
        const int room = time_ == kEndTime ? kBriefingWords : kBriefingWords - kEndWords;
        if (used_ >= room) throw Mistake{"the briefing has too many events"};
        briefing.record.events[used_++] = static_cast<std::int16_t>(word);
    }

    int time_ = 0, used_ = 0;
};

// Titles and captions draw on the same list of places.
int TakeCaption(BriefingWork& work, Line& line)
{
    return work.AddText(work.briefing.captions, line.TakeText(kLongestCaption));
}

const Keys<BriefingWork>& GetEventKeys()
{
    static const Keys<BriefingWork> keys = {
        {"stop", [](BriefingWork& b, Line&) { b.Add(kStopMark); }},
        {"clear", [](BriefingWork& b, Line&) { b.Add(kClearTexts); }},
        {"title", [](BriefingWork& b, Line& l) { b.Add(kShowTitle, {TakeCaption(b, l)}); }},
        {"caption", [](BriefingWork& b, Line& l) { b.Add(kShowCaption, {TakeCaption(b, l)}); }},
        {"page",
         [](BriefingWork& b, Line& l) {
             // The stop and the caption get the same time, with the stop first.
             b.Add(kStopMark);
             b.Add(kShowCaption, {TakeCaption(b, l)});
         }},
        {"pan",
         [](BriefingWork& b, Line& l) {
             const int x = l.TakeNumber(-kFarthest, kFarthest);
             b.Add(kPanMap, {x, l.TakeNumber(-kFarthest, kFarthest)});
         }},
        {"zoom",
         [](BriefingWork& b, Line& l) {
             const int zoom = l.TakeNumber(1, kFarthest);
             b.Add(kZoomMap, {zoom, zoom});
         }},
        {"mark",
         [](BriefingWork& b, Line& l) {
             // Slots count from 1 in the source and from 0 in the event's type: "mark 3" writes
             // kHighlightGroup + 2.
             const int slot = l.TakeNumber(1, kBriefingSlots) - 1;
             b.Add(kHighlightGroup + slot, {b.names.TakeGroup(l)});
         }},
        {"unmark", [](BriefingWork& b, Line&) { b.Add(kClearHighlights); }},
        {"tag",
         [](BriefingWork& b, Line& l) {
             const int slot = l.TakeNumber(1, kBriefingSlots) - 1;
             const int text = b.AddText(b.briefing.tags, l.TakeText(kLongestTag));
             const int x = l.TakeNumber(-kFarthest, kFarthest);
             const int y = l.TakeNumber(-kFarthest, kFarthest);
             b.Add(kShowTag + slot, {text, x, y, l.TakeCode(names::kRamp)});
         }},
        {"untag", [](BriefingWork& b, Line&) { b.Add(kClearTags); }},
    };
    return keys;
}

const Keys<BriefingWork>& GetBriefingKeys()
{
    static const Keys<BriefingWork> keys = {
        {"for",
         [](BriefingWork& b, Line& l) {
             std::uint8_t flags[kTeams] = {};
             b.names.TakeTeams(l, flags);
             // Joined with |=, so that a second "for" line adds its teams to those of the first.
             for (int team = 0; team < kTeams; ++team) b.briefing.for_team[team] |= flags[team];
         }},
        {"length",
         [](BriefingWork& b, Line& l) {
             // The line gives at least one second, so a length of 0 can mean that the line is
             // missing.
             b.briefing.record.length =
                 static_cast<std::int16_t>(l.TakeNumber(1, kLongestBriefing) * kBriefingTicks);
         }},
        {"caption-text",
         [](BriefingWork& b, Line& l) {
             const int number = l.TakeNumber(0, kBriefingTexts - 1);
             l.TakeText(b.briefing.captions[number], kLongestCaption);
         }},
        {"tag-text",
         [](BriefingWork& b, Line& l) {
             const int number = l.TakeNumber(0, kBriefingTexts - 1);
             l.TakeText(b.briefing.tags[number], kLongestTag);
         }},
        {"bytes", [](BriefingWork& b, Line& l) { WriteRecordBytes(l, b.briefing.record); }},
    };
    return keys;
}

// Refuses a briefing of which nobody would see all events.
void ExpectAudience(const BriefingWork& work)
{
    if (std::ranges::count(work.briefing.for_team, 0) == kTeams)
        throw Mistake{"nobody gets this briefing: it needs a line \"for\""};
    // Asked before IsCutShort, which with a length of 0 would call even an event at time 0 too
    // late.
    if (work.briefing.record.length == 0) throw Mistake{"the briefing needs a line \"length\""};
    if (work.IsCutShort()) throw Mistake{"the briefing begins again before its last event"};
}

// A team sees only its last briefing.
void ExpectNewTeams(const MissionBriefing& briefing, std::span<const MissionBriefing> earlier_ones)
{
    for (const MissionBriefing& earlier : earlier_ones)
        for (int team = 0; team < kTeams; ++team)
            if (briefing.for_team[team] && earlier.for_team[team])
                throw Mistake{"team " + std::to_string(team) + " has a briefing already"};
}

}  // namespace

// A line that begins with a time is an event.
void CompileBriefing(Section& section, MissionWork& work)
{
    section.heading.ExpectEnd();
    if (work.briefings == kBriefings) throw Mistake{"a mission has at most eight briefings"};
    BriefingWork briefing(work.mission.briefings[work.briefings++], work.names);
    // Mistakes of earlier sections are in the same list, so the count tells whether this section
    // adds its own.
    const std::size_t earlier_mistakes = work.mistakes.size();
    for (Line& line : section.lines)
        Attempt(line, work.mistakes, [&] {
            // "10 clear" is an event at 10 seconds, while "length 60" goes to the other table.
            const bool is_event = ParseNumber(line.Peek()->text).has_value();
            if (is_event) briefing.StartTime(line.TakeNumber(0, kLongestBriefing));
            ReadLine(line, "an event", is_event ? GetEventKeys() : GetBriefingKeys(), briefing);
        });
    // A faulty line may be the very "for" or "length" that would be missed here, so the audience
    // is checked when the section's lines were without mistakes.
    if (work.mistakes.size() == earlier_mistakes && briefing.HasEvents()) ExpectAudience(briefing);
    // This briefing is the last one begun and is left out, or it would clash with its own teams.
    ExpectNewTeams(briefing.briefing, std::span(work.mission.briefings).first(work.briefings - 1));
    briefing.End();
}
