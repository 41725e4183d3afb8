/*
 * Decides which craft get a bracket and in which colour, and fits the bracket to the size that an
 * object has on the screen. DrawObjectMarkers goes over the craft rows, drops those without a
 * colour or hidden from the player, and hands the rest to DrawObjectMarker, which the map calls
 * directly. The map also takes the colours of its lines and markers from the side functions.
 */
#include "scene/object_markers.h"

#include <algorithm>

#include "model/queries.h"
#include "player/camera.h"
#include "player/target_geometry.h"
#include "player/target_selection.h"
#include "render/sprites.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

constexpr int kNoMarker = -1;

int FindBestScore()  // 0: nobody leads
{
    constexpr int kPlayingTeams = 8;
    int best = 0;
    for (int team = 0; team < kPlayingTeams; ++team) best = std::max(best, GetTeamScore(team));
    return best;
}

// The first case that fits wins, so a fighter of the player's own team stays a comrade even while
// that team leads. Teams that tie all count as leaders: with scores of 300, 300 and 120, both of
// the first two do. Craft that no player flies are marked only in these two cases.
int ChooseColor(int row, int best_score)
{
    constexpr int kComrade = 47, kLeader = 212, kFriend = 211, kFoe = 51;
    const PlayerRecord& player = GetOwnPlayer();
    const SpaceObject& object = world.objects[row];
    const int team = world.extensions[row].team;
    const bool team_game = world.header.IsMelee();
    if (team_game && team == player.team && object.object_class == kFighterClass) return kComrade;
    if (best_score > 0 && GetTeamScore(team) == best_score) return kLeader;
    if (!object.IsFlownByPlayer()) return kNoMarker;
    if (team_game) return IsFoe(row, local_flight.player) ? kFoe : kFriend;
    return GetSideColor(GetObjectSide(row));
}

bool IsHidden(int row)
{
    return IsConcealed(row, local_flight.player) || IsVeiled(row) || row == GetOwnPlayer().target;
}

}  // namespace

void DrawObjectMarkers()
{
    const int best_score = world.header.IsMelee() ? FindBestScore() : 0;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraft(row) || row == GetOwnPlayer().craft_row) continue;
        const int color = ChooseColor(row, best_score);
        if (color != kNoMarker && !IsHidden(row)) DrawObjectMarker(row, kNoComponent, color);
    }
}

void DrawObjectMarker(int row, int component, int color)
{
    const PlayerRecord& player = GetOwnPlayer();
    if (row == kNoRow || !player.markers_on) return;
    const auto [x, y, depth] = ProjectObjectToScreen(row, component);
    if (depth <= 0) return;

    constexpr int kMargin = 4;
    const Viewport& view = camera.viewport;
    const int size = component == kNoComponent
                         ? GetObjectRadius(row)
                         : GetComponentLargestSize(world.objects[row].type, component);
    const auto seen = static_cast<int>(static_cast<float>(size) * view.ProjectionScale() /
                                       static_cast<float>(depth));
    const int smallest = player.display_mode == k320Picture ? 4 : 8;
    const int three_quarters = view.width / 4 + view.width / 2;
    // In a view 640 pixels wide, an object seen as 700 pixels is held to 480 and gets a side of
    // 484; one seen as 3 gets 8 + 4 = 12, or 4 + 4 = 8 with k320Picture.
    const int side = std::clamp(seen, smallest, three_quarters) + kMargin;
    DrawTargetBracket(x - side / 2, y - side / 2, side, side, color,
                      player.map_mode ? kBeforeAll : depth);
}

int GetObjectSide(int row)
{
    if (const ObjectExtension* extension = GetExtension(row)) return extension->iff;
    const int group = world.objects[row].flight_group;
    return group < kFlightGroups ? world.groups[group].iff : 0;
}

// Sides 1 and 4 share red, and a side beyond the table, such as 5, gets yellow.
int GetSideColor(int side)
{
    constexpr int kGreen = 63, kRed = 55, kBlue = 51, kYellow = 59;
    constexpr int kColors[] = {kGreen, kRed, kBlue, kYellow, kRed};
    return side < std::ssize(kColors) ? kColors[side] : kYellow;
}
