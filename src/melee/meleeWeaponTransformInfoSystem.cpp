/*
 * Lets a weapon's place be tuned while the game runs and carries the result over to the weapon's
 * settings. Each frame picks a target, the held weapon or else its mesh on the body, reads its
 * pose once and from then on writes the edited numbers to it. Copying stores both poses with the
 * weapon's name in two assets; pasting finds that name in the list of weapon kinds and moves their
 * reference points.
 */
#include "melee/meleeWeaponTransformInfoSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

// Null when nothing is carried, which is what makes frame turn to the mesh on the body.
ref<transform> meleeWeaponTransformInfoSystem::heldWeapon() const {
    const auto meleeSystem = mainGrabbedObjectMeleeAttackSystem;
    return meleeSystem && meleeSystem->carryingObject ? meleeSystem->getCurrentGrabbedObjectTransform() : nullptr;
}

// Asks by the active name, which still names the weapon after it has been sheathed.
ref<sceneObject> meleeWeaponTransformInfoSystem::holsteredMesh() const {
    const auto manager = mainMeleeWeaponsGrabbedManager;
    return manager ? manager->getCurrentWeaponMeshByName(manager->getCurrentWeaponActiveName()) : nullptr;
}

void meleeWeaponTransformInfoSystem::setEditWeaponTransformValuesIngameState(bool state) {
    editWeaponTransformValuesIngame = state;
    // Forgetting the target makes the next edited frame read its pose afresh instead of writing
    // old numbers to it.
    currentWeaponObjectTransform = {};
    currentWeaponMeshSceneObject = {};
    showGizmo = false;
}

void meleeWeaponTransformInfoSystem::toggleShowHandleGizmo() {
    // Worked out first, since the call below clears showGizmo; it ends the editing as well.
    const bool shows = !showGizmo;
    setEditWeaponTransformValuesIngameState(false);
    showGizmo = shows;
}

void meleeWeaponTransformInfoSystem::frame() {
    if (!editWeaponTransformValuesIngame) return;
    ref<transform> target = heldWeapon();
    currentWeaponMeshSceneObject = target ? nullptr : holsteredMesh();
    if (currentWeaponMeshSceneObject) target = &currentWeaponMeshSceneObject->transform;
    if (!target) return;
    // True from the second frame on the same target. On the first, the numbers are still those of
    // another weapon, so they are read below rather than written.
    if (std::exchange(currentWeaponObjectTransform, target) == target)
        return target->setLocalPose(weaponPosition, rotation::fromEuler(weaponRotation));
    weaponPosition = target->localPosition();
    weaponRotation = target->localEulerAngles();
}

void meleeWeaponTransformInfoSystem::copyTransformValuesToBuffer() {
    // The two halves are independent: with the weapon in hand and no mesh made yet, only the
    // hand's asset changes.
    if (const auto held = heldWeapon(); held && mainMeleeWeaponHandTransformData) {
        mainMeleeWeaponHandTransformData->mainObjectTransformInfo.copyFrom(*held);
        mainMeleeWeaponHandTransformData->meleeWeaponName = mainGrabbedObjectMeleeAttackSystem->getCurrentMeleeWeaponTypeName();
    }
    if (const auto holstered = holsteredMesh(); holstered && mainMeleeWeaponMeshTransformData) {
        mainMeleeWeaponMeshTransformData->mainObjectTransformInfo.copyFrom(holstered->transform);
        mainMeleeWeaponMeshTransformData->meleeWeaponName = mainMeleeWeaponsGrabbedManager->getCurrentWeaponActiveName();
    }
}

void meleeWeaponTransformInfoSystem::pasteTransformValuesToBuffer() {
    if (!mainGrabbedObjectMeleeAttackSystem || !mainMeleeWeaponHandTransformData) return;
    for (const auto& weaponInfo : mainGrabbedObjectMeleeAttackSystem->grabbedWeaponInfoList) {
        // The name in the hand's asset chooses the entries for both places.
        if (weaponInfo->Name != mainMeleeWeaponHandTransformData->meleeWeaponName) continue;
        // The kind's reference points are moved, not the weapon now in hand.
        if (weaponInfo->customGrabbedWeaponReferencePosition)
            mainMeleeWeaponHandTransformData->mainObjectTransformInfo.applyTo(*weaponInfo->customGrabbedWeaponReferencePosition);
        if (weaponInfo->customReferencePositionToKeepObjectMesh && mainMeleeWeaponMeshTransformData)
            mainMeleeWeaponMeshTransformData->mainObjectTransformInfo.applyTo(*weaponInfo->customReferencePositionToKeepObjectMesh);
    }
}

void meleeWeaponTransformInfoSystem::cleanPositionsOnScriptable() {
    for (const auto& data : {mainMeleeWeaponHandTransformData, mainMeleeWeaponMeshTransformData})
        if (data) data->meleeWeaponName.clear(), data->mainObjectTransformInfo = {};
}
