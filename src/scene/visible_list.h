// The objects that a view shows, sorted by depth into the order in which they are drawn.
#pragma once

#include <algorithm>
#include <functional>

#include "base/bounded_list.h"

struct VisibleObject {
    int depth, row;
    int number;  // how many objects were added before this one
};

class VisibleList {
public:
    void Clear() { objects_.Clear(); }
    void Add(int row, int depth)  // A full list drops the object.
    {
        objects_.Add({depth, row, static_cast<int>(objects_.size())});
    }
    // Of equally far objects, the one added last comes first.
    void SortNearestFirst() { Sort(std::less<int>()); }
    void SortFarthestFirst() { Sort(std::greater<int>()); }

    const VisibleObject* begin() const { return objects_.begin(); }
    const VisibleObject* end() const { return objects_.end(); }

private:
    template <class Comes>
    void Sort(Comes comes_before)
    {
        std::ranges::sort(objects_, [&](const auto& a, const auto& b) {
            return a.depth != b.depth ? comes_before(a.depth, b.depth) : a.number > b.number;
        });
    }

    BoundedList<VisibleObject, 296> objects_;
};
