#include "character/ik/headTrack.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrackTarget.h"
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"

void headTrack::start() {
    if (!animator) animator = object().get<::animator>();
    searchHead();
    if (head) headHeight_ = distance(object().transform.position(), head->position());
    originalCameraBodyWeight_ = cameraBodyWeightTarget = cameraBodyWeight;
    if (useHeadTrackTarget && headTrackTargeTransform) {
        originalHeadTrackTargetTransformPosition = headTrackTargeTransform->localPosition();
        headTrackTargetParent = headTrackTargeTransform->parent();
    }
    if (playerCameraManager) cameraPivotTransform_ = playerCameraManager->pivotCameraTransform;
}
void headTrack::searchHead() { if (animator) head = animator->bone(bodyBone::head); }

void headTrack::updateIKPassState() {
    if (!headTrackEnabled) return;
    const transform& body = object().transform;
    transformForward_ = body.forward();
    transformUp_ = body.up();
    transformPosition_ = body.position();
    if (lookInOppositeDirectionOutOfRange) swingOppositePoint();

    if (playerControllerManager->firstPersonActive || !playerCanLook() || headTrackPaused_ || externalHeadTrackPauseActive) {
        lerpWeights(0, 0);
        if (!useSmoothHeadTrackDisable) return;
        updateHeadTrack();
        useSmoothHeadTrackDisable = currentHeadWeight != 0 || currentbodyWeight != 0;
        return;
    }
    updateHeadTrack();
    if (lookTargetList.empty() && !lookInCameraDirection) headTrackPaused_ = currentDirectionToLook_ == vector3::zero || IKDirection_ == vector3::zero;
}

/// A camera that looks into the face is answered by a look to the other side; or over the shoulder, when walking toward it.
void headTrack::swingOppositePoint() {
    if (!playerCameraManager || !playerCameraManager->mainCameraTransform || !oppositeCameraTargetToLookParent) return;
    const float camera = signedAngle(transformForward_, playerCameraManager->mainCameraTransform->forward(), transformUp_);
    float angle = camera > 0 ? 180 - camera : -(camera + 180), speed = oppositeCameraParentRotationSpeed;
    if (lookBehindIfMoving && std::fabs(angle) < 30 && playerControllerManager->verticalInput < -0.5f) {
        if (!useDeadZone || std::fabs(angle) > deadZoneLookBehind) angle = camera > 0 ? cameraRangeAngleY.y : cameraRangeAngleY.x;
        speed = lookBehindRotationSpeed;
    }
    const float pitch = cameraPivotTransform_ ? cameraPivotTransform_->localEulerAngles().x : 0;
    transform& parent = *oppositeCameraTargetToLookParent;
    parent.setLocalRotation(lerp(parent.localRotation(), rotation::fromEuler(pitch, angle, 0), frameTime() * speed));
}

bool headTrack::playerCanLook() {
    const playerController& c = *playerControllerManager;
    if (!c.headTrackCanBeUsed || c.driving) return false;
    const bool aiming = c.isPlayerAiming(), keepsWeapon = c.checkToKeepWeaponAfterAimingWeaponFromShooting;
    const bool headIsFree = !IKManager || IKManager->currentHeadWeight == 0;
    if (aiming) return (headIsFree && keepsWeapon) || headTrackActiveWhileAiming || (!c.hasToLookInCameraDirectionOnFreeFire() && !keepsWeapon);
    return headIsFree || (!c.hasToLookInCameraDirectionOnFreeFire() && !keepsWeapon);
}

void headTrack::updateHeadTrack() {
    animator->setLookAtWeight(currentHeadWeight, currentbodyWeight);
    animator->setLookAtPosition(getLookPosition());
}
void headTrack::lerpWeights(float headWeightTarget, float bodyWeightTarget) {
    const float share = weightChangeSpeed * frameTime();
    const auto approach = [&](float& weight, float target) { weight = std::fabs(weight - target) < 0.001f ? target : lerp(weight, target, share); };
    approach(currentHeadWeight, headWeightTarget);
    approach(currentbodyWeight, bodyWeightTarget);
}

vector3 headTrack::getLookPosition() {
    headPosition_ = transformPosition_ + transformUp_ * headHeight_;
    currentTargetVisible_ = false;
    const bool found = findTargetPoint() || findCameraPoint();
    vector3 direction = transformForward_, restDirection = lookInCameraDirection ? transformForward_ : vector3::zero;
    if (found) {
        if ((!useHeadRangeRotation || targetOnHeadRange_) && (currentTargetVisible_ || lookingInCameraDirection_)) direction = positionToLook_ - headPosition_;
        restDirection = direction;
        if (!useHeadRangeRotation || (targetOnHeadRange_ && !useSmoothHeadTrackDisable)) lerpWeights(wanted_.head, wanted_.body);
        else if (!targetOnHeadRange_) lerpWeights(0, 0);
    } else lerpWeights(0, 0);
    getClosestTarget();

    const float share = frameTime() * rotationSpeed;
    currentDirectionToLook_ = lerp(currentDirectionToLook_, direction, share);
    IKDirection_ = lerp(IKDirection_, restDirection, share);
    return headPosition_ + currentDirectionToLook_;
}
bool headTrack::findTargetPoint() {
    if (!currentLookTarget_ || !currentLookTarget_->lookTargetVisible(headPosition_, obstacleLayer)) return false;
    positionToLook_ = currentLookTarget_->getLookPositon();
    wanted_ = {rangeAngleX, rangeAngleY, headWeight, bodyWeight};
    targetOnHeadRange_ = isTargetOnHeadRange(positionToLook_ - headPosition_);
    currentTargetVisible_ = true;
    if (targetOnHeadRange_) lookingInCameraDirection_ = false;
    return targetOnHeadRange_;
}
bool headTrack::findCameraPoint() {
    if (!lookInCameraDirection || playerControllerManager->lockedCameraActive || !cameraTargetToLook || !head || !cameraPivotTransform_
        || !playerCameraManager->isCurrentCameraStateHeadTrackActive()) return false;
    if (distance(head->position(), cameraPivotTransform_->position()) >= maxDistanceToHeadToLookAtCameraTarget) return false;
    positionToLook_ = cameraTargetToLook->position();
    wanted_ = {cameraRangeAngleX, cameraRangeAngleY, cameraHeadWeight, cameraBodyWeight};
    cameraBodyWeight = lerp(cameraBodyWeight, cameraBodyWeightTarget, cameraBodyWeightSpeed * frameTime());
    targetOnHeadRange_ = isTargetOnHeadRange(positionToLook_ - headPosition_);
    if (!targetOnHeadRange_) {
        if (!lookInOppositeDirectionOutOfRange || !oppositeCameraTargetToLook) return false;
        positionToLook_ = oppositeCameraTargetToLook->position();
        targetOnHeadRange_ = true;
    }
    return lookingInCameraDirection_ = true;
}
bool headTrack::isTargetOnHeadRange(vector3 direction) const {
    const float sideways = signedAngle(transformForward_, direction, transformUp_), up = signedAngle(transformForward_, direction, object().transform.right());
    return std::fabs(up) <= wanted_.x.y && up >= wanted_.x.x && std::fabs(sideways) <= wanted_.y.y && sideways >= wanted_.y.x;
}

// What there is to look at

void headTrack::checkHeadTrackTarget(ref<headTrackTarget> target) {
    const auto listed = [&](const auto& list, const auto& entry) { return std::find(list.begin(), list.end(), entry) != list.end(); };
    if (!target || listed(lookTargetList, target) || (useTargetsToIgnoreList && listed(targetsToIgnoreList, ref<sceneObject>(&target->object())))) return;
    lookTargetList.push_back(target);
    headTrackPaused_ = false;
}
void headTrack::getClosestTarget() {
    if (lookTargetList.empty()) { currentLookTarget_ = {}; return; }
    if (useTimeToChangeTarget && now() <= lastTimeTargetChanged_ + timeToChangeTarget) return;
    lastTimeTargetChanged_ = now();
    std::erase_if(lookTargetList, [](const ref<headTrackTarget>& target) { return !target; });
    float least = 1000;
    for (const auto& target : lookTargetList) {
        const float away = distance(target->getLookPositon(), transformPosition_);
        if (away < least || lookTargetList.size() == 1) least = away, currentLookTarget_ = target;
    }
}
