// What the player at this machine may fly in the flight group, and what is chosen of it. The choice
// begins as what the mission gives.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

struct FlightGroupRecord;
struct LobbyPlayer;

// The offers go round. Two of them or more are a choice.
template <class Offer>
struct Choice {
    std::vector<Offer> offers;
    std::size_t index = 0;

    bool IsOpen() const { return offers.size() > 1; }
    const Offer& Get() const { return offers[index]; }
    void Step(bool forward) { index = (index + (forward ? 1 : offers.size() - 1)) % offers.size(); }
};

// Codes of mission files, and how the lobby's tables say the same.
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
    std::size_t group = 0;  // of the selected mission
    Choice<CraftOffer> craft;
    Choice<LoadOffer> warhead, beam, countermeasure;  // without offers: the group has none
};
extern CraftChoiceState craft_choice;

bool ChoosesHostForAll();

const FlightGroupRecord& GetOwnFlightGroup();  // that the choices are made for
void InitCraftChoices();                       // from the lobby's tables and the selected mission
void StoreCraftChoices(LobbyPlayer& player);
// Takes over those of the player's earlier choices that the group offers.
void RecallCraftChoices(const LobbyPlayer& player);

// Craft that a group offers without naming them, by its choice mode and a position in that mode's
// list; 0 stands for the group's own. None: there is no such position.
bool IsSelectableCraft(std::int32_t craft);
std::optional<std::int32_t> FindSelectableCraft(std::int32_t mode, std::int32_t position);
std::int32_t GetSelectablePosition(std::int32_t mode, std::int32_t craft);

// Returns what another player has chosen, as GetChosen... below do for this machine's player, or
// nothing for a player without a flight group.
struct ChosenLoad {
    int craft, warhead, beam, countermeasure;
};
std::optional<ChosenLoad> FindChosenLoad(const LobbyPlayer& player);

int GetChosenCraftType();
// Numbers of their names among those of their kind; 0: none.
int GetChosenWarhead();
int GetChosenBeam();
int GetChosenCountermeasure();
