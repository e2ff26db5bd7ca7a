#pragma once
#include "platform/scene/component.h"

/// On an object that somebody holds.
class grabbedObjectState : public component {
public:
    ref<sceneObject> currentHolder;
};
