// The choice of a game's type, career and mission on its set-up screen.
#include "frontend/game/setup/setup_choices.h"

#include <algorithm>
#include <optional>
#include <string>

#include "base/text_table.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/setup/mission_choice.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "net/lobby_session.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

// ---- The picture

// Returns the letter by which the picture's name tells the side. Among several players only some
// types of game belong to one.
std::string_view GetSideLetter()
{
    constexpr std::string_view kSides[] = {"r", "i"}, kNoSide = "n";
    const std::int32_t type = pilot.selection.game_type;
    if (IsMelee(type)) return {};
    if (IsSolo()) return kSides[pilot.career_faction];
    if (type == GameType::Campaign) return kSides[ReadCampaignFaction()];
    if (type != GameType::Training) return kNoSide;
    const FlightGroupRecord* group = FindPlayerGroup(selection.mission);
    return kSides[group && group->iff == Faction::Kelmarin];
}

void LoadGameSetupBackground()
{
    constexpr std::string_view kPictures[] = {"gamet", "gamemn", "gametrn",
                                              "gamec", "gameb",  "gameca"};
    std::string file = "frontres\\";
    file += kPictures[pilot.selection.game_type];
    file += GetSideLetter();
    LoadSetupBackground(file + ".bmp");
    ComposeSetupBackdrop("gameoverlay");
}

// ---- Choosing

// The remembered mission may have gone from its list, or may still be locked. The first open one
// then takes its place.
void SelectOpenMission()
{
    const MissionListEntry* mission = FindSelectedMission();
    if (mission && !mission->locked) return;
    const auto first = std::ranges::find(selection.missions, false, &MissionListEntry::locked);
    if (first == selection.missions.end()) return;
    SetSelectedMissionId(first->id);
    LoadSelectedMission();
}

void ShowChoice()
{
    LoadSelectedMission();
    OpenGameChoices();
    SendGameSettings(kToAll);
}

void SelectMission(const MissionListEntry& mission)
{
    SetSelectedMissionId(mission.id);
    ShowChoice();
}

// Selects the next mission that is open, forward or backward. The list goes round.
void StepMission(bool forward)
{
    const std::size_t count = selection.missions.size();
    for (std::size_t steps = 1; steps <= count; ++steps) {
        const std::size_t row = (selection.row + (forward ? steps : count - steps)) % count;
        if (selection.missions[row].locked) continue;
        settings.continue_stored = 1;
        SelectMission(selection.missions[row]);
        return;
    }
}

// Another kind of game, and training always, begins with the time limit that the mission plans.
void SelectGameType(std::int32_t type)
{
    const bool other_kind = GetSequenceType(type) != GetSequenceType(pilot.selection.game_type);
    if (!IsSolo() && (other_kind || type == GameType::Training))
        settings.game.mission_time_limit = kPlannedTimeLimit;
    pilot.selection.game_type = type;
    settings.continue_stored = 1;
    ShowChoice();
}

// Each career remembers its own choices, but the current mission stays if the new career has it.
void SelectCareer(std::int32_t career)
{
    const std::int32_t type = pilot.selection.game_type, mission = GetSelectedMissionId();
    pilot.career_faction = career;
    RecallSelection();
    pilot.selection.game_type = type;
    const auto missions = LoadMissionList(type);
    if (std::ranges::find(missions, mission, &MissionListEntry::id) != missions.end())
        SetSelectedMissionId(mission);
    ShowChoice();
}

// ---- Buttons

constexpr SideButton kTypeButtons[] = {  // by GameType
    {11, 114, "game1u", "game1d", 189}, {12, 142, "game2u", "game2d", 190},
    {13, 170, "game3u", "game3d", 196}, {14, 198, "game4u", "game4d", 191},
    {15, 226, "game5u", "game5d", 198}, {18, 254, "game8u", "game8d", 199}};

// Below the types are two more buttons, of which one is lit.
void DrawGameLights(bool lower_one_lit)
{
    constexpr std::size_t kUpperOne = 6;
    MenuLights lights;
    lights.fill(kLightActive);
    SetPageLight(lights, kTypeButtons[pilot.selection.game_type], true);
    lights[kUpperOne + lower_one_lit] = kLightLit;
    DrawMenuLights(lights);
}

// The current type's button steps through its missions.
void DoTypeButton(std::int32_t type)
{
    const SideButton& button = kTypeButtons[type];
    const bool current = type == pilot.selection.game_type;
    if (current || !lobby.host) {
        DrawImageWithTooltip(GetSideButtonRect(button), current ? button.down : button.up,
                             GetFrontText(button.tooltip));
        if (!lobby.host || !WasClickedIn(GetSideButtonRect(button))) return;
        PlayButtonSound("jewelsound");
        StepMission(WasLeftClicked());
    } else if (DoActionButton(button)) {
        SelectGameType(type);
    }
}

void DoPageButtons(bool& options_shown)
{
    constexpr int kTextShowPlayers = 202, kTextShowOptions = 203;
    constexpr SideButton kOptions{17, 334, "game7u", "game7d", kTextShowOptions},
        kPlayers{16, 306, "game6u", "game6d", kTextShowPlayers};
    if (DoPageButton(kOptions, options_shown)) options_shown = true;
    if (DoPageButton(kPlayers, !options_shown)) options_shown = false;
}

// Returns the wins of Kelmarin and Tovan in the stored battle, if one is to go on. A guest knows
// them from the host.
std::optional<std::array<int, 2>> FindStoredWins()
{
    if (!settings.continue_stored) return {};
    if (!lobby.host) {
        if (!lobby.battle.stored) return {};
        return std::array{lobby.battle.kelmarin_wins, lobby.battle.tovan_wins};
    }
    const BattleRecord* stored = FindStoredBattle();
    if (!stored) return {};
    return CountBattleWins(stored->state);
}

}  // namespace

void RecallSelection()
{
    TakeSelection(GetSavedSelection());
    if (pilot.selection.sequence_flag) ReturnToSequence();
}

void OpenGameChoices()
{
    if (lobby.host) SelectOpenMission();
    SaveSelection(GetSavedSelection());
    MatchOptionsToGame();
    if (lobby.host) TakeStoredOptions();
    LoadGameSetupBackground();
}

void DoMissionInfo()
{
    enum { kTextAboutTournament = 471, kTextAboutBattle, kTextAboutCampaign = 777 };
    constexpr ScreenRect kHeading{88, 138, 430, 153};
    const std::int32_t type = pilot.selection.game_type;
    const std::string& heading = GetFrontText(type == GameType::Tournament ? kTextAboutTournament
                                              : type == GameType::Battle   ? kTextAboutBattle
                                              : type == GameType::Campaign ? kTextAboutCampaign
                                                                           : kTextAboutMission);
    DrawTextInRect(kLargeFont, heading, kHeading, TextAlign::Left);

    if (const auto stored = type == GameType::Battle ? FindStoredWins() : std::nullopt) {
        const auto [kelmarin, tovan] = *stored;
        const auto count = [](TextColor::Code color, int text, int wins) {
            return InColor(color, GetFrontText(text)) + ' ' +
                   InColor(TextColor::Plain, std::to_string(wins));
        };
        ScreenRect standing = kHeading;
        standing.left += MeasureText(heading, kLargeFont) + 12;
        DrawTextInRect(kFont,
                       count(TextColor::Blue, kTextKelmarinWins, kelmarin) + "   " +
                           count(TextColor::Red, kTextTovanWins, tovan),
                       standing, TextAlign::Left);
    }
    DoDescription({88, 157, 430, 301});
}

void DoSetupButtons(bool& options_shown)
{
    DrawGameLights(IsSolo() ? pilot.career_faction == Faction::Kelmarin : options_shown);
    // From the bottom up, so that no button lies over a tooltip of the one above it.
    if (!IsSolo()) {
        DoPageButtons(options_shown);
    } else if (const int career = DoCareerButtons(pilot.career_faction);
               career != pilot.career_faction) {
        SelectCareer(career);
    }
    for (std::int32_t type = GameType::Campaign; type >= GameType::Training; --type)
        DoTypeButton(type);
}

bool RunMissionChoiceList(int frame)
{
    if (frame == 0) OpenMissionList(selection.missions);
    RunMissionList(SelectMission);
    return false;
}
