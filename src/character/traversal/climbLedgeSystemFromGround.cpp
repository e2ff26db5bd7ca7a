// Over the edge: it finds a drop ahead, shows that it can be hung from, steps off and comes back to the wall in the air.
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiRect.h"

/// Only a player's own keys lead there: who is led by the AI has a way of his own.
bool climbLedgeSystem::canSearchForEdge() const {
    return checkForHangFromLedgeOnGround && playerInput && !playerControllerManager->isCharacterUsedByAI()
            && !playerControllerManager->isPlayerNavMeshEnabled();
}

void climbLedgeSystem::findEdgeToHangFrom() {
    if (!canSearchForEdge() || !lastTimeLedgeToHangFound.hasElapsed(1)
            || (onlyHangFromLedgeIfPlayerIsNotMoving && !playerControllerManager->isPlayerMoving(0)))
        return;
    const transform& probe = *hangFromLedgeOnGroundRaycastPosition;
    const vector3 down = probe.forward(), back = -probe.up(), up = playerTransform->up(), ahead = playerTransform->forward();
    vector3 from = probe.position();
    rayHit hit;
    const float forwardOffset = dot(from - playerTransform->position(), ahead), upOffset = dot(from - playerTransform->position(), up);
    for (const float height : {upOffset, 0.1f})  // something stands on the edge: a wall, a kerb too high to step over, a net
        if (findSolid(from - ahead * forwardOffset + up * (height - upOffset), ahead, hit, forwardOffset, raycastLayers,
                    {playerTransform.get()}))
            return;
    if (findSolid(from, down, hit, checkForHangFromLedgeOnGroundRaycastDistance, layerMaskToCheck)) return;

    const float size = playerTransform->worldScale().y;
    int tries = 100;
    while (!findSolid(from, down, hit, climbLedgeRayDownDistance * size, layerMaskToCheck)) {
        if (!--tries) return;
        from += back * 0.05f;
    }
    const vector3 edge = hit.point + up * 0.04f;
    const ref<sceneObject> surface = hit.object;
    if (!checkLedgeZone(surface) || !canCheckForHangFromLedgeOnGround) return;

    if (!findSolid(edge + ahead * 1.4f - up, -ahead, hit, checkForHangFromLedgeOnGroundRaycastDistance, layerMaskToCheck)) return;
    if (gravityManager && gravityManager->walksOverEdgeTo(*hit.object)) return;
    surfaceToHangNormal = hit.normal;
    if (findSolid(edge + surfaceToHangNormal * 0.5f, -up, hit, 2 * size, layerMaskToCheck)) return;  // it could just as well step down
    holdLedgeZone->setPose(edge + surfaceToHangNormal * 0.5f, rotation::looking(-surfaceToHangNormal, up));
    anchorMarkers(*surface);
    lastTimeLedgeToHangFound.setToNow();
    surfaceToHangOnGroundFound = true;
}

// The hint

void climbLedgeSystem::beforeDrawing() {
    if (surfaceToHangOnGroundFound) updateLedgeIcon();
}

void climbLedgeSystem::updateLedgeIcon() {
    if (movingTowardSurfaceToHang || !onlyHangFromLedgeIfPlayerIsNotMoving || !playerControllerManager->isPlayerOnGround()) return;
    screenPoint point(holdLedgeZone->position(), mainCamera,
            hangFromLedgeIconRectTransform ? hangFromLedgeIconRectTransform->canvas() : nullptr);
    const bool hasToLook = hasToLookAtLedgePositionOnFirstPerson && playerControllerManager->isPlayerOnFirstPerson();
    ledgeZoneCloseEnoughToScreenCenter =
            point.isOnScreen && !(useMaxDistanceToCameraCenter && length(point.canvasPosition) > maxDistanceToCameraCenter);
    if (!useHangFromLedgeIcon) return;
    if (hangFromLedgeIconRectTransform) point.clampForLabel(*hangFromLedgeIconRectTransform);
    hangFromLedgeIconRectTransform->setAnchoredPosition(useFixedDeviceIconPosition ? originalDeviceIconPosition : point.canvasPosition);
    enableOrDisableHangFromLedgeIcon(hasToLook ? ledgeZoneCloseEnoughToScreenCenter : point.isOnScreen);
}

void climbLedgeSystem::enableOrDisableHangFromLedgeIcon(bool state) {
    if (hangFromLedgeIcon) hangFromLedgeIcon->setActive(state);
}

// The way there

/// A short tap toward the edge steps off; whoever goes on walking means something else.
void climbLedgeSystem::handleEdgeInput() {
    if (!onlyHangFromLedgeIfPlayerIsNotMoving) {
        startWalkToEdge();
        return;
    }
    const bool isPressed = playerControllerManager->isPlayerUsingInput(),
               wasPressed = std::exchange(walkToEdge.moveInputPressed, isPressed);
    if (isPressed && !wasPressed) {
        lastTimeVerticalInputPressed.setToNow();
        walkToEdge.pressedTowardEdge =
                stickAngleTo(playerControllerManager->getRawAxisValues(), holdLedgeZone->position() - playerTransform->position()) < 90;
    }
    if (isPressed || !wasPressed || !lastTimeLedgeToHangFound.hasElapsed(0.5)) return;  // he has just come there
    if (hasToLookAtLedgePositionOnFirstPerson && playerControllerManager->isPlayerOnFirstPerson() && !ledgeZoneCloseEnoughToScreenCenter)
        return;
    if (walkToEdge.pressedTowardEdge && !lastTimeVerticalInputPressed.hasElapsed(0.4)) startWalkToEdge();
    else stopHangFromLedge();
}

void climbLedgeSystem::startWalkToEdge() {
    lastTimeMovingTowardSurfaceToHang.setToNow();
    movingTowardSurfaceToHang = previouslyMovingTowardSurfaceToHang = true;
    playerControllerManager->overrideMainCameraTransformDirection(holdLedgeZone, true);
    enableOrDisableHangFromLedgeIcon(false);
}

/// Each physics step. `holdLedgeZone` faces the wall: back is over the edge, forward to it.
void climbLedgeSystem::updateWalkToEdge() {
    if (!surfaceToHangOnGroundFound) return;
    const bool onGround = playerControllerManager->isPlayerOnGround();
    if (!canSearchForEdge()) {
        stopHangFromLedge();
        return;
    }
    if (!movingTowardSurfaceToHang) {
        // a tap can carry him off before it ends
        const bool mayBeTap = walkToEdge.moveInputPressed && walkToEdge.pressedTowardEdge && !lastTimeVerticalInputPressed.hasElapsed(0.4);
        const bool leaps = dot(mainRigidbody->velocity(), playerTransform->up()) > 1;
        if (onlyHangFromLedgeIfPlayerIsNotMoving && !onGround && (!mayBeTap || leaps)) stopHangFromLedge();
        return;
    }
    const bool cancelled = canCancelHangFromLedge && onlyHangFromLedgeIfPlayerIsNotMoving
            && lastTimeMovingTowardSurfaceToHang.hasElapsed(0.5) && !(playerInput->getAuxRawMovementAxis() == vector2());
    if (cancelled || (onGround && walkToEdge.inAir) || lastTimeMovingTowardSurfaceToHang.hasElapsed(timeToCancelHangFromLedgeIfNotFound)) {
        stopHangFromLedge();
        return;
    }
    const vector3 up = playerTransform->up(), toHoldMarker = holdLedgeZone->position() - playerTransform->position();
    const bool isPastEdge = dot(toHoldMarker, holdLedgeZone->forward()) > -0.3f || dot(toHoldMarker, up) > 0.2f;
    // no ground is felt any more, but the body still rests on the edge
    if (!walkToEdge.inAir && (onGround || !isPastEdge)) {
        setInputOverride({0, -1});
        return;
    }
    walkToEdge.inAir = true;
    // Whoever falls faster is on the ground below a low edge before his hands find it, whoever falls slower comes back onto it.
    const float fallSpeed = -dot(mainRigidbody->velocity(), up);
    if (dot(toHoldMarker, up) < 2.2f) mainRigidbody->setVelocity(mainRigidbody->velocity() + up * (fallSpeed - clamp(fallSpeed, 2, 4)));
    if (playerControllerManager->isPlayerOnFirstPerson() && !std::exchange(walkToEdge.viewTurnStarted, true))
        rotateTowardLedgeOnFirstPerson();
    setInputOverride({0, 1});  // at once: who flies on while the view turns no longer reaches the wall
}

/// While he falls: once he hangs, it would turn through his body.
void climbLedgeSystem::turnThirdPersonView() {
    if (walkToEdge.inAir && mainPlayerCamera && !playerControllerManager->isPlayerOnFirstPerson())
        mainPlayerCamera->lookInPlayerDirection(8, true, false);
}

void climbLedgeSystem::setInputOverride(vector2 stick) {
    const bool overrides = !(stick == vector2());
    if (walkToEdge.isInputOverridden || overrides) playerInput->overrideInputValues(stick, overrides);
    walkToEdge.isInputOverridden = overrides;
}

void climbLedgeSystem::stopHangFromLedge() {
    if (!std::exchange(surfaceToHangOnGroundFound, false)) return;
    stopRotateTowardLedgeOnFirstPersonRoutine();
    setInputOverride({});
    if (std::exchange(movingTowardSurfaceToHang, false)) playerControllerManager->overrideMainCameraTransformDirection({}, false);
    walkToEdge = {};
    ledgeAnchor = {};
    enableOrDisableHangFromLedgeIcon(false);
}

void climbLedgeSystem::rotateTowardLedgeOnFirstPerson() { rotateToLedgeOnFirstPersonRoutine = rotateTowardLedgeOnFirstPersonRoutine(); }

void climbLedgeSystem::stopRotateTowardLedgeOnFirstPersonRoutine() { rotateToLedgeOnFirstPersonRoutine.stop(); }

routine climbLedgeSystem::rotateTowardLedgeOnFirstPersonRoutine() {
    const ref<transform> rig = mainPlayerCamera->playerCameraTransform;
    const rotation start = playerTransform->rotation(), target = rotation::looking(-surfaceToHangNormal, playerTransform->up());
    for (float lerpFactor = 0; lerpFactor < 1; co_await nextFrame()) {
        lerpFactor = std::min(lerpFactor + frameTime() * adjustToHoldOnLedgeRotationSpeed, 1.f);
        rig->setRotation(slerp(start, target, lerpFactor));
    }
}
