// What the craft types take from their models: size, weapons, and the places for eye, docking and
// hangar. Offsets are stored as right, up and forward.
#include <algorithm>
#include <limits>

#include "model/queries.h"
#include "world/objects/type_tables.h"

namespace {

// SetFormationSize halves a model's sides until none is above this.
constexpr int kLargestFormationSize = 640;

enum class WeaponGroup { None, Gun, Tube };

// Goes by ranges of object types, so a weapon added inside a range joins its group. A number
// outside them all, as hardpoints that carry no weapon may give, is None and gets skipped by
// SetWeapons.
constexpr WeaponGroup GetWeaponGroup(int weapon)
{
    const auto is_between = [&](int first, int last) { return weapon >= first && weapon <= last; };
    if (is_between(kTovanBolt, kFullIonBolt) || is_between(kTovanLance, kIonLance))
        return WeaponGroup::Gun;
    if (is_between(kTorpedo, kMissile) || is_between(kLongTorpedo, kBurrTorpedo))
        return WeaponGroup::Tube;
    return WeaponGroup::None;
}

// The types of hardpoints from 1 on stand for the weapons, in the order of their object types.
constexpr int GetWeaponAt(const ModelHardpoint& hardpoint)
{
    // Type 1 is kFirstWeaponType itself, type 3 the second after it.
    return kFirstWeaponType + hardpoint.type - 1;
}

std::int16_t Narrow(std::int32_t value)
{
    using Limits = std::numeric_limits<std::int16_t>;
    // Values out of range stop at the limit instead of wrapping: 40000 becomes 32767, not a
    // negative number.
    return static_cast<std::int16_t>(std::clamp<std::int32_t>(value, Limits::min(), Limits::max()));
}

Vector32 ToOffset(const ModelPoint& hardpoint)
{
    // A model point has its height in z, an offset has it in the middle, so the two change places.
    return {hardpoint.x, hardpoint.z, hardpoint.y};
}

// Visits the parts in order and each part's hardpoints in order, with n counted within the part.
// The callers rely on this: it decides which weapons come first, which barrels make a pair and
// which docking point is the last.
template <class Visit>
void ForEachHardpoint(int type, const Visit& visit)
{
    for (int part = 0; part < GetModelComponentCount(type); ++part)
        for (int n = 0; n < CountComponentHardpoints(type, part); ++n)
            visit(part, n, GetComponentHardpoint(type, part, n));
}

void SetFormationSize(int type, CraftTypeRecord& craft)
{
    ModelPoint size = GetModelSize(type);
    craft.size_shift = 0;
    // All sides are halved together, which keeps the proportions, and size_shift counts how often.
    // Sides of 3000, 1000 and 500 become 375, 125 and 62 with a shift of 3.
    while (std::max({size.x, size.y, size.z}) > kLargestFormationSize) {
        size = {size.x / 2, size.y / 2, size.z / 2};
        ++craft.size_shift;
    }
    craft.formation_size[0] = Narrow(size.x);
    craft.formation_size[1] = Narrow(size.z);
    craft.formation_size[2] = Narrow(size.y);
}

// A model without docking points is boarded at its top and docks with its underside. Of several,
// the last one says how far ahead all of them lie.
void SetPlaces(int type, CraftTypeRecord& craft)
{
    const std::int16_t top = Narrow(GetModelMax(type).z), bottom = Narrow(GetModelMin(type).z);
    DockPoints& dock = craft.dock_points;
    // Set before the hardpoints are visited, so that each height keeps this default unless the
    // model has a point for it.
    dock.from_small = dock.from_big = top;
    dock.to_small = dock.to_big = bottom;
    const auto set_dock = [&dock](std::int16_t& height, const Vector32& offset) {
        height = Narrow(offset.y);
        // All four kinds of docking point write this same field.
        dock.ahead = Narrow(offset.z);
    };
    // Hangar points, the eye offset and dock.ahead get no default here: when the model lacks the
    // point, they keep what the record already held.
    ForEachHardpoint(type, [&](int, int, const ModelHardpoint& hardpoint) {
        const Vector32 offset = ToOffset(hardpoint.point);
        switch (hardpoint.type) {
            case kInsideHangar:
                craft.hangar_point = offset;
                break;
            case kOutsideHangar:
                craft.hangar_exit = offset;
                break;
            case kDockFromBig:
                set_dock(dock.from_big, offset);
                break;
            case kDockFromSmall:
                set_dock(dock.from_small, offset);
                break;
            case kDockToBig:
                set_dock(dock.to_big, offset);
                break;
            case kDockToSmall:
                set_dock(dock.to_small, offset);
                break;
            case kCockpitPoint:
                // Just the height and the distance ahead are kept; a sideways offset of the
                // cockpit is dropped.
                craft.eye_offset[0] = Narrow(offset.y);
                craft.eye_offset[1] = Narrow(offset.z);
                break;
            default:
                break;
        }
    });
}

// The two weapons of a group that a craft can carry, in the order in which the model has them.
struct WeaponSlots {
    // kNoObject marks a slot that is still empty.
    int weapon[2] = {kNoObject, kNoObject};
    int part_type[2] = {0, 0};

    // A weapon seen before changes nothing, so part_type stays that of the first part that carries
    // it. A third different weapon finds no slot and is ignored.
    void Note(int new_weapon, int part)
    {
        for (int slot = 0; slot < 2; ++slot) {
            if (weapon[slot] == new_weapon) return;
            if (weapon[slot] != kNoObject) continue;
            weapon[slot] = new_weapon;
            part_type[slot] = part;
            return;
        }
    }
};

std::uint8_t GetBankMode(int weapon, int part_type, int object_class)
{
    const bool is_turret =
        part_type == kGunTurret || part_type == kSmallGun || part_type == kRotatingGunTurret;
    // On a large craft any gun counts as a turret, whatever part it sits on.
    if (is_turret || IsLargeCraftClass(object_class)) return kTurretBank;
    return weapon == kIonBolt ? kIonBank : kLaserBank;
}

// Fills the table of mounts, first the guns and then the tubes.
class MountTable {
public:
    // Clears the old mounts first, so entries that stay unused are empty. The same count used_
    // runs on through guns and tubes, which therefore share kHardpoints places.
    MountTable(int type, CraftTypeRecord& craft) : type_(type), craft_(craft) { craft.guns = {}; }

    // The mounts of a weapon lie side by side, from first to last inclusive; count tells an empty
    // range from one with a single mount at 0.
    struct Range {
        std::uint8_t first = 0, last = 0, count = 0;
    };
    // Adds one mount for each hardpoint of the weapon, except that two in the same turret share
    // one. A turret with barrels 0 and 1 followed by a single gun gives two mounts, the first with
    // partner 1. A third barrel in that turret would open a new mount.
    Range AddWeapon(int weapon)
    {
        Range range;
        if (weapon == kNoObject || used_ == kHardpoints) return range;
        range.first = static_cast<std::uint8_t>(used_);
        int open_pair = -1;  // the part of a turret that still lacks its second barrel
        ForEachHardpoint(type_, [&](int part, int n, const ModelHardpoint& hardpoint) {
            if (GetWeaponAt(hardpoint) != weapon) return;
            // Stands before the test for a full table, because the second barrel needs no mount of
            // its own and the last mount can still get its partner.
            if (open_pair == part) {
                craft_.guns[used_ - 1].partner = static_cast<std::uint8_t>(n);
                open_pair = -1;
                return;
            }
            // The hardpoints that no longer fit are left out, and the weapon keeps the mounts it
            // has so far.
            if (used_ == kHardpoints) return;
            craft_.guns[used_++] = {ToOffset(hardpoint.point), static_cast<std::uint8_t>(part),
                                    kNoPartner};
            const int part_type = GetComponentType(type_, part);
            // Only turrets wait for a second barrel; on other parts every hardpoint is a mount by
            // itself.
            open_pair = part_type == kGunTurret || part_type == kRotatingGunTurret ? part : -1;
        });
        range.count = static_cast<std::uint8_t>(used_ - range.first);
        // With no mounts, last equals first rather than lying one below it, which would wrap
        // around to 255 when first is 0.
        range.last = static_cast<std::uint8_t>(range.count ? used_ - 1 : range.first);
        return range;
    }

private:
    int type_;
    CraftTypeRecord& craft_;
    int used_ = 0;
};

// Goes over the model once to find up to two guns and two tubes, and then once more for each of
// these to lay out its mounts.
void SetWeapons(int type, CraftTypeRecord& craft)
{
    WeaponSlots guns, tubes;
    ForEachHardpoint(type, [&](int part, int, const ModelHardpoint& hardpoint) {
        const int weapon = GetWeaponAt(hardpoint);
        const WeaponGroup group = GetWeaponGroup(weapon);
        if (group == WeaponGroup::None) return;
        (group == WeaponGroup::Gun ? guns : tubes).Note(weapon, GetComponentType(type, part));
    });
    MountTable mounts(type, craft);
    // A weapon for which the table has no room is not carried.
    for (int slot = 0; slot < 2; ++slot) {
        const MountTable::Range range = mounts.AddWeapon(guns.weapon[slot]);
        // The count is 0 both for a slot without a weapon and for a weapon that came when the
        // table was full, so either way the bank is empty.
        const int weapon = range.count ? guns.weapon[slot] : kNoObject;
        craft.bank_kind[slot] = static_cast<std::uint8_t>(weapon);
        craft.bank_first_gun[slot] = range.first;
        craft.bank_last_gun[slot] = range.last;
        craft.bank_guns[slot] = range.count;
        craft.bank_mode[slot] =
            weapon ? GetBankMode(weapon, guns.part_type[slot], object_types[type].object_class) : 0;
    }
    // Must come after the guns: the tubes get the places that those have left, and the launcher
    // ranges follow theirs in the same table.
    for (int slot = 0; slot < 2; ++slot) {
        const MountTable::Range range = mounts.AddWeapon(tubes.weapon[slot]);
        const int weapon = range.count ? tubes.weapon[slot] : kNoObject;
        craft.launcher_kind[slot] = static_cast<std::uint8_t>(weapon);
        craft.launcher_first[slot] = range.first;
        craft.launcher_last[slot] = range.last;
        craft.launcher_count[slot] = range.count;
    }
}

}  // namespace

void DeriveTypeGeometry()
{
    for (int type = 0; type < kObjectTypes; ++type) {
        // A type without a model keeps the sizes and places that its records already have.
        if (!GetTypeModel(type)) continue;
        ObjectTypeRecord& record = object_types[type];
        record.size = GetModelLargestSize(type);
        record.half_size = record.size / 2;
        // Size and half size are set for anything with a model; the rest is for craft alone.
        if (record.craft_row == kNoCraftType) continue;
        CraftTypeRecord& craft = craft_types[record.craft_row];
        SetFormationSize(type, craft);
        SetPlaces(type, craft);
        SetWeapons(type, craft);
    }
}
