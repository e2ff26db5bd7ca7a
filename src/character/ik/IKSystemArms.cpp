// Hands that aim a power, hold a carried thing, or hang from a zipline.
#include "abilities/powers/otherPowers.h"
#include "blocks/easedMove.h"
#include "character/ik/IKSystem.h"
#include "devices/world/IKZiplineInfo.h"
#include "melee/grab/grabObjectsSettings.h"
#include "platform/animation/animator.h"
#include "platform/physics/queries.h"

void IKSystem::setCurrentAimModeType(const std::string& newAimModeTypeName) {
    if (newAimModeTypeName == "Weapons") currentAimMode = aimMode::weapons;
    if (newAimModeTypeName == "Powers") currentAimMode = aimMode::hands;
}

void IKSystem::changeArmState(float targetWeight) {
    usingArms = currentAimMode != aimMode::weapons;
    IKWeightTargetValue = usingZipline ? 1 : targetWeight;  // arms and zipline share the weight
}

void IKSystem::disableArmsState() {
    usingArms = false;
    IKWeight = IKWeightTargetValue = 0;
}

void IKSystem::changeArmSide(bool isRightHand) {
    const transform& hand = isRightHand ? *rightHandIKPos : *leftHandIKPos;
    currentHandIKPos->setPose(hand.position(), hand.rotation());
    currentElbowIKPos->setPosition((isRightHand ? rightElbowIKPos : leftElbowIKPos)->position());
    currentHand = isRightHand ? ikGoal::rightHand : ikGoal::leftHand;
    currenElbow = isRightHand ? ikHint::rightElbow : ikHint::leftElbow;
    originalDist = currentDist = hitDist = currentHandIKPos->localPosition().y;
}

void IKSystem::updatePowerArm() {
    IKWeight = moveToward(IKWeight, IKWeightTargetValue, frameTime() * IKSpeed);
    if (IKWeight == 0) {
        if (IKWeightTargetValue == 0) usingArms = false;  // else it is about to rise, and only a pause keeps it at 0
        return;
    }
    const vector3 ahead = object().transform.forward(), localHandPosition = currentHandIKPos->localPosition();
    rayHit obstacle;  // felt for from the shoulder: a hand in a wall would not find it
    const bool isFree =
            !findSolid(currentHandIKPos->position() - ahead * localHandPosition.y, ahead, obstacle, localHandPosition.y + 3, layer);
    hitDist = clamp(isFree ? originalDist : obstacle.distance - localHandPosition.y, 0.1f, originalDist);
    currentDist = lerp(currentDist, hitDist, frameTime() * IKSpeed);
    currentHandIKPos->setLocalPosition({localHandPosition.x, currentDist, localHandPosition.z});
}

void IKSystem::placePowerArm() {
    if (IKWeight <= 0) return;
    animator->setIkGoal(currentHand, currentHandIKPos->position(), currentHandIKPos->rotation(), IKWeight);
    animator->setIkHint(currenElbow, currentElbowIKPos->position(), IKWeight);
}

void IKSystem::startRecoil(float recoilSpeed, float recoilAmount) { powerHandRecoil = recoilPowerArm(recoilSpeed, recoilAmount); }

routine IKSystem::recoilPowerArm(float recoilSpeed, float recoilAmount) {
    originalCurrentDist = currentDist;
    for (const float goal : {currentDist - recoilAmount, originalCurrentDist}) {
        easedMove ease = easedMove::atSpeed(1, recoilSpeed);
        for (float fraction = 0; fraction < 1; co_await nextFrame())
            currentDist = lerp(currentDist, goal, fraction = ease.nextLerpFactor());
    }
}

void IKSystem::setHeadLookState(bool state, float newHeadLookSpeed, ref<transform> newHeadLookTarget) {
    if (state) headLookStateEnabled = true;  // else until it has turned back
    headWeightTarget = state;
    headLookSpeed = newHeadLookSpeed;
    headLookTarget = newHeadLookTarget;
    disableHeadLookState = !state;
}

void IKSystem::updateHeadLook() {
    if (!disableHeadLookState) headWeightTarget = powersManager && powersManager->aimingInThirdPerson;
    else if (headWeightTarget == 0 && currentHeadWeight == 0) headLookStateEnabled = false;
    currentHeadWeight = moveToward(currentHeadWeight, headWeightTarget, frameTime() * headLookSpeed);
    if (currentHeadWeight <= 0 || !headLookTarget) return;  // the clip turns the head
    animator->setLookAtWeight(1, 0, currentHeadWeight);
    animator->setLookAtPosition(headLookTarget->position());
}

void IKSystem::ziplineState(bool state, shared<IKZiplineInfo> ziplineInfo) {
    usingZipline = state;
    IKWeightTargetValue = state;
    IKZiplineSettings = state ? ziplineInfo : nullptr;
    if (!state && !usingArms) IKWeight = 0;  // the next ride begins anew
}

void IKSystem::updateZiplineWeight() { IKWeight = moveToward(IKWeight, IKWeightTargetValue, frameTime() * IKSpeed); }

void IKSystem::placeOnZipline() {
    if (!IKZiplineSettings || !IKZiplineSettings->bodyPosition) return;  // the handle is gone; he falls in the next frame
    for (const auto& goal : IKZiplineSettings->IKGoals)
        if (goal.position) animator->setIkGoal(goal.limb, goal.position->position(), goal.position->rotation(), IKWeight);
    for (const auto& hint : IKZiplineSettings->IKHints)
        if (hint.position) animator->setIkHint(hint.limb, hint.position->position(), IKWeight);
    object().transform.setPose(IKZiplineSettings->bodyPosition->position(), IKZiplineSettings->bodyPosition->rotation());
}

void IKSystem::setGrabedObjectState(bool state, bool IKSystemEnabledToGrabState, const std::vector<shared<handInfo>>& newHandInfoList) {
    objectGrabbed = state;
    IKSystemEnabledToGrab = IKSystemEnabledToGrabState;
    if (!state) {
        for (const bool right : {true, false}) setGrabbingHandState(0, right);
        return;
    }
    handInfoList = newHandInfoList;
    for (const auto& hand : handInfoList)
        if (hand->useAnimationGrabbingHand) setGrabbingHandState(hand->grabbingHandID, hand->IKGoal == ikGoal::rightHand);
}

void IKSystem::placeGrabbedObjectHands() {
    for (const auto& hand : handInfoList) {
        if (!hand->useHand || !hand->handTransform) continue;  // the thing may be gone before the hands hear of it
        hand->handPosition = hand->handTransform->position();
        hand->handRotation = hand->handTransform->rotation();
        hand->currentHandWeight = 1;
        animator->setIkGoal(hand->IKGoal, hand->handPosition, hand->handRotation, hand->currentHandWeight);
        if (!hand->useElbow || !hand->elbowTransform) continue;
        hand->elbowPosition = hand->elbowTransform->position();
        animator->setIkHint(hand->IKHint, hand->elbowPosition, hand->currentHandWeight);
    }
}
