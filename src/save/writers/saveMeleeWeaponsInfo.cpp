#include "save/writers/saveMeleeWeaponsInfo.h"
#include "melee/meleeWeaponsGrabbedManager.h"

std::optional<saveMeleeWeaponsInfo::wishes> saveMeleeWeaponsInfo::wanted() {
    const auto his = mainMeleeWeaponsGrabbedManager;
    if (!his || !his->meleeWeaponsGrabbedManagerEnabled || his->storePickedWeaponsOnInventory) return std::nullopt;
    return wishes{his->saveCurrentMeleeWeaponListToSaveFile, true};
}

shared<persistanceMeleeWeaponInfo> saveMeleeWeaponsInfo::getPersistanceList(int playerID, bool showDebugInfo) {
    const auto kept = std::make_shared<persistanceMeleeWeaponInfo>(playerID);
    for (const auto& its : mainMeleeWeaponsGrabbedManager->meleeWeaponGrabbedInfoList) {
        kept->meleeList.push_back(std::make_shared<persistanceMeleeInfo>(its->weaponTemplateIndex, its->isCurrentWeapon));
        writersReport(showDebugInfo).line("Weapon " + its->Name + " " + toText(its->weaponTemplateIndex) + " " + toText(its->isCurrentWeapon));
    }
    return kept;
}
void saveMeleeWeaponsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    listWriter::saveGameContent(saveNumber, playerID, currentSaveDataPath, showDebugInfo);
    const writersReport report(showDebugInfo);
    report.separator();
    report.value("Melee Weapons Saved in Save Number ", saveNumber);
}

/// They take the place of those that data gives to a newcomer. Nothing is in the hand yet; the one that was current is drawn first.
void saveMeleeWeaponsInfo::loadInfoOnMainComponent() {
    if (!isInFile) return;
    meleeWeaponsGrabbedManager& his = *mainMeleeWeaponsGrabbedManager;
    const auto& originals = his.meleeWeaponTemplateInfoList;
    auto& owned = his.meleeWeaponGrabbedInfoList;
    owned.clear();
    for (const auto& saved : persistanceInfoList) {
        const bool isThere = saved->weaponActiveIndex >= 0 && saved->weaponActiveIndex < static_cast<int>(originals.size());
        const auto original = isThere ? originals[saved->weaponActiveIndex] : nullptr;
        if (!original) continue;
        if (saved->isCurrentWeapon) his.currentWeaponIndex = static_cast<int>(owned.size());
        const auto its = owned.emplace_back(std::make_shared<meleeWeaponGrabbedInfo>());
        its->Name = original->Name;
        its->weaponTemplateIndex = original->weaponTemplateIndex;
    }
    if (!his.isGrabObjectsEnabled()) return;
    for (const auto& its : owned) {
        its->weaponInstantiated = true;
        const auto original = his.getWeaponTemplateByName(its->Name);
        its->weaponStored = original && original->weaponTemplate ? world().copy(original->weaponTemplate, vector3::up * 1000) : nullptr;
        if (!its->weaponStored) continue;
        his.checkObjectMeshToEnableOrDisable(!its->hideWeaponMeshWhenNotUsed, its);
        its->weaponStored->setActive(false);
    }
}
