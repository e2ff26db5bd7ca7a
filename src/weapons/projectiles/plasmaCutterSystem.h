#pragma once
#include "platform/scene/component.h"

/// Turns the rotor of a plasma cutter, which lays the cut.
class plasmaCutterSystem : public component {
public:
    ref<transform> mainRotor;
    float initialRotorRotation = 0;                    ///< Degrees, as both amounts.
    bool useFixedVerticalHorizontalRotations = false;  ///< Upright and level in turn.
    float angleRotationAmount = 0, rotationSpeed = 0, manualRotationAmount = 0;
    event<> eventOnFireWeapon, eventOnRotateWeapon;
    bool rotating = false, rotationToggleState = false;

    void firePlasmaCutter() { eventOnFireWeapon(); }

    void rotateRotorToRight() { turnBy(manualRotationAmount); }

    void rotateRotorToLeft() { turnBy(-manualRotationAmount); }

    void changeRotorRotation();
    void stopChangeRotorRotation();

protected:
    void created() override;

    void switchedOff() override { stopChangeRotorRotation(); }

private:
    void turnBy(float degrees);
    routine turnTo(float angle);
    routineSlot rotationRoutine;
};
