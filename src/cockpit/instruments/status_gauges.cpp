// The state of the player's own craft: what works, shields and hull, speed, energy, the clock.
#include <algorithm>

#include "base/units.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/panel.h"
#include "player/views.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "world/combat/craft_systems.h"
#include "world/sound_numbers.h"

// ---- What is fitted, and what works

// A light shows an instrument as working or as broken. In a Tovan's full cockpit it has only the
// second picture, which covers what is broken.
void DrawSystemLights(const OwnCraft& own)
{
    using enum PanelSystem;
    constexpr int kBroken = kPanelSystems;  // the pictures of all working ones come first
    constexpr unsigned kReducedLacks = GetPanelBits(UpperGuns, LowerGuns, Warheads),
                       kTovanLacks = GetPanelBits(BeamGauge, BeamEnergy);
    const bool is_reduced = panel.view == PlayerView::ReducedCockpit;
    const bool covers_only = own.is_tovan && !is_reduced;
    unsigned lights = own.craft.panel_fitted;
    if (is_reduced) lights &= ~(own.is_tovan ? kReducedLacks | kTovanLacks : kReducedLacks);
    for (int system = 0; system < kPanelSystems; ++system) {
        const bool works = own.Shows(static_cast<PanelSystem>(system));
        if (!(lights >> system & 1) || (covers_only && works)) continue;
        SetElementImage(InBank(kFirstLightElement + system), works || covers_only ? 0 : kBroken);
    }
    RefreshTargetDisplay();  // a light may cover it
}

void BlankMissingEquipment(const OwnCraft& own)
{
    constexpr int kShieldBarPlate = 108, kBeamGaugePlate = 109, kBeamBarPlate = 110;
    if (own.is_tovan || own.object.type == kFinial) return;  // their panels stay bare
    if (!own.IsFitted(kBeamBit)) {
        SetElementImage(InBank(kBeamGaugePlate), 0);
        SetElementImage(InBank(kBeamBarPlate), 0);
    }
    if (!own.IsFitted(kShieldBit)) SetElementImage(InBank(kShieldBarPlate), 0);
}

// ---- Shields and hull

namespace {

constexpr int kFullLevel = 9, kHitLevel = 10;

// A gauge has two layers of ten levels. The upper one begins where the lower is full, at half of
// what the shield can hold.
struct ShieldReading {
    int lower = 0, upper = 0;
    int percent = 0;
};

int GetLevel(std::uint16_t fraction)
{
    return fraction == 0xffff ? kFullLevel : kFullLevel * fraction / 0x10000;
}

ShieldReading ReadShield(const OwnCraft& own, int side)
{
    const int half = GetShieldMaximum(own.craft) / 2;
    const int shield = own.Works(kShieldBit) ? std::max(GetShield(own.craft, side), 0) : 0;
    if (half == 0) return {};
    if (shield < half) {
        const std::uint16_t part = RatioToFraction(shield, half);
        return {GetLevel(part), 0, ToPercent(part)};
    }
    const std::uint16_t part = RatioToFraction(shield - half, half);
    return {kFullLevel, GetLevel(part), 100 + ToPercent(part)};
}

int last_hit_side = 0;

bool IsCountingDown(PlayerCountdown countdown)
{
    return local_flight.player_countdowns[local_flight.player][countdown] != 0;
}

void DrawShieldLevel(int element, int level)
{
    constexpr int kColors[] = {44, 52, 53, 54, 56, 57, 58, 60, 61, 62, 46};
    SetElementColor(element, kColors[level], level == 0);
}

void DrawShieldPictures(int element, ShieldReading reading, bool is_hit)
{
    if (is_hit) (reading.upper != 0 ? reading.upper : reading.lower) = kHitLevel;
    DrawShieldLevel(element, reading.lower);
    DrawShieldLevel(element + 1, reading.upper);
}

void DrawShieldPercentage(int element, const ShieldReading& reading)
{
    constexpr int kColors[] = {46, 55, 55, 55, 59, 59, 59, 63, 63, 63};
    if (!ChangeShown(element, reading.percent)) return;
    SetTextFont(kReadingFont);
    SetTextBackColor(kPanelGround);
    const PanelElement& place = GetElement(element);
    SetLineBox(place, GetTextWidth("123%"));
    FillClipWindow();
    SetTextColor(kColors[reading.lower]);
    SetTextPos(place.x, place.y);
    TextBuffer text;
    text.AppendInt(reading.percent);
    text.AppendChar('%');
    DrawStringRight(text);
}

// Returns the damage in thirds of what the hull can take: 0 sound, 2 about to break, 3 breaking.
int GetHullDamage(const CraftRecord& craft)
{
    const std::int32_t third = craft.hull_strength / 3;
    return third == 0 ? 2 : craft.hull_damage / third;
}

int GetHullState(const CraftRecord& craft)
{
    constexpr int kSound = 2, kHit = 3;
    return IsCountingDown(kHullHitCountdown) ? kHit : kSound - std::min(GetHullDamage(craft), 2);
}

}  // namespace

void NoteShieldHit(int side)
{
    last_hit_side = side;
}

void DrawShieldDisplays(const OwnCraft& own)
{
    constexpr int kElements[] = {35, 37}, kHullElement = 39, kAsText = -1;
    if (!own.Shows(PanelSystem::Shields)) return;
    for (int side : {0, 1}) {
        const int element = InBank(kElements[side]);
        const ShieldReading reading = ReadShield(own, side);
        const bool is_hit = IsCountingDown(kShieldHitCountdown) && last_hit_side == side;
        if (GetElement(element).field_6 == kAsText)
            DrawShieldPercentage(element, reading);
        else
            DrawShieldPictures(element, reading, is_hit);
    }
    SetElementImage(InBank(kHullElement), GetHullState(own.craft));
}

// ---- Speed

namespace {

void DrawSpeedElement(int element, int value)
{
    SetPanelFont();
    SetTextBackColor(kPanelGround);
    DrawElementNumber(InBank(element), value, 1);
}

}  // namespace

void DrawSpeedNumber(const OwnCraft& own)
{
    constexpr int kFourNinths = 29127;  // in 65536ths: the panel's unit of speed is larger
    if (own.Shows(PanelSystem::Speed))
        DrawSpeedElement(kSpeedElement, (own.extension.speed * kFourNinths + 0x8000) >> 16);
}

void DrawThrottleNumber(const OwnCraft& own)
{
    if (own.Shows(PanelSystem::Speed))
        DrawSpeedElement(kThrottleElement,
                         ToPercent(own.craft.throttle) * (own.craft.IsBoosted() ? 2 : 1));
}

// ---- The clock of the mission, or of its end

void DrawMissionClock(const OwnCraft&)
{
    const bool runs_down = world.mission.course_on || world.mission.final_period;
    const int minutes = runs_down ? world.time_limit.minutes : world.clock.minutes;
    const int seconds = runs_down ? world.time_limit.seconds : world.clock.seconds;
    if (!ChangeShown(kClockElement, minutes * 60 + seconds)) return;
    const bool is_narrow = GetViewSize() == kNarrowView;
    const PanelElement& place = GetElement(kClockElement);
    SetTextFont(kReadingFont);
    ClipToView();
    SetTextBackColor(kPanelGround);
    SetTextColor(is_narrow ? kDimYellowText : kYellowText);
    SetTextPos(place.x, place.y);
    DrawNumber32(minutes, 2, runs_down ? 2 : 1);
    SetTextPos(place.x + GetTextWidth("00:") + (is_narrow ? 0 : 1), place.y);
    DrawNumber32(seconds, 2, 2);
    if (!panel.is_new) return;
    SetTextPos(place.x + GetTextWidth("00"), place.y);
    DrawGlyph(':');
}

// ---- Where the energy goes

namespace {

constexpr int kEngineBar = 42, kLaserBar = 43, kShieldBar = 44, kBeamBar = 45;

constexpr int kAllEnergy = 2 * kRechargeFull;  // The engines get what is left of it.

void DrawTovanEnergyBars(const OwnCraft& own)
{
    const int spacing = ByViewWidth(2, 3, 5), per_rate = panel.bank == kFullBank ? 1 : 2;
    const int lasers = own.craft.gun_recharge, shields = own.craft.shield_recharge;
    const auto draw = [&](PanelSystem system, int element, int rate, int highest, int step) {
        if (own.Shows(system))
            DrawElementBar(InBank(element), rate * per_rate, highest * per_rate, step);
    };
    draw(PanelSystem::EngineEnergy, kEngineBar, kAllEnergy - lasers - shields, kAllEnergy, spacing);
    draw(PanelSystem::ShieldEnergy, kShieldBar, shields, kRechargeFull, 2 * spacing);
    draw(PanelSystem::LaserEnergy, kLaserBar, lasers, kRechargeFull, 2 * spacing);
}

void DrawPlainEnergyBars(const OwnCraft& own)
{
    constexpr int kSegments = 12, kPerRate = 3;
    const int spacing = ByViewWidth(2, 4, 6);
    const auto draw = [&](PanelSystem system, int element, int lit) {
        if (own.Shows(system)) DrawElementBar(InBank(element), lit, kSegments, spacing);
    };
    int left = kSegments / 2 - (own.craft.gun_recharge - kRechargeNeutral);
    draw(PanelSystem::LaserEnergy, kLaserBar, own.craft.gun_recharge * kPerRate);
    if (own.IsFitted(kShieldBit)) {
        left -= own.craft.shield_recharge - kRechargeNeutral;
        draw(PanelSystem::ShieldEnergy, kShieldBar, own.craft.shield_recharge * kPerRate);
    }
    if (own.IsFitted(kBeamBit)) {
        left -= own.craft.beam_recharge - kRechargeNeutral;
        draw(PanelSystem::BeamEnergy, kBeamBar, own.craft.beam_recharge * kPerRate);
    }
    draw(PanelSystem::EngineEnergy, kEngineBar, left);
}

}  // namespace

void DrawEnergyBars(const OwnCraft& own)
{
    own.is_tovan ? DrawTovanEnergyBars(own) : DrawPlainEnergyBars(own);
}

// ---- Countermeasures

void DrawCountermeasureDisplay(const OwnCraft& own)
{
    constexpr int kLampElement = 47, kCountElement = 48, kDigits = 3;
    const PanelElement& place = GetElement(kCountElement);
    if (!IsPlaced(place)) return;
    if (ChangeShown(kCountElement, own.craft.countermeasure_count)) {
        SetTextFont(kReadingFont);
        SetLineBox(place, GetTextWidth("000"));
        SetTextBackColor(kPanelGround);
        FillClipWindow();
        SetTextColor(kYellowText);
        SetTextPos(place.x, place.y);
        DrawNumber32(own.craft.countermeasure_count, kDigits, 1);
    }
    SetElementImage(kLampElement, own.craft.countermeasure_timer != 0);
}

// ---- The alert of a Tovan craft that is about to break up

namespace {

int alert_count = 1;  // frames in which the lamp burned, counted round and round

bool IsCritical(const OwnCraft& own)
{
    constexpr int kShieldsGone = 100;
    constexpr int kLastThird = 2;  // beyond it the craft breaks up, and no alarm helps
    return own.craft.front_shield + own.craft.rear_shield < kShieldsGone &&
           GetHullDamage(own.craft) == kLastThird;
}

// After the lamp has burned for many frames, the alert steps through further texts.
void DrawAlertText(bool is_on)
{
    constexpr int kElement = 127, kFirstText = 25, kMoreFrom = 512, kFramesPerText = 16;
    const int text = std::max(alert_count - kMoreFrom, 0) / kFramesPerText;
    if (!ChangeShown(kElement, 2 * text + is_on)) return;
    const PanelElement& place = GetElement(kElement);
    SetTextFont(kLabelFont);
    SetLineBox(place, place.TextWidth());
    const int ground = place.field_4;
    SetTextColor(place.TextColor() + is_on);
    SetTextBackColor(ground + 2 * is_on);
    FillClipWindow();
    SetTextPos(place.x, place.y);
    DrawStringCentered(GetFlightText(TextSection::Indicators, kFirstText + text));
}

}  // namespace

void ResetCriticalAlert()
{
    alert_count = 1;
}

void DrawCriticalAlert(const OwnCraft& own)
{
    constexpr int kLampElement = 50, kLastCount = 751;
    if (!own.is_tovan || !IsPlaced(GetElement(kLampElement))) return;
    const bool is_on = IsCritical(own) && IsBlinkOn();
    if (is_on) {
        PlaySoundEffect(kSoundCriticalAlarm, kInCockpit, local_flight.player);
        alert_count = alert_count == kLastCount ? 1 : alert_count + 1;
    }
    if (panel.view != PlayerView::Cockpit) return;
    SetElementImage(kLampElement, is_on);
    DrawAlertText(is_on);
}
