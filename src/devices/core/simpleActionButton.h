#pragma once
#include "platform/scene/sceneObject.h"

/// Passes its use on to another object.
class simpleActionButton : public component {
public:
    ref<sceneObject> objectToActive;
    std::string functionName;

    void activateDevice() {
        if (objectToActive) objectToActive->send(functionName);
    }
};
