// Where 2-D drawing of the flight goes: the flight's picture, or a panel's own buffer. All colours
// are indexes of the game palette; on a 16-bit target they become 5-6-5 pixels by the palette as it
// is now. There is one current target; whoever draws elsewhere puts the old one back
// (DrawTargetScope).
#pragma once

#include <cstddef>
#include <cstdint>

struct DrawTarget {
    std::uint8_t* base = nullptr;  // pixel (0, 0)
    int width = 0, height = 0;
    int pitch = 0;  // bytes
    int bytes_per_pixel = 1;

    std::uint8_t* Row(int y) const { return base + static_cast<std::ptrdiff_t>(y) * pitch; }
    std::uint8_t* At(int x, int y) const { return Row(y) + x * bytes_per_pixel; }
};
extern DrawTarget draw_target;

class DrawTargetScope {
public:
    explicit DrawTargetScope(const DrawTarget& target) : saved_(draw_target)
    {
        draw_target = target;
    }
    ~DrawTargetScope() { draw_target = saved_; }
    DrawTargetScope(const DrawTargetScope&) = delete;
    DrawTargetScope& operator=(const DrawTargetScope&) = delete;

private:
    DrawTarget saved_;
};

// The pictures of a flight: the scene is drawn into the back buffer, the cockpit over a copy of it.
enum class FlightBuffer { Back, View };
// Selects one of them and makes it the draw target until the matching unlock; locks nest.
void LockDrawBuffer(FlightBuffer buffer = FlightBuffer::Back);
void UnlockDrawBuffer();

class DrawBufferLock {
public:
    explicit DrawBufferLock(FlightBuffer buffer = FlightBuffer::Back) { LockDrawBuffer(buffer); }
    ~DrawBufferLock() { UnlockDrawBuffer(); }
    DrawBufferLock(const DrawBufferLock&) = delete;
    DrawBufferLock& operator=(const DrawBufferLock&) = delete;
};
