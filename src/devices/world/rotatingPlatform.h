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

    void stopRotationRoutine() { rotationRoutine.stop(); }

    void setRotationActiveState(bool state);

protected:
    void switchedOn() override {
        if (rotationActive || isStepCutShort) rotatePlatform();
    }

    void switchedOff() override {
        isStepCutShort = rotationRoutine.running() && stepFraction > 0;
        stopRotationRoutine();
    }

private:
    routine rotatePlatformRoutine();
    routineSlot rotationRoutine;
    rotation stepStart;      // in its parent
    float stepFraction = 0;  // how much of a step is done
    bool isStepCutShort = false;
};
