// Which instruments a view has, and when they are drawn: with every frame, and together with the
// labels whenever the panel has been painted anew.
#include <algorithm>
#include <utility>

#include "cockpit/cockpit.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel.h"
#include "player/reports.h"
#include "player/seats.h"
#include "player/views.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "sound/flight_sound.h"

namespace {

// ---- Two switches of Tovan craft, in elements that other cockpits have for the beam

void DrawShieldMode(const OwnCraft& own)
{
    constexpr int kElement = 51;
    if (own.is_tovan && own.Shows(PanelSystem::Shields) && IsPlaced(GetElement(kElement)))
        SetElementImage(kElement, own.craft.shield_mode);
}

void DrawBooms(const OwnCraft& own)
{
    constexpr int kElement = 45;
    // The negation turns the bit into 0 or 1: picture 0 while kCruiseTrim is set in the trim,
    // otherwise picture 1.
    if (own.is_tovan && IsPlaced(GetElement(kElement)))
        SetElementImage(kElement, !(own.craft.trim & kCruiseTrim));
}

// ---- The instruments of each view, in the order in which they are drawn

// These need no craft, but the lists hold functions of one type.
void DrawOwnTarget(const OwnCraft&)
{
    DrawTargetDisplay();
}
void DrawPages(const OwnCraft&)
{
    PaintOpenPages();
}
void DrawOwnName(const OwnCraft&)
{
    DrawOwnCraftName();
}

constexpr Instrument* kCockpitInstruments[] = {
    UpdateRadar,         DrawCannonDisplays,        DrawLockIndicator,  DrawOwnTarget,
    DrawWarheadDisplays, DrawShieldDisplays,        DrawBeamGauge,      DrawMissionClock,
    DrawShieldMode,      DrawSpeedNumber,           DrawThrottleNumber, DrawEnergyBars,
    DrawThreatWarnings,  DrawCountermeasureDisplay, DrawBooms,          DrawPages,
    DrawOwnName};

// Leaves out the mission clock, the shield mode, the countermeasures and the booms of the full
// cockpit.
constexpr Instrument* kReducedInstruments[] = {
    UpdateRadar,    DrawCannonDisplays, DrawLockIndicator, DrawWarheadDisplays, DrawThreatWarnings,
    DrawOwnTarget,  DrawShieldDisplays, DrawBeamGauge,     DrawSpeedNumber,     DrawThrottleNumber,
    DrawEnergyBars, DrawPages,          DrawOwnName};

// ---- The map

// Names what the camera follows, or what it looks at.
void DrawMapLine(int element, int row, int color, int text)
{
    if (!ChangeShown(InBank(element), row)) return;
    const PanelElement& place = GetElement(InBank(element));
    SetTextFont(kReadingFont);
    // The clip rectangle has to be set before FillClipWindow, which paints just that area. The
    // fill removes the old line, which may have been longer than the new one.
    SetClipRect(place.x, place.y, place.x + place.TextWidth(), place.y + place.TextHeight());
    SetTextBackColor(flight_display.background_index);
    FillClipWindow();
    SetTextColor(color);
    SetTextPos(place.x, place.y);
    TextBuffer line;
    line.Set(GetFlightText(TextSection::MapPage, text));
    line.AppendChar(' ');
    line.Append(row == kNoRow ? GetNothingText() : FormatObjectName(row, kTypeAndGroup));
    DrawStringCentered(line);
}

void DrawMapViewPanel()
{
    // In the other banks the elements 120 and 121 are the labels of throttle and speed; the map's
    // bank uses them for these two lines.
    constexpr int kFollowed = 120, kLookedAt = 121, kFollowedText = 18, kLookedAtText = 19;
    const PlayerRecord& player = GetOwnPlayer();
    DrawTargetDisplay();
    PaintOpenPages();
    DrawMapLine(kFollowed, player.view_object, kYellowText, kFollowedText);
    DrawMapLine(kLookedAt, player.watched_object, kGreenText, kLookedAtText);
}

// ---- Texts that stand on the panel

void DrawLabel(const PanelElement& place, int text, int color)
{
    if (place.LabelLetters() == 0) return;
    SetTextColor(color);
    SetTextBackColor(place.LabelGround());
    const std::string_view label = GetFlightText(TextSection::Indicators, text);
    // A label wider than its place widens the box: a place of 20 and a label of 26 give 26.
    SetLineBox(place, std::max(place.TextWidth(), GetTextWidth(label)));
    SetTextPos(place.x, place.y);
    DrawString(label);
}

void DrawEnergyLabels(const OwnCraft& own)
{
    constexpr int kFirst = 122, kFirstText = 4;
    // The position in this list picks both the element and the text: the engine's bar, at 2, has
    // element 124 and text 6. A bar that is not shown keeps its position, so the others do not
    // move up.
    const bool shown[] = {own.Shows(PanelSystem::LaserEnergy),
                          own.Shows(PanelSystem::ShieldEnergy) && own.IsFitted(kShieldBit),
                          own.Shows(PanelSystem::EngineEnergy),
                          own.Shows(PanelSystem::BeamEnergy) && own.IsFitted(kBeamBit)};
    for (int bar = 0; bar < std::ssize(shown); ++bar)
        if (shown[bar]) DrawLabel(GetElement(InBank(kFirst + bar)), kFirstText + bar, kPlainLabel);
}

void DrawSpeedLabels(const OwnCraft& own)
{
    constexpr int kThrottleLabel = 120, kSpeedLabel = 121;
    constexpr int kSpeedText = 0, kThrottleText = 2;  // short words; a longer one follows each
    constexpr int kShortWord = 4;                     // letters
    if (!own.Shows(PanelSystem::Speed)) return;
    const int color = panel.bank == kFullBank ? kPlainLabel : int{kRedText};
    const auto draw = [&](int element, int short_text) {
        const PanelElement& place = GetElement(InBank(element));
        // The comparison adds 0 or 1. A throttle label with room for five letters or more thus
        // takes text 3 instead of 2.
        DrawLabel(place, short_text + (place.LabelLetters() > kShortWord), color);
    };
    draw(kSpeedLabel, kSpeedText);
    draw(kThrottleLabel, kThrottleText);

    const PanelElement& number = GetElement(InBank(kThrottleElement));
    SetPanelFont();
    ClipToView();
    SetTextColor(kRedText);
    SetTextBackColor(kPanelGround);
    // The sign stands behind the room for three digits. It is drawn here with the labels, so it
    // appears once for each new panel.
    SetTextPos(number.x + GetTextWidth("000"), number.y);
    DrawGlyph('%');
    // Sets the label font again for DrawShieldLabels, which comes next and chooses no font itself.
    SetTextFont(kLabelFont);
}

void DrawShieldLabels(const OwnCraft& own)
{
    constexpr int kFirst = 128, kFirstText = 23;
    if (!own.Shows(PanelSystem::Shields)) return;
    for (int side : {0, 1}) {
        const PanelElement& place = GetElement(InBank(kFirst + side));
        // Side 0 takes element 128 and text 23, side 1 takes 129 and 24. The colour comes from the
        // layout, unlike that of the energy and speed labels.
        DrawLabel(place, kFirstText + side, place.LabelColor());
    }
}

void DrawIndicatorTexts(const OwnCraft& own)
{
    SetTextFont(kLabelFont);
    DrawEnergyLabels(own);
    DrawSpeedLabels(own);
    DrawShieldLabels(own);
}

bool are_lights_stale = false;  // a hit has changed what works

void DrawCraftInstruments()
{
    const OwnCraft own = GetOwnCraft();
    // Reading the mark also clears it, so several hits between two frames cost one drawing of the
    // lights.
    if (std::exchange(are_lights_stale, false)) DrawSystemLights(own);
    // A cockpit view other than PlayerView::Cockpit gets the reduced list.
    if (panel.view == PlayerView::Cockpit)
        for (Instrument* draw : kCockpitInstruments) draw(own);
    else
        for (Instrument* draw : kReducedInstruments) draw(own);
}

void DrawViewWithoutInstruments()
{
    const bool shows_target = panel.view == PlayerView::Target;
    // The view of the target has no pages: those that were open close with its new panel.
    if (panel.is_new || !shows_target) PaintOpenPages();
    if (shows_target) {
        DrawTargetDetails();
        DrawTargetWeaponLights();
    }
    // Neither list of instruments runs in these views, so the tones are updated directly. The tone
    // for an incoming lock needs a craft; that for the sights does not.
    UpdateLockTones(kSightGuns);
    if (HasLocalCraft()) SoundIncomingLock(GetOwnCraft());
}

}  // namespace

void RefreshSystemLights()
{
    // Only sets the mark. The lights themselves wait for the next DrawCraftInstruments, so this
    // may be called outside of drawing.
    are_lights_stale = true;
}

// Picks one of three passes by bank and view: map, craft instruments, or a view without them. A
// dead player or a finished mission gets no pass, only the update of the tones. A cockpit view
// without a local craft goes the third way, since the instruments need an OwnCraft.
void DrawCockpit()
{
    const TextStateScope text;
    text_state.shadow_on = false;
    const PlayerRecord& player = GetOwnPlayer();
    if (player.dead || world.mission.over) {
        ForgetPages();  // No page is painted now, so none may cover the messages.
        UpdateLockTones(kSightGuns);
        return UpdateIncomingLockTone(kNoLock);
    }
    if (panel.bank == kMapBank) {
        DrawMapViewPanel();
        UpdateLockTones(kSightGuns);
    } else if (IsCockpitView(panel.view) && HasLocalCraft()) {
        DrawCraftInstruments();
    } else {
        DrawViewWithoutInstruments();
    }
    // Comes after whichever pass has run, so the alert also appears on the map and in views
    // without instruments.
    if (HasLocalCraft()) DrawCriticalAlert(GetOwnCraft());
}

// Runs one full pass over a panel that has just been painted. What the old panel showed is
// forgotten first, then the missing equipment and the lights are drawn, then the instruments, and
// the labels last.
void DrawNewPanel()
{
    // Without this, a value that has not changed since the last panel would count as shown already
    // and stay missing from the new one.
    panel.shown.fill(kNothingShown);
    panel.is_new = true;
    ForgetPages();
    ForgetRadar();
    RefreshTargetDisplay();
    ResetCriticalAlert();
    const bool has_instruments = IsCockpitView(panel.view) && HasLocalCraft();
    if (has_instruments) {
        BlankMissingEquipment(GetOwnCraft());
        DrawSystemLights(GetOwnCraft());
    }
    DrawCockpit();
    if (has_instruments) DrawIndicatorTexts(GetOwnCraft());
    // The mark must last until DrawCockpit has run: DrawViewWithoutInstruments tests it to let
    // open pages close in the view of the target.
    panel.is_new = false;
}
