// A queue that keeps the elements which have left it and hands them out again, with the memory that
// they own. Once it has grown to its load, it allocates nothing.
#pragma once

#include <algorithm>
#include <vector>

template <class T>
class Ring {
public:
    std::size_t Size() const { return size_; }
    T& operator[](std::size_t index) { return elements_[(first_ + index) % elements_.size()]; }

    // Appends an element and returns it. It still holds what an earlier one held.
    T& Push()
    {
        if (size_ == elements_.size()) {
            std::rotate(elements_.begin(), elements_.begin() + static_cast<std::ptrdiff_t>(first_),
                        elements_.end());
            first_ = 0;
            elements_.resize(2 * size_ + 1);
        }
        return (*this)[size_++];
    }
    void Pop()
    {
        first_ = (first_ + 1) % elements_.size();
        --size_;
    }

private:
    std::vector<T> elements_;
    std::size_t first_ = 0, size_ = 0;
};
