#pragma once
#include "platform/scene/component.h"

/// A shot on its way.
class projectileSystem : public component {};
