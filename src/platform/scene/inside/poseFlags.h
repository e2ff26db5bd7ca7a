#pragma once
#include <cstdint>
#include <cstring>
#include <vector>

class transform;

/// Whether poses still hold, and who watches them, for a whole tree: a byte for each transform, each before those below
/// it. So a move that makes a hundred poses stale touches two or three cache lines, and not a hundred objects.
class poseFlags {
public:
    static constexpr std::uint8_t fresh = 0x80;  ///< The other bits: the systems that watch it.

    explicit poseFlags(std::vector<transform*> tree) : transforms_(std::move(tree)), flags_(transforms_.size()) {}

    std::uint8_t* at(std::size_t index) { return &flags_[index]; }

    void addReference() { ++referenceCount_; }

    void releaseReference() {
        if (!--referenceCount_) delete this;
    }

    transform& ownerOf(const std::uint8_t* flags) const { return *transforms_[flags - flags_.data()]; }

    /// Clears `fresh` in so many bytes from there. Calls `notify(flags)` for those that had it and are watched.
    template <class F>
    static void invalidate(std::uint8_t* first, std::size_t count, F&& notify) {
        constexpr std::uint64_t freshMask = 0x8080808080808080;
        const auto invalidateEach = [&notify](std::uint8_t* from, std::size_t n) {
            for (std::size_t i = 0; i < n; ++i)
                if (from[i] & fresh)
                    if (from[i] &= fresh - 1) notify(from + i);
        };
        for (; count >= 8; first += 8, count -= 8) {
            std::uint64_t eight;
            std::memcpy(&eight, first, 8);
            if (eight & freshMask) invalidateEach(first, 8);
        }
        invalidateEach(first, count);
    }

private:
    std::vector<transform*> transforms_;  // who is gone has no flags left
    std::vector<std::uint8_t> flags_;
    int referenceCount_ = 0;
};
