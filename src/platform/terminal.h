// A serial device at 115,200 baud that passes bytes as they are and never waits.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

struct termios;

namespace platform {

enum class TerminalUse : std::uint8_t {
    Cable,  // DRAVOLIS_SERIAL names the device; without it, the first USB serial adapter
    Modem,  // DRAVOLIS_MODEM, or the first USB modem; with flow control by its wires
};
inline constexpr std::uint32_t kTerminalBaud = 115'200;

// One thread may write while another reads.
class Terminal {
public:
    // Returns null when there is no such device, another program holds it, or it is a console of
    // the system. DRAVOLIS_NETWORK=local opens only a device that is named.
    static std::unique_ptr<Terminal> Open(TerminalUse use);
    // Drops the signal on which a modem hangs up, and puts the device's own settings back.
    ~Terminal();
    Terminal(const Terminal&) = delete;
    Terminal& operator=(const Terminal&) = delete;

    int Handle() const { return handle_; }
    // Returns how many bytes have come into the buffer, or nothing when the device is gone.
    std::optional<std::size_t> Read(std::span<std::uint8_t> buffer) const;
    // Returns false when not all bytes have found room.
    bool Write(std::span<const std::uint8_t> bytes) const;
    bool IsAllSent() const;

private:
    Terminal(int handle, const termios& before);

    int handle_;
    std::unique_ptr<const termios> before_;
};

}  // namespace platform
