/*
 * Chooses a point to look at and eases the animator's look toward it. In each IK pass
 * updateIKPassState() reads the body's axes, then either lets the weights sink to 0 or calls
 * updateHeadTrack(), where getLookPosition() tries the current target first, then the camera's
 * point, then straight ahead. Targets come and go through checkHeadTrackTarget() and
 * removeHeadTrackTarget(). currentLookSettings is shared: it holds the ranges and weights of the
 * point in question, so it has to be filled before isTargetOnHeadRange() is asked.
 */
#include "character/ik/headTrack.h"
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrackTarget.h"
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"

void headTrack::start() {
    if (!animator) animator = object().get<::animator>();
    searchHead();
    // Measured once, so headPosition later follows the body's position and up axis and not the
    // animated head, which the look itself moves.
    if (head) headHeight = distance(object().transform.position(), head->position());
    originalCameraBodyWeight = cameraBodyWeightTarget = cameraBodyWeight;
    if (useHeadTrackTarget && headTrackTargeTransform) {
        originalHeadTrackTargetTransformPosition = headTrackTargeTransform->localPosition();
        headTrackTargetParent = headTrackTargeTransform->parent();
    }
    if (playerCameraManager) cameraPivotTransform = playerCameraManager->pivotCameraTransform;
}

void headTrack::searchHead() {
    if (animator) head = animator->bone(bodyBone::head);
}

void headTrack::updateIKPassState() {
    if (!headTrackEnabled) return;
    const transform& body = object().transform;
    transformForward = body.forward();
    transformUp = body.up();
    transformPosition = body.position();
    if (lookInOppositeDirectionOutOfRange) updateOppositePoint();

    if (playerControllerManager->firstPersonActive || !playerCanLook() || headTrackPaused || externalHeadTrackPauseActive) {
        lerpWeights(0, 0);
        // Without the smooth way this pass sets no look and the weights fade unseen. With it the
        // look goes on until both weights are exactly 0, which lerpWeights() makes possible by its
        // last jump.
        if (!useSmoothHeadTrackDisable) return;
        updateHeadTrack();
        useSmoothHeadTrackDisable = currentHeadWeight != 0 || currentbodyWeight != 0;
        return;
    }
    updateHeadTrack();
    // With nothing to look at, IKDirection sinks to zero and the pause sets in. From then on the
    // branch above returns first, so it takes checkHeadTrackTarget() to lift it.
    if (lookTargetList.empty() && !lookInCameraDirection)
        headTrackPaused = currentDirectionToLook == vector3::zero || IKDirection == vector3::zero;
}

/// A camera that looks into the face is answered by a look to the other side; or over the shoulder, when walking toward it.
void headTrack::updateOppositePoint() {
    if (!playerCameraManager || !playerCameraManager->mainCameraTransform || !oppositeCameraTargetToLookParent) return;
    const float cameraAngle = signedAngle(transformForward, playerCameraManager->mainCameraTransform->forward(), transformUp);
    // Mirrors the camera's turn but keeps its side: 150 gives 30, -150 gives -30, and a camera
    // looking straight into the face, at 180, gives 0.
    float angle = cameraAngle > 0 ? 180 - cameraAngle : -(cameraAngle + 180), speed = oppositeCameraParentRotationSpeed;
    if (lookBehindIfMoving && std::fabs(angle) < 30 && playerControllerManager->verticalInput < -0.5f) {
        // Near 180 the sign of cameraAngle flips easily, which would throw the look from one
        // shoulder to the other. With a dead zone of 10, a camera at 175 keeps its angle of 5,
        // while one at 160 gives 20 and goes to the edge of the range, 90 by default.
        if (!useDeadZone || std::fabs(angle) > deadZoneLookBehind) angle = cameraAngle > 0 ? cameraRangeAngleY.y : cameraRangeAngleY.x;
        speed = lookBehindRotationSpeed;
    }
    const float pitch = cameraPivotTransform ? cameraPivotTransform->localEulerAngles().x : 0;
    transform& parent = *oppositeCameraTargetToLookParent;
    parent.setLocalRotation(lerp(parent.localRotation(), rotation::fromEuler(pitch, angle, 0), frameTime() * speed));
}

bool headTrack::playerCanLook() {
    const playerController& c = *playerControllerManager;
    if (!c.headTrackCanBeUsed || c.driving) return false;
    const bool aiming = c.isPlayerAiming(), weaponRaisedAfterShot = c.checkToKeepWeaponAfterAimingWeaponFromShooting;
    const bool headIsFree = !IKManager || IKManager->currentHeadWeight == 0;
    // While aiming, headTrackActiveWhileAiming settles it. Else a weapon kept raised after a shot
    // needs a head that IKManager gives no weight; with none raised, only free fire toward the
    // camera forbids the look. When not aiming, a free head is enough by itself.
    if (aiming && headTrackActiveWhileAiming) return true;
    if (aiming) return weaponRaisedAfterShot ? headIsFree : !c.hasToLookInCameraDirectionOnFreeFire();
    return headIsFree || (!c.hasToLookInCameraDirectionOnFreeFire() && !weaponRaisedAfterShot);
}

void headTrack::updateHeadTrack() {
    animator->setLookAtWeight(currentHeadWeight, currentbodyWeight);
    animator->setLookAtPosition(getLookPosition());
}

void headTrack::lerpWeights(float headWeightTarget, float bodyWeightTarget) {
    // what hangs on the chest would turn away under the hands
    if (IKManager && (IKManager->usingWeapons || IKManager->objectGrabbed)) bodyWeightTarget = 0;
    const float lerpFactor = weightChangeSpeed * frameTime();
    const auto approach = [&](float& weight, float target) {
        // Easing alone only comes near its goal, so the last thousandth is jumped: 0.0008 on its
        // way to 0 becomes 0.
        weight = std::fabs(weight - target) < 0.001f ? target : lerp(weight, target, lerpFactor);
    };
    approach(currentHeadWeight, headWeightTarget);
    approach(currentbodyWeight, bodyWeightTarget);
}

vector3 headTrack::getLookPosition() {
    headPosition = transformPosition + transformUp * headHeight;
    currentTargetVisible = false;
    // The target was chosen by getClosestTarget() in an earlier pass, and the camera is asked only
    // if that target fails.
    const bool found = findTargetPoint() || findCameraPoint();
    vector3 direction = transformForward, IKDirectionTarget = lookInCameraDirection ? transformForward : vector3::zero;
    if (found) {
        if ((!useHeadRangeRotation || targetOnHeadRange) && (currentTargetVisible || lookingInCameraDirection))
            direction = positionToLook - headPosition;
        IKDirectionTarget = direction;
        if (useHeadRangeRotation && !targetOnHeadRange) lerpWeights(0, 0);
        else if (!useSmoothHeadTrackDisable) lerpWeights(currentLookSettings.headWeight, currentLookSettings.bodyWeight);
    } else lerpWeights(0, 0);
    // Has to follow lerpWeights(), since it can overwrite currentLookSettings with the values for
    // targets; a look along the camera would otherwise get their weights.
    getClosestTarget();

    const float lerpFactor = frameTime() * rotationSpeed;
    currentDirectionToLook = lerp(currentDirectionToLook, direction, lerpFactor);
    IKDirection = lerp(IKDirection, IKDirectionTarget, lerpFactor);
    return headPosition + currentDirectionToLook;
}

bool headTrack::findTargetPoint() {
    if (!currentLookTarget || !currentLookTarget->lookTargetVisible(headPosition, obstacleLayer)) return false;
    positionToLook = currentLookTarget->getLookPositon();
    currentLookSettings = {rangeAngleX, rangeAngleY, headWeight, bodyWeight};
    targetOnHeadRange = isTargetOnHeadRange(positionToLook - headPosition);
    currentTargetVisible = true;
    if (targetOnHeadRange) lookingInCameraDirection = false;
    return targetOnHeadRange;
}

bool headTrack::findCameraPoint() {
    if (!lookInCameraDirection || playerControllerManager->lockedCameraActive) return false;
    if (!cameraTargetToLook || !head || !cameraPivotTransform || !playerCameraManager->isCurrentCameraStateHeadTrackActive()) return false;
    if (distance(head->position(), cameraPivotTransform->position()) >= maxDistanceToHeadToLookAtCameraTarget) return false;
    positionToLook = cameraTargetToLook->position();
    currentLookSettings = {cameraRangeAngleX, cameraRangeAngleY, cameraHeadWeight, cameraBodyWeight};
    cameraBodyWeight = lerp(cameraBodyWeight, cameraBodyWeightTarget, cameraBodyWeightSpeed * frameTime());
    targetOnHeadRange = isTargetOnHeadRange(positionToLook - headPosition);
    if (!targetOnHeadRange) {
        if (!lookInOppositeDirectionOutOfRange || !oppositeCameraTargetToLook) return false;
        positionToLook = oppositeCameraTargetToLook->position();
        // The opposite point is taken without a test against the ranges. Left false, this flag
        // could make getLookPosition() keep to straight ahead.
        targetOnHeadRange = true;
    }
    return lookingInCameraDirection = true;
}

bool headTrack::isTargetOnHeadRange(vector3 direction) const {
    const auto isWithin = [](float angle, vector2 range) { return angle >= range.x && angle <= range.y; };
    // Level is 0 and down is positive, as the angle is taken from the up axis: a point 1 ahead and
    // 1 below gives 135 - 90 = 45. The angle to the side is measured with the height taken out.
    return isWithin(angleBetween(direction, transformUp) - 90, currentLookSettings.pitchRange)
            && isWithin(signedAngle(transformForward, projectOnPlane(direction, transformUp), transformUp), currentLookSettings.yawRange);
}

// What there is to look at

void headTrack::checkHeadTrackTarget(ref<headTrackTarget> target) {
    if (!target || contains(lookTargetList, target)
            || (useTargetsToIgnoreList && contains(targetsToIgnoreList, ref<sceneObject>(&target->object()))))
        return;
    lookTargetList.push_back(target);
    headTrackPaused = false;
}

void headTrack::getClosestTarget() {
    // enabled again, it returns
    std::erase_if(lookTargetList,
            [](const ref<headTrackTarget>& target) { return !target || !target->isEnabled() || !target->object().isActiveInScene(); });
    if (!contains(lookTargetList, currentLookTarget)) currentLookTarget = {};
    if (currentLookTarget && useTimeToChangeTarget && !lastTimeTargetChanged.hasElapsed(timeToChangeTarget)) return;
    lastTimeTargetChanged.setToNow();
    // findCameraPoint() may have left the camera's ranges here, and isTargetOnHeadRange() reads
    // them below.
    currentLookSettings = {rangeAngleX, rangeAngleY, headWeight, bodyWeight};
    float leastDistance = 1000;
    for (const auto& target : lookTargetList) {
        const vector3 targetPosition = target->getLookPositon();
        const float targetDistance = distance(targetPosition, transformPosition);
        // The limit of 1000 counts only among several; a lone target is bound just by the ranges
        // and lookTargetVisible(). With targets in sight at 3, 5 and 2, the first is taken, the
        // second passed over, and the third wins. If none passes, the old target stays.
        if ((targetDistance >= leastDistance && lookTargetList.size() > 1) || !isTargetOnHeadRange(targetPosition - headPosition)
                || !target->lookTargetVisible(headPosition, obstacleLayer))
            continue;
        leastDistance = targetDistance;
        currentLookTarget = target;
    }
}
