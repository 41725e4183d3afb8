/*
 * Parses the text tables built into the program into the global arrays of object and craft types,
 * and answers questions about types and mission codes from these and from a few fixed tables.
 * Object types point into the sequences, which are read once, on first use, and do not change
 * afterwards, so the pointers hold through every reset. ResetTypeTables reads both arrays anew but
 * carries the graphics handles over. Lookups that turn a mission code into a type, a substitute or
 * a load give 0 for codes out of range.
 */
#include "world/objects/type_tables.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "base/bytes.h"
#include "base/table_reader.h"
#include "model/queries.h"

namespace {

constexpr TableText kObjectTypeText = {
    "data/object_types.tsv",
#include "data/object_types.inc"
};
constexpr TableText kCraftTypeText = {
    "data/craft_types.tsv",
#include "data/craft_types.inc"
};
constexpr TableText kSequenceText = {
    "data/sequences.tsv",
#include "data/sequences.inc"
};

struct Sequence {
    std::vector<std::uint16_t> items;
    std::uint8_t start_frame = 0;
};

// The keys are views, not copies, so the text behind them must outlive the map. Two rows of the
// same name would join their items in one sequence, with the start frame of the later row.
std::map<std::string_view, Sequence> ReadSequences()
{
    std::map<std::string_view, Sequence> sequences;
    for (TableReader table(kSequenceText); table.NextRow();) {
        Sequence& sequence = sequences[table.Text()];
        table.Number();  // its type, which object_types.tsv holds too
        table.Read(sequence.start_frame);
        for (std::string_view items = table.Text(); !items.empty();) {
            const std::string_view item = items.substr(0, items.find(' '));
            sequence.items.push_back(static_cast<std::uint16_t>(table.Parse(item, 16)));
            // Drops the item and the space after it. The last item has no space, hence the
            // minimum: of "10 20" the first round removes three characters, the second only the
            // two that are left.
            items.remove_prefix(std::min(items.size(), item.size() + 1));
        }
    }
    return sequences;
}

// The static is built on the first call, so it is ready for the globals below, whose initialisers
// already need it.
const auto& GetSequences()
{
    static const auto sequences = ReadSequences();
    return sequences;
}

const Sequence& GetSequence(std::string_view name)
{
    // Static because callers get a reference to it. Its empty items are how ReadObjectTypes
    // notices an unknown name.
    static const Sequence none;
    const auto found = GetSequences().find(name);
    return found == GetSequences().end() ? none : found->second;
}

std::array<ObjectTypeRecord, kObjectTypes> ReadObjectTypes()
{
    // Starts as zeros, so a type without a row has `present` 0 and counts as no such type.
    std::array<ObjectTypeRecord, kObjectTypes> types{};
    for (TableReader table(kObjectTypeText); table.NextRow();) {
        const int row = table.Number();
        if (row >= kObjectTypes) table.Fail("is beyond the last type");
        ObjectTypeRecord& type = types[row];
        std::uint8_t kind = 0;
        table.Read(type.present, type.type_flags, kind, type.object_class, type.size);
        type.kind = static_cast<ObjectKind>(kind);
        type.half_size = type.size / 2;
        // A "-" stands for no sequence and leaves the pointer null.
        if (const std::string_view name = table.Text(); name != "-") {
            const Sequence& sequence = GetSequence(name);
            if (sequence.items.empty()) table.Fail("names a sequence that does not exist");
            type.sequence = sequence.items.data();
            type.start_frame = sequence.start_frame;
        }
        table.Read(type.group_flags, type.craft_row, type.graphics_kind, type.graphics_index);
        if (const std::string_view name = table.Text(); name != "-") type.name = name;
    }
    return types;
}

std::array<CraftTypeRecord, kCraftTypes> ReadCraftTypes()
{
    std::array<CraftTypeRecord, kCraftTypes> types{};
    for (TableReader table(kCraftTypeText); table.NextRow();) {
        const int row = table.Number();
        if (row >= kCraftTypes) table.Fail("is beyond the last craft type");
        CraftTypeRecord& type = types[row];
        // The texts dropped here and below only move the reader past columns that the program does
        // not keep. Without these calls the later fields would get the wrong columns.
        table.Text();  // object type
        table.Text();  // class
        table.Text();  // faction
        table.Read(type.short_name);
        type.long_name = table.Text();
        table.Text();  // plural
        table.Text();  // role
        // The fields follow the columns, not the record: turn_roll stands between turn_rate and
        // roll_rate here.
        table.Read(type.point_value, type.kill_value, type.player_info, type.has_jump_drive,
                   type.shields_fitted, type.shield, type.hits_to_break_off, type.hull,
                   type.weak_hull_damage, type.ion_hits_to_disable, type.top_speed,
                   type.acceleration, type.deceleration, type.turn_rate, type.turn_roll,
                   type.roll_rate, type.pitch_rate, type.wreck_spin, type.push_rate);
        table.Read(type.cockpit_name);
        for (int bank : {0, 1})
            table.Read(type.bank_kind[bank], type.bank_first_gun[bank], type.bank_last_gun[bank],
                       type.bank_guns[bank], type.bank_mode[bank]);
        for (int launcher : {0, 1})
            table.Read(type.launcher_kind[launcher], type.launcher_first[launcher],
                       type.launcher_last[launcher], type.launcher_count[launcher],
                       type.warheads_per_hardpoint[launcher]);
        table.Read(type.countermeasure_load);
    }
    return types;
}

// Indexed by craft code. The pairs are not always mutual: 1 gives 6 and 6 gives 1, but 4 gives 16
// and 16 gives 2.
constexpr std::uint8_t kSubstituteCraftCodes[40] = {0, 6, 16, 8, 16, 14, 1, 14, 3, 3, 3, 3, 3, 3,
                                                    5, 5, 2,  0, 0,  0,  0, 0,  0, 0, 0, 1, 3, 4,
                                                    2, 5, 8,  9, 2,  0,  0, 0,  0, 1, 2, 0};

struct WarheadCode {
    std::uint8_t type;
    std::uint16_t load;
};
// Indexed by warhead code. Loads are fractions of 65536, so 16384 is a quarter and 65535 stands
// for a full load. Codes 3 and 10 both mean kMissile.
constexpr WarheadCode kWarheads[kWarheadCodes] = {
    {kNoObject, 0},        {kSinkerCharge, 16384}, {kSiegeRocket, 32768}, {kMissile, 65535},
    {kTorpedo, 49152},     {kSwiftMissile, 65535}, {kLongTorpedo, 49152}, {kStunMissile, 65535},
    {kStunTorpedo, 65535}, {kBurrTorpedo, 65535},  {kMissile, 65535}};

constexpr std::uint8_t kFlagshipGeneratorStrength = 127;
// Indexed by component type; 255 is kIndestructible.
constexpr std::uint8_t kComponentStrengths[32] = {
    255, 255, 255, 255, 24,  4,  255, 255, 64, 255, 32,  48,  48,  48,  112, 255,
    255, 255, 255, 255, 255, 24, 32,  48,  48, 48,  255, 255, 255, 255, 255, 255};

// Places in the models of the stations from the Quay on; 255: none.
constexpr int kStations = 5, kMissing = 12;
// The first six places of a row are missing at beam code 1, all twelve at higher codes. The order
// within a row therefore matters.
constexpr std::uint8_t kMissingComponents[kStations][kMissing] = {
    {22, 23, 21, 20, 19, 5, 15, 16, 17, 18, 24, 6},
    {3, 5, 27, 9, 10, 255, 1, 4, 26, 7, 8, 255},
    {255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255},
    {5, 13, 15, 19, 20, 24, 11, 14, 6, 17, 18, 23},
    {25, 26, 27, 28, 29, 255, 21, 22, 23, 24, 30, 255}};

}  // namespace

const std::uint16_t* const hull_fire_sequence = GetSequence("hull_fire").items.data();
// Filled before main runs. Initialisers of globals in other source files must not rely on these
// arrays, as the order between files is not fixed.
std::array<ObjectTypeRecord, kObjectTypes> object_types = ReadObjectTypes();
std::array<CraftTypeRecord, kCraftTypes> craft_types = ReadCraftTypes();

// Recognises a sequence by the address of its first item, so a copy or a pointer into its middle
// gives 0. A sequence of five items has four frames, as the last item is the end mark.
int CountFrames(const std::uint16_t* sequence)
{
    for (const auto& [name, known] : GetSequences())
        if (known.items.data() == sequence) return static_cast<int>(known.items.size()) - 1;
    return 0;
}

// The handles must be carried over before the old array is overwritten, or the loaded graphics
// could no longer be freed. Guns, docking points and the like are zero afterwards, until
// DeriveTypeGeometry fills them in again.
void ResetTypeTables()
{
    auto types = ReadObjectTypes();
    for (int i = 0; i < kObjectTypes; ++i)
        types[i].graphics_handle = object_types[i].graphics_handle;
    object_types = types;
    craft_types = ReadCraftTypes();
}

std::uint8_t GetCraftTypeRow(int object_type)
{
    return object_type >= 0 && object_type < kObjectTypes ? object_types[object_type].craft_row
                                                          : kNoCraftType;
}

int GetTypeOfCraftCode(int code)
{
    // Comes first because 86 would pass the range test below and be returned unchanged, where 100
    // is wanted. All other valid codes are their own type; 88, 89 and anything above 92 give 0.
    if (code == kRockField) return kFirstRock;
    return (code >= 0 && code <= kBackdropPlaceholder) || (code >= kDonjon && code <= kBoom) ? code
                                                                                             : 0;
}

int GetSubstituteCraftCode(int code)
{
    return code >= 0 && code < static_cast<int>(std::size(kSubstituteCraftCodes))
               ? kSubstituteCraftCodes[code]
               : 0;
}

bool IsTovanCraftCode(int code)
{
    // An invalid code becomes type 0, which is no Tovan fighter.
    return IsTovanFighter(GetTypeOfCraftCode(code));
}

// Leaves out the Tovan fighters, which have the codes 1 to 4 and 14, and kFinial with 5.
bool CanCarryBeam(int code)
{
    return code > kFinial && code != kFid;
}

int GetTypeOfWarheadCode(int code)
{
    return code >= 0 && code < kWarheadCodes ? kWarheads[code].type : 0;
}

std::uint16_t GetLoadOfWarheadCode(int code)
{
    return code >= 0 && code < kWarheadCodes ? kWarheads[code].load : 0;
}

// The mask keeps the index inside the 32 entries: component type 33 would read entry 1.
std::uint8_t GetComponentStrength(int object_type, int component_type)
{
    return object_type == kFlagship && component_type == kShieldGenerator
               ? kFlagshipGeneratorStrength
               : kComponentStrengths[component_type & 31];
}

// The result is a view of the fixed table and may contain 255, which callers have to pass over.
// For kMarket it holds nothing else.
std::span<const std::uint8_t> GetMissingComponents(int object_type, int beam_code)
{
    const int station = object_type - kQuay;
    if (station < 0 || station >= kStations || beam_code == 0) return {};
    return std::span(kMissingComponents[station]).first(beam_code == 1 ? kMissing / 2 : kMissing);
}

// Gives nothing for types that are no craft or out of range, so the row is a valid index from
// there on.
std::optional<CraftPerformance> GetCraftPerformance(int object_type)
{
    const std::uint8_t row = GetCraftTypeRow(object_type);
    if (row == kNoCraftType) return {};
    const CraftTypeRecord& type = craft_types[row];
    const int object_class = object_types[object_type].object_class;

    // The units in which players read these figures.
    constexpr double kShownSpeed = 4 / 9.0, kDegrees = 0.005231575698284567;
    constexpr int kShownShield = 50, kShownHull = 105;
    const auto show = [](int value, double unit) {
        return static_cast<int>(std::lround(value * unit));
    };
    CraftPerformance figures{};
    figures.object_class = object_class;
    // A top speed of 225 is shown as 100.
    figures.speed = show(type.top_speed, kShownSpeed);
    figures.acceleration = show(type.acceleration, kShownSpeed);
    figures.turning = show(type.roll_rate + type.pitch_rate, kDegrees);

    // The hits that large craft take are divided by this.
    const int armour = object_class >= kCapitalShipClass  ? 16
                       : object_class == kEscortShipClass ? 4
                                                          : 1;
    // Divides before it multiplies, so the remainder is lost: a capital ship with a shield of 120
    // gets 120 / 50 = 2, times 16 = 32. Stations share the factor 16, as their class lies above
    // that of capital ships.
    figures.shield = type.shields_fitted ? type.shield / kShownShield * armour : 0;
    figures.hull = type.hull / kShownHull * armour;

    // The same index serves a gun bank and a launcher, which are otherwise unrelated. Both are
    // summed up, so two launchers with 2 hardpoints of 4 warheads each give 16.
    for (int bank : {0, 1}) {
        const int kind = type.bank_kind[bank];
        if (kind == kTovanBolt || kind == kKelmarinBolt) figures.lasers += type.bank_guns[bank];
        if (kind == kIonBolt) figures.ion_guns += type.bank_guns[bank];
        if (type.launcher_kind[bank])
            figures.warheads += type.launcher_count[bank] * type.warheads_per_hardpoint[bank];
    }
    return figures;
}
