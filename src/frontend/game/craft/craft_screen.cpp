// The last choice before the flight: the craft, and what it carries.
#include <algorithm>
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/briefing/flight_group_screen.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/craft/craft_lobby.h"
#include "frontend/game/craft/craft_models.h"
#include "frontend/game/craft/model_viewer.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "world/objects/type_tables.h"

namespace {

// What the screen shows at present. shown_craft and background are compared with the current
// choice, so that a model or a background is loaded again only after a change.
struct CraftScreen {
    std::vector<CraftModel> models;
    bool has_model = false;  // of the chosen craft
    int shown_craft = 0;
    Faction::Code background;
} craft_screen;

// Any code that is not of the Tovan counts as Kelmarin.
Faction::Code GetChosenFaction()
{
    return IsTovanCraftCode(GetChosenCraftCode()) ? Faction::Tovan : Faction::Kelmarin;
}

// ---- What may be chosen

bool IsChoiceFixed()
{
    // Campaigns prescribe the craft and its load, except at the difficulty that frees them.
    return IsMemberOf(GameType::Campaign) && settings.game.difficulty != Difficulty::FreeCraft;
}

// Returns the CraftSelection that counts. Alone and in campaigns each player chooses.
int GetCraftRule()
{
    return IsSolo() || IsMemberOf(GameType::Campaign) ? int{CraftSelection::EachPlayer}
                                                      : settings.game.craft_selection;
}

// Says whether this player may change anything. IsCraftOpen and IsLoadOpen leave out who chooses,
// which lets the status line tell the other players what the host can change.
bool MayChoose()
{
    if (IsChoiceFixed()) return false;
    const int rule = GetCraftRule();
    return rule == CraftSelection::EachPlayer || (rule == CraftSelection::HostForAll && lobby.host);
}

bool IsCraftOpen()
{
    return !IsChoiceFixed() && craft_choice.craft.IsOpen();
}

bool IsLoadOpen(const Choice<LoadOffer>& load)
{
    // The beam is recognised by its address, so callers must pass the member of craft_choice
    // itself; a copy would skip the test of whether the chosen craft can carry one.
    const bool carried = &load != &craft_choice.beam || CanCarryBeam(GetChosenCraftCode());
    return !IsChoiceFixed() && load.IsOpen() && carried;
}

bool IsAnyLoadOpen()
{
    return IsLoadOpen(craft_choice.warhead) || IsLoadOpen(craft_choice.beam) ||
           IsLoadOpen(craft_choice.countermeasure);
}

// ---- The craft

void ShowChosenCraft()
{
    // Noted even when no model is found or loaded. Otherwise FollowOthersChoices would see a
    // difference and try again in every frame.
    craft_screen.shown_craft = GetChosenCraftCode();
    const auto model =
        std::ranges::find(craft_screen.models, GetChosenCraftCode(), &CraftModel::craft_type);
    // The test for the end must stand first, as model may be read only when the craft is in the
    // list. After a failed load the viewer keeps its former model, and has_model stops DrawCraft
    // from showing that one.
    craft_screen.has_model = model != craft_screen.models.end() && LoadViewerModel(model->file);
}

void ShowBackground(Faction::Code faction)
{
    constexpr const char* kBackgrounds[][2] = {{"frontres\\craftmr.bmp", "frontres\\craftmi.bmp"},
                                               {"frontres\\craftsr.bmp", "frontres\\craftsi.bmp"}};
    craft_screen.background = faction;
    // The faction's code is the second index, so it must be 0 or 1.
    LoadSetupBackground(kBackgrounds[IsSolo() ? 1 : 0][faction]);
    ComposeSetupBackdrop("regoverlay");
}

// A melee goes by the chosen craft even when flown alone, since it is tested first. After that the
// pilot's career decides for a solo player and the team in combat.
Faction::Code GetFirstBackground()
{
    if (IsMelee(pilot.selection.game_type)) return GetChosenFaction();
    if (IsSolo()) return static_cast<Faction::Code>(pilot.career_faction);
    if (pilot.selection.game_type == GameType::Combat)
        return pilot.selection.team == kKelmarinTeam ? Faction::Kelmarin : Faction::Tovan;
    return GetChosenFaction();
}

// Returns the position for the pose in which the craft is shown.
Vector32 GetCraftPosition(int craft_code)
{
    constexpr struct {
        int craft_code;
        Vector32 position;
    } kPositions[] = {
        {kHackle, {25, -30, 20}},  {kDredge, {0, -120, 20}}, {kBarb, {10, -55, 20}},
        {kFinial, {0, 400, 30}},   {kQuoin, {40, 390, 45}},  {kCorbel, {-30, 240, 10}},
        {kLancet, {-10, 200, 10}}, {kFid, {40, 10, 40}},     {kPlinth, {-10, -200, 10}}};
    for (const auto& [code, position] : kPositions)
        if (code == craft_code) return position;
    // Craft without an entry stand in the middle. An entry such as 400 for the Finial moves the
    // craft back, from 1280 units before the eye to 1680.
    return {};
}

// In melees, craft of the Kelmarin other than the Plinth wear the markings after the group's own.
std::uint8_t GetCraftMarkings()
{
    constexpr int kMarkings = 4;
    const int craft = GetChosenCraftCode(), own = GetOwnFlightGroup().markings;
    const bool wears_own =
        !IsMelee(pilot.selection.game_type) || IsTovanCraftCode(craft) || craft == kPlinth;
    // The markings go round within 0 to 3: a group with 1 gives 2 here, and one with 3 gives 0.
    return static_cast<std::uint8_t>(wears_own ? own : own + 1 < kMarkings ? own + 1 : 0);
}

void DrawCraft()
{
    if (!craft_screen.has_model) return;
    const ViewerPose pose{.pitch = 110,
                          .heading = -135,
                          .roll = 20,
                          .position = GetCraftPosition(GetChosenCraftCode()),
                          .light = {-1, 0, 1},
                          .markings = GetCraftMarkings()};
    DrawViewerModel(pose, 84, 107, 347, IsSolo() ? 301 : 227);  // above the table of players
}

// ---- What it carries

// What can be changed is brighter than what is given; the waves are always bright. All is grey once
// the player is ready.
class LoadoutColumn {
public:
    enum Side { Left, Right };
    LoadoutColumn(const ScreenRect& first, Side side) : row_(first), side_(side) {}

    // Draws one row and moves 15 down, so rows appear in the order of the calls and one that is
    // left out leaves no gap.
    void Add(int label, const std::string& value, bool bright)
    {
        const std::string name = GetFrontText(label) + ": ";
        const bool ready = !IsSolo() && IsLocalPlayerReady();
        // A ready player's text carries no colours of its own, so the grey given to the draw call
        // holds for the whole row.
        const std::string text =
            ready ? name + value
                  : InColor(TextColor::Yellow, name) +
                        InColor(bright ? TextColor::Plain : TextColor::Yellow, value);
        ScreenRect place = row_;
        // Rows on the right are also drawn from their left end, which is set so that the text ends
        // at the edge: a text 100 wide starts at 431 - 100 = 331.
        if (side_ == Right) place.left = row_.right - MeasureText(text, kFont);
        DrawTextInRect(kFont, text, place, TextAlign::Left, ready ? front_colors.grey : kWhite);
        row_ = MoveScreenRect(row_, 0, 15);
    }

private:
    ScreenRect row_;
    Side side_;
};

std::string DescribeWaves(int waves)
{
    constexpr int kTextUnlimited = 447;
    if (settings.game.craft_waves == CraftWaves::Endless) return GetFrontText(kTextUnlimited);
    // The stored number leaves out the first wave: 2 is shown as 3. Without further waves the
    // answer is 1, whatever the offer says.
    return std::to_string(settings.game.craft_waves == CraftWaves::None ? 1 : waves + 1);
}

void DrawCraftLoadout()
{
    enum { kTextCraft = 605, kTextWaveSize = 573, kTextWaves = 267 };
    enum { kTextWarhead = 264, kTextCountermeasure, kTextBeam };
    enum { kTextWarheads = 273, kTextBeams = 283, kTextCountermeasures = 288 };
    DrawCraft();
    const CraftOffer& craft = craft_choice.craft.Get();
    LoadoutColumn left({88, 111, 234, 125}, LoadoutColumn::Left);
    left.Add(kTextCraft, GetFrontText(kTextCraftNames + craft.craft_code),
             MayChoose() && IsCraftOpen());
    left.Add(kTextWaveSize, std::to_string(craft.wave_size), true);
    left.Add(kTextWaves, DescribeWaves(craft.waves), true);

    LoadoutColumn right({275, 111, 431, 125}, LoadoutColumn::Right);
    right.Add(kTextWarhead, GetFrontText(kTextWarheads + GetChosenWarhead()),
              IsLoadOpen(craft_choice.warhead));
    // The row is missing for craft that cannot carry a beam, and the countermeasure moves up into
    // its place.
    if (CanCarryBeam(craft.craft_code))
        right.Add(kTextBeam, GetFrontText(kTextBeams + GetChosenBeam()),
                  IsLoadOpen(craft_choice.beam));
    right.Add(kTextCountermeasure, GetFrontText(kTextCountermeasures + GetChosenCountermeasure()),
              IsLoadOpen(craft_choice.countermeasure));
}

// ---- Texts

void DrawHeading()
{
    enum { kTextChoose = 263, kTextFixed = 606, kTextEquipment = 604 };
    const bool open = IsCraftOpen() || IsAnyLoadOpen();
    DrawPanelHeading(GetFrontText(open ? kTextChoose : kTextFixed) + ' ' +
                     GetFrontText(kTextEquipment) + ' ' +
                     InColor(TextColor::Yellow, GetText(GetOwnFlightGroup().name)));
}

// "You may choose craft and weapons."
void DrawStatusLine()
{
    enum { kTextYouChoose = 600, kTextYouChooseForAll, kTextHostChooses, kTextNobodyChooses };
    enum { kTextCraft = 609, kTextWeapons = 607, kTextNothing = 608 };
    constexpr ScreenRect kLine{84, 419, 430, 434};
    const int rule = GetCraftRule();
    const bool craft = IsCraftOpen(), load = IsAnyLoadOpen();
    const auto refuse = [&](int text) {
        DrawTextCentered(kFont, GetFrontText(text), kLine, front_colors.red);
    };
    // The order matters: a rule that lets nobody choose is named as the reason even if the offers
    // are open, and only then comes the case in which there is nothing to choose from.
    if (rule == CraftSelection::Nobody) return refuse(kTextNobodyChooses);
    if (!craft && !load) return refuse(kTextNothing);
    // Past the two refusals, every player has a choice or the host chooses for all, so lobby.host
    // alone tells the last two apart.
    const int who = rule == CraftSelection::EachPlayer ? kTextYouChoose
                    : lobby.host                       ? kTextYouChooseForAll
                                                       : kTextHostChooses;
    std::string line = GetFrontText(who);
    if (craft) line += ' ' + GetFrontText(kTextCraft);
    if (craft && load) line += ' ' + GetFrontText(kTextAnd);
    if (load) line += ' ' + GetFrontText(kTextWeapons);
    DrawTextCentered(kFont, line + '.', kLine, front_colors.highlight_green);
}

void DrawPilot(int frame)
{
    // In combat the team counts. Elsewhere the same faction is given for both emblems, and it
    // follows the chosen craft.
    if (pilot.selection.game_type == GameType::Combat)
        DrawPilotOfTeam(frame, pilot.selection.team);
    else
        DrawPilotBetweenEmblems(frame, GetChosenFaction(), GetChosenFaction());
}

// ---- Buttons

enum {
    kTextNext = 268,
    kTextPrevious,
    kTextChangeWarhead,
    kTextChangeCountermeasure,
    kTextChangeBeam
};

// This and DoLoadButton return whether the choice has changed.
bool DoCraftButtons(MenuLights& lights)
{
    constexpr SideButton kNext{11, 114, "craft1u", "craft1d", kTextNext},
        kPrevious{12, 142, "craft2u", "craft2d", kTextPrevious};
    if (!IsCraftOpen()) return false;
    SetActionLight(lights, kNext);
    SetActionLight(lights, kPrevious);
    // Both buttons have to run in every frame, so the calls are not joined by a short-circuit
    // operator. If both report a click, forward wins.
    const bool forward = DoActionButton(kNext), backward = DoActionButton(kPrevious);
    if (!forward && !backward) return false;
    craft_choice.craft.Step(forward);
    // Also updates shown_craft, so FollowOthersChoices does not load the same model again.
    ShowChosenCraft();
    // Outside melees the background belongs to the career, the team or the first craft, and stays
    // as it is.
    if (IsMelee(pilot.selection.game_type) && GetChosenFaction() != craft_screen.background)
        ShowBackground(GetChosenFaction());
    return true;
}

// The left mouse button takes the next one, the right one goes back.
bool DoLoadButton(const SideButton& button, Choice<LoadOffer>& load, MenuLights& lights)
{
    // A closed load gets neither a light nor a button.
    if (!IsLoadOpen(load)) return false;
    SetActionLight(lights, button);
    if (!DoActionButton(button)) return false;
    load.Step(WasLeftClicked());
    return true;
}

// Collects the lights of the usable buttons while running them, then draws the lights in one go. A
// player who may not choose gets the panel with no light set here.
void DoSideButtons()
{
    constexpr SideButton kWarhead{13, 170, "craft3u", "craft3d", kTextChangeWarhead},
        kBeam{14, 198, "craft4u", "craft4d", kTextChangeBeam},
        kCountermeasure{15, 226, "craft5u", "craft5d", kTextChangeCountermeasure};
    MenuLights lights{};
    bool changed = false;
    if (MayChoose()) {
        // The |= runs each call even after an earlier one has reported a change. The craft comes
        // last, so a new craft decides about the beam button from the next frame on.
        changed |= DoLoadButton(kCountermeasure, craft_choice.countermeasure, lights);
        changed |= DoLoadButton(kBeam, craft_choice.beam, lights);
        changed |= DoLoadButton(kWarhead, craft_choice.warhead, lights);
        changed |= DoCraftButtons(lights);
    }
    DrawMenuLights(lights);
    // One message covers all changes of the frame.
    if (changed && !IsSolo()) SendCraftChoice();
}

// Both callers have made sure that the player is alone, which is why the choices go to entry 0.
// They are stored before the launch slots are built.
void GoToFlight()
{
    StoreCraftChoices(lobby.players[0]);
    BuildLaunchSlots();
    SwitchScreen(RunWaitScreen);
}

// There are three ways back: to the flight groups in games with teams, to the team screen, or,
// once the teams are passed, out to the setup. The last asks for confirmation, and only after its
// button was used.
void DoBackButton()
{
    constexpr int kTextBackToGroups = 262;
    if (!IsEachForHimself()) {
        if (DoLeaveButton(kTextBack, kTextBackToGroups)) OpenFlightGroupScreen(Arrival::Back);
    } else if (!selection.teams_passed) {
        if (DoLeaveButton(kTextBack, kTextToTeams)) OpenTeamScreen(Arrival::Back);
    } else if (DoLeaveButton(kTextBreakOff, kTextToSetup) && AskToConfirm(kTextAskBackToSetup)) {
        SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    }
}

// The host may choose the craft for all, and a leader's last choice of groups may come late.
void FollowOthersChoices()
{
    // New choices are set up and sent first. The comparison below then catches a craft changed by
    // that as well as one taken over from the host.
    if (AreCraftChoicesOutdated()) {
        InitCraftChoices();
        SendCraftChoice();
    }
    if (GetChosenCraftCode() != craft_screen.shown_craft) ShowChosenCraft();
}

// Returns false when the screen is passed over.
bool Arrive()
{
    // Has to come first: both the way straight to the flight and ShowChosenCraft use the choices
    // made here.
    InitCraftChoices();
    if (IsSolo() && selection.quick_fly) {
        GoToFlight();
        return false;
    }
    // ShowChosenCraft searches this list, so it must be filled before.
    craft_screen.models = LoadCraftModels();
    ShowChosenCraft();
    ShowBackground(GetFirstBackground());
    SetFrontMousePos(kOverLargeButton);
    StartFadeIn();
    // Lets the others see the starting choice before any button has been used.
    if (!IsSolo()) SendCraftChoice();
    return true;
}

}  // namespace

// Draws first and handles input afterwards, so a change shows in the next frame. Alone, the player
// leaves by the fly button; with others the lobby decides when to go.
bool RunCraftSelectScreen(int frame)
{
    if (frame == 0 && !Arrive()) return false;
    DrawMissionTitle();
    DrawHeading();
    DrawCraftLoadout();
    DrawStatusLine();
    DrawPilot(frame);
    if (IsSolo()) {
        DoBackButton();
        if (DoFlyButton(kTextFly, kTextFly)) GoToFlight();
    } else {
        // The lobby has left the screen, so the rest of the frame must not touch the choices or
        // the buttons.
        if (DoCraftLobby(frame)) return false;
        FollowOthersChoices();
    }
    // Runs after FollowOthersChoices, so that a click steps on from the current choice and not
    // from an outdated one.
    DoSideButtons();
    return DoMenuBar(MenuBar::Setup);
}

void LeaveCraftSelectScreen()
{
    LeaveSetupScreen();
}
