// Explosions, debris and fires are pictures. They are queued while the scene is put together, and
// drawn after its faces, the farthest first.
#pragma once

#include <cstdint>

#include "render/sprites.h"
#include "scene/object_view.h"

// A word of an animation sequence names a part of a model below kFirstSprite, a picture of a type
// from there on, and nothing to draw from kFirstControl on.
constexpr std::uint16_t kFirstSprite = 0x8000, kFirstControl = 0xff00;
constexpr bool IsSprite(std::uint16_t picture)
{
    return picture >= kFirstSprite && picture < kFirstControl;
}

void AddObjectSprite(const ObjectView& view);  // Adds what the object's sequence shows now.
// Queues a fire for each fuselage that a craft still has, all of them in the craft's middle.
void QueueHullFires(const ObjectView& view);

// Returns the angle by which a picture must be turned to the left to roll with its object.
std::uint16_t GetScreenAngle(const CameraRows& axes);

void QueueSprite(std::uint16_t picture, const Vector32& place, std::uint16_t angle,
                 int scale = kNaturalScale, std::uint8_t opacity = 255);
void ClearSpriteQueue();
void FlushSpriteQueue();

// Draws the first picture of a type at once, as large as it is painted and behind everything.
void DrawTypeSprite(int type, int x, int y, std::uint16_t angle);
