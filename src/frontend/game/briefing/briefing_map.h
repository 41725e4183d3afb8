// The briefing of the pilot's team: a map of the selected mission that pans, zooms, marks flight
// groups and writes, by a list of events and a clock that goes on by one with each frame.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "frontend/ui/rects.h"
#include "world/mission/mission_file.h"

void StartBriefingMap();
void StopBriefingMap();  // lets go of the mission's texts
void StepBriefingMap();  // with every frame; does nothing while it pauses
void RestartBriefing();  // and so does a briefing that is over
void SkipToNextBriefingStop();

// At the left top of the rectangle, and cut where that ends.
void DrawBriefingMap(const ScreenRect& place);
ScreenRect GetCaptionRect(const ScreenRect& place);

struct MapPoint {
    int x = 0, y = 0;
    friend bool operator==(const MapPoint&, const MapPoint&) = default;
};

struct BriefingEvent {
    int time, type;
    std::array<std::int16_t, 4> numbers;
};

// Only briefing_events.cpp changes it, but for the playing flag and what was shown.
struct BriefingMap {
    const MissionBriefing* texts;  // captions and tags
    std::size_t places;            // which of the groups' waypoints
    int length;                    // ticks
    std::vector<BriefingEvent> events;

    bool playing = true;
    int clock = 0;
    std::size_t next_event = 0;
    bool stop_marked = false, texts_cleared = false;  // by the last tick

    struct View {
        MapPoint middle;
        MapPoint zoom{32, 32};  // 256 is a pixel a unit
    };
    View view, target;

    bool title_shown = false;  // it only counts as a stop
    std::optional<std::size_t> caption;

    // Their ages are in ticks that the map has played since.
    struct Highlight {
        std::size_t group;
        int age;
    };
    struct Tag {
        std::size_t text;
        MapPoint place;
        int ramp, age;
    };
    std::array<std::optional<Highlight>, kBriefingSlots> highlights;
    std::array<std::optional<Tag>, kBriefingSlots> tags;

    // What the player has read so far.
    std::optional<std::size_t> last_caption;
    int pages = 0;
};
extern BriefingMap briefing;
