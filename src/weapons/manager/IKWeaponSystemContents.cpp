// What is in a firearm and on it. One rig stands for all of its kind that a character has ever had: what is in the one in use
// goes with that when it leaves, and the next one brings its own.
#include "inventory/inventoryInfo.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::pack(inventoryInfo& record) {
    record.projectilesInMagazine = getProjectilesInMagazine();
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) record.attachments = attachments->getPersistanceAttachmentWeaponInfoList();
}
void IKWeaponSystem::unpack(const inventoryInfo& record) {
    wasGivenUp = false;
    playerWeaponSystem& gun = *weaponSystemManager;
    const inventoryInfo& contents = record.hasInstanceState() ? record : *initialContents;
    gun.stopReloadRoutine();
    gun.setCurrentProjectilesInMagazine(0);             // a smaller magazine gives back what it can't hold, and these have left
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) {
        attachments->initializeAttachmentValues(contents.attachments.empty() ? initialContents->attachments : contents.attachments);
        attachments->setAttachmentInitialState();
    }
    const bool isEmpty = !record.hasInstanceState() && gun.weaponSettings.startWithEmptyClip;
    const int extra = record.hasInstanceState() || !weaponsManager ? 0 : weaponsManager->magazineExtraSizeStat;
    gun.setCurrentProjectilesInMagazine(isEmpty ? 0 : contents.projectilesInMagazine + extra);
}
