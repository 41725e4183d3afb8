// The local player's pages, words to other players, and the way out.
#include "player/chat.h"
#include "player/commands/hand.h"
#include "player/pages.h"
#include "player/prompts.h"

namespace {

void TogglePage(const Hand&, int page)
{
    ToggleDisplayPage(page);
}

void ToggleDamagePage(const Hand& hand, int)
{
    constexpr int kNothingDamaged = 397;
    // This is asked of the local craft, which fits because the row has kLocal.
    if (AnyCraftSystemDamaged())
        ToggleDisplayPage(kDamagePage);
    else
        hand.Say(kNothingDamaged);
}

void NextPage(const Hand&, int)
{
    StepToNextPage();
}

// Pages belong to one screen, not to the world that is put back between predictions. A toggle
// repeated in predicted steps could cancel itself, hence kLocal and kOnce on these rows. 'h' is
// free on the map because the jump's row needs a craft in flight. '1' to '4' pass 0 to 3 to
// SendTaunt.
constexpr KeyCommand kKeys[] = {
    {'k', kLocal | kOnce, TogglePage, kScoreboardPage},
    {'g', kLocal | kOnce, TogglePage, kGoalsPage},
    {'l', kLocal | kOnce, TogglePage, kMessageLogPage},
    {'d', kInFlight | kLocal | kOnce, ToggleDamagePage},
    {'F', kLocal | kOnce | kComputer, TogglePage, kEnemyRosterPage},
    {'f', kInFlight | kLocal | kOnce | kComputer, TogglePage, kOwnRosterPage},
    {'h', kOnMap | kLocal | kOnce, TogglePage, kMapTextPage},
    {kLeftKey, kLocal | kOnce, NextPage, 0, 2},  // the Right key does the same
    {kTabKey, kRadio, BeginChatLine},
    {'1', 0, SendTaunt, 0, 4},
    {'q', 0, AskToLeaveMission},
    {Alt('Q'), 0, AskToLeaveGame},
};

}  // namespace

KeyTable GetSessionKeys()
{
    return kKeys;
}
