#pragma once
#include "platform/input/devices.h"

/// For a moment after a scene has begun: whether this key was pressed just before. A hasty second press was meant for the menu.
bool isPressFromLastScene(keyCode);
