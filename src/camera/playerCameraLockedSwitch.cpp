// Into the fixed views of a level, from one to the next, and out again. Nothing else changes the view's state.
#include "blocks/reparent.h"
#include "camera/inside/playerCamera.h"
#include "camera/setTransparentSurfaces.h"
#include "character/locomotion/playerController.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "platform/graphics/camera.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::internals::setViewPhase(viewPhase next) {
    rig.currentViewPhase = next;
    rig.cameraType = rig.isOnFixedView() ? typeOfCamera::locked : typeOfCamera::free;  // on its way out it is free already
    rig.cameraCurrentlyLocked = next != viewPhase::free;
    rig.lockedCameraMoving = next == viewPhase::arriving || next == viewPhase::leaving;
    rig.lookingAtFixedTarget = lockOnState == lockOnKind::target && rig.isOnFixedView();  // a lock may go along into a view from above
    rig.updateReticleActive();
}

void playerCamera::setCameraToFreeOrLocked(typeOfCamera state, shared<cameraAxis> lockedCameraInfo) {
    if (!lockedCameraInfo) return;
    if (!inner->isRigComplete()) return void(inner->pendingView = {state, lockedCameraInfo});  // the rig has not begun yet
    state == typeOfCamera::locked ? inner->enterFixedView(lockedCameraInfo) : inner->leaveFixedView(lockedCameraInfo);
}

/// A weapon that is only up for a shot goes down by itself.
static bool isAimingDeliberately(const ref<playerWeaponsManager>& weapons) {
    return weapons && weapons->isAimingWeapons() && !weapons->isUsingFreeFireMode();
}

void playerCamera::internals::enterFixedView(const shared<cameraAxis>& view) {
    if (!view->axis || !view->cameraPosition) return;
    rig.currentLockedCameraAxisInfo = view;
    if (rig.temporalCameraViewToLockedCameraActive) return;
    if (view == rig.previousLockedCameraAxisInfo) return applyCameraLimit();
    const bool fromFreeView = rig.currentViewPhase == viewPhase::free || rig.currentViewPhase == viewPhase::leaving;
    const bool wasAiming = fromFreeView && !rig.firstPersonActive && isAimingDeliberately(rig.weaponsManager);
    rig.stopRotateLockedCameraFixedRotationAmount();
    finishCameraAxisMove();  // in the last view
    // zero in a side view
    const vector3 ahead = rig.playerControllerManager ? rig.playerControllerManager->getCurrentForwardDirection() : vector3::zero;
    if (fromFreeView && !(ahead == vector3::zero))  // who runs on keeps his way
        rig.lockedMainCameraTransform->setRotation(rotation::looking(ahead,
                cross(ahead, rig.playerControllerManager->getCurrentRightDirection())));
    detachCamera();
    if (fromFreeView) leaveFreeView();
    lockedCameraCanFollow = false;
    lockedCameraChanged = true;
    inputNotPressed = !view->changeLockedCameraDirectionOnInputReleased;  // as if he had let go
    const auto previousView = rig.previousLockedCameraAxisInfo;
    applyViewSettings(view);
    rig.previousLockedCameraAxisInfo = view;
    if (view->disablePreviousCameraLimitSystem) rig.useCameraLimit = false;
    placeFixedRig(*view);
    alignSideViewToGround();
    applyCameraLimit();
    resetViewOffsets();

    moveCameraToView(viewPhase::fixed, view->smoothCameraTransition);
    rig.prepareFixedView();
    if (wasAiming) rig.weaponsManager->inputAimWeapon();
    rig.callLockedCameraEventOnExit(previousView);
    rig.callLockedCameraEventOnEnter(view);
}

/// Whether he was in first person is kept for when the view is free again.
void playerCamera::internals::leaveFreeView() {
    if (rig.usingZoomOn) rig.setZoom(false);
    rig.stopLookAtTargetEnabledStateDuration();  // the help with an aim that began before
    previouslyInFirstPerson = rig.firstPersonActive;
    if (rig.firstPersonActive) rig.changeCameraView();
    rig.stopAllHeadbobMovements();
    rig.stopShakeCamera();
    rig.previousFreeCameraStateName = rig.currentStateName;
    rig.hold(rig.defaultLockedCameraStateName, &rig);
    snapToState();
}

/// The second rig becomes a copy of the view's own chain.
void playerCamera::internals::placeFixedRig(const cameraAxis& view) {
    const ref<transform> base = view.lockedCameraPivot ? view.lockedCameraPivot : view.axis->parent();
    attachFixedViewPivot();
    base ? rig.lockedCameraPivot->setPose(base->position(), base->rotation()) : rig.lockedCameraPivot->setPose({}, {});
    rig.lockedCameraAxis->setPose(view.axis->position(), view.axis->rotation());
    rig.lockedCameraPosition->setPose(view.cameraPosition->position(), view.cameraPosition->rotation());
    if (rig.targetToFollow) rig.playerCameraTransform->setPosition(rig.targetToFollow->position());
    if (rig.targetToFollow && (view.useZeroCameraTransition || (rig.activatingLockedCameraByInputActive && view.followPlayerPosition)))
        rig.lockedCameraPivot->setPosition(view.useWaypoints ? nearestRailPoint() : rig.getPositionToLimit(false));
    rig.followPlayerPositionOnLockedCamera(0);  // one that does not lag behind is there in its first picture

    const auto copyLocalPose = [](const ref<transform>& target, const ref<transform>& source) {
        if (source) target->setLocalPose(source->localPosition(), source->localRotation());
    };
    rig.lookCameraParent->setRotation({});  // lines lie along world axes
    if (rig.targetToFollow) rig.lookCameraParent->setPosition(rig.targetToFollow->position());
    if (view.use2_5dView)
        copyLocalPose(rig.lookCameraPivot, view.pivot2_5d), copyLocalPose(rig.lookCameraDirection, view.lookDirection2_5d);
    if (view.useTopDownView)
        copyLocalPose(rig.lookCameraPivot, view.topDownPivot), copyLocalPose(rig.lookCameraDirection, view.topDownLookDirection);
    if (!view.lookAtPlayerPosition) return;
    rig.calculateLockedCameraLookAtPlayerPosition();
    rig.lockedCameraPosition->setLocalRotation(rotation::fromEuler(currentLockedLimitLookAngle.x, 0, 0));
    rig.lockedCameraAxis->setLocalRotation(rotation::fromEuler(0, currentLockedLimitLookAngle.y, 0));
}

/// Whoever comes into a side view may stand on a wall already.
void playerCamera::internals::alignSideViewToGround() {
    if (!rig.using2_5ViewActive || angleBetween(groundNormal(), vector3::up) < 0.01f) return;
    alignViewToGround(groundNormal());
    finishCameraAxisMove();
}

/// All that a view borrows of others. Each owner hears of it only when it changes; null gives everything back.
void playerCamera::internals::applyViewSettings(const shared<cameraAxis>& view) {
    static const cameraAxis noView;
    const cameraAxis &next = view ? *view : noView, &before = rig.previousLockedCameraAxisInfo ? *rig.previousLockedCameraAxisInfo : noView;
    const bool wasLocked = bool(rig.previousLockedCameraAxisInfo);
    rig.using2_5ViewActive = next.use2_5dView;
    rig.useTopDownView = next.useTopDownView;
    rig.moveInXAxisOn2_5d = next.moveInXAxisOn2_5d;
    rig.originalLockedCameraPivotPosition = next.originalLockedCameraPivotPosition;
    rig.clampAimDirections = next.clampAimDirections;
    rig.numberOfAimDirections = static_cast<int>(next.numberOfAimDirections);
    rig.horizontalCameraLimitActiveOnGround = !next.use2_5dView;
    setLookDirection = next.useTopDownView && next.showCameraCursorWhenNotAiming && !(wasLocked && rig.playerAiming);
    const bool dropsCursor = before.showCameraCursorWhenNotAiming && !next.showCameraCursorWhenNotAiming && !rig.playerAiming;
    if (dropsCursor) rig.setCurrentLockedCameraCursor(nullptr);
    if (!next.useTopDownView || dropsCursor) rig.setLookAtTargetState(false, nullptr);

    if (rig.playerControllerManager) {
        playerController& controller = *rig.playerControllerManager;
        if (next.use2_5dView != before.use2_5dView) controller.set3dOr2_5dWorldType(!next.use2_5dView);
        if (bool(view) != wasLocked || next.useTankControls != before.useTankControls
                || next.useRelativeMovementToLockedCamera != before.useRelativeMovementToLockedCamera)
            controller.setLockedCameraState(bool(view), next.useTankControls, view && next.useRelativeMovementToLockedCamera);
        if (next.deactivateRootMotionOnStrafeActiveOnLockedView != before.deactivateRootMotionOnStrafeActiveOnLockedView)
            controller.setDeactivateRootMotionOnStrafeActiveOnLockedViewState(next.deactivateRootMotionOnStrafeActiveOnLockedView);
        if (next.changeRootMotionActive) controller.setUseRootMotionActiveState(next.useRootMotionActive);
        else if (before.changeRootMotionActive) controller.setOriginalUseRootMotionActiveState();
    }
    // he arrives first
    const bool isBeingLed = rig.playerNavMeshManager && rig.playerNavMeshManager->isUsingPlayerNavmeshExternallyActive();
    if (rig.playerNavMeshManager && !isBeingLed && next.usePointAndClickSystem != before.usePointAndClickSystem)
        rig.playerNavMeshManager->setPlayerNavMeshEnabledState(next.usePointAndClickSystem);
    if (rig.setTransparentSurfacesManager) {
        if (!wasLocked) surfacesFadedInFreeView = rig.setTransparentSurfacesManager->checkSurfaceActive;
        rig.setTransparentSurfacesManager->setLockedCameraActiveState(bool(view));
        const bool isFading = rig.setTransparentSurfacesManager->checkSurfaceActive,
                   isUnchanged = isFading == before.useTransparetSurfaceSystem;  // or the level has changed it for good
        const bool shouldFade = view ? next.useTransparetSurfaceSystem : isUnchanged ? surfacesFadedInFreeView : isFading;
        if (shouldFade != isFading) rig.setTransparentSurfacesManager->setCheckSurfaceActiveState(shouldFade);
    }
    if (next.use2_5dView && next.useDefaultZValue2_5d) rig.movePlayerToDefaultHorizontalValue2_5d();
    rig.enableOrDisableMainCameraReticle(!view);
}

// Back to the free view

void playerCamera::internals::leaveFixedView(const shared<cameraAxis>& exitView) {
    if (rig.currentViewPhase == viewPhase::free || rig.currentViewPhase == viewPhase::leaving) {
        rig.temporalCameraViewToLockedCameraActive = false;  // out of the zone while looking round: nothing to return to
        return;
    }
    rig.currentLockedCameraAxisInfo = exitView;
    rig.stopRotateLockedCameraFixedRotationAmount();
    const auto previousView = rig.previousLockedCameraAxisInfo;
    const bool wasAiming = isAimingDeliberately(rig.weaponsManager);
    if (!rig.useEventOnFreeCamereToo) rig.checkEventOnMoveCamera({});  // whoever moved this view no longer does
    applyViewSettings(nullptr);
    rig.previousLockedCameraAxisInfo = nullptr;
    rig.lockedCameraZoomMovingCameraValue = 0;
    rig.usingLockedZoomOn = rig.useCameraLimit = lockedCameraChanged = false;
    rig.previousFreeCameraStateName.clear();
    detachCamera();
    attachFixedViewPivot();
    setViewPhase(viewPhase::free);
    if (rig.driving) {
        rig.letGo(&rig);
        attachToVehicle();
    } else {
        rig.letGo(&rig, unaimedStateName());  // the one before may have been for aiming, or for standing
        faceAlong(exitView);
        if (wasAiming) rig.weaponsManager->inputAimWeapon();
        if (stateHolders.empty()) rig.setCameraState(unaimedStateName());
        if (previouslyInFirstPerson) rig.returnToFirstPerson();  // also who aims just now
        snapToState();
        moveCameraToView(viewPhase::free, exitView->smoothCameraTransition);
    }
    rig.callLockedCameraEventOnEnter(exitView);
    rig.callLockedCameraEventOnExit(previousView);
}

/// The free camera begins by looking the way that leads out.
void playerCamera::internals::faceAlong(const shared<cameraAxis>& exitView) {
    const vector3 up = rig.playerCameraTransform->up(),
                  direction = exitView->axis ? exitView->axis->forward() : rig.lockedCameraPosition->forward();
    const vector3 levelDirection = projectOnPlane(direction, up);
    if (length(levelDirection) > 0.01f) rig.playerCameraTransform->setRotation(rotation::looking(levelDirection, up));
    rig.lookAngle = {0, exitView->axis ? deltaAngle(0, exitView->axis->localEulerAngles().x) : 0};
    rig.pivotCameraTransform->setLocalRotation(rotation::fromEuler(rig.lookAngle.y, 0, 0));
}

void playerCamera::internals::attachToVehicle() {
    lockedCameraRoutine.stop();
    if (!rig.isCameraLent()) snapCameraToParent();
    const auto vehicleObject = rig.playerControllerManager ? rig.playerControllerManager->getCurrentVehicle() : nullptr;
    const auto vehicle = vehicleObject ? vehicleObject->get<vehicleHUDManager>() : nullptr;
    if (vehicle) vehicle->setPlayerCameraParentAndPosition(&rig.mainCamera->object().transform, &rig);
    if (!vehicle || vehicle->driver() != rig.playerControllerSceneObject) rig.setCameraState(rig.defaultVehiclePassengerStateName);
}

// The camera between its two places

ref<transform> playerCamera::internals::defaultCameraParent() const {
    return rig.isOnFixedView() ? rig.lockedCameraPosition : rig.mainCameraTransform;
}

/// With its parent or not, it stays where it is now.
static void setFollowsParentInPlace(transform& eye, bool state) {
    const vector3 worldPosition = eye.position();
    const rotation worldRotation = eye.rotation();
    eye.setFollowsParent(state);
    eye.setPose(worldPosition, worldRotation);
}

void playerCamera::internals::attachCameraInPlace() {
    if (!rig.mainCamera) return;
    transform& eye = rig.mainCamera->object().transform;
    setFollowsParentInPlace(eye, true);
    reparentKeepingSize(&eye, loans.empty() ? defaultCameraParent() : loans.back().parent);
    eye.setOutlivesParent(!loans.empty());
}

bool playerCamera::isCameraLent() const { return !inner->loans.empty(); }

bool playerCamera::lendCamera(ref<component> borrower, ref<transform> parent, bool isVehicle) {
    auto& loans = inner->loans;
    std::erase_if(loans, [&](const internals::loan& l) { return l.borrower == borrower; });
    loans.insert(isVehicle ? loans.begin() : loans.end(), {borrower, parent, isVehicle});
    const bool getsCamera = loans.back().borrower == borrower;
    if (getsCamera) inner->attachCameraInPlace();
    return getsCamera;
}

bool playerCamera::returnCamera(ref<component> borrower) {
    const auto isReturned = [&](const internals::loan& l) { return l.borrower == borrower || !l.borrower; };
    const bool hadCamera = isCameraLent() && isReturned(inner->loans.back());
    std::erase_if(inner->loans, isReturned);
    if (hadCamera) inner->attachCameraInPlace();
    return hadCamera && mainCamera && mainCamera->object().transform.parent();
}

/// While the rigs change it shows what it showed.
void playerCamera::internals::detachCamera() {
    if (rig.mainCamera && !rig.isCameraLent()) setFollowsParentInPlace(rig.mainCamera->object().transform, false);
}

void playerCamera::internals::snapCameraToParent() {
    attachCameraInPlace();
    if (rig.mainCamera) rig.mainCamera->object().transform.setLocalPose({}, {});
}

void playerCamera::internals::moveCameraToView(viewPhase next, bool smoothTransition) {
    const bool smoothly = smoothTransition && rig.object().isActiveInScene();  // asleep nobody sees it
    setViewPhase(next);
    rig.setMainCameraFov(rig.getOriginalCameraFov(), smoothly ? rig.zoomSpeed : 0);
    if (rig.isOnFixedView()) std::erase_if(loans, [](const loan& l) { return l.isVehicle; });
    if (rig.isCameraLent()) return;
    if (smoothly) return rig.lockedCameraMovement(next == viewPhase::fixed);
    lockedCameraRoutine.stop();
    snapCameraToParent();
}

void playerCamera::lockedCameraMovement(bool isBeingSetToLocked) {
    if (!currentLockedCameraAxisInfo) return;  // no view to go to or to leave
    stopRotateLockedCameraFixedRotationAmount();
    inner->adjustCameraCharacterSmoothlyRoutine.stop();  // the glide from another character
    inner->setViewPhase(isBeingSetToLocked ? viewPhase::arriving : viewPhase::leaving);
    inner->lockedCameraRoutine = internals::lockedCameraMovementRoutine(*this, isBeingSetToLocked);
}

void playerCamera::stopLockedCameraMovementRoutine() {
    inner->lockedCameraRoutine.stop();
    inner->finishViewTransition();
}

/// A glide that is cut off has arrived.
void playerCamera::internals::finishViewTransition() {
    if (!rig.lockedCameraMoving) return;
    setViewPhase(rig.currentViewPhase == viewPhase::arriving ? viewPhase::fixed : viewPhase::free);
    if (!rig.isCameraLent()) snapCameraToParent();
}

routine playerCamera::internals::lockedCameraMovementRoutine(playerCamera& rig, bool) {
    transform& eye = rig.mainCamera->object().transform;
    rig.inner->attachCameraInPlace();
    const vector3 startPosition = eye.localPosition();
    const rotation startRotation = eye.localRotation();
    const float speed = rig.currentLockedCameraAxisInfo->cameraTransitionSpeed;
    for (float t = speed > 0 ? rig.getCurrentDeltaTime() * speed : 1; t < 1; t += rig.getCurrentDeltaTime() * speed) {
        eye.setLocalPose(lerp(startPosition, {}, t), lerp(startRotation, {}, t));
        co_await nextFrame();
        if (rig.isCameraLent()) break;
    }
    rig.inner->finishViewTransition();
}

void playerCamera::callLockedCameraEventOnEnter(shared<cameraAxis> view) {
    if (view && view->useSignal && view->useSignalOnEnter) view->signalOnEnter();
}

void playerCamera::callLockedCameraEventOnExit(shared<cameraAxis> view) {
    if (view && view->useSignal && view->useSignalOnExit) view->signalOnExit();
}

void playerCamera::setCurrentAxisTransformValues(ref<transform> newValues) {
    if (newValues)
        lockedMainCameraTransform->setPose(newValues->position(),
                internals::rotationBetweenGrounds(vector3::up, inner->groundNormal())
                        * rotation::fromEuler(0, newValues->eulerAngles().y, 0));
}
