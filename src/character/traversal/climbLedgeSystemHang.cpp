// Hanging: waiting for the stick, climbing up, dropping, jumping off, and the way back to the legs.
#include "blocks/easedMove.h"
#include "camera/headBob.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/climbLedgeSystem.h"
#include "input/playerInputManager.h"
#include "platform/animation/animator.h"
#include "platform/physics/queries.h"
#include "weapons/manager/playerWeaponsManager.h"

using held = playerController::held;

/// Without a body that can be animated, it is carried up as in first person.
bool climbLedgeSystem::climbsByAnimation() const {
    return animator && animator->isEnabled() && !playerControllerManager->isPlayerOnFirstPerson();
}

float climbLedgeSystem::timeToClimb() const {
    return playerControllerManager->isPlayerOnFirstPerson() ? timeToClimbLedgeFirstPerson : timeToClimbLedgeThirdPerson;
}

void climbLedgeSystem::updateOnLedge() {
    if (currentState != phase::climbingUp) {
        if (!playerControllerManager->isPlayerOnFirstPerson() && !holdOnLedgeRoutine.running())
            playerTransform->setRotation(playerTargetRotation);
        handleHangingInput();
    } else if (lastTimClimbLedge.hasElapsed(timeToClimb())) {
        playerTransform->setPosition(climbLedgZone->position());  // whatever the clip was like, it stands on the top
        playerControllerManager->setPlayerOnGroundState(true);
        playerControllerManager->checkIfActivateCrouchState();  // below a low ceiling
        resumePlayer();
    } else if (climbsByAnimation()) matchClimbTarget();
}

/// At first the keys are still those of the leap that brought him here: the second press of a double jump.
bool climbLedgeSystem::acceptsInput() const {
    return isAttached() && currentState != phase::climbingUp && lastTimeHoldOnEdge.hasElapsed(0.6);
}

float climbLedgeSystem::stickAngleTo(vector2 stick, vector3 direction) const {
    const vector3 inputDirection =
            playerControllerManager->getCurrentForwardDirection() * stick.y + playerControllerManager->getCurrentRightDirection() * stick.x;
    return std::fabs(signedAngle(inputDirection, direction, playerTransform->up()));
}

/// Up is toward the wall, down is away from it. Left and right along the edge are neither: they would be up or down by a hair.
void climbLedgeSystem::handleHangingInput() {
    if (!acceptsInput() || playerControllerManager->playerIsBusy() || playerControllerManager->isGamePaused()) return;
    const bool usedByAI = playerControllerManager->isCharacterUsedByAI(), firstPerson = playerControllerManager->isPlayerOnFirstPerson();
    const vector2 stick = playerInput && !usedByAI ? playerInput->getPlayerRawMovementAxis() : vector2();
    const bool isStickPushed = !(stick == vector2());
    const float angleFromWall = stickAngleTo(stick, playerTransform->forward()),
                deadZoneAngle = std::fabs(stick.x) > std::fabs(stick.y) ? 30 : 0;
    const bool shouldClimb = (isStickPushed && angleFromWall < 90 - deadZoneAngle) || usedByAI
            || (firstPerson ? autoClimbInFirstPerson : autoClimbInThirdPerson) || climbsNearGround();
    if (shouldClimb && canClimbUp()) startClimbLedgeAction();
    else if (usedByAI || (isStickPushed && angleFromWall > 90 + deadZoneAngle)) startLoseLedgeAction();  // an NPC would hang there for ever
}

bool climbLedgeSystem::climbsNearGround() const {
    const float radius = raycastRadiusToCheckSurfaceBelowPlayer;
    rayHit hit;
    return climbIfSurfaceFoundBelowPlayer
            && findSolid(playerTransform->position(), radius, -playerTransform->up(), hit, radius, layerMaskToCheck);
}

// Up

/// Not into a gap that is too low even for a crouched body.
bool climbLedgeSystem::canClimbUp() const {
    rayHit ceiling;
    return canClimbCurrentLedgeZone
            && !findSolid(climbLedgZone->position(), playerTransform->up(), ceiling, playerControllerManager->capsuleHeightOnCrouch,
                    layerMaskToCheck);
}

void climbLedgeSystem::startClimbLedgeAction() {
    if (currentState != phase::hanging || !canClimbUp()) return;
    stopAdjustHoldOnLedgeRoutine();
    setState(phase::climbingUp);
    lastTimClimbLedge.setToNow();
    playerControllerManager->hold({held::rootMotion, held::viewChange}, this);
    playerControllerManager->letGo(held::footsteps, this);
    playerControllerManager->overrideOnGroundAnimatorValue(timeToClimbLedgeThirdPerson + 0.5f);
    if (climbsByAnimation()) animator->setInteger(actionIDAnimatorID, climbLedgeActionID);
    else climbLedgeOnFirstPersonMovement();
    checkEventOnStartLedgeClimb();
}

/// First the hand comes to the edge, then the feet onto the top. Asked anew each frame, since the ledge may move.
void climbLedgeSystem::matchClimbTarget() {
    if (animator->isInState(holdOnLedgeActionName)) return;
    animator->stopMatchingTarget();
    const vector3 top = climbLedgZone->position();
    const rotation topRotation = climbLedgZone->rotation();
    if (animator->normalizedTime(0) < matchEndValue)
        MatchTarget(top + playerTransform->forward() * handOffset, topRotation, matchedPart::rightHand, matchMaskValue,
                matchMaskRotationValue, matchStartValue, matchEndValue);
    else MatchTarget(top, topRotation, matchedPart::root, vector3::one, 0, matchEndValue, 1);
}

void climbLedgeSystem::rootMotion(const rootMotionInfo& motion) {
    if (currentState == phase::climbingUp && climbsByAnimation()) playerTransform->setPosition(motion.rootPosition);
}

void climbLedgeSystem::climbLedgeOnFirstPersonMovement() { climbLedgeOnFirstPersonRoutine = climbLedgeOnFirstPersonMovementRoutine(); }

void climbLedgeSystem::stopClimbLedgeOnFirstPersonMovementRoutine() { climbLedgeOnFirstPersonRoutine.stop(); }

routine climbLedgeSystem::climbLedgeOnFirstPersonMovementRoutine() {
    const auto remainingDistance = [this] { return distance(playerTransform->position(), climbLedgZone->position()); };
    const float speed = std::max(climbLedgeSpeedFirstPerson, remainingDistance() / timeToClimb());  // a slow one would not be up in time
    for (easedMove ease = easedMove::atSpeed(remainingDistance(), speed); remainingDistance() > 0.03f && !ease.isOverdue();) {
        playerTransform->setPosition(lerp(playerTransform->position(), climbLedgZone->position(), ease.nextLerpFactor()));
        co_await nextFrame();
    }
}

// Down

void climbLedgeSystem::startLoseLedgeAction() {
    if (currentState != phase::hanging) return;
    resumePlayer();
    mainRigidbody->setVelocity(playerTransform->up() * -10);
    checkEventOnLedgeLose();
}

void climbLedgeSystem::inputJumpOnHoldLedge() {
    if (!climbLedgeActive || !canJumpWhenHoldLedge || !acceptsInput()) return;
    resumePlayer();
    playerControllerManager->checkOnGround();
    // on a low one he stands, and leaps from there
    const float jumpForce = playerControllerManager->playerOnGround ? 0 : jumpForceWhenHoldLedge;
    playerControllerManager->useJumpPlatform(playerTransform->up() * jumpForce, jumpForceMode);
    checkEventOnLedgeJump();
}

void climbLedgeSystem::loseAnyGrabbedSurface() {
    if (grabbingSurface) resumePlayer();
}

void climbLedgeSystem::resumePlayer() {
    if (!isAttached()) return;
    stopAdjustHoldOnLedgeRoutine();
    stopClimbLedgeOnFirstPersonMovementRoutine();
    setState(phase::searching);
    lastTimeLedgeChecked.setToNow();
    previouslyMovingTowardSurfaceToHang = false;
    unparentFromLedge();

    mainRigidbody->setKinematic(false);
    if (animator) {
        animator->stopMatchingTarget();
        animator->setInteger(actionIDAnimatorID, 0);
        animator->setBool(actionActiveAnimatorID, false);
    }
    if (headBobManager) headBobManager->pauseHeadBodWithDelay(0.5f);
    if (std::exchange(carryingWeaponsPreviously, false) && drawWeaponsAfterClimbLedgeIfPreviouslyCarried
            && !playerControllerManager->isPlayerDead())
        weaponsManager->checkIfDrawSingleOrDualWeapon();
    playerControllerManager->letGoAll(this);
    checkEventOnLedgeClimbed();
}

void climbLedgeSystem::unparentFromLedge() {
    if (!std::exchange(isParentedToLedge, false)) return;
    if (const auto parent = playerTransform->parent(); !parent || parent == ledgeAnchor.playerParent)
        playerControllerManager->setPlayerAndCameraParent(previousParent);
    else playerControllerManager->setPlayerSetAsChildOfParentState(false);  // changing gravity turns him on a pivot by now
    ledgeAnchor = {};
}

// A pause in which he grabs nothing

void climbLedgeSystem::setClimbLedgeActionPausedStateWithDuration(float pauseDuration) {
    climbLedgeActionPausedRoutine = pauseGrabbing(pauseDuration);
}

void climbLedgeSystem::stopSetClimbLedgeActionPausedStateWithDurationRoutine() { climbLedgeActionPausedRoutine.stop(); }

routine climbLedgeSystem::pauseGrabbing(float pauseDuration) {
    const scopedFlag paused(climbLedgeActionPaused, climbLedgeActionPausedRoutine);

    const struct pauseEnd {
        climbLedgeSystem& ledgeSystem;

        ~pauseEnd() { ledgeSystem.avoidPlayerGrabLedge = ledgeSystem.zoneForbidsGrab; }
    } atEnd{*this};

    avoidPlayerGrabLedge = true;
    co_await seconds(pauseDuration);
}

void climbLedgeSystem::setAvoidPlayerGrabLedgeValue(bool state) {
    zoneForbidsGrab = state;
    avoidPlayerGrabLedge = state || climbLedgeActionPausedRoutine.running();
}
