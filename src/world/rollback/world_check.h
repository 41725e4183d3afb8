// A world that comes from another machine is checked here, once, before the simulation sees it.
#pragma once

struct World;

// Says whether every row, code and link of that world lies where the simulation will look it up.
// What a mission's worlds have in common is compared with one of our own.
bool CanBeFlown(const World& theirs, const World& own);
