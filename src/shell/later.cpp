// Stand-ins for what games of several players will send: a real definition takes the place of its
// stand-in by itself.
#include "player/reports.h"
#include "shell/network_play.h"

[[gnu::weak]] void SendKeepAlive() {}
[[gnu::weak]] void BroadcastKeepAlive() {}
[[gnu::weak]] void SendPlayerGone(int) {}
[[gnu::weak]] void SendDropPlayer(int) {}
[[gnu::weak]] void SendQuitMessage() {}
[[gnu::weak]] std::string_view GetLaggingPlayerName()
{
    return {};
}
