#pragma once
#include "platform/scene/sceneObject.h"

/// Each press of a button in a menu plays the menu's own sound, if it has one.
void giveButtonsSound(sceneObject& menu);
