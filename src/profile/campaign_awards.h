// The award pictures of campaigns. Over a campaign's base picture every mission that was won lays
// one more piece.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct CampaignAwardEntry {
    int id = 0;  // of the campaign in its mission list
    std::string base;
    std::array<std::string, 15> solo, network;  // the pieces, in the order of the flown missions
};
std::vector<CampaignAwardEntry> LoadCampaignAwardsList(std::string_view file_name);
