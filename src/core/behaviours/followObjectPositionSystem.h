#pragma once
#include "platform/scene/component.h"

/// Takes the place of another object, in every physics step.
class followObjectPositionSystem : public component {
public:
    bool followObjectActive = true;
    ref<transform> objectToFollow;
    bool followPosition = true;
    bool followRotation = true;
    ref<transform> mainTransform;        ///< What is moved; its own object when empty.
    bool objectToFollowLocated = false;  ///< There was one to follow at the start.
    bool initialized = false;
    bool showDebugPrint = false;

    void setFollowObjectActiveState(bool state) { followObjectActive = state; }

    void setEnabledState(bool state) { setEnabled(state); }

    void setObjectToFollowFromEditor(ref<transform> newObject) { objectToFollow = newObject; }

protected:
    void start() override;

    void step() override { follow(); }

    void follow();
};
