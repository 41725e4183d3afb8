/*
 * Seals each body in Send at once and keeps the datagram in kept_, where entry i has the number
 * first_kept_ + i. NextDatagram picks what leaves: a report when one is due, otherwise the oldest
 * waiting entry. Take unseals what arrives, files bodies in early_ by number and passes reports to
 * TakeReport, which frees arrived entries and lets lost ones wait again. NextBody empties early_
 * in order and moves expected_, which the next report tells the other side.
 */
#include "net/link.h"

#include <algorithm>

namespace {

// Milliseconds until the next report.
constexpr std::uint32_t kUsualPause = 50, kIdlePause = 1000;
constexpr std::uint32_t kGapPause = 20;  // in which an overtaken datagram may still come

constexpr std::uint32_t kBurstsPerSecond = 20;  // a burst is what may leave at once
constexpr std::size_t kFrameSize = 5;           // what a serial line adds to a datagram, on average
constexpr std::size_t kSealSize = sizeof(SealedHead) + platform::kSealTagSize;

// Reports take a tenth of a slow line at most.
std::uint32_t ChooseReportPause(std::uint32_t bytes_per_second)
{
    // At 4300 bytes per second the pause is 430 * 1000 / 4300 = 100 ms; from 8600 on, the usual 50
    // ms hold. The rate must not be 0.
    constexpr std::uint32_t kTenReports = 430;  // bytes
    return std::max(kUsualPause, kTenReports * 1000 / bytes_per_second);
}

std::uint64_t MakeNonce(const SealedHead& head)
{
    // Both kinds count from 0 under the same key, so the kind goes above the 32 bits of the number
    // to keep their nonces apart.
    return std::uint64_t{static_cast<std::uint8_t>(head.head.kind)} << 32 | head.number;
}

}  // namespace

// The line may be slower than it says, so at most one second's worth of bytes is on its way.
Link::Link(std::uint32_t ticket, const platform::SealKeys& keys, std::uint32_t bytes_per_second,
           std::uint32_t now)
    : ticket_(ticket),
      keys_(keys),
      last_heard_(now),
      most_travelling_bytes_(bytes_per_second),
      pace_(bytes_per_second, bytes_per_second / kBurstsPerSecond, now),
      report_pause_(ChooseReportPause(bytes_per_second)),
      report_due_(now + kIdlePause)
{
}

bool Link::IsOver(std::uint32_t now) const
{
    // Datagrams that the farewell has overtaken may still come.
    constexpr std::uint32_t kLongestStraggle = 500;  // milliseconds
    return is_cut_ || now - last_heard_ > kLongestLinkSilence ||
           (farewell_ &&
            (expected_ >= farewell_->sent || now - farewell_->time > kLongestStraggle));
}

// ---- Sending

void Link::SealInto(Buffer& datagram, DatagramKind kind, std::uint32_t number, Bytes body) const
{
    const SealedHead head{{kind, ticket_}, number};
    datagram.resize(kSealSize + body.size());
    std::ranges::copy(body, std::ranges::copy(AsBytes(head), datagram.begin()).out);
    platform::Seal(keys_.sending, MakeNonce(head), datagram, sizeof head);
}

void Link::Send(Bytes body)
{
    // A number is a nonce and must not come again.
    const auto number = static_cast<std::uint32_t>(first_kept_ + kept_.Size());
    // A full queue ends the link, because dropping a body would break the promise that all arrive
    // in order.
    if (kept_.Size() == kMostUnacknowledged || number == UINT32_MAX) Cut();
    if (is_cut_) return;
    Kept& kept = kept_.Push();
    SealInto(kept.datagram, DatagramKind::Ordered, number, body);
    kept.fate = Fate::Waits;
    kept.journeys = 0;
}

std::optional<Bytes> Link::NextDatagram(std::uint32_t now)
{
    if (is_cut_ || !pace_.IsLeft(now)) return std::nullopt;
    std::optional<Bytes> datagram;
    if (HasCome(report_due_, now)) {
        // While something is unacknowledged, reports follow at the short pause, since only an
        // answer can free it or prove it lost.
        const bool awaits_report = sent_ != first_kept_;
        datagram = MakeReport(awaits_report ? Mood::AwaitsReport : Mood::Content);
        report_due_ = now + (awaits_report ? report_pause_ : kIdlePause);
    } else {
        datagram = NextOrdered(now);
    }
    if (datagram) pace_.Spend(datagram->size() + kFrameSize);
    return datagram;
}

// Sends the oldest datagram that waits, so repeats go before new ones.
std::optional<Bytes> Link::NextOrdered(std::uint32_t now)
{
    const std::size_t end = std::min(kept_.Size(), kWindow);
    while (first_waiting_ < end && kept_[first_waiting_].fate != Fate::Waits) ++first_waiting_;
    if (first_waiting_ >= end || travelling_bytes_ >= most_travelling_bytes_) return std::nullopt;
    Kept& kept = kept_[first_waiting_];
    SetFate(kept, Fate::Travels);
    // If 7 reports have left, the next one has number 7. Once the other side tells reports_heard
    // 8, it has heard something that set out after this datagram.
    kept.reports_before = reports_sent_;
    const bool is_new = ++kept.journeys == 1;
    sent_ += is_new;
    // Higher numbers don't prove a repeat lost, only a later report does, so one follows sooner.
    ReportBy(now + (is_new ? report_pause_ : kGapPause));
    return kept.datagram;
}

void Link::SetFate(Kept& kept, Fate fate)
{
    // Keeps travelling_bytes_ equal to the sizes of the entries that travel, so after Send a fate
    // must change only here.
    if (kept.fate == Fate::Travels) travelling_bytes_ -= kept.datagram.size();
    if (fate == Fate::Travels) travelling_bytes_ += kept.datagram.size();
    kept.fate = fate;
}

// ---- Receiving

bool Link::IsNews(const SealedHead& head) const
{
    if (head.head.ticket != ticket_) return false;
    if (head.head.kind == DatagramKind::Report)
        return head.number >= reports_heard_ && head.number != UINT32_MAX;
    // A number below expected_ fails too, as the difference wraps: 9 - 10 gives 4294967295. A
    // filled slot means a double.
    return head.head.kind == DatagramKind::Ordered && head.number - expected_ < kWindow &&
           early_[head.number % kWindow].empty();
}

void Link::Take(Bytes datagram, std::uint32_t now)
{
    // An empty body is refused because an empty slot in early_ means that nothing has come.
    if (is_cut_ || datagram.size() <= kSealSize || datagram.size() > kLargestDatagram) return;
    const auto head = ByteReader(datagram).Read<SealedHead>();
    if (!IsNews(head) || (intake_ && !intake_->IsLeft(now))) return;
    opened_.resize(datagram.size() - kSealSize);
    if (!platform::Unseal(keys_.receiving, MakeNonce(head), datagram, opened_)) return;
    if (intake_) intake_->Spend(1);
    last_heard_ = now;
    if (head.head.kind == DatagramKind::Ordered) return TakeOrdered(head.number, now);
    reports_heard_ = head.number + 1;
    TakeReport(now);
}

void Link::TakeOrdered(std::uint32_t number, std::uint32_t now)
{
    early_[number % kWindow].swap(opened_);
    const bool opens_gap = number > beyond_highest_;
    // 128 unreported bodies call for a report at once, before the sender's window of 512 runs out.
    const bool fills_window = expected_ - last_reported_ >= kWindow / 4;
    beyond_highest_ = std::max(beyond_highest_, number + 1);
    ReportBy(now + (fills_window ? 0 : opens_gap ? kGapPause : report_pause_));
}

std::optional<Bytes> Link::NextBody()
{
    Buffer& next = early_[expected_ % kWindow];
    if (is_cut_ || next.empty()) return std::nullopt;
    // The swap leaves the previous body in the slot; without the clear it would pass for number
    // expected_ + 512.
    opened_.swap(next);
    next.clear();
    ++expected_;
    return opened_;
}

// ---- Reports

void Link::ReportBy(std::uint32_t time)
{
    if (!HasCome(report_due_, time)) report_due_ = time;
}

Bytes Link::MakeReport(Mood mood)
{
    std::array<std::uint8_t, sizeof(Report) + kWindow / 8> body{};
    std::ranges::copy(AsBytes(Report{expected_, sent_, reports_heard_, mood}), body.begin());
    // With 10 expected and 12 here, beyond_highest_ is 13: three bits, the third one set, in one
    // byte.
    const std::size_t count = std::min<std::size_t>(beyond_highest_ - expected_, kWindow);
    for (std::size_t i = 0; i < count; ++i)
        if (!early_[(expected_ + i) % kWindow].empty())
            body[sizeof(Report) + i / 8] |= static_cast<std::uint8_t>(1 << i % 8);
    last_reported_ = expected_;
    SealInto(report_, DatagramKind::Report, reports_sent_++,
             std::span(body).first(sizeof(Report) + (count + 7) / 8));
    return report_;
}

Bytes Link::MakeFarewell()
{
    return MakeReport(Mood::Leaves);
}

void Link::TakeReport(std::uint32_t now)
{
    ByteReader body(opened_);
    const auto report = body.Read<Report>();
    const Bytes map = body.ReadBytes(body.Left());
    // Past this check, expected lies between first_kept_ and sent_, so the loop below pops only
    // entries that were sent.
    if (body.Failed() || map.size() > kWindow / 8 || report.mood > Mood::Leaves ||
        report.expected < first_kept_ || report.expected > sent_ ||
        report.reports_heard > reports_sent_)
        return Cut();

    for (; first_kept_ < report.expected; ++first_kept_) {
        SetFate(kept_[0], Fate::Arrived);
        kept_.Pop();
    }
    // A datagram is lost when something that set out after it has arrived: a report, or on its
    // first journey a datagram with a higher number.
    bool has_later_arrived = false;
    // Runs from the highest number down. With 10 to 13 sent and only 11 in the map, 13 and 12 have
    // nothing later and may keep travelling, while 10 is lost on its first journey.
    for (std::size_t i = sent_ - first_kept_; i-- > 0;) {
        Kept& kept = kept_[i];
        if (i / 8 < map.size() && (map[i / 8] >> i % 8 & 1)) {
            SetFate(kept, Fate::Arrived);
            has_later_arrived = true;
        } else if (report.reports_heard > kept.reports_before ||
                   (has_later_arrived && kept.journeys == 1)) {
            lost_ += kept.fate == Fate::Travels;
            SetFate(kept, Fate::Waits);
        }
    }
    // Pops have shifted the entries and lost ones may lie earlier, so the search starts anew.
    first_waiting_ = 0;

    // The first farewell's time stands, so repeats don't prolong the wait in IsOver.
    if (report.mood == Mood::Leaves && !farewell_) farewell_ = {report.sent, now};
    if (report.mood == Mood::AwaitsReport)
        ReportBy(now + (report.sent > expected_ ? kGapPause : report_pause_));
}
