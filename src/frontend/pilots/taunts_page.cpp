/*
 * Lets the pilot edit four taunts in a column of labelled fields, which work directly on
 * `settings.taunt`, and puts back the default texts on a reset.
 */
#include <algorithm>
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_widgets.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/widgets.h"
#include "profile/settings.h"

void DoTauntsPage()
{
    constexpr int kTextTaunt = 795, kTaunts = 4;
    constexpr int kTop = 126, kPitch = 35, kMargin = 5;
    constexpr std::size_t kCapacity = 46;  // one more than the letters of a taunt

    std::string labels[kTaunts];
    int width = 0;
    // The labels are measured before any is drawn, so that the fields all begin to the right of
    // the widest one.
    for (int i = 0; i < kTaunts; ++i) {
        labels[i] = GetFrontText(kTextTaunt) + std::to_string(i + 1);
        width = std::max(width, MeasureText(labels[i], kFont));
    }
    for (int i = 0; i < kTaunts; ++i) {
        const int y = kTop + kPitch * i;
        DrawTextAt(kFont, labels[i], kLeftColumn, y);
        if (DoSettingField({kLeftColumn + width + kMargin, y, 600, y + 20}, settings.taunt[i],
                           kCapacity, i))
            SetEditFocus((i + 1) % kTaunts);
    }
}

void ResetTauntsPage()
{
    const SettingsBlock defaults = GetDefaultSettings();
    // Only the taunts are copied; the rest of the settings stays as it is.
    for (std::size_t i = 0; i < std::size(defaults.taunt); ++i)
        SetText(settings.taunt[i], GetText(defaults.taunt[i]));
}
