#pragma once
#include "platform/scene/component.h"

/// A thing that can be carried in the hands.
class grabPhysicalObjectSystem : public component {
public:
    void setCurrentPlayer(ref<sceneObject> newPlayer);
};
