#pragma once
#include "platform/scene/component.h"

/// Admits its object to gravity zones that take marked objects only.
class objectToUseArtificialGravitySystem : public component {};
