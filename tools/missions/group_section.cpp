/*
 * Compiles a group section into a flight group record and the texts of its goals. CompileGroup
 * appends a record with defaults, sorts the lines so that those others build on come first, and
 * runs each through a table of keys. Small functions such as Code, Number and Point make the
 * handlers for plain fields; larger ones deal with orders, goals and alternatives. The handlers
 * share a GroupWork, whose counters tell when a list begins and which order or goal a following
 * line belongs to. Checks that need the finished record come at the end.
 */
#include <algorithm>
#include <set>

#include "base/bytes.h"
#include "base/text_lines.h"
#include "sections.h"
#include "world/mission/formations.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"

namespace {

constexpr int kLongestCargo = 16;  // a craft carries no more, though the record has room

// A group that is being written. After "like", the first line of a list clears what was copied.
struct GroupWork {
    // These refer into the mission's vectors, so no group may be added while a GroupWork is in
    // use.
    FlightGroupRecord& record;
    std::array<GoalText, kGroupGoals>& texts;
    MissionWork& work;
    int order = -1, goal = -1;  // the ones that the next lines belong to
    // They count lines of this section and not what "like" brought, so a 0 tells the first line of
    // a list to clear the copy.
    int orders = 0, goals = 0, roles = 0, alternatives = 0;  // written so far

    const MissionNames& Names() const { return work.names; }
};
using GroupKeys = Keys<GroupWork>;
using Field = std::uint8_t FlightGroupRecord::*;

// Cuts to eight bits without a check; the range has to be settled before, as by the limits given
// to TakeNumber.
std::uint8_t Byte(int value)
{
    return static_cast<std::uint8_t>(value);
}

// ---- Keys that fill one field

auto Code(Field field, const NameList& names)
{
    // The list is held by reference, so it must live as long as the key table, which is static.
    return [field, &names](GroupWork& group, Line& line) {
        group.record.*field = Byte(line.TakeCode(names));
    };
}
auto Number(Field field, int least = 0)
{
    return [=](GroupWork& group, Line& line) {
        group.record.*field = Byte(line.TakeNumber(least, 255));
    };
}
auto Flag(Field field)
{
    return [=](GroupWork& group, Line&) { group.record.*field = 1; };
}
// Splits a time over two fields: 150 seconds become 2 minutes and 30 seconds.
auto Time(Field minutes, Field seconds)
{
    return [=](GroupWork& group, Line& line) {
        const int time = line.TakeSeconds();
        group.record.*minutes = Byte(time / 60);
        group.record.*seconds = Byte(time % 60);
    };
}
auto Pair(TriggerPair FlightGroupRecord::*pair)
{
    return
        [=](GroupWork& group, Line& line) { group.record.*pair = TakePair(line, group.Names()); };
}
// Takes one to N codes. They are gathered aside first, so a wrong word leaves the record as it
// was, and the places not named become 0, which also clears a list copied by "like".
template <std::size_t N>
auto CodeList(std::uint8_t (FlightGroupRecord::*field)[N], const NameList& names)
{
    return [field, &names](GroupWork& group, Line& line) {
        std::uint8_t codes[N] = {};
        std::size_t count = 0;
        do {
            if (count == N) throw Mistake{"only " + std::to_string(N) + " of these fit"};
            codes[count++] = Byte(line.TakeCode(names));
        } while (!line.AtEnd());
        std::copy_n(codes, N, group.record.*field);
    };
}
// Group numbers start at 0, so the 1 beside the number is what sets group 0 apart from an empty
// place.
auto HomeGroup(int place)
{
    return [=](GroupWork& group, Line& line) {
        group.record.departure[place] = {Byte(group.Names().TakeGroup(line)), 1};
    };
}

// ---- Places

void SetPoint(FlightGroupRecord& record, int point, int x, int y, int z)
{
    // The callers keep coordinates within 32767 either way, so they fit 16 bits. Setting a point
    // also switches it on.
    record.waypoint_x[point] = static_cast<std::int16_t>(x);
    record.waypoint_y[point] = static_cast<std::int16_t>(y);
    record.waypoint_z[point] = static_cast<std::int16_t>(z);
    record.waypoint_on[point] = 1;
}

// A height left out is 0. x and y are read in statements of their own, because C++ does not fix
// the order in which the arguments of a call are evaluated.
auto Point(int point)
{
    return [=](GroupWork& group, Line& line) {
        constexpr int kFarthest = 32767;
        const int x = line.TakeNumber(-kFarthest, kFarthest);
        const int y = line.TakeNumber(-kFarthest, kFarthest);
        SetPoint(group.record, point, x, y, line.TakeNumberOr(0, -kFarthest, kFarthest));
    };
}

// Sets the first point from the line and gives the others its x and y, at height 0. "map" fills
// the points of all briefings this way, and "map3" sets the third alone; as "map" is sorted ahead,
// the single ones can replace parts of it.
auto MapPoints(int first, int count)
{
    return [=](GroupWork& group, Line& line) {
        FlightGroupRecord& record = group.record;
        // "here" takes x and y from the start point, which is why GetTurn puts "start" before
        // "map".
        if (line.Skip("here")) {
            if (!record.waypoint_on[0]) throw Mistake{"\"here\" needs a start"};
            SetPoint(record, first, record.waypoint_x[0], record.waypoint_y[0], 0);
        } else {
            Point(first)(group, line);
        }
        for (int i = first + 1; i < first + count; ++i)
            SetPoint(record, i, record.waypoint_x[first], record.waypoint_y[first], 0);
    };
}

// ---- Who they are

// Of buoys and other markers the game makes only one for a group.
std::uint8_t TakeWaveSize(Line& line, int craft_code, int default_size)
{
    // A size left out is the caller's default. That default is tested too, so a marker listed as
    // an alternative in a group of three needs its own size of 1.
    const int size = line.TakeNumberOr(default_size, 1, 255);
    if (size > 1 && object_types[GetTypeOfCraftCode(craft_code)].object_class == kStationaryClass)
        throw Mistake{"a group can have only one of these"};
    return Byte(size);
}

// Without a size the wave has one craft. "alt" lines fall back on this size, so they are sorted
// after it.
void SetCraft(GroupWork& group, Line& line)
{
    const int craft = TakeCraft(line, 0);
    group.record.craft_code = Byte(craft);
    group.record.wave_size = TakeWaveSize(line, craft, 1);
}

void AddAlternative(GroupWork& group, Line& line)
{
    FlightGroupRecord& record = group.record;
    // The first "alt" line drops the choices copied by "like". Later ones add to the list.
    if (group.alternatives == 0) {
        std::ranges::fill(record.craft_choices, 0);
        std::ranges::fill(record.choice_wave_size, 0);
        std::ranges::fill(record.choice_waves, 0);
    }
    if (group.alternatives == std::ssize(record.craft_choices))
        throw Mistake{"only ten of these fit"};
    const int craft = TakeCraft(line);
    // Counted after the craft was read, so a line with an unknown craft takes up no place.
    const int place = group.alternatives++;
    record.craft_choice_mode = ChoiceMode::List;
    record.craft_choices[place] = Byte(craft);
    // Size and waves left out come from the group itself: with a wave size of 3 and waves of 2, a
    // bare "alt" craft gets 3 and 2. So "craft" and "waves" must have been read before.
    record.choice_wave_size[place] = TakeWaveSize(line, craft, record.wave_size);
    record.choice_waves[place] = Byte(line.TakeNumberOr(record.waves, 0, 255));
}

void SetChoice(GroupWork& group, Line& line)
{
    group.record.craft_choice_mode = Byte(line.TakeCode(names::kChoice));
    // The "alt" lines are sorted ahead of "choice", so their count is complete here wherever they
    // stand in the source.
    if (group.alternatives && group.record.craft_choice_mode != ChoiceMode::List)
        throw Mistake{"with \"alt\" lines the choice is \"list\""};
}

void SetStatus(GroupWork& group, Line& line)
{
    group.record.status = Byte(line.TakeCode(names::kStatus));
    // A second status left out is set to 0, or one copied by "like" would remain.
    group.record.status_2 = line.AtEnd() ? 0 : Byte(line.TakeCode(names::kStatus));
}

void SetFormation(GroupWork& group, Line& line)
{
    group.record.formation = Byte(line.TakeNumber(0, kFormations - 1));
    group.record.spacing = Byte(line.TakeNumberOr(0, 0, 255));
}

// The source counts craft from 1 and the record from 0, so "player 1 2" stores member 1. A
// player_group of 0 means that no player flies here, so the line cannot give it.
void SetPlayer(GroupWork& group, Line& line)
{
    group.record.player_group = Byte(line.TakeNumber(1, 255));
    group.record.player_member = Byte(line.TakeNumberOr(1, 1, 255) - 1);
}

void SetSpecialCraft(GroupWork& group, Line& line)
{
    // An alternative may have a larger wave than the group itself, and the special craft may be
    // any member of the largest. This relies on "craft" and "alt" having been read.
    const int largest_wave =
        std::max(group.record.wave_size, std::ranges::max(group.record.choice_wave_size));
    group.record.random_special = line.Skip("random");
    // Stored from 0, so "special 3" becomes 2. With "random" no number is read and the field is 0.
    group.record.special_member =
        group.record.random_special ? 0 : Byte(line.TakeNumber(1, largest_wave) - 1);
    SetText(group.record.special_cargo, line.TakeText(kLongestCargo));
}

// A role is kept as four letters: one for whose it is, and three for the role itself.
void AddRole(GroupWork& group, Line& line)
{
    constexpr int kMostRoles = 4, kRoleLetters = 4;
    // The first "role" line clears the roles that "like" copied.
    if (group.roles == 0) std::ranges::fill(group.record.designations, '\0');
    if (group.roles == kMostRoles) throw Mistake{"a group has at most four roles"};
    // Returns the code that the list has for the word, or throws with the list's kind in the
    // message.
    const auto take = [&](const NameList& names) {
        const Word word = line.Take("a word");
        const auto code = names.Find(word.text);
        if (!code)
            throw Mistake{"there is no " + std::string(names.kind) + " \"" + word.text + '"'};
        return std::string(*code);
    };
    const std::string who = take(names::kWho), role = take(names::kRole);
    // Copies four letters without an ending zero; the second role goes to letters 4 to 7.
    std::copy_n((who + role).c_str(), kRoleLetters,
                group.record.designations + kRoleLetters * group.roles++);
}

void SetCarrier(GroupWork& group, Line& line)
{
    // The flag goes with the number because a 0 here can be the first group.
    group.record.mothership = Byte(group.Names().TakeGroup(line));
    group.record.from_mothership = 1;
}

void SetArrival(GroupWork& group, Line& line)
{
    const TriggerPairs condition = TakeCondition(line, group.Names());
    group.record.arrival_a = condition.first;
    group.record.arrival_b = condition.second;
    group.record.arrival_or = condition.either;
}

// A picture at infinity: no craft, and a place on a face of the sky instead of a start.
void SetSky(GroupWork& group, Line& line)
{
    constexpr int kPictures = 17, kFarthest = 7;
    constexpr int kMinusBit = 8;  // the game reads four bits of a place
    FlightGroupRecord& record = group.record;
    // The placeholder is let through because "like" may have copied it from another picture in the
    // sky.
    if (record.craft_code && record.craft_code != kBackdropPlaceholder)
        throw Mistake{"a picture in the sky has no craft"};
    record.craft_code = kBackdropPlaceholder;
    constexpr int kRoom = kLastMissionBackdrop - kFirstMissionBackdrop + 1;
    // This group is in the mission already and has just got its code, so it is part of the count,
    // and kRoom itself is still allowed.
    if (std::ranges::count(group.work.mission.groups, record.craft_code,
                           &FlightGroupRecord::craft_code) > kRoom)
        throw Mistake{"a mission has at most " + std::to_string(kRoom) + " pictures in the sky"};
    record.wave_size = 0;
    // A picture has no use for the usual meaning of these fields: the status holds its number, and
    // the start point's z holds the face of the sky.
    record.status = Byte(line.TakeNumber(0, kPictures - 1));
    record.waypoint_z[0] = static_cast<std::int16_t>(line.TakeCode(names::kFace));
    const auto take_place = [&] {
        const int place = line.TakeNumber(-kFarthest, kFarthest);
        // The sign is a bit of its own: 3 stays 3, and -3 becomes 8 + 3 = 11.
        return static_cast<std::int16_t>(place < 0 ? kMinusBit - place : place);
    };
    record.waypoint_x[0] = take_place();
    // The second place is stored negated after that step, so 3 becomes -3 and -3 becomes -11.
    record.waypoint_y[0] = static_cast<std::int16_t>(-take_place());
}

// ---- Orders

void TakeOrder(GroupWork& group, Line& line, int place)
{
    constexpr int kFullSpeed = 10;
    // Set before the line is read, so that "target" lines below a faulty order do not bring up a
    // second mistake about a missing order.
    group.order = place;
    // Built aside and stored at the end, so a faulty line leaves the order in the record
    // unchanged.
    MissionOrder order{};
    order.code = Byte(line.TakeCode(names::kOrder));
    order.speed = kFullSpeed;
    // "count" and "place" share a byte, and so do "times" and "deliver".
    const auto set = [](std::uint8_t& field, int value) {
        // "count 3 place ..." is refused because the byte is no longer 0. A field that was given 0
        // still counts as free.
        if (field) throw Mistake{"this would replace another number of the order"};
        field = Byte(value);
    };
    std::set<std::string> words;
    while (!line.AtEnd()) {
        // What stands here is a key, since the branches below take their values along. Lower case
        // makes "Speed" and "speed" one word.
        if (const std::string word = LowerCase(line.Peek()->text); !words.insert(word).second)
            throw Mistake{'"' + word + "\" stands here already"};
        if (line.Skip("speed")) {
            order.speed = Byte(line.TakeNumber(0, kFullSpeed));
        } else if (line.Skip("count")) {
            set(order.count, line.TakeNumber(0, 255));
        } else if (line.Skip("times")) {
            set(order.second_count, line.TakeNumber(0, 255));
        } else if (line.Skip("place")) {
            const Word word = line.Take("a place");
            const auto escort_place = names::FindEscortPlace(word.text);
            if (!escort_place) throw Mistake{"there is no place \"" + word.text + "\""};
            set(order.count, *escort_place);
        } else if (line.Skip("deliver")) {
            // Stored one higher, so that 0 can mean no delivery: group 0 becomes 1. The check for
            // drop-off below depends on this.
            const int delivered = group.Names().TakeGroup(line);
            set(order.second_count, delivered + 1);
            // Whether the delivered group arrives by itself cannot be known yet, for it may stand
            // further down. CompileMission looks at this list after the last section.
            group.work.deliveries.push_back({line.number, delivered});
        } else if (line.Skip("top")) {
            const int speed = line.TakeNumber(0, kMostCoarse);
            // A speed of 3 would be divided down to 0, the same as no top speed given, so it is
            // refused. Above that the division rounds down: 83 becomes 16, as 80 does.
            if (speed > 0 && speed < kCoarseStep) throw Mistake{"a top speed is at least 5"};
            order.top_speed = Byte(speed / kCoarseStep);
        } else if (line.Skip("remark")) {
            line.TakeText(order.remark);
        } else {
            throw Mistake{"an order has no \"" + line.Take("").text + "\""};
        }
    }
    if (order.code == kDropOffOrder && !order.second_count)
        throw Mistake{"drop-off needs a group to deliver"};
    group.record.orders[place] = order;
}

void AddOrder(GroupWork& group, Line& line)
{
    // The first "order" line clears the three ordinary orders that "like" may have copied. The
    // signal order lies behind them and stays.
    if (group.orders == 0) std::fill_n(group.record.orders, kSignalOrder, MissionOrder{});
    if (group.orders == kSignalOrder) throw Mistake{"a group has at most three orders"};
    // The count goes up even if the line turns out faulty, so the next order takes the following
    // place.
    TakeOrder(group, line, group.orders++);
    constexpr int kHoldAgain = 28;  // after another order, 0 would say that no more follow
    MissionOrder& order = group.record.orders[group.order];
    // The first order may keep 0, for there it is a real order and not the end of the list.
    if (group.order > 0 && order.code == 0) order.code = kHoldAgain;
}

struct TargetPair {
    Target a{}, b{};
    std::uint8_t either = 1;  // also for a single target, for the empty one never matches
};
// Reads one target, or two joined by "or" or "and". With "and" either becomes 0, so both must fit.
TargetPair TakeTargets(GroupWork& group, Line& line)
{
    if (group.order < 0) throw Mistake{"this line belongs below an order"};
    TargetPair pair;
    pair.a = TakeTarget(line, group.Names());
    if (line.Skip("or")) {
        pair.b = TakeTarget(line, group.Names());
    } else if (line.Skip("and")) {
        pair.b = TakeTarget(line, group.Names());
        pair.either = 0;
    }
    return pair;
}

void SetTarget(GroupWork& group, Line& line)
{
    const auto [a, b, either] = TakeTargets(group, line);
    MissionOrder& order = group.record.orders[group.order];
    // An order has one "target" line. "target" is among the keys that may be repeated in a
    // section, since each order can have its own, so a second one below the same order is caught
    // here.
    if (order.kind_a) throw Mistake{"the order has a target already"};
    order.kind_a = a.kind, order.value_a = a.value;
    order.kind_b = b.kind, order.value_b = b.value;
    order.either = either;
}

// Fills the second pair of targets of the order in the same way as SetTarget fills the first.
void SetElseTarget(GroupWork& group, Line& line)
{
    const auto [a, b, either] = TakeTargets(group, line);
    MissionOrder& order = group.record.orders[group.order];
    if (order.else_kind_a) throw Mistake{"the order has an \"else\" already"};
    order.else_kind_a = a.kind, order.else_value_a = a.value;
    order.else_kind_b = b.kind, order.else_value_b = b.value;
    order.else_either = either;
}

// ---- Goals

void AddGoal(GroupWork& group, Line& line)
{
    // The first "goal" line clears the copied goals together with their texts, which would
    // otherwise stand below the wrong goals.
    if (group.goals == 0) {
        std::fill_n(group.record.group_goals, kGroupGoals, GroupGoal{});
        group.texts = {};
    }
    if (group.goals == kGroupGoals) throw Mistake{"a group has at most eight goals"};
    group.goal = group.goals++;
    GroupGoal goal{};
    goal.goal_set = Byte(line.TakeCode(names::kSet));
    goal.condition = Byte(line.TakeCode(names::kCondition));
    // The amount may be left out, so the next word is looked at first and taken if the list knows
    // it. "points", "within" and "for" must follow in this order.
    if (const Word* next = line.Peek(); next && names::kAmount.Find(next->text))
        goal.amount = Byte(line.TakeCode(names::kAmount));
    if (line.Skip("points")) goal.points = static_cast<std::int8_t>(line.TakeNumber(-128, 127));
    if (line.Skip("within")) {
        const int seconds = line.TakeSeconds();
        // The limit is stored in steps of 5 seconds: 90 becomes 18, and 21:15 is 1275 seconds, or
        // 255, the largest a byte holds.
        if (seconds % kCoarseStep || seconds > kMostCoarse)
            throw Mistake{"a time limit goes in steps of 5 seconds up to 21:15"};
        goal.time_limit = Byte(seconds / kCoarseStep);
    }
    if (!line.Skip("for")) throw Mistake{"a goal ends with \"for\" and its teams"};
    group.Names().TakeTeams(line, goal.for_team);
    group.record.group_goals[group.goal] = goal;
}

auto GoalLine(int field)
{
    return [=](GroupWork& group, Line& line) {
        if (group.goal < 0) throw Mistake{"this line belongs below a goal"};
        line.TakeText(group.texts[group.goal][field], kLongestGoalText);
    };
}

// Copies an earlier group's record and goal texts but keeps this group's own name. It replaces the
// whole record, so it has to run before the other lines.
void Imitate(GroupWork& group, Line& line)
{
    const int other = group.Names().TakeGroup(line);
    const int own = static_cast<int>(group.work.mission.groups.size()) - 1;
    // Groups further down are not compiled yet, and the last one in the list is this group itself.
    if (other >= own) throw Mistake{"a group can only be like one further up"};
    const FlightGroupRecord before = group.record;
    group.record = group.work.mission.groups[other];
    std::ranges::copy(before.name, group.record.name);
    group.texts = group.work.mission.group_texts[other];
}

// Needs the finished record, since craft, wave and player come from different lines or from
// "like".
void CheckSeat(const FlightGroupRecord& group)
{
    if (!group.player_group) return;
    if (GetCraftTypeRow(GetTypeOfCraftCode(group.craft_code)) == kNoCraftType)
        throw Mistake{"a player needs a craft to fly"};
    // The member counts from 0, so in a wave of 2 the members 0 and 1 pass, and 2 is reported as
    // craft 3.
    if (group.player_member >= group.wave_size)
        throw Mistake{"the player flies craft " + std::to_string(group.player_member + 1) +
                      " of a wave of " + std::to_string(group.wave_size)};
}

// After a point whose next one is not set, craft turn back to the first. way1 is the start if it is
// not set itself.
void CheckRoute(const FlightGroupRecord& group)
{
    const auto is_set = [&](int way) { return group.waypoint_on[kFirstRoutePoint + way - 1] != 0; };
    // Begins at 3 because way2 can follow a missing way1, for which the start stands in. With
    // way1, way2 and way4 set, way4 is refused.
    for (int way = 3; way <= kLastRoutePoint - kFirstRoutePoint + 1; ++way)
        if (is_set(way) && !is_set(way - 1))
            throw Mistake{"way" + std::to_string(way) + " is never reached without way" +
                          std::to_string(way - 1)};
}

// Ties each key to its handler. A new key that may stand more than once in a group also needs a
// place in kAddingKeys, or its second line is reported as a repeat.
GroupKeys MakeGroupKeys()
{
    using R = FlightGroupRecord;
    GroupKeys keys = {
        {"like", Imitate},
        {"craft", SetCraft},
        {"waves", Number(&R::waves)},
        {"team", [](GroupWork& g, Line& l) { g.record.team = Byte(g.Names().TakeTeam(l)); }},
        {"side", Code(&R::iff, names::kSide)},
        {"rank", Code(&R::ai_rank, names::kRank)},
        {"difficulty", Code(&R::difficulty, names::kDifficulty)},
        {"formation", SetFormation},
        {"markings", Number(&R::markings)},
        {"status", SetStatus},
        {"player", SetPlayer},
        {"only-with-player", Flag(&R::player_only)},

        {"warhead", Code(&R::warhead_code, names::kWarhead)},
        {"beam", Code(&R::beam_code, names::kBeam)},
        {"countermeasure", Code(&R::countermeasure, names::kCountermeasure)},
        {"warheads", CodeList(&R::warhead_choices, names::kWarhead)},
        {"beams", CodeList(&R::beam_choices, names::kBeam)},
        {"countermeasures", CodeList(&R::countermeasure_choices, names::kCountermeasure)},
        {"choice", SetChoice},
        {"alt", AddAlternative},

        {"start", Point(0)},
        {"start1", Point(1)},
        {"start2", Point(2)},
        {"start3", Point(3)},
        {"meet", Point(kMeetingPoint)},
        {"home", Point(kHomePoint)},
        {"map", MapPoints(kFirstMapPoint, kBriefings)},
        {"sky", SetSky},
        {"angles",
         [](GroupWork& g, Line& l) {
             // The line gives three numbers, in the order heading, pitch and roll.
             for (Field angle : {&R::start_heading, &R::start_pitch, &R::start_roll})
                 g.record.*angle = Byte(l.TakeNumber(0, 255));
         }},

        {"arrive", SetArrival},
        {"after", Time(&R::arrival_minutes, &R::arrival_seconds)},
        {"random", Time(&R::arrival_random_minutes, &R::arrival_random_seconds)},
        {"from", SetCarrier},
        {"returns", HomeGroup(0)},
        {"returns2", HomeGroup(1)},
        {"captured-returns", HomeGroup(2)},
        {"leave-at", Time(&R::stop_minutes, &R::stop_seconds)},
        {"leave", Pair(&R::finish_pair)},
        {"leave-wait", Time(&R::departure_minutes, &R::departure_seconds)},
        {"abort", Code(&R::abort_condition, names::kAbort)},
        {"stop-waves", Code(&R::finish_rule, names::kStop)},
        {"wreck", Number(&R::burn_time)},

        {"cargo",
         [](GroupWork& g, Line& l) { SetText(g.record.cargo, l.TakeText(kLongestCargo)); }},
        {"special", SetSpecialCraft},
        {"role", AddRole},
        {"wing", Number(&R::command_link)},
        {"orders-from", Number(&R::order_source)},
        {"command", Number(&R::command_code)},
        {"pool", Number(&R::numbering_pool)},
        {"own-numbers", Flag(&R::own_numbering)},
        {"no-numbers", Flag(&R::no_numbers)},
        {"hide-name", Flag(&R::hide_name)},
        {"category", Number(&R::category)},

        {"order", AddOrder},
        {"signal", Pair(&R::order_pair)},
        {"signal-order", [](GroupWork& g, Line& l) { TakeOrder(g, l, kSignalOrder); }},
        {"target", SetTarget},
        {"else", SetElseTarget},
        {"goal", AddGoal},
        {"todo", GoalLine(0)},
        {"done", GoalLine(1)},
        {"failed", GoalLine(2)},
        {"bytes",
         [](GroupWork& g, Line& l) { WriteRecordBytes(l, g.record, kFlightGroupFileBytes); }},
    };
    static constexpr const char* kRoute[] = {"way1", "way2", "way3", "way4",
                                             "way5", "way6", "way7", "way8"};
    static constexpr const char* kMaps[] = {"map1", "map2", "map3", "map4",
                                            "map5", "map6", "map7", "map8"};
    // Adds the numbered keys, which count from 1 while the points count from 0: "way3" sets
    // kFirstRoutePoint + 2, and "map3" sets kFirstMapPoint + 2.
    for (int i = 0; i < 8; ++i) {
        keys[kRoute[i]] = Point(kFirstRoutePoint + i);
        keys[kMaps[i]] = MapPoints(kFirstMapPoint + i, 1);
    }
    return keys;
}

// Other lines of a group build on these or change a part of them, so they come first in this order.
std::ptrdiff_t GetTurn(const Line& line)
{
    // The place in this list is the turn: "like" is 0, and a key that is not listed gets 6 and
    // comes after them.
    constexpr std::string_view kFirstKeys[] = {"like", "craft", "waves", "alt", "start", "map"};
    return std::ranges::find(kFirstKeys, line.Peek()->text) - kFirstKeys;
}

}  // namespace

// Defaults come first, then the lines in their turns, then the checks. A Mistake thrown outside
// ReadLines ends the section and is reported at the heading.
void CompileGroup(Section& section, MissionWork& work)
{
    // Built at the first group and kept for the later ones.
    static const GroupKeys keys = MakeGroupKeys();
    MissionFile& mission = work.mission;
    FlightGroupRecord record{};
    // Values that differ from zero when the source is silent. "like" replaces them with those of
    // the other group.
    record.wave_size = 1;
    record.special_member = 255;  // none
    record.player_slot = -1;
    // Added before anything can throw, so that a faulty group still takes its number and the
    // groups after it keep theirs.
    mission.groups.push_back(record);
    mission.group_texts.emplace_back();
    if (mission.groups.size() > kFlightGroups)
        throw Mistake{"a mission has at most " + std::to_string(kFlightGroups) + " groups"};
    section.heading.TakeText(mission.groups.back().name);
    section.heading.ExpectEnd();

    GroupWork group{mission.groups.back(), mission.group_texts.back(), work};
    std::ranges::stable_sort(section.lines, {}, GetTurn);
    // With a faulty line the record is incomplete, and the checks below could report mistakes that
    // merely follow from it.
    if (!ReadLines(section, keys, group, work.mistakes)) return;
    CheckSeat(group.record);
    CheckRoute(group.record);
}
