#pragma once
#include "platform/scene/component.h"

/// Admits its object to gravity zones that take marked objects only, and a projectile to all that take things.
class objectToUseArtificialGravitySystem : public component {};
