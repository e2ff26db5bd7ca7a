/*
 * Turns the weapon this component stands on into a new one, in place. buildWeapon() first swaps
 * the parts and arms, then applies the settings, renames the weapon and registers it with its
 * manager, and at last makes the inventory entries and template that were asked for. The new name
 * must be set before that, since setNewWeaponName() also notes the old one, by which the pocket is
 * found. Until a build, removeTemporalWeaponParts() takes back the previewed choices.
 */
#include "weapons/building/weaponBuilder.h"
#include "core/MVX_Utils.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

static void destroyNow(const ref<sceneObject>& part) {
    if (part) world().destroyNow(part);
}

// Only drops the references and destroys nothing, because after replacePart() the previewed object
// may be the weapon's real mesh. Whoever wants the preview gone destroys it first.
static void forgetPreview(weaponBuilder::partInfo& part) {
    part.temporalWeaponMeshInstantiated = false;
    part.temporalWeaponMesh = part.temporalNewWeaponMesh = nullptr;
    part.newWeaponMeshPositionOffset = part.newWeaponMeshEulerOffset = {};
}

void weaponBuilder::buildWeapon() {
    for (const auto& part : weaponPartInfoList) replacePart(*part);
    if (replaceArmsModel) replaceArms();
    // Comes after all replacing, since replacePart() reads the preview fields to decide whether to
    // reuse the object on show.
    for (const auto& part : weaponPartInfoList) forgetPreview(*part);
    adjustWeaponSettingsFromEditor();

    mainPlayerWeaponSystem->setWeaponSystemName(weaponName);
    object().name = weaponName;
    if (mainPlayerWeaponsManager) {
        mainPlayerWeaponsManager->setWeaponList();
        mainPlayerWeaponsManager->addWeaponToSamePocket(weaponName, previousWeaponName);
        mainPlayerWeaponsManager->setWeaponPartLayer(&weaponMeshParent->object());
    }
    logInformation("New Weapon Built: " + weaponName);
    if (createWeaponInventoryActive) {
        logInformation("create inventory weapon");
        mainIKWeaponSystem->createInventoryWeaponExternally(weaponName, weaponIconTexture);
    }
    if (createWeaponAmmoInventoryActive) mainIKWeaponSystem->createInventoryWeaponAmmoExternally(weaponName + " Ammo");
    usableWeaponTemplate =
            createUsableWeaponTemplateActive ? MVX_Utils::createTemplate(relativePathUsableWeaponTemplate, weaponName, &object()) : nullptr;
    checkRemoteRegularWeaponPickupTemplate();
    MVX_Utils::setActiveSceneObjectInEditor(&object());
    alignViewWithWeaponCameraPosition();
}

void weaponBuilder::replacePart(partInfo& part) {
    // The grips are moved out first, as they would be destroyed together with the mesh they hang
    // on. They go to the new mesh or back to the kept one; if the part is removed, they stay here.
    if (part.containsIKTransform)
        for (const auto& gripPosition : part.IKPositionsListOnMesh) gripPosition->setParent(weaponMeshParent);
    const ref<sceneObject> newMesh = std::exchange(part.newWeaponMesh, nullptr);
    // No new mesh and no wish to remove means that the part stays as it is. It still counts as
    // used, so its enabled event is raised.
    if (!part.removeWeaponPartIfNoNewMesh && !newMesh) {
        if (part.containsIKTransform && part.currentWeaponMesh)
            for (const auto& gripPosition : part.IKPositionsListOnMesh) gripPosition->setParent(&part.currentWeaponMesh->transform);
        if (part.useEventOnUseWeaponPartEnabled) part.eventOnUseWeaponPartEnabled();
        return;
    }
    // This happens before newMesh is copied, so newMesh must not be one of the objects destroyed
    // here.
    destroyNow(std::exchange(part.currentWeaponMesh, nullptr));
    for (const auto& extra : std::exchange(part.extraWeaponPartMeshesList, {})) destroyNow(extra);
    if (newMesh) {
        // A preview becomes the part itself and keeps the pose it was given. Only a fresh copy is
        // put at the origin of its parent.
        const bool isPreviewed = part.temporalWeaponMeshInstantiated && part.temporalWeaponMesh;
        part.currentWeaponMesh = isPreviewed ? part.temporalWeaponMesh : world().copy(newMesh, &part.weaponMeshParent->object());
        if (!isPreviewed) part.currentWeaponMesh->transform.setLocalPose({}, {});
        if (part.containsIKTransform)
            for (const auto& gripPosition : part.IKPositionsListOnMesh) gripPosition->setParent(&part.currentWeaponMesh->transform);
        if (part.useEventOnUseWeaponPartEnabled) part.eventOnUseWeaponPartEnabled();
    } else if (part.useEventOnUseWeaponPartDisabled) part.eventOnUseWeaponPartDisabled();
}

void weaponBuilder::replaceArms() {
    if (!newArmsModel)
        return logWarning("WARNING: no new arms were found, please, drop an arms model into the new arms field to assign it");
    // Copied before the old arms are destroyed, so the model may even be those arms. The field is
    // emptied, and a later build needs a model of its own.
    const ref<sceneObject> arms = world().copy(std::exchange(newArmsModel, nullptr), &weaponMeshParent->object());
    arms->transform.setLocalPose({}, {});
    destroyNow(currentArmsModel);
    currentArmsModel = arms;
    mainIKWeaponSystem->setNewFirstPersonArms(arms);
    replaceArmsModel = false;
    if (mainPlayerWeaponsManager) mainPlayerWeaponsManager->setWeaponPartLayerFromCameraView(arms, true);
}

void weaponBuilder::adjustWeaponSettingsFromEditor() {
    for (const auto& setting : weaponSettingsInfoList) setting->apply();
}

void weaponBuilder::removeTemporalWeaponParts() {
    for (const auto& part : weaponPartInfoList) {
        // Must precede forgetPreview(), which would lose the only reference here to the preview.
        // After a build the reference is already null, so the part built in is not destroyed.
        destroyNow(part->temporalWeaponMesh);
        forgetPreview(*part);
        part->newWeaponMesh = nullptr;
        part->removeWeaponPartIfNoNewMesh = false;
        if (part->currentWeaponMesh) part->currentWeaponMesh->setActive(true);
        for (const auto& extra : part->extraWeaponPartMeshesList)
            if (extra) extra->setActive(true);
    }
}

void weaponBuilder::toogleArmsMeshActiveState() {
    if (currentArmsModel) currentArmsModel->setActive(!currentArmsModel->isActive());
}

// From "Rifle" to "Carbine", previousWeaponName becomes "Rifle". A second call before the build
// would put "Carbine" there, a name that no pocket knows yet.
void weaponBuilder::setNewWeaponName(const std::string& newWeaponName) { previousWeaponName = std::exchange(weaponName, newWeaponName); }

void weaponBuilder::checkWeaponBuilder(ref<playerWeaponsManager> manager) {
    mainPlayerWeaponsManager = manager;
    weaponParent = manager->getWeaponsParent();
}

void weaponBuilder::checkWeaponsPartsToRemoveOnAI() {
    // The list is emptied as it is read, so a second call finds nothing to destroy.
    for (const auto& part : std::exchange(weaponPartsNotUsedOnAIList, {})) destroyNow(part);
}

void weaponBuilder::checkRemoteRegularWeaponPickupTemplate() { mainIKWeaponSystem->removeWeaponRegularPickup(); }

void weaponBuilder::instantiateUsableWeaponTemplateInScene() {
    MVX_Utils::instantiateTemplateInScene(relativePathUsableWeaponTemplate, weaponName, layerToPlaceWeaponTemplate);
}

void weaponBuilder::alignViewWithWeaponCameraPosition() { MVX_Utils::alignViewToObject(weaponViewTransform); }
