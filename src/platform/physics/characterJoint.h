#pragma once
#include "platform/physics/joint.h"

/// As limbs have it: it twists about one axis and swings about the two others, each as far as it may.
class characterJoint : public joint {
public:
    vector3 axis = vector3::right;  ///< Of the twist, in its own frame.
    vector3 swingAxis = vector3::up;
    float lowTwistLimit = -20, highTwistLimit = 70;  ///< Degrees that the connected body turns, seen from here.
    float swing1Limit = 40, swing2Limit = 40;        ///< To either side; about `swingAxis`, and about what is square to both.

    void setLimits(float lowTwist, float highTwist, float swing1, float swing2);

private:
    void fillLimits(jointLimits&) const override;
};
