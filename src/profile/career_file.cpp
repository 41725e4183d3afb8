/*
 * Carries a pilot's career between the record and the base game's file by one table of ranges.
 * CareerLayout builds that table by walking the file from front to back, so its calls must stand
 * in the file's order, and a wrong size moves everything after it. Reading and writing go through
 * the same table and therefore agree on every offset.
 */
#include "profile/career_file.h"

#include <algorithm>

namespace {

constexpr std::size_t kNotShared = SIZE_MAX;  // holds 0 in the file

struct SharedRange {
    std::size_t file, record;  // offsets in the ".plt" and in the ".pl2" file
    std::size_t size;
};

// Builds the list of shared ranges in the order of the file.
class CareerLayout {
public:
    CareerLayout();
    const std::vector<SharedRange>& Ranges() const { return ranges_; }

private:
    void Share(std::size_t record, std::size_t size)
    {
        // The range starts where the last one ended, as file_ moves on only afterwards.
        ranges_.push_back({file_, record, size});
        file_ += size;
    }
    void LeaveOut(std::size_t size) { file_ += size; }  // the base game's own, which stays
    void ShareStats(std::size_t stats);
    void ShareCareer(std::size_t career);

    std::vector<SharedRange> ranges_;
    std::size_t file_ = 0;
};

// The base game has 88 types of craft. Seven of them are other craft than ours, and not shared.
void CareerLayout::ShareStats(std::size_t stats)
{
    constexpr int kSharedTypes = 88;
    constexpr int kOwnTypes[] = {4, 36, 41, 43, 45, 54, 78};
    constexpr std::size_t kTypes = offsetof(StatsBlock, type_kills);
    constexpr std::size_t kAfterTypes = offsetof(StatsBlock, player_kills);
    constexpr std::size_t kCounts = sizeof(CraftTypeCounts::value_type);

    Share(stats, kTypes);
    // Each table of counts takes 88 * 4 = 352 bytes in the file, whatever kCounts is, so the
    // record's tables may be longer. Type 4 starts 16 bytes into its table on both sides, but only
    // its place in the file is listed, to be written as 0.
    for (std::size_t counts = kTypes; counts < kAfterTypes; counts += kCounts) {
        for (int type = 0; type < kSharedTypes; ++type) {
            const bool own = std::ranges::find(kOwnTypes, type) != std::end(kOwnTypes);
            Share(own ? kNotShared : stats + counts + 4 * type, 4);
        }
    }
    Share(stats + kAfterTypes, sizeof(StatsBlock) - kAfterTypes);
}

void CareerLayout::ShareCareer(std::size_t career)
{
    constexpr std::size_t kAwards = offsetof(CareerBlock, melee_awards);
    constexpr std::size_t kStats = offsetof(CareerBlock, stats);
    constexpr std::size_t kResults = offsetof(CareerBlock, solo_training);

    Share(career, offsetof(CareerBlock, selection));
    LeaveOut(68);
    Share(career + kAwards, kStats - kAwards);
    ShareStats(career + kStats);
    // The shared part of a career ends before solo_campaigns, and file_ then stands at the next
    // career.
    Share(career + kResults, offsetof(CareerBlock, solo_campaigns) - kResults);
}

CareerLayout::CareerLayout()
{
    constexpr std::size_t kSelection = FileOffset(offsetof(PilotRecord, selection));
    constexpr std::size_t kPromotion = FileOffset(offsetof(PilotRecord, promotion_points));
    constexpr std::size_t kStats = FileOffset(offsetof(PilotRecord, stats));
    constexpr std::size_t kRank = FileOffset(offsetof(PilotRecord, rank));
    constexpr std::size_t kLastStats = FileOffset(offsetof(PilotRecord, results.stats));
    constexpr std::size_t kSlots = FileOffset(offsetof(PilotRecord, slots));
    constexpr std::size_t kCareers = FileOffset(offsetof(PilotRecord, careers));

    Share(0, kSelection);
    LeaveOut(100);
    Share(kPromotion, kStats - kPromotion);
    ShareStats(kStats);
    LeaveOut(3348);
    Share(kRank, kLastStats - kRank);
    ShareStats(kLastStats);
    Share(kSlots, kCareers - kSlots);
    for (std::size_t career = 0; career < 4; ++career)
        ShareCareer(kCareers + career * sizeof(CareerBlock));
}

const std::vector<SharedRange>& GetSharedRanges()
{
    // Built at the first call and kept, so the returned reference stays valid.
    static const CareerLayout layout;
    return layout.Ranges();
}

}  // namespace

// Needs a file of kCareerFileSize bytes, for the ranges are copied without a look at its length.
// What isn't shared keeps its value in the record.
void ReadCareerFile(PilotRecord& record, const std::vector<std::uint8_t>& file)
{
    const auto bytes = GetPilotBytes(record);
    for (const SharedRange& range : GetSharedRanges())
        if (range.record != kNotShared)
            std::copy_n(file.begin() + range.file, range.size, bytes.begin() + range.record);
}

std::vector<std::uint8_t> MakeCareerFile(PilotRecord& record, std::vector<std::uint8_t> file)
{
    // An empty old file becomes all zeros here. Of a full one the bytes that LeaveOut passed over
    // survive, as no range covers them.
    file.resize(kCareerFileSize);
    const auto bytes = GetPilotBytes(record);
    for (const SharedRange& range : GetSharedRanges()) {
        if (range.record == kNotShared)
            std::fill_n(file.begin() + range.file, range.size, 0);
        else
            std::copy_n(bytes.begin() + range.record, range.size, file.begin() + range.file);
    }
    return file;
}
