// Lists the systems of the player's craft in the order of their repair. A player who flies alone
// can change the order.
#include <algorithm>
#include <span>

#include "base/bounded_list.h"
#include "cockpit/flight_texts.h"
#include "cockpit/pages/page_painting.h"
#include "player/keys.h"
#include "render/text_output.h"
#include "world/combat/ship_systems.h"
#include "world/world.h"

namespace {

// kNoSystem matches no entry of the list, which makes ChooseSystem start from the top.
constexpr int kSystems = std::size(kShipSystems), kNoSystem = -1;

// A snapshot of the systems that wait for repair, built anew for each painting.
class RepairList {
public:
    explicit RepairList(const CraftRecord& craft)
    {
        // Goes through the places of the repair order and looks up who holds each. With order {2,
        // 0, 1} the list is 1, 2, 0, less those that don't wait for repair.
        for (int place = 0; place < kSystems; ++place)
            for (int system = 0; system < kSystems; ++system)
                if (craft.repair_order[system] == place && WaitsForRepair(craft, system))
                    systems_.Add(system);
    }
    std::span<const int> Systems() const { return {systems_.begin(), systems_.size()}; }

    // Returns the next system up (-1) or down (1), or the same one at the end of the list.
    int GetNeighbour(int system, int direction) const
    {
        // The list must not be empty. A system that isn't in it is found at the end, so either
        // direction then leads to the last entry or stays there.
        const auto list = Systems();
        const auto place = std::ranges::find(list, system) - list.begin();
        return list[std::clamp<std::ptrdiff_t>(place + direction, 0, std::ssize(list) - 1)];
    }

private:
    BoundedList<int, kSystems> systems_;
};

// Kept between paintings, so that a repaired or newly damaged system is noticed by the changed
// length.
std::size_t listed_systems = 0;  // when the page was painted last

// Needs at least one system in the list. A choice that has left the list falls back to the first
// entry, also with several players, who can't move it with the keys.
void ChooseSystem(const RepairList& list, std::uint8_t key)
{
    int& chosen = display_pages.repair_system;
    if (!std::ranges::count(list.Systems(), chosen)) chosen = list.Systems()[0];
    if (!IsSinglePlayer()) return;
    if (key == kUpKey) chosen = list.GetNeighbour(chosen, -1);
    if (key == kDownKey) chosen = list.GetNeighbour(chosen, 1);
}

void DrawSystemLine(int system, int seconds, const PixelWindow& line)
{
    constexpr int kChosenGround = 51;
    // The clip window is set to the line because FillClipWindow paints the ground over all of it.
    SetClipRect(line.left, line.top, line.right, line.bottom);
    SetTextBackColor(system == display_pages.repair_system ? kChosenGround : GetPageGround());
    FillClipWindow();
    SetTextPos(line.left, line.top);
    DrawString(GetFlightText(TextSection::DamagePage, system));
    // The width of "00:00" reserves room for the time at the right edge. 125 seconds give 2 and 5,
    // for minutes and seconds.
    SetTextPos(line.right - GetTextWidth("00:00"), line.top);
    DrawNumber(static_cast<std::uint16_t>(seconds / 60), 2, 2);
    DrawGlyph(':');
    DrawNumber(static_cast<std::uint16_t>(seconds % 60), 2, 2);
}

}  // namespace

bool DrawDamagePage(PageVisit& page)
{
    constexpr int kTitle = 10;
    if (!AnyCraftSystemDamaged()) return false;
    const CraftRecord& craft = world.craft[GetOwnPlayer().craft_row];
    const RepairList list(craft);
    // The order may have shifted when the length changes, so the choice starts again at the top.
    // This must come before listed_systems is updated and before ChooseSystem runs.
    if (page.just_opened || list.Systems().size() != listed_systems)
        display_pages.repair_system = kNoSystem;
    listed_systems = list.Systems().size();
    ChooseSystem(list, page.key);

    const int row_height = text_state.font->line_height + 1;
    PixelWindow box = page.GetInside();
    // The box fits the heading, the systems and two pixels more, but never exceeds the page. Three
    // systems with rows of 8 pixels take 8 * 4 + 2 = 34.
    box.bottom =
        std::min<int>(box.top + row_height * (std::ssize(list.Systems()) + 1) + 2, box.bottom);
    FrameBox(page, box);
    SetTextColor(kHeadingText);
    SetTextPos(box.left, box.top);
    DrawStringCentered(GetFlightText(TextSection::DamagePage, kTitle));

    SetTextColor(kBadText);
    // The first line lies one row down, below the heading.
    PixelWindow line{box.left, box.top + row_height, box.right, box.top + 2 * row_height};
    for (const int system : list.Systems()) {
        // A line that would not fit completely is left out, along with those after it.
        if (line.bottom > box.bottom) break;
        DrawSystemLine(system, craft.repair_countdown[system], line);
        line.top += row_height;
        line.bottom += row_height;
    }
    return true;
}
