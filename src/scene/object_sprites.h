// Explosions, debris and fires are pictures. They are queued while the scene is put together, and
// drawn after its faces, the farthest first.
#pragma once

#include <cstdint>

#include "render/sprites.h"
#include "scene/object_view.h"

// What an animation sequence shows: a part of a model below kFirstSprite, a picture of a type from
// there on, nothing from kFirstControl on.
constexpr std::uint16_t kFirstSprite = 0x8000, kFirstControl = 0xff00;
constexpr bool IsSprite(std::uint16_t picture)
{
    return picture >= kFirstSprite && picture < kFirstControl;
}

void AddObjectSprite(const ObjectView& view);        // what its sequence shows now
void AddObjectLightSprites(const ObjectView& view);  // the fires on the hull of a craft

// By how much a picture is turned to the left, so that it rolls with its object.
std::uint16_t GetScreenAngle(const CameraRows& axes);

void QueueSprite(std::uint16_t picture, const Vector32& place, std::uint16_t angle,
                 int scale = kNaturalScale, std::uint8_t opacity = 255);
void ClearSpriteQueue();
void FlushSpriteQueue();

// The first picture of a type, as large as it is painted, behind everything.
void DrawTypeSprite(int type, int x, int y, std::uint16_t angle);
