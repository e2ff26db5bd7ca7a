#include "save/writers/saveMeleeWeaponsInfo.h"
#include "melee/meleeWeaponsGrabbedManager.h"

std::optional<saveMeleeWeaponsInfo::saveLoadFlags> saveMeleeWeaponsInfo::getSaveLoadFlags() {
    const auto manager = mainMeleeWeaponsGrabbedManager;
    if (!manager || !manager->meleeWeaponsGrabbedManagerEnabled || manager->storePickedWeaponsOnInventory) return std::nullopt;
    return saveLoadFlags{manager->saveCurrentMeleeWeaponListToSaveFile, true};
}

shared<persistanceMeleeWeaponInfo> saveMeleeWeaponsInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const auto record = std::make_shared<persistanceMeleeWeaponInfo>(playerID);
    for (const auto& weapon : mainMeleeWeaponsGrabbedManager->meleeWeaponGrabbedInfoList) {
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
        const bool isIndexValid = saved->weaponActiveIndex >= 0 && saved->weaponActiveIndex < static_cast<int>(weaponTemplates.size());
        const auto templateInfo = isIndexValid ? weaponTemplates[saved->weaponActiveIndex] : nullptr;
        if (!templateInfo) continue;
        if (saved->isCurrentWeapon) manager.currentWeaponIndex = static_cast<int>(owned.size());
        const auto weapon = owned.emplace_back(std::make_shared<meleeWeaponGrabbedInfo>());
        weapon->Name = templateInfo->Name;
        weapon->weaponTemplateIndex = templateInfo->weaponTemplateIndex;
    }
    if (!manager.isGrabObjectsEnabled()) return;
    for (const auto& weapon : owned) {
        weapon->weaponInstantiated = true;
        const auto templateInfo = manager.getWeaponTemplateByName(weapon->Name);
        weapon->weaponStored =
                templateInfo && templateInfo->weaponTemplate ? world().copy(templateInfo->weaponTemplate, vector3::up * 1000) : nullptr;
        if (!weapon->weaponStored) continue;
        manager.checkObjectMeshToEnableOrDisable(!weapon->hideWeaponMeshWhenNotUsed, weapon);
        weapon->weaponStored->setActive(false);
    }
}
