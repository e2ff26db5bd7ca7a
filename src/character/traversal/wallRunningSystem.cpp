// When a run along a wall begins, and what it does in each step.
#include "character/traversal/wallRunningSystem.h"
#include "blocks/ground.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/capsuleCollider.h"

void wallRunningSystem::start() {
    if (!playerTransform) playerTransform = &object().transform;
    actionActiveAnimatorID = animatorId(actionActiveAnimatorName);
    // Kept for setOriginalWallRunningEnabledState, which brings this value back after a zone has
    // set another.
    originalWallRunningEnabled = wallRunningEnabled;
    // lean keeps this height while it shifts the body sideways, and recoverAfterRun and
    // switchedOff return to it.
    if (COM) originalCOMYPosition = COM->localPosition().y;
}

// Asked before a run and again in each step of it, where false ends the run without a push.
bool wallRunningSystem::isBodyFree() const {
    const playerController& c = *mainPlayerController;
    const auto currentBehavior = c.getCurrentExternalControllerBehavior();
    const bool floats = c.gravityPowerActive || c.isPlayerOnFFOrZeroGravityModeOn() || c.useFirstPersonPhysicsInThirdPersonActive
            || c.pauseAllPlayerDownForces;
    const bool isBusy = currentBehavior && currentBehavior->isBehaviorActive(),
               isActing = c.ignoreExternalActionsActiveState || c.actionActive;
    return !isBusy && !floats && !isActing;
}

/// A locked camera may see him from anywhere.
vector2 wallRunningSystem::localInput() const {
    const playerController& c = *mainPlayerController;
    // Without a locked camera the axes already mean right and ahead. With one, the world direction
    // is measured against his own axes: input toward his right gives {1, 0}, wherever the camera
    // stands.
    if (!c.isLockedCameraStateActive() || c.isPlayerMovingOn2_5dWorld()) return {c.horizontalInput, c.verticalInput};
    const vector3 direction = normalized(c.moveInput);
    return {dot(direction, playerTransform->right()), dot(direction, playerTransform->forward())};
}

/// On its way to hang from an edge `climbLedgeSystem` overrides the player's input.
static bool isAboutToHang(const sceneObject& character) {
    const auto ledges = character.get<climbLedgeSystem>();
    return ledges && ledges->movingTowardSurfaceToHang;
}

void wallRunningSystem::checkIfActivateExternalForce() {
    if (wallRunningActive || !wallRunningEnabled || !wallRunningCanBeUsed) return;
    if (!isBodyFree() || isAboutToHang(object())) return;
    // Both setting off and jumping off set lastTimeWallRunningActive, so a wall just left by a
    // jump can't catch him again within 0.05 seconds.
    if (localInput().y > 0 && !mainPlayerController->crouching && lastTimeWallRunningActive.hasElapsed(0.05))
        for (const bool isRight : {true, false}) {
            // This has to come first: it stores wallRunningHit, which isFacingWall and
            // isWayBlocked then read.
            if (!findWall(isRight, raycastDistance)) continue;
            if (!isFacingWall() && !isNearGround() && !isWayBlocked()) tryStartRun(isRight);
            // The first side with a wall decides, even if no run came of it. Between two walls
            // that is the right one.
            break;
        }
    // Half a second after a run has ended its side no longer counts, and the next wall is a fresh
    // one on either side.
    if (!wallRunningActive && lastTimeWallRunningDisabled.hasElapsed(half)) forgetLastWall();
}

vector3 wallRunningSystem::sideDirection(bool right) const { return playerTransform->right() * (right ? 1.f : -1.f); }

// Looks sideways from 1 above his position. Bodies that physics moves are no walls.
bool wallRunningSystem::findWall(bool isRight, float maxDistance) {
    rayHit hit;
    if (!findSolid(playerTransform->position() + playerTransform->up(), sideDirection(isRight), hit, maxDistance, raycastLayermask)
            || isDynamic(hit.body))
        return false;
    // Written on success alone, so after a miss the hit still describes the wall found before.
    wallRunningHit = hit;
    return true;
}

/// A jump first carries it as high as it goes, or it would run with its feet on the ground.
bool wallRunningSystem::isNearGround() const {
    const vector3 up = playerTransform->up();
    // The ray starts 1 above his position and is 1 longer than minHeight, so it reaches 2 below
    // him while he rises faster than 1, and otherwise 0.8.
    const float minHeight = dot(mainRigidbody->velocity(), up) > 1 ? 2 : 0.8f;
    rayHit hit;
    return findSolid(playerTransform->position() + up, -up, hit, 1 + minHeight, raycastLayermask);
}

/// Who leaps at a wall rather than along it wants to get up there.
bool wallRunningSystem::isFacingWall() const { return dot(playerTransform->forward(), wallRunningHit.normal) < -0.7f; }

bool wallRunningSystem::isWayBlocked() const {
    // His forward direction, first levelled and then freed of its part toward the wall, so that
    // the wall he runs along doesn't count as an obstacle.
    const vector3 up = playerTransform->up(),
                  along = normalized(projectOnPlane(projectOnPlane(playerTransform->forward(), up), wallRunningHit.normal));
    const vector3 feet = playerTransform->position();
    const float radius = mainPlayerController->capsule->radius;
    rayHit hit;
    // The shape is slimmer than he is, and the distance makes up for it. With a capsule radius of
    // 0.5 it has a radius of 0.4 and moves 0.2, which ends 0.1 ahead of his capsule. Dynamic
    // bodies don't block the way.
    return findSolid(feet + up * 0.4f, feet + up * 1.5f, radius * 0.8f, along, hit, radius * 0.2f + 0.1f, raycastLayermask)
            && !isDynamic(hit.body);
}

/// A fresh wall is run on at once; on the side of the last run only a moment after it was met again.
void wallRunningSystem::tryStartRun(bool isRight) {
    // The side flags outlive the run. Suppose one on the right has just ended: the first step that
    // meets a right-hand wall sets isWaiting and the time, and returns. Later steps leave that
    // time alone, and once 0.3 seconds have passed the run begins. A wall on the left would
    // instead clear the flags of both sides and be run on at once.
    bool& isOnSide = isRight ? wallRunningOnRightSide : wallRunningOnLeftSide;
    bool& isWaiting = isRight ? previouslyWallRunningOnRightSide : previouslyWallRunningOnLeftSide;
    if (!isOnSide) forgetLastWall();
    else if (!std::exchange(isWaiting, true)) {
        lastTimeWallRunningOnRightSide.setToNow();
        logDebug(isRight ? "Running Right Side" : "Running Left Side");
    }
    // Set before the run becomes active, because the animation, camera state, steps and events are
    // chosen by wallRunningOnRightSide.
    isOnSide = true;
    if (isWaiting && !lastTimeWallRunningOnRightSide.hasElapsed(0.3)) return;
    setWallRunningActiveState(true);
    isWaiting = false;
}

void wallRunningSystem::forgetLastWall() {
    wallRunningOnRightSide = wallRunningOnLeftSide = previouslyWallRunningOnRightSide = previouslyWallRunningOnLeftSide = false;
}

// First come the reasons to stop, then the movement. findWall renews the hit that the later calls
// work with, and updateExtraHeight has to precede moveAlongWall for its change to count in the
// same step.
void wallRunningSystem::updateControllerBehavior() {
    playerController& c = *mainPlayerController;
    if (!isBodyFree()) return setWallRunningActiveState(false);
    // A run begins with any input ahead above 0, but needs a size above 0.7 to go on.
    if (std::fabs(localInput().y) <= 0.7f) return leaveWall(wallRunningStopMovemmentImpulse);
    // The reach of 1 is longer than the default 0.6 for beginning, so a small gap to the wall
    // doesn't end the run.
    if (!findWall(wallRunningOnRightSide, 1)) return leaveWall(wallRunningEndOfSurfaceImpulse);
    if (isWayBlocked()) return leaveWall(wallRunningStopMovemmentImpulse);
    updateExtraHeight();
    if ((useStopWallRunnigAfterDelay || autoUseStopWallRunningAfterDelay) && lastTimeWallRunningActive.hasElapsed(stopWallRunningDelay))
        return leaveWall(wallRunningStopMovemmentImpulse);
    moveAlongWall();
    faceAlongWall();
    c.setCurrentFootStepsState();
    if (c.updateHeadbobState) c.setCurrentHeadBobState();
    if (useCharacterCOMOffset && COM) lean();
}

void wallRunningSystem::updateExtraHeight() {
    // in slow motion steps are shorter
    const float sideInput = localInput().x, stepRatio = mainPlayerController->getCurrentDeltaTime() / 0.02f;
    // Sinking takes precedence: while it is on, the stick doesn't change the height, not even
    // during the delay. Otherwise the stick lifts him when pushed toward the wall, on either side,
    // because the sign is turned for a left-hand wall. A step of 0.01 seconds has a ratio of 0.5
    // and so adds half the amount.
    if (useDownMovementOnWallRunning || autoUseDownMovementOnWallRunningActive) {
        if (lastTimeWallRunningActive.hasElapsed(delayDownMovementOnWallRunning))
            extraYPosition -= downMovementOnWallRunningAmount * stepRatio;
    } else if (useUpAndDownMovementOnWallRunning && std::fabs(sideInput) > half
            && lastTimeWallRunningActive.hasElapsed(upAndDownMovementOnWallRunningDelay))
        extraYPosition += sideInput * upAndDownMovementOnWallRunningAmount * stepRatio * (wallRunningOnRightSide ? 1.f : -1.f);
}

/// By its velocity, so that it stays off the wall and stops at what stands in its way.
void wallRunningSystem::moveAlongWall() {
    playerController& c = *mainPlayerController;
    const vector3 up = playerTransform->up(), position = playerTransform->position();
    const vector3 away = normalized(projectOnPlane(wallRunningHit.normal, up));
    const vector3 along = normalized(projectOnPlane(playerTransform->forward(), away));
    // A point one unit ahead, far enough from the wall for his capsule to keep a gap of 0.02.
    const vector3 target = wallRunningHit.point + away * (c.capsule->radius + 0.02f) + along;
    // Swaps the target's own height for the wanted one. With a start at 5, an extra of -0.2 and a
    // target at 3, it adds 1.8 and ends at 4.8.
    currentMovementDirection = target + up * (playerYPositionOnWallRunningStart + extraYPosition - dot(target, up));
    const float speed = c.running ? wallSprintSpeed : wallRunningSpeed;
    // The way to the target is cut to what one step allows, then turned into a velocity. At speed
    // 8 with both times 0.02 that is at most 0.16, hence 8; a shorter current delta time slows him
    // in proportion.
    const vector3 velocity = withLengthAtMost(currentMovementDirection - position, speed * c.getCurrentDeltaTime()) / gameTime().fixedStep;
    mainRigidbody->setVelocity(velocity);
    c.setCurrentVelocityValue(velocity);
}

void wallRunningSystem::faceAlongWall() {
    const vector3 up = mainPlayerController->getCurrentNormal();
    // Looks straight at the wall, then turns a quarter away from it, so that it ends up on the
    // side he runs on.
    const rotation target = rotation::looking(projectOnPlane(-wallRunningHit.normal, up), up)
            * rotation::fromEuler(0, wallRunningOnRightSide ? -90.f : 90.f, 0);
    // In first person he turns at once. In third person a fixed step of 0.02 and the default speed
    // 5 cover a tenth of the remaining turn.
    const float lerpFactor =
            mainPlayerController->isPlayerOnFirstPerson() ? 1 : gameTime().fixedStep * playerRotationToSurfaceSpeedThirdPerson;
    playerTransform->setRotation(lerp(playerTransform->rotation(), target, lerpFactor));
}

void wallRunningSystem::lean() {
    // Beside a right-hand wall the defaults lead to a roll of -10 and a local x of -0.15, beside a
    // left-hand one to 10 and 0.15. The clamp keeps a high speed from overshooting.
    const float side = wallRunningOnRightSide ? -1.f : 1.f, lerpFactor = clamp01(offsetAdjustmentSpeed * gameTime().fixedStep);
    COM->setLocalRotation(lerp(COM->localRotation(), rotation::fromEuler(0, 0, rotationOffsetOnCharacterCOM * side), lerpFactor));
    COM->setLocalPosition(lerp(COM->localPosition(), {positionOffsetOnCharacterCOM * side, originalCOMYPosition, 0}, lerpFactor));
}
