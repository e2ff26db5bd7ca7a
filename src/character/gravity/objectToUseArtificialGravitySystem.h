#pragma once
#include "platform/scene/component.h"

/// Lets in its object where a gravity zone takes marked ones only. Projectiles need it for any zone.
class objectToUseArtificialGravitySystem : public component {};
