// First and third person, crouching, aiming over either shoulder.
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "camera/inside/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "devices/core/scannerSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "ui/characterStateIconSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::changeCameraView() {
    setFirstPersonView(!firstPersonActive);
    if (headBobManager) headBobManager->setFirstOrThirdHeadBobView(firstPersonActive);
    if (playerControllerManager) playerControllerManager->setLastTimeMoved();
    if (powersManager) powersManager->changeCameraToThirdOrFirstView(firstPersonActive);
    if (gravityManager) gravityManager->changeCameraView(firstPersonActive);
    if (weaponsManager) weaponsManager->setCurrentWeaponsParent(firstPersonActive);
}

bool playerCamera::leaveFirstPerson() {
    if (isOnFixedView()) return std::exchange(inner->previouslyInFirstPerson, false);
    if (!firstPersonActive) return false;
    changeCameraView();
    return true;
}

void playerCamera::returnToFirstPerson() {
    if (playerControllerManager && playerControllerManager->isCharacterUsedByAI()) return;
    if (isOnFixedView()) inner->previouslyInFirstPerson = true;
    else if (!firstPersonActive) changeCameraView();
}

void playerCamera::setFirstPersonView(bool firstPerson) {
    firstPersonActive = firstPerson;
    setCameraState(inner->unaimedStateName());
    updatePlayerStatesToView();
    updateReticleActive();
}

void playerCamera::updatePlayerStatesToView() {
    if (playerControllerManager) playerControllerManager->checkAnimatorIsEnabled(firstPersonActive);
    if (playerControllerManager) playerControllerManager->setFootStepManagerState(firstPersonActive);
    if (grabObjectsManager) grabObjectsManager->checkPhysicalObjectGrabbedPosition(firstPersonActive);
    if (playerControllerManager) playerControllerManager->setFirstPersonViewActiveState(firstPersonActive);
    checkCharacterStateIconForViewChange();  // it asks the controller for the view
    inner->bodyVisibilityPending = true;
    if (useEventOnThirdFirstPersonViewChange) firstPersonActive ? setFirstPersonEvent() : setThirdPersonEvent();
    inner->useCustomThirdPersonAimActive = false;
}

/// The body is shown until the camera is inside its head, and again once it has left. Without a living player in
/// control the camera doesn't go there, so it changes at once.
void playerCamera::internals::updateBodyVisibility(bool isPlayerControlled) {
    // on a fixed view it is elsewhere
    const transform& eye = rig.mainCamera ? rig.mainCamera->object().transform : *rig.mainCameraTransform;
    const bool isInHead = distance(eye.position(), rig.pivotCameraTransform->position()) < 0.45f;
    if ((isPlayerControlled || rig.isOnFixedView()) && isInHead != rig.firstPersonActive) return;
    bodyVisibilityPending = false;
    if (rig.playerControllerManager) rig.playerControllerManager->showBodyInOwnView(!rig.firstPersonActive);
}

void playerCamera::checkCharacterStateIconForViewChange() {
    if (characterStateIconManager) characterStateIconManager->checkCharacterStateIconForViewChange();
}

void playerCamera::changeCameraToThirdOrFirstView() {
    if ((playerControllerManager && playerControllerManager->aimingInThirdPerson)
            || (scannerManager && scannerManager->scannerModeIsActivated))
        return;
    changeCameraView();
    if (!firstPersonActive && scannerManager && scannerManager->scannerModeIsActivated) scannerManager->disableScanner();
}

/// Those still up only from the last shot.
static void endFreeFire(const ref<playerWeaponsManager>& guns, const ref<otherPowers>& powers) {
    if (guns && guns->checkToKeepWeaponAfterAimingWeaponFromShooting) guns->disableFreeFireModeAfterStopFiring();
    if (powers && powers->checkToKeepPowersAfterAimingPowerFromShooting) powers->disableFreeFireModeAfterStopFiring();
}

void playerCamera::changeTypeView() {
    const bool aims = playerControllerManager && playerControllerManager->aimingInThirdPerson;
    const bool isFreeFire = checkToKeepAfterAimingFromShooting || aimingFromShooting;
    if (changeCameraSideActive && aims && !isFreeFire && !firstPersonActive) setAimModeSide(true);
    if (aims && checkToKeepAfterAimingFromShooting) endFreeFire(weaponsManager, powersManager);
    changeCameraToThirdOrFirstView();
}

bool playerCamera::playerIsBusy() const { return playerControllerManager && playerControllerManager->playerIsBusy(); }

void playerCamera::inputChangeCameraView() {
    if (playerIsBusy() || (playerControllerManager && !playerControllerManager->canMove)) return;
    if (isChangeCameraViewEnabled() && weaponsManager && weaponsManager->editingWeaponAttachments) return;
    if (isOnFixedView() || temporalCameraViewToLockedCameraActive) inner->toggleFreeView();
    else if (isChangeCameraViewEnabled()) changeTypeView();
}

/// Out of a locked view for a free look round, and back.
void playerCamera::internals::toggleFreeView() {
    const auto view = rig.currentLockedCameraAxisInfo;
    // the way back is always open
    if (!view || !(rig.temporalCameraViewToLockedCameraActive || view->canChangeCameraToFreeViewByInput)) return;
    if (std::exchange(rig.temporalCameraViewToLockedCameraActive, false)) {
        rig.activatingLockedCameraByInputActive = true;
        rig.setCameraToFreeOrLocked(typeOfCamera::locked, view);
        rig.activatingLockedCameraByInputActive = false;
    } else {
        rig.setCameraToFreeOrLocked(typeOfCamera::free, view);
        rig.temporalCameraViewToLockedCameraActive = true;
    }
}

void playerCamera::setOriginalAllChangeCameraViewEnabledState() {
    setOriginalchangeCameraViewEnabledValue();
    setOriginalMoveCameraPositionWithMouseWheelActiveState();
}

bool playerCamera::isCameraPlacedInFirstPerson() const {
    return distance(mainCameraTransform->position(), pivotCameraTransform->position()) < 0.01f;
}

void playerCamera::crouch(bool isCrouching) {
    crouching = isCrouching;
    if (!isOnFixedView()) setCameraState(inner->unaimedStateName());
}

/// For standing or crouching, in the present view.
std::string playerCamera::internals::unaimedStateName() const {
    if (rig.firstPersonActive) return rig.crouching ? rig.defaultFirstPersonCrouchStateName : rig.defaultFirstPersonStateName;
    return rig.crouching ? rig.defaultThirdPersonCrouchStateName : rig.defaultThirdPersonStateName;
}

// Aiming

void playerCamera::activateAiming() {
    aimingInThirdPerson = true;
    if (!isOnFixedView()) changeAimSide(static_cast<int>(aimSide));
    else {
        hold(defaultLockedCameraStateName, this);
        inner->useCustomThirdPersonAimActive = false;
        setZoom(false);  // its key aims now
    }
    calibrateAccelerometer();
}

void playerCamera::deactivateAiming() {
    aimingInThirdPerson = inner->useCustomThirdPersonAimActive = false;
    if (isOnFixedView()) hold(defaultLockedCameraStateName, this);
    else setCameraState(defaultThirdPersonStateName);
}

void playerCamera::changeAimSide(int side) {
    if (side == 1)
        setCameraState(inner->useCustomThirdPersonAimActive ? customDefaultThirdPersonAimRightStateName
                                                            : defaultThirdPersonAimRightStateName);
    else
        setCameraState(inner->useCustomThirdPersonAimActive ? customDefaultThirdPersonAimLeftStateName
                                                            : defaultThirdPersonAimLeftStateName);
}

void playerCamera::setAimModeSide(bool changesSide) {
    if (changesSide) {
        aimSide = aimSide == sideToAim::Right ? sideToAim::Left : sideToAim::Right;
        changeAimSide(static_cast<int>(aimSide));
    }
    if (powersManager) powersManager->setAimModeSide(aimSide == sideToAim::Right);
}

void playerCamera::setUseCustomThirdPersonAimActiveState(bool state, const std::string& newRightName, const std::string& newLeftName) {
    inner->useCustomThirdPersonAimActive = state;
    if (!state) return;
    customDefaultThirdPersonAimRightStateName = newRightName.empty() ? defaultThirdPersonAimRightStateName : newRightName;
    customDefaultThirdPersonAimLeftStateName = newLeftName.empty() ? defaultThirdPersonAimLeftStateName : newLeftName;
}

void playerCamera::moveAwayCamera() {
    if (!isCameraTypeFree() || aimingInThirdPerson || firstPersonActive) return;
    if (!playerControllerManager || playerControllerManager->zeroGravityModeOn) return;
    if (playerControllerManager->crouching) playerControllerManager->crouch();
    if (!playerControllerManager->crouching)
        setCameraState(currentStateName == defaultMoveCameraAwayStateName ? defaultThirdPersonStateName : defaultMoveCameraAwayStateName);
}
