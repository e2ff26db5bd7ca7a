#pragma once
#include "platform/scene/component.h"

/// Marks a rig that has fixed views.
class playerCameraLockedSystem : public component {};
