// The handle table: small numbers that stand for what a flight loads, such as models and image
// sets. Several records may hold the same handle, and one of them frees it. An object never moves,
// so its address is good until then. Only the main thread uses the table.
#pragma once

#include <cstdint>
#include <memory>
#include <typeinfo>

using Handle = std::uint16_t;  // 1 to kHandles
constexpr Handle kNoHandle = 0;
constexpr int kHandles = 32768;

// The table owns the object from now on. Returns the lowest free handle; kNoHandle when no handle
// is free or the object is null.
Handle AllocHandle(std::shared_ptr<void> object, const std::type_info& type);
template <class T>
Handle AllocHandle(std::unique_ptr<T> object)
{
    return AllocHandle(std::move(object), typeid(T));
}

// Ends the program with the fatal text about memory when an allocation has failed.
Handle RequireHandle(Handle handle);

// Destroys the object. kNoHandle and a free handle change nothing.
void FreeHandle(Handle handle);

// Returns null for kNoHandle, for a free handle and for an object of another type.
void* DerefHandle(Handle handle, const std::type_info& type);
template <class T>
T* DerefHandle(Handle handle)
{
    return static_cast<T*>(DerefHandle(handle, typeid(T)));
}
