// What kinds of objects and craft there are. The tables come from data/object_types.tsv,
// data/craft_types.tsv and data/sequences.tsv, which are part of the program: all machines of a
// game must have the same. The models add their geometry when they are loaded.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/fixmath.h"
#include "base/handles.h"
#include "world/records.h"

constexpr int kObjectTypes = 201;
constexpr int kCraftTypes = 73;
constexpr std::uint8_t kNoCraftType = 255;

// The rows of data/object_types.tsv, by their names there. Up to kBackdropPlaceholder and from
// kDonjon to kBoom these are also the craft codes of mission files.
enum ObjectType : int {
    kNoObject = 0,

    // Craft.
    kHackle = 1,
    kDredge = 2,
    kBarb = 3,
    kSwivel = 4,
    kFinial = 5,
    kQuoin = 6,
    kCorbel = 7,
    kLancet = 8,
    kOriel = 9,
    kShim = 10,
    kDowel = 11,
    kBarrow = 12,
    kSpall = 13,
    kFid = 14,
    kOffcut = 15,
    kPlinth = 16,
    kLintel = 17,
    kWherry = 18,
    kTrowel = 19,
    kCoble = 20,
    kGantry = 21,
    kHoy = 22,
    kBurro = 23,
    kPalfrey = 24,
    kVane = 25,
    kCask = 26,
    kCrate = 27,
    kCage = 28,
    kVault = 29,
    kOx = 30,
    kDray = 31,
    kYak = 32,
    kLlama = 33,
    kLugger = 34,
    kCornice = 35,
    kTrellis = 36,
    kBawley = 37,
    kMerlon = 38,
    kBartizan = 39,
    kYawl = 40,
    kDrifter = 41,
    kParapet = 42,
    kLongliner = 43,
    kButtress = 44,
    kGroyne = 45,
    kCloister = 46,
    kKeepnet = 47,
    kBrander = 48,
    kAurochs = 49,
    kLightship = 50,
    kBarbican = 51,
    kNarthex = 52,
    kSeawall = 53,
    kFlagship = 54,  // the Minster: fires from all over its hull, can be rammed without shields
    kBollard = 55,
    kCrenel = 56,
    kRelaySatellite = 57,
    kAerialArray = 58,
    kSlipway = 59,
    kQuay = 60,
    kAbbey = 61,
    kMarket = 62,
    kWharf = 63,
    kPriory = 64,
    kHostel = 65,
    kCannery = 66,
    kKiln = 67,
    kLamphouse = 68,
    kLockgate = 69,
    kEelpot = 78,
    kDonjon = 90,
    kRoadstead = 91,
    kBoom = 92,

    // Mines and what stands still.
    kLaneBuoy = 70,
    kBellBuoy = 71,
    kGunMine = 75,
    kIonMine = 76,
    kRocketMine = 77,
    kSoundingProbe = 80,
    kLampRelay = 81,
    kDerelict = 83,
    kSupplyCache = 84,

    // Debris, the course and the sky.
    kDebris = 85,
    kRockField = 86,
    kBackdropPlaceholder = 87,
    kTornPart = 89,
    kCourseGate = 98,
    kCourseBend = 99,
    kFirstRock = 100,
    kLastRock = 105,
    kFirstDust = 110,  // of four
    kFirstMissionBackdrop = 114,
    kLastMissionBackdrop = 116,
    kFirstRandomBackdrop = 117,
    kLastRandomBackdrop = 126,

    // Explosions play their pictures and vanish.
    kSmallExplosion = 127,  // or the next type
    kExplosion = 129,
    kLargeExplosion = 130,
    kLaserImpact = 131,
    kIonImpact = 132,
    kFirstFlame = 133,  // of two
    kEmber = 157,

    // Shots.
    kTovanBolt = 137,
    kFullTovanBolt = 138,
    kKelmarinBolt = 139,
    kFullKelmarinBolt = 140,
    kIonBolt = 141,
    kFullIonBolt = 142,
    kTorpedo = 143,
    kMissile = 144,
    kTovanLance = 145,
    kKelmarinLance = 146,
    kIonLance = 147,
    kLongTorpedo = 148,
    kSwiftMissile = 149,
    kSinkerCharge = 150,
    kSiegeRocket = 151,
    kStunMissile = 152,
    kStunTorpedo = 153,
    kBurrTorpedo = 154,
    kDecoy = 155,
    kSpareDecoy = 156,
};
constexpr int kFirstWeaponType = kTovanBolt;

enum TypeFlag : std::uint8_t {
    kDrawnAsModel = 0x01,
    kDrawnAsSprite = 0x02,
    kAlwaysLoaded = 0x08,
    kNeededByMission = 0x10,
    kOnlyOnCourse = 0x40,
};

enum GroupFlag : std::uint8_t {
    kPlayersMayTarget = 0x01,
    kPilotsMayTarget = 0x02,
    kBackdropGroup = 0x20,
    kNotCraftGroup = 0x80,  // mines, stationary objects, scattered fields
};

struct ObjectTypeRecord {
    std::uint8_t present;  // 0 no such type, 1 without graphics, 3 with graphics
    std::uint8_t type_flags;
    ObjectKind kind;
    std::uint8_t object_class;
    std::int32_t size, half_size;
    Handle graphics_handle;         // its model or image set, which other types may share
    const std::uint16_t* sequence;  // by an object's frame; none for plain models
    std::uint8_t start_frame;       // of new objects
    std::uint8_t group_flags;
    std::uint8_t craft_row;                      // kNoCraftType: no craft
    std::uint8_t graphics_kind, graphics_index;  // which graphics list, and which line of it
    std::string_view name;  // in English, for tools; players read the flight's texts
};
extern std::array<ObjectTypeRecord, kObjectTypes> object_types;

// Where a gun or tube sits on the model, in whole model units: right, up, forward.
struct GunMount {
    Vector32 position;
    std::uint8_t component;
    std::uint8_t partner;  // of a turret: its second barrel, a hardpoint of the same component
};
constexpr std::uint8_t kNoPartner = 255;

// Where craft touch when one docks on the other.
struct DockPoints {
    std::int16_t ahead;                 // of its middle, where others dock
    std::int16_t from_small, from_big;  // the height at which a small or big one docks on this one
    std::int16_t to_small, to_big;      // the height with which this one docks on such a craft
};

enum BankMode : std::uint8_t { kLaserBank = 0, kIonBank = 1, kTurretBank = 2 };

struct CraftTypeRecord {
    char short_name[16];
    std::string long_name;  // the flight's text table puts its own wording here
    char name_gender;
    std::uint8_t point_value;  // in units of 40 points
    std::uint8_t kill_value;   // weighs a kill in the rating of the killer
    std::uint8_t player_info;
    std::uint8_t has_jump_drive;
    std::uint8_t shields_fitted;
    std::int32_t shield;             // without shields_fitted: what a mission's status may add
    std::int16_t hits_to_break_off;  // from an attack run
    std::int32_t hull;
    std::int32_t weak_hull_damage;  // from here on hits destroy instruments
    std::int16_t ion_hits_to_disable;
    std::uint16_t top_speed, acceleration, deceleration;
    std::uint16_t turn_rate, roll_rate, pitch_rate;
    std::uint16_t turn_roll;   // the part of a turn by which it also rolls
    std::uint16_t wreck_spin;  // at most
    std::uint16_t push_rate;   // how fast it is pulled into its place in a formation
    char cockpit_name[9];
    std::uint8_t bank_kind[2], bank_first_gun[2], bank_last_gun[2], bank_guns[2];
    std::uint8_t bank_mode[2];  // BankMode
    std::uint8_t launcher_kind[2], launcher_first[2], launcher_last[2], launcher_count[2];
    std::uint8_t warheads_per_hardpoint[2];
    std::uint8_t countermeasure_load;

    // From the model.
    std::array<GunMount, kHardpoints> guns;
    std::int16_t eye_offset[2];  // height, depth
    DockPoints dock_points;
    Vector32 hangar_point, hangar_exit;  // places like those of guns
    // Formations are spaced by these sizes, halved `size_shift` times until they are small.
    std::int16_t size_shift;
    std::int16_t formation_size[3];  // width, height, length
};
extern std::array<CraftTypeRecord, kCraftTypes> craft_types;

std::uint8_t GetCraftTypeRow(int object_type);
inline const CraftTypeRecord& GetCraftType(const CraftRecord& craft)
{
    return craft_types[craft.craft_type];
}

struct CraftPerformance {
    int object_class;
    int speed, acceleration, turning;
    int shield, hull;
    int lasers, ion_guns, warheads;
};
std::optional<CraftPerformance> GetCraftPerformance(int object_type);

int CountFrames(const std::uint16_t* sequence);  // without the mark of its end

// The fires on a damaged hull: one sequence, stepped by each craft for itself.
extern const std::uint16_t* const hull_fire_sequence;

// The Tovan fighters have cockpits and warning sounds of their own.
constexpr bool IsTovanFighter(int object_type)
{
    return (object_type >= kHackle && object_type <= kSwivel) || object_type == kFid;
}

// The codes of mission files. 0: no such craft, no warhead.
constexpr int kCraftCodes = 96, kWarheadCodes = 11, kBeamCodes = 5;
int GetTypeOfCraftCode(int craft_code);
int GetSubstituteCraftCode(int craft_code);  // the similar craft of the other faction; 0 none
bool IsTovanCraftCode(int craft_code);
bool CanCarryBeam(int craft_code);
int GetTypeOfWarheadCode(int warhead_code);
std::uint16_t GetLoadOfWarheadCode(int warhead_code);  // fraction of the full load

std::uint8_t GetComponentStrength(int object_type, int component_type);  // when new
// Returns the components that a station lacks from the start. Its beam code says how damaged it is.
std::span<const std::uint8_t> GetMissingComponents(int object_type, int beam_code);

// By the rank of a computer pilot.
constexpr std::array<std::uint16_t, kAiRanks> kSkills = {0, 16384, 32768, 49152, 65535, 65535};
constexpr std::array<int, kAiRanks> kDecisionPeriods = {3 * kTicksPerSecond, 2 * kTicksPerSecond,
                                                        kTicksPerSecond,     kTicksPerSecond / 2,
                                                        kTicksPerSecond / 4, kTicksPerSecond / 8};

// Puts the tables back to what data/ says. What the mission has marked and the models have added is
// gone then; only the loaded graphics stay.
void ResetTypeTables();
// type_geometry.cpp: Fills in sizes, guns, eye, docking and hangar points from the models that are
// loaded.
void DeriveTypeGeometry();
