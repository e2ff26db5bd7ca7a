#pragma once

#ifdef __APPLE__
#include <TargetConditionals.h>
inline constexpr bool onIPhone = TARGET_OS_IPHONE;
#else
inline constexpr bool onIPhone = false;
#endif
