#pragma once
#include <new>
#include <utility>

/// Its memory waits for the next of its kind: what comes from a pool of objects enters the physics without allocating.
template <class T>
class pooled {
public:
    static void* operator new(std::size_t size) {
        return freeList_ ? std::exchange(freeList_, *static_cast<void**>(freeList_)) : ::operator new(size);
    }

    static void operator delete(void* p) { *static_cast<void**>(p) = std::exchange(freeList_, p); }

private:
    static inline void* freeList_ = nullptr;
};
