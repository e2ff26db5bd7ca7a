#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

/// Turns by steps, with a rest after each.
class rotatingPlatform : public component {
public:
    bool rotationActive = true;                  ///< One step follows the other.
    float rotationSpeed = 0, rotationDelay = 0;  ///< Seconds: of a step, of a rest.
    float rotationAmount = 0;                    ///< Degrees a step.
    vector3 rotationAxis;                        ///< Local.

    void rotatePlatform() { rotationRoutine = rotatePlatformRoutine(); }

    void stopRotationRoutine();
    void setRotationActiveState(bool state);

protected:
    void switchedOn() override {
        if (rotationActive) rotatePlatform();
    }

    void switchedOff() override;

private:
    routine rotatePlatformRoutine();
    routineSlot rotationRoutine;
    rotation targetRotation;  // in its parent
    bool isTurning = false;
};
