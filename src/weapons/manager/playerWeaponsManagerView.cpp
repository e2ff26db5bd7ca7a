// Where weapons hang and who draws them, in either view.
#include "camera/playerCamera.h"
#include "character/ik/IKSystem.h"
#include "platform/scene/layers.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::enableOrDisableWeaponsMesh(bool state) {
    for (const auto& weapon : weaponsList) weapon->weaponSceneObject->setActive(state);
}

// Showing reaches the whole list, while hiding skips a weapon whose weaponEnabled is off, which
// then keeps the state it had.
void playerWeaponsManager::enableOrDisableEnabledWeaponsMesh(bool state) {
    // he may have lost one of them meanwhile
    for (const auto& weapon : weaponsList)
        if (state || weapon->weaponEnabled) weapon->weaponSceneObject->setActive(state);
}

/// The part's own layer even while hidden; below it, only what is active.
static void setLayerOfActiveParts(sceneObject& part, int layer) {
    part.setLayer(layer);
    for (transform* child : part.transform.children())
        if (child->object().isActive()) setLayerOfActiveParts(child->object(), layer);
}

void playerWeaponsManager::setWeaponPartLayerFromCameraView(ref<sceneObject> weaponPart, bool firstPersonActive) {
    // Should the lookup give a negative index, it is raised to 0 below, the layer that third
    // person uses.
    const int layer = firstPersonActive ? layerIndexNamed(weaponsLayer) : 0;
    if (weaponPart) setLayerOfActiveParts(*weaponPart, std::max(layer, 0));
}

// Two flags limit the work: settingInEditor leaves camera, parent and holsters untouched, and
// addingOnRunTime skips the holsters and the stop of the IK actions.
void playerWeaponsManager::setWeaponsParent(bool isFirstPerson, bool settingInEditor, bool addingOnRunTime) {
    const bool movesToHolster = !addingOnRunTime && !settingInEditor;
    if (!settingInEditor) {
        if (!isFirstPerson) enableOrDisableWeaponsCamera(false);
        const ref<transform> parent = isFirstPerson ? firstPersonParent : thirdPersonParent;
        if (weaponsParent && parent) {
            weaponsParent->setParent(parent);
            // The stored pose is local, so it has to follow the change of parent.
            weaponsParent->setLocalPose(isFirstPerson ? originalWeaponsPositionFirstPerson : originalWeaponsPositionThirdPerson,
                    isFirstPerson ? originalWeaponsRotationFirstPerson : originalWeaponsRotationThirdPerson);
        }
    }
    for (const auto& weapon : weaponsList) inner->setUpForView(*weapon, isFirstPerson, movesToHolster);
    if (!addingOnRunTime && IKManager) IKManager->stopIKWeaponsActions();
}

void playerWeaponsManager::internals::setUpForView(IKWeaponSystem& weapon, bool isFirstPerson, bool movesToHolster) {
    playerWeaponSystem& gun = *weapon.weaponSystemManager;
    weapon.setFirstPersonState(isFirstPerson);
    // Layers are given to active parts alone, so the HUD is on while they change; what hangs of it
    // under the mesh would otherwise keep the old layer.
    gun.enableHUDTemporarily(true);
    // the other player sees it, too
    const bool isSplitScreen = manager.playerCameraManager && manager.playerCameraManager->layerOfOwnBody >= 0;
    manager.setWeaponPartLayerFromCameraView(gun.weaponSettings.weaponMesh, isFirstPerson && !isSplitScreen);
    gun.enableHUDTemporarily(false);
    // In first person a weapon that is put away is out of sight; in third person it hangs visibly
    // unless it is set to be hidden there.
    if (weapon.weaponEnabled) weapon.enableOrDisableWeaponMesh(!isFirstPerson && !weapon.hideWeaponIfKeptInThirdPerson);
    const ref<transform> holster = weapon.viewInfo(isFirstPerson)->keepPosition;
    if (movesToHolster && holster) {
        transform& movedTransform = weapon.weaponTransform ? *weapon.weaponTransform : weapon.weaponSceneObject->transform;
        // The holster's pose counts from its own parent, so in third person the weapon becomes its
        // sibling and lands exactly on it. In first person the same numbers are applied under the
        // weapon's own object.
        movedTransform.setParent(isFirstPerson ? ref<transform>(&weapon.object().transform) : holster->parent());
        movedTransform.setLocalPose(holster->localPosition(), holster->localRotation());
    }
    if (!isFirstPerson) {
        weapon.enableOrDisableFirstPersonArms(false);
        weapon.resetWeaponMeshTransform();
    }
    gun.changeHUDPosition(!isFirstPerson);
    weapon.setCurrentSwayInfo(true);
}

// The order matters: weapons are put away in the old view, the flag is switched, everything is
// rehung, and then what was in use is taken out again.
void playerWeaponsManager::setCurrentWeaponsParent(bool isFirstPerson) {
    if (!inner->weaponsInitialized || weaponsList.empty()) return;
    if (!setFirstPersonForAttachmentEditor) cancelWeaponAttachmentEditor(true);                        // it has lent the camera to a weapon
    // Asked before the lines below put the weapons away. A change that is to end with empty hands
    // is no reason to draw.
    const bool shouldDrawAgain = isUsingWeapons() || (changingWeapon && !inner->holstersAfterChange);  // a change is carried out first
    inner->forceHolster(!isFirstPerson);
    // This still concerns the view being left: going to first person ends the third-person hold,
    // and the reverse.
    for (const auto& weapon : weaponsList)
        if (weapon->carrying || weapon->moving) isFirstPerson ? weapon->quickKeepWeaponThirdPerson() : weapon->quickKeepWeaponFirstPerson();
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.IKPausedOnHandsActive = false; });
    isThirdPersonView = !isFirstPerson;
    setWeaponsParent(isFirstPerson, false, false);
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.checkHandsPosition(); });
    if (!shouldDrawAgain) return;
    inner->forEachCurrentWeapon([](IKWeaponSystem& weapon) { weapon.weaponSystemManager->setPauseDrawKeepWeaponSound(); });
    if (inner->isPairSelected()) {
        inner->setWeaponChange(internals::changeKind::none, false);
        drawDualWeapons();
        return;
    }
    // If he was going from a pistol to a rifle, the rifle becomes the current weapon first, and
    // the drawing below then applies to it.
    if (changingWeapon) weaponChanged();
    inner->setWeaponChange(internals::changeKind::none, false);
    inner->lastWeaponMotionTime.setToNow();
    if (isFirstPerson) inner->setWeaponChange(internals::changeKind::singleToSingle, true);  // it slides in
    else quickDrawWeaponThirdPersonAction();                                                 // the hands have it already
}
