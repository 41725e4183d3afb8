// What the player at this machine may fly in the flight group, and what the player has chosen.
// Before any choice, that is what the mission sets.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

struct FlightGroupRecord;
struct LobbyPlayer;

// Step goes round from the last offer to the first. The choice is open with two offers or more.
template <class Offer>
struct Choice {
    std::vector<Offer> offers;
    std::size_t index = 0;

    bool IsOpen() const { return offers.size() > 1; }
    const Offer& Get() const { return offers[index]; }
    void Step(bool forward) { index = (index + (forward ? 1 : offers.size() - 1)) % offers.size(); }
};

// An offer holds codes of the mission file, and the values that say the same in a LobbyPlayer.
struct CraftOffer {
    int craft_code;
    std::int32_t explicit_craft, craft_choice;
    int wave_size, waves;
};
struct LoadOffer {
    int code;
    std::int32_t choice;
};

struct CraftChoiceState {
    std::size_t group = 0;           // of the selected mission
    std::size_t offering_group = 0;  // the host's where MustFlyLikeHost, else `group`
    Choice<CraftOffer> craft;
    Choice<LoadOffer> warhead, beam, countermeasure;  // without offers: the group has none
};
extern CraftChoiceState craft_choice;

bool DoesHostChooseForAll();
// True when everybody flies the host's craft: because the host chooses for all, or in a tournament
// in which nobody may choose.
bool MustFlyLikeHost();

// Returns the flight group that the choices are made for.
const FlightGroupRecord& GetOwnFlightGroup();
// Makes the offers from the lobby's tables and the selected mission.
void InitCraftChoices();
// Tells whether the players' flight groups have changed since InitCraftChoices.
bool AreCraftChoicesOutdated();
void StoreCraftChoices(LobbyPlayer& player);
// Takes over those of the player's choices that the flight group offers.
void RecallCraftChoices(const LobbyPlayer& player);

// A group can offer craft without naming them. Such a craft is known by the group's choice mode and
// a position in that mode's list, where 0 stands for the group's own. FindSelectableCraft returns
// nothing for a position that does not exist.
bool IsSelectableCraft(std::int32_t craft);
std::optional<std::int32_t> FindSelectableCraft(std::int32_t mode, std::int32_t position);
std::int32_t GetSelectablePosition(std::int32_t mode, std::int32_t craft);

// Another player's choices, in the numbers of the GetChosen functions below. FindChosenLoad returns
// nothing for a player without a flight group.
struct ChosenLoad {
    int craft, warhead, beam, countermeasure;
};
std::optional<ChosenLoad> FindChosenLoad(const LobbyPlayer& player);

int GetChosenCraftCode();
// These three return the number of the load's name among the names of its kind; 0 is none.
int GetChosenWarhead();
int GetChosenBeam();
int GetChosenCountermeasure();
