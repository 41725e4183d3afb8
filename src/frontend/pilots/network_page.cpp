/*
 * Runs the page of network settings, writing each change straight into settings. In every frame
 * DoNetworkPage goes from top to bottom through the connection with its two fields, the password
 * and the options of the game. The edit fields hand the focus round in a ring: address, number,
 * password and back to the address. The choice of connection is locked by the state of the
 * selection, the options are locked for a guest.
 */
#include <algorithm>

#include "base/text_table.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_screen.h"
#include "frontend/pilots/config_widgets.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/widgets.h"
#include "profile/settings.h"

namespace {

ScreenRect GetRow(int y)
{
    return GetColumnLine(kLeftColumn, y);
}

// Draws a text and runs the field to its right, which begins where the longest text would end.
void DoTextField(int x, int y, int text, int text_width, std::span<char> value,
                 std::size_t capacity, NetworkField field, NetworkField next)
{
    constexpr int kMargin = 15;
    DrawLabel({x, y, x + text_width, y + 14}, text, front_colors.yellow);
    const int left = x + text_width + kMargin;
    if (DoSettingField({left, y - 2, left + 199, y + 16}, value, capacity, field))
        SetEditFocus(next);
}

int MeasureFrontText(int text)
{
    return MeasureText(GetFrontText(text), kFont);
}

void DoConnections()
{
    enum { kTextChoose = 477, kTextFixed = 692, kTextAddress = 308, kTextNumber = 309 };
    constexpr int kTexts[] = {305, 306, 307, 449}, kFirstRow = 131, kPitch = 25, kFieldX = 213;
    // Someone who plays alone may change the connection at any time; otherwise connection_open
    // decides.
    const bool open = selection.connection_open || IsSolo();
    DrawLabel(GetRow(111), open ? kTextChoose : kTextFixed);
    // Kept apart from the setting, so that a click inside the loop does not change which row
    // counts as chosen for the rest of this frame.
    const std::uint8_t shown = settings.networktype;
    // The type is also the index into kTexts and the number of the row, so the types must count up
    // from 0. Type 2 stands at 131 + 25 * 2 = 181.
    for (std::uint8_t type = kIpx; type <= kSerialCable; ++type) {
        const ScreenRect row = GetRow(kFirstRow + kPitch * type);
        const bool clicked = DoChoiceSlot(row, open ? "offslot" : "", kTexts[type], type == shown,
                                          {.locked = !open});
        // A click on the type already chosen must end here, or it would reset the player's
        // async_flag below.
        if (!clicked || type == shown) continue;
        PlayButtonSound("configsound");
        settings.networktype = type;
        settings.async_flag = type == kTcpIp;  // the player can change it below
    }
    // Both fields take the wider of the two texts, so that they begin at the same x.
    const int width = std::max(MeasureFrontText(kTextAddress), MeasureFrontText(kTextNumber));
    DoTextField(kFieldX, kFirstRow + kPitch * kTcpIp, kTextAddress, width, settings.ipaddress,
                sizeof settings.ipaddress, kAddressField, kNumberField);
    DoTextField(kFieldX, kFirstRow + kPitch * kModem, kTextNumber, width, settings.phonenumber,
                sizeof settings.phonenumber, kNumberField, kPasswordField);
}

void DoPassword()
{
    constexpr int kTextHeading = 478, kTextPassword = 482;
    DrawLabel(GetRow(241), kTextHeading);
    DoTextField(kLeftColumn, 261, kTextPassword, MeasureFrontText(kTextPassword), settings.password,
                sizeof settings.password, kPasswordField, kAddressField);
}

// A guest sees what the host has set.
void DoGameOptions()
{
    enum { kTextOptions = 742, kTextHosts = 747 };
    enum { kTextMode = 479, kTextModes, kTextRate = 743, kTextRates };
    const bool joined = selection.play_mode == PlayMode::Join;
    DrawLabel(GetRow(296), joined ? kTextHosts : kTextOptions);
    DrawLabel(GetRow(316), kTextMode, front_colors.yellow);
    DoOnOffSlot(settings.async_flag, GetRow(333), kTextModes, {.locked = joined});

    DrawLabel(GetRow(353), kTextRate, front_colors.yellow);
    // Turns the rate into the slot of the selector: 4 gives 0, 6 gives 1 and 8 gives 2.
    std::uint8_t position = settings.server_update_rate / 2 - 2;  // 4, 6 or 8 a second
    DoThreeWaySelector(position, GetRow(370), kTextRates, joined);
    // The way back: slot 1 gives 1 * 2 + 4 = 6. For a guest nothing is written, so the rate shown
    // stays exactly as it was set.
    if (!joined) settings.server_update_rate = position * 2 + 4;
}

}  // namespace

void DoNetworkPage()
{
    DoConnections();
    DoPassword();
    DoGameOptions();
}

// What was typed in stays.
void ResetNetworkPage()
{
    const SettingsBlock defaults = GetDefaultSettings();
    settings.server_update_rate = defaults.server_update_rate;
    settings.networktype = defaults.networktype;
    settings.async_flag = defaults.async_flag;
}
