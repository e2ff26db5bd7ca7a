/*
 * Turns its object back to the identity rotation when asked.
 */
#pragma once
#include "platform/scene/sceneObject.h"

class simpleSetQuaternionRotation : public component {
public:
    void resetRotation() { object().transform.setRotation(rotation::identity); }
};
