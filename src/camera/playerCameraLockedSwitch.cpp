// Into the fixed views of a level, from one to the next, and out again. Nothing else changes the view's state.
#include "camera/playerCamera.h"
#include "camera/setTransparentSurfaces.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "platform/graphics/camera.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::enterViewState(viewStates next) {
    viewState = next;
    cameraType = isOnFixedView() ? typeOfCamera::locked : typeOfCamera::free;       // on its way out it is free already
    cameraCurrentlyLocked = next != viewStates::free;
    lockedCameraMoving = next == viewStates::arriving || next == viewStates::leaving;
    lookingAtFixedTarget = lockState == lockStates::target && isOnFixedView();        // a lock may go along into a view from above
    updateReticleActive();
}
void playerCamera::setCameraToFreeOrLocked(typeOfCamera state, std::shared_ptr<cameraAxis> lockedCameraInfo) {
    if (!lockedCameraInfo) return;
    if (!isRigComplete()) return void(viewAtStart = {state, lockedCameraInfo});     // the rig has not begun yet
    state == typeOfCamera::locked ? lockTo(lockedCameraInfo) : setFree(lockedCameraInfo);
}

/// A weapon that is only up for a shot goes down by itself.
static bool aimsOnPurpose(const ref<playerWeaponsManager>& arms) { return arms && arms->isAimingWeapons() && !arms->isUsingFreeFireMode(); }

void playerCamera::lockTo(const std::shared_ptr<cameraAxis>& view) {
    if (!view->axis || !view->cameraPosition) return;
    currentLockedCameraAxisInfo = view;
    if (temporalCameraViewToLockedCameraActive) return;
    if (view == previousLockedCameraAxisInfo) return takeLimitOfView();
    const bool first = viewState == viewStates::free || viewState == viewStates::leaving;
    const bool aimed = first && !firstPersonActive && aimsOnPurpose(weaponsManager);
    stopRotateLockedCameraFixedRotationAmount();
    arriveAboveGround();                       // in the last view
    if (first) setCurrentAxisTransformValues(mainCameraTransform);          // who runs on keeps his way
    holdPicture();
    if (first) leaveFreeView();
    lockedCameraCanFollow = inputNotPressed = false;
    lockedCameraChanged = true;
    const auto before = previousLockedCameraAxisInfo;
    applyAxis(view);
    previousLockedCameraAxisInfo = view;
    if (view->disablePreviousCameraLimitSystem) useCameraLimit = false;
    placeFixedRig(*view);
    standOnWall();
    takeLimitOfView();
    resetLockedCameraInput();

    changeHome(viewStates::fixed, view->smoothCameraTransition);
    beginOnAxis();
    if (aimed) weaponsManager->inputAimWeapon();
    callLockedCameraEventOnExit(before);
    callLockedCameraEventOnEnter(view);
}
/// What the player sees of himself is taken back by value when the view is free again.
void playerCamera::leaveFreeView() {
    if (usingZoomOn) setZoom(false);
    stopLookAtTargetEnabledStateDuration();    // the help with an aim that began before
    previouslyInFirstPerson = firstPersonActive;
    if (firstPersonActive) changeCameraView();
    stopAllHeadbobMovements();
    stopShakeCamera();
    previousFreeCameraStateName = currentStateName;
    hold(defaultLockedCameraStateName, this);
    arriveInState();
}
/// The second rig becomes a copy of the view's own chain.
void playerCamera::placeFixedRig(const cameraAxis& view) {
    const ref<transform> base = view.lockedCameraPivot ? view.lockedCameraPivot : view.axis->parent();
    hangFixedPivot();
    base ? lockedCameraPivot->setPose(base->position(), base->rotation()) : lockedCameraPivot->setPose({}, {});
    lockedCameraAxis->setPose(view.axis->position(), view.axis->rotation());
    lockedCameraPosition->setPose(view.cameraPosition->position(), view.cameraPosition->rotation());
    if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
    if (targetToFollow && (view.useZeroCameraTransition || (activatingLockedCameraByInputActive && view.followPlayerPosition)))
        lockedCameraPivot->setPosition(view.useWaypoints ? pointOnRail() : getPositionToLimit(false));
    followPlayerPositionOnLockedCamera(0);      // one that does not lag behind is there in its first picture

    const auto take = [](const ref<transform>& own, const ref<transform>& levels) { if (levels) own->setLocalPose(levels->localPosition(), levels->localRotation()); };
    lookCameraParent->setRotation({});          // the line is one of the world
    if (targetToFollow) lookCameraParent->setPosition(targetToFollow->position());
    if (view.use2_5dView) take(lookCameraPivot, view.pivot2_5d), take(lookCameraDirection, view.lookDirection2_5d);
    if (view.useTopDownView) take(lookCameraPivot, view.topDownPivot), take(lookCameraDirection, view.topDownLookDirection);
    if (!view.lookAtPlayerPosition) return;
    calculateLockedCameraLookAtPlayerPosition();
    lockedCameraPosition->setLocalRotation(rotation::fromEuler(currentLockedLimitLookAngle.x, 0, 0));
    lockedCameraAxis->setLocalRotation(rotation::fromEuler(0, currentLockedLimitLookAngle.y, 0));
}
/// Seen from the side: whoever comes in may stand on one already.
void playerCamera::standOnWall() {
    if (!using2_5ViewActive || !gravityManager || angleBetween(gravityManager->currentNormal, vector3::up) < 0.01f) return;
    turnWithGround(gravityManager->currentNormal);
    arriveAboveGround();
}

/// All that a view borrows of others. Each owner hears of it only when it changes; none gives everything back.
void playerCamera::applyAxis(const std::shared_ptr<cameraAxis>& view) {
    static const cameraAxis free;
    const cameraAxis &next = view ? *view : free, &before = previousLockedCameraAxisInfo ? *previousLockedCameraAxisInfo : free;
    const bool wasLocked = bool(previousLockedCameraAxisInfo);
    using2_5ViewActive = next.use2_5dView;
    useTopDownView = next.useTopDownView;
    moveInXAxisOn2_5d = next.moveInXAxisOn2_5d;
    originalLockedCameraPivotPosition = next.originalLockedCameraPivotPosition;
    clampAimDirections = next.clampAimDirections;
    numberOfAimDirections = static_cast<int>(next.numberOfAimDirections);
    horizontalCameraLimitActiveOnGround = !next.use2_5dView;
    setLookDirection = next.useTopDownView && next.showCameraCursorWhenNotAiming && !(wasLocked && playerAiming);
    const bool dropsCursor = before.showCameraCursorWhenNotAiming && !next.showCameraCursorWhenNotAiming && !playerAiming;
    if (dropsCursor) setCurrentLockedCameraCursor(nullptr);
    if (!next.useTopDownView || dropsCursor) setLookAtTargetState(false, nullptr);

    if (playerControllerManager) {
        playerController& body = *playerControllerManager;
        if (next.use2_5dView != before.use2_5dView) body.set3dOr2_5dWorldType(!next.use2_5dView);
        if (bool(view) != wasLocked || next.useTankControls != before.useTankControls || next.useRelativeMovementToLockedCamera != before.useRelativeMovementToLockedCamera)
            body.setLockedCameraState(bool(view), next.useTankControls, view && next.useRelativeMovementToLockedCamera);
        if (next.deactivateRootMotionOnStrafeActiveOnLockedView != before.deactivateRootMotionOnStrafeActiveOnLockedView)
            body.setDeactivateRootMotionOnStrafeActiveOnLockedViewState(next.deactivateRootMotionOnStrafeActiveOnLockedView);
        if (next.changeRootMotionActive) body.setUseRootMotionActiveState(next.useRootMotionActive);
        else if (before.changeRootMotionActive) body.setOriginalUseRootMotionActiveState();
    }
    const bool isLed = playerNavMeshManager && playerNavMeshManager->isUsingPlayerNavmeshExternallyActive();       // he arrives first
    if (playerNavMeshManager && !isLed && next.usePointAndClickSystem != before.usePointAndClickSystem) playerNavMeshManager->setPlayerNavMeshEnabledState(next.usePointAndClickSystem);
    if (setTransparentSurfacesManager) {
        if (!wasLocked) seeThroughOnFreeView = setTransparentSurfacesManager->checkSurfaceActive;
        setTransparentSurfacesManager->setLockedCameraActiveState(bool(view));
        const bool now = setTransparentSurfacesManager->checkSurfaceActive, isAsLeft = now == before.useTransparetSurfaceSystem;      // or the level has changed it for good
        const bool wanted = view ? next.useTransparetSurfaceSystem : isAsLeft ? seeThroughOnFreeView : now;
        if (wanted != now) setTransparentSurfacesManager->setCheckSurfaceActiveState(wanted);
    }
    if (next.use2_5dView && next.useDefaultZValue2_5d) movePlayerToDefaultHorizontalValue2_5d();
    enableOrDisableMainCameraReticle(!view);
}

// Back to the free view

void playerCamera::setFree(const std::shared_ptr<cameraAxis>& exit) {
    if (viewState == viewStates::free || viewState == viewStates::leaving) {
        temporalCameraViewToLockedCameraActive = false; // out of the zone while looking round: nothing to return to
        return;
    }
    currentLockedCameraAxisInfo = exit;
    stopRotateLockedCameraFixedRotationAmount();
    const auto before = previousLockedCameraAxisInfo;
    const bool aimed = aimsOnPurpose(weaponsManager);
    if (!useEventOnFreeCamereToo) checkEventOnMoveCamera({});               // whoever moved this view no longer does
    applyAxis(nullptr);
    previousLockedCameraAxisInfo = nullptr;
    lockedCameraZoomMovingCameraValue = 0;
    usingLockedZoomOn = useCameraLimit = lockedCameraChanged = false;
    previousFreeCameraStateName.clear();
    holdPicture();
    hangFixedPivot();
    enterViewState(viewStates::free);
    if (driving) {
        letGo(this);
        giveToVehicle();
    } else {
        const std::string asHeIsNow = crouching ? defaultThirdPersonCrouchStateName : defaultThirdPersonStateName;     // the one before may have been for aiming, or for standing
        letGo(this, asHeIsNow);
        lookAsThe(exit);
        if (aimed) weaponsManager->inputAimWeapon();
        if (stateHolders.empty()) setCameraState(asHeIsNow);
        if (previouslyInFirstPerson) returnToFirstPerson();      // also who aims just now
        arriveInState();
        changeHome(viewStates::free, exit->smoothCameraTransition);
    }
    callLockedCameraEventOnEnter(exit);
    callLockedCameraEventOnExit(before);
}
/// The free camera begins by looking the way that leads out.
void playerCamera::lookAsThe(const std::shared_ptr<cameraAxis>& exit) {
    const vector3 up = playerCameraTransform->up(), way = exit->axis ? exit->axis->forward() : lockedCameraPosition->forward();
    const vector3 level = projectOnPlane(way, up);
    if (length(level) > 0.01f) playerCameraTransform->setRotation(rotation::looking(level, up));
    lookAngle = {0, exit->axis ? deltaAngle(0, exit->axis->localEulerAngles().x) : 0};
    pivotCameraTransform->setLocalRotation(rotation::fromEuler(lookAngle.y, 0, 0));
}
void playerCamera::giveToVehicle() {
    lockedCameraRoutine.stop();
    if (!isCameraLent()) hangCamera();
    const auto seat = playerControllerManager ? playerControllerManager->getCurrentVehicle() : nullptr;
    const auto vehicle = seat ? seat->get<vehicleHUDManager>() : nullptr;
    if (vehicle) vehicle->setPlayerCameraParentAndPosition(&mainCamera->object().transform, this);
    if (!vehicle || vehicle->driver() != playerControllerSceneObject) setCameraState(defaultVehiclePassengerStateName);
}

// The camera between its two places

ref<transform> playerCamera::home() const { return isOnFixedView() ? lockedCameraPosition : mainCameraTransform; }
/// Somebody else has it for a while, and brings it back under the parent that he remembers.
bool playerCamera::isCameraLent() const {
    const ref<transform> parent = mainCamera ? mainCamera->object().transform.parent() : nullptr;
    return mainCamera && parent != mainCameraTransform && parent != lockedCameraPosition;
}
/// With its parent or not, it stays where it is now.
static void follow(transform& eye, bool state) {
    const vector3 place = eye.position();
    const rotation turned = eye.rotation();
    eye.setFollowsParent(state);
    eye.setPose(place, turned);
}
/// While the rigs change it shows what it showed.
void playerCamera::holdPicture() { if (mainCamera && !isCameraLent()) follow(mainCamera->object().transform, false); }
void playerCamera::hangCamera() {
    if (!mainCamera) return;
    transform& eye = mainCamera->object().transform;
    eye.setFollowsParent(true);
    eye.setParent(home());
    eye.setLocalPose({}, {});
}
void playerCamera::changeHome(viewStates next, bool glides) {
    const bool smoothly = glides && object().isActiveInScene();             // asleep nobody sees it
    enterViewState(next);
    setMainCameraFov(getOriginalCameraFov(), smoothly ? zoomSpeed : 0);
    if (isCameraLent() && !(driving && isOnFixedView())) return;    // only a vehicle has to give it
    if (smoothly) return lockedCameraMovement(next == viewStates::fixed);
    lockedCameraRoutine.stop();
    hangCamera();
}
/// Wherever it was brought back to, it hangs where it belongs now.
void playerCamera::fetchCamera() {
    if (mainCamera && !lockedCameraMoving && !isCameraLent() && mainCamera->object().transform.parent() != home()) hangCamera();
}
void playerCamera::lockedCameraMovement(bool isBeingSetToLocked) {
    stopRotateLockedCameraFixedRotationAmount();
    adjustCameraCharacterSmoothlyRoutine.stop();        // the glide from another character
    enterViewState(isBeingSetToLocked ? viewStates::arriving : viewStates::leaving);
    lockedCameraRoutine = lockedCameraMovementRoutine(isBeingSetToLocked);
}
void playerCamera::stopLockedCameraMovementRoutine() {
    lockedCameraRoutine.stop();
    arriveAtView();
}
/// A glide that is cut off has arrived.
void playerCamera::arriveAtView() {
    if (!lockedCameraMoving) return;
    enterViewState(viewState == viewStates::arriving ? viewStates::fixed : viewStates::free);
    if (!isCameraLent()) hangCamera();
}
routine playerCamera::lockedCameraMovementRoutine(bool) {
    transform& eye = mainCamera->object().transform;
    follow(eye, true);
    eye.setParent(home());
    const vector3 place = eye.localPosition();
    const rotation turned = eye.localRotation();
    const float speed = currentLockedCameraAxisInfo->cameraTransitionSpeed;
    for (float t = speed > 0 ? getCurrentDeltaTime() * speed : 1; t < 1; t += getCurrentDeltaTime() * speed) {
        eye.setLocalPose(lerp(place, {}, t), lerp(turned, {}, t));
        co_await nextFrame();
        if (isCameraLent()) break;
    }
    arriveAtView();
}

void playerCamera::callLockedCameraEventOnEnter(std::shared_ptr<cameraAxis> view) { if (view && view->useSignal && view->useSignalOnEnter) view->signalOnEnter(); }
void playerCamera::callLockedCameraEventOnExit(std::shared_ptr<cameraAxis> view) { if (view && view->useSignal && view->useSignalOnExit) view->signalOnExit(); }
/// Seen from the side it keeps the roll that the ground has given it.
void playerCamera::setCurrentAxisTransformValues(ref<transform> newValues) {
    if (newValues) lockedMainCameraTransform->setPose(newValues->position(), rotation::fromEuler(0, newValues->eulerAngles().y, using2_5ViewActive ? lockedMainCameraTransform->eulerAngles().z : 0));
}
