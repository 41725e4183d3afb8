// Datagrams on a line of bytes to one other machine: SLIP frames that end in a CRC-16. A damaged
// frame is dropped, which the link repairs like any other loss. Addresses mean nothing here.
#pragma once

#include <atomic>
#include <vector>

#include "net/carrier.h"
#include "platform/terminal.h"

class SerialLine : public Carrier {
public:
    SerialLine(std::unique_ptr<platform::Terminal> terminal, std::uint32_t baud);

    void Send(const platform::NetAddress& to, Bytes datagram,
              const platform::IpAddress& from) override;
    std::optional<platform::Datagram> Receive(std::span<std::uint8_t> buffer) override;
    void Close() override;

    int Handle() const override { return terminal_->Handle(); }
    std::uint32_t BytesPerSecond() const override { return baud_ / 10; }  // 10 bits carry a byte
    bool IsBroken() const override { return is_broken_; }

protected:
    // Sees every byte that comes. Returns true when the device says that the line has ended.
    virtual bool EndsLine(std::uint8_t) { return false; }
    const platform::Terminal& GetTerminal() const { return *terminal_; }

private:
    std::optional<std::uint8_t> NextByte();

    std::unique_ptr<platform::Terminal> terminal_;
    std::uint32_t baud_;
    std::atomic<bool> is_broken_ = false;

    std::vector<std::uint8_t> out_;

    std::array<std::uint8_t, 256> read_;
    Bytes unread_;
    std::vector<std::uint8_t> frame_;
    bool is_escaped_ = false;
};

std::unique_ptr<Carrier> OpenSerialCable();  // null: there is no device for it
