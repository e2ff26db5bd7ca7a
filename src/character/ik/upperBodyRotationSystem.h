#pragma once
#include "platform/scene/component.h"

/// Turns the upper body toward where its character aims.
class upperBodyRotationSystem : public component {
public:
    float horizontalBendingMultiplier = 1, verticalBendingMultiplier = 1;

    void enableOrDisableIKUpperBody(bool state);
    void setCurrentBodyRotation(float newValue);       ///< Degrees that it is turned beside its aim.
    void setOriginalHorizontalBendingMultiplier();
    void setOriginalVerticalBendingMultiplier();
};
