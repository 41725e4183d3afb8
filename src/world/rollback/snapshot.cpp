/*
 * One pass over the world, PassWorld, fixes the layout of the image, and three archives go through
 * it: Saver writes into the static buffer, Restorer reads it back into the world, and Summer adds
 * up the buffer's bytes without touching the world. The image has no names or offsets, so the
 * three agree only because they share this order. A restore or a checksum works on what the last
 * save or TakeSavedWorld left in the buffer.
 */
#include "world/rollback/snapshot.h"

#include <algorithm>
#include <cstring>

#include "ai/pilots.h"
#include "world/rollback/world_check.h"
#include "world/rollback/world_image.h"
#include "world/world.h"

namespace {

// The checksum covers these records up to here. What follows may differ between machines: caches,
// links between rows, and what some builds of this version lack.
constexpr std::size_t kObjectSum = offsetof(SpaceObject, extension),
                      kExtensionSum = offsetof(ObjectExtension, forward_is_stale);

// Room for the whole world and for one byte more per object row, the flag that says whether the
// row is in use.
constexpr std::size_t kLargestImage = sizeof(World) + kObjectRows;
std::array<std::uint8_t, kLargestImage> image;
std::size_t image_size = 0;

// A free row holds nothing, so that all machines find the same in it when it is taken again.
void ClearRow(int row)
{
    SpaceObject& object = world.objects[row];
    // Stops short of `extension`, so the row keeps its links while the rest becomes zero.
    std::memset(&object, 0, kObjectSum);
    object.player = -1;
    if (ObjectExtension* extension = GetExtension(row)) {
        std::memset(extension, 0, offsetof(ObjectExtension, shot));
        extension->fought_at = 0;
        extension->iff = 255;  // no side
    }
    if (CraftRecord* craft = GetCraft(row)) std::memset(craft, 0, sizeof *craft);
    if (ShotRecord* shot = GetShot(row)) std::memset(shot, 0, sizeof *shot);
}

// These hand the world's parts to an archive, always in the same order. BeginRow returns whether
// something is in the row, and TakeHeader the header, which counts the flight groups. EndPart tells
// where a block of the checksum may end.
template <class Archive>
void PassRow(Archive& archive, int row)
{
    // The length given here matters to the checksum alone. Save and restore copy the whole record,
    // links and caches included.
    archive.Take(world.objects[row], kObjectSum);
    if (ObjectExtension* extension = GetExtension(row)) archive.Take(*extension, kExtensionSum);
    if (CraftRecord* craft = GetCraft(row)) archive.Take(*craft);
    if (ShotRecord* shot = GetShot(row)) archive.Take(*shot);
}

template <class Archive>
void PassWorld(Archive& archive)
{
    for (int row = 0; row < kObjectRows; ++row) {
        // Dust rows are not in the image at all, so a restore leaves them as they are.
        if (IsDustRow(row)) continue;
        if (archive.BeginRow(row)) PassRow(archive, row);
        archive.EndPart();
    }
    archive.Take(world.clock);
    archive.Take(world.time_limit);
    // The count comes from the header in the image, not from the world as it was before a restore.
    // So the header must be passed before the groups, or a restore would read the wrong number of
    // them and misplace everything after.
    const int groups = archive.TakeHeader(world.header).group_count;
    for (int group = 0; group < groups; ++group) archive.Take(world.group_stats[group]);
    archive.EndPart();
    for (int group = 0; group < groups; ++group) archive.Take(world.groups[group]);
    archive.EndPart();
    archive.Take(world.mission);
    archive.EndPart();
    archive.Take(world.countdowns);
    archive.EndPart();
    archive.Take(world.mission_version);
    archive.Take(world.session_player_count);
    archive.Take(world.plans);
    archive.Take(world.plan_count);
    archive.Take(world.builtin_plans);
    archive.EndPart();
    archive.Take(world.random);
    archive.Take(world.field_random);
    archive.Take(world.object_serial_counter);
    archive.Take(world.fire_timing_flag);
    archive.Take(world.players);
    archive.EndPart();
}

class Saver {
public:
    bool BeginRow(int row)
    {
        const bool in_use = world.objects[row].type != 0;
        *at_++ = in_use;
        // The live world is cleared as well, not just left out: otherwise a machine that saved and
        // one that restored would differ in this row.
        if (!in_use) ClearRow(row);
        return in_use;
    }
    template <class T>
    void Take(const T& part, std::size_t = 0)
    {
        std::memcpy(at_, &part, sizeof part);
        at_ += sizeof part;
    }
    void EndPart() {}
    const MissionHeader& TakeHeader(const MissionHeader& header)
    {
        Take(header);
        return header;
    }
    std::size_t GetSize() const { return static_cast<std::size_t>(at_ - image.data()); }

private:
    std::uint8_t* at_ = image.data();
};

class Restorer {
public:
    bool BeginRow(int row)
    {
        const bool in_use = *at_++ != 0;
        // A row that was filled after the save becomes free again here.
        if (!in_use) ClearRow(row);
        return in_use;
    }
    template <class T>
    void Take(T& part, std::size_t = 0)
    {
        std::memcpy(&part, at_, sizeof part);
        at_ += sizeof part;
    }
    void EndPart() {}
    const MissionHeader& TakeHeader(MissionHeader& header)
    {
        Take(header);
        return header;
    }

private:
    const std::uint8_t* at_ = image.data();
};

// Adds up the bytes of the image in at most kChecksumBlocks blocks of about equal length.
class Summer {
public:
    bool BeginRow(int) { return *at_++ != 0; }
    template <class T>
    void Take(const T& part, std::size_t summed = sizeof(T))
    {
        std::uint32_t sum = 0;
        // Only the first `summed` bytes count, but the place moves on by the whole record, as the
        // save wrote it.
        for (std::size_t i = 0; i < summed; ++i) sum += at_[i];
        sum_ += sum;
        at_ += sizeof part;
    }
    void EndPart()
    {
        const std::ptrdiff_t length = at_ - start_;
        // A block closes at the first end of a part where it is longer than the limit. With an
        // image of 16000 bytes the limit is 1000, so parts of 300 bytes close a block at the
        // fourth, with 1200. The length includes bytes that were not summed.
        if (length <= limit_ || block_ == result_.sums.size()) return;
        result_.sums[block_] = static_cast<std::int32_t>(sum_);
        result_.lengths[block_] = static_cast<std::int32_t>(length);
        ++block_;
        start_ = at_;
        sum_ = 0;
    }
    MissionHeader TakeHeader(const MissionHeader& header)
    {
        MissionHeader saved;
        // Summing does not write to the world, so the saved header is copied out to give the group
        // count that belongs to this image.
        std::memcpy(&saved, at_, sizeof saved);
        Take(header);
        return saved;
    }
    const WorldChecksum& GetResult() const { return result_; }

private:
    const std::uint8_t* at_ = image.data();
    const std::uint8_t* start_ = at_;
    const std::ptrdiff_t limit_ = static_cast<std::ptrdiff_t>(image_size / kChecksumBlocks);
    std::uint32_t sum_ = 0;
    std::size_t block_ = 0;
    WorldChecksum result_;
};

void CopyImage(std::span<const std::uint8_t> bytes)
{
    // The bytes must fit into the buffer, which is not tested here.
    std::ranges::copy(bytes, image.begin());
    image_size = bytes.size();
}

}  // namespace

void SaveWorld()
{
    Saver saver;
    PassWorld(saver);
    // Summer derives its block limit from this size, so it must be set before a checksum is taken.
    image_size = saver.GetSize();
}

void RestoreWorld()
{
    Restorer restorer;
    PassWorld(restorer);
    IndexBuiltinPlans();
}

bool TakeSavedWorld(std::span<const std::uint8_t> bytes)
{
    // Tested before anything is touched, so a refusal here needs no undoing.
    if (!IsImageOf(bytes, GetSavedWorld())) return false;
    static World before;
    before = world;
    const std::vector<std::uint8_t> saved(image.begin(), image.begin() + image_size);
    CopyImage(bytes);
    RestoreWorld();
    // This test needs the new world in place, so it comes after the restore. On failure both are
    // put back separately, because the old image may be of another tick than the world was, and it
    // lacks the dust rows.
    if (CanBeFlown(world, before)) return true;
    CopyImage(saved);
    world = before;
    return false;
}

WorldChecksum ChecksumWorld()
{
    Summer summer;
    PassWorld(summer);
    return summer.GetResult();
}

// A view of the buffer itself: the next save, or a world taken from outside, changes the bytes
// under it.
std::span<const std::uint8_t> GetSavedWorld()
{
    return {image.data(), image_size};
}
