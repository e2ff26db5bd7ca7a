#pragma once

// What the engine relies on, where a broken promise would show only later, and elsewhere:
//     expects(index < count, "a walk stays inside its list");
// Debug and sanitized builds end there, with the file, the line and these words. The fast one doesn't even ask. It is for mistakes in
// the code: what a file, a player or a peer may do wrong is logged, and the game goes on.

#ifdef NDEBUG
inline constexpr bool checksPromises = false;
#else
inline constexpr bool checksPromises = true;
#endif

[[noreturn]] void endForBrokenPromise(const char* file, int line, const char* promise);

#define expects(condition, promise)                                             \
    do {                                                                        \
        if constexpr (checksPromises)                                           \
            if (!(condition)) endForBrokenPromise(__FILE__, __LINE__, promise); \
    } while (false)
