// A list with a fixed room, for steps and frames, which must not allocate.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

template <class Item, std::size_t kRoom>
class BoundedList {
public:
    Item* begin() { return items_.data(); }
    Item* end() { return items_.data() + count_; }
    const Item* begin() const { return items_.data(); }
    const Item* end() const { return items_.data() + count_; }
    std::size_t size() const { return count_; }
    const Item& operator[](std::size_t place) const { return items_[place]; }
    bool IsEmpty() const { return count_ == 0; }
    bool IsFull() const { return count_ == kRoom; }

    void Clear() { count_ = 0; }
    void Add(const Item& item)  // A full list drops the item.
    {
        if (!IsFull()) items_[count_++] = item;
    }
    // Puts the item before a place of the list. A full list loses its last item.
    void Insert(Item* place, const Item& item)
    {
        if (!IsFull()) ++count_;
        if (place == end()) return;
        std::move_backward(place, end() - 1, end());
        *place = item;
    }
    void Remove(Item* place)
    {
        std::move(place + 1, end(), place);
        --count_;
    }

private:
    std::array<Item, kRoom> items_{};
    std::size_t count_ = 0;
};
