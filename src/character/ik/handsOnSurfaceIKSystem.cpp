/*
 * Turns rays cast from a character's surroundings into goals for its hands in the animator's IK
 * pass. step() decides whether the hands are free, gives each one a target on a surface or at
 * rest, and eases position, rotation, elbow and weight toward it. updateIKPassState() runs in
 * between and passes the eased values to the animator. The two share each hand's current values
 * and positionAtPhysicsStep; a hand whose weight is near 0 is left to its animation.
 */
#include "character/ik/handsOnSurfaceIKSystem.h"
#include "blocks/assignMissing.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/queries.h"

static constexpr float minIKValue = 0.001f;  // weights up to it count as none: they never get to 0

void handsOnSurfaceIKSystem::start() {
    assignMissing(object(), animator, IKManager, playerControllerManager, closeCombatManager);
    if (!playerTransform) playerTransform = &object().transform;
    originalWeightLerpSpeed = weightLerpSpeed;
}

void handsOnSurfaceIKSystem::setAdjustHandsToSurfacesEnabledState(bool state) {
    adjustHandsToSurfacesEnabled = state;
    // Once disabled, step() returns before it reaches the weights, so they are cleared here.
    // Otherwise the hands would come back with their old weight when enabled again.
    if (!state) releaseHands();
}

bool handsOnSurfaceIKSystem::playerIsBusy() const {
    const playerController& c = *playerControllerManager;
    const bool fights = closeCombatManager && closeCombatManager->currentPlayerMode;
    const bool areHandsBusy = IKManager->usingHands || fights || adjustHandsPaused || c.isHeld(playerController::held::handIK);
    const bool floats = c.isPlayerOnFFOrZeroGravityModeOn() || c.usingJetpack || c.flyModeActive || c.swimModeActive;
    return areHandsBusy || floats || c.firstPersonActive;
}

// Eased weights only come near their goal, hence the tolerance: 0.0008 counts as 0, 0.002 does
// not. An empty list gives true.
bool handsOnSurfaceIKSystem::currentWeightInBothHandsEqualTo(float weightValue) const {
    return std::ranges::all_of(handsToSurfaceInfoList,
            [&](const auto& hand) { return std::fabs(hand->currentHandWeight - weightValue) <= minIKValue; });
}

static void snapToTarget(handsOnSurfaceIKSystem::handsToSurfaceInfo& hand) {
    hand.currentHandPosition = hand.handPosition;
    hand.currentHandRotation = hand.handRotation;
    hand.currentElbowPosition = hand.elbowPosition;
}

void handsOnSurfaceIKSystem::step() {
    if (!adjustHandsToSurfacesEnabled) return;
    // Comes before the return below, so that a landing or standing up while the hands are busy
    // still starts its waiting time.
    noteLandingAndStandingUp();
    // Busy hands drop their weight at once. With smoothBusyDisableActive the step goes on instead:
    // canTouch() then refuses, each hand gets its rest target, and the weight fades through
    // moveHand().
    if (playerIsBusy() && !smoothBusyDisableActive) return releaseHands();
    currentTransformUp = playerTransform->up();
    currentTransformForward = playerTransform->forward();
    positionAtPhysicsStep = playerTransform->position();
    const bool mayTouch = canTouch();
    for (const auto& hand : handsToSurfaceInfoList) {
        if (hand->currentHandWeight < 0.01f) setRestTarget(*hand), snapToTarget(*hand);  // each reach begins there
        hand->surfaceFound = false;
        if (mayTouch) castRays(*hand);
        if (hand->surfaceFound) trySurfaceTarget(*hand);
        if (!hand->surfaceFound) setRestTarget(*hand);
        moveHand(*hand);
    }
    // The flag ends itself after the fade. With weightLerpSpeed 6 and a frame time of 0.02 each
    // step takes away 12 percent, so a weight of 1 needs 55 steps.
    if (smoothBusyDisableActive && currentWeightInBothHandsEqualTo(0)) smoothBusyDisableActive = false;
}

void handsOnSurfaceIKSystem::noteLandingAndStandingUp() {
    const playerController& c = *playerControllerManager;
    // std::exchange stores the new state and returns the old one, so the time is set only in a
    // step that sees a change. groundChecked starts false: a character that begins on the ground
    // counts as just landed.
    if (std::exchange(groundChecked, c.playerOnGround) != c.playerOnGround && c.playerOnGround) lastTimeOnGround.setToNow();
    if (std::exchange(crouchingChecked, c.crouching) != c.crouching && !c.crouching) lastTimeCrouch.setToNow();
}

bool handsOnSurfaceIKSystem::canTouch() const {
    const playerController& c = *playerControllerManager;
    const bool standsFirmly = c.playerOnGround && !c.isHeld(playerController::held::groundCheck) && !c.movingOnPlatformActive
            && lastTimeOnGround.hasElapsed(waitTimeAfterGroundToCheckSurface);
    const bool isUpright = !c.isDead && !c.crouching && lastTimeCrouch.hasElapsed(waitTimeAfterCrouchToCheckSurface);
    return !smoothBusyDisableActive && standsFirmly && isUpright && !c.isPlayerRunning();
}

void handsOnSurfaceIKSystem::castRays(handsToSurfaceInfo& hand) const {
    hand.multipleRaycastDirection = hand.multipleRaycastHitNormal = hand.multipleRaycastHitPoint = {};
    hand.numberOfSurfacesFound = 0;
    for (const auto& ray : hand.raycastTransformList) {
        const vector3 direction = ray->raycastTransform->forward();
        rayHit hit;
        if (!ray->raycastEnabled
                || !findSolid(ray->raycastTransform->position(), direction, hit, ray->rayCastDistance, layerToAdjustHandsToSurfaces))
            continue;
        ray->hitPoint = hit.point;
        ray->hitNormal = hit.normal;
        hand.multipleRaycastDirection += direction;
        hand.multipleRaycastHitNormal += hit.normal;
        hand.multipleRaycastHitPoint += hit.point;
        ++hand.numberOfSurfacesFound;
    }
    hand.surfaceFound = hand.numberOfSurfacesFound > 0;
}

/// To the middle of what was found, its palm on it; unless that is too near.
void handsOnSurfaceIKSystem::trySurfaceTarget(handsToSurfaceInfo& hand) const {
    const float inverseCount = 1.f / static_cast<float>(hand.numberOfSurfacesFound);
    const vector3 point = hand.multipleRaycastHitPoint * inverseCount, direction = hand.multipleRaycastDirection * inverseCount,
                  shoulder = hand.raycastTransform->position();
    // The mean of spread rays is shorter than 1, and the offset shrinks with it: two rays at right
    // angles give a length of about 0.71, so an offset of -0.1 puts the hand 0.07 before the
    // surface.
    hand.handPosition = point + direction * hand.handSurfaceOffset;
    hand.handRotation =
            rotation::between(currentTransformUp, hand.multipleRaycastHitNormal) * rotation::looking(direction, currentTransformUp);
    // Halfway from shoulder to surface, then 0.1 down: a shoulder at height 1.4 and a point at 1.2
    // give 1.3, then 1.2.
    hand.elbowPosition = (point + shoulder) * 0.5f - currentTransformUp * 0.1f;
    hand.handWeight = 1;
    hand.currentDistance = distance(shoulder, hand.handPosition);
    // Measured to the hand's goal, with the offset in it. Clearing surfaceFound makes step()
    // overwrite the goal set above with the rest target.
    if (hand.useMinDistance && hand.currentDistance < hand.minDistance) hand.surfaceFound = false;
}

void handsOnSurfaceIKSystem::setRestTarget(handsToSurfaceInfo& hand) const {
    hand.handPosition = hand.noSurfaceHandPosition->position();
    hand.handRotation = rotation::looking(currentTransformForward, currentTransformUp);
    hand.elbowPosition = hand.noSurfaceElbowPosition->position();
    hand.handWeight = 0;
}

void handsOnSurfaceIKSystem::moveHand(handsToSurfaceInfo& hand) {
    const float deltaTime = frameTime();
    const bool walksAlong = hand.surfaceFound && hand.currentHandWeight > minIKWeightToUseWalkSpeed
            && playerControllerManager->isPlayerMoving(minMovingInputToUseWalkSpeed);
    // This speed is shared, and each hand's call moves it on. From 0 toward 10, with
    // movementSpeedLerpSpeed 2 and a frame time of 0.02, it is 0.4 after the first hand and 0.784
    // after the second.
    currentMovementSpeed =
            lerp(currentMovementSpeed, walksAlong ? hand.walkingMovementSpeed : hand.movementSpeed, deltaTime * movementSpeedLerpSpeed);
    hand.currentHandPosition = lerp(hand.currentHandPosition, hand.handPosition, currentMovementSpeed * deltaTime);
    hand.currentHandRotation = lerp(hand.currentHandRotation, hand.handRotation, hand.rotationSpeed * deltaTime);
    hand.currentElbowPosition = lerp(hand.currentElbowPosition, hand.elbowPosition, currentMovementSpeed * deltaTime);
    hand.currentHandWeight = lerp(hand.currentHandWeight, hand.handWeight, weightLerpSpeed * deltaTime);
}

void handsOnSurfaceIKSystem::releaseHands() {
    for (const auto& hand : handsToSurfaceInfoList) {
        hand->surfaceFound = false;
        hand->handWeight = hand->currentHandWeight = 0;
    }
}

void handsOnSurfaceIKSystem::updateIKPassState() {
    if (!adjustHandsToSurfacesEnabled || (playerIsBusy() && !smoothBusyDisableActive)) return;
    const vector3 position = playerTransform->position(), center = position + playerTransform->up();
    const vector3 movement = position - positionAtPhysicsStep;  // frames come between steps: the hand goes along with the body
    for (const auto& hand : handsToSurfaceInfoList) {
        if (hand->currentHandWeight <= minIKValue) continue;
        const vector3 bonePosition = animator->bone(hand->isRightHand ? bodyBone::rightHand : bodyBone::leftHand)->position();
        for (float vector3::*axis : {&vector3::x, &vector3::y, &vector3::z}) {
            float& value = hand->currentHandPosition.*axis;
            // Has to come before the clamp: NaN compares false with any limit and could pass
            // through, and moveHand() would carry it into later steps.
            if (std::isnan(value)) value = bonePosition.*axis;
            // Written back into the hand, so the next step eases on from the limited value. With a
            // center of 10 and maxHandsDistance 3 the range is 7 to 13.
            value = clamp(value, center.*axis - maxHandsDistance, center.*axis + maxHandsDistance);
        }
        // The movement is added only to what is passed on. Stored in the hand, it would add up
        // over the frames between two steps.
        animator->setIkGoal(hand->IKGoal, hand->currentHandPosition + movement, hand->currentHandRotation, hand->currentHandWeight);
        animator->setIkHint(hand->IKHint, hand->currentElbowPosition + movement, hand->currentHandWeight);
    }
}
