/*
 * Walks a saved world as a stream: for each row but dust one byte of 0 or 1, the row's records
 * after a 1, then all that is not in rows. One function turns those bytes into a mask, another
 * rebuilds the stream to fit such a mask. Images shaped by the same mask have their rows at the
 * same offsets, so their slices can be compared by sum.
 */
#include "world/rollback/world_image.h"

#include <algorithm>
#include <bit>

#include "world/world.h"

namespace {

// Returns the size of the records that follow the byte that says whether the row is in use.
std::size_t GetRecordSize(int row)
{
    std::size_t size = sizeof(SpaceObject);
    if (row < kExtendedRows) size += sizeof(ObjectExtension);
    if (row < kCraftRows) size += sizeof(CraftRecord);
    if (row >= kShotBase && row < kShotEnd) size += sizeof(ShotRecord);
    return size;
}

// Calls back with each saved row and its records' bytes, none for a free row. Returns the bytes
// after the rows, or none if these are not the bytes of a saved world.
template <class Action>
WorldBytes ForEachRow(WorldBytes saved, Action action)
{
    for (int row = 0; row < kObjectRows; ++row) {
        if (IsDustRow(row)) continue;
        if (saved.empty() || saved.front() > 1) return {};
        const std::size_t size = saved.front() ? GetRecordSize(row) : 0;
        // Checked before the cut, as a subspan beyond the end is undefined.
        if (saved.size() < 1 + size) return {};
        action(row, saved.subspan(1, size));
        saved = saved.subspan(1 + size);
    }
    return saved;
}

bool IsUsed(const WorldChangeMask& rows, int row)
{
    // Row 13 is bit 5 of byte 1.
    return rows[static_cast<std::size_t>(row / 8)] >> row % 8 & 1;
}

}  // namespace

WorldChangeMask BuildWorldChangeMask(WorldBytes saved)
{
    WorldChangeMask rows{};
    ForEachRow(saved, [&](int row, WorldBytes records) {
        if (!records.empty()) rows[static_cast<std::size_t>(row / 8)] |= 1 << row % 8;
    });
    return rows;
}

std::vector<std::uint8_t> ApplyWorldChangeMask(WorldBytes saved, const WorldChangeMask& rows)
{
    std::vector<std::uint8_t> shaped;
    shaped.reserve(2 * saved.size());
    const WorldBytes rest = ForEachRow(saved, [&](int row, WorldBytes records) {
        const bool used = IsUsed(rows, row);
        shaped.push_back(used);
        if (!used) return;
        shaped.insert(shaped.end(), records.begin(), records.end());
        // The row is wanted but was free, so zeros of the full record size keep the later rows in
        // step.
        if (records.empty()) shaped.resize(shaped.size() + GetRecordSize(row));
    });
    shaped.insert(shaped.end(), rest.begin(), rest.end());
    return shaped;
}

bool IsImageOf(WorldBytes bytes, WorldBytes saved)
{
    const auto get_rest = [](WorldBytes image) {
        return ForEachRow(image, [](int, WorldBytes) {});
    };
    const WorldBytes theirs = get_rest(bytes), own = get_rest(saved);
    constexpr std::size_t kHeaderStart = sizeof(MissionClock) + sizeof(TimeLimit);
    // Sizes are compared first: theirs is then long enough for the header if our own is.
    return theirs.size() == own.size() &&
           std::ranges::equal(theirs.subspan(kHeaderStart, sizeof(MissionHeader)),
                              own.subspan(kHeaderStart, sizeof(MissionHeader)));
}

WorldBytes GetSlice(WorldBytes saved, int slice)
{
    // 50000 bytes give 124 slices of 403, and the last starts at 49972 with 28. At most 123 bytes
    // are left over, so slices at least that long cover everything.
    const std::size_t length = saved.size() / (kWorldSlices - 1);
    const std::size_t start = length * static_cast<std::size_t>(slice);
    return saved.subspan(start, std::min(length, saved.size() - start));
}

SliceSums SumWorldSlices(WorldBytes saved)
{
    SliceSums sums{};
    for (int slice = 0; slice < kWorldSlices; ++slice)
        for (const std::uint8_t byte : GetSlice(saved, slice))
            sums[static_cast<std::size_t>(slice)] =
                std::rotl(sums[static_cast<std::size_t>(slice)] + byte, 1);
    return sums;
}
