#pragma once
#include "platform/scene/sceneObject.h"

/// Marks where a camera or a character should look on its object.
class pointToLook : public component {
public:
    ref<transform> pointToLookTransform;  ///< Its own object when empty.

    ref<transform> getPointToLookTransform() const { return pointToLookTransform; }

protected:
    void start() override {
        if (!pointToLookTransform) pointToLookTransform = &object().transform;
    }
};
