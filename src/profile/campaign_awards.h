// The pictures that grow with a campaign: a base and an overlay for each mission that was won.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct CampaignAwardEntry {
    int id = 0;  // of the campaign in its mission list
    std::string base;
    std::array<std::string, 15> solo, network;  // overlays, by index among the flown members
};
std::vector<CampaignAwardEntry> LoadCampaignAwardsList(std::string_view file_name);
