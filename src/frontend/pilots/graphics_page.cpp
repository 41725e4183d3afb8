/*
 * Shows the graphics settings from a table of rows, once for solo games and once for multiplayer,
 * each with its own profile. A row names a field of the profile by a member pointer, so the same
 * table works on either. After all rows have run, the page compares the profile with a copy from
 * the start of the frame and adjusts the settings that depend on one another.
 */
#include <algorithm>

#include "base/text_table.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_widgets.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/text_numbers.h"
#include "profile/settings.h"

namespace {

enum class Widget { OnOff, ThreeWay, Slider };
// When a row is grey, which depends on the 3-D hardware. Only the locked one takes no input then.
enum class Disabled { Never, WithHardware, LockedWithHardware, WithoutHardware };

// The label stands at y and the widget 15 below it. `first_text` is the text of the lowest value;
// those of the others have the numbers after it.
struct GraphicsRow {
    int column, y, label;
    std::uint8_t GraphicsProfile::*setting;
    Widget widget;
    int first_text, positions = 0;  // positions of a slider
    Disabled disabled = Disabled::Never;
};

constexpr GraphicsRow kRows[] = {
    {kLeftColumn, 111, 220, &GraphicsProfile::screenres, Widget::ThreeWay, 221},
    {kLeftColumn, 160, 224, &GraphicsProfile::windowsize, Widget::ThreeWay, 225},
    {kLeftColumn, 209, 232, &GraphicsProfile::bpp, Widget::OnOff, 233, 0,
     Disabled::LockedWithHardware},
    {kLeftColumn, 243, 255, &GraphicsProfile::brightness, Widget::Slider, 256, 8},
    {kLeftColumn, 292, 238, &GraphicsProfile::debris, Widget::OnOff, kTextOffOn},
    {kLeftColumn, 326, 235, &GraphicsProfile::backdrop, Widget::OnOff, kTextOffOn},
    {kLeftColumn, 360, 228, &GraphicsProfile::stardensity, Widget::ThreeWay, 229},
    {kRightColumn, 111, 251, &GraphicsProfile::lod, Widget::Slider, 252, 20},
    {kRightColumn, 155, 243, &GraphicsProfile::textureres, Widget::ThreeWay, 244},
    {kRightColumn, 199, 242, &GraphicsProfile::dither, Widget::OnOff, kTextOffOn},
    {kRightColumn, 228, 247, &GraphicsProfile::mipmap, Widget::Slider, 248, 20},
    {kRightColumn, 272, 239, &GraphicsProfile::locallights, Widget::OnOff, kTextOffOn},
    {kRightColumn, 301, 240, &GraphicsProfile::specular, Widget::OnOff, kTextOffOn, 0,
     Disabled::WithHardware},
    {kRightColumn, 330, 241, &GraphicsProfile::diffuse, Widget::OnOff, kTextOffOn},
    {kRightColumn, 359, 802, &GraphicsProfile::use_3d_hardware, Widget::OnOff, kTextOffOn},
    {kRightColumn, 388, 803, &GraphicsProfile::bilinear, Widget::OnOff, kTextOffOn, 0,
     Disabled::WithoutHardware}};

// Both kinds that depend on hardware being on give the same answer here; DoGraphicsRow tells them
// apart when it decides on the lock.
bool IsDisabled(const GraphicsRow& row, const GraphicsProfile& profile)
{
    if (row.disabled == Disabled::Never) return false;
    const bool hardware_on = profile.use_3d_hardware != 0;
    return row.disabled == Disabled::WithoutHardware ? !hardware_on : hardware_on;
}

void DoGraphicsRow(const GraphicsRow& row, GraphicsProfile& profile)
{
    const ScreenRect label = GetColumnLine(row.column, row.y);
    const ScreenRect place = MoveScreenRect(label, 0, 15);
    // Read afresh for each row. Switching the hardware changes the row for `bilinear` in the same
    // frame, as it comes later in the table, but `bpp` and `specular` only in the next.
    const bool disabled = IsDisabled(row, profile);
    DrawLabel(label, row.label, disabled ? front_colors.grey : kWhite);
    std::uint8_t& setting = profile.*row.setting;
    switch (row.widget) {
        case Widget::OnOff:
            // With hardware on, `specular` is only dimmed and can still be changed, while `bpp` is
            // locked as well.
            DoOnOffSlot(setting, place, row.first_text,
                        {disabled, disabled && row.disabled == Disabled::LockedWithHardware});
            break;
        case Widget::ThreeWay:
            DoThreeWaySelector(setting, place, row.first_text);
            break;
        case Widget::Slider:
            DoSlider(setting, place, row.positions, row.first_text);
    }
}

void DoGraphicsPage(GraphicsProfile& profile)
{
    // The rules below need to know what the player changed in this frame. `bpp` is set at the
    // moment the hardware is switched on, and the locked row then holds it there.
    const GraphicsProfile before = profile;
    for (const GraphicsRow& row : kRows) DoGraphicsRow(row, profile);
    constexpr int kTextSome = 250;  // between "Much" and "Off" of the slider for mip-maps
    // The slider draws only its two end texts. This one joins their row: the label is at 228, the
    // widget 15 lower and its texts another 15, which makes 258.
    DrawTextCentered(kFont, GetFrontText(kTextSome), GetColumnLine(kRightColumn, 258),
                     front_colors.yellow);

    // A new screen resolution takes the window size with it, up or down.
    if (profile.screenres != before.screenres) profile.windowsize = profile.screenres;
    // The window size may be lowered by itself but never exceeds the resolution: with `screenres`
    // at 1, a click on window size 2 ends as 1.
    profile.windowsize = std::min(profile.windowsize, profile.screenres);
    // 3-D hardware always draws with 16 bits.
    if (profile.use_3d_hardware && !before.use_3d_hardware) profile.bpp = 1;
}

}  // namespace

void DoSoloGraphicsPage()
{
    DoGraphicsPage(settings.graphics[0]);
}

void ResetSoloGraphicsPage()
{
    // Replaces the whole profile between two runs of the page. The next run starts with the
    // defaults as its copy, so the rules for changed values do not fire.
    settings.graphics[0] = GetDefaultSettings().graphics[0];
}

void DoMultiplayerGraphicsPage()
{
    DoGraphicsPage(settings.graphics[1]);
}

void ResetMultiplayerGraphicsPage()
{
    settings.graphics[1] = GetDefaultSettings().graphics[1];
}
