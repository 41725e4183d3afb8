// What lies behind a serial device, on a pseudo terminal: a cable, or a modem with its telephone
// line. It holds the bytes to a speed and damages some. The test carries its signals to the port at
// the far end.
#pragma once

#include <cstdlib>
#include <fcntl.h>
#include <random>
#include <string>
#include <termios.h>
#include <unistd.h>
#include <utility>
#include <vector>

struct PortQuality {
    bool is_modem = false;
    int baud = 115'200;
    unsigned bytes_per_damage = 0;  // on average; 0: none
};

class SimulatedPort {
public:
    // Names the device in the environment.
    explicit SimulatedPort(const PortQuality& quality)
        : quality_(quality), is_online_(!quality.is_modem)
    {
        grantpt(master_);
        unlockpt(master_);
        slave_ = open(ptsname(master_), O_RDWR | O_NOCTTY);
        termios mode;
        tcgetattr(slave_, &mode);
        cfmakeraw(&mode);
        tcsetattr(slave_, TCSANOW, &mode);
        setenv(Variable(), ptsname(master_), 1);
    }
    ~SimulatedPort()
    {
        unsetenv(Variable());
        close(slave_);
        close(master_);
    }
    SimulatedPort(const SimulatedPort&) = delete;
    SimulatedPort& operator=(const SimulatedPort&) = delete;

    enum Signal : char { kData = 'D', kRing = 'R', kAnswer = 'A', kHangUp = 'H' };

    // Runs for a millisecond. A signal for the far port is its kind and, for data, the bytes.
    std::vector<std::string> Run()
    {
        char byte;
        ++quiet_;
        --deaf_;
        while (read(master_, &byte, 1) == 1) is_online_ ? TakeData(byte) : TakeCommand(byte);
        if (pluses_ == 3 && quiet_ >= kGuardMs) {
            pluses_ = 0;
            is_online_ = false;
            Say("OK");
        }
        Transmit();
        return std::exchange(signals_, {});
    }
    void Take(std::string_view signal)
    {
        if (signal[0] == kData && is_online_) Write(signal.substr(1));
        if (signal[0] == kRing) Say("RING");
        if (signal[0] == kAnswer && is_off_hook) Connect();
        if (signal[0] == kHangUp && is_off_hook) {
            is_online_ = is_off_hook = false;
            Say("NO CARRIER");
        }
    }

    // How a modem answers commands after a reset, until it is told to use words.
    enum class Profile : std::uint8_t { Words, Numbers, Silence };
    Profile profile = Profile::Words;
    int deafness = 0;  // milliseconds after a reset

    std::string dial_result;            // if set, every call ends with it
    std::vector<std::string> commands;  // all that the modem has read
    bool is_off_hook = false;
    std::size_t most_waiting = 0;  // bytes, for the line
    int damaged = 0;

private:
    static constexpr int kGuardMs = 1000;  // of silence around "+++"

    const char* Variable() const
    {
        return quality_.is_modem ? "DRAVOLIS_MODEM" : "DRAVOLIS_SERIAL";
    }
    void Write(std::string_view bytes) const
    {
        [[maybe_unused]] const auto written = write(master_, bytes.data(), bytes.size());
    }
    void Say(const std::string& result) const
    {
        if (results_ == Profile::Words) Write("\r\n" + result + "\r\n");
        if (results_ == Profile::Numbers) Write("0\r");
    }
    void Connect()
    {
        is_online_ = is_off_hook = true;
        Say("CONNECT " + std::to_string(quality_.baud) + "/ARQ");
    }

    void TakeData(char byte)
    {
        const bool escapes = quality_.is_modem && byte == '+' && (pluses_ || quiet_ >= kGuardMs);
        pluses_ = escapes ? pluses_ + 1 : 0;
        quiet_ = 0;
        waiting_ += byte;
        most_waiting = std::max(most_waiting, waiting_.size());
    }
    void TakeCommand(char byte)
    {
        if (deaf_ > 0) return;
        if (echoes_) Write({&byte, 1});
        if (byte != '\r') return command_.push_back(byte);
        const std::string command = std::exchange(command_, {});
        if (!command.starts_with("AT")) return;
        commands.push_back(command);
        if (command.starts_with("ATD")) {
            is_off_hook = dial_result.empty();
            if (!is_off_hook) return Say(dial_result);
            signals_.push_back({kRing});
        } else if (command == "ATA") {
            signals_.push_back({kAnswer});
            Connect();
        } else {
            if (command == "ATZ") results_ = profile;
            if (command.starts_with("ATE0Q0V1")) {
                echoes_ = false;
                results_ = Profile::Words;
            }
            if (command == "ATH" && std::exchange(is_off_hook, false))
                signals_.push_back({kHangUp});
            Say("OK");
            if (command == "ATZ") deaf_ = deafness;
        }
    }
    void Transmit()
    {
        constexpr int kBitsPerByte = 10, kByteCost = kBitsPerByte * 1000;
        credit_ = std::min(credit_, kByteCost) + quality_.baud;
        std::string data{kData};
        for (; credit_ >= kByteCost && !waiting_.empty(); credit_ -= kByteCost) {
            const bool is_hit =
                quality_.bytes_per_damage && random_() % quality_.bytes_per_damage == 0;
            damaged += is_hit;
            data += is_hit ? static_cast<char>(random_()) : waiting_.front();
            waiting_.erase(0, 1);
        }
        if (data.size() > 1) signals_.push_back(data);
    }

    PortQuality quality_;
    int master_ = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK), slave_;
    bool is_online_, echoes_ = true;
    Profile results_ = Profile::Words;
    int quiet_ = 0, pluses_ = 0, credit_ = 0, deaf_ = 0;
    std::string command_, waiting_;
    std::vector<std::string> signals_;
    std::mt19937 random_{1};
};
