// The display under the sight: what the player aims at, how it is doing, how far away it is, and
// what it is up to.
#include <algorithm>
#include <optional>

#include "base/units.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/course.h"
#include "cockpit/instruments/craft_figures.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/instruments/target_facts.h"
#include "cockpit/panel.h"
#include "model/queries.h"
#include "net/player_table.h"
#include "player/goal_targets.h"
#include "player/reports.h"
#include "player/target_geometry.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "world/combat/weapons.h"
#include "world/jump_stage.h"
#include "world/message_numbers.h"
#include "world/objects/objects.h"

namespace {

// The code passes these numbers through InBank before it looks up an element or remembers what it
// shows. TakeTarget forgets one unbroken run of numbers that ends at kSecondLine, so renumbering
// an element can take it out of that run and leave a stale value on the screen.
enum TargetElement {
    kKilometres = 83,
    kHundredths = 84,
    kFirstLine = 87,
    kSecondLine = 89,
    kSystemsLabel = 111,
    kDistanceLabel = 112,
    kShieldsLabel = 113,
    kHullLabel = 114,
    kName = 115,
};

constexpr char kActivityColor = kBlueText, kDetailColor = kYellowText;

// There are three states: empty, kNoRow once the display has been drawn without a target, and the
// row of the target drawn last. An empty optional differs from every int, so the comparison in
// DrawTargetDisplay then leads to TakeTarget even when there is no target.
std::optional<int> shown_target;  // none: everything is to be drawn

bool HasTovanPanel()
{
    return HasLocalCraft() && GetOwnCraft().is_tovan;
}

void DrawBlankDisplay()
{
    const bool has_own_picture =
        panel.bank == kMapBank || (panel.bank == kFullBank && HasTovanPanel());
    // On other panels the light of a display that works is a picture of a blank one.
    SetElementImage(InBank(has_own_picture ? kBlankDisplayElement : kFirstLightElement), 0);
}

// ---- Lines of text

enum class Align { Left, Centre, Right };

// The box of the line is filled with the ground colour before anything is written, so a short text
// leaves no remains of a longer one. An empty text therefore wipes the line, which is how
// ClearLine uses it.
void DrawLine(int element, int color, std::string_view text, Align align)
{
    const PanelElement& place = GetElement(InBank(element));
    SetLineBox(place, place.TextWidth(), 1);
    SetTextBackColor(kTargetDisplayGround);
    FillClipWindow();
    SetTextColor(color);
    SetTextPos(place.x, place.y);
    if (align == Align::Left)
        DrawString(text);
    else if (align == Align::Centre)
        DrawStringCentered(text);
    else
        DrawStringRight(text);
}

void ClearLine(int element)
{
    // The code -1 is remembered for a wiped line, so the line is filled once and not again in
    // every frame. A text with another code is then seen as a change and drawn.
    constexpr int kCleared = -1;
    if (ChangeShown(InBank(element), kCleared)) DrawLine(element, kActivityColor, {}, Align::Left);
}

// ---- A new target

// Draws a label, and the sign that follows its number. `places` is as wide as the number.
void DrawLabel(int element, int text, int number_element, std::string_view places, char sign)
{
    const PanelElement& label = GetElement(InBank(element));
    const PanelElement& number = GetElement(InBank(number_element));
    SetTextPos(label.x, label.y);
    DrawString(GetFlightText(TextSection::Panel, text));
    // The sign stands where a number of full width would end, measured in the current font. With
    // "000" the percent sign keeps its place whether the number is 7 or 100, so it need not be
    // drawn again with the number.
    SetTextPos(number.x + GetTextWidth(places), number.y);
    DrawGlyph(static_cast<std::uint8_t>(sign));
}

// DrawLabels and DrawNumbers both choose the font here. DrawLabel places the percent sign by the
// width of three digits, so numbers in another font would run into the sign or stand apart from
// it.
void SetPercentageFont()
{
    if (HasTovanPanel())
        SetTextFont(kLabelFont);
    else
        SetPanelFont();
}

// Labels and signs do not depend on which target is shown, so TakeTarget calls this only when no
// target was on display before. The panel font is set again at the end because the lines drawn
// next rely on it.
void DrawLabels()
{
    ClipToView();
    SetTextBackColor(kTargetDisplayGround);
    SetTextColor(HasTovanPanel() || GetViewSize() != kNarrowView ? kBlueText : kDimBlueText);
    DrawLabel(kDistanceLabel, kDistanceText, kKilometres, "00", '.');
    SetPercentageFont();
    DrawLabel(kShieldsLabel, kShieldsText, kTargetShieldsElement, "000", '%');
    DrawLabel(kHullLabel, kHullText, kTargetHullElement, "000", '%');
    DrawLabel(kSystemsLabel, kSystemsText, kTargetSystemsElement, "000", '%');
    SetPanelFont();
}

// The row must hold a shot, as the result of GetShot is used unchecked; TakeTarget tests it first.
// A shot that does not home, or whose target row is no longer in use, shows the text for nothing.
// The line is written only when the shot is taken as the target, not in every frame.
void DrawWarheadTarget(int shot)
{
    constexpr int kYou = 6;
    const int row = GetShot(shot)->homing ? GetShot(shot)->target_row : kNoRow;
    const std::string_view name = !IsInUse(row) ? GetNothingText()
                                  : world.objects[row].player == local_flight.player
                                      ? GetFlightText(TextSection::Panel, kYou)
                                      : FormatObjectName(row, kGroupAlone);
    DrawLine(kSecondLine, kDetailColor, name, Align::Right);
}

void TakeTarget(int target)
{
    // This must be read before shown_target is overwritten. An empty value and kNoRow count alike,
    // since in both cases the labels have to be drawn.
    const bool had_none = shown_target.value_or(kNoRow) == kNoRow;
    shown_target = target;
    // Forgetting what these elements showed makes the next ChangeShown report a change, even if
    // the new target happens to have the same numbers or codes as the old one.
    for (int element = kTargetSystemsElement; element <= kSecondLine; ++element)
        panel.shown[InBank(element)] = kNothingShown;
    panel.shown[InBank(kFirstLightElement)] = panel.shown[InBank(kBlankDisplayElement)] =
        kNothingShown;
    if (target == kNoRow) return DrawBlankDisplay();
    if (had_none) DrawLabels();
    // Both lines are wiped here because the later steps may leave them alone: DrawComponent
    // returns at once for an object that has an extension but is no craft. The wipe must also come
    // before DrawWarheadTarget, whose text it would otherwise erase.
    ClearLine(kFirstLine);
    ClearLine(kSecondLine);
    if (GetShot(target) && GetWeaponKind(world.objects[target].type).warhead_class != 0)
        DrawWarheadTarget(target);
}

// ---- Every frame

void DrawName(int target)
{
    // The name is put together and drawn in every frame without ChangeShown, so it follows at once
    // when the team identifies the craft and the group or the player's name may be told.
    TextBuffer name;
    name.Set(FormatObjectName(target, GetTargetNameStyle(target)));
    const int pilot = world.objects[target].player;
    // A negative number means that no player flies the object, so there is no name to add. The
    // name of a player in a concealed craft is left out.
    if (pilot >= 0 && !IsConcealed(target)) {
        name.Append(" (");
        name.Append(GetNetPlayerName(pilot));
        name.AppendChar(')');
    }
    DrawLine(kName, kDetailColor, name, Align::Centre);
}

int GetHull(int target)
{
    // Objects other than craft have no hull percentage here and show 100.
    return IsCraft(target) ? GetHullPercent(target) : 100;
}

int GetSystems(int target)
{
    constexpr int kStunned = 25;  // the most while the craft is stunned
    // An object without an extension has no ion hits to count, so it shows 100 while it has any
    // strength left and 0 after that.
    if (!GetExtension(target)) return world.objects[target].strength != 0 ? 100 : 0;
    if (!IsCraftPresent(target) || world.craft[target].IsDisabled()) return 0;
    const CraftRecord& craft = world.craft[target];
    // With 8 hits needed and 2 taken, 6 are left, which gives 75 percent. If the hits taken reach
    // or pass the number needed, left is no longer positive and the result is 0, never a negative
    // percentage.
    const int full = GetCraftType(craft).ion_hits_to_disable, left = full - craft.ion_hits_taken;
    const int percent = left > 0 ? ToPercent(RatioToFraction(left, full)) : 0;
    // A running timer only lowers the figure: 75 becomes 25, but 10 stays 10.
    return craft.disabled_timer != 0 ? std::min(percent, kStunned) : percent;
}

std::uint32_t GetDistance(int target)
{
    const PlayerRecord& player = GetOwnPlayer();
    const bool has_parts = IsGiantClass(world.objects[target].object_class);
    // On a giant object the distance runs to the chosen component, as the middle may be far from
    // the part aimed at. That needs a craft row to measure from, so on the map or without a craft
    // of one's own the distance to the object as a whole is used.
    if (has_parts && !player.map_mode && HasLocalCraft())
        return GetDistanceToComponent(player.craft_row, target, player.target_component);
    return GetDistanceToObject(local_flight.player, target);
}

// The least that is left of a shield still shows as 1.
int GetShownShields(int row)
{
    if (!IsCraft(row) || !IsCraftPresent(row)) return 0;
    const CraftRecord& craft = world.craft[row];
    return std::max(GetShieldPercent(row), craft.front_shield + craft.rear_shield > 0 ? 1 : 0);
}

void DrawNumbers(int target)
{
    SetTextBackColor(kTargetDisplayGround);
    // The three percentages use the font for which their signs were placed. The panel font must be
    // back before the distance is written, since DrawLabels placed the decimal point by that one.
    SetPercentageFont();
    DrawElementNumber(InBank(kTargetShieldsElement), GetShownShields(target), 1);
    DrawElementNumber(InBank(kTargetHullElement), GetHull(target), 1);
    DrawElementNumber(InBank(kTargetSystemsElement), GetSystems(target), 1);
    SetPanelFont();
    // The two halves are separate elements on either side of the point that DrawLabels drew. The
    // hundredths ask for two digits, so 1 kilometre and 5 hundredths reads 1.05 and not 1.5.
    const auto [whole, hundredths] = ToKilometres(GetDistance(target));
    DrawElementNumber(InBank(kKilometres), whole, 1);
    DrawElementNumber(InBank(kHundredths), hundredths, 2);
}

// ---- Large craft and things: what is aboard, and the part that is aimed at

void DrawCargo(int target)
{
    // Presence is asked only of craft. Code 0 is also the code that GetCargoLine gives for unknown
    // cargo, so a craft that goes from unknown cargo to absent keeps its code and its line is not
    // drawn again.
    const CargoLine cargo = !IsCraft(target)         ? CargoLine{0, GetNothingText()}
                            : IsCraftPresent(target) ? GetCargoLine(target)
                                                     : CargoLine{0, GetUnknownText()};
    if (ChangeShown(InBank(kFirstLine), cargo.code))
        DrawLine(kFirstLine, kActivityColor, cargo.text,
                 HasTovanPanel() ? Align::Left : Align::Right);
}

void DrawComponent(int target)
{
    constexpr int kNoPart = 50;  // no component has this number
    constexpr int kSmallBridge = 26;
    // The second line of such an object is left as it is, which keeps the name that
    // DrawWarheadTarget may have written there.
    if (GetExtension(target) && !IsCraft(target)) return;
    const int part = GetExtension(target) ? GetOwnPlayer().target_component : kNoPart;
    if (!ChangeShown(InBank(kSecondLine), part)) return;
    const int type = world.objects[target].type;
    // The component type serves directly as the number of its text in the Cockpit section. An
    // object without an extension has no part and gets the text for nothing.
    int text = part == kNoPart ? kNothingText : GetComponentType(type, part);
    if (text == kBridge && (type == kMerlon || type == kBartizan)) text = kSmallBridge;
    DrawLine(kSecondLine, kDetailColor, GetFlightText(TextSection::Cockpit, text), Align::Right);
}

// ---- Fighters: what the pilot does, and with whom

void DrawActivity(int text, int object)
{
    // The remembered code is the number of the full message, though only its first word is shown.
    // A message without a space is shown whole, because find then returns npos.
    if (ChangeShown(InBank(kFirstLine), text)) {
        const std::string_view activity = GetFlightText(TextSection::Messages, text);
        const std::string_view first_word = activity.substr(0, activity.find(' '));
        DrawLine(kFirstLine, kActivityColor, first_word, Align::Left);
    }
    if (object == kNoRow)
        ClearLine(kSecondLine);
    else if (ChangeShown(InBank(kSecondLine), object))
        DrawLine(kSecondLine, kDetailColor, FormatObjectName(object, kTypeAndGroup), Align::Right);
}

// The order sets the precedence: a player who is jumping is shown as returning home even with a
// target still chosen, and flying free is what remains when there is neither.
void DrawPlayerActivity(const PlayerRecord& pilot)
{
    if (pilot.hyperspace_stage != kNoJump)
        DrawActivity(kMessageReturningHome, kNoRow);
    else if (pilot.target != kNoRow)
        DrawActivity(kMessageAttacking, pilot.target);
    else
        DrawActivity(kMessageFlyingFree, kStartPointWord);
}

// What players do is told in combat missions alone.
void DrawPilot(int target)
{
    const int pilot = world.objects[target].player;
    // A craft whose group name is kept secret does not tell its activity either if a computer
    // pilot flies it. Both lines are then wiped, as they are for objects that are no craft and for
    // players outside combat missions.
    const bool hides_group = GetTargetNameStyle(target) == kTypeAlone;
    if (IsCraft(target) && pilot < 0 && !hides_group) {
        DrawActivity(GetActivityText(GetShownPlan(target)), world.craft[target].target_word);
    } else if (IsCraft(target) && pilot >= 0 && world.header.IsCombat()) {
        DrawPlayerActivity(world.players[pilot]);
    } else {
        ClearLine(kFirstLine);
        ClearLine(kSecondLine);
    }
}

// On the training course its figures take the place of the target.
void DrawCourse()
{
    const PanelElement& window = GetElement(InBank(kTargetWindowElement));
    // The ground is filled only when the panel is new. After that DrawCoursePanel, which is told
    // the same flag, draws over what is already there.
    if (panel.is_new) {
        SetClipRect(window.x, window.y, window.x + window.WindowWidth(),
                    window.y + window.WindowHeight());
        SetTextBackColor(kTargetDisplayGround);
        FillClipWindow();
    }
    DrawCoursePanel(window.x, window.y, panel.is_new);
}

}  // namespace

void DrawTargetDisplay()
{
    if (world.mission.course_on) return DrawCourse();
    // The map has its own bank, where the display does not depend on the craft, so neither the
    // fitted panel system nor damage to the targeting is looked at.
    if (panel.bank != kMapBank) {
        const OwnCraft own = GetOwnCraft();
        if (!own.Shows(PanelSystem::TargetDisplay)) return;
        if (!own.Works(kTargetingBit)) {
            DrawBlankDisplay();
            return RefreshTargetDisplay();  // all is drawn once it works again
        }
    }
    SetPanelFont();
    // A row that is no longer in use counts as no target, so nothing below reads an object that
    // has gone. The panel font is set before this because TakeTarget measures and writes with it.
    const int row = GetOwnPlayer().target, target = IsInUse(row) ? row : kNoRow;
    if (shown_target != target) TakeTarget(target);
    if (target == kNoRow) return;
    DrawName(target);
    DrawNumbers(target);
    if (world.objects[target].object_class != kFighterClass) {
        DrawCargo(target);
        DrawComponent(target);
    } else {
        DrawPilot(target);
    }
}

void RefreshTargetDisplay()
{
    // The value is emptied and not set to kNoRow, which would mean that the blank display is
    // already drawn. Without a target nothing would then be drawn again.
    shown_target.reset();
}
