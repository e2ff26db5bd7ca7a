#pragma once
#include "platform/expects.h"
#include <vector>

/// Walks a list as it is now while callbacks change it, without allocating: the entries stand on a shared stack.
/// What they point to must outlive the walk; objects and components do until the frame ends.
template <class T>
class listSnapshot {
public:
    explicit listSnapshot(const std::vector<T*>& list) : begin_(stack().size()), count_(list.size()) {
        stack().insert(stack().end(), list.begin(), list.end());
    }

    /// Of those at the indices for which `accepts` answers true.
    template <class F>
    listSnapshot(const std::vector<T*>& list, F&& accepts) : begin_(stack().size()) {
        for (std::size_t i = 0; i < list.size(); ++i)
            if (accepts(i)) stack().push_back(list[i]);
        count_ = stack().size() - begin_;
    }

    ~listSnapshot() {
        expects(stack().size() == begin_ + count_, "walks over snapshots end in the reverse order, none in a routine that waits");
        stack().resize(begin_);
    }

    listSnapshot(const listSnapshot&) = delete;

    std::size_t size() const { return count_; }

    T& operator[](std::size_t i) const {
        expects(i < count_, "a walk stays inside its own snapshot");
        return *stack()[begin_ + i];
    }

private:
    static std::vector<T*>& stack() {
        static std::vector<T*> s;
        return s;
    }

    std::size_t begin_, count_ = 0;
};
