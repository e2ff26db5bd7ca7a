#pragma once
#include "platform/physics/joint.h"

/// It slides along one axis and is pushed back to where it began, as a plate that sinks under a weight.
class springJoint : public joint {
public:
    vector3 axis = vector3::up;             ///< In its own frame.
    float lowLimit = -0.1f, highLimit = 0;  ///< Metres from where it began.
    float spring = 1000;                    ///< Newtons a metre.
    float damper = 50;                      ///< Newtons that brake each metre a second.

private:
    void fillLimits(jointLimits&) const override;
};
