#include "platform/animation/limbReach.h"
#include "platform/animation/animator.h"

void limbReach::ikPass() {
    if (!target || !isEnabled()) return;
    if (!body_) body_ = object().get<animator>();
    if (!body_) return;
    body_->setIkPosition(limb, target->position());
    body_->setIkPositionWeight(limb, weight);
    if (bend) body_->setIkHint(static_cast<ikHint>(limb), bend->position(), weight);        // both name the same limbs in the same order
    if (!turnsToo) return;
    body_->setIkRotation(limb, target->rotation());
    body_->setIkRotationWeight(limb, weight);
}
