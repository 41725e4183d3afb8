// The result of every test for a hit. It decides which part is damaged.
#pragma once

// What was hit: component + 1, or kHitAsWhole if no component is known; 0: nothing.
using HitCode = int;
constexpr HitCode kHitAsWhole = 0xffff;
