#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/scene/component.h"

class animator;

/// Keeps a hand or a foot of its object's animator at another object, as far as the limb reaches.
class limbReach : public component {
public:
    ikGoal limb = ikGoal::rightHand;
    ref<transform> target;  ///< None: the limb is free.
    ref<transform> bend;    ///< The elbow or knee points there; none: as the clips have it.
    float weight = 1;
    bool turnsToo = false;  ///< The hand or foot takes the target's rotation as well.

private:
    void ikPass() override;
    ref<animator> animator_;
};
