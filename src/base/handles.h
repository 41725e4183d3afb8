// Numbers for things that records refer to by 16 bits: 1 to 32768, 0 for none. The lowest free
// number is given out first.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

template <class T>
class HandleTable {
public:
    static constexpr std::size_t kMost = 32768;

    std::uint16_t Add(std::unique_ptr<T> thing)  // 0 when the table is full
    {
        while (next_free_ < things_.size() && things_[next_free_]) ++next_free_;
        if (next_free_ == kMost) return 0;
        if (next_free_ == things_.size()) things_.emplace_back();
        things_[next_free_] = std::move(thing);
        return static_cast<std::uint16_t>(++next_free_);
    }
    T* Get(std::uint16_t handle) const
    {
        return handle - 1u < things_.size() ? things_[handle - 1u].get() : nullptr;
    }
    void Free(std::uint16_t handle)
    {
        if (handle - 1u >= things_.size()) return;
        things_[handle - 1u].reset();
        next_free_ = std::min<std::size_t>(next_free_, handle - 1u);
    }

private:
    std::vector<std::unique_ptr<T>> things_;
    std::size_t next_free_ = 0;
};
