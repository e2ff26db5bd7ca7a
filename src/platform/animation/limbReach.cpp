/*
 * Passes one limb's goal to the animator on each IK pass: the target's position and weight and,
 * where set, a bend hint and the target's rotation with the same weight.
 */
#include "platform/animation/limbReach.h"
#include "platform/animation/animator.h"

void limbReach::ikPass() {
    if (!target || !isEnabled()) return;
    if (!animator_) animator_ = object().get<animator>();
    if (!animator_) return;
    animator_->setIkPosition(limb, target->position());
    animator_->setIkPositionWeight(limb, weight);
    if (bend) animator_->setIkHint(static_cast<ikHint>(limb), bend->position(), weight);  // both name the same limbs in the same order
    if (!turnsToo) return;
    animator_->setIkRotation(limb, target->rotation());
    animator_->setIkRotationWeight(limb, weight);
}
