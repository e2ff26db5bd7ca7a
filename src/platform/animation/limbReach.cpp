#include "platform/animation/limbReach.h"
#include "platform/animation/animator.h"
#include "platform/scene/sceneObject.h"

void limbReach::ikPass() {
    const auto body = object().get<animator>();
    if (!body || !target || !isEnabled()) return;
    body->setIkPosition(limb, target->position());
    body->setIkPositionWeight(limb, weight);
    if (!turnsToo) return;
    body->setIkRotation(limb, target->rotation());
    body->setIkRotationWeight(limb, weight);
}
