#pragma once
#include "platform/scene/component.h"

/// Marks a waypoint; it does nothing.
class WaypointSystem : public component {};
