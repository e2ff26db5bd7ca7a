#pragma once
#include "platform/scene/sceneObject.h"

/// Holds an object's rotation in the world, whatever its parent does.
class setFixedRotation : public component {
public:
    vector3 rotationValue;  ///< Degrees.

protected:
    void frame() override { object().transform.setEulerAngles(rotationValue); }
};
