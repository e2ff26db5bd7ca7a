#pragma once
#include "platform/expects.h"
#include <new>
#include <utility>

/// Its memory waits for the next of its kind: what comes from a pool of objects enters the physics without allocating. Builds that
/// check let go of it, so that the sanitizer sees who still uses it.
template <class T>
class pooled {
public:
    static void* operator new(std::size_t size) {
        return freeList_ && !checksPromises ? std::exchange(freeList_, *static_cast<void**>(freeList_)) : ::operator new(size);
    }

    static void operator delete(void* p) {
        if constexpr (checksPromises) ::operator delete(p);
        else *static_cast<void**>(p) = std::exchange(freeList_, p);
    }

private:
    static inline void* freeList_ = nullptr;
};
