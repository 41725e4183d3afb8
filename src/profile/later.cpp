// Comes within this piece of work: reading and writing of settings and pilots.
#include "profile/campaign_awards.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

SettingsBlock settings;
PilotRecord pilot;

// Reads nothing, so settings keep the values they were constructed with.
void ReadConfig() {}
bool WriteConfig()
{
    return false;
}

std::vector<PilotFile> ListPilots()
{
    return {};
}
const std::string& GetCurrentPilotFile()
{
    // The function returns a reference, so the empty string must be static to outlive the call.
    static const std::string none;
    return none;
}
bool IsPilotNameCharacter(char)
{
    return true;
}
// Compares byte by byte, so "Ann" and "ann" are different names.
bool IsSamePilotName(std::string_view a, std::string_view b)
{
    return a == b;
}
bool CreatePilot(std::string_view)
{
    return false;
}
bool LoadPilot(const PilotFile&)
{
    return false;
}
bool LoadPilotByName(std::string_view)
{
    return false;
}
bool SavePilot()
{
    return false;
}
bool SavePilotAndConfig()
{
    return false;
}
void ClearPilot() {}
bool DeletePilot()
{
    return false;
}
std::vector<CampaignAwardEntry> LoadCampaignAwardsList(std::string_view)
{
    return {};
}
