// The player's own weapons: guns, launchers, beam, and the sight.
#include <algorithm>

#include "cockpit/cockpit.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel.h"
#include "player/views.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/run_draw.h"
#include "render/text_output.h"
#include "sound/flight_sound.h"
#include "world/combat/weapons.h"
#include "world/contacts/collision.h"
#include "world/objects/type_tables.h"

// ---- Guns

namespace {

constexpr int kFirstCharge = 3, kFirstReadyLamp = 11, kFirstLinkLamp = 53, kFirstHitLamp = 61;

// DrawCannonDisplays clears this and GetHitState sets it. DrawLockIndicator reads it, so the guns
// must be drawn before the sight or the sight shows the result of an earlier pass.
bool would_hit = false;  // true when the gun that fires next would hit

// The pictures of a gun's two lamps. Only the full Tovan cockpit has `ready`, each with a second
// picture for a strong charge; `link` shows which guns fire together.
struct GunLamps {
    int ready, link;
    friend bool operator==(const GunLamps&, const GunLamps&) = default;
};
// The ready pictures of lit lamps are odd, which leaves the next number free for a strong charge:
// a gun that fires next shows 3, or 4 when its charge is strong.
constexpr GunLamps kOff{0, 0}, kWaits{1, 0}, kChosen{1, 1}, kReloads{5, 2}, kFiresNext{3, 3};

bool FiresNext(const OwnCraft& own, int gun, int bank)
{
    constexpr int kPairedGuns = 4;
    const int next = own.craft.bank_first_gun[bank];
    switch (own.craft.fire_mode[bank]) {
        case kSingle:
            return next == gun;
        case kPaired:  // the other gun of a pair lies two further
            // With four guns and gun 0 next, guns 0 and 2 fire together; with gun 1 next it is 1
            // and 3. Craft with fewer guns fire just the next one in this mode.
            return next == gun || (own.craft.gun_count >= kPairedGuns && next == gun - 2);
        default:  // kAllGuns
            return true;
    }
}

GunLamps ReadGun(const OwnCraft& own, int gun, int bank)
{
    // The order of these tests matters: an empty gun or a broken laser system is off whatever is
    // selected, and the fire mode is looked at only for the bank in use.
    if (own.craft.hardpoint[gun].charge <= 0 || !own.Works(kLaserBit)) return kOff;
    if (own.player.weapon_mode != kGunsChosen || own.player.selected_bank != bank) return kWaits;
    if (own.craft.fire_mode[bank] == kHoldFire) return kOff;
    if (!FiresNext(own, gun, bank)) return kChosen;
    return own.craft.bank_cooldown[bank] != 0 ? kReloads : kFiresNext;
}

// The charge lights its segments twice: first dimly, then brightly.
constexpr int kChargeSegments = 10;
enum SegmentPicture { kDark = 0, kDim = 1, kBright = 2 };
struct ChargeReading {
    SegmentPicture lit = kDark, unlit = kDark;
    int level = 0;  // how many are lit
};

ChargeReading ReadCharge(const OwnCraft& own, int gun)
{
    constexpr int kHalf = 64, kPerSegment = 6;
    // One is added so that a full half comes out as 64. A stored charge of 63 gives 64 / 6 = 10
    // dim segments, 93 gives 94 - 64 = 30 and so 5 bright ones over dim, and 127 gives 10 bright
    // ones.
    const int charge = own.craft.hardpoint[gun].charge + 1;
    if (charge <= 1 || !own.Works(kLaserBit)) return {};
    const auto count = [](int part) { return std::min(part / kPerSegment, kChargeSegments); };
    return charge > kHalf ? ChargeReading{kBright, kDim, count(charge - kHalf)}
                          : ChargeReading{kDim, kDark, count(charge)};
}

void DrawCharge(int element, const ChargeReading& reading)
{
    // Picture and level are packed into one code. The level is at most 10, so 5 dim segments give
    // 21 and 5 bright ones 37, and no two readings share a code.
    constexpr int kLevels = 16;  // more than there are
    if (!ChangeShown(element, reading.lit * kLevels + reading.level)) return;
    const PanelElement& place = GetElement(element);
    const bool mirrored = place.field_6 != 0;  // it grows to the left
    const int spacing = ByViewWidth(3, 4, 6) * (mirrored ? -1 : 1);
    for (int i = 0; i < kChargeSegments; ++i)
        DrawRleSprite(
            GetPanelImage(place.FirstPicture() + (i < reading.level ? reading.lit : reading.unlit)),
            place.x + i * spacing, place.y, kSegmentKey, mirrored);
}

int GetHitState(const OwnCraft& own, int gun, const GunLamps& lamps)
{
    enum { kOut = 0, kAims = 1, kHits = 2 };
    if (!own.Works(kTargetingBit) || lamps.link == kOff.link) return kOut;
    const int target = own.player.target;
    // The collision test runs only for a gun that is ready to fire next at a target in use. Other
    // linked guns just show that they aim.
    if (lamps != kFiresNext || !IsInUse(target) || !WouldShotHit(own.row, target, gun))
        return kAims;
    would_hit = true;
    return kHits;
}

void DrawGun(const OwnCraft& own, int gun)
{
    // Guns are numbered through both banks, so every gun after the last one of the first bank
    // belongs to the second.
    const int bank = gun > own.type.bank_last_gun[0] ? 1 : 0;
    const GunLamps lamps = ReadGun(own, gun, bank);
    const ChargeReading charge = ReadCharge(own, gun);
    if (panel.view == PlayerView::Cockpit && own.Shows(PanelSystem::UpperGuns) &&
        own.Shows(PanelSystem::LowerGuns)) {
        DrawCharge(kFirstCharge + gun, charge);
        if (own.is_tovan && IsPlaced(GetElement(kFirstReadyLamp + gun)))
            SetElementImage(kFirstReadyLamp + gun, lamps.ready + (charge.lit == kBright));
    }
    SetElementImage(InBank(kFirstLinkLamp + gun), lamps.link);
    // This is called for every craft, though only Tovan panels have the lamp, because it also sets
    // would_hit for the sight.
    const int hit_state = GetHitState(own, gun, lamps);
    if (own.is_tovan) SetElementImage(InBank(kFirstHitLamp + gun), hit_state);
}

}  // namespace

void DrawCannonDisplays(const OwnCraft& own)
{
    // The flag is cleared before the loop, as GetHitState only ever sets it. One gun that would
    // hit is then enough for the sight.
    would_hit = false;
    for (int gun = 0; gun < own.craft.gun_count; ++gun)
        if (panel.bank != kFullBank || IsPlaced(GetElement(kFirstCharge + gun))) DrawGun(own, gun);
}

// ---- The sight

void DrawLockIndicator(const OwnCraft& own)
{
    constexpr int kSight = 52;
    int state = would_hit ? kSightWouldHit : kSightGuns;
    // Without a target the offset is 0, so a lock state left over from an earlier target does not
    // reach the sight or the tones, which both follow this one state.
    if (own.player.weapon_mode != kGunsChosen)
        state = kSightWarheads + (own.player.target == kNoRow ? 0 : own.player.warhead_lock_state);
    SetElementImage(InBank(kSight), state);
    UpdateLockTones(state);
}

// ---- Launchers

namespace {

constexpr int kFirstTube = 19, kFirstCount = 27, kTubes = 4;

// Only one type has two launchers, and two digits for the warheads in each tube.
bool HasTwoLaunchers(const OwnCraft& own)
{
    return own.craft.craft_type == GetCraftTypeRow(kBarrow);
}

// The last name counts the states. DrawLauncherCount uses it to pack count and state into one
// code: 3 warheads in a tube that is next give 3 * 3 + 2 = 11.
enum TubeState { kEmpty, kLoaded, kIsNext, kTubeStates };

TubeState GetTubeState(const OwnCraft& own, int tube, int count)
{
    if (count == 0 || !own.Works(kLauncherBit)) return kEmpty;
    // Tubes 0 and 1 belong to launcher 0, tubes 2 and 3 to launcher 1, so halving the number gives
    // the launcher.
    if (own.player.weapon_mode == kGunsChosen || own.player.selected_bank != tube / 2)
        return kLoaded;
    const int flags = own.craft.launcher_mode[own.player.selected_bank];
    // The odd tube of a pair is its second. With the flag set, tube 1 is next and tube 0 is not;
    // without it, the other way round. When both fire together the flag does not matter.
    const bool is_next = ((flags & kSecondTubeNext) != 0) == (tube % 2 == 1);
    return (flags & kFireModeBits) == kBothTubes || is_next ? kIsNext : kLoaded;
}

void WriteCount(const OwnCraft& own, int x, int y, int count)
{
    SetTextBackColor(flight_display.background_index);
    SetTextPos(x, y);
    DrawNumber32(count, HasTwoLaunchers(own) ? 2 : 1, 1);
}

// The panel of the reduced cockpit is see-through, so its numbers are copied over every scene. They
// wait in the free lines of the pages' buffer, two digits wide each.
struct CountCell {
    // All sizes come from the current font, so kLabelFont must be set before a cell is made, both
    // for writing and for copying. With digits 6 wide, tube 2 begins at 2 + 2 * 2 * 6 = 26.
    // digit_width is declared first because x is computed from it.
    explicit CountCell(int tube)
        : digit_width(text_state.font->char_width + 1),
          x(2 + tube * 2 * digit_width),
          height(text_state.font->line_height)
    {
    }
    int digit_width, x, y = 2, height;
};

void DrawCountInCell(const OwnCraft& own, int tube, int count, TubeState state)
{
    const DrawTargetScope target(GetPageTarget());
    SetTextFont(kLabelFont);
    const CountCell cell(tube);
    SetClipRect(cell.x, cell.y, cell.x + 2 * cell.digit_width, cell.y + cell.height);
    SetTextBackColor(flight_display.background_index);
    // The cell is filled with the very colour that BlitLauncherCounts treats as see-through, so
    // only the digits reach the scene. A count of 0 leaves the cell empty and nothing appears.
    FillClipWindow();
    SetTextColor(state == kIsNext ? kGreenText : kRedText);
    if (count != 0) WriteCount(own, cell.x, cell.y, count);
}

void DrawLauncherCount(const OwnCraft& own, int hardpoint, int tube)
{
    const int count = own.craft.launchers ? own.craft.hardpoint[hardpoint].ammunition : 0;
    const TubeState state = GetTubeState(own, tube, count);
    const int element = InBank(kFirstCount + tube);
    if (panel.bank != kFullBank) {
        // The state is part of the code here because it sets the colour of the digits. On the full
        // panel the tube picture shows the state, so there the number depends on the count alone.
        if (ChangeShown(element, count * kTubeStates + state))
            DrawCountInCell(own, tube, count, state);
        return;
    }
    if (ChangeShown(element, count)) {
        SetTextFont(kReadingFont);
        ClipToView();
        SetTextColor(kRedText);
        WriteCount(own, GetElement(element).x, GetElement(element).y, count);
    }
    constexpr int kTovanNext = 4;  // the picture that Tovan panels have for kIsNext
    SetElementImage(kFirstTube + tube, state == kIsNext && own.is_tovan ? kTovanNext : int{state});
}

int CountTubes(const OwnCraft& own)
{
    return own.type.launcher_count[0] + own.type.launcher_count[1];
}

}  // namespace

void DrawWarheadDisplays(const OwnCraft& own)
{
    if (!own.Shows(PanelSystem::Warheads) || CountTubes(own) == 0) return;
    // Each launcher fills two tubes, from its first and its last hardpoint. With one launcher only
    // tubes 0 and 1 are drawn.
    for (int launcher = 0; launcher < (HasTwoLaunchers(own) ? 2 : 1); ++launcher) {
        DrawLauncherCount(own, own.type.launcher_first[launcher], 2 * launcher);
        DrawLauncherCount(own, own.type.launcher_last[launcher], 2 * launcher + 1);
    }
}

void BlitLauncherCounts()
{
    if (panel.bank != kReducedBank || !HasLocalCraft()) return;
    const OwnCraft own = GetOwnCraft();
    if (!own.Shows(PanelSystem::Warheads)) return;
    // The text state is put back when the scope ends, so the font set for measuring the cells does
    // not leak into later drawing.
    const TextStateScope text;
    SetTextFont(kLabelFont);
    for (int tube = 0; tube < std::min(CountTubes(own), kTubes); ++tube) {
        const PanelElement& place = GetElement(InBank(kFirstCount + tube));
        const CountCell cell(tube);
        // A place with one digit takes just the left half of its cell, and the limit of two keeps
        // the copy from reaching into the cell of the next tube.
        BlitKeyedRect(GetPageTarget(), flight_display.background_index, cell.x, cell.y, place.x,
                      place.y, std::min(place.Digits(), 2) * cell.digit_width, cell.height);
    }
}

// ---- The beam

namespace {

// Nine arches, one inside the other.
void DrawBeamArches(const PanelElement& place, int charge)
{
    constexpr int kArches = 9, kPerArch = 1000, kThird = 333, kUncharged = 48;
    constexpr int kColors[] = {kUncharged, 45, 49, 50};  // by thirds
    constexpr int kNarrow[] = {11, 10, 8, 7, 6, 4, 3, 2, 0};
    constexpr int kMiddle[] = {14, 12, 10, 9, 7, 5, 4, 2, 0};
    for (int arch = 0; arch < kArches; ++arch) {
        // Each arch stands for 1000 units, and the clamp keeps the colour index within 0 to 3. At
        // a charge of 2500 arches 0 and 1 are full, arch 2 has 500 and takes the first charged
        // colour, and the rest stay uncharged.
        const int part = std::clamp(charge - kPerArch * arch, 0, kPerArch);
        const int color = kColors[part / kThird];
        // The inset shrinks to 0 at the last arch, so arch 0 is the innermost and the charge fills
        // the gauge outwards. In the widest view the steps are even, from 24 down to 0.
        const int inset = ByViewWidth(kNarrow[arch], kMiddle[arch], 3 * (kArches - 1 - arch));
        DrawRleSpriteRecoloured(GetPanelImage(place.FirstPicture() + arch), place.x + inset,
                                place.y + inset, place.SeeThroughColor(), color,
                                color == kUncharged ? 0 : place.LowestColor());
    }
}

}  // namespace

void DrawBeamGauge(const OwnCraft& own)
{
    constexpr int kGauge = 51, kLamp = 116;
    if (!own.Shows(PanelSystem::BeamGauge) || !IsPlaced(GetElement(InBank(kLamp)))) return;
    const bool works = own.Works(kBeamBit);
    // A broken beam system reads as 0, so its arches are drawn uncharged instead of keeping the
    // last charge. Negative energy is raised to 0 too.
    const int charge = works ? std::max<int>(own.craft.beam_energy, 0) : 0;
    SetElementImage(InBank(kLamp), works && own.craft.beam_active);
    if (ChangeShown(InBank(kGauge), charge)) DrawBeamArches(GetElement(InBank(kGauge)), charge);
}
