#include "platform/expects.h"
#include <cstdio>
#include <cstdlib>

void endForBrokenPromise(const char* file, int line, const char* promise) {
    std::fflush(stdout);  // what led to it comes first
    std::fprintf(stderr, "%s:%d: broken promise: %s\n", file, line, promise);
    std::abort();
}
