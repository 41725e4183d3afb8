/*
 * Keeps the state of the local player's display pages and lets the damage page reorder the
 * repairs. Keys reach display_pages through toggling and stepping: opening a page makes it current
 * and the former one previous, while closing just marks it, so it counts as open until its state
 * becomes kPageClosed. On the map and in the cockpit different rules decide which other pages must
 * close. RepairChosenFirst relies on IsRepairChosen having said yes.
 */
#include "player/pages.h"

#include <algorithm>

#include "world/combat/ship_systems.h"
#include "world/world.h"

DisplayPages display_pages;

namespace {

bool IsOpen(int page)
{
    return display_pages.state[page] != kPageClosed;
}

void Open(int page)
{
    display_pages.state[page] = kPageOpen;
    display_pages.previous = display_pages.current;
    display_pages.current = page;
}

void Close(int page)
{
    if (IsOpen(page)) display_pages.state[page] = kPageCloses;
}

// The map has room for one page besides the log and the roster of the player's own side.
void MakeRoomOnMap(int page)
{
    if (page == kMessageLogPage) return;
    for (int other = 0; other < kDisplayPages; ++other)
        if (other != page && other != kMessageLogPage && other != kOwnRosterPage) Close(other);
}

// The rosters share a place: opening one closes the other, and the page from before both becomes
// the previous one.
void ShareRosterPlace(int page, bool opened, int old_previous)
{
    if (!IsOpen(kEnemyRosterPage) || !IsOpen(kOwnRosterPage)) return;
    Close(page == kOwnRosterPage ? kEnemyRosterPage : kOwnRosterPage);
    // With the enemy roster current and the goals previous, opening the own roster would leave the
    // closing one as previous; this puts the goals back.
    if (opened && old_previous != kEnemyRosterPage && old_previous != kOwnRosterPage)
        display_pages.previous = old_previous;
}

CraftRecord* GetLocalCraft()
{
    const int row = GetOwnPlayer().craft_row;
    return IsCraft(row) ? &world.craft[row] : nullptr;
}

}  // namespace

void ToggleDisplayPage(int page)
{
    const bool on_map = GetOwnPlayer().map_mode;
    const bool opens = !IsOpen(page);
    // Read before Open overwrites it, for the rosters' sake.
    const int old_previous = display_pages.previous;
    if (on_map) MakeRoomOnMap(page);
    if (opens)
        Open(page);
    else
        Close(page);
    if (!on_map) ShareRosterPlace(page, opens, old_previous);
}

int FindOtherOpenPage()
{
    for (int page = 0; page < kDisplayPages; ++page)
        if (IsOpen(page) && page != display_pages.current) return page;
    return kNoPage;
}

void StepToNextPage()
{
    // Starts after the current page and comes back to it last. With kNoPage, -1, the search begins
    // at page 0. Pages that are closing are passed over.
    for (int i = 1; i <= kDisplayPages; ++i) {
        const int page = (display_pages.current + i) % kDisplayPages;
        if (display_pages.state[page] != kPageOpen) continue;
        if (page == display_pages.current) return;
        if (display_pages.current != kNoPage) display_pages.previous = display_pages.current;
        display_pages.current = page;
        return;
    }
}

bool AnyCraftSystemDamaged()
{
    const CraftRecord* craft = GetLocalCraft();
    for (int system = 0; craft && system < std::ssize(kShipSystems); ++system)
        if (WaitsForRepair(*craft, system)) return true;
    return false;
}

bool IsRepairChosen(int slot)
{
    const CraftRecord* craft = GetLocalCraft();
    const int system = display_pages.repair_system;
    // What is repaired first already cannot come further forward.
    return craft && slot == local_flight.player && IsSinglePlayer() &&
           display_pages.current == kDamagePage && system >= 0 && craft->repair_order[system] != 0;
}

// Needs a craft and a chosen system, neither of which is tested here. Systems placed before the
// chosen one move back by one: places 0, 1, 2, 3 with the third system chosen become 1, 2, 0, 3,
// so no place occurs twice.
void RepairChosenFirst()
{
    CraftRecord& craft = *GetLocalCraft();
    const int place = craft.repair_order[display_pages.repair_system];
    for (std::uint8_t& other : craft.repair_order)
        if (other < place) ++other;
    craft.repair_order[display_pages.repair_system] = 0;
}
