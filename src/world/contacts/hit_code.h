// The result of every test for a hit. It decides which part is damaged.
#pragma once

// What was hit: component + 1, 0xffff the object without a component, 0 nothing.
using HitCode = int;
constexpr HitCode kNoComponentHit = 0xffff;
