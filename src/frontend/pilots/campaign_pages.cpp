// The campaigns of the pilot: the picture that grows with each, and its films.
#include <algorithm>
#include <utility>

#include "frontend/pilots/home_screen.h"
#include "frontend/pilots/record_pages.h"
#include "frontend/shared/mission_lists.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/movie_player.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/widgets.h"
#include "profile/campaign_awards.h"
#include "profile/pilot_record.h"

namespace {

constexpr ScreenRect kPanel{kRecordLeft, 111, 424, 433};
constexpr int kMiddleX = 256;

std::vector<MissionListEntry> LoadFlownCampaigns()
{
    auto campaigns = LoadMissionList(GameType::Campaign);
    const CareerBlock& career = pilot.Career();
    std::erase_if(campaigns, [&](const MissionListEntry& campaign) {
        const auto* solo = FindRecord(career.solo_campaigns, campaign.id);
        const auto* network = FindRecord(career.network_campaigns, campaign.id);
        return !solo || !(solo->started || network->started);
    });
    return campaigns;
}

ScreenPoint GetMiddlePlace(std::string_view bitmap, int middle_y)
{
    const ScreenRect size = GetNamedBitmapRect(bitmap);
    return {kMiddleX - (size.right + 1) / 2, middle_y - (size.bottom + 1) / 2};
}

// ---- Awards

struct CampaignAward {
    std::string title, base;
    std::vector<std::string> overlays;
};
struct AwardPage {
    std::vector<CampaignAward> awards;
    int shown = 0;
} award_page;

// Adds an overlay for each mission of the campaign that was won well enough.
template <class Members, class Bitmaps>
void AddOverlays(int campaign, MissionsOf missions_of, const Members& members,
                 const Bitmaps& bitmaps, std::vector<std::string>& overlays)
{
    std::size_t flown = 0;
    for (const MissionListEntry& mission : LoadMissionList(GameType::Training, missions_of)) {
        const CampaignMemberRecord* record = FindRecord(members, mission.id);
        if (!record || !record->flown || record->campaign_id != campaign) continue;
        if (flown < bitmaps.size() && record->award_earned) overlays.push_back(bitmaps[flown]);
        ++flown;
    }
}

std::vector<CampaignAward> FindAwards()
{
    const CareerBlock& career = pilot.Career();
    const auto entries = LoadCampaignAwardsList("frontres\\campawds.lst");
    std::vector<CampaignAward> awards;
    for (const MissionListEntry& campaign : LoadFlownCampaigns()) {
        const auto entry = std::ranges::find(entries, campaign.id, &CampaignAwardEntry::id);
        if (entry == entries.end()) continue;
        CampaignAward& award = awards.emplace_back();
        award.title = GetShownTitle(campaign);
        award.base = entry->base;
        AddOverlays(campaign.id, GetCurrentCareer(), career.solo_members, entry->solo,
                    award.overlays);
        AddOverlays(campaign.id, MissionsOf::Multiplayer, career.network_members, entry->network,
                    award.overlays);
    }
    return awards;
}

// ---- Films

struct FilmPage {
    struct Film {
        std::string campaign;  // its title, over the first of its films only
        CutsceneEntry entry;
    };
    std::vector<Film> films;
    int rows = 0, first_row = 0;
} film_page;

int GetPictureHeight(const CutsceneEntry& film)
{
    return GetNamedBitmapRect(film.thumbnail).bottom;
}

int CountPictureRows(const CutsceneEntry& film)
{
    constexpr int kMargin = 18;
    return (GetPictureHeight(film) + kMargin) / kRecordPitch;
}

// A film from before a mission shows once that was flown, one from after it once it was won.
bool IsFilmKnown(const CutsceneEntry& film)
{
    const auto is_known = [&](const auto& members) {
        const CampaignMemberRecord* record = FindRecord(members, film.mission_id);
        return record && (film.stage ? record->won : record->flown);
    };
    return is_known(pilot.Career().solo_members) || is_known(pilot.Career().network_members);
}

void FindFilms()
{
    film_page = {};
    for (const MissionListEntry& campaign : LoadFlownCampaigns()) {
        std::string title = GetShownTitle(campaign);
        for (const CutsceneEntry& film : GetCutscenes()) {
            if (film.campaign_id != campaign.id || !IsFilmKnown(film)) continue;
            film_page.rows += (title.empty() ? 1 : 3) + CountPictureRows(film);
            film_page.films.push_back({std::exchange(title, {}), film});
        }
    }
}

// Draws a film's title and its picture. Returns true when the picture was clicked.
bool DoFilm(const CutsceneEntry& film, const ScreenRect& row)
{
    constexpr int kButton = 36;
    DrawTextCentered(kFont, film.title, row);
    const ScreenRect size = GetNamedBitmapRect(film.thumbnail);
    const int x = GetMiddlePlace(film.thumbnail, 0).x, y = row.top + 18;
    const ScreenRect place{x, y, x + size.right - 1, y + size.bottom - 1};
    ScreenRect shown = place;  // the rest lies behind the buttons of the screen
    ClipToDrawArea(shown);
    DrawNamedBitmapOpaque(film.thumbnail, x, y);
    if (!IsMouseIn(shown)) return false;  // all pictures share one button id
    FrameScreenRect(place, front_colors.highlight_green);
    return DoImageButton({.rect = shown, .id = kButton, .sound = "jewelsound"});
}

// Returns the film that was clicked, or null.
const CutsceneEntry* DrawFilms()
{
    const CutsceneEntry* clicked = nullptr;
    const int top = kPanel.top - kRecordPitch * film_page.first_row;
    ScreenRect row{kPanel.left, top, kPanel.right, top + kRecordPitch - 1};
    for (const auto& [campaign, film] : film_page.films) {
        if (row.top > kPanel.bottom) break;
        if (!campaign.empty()) {
            DrawTextCentered(kFont, campaign, row, front_colors.yellow);
            row = MoveScreenRect(row, 0, 2 * kRecordPitch);
        }
        if (DoFilm(film, row)) clicked = &film;
        row = MoveScreenRect(row, 0, (CountPictureRows(film) + 2) * kRecordPitch);
    }
    return clicked;
}

}  // namespace

void DrawCampaignAwardsPage(bool rebuild)
{
    constexpr int kMiddleY = 279, kScrollBarId = 12;
    if (rebuild) award_page = {FindAwards()};
    const int count = static_cast<int>(award_page.awards.size());
    if (count == 0) return;
    if (count > 1)
        award_page.shown = DoScrollBar(kRecordScrollBar, award_page.shown, count, kScrollBarId);
    const CampaignAward& award = award_page.awards[award_page.shown];
    DrawTextCentered(kFont, award.title, {88, 111, 424, 125}, front_colors.yellow);
    const auto [x, y] = GetMiddlePlace(award.base, kMiddleY);
    DrawNamedBitmap(award.base, x, y);
    for (const std::string& overlay : award.overlays) DrawNamedBitmap(overlay, x, y);
}

void DrawCampaignRecordPage(bool rebuild)
{
    constexpr int kScrollBarId = 11;
    if (rebuild) FindFilms();
    if (film_page.rows > kShownRecords)
        film_page.first_row =
            DoScrollBar(kRecordScrollBar, film_page.first_row, film_page.rows, kScrollBarId);
    const ScreenRect clip = SetDrawClip(kPanel);
    const CutsceneEntry* clicked = DrawFilms();
    SetDrawClip(clip);
    if (!clicked) return;
    PlayMovieBetweenScreens(clicked->movie);
    DrawRegistrationBackdrop();
}
