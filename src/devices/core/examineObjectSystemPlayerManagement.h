#pragma once
#include "devices/core/examineObjectSystem.h"

/// A player's side of looking at things closely: passes the keys on to the thing before the eyes.
class examineObjectSystemPlayerManagement : public component {
public:
    bool examiningObject = false;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;
    ref<examineObjectSystem> currentExanimeObject;

    void setExaminingObjectState(bool state) {
        examiningObject = state;
        checkEventsOnStateChange(state);
    }

    void checkEventsOnStateChange(bool state) {
        if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
    }

    void setcurrentExanimeObject(ref<examineObjectSystem> newExamineObject) { currentExanimeObject = newExamineObject; }

    void examineObjectInputSetZoomValue(bool zoomIn) {
        if (currentExanimeObject) currentExanimeObject->inputSetZoomValue(zoomIn);
    }

    void examineObjectInputResetRotation() {
        if (currentExanimeObject) currentExanimeObject->inputResetRotation();
    }

    void examineObjectInputResetRotationAndPosition() {
        if (currentExanimeObject) currentExanimeObject->inputResetRotationAndPosition();
    }

    void examineObjectInputCancelExamine() {
        if (currentExanimeObject) currentExanimeObject->inputCancelExamine();
    }

    void examineObjectInputCheckIfMessage() {
        if (currentExanimeObject) currentExanimeObject->inputCheckIfMessage();
    }
};
