// The display pages that lie over the local player's cockpit. The keys open and close them, the
// cockpit paints them; a page that closes is painted once more, to take it away.
#pragma once

#include <array>
#include <cstdint>

enum DisplayPage : int {
    kScoreboardPage = 0,
    kGoalsPage = 1,
    kMessageLogPage = 2,
    kDamagePage = 3,
    kEnemyRosterPage = 4,
    kOwnRosterPage = 5,
    kMapTextPage = 6,
    kDisplayPages = 8,  // the last one is not in use
    kNoPage = -1,
};
// Any other value also means that the page is open.
enum PageState : std::int16_t { kPageClosed = 0, kPageOpen = 1, kPageCloses = -2 };

struct DisplayPages {
    std::array<std::int16_t, kDisplayPages> state{};
    int current = kNoPage, previous = kNoPage;  // opened last, and before it
    int repair_system = -1;                     // chosen on the damage page
};
extern DisplayPages display_pages;

void ToggleDisplayPage(int page);
// Finds an open page other than the current one.
int FindOtherOpenPage();
void StepToNextPage();

// Says whether a system of the local player's craft waits for its repair.
bool AnyCraftSystemDamaged();
// Says whether Enter belongs to the damage page now.
bool IsRepairChosen(int player);
// Moves the system that is chosen on the damage page to the front of the repairs.
void RepairChosenFirst();
