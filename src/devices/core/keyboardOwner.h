#pragma once
#include "platform/scene/ref.h"

class sceneObject;

/// Whether the keyboard is this player's. Of several it belongs to whoever plays by keys alone.
bool ownsKeyboard(const ref<sceneObject>& player);
