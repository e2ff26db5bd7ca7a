#pragma once
#include "platform/scene/component.h"

/// Keeps an object turning, and can bring it back upright.
class rotateObjects : public component {
public:
    vector3 direccion;  ///< Degrees a second about each of its own axes, times the speed.
    float speed = 1;
    bool rotationEnabled = true;
    float resetRotationSpeed = 5;  ///< Seconds that the way back takes.
    ref<transform> mainTransform;
    routineSlot rotationRoutine;

    void resetRotation();
    void setRotationEnabledState(bool state);

    void enableRotation() { setRotationEnabledState(true); }

    void disableRotation() { setRotationEnabledState(false); }

    void stopRotation() { rotationRoutine.stop(); }  ///< Stops only the way back to upright.

    void enableOrDisableRotation() { rotationEnabled = !rotationEnabled; }  ///< The way back goes on.

    void increaseRotationSpeedTenPercentage() { speed += speed * 0.1f; }

    void setNewRotationSpeed(float newValue) { speed = newValue; }

    void setRandomDirectionToCurrent();  ///< Keeps or turns round, with even chance.

protected:
    void start() override;
    void step() override;   // where a body turns
    void frame() override;  // where none does

private:
    void turn();
    routine easeToIdentity();
};
