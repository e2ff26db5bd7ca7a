// A view from the side has a line to walk on: whoever comes in walks onto it, and the camera has its distance from it.
#include "camera/camera2_5dZoneLimitSystem.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/graphics/camera.h"

void playerCamera::movePlayerToDefaultHorizontalValue2_5d() {
    inner->fixPlayerZPositionRoutine.stop();
    if (dead || driving || !playerControllerManager) return;
    const float depthDifference =
            std::fabs(inner->viewPlaneDepth(character()->position())) - std::fabs(inner->viewPlaneDepth(originalLockedCameraPivotPosition));
    if (std::fabs(depthDifference) >= 0.01f)
        inner->fixPlayerZPositionRoutine = internals::movePlayerToDefaultHorizontalValue2_5dRoutine(*this);
}

/// The body goes straight to the line and keeps its height to gravity; its own legs rest until the camera is there, too.
routine playerCamera::internals::movePlayerToDefaultHorizontalValue2_5dRoutine(playerCamera& rig) {
    struct movementHold {
        ref<playerController> controller;
        ref<component> holder;

        ~movementHold() {
            if (controller) controller->letGo(playerController::held::movement, holder);
        }
    } const movementGuard{rig.playerControllerManager, &rig};

    movementGuard.controller->hold(playerController::held::movement, &rig);

    const shared<cameraAxis> view = rig.currentLockedCameraAxisInfo;
    const float from = rig.inner->viewPlaneDepth(rig.character()->position()),
                to = rig.inner->viewPlaneDepth(rig.originalLockedCameraPivotPosition);
    const float duration = finiteOrZero(std::fabs(to - from) / view->adjustPlayerPositionToFixed2_5dPosition);
    const rotation startRotation = rig.character()->rotation();
    const vector3 alongLine = cross(rig.character()->up(), rig.inner->fromViewPlane({}, 1));
    const rotation facing = rotation::looking(alongLine * signOf(dot(alongLine, rig.character()->forward())), rig.character()->up());
    {
        const scopedFlag walks(rig.leadingPlayerOntoLine, rig.inner->fixPlayerZPositionRoutine);
        for (float elapsed = 0; elapsed <= duration && rig.using2_5ViewActive && rig.currentLockedCameraAxisInfo == view;) {
            if (!movementGuard.controller->isPlayerMenuActive() && !movementGuard.controller->isUsingSubMenu())
                elapsed += rig.getCurrentDeltaTime();
            const float fraction = elapsed < duration ? elapsed / duration : 1;
            transform& body = *rig.character();
            body.setPosition(rig.inner->fromViewPlane(rig.inner->toViewPlane(body.position()), lerp(from, to, fraction)));
            if (view->rotatePlayerToward2dCameraOnZoneEnter) body.setRotation(lerp(startRotation, facing, fraction));
            co_await nextFrame();
        }
    }
    if (!rig.lockedCameraMoving) co_await seconds(0.6);
    else {
        co_await until([&rig] { return !rig.lockedCameraMoving; });
        co_await nextFrame();
    }
}

// The camera's distance

void playerCamera::prepareFixedView() {
    inner->horizontalOffsetOnSide = inner->horizontalOffsetOnSideOnMoving = inner->verticalOffsetOnMove = {};
    if (!inner->pendingForwardPosition) return;
    const float forwardPosition = *std::exchange(inner->pendingForwardPosition, std::nullopt);
    if (lockedCameraMoving) setNewCameraForwardPosition(forwardPosition);
    else inner->setAxisDepth(forwardPosition);
}

/// Leaving a view takes its limit away, so it comes with each entry, also after a free look round.
void playerCamera::internals::applyCameraLimit() {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    if (view.useCameraLimitSystem && view.mainCamera2_5dZoneLimitSystem)
        view.mainCamera2_5dZoneLimitSystem->setCameraLimitOnPlayer(rig.playerControllerSceneObject);
}

/// The picture stays where it is and glides there.
void playerCamera::setNewCameraForwardPosition(float newCameraForwardPosition) {
    if (!isOnFixedView()) {
        inner->pendingForwardPosition = newCameraForwardPosition;
        return;
    }
    transform& eye = mainCamera->object().transform;
    const vector3 worldPosition = eye.position();
    const rotation worldRotation = eye.rotation();
    inner->setAxisDepth(newCameraForwardPosition);
    if (eye.parent() != lockedCameraPosition) return;  // somebody has borrowed it
    eye.setPose(worldPosition, worldRotation);
    lockedCameraMovement(true);
}

void playerCamera::internals::setAxisDepth(float newDepth) {
    const transform& pivot = *rig.lockedCameraPivot;  // which may be turned to look at the line
    const auto withDepth = [&](vector3 localPosition) {
        return pivot.directionToLocal(fromViewPlane(toViewPlane(pivot.directionToWorld(localPosition)), newDepth));
    };
    rig.lockedCameraAxis->setLocalPosition(withDepth(rig.lockedCameraAxis->localPosition()));
    vector3& originalPosition = rig.currentLockedCameraAxisInfo->originalCameraAxisLocalPosition;
    originalPosition = withDepth(originalPosition);
}
