#pragma once
#include "platform/scene/component.h"

/// Turns a beam that reaches it into one of its own colour, which goes on behind it and can be thrown on again.
class refractionCube : public component {
public:
    color refractionCubeColor;
    ref<sceneObject> cubeLaserDeviceSceneObject;     ///< Its own emitter, asleep at first; by default its first child.
    ref<sceneObject> cubeLaserConnectorSceneObject;  ///< That one's connector.
    bool refractingLaser = false;

    void setRefractingLaserState(bool state) { refractingLaser = state; }

    bool isRefracting() const { return refractingLaser; }

protected:
    void start() override;
};
