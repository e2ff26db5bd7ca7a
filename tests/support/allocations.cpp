#include "tests/support/allocations.h"
#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<long> taken;

long allocations() { return taken; }

#ifndef __SANITIZE_ADDRESS__  // which keeps books of its own
void* operator new(std::size_t size) {
    ++taken;
    if (void* p = std::malloc(size ? size : 1)) return p;
    throw std::bad_alloc();
}

void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++taken;
    return std::malloc(size ? size : 1);
}

void* operator new(std::size_t size, std::align_val_t to) {
    ++taken;
    const auto line = static_cast<std::size_t>(to);
    if (void* p = std::aligned_alloc(line, (size + line - 1) / line * line)) return p;
    throw std::bad_alloc();
}

void operator delete(void* p) noexcept { std::free(p); }

void operator delete(void* p, std::size_t) noexcept { std::free(p); }

void operator delete(void* p, std::align_val_t) noexcept { std::free(p); }

void operator delete(void* p, std::size_t, std::align_val_t) noexcept { std::free(p); }
#endif
