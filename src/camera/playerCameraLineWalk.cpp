// A view from the side has a line to walk on: whoever comes in walks onto it, and the camera has its distance from it.
#include "camera/camera2_5dZoneLimitSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/graphics/camera.h"

void playerCamera::movePlayerToDefaultHorizontalValue2_5d() {
    fixPlayerZPositionRoutine.stop();
    if (dead || driving || !playerControllerManager) return;
    const float away = std::fabs(depth(character()->position())) - std::fabs(depth(originalLockedCameraPivotPosition));
    if (std::fabs(away) >= 0.01f) fixPlayerZPositionRoutine = movePlayerToDefaultHorizontalValue2_5dRoutine();
}
/// The body goes straight to the line and keeps its height to gravity; its own legs rest until the camera is there, too.
routine playerCamera::movePlayerToDefaultHorizontalValue2_5dRoutine() {
    struct standing {
        ref<playerController> body;
        ref<component> by;
        ~standing() { if (body) body->letGo(playerController::held::movement, by); }
    } const legs{playerControllerManager, this};
    legs.body->hold(playerController::held::movement, this);

    const std::shared_ptr<cameraAxis> view = currentLockedCameraAxisInfo;
    const float from = depth(character()->position()), to = depth(originalLockedCameraPivotPosition);
    const float duration = numberOrZero(std::fabs(to - from) / view->adjustPlayerPositionToFixed2_5dPosition);
    const rotation before = character()->rotation();
    const vector3 side = cross(character()->up(), fromPlane({}, 1));
    const rotation along = rotation::looking(side * signOf(dot(side, character()->forward())), character()->up());
    {
        const whileRunning walks(walkingOntoLine, fixPlayerZPositionRoutine);
        for (float passed = 0; passed <= duration && using2_5ViewActive && currentLockedCameraAxisInfo == view;) {
            if (!legs.body->isPlayerMenuActive() && !legs.body->isUsingSubMenu()) passed += getCurrentDeltaTime();
            const float share = passed < duration ? passed / duration : 1;
            transform& body = *character();
            body.setPosition(fromPlane(onPlane(body.position()), lerp(from, to, share)));
            if (view->rotatePlayerToward2dCameraOnZoneEnter) body.setRotation(lerp(before, along, share));
            co_await nextFrame();
        }
    }
    if (!lockedCameraMoving) co_await seconds(0.6);
    else {
        co_await until([this] { return !lockedCameraMoving; });
        co_await nextFrame();
    }
}

// The camera's distance

void playerCamera::beginOnAxis() {
    horizontalOffsetOnSide = horizontalOffsetOnSideOnMoving = verticalOffsetOnMove = {};
    if (!nextCameraForwardPosition) return;
    const float place = *std::exchange(nextCameraForwardPosition, std::nullopt);
    if (lockedCameraMoving) setNewCameraForwardPosition(place);
    else moveAxisInDepth(place);
}
/// Leaving a view takes its limit away, so it comes with each entry, also after a free look round.
void playerCamera::takeLimitOfView() {
    const cameraAxis& view = *currentLockedCameraAxisInfo;
    if (view.useCameraLimitSystem && view.mainCamera2_5dZoneLimitSystem) view.mainCamera2_5dZoneLimitSystem->setCameraLimitOnPlayer(playerControllerSceneObject);
}
/// The picture stays where it is and glides there.
void playerCamera::setNewCameraForwardPosition(float newCameraForwardPosition) {
    if (!isOnFixedView()) {
        nextCameraForwardPosition = newCameraForwardPosition;
        return;
    }
    transform& eye = mainCamera->object().transform;
    const vector3 place = eye.position();
    const rotation turned = eye.rotation();
    moveAxisInDepth(newCameraForwardPosition);
    if (eye.parent() != lockedCameraPosition) return;   // somebody has borrowed it
    eye.setPose(place, turned);
    lockedCameraMovement(true);
}
void playerCamera::moveAxisInDepth(float place) {
    const transform& pivot = *lockedCameraPivot;        // which may be turned to look at the line
    const auto moved = [&](vector3 axis) { return pivot.directionToLocal(fromPlane(onPlane(pivot.directionToWorld(axis)), place)); };
    lockedCameraAxis->setLocalPosition(moved(lockedCameraAxis->localPosition()));
    vector3& home = currentLockedCameraAxisInfo->originalCameraAxisLocalPosition;
    home = moved(home);
}
