// Rows of the object table: taking and freeing them, their rotation, their places.
#pragma once

#include <cstdint>

#include "base/matrix.h"
#include "world/records.h"

struct ModelPoint;

struct RowRange {
    int first, end;
    bool operator==(const RowRange&) const = default;
};
RowRange GetClassRows(int object_class);

// These return the first free row of the class, or of the extra rows, or kNoRow when there is none.
// The row is taken once its object has a type.
int AllocObjectSlot(int object_class);
int AllocExtraObjectSlot();
void ResetObjectExtensions();
// Makes the object in a row, with all its records, equal to another one.
void CopyObject(int row, int from);
// Returns how many of a model's components a craft's record can keep.
int CountCraftComponents(int object_type);
// Says whether the row holds a craft that is neither dying nor gone.
bool IsCraftPresent(int row);

// Returns an object's rotation, from its cached matrix when that is valid; else the cache is made
// anew.
Basis GetObjectBasis(int row);
// Works out the forward vector alone from the angles of an object, not its matrix.
void RenewForward(int row);

// These return where in the world a point of an object lies. It is given in the object's own right,
// up and forward, or in its model's axes.
Vector32 GetPlaceOn(int row, const Vector32& right_up_forward);
Vector32 GetModelPlace(int row, const ModelPoint& point);
// Returns where the object will be after so many more steps like its last one.
Vector32 GetPlaceAfter(int row, int steps);

// These turn an offset in an object's own right, up and forward into the world's axes.
Vector32 LocalToWorld(const Basis& basis, const Vector32& right_up_forward);
Vector32 ObjectLocalToWorld(int row, int right, int up, int forward);

// Returns the way to a point ahead of an object; renews its forward vector when that is stale.
Vector32 GetWayAhead(int row, std::int32_t distance);

// These turn an offset from an object out of its model's axes (x right, y toward the tail, z up)
// into the world's, and back.
Vector32 ModelToWorld(int row, const Vector32& offset);
Vector32 WorldToModel(int row, const Vector32& offset);

// Returns the place that a word names (kStartPointWord in mission_records.h).
Vector32 GetPointPosition(int word, int flight_group);

// These estimate a distance as the largest difference plus a quarter of each of the others
// (contacts/collision.cpp).
std::int32_t ApproxDistance(std::int32_t dx, std::int32_t dy, std::int32_t dz);
inline std::int32_t ApproxDistance(const Vector32& way)
{
    return ApproxDistance(way.x, way.y, way.z);
}

// Keeps the nearest of the rows that it is offered, and of equally near ones the first.
struct Nearest {
    int row = kNoRow;
    std::uint32_t distance = 0xffffffff;
    void Offer(int other, std::uint32_t other_distance)
    {
        if (other_distance >= distance) return;
        row = other;
        distance = other_distance;
    }
};
