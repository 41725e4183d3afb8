// The page below the view of the target: all that is known of it, in words.
#include <algorithm>
#include <optional>

#include "ai/pilots.h"
#include "base/units.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/craft_figures.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/instruments/target_facts.h"
#include "cockpit/panel.h"
#include "player/goal_targets.h"
#include "player/reports.h"
#include "player/target_geometry.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "world/combat/shots.h"
#include "world/objects/type_tables.h"

namespace {

enum DetailElement {  // of the full cockpit's bank
    kName = 94,
    kCargo = 95,
    kDistance = 96,
    kFirstLamp = 98,
    kActivity = 104,
    kObject = 105,
    kObjectDistance = 106,
    kTime = 107,
    kFirstLampLabel = 135,
    kShieldsLabel = 139,
    kHullLabel = 140,
    kDistanceLabel = 141,
    kCargoLabel = 142,
    kLines = 143,
};

std::string_view GetLabel(int text)
{
    return GetFlightText(TextSection::Panel, text);
}

// ---- Lines of a label and what it is about, up to the right edge of the page

void BeginLine(int element, int label)
{
    const PanelElement &place = GetElement(element), &lines = GetElement(kLines);
    SetLineBox(place, lines.x + lines.TextWidth() - place.x);
    FillClipWindow();
    SetTextColor(GetViewSize() == kNarrowView ? kDimBlueText : kBlueText);
    SetTextPos(place.x, place.y);
    DrawString(GetLabel(label));
}

void DrawTwoPlaces(int first, char separator, int second)
{
    DrawNumber32(first, 2, 1);
    DrawGlyph(static_cast<std::uint8_t>(separator));
    DrawNumber32(second, 2, 2);
}

void DrawActivity(int target)
{
    constexpr int kNow = 7;
    const int activity = GetActivityText(GetShownPlan(target));
    if (!ChangeShown(kActivity, activity)) return;
    BeginLine(kActivity, kNow);
    SetTextColor(kYellowText);
    DrawString(GetFlightText(TextSection::Messages, activity));
}

// The object or the waypoint that the target's activity is about.
struct Object {
    int row;
    std::uint32_t distance;
    bool IsPlace() const { return row >= kStartPointWord; }  // also true for kNoRow
};

Object FindObject(int target)
{
    const CraftRecord& craft = world.craft[target];
    const int row = GetPilotsTarget(target);
    const bool waits = GetShownPlan(target) == GetPlanSlot(BuiltinPlan::waitpln);
    if (craft.IsDisabled() || waits || row == kNoRow) return {kNoRow, 0};
    if (world.objects[target].IsFlownByPlayer())
        return {row, GetDirectionBetween(target, row).distance};
    const Vector32 way = Vector32(craft.target_point) - world.objects[target].position;
    return {row, VectorToAngles(way).distance};
}

void DrawObject(const Object& object)
{
    constexpr int kNone = 8, kIsTarget = 9, kIsPlace = 10;
    if (!ChangeShown(kObject, object.row)) return;
    BeginLine(kObject, object.IsPlace() ? kIsPlace : kIsTarget);
    DrawString(object.row == kNoRow ? GetLabel(kNone)
                                    : FormatObjectName(object.row, kTypeAndGroup));
}

void DrawObjectDistance(const Object& object)
{
    constexpr int kToTarget = 11, kToPlace = 12, kLabels = 2, kNoDistance = -1;
    const auto [whole, hundredths] = ToKilometres(object.distance);
    const int line = object.row == kNoRow  // the distance and its label in one number
                         ? kNoDistance
                         : (whole * 100 + hundredths) * kLabels + object.IsPlace();
    if (!ChangeShown(kObjectDistance, line)) return;
    BeginLine(kObjectDistance, object.IsPlace() ? kToPlace : kToTarget);
    if (line == kNoDistance) return;
    SetTextColor(kRedText);
    DrawTwoPlaces(whole, '.', hundredths);
}

// Returns the seconds until the target arrives or ends its wait, or nothing if that is unknown.
std::optional<int> FindTimeLeft(int target, const Object& object)
{
    constexpr std::uint32_t kWayPerSecond = 18;  // at speed 1
    using enum BuiltinPlan;
    const int speed = world.extensions[target].speed, plan = GetShownPlan(target);
    if (speed != 0) return static_cast<int>(object.distance / (speed * kWayPerSecond));
    if (plan == GetPlanSlot(board2pln) || plan == GetPlanSlot(waitpln))
        return std::max(world.craft[target].manoeuvre_timer, 0) / kTicksPerSecond;
    return object.distance == 0 ? std::optional(0) : std::nullopt;
}

void DrawTimeLeft(int target, const Object& object)
{
    constexpr int kStopped = 13, kAtTarget = 14, kAtPlace = 15, kLabels = 16;
    const std::optional<int> seconds = FindTimeLeft(target, object);
    const int label = world.extensions[target].speed == 0                  ? kStopped
                      : world.craft[target].target_word >= kStartPointWord ? kAtPlace
                                                                           : kAtTarget;
    const int line = (seconds ? *seconds + 1 : 0) * kLabels + label;  // both in one number, too
    if (!ChangeShown(kTime, line)) return;
    BeginLine(kTime, label);
    SetTextColor(kGreenText);
    if (seconds)
        DrawTwoPlaces(*seconds / 60, ':', *seconds % 60);
    else
        DrawString(GetUnknownText());
}

// ---- What is known of everything

void ClearBox(const PanelElement& place, int width, int height)
{
    SetClipRect(place.x, place.y, place.x + width, place.y + height);
    FillClipWindow();
}

void DrawName(int target)
{
    const PanelElement& place = GetElement(kName);
    SetLineBox(place, place.TextWidth(), 1);
    FillClipWindow();
    if (target == kNoRow) return;
    SetTextPos(place.x, place.y);
    SetTextColor(kYellowText);
    DrawStringCentered(FormatObjectName(target, GetTargetNameStyle(target)));
}

void DrawDistance(int target)
{
    const auto [whole, hundredths] = ToKilometres(GetDistanceToObject(local_flight.player, target));
    if (!ChangeShown(kDistance, whole * 100 + hundredths)) return;
    const PanelElement& place = GetElement(kDistance);
    SetLineBox(place, GetTextWidth("00.00"));
    FillClipWindow();
    SetTextColor(kRedText);
    SetTextPos(place.x, place.y);
    DrawNumber32(whole, whole < 10 ? 1 : 2, 1);
    DrawGlyph('.');
    DrawNumber32(hundredths, 2, 2);
}

void DrawCargo(int target)
{
    const CargoLine cargo = GetCargoLine(target);
    if (!ChangeShown(kCargo, cargo.code)) return;
    const PanelElement& place = GetElement(kCargo);
    SetLineBox(place, place.TextWidth(), 1);
    FillClipWindow();
    SetTextColor(kBlueText);
    SetTextPos(place.x, place.y);
    DrawString(cargo.text);
}

void DrawDetailLabels()
{
    constexpr int kCargoPart = 17;
    const auto draw = [](int element, std::string_view text) {
        const PanelElement& place = GetElement(element);
        ClipToView();
        SetTextColor(place.TextColor());
        SetTextPos(place.x, place.y);
        DrawString(text);
        DrawGlyph(':');
    };
    draw(kDistanceLabel, GetLabel(kDistanceText));
    draw(kShieldsLabel, GetLabel(kShieldsText));
    draw(kHullLabel, GetLabel(kHullText));
    draw(kCargoLabel, GetFlightText(TextSection::Cockpit, kCargoPart));
}

int shown_target = kNoRow;

void TakeTarget(int target)
{
    shown_target = target;
    for (const int element : {kCargo, kDistance, kActivity, kObject, kObjectDistance, kTime})
        panel.shown[element] = kNothingShown;
    DrawName(target);
    const PanelElement& lines = GetElement(kLines);
    ClearBox(lines, lines.TextWidth(), lines.TextHeight());
}

}  // namespace

void DrawTargetDetails()
{
    SetTextBackColor(kPanelGround);
    SetTextFont(kReadingFont);
    const int row = GetOwnPlayer().target, target = IsInUse(row) ? row : kNoRow;
    if (panel.is_new) DrawDetailLabels();
    if (panel.is_new || target != shown_target) TakeTarget(target);
    if (target == kNoRow) return;
    DrawDistance(target);
    DrawCargo(target);
    if (!IsCraft(target) || KeepsSecrets(target)) return;
    DrawActivity(target);
    const Object object = FindObject(target);
    DrawObject(object);
    DrawObjectDistance(object);
    DrawTimeLeft(target, object);
}

// ---- Its weapons

namespace {

enum LampState { kNotFitted = 0, kFitted = 1, kInUse = 2 };

LampState Blink(bool in_use)
{
    return in_use && IsBlinkOn() ? kInUse : kFitted;
}

template <class IsKind>
LampState GetGunState(const CraftRecord& craft, IsKind is_kind)
{
    LampState state = kNotFitted;
    for (int bank = 0; bank < craft.gun_banks; ++bank)
        if (is_kind(craft.bank_kind[bank])) state = Blink(craft.fire_mode[bank] != kHoldFire);
    return state;
}

// A computer pilot's warheads show only while he attacks with them.
LampState GetWarheadState(int row)
{
    const CraftRecord& craft = world.craft[row];
    if (!world.objects[row].IsFlownByPlayer() && craft.manoeuvre != Manoeuvre::RocketAttack)
        return kNotFitted;
    LampState state = kNotFitted;
    for (int launcher = 0; launcher < craft.launchers; ++launcher)
        if (craft.warhead_type[launcher] != 0) state = Blink(craft.lock_ticks > 0);
    return state;
}

LampState GetBeamState(const CraftRecord& craft)
{
    if (craft.beam_fitted == 0) return kNotFitted;
    return craft.beam_active && craft.beam_energy != 0 ? kInUse : kFitted;
}

void DrawLamp(int number, LampState state)
{
    SetElementImage(kFirstLamp + number, state);
    const PanelElement& place = GetElement(kFirstLampLabel + number);
    if (!ChangeShown(kFirstLampLabel + number, state)) return;
    const std::string_view text = GetFlightText(TextSection::TargetDetail, number);
    SetLineBox(place, GetTextWidth(text));
    SetTextBackColor(state == kInUse ? place.TextColor() + 1 : kPanelGround);
    FillClipWindow();
    if (state == kNotFitted) return;
    SetTextColor(state == kInUse ? kPanelGround : place.TextColor());
    SetTextPos(place.x, place.y);
    DrawString(text);
}

}  // namespace

void DrawTargetWeaponLights()
{
    const int target = GetOwnPlayer().target;
    const bool is_craft = IsCraft(target);
    SetTextBackColor(kPanelGround);
    DrawElementNumber(kDetailShieldsElement, is_craft ? GetShieldPercent(target) : 0, 1);
    DrawElementNumber(kDetailHullElement, is_craft ? GetHullPercent(target) : 0, 1);
    const CraftRecord none{}, &craft = is_craft ? world.craft[target] : none;
    DrawLamp(0, GetGunState(craft, IsLaserBank));
    DrawLamp(1, GetGunState(craft, [](int kind) { return kind == kIonBolt; }));
    DrawLamp(2, is_craft ? GetWarheadState(target) : kNotFitted);
    DrawLamp(3, GetBeamState(craft));
}
