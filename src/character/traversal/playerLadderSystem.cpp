#include "character/traversal/playerLadderSystem.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/ladderSystem.h"
#include "devices/core/scannerSystem.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"

using held = playerController::held;

// On and off

void playerLadderSystem::setLadderFoundState(bool state, ref<ladderSystem> newLadderSystem) {
    std::erase(reachableLadders, newLadderSystem);
    if (state) reachableLadders.push_back(newLadderSystem);
    else if (ladderFound && currentLadderSystem == newLadderSystem) setClimbing(false);
    if (reachableLadders.empty()) leaveLadder();
    else tryStartClimbing();
}

void playerLadderSystem::checkLadderEventsOnThirdPerson(bool state) {
    if (useEventsOnThirdPerson) state ? eventOnLocatedLadderOnThirdPerson() : eventOnRemovedLadderOnThirdPerson();
}

void playerLadderSystem::setLadderDirectionTransform(ref<transform> newLadderDirectionTransform,
        ref<transform> newLadderRaycastDirectionTransform) {
    ladderDirectionTransform = newLadderDirectionTransform;
    ladderRaycastDirectionTransform = newLadderRaycastDirectionTransform;
}

bool playerLadderSystem::canClimb() const {
    const playerController& c = *playerControllerManager;
    const bool isFit = !c.isDead && c.canRagdollMove && !c.driving;
    const bool isBusy = c.ignoreExternalActionsActiveState || c.actionActive || c.gravityPowerActive || c.flyModeActive;
    return !c.usedByAI && isFit && !isBusy && lastTimeJumpedOff.hasElapsed(0.5);
}

/// In third person whoever listens may change the view; then it climbs.
void playerLadderSystem::tryStartClimbing() {
    if (reachableLadders.empty() || ladderFound || !canClimb()) return;
    reachableLadders.front()->configureClimber(*this);
    if (playerControllerManager->isPlayerOnFirstPerson()) {
        previousLadderSystem = std::exchange(currentLadderSystem, reachableLadders.front());
        setClimbing(true);
    } else if (!ladderAnnounced && hasNormalView() && isApproachingLadder()) {
        ladderAnnounced = true;
        checkLadderEventsOnThirdPerson(true);
    }
}

/// Toward the rungs is up. In 2.5D, or while the camera looks across the rungs, so is up on the screen.
float playerLadderSystem::fixedViewClimbInput() const {
    const playerController& c = *playerControllerManager;
    const vector3 towardLadder = ladderRaycastDirectionTransform->forward();
    const bool looksAcross = std::fabs(dot(playerCameraManager->lockedMainCameraTransform->forward(), towardLadder)) < 0.5f;
    return clamp(dot(c.moveInput, towardLadder) + (c.isPlayerMovingOn2_5dWorld() || (ladderFound && looksAcross) ? c.verticalInput : 0), -1,
            1);
}

bool playerLadderSystem::hasNormalView() const {
    const auto scanner = playerCameraManager ? playerCameraManager->scannerManager : nullptr;
    return !playerControllerManager->isPlayerAimingInThirdPerson() && !(scanner && scanner->scannerModeIsActivated);
}

/// Who only walks past it, at its foot or its top, does not want to climb; nor who leaps off the roof beside it.
bool playerLadderSystem::isApproachingLadder() const {
    const playerController& c = *playerControllerManager;
    const float approach = c.isLockedCameraStateActive() ? fixedViewClimbInput()
                                                         : dot(normalized(c.moveInput), ladderRaycastDirectionTransform->forward());
    return isLadderAhead() && (!c.playerOnGround || approach > 0.5f);
}

/// A little above the feet, or at its foot the ray might pass just below it. What stands on the roof behind is not the ladder's wall.
bool playerLadderSystem::isLadderAhead() const {
    const transform& body = mainRigidbody->object().transform;
    const vector3 towardLadder = ladderRaycastDirectionTransform->forward();
    const float probeLength = dot(ladderDirectionTransform->position() - body.position(), towardLadder) + 0.8f;
    rayHit hit;
    return findSolid(body.position() + body.up() * 0.01f, towardLadder, hit, clamp(probeLength, 0, 2), layerToCheckLadderEnd);
}

void playerLadderSystem::setClimbing(bool state) {
    playerController& c = *playerControllerManager;
    ladderFound = state;
    movingOnLadder = movingOnLadderPreviously = false;
    c.setLadderFoundState(state);
    c.setPauseAllPlayerDownForces(state);
    c.setIgnoreExternalActionsActiveState(state);
    if (state) {
        c.hold({held::gravity, held::groundCheck, held::friction, held::viewChange, held::cameraZoom, held::headBob}, this);
        c.setRigidbodyVelocityToZero();
        c.setOnGroundState(false);
        c.setZeroFrictionMaterial();
        lastPosition = mainRigidbody->object().transform.position();
        preClimbJumpTime = c.getLastDoubleJumpTime();
    } else c.letGoAll(this);
    if (c.headBobManager) state ? c.headBobManager->stopAllHeadbobMovements() : c.headBobManager->pauseHeadBodWithDelay(0.5f);
    if (c.stepManager)
        state ? c.stepManager->setFootStepState(climbLadderFootStepStateName) : c.stepManager->setDefaultGroundFootStepState();
}

/// Who heard of a ladder in third person hears of the end, too, whatever the view is by then.
void playerLadderSystem::leaveLadder() {
    if (ladderFound) setClimbing(false);
    if (std::exchange(ladderAnnounced, false)) checkLadderEventsOnThirdPerson(false);
}

void playerLadderSystem::switchedOff() { leaveLadder(); }  // ladders take notice themselves of who is gone

// Climbing

void playerLadderSystem::step() {
    if (ladderFound && playerControllerManager->getLastDoubleJumpTime() != preClimbJumpTime) {  // the jump has the body now
        lastTimeJumpedOff.setToNow();
        leaveLadder();
    }
    tryStartClimbing();
    if (!ladderFound) return;
    readInput();
    updateClimbTarget();
    climb();
    updateFootsteps();
}

void playerLadderSystem::readInput() {
    verticalInput = playerControllerManager->verticalInput;
    horizontalInput = playerControllerManager->horizontalInput;
    if (playerControllerManager->isLockedCameraStateActive()) {
        movementDirection = 1;
        ladderVerticalInput = currentVerticalInput = fixedViewClimbInput();
        ladderHorizontalInput = currentHorizontalInput = dot(playerControllerManager->moveInput, ladderDirectionTransform->right());
        return;
    }
    const vector3 view = playerCameraTransform->forward(), ladderForward = ladderDirectionTransform->forward();
    ladderAngle = angleBetween(view, ladderForward);
    const bool looksAcross = (useLocalMovementDirection || useAlwaysLocalMovementDirection) && ladderAngle >= minAngleVerticalDirection
            && ladderAngle <= maxAngleVerticalDirection;
    if (looksAcross) {
        ladderSignedAngle = signedAngle(view, ladderForward, playerCameraTransform->up());
        movementDirection = ladderSignedAngle < 0 ? -1 : 1;
    } else movementDirection = ladderAngle > minAngleToInverseDirection ? -1 : 1;
    currentVerticalInput = looksAcross ? horizontalInput : verticalInput;
    currentHorizontalInput = looksAcross ? -verticalInput : horizontalInput;
    ladderVerticalInput = currentVerticalInput * static_cast<float>(movementDirection);
    ladderHorizontalInput = currentHorizontalInput * static_cast<float>(movementDirection);
}

void playerLadderSystem::updateClimbTarget() {
    const vector3 position = mainRigidbody->object().transform.position(), up = playerCameraTransform->up();
    const vector3 towardLadder = ladderRaycastDirectionTransform->forward();
    rayHit hit;
    ladderEndDetected = !isLadderAhead();
    const float castRadius = playerControllerManager->capsule->radius * 0.85f;  // he stands with a heel, too
    ladderStartDetected = findSolid(position + up * (castRadius + 0.1f), castRadius, -up, hit, 0.13f, layerToCheckLadderEnd);
    if (ladderEndDetected && ladderVerticalInput >= 0) ladderVerticalInput = 1;  // who is over the edge goes on by himself
    const vector3 beside = position + ladderDirectionTransform->right() * (0.8f * signOf(ladderHorizontalInput));
    const bool hasFloorBeside = findSolid(beside + up * 0.1f, -up, hit, 1, layerToCheckLadderEnd);
    if (!useLadderHorizontalMovement && !useAlwaysHorizontalMovementOnLadder && !hasFloorBeside) ladderHorizontalInput = 0;
    currentPlayerPosition = position;
    if (moveInLadderCenter && std::fabs(ladderHorizontalInput) < 0.01f)
        currentPlayerPosition += project(ladderDirectionTransform->position() - position, ladderDirectionTransform->right());
    // Over the edge and onto the floor it steps; down from the edge it climbs, once it no longer stands there.
    const bool stepsOff = ladderVerticalInput > 0 ? ladderEndDetected : ladderVerticalInput < 0 && ladderStartDetected;
    ladderMovementDirection = currentPlayerPosition
            + (stepsOff ? towardLadder : ladderDirectionTransform->up() * ladderVerticalMovementAmount) * ladderVerticalInput;
    ladderMovementDirection += ladderDirectionTransform->right() * (ladderHorizontalInput * ladderHorizontalMovementAmount);
}

/// By its velocity, so that it stops at what stands in its way.
void playerLadderSystem::climb() {
    const vector3 offset = ladderMovementDirection - mainRigidbody->object().transform.position();
    const float inputLength = length(vector2{ladderHorizontalInput, ladderVerticalInput}),
                speed = ladderMoovementSpeed * (inputLength > 0 ? std::min(inputLength, 1.f) : 1);
    mainRigidbody->setVelocity(withLengthAtMost(offset / frameTime(), speed));
}

void playerLadderSystem::updateFootsteps() {
    const vector3 position = mainRigidbody->object().transform.position();
    currentPositionOffset = position - std::exchange(lastPosition, position);
    movingOnLadder = length(currentPositionOffset) > 0.5f * frameTime();
    if (std::exchange(movingOnLadderPreviously, movingOnLadder) == movingOnLadder || !playerControllerManager->stepManager) return;
    if (movingOnLadder) playerControllerManager->stepManager->setFootStepState(climbLadderFootStepStateName);
    else playerControllerManager->stepManager->setDefaultGroundFootStepState();
}
