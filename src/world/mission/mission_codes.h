// The codes of mission files: kinds of missions, sides, triggers and goals, reasons to give up.
#pragma once

#include <cstdint>

struct MissionStyle {  // the header's game type
    enum Code : std::uint8_t { Training = 0, Course = 1, Melee = 2, Campaign = 3, Combat = 4 };
};

// Of a flight group or a player. The first two are the Faction codes of pilots (pilot_record.h); a
// mission names the others itself.
struct Side {
    enum Code : std::uint8_t { Tovan = 0, Kelmarin = 1, Blue = 2, Yellow = 3, Red = 4, Purple = 5 };
};

struct ChoiceMode {  // which other craft a group offers its player
    enum Code : std::uint8_t { Fixed = 0, Any = 1, Tovan = 2, Kelmarin = 3, List = 4 };
};

// What must have happened to craft, unless the comment says otherwise.
struct Condition {
    enum Code : std::uint8_t {
        Always = 0,
        Arrived = 1,
        Destroyed = 2,
        Attacked = 3,
        Captured = 4,
        Identified = 5,
        Boarded = 6,
        HasBoarded = 7,
        Disabled = 8,
        Survives = 9,
        None = 10,  // no trigger
        Finished = 12,
        Won = 13,  // a team
        Lost = 14,
        BonusLost = 17,
        AnyBonusLost = 18,
        CalledHelp = 20,
        ShieldsOut = 21,
        HullHalf = 22,
        WarheadsOut = 23,
        LasersOut = 24,
        NotArrived = 25,
        NotAttacked = 26,
        NotDisabled = 27,
        NotCaptured = 28,
        NotIdentified = 29,
        DockedWith = 30,
        NotBoarded = 31,
        Docking = 32,
        HasNotBoarded = 33,
        ShieldsHalf = 34,
        ShieldsQuarter = 35,
        HullQuarter = 36,
        HullThreeQuarters = 37,
        Impossible = 38,
        Counts = 39,  // no trigger of its own: says whose deeds the first of the pair counts
        Flown = 41,   // by players
        Unflown = 42,
        Gone = 43,   // home or destroyed
        Taken = 44,  // captured, and gone with the captors
        Failed = 45,
        CarriedOff = 46,
    };
};
// Each has its rule in world/scoring/triggers.cpp and its phrases in section 5 of data/strings.txt.
constexpr int kConditions = 47;

struct TargetKind {
    enum Code : std::uint8_t {
        None = 0,
        Group = 1,
        Craft = 2,  // the target of these three is a craft code - 1: its type, its class, its kind
        Class = 3,
        ObjectKind = 4,
        Side = 5,
        Order = 6,
        State = 7,
        GroupCategory = 8,
        Rank = 9,
        Status = 10,
        Everything = 11,
        Team = 12,
        Player = 13,
        Before = 14,  // a mission time, in units of 5 seconds
        NotGroup = 15,
        NotCraft = 16,
        NotClass = 17,
        NotObjectKind = 18,
        NotSide = 19,
        NotGroupCategory = 20,
        NotTeam = 21,
        NotPlayer = 22,
        Pool = 23,
        NotPool = 24,
    };
};

struct ObjectState {  // the targets of TargetKind::State
    enum Code : std::uint8_t {
        Captured,
        Identified,
        Boarded,
        HasBoarded,
        Disabled,
        Attacked,
        Damaged,
        Special,
        NotSpecial,
        PlayerFlown,
        ComputerFlown,
        NotAttacked,
        Working,
        NotCaptured,
        NotIdentified,
        NotBoarded = 16,
        HasNotBoarded = 18,
        HullQuarter = 22,
        HullHalf,
        HullThreeQuarters,
        WarheadsOut,
    };
};

struct Amount {
    enum Code : std::uint8_t {
        All = 0,
        ThreeQuarters = 1,
        Half = 2,
        Quarter = 3,
        Any = 4,
        AllButOne = 5,
        Special = 6,
        AllButSpecial = 7,
        AllArrived = 10,
        ThreeQuartersArrived = 11,
        HalfArrived = 12,
        QuarterArrived = 13,
        AnyOther = 14,
        AllButOneArrived = 15,
        TwoThirds = 16,
        Third = 17,
        Each = 18,  // bonus goals of groups, paid for every craft
        EachSpecial = 19,
    };
};

// When the craft of a flight group give up and fly home.
struct Abort {
    enum Code : std::uint8_t {
        Never,
        ShieldsOut,
        LasersOut,
        WarheadsOut,
        HullHalf,
        Attacked,
        ShieldsHalf,
        ShieldsQuarter,
        HullQuarter,
        HullThreeQuarters,
    };
};
