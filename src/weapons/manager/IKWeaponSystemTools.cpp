// For tools: a weapon's pickup and inventory templates, and poses copied
// from one thing to another. Templates are saved by tools only.
#include "core/MVX_Utils.h"
#include "devices/core/deviceStringAction.h"
#include "inventory/inventoryListManager.h"
#include "weapons/building/objectTransformData.h"
#include "weapons/building/weaponBuilder.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

void IKWeaponSystem::checkWeaponBuilder() {
    if (const auto builder = object().get<weaponBuilder>()) builder->checkWeaponBuilder(weaponsManager);
}

void IKWeaponSystem::createWeaponTemplate() {
    const auto gun = weaponSceneObject ? weaponSceneObject->get<playerWeaponSystem>() : nullptr;
    if (!gun) return logWarning("WARNING: No player weapon system component found on the weapon");
    if (!gun->weaponSettings.weaponMesh) return logWarning("WARNING: No mesh parts configured in the player weapon system inspector");
    if (!emtpyWeaponTemplate) return logWarning("WARNING: No empty template to build the pickup of the weapon from");
    const std::string gunName = gun->getWeaponSystemName();
    const ref<sceneObject> pickup = world().copy(emtpyWeaponTemplate);
    const ref<sceneObject> mesh = world().copy(gun->weaponSettings.weaponMesh, pickup);
    mesh->transform.setLocalPose({}, {});
    if (const auto label = pickup->getBelow<deviceStringAction>(true)) label->deviceName = gunName;
    if (const auto pickupComponent = pickup->getBelow<weaponPickup>(true)) pickupComponent->setWeaponName(gunName);
    weaponTemplateModel = MVX_Utils::createTemplate(relativePathWeaponsPickups, gunName + " Pickup (No Inventory)", pickup);
    world().destroy(pickup);
}

void IKWeaponSystem::assignWeaponTemplate() {
    const auto catalogue = world().first<inventoryListManager>();
    if (!catalogue) return;
    const std::string gunName = getWeaponSystemName();
    const ref<sceneObject> found = catalogue->getInventoryTemplateByName(gunName);
    if (!found)
        return logWarning("WARNING: the inventory template of the weapon " + gunName
                + " wasn't found, make sure to configure it in the inventory list manager");
    inventoryWeaponTemplateObject = found;
    logInformation("Inventory template assigned to the weapon " + gunName);
}

void IKWeaponSystem::createInventoryWeapon() {
    weaponSystemManager->setWeaponSystemName(weaponName);
    const ref<texture> icon = weaponIconTexture ? weaponIconTexture : weaponSystemManager->getWeaponInventorySlotIcon();
    MVX_Utils::createInventoryWeapon(weaponName, inventoryWeaponCategoryName, weaponSystemManager->weaponSettings.weaponMesh, icon,
            relativePathWeaponsMesh, false);
    assignWeaponTemplate();
}

void IKWeaponSystem::createInventoryWeaponExternally(const std::string& newWeaponName, ref<texture> newWeaponIconTexture) {
    weaponName = newWeaponName;
    weaponIconTexture = newWeaponIconTexture;
    createInventoryWeapon();
}

void IKWeaponSystem::createInventoryWeaponAmmo() {
    MVX_Utils::createInventoryWeaponAmmo(getWeaponSystemName(), getWeaponSystemAmmoName(), weaponAmmoMesh, weaponAmmoIconTexture,
            inventoryAmmoCategoryName, ammoAmountPerPickup);
}

void IKWeaponSystem::createInventoryWeaponAmmoExternally(const std::string& newWeaponAmmoName) {
    weaponSystemManager->setWeaponSystemAmmoName(newWeaponAmmoName);
    if (!weaponAmmoMesh)
        return logWarning("WARNING: the ammo mesh template of the weapon " + getWeaponSystemName()
                + " is not assigned in its ammo settings");
    const ref<sceneObject> saved =
            MVX_Utils::createTemplate(relativePathWeaponsAmmoMesh, "Ammo Pickup (" + newWeaponAmmoName + ") Mesh", weaponAmmoMesh);
    if (!saved) return;
    weaponAmmoMesh = saved;
    createInventoryWeaponAmmo();
}

void IKWeaponSystem::copyTransformValuesToBuffer(ref<transform> transformToCopyValues) {
    auto& buffer = weaponsManager->mainObjectTransformData->objectTransformInfoList;
    buffer.assign(1, std::make_shared<objectTransformInfo>());
    buffer.front()->copyFrom(*transformToCopyValues);
}

void IKWeaponSystem::pasteTransformValuesToBuffer(ref<transform> transformToPasteValues) {
    const auto& buffer = weaponsManager->mainObjectTransformData->objectTransformInfoList;
    if (buffer.empty())
        return logWarning("WARNING: there is no previous transform info saved, make sure to press the copy button before the paste button");
    buffer.front()->applyTo(*transformToPasteValues);
}
