#pragma once
#include "platform/scene/component.h"

/// Brings a thing in use before the player's eyes, a note, a lock, and back to its place.
class moveDeviceToCamera : public component {
public:
    void setCurrentPlayer(ref<sceneObject> player);
    void moveCamera(bool state);
};
