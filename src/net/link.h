// One hop between a guest and the host: bodies arrive once, in order and unread by others, over a
// line that loses, doubles and mixes up its datagrams.
//
// Each body is numbered, sealed and kept until the other side reports that it has it. A datagram is
// repeated only once a report proves it lost, never because time has passed, so repeats cannot pile
// up behind a slow line. The link has no socket, thread or clock: its owner carries its datagrams
// and tells it the time, which must never run backwards.
#pragma once

#include <vector>

#include "net/allowance.h"
#include "net/link_statistics.h"
#include "net/ring.h"
#include "net/session_wire.h"

inline constexpr std::uint32_t kLongestLinkSilence = 30'000;  // milliseconds
inline constexpr std::size_t kMostUnacknowledged = 16'384;    // datagrams
inline constexpr std::size_t kLargestBody =
    kLargestDatagram - sizeof(SealedHead) - platform::kSealTagSize;

// Tells whether a time has come. The clock begins again at 0 when it is full.
constexpr bool HasCome(std::uint32_t time, std::uint32_t now)
{
    return static_cast<std::int32_t>(now - time) >= 0;
}

class Link {
public:
    Link(std::uint32_t ticket, const platform::SealKeys& keys, std::uint32_t bytes_per_second,
         std::uint32_t now);
    // Datagrams beyond this rate count as lost, so the other side has to slow down.
    void LimitIntake(const Allowance& datagrams) { intake_ = datagrams; }

    // Queues a body of 1 to kLargestBody bytes.
    void Send(Bytes body);
    // Returns the next datagram that is due on the line. It is valid until the next call.
    std::optional<Bytes> NextDatagram(std::uint32_t now);
    // Makes the datagram which says that nothing more will come. Nobody answers it, so the owner
    // sends several.
    Bytes MakeFarewell();

    // Forged, damaged and repeated datagrams change nothing. After each datagram, call NextBody
    // until it returns nothing.
    void Take(Bytes datagram, std::uint32_t now);
    std::optional<Bytes> NextBody();  // valid until the next Take

    std::size_t CountUnacknowledged() const { return kept_.Size(); }
    // Counts the ordered datagrams that the other side has, and how often one was lost on the way.
    LinkCounters GetCounters() const
    {
        return {.delivered = static_cast<std::int32_t>(first_kept_), .losses = lost_};
    }
    void Cut() { is_cut_ = true; }
    bool IsOver(std::uint32_t now) const;  // cut, silent, or ended by the other side

private:
    // At most this many datagrams are on their way, counted from the oldest unacknowledged one.
    static constexpr std::size_t kWindow = 512;

    using Buffer = std::vector<std::uint8_t>;
    enum class Fate : std::uint8_t { Waits, Travels, Arrived };
    struct Kept {
        Buffer datagram;
        Fate fate;
        int journeys;
        std::uint32_t reports_before;  // reports sent before the datagram last set out
    };
    enum class Mood : std::uint8_t { Content, AwaitsReport, Leaves };
#pragma pack(push, 1)
    // After this record comes a bit map of what has come, from the first missing datagram on.
    struct Report {
        std::uint32_t expected;       // the number of the first datagram that is missing
        std::uint32_t sent;           // the number of ordered datagrams sent
        std::uint32_t reports_heard;  // the number of the other side's newest report, plus 1
        Mood mood;
    };
#pragma pack(pop)

    void SealInto(Buffer& datagram, DatagramKind kind, std::uint32_t number, Bytes body) const;
    std::optional<Bytes> NextOrdered(std::uint32_t now);
    Bytes MakeReport(Mood mood);
    void ReportBy(std::uint32_t time);
    bool IsNews(const SealedHead& head) const;
    void TakeOrdered(std::uint32_t number, std::uint32_t now);
    void TakeReport(std::uint32_t now);
    void SetFate(Kept& kept, Fate fate);

    std::uint32_t ticket_;
    platform::SealKeys keys_;
    std::uint32_t last_heard_;
    bool is_cut_ = false;

    // Sending
    Ring<Kept> kept_;
    std::uint32_t first_kept_ = 0, sent_ = 0;  // numbers of ordered datagrams
    std::size_t first_waiting_ = 0;            // no earlier entry of kept_ waits
    std::int32_t lost_ = 0;
    std::size_t travelling_bytes_ = 0, most_travelling_bytes_;
    Allowance pace_;

    // Receiving
    std::vector<Buffer> early_{kWindow};  // by number; empty: it has not come
    std::uint32_t expected_ = 0, beyond_highest_ = 0;
    std::uint32_t last_reported_ = 0;  // what was expected at the last report
    std::optional<Allowance> intake_;
    Buffer opened_;
    struct Farewell {
        std::uint32_t sent, time;
    };
    std::optional<Farewell> farewell_;

    // Reports
    std::uint32_t reports_sent_ = 0, reports_heard_ = 0;
    std::uint32_t report_pause_, report_due_;
    Buffer report_;
};
