#pragma once
#include "platform/scene/component.h"

/// Fists and feet.
class closeCombatSystem : public component {};
