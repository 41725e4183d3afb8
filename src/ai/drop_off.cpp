// Delivering another group: the craft flies to the place of each member, and sets it down there.
#include <cstdlib>

#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"
#include "ai/steering.h"
#include "model/queries.h"
#include "world/mission/arrivals.h"
#include "world/mission/craft_creation.h"

namespace {

int GetDeliveredGroup(const AiContext& ai)  // -1: none
{
    const int group = ai.Order().second_count - 1;
    return group < world.header.group_count ? group : -1;
}

// Returns the leader of the delivered group: the last in the table, should there be two.
int FindDeliveredLeader(int group)
{
    int leader = kNoRow;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraftPresent(row) && world.objects[row].flight_group == group &&
            world.craft[row].leader == kNoLeader)
            leader = row;
    return leader;
}

}  // namespace

bool DropOffDestOrder(AiContext& ai)
{
    constexpr int kApproachHeight = 932, kFirstMember = 0;
    const int group = GetDeliveredGroup(ai);
    if (group < 0 || world.group_stats[group].counters[kEventArrived] != 0) return false;
    ai.craft.target_point =
        GetDeliveryPoint(group, kFirstMember, kNoRow) + Vector32{0, 0, kApproachHeight};
    const Direction aim = GetDirectionToTargetPoint(ai);
    if (IsInsideTurn(ai, aim))
        ai.craft.throttle = 0;
    else if (aim.distance < 0x1000)
        ai.craft.throttle = kThreeQuarterThrottle / 2;
    else if (aim.distance < 0x4000)
        ai.craft.throttle = kThreeQuarterThrottle;
    if (aim.distance >= 0x800) return false;
    ai.craft.waypoint_index = 0;
    return true;
}

void StartDropOffManoeuvre(AiContext& ai)
{
    StopTurning(ai.craft);
    ai.craft.throttle = 0;
}

bool TickDropOffManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    enum { kSettingDown, kRising };
    // No route is flown now, so the waypoint's field counts the delivered members.
    std::uint8_t& member = craft.waypoint_index;
    const int group = GetDeliveredGroup(ai);
    if (group < 0) return false;

    if (craft.manoeuvre_phase == kSettingDown) {
        const Vector32 place = GetDeliveryPoint(group, member, FindDeliveredLeader(group));
        Vector32 way = place - ai.object.position;
        way.z -= GetModelMin(ai.object.type).z;  // for its underside to come down there
        craft.push = way;
        const Direction aim = VectorToAngles(way);
        if (std::abs(way.x) + std::abs(way.y) > 0x100 && ai.object.heading != aim.heading) {
            craft.heading_mode = kHeadingTurning;
            craft.heading_effort = kHalfRate;
            craft.heading_goal = aim.heading;
        }
        if (GetRoughLength(way) < 0x20) {
            ArriveFlightGroup(group, member);
            craft.manoeuvre_phase = kRising;
            craft.manoeuvre_timer = 5 * kTicksPerSecond;
            craft.push.z = 1500;  // clear of what it has set down
        }
    } else if (craft.manoeuvre_timer == 0) {
        craft.manoeuvre_phase = kSettingDown;
        ++member;
    }
    craft.order_counters[craft.current_order] = member;
    return false;
}
