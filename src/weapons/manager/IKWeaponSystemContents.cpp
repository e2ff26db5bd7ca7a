// What is in a firearm and on it. A character has one rig for all firearms of a kind, one after the other: rounds and
// attachments leave with each, and the next brings its own.
#include "inventory/inventoryInfo.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::writeWeaponState(inventoryInfo& item) {
    item.projectilesInMagazine = getProjectilesInMagazine();
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true))
        item.attachments = attachments->getPersistanceAttachmentWeaponInfoList();
}

void IKWeaponSystem::readWeaponState(const inventoryInfo& item) {
    wasRemoved = false;
    playerWeaponSystem& gun = *weaponSystemManager;
    const inventoryInfo& contents = item.hasWeaponState() ? item : *defaultWeaponState;
    gun.stopReloadRoutine();
    gun.setCurrentProjectilesInMagazine(0);  // or a smaller magazine would give back rounds that have left
    if (const auto attachments = weaponSceneObject->getBelow<weaponAttachmentSystem>(true)) {
        attachments->initializeAttachmentValues(contents.attachments.empty() ? defaultWeaponState->attachments : contents.attachments);
        attachments->setAttachmentInitialState();
    }
    const bool startsEmpty = !item.hasWeaponState() && gun.weaponSettings.startWithEmptyClip;
    const int extraRounds = item.hasWeaponState() || !weaponsManager ? 0 : weaponsManager->magazineExtraSizeStat;
    gun.setCurrentProjectilesInMagazine(startsEmpty ? 0 : contents.projectilesInMagazine + extraRounds);
}
