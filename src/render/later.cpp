// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "render/draw_target.h"

[[gnu::weak]] DrawTarget draw_target;
[[gnu::weak]] void LockDrawBuffer(FlightBuffer) {}
[[gnu::weak]] void UnlockDrawBuffer() {}
