// The screen on which players find their teams. Where there is nothing to choose it is passed over.
#pragma once

// Why the players come to the screen of the teams or of the flight groups.
enum class Arrival {
    Anew,
    Back,  // from the next screen: what was chosen stays
    // In a campaign the teams stay from mission to mission, and the flight groups in a replay.
    NextInCampaign,
    CampaignReplay,
};

void OpenTeamScreen(Arrival reason);
