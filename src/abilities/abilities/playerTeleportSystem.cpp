#include "abilities/abilities/playerTeleportSystem.h"
#include "abilities/effects/timeBullet.h"
#include "abilities/powers/powerAim.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "platform/physics/queries.h"

void playerTeleportSystem::start() {
    assignMissingFromScene(mainTimeBullet);
    hideMarks();
}

void playerTeleportSystem::hideMarks() const {
    setActiveIfPresent(teleportMark, false);
    setActiveIfPresent(nowhereMark, false);
}

bool playerTeleportSystem::isForbidden() const {
    if (!teleportingEnabled || !mainPlayerController || !mainCameraTransform) return true;
    const bool isChangingGravity = mainGravitySystem && mainGravitySystem->isSearchingSurface();
    return isChangingGravity || (mainPlayerController->isPlayerOnZeroGravityMode() && !canTeleportOnZeroGravity);
}

/// The input itself: the body may be blocked.
bool playerTeleportSystem::hasMovementInput() const {
    const auto input = mainPlayerController->getPlayerInput();
    return input && !(input->getPlayerRawMovementAxis() == vector2());
}

// The key

void playerTeleportSystem::useAbilityPressDown() {
    holdTeleport();
    checkUseEventOnUseAbility();
}

void playerTeleportSystem::useAbilityPressUp() {
    releaseTeleport();
    disableAbilityCurrentActiveFromPressState();
}

void playerTeleportSystem::holdTeleport() {
    if (wasBusyAtPress() || isForbidden() || (stopTeleportIfMoving && hasMovementInput())) return;
    searchingForTeleport = true;
    lastTimeTeleportButtonPressed.setToNow();
}

void playerTeleportSystem::releaseTeleport() {
    if (wasBusyAtPress() || isForbidden()) return stopTeleportInProcess();
    const bool canTeleport = teleportCanBeExecuted && (useTeleportIfSurfaceNotFound || teleportSurfaceFound);
    endAim();
    if (canTeleport)
        teleportPlayer(playerControllerTransform, currentTeleportPosition, true, true, cameraFovOnTeleport, cameraFovOnTeleportSpeed,
                teleportSpeed, rotateTowardTeleportPosition, teleportInstantlyToPosition, useActionSystemOnTeleport,
                useSmoothCameraFollowStateOnTeleport, smoothCameraFollowDuration);
    else if (!teleportInProcess) setPlayerControlState(true);
}

void playerTeleportSystem::enableAbility() {
    if (std::exchange(wasTeleportingEnabled, false)) teleportingEnabled = true;
}

void playerTeleportSystem::disableAbility() {
    letGo();
    wasTeleportingEnabled |= std::exchange(teleportingEnabled, false);
}

/// Without the force of `addForceIfTeleportStops`.
void playerTeleportSystem::letGo() {
    endAim();
    endFlight();
}

// Aiming

void playerTeleportSystem::updateAbilityState() {
    if (isForbidden()) return;
    if (searchingForTeleport) {
        if (!teleportCanBeExecuted && (teleportInProcess || lastTimeTeleportButtonPressed.hasElapsed(holdButtonTimeToActivateTeleport)))
            beginAim();
        if (teleportCanBeExecuted) aim();
        if (wasBusyAtPress() || !abilityCurrentlyActiveFromPressDown || (stopTeleportIfMoving && hasMovementInput()))
            stopTeleportInProcess();
    }
    if (!teleportInProcess || !stopTeleportIfMoving || !hasMovementInput()) return;
    endFlight();
    const vector3 offset = currentTeleportPosition - playerControllerTransform->position();
    if (addForceIfTeleportStops) mainPlayerController->addExternalForce(normalized(offset) * forceIfTeleportStops);
}

void playerTeleportSystem::beginAim() {
    const bool isInAir = teleportInProcess || !mainPlayerController->isPlayerOnGround();
    endFlight();
    teleportCanBeExecuted = true;
    if (useBulletTimeOnTeleport && mainTimeBullet) mainTimeBullet->setBulletTimeStateFor(this, true, bulletTimeScaleOnTeleport);
    if (!isInAir) return;
    cancelMovingPowers(*this);
    setPlayerControlState(false);
}

void playerTeleportSystem::endAim() {
    teleportCanBeExecuted = searchingForTeleport = false;
    if (useTeleportMark) hideMarks();
    if (mainTimeBullet) mainTimeBullet->setBulletTimeStateFor(this, false, 1);
}

void playerTeleportSystem::aim() {
    const ray view = aimRayOf(*this, *mainCameraTransform, teleportLayerMask);
    const float distanceFromEye = distance(mainCameraTransform->position(), view.origin);
    rayHit hit;
    teleportSurfaceFound = findSolid(view.origin, view.direction, hit, maxDistanceToTeleport - distanceFromEye, teleportLayerMask,
            {playerControllerTransform});
    currentTeleportPositionNormal = teleportSurfaceFound ? hit.normal : vector3::up;
    currentTeleportPosition = teleportSurfaceFound ? besideSurface(hit) : view.at(maxDistanceToTeleportAir - distanceFromEye);
    if (useTeleportMark) showMarks(teleportSurfaceFound ? hit.point + hit.normal * 0.1f : currentTeleportPosition);
}

/// What is round or leans over may have the floor close beneath it.
vector3 playerTeleportSystem::besideSurface(const rayHit& surface) const {
    constexpr float away = 0.4f, gap = 0.02f;
    const vector3 start = surface.point + surface.normal * gap;
    rayHit next;
    const bool isNarrow = findSolid(start, surface.normal, next, away, teleportLayerMask, {playerControllerTransform});
    return start + surface.normal * ((isNarrow ? next.distance : away) - gap);
}

/// As large from afar as from nearby.
void playerTeleportSystem::showMarks(vector3 position) const {
    const transform& eye = *mainCameraTransform;
    const bool canTeleport = teleportSurfaceFound || useTeleportIfSurfaceNotFound;
    if (teleportMark) {
        teleportMark->transform.setPose(position, rotation::looking(currentTeleportPositionNormal, eye.up()));
        teleportMark->transform.setLocalScale(vector3::one * std::max(distance(eye.position(), position) / 7, 1.f));
    }
    if (nowhereMark) nowhereMark->transform.setPose(position, eye.rotation());
    setActiveIfPresent(teleportMark, canTeleport);
    setActiveIfPresent(nowhereMark, !canTeleport);
}

// The flight

void playerTeleportSystem::setPlayerControlState(bool state) {
    if (!mainPlayerController || std::exchange(hasTakenControl, !state) != state) return;
    playerController& controller = *mainPlayerController;
    using held = playerController::held;
    for (const held what : {held::movement, held::gravity, held::groundCheck, held::fallDamage, held::friction})
        state ? controller.letGo(what, this) : controller.hold(what, this);
    controller.setUsingAbilityActiveState(!state);
    controller.setRigidbodyVelocityToZero();
    if (state) return;
    controller.setZeroFrictionMaterial();
    controller.setPlayerOnGroundState(false);
}

void playerTeleportSystem::checkEventOnTeleport(bool state) {
    if (state ? useEventsOnStartTeleport : useEventsOnEndTeleport) (state ? eventsOnStartTeleport : eventsOnEndTeleport)();
}

void playerTeleportSystem::stopTeleporting() {
    teleportRoutine.stop();
    setPlayerControlState(true);
}

void playerTeleportSystem::endFlight() {
    stopTeleporting();
    setTeleportEndState();
}

void playerTeleportSystem::setTeleportEndState() {
    if (!std::exchange(teleportInProcess, false)) return;
    if (std::exchange(currentUseActionSystemOnTeleportValue, false)) mainPlayerController->stopCustomAction(actionNameUsedOnTeleport);
    if (changeCameraFovOnTeleport && mainPlayerCamera) mainPlayerCamera->setOriginalCameraFov();
    checkEventOnTeleport(false);
}

void playerTeleportSystem::teleportPlayer(ref<transform> objectToMove, vector3 teleportPosition, bool checkPositionAngle, bool changeFov,
        float newFovValue, float fovChangeSpeed, float speed, bool rotatePlayerTowardPosition, bool teleportInstantlyToPositionValue,
        bool useActionSystemOnTeleportValue, bool useSmoothCameraFollowStateOnTeleportValue, float smoothCameraFollowDurationValue) {
    if (!objectToMove || !mainPlayerController) return;
    cancelMovingPowers(*this);
    endFlight();
    const vector3 target = checkPositionAngle ? withHeadroom(teleportPosition) : teleportPosition;
    currentTeleportPosition = target;  // an interrupted flight pushes him there
    teleportInProcess = true;
    currentUseActionSystemOnTeleportValue = useActionSystemOnTeleportValue && !actionNameUsedOnTeleport.empty();
    if (currentUseActionSystemOnTeleportValue) mainPlayerController->activateCustomAction(actionNameUsedOnTeleport);
    if (mainPlayerCamera && useSmoothCameraFollowStateOnTeleportValue)
        mainPlayerCamera->activateUseSmoothCameraFollowStateDuration(smoothCameraFollowDurationValue);
    if (mainPlayerCamera && changeCameraFovOnTeleport && changeFov) mainPlayerCamera->setMainCameraFov(newFovValue, fovChangeSpeed);
    setPlayerControlState(false);
    checkEventOnTeleport(true);
    if (teleportInProcess)
        teleportRoutine = fly({objectToMove, target, speed, rotatePlayerTowardPosition, teleportInstantlyToPositionValue});
}

/// Below a ceiling he stands lower, but not in the floor. Where he can't even crouch he stops before it.
vector3 playerTeleportSystem::withHeadroom(vector3 position) const {
    constexpr float height = 2, step = 0.3f;
    const vector3 up = playerControllerTransform->up(), chest = playerControllerTransform->position() + up;
    for (;; position = moveToward(position, chest, step)) {
        rayHit ceiling, floor;
        if (!findSolid(position, up, ceiling, height, teleportLayerMask, {playerControllerTransform})) return position;
        const float drop = height - ceiling.distance;
        if (!findSolid(position, -up, floor, drop, teleportLayerMask, {playerControllerTransform})) return position - up * drop;
        const bool hasRoom = floor.distance + ceiling.distance >= mainPlayerController->capsuleHeightOnCrouch;
        if (hasRoom || position == chest) return position - up * floor.distance;
    }
}

/// Toward the target, about its own up.
void playerTeleportSystem::turnTowardTarget(const flight& course, float turnFraction) const {
    transform& body = *course.object;
    const vector3 flatOffset = projectOnPlane(course.target - body.position(), body.up());
    const float angle = flatOffset == vector3::zero ? 0 : signedAngle(body.forward(), flatOffset, body.up());
    if (course.isInstant || std::fabs(angle) > minAngleToRotateTowardTeleportDirection)
        body.setRotation(rotation::about(body.up(), angle * turnFraction) * body.rotation());
}

/// At constant speed, with a time limit: something may block it.
routine playerTeleportSystem::fly(flight course) {
    if (course.turnsToTarget && course.isInstant) turnTowardTarget(course, 1);
    if (course.isInstant || course.speed <= 0) course.object->setPosition(course.target);
    else {
        const float duration = distance(course.object->position(), course.target) / course.speed;
        float elapsed = 0, timeNearTarget = 0;
        while (course.object && distance(course.object->position(), course.target) >= 0.01f && elapsed <= duration + 1) {
            course.object->setPosition(moveToward(course.object->position(), course.target, course.speed * frameTime()));
            if (course.turnsToTarget) turnTowardTarget(course, 1 - std::exp(-0.5f * teleportRotationSpeed * frameTime()));
            elapsed += frameTime();
            co_await nextFrame();
            if (!course.object || distance(course.object->position(), course.target) >= 1) continue;
            timeNearTarget += frameTime();
            if (timeNearTarget <= 0.5f + 1 / course.speed) continue;
            logInformation("too much time without moving", this);
            break;
        }
    }
    endFlight();
    mainPlayerController->checkIfActivateCrouchState();  // below a low ceiling
}
