#include "net/modem.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "net/serial_line.h"
#include "platform/clock.h"

namespace {

// Milliseconds.
constexpr std::uint32_t kLongestCommand = 3000, kLongestCall = 90'000, kForEver = UINT32_MAX;
constexpr std::uint32_t kEscapeGuard = 1100;  // of silence around "+++"

constexpr std::string_view kOk = "OK", kRing = "RING", kConnect = "CONNECT",
                           kNoCarrier = "NO CARRIER";
constexpr std::string_view kAnswer = "ATA", kDial = "ATDT";  // commands
constexpr struct {
    std::string_view result;
    SessionFault fault;
} kFailures[] = {{"BUSY", SessionFault::Busy},
                 {kNoCarrier, SessionFault::NoCarrier},
                 {"NO DIAL", SessionFault::NoDialTone},
                 {"NO ANSWER", SessionFault::NoAnswer},
                 {"ERROR", SessionFault::NoConnection}};

void Say(const platform::Terminal& modem, std::string_view text)
{
    modem.Write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

struct Reply {
    std::string line{};  // empty: what was wanted has not come
    std::optional<SessionFault> fault{};
    bool IsGivenUp() const { return line.empty() && !fault; }
};

// Reads no further than the line that begins as wanted or tells of a failure. Echoes and other
// lines are passed over.
Reply Await(const platform::Terminal& modem, std::string_view wanted, std::uint32_t patience,
            SessionFault when_silent, bool (*go_on)() = GoOnCalling)
{
    constexpr std::size_t kLongestLine = 80;
    const std::uint32_t start = platform::NowMs();
    std::string line;
    while (platform::NowMs() - start < patience) {
        std::uint8_t byte = 0;
        const auto count = modem.Read({&byte, 1});
        if (!count) return {.fault = SessionFault::NoConnection};
        if (*count == 0) {
            if (!go_on()) return {};
            platform::SleepMs();
        } else if (byte != '\r' && byte != '\n') {
            if (line.size() < kLongestLine) line += static_cast<char>(byte);
        } else {
            if (line.starts_with(wanted)) return {.line = line};
            for (const auto& [result, fault] : kFailures)
                if (line.starts_with(result)) return {.fault = fault};
            line.clear();
        }
    }
    return {.fault = when_silent};
}

// Nothing interrupts the hanging up, which takes some seconds at most.
bool GoOnAlways()
{
    return true;
}

// The modem also hangs up when its device is closed, unless the cable lacks the wire for that.
void HangUp(const platform::Terminal& modem)
{
    Say(modem, "\rATH\r");
    Await(modem, kOk, kLongestCommand, SessionFault::NoConnection, GoOnAlways);
}

class ModemLine : public SerialLine {
public:
    using SerialLine::SerialLine;

    void Close() override
    {
        SerialLine::Close();
        if (IsBroken()) return;
        const platform::Terminal& modem = GetTerminal();
        const auto AwaitOk = [&modem](std::uint32_t patience) {
            return Await(modem, kOk, patience, SessionFault::NoAnswer, GoOnAlways).fault;
        };
        // The other side may hang up first, in the silence before the escape or after it.
        if (AwaitOk(kEscapeGuard) == SessionFault::NoCarrier) return;
        Say(modem, "+++");
        if (AwaitOk(2 * kEscapeGuard) != SessionFault::NoCarrier) HangUp(modem);
    }

private:
    // A modem without a carrier would read the frames as commands, so sending must stop at once.
    bool EndsLine(std::uint8_t byte) override
    {
        if (matched_ == kNoCarrier.size() || byte != kNoCarrier[matched_]) matched_ = 0;
        if (byte == kNoCarrier[matched_]) ++matched_;
        return matched_ == kNoCarrier.size();
    }

    std::size_t matched_ = 0;
};

// Many modems name the speed of their own cable, which no telephone line reaches.
std::uint32_t ReadBaud(std::string_view connect)
{
    constexpr std::uint32_t kSlowest = 2400, kFastest = 33'600;
    connect.remove_prefix(std::min(kConnect.size() + 1, connect.size()));
    std::uint32_t baud = kFastest;
    std::from_chars(connect.data(), connect.data() + connect.size(), baud);
    return std::clamp(baud, kSlowest, kFastest);
}

// Repeats the settings when they get no answer: those that the reset brings back may hide results,
// and a modem may be deaf after it.
Reply SetUp(const platform::Terminal& modem)
{
    constexpr std::string_view kReset = "ATZ\r";
    // No echo, results in words with all failures, hang up with the device, no automatic answer.
    constexpr std::string_view kSettings = "ATE0Q0V1X4&C1&D2S0=0\r";
    Reply reply;
    for (const std::string_view command : {kReset, kSettings, kSettings}) {
        Say(modem, command);
        reply = Await(modem, kOk, kLongestCommand, SessionFault::NoConnection);
        if (reply.IsGivenUp() || (command == kSettings && !reply.line.empty())) break;
    }
    return reply;
}

ModemCall Connect(std::string_view command, std::string_view digits = {})
{
    auto modem = platform::Terminal::Open(platform::TerminalUse::Modem);
    if (!modem) return {.fault = SessionFault::NoConnection};
    if (const Reply reply = SetUp(*modem); reply.line.empty()) return {.fault = reply.fault};
    if (command == kAnswer) {
        const Reply ring = Await(*modem, kRing, kForEver, SessionFault::NoAnswer);
        if (ring.line.empty()) return {.fault = ring.fault};
    }
    Say(*modem, std::string(command).append(digits).append("\r"));
    const Reply reply = Await(*modem, kConnect, kLongestCall, SessionFault::NoAnswer);
    if (!reply.line.empty())
        return {.line = std::make_unique<ModemLine>(std::move(modem), ReadBaud(reply.line))};
    HangUp(*modem);
    return {.fault = reply.fault};
}

}  // namespace

ModemCall AnswerModemCall()
{
    return Connect(kAnswer);
}

ModemCall DialModem(std::string_view number)
{
    constexpr std::string_view kDialled = "0123456789*#,W";
    std::string digits(number);
    std::erase_if(digits, [=](char letter) { return kDialled.find(letter) == kDialled.npos; });
    if (digits.empty()) return {.fault = SessionFault::NoMachine};
    return Connect(kDial, digits);
}
