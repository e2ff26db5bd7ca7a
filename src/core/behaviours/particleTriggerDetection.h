#pragma once
#include "platform/scene/component.h"

/// Marks an object whose particles pass through triggers; it does nothing itself.
class particleTriggerDetection : public component {};
