// A pilot for flights of several players.
#pragma once

#include <optional>
#include <random>

#include "support/network_flight.h"

// Flies about, fires, and tries every key but those that leave the craft or the game.
class RestlessPilot {
public:
    void operator()(NetworkPilot& pilot)
    {
        constexpr int kPeriod = 100;
        const std::uint32_t time = pilot.flight_time % kPeriod;
        if (time == kPeriod / 2 && held_) {
            pilot.devices.ReleaseKey(*held_);
            held_.reset();
        }
        if (time != 0) return;
        const auto draw = [this](std::size_t count) { return static_cast<int>(random_() % count); };
        if (pilot.flight_time == kPeriod) random_.seed(static_cast<unsigned>(pilot.number));
        if (draw(4) == 0) pilot.devices.MoveStickAxis(draw(2), draw(201) - 100);
        if (draw(4) == 0) pilot.devices.SetStickButton(1 + draw(2), draw(2) == 0);
        if (draw(3) != 0) return;
        constexpr std::string_view kKeys =
            "abcdefgiklmnoprstuvwxyz0123456789,./;'[]\\=-`ABCEFGHIKLMNOPRSTUVWXYZ<>?:\"{}|+_ ";
        held_ = FindKeyStroke(kKeys[static_cast<std::size_t>(draw(kKeys.size()))]);
        pilot.devices.PressKey(*held_);
    }

private:
    std::mt19937 random_;
    std::optional<KeyStroke> held_;
};
