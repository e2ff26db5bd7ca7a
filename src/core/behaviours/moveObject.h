#pragma once
#include "platform/scene/component.h"

/// Swings an object to and fro about its place.
class moveObject : public component {
public:
    float speed = 0;                  ///< Radians a second: 2π swings once a second.
    float moveAmount = 0;             ///< Metres from end to end.
    vector3 direction = vector3::up;  ///< In the object's axes.
    vector3 originalPosition;         ///< Where it stood at the start.
    bool movementEnabled = true;
    bool useLocalPosition = false;  ///< Swing in the parent's space, along the three vectors below.
    ref<transform> mainTransform;
    vector3 vectorRight = vector3::right, vectorUp = vector3::up, vectorForward = vector3::forward;

    void enableMovement() { movementEnabled = true; }

    void disableMovement() { movementEnabled = false; }

    void setMovementEnabledState(bool state) { movementEnabled = state; }

    void changeMovementEnabledState() { movementEnabled = !movementEnabled; }

protected:
    void start() override;
    void step() override;   // where a body swings
    void frame() override;  // where none does

private:
    void updatePosition(double time);
};
