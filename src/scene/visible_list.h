// The objects that a view shows, sorted by depth into the order in which they are drawn.
#pragma once

#include <algorithm>
#include <array>
#include <functional>

struct VisibleObject {
    int depth, row;
    int number;  // how many objects were added before this one
};

class VisibleList {
public:
    void Clear() { count_ = 0; }
    void Add(int row, int depth)  // A full list drops the object.
    {
        if (count_ < kMost) objects_[count_] = {depth, row, count_}, ++count_;
    }
    // Of equally far objects, the one added last comes first.
    void SortVisibleList() { Sort(std::less<int>()); }        // the nearest first
    void SortVisibleListAlt() { Sort(std::greater<int>()); }  // the farthest first

    const VisibleObject* begin() const { return objects_.data(); }
    const VisibleObject* end() const { return begin() + count_; }

private:
    static constexpr int kMost = 296;

    template <class Comes>
    void Sort(Comes comes_before)
    {
        std::sort(objects_.data(), objects_.data() + count_, [&](const auto& a, const auto& b) {
            return a.depth != b.depth ? comes_before(a.depth, b.depth) : a.number > b.number;
        });
    }

    std::array<VisibleObject, kMost> objects_;
    int count_ = 0;
};
