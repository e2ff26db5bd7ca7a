#include "save/writers/savePlayerWeaponsInfo.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/inventoryBankManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

std::optional<savePlayerWeaponsInfo::wishes> savePlayerWeaponsInfo::wanted() {
    if (!mainPlayerWeaponsManager) return std::nullopt;
    return wishes{mainPlayerWeaponsManager->saveCurrentPlayerWeaponsToSaveFile, mainPlayerWeaponsManager->loadCurrentPlayerWeaponsFromSaveFile};
}
void savePlayerWeaponsInfo::initializeValues() { if (mainPlayerWeaponsManager) mainPlayerWeaponsManager->initializePlayerWeaponsValues(); }

// Firearms in pockets and bank. Records count down from here, by the places of the things in their own files.
static constexpr int firstInPockets = -1, firstInBank = -1001;

static ref<inventoryBankManager> bank() {
    const auto catalogue = world().first<inventoryListManager>();
    return catalogue ? catalogue->getMainInventoryBankManager() : nullptr;
}
static std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> attachmentsOn(const inventoryInfo& its) {
    if (!its.isFireWeapon() || !its.isEquiped || !its.mainWeaponObjectInfo) return its.attachments;
    inventoryInfo now;
    its.mainWeaponObjectInfo->pack(now);       // in the character's hands, or on his back
    return now.attachments;
}
static void add(persistanceWeaponListByPlayerInfo& kept, const inventoryInfo& its, int index, bool isInHand = false) {
    const auto fitted = attachmentsOn(its);
    if (fitted.empty() && !isInHand) return;
    kept.weaponList.push_back(std::make_shared<persistanceWeaponInfo>(persistanceWeaponInfo{
        .Name = its.Name, .index = index, .isCurrentWeapon = isInHand, .weaponUsesAttachment = !fitted.empty(), .weaponAttachmentPlaceList = fitted}));
}
bool savePlayerWeaponsInfo::isInHand(const inventoryInfo& its) const {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    const auto blades = arms.object().get<meleeWeaponsGrabbedManager>();
    if (!its.isEquiped) return false;
    if (const auto fighter = arms.object().get<grabbedObjectMeleeAttackSystem>(); fighter && fighter->shieldActive && fighter->currentShieldName == its.Name) return true;
    if (!its.isWeapon) return false;
    const auto waits = [&](const auto& saved) { return saved->isCurrentWeapon && saved->index < 0 && saved->Name == its.Name; };
    if (its.isMeleeWeapon && drawing.running() && blades && !blades->characterIsCarryingWeapon()) return std::ranges::any_of(persistanceInfoList, waits);
    if (its.isMeleeWeapon) return blades && blades->isMeantInHand(its.Name);
    return (arms.isUsingWeapons() || arms.drawsWithNextShot()) && arms.currentWeaponName == its.Name;      // whoever has died with it means it
}
void savePlayerWeaponsInfo::addThings(persistanceWeaponListByPlayerInfo& kept) const {
    const auto pockets = mainPlayerWeaponsManager->playerInventoryManager;
    if (pockets && pockets->hasBegun()) {
        int place = 0;                         // empty slots are not saved
        for (const auto& its : pockets->inventoryList) if (its->amount > 0) add(kept, *its, firstInPockets - place++, isInHand(*its));
    }
    if (const auto stored = bank()) for (std::size_t i = 0; i < stored->bankInventoryList.size(); ++i) add(kept, *stored->bankInventoryList[i], firstInBank - static_cast<int>(i));
}
/// Pockets and bank build themselves from their lists at their start.
void savePlayerWeaponsInfo::giveToThings() {
    const auto pockets = mainPlayerWeaponsManager->playerInventoryManager;
    const auto stored = isFirstPlayers() ? bank() : nullptr;
    const auto give = [](const std::vector<shared<inventoryListElement>>& things, int place, const persistanceWeaponInfo& saved) {
        if (place < static_cast<int>(things.size()) && things[place]->Name == saved.Name) things[place]->attachments = saved.weaponAttachmentPlaceList;
    };
    for (const auto& saved : persistanceInfoList) {
        if (!saved->weaponUsesAttachment) continue;
        if (saved->index <= firstInBank) { if (stored) give(stored->inventoryListManagerList, firstInBank - saved->index, *saved); }
        else if (saved->index <= firstInPockets && pockets) give(pockets->inventoryListManagerList, firstInPockets - saved->index, *saved);
        else if (pockets)                      // the one that he had equipped, from a file that knows no others
            for (const auto& thing : pockets->inventoryListManagerList)
                if (thing->isEquipped && thing->Name == saved->Name && thing->attachments.empty()) thing->attachments = saved->weaponAttachmentPlaceList;
    }
}

shared<persistanceWeaponListByPlayerInfo> savePlayerWeaponsInfo::getPersistanceList(int playerID, bool) {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    const auto kept = std::make_shared<persistanceWeaponListByPlayerInfo>(playerID);
    for (std::size_t i = 0; i < arms.weaponsList.size(); ++i) {
        IKWeaponSystem& weapon = *arms.weaponsList[i];
        playerWeaponSystem& gun = *weapon.weaponSystemManager;
        const auto its = kept->weaponList.emplace_back(std::make_shared<persistanceWeaponInfo>());
        its->Name = weapon.getWeaponSystemName();
        its->index = static_cast<int>(i);
        its->isWeaponEnabled = weapon.weaponEnabled;
        its->isCurrentWeapon = weapon.currentWeapon;
        its->remainingAmmo = gun.weaponSettings.remainAmmo + gun.getWeaponClipSize();
        if (!arms.saveWeaponAttachmentsInfoToSaveFile || !weapon.weaponUsesAttachment || !weapon.mainWeaponAttachmentSystem) continue;
        its->weaponUsesAttachment = true;
        its->weaponAttachmentPlaceList = weapon.mainWeaponAttachmentSystem->getPersistanceAttachmentWeaponInfoList();
    }
    if (arms.saveWeaponAttachmentsInfoToSaveFile) addThings(*kept);
    return kept;
}
void savePlayerWeaponsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Saving player weapons");
    const auto kept = getPersistanceList(playerID, showDebugInfo);
    auto file = recordsIn(currentSaveDataPath);
    report.separator();
    report.value("Number of weapons: ", static_cast<int>(kept->weaponList.size()));
    report.value("Current Save Number ", saveNumber);
    report.value("Save Located ", bool(file.slot(saveNumber)));
    report.value("Player Located ", bool(file.of(saveNumber, playerID)));
    file.keep(saveNumber, kept);
}

void savePlayerWeaponsInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writersReport report(showDebugInfo);
    report.begin("Loading player weapons");
    const auto his = recordsIn(currentSaveDataPath).of(saveNumberToLoad, playerID);
    persistanceInfoList = his ? his->weaponList : decltype(persistanceInfoList)();
    report.loaded("Weapons Loaded in Save Number ", saveNumberToLoad, "Weapons amount: ", persistanceInfoList.size());
    for (const auto& its : persistanceInfoList)
        report.line("Weapon Name: " + its->Name + " Is Enabled: " + toText(its->isWeaponEnabled) + "Is Current Weapon: " + toText(its->isCurrentWeapon)
                    + " Remain Ammo: " + toText(its->remainingAmmo));
    loadInfoOnMainComponent();
}
/// By its place; if another one stands there now, by its name. Some are made only when somebody needs them.
ref<IKWeaponSystem> savePlayerWeaponsInfo::weaponOf(const persistanceWeaponInfo& saved) {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    if (saved.index < 0) return {};
    if (saved.isWeaponEnabled) arms.instantiateWeaponInRunTime(saved.Name);
    const auto there = saved.index < static_cast<int>(arms.weaponsList.size()) ? arms.weaponsList[saved.index] : nullptr;
    return there && there->getWeaponSystemName() == saved.Name ? there : arms.getIKWeaponSystem(saved.Name);
}
void savePlayerWeaponsInfo::loadInfoOnMainComponent() {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    arms.initializePlayerWeaponsValues();
    if (persistanceInfoList.empty() || !arms.loadCurrentPlayerWeaponsFromSaveFile) return;
    if (!arms.storePickedWeaponsOnInventory) return giveToWeapons();
    if (arms.loadWeaponAttachmentsInfoFromSaveFile) giveToThings();
    giveReserves();
    for (const auto& saved : persistanceInfoList) if (saved->isCurrentWeapon && saved->isWeaponEnabled) chooseAgain(saved->Name);
    for (const auto& saved : persistanceInfoList) if (saved->isCurrentWeapon && saved->index < 0) drawAgain(saved->Name);
}
/// His pockets give him all weapons only at their start; then he begins with this one, in his hands if everybody does here.
void savePlayerWeaponsInfo::chooseAgain(const std::string& name) {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    if (!std::exchange(arms.startGameWithCurrentWeapon, true)) arms.drawInitialWeaponSelected = false;
    arms.startWithFirstWeaponAvailable = arms.startGameWithDualWeapons = false;
    arms.weaponToStartName = name;
}
/// By its place in the bar, which is there once the pockets have begun.
routine savePlayerWeaponsInfo::drawFromBar(std::string name) {
    const auto pockets = mainPlayerWeaponsManager->playerInventoryManager;
    while (pockets && !pockets->hasBegun()) co_await nextFrame();
    co_await seconds(0.1);
    const auto his = mainPlayerWeaponsManager->object().get<playerController>();
    while (his && (his->isSwimModeActive() || !his->canPlayerMove())) co_await nextFrame();
    const auto blades = mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>();
    const bool isArmed = mainPlayerWeaponsManager->isUsingWeapons() || (blades && blades->characterIsCarryingWeapon());
    if (pockets && !isArmed) pockets->checkQuickAccessSlotToSelectByName(name);
}
/// A blade brings it along.
routine savePlayerWeaponsInfo::drawShield(std::string name) {
    co_await seconds(0.5);
    const auto fighter = mainPlayerWeaponsManager->object().get<grabbedObjectMeleeAttackSystem>();
    if (fighter && fighter->carryingShield && !fighter->shieldActive) mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>()->drawOrSheatheShield(true, name);
}
/// A firearm is what he begins with, unless a blade of his has brought him into its mode.
void savePlayerWeaponsInfo::drawAgain(const std::string& name) {
    const auto blades = mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>();
    if (blades && firstNamed(blades->shieldTemplateInfoList, name)) return void(drawingShield = drawShield(name));
    if (!blades || !blades->getWeaponTemplateByName(name)) mainPlayerWeaponsManager->drawInitialWeaponSelected = true;
    drawing = drawFromBar(name);
}
/// Of weapons that live in the pockets, while what they fire does not: arrows come back neither fewer nor more.
void savePlayerWeaponsInfo::giveReserves() {
    const auto pockets = mainPlayerWeaponsManager->playerInventoryManager;
    for (const auto& saved : persistanceInfoList) {
        const auto weapon = weaponOf(*saved);
        if (!weapon || weapon->weaponSystemManager->isUseRemainAmmoFromInventoryActive()) continue;
        playerWeaponSystem& gun = *weapon->weaponSystemManager;
        int inMagazine = gun.getWeaponClipSize();
        if (pockets) for (const auto& thing : pockets->inventoryListManagerList) {
            if (thing->Name != saved->Name || thing->projectilesInMagazine < 0) continue;
            inMagazine = thing->projectilesInMagazine;
            if (thing->isEquipped) break;
        }
        gun.weaponSettings.remainAmmo = gun.weaponSettings.auxRemainAmmo = std::max(saved->remainingAmmo - inMagazine, 0);
    }
}
void savePlayerWeaponsInfo::giveToWeapons() {
    playerWeaponsManager& arms = *mainPlayerWeaponsManager;
    bool hasCurrent = false;
    for (const auto& saved : persistanceInfoList) {
        const auto weapon = weaponOf(*saved);
        if (!weapon) continue;
        weapon->setWeaponEnabledState(saved->isWeaponEnabled);
        weapon->setCurrentWeaponState(saved->isCurrentWeapon);
        hasCurrent = hasCurrent || saved->isCurrentWeapon;
        playerWeaponSystem& gun = *weapon->weaponSystemManager;
        const int total = std::max(saved->remainingAmmo, 0);
        if (total < gun.getWeaponClipSize()) gun.setInitialProjectilesInMagazine(total);
        gun.weaponSettings.remainAmmo = gun.weaponSettings.auxRemainAmmo = total - gun.getWeaponClipSize();
        const auto fitted = weapon->mainWeaponAttachmentSystem;
        if (arms.loadWeaponAttachmentsInfoFromSaveFile && saved->weaponUsesAttachment && fitted) fitted->initializeAttachmentValues(saved->weaponAttachmentPlaceList);
    }
    if (hasCurrent) return;
    const auto first = std::ranges::find_if(arms.weaponsList, [](const auto& weapon) { return weapon->weaponEnabled; });
    if (first != arms.weaponsList.end()) (*first)->setCurrentWeaponState(true);
}
