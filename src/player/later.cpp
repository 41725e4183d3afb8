// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "player/camera.h"
#include "player/player.h"

// The linker prefers an ordinary definition to a weak one when the name and the parameter types
// agree. An overload with other parameters leaves the weak one in use.
[[gnu::weak]] void UpdatePlayer(int) {}
[[gnu::weak]] int FindNearestTarget(int)
{
    // Empty braces give 0, false or a default TargetView, so that a caller gets a defined value.
    return {};
}
[[gnu::weak]] void SetPlayerTarget(int, int) {}
[[gnu::weak]] void ValidatePlayerTarget(int) {}
[[gnu::weak]] void ValidateAllTargets() {}
[[gnu::weak]] bool IsUntargetable(int)
{
    return {};
}
[[gnu::weak]] std::uint32_t GetDistanceToObject(int, int)
{
    return {};
}
[[gnu::weak]] std::uint32_t GetObjectDistance(int, int, int)
{
    return {};
}
[[gnu::weak]] std::int32_t GetObjectRadius(int)
{
    return {};
}
[[gnu::weak]] TargetView CheckTargetInView(int, bool, int)
{
    return {};
}
[[gnu::weak]] bool IsFirstComponentOfKind(int, int)
{
    return {};
}
[[gnu::weak]] int FindAttacker(int, int)
{
    return {};
}
[[gnu::weak]] void KillPlayer(int, int, int) {}
[[gnu::weak]] void RetirePlayer(int) {}
[[gnu::weak]] bool PlayerHasCraftLeft(int)
{
    return {};
}
[[gnu::weak]] void CheckPlayersForRespawn() {}
[[gnu::weak]] void UpdatePlayerHyperspaceExit(int) {}
[[gnu::weak]] void ResetPlayerView(int, int) {}
[[gnu::weak]] void PlaceCamera(int) {}
[[gnu::weak]] bool SetPlayerView(int, int)
{
    return {};
}
[[gnu::weak]] void UpdateMapCamera(int) {}
// Takes three numbers, and so is a different function from the RotateMapView in map_camera.cpp,
// which takes a PlayerRecord.
[[gnu::weak]] void RotateMapView(int, int, int) {}
[[gnu::weak]] int FindNearestInView(int)
{
    return {};
}
[[gnu::weak]] void LookAtObject(int, int) {}
