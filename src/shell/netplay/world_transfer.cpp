#include "shell/netplay/world_transfer.h"

#include <iostream>

#include "net/flight_messages.h"
#include "net/player_table.h"
#include "shell/frame_loop.h"
#include "shell/netplay/network_play.h"
#include "shell/netplay/network_wait.h"
#include "shell/netplay/world_sync.h"
#include "world/rollback/world_image.h"
#include "world/world.h"

namespace {

constexpr int kPiecesAtOnce = 16;
constexpr std::int32_t kLastPart = -1;

// ---- The host

struct {
    std::array<std::int32_t, kPlayers>
        served{};  // marked tick of the last world that each was sent
    std::array<bool, kPlayers> wanted{};
    int receiver = -1;              // his slot
    std::optional<SliceSums> sums;  // of the world that he has
    std::array<bool, kPiecesAtOnce> receipts{};
} host;

int CountReceipts()
{
    return static_cast<int>(std::ranges::find(host.receipts, false) - host.receipts.begin());
}

// His half of what is on its way.
struct {
    bool awaited = false;
    std::vector<std::uint8_t> bytes;
} incoming;

// A world on its way to one player.
class WorldDelivery {
public:
    explicit WorldDelivery(int slot)
        : slot_(slot),
          id_(GetNetPlayerTable()[slot].id),
          box_(kSendingTo, GetNetPlayerName(slot), kStartColor)
    {
        flight_network.holds_frames = true;
        flight_network.peers[slot].is_ready = false;
        SendToAllPlayers(ComposeMessage(GameMessage::WaitingFor, id_));
    }
    ~WorldDelivery()
    {
        flight_network.holds_frames = false;
        SendToAllPlayers(ComposeMessage(GameMessage::WaitingFor, std::int32_t{0}));
    }
    WorldDelivery(const WorldDelivery&) = delete;
    WorldDelivery& operator=(const WorldDelivery&) = delete;

    bool Run()
    {
        const MarkedWorld& world = GetMarkedWorld();
        host.sums.reset();
        Send(ComposeMessage(GameMessage::WorldShape, world.tick, FindUsedRows(world.bytes)));
        if (!Await(10, [] { return host.sums.has_value(); })) return false;
        if (!SendSlices(world.bytes)) return false;
        Send(ComposeMessage(GameMessage::WorldEnd, world.tick,
                            static_cast<std::int32_t>(world.bytes.size()),
                            flight_clock.tick_counter));
        return Await(10, [this] { return flight_network.peers[slot_].is_ready; });
    }

private:
    enum { kSendingTo = 21, kPleaseWait = 24, kSending = 27 };

    void Send(Bytes message) { SendNetMessage(id_, message); }

    // False when nothing has moved for so many seconds, or the host has lost his patience.
    template <class IsDone>
    bool Await(int seconds, const IsDone& is_done)
    {
        int quiet = 0, unheard = 0, receipts = CountReceipts();
        while (!is_done()) {
            if (IsWaitGivenUp() || quiet > seconds * kTicksPerSecond ||
                local_flight.dropped_at[slot_] || !IsSlotActive(local_flight.player))
                return false;
            const int passed = ReceiveOffTheClock();
            quiet = CountReceipts() == receipts ? quiet + passed : 0;
            receipts = CountReceipts();
            if ((unheard += passed) > kTicksPerSecond) {
                unheard = 0;
                SendToAllPlayers(ComposeMessage(GameMessage::KeepAlive));
            }
            box_.Blink(kPleaseWait, kSending);
        }
        return true;
    }

    bool SendSlices(Bytes world)
    {
        const SliceSums own = SumSlices(world), theirs = *host.sums;
        BeginPiece();
        for (int slice = 0; slice < kWorldSlices; ++slice) {
            const auto i = static_cast<std::size_t>(slice);
            const Bytes bytes = GetSlice(world, slice);
            if (own[i] != theirs[i] && !SendPart(bytes, bytes.data() - world.data())) return false;
        }
        return EndPiece() && AwaitReceipts();
    }

    // A part of the world over as many pieces as it needs.
    bool SendPart(Bytes bytes, std::ptrdiff_t place)
    {
        constexpr std::size_t kHead = 8, kLeastRoom = 32;
        while (!bytes.empty()) {
            if (GetRoom() < kLeastRoom && !(EndPiece() && BeginPiece())) return false;
            const Bytes part = bytes.first(std::min(bytes.size(), GetRoom() - kHead));
            piece_.Write(static_cast<std::int32_t>(place));
            piece_.Write(static_cast<std::int32_t>(part.size()));
            piece_.WriteBytes(part);
            bytes = bytes.subspan(part.size());
            place += static_cast<std::ptrdiff_t>(part.size());
        }
        return true;
    }

    std::size_t GetRoom() const
    {
        constexpr std::size_t kMostBytes = 508 - sizeof kLastPart;
        return kMostBytes - piece_.Size();
    }

    bool BeginPiece()
    {
        if (pieces_ == kPiecesAtOnce) {
            if (!AwaitReceipts()) return false;
            pieces_ = 0;
        }
        if (pieces_ == 0) host.receipts = {};
        piece_.Bytes().clear();
        piece_.Write(GameMessage::WorldPiece);
        piece_.Write(GetMarkedWorld().tick);
        piece_.Write(std::int32_t{pieces_});
        return true;
    }

    bool EndPiece()
    {
        piece_.Write(kLastPart);
        Send(piece_.Bytes());
        ++pieces_;
        return true;
    }

    bool AwaitReceipts()
    {
        return Await(20, [this] { return CountReceipts() >= pieces_; });
    }

    int slot_;
    std::int32_t id_;
    NetworkWait box_;
    ByteWriter piece_;
    int pieces_ = 0;  // on their way
};

}  // namespace

// More reports may come while one player is served.
void SendWorldTo(int slot)
{
    host.wanted[slot] = host.served[slot] != GetMarkedWorld().tick;
    if (host.receiver >= 0) return;
    for (int next = 0; next < kPlayers; ++next) {
        if (!std::exchange(host.wanted[next], false)) continue;
        host.served[next] = GetMarkedWorld().tick;
        host.receiver = next;
        if (!WorldDelivery(next).Run()) SendDropPlayer(next);
        next = -1;
    }
    host.receiver = -1;
}

void ResetWorldTransfer()
{
    host = {};
    incoming = {};
}

void TakeSliceSums(GameLetter& letter)
{
    const auto sums = letter.content.Read<SliceSums>();
    if (!letter.content.Failed() && letter.slot == host.receiver) host.sums = sums;
}

void TakePieceReceipt(GameLetter& letter)
{
    const auto number = letter.content.Read<std::uint32_t>();
    if (!letter.content.Failed() && letter.slot == host.receiver && number < host.receipts.size())
        host.receipts[number] = true;
}

// ---- The player

namespace {

void RefuseWorld(std::string_view reason)
{
    std::cerr << "Dravolis: leaving the flight: " << reason << '\n';
    incoming.awaited = false;
    LeaveSession();
}

bool IsExpected(GameLetter& letter)
{
    return letter.content.Read<std::int32_t>() == GetMarkedWorld().tick && incoming.awaited;
}

}  // namespace

void TakeWorldShape(GameLetter& letter)
{
    constexpr int kReceiving = 20;
    const auto tick = letter.content.Read<std::int32_t>();
    const auto rows = letter.content.Read<UsedRows>();
    const MarkedWorld& own = GetMarkedWorld();
    if (IsNetHost() || letter.content.Failed() || tick != own.tick || own.bytes.empty()) return;
    incoming.bytes = ReshapeWorld(own.bytes, rows);
    SendNetMessage(letter.from, ComposeMessage(GameMessage::SliceSums, SumSlices(incoming.bytes)));
    if (std::exchange(incoming.awaited, true)) return;  // he begins once more

    NetworkWait box(kReceiving, {}, kStartColor);
    frame_loop.client_stall = 0;
    while (incoming.awaited && IsSlotActive(local_flight.player)) {
        if (IsWaitGivenUp() || frame_loop.client_stall > kLongestSilence) LeaveSession();
        frame_loop.client_stall += ReceiveOffTheClock();
        box.ShowTimeLeft(frame_loop.client_stall);
    }
    incoming = {};
    flight_clock.tick_counter = flight_clock.server_tick + flight_clock.net_lag;
}

void TakeWorldPiece(GameLetter& letter)
{
    if (!IsExpected(letter)) return;
    frame_loop.client_stall = 0;
    const auto number = letter.content.Read<std::int32_t>();
    for (;;) {
        const auto place = letter.content.Read<std::int32_t>();
        if (letter.content.Failed()) return RefuseWorld("the host's world came in a broken piece");
        if (place == kLastPart) break;
        const auto length = letter.content.Read<std::uint32_t>();
        const Bytes part = letter.content.ReadBytes(length);
        const std::size_t size = incoming.bytes.size();
        if (place < 0 || part.empty() || part.size() > size ||
            static_cast<std::size_t>(place) > size - part.size())
            return RefuseWorld("the host's world is larger than this one");
        std::ranges::copy(part, incoming.bytes.begin() + place);
    }
    SendNetMessage(letter.from, ComposeMessage(GameMessage::PieceTaken, number));
}

void TakeWorldEnd(GameLetter& letter)
{
    if (!IsExpected(letter)) return;
    const auto length = letter.content.Read<std::uint32_t>();
    if (length != incoming.bytes.size() || !TakeMarkedWorld(incoming.bytes))
        return RefuseWorld("the host's world does not belong to this mission");
    incoming.awaited = false;
    SendNetMessage(letter.from, ComposeMessage(GameMessage::Ready));
}
