#include "base/handles.h"

#include <algorithm>
#include <vector>

#include "base/reports.h"

namespace {

struct HandleEntry {
    std::shared_ptr<void> object;  // the only owner: it knows how to destroy any type
    const std::type_info* type = nullptr;
};

// Entry n has handle n + 1. The table grows up to the highest handle that was in use.
struct HandleTable {
    std::vector<HandleEntry> entries;
    std::size_t first_free = 0;  // no entry before this one is free

    HandleEntry* Find(Handle handle)
    {
        return handle != kNoHandle && handle <= entries.size() ? &entries[handle - 1] : nullptr;
    }
};
HandleTable table;

}  // namespace

Handle AllocHandle(std::shared_ptr<void> object, const std::type_info& type)
{
    std::size_t& place = table.first_free;
    while (place < table.entries.size() && table.entries[place].object) ++place;
    if (!object || place == kHandles) return kNoHandle;
    if (place == table.entries.size()) table.entries.emplace_back();
    table.entries[place] = {std::move(object), &type};
    return static_cast<Handle>(place + 1);
}

Handle RequireHandle(Handle handle)
{
    if (handle == kNoHandle) FatalError(FatalText::Memory);
    return handle;
}

void FreeHandle(Handle handle)
{
    HandleEntry* entry = table.Find(handle);
    if (!entry) return;
    *entry = {};
    table.first_free = std::min<std::size_t>(table.first_free, handle - 1);
}

void* DerefHandle(Handle handle, const std::type_info& type)
{
    const HandleEntry* entry = table.Find(handle);
    return entry && entry->object && *entry->type == type ? entry->object.get() : nullptr;
}
