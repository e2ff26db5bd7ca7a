#pragma once
#include "platform/input/devices.h"

/// Hasty hands press twice what chose something in a menu. For a moment after a scene has come, this is so for what was pressed just before.
bool isLeftoverPress(keyCode);
