#include "melee/meleeWeaponTransformInfoSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

ref<transform> meleeWeaponTransformInfoSystem::inHand() const {
    const auto fighter = mainGrabbedObjectMeleeAttackSystem;
    return fighter && fighter->carryingObject ? fighter->getCurrentGrabbedObjectTransform() : nullptr;
}
ref<sceneObject> meleeWeaponTransformInfoSystem::onBody() const {
    const auto arms = mainMeleeWeaponsGrabbedManager;
    return arms ? arms->getCurrentWeaponMeshByName(arms->getCurrentWeaponActiveName()) : nullptr;
}
void meleeWeaponTransformInfoSystem::setEditWeaponTransformValuesIngameState(bool state) {
    editWeaponTransformValuesIngame = state;
    currentWeaponObjectTransform = {};
    currentWeaponMeshSceneObject = {};
    showGizmo = false;
}
void meleeWeaponTransformInfoSystem::toggleShowHandleGizmo() {
    const bool shows = !showGizmo;
    setEditWeaponTransformValuesIngameState(false);
    showGizmo = shows;
}
void meleeWeaponTransformInfoSystem::frame() {
    if (!editWeaponTransformValuesIngame) return;
    ref<transform> target = inHand();
    currentWeaponMeshSceneObject = target ? nullptr : onBody();
    if (currentWeaponMeshSceneObject) target = &currentWeaponMeshSceneObject->transform;
    if (!target) return;
    if (std::exchange(currentWeaponObjectTransform, target) == target) return target->setLocalPose(weaponPosition, rotation::fromEuler(weaponRotation));
    weaponPosition = target->localPosition();
    weaponRotation = target->localEulerAngles();
}
void meleeWeaponTransformInfoSystem::copyTransformValuesToBuffer() {
    if (const auto held = inHand(); held && mainMeleeWeaponHandTransformData) {
        mainMeleeWeaponHandTransformData->mainObjectTransformInfo.take(*held);
        mainMeleeWeaponHandTransformData->meleeWeaponName = mainGrabbedObjectMeleeAttackSystem->getCurrentMeleeWeaponTypeName();
    }
    if (const auto likeness = onBody(); likeness && mainMeleeWeaponMeshTransformData) {
        mainMeleeWeaponMeshTransformData->mainObjectTransformInfo.take(likeness->transform);
        mainMeleeWeaponMeshTransformData->meleeWeaponName = mainMeleeWeaponsGrabbedManager->getCurrentWeaponActiveName();
    }
}
void meleeWeaponTransformInfoSystem::pasteTransformValuesToBuffer() {
    if (!mainGrabbedObjectMeleeAttackSystem || !mainMeleeWeaponHandTransformData) return;
    for (const auto& kind : mainGrabbedObjectMeleeAttackSystem->grabbedWeaponInfoList) {
        if (kind->Name != mainMeleeWeaponHandTransformData->meleeWeaponName) continue;
        if (kind->customGrabbedWeaponReferencePosition) mainMeleeWeaponHandTransformData->mainObjectTransformInfo.give(*kind->customGrabbedWeaponReferencePosition);
        if (kind->customReferencePositionToKeepObjectMesh && mainMeleeWeaponMeshTransformData)
            mainMeleeWeaponMeshTransformData->mainObjectTransformInfo.give(*kind->customReferencePositionToKeepObjectMesh);
    }
}
void meleeWeaponTransformInfoSystem::cleanPositionsOnScriptable() {
    for (const auto& data : {mainMeleeWeaponHandTransformData, mainMeleeWeaponMeshTransformData}) if (data) data->meleeWeaponName.clear(), data->mainObjectTransformInfo = {};
}
