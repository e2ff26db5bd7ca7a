// The editor of what is fitted to this weapon: raising it, the camera, and when its panels appear.
#include "blocks/easedMove.h"
#include "blocks/reparent.h"
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

bool weaponAttachmentSystem::canUseSmoothTransition() const {
    return weaponsManager->isCameraTypeFree() ? useSmoothTransitionFreeCamera : useSmoothTransitionLockedCamera;
}

void weaponAttachmentSystem::openOrCloseWeaponAttachmentEditor(bool state) {
    playerWeaponsManager& m = *weaponsManager;
    IKWeaponSystem& rig = *IKWeaponManager;
    // Set first, because the camera routine started below reads it to tell whether to go to the
    // weapon or back.
    editingAttachments = state;
    if (state) {
        // Recorded on opening alone. Closing has to undo what opening did, and the view may have
        // been switched by the editor in the meantime.
        currentlyOnFirstPerson = m.isFirstPersonActive();
        setFirstPersonForAttachmentEditor = m.setFirstPersonForAttachmentEditor && !currentlyOnFirstPerson;
    }
    movingToFirstPerson = false;
    // Three ways lead in and out: by switching the view to first person, by an eased movement of
    // the weapon, or at once.
    if (setFirstPersonForAttachmentEditor) {  // `updateEditor` raises the weapon once the view is there
        if (!state) rig.stopEditAttachment();
        if (adjustThirdPersonCameraActive) m.setChangeTypeOfViewState();
    } else if (currentlyOnFirstPerson || canUseSmoothTransition()) rig.enableOrDisableEditAttachment(state);
    else rig.quickEnableOrDisableEditAttachment(state);
    // The same call serves both directions. In first person, or on the way there, the camera is
    // left to the view itself.
    if (!currentlyOnFirstPerson && !setFirstPersonForAttachmentEditor) adjustThirdPersonCamera();

    playSound(state ? startEditWeaponSound : stopEditWeaponSound);
    // Held back when the view is switched on opening; `updateEditor` makes this call once the
    // weapon can be raised.
    if (!state || !setFirstPersonForAttachmentEditor) m.openOrCloseWeaponAttachmentEditor(state, disableHUDWhenEditingAttachments);
    if (state) instantiateAttachmentIcons();
    else hidePanels();
    // Asks `beforeDrawing` to place the panels once everything is at rest; closing withdraws the
    // request.
    chechAttachmentPlaces = state;
    weaponSystem->enableHUD(!state);
}

void weaponAttachmentSystem::cancelWeaponAttachmentEditor() {
    if (!weaponsManager || world().isClearing()) return;
    // Comes before the check for an open editor, since after a normal closing the camera may still
    // be on its way back.
    returnCameraAtOnce();
    // The flag is cleared before the calls below, so a second cancel, even one caused by them,
    // stops here.
    if (!std::exchange(editingAttachments, false)) return;
    chechAttachmentPlaces = false;
    hidePanels();
    IKWeaponManager->stopEditAttachment();
    // The view is switched back only if the editor switched it and it is still in first person;
    // otherwise the switch would turn it the wrong way.
    if (setFirstPersonForAttachmentEditor && adjustThirdPersonCameraActive && weaponsManager->isFirstPersonActive())
        weaponsManager->setChangeTypeOfViewState();
    // Cancelling may be due to the weapon being put away, so the HUD follows whether it is carried
    // instead of simply coming back.
    weaponSystem->enableHUD(weaponSystem->carryingWeapon());
    weaponsManager->cancelWeaponAttachmentEditor(disableHUDWhenEditingAttachments);
}

void weaponAttachmentSystem::updateEditor() {
    if (!editingAttachments) return;
    // While weapons are moving, one that is not carried is tolerated, so a change in progress does
    // not end the editor.
    const bool isPutAway = (!IKWeaponManager->carrying && !weaponsManager->weaponsAreMoving()) || !weaponsManager->isWeaponsModeActive();
    if (isPutAway || isEditedInFirstPerson() != weaponsManager->isFirstPersonActive()) return cancelWeaponAttachmentEditor();
    // `movingToFirstPerson` makes this happen once for each opening: the view has to have arrived
    // and the weapon to be at rest before it is raised.
    if (chechAttachmentPlaces && setFirstPersonForAttachmentEditor && !movingToFirstPerson && isReadyToEdit()) {
        movingToFirstPerson = true;
        IKWeaponManager->enableOrDisableEditAttachment(true);
        weaponSystem->enableHUD(false);
        // not before: a menu stops the view on its way
        weaponsManager->openOrCloseWeaponAttachmentEditor(true, disableHUDWhenEditingAttachments);
    }
    if (canChangeAttachmentWithNumberKeys) handleNumberKeys();
    if (showCurrentAttachmentHoverInfo) updateHoverInfo();
}

bool weaponAttachmentSystem::isReadyToEdit() const {
    if (IKWeaponManager->moving || !IKWeaponManager->carryingWeapon || movingCamera) return false;
    return !isEditedInFirstPerson() || weaponsManager->isCameraPlacedInFirstPerson();
}

void weaponAttachmentSystem::beforeDrawing() {
    // Panels are placed on the screen once, from points on the weapon, so a weapon or camera still
    // in motion would leave them beside their places. The last test covers the moment when the
    // view has arrived but the weapon has not yet been raised.
    if (!chechAttachmentPlaces || !isReadyToEdit() || (setFirstPersonForAttachmentEditor && !movingToFirstPerson)) return;
    chechAttachmentPlaces = false;
    activateAttachmentUIPanels();
}

// The camera, lent by the player's rig

void weaponAttachmentSystem::adjustThirdPersonCamera() {
    if (adjustThirdPersonCameraActive) mainCameraMovement = adjustThirdPersonCameraRoutine();
}

/// The other weapon of a pair waits for it, too.
void weaponAttachmentSystem::setMovingCameraState(bool state) {
    movingCamera = state;
    if (usingDualWeapon && secondaryWeaponAttachmentSystem) secondaryWeaponAttachmentSystem->movingCamera = state;
}

routine weaponAttachmentSystem::adjustThirdPersonCameraRoutine() {
    playerCamera& cameraRig = *weaponsManager->playerCameraManager;
    const ref<transform> eye = &cameraRig.mainCamera->object().transform,
                         target = IKWeaponManager->getThirdPersonAttachmentCameraPosition();
    // Without a target the camera is given back even on opening, so the editor then works from the
    // usual view.
    if (editingAttachments && target) cameraRig.lendCamera(this, target);
    else if (!cameraRig.returnCamera(this)) co_return setMovingCameraState(false);  // somebody else has it by now
    setMovingCameraState(true);
    const snapOnScopeExit snap{eye, eye->parent()};
    easedMove easing =
            canUseSmoothTransition() ? easedMove::atSpeed(length(eye->localPosition()), thirdPersonCameraMovementSpeed) : easedMove(0);
    // Position and rotation both have to be close before it counts as arrived. Losing its parent
    // or running out of time ends the movement as well.
    while (snap.isStillAttached() && !easing.isOverdue()
            && (length(eye->localPosition()) > 0.01f || angleBetween(eye->localRotation(), {}) > 0.2f)) {
        const float lerpFactor = easing.nextLerpFactor();
        eye->setLocalPose(lerp(eye->localPosition(), {}, lerpFactor), slerp(eye->localRotation(), {}, lerpFactor));
        co_await nextFrame();
    }
    // Until this is cleared `isReadyToEdit` refuses, and no panels appear.
    setMovingCameraState(false);
}

void weaponAttachmentSystem::returnCameraAtOnce() {
    // The routine is stopped first, or it would go on moving a camera that has been returned.
    // Being cut off, it does not reach its own last line, hence the reset that follows.
    mainCameraMovement.stop();
    setMovingCameraState(false);
    const auto& cameraRig = weaponsManager->playerCameraManager;
    // The pose is reset only if the camera was really lent to this weapon; one that somebody else
    // holds by now stays where it is.
    if (cameraRig && cameraRig->returnCamera(this)) cameraRig->mainCamera->object().transform.setLocalPose({}, {});
}
