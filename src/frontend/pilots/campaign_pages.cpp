// Two pages on the pilot's campaigns: an award for each, whose picture grows with the missions won,
// and the films that can be watched again.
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
        const auto was_started = [&](const auto& records) {
            const CampaignResult* record = FindRecord(records, campaign.id);
            return record && record->started;
        };
        return !was_started(career.solo_campaigns) && !was_started(career.network_campaigns);
    });
    return campaigns;
}

// Returns the place of a bitmap that is centred on the panel.
ScreenPoint GetMiddlePlace(std::string_view bitmap, int middle_y)
{
    const auto [width, height] = GetNamedBitmapSize(bitmap);
    return {kMiddleX - (width + 1) / 2, middle_y - (height + 1) / 2};
}

// ---- Awards

struct CampaignAward {
    std::string title, base;            // `base` is a bitmap, on which the overlays lie
    std::vector<std::string> overlays;  // each for a mission
};
struct AwardPage {
    std::vector<CampaignAward> awards;
    int shown = 0;
} award_page;

// Adds the overlays that the missions of a campaign have earned. These missions stand in the
// training list, and their records tell in which campaign they were flown.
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
    int rows = 0;  // for the scroll bar, without the gaps between films
    int first_row = 0;
} film_page;

constexpr int kCampaignRows = 2, kTitleRows = 1, kGapRows = 1;
constexpr int kPictureDrop = 18;  // pixels from the top of the film's title

int CountPictureRows(const CutsceneEntry& film)
{
    return (GetNamedBitmapSize(film.thumbnail).height + kPictureDrop) / kRecordPitch;
}

// A film from before a mission shows once that was flown, one from after it once it was won.
bool IsFilmKnown(const CutsceneEntry& film)
{
    const auto is_known = [&](const auto& members) {
        const CampaignMemberRecord* record = FindRecord(members, film.mission_id);
        return record && (film.stage == kBeforeMission ? record->flown : record->won);
    };
    return is_known(pilot.Career().solo_members) || is_known(pilot.Career().network_members);
}

void ListFilms()
{
    film_page = {};
    for (const MissionListEntry& campaign : LoadFlownCampaigns()) {
        std::string title = GetShownTitle(campaign);
        for (const CutsceneEntry& film : GetCutscenes()) {
            if (film.campaign_id != campaign.id || !IsFilmKnown(film)) continue;
            if (!title.empty()) film_page.rows += kCampaignRows;
            film_page.rows += kTitleRows + CountPictureRows(film);
            film_page.films.push_back({std::exchange(title, {}), film});
        }
    }
}

// Draws a film's title and its picture. Returns true when the picture was clicked.
bool DoFilm(const CutsceneEntry& film, const ScreenRect& row)
{
    constexpr int kButton = 36;  // all films share it, so only the one under the mouse runs it
    DrawTextCentered(kFont, film.title, row);
    const auto [width, height] = GetNamedBitmapSize(film.thumbnail);
    const int x = GetMiddlePlace(film.thumbnail, 0).x, y = row.top + kPictureDrop;
    const ScreenRect place{x, y, x + width - 1, y + height - 1};
    ScreenRect shown = place;  // the rest lies behind the buttons of the screen
    ClipToDrawArea(shown);
    DrawNamedBitmapOpaque(film.thumbnail, x, y);
    if (!IsMouseIn(shown)) return false;
    FrameScreenRect(place, front_colors.highlight_green);
    return DoImageButton({.rect = shown, .id = kButton, .sound = "jewelsound"});
}

// Returns the film that was clicked, or null.
const CutsceneEntry* DoFilms()
{
    const CutsceneEntry* clicked = nullptr;
    const int top = kPanel.top - kRecordPitch * film_page.first_row;
    ScreenRect row{kPanel.left, top, kPanel.right, top + kRecordPitch - 1};
    for (const auto& [campaign, film] : film_page.films) {
        if (row.top > kPanel.bottom) break;
        if (!campaign.empty()) {
            DrawTextCentered(kFont, campaign, row, front_colors.yellow);
            row = MoveScreenRect(row, 0, kCampaignRows * kRecordPitch);
        }
        if (DoFilm(film, row)) clicked = &film;
        const int rows = kTitleRows + CountPictureRows(film) + kGapRows;
        row = MoveScreenRect(row, 0, rows * kRecordPitch);
    }
    return clicked;
}

}  // namespace

void DoCampaignAwardsPage(bool rebuild)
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

void DoFilmsPage(bool rebuild)
{
    constexpr int kScrollBarId = 11;
    if (rebuild) ListFilms();
    if (film_page.rows > kShownRecords)
        film_page.first_row =
            DoScrollBar(kRecordScrollBar, film_page.first_row, film_page.rows, kScrollBarId);
    const ScreenRect clip = SetDrawClip(kPanel);
    const CutsceneEntry* clicked = DoFilms();
    SetDrawClip(clip);
    if (!clicked) return;
    PlayMovieBetweenScreens(clicked->movie);
    DrawHomeBackdrop();
}
