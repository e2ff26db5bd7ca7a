#pragma once
#include "platform/scene/component.h"

/// How a thing is to be held: its weight, its distance, and what happens then.
class grabObjectProperties : public component {
public:
    bool objectUsesWeight = true;
    float objectWeight = 0;  ///< Against the strength of who takes it.
    bool useExtraGrabDistance = false;
    float extraGrabDistance = 0;
    bool useEventsOnGrabObject = false, useEventsOnDropObject = false;
    event<> eventOnGrabObject, eventOnDropObject;
    bool useEventToSetPlayer = false;
    event<ref<sceneObject>> eventToSetPlayer;
    ref<collider> mainTrigger;

    float getObjectWeight() const { return objectUsesWeight ? objectWeight : 0; }

    float getExtraGrabDistance() const { return useExtraGrabDistance ? extraGrabDistance : 0; }

    void checkEventsOnGrabObject() {
        if (useEventsOnGrabObject) eventOnGrabObject();
    }

    void checkEventsOnDropObject() {
        if (useEventsOnDropObject) eventOnDropObject();
    }

    void checkEventToSetPlayer(ref<sceneObject> newPlayer) {
        if (useEventToSetPlayer) eventToSetPlayer(newPlayer);
    }

    ref<collider> getMainTrigger() const { return mainTrigger; }
};

/// Tells that a thing was taken, or let go.
class grabObjectEventSystem : public component {
public:
    bool useEventOnGrab = true, useEventOnDrop = false;
    event<> eventOnGrab, eventOnDrop;

    void callEventOnGrab() {
        if (useEventOnGrab) eventOnGrab();
    }

    void callEventOnDrop() {
        if (useEventOnDrop) eventOnDrop();
    }
};

/// On a part that stands for a whole: whoever takes hold of it has that.
class grabObjectParent : public component {
public:
    ref<sceneObject> objectToGrab;

    ref<sceneObject> getObjectToGrab() const { return objectToGrab; }
};
