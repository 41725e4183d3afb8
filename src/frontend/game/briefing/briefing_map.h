// The briefing of the pilot's team: a map of the selected mission that pans, zooms, marks flight
// groups and shows texts, by a list of events and a clock that advances by one with each frame.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "frontend/ui/rects.h"
#include "world/mission/mission_file.h"

// ---- briefing_events.cpp

void StartBriefingMap();
// Lets go of the mission's texts.
void StopBriefingMap();
// Advances the briefing by one frame, unless it is paused.
void StepBriefingMap();
// Starts the briefing from its beginning, as also happens when it is over.
void RestartBriefing();
void SkipToNextBriefingStop();

// ---- briefing_draw.cpp

// Draws the map from the top left of the rectangle, cut at its edges, and counts the pages read.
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

// Only briefing_events.cpp changes this state, except for `playing` and what the player has read.
struct BriefingMap {
    const MissionBriefing* texts;  // captions and tags
    std::size_t waypoint;          // of each flight group, at which it is drawn
    int length;                    // ticks
    std::vector<BriefingEvent> events;

    bool playing = true;
    int clock = 0;
    std::size_t next_event = 0;
    bool stop_marked = false, texts_cleared = false;  // by the last tick

    static constexpr int kFullZoom = 256;  // a unit of the map is as large as a pixel
    struct View {
        MapPoint middle;
        MapPoint zoom{32, 32};
    };
    View view, target;

    bool title_shown = false;  // never drawn: a title only counts as a stop
    std::optional<std::size_t> caption;

    // The age of a highlight or a tag is the number of ticks played since it appeared.
    struct Highlight {
        std::size_t group;
        int age;
    };
    struct Tag {
        std::size_t text;
        MapPoint place;
        int color_ramp, age;
    };
    std::array<std::optional<Highlight>, kBriefingSlots> highlights;
    std::array<std::optional<Tag>, kBriefingSlots> tags;

    // What the player has read so far.
    std::optional<std::size_t> last_caption;
    int pages = 0;
};
extern BriefingMap briefing;
