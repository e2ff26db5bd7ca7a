#pragma once

#ifdef __APPLE__
#include <TargetConditionals.h>
inline constexpr bool isIPhone = TARGET_OS_IPHONE;
#else
inline constexpr bool isIPhone = false;
#endif
