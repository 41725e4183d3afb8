// Messages about craft and flight groups, by their names.
#include <algorithm>

#include "base/bytes.h"
#include "base/units.h"
#include "cockpit/messages/messages.h"
#include "cockpit/object_names.h"
#include "net/player_table.h"
#include "player/goal_targets.h"
#include "player/reports.h"
#include "render/text_output.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// ---- Names

enum class TypeName { None, Short, Long };

// The None choice returns before any table is read. For a row that isn't a craft, Short and Long
// give the same name.
std::string_view GetTypeName(int row, TypeName which)
{
    if (which == TypeName::None) return {};
    if (!IsCraft(row)) return GetOtherTypeName(world.objects[row].type);
    const CraftTypeRecord& type = GetCraftType(world.craft[row]);
    return which == TypeName::Long ? std::string_view(type.long_name) : GetText(type.short_name);
}

std::string_view GetGroupName(int row)
{
    const int group = world.objects[row].flight_group;
    // A group number past the end of the table means the object has no flight group. The check
    // must come before the index, and callers treat the empty name as a part to leave out.
    return group < kFlightGroups ? GetText(world.groups[group].name) : std::string_view();
}

// Zero means that there is no number to show. Callers test for it and then pick a different
// wording, so it never appears as a digit.
int GetShownNumber(int row)
{
    return IsCraft(row) ? GetCraftNumberInGroup(world.objects[row].flight_group, world.craft[row])
                        : 0;
}

// "Hackle Tench 2"
TextBuffer ComposeName(int row, TypeName which)
{
    TextBuffer name;
    // A space goes in only between two parts that both have words, so a missing type or group
    // leaves neither a leading nor a double space.
    const auto add = [&name](std::string_view part) {
        if (!name.View().empty() && !part.empty()) name.AppendChar(' ');
        name.Append(part);
    };
    add(GetTypeName(row, which));
    // Such an object is named by its type alone. With TypeName::None its name is therefore empty.
    const bool is_weapon = !IsCraft(row) && GetExtension(row);
    if (is_weapon) return name;
    add(GetGroupName(row));
    if (const int number = GetShownNumber(row)) {
        if (!name.View().empty()) name.AppendChar(' ');
        name.AppendInt(number);
    }
    return name;
}

// ---- "Craft X ..."

struct NumberedMessage {
    // The two templates take different argument lists: type, group, number, value for the first,
    // and type, group, value for the second. Their placeholders must stand in that order.
    int with_number, without;
};

// Shows a message that begins with the craft's type, group and number.
void ShowAboutCraft(int row, NumberedMessage message, int side, int value = 0)
{
    const std::string_view type = GetTypeName(row, TypeName::Short), group = GetGroupName(row);
    const int number = GetShownNumber(row), player = local_flight.player;
    // Templates take arguments strictly by position, so a missing number is dropped from the list.
    // Passing it as 0 would print a zero and push the value one place along.
    if (number)
        ShowFlightMessage(message.with_number, player, {type, group, number, value},
                          {.side = side});
    else
        ShowFlightMessage(message.without, player, {type, group, value}, {.side = side});
}

int GetGroupSide(int row)
{
    return GetGroupOf(row).iff;
}

}  // namespace

std::string_view FormatCraftName(int row)
{
    // The returned view points into this one buffer, so the next call overwrites it. A caller that
    // needs two names at once has to copy the first.
    static TextBuffer name;
    name = ComposeName(row, TypeName::Short);
    return name;
}

void ShowCraftMessage(int row, int value)
{
    // The side, which can decide the colour, comes from the craft's own extension here, while
    // ShowCraftReport takes it from the flight group.
    ShowAboutCraft(row, {kMessageNumberedCraft, kMessageCraft}, world.extensions[row].iff, value);
}

void ShowCraftReport(int row, int value)
{
    ShowAboutCraft(row, {kMessageNumberedCraftReports, kMessageCraftReports}, GetGroupSide(row),
                   value);
}

void ShowOrderAnswer(int row, int value, int speech, bool group_only)
{
    const PlayerRecord& player = GetOwnPlayer();
    const FlightGroupRecord& group = GetGroupOf(row);
    // Both side and team must match the player's. Otherwise the answer is neither shown nor
    // spoken.
    if (group.iff != player.side || group.team != player.team) return;
    if (group_only)
        ShowFlightMessage(kMessageGroupAnswers, local_flight.player, {GetGroupName(row), value},
                          {.side = group.iff});
    else
        ShowAboutCraft(row, {kMessageNumberedCraftAnswers, kMessageCraftAnswers}, group.iff, value);
    // The spoken line follows both kinds of text, so an answer for the whole group still speaks
    // with this row as its craft.
    SayFlightGroupLine(local_flight.player, row, kWingmanOrderAnswers, speech, row, kAlways);
}

void ShowCraftGoesHome(int row)
{
    ShowAboutCraft(row, {kMessageNumberedGoesHome, kMessageGoesHome}, world.extensions[row].iff);
}

void ShowBoarding(int boarder_row, int row)
{
    // Each name gets its own buffer, which lives until the message is composed. Two calls of
    // FormatCraftName would give two views of the same text.
    const TextBuffer boarder = ComposeName(boarder_row, TypeName::Long),
                     boarded = ComposeName(row, TypeName::Long);
    ShowFlightMessage(kMessageBoards, local_flight.player, {boarder.View(), boarded.View()},
                      {.side = world.extensions[boarder_row].iff});
}

void ShowOwnCraftMessage(int id)
{
    const int row = GetOwnPlayer().craft_row;
    // One id serves with and without a number, so its template can rely only on type and group:
    // the third argument is the number in one case and the value in the other.
    if (IsCraft(row)) ShowAboutCraft(row, {id, id}, world.extensions[row].iff);
}

void AnnouncePlayerDone(int player, int place_text)
{
    ShowFlightMessage(kMessagePlayerFinished, local_flight.player,
                      {GetNetPlayerName(player), place_text});
}

// ---- Arrivals

namespace {

int GetKilometres(const Vector32& point)
{
    const PlayerRecord& player = GetOwnPlayer();
    // On the map, or when the player's craft row is no longer in use, distance is measured from
    // the camera, since there is no craft position that fits what the player sees.
    const Vector32 eye = player.map_mode || !IsInUse(player.craft_row)
                             ? Vector32(player.camera_position)
                             : Vector32(world.objects[player.craft_row].position);
    const Vector32 way = point - eye;
    const std::uint32_t distance = VectorToAngles(way).distance;
    // Rounds to the nearest kilometre but never below 1: 249 hundredths give 2, 250 give 3, and 30
    // would give 0 but are shown as 1.
    return std::max((ToKilometreHundredths(distance) + 50) / 100, 1);
}

}  // namespace

void ShowGroupArrival(int flight_group, int craft_row)
{
    const FlightGroupRecord& group = world.groups[flight_group];
    const int count = group.wave_size, player = local_flight.player;
    // A craft that jumps in is still on its way, so the distance is that of its start point.
    const int distance =
        GetKilometres(group.from_mothership ? Vector32(world.objects[craft_row].position)
                                            : GetPointPosition(kStartPointWord, flight_group));
    const std::string_view type = GetTypeName(craft_row, TypeName::Long),
                           name = GetText(group.name);
    const MessageOrigin origin{.side = group.iff};
    // A group of another side is announced without its name, only by count, type and distance. For
    // a single friend the count is left out of the list, so each template needs its own order of
    // placeholders.
    if (group.iff != world.players[player].side)
        ShowFlightMessage(count == 1 ? kMessageOneContact : kMessageContacts, player,
                          {count, type, distance}, origin);
    else if (count == 1)
        ShowFlightMessage(kMessageFriendArrives, player, {type, name, distance}, origin);
    else
        ShowFlightMessage(kMessageFriendsArrive, player, {count, type, name, distance}, origin);
}

// ---- The player's target

namespace {

// A role is also an offset from kMessageTargetDescription to its text, so these values must keep
// step with the message numbers.
enum Role : int {  // Missions give the roles 1 to 12, the game those from kOwnTeamRole on.
    kCommandShipRole = 1,
    kFirstTargetRole = 8,
    kThirdTargetRole = 10,
    kOwnTeamRole = 13,
    kOwnGroupRole,
    kCraftRole,
    kLineCraftRole,
    kMineRole,
    kBuoyRole,
    kProbeRole,
    kSalvageRole,
    kRoles = 22,  // The texts have room for this many.
};

// Goes from the most specific answer to the least: a role set by the mission wins, then membership
// of the player's group or team, then the kind of object. Zero means that nothing fits.
int FindRole(int row)
{
    const PlayerRecord& player = GetOwnPlayer();
    const SpaceObject& object = world.objects[row];
    // The flight group is used as an index unchecked. DescribeTarget has already turned away
    // objects whose group is out of range.
    if (const int role = world.mission.roles[player.team][object.flight_group]) return role;
    if (IsCraft(row)) {
        // Has to come before the team test, which would otherwise claim the player's own group as
        // well.
        if (object.flight_group == player.flight_group) return kOwnGroupRole;
        if (world.groups[object.flight_group].team == player.team) return kOwnTeamRole;
        return object.object_class == kEscortShipClass ? kLineCraftRole : kCraftRole;
    }
    if (object.object_class == kMineClass) return kMineRole;
    // Buoys and probes are recognised by half-open ranges, so the order of the object types
    // matters: a type inserted between these bounds becomes a buoy or a probe.
    if (object.type >= kLaneBuoy && object.type < kGunMine) return kBuoyRole;
    if (object.type >= kSoundingProbe && object.type < kDerelict) return kProbeRole;
    if (object.type == kDerelict || object.type == kSupplyCache) return kSalvageRole;
    return 0;
}

// Returns the text for own, allied or hostile, unless the object's role already says that.
int FindRelationText(int row, int role)
{
    // Role 0, no role at all, falls under the first test too. A relation is thus worked out for
    // roles 2 to 7, 11, 12 and 15 to 21; kCraftRole, 15, is one of them.
    const bool tells_itself = role <= kCommandShipRole ||
                              (role >= kFirstTargetRole && role <= kThirdTargetRole) ||
                              role == kOwnTeamRole || role == kOwnGroupRole || role >= kRoles;
    if (tells_itself) return kMessageEmpty;
    const int own_team = GetOwnPlayer().team;
    const ObjectExtension* extension = GetExtension(row);
    // An object's own team takes precedence over that of its group, which serves only when there
    // is no extension.
    const int team = extension ? extension->team : GetGroupOf(row).team;
    if (team == own_team) return kMessageOwn;
    return IsAllied(own_team, team) ? kMessageAllied : kMessageHostile;
}

}  // namespace

void DescribeTarget(int row, int player)
{
    // The range check on the flight group protects the lookups in FindRole and FindRelationText,
    // so it must stay ahead of them. During prediction nothing is shown.
    if (step.predicting || player != local_flight.player || !IsInUse(row) || GetShot(row) ||
        world.objects[row].flight_group >= kFlightGroups)
        return;
    // The type is left out, so the name is just group and number.
    const TextBuffer name = ComposeName(row, TypeName::None);
    const int role = FindRole(row), task = GetTargetTask(row, player).text;
    ShowFlightMessage(kMessageTargetDescription, player,
                      {name.View(), FindRelationText(row, role),
                       role ? kMessageTargetDescription + role : kMessageEmpty, task});
    NoteTargetTask(task);
}
