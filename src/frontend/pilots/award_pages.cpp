#include <string>

#include "base/text_table.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"

// ---- Medals

namespace {

struct AwardStand {
    ScreenPoint place;
    int heading;                // a text
    const AwardCounts& counts;  // by level, from 1
    Award (*get_award)(int level);
};

// Draws a heading, and a row for each award that the pilot has: the picture, and how many.
void DrawAwardStand(const AwardStand& stand)
{
    constexpr int kFirstRow = 15, kPitch = 22, kAwardX = 85, kCountX = 135;
    const auto [left, top] = stand.place;
    DrawTextCentered(kFont, GetFrontText(stand.heading), {left, top, left + 156, top + 14});
    for (int i = 0; i < std::ssize(stand.counts); ++i) {
        const int count = stand.counts[i];
        if (count == 0) continue;
        const Award award = stand.get_award(i + 1);
        const int x = left + kAwardX, y = top + kFirstRow + kPitch * i;
        DrawNamedBitmap(award.bitmap, x, y);
        DrawTextAt(kSmallFont, std::to_string(count), left + kCountX, y + 1);
        ShowTooltip({x, y, x + 34, y + 13}, GetFrontText(award.text));
    }
}

}  // namespace

void DrawMedalsPage(bool)
{
    const CareerBlock& career = pilot.Career();
    const AwardStand stands[] = {
        {{268, 118}, kTextTournamentAward, career.tournament_awards, GetMedal},
        {{97, 118}, kTextMeleeAward, career.melee_awards, GetMedal},
        {{268, 269}, kTextBattleAward, career.battle_awards, GetMedal},
        {{97, 269}, kTextMissionAward, career.citations, GetCitation}};
    for (const AwardStand& stand : stands) DrawAwardStand(stand);
}

// ---- Ranks: six groups of four on a board, and the highest rank above them

namespace {

constexpr int kRanksInGroup = 4, kGroups = 6;
static_assert(kRanksInGroup * kGroups == kHighestRank);

// Two groups stand side by side. The first one is at the bottom right.
ScreenPoint GetGroupPlace(int group)
{
    return {group % 2 ? 103 : 270, 349 - group / 2 * 75};
}

ScreenRect GetInsigniaPlace(int rank)
{
    if (rank == kHighestRank) return {187, 123, 325, 182};
    const ScreenPoint group = GetGroupPlace(rank / kRanksInGroup);
    const int x = group.x + 94, y = group.y + 48 - rank % kRanksInGroup * 16;
    return {x, y, x + 51, y + 11};
}

void DrawRankGroups()
{
    constexpr std::string_view kPlaques[] = {"cadet", "officer", "veteran",
                                             "ace",   "topace",  "master"};
    constexpr int kTextGroups = 393;
    for (int group = 0; group < kGroups; ++group) {
        // The first promotion earns the first plaque.
        const int first_rank = group == 0 ? kNewPilotsRank + 1 : group * kRanksInGroup;
        if (pilot.rank < first_rank) break;
        const auto [x, y] = GetGroupPlace(group);
        DrawNamedBitmap(kPlaques[group], x, y);
        DrawTextCentered(kFont, GetFrontText(kTextGroups + group), {x, y - 15, x + 145, y - 1});
    }
    if (pilot.rank == kHighestRank)
        DrawTextCentered(kFont, GetFrontText(kTextGroups + kGroups), {187, 107, 323, 121});
}

// A new pilot starts above the lowest ranks. They show once the pilot was demoted to them.
bool IsRankShown(int rank)
{
    return rank < kNewPilotsRank ? pilot.rank_history[rank] != 0 : rank <= pilot.rank;
}

}  // namespace

void DrawRanksPage(bool)
{
    constexpr int kTextSince = 644;
    DrawRankGroups();
    for (int rank = 0; rank <= kHighestRank; ++rank) {
        if (!IsRankShown(rank)) continue;
        const ScreenRect place = GetInsigniaPlace(rank);
        DrawNamedBitmap("rank" + std::to_string(rank), place.left, place.top);
        const std::string since =
            GetFrontText(kTextSince) + ' ' + std::to_string(pilot.rank_history[rank]);
        ShowTooltip(place, GetRankTitle(rank) + ' ' + since);
    }
}
