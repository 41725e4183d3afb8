/*
 * Opens and closes the menus' session. OpenLobbySession clears the transport and lets an Opener
 * get a carrier for the chosen network, over which it either hosts a game or finds the host and
 * joins. A step that fails leaves a fault, and failure without one means that the player gave up.
 * Joining is complete only when the host's session state has come, since the message numbers start
 * from it. The three ways of closing share ShutdownLobbySession and differ in whether they wait
 * for the others and in what they report; the roll call is held only over TCP/IP, which is_tcp_ip
 * remembers from the opening.
 */
#include "net/lobby_session.h"

#include <algorithm>
#include <set>

#include "net/modem.h"
#include "net/network.h"
#include "net/serial_line.h"
#include "profile/settings.h"

Network network;

namespace {

constexpr std::uint32_t kSecond = 1000;

bool is_tcp_ip = false;  // the open session

// ---- Opening

class Opener {
public:
    explicit Opener(const SessionOpening& opening)
        : opening_(opening), tag_(MakeRankTag(opening.rank))
    {
    }
    bool Open();
    std::optional<SessionFault> GetFault() const { return fault_; }  // none: the player gave up

private:
    // Returns false so that a caller can write a condition, then "|| Fail(...)", and pass the
    // result straight on.
    bool Fail(SessionFault fault)
    {
        fault_ = fault;
        return false;
    }
    bool OpenCarrier();
    std::uint16_t GetHostsPort() const;
    bool FindHost();
    bool HostLobbySession();
    bool JoinLobbySession();
    template <class IsDone>
    bool Await(const IsDone& is_done, std::uint32_t patience, SessionFault when_late);

    // Only a reference, so the opening must outlive the Opener, as it does in OpenLobbySession.
    const SessionOpening& opening_;
    std::string tag_;
    // Owned here until Host or Join takes it. If the search for the host fails first, it is
    // destroyed with the Opener.
    std::unique_ptr<Carrier> carrier_;
    std::vector<platform::NetAddress> host_{{}};  // a line has one far end, without an address
    std::optional<SessionFault> fault_;
};

bool Opener::Open()
{
    return OpenCarrier() && (opening_.host ? HostLobbySession() : FindHost() && JoinLobbySession());
}

bool Opener::OpenCarrier()
{
    if (opening_.network_type == kModem) {
        ModemCall call = opening_.host ? AnswerModemCall() : DialModem(opening_.address);
        carrier_ = std::move(call.line);
        // Copied even when empty: no line and no fault means that the player gave up, and GetFault
        // passes that on.
        fault_ = call.fault;
        return carrier_ != nullptr;
    }
    if (opening_.network_type == kSerialCable) {
        carrier_ = OpenSerialCable();
    } else if (opening_.network_type == kIpx || opening_.network_type == kTcpIp) {
        carrier_ = OpenNetworkCarrier(opening_.host ? GetHostsPort() : 0);
        // Where another port opens, only this one is taken.
        if (!carrier_ && OpenNetworkCarrier(0)) return Fail(SessionFault::PortTaken);
    }
    // An unknown network type also ends here, without a carrier.
    return carrier_ || Fail(SessionFault::NoConnection);
}

// A game nearby always has the port on which others look for it.
std::uint16_t Opener::GetHostsPort() const
{
    return opening_.network_type == kIpx ? network.nearby_port
                                         : platform::ReadPort(opening_.address, kGamePort);
}

bool Opener::HostLobbySession()
{
    constexpr std::size_t kMostOverTcpIp = 16, kMostOnALine = 2;
    // Gives the carrier away, so it can be called only once for each carrier.
    const auto Host = [this](std::string_view game, std::size_t most_players) {
        return network.session.Host(std::move(carrier_), game, {opening_.pilot, tag_},
                                    most_players);
    };
    // A pilot named Ann who names no game gets "Ann's Game."
    const std::string game = opening_.game.empty() ? opening_.pilot + "'s Game." : opening_.game;
    switch (opening_.network_type) {
        case kIpx:
            return Host(game, kMostSessionPlayers);
        case kTcpIp:
            return Host(game, kMostOverTcpIp);
        // On a line nobody searches for games, so nobody reads these two names.
        case kModem:
            return Host("Dial a New Number.", kMostOnALine);
        default:
            return Host("Direct serial game.", kMostOnALine);
    }
}

// Returns false when the time is up or the player gives up. While a found session is joined, the
// keys belong to the screen that lists it.
template <class IsDone>
bool Opener::Await(const IsDone& is_done, std::uint32_t patience, SessionFault when_late)
{
    const std::uint32_t start = platform::NowMs();
    if (WaitUntil(is_done, patience, opening_.found ? GoOnWaiting : GoOnCalling)) return true;
    // WaitUntil returns false for both reasons, so the clock tells them apart: with a patience of
    // 10,000 ms, giving up after 4,000 leaves no fault. This start is taken before the one in
    // WaitUntil, so a wait that ran out there has run out here too.
    return platform::NowMs() - start > patience && Fail(when_late);
}

bool Opener::FindHost()
{
    if (opening_.found) host_ = {opening_.found->host};
    const bool is_line = opening_.network_type == kModem || opening_.network_type == kSerialCable;
    // A found session has brought its address and a line keeps the single empty one, so only a
    // typed address needs the lookup.
    if (opening_.found || is_line) return true;
    const platform::AddressLookup lookup(opening_.address, kGamePort);
    if (!Await([&lookup] { return lookup.IsDone(); }, 10 * kSecond, SessionFault::NoMachine))
        return false;
    // Replaces the empty address. One name may yield several, and Join gets them all.
    host_.assign(lookup.Get().begin(), lookup.Get().end());
    return !host_.empty() || Fail(SessionFault::NoMachine);
}

bool Opener::JoinLobbySession()
{
    constexpr std::uint32_t kPatience = 5 * kSecond;
    Session& session = network.session;
    session.Join(std::move(carrier_), host_, opening_.found ? opening_.found->instance : 0,
                 {opening_.pilot, tag_});
    // Nothing else takes in packets during this wait, so the test must do it, or the answer would
    // stay unread.
    const auto IsAnswered = [&session] {
        network.transport.ReceiveNetPackets();
        return !session.IsJoining();
    };
    if (!Await(IsAnswered, kPatience, SessionFault::NoGame)) return false;
    // Asked before IsOpen, so that a broken line is not reported as a refusal.
    if (session.HasLineBroken())
        return Fail(opening_.network_type == kModem ? SessionFault::NoCarrier
                                                    : SessionFault::NoConnection);
    if (!session.IsOpen()) return Fail(SessionFault::Refused);

    // The host says at which number each player's messages stand. From there on they come in order.
    const auto KnowsTheOthers = [] {
        // Takes one message at each try and drops those that are not the host's session state.
        const auto message = ReceiveFrontNetMessage();
        return message && message->type == kSessionState && message->from == GetLobbyHostId() &&
               network.transport.TakeSessionState(*message);
    };
    return Await(KnowsTheOthers, kPatience, SessionFault::NoGame);
}

// ---- Closing

// Asks everybody for an answer, and returns false when somebody gives none in time. Visitors need
// not answer, nor those who leave meanwhile.
bool PingAllBeforeClose()
{
    constexpr std::uint32_t kPatience = 10 * kSecond;
    std::optional<std::uint32_t> asked;
    // The local player counts as having answered from the start. He is no visitor, so he would
    // otherwise be awaited.
    std::set<std::int32_t> answered{GetLobbyLocalId()};
    const auto HaveAllAnswered = [&] {
        // The first try asks at once. While somebody is still awaited, the question is repeated
        // after each second, in case it or its answer was lost.
        if (!asked || platform::NowMs() - *asked > kSecond) {
            asked = platform::NowMs();
            network.transport.SendNetControl(kEverybody, kBareMessage<kPing>);
        }
        while (const auto message = ReceiveFrontNetMessage())
            if (message->type == kPong) answered.insert(message->from);
        const auto is_awaited = [&answered](const SessionPlayer& player) {
            return !IsVisitor(player.id) && !answered.contains(player.id);
        };
        // The list is read anew at each try, so a player who has left it is no longer awaited.
        return std::ranges::none_of(network.session.Players(), is_awaited);
    };
    return WaitUntil(HaveAllAnswered, kPatience);
}

// Acknowledgements come in only with received packets, so the queue is emptied at each try. The
// messages themselves are dropped, as the session is about to close.
void AwaitLastWords()
{
    constexpr std::uint32_t kPatience = 2 * kSecond;
    const auto HaveArrived = [] {
        while (ReceiveFrontNetMessage()) continue;
        return network.session.IsAllAcknowledged();
    };
    WaitUntil(HaveArrived, kPatience);
}

// Usual and Quiet wait alike and differ only in what ReportUnansweredClose is told. None skips
// both waits.
enum class Handshake { Usual, Quiet, None };

void ShutdownLobbySession(Handshake handshake)
{
    const bool is_unanswered = handshake != Handshake::None && is_tcp_ip &&
                               network.session.IsOpen() && !PingAllBeforeClose();
    // When somebody has already failed to answer for 10 s, waiting 2 s more for acknowledgements
    // is spared.
    if (handshake != Handshake::None && !is_unanswered) AwaitLastWords();
    is_tcp_ip = false;
    network.session.Close();
    network.transport.Reset(kMenuRules);
    RefreshLobbyPlayers();
    // Comes last because it may end the program: by then the session is closed, and the transport
    // and the table are reset.
    if (is_unanswered) ReportUnansweredClose(handshake == Handshake::Quiet);
}

}  // namespace

bool OpenLobbySession(const SessionOpening& opening)
{
    // A session that is already open is left as it is, and no fault is reported.
    if (network.session.IsOpen()) return false;
    network.transport.Reset(kMenuRules);
    RefreshLobbyPlayers();
    Opener opener(opening);
    if (opener.Open()) {
        is_tcp_ip = opening.network_type == kTcpIp;
        RefreshLobbyPlayers();
        return true;
    }
    // Host or Join may already have taken the carrier, so a failed opening must close the session
    // as well. There is nobody to wait for.
    CloseLobbySessionNoHandshake();
    if (opener.GetFault() && !opening.found) ReportSessionFault(*opener.GetFault());
    return false;
}

bool IsLobbySessionOpen()
{
    return network.session.IsOpen();
}

void CloseLobbySession()
{
    ShutdownLobbySession(Handshake::Usual);
}

void CloseLobbySessionQuiet()
{
    ShutdownLobbySession(Handshake::Quiet);
}

void CloseLobbySessionNoHandshake()
{
    ShutdownLobbySession(Handshake::None);
}
