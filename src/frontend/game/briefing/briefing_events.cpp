// The course of a briefing: its events, its clock and its view.
#include <algorithm>
#include <cstdlib>
#include <limits>
#include <span>
#include <string_view>

#include "frontend/game/briefing/briefing_map.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_sound.h"
#include "profile/pilot_record.h"

BriefingMap briefing;

namespace {

// ---- The list of events

// How many numbers follow an event, by its type.
constexpr std::array<std::uint8_t, kBriefingEventTypes> kNumberCounts = {
    0, 0, 1, 0, 1, 1, 2, 2, 0, 1, 1, 1, 1, 1, 1, 1, 1, 0, 4, 4, 4, 4, 4, 4, 4, 4};

// Each slot for a highlight, and each for a tag, has an event type of its own.
bool IsSlotOf(int type, int first)
{
    return type >= first && type < first + kBriefingSlots;
}

// Brings the event's numbers into range. Returns false when it names what this mission doesn't
// have.
bool CorrectEvent(BriefingEvent& event)
{
    constexpr int kRamps = 5;
    auto& [first, second, third, ramp] = event.numbers;
    const auto index = static_cast<std::size_t>(first);
    if (event.type == kZoomMap) {
        first = std::max<std::int16_t>(first, 1);
        second = std::max<std::int16_t>(second, 1);
    }
    if (event.type == kShowTitle || event.type == kShowCaption) return index < kBriefingTexts;
    if (IsSlotOf(event.type, kHighlightGroup)) return index < selection.mission.groups.size();
    if (!IsSlotOf(event.type, kShowTag)) return true;
    if (ramp < 0 || ramp >= kRamps) ramp = 0;
    return index < kBriefingTexts;
}

// Reads events up to the end or to where the record is damaged. The list ends with an event that
// never comes.
std::vector<BriefingEvent> ReadEvents(const BriefingRecord& record)
{
    constexpr int kNever = std::numeric_limits<int>::max();
    std::vector<BriefingEvent> events;
    std::span<const std::int16_t> words = record.events;
    while (words.size() >= 2) {
        BriefingEvent event{words[0], words[1], {}};
        words = words.subspan(2);
        if (event.type < 0 || event.type >= kBriefingEventTypes || event.type == kEndOfBriefing)
            break;
        const std::size_t count = kNumberCounts[event.type];
        if (count > words.size()) break;
        std::ranges::copy(words.first(count), event.numbers.begin());
        words = words.subspan(count);
        if (CorrectEvent(event)) events.push_back(event);
    }
    events.push_back({kNever, kEndOfBriefing, {}});
    return events;
}

// ---- The clock

enum class Pace { Live, Silent };  // silent: everything is there at once, without a sound

void MoveView(MapPoint BriefingMap::View::*part, const BriefingEvent& event, Pace pace)
{
    const MapPoint point{event.numbers[0], event.numbers[1]};
    briefing.target.*part = point;
    if (pace == Pace::Silent) briefing.view.*part = point;
}

void PlayMapSound(std::string_view name, Pace pace)
{
    constexpr int kPriority = 127;
    if (pace == Pace::Live) PlayButtonSound(name, kPriority);
}

int GetFirstAge(Pace pace)
{
    constexpr int kFullyDrawn = 80;  // a highlight or a tag changes no more
    return pace == Pace::Live ? 0 : kFullyDrawn;
}

void ShowHighlight(const BriefingEvent& event, Pace pace)
{
    const auto group = static_cast<std::size_t>(event.numbers[0]);
    const bool kelmarin = selection.mission.groups[group].iff == Faction::Kelmarin;
    PlayMapSound(kelmarin ? "sfxTarget2" : "sfxTarget1", pace);
    briefing.highlights[event.type - kHighlightGroup] = {group, GetFirstAge(pace)};
}

void ShowTag(const BriefingEvent& event, Pace pace)
{
    const auto [text, x, y, ramp] = event.numbers;
    const auto index = static_cast<std::size_t>(text);
    if (!briefing.texts->tags[index].empty()) PlayMapSound("sfxText", pace);
    briefing.tags[event.type - kShowTag] = {index, {x, y}, ramp, GetFirstAge(pace)};
}

void RunEvent(const BriefingEvent& event, Pace pace)
{
    switch (event.type) {
        case kStopMark:
            briefing.stop_marked = true;
            break;
        case kClearTexts:
            briefing.texts_cleared = true;
            briefing.title_shown = false;
            briefing.caption.reset();
            break;
        case kShowTitle:
            briefing.title_shown = true;
            break;
        case kShowCaption:
            briefing.caption = static_cast<std::size_t>(event.numbers[0]);
            break;
        case kPanMap:
            MoveView(&BriefingMap::View::middle, event, pace);
            break;
        case kZoomMap:
            MoveView(&BriefingMap::View::zoom, event, pace);
            break;
        case kClearHighlights:
            briefing.highlights = {};
            break;
        case kClearTags:
            briefing.tags = {};
            break;
        default:
            if (IsSlotOf(event.type, kHighlightGroup)) ShowHighlight(event, pace);
            if (IsSlotOf(event.type, kShowTag)) ShowTag(event, pace);
    }
}

// An event that is listed after a later one has missed its time, and is skipped.
void StepBriefingEvents(Pace pace)
{
    briefing.stop_marked = briefing.texts_cleared = false;
    while (briefing.events[briefing.next_event].time <= briefing.clock) {
        const BriefingEvent& event = briefing.events[briefing.next_event++];
        if (event.time == briefing.clock) RunEvent(event, pace);
    }
    ++briefing.clock;
}

void ResetBriefing()
{
    briefing.view = briefing.target = {};
    briefing.title_shown = false;
    briefing.caption.reset();
    briefing.highlights = {};
    briefing.tags = {};
    briefing.clock = 0;
    briefing.next_event = 0;
    StepBriefingEvents(Pace::Silent);
}

// ---- The view

void ApproachValue(int& value, int target, int step)
{
    value += std::clamp(target - value, -step, step);
}

void ApproachPoint(MapPoint& point, const MapPoint& target, int step)
{
    ApproachValue(point.x, target.x, step);
    ApproachValue(point.y, target.y, step);
}

int GetDistance(const MapPoint& a, const MapPoint& b)
{
    return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
}

// Moves the view on toward its target, slower when it is nearly there. A small zoom changes slowly.
void EaseMapView()
{
    auto& [middle, zoom] = briefing.view;
    const auto& [target_middle, target_zoom] = briefing.target;
    const int zoom_step = zoom.x < 10 ? 1 : GetDistance(zoom, target_zoom) < 12 ? 2 : 8;
    ApproachPoint(zoom, target_zoom, zoom_step);

    const int units_per_pixel = BriefingMap::kFullZoom / zoom.x + 1;
    const int pixels = GetDistance(middle, target_middle) / units_per_pixel < 16 ? 2 : 4;
    ApproachPoint(middle, target_middle, pixels * units_per_pixel);
}

void AgeMarks()
{
    for (auto& highlight : briefing.highlights)
        if (highlight) ++highlight->age;
    for (auto& tag : briefing.tags)
        if (tag) ++tag->age;
}

// ---- Which briefing

void SetEmptyBriefing()
{
    constexpr int kEmptyLength = 200;
    static const MissionBriefing empty{};
    briefing.texts = &empty;
    briefing.waypoint = kFirstMapPoint;
    briefing.length = kEmptyLength;
    briefing.events = ReadEvents(empty.record);
}

void InitBriefingMap()
{
    briefing = {};
    SetEmptyBriefing();
}

// A team without a briefing keeps the empty one.
void LoadMissionBriefing()
{
    const int found = FindMissionBriefing();
    if (found < 0) return;
    const auto section = static_cast<std::size_t>(found);
    briefing.texts = &selection.mission.briefings[section];
    briefing.waypoint = kFirstMapPoint + section;
    briefing.length = briefing.texts->record.length;
    briefing.events = ReadEvents(briefing.texts->record);
}

}  // namespace

void StartBriefingMap()
{
    InitBriefingMap();
    LoadMissionBriefing();
    ResetBriefing();
}

void StopBriefingMap()
{
    InitBriefingMap();
}

void StepBriefingMap()
{
    if (!briefing.playing) return;
    EaseMapView();
    AgeMarks();
    if (briefing.clock < briefing.length)
        StepBriefingEvents(Pace::Live);
    else
        RestartBriefing();
}

void RestartBriefing()
{
    briefing.last_caption.reset();
    briefing.pages = 0;
    ResetBriefing();
}

// A stop is a mark, or the first tick with a text. After the last stop the briefing begins again.
void SkipToNextBriefingStop()
{
    const int from = briefing.clock;
    int ticks_with_text = 0;
    ResetBriefing();
    for (bool at_end = false; !at_end; StepBriefingEvents(Pace::Silent)) {
        at_end = briefing.events[briefing.next_event].type == kEndOfBriefing;
        if (briefing.texts_cleared) ticks_with_text = 0;
        if (briefing.title_shown || briefing.caption) ++ticks_with_text;
        const bool stops = briefing.stop_marked || ticks_with_text == 1;
        if (stops && briefing.clock >= from) return StepBriefingEvents(Pace::Live);
    }
    RestartBriefing();
}
