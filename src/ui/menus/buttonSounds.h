#pragma once
#include "platform/scene/sceneObject.h"

/// Each press of a button in a menu plays its owner's own sound, if he has one.
void bindClickSounds(sceneObject& menu, sceneObject& soundOwner);
