/*
 * Turns a simulated battle into a list of events that tests can check and people can read. Fly
 * moves the mission on by single seconds, and around each of them Note compares the counters of
 * the groups with those it saw last and enters what has risen. Follow flies until expected events
 * have come in order, Count counts one of them, and Tell writes the list and the state of the
 * craft, which Follow also returns when it fails.
 */
#include "support/flight_story.h"

#include <algorithm>
#include <sstream>

#include "base/bytes.h"
#include "support/test_mission.h"
#include "world/world.h"

namespace {

// The events that are told. Those that mean that something can no longer happen are left out.
constexpr struct {
    // Also the index of the counter in a group's statistics.
    GroupEvent event;
    const char* text;
} kEvents[] = {
    {kEventArrived, "arrived"},
    {kEventAttacked, "attacked"},
    {kEventDisabled, "disabled"},
    {kEventBoardedOther, "boarded another"},
    {kEventBoarded, "boarded"},
    {kEventCaptured, "captured"},
    {kEventDestroyed, "destroyed"},
    {kEventOrderedHome, "ordered home"},
    {kEventGaveUp, "gave up"},
    {kEventCompletedMission, "finished"},
    {kEventLeftByHyperspace, "jumped out"},
    {kEventAboardHome, "docked"},
    {kEventAboardSecondHome, "docked"},
    {kEventAboardCaptorsHome, "docked"},
    {kEventCarriedOut, "carried out"},
};

void TellCraft(std::ostream& out, int row)
{
    const SpaceObject& object = world.objects[row];
    const CraftRecord& craft = world.craft[row];
    // Members count from 0 and are told from 1. The int{...} conversions here and below keep small
    // integer types from being printed as characters.
    out << row << ' ' << GetText(world.groups[object.flight_group].name) << ' ' << craft.member + 1
        << ": " << world.plans[craft.plan].name << ", manoeuvre "
        << static_cast<int>(craft.manoeuvre) << '/' << int{craft.manoeuvre_phase} << ", target ";
    // Words below kObjectRows are rows of objects; the others are points of the route, told by
    // their distance from the start point.
    if (craft.target_word < kObjectRows)
        out << craft.target_word;
    else
        out << "waypoint " << craft.target_word - kStartPointWord;
    // The world's y axis runs against the one that is told, hence the minus.
    out << ", at " << object.position.x / kUnitsPerPlace << ' '
        << -object.position.y / kUnitsPerPlace << ' ' << object.position.z / kUnitsPerPlace
        << ", speed " << world.extensions[row].speed << ", state " << static_cast<int>(craft.state)
        << ", shield " << craft.front_shield << ", hull " << craft.hull_damage << '/'
        << craft.hull_strength << ", lasers " << craft.laser_hits << '/' << craft.lasers_fired
        << ", warheads " << int{craft.warhead_hits} << '/' << int{craft.warheads_fired} << '\n';
}

}  // namespace

void FlightStory::Fly(int seconds)
{
    // Looks before each second and once after the last, so an event gets the time of the first
    // look after it, up to a second late.
    for (int i = 0; i < seconds; ++i) {
        Note();
        FlySeconds(1);
    }
    Note();
}

std::string FlightStory::Follow(const std::vector<std::string>& expected, int seconds)
{
    // Events noted before the call count as well, since the search begins at the front of the
    // list.
    std::size_t found = 0, looked_at = 0;
    for (int second = 0; found < expected.size(); ++second) {
        // Flies at most seconds + 1 steps before it gives up.
        if (second > seconds) return "no \"" + expected[found] + "\" after\n" + Tell();
        Fly(1);
        // Other events may come between: for A and B expected, the list A, C, B makes found 1, 1
        // and 2. An event serves for one expectation at most.
        for (; looked_at < events_.size() && found < expected.size(); ++looked_at)
            found += events_[looked_at] == expected[found];
    }
    return {};
}

int FlightStory::Count(const std::string& event) const
{
    return static_cast<int>(std::ranges::count(events_, event));
}

void FlightStory::Note()
{
    // Events seen in the same look are entered by group and then by their order in kEvents, not by
    // when they happened within the second. Expectations given to Follow have to allow for that.
    for (int group = 0; group < world.header.group_count; ++group) {
        for (const auto& [event, text] : kEvents) {
            const int now = world.group_stats[group].counters[event];
            int& counted = counted_[group][event];
            // A counter that rose by 2 gives two entries.
            for (; counted < now; ++counted) {
                events_.push_back(std::string(GetText(world.groups[group].name)) + ' ' + text);
                times_.push_back(GetMissionClock());
            }
            // Taking over the lower value lets a later rise be told again: 1, 0, 1 gives two
            // entries.
            counted = now;  // a counter can also go back
        }
    }
}

std::string FlightStory::Tell() const
{
    std::ostringstream out;
    for (std::size_t i = 0; i < events_.size(); ++i)
        out << times_[i] << " s: " << events_[i] << '\n';
    out << GetMissionClock() << " s:\n";
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row)) TellCraft(out, row);
    return out.str();
}
