#pragma once
#include "platform/scene/component.h"

/// On what a player may steer from afar.
class objectToOverrideSystem : public component {
public:
    bool canBeOverriden = true;
    ref<sceneObject> objectToOverride;  ///< What is really taken; its own object when empty.

    bool canBeOverridenActive() const { return canBeOverriden; }

    ref<sceneObject> getObjectToOverride() const { return objectToOverride; }

protected:
    void created() override {
        if (!objectToOverride) objectToOverride = &object();
    }
};
