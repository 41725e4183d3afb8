#include "shell/netplay/world_transfer.h"

#include <deque>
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

constexpr int kPiecesAtOnce = 16;  // a window: the next one waits for the guest's receipts
constexpr std::int32_t kLastPart = -1;

// ---- The host

enum class Extent { DifferentSlices, AllSlices };
struct Repair {
    int slot;
    Extent extent;
};

struct {
    // For each slot: the marked tick of the last world sent, and how often that world was sent.
    struct Served {
        std::int32_t tick = 0;
        int times = 0;
    };
    std::array<Served, kPlayers> served{};
    std::deque<Repair> repairs;  // the first one is under way

    // What its receiver has answered.
    std::optional<SliceSums> sums;
    std::array<bool, kPiecesAtOnce> receipts{};
} host;

bool IsReceiver(int slot)
{
    return !host.repairs.empty() && host.repairs.front().slot == slot;
}

int CountReceipts()
{
    return static_cast<int>(std::ranges::find(host.receipts, false) - host.receipts.begin());
}

// Brings the marked world to one guest. Each step returns false when the host gives the guest up.
class WorldDelivery {
public:
    explicit WorldDelivery(int slot)
        : slot_(slot),
          id_(GetNetPlayerTable()[slot].id),
          box_(EngineText::SendingTo, GetNetPlayerName(slot), kStartColor)
    {
        flight_network.holds_frames = true;
        SendToAllPlayers(ComposeMessage(GameMessage::WaitingFor, id_));
    }
    ~WorldDelivery()
    {
        flight_network.holds_frames = false;
        SendToAllPlayers(ComposeMessage(GameMessage::WaitingFor, std::int32_t{0}));
    }
    WorldDelivery(const WorldDelivery&) = delete;
    WorldDelivery& operator=(const WorldDelivery&) = delete;

    bool SendWorld(Extent extent)
    {
        host.sums.reset();
        Send(ComposeMessage(GameMessage::ChangeMask, world_.tick,
                            BuildWorldChangeMask(world_.bytes)));
        if (!Await(kAnswerSeconds, EngineText::PleaseWait, [] { return host.sums.has_value(); }))
            return false;

        const SliceSums own = SumWorldSlices(world_.bytes), theirs = *host.sums;
        BeginWindow();
        for (int slice = 0; slice < kWorldSlices; ++slice) {
            const bool is_wanted = extent == Extent::AllSlices || own[slice] != theirs[slice];
            if (is_wanted && !SendSlice(GetSlice(world_.bytes, slice))) return false;
        }
        EndPiece();
        return AwaitReceipts();
    }

    // Ends the transfer, and waits until the guest has loaded the world.
    bool EndTransfer()
    {
        bool& is_ready = flight_network.peers[slot_].is_ready;
        is_ready = false;
        Send(ComposeMessage(GameMessage::WorldEnd, world_.tick,
                            static_cast<std::int32_t>(world_.bytes.size()),
                            flight_clock.tick_counter));
        return Await(kAnswerSeconds, EngineText::PleaseWait, [&is_ready] { return is_ready; });
    }

private:
    static constexpr int kAnswerSeconds = 10, kReceiptSeconds = 20;

    void Send(Bytes message) { SendNetMessage(id_, message); }

    // Gives up when nothing has moved for this many seconds, or at Escape.
    template <class IsDone>
    bool Await(int seconds, EngineText status_text, const IsDone& is_done)
    {
        int quiet = 0, receipts = CountReceipts();
        while (!is_done()) {
            if (PollGivingUp() || quiet > seconds * kTicksPerSecond || !IsStillFlying(slot_) ||
                !IsSlotActive(local_flight.player))
                return false;
            const int passed = ReceiveOffTheClock();
            quiet = CountReceipts() == receipts ? quiet + passed : 0;
            receipts = CountReceipts();
            if ((unheard_ += passed) > kTicksPerSecond) {
                unheard_ = 0;
                SendToAllPlayers(ComposeMessage(GameMessage::KeepAlive));
            }
            box_.Blink(status_text, EngineText::Sending);
        }
        return true;
    }

    // Waits until the guest has acknowledged every piece of this window.
    bool AwaitReceipts()
    {
        return Await(kReceiptSeconds, EngineText::AwaitingReceipts,
                     [this] { return CountReceipts() >= pieces_; });
    }

    // A slice goes in parts over as many pieces as it needs.
    bool SendSlice(Bytes bytes)
    {
        constexpr std::size_t kHead = 8, kLeastRoom = 32;  // place and length; worth a part
        while (!bytes.empty()) {
            if (GetRoom() < kLeastRoom && !TurnToNextPiece()) return false;
            const Bytes part = bytes.first(std::min(bytes.size(), GetRoom() - kHead));
            piece_.Write(static_cast<std::int32_t>(part.data() - world_.bytes.data()));
            piece_.Write(static_cast<std::int32_t>(part.size()));
            piece_.WriteBytes(part);
            bytes = bytes.subspan(part.size());
        }
        return true;
    }

    std::size_t GetRoom() const
    {
        constexpr std::size_t kMostBytes = 508;
        return kMostBytes - sizeof kLastPart - piece_.Size();
    }

    bool TurnToNextPiece()
    {
        EndPiece();
        if (pieces_ < kPiecesAtOnce) {
            BeginPiece();
            return true;
        }
        if (!AwaitReceipts()) return false;
        BeginWindow();
        return true;
    }

    void BeginWindow()
    {
        host.receipts = {};
        pieces_ = 0;
        BeginPiece();
    }

    void BeginPiece()
    {
        piece_.Bytes().clear();
        piece_.Write(GameMessage::WorldPiece);
        piece_.Write(world_.tick);
        piece_.Write(std::int32_t{pieces_});
    }

    void EndPiece()
    {
        piece_.Write(kLastPart);
        Send(piece_.Bytes());
        ++pieces_;
    }

    // No frame is sent meanwhile that could mark another one.
    const MarkedWorld& world_ = GetMarkedWorld();
    int slot_;
    std::int32_t id_;
    NetworkWait box_;
    ByteWriter piece_;
    int pieces_ = 0;   // of this window
    int unheard_ = 0;  // ticks since the last keep-alive
};

void CarryOut(const Repair& repair)
{
    if (!IsStillFlying(repair.slot) || !IsSlotActive(local_flight.player)) return;
    WorldDelivery delivery(repair.slot);
    if (!delivery.SendWorld(repair.extent) || !delivery.EndTransfer()) SendDropPlayer(repair.slot);
}

}  // namespace

void RepairWorldOf(int slot)
{
    auto& served = host.served[slot];
    if (served.tick != GetMarkedWorld().tick) served = {GetMarkedWorld().tick, 0};
    if (served.times == 2) return;
    host.repairs.push_back(
        {slot, ++served.times == 1 ? Extent::DifferentSlices : Extent::AllSlices});
    // A report that comes in the waits of a repair only joins the queue.
    if (host.repairs.size() > 1) return;
    for (; !host.repairs.empty(); host.repairs.pop_front()) CarryOut(host.repairs.front());
}

void TakeSliceSums(GameLetter& letter)
{
    const auto sums = letter.content.Read<SliceSums>();
    if (!letter.content.Failed() && IsReceiver(letter.slot)) host.sums = sums;
}

void TakePieceReceipt(GameLetter& letter)
{
    const auto number = letter.content.Read<std::uint32_t>();
    if (!letter.content.Failed() && IsReceiver(letter.slot) && number < host.receipts.size())
        host.receipts[number] = true;
}

// ---- The guest

namespace {

struct {
    bool awaited = false;  // from the change mask to the transfer's end
    bool waits = false;    // ReceiveWorld has not yet returned
    std::vector<std::uint8_t> bytes;
} incoming;

void RefuseWorld(std::string_view reason)
{
    std::cerr << "Dravolis: leaving the flight: " << reason << '\n';
    incoming.awaited = false;
    LeaveFlight();
}

// Reads the tick of a letter, and returns whether it brings the world that is awaited.
bool ReadAwaitedTick(GameLetter& letter)
{
    return letter.content.Read<std::int32_t>() == GetMarkedWorld().tick && incoming.awaited;
}

// Returns false when the part reaches outside the world.
bool WriteSnapshotBytes(Bytes part, std::size_t place)
{
    const std::size_t size = incoming.bytes.size();
    if (part.empty() || part.size() > size || place > size - part.size()) return false;
    std::ranges::copy(part, &incoming.bytes[place]);
    return true;
}

}  // namespace

void ReceiveWorld(GameLetter& letter)
{
    const auto tick = letter.content.Read<std::int32_t>();
    const auto mask = letter.content.Read<WorldChangeMask>();
    const MarkedWorld& own = GetMarkedWorld();
    if (IsNetHost() || letter.content.Failed() || tick != own.tick || own.bytes.empty()) return;
    incoming.bytes = ApplyWorldChangeMask(own.bytes, mask);
    SendToHost(ComposeMessage(GameMessage::SliceSums, SumWorldSlices(incoming.bytes)));
    incoming.awaited = true;
    if (std::exchange(incoming.waits, true)) return;  // the host has begun once more

    NetworkWait box(EngineText::Receiving, {}, kStartColor);
    frame_loop.host_silence = 0;
    while (incoming.awaited && IsSlotActive(local_flight.player)) {
        if (PollGivingUp() || frame_loop.host_silence > kLongestSilence) LeaveFlight();
        frame_loop.host_silence += ReceiveOffTheClock();
        box.ShowTimeLeft(frame_loop.host_silence);
    }
    incoming = {};
    flight_clock.tick_counter = flight_clock.server_tick + flight_clock.net_lag;
}

void TakeWorldPiece(GameLetter& letter)
{
    if (!ReadAwaitedTick(letter)) return;
    frame_loop.host_silence = 0;
    const auto number = letter.content.Read<std::int32_t>();
    for (;;) {
        const auto place = letter.content.Read<std::int32_t>();
        if (letter.content.Failed()) return RefuseWorld("the host's world came in a broken piece");
        if (place == kLastPart) break;
        const auto length = letter.content.Read<std::uint32_t>();
        const Bytes part = letter.content.ReadBytes(length);
        if (!WriteSnapshotBytes(part, static_cast<std::uint32_t>(place)))
            return RefuseWorld("the host's world is larger than this one");
    }
    SendToHost(ComposeMessage(GameMessage::PieceTaken, number));
}

void TakeWorldEnd(GameLetter& letter)
{
    if (!ReadAwaitedTick(letter)) return;
    const auto length = letter.content.Read<std::uint32_t>();
    if (length != incoming.bytes.size() || !LoadWorldOfHost(incoming.bytes))
        return RefuseWorld("the host's world does not belong to this mission");
    std::cerr << "Dravolis: this machine's world was not the host's and has been replaced\n";
    incoming.awaited = false;
    SendToHost(ComposeMessage(GameMessage::Ready));
}

void ResetWorldTransfer()
{
    host = {};
    incoming = {};
}
