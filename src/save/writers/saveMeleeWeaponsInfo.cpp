/*
 * Saves which melee weapons a character owns and which shield is current, and rebuilds them on
 * load. Both share one list of numbers: zero and up is the index of a weapon template, a negative
 * number is a shield. On load the list of weapons is filled at once, while the shield waits for
 * the next frame in a routine.
 */
#include "save/writers/saveMeleeWeaponsInfo.h"
#include "blocks/named.h"
#include "melee/meleeWeaponsGrabbedManager.h"

std::optional<saveMeleeWeaponsInfo::saveLoadFlags> saveMeleeWeaponsInfo::getSaveLoadFlags() {
    const auto manager = mainMeleeWeaponsGrabbedManager;
    // Weapons that are stored in the inventory give no flags here. The methods below use the
    // manager without a test and rely on this one.
    if (!manager || !manager->meleeWeaponsGrabbedManagerEnabled || manager->storePickedWeaponsOnInventory) return std::nullopt;
    return saveLoadFlags{manager->saveCurrentMeleeWeaponListToSaveFile, true};
}

shared<persistanceMeleeWeaponInfo> saveMeleeWeaponsInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const auto record = std::make_shared<persistanceMeleeWeaponInfo>(playerID);
    const meleeWeaponsGrabbedManager& manager = *mainMeleeWeaponsGrabbedManager;
    for (const auto& shield : manager.shieldGrabbedInfoList) {
        const int shieldIndex = indexNamed(manager.shieldTemplateInfoList, shield->Name);
        // The shield with index 2 is written as -3, which can't be taken for a weapon; on load -1
        // - (-3) gives 2 again. A shield that he owns but that isn't current gets no record.
        if (shield->isCurrentShield) record->meleeList.push_back(std::make_shared<persistanceMeleeInfo>(-1 - shieldIndex, false));
    }
    for (const auto& weapon : manager.meleeWeaponGrabbedInfoList) {
        record->meleeList.push_back(std::make_shared<persistanceMeleeInfo>(weapon->weaponTemplateIndex, weapon->isCurrentWeapon));
        writerLog(showDebugInfo)
                .printLine("Weapon " + weapon->Name + " " + toText(weapon->weaponTemplateIndex) + " " + toText(weapon->isCurrentWeapon));
    }
    return record;
}

void saveMeleeWeaponsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    listWriter::saveGameContent(saveNumber, playerID, currentSaveDataPath, showDebugInfo);
    const writerLog report(showDebugInfo);
    report.printSeparator();
    report.printValue("Melee Weapons Saved in Save Number ", saveNumber);
}

/// They take the place of those that data gives to a newcomer. Nothing is in the hand yet; the one that was current is drawn first.
void saveMeleeWeaponsInfo::loadInfoOnMainComponent() {
    if (!wasRecordFound) return;
    meleeWeaponsGrabbedManager& manager = *mainMeleeWeaponsGrabbedManager;
    const auto& weaponTemplates = manager.meleeWeaponTemplateInfoList;
    auto& owned = manager.meleeWeaponGrabbedInfoList;
    owned.clear();
    for (const auto& saved : persistanceInfoList) {
        // The index comes from the file, so it is checked against the list before use. A shield's
        // negative number, like an index past the end, leaves templateInfo null and is passed over
        // further down.
        const bool isIndexValid = saved->weaponActiveIndex >= 0 && saved->weaponActiveIndex < static_cast<int>(weaponTemplates.size());
        const auto templateInfo = isIndexValid ? weaponTemplates[saved->weaponActiveIndex] : nullptr;
        const int shieldIndex = -1 - saved->weaponActiveIndex;
        if (shieldIndex >= 0 && shieldIndex < static_cast<int>(manager.shieldTemplateInfoList.size()))
            shieldRoutine = wearShield(manager.shieldTemplateInfoList[shieldIndex]->Name);
        if (!templateInfo) continue;
        // Read before emplace_back, so the size is the place this weapon is about to get: 2 for
        // the third. Records that were passed over don't count.
        if (saved->isCurrentWeapon) manager.currentWeaponIndex = static_cast<int>(owned.size());
        const auto weapon = owned.emplace_back(std::make_shared<meleeWeaponGrabbedInfo>());
        weapon->Name = templateInfo->Name;
        weapon->weaponTemplateIndex = templateInfo->weaponTemplateIndex;
    }
    if (!manager.isGrabObjectsEnabled()) return;
    for (const auto& weapon : owned) {
        weapon->weaponInstantiated = true;
        const auto templateInfo = manager.getWeaponTemplateByName(weapon->Name);
        // The copy appears 1000 units up, away from the character, and is switched off at the end
        // of the loop. Without a template object weaponStored stays null and the rest is skipped.
        weapon->weaponStored =
                templateInfo && templateInfo->weaponTemplate ? world().copy(templateInfo->weaponTemplate, vector3::up * 1000) : nullptr;
        if (!weapon->weaponStored) continue;
        manager.checkObjectMeshToEnableOrDisable(!weapon->hideWeaponMeshWhenNotUsed, weapon);
        weapon->weaponStored->setActive(false);
    }
}

/// On his back: like his blades it comes into the hand when he draws.
routine saveMeleeWeaponsInfo::wearShield(std::string name) {
    // Saving puts the shield ahead of the weapons, so when this routine starts the list of weapons
    // is still empty. A frame later it is filled, and the test with empty() below gives the right
    // answer.
    co_await nextFrame();
    meleeWeaponsGrabbedManager& manager = *mainMeleeWeaponsGrabbedManager;
    manager.currentMeleeWeaponSheathedOrCarried = !manager.meleeWeaponGrabbedInfoList.empty();
    manager.setShieldActiveState(true, name);
}
