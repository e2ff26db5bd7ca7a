#include "ai/character/LookAt.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/animation/animator.h"

namespace PlixVorhalAI {

using namespace PlixModules::PlixLoadBalancer;

void LookAt::LookAtTransform(ref<transform> value) {
    if (value == lookAtTransform) return;
    lookAtTransform = value;
    targetChanged = true;
}

void LookAt::start() {
    anim = object().get<animator>();
    if (!head && anim) head = anim->bone(bodyBone::head);
    if (head) lookAtPos = head->position() + head->forward();
}

void LookAt::switchedOn() {
    LB::Register(this, balancedCall::to<&LookAt::updateGaze>(this), LoadBalancerConfig(LoadBalancerType::EveryXFrames, 0, true));
}

void LookAt::switchedOff() { LB::Unregister(this); }

void LookAt::updateGaze(float deltaTime) {
    if (lookAtTransform && !targetChanged) lookAtPos = lookAtTransform->position();
    const float goal = look && !targetChanged ? 1.f : 0.f;
    if (look && targetChanged && lookAtWeight < 0.1f) targetChanged = false;
    if (std::fabs(lookAtWeight - goal) < 0.01f) return;
    currentTargetWeight = moveToward(currentTargetWeight, goal, movementSpeed * deltaTime * 0.5f);
    lookAtWeight = lerp(lookAtWeight, currentTargetWeight, movementSpeed * deltaTime);
}

void LookAt::ikPass() {
    if (!anim) return;
    anim->setLookAtWeight(lookAtWeight, bodyWeight, headWeight, eyesWeight, clampWeight);
    anim->setLookAtPosition(lookAtPos);
}

}
