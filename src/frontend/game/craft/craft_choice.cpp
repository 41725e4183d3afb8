/*
 * Turns a flight group of the selected mission into lists of craft and loads to choose from, and
 * translates between the codes of the mission file, the choice numbers in a LobbyPlayer and the
 * numbers of the names on screen. InitCraftChoices has to run first, because the functions for the
 * local player read the state it fills. StoreCraftChoices writes that state to a lobby record and
 * RecallCraftChoices finds it again there. FindChosenLoad does without the state and works from a
 * lobby record and the mission, so it serves the other players too.
 */
#include "frontend/game/craft/craft_choice.h"

#include <algorithm>
#include <span>

#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "world/mission/mission_codes.h"
#include "world/mission/mission_records.h"
#include "world/objects/type_tables.h"

CraftChoiceState craft_choice;

namespace {

// ---- Craft

// First those of the Tovan, then those of the Kelmarin.
constexpr std::int32_t kSelectableCraftTypes[] = {kFid,    kHackle, kDredge, kBarb,   kSwivel,
                                                  kFinial, kQuoin,  kCorbel, kLancet, kPlinth};
constexpr std::size_t kCraftOfFaction = 5;

// List, like a mode that is not known here, gives an empty span, which leaves a group only its own
// craft from this table.
std::span<const std::int32_t> GetSelectableCraft(int mode)
{
    const std::span all(kSelectableCraftTypes);
    if (mode == ChoiceMode::Any) return all;
    if (mode == ChoiceMode::Tovan) return all.first(kCraftOfFaction);
    if (mode == ChoiceMode::Kelmarin) return all.last(kCraftOfFaction);
    return {};
}

// The group's own craft comes first, so index 0 is what the mission sets, and the result is never
// empty. Craft from the selectable table carry their code in explicit_craft, while craft from the
// group's list carry only their place in it.
std::vector<CraftOffer> GetCraftOffers(const FlightGroupRecord& group)
{
    constexpr std::int32_t kNoAlternative = -1;
    std::vector<CraftOffer> offers = {
        {group.craft_code, 0, kNoAlternative, group.wave_size, group.waves}};
    for (const std::int32_t craft : GetSelectableCraft(group.craft_choice_mode))
        if (craft != group.craft_code)
            offers.push_back({craft, craft, kNoAlternative, group.wave_size, group.waves});
    if (group.craft_choice_mode != ChoiceMode::List) return offers;
    // Empty entries are skipped but still counted, because others index the group's list with this
    // number: a list that begins 0, 7 gives the 7 a craft_choice of 1.
    for (std::size_t i = 0; i < std::size(group.craft_choices); ++i)
        if (const int craft = group.craft_choices[i])
            offers.push_back({craft, 0, static_cast<std::int32_t>(i), group.choice_wave_size[i],
                              group.choice_waves[i]});
    return offers;
}

// From a tournament's second mission on, players stay with the faction of the first one. A group's
// own craft of the other faction gives way to its substitute. A group without craft of the right
// faction keeps its offers.
void KeepToFaction(Choice<CraftOffer>& craft)
{
    const bool tovan = pilot.career_faction == Faction::Tovan;
    // Read before the erasing below, which moves the offers under the index.
    const int own = craft.Get().craft_code;
    const auto is_foreign = [tovan](const CraftOffer& offer) {
        return IsTovanCraftCode(offer.craft_code) != tovan;
    };
    // Erasing all offers would leave Get nothing to return.
    if (std::ranges::all_of(craft.offers, is_foreign)) return;
    std::erase_if(craft.offers, is_foreign);
    const auto substitute =
        std::ranges::find(craft.offers, GetSubstituteCraftCode(own), &CraftOffer::craft_code);
    // Without a substitute among them, the index stays at 0, the first of the offers that are
    // left.
    if (substitute != craft.offers.end())
        craft.index = static_cast<std::size_t>(substitute - craft.offers.begin());
}

// ---- Weapons

Choice<LoadOffer> MakeLoadChoice(int own, std::span<const std::uint8_t> others)
{
    Choice<LoadOffer> load;
    // Choices count from 1 here, because 0 stands for the group's own load.
    for (std::size_t i = 0; i < others.size(); ++i)
        if (others[i]) load.offers.push_back({others[i], static_cast<std::int32_t>(i) + 1});
    // A group that has alternatives but no load of its own still gets a first offer with code 0,
    // so the player can fly without. Own 0 and others 0, 3 give the offers {0, 0} and {3, 2}. With
    // neither, the list stays empty.
    if (own || !load.offers.empty()) load.offers.insert(load.offers.begin(), {own, 0});
    return load;
}

// Returns the player whose group offers what this one flies; the first player is the host. Only the
// warheads are always those of the player's own group.
std::int32_t GetChooser(std::int32_t player)
{
    return MustFlyLikeHost() ? lobby.players[0].id : player;
}

// By warhead code: the number of its name among the texts.
constexpr int kWarheadNames[kWarheadCodes] = {0, 1, 3, 4, 5, 6, 7, 8, 9, 10, 2};

// Get must not be called on an empty list, so a group without such a load yields code 0 and choice
// 0.
LoadOffer GetChosen(const Choice<LoadOffer>& load)
{
    return load.offers.empty() ? LoadOffer{} : load.Get();
}

}  // namespace

bool DoesHostChooseForAll()
{
    return settings.game.craft_selection == CraftSelection::HostForAll &&
           !IsMemberOf(GameType::Campaign);
}

bool MustFlyLikeHost()
{
    return DoesHostChooseForAll() || (IsMemberOf(GameType::Tournament) &&
                                      settings.game.craft_selection == CraftSelection::Nobody);
}

// Refers to the group noted by the last InitCraftChoices, even if the lobby has assigned another
// since.
const FlightGroupRecord& GetOwnFlightGroup()
{
    return selection.mission.groups[craft_choice.group];
}

// Replaces the whole state, so every index goes back to the first offer. Craft, beam and
// countermeasure come from the chooser's group, and the warhead from the player's own.
void InitCraftChoices()
{
    const std::int32_t self = GetOwnPlayerId(), chooser = GetChooser(self);
    const std::size_t group = GetGroupToFly(self), offering_group = GetGroupToFly(chooser);
    const FlightGroupRecord &own = selection.mission.groups[group],
                            &offering = selection.mission.groups[offering_group];
    craft_choice = {
        .group = group,
        .offering_group = offering_group,
        .craft = {GetCraftOffers(offering)},
        .warhead = MakeLoadChoice(own.warhead_code, own.warhead_choices),
        .beam = MakeLoadChoice(offering.beam_code, offering.beam_choices),
        .countermeasure = MakeLoadChoice(offering.countermeasure, offering.countermeasure_choices)};
    // A player who is bound to the host starts with the host's choices. Only a player who chooses
    // freely needs the offers cut down to the faction.
    if (chooser != self)
        RecallCraftChoices(lobby.players[0]);
    else if (IsMemberOf(GameType::Tournament) && pilot.tournament.member_index > 0)
        KeepToFaction(craft_choice.craft);
}

// Compares only the numbers of the groups, so it does not notice that another mission has been
// selected.
bool AreCraftChoicesOutdated()
{
    const std::int32_t self = GetOwnPlayerId();
    return craft_choice.group != GetGroupToFly(self) ||
           craft_choice.offering_group != GetGroupToFly(GetChooser(self));
}

// Writes the rank as well, since the launch slots take it from the same record. A load without
// offers is stored as 0, which also means the group's own.
void StoreCraftChoices(LobbyPlayer& player)
{
    const CraftOffer& craft = craft_choice.craft.Get();
    player.rank = pilot.rank;
    player.explicit_craft = craft.explicit_craft;
    player.craft_choice = craft.craft_choice;
    player.warhead_choice = GetChosen(craft_choice.warhead).choice;
    player.beam_choice = GetChosen(craft_choice.beam).choice;
    player.countermeasure_choice = GetChosen(craft_choice.countermeasure).choice;
}

// Each of the four choices is looked up by itself, and one that is not on offer leaves its index
// as it was.
void RecallCraftChoices(const LobbyPlayer& player)
{
    const auto recall = [](auto& choice, const auto& is_players) {
        const auto offer = std::ranges::find_if(choice.offers, is_players);
        if (offer != choice.offers.end())
            choice.index = static_cast<std::size_t>(offer - choice.offers.begin());
    };
    // Both numbers must match, because the group's own craft and those of its list all have an
    // explicit_craft of 0.
    recall(craft_choice.craft, [&player](const CraftOffer& offer) {
        return offer.explicit_craft == player.explicit_craft &&
               offer.craft_choice == player.craft_choice;
    });
    const auto recall_load = [&recall](Choice<LoadOffer>& load, std::int32_t choice) {
        recall(load, [choice](const LoadOffer& offer) { return offer.choice == choice; });
    };
    recall_load(craft_choice.warhead, player.warhead_choice);
    recall_load(craft_choice.beam, player.beam_choice);
    recall_load(craft_choice.countermeasure, player.countermeasure_choice);
}

bool IsSelectableCraft(std::int32_t craft)
{
    return std::ranges::find(kSelectableCraftTypes, craft) != std::end(kSelectableCraftTypes);
}

// In the Kelmarin mode, position 1 is kFinial and position 6 does not exist. A negative position
// becomes a huge index and so finds nothing.
std::optional<std::int32_t> FindSelectableCraft(std::int32_t mode, std::int32_t position)
{
    if (position == 0) return 0;
    const auto craft = GetSelectableCraft(mode);
    const auto index = static_cast<std::size_t>(position) - 1;
    return index < craft.size() ? std::optional(craft[index]) : std::nullopt;
}

// The reverse of FindSelectableCraft: kFinial is 6 in the mode Any, but 1 in the mode Kelmarin. An
// explicit_craft of 0 is in no list and gives 0, the group's own.
std::int32_t GetSelectablePosition(std::int32_t mode, std::int32_t craft)
{
    const auto all = GetSelectableCraft(mode);
    const auto position = std::ranges::find(all, craft);
    return position == all.end() ? 0 : static_cast<std::int32_t>(position - all.begin()) + 1;
}

// Gives the real code even for the group's own craft, whose explicit_craft is 0.
int GetChosenCraftCode()
{
    return craft_choice.craft.Get().craft_code;
}

std::optional<ChosenLoad> FindChosenLoad(const LobbyPlayer& player)
{
    const FlightGroupRecord *own = FindChosenGroup(player.id),
                            *offering = FindChosenGroup(GetChooser(player.id));
    if (!own || !offering) return {};
    // A choice of -1 turns into an index beyond any list and so falls back to the given code, as
    // does an empty entry.
    const auto choose = [](int given, std::span<const std::uint8_t> others, std::int32_t choice) {
        const auto index = static_cast<std::size_t>(choice);
        return index < others.size() && others[index] ? int{others[index]} : given;
    };
    // craft_choice counts from 0 and has -1 for the group's own, so it goes in as it is. The loads
    // count from 1 and need the subtraction: a warhead_choice of 2 reads entry 1, and 0 becomes
    // -1.
    const int craft = player.explicit_craft ? player.explicit_craft
                                            : choose(offering->craft_code, offering->craft_choices,
                                                     player.craft_choice);
    const int warhead = choose(own->warhead_code, own->warhead_choices, player.warhead_choice - 1);
    const int beam = choose(offering->beam_code, offering->beam_choices, player.beam_choice - 1);
    return ChosenLoad{craft, kWarheadNames[warhead], CanCarryBeam(craft) ? beam : 0,
                      choose(offering->countermeasure, offering->countermeasure_choices,
                             player.countermeasure_choice - 1)};
}

// Code 2, for example, has name 3. Without offers the code is 0, whose name is 0 too.
int GetChosenWarhead()
{
    return kWarheadNames[GetChosen(craft_choice.warhead).code];
}

// The beam's index is kept while a craft that cannot carry one is chosen, so the beam shows again
// after a change back.
int GetChosenBeam()
{
    return CanCarryBeam(GetChosenCraftCode()) ? GetChosen(craft_choice.beam).code : 0;
}

int GetChosenCountermeasure()
{
    return GetChosen(craft_choice.countermeasure).code;
}
