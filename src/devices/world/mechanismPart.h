#pragma once
#include "platform/scene/component.h"

class electronicDevice;

/// Turns a rotor. With a gear it waits until somebody has turned that one into line with it: then both run, and its own
/// device is unlocked.
class mechanismPart : public component {
public:
    bool enableRotation = false;
    int mechanimType = 0;      ///< 0: a rotor alone, 1: with a gear.
    vector3 rotateDirection;   ///< About which of the rotor's axes.
    float rotationSpeed = 10;  ///< Degrees a second.
    ref<sceneObject> rotor, gear;
    bool gearActivated = false;        ///< The gear can be turned, and is waited for.
    bool rotatoryGearEngaged = false;  ///< It runs.
    ref<electronicDevice> electronicDeviceManager;

    void setVelocity(float v) { rotationSpeed = v; }

    void setEnableRotationState(bool state) { enableRotation = state; }

    void setGearActivatedState(bool state);  ///< The gear sits: from now on hands turn it.

protected:
    void start() override;
    void frame() override;

private:
    void turnRotor();
    void engage();
};
