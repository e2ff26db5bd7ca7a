#pragma once
#include <new>
#include <utility>

/// Its memory waits for the next of its kind: what comes from a pool of objects enters the physics without allocating.
template <class T> class recycled {
public:
    static void* operator new(std::size_t size) { return waiting_ ? std::exchange(waiting_, *static_cast<void**>(waiting_)) : ::operator new(size); }
    static void operator delete(void* p) { *static_cast<void**>(p) = std::exchange(waiting_, p); }

private:
    static inline void* waiting_ = nullptr;
};
