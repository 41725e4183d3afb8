// What a computer pilot's craft is flying between two decisions; the craft's record keeps the code.
#pragma once

#include <cstdint>

enum class Manoeuvre : std::uint8_t {
    None,
    TurnInside,
    SplitS,
    Immelmann,
    Scissors,
    Rendezvous,
    Cruise,
    HeadTowardFull,
    RunAway,
    HeadOnAttack,
    FollowLeader,
    SetUpAttack,
    Attack,
    Zoom,
    Dive,
    SplitSDive,
    SpeedAway,
    Escort,
    Board,
    AwaitBoard,
    HeadToward,
    IntoHyperspace,
    OutOfHyperspace,
    RocketAttack,
    TurnAway,
    Stop,
    OutOfHangar,
    Evasive,
    AvoidStarship,
    Wait,
    DropOff,
    Kamikaze,
    Jink,  // these two no plan can name
    SteerToTargetPoint,
};
constexpr int kManoeuvres = 34;
static_assert(static_cast<int>(Manoeuvre::SteerToTargetPoint) == kManoeuvres - 1);

// The phases of Manoeuvre::Board.
enum BoardingPhase : std::uint8_t { kApproaching, kDocking, kDocked, kLettingGo };

constexpr bool IsAttackRun(Manoeuvre manoeuvre)  // with guns or with warheads
{
    return manoeuvre == Manoeuvre::Attack || manoeuvre == Manoeuvre::RocketAttack;
}
// The phases of an attack run, and of Manoeuvre::IntoHyperspace.
enum RunPhase : std::uint8_t { kRunningIn, kTurningAway };
enum JumpPhase : std::uint8_t { kOnTheWayOut, kJumpingAway };
