#pragma once
#include "platform/scene/sceneObject.h"

/// Each press of a button in `menu` plays the sound of `soundOwner`, if any.
void bindClickSounds(sceneObject& menu, sceneObject& soundOwner);
