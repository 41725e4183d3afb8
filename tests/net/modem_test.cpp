// One modem on a pseudo terminal; the test plays the far end of its line. Whole flights over two of
// them, and over a cable, are in tests/shell.
#include "net/modem.h"

#include <gtest/gtest.h>
#include <numeric>

#include "net/lobby_session.h"
#include "net/serial_line.h"
#include "platform/clock.h"
#include "profile/settings.h"
#include "support/foundation_reports.h"
#include "support/simulated_port.h"

namespace {

// The clock's callback is the far end of the line. On each tick it reads what the port has put out
// and answers according to the fields below, so a test arranges events by setting times before it
// starts a call.
class Modem : public testing::Test {
protected:
    Modem()
    {
        session_reports = {};
        platform::UseManualClock([this](std::uint32_t now) {
            for (const std::string& signal : port_.Run()) {
                // The first character of a signal tells its kind. A ring is picked up only if
                // is_answered_ is set, and data comes back unchanged.
                if (signal[0] == SimulatedPort::kRing && is_answered_)
                    port_.Take(std::string{SimulatedPort::kAnswer});
                if (signal[0] == SimulatedPort::kData) port_.Take(signal);  // an echo
            }
            // Ringing and hanging up happen on one exact tick, whereas giving up holds from its
            // time onwards.
            if (now == ring_time_) port_.Take(std::string{SimulatedPort::kRing});
            if (now == hang_up_time_) port_.Take(std::string{SimulatedPort::kHangUp});
            session_reports.gives_up = now >= give_up_time_;
        });
    }
    ~Modem() override
    {
        // The callback uses this fixture, so it must be gone before the members are destroyed.
        platform::UseSystemClock();
        session_reports = {};
    }

    SimulatedPort port_{{.is_modem = true, .baud = 28'800}};
    bool is_answered_ = false;
    std::uint32_t ring_time_ = 0, hang_up_time_ = 0, give_up_time_ = UINT32_MAX;
};

TEST_F(Modem, SaysWhyACallFails)
{
    using enum SessionFault;
    // An empty result is a modem that says nothing after dialling; it ends as NoAnswer, just like
    // the spoken result.
    const std::pair<const char*, SessionFault> cases[] = {
        {"BUSY", Busy},          {"NO CARRIER", NoCarrier}, {"NO DIALTONE", NoDialTone},
        {"NO ANSWER", NoAnswer}, {"ERROR", NoConnection},   {"", NoAnswer}};
    for (const auto& [result, fault] : cases) {
        port_.dial_result = result;
        const ModemCall call = DialModem("555");
        EXPECT_FALSE(call.line) << result;
        EXPECT_EQ(call.fault, fault) << result;
        EXPECT_FALSE(port_.is_off_hook) << result;
    }
    // This address has no digit in it, so there is nothing to dial.
    EXPECT_EQ(DialModem("home").fault, NoMachine);
}

TEST_F(Modem, OpensWhateverItsOwnerHasSetItTo)
{
    using Profile = SimulatedPort::Profile;
    const std::pair<Profile, int> cases[] = {
        {Profile::Words, 300}, {Profile::Numbers, 0}, {Profile::Silence, 0}};
    is_answered_ = true;
    for (const auto& [profile, deafness] : cases) {
        port_.profile = profile;
        port_.deafness = deafness;
        const ModemCall call = DialModem("555");
        ASSERT_TRUE(call.line);
        // There is a single port, and the next pass needs it free.
        call.line->Close();
    }
}

// The cable between this machine and its modem stays up.
TEST_F(Modem, SaysThatTheLineHasBrokenWhileItJoins)
{
    is_answered_ = true;
    // The far end only echoes, so the join is still going on when the line drops after a second.
    hang_up_time_ = platform::NowMs() + 1000;
    EXPECT_FALSE(OpenLobbySession({.pilot = "Issa",
                                   .rank = 3,
                                   .game = "",
                                   .network_type = kModem,
                                   .address = "555",
                                   .host = false}));
    EXPECT_EQ(session_reports.faults, std::vector{SessionFault::NoCarrier});
}

TEST_F(Modem, GivesUpWhenThePlayerDoes)
{
    for (const bool dials : {false, true}) {
        give_up_time_ = platform::NowMs() + 5000;
        // The first pass leaves gives_up set. One tick with the new time clears it; otherwise the
        // second call would end at once.
        platform::SleepMs();
        const ModemCall call = dials ? DialModem("555") : AnswerModemCall();
        // Giving up is the player's own choice and yields neither a line nor a fault.
        EXPECT_FALSE(call.line || call.fault);
        EXPECT_NEAR(platform::NowMs(), give_up_time_, 10);
        EXPECT_FALSE(port_.is_off_hook);
    }
}

TEST_F(Modem, DialsOnlyTheNumberAndHangsUp)
{
    is_answered_ = true;
    // Digits and the comma stay, while brackets, blanks and dashes go. Nothing of the tail may
    // reach the modem, because its carriage return would start a second command.
    const ModemCall call = DialModem("0,(555) 12-34;H\rAT&F");
    ASSERT_TRUE(call.line);
    EXPECT_EQ(port_.commands.back(), "ATDT0,5551234");
    EXPECT_EQ(call.line->BytesPerSecond(), 2880u);

    std::array<std::uint8_t, 256> every_byte, buffer;
    std::iota(every_byte.begin(), every_byte.end(), 0);
    call.line->Send({}, every_byte, {});
    // 256 bytes at 2880 a second take about 89 ms, so the echo is complete after 100.
    platform::SleepMs(100);
    EXPECT_TRUE(std::ranges::equal(call.line->Receive(buffer).value().bytes, every_byte));
    call.line->Close();
    EXPECT_FALSE(port_.is_off_hook);
}

TEST_F(Modem, AnswersARingAndFallsSilentWithoutACarrier)
{
    // The ring comes after two minutes, so waiting for a call may not end sooner on its own.
    ring_time_ = platform::NowMs() + 120'000;
    const ModemCall call = AnswerModemCall();
    ASSERT_TRUE(call.line);
    port_.Take(std::string{SimulatedPort::kHangUp});
    std::array<std::uint8_t, 64> buffer;
    EXPECT_FALSE(call.line->Receive(buffer));
    EXPECT_TRUE(call.line->IsBroken());
    // Without a carrier a modem reads data as commands, and these bytes would make it dial. The
    // last command must still be the one that answered the ring.
    call.line->Send({}, std::array<std::uint8_t, 6>{'\r', 'A', 'T', 'D', '1', '\r'}, {});
    platform::SleepMs(10);
    EXPECT_EQ(port_.commands.back(), "ATA");
}

TEST(SerialCable, TakesNoConsoleAndNoDeviceThatIsInUse)
{
    const SimulatedPort port({});
    // Kept alive so that the device is in use when the second attempt is made.
    const auto first = OpenSerialCable();
    EXPECT_TRUE(first);
    EXPECT_FALSE(OpenSerialCable());
    for (const char* path : {"/dev/console", "/dev/tty", "/dev/null", "/etc/hostname"}) {
        setenv("DRAVOLIS_SERIAL", path, 1);
        EXPECT_FALSE(OpenSerialCable()) << path;
    }
}

}  // namespace
