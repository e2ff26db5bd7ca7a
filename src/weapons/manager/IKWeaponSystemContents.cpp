// What is in a firearm and on it. One rig stands for all of its kind that a character has ever had: what is in the one in use
// goes with that when it leaves, and the next one brings its own.
#include "inventory/inventoryInfo.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::writeContentsTo(inventoryInfo& item) {
    item.projectilesInMagazine = getProjectilesInMagazine();
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true))
        item.attachments = attachments->getPersistanceAttachmentWeaponInfoList();
}

void IKWeaponSystem::readContentsFrom(const inventoryInfo& item) {
    wasRemoved = false;
    playerWeaponSystem& gun = *weaponSystemManager;
    const inventoryInfo& contents = item.hasWeaponState() ? item : *initialContents;
    gun.stopReloadRoutine();
    gun.setCurrentProjectilesInMagazine(0);  // a smaller magazine gives back what it can't hold, and these have left
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) {
        attachments->initializeAttachmentValues(contents.attachments.empty() ? initialContents->attachments : contents.attachments);
        attachments->setAttachmentInitialState();
    }
    const bool startsEmpty = !item.hasWeaponState() && gun.weaponSettings.startWithEmptyClip;
    const int extraRounds = item.hasWeaponState() || !weaponsManager ? 0 : weaponsManager->magazineExtraSizeStat;
    gun.setCurrentProjectilesInMagazine(startsEmpty ? 0 : contents.projectilesInMagazine + extraRounds);
}
