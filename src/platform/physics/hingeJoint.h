#pragma once
#include "platform/physics/joint.h"

/// It turns about one axis, as doors do.
class hingeJoint : public joint {
public:
    vector3 axis = vector3::up;  ///< In its own frame.
    bool useLimits = false;
    float lowLimit = -90, highLimit = 90;  ///< Degrees from where it began, positive as rotations are.
    float spring = 0;                      ///< Newton metres a radian that turn it back to there.
    float damper = 0;                      ///< Newton metres that brake each radian a second.

private:
    void fillLimits(jointLimits&) const override;
};
