// What is in a firearm and on it. One rig stands for all of its kind that a character has ever had: what is in the one in use
// goes with that when it leaves, and the next one brings its own.
#include "inventory/inventoryInfo.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::pack(inventoryInfo& record) {
    record.projectilesInMagazine = getProjectilesInMagazine();
    if (const auto fitted = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) record.attachments = fitted->getPersistanceAttachmentWeaponInfoList();
}
void IKWeaponSystem::unpack(const inventoryInfo& record) {
    hasLeft = false;
    playerWeaponSystem& gun = *weaponSystemManager;
    const inventoryInfo& its = record.isUsed() ? record : *asItComes;
    gun.stopReloadRoutine();
    gun.setCurrentProjectilesInMagazine(0);             // a smaller magazine gives back what it can't hold, and these have left
    if (const auto fitted = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) {
        fitted->initializeAttachmentValues(its.attachments.empty() ? asItComes->attachments : its.attachments);
        fitted->setAttachmentInitialState();
    }
    const bool isEmpty = !record.isUsed() && gun.weaponSettings.startWithEmptyClip;
    const int extra = record.isUsed() || !weaponsManager ? 0 : weaponsManager->magazineExtraSizeStat;
    gun.setCurrentProjectilesInMagazine(isEmpty ? 0 : its.projectilesInMagazine + extra);
}
