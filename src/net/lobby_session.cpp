#include "net/lobby_session.h"

#include <algorithm>
#include <set>

#include "net/network.h"
#include "profile/settings.h"

Network network;

namespace {

constexpr std::uint32_t kSecond = 1000;

// ---- Opening

bool OpenAsHost(const SessionOpening& opening)
{
    const std::string game = opening.game.empty() ? opening.pilot + "'s Game." : opening.game;
    const std::uint16_t port = platform::ReadPort(opening.address, kGamePort);
    if (network.session.Host(game, {opening.pilot, MakeRankTag(opening.rank)}, port)) return true;
    ReportSessionFault("Port " + std::to_string(port) +
                       " is taken: does another game run on this machine?");
    return false;
}

bool Join(const platform::NetAddress& host, const SessionOpening& opening)
{
    constexpr std::uint32_t kPatience = 5 * kSecond;
    const std::uint32_t instance = opening.found ? opening.found->instance : 0;
    if (!network.session.Join(host, instance, {opening.pilot, MakeRankTag(opening.rank)}))
        return false;
    const auto IsOpen = [] {
        network.transport.ReceiveNetPackets();
        return network.session.IsOpen();
    };
    if (!WaitUntil(IsOpen, kPatience)) return false;

    // From here on messages come in order: the host says where each player's stand.
    const auto KnowsTheOthers = [] {
        const auto message = ReceiveFrontNetMessage();
        return message && message->type == kSessionState && message->from == GetLobbyHostId() &&
               network.transport.TakeSessionState(*message);
    };
    return WaitUntil(KnowsTheOthers, kPatience);
}

bool OpenAsGuest(const SessionOpening& opening)
{
    constexpr std::uint32_t kPatience = 10 * kSecond;
    if (opening.found) return Join(opening.found->host, opening);
    const platform::AddressLookup lookup(opening.address, kGamePort);
    WaitUntil([&lookup] { return lookup.IsDone(); }, kPatience);
    if (const auto host = lookup.Get(); !host)
        ReportSessionFault("There is no machine with the address " + opening.address + '.');
    else if (!Join(*host, opening))
        ReportSessionFault("No game answers at " + opening.address + '.');
    else
        return true;
    return false;
}

}  // namespace

bool OpenLobbySession(const SessionOpening& opening)
{
    if (network.session.IsOpen()) return false;
    network.transport.Reset(kMenuRules);
    RefreshLobbyPlayers();
    if (opening.network_type > kTcpIp) {
        ReportSessionFault(
            "Only IPX and TCP/IP lead to other pilots from here. Choose one in the settings.");
        return false;
    }
    if (opening.host ? OpenAsHost(opening) : OpenAsGuest(opening)) {
        RefreshLobbyPlayers();
        return true;
    }
    network.session.Close();
    return false;
}

// ---- Closing

namespace {

constexpr std::uint32_t kLongestGoodbye = 2 * kSecond;

// An empty message shows who misses the ones before it; he asks for them behind his answer.
bool HasEverybodyAnswered(std::uint32_t patience)
{
    constexpr std::uint32_t kPause = kSecond / 4;
    std::uint32_t asked = platform::NowMs() - kPause;
    std::set<std::int32_t> answered{GetLobbyLocalId()};
    const auto Ask = [&] {
        if (platform::NowMs() - asked >= kPause) {
            asked = platform::NowMs();
            network.transport.Send(kEverybody, kBareMessage<kNothing>);
            network.transport.SendNetControl(kEverybody, kBareMessage<kPing>);
        }
        while (const auto message = ReceiveFrontNetMessage())
            if (message->type == kPong) answered.insert(message->from);
        return std::ranges::all_of(
            GetLobbyPlayerTable(),
            [&answered](const NetPlayerEntry& player) { return answered.contains(player.id); });
    };
    return WaitUntil(Ask, patience);
}

}  // namespace

void CloseLobbySession()
{
    // By the second answer everybody has what he has asked for behind the first.
    if (network.session.IsOpen() && HasEverybodyAnswered(kLongestGoodbye))
        HasEverybodyAnswered(kLongestGoodbye);
    CloseLobbySessionNoHandshake();
}

void CloseLobbySessionNoHandshake()
{
    network.session.Close();
    network.transport.Reset(kMenuRules);
    RefreshLobbyPlayers();
}
