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
    originalWallRunningEnabled = wallRunningEnabled;
    if (COM) originalCOMYPosition = COM->localPosition().y;
}

bool wallRunningSystem::mayRun() const {
    const playerController& c = *mainPlayerController;
    const auto other = c.getCurrentExternalControllerBehavior();
    const bool floats = c.gravityPowerActive || c.isPlayerOnFFOrZeroGravityModeOn() || c.useFirstPersonPhysicsInThirdPersonActive || c.pauseAllPlayerDownForces;
    const bool isTaken = other && other->isBehaviorActive(), acts = c.ignoreExternalActionsActiveState || c.actionActive;
    return !isTaken && !floats && !acts;
}

/// A camera of the level may see him from anywhere.
vector2 wallRunningSystem::stick() const {
    const playerController& c = *mainPlayerController;
    if (!c.isLockedCameraStateActive() || c.isPlayerMovingOn2_5dWorld()) return {c.horizontalInput, c.verticalInput};
    const vector3 way = normalized(c.moveInput);
    return {dot(way, playerTransform->right()), dot(way, playerTransform->forward())};
}

/// Its hands reach for an edge: the keys that turn it back to the wall are not its own.
static bool fallsTowardEdge(const sceneObject& body) {
    const auto ledges = body.get<climbLedgeSystem>();
    return ledges && ledges->movingTowardSurfaceToHang;
}
void wallRunningSystem::checkIfActivateExternalForce() {
    if (wallRunningActive || !wallRunningEnabled || !wallRunningCanBeUsed) return;
    if (!mayRun() || fallsTowardEdge(object())) return;
    if (stick().y > 0 && !mainPlayerController->crouching && lastTimeWallRunningActive.isOver(0.05))
        for (const bool right : {true, false}) {
            if (!findWall(right, raycastDistance)) continue;
            if (!isRunAgainst() && !isNearGround() && !isCornerAhead()) meetWall(right);
            break;
        }
    if (!wallRunningActive && lastTimeWallRunningDisabled.isOver(half)) forgetSides();
}
vector3 wallRunningSystem::towardWall(bool right) const { return playerTransform->right() * (right ? 1.f : -1.f); }
bool wallRunningSystem::findWall(bool right, float reach) {
    rayHit hit;
    if (!findSolid(playerTransform->position() + playerTransform->up(), towardWall(right), hit, reach, raycastLayermask) || isLoose(hit.body)) return false;
    wallRunningHit = hit;
    return true;
}
/// A jump first carries it as high as it goes, or it would run with its feet on the ground.
bool wallRunningSystem::isNearGround() const {
    const vector3 up = playerTransform->up();
    const float low = dot(mainRigidbody->velocity(), up) > 1 ? 2 : 0.8f;
    rayHit hit;
    return findSolid(playerTransform->position() + up, -up, hit, 1 + low, raycastLayermask);
}
/// Who leaps at a wall rather than along it wants to get up there.
bool wallRunningSystem::isRunAgainst() const { return dot(playerTransform->forward(), wallRunningHit.normal) < -0.7f; }
bool wallRunningSystem::isCornerAhead() const {
    const vector3 up = playerTransform->up(), along = normalized(projectOnPlane(projectOnPlane(playerTransform->forward(), up), wallRunningHit.normal));
    const vector3 feet = playerTransform->position();
    const float radius = mainPlayerController->capsule->radius;
    rayHit hit;
    return findSolid(feet + up * 0.4f, feet + up * 1.5f, radius * 0.8f, along, hit, radius * 0.2f + 0.1f, raycastLayermask) && !isLoose(hit.body);
}
/// A fresh wall is run on at once; on the side of the last run only a moment after it was met again.
void wallRunningSystem::meetWall(bool right) {
    bool& isSide = right ? wallRunningOnRightSide : wallRunningOnLeftSide;
    bool& wasSide = right ? previouslyWallRunningOnRightSide : previouslyWallRunningOnLeftSide;
    if (!isSide) forgetSides();
    else if (!std::exchange(wasSide, true)) {
        lastTimeWallRunningOnRightSide.set();
        trace(right ? "Running Right Side" : "Running Left Side");
    }
    isSide = true;
    if (wasSide && !lastTimeWallRunningOnRightSide.isOver(0.3)) return;
    setWallRunningActiveState(true);
    wasSide = false;
}
void wallRunningSystem::forgetSides() {
    wallRunningOnRightSide = wallRunningOnLeftSide = previouslyWallRunningOnRightSide = previouslyWallRunningOnLeftSide = false;
}

void wallRunningSystem::updateControllerBehavior() {
    playerController& c = *mainPlayerController;
    if (!mayRun()) return setWallRunningActiveState(false);
    if (std::fabs(stick().y) <= 0.7f) return end(wallRunningStopMovemmentImpulse);
    if (!findWall(wallRunningOnRightSide, 1)) return end(wallRunningEndOfSurfaceImpulse);
    if (isCornerAhead()) return end(wallRunningStopMovemmentImpulse);
    changeHeight();
    if ((useStopWallRunnigAfterDelay || autoUseStopWallRunningAfterDelay) && lastTimeWallRunningActive.isOver(stopWallRunningDelay)) return end(wallRunningStopMovemmentImpulse);
    moveAlongWall();
    faceAlongWall();
    c.setCurrentFootStepsState();
    if (c.updateHeadbobState) c.setCurrentHeadBobState();
    if (useCharacterCOMOffset && COM) lean();
}
void wallRunningSystem::changeHeight() {
    const float aside = stick().x, share = mainPlayerController->getCurrentDeltaTime() / 0.02f;    // in slow motion steps are shorter
    if (useDownMovementOnWallRunning || autoUseDownMovementOnWallRunningActive) {
        if (lastTimeWallRunningActive.isOver(delayDownMovementOnWallRunning)) extraYPosition -= downMovementOnWallRunningAmount * share;
    } else if (useUpAndDownMovementOnWallRunning && std::fabs(aside) > half && lastTimeWallRunningActive.isOver(upAndDownMovementOnWallRunningDelay))
        extraYPosition += aside * upAndDownMovementOnWallRunningAmount * share * (wallRunningOnRightSide ? 1.f : -1.f);
}
/// By its velocity, so that it stays off the wall and stops at what stands in its way.
void wallRunningSystem::moveAlongWall() {
    playerController& c = *mainPlayerController;
    const vector3 up = playerTransform->up(), position = playerTransform->position();
    const vector3 away = normalized(projectOnPlane(wallRunningHit.normal, up));
    const vector3 along = normalized(projectOnPlane(playerTransform->forward(), away));
    const vector3 target = wallRunningHit.point + away * (c.capsule->radius + 0.02f) + along;
    currentMovementDirection = target + up * (playerYPositionOnWallRunningStart + extraYPosition - dot(target, up));
    const float speed = c.running ? wallSprintSpeed : wallRunningSpeed;
    const vector3 velocity = withLengthAtMost(currentMovementDirection - position, speed * c.getCurrentDeltaTime()) / gameTime().fixedStep;
    mainRigidbody->setVelocity(velocity);
    c.setCurrentVelocityValue(velocity);
}
void wallRunningSystem::faceAlongWall() {
    const vector3 up = mainPlayerController->getCurrentNormal();
    const rotation along = rotation::looking(projectOnPlane(-wallRunningHit.normal, up), up) * rotation::fromEuler(0, wallRunningOnRightSide ? -90.f : 90.f, 0);
    const float share = mainPlayerController->isPlayerOnFirstPerson() ? 1 : gameTime().fixedStep * playerRotationToSurfaceSpeedThirdPerson;
    playerTransform->setRotation(lerp(playerTransform->rotation(), along, share));
}
void wallRunningSystem::lean() {
    const float side = wallRunningOnRightSide ? -1.f : 1.f, share = clamp01(offsetAdjustmentSpeed * gameTime().fixedStep);
    COM->setLocalRotation(lerp(COM->localRotation(), rotation::fromEuler(0, 0, rotationOffsetOnCharacterCOM * side), share));
    COM->setLocalPosition(lerp(COM->localPosition(), {positionOffsetOnCharacterCOM * side, originalCOMYPosition, 0}, share));
}
