// A call between two modems, made with the usual AT commands. Once they are connected it is a
// serial line, which hangs up when it is closed. Both functions wait as long as GoOnCalling()
// lets them.
#pragma once

#include <string_view>

#include "net/carrier.h"
#include "net/reports.h"

struct ModemCall {
    std::unique_ptr<Carrier> line{};
    std::optional<SessionFault> fault{};  // neither line nor fault: the player has given up
};

ModemCall AnswerModemCall();  // waits for a ring
// Dials only the digits and the characters "*#,W" of the number.
ModemCall DialModem(std::string_view number);
