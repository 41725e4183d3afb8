/*
 * Decides how much the player may be told about an object and turns it into name styles, cargo
 * lines and plan slots for the instruments. Concealment is judged for the local player, and
 * KeepsSecrets narrows it to craft in a melee of several players. Nothing is stored here: each
 * answer is read afresh from the world's records.
 */
#include "cockpit/instruments/target_facts.h"

#include "ai/pilots.h"
#include "base/bytes.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/own_craft.h"
#include "player/reports.h"
#include "player/target_selection.h"

bool IsConcealed(int row)
{
    return IsConcealed(row, local_flight.player);
}

bool KeepsSecrets(int row)
{
    return world.header.IsMelee() && world.session_player_count > 1 && IsCraft(row) &&
           IsConcealed(row);
}

int GetTargetNameStyle(int row)
{
    const bool hides_group = KeepsSecrets(row) && GetGroupOf(row).hide_name;
    return hides_group ? kTypeAlone : kTypeAndGroup;
}

CargoLine GetCargoLine(int row)
{
    constexpr int kEmptyText = 5;
    // kCodes is the step between codes of known cargo: states 0, 1 and 2 give 1, 4 and 7, which
    // never meet the 0 of unknown or the 2 of none.
    enum { kUnknown, kKnown, kNone, kCodes };
    const CraftRecord* craft = IsCraft(row) ? &world.craft[row] : nullptr;
    if (craft && !craft->known_to_team[GetOwnPlayer().team]) return {kUnknown, GetUnknownText()};
    if (!craft || craft->cargo[0] == 0)
        return {kNone, GetFlightText(TextSection::Panel, kEmptyText)};
    // The text changes when cargo is handed over.
    return {kKnown + kCodes * craft->cargo_state, GetText(craft->cargo)};
}

int GetPilotsTarget(int row)
{
    const int player = world.objects[row].player;
    if (player >= 0) return world.players[player].target;
    return world.craft[row].target_word;
}

int GetShownPlan(int row)
{
    using enum BuiltinPlan;
    constexpr PlanSet kOnTheWay = {flyhomepln,           followhomepln,      flyhomeevadepln,
                                   followhomeevadepln,   enterhangarpln,     exithangarpln,
                                   intohyperspacepln,    outofhyperspacepln, starshipintohyperpln,
                                   starshipfollowhomepln};
    const CraftRecord& craft = world.craft[row];
    // Being disabled comes first, so a disabled craft standing still on its way home is not shown
    // as waiting.
    if (craft.IsDisabled()) return GetPlanSlot(disabledpln);
    const bool waits =
        world.extensions[row].speed == 0 && kOnTheWay.Has(GetBuiltinPlan(craft.plan));
    return waits ? GetPlanSlot(waitpln) : craft.plan;
}
