#pragma once
#include "platform/scene/ref.h"
#include <string>

class soundSource;

/// One of the named sounds of a character or a vehicle.
struct audioSourceInfo {
    std::string audioSourceName;
    ref<soundSource> audioSource;
};
