// The texts of loading, waiting and trouble, by their entry in section 2 of data/strings.txt. The
// fatal ones are FatalText (base/reports.h).
#pragma once

#include "cockpit/flight_texts.h"

enum class EngineText {
    PressAKey = 3,
    LoadingCombat = 4,
    LoadingMelee = 5,
    LoadingTraining = 6,
    LoadingCampaign = 7,
    CannotRead = 9,  // follows a file's name
    RetryOrFail = 10,
    NoHardware = 19,
    Receiving = 20,
    SendingTo = 21,  // a player's name follows this one and the next
    WaitingFor = 22,
    PleaseWait = 24,
    AwaitingReceipts = 26,
    Sending = 27,
    HowToLeave = 28,
    TimeLeft = 29,  // has places for seconds and tenths
    WaitingForOthers = 30,
    NamelessIsLoading = 31,
    IsLoading = 32,  // this one and the next follow a player's name in turn
    IsStillLoading = 33,
};

inline std::string_view GetEngineText(EngineText text)
{
    return GetFlightText(TextSection::Engine, static_cast<int>(text));
}
