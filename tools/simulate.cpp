// simulate MISSION.ZUN [--minutes N] [--seed N] [--step TICKS] [--keys SCRIPT]
//
// Flies a mission without pictures, as fast as it can, and writes down what happens. Without keys
// computer pilots fly all craft. A script puts a player into the first seat; its lines are a time
// in seconds and what his hands do from then on:
//     12.5 key t          a flight key: the character, or the number of its code
//     13 steer 40 -20     the stick, -128 to 127 each way
//     14 buttons 1        1 fires, 2 is the second button
#include <cstring>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <optional>
#include <sstream>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "base/text_lines.h"
#include "platform/files.h"
#include "platform/hash.h"
#include "profile/settings.h"
#include "support/simulation_reports.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

struct Options {
    std::filesystem::path mission, keys;
    int minutes = 30, seed = 1, step_ticks = 29;

    // Naming a script is what puts a player into the mission; Begin and Fly both ask here.
    bool HasPlayer() const { return !keys.empty(); }
};

// ---- What a player's hands do

struct Action {
    int tick;
    // The full state of the hands from this tick on, not just what changed.
    FlightInput input;
};

// Takes the input of the action before and changes what this line names, so a steer line keeps the
// buttons and a buttons line keeps the stick. Only the key is cleared each time.
FlightInput ReadAction(std::istream& line, FlightInput input)
{
    std::string what, key;
    int x = 0, y = 0;
    input.key = 0;
    line >> what;
    // A missing or unreadable value makes the condition false too, so such a line ends in the same
    // error as an unknown action.
    if (what == "key" && line >> key) {
        // A single character stands for itself, even a digit: 5 is the code 53, while 27 is the
        // number 27.
        const auto code = key.size() == 1 ? std::optional<int>(key[0]) : ParseNumber(key);
        if (!code) throw std::runtime_error("the script has a key \"" + key + "\"");
        input.key = static_cast<std::uint8_t>(*code);
    } else if (what == "steer" && line >> x >> y) {
        input.x = static_cast<std::int8_t>(x);
        input.y = static_cast<std::int8_t>(y);
    } else if (what == "buttons" && line >> x) {
        input.buttons = static_cast<std::uint8_t>(x);
    } else {
        throw std::runtime_error("the script has an action \"" + what + "\"");
    }
    return input;
}

std::vector<Action> ReadScript(const std::filesystem::path& file)
{
    std::vector<Action> actions;
    std::ifstream in(file);
    if (!in) throw std::runtime_error("cannot read " + file.string());
    FlightInput input;
    for (std::string text; std::getline(in, text);) {
        if (text.empty() || text.front() == '#') continue;
        std::istringstream line(text);
        double seconds = 0;
        if (!(line >> seconds))
            throw std::runtime_error("the script has a line without a time: " + text);
        input = ReadAction(line, input);
        // Fractions of a tick are cut off. The actions stay in the order of the file, and
        // FeedInput looks only at the first, so the times should rise from line to line.
        actions.push_back({static_cast<int>(seconds * kTicksPerSecond), input});
    }
    return actions;
}

// Gives the world one input a step. A key is pressed in one of them, stick and buttons stay.
void FeedInput(std::vector<Action>& actions, FlightInput& held, int tick)
{
    held.key = 0;
    // At most one action is taken a step. A second one that is due in the same step waits for the
    // next, so two key presses at the same time both get their turn.
    if (!actions.empty() && actions.front().tick <= tick) {
        held = actions.front().input;
        actions.erase(actions.begin());
    }
    // Goes to seat 0, the one that Begin sets flying. An input is given for every step, also when
    // nothing changed.
    InsertTimedInput(0, tick, held);
}

// ---- What happens

std::string GetGroupName(int group)
{
    return std::string(GetText(world.groups[group].name));
}

std::string GetCraftName(int row)
{
    if (!GetCraft(row)) return "something";
    const CraftTypeRecord& type = GetCraftType(world.craft[row]);
    return GetGroupName(world.objects[row].flight_group) + ' ' +
           std::to_string(world.craft[row].number) + " (" + type.short_name + ')';
}

// Compares the world with what it was a step ago.
class Chronicle {
public:
    // To be called once after each step. The removal counts are renewed only after all groups are
    // noted, because NameLost finds a lost craft by comparing with the old ones.
    void Note()
    {
        NoteMessages();
        for (int group = 0; group < world.header.group_count; ++group) NoteGroup(group);
        NoteGoals();
        for (int row = 0; row < kCraftRows; ++row)
            removals_[row] = world.craft[row].removal_counted;
    }

private:
    static std::ostream& BeginLine()
    {
        // 125 seconds are written as 2:05. The fill goes back to a blank at the end since the
        // stream keeps it, and the next line's minutes would otherwise be padded with zeros.
        return std::cout << std::setw(3) << GetMissionClock() / 60 << ':' << std::setfill('0')
                         << std::setw(2) << GetMissionClock() % 60 << std::setfill(' ') << "  ";
    }

    void NoteMessages()
    {
        for (const std::string& line : simulation_reports)
            if (line.starts_with("message")) BeginLine() << line << '\n';
        // Reports of other kinds are dropped here as well. Without this the messages would be
        // written again after every step.
        simulation_reports.clear();
    }

    // Names the craft that was removed since the last step, and who hit it last.
    std::string NameLost(int group) const
    {
        // Looks for a row of this group whose count rose since the last step, and names the first
        // one found. If there is none, the group's name alone has to do.
        for (int row = 0; row < kCraftRows; ++row)
            if (world.craft[row].removal_counted > removals_[row] &&
                world.objects[row].flight_group == group) {
                const int shooter = world.craft[row].last_shooter;
                return GetCraftName(row) +
                       (IsCraft(shooter) ? ", last hit by " + GetCraftName(shooter) : "");
            }
        return GetGroupName(group);
    }

    void NoteGroup(int group)
    {
        static constexpr struct {
            GroupEvent event;
            const char* text;
        } kEvents[] = {
            {kEventArrived, "arrived"},
            {kEventDestroyed, "destroyed"},
            {kEventLostAboard, "lost aboard a carrier"},
            {kEventAttacked, "attacked"},
            {kEventCaptured, "captured"},
            {kEventIdentified, "identified"},
            {kEventBoarded, "boarded"},
            {kEventDisabled, "disabled"},
            {kEventCompletedMission, "finished"},
            {kEventLeftByHyperspace, "jumped away"},
            {kEventAboardHome, "docked"},
            {kEventAboardSecondHome, "docked"},
            {kEventAboardCaptorsHome, "docked"},
            {kEventOrderedHome, "ordered home"},
            {kEventGaveUp, "gave up"},
            {kEventCarriedOut, "carried away"},
        };
        const FlightGroupStats& now = world.group_stats[group];
        for (const auto& [event, text] : kEvents) {
            // Only a rise is reported, and once a step however large it is: when two more craft
            // arrive together, a single line gives the new total, such as "arrived, 3 of 6".
            if (now.counters[event] <= stats_[group].counters[event]) continue;
            BeginLine() << (event == kEventDestroyed ? NameLost(group) : GetGroupName(group))
                        << ": " << text << ", " << now.counters[event] << " of "
                        << now.counters[kEventInAll] << '\n';
        }
        stats_[group] = now;
    }

    void NoteGoals()
    {
        static constexpr const char* kSets[] = {"primary", "prevent", "bonus"};
        // Indexed by the value of GoalOutcome, so the words must stand in the order of its values;
        // the names above follow the set numbers in the same way.
        static constexpr const char* kOutcomes[] = {"undecided", "complete", "failed"};
        for (int team = 0; team < kTeams; ++team)
            for (int set = 0; set < kGoalSets; ++set) {
                const GoalOutcome now = world.mission.outcome[team][set];
                if (now != outcomes_[team][set])
                    BeginLine() << "team " << team << ": " << kSets[set] << " goals "
                                << kOutcomes[static_cast<int>(now)] << '\n';
                outcomes_[team][set] = now;
            }
    }

    // What the last call of Note saw. All of it starts at zero, so the first call reports whatever
    // has already been counted by then.
    std::array<FlightGroupStats, kFlightGroups> stats_{};
    std::array<std::uint8_t, kCraftRows> removals_{};
    GoalOutcome outcomes_[kTeams][kGoalSets] = {};
};

// ---- The flight

void Begin(const Options& options)
{
    platform::DataRoots roots = platform::FindDataRoots();
    // There the game finds the mission by its bare name.
    roots.base = std::filesystem::absolute(options.mission).parent_path();
    platform::SetDataRoots(roots);
    if (std::string fault = LoadPlans("paiplan"); !fault.empty()) throw std::runtime_error(fault);
    ResolveBuiltinPlans();

    // The state has 16 bits, so seeds that differ by 65536 begin the same: 65537 is the same as 1.
    world.random.state = static_cast<std::uint16_t>(options.seed);
    world.session_player_count = options.HasPlayer();
    world.fire_timing_flag = 1;
    if (options.HasPlayer()) world.players[0].state = PlayerState::Flying;
    MissionState& mission = world.mission;
    mission.difficulty = Difficulty::Medium;
    mission.collisions = mission.ai_opponents = mission.craft_waves = mission.warhead_knock = 1;
    mission.time_limit = kPlannedTimeLimit;
    // Gets the bare file name, which works because the base root was set to the mission's folder
    // above. As with LoadPlans, an empty answer means success.
    const std::string fault = SetupMission(options.mission.filename().string(), true);
    if (!fault.empty()) throw std::runtime_error(fault);
    LoadNeededModels();
    CreateInitialFlightGroups();
}

std::uint64_t HashWorld()
{
    // The hash is taken over the saved copy, so the world has to be saved first; otherwise it
    // would describe an earlier state.
    SaveWorld();
    return platform::HashBytes(GetSavedWorld());
}

void Fly(const Options& options)
{
    std::vector<Action> actions;
    // Read before Begin, so a faulty script ends the run before anything is loaded.
    if (options.HasPlayer()) actions = ReadScript(options.keys);
    FlightInput held;
    Begin(options);
    Chronicle chronicle;
    // Notes what the setup itself brought about, before the first step.
    chronicle.Note();
    const int end = options.minutes * 60 * kTicksPerSecond;
    flight_clock.server_frame_step = options.step_ticks;
    // Ends at the time limit or as soon as the mission is over. The last step is not shortened, so
    // the flight may run past the end by less than one step.
    while (flight_clock.last_sim_tick < end && !world.mission.over) {
        const int target = flight_clock.last_sim_tick + options.step_ticks;
        // The input carries the tick that the step leads to and has to be in place before
        // WorldStep runs.
        if (options.HasPlayer()) FeedInput(actions, held, target);
        WorldStep(target);
        chronicle.Note();
    }
    // Always sixteen digits with leading zeros, so the checksums of two runs can be compared as
    // text.
    std::cout << "checksum " << std::hex << std::setw(16) << std::setfill('0') << HashWorld()
              << '\n';
}

bool ReadOptions(int argc, char** argv, Options& options)
{
    for (int i = 1; i < argc; ++i) {
        const std::string_view word = argv[i];
        // An option at the very end has no value, fits none of the branches for options and is
        // refused because of its dash. A second mission name is refused there too.
        const bool has_value = i + 1 < argc;
        if (word == "--keys" && has_value) {
            options.keys = argv[++i];
        } else if (word == "--minutes" && has_value) {
            options.minutes = std::atoi(argv[++i]);
        } else if (word == "--seed" && has_value) {
            options.seed = std::atoi(argv[++i]);
        } else if (word == "--step" && has_value) {
            options.step_ticks = std::atoi(argv[++i]);
        } else if (word.starts_with('-') || !options.mission.empty()) {
            return false;
        } else {
            options.mission = word;
        }
    }
    // A step may last from kShortestStep up to one second, both included.
    return !options.mission.empty() && options.step_ticks >= kShortestStep &&
           options.step_ticks <= kTicksPerSecond;
}

}  // namespace

int main(int argc, char** argv)
{
    Options options;
    if (!ReadOptions(argc, argv, options)) {
        std::cerr
            << "simulate MISSION.ZUN [--minutes N] [--seed N] [--step TICKS] [--keys SCRIPT]\n"
               "Flies a mission without pictures and writes down what happens.\n";
        return 2;
    }
    // Faults in the script, the plans or the mission all arrive here as exceptions and give 1,
    // while a wrong command line gives 2.
    try {
        Fly(options);
    } catch (const std::exception& error) {
        std::cerr << "simulate: " << error.what() << '\n';
        return 1;
    }
    return 0;
}
