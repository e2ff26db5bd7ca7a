// Choosing a slot: its thing is used, equipped or drawn. Firearms and melee weapons have modes of their own.
#include "abilities/powers/otherPowers.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/ui/uiText.h"
#include "weapons/manager/playerWeaponsManager.h"

bool inventoryQuickAccessSlotsSystem::isBusy() const { return mainInventoryManager && mainInventoryManager->playerIsBusy(); }

void inventoryQuickAccessSlotsSystem::checkQuickAccessSlotToSelect(int quickAccessSlotIndex) { select(quickAccessSlotIndex, false); }
void inventoryQuickAccessSlotsSystem::select(int quickAccessSlotIndex, bool drawsAtOnce) {
    if (isTooSoon()) {
        if (showDebugPrint) logInformation("not enough time in between press to change to another quick access slot");
        return;
    }
    if (quickAccessSlotIndex < 0 || quickAccessSlotIndex >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    const place slot = quickAccessSlotInfoList[quickAccessSlotIndex];
    const thing what = slot->slotActive ? slot->inventoryInfoAssigned : nullptr;
    if (!what) return;
    const std::string name = what->Name;
    if (what->isFireWeapon()) {
        if (!mainPlayerWeaponsManager) return;
        if (!mainPlayerWeaponsManager->isWeaponsModeActive()) return changeFromMeleeToFireWeapons(name, quickAccessSlotIndex);
        mainPlayerWeaponsManager->checkWeaponToSelectOnQuickAccessSlots(name, drawsAtOnce);
        mainPlayerWeaponsManager->drawWithNextShot();
    } else if (what->isMeleeWeapon) {
        if (!mainMeleeWeaponsGrabbedManager) return;
        if (!mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive) return changeFromFireToMeleeWeapons(name, quickAccessSlotIndex);
        if (!mainMeleeWeaponsGrabbedManager->putAwayOrCallBack(name)) mainMeleeWeaponsGrabbedManager->checkWeaponToSelectOnQuickAccessSlots(name);
        showQuickAccessSlotsParentWhenSlotSelected(quickAccessSlotIndex + 1);
        if (!mainMeleeWeaponsGrabbedManager->characterIsCarryingWeapon()) disableCurrentlySelectedIcon();      // now he has his fists
    } else if (mainInventoryManager) {
        if (what->canBeEquiped) mainInventoryManager->useEquippedObjectAction(name);
        else {
            mainInventoryManager->setUsingCurrentObjectFromQuickAccessSlotsInventoryState(true);
            mainInventoryManager->use(what, 1);
            mainInventoryManager->setUsingCurrentObjectFromQuickAccessSlotsInventoryState(false);
        }
    }
    lastTimeQuickAccessSlotSelected = now();
}
void inventoryQuickAccessSlotsSystem::checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName) { checkQuickAccessSlotToSelect(indexOf(placeOf(objectOnSlotName))); }
void inventoryQuickAccessSlotsSystem::selectQuickAccessSlotByPressingSlot(ref<sceneObject> buttonToCheck) {
    if (inventoryOpened) return;
    for (int i = 0; i < static_cast<int>(quickAccessSlotInfoList.size()); ++i) if (buttonToCheck && quickAccessSlotInfoList[i]->slot == buttonToCheck) return ask(i, false);
}
void inventoryQuickAccessSlotsSystem::showKeys() {
    const bool hasKeyboard = !playerInput->isPlayedByGamepad() && !playerInput->isUsingTouchControlsOnGameManager();
    if (std::exchange(keysShown, hasKeyboard) == hasKeyboard) return;
    for (const auto& slot : quickAccessSlotInfoList) if (slot->iconNumberKeyText) slot->iconNumberKeyText->setEnabled(hasKeyboard);
    makeRoomForThumbs();
}
/// The digits, the keys or the wheel, whose switch it is, choose powers for as long as he uses these.
static bool choosesPowers(const ref<playerWeaponsManager>& guns, bool otherPowers::* bySuch) {
    const auto powers = guns ? guns->object().get<otherPowers>() : nullptr;
    return powers && powers->isPowersModeActive() && (*powers).*bySuch;
}
void inventoryQuickAccessSlotsSystem::updateQuickAccessInputKeysState() {
    if (!isInUse() || !playerInput) return;
    showKeys();
    const bool isForBar = quickAccessInputNumberKeysEnabled && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithNumberKeysActive);
    const int digit = isForBar ? playerInput->checkNumberInput(std::min(numberQuickAccessSlots + 1, 10)) : -1;
    if (digit >= 0) ask(digit == 0 ? 9 : digit - 1, false);
    serve();
}
/// Whoever has chosen while he strikes, and clicks on, means what he chose: further blows would put it off.
void inventoryQuickAccessSlotsSystem::letBladeRest() const {
    const auto blade = mainPlayerWeaponsManager ? partOf(mainPlayerWeaponsManager->getPlayerSceneObject(), &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem) : nullptr;
    if (blade && blade->isAttackInProcess() && now() < wantedUntil) blade->disableMeleeAttackInputPausedStateWithDuration(0.1f);
}
bool inventoryQuickAccessSlotsSystem::holdsGun(int slot) const {
    const thing what = slot < static_cast<int>(quickAccessSlotInfoList.size()) ? quickAccessSlotInfoList[slot]->inventoryInfoAssigned : nullptr;
    return what && what->isFireWeapon() && mainPlayerWeaponsManager && mainPlayerWeaponsManager->isWeaponsModeActive();
}
/// In a fight one presses in the middle of a blow, or while the last weapon still comes up: that counts as soon as it can.
void inventoryQuickAccessSlotsSystem::ask(int slot, bool drawsAtOnce) {
    const auto who = mainInventoryManager ? mainInventoryManager->playerControllerManager : nullptr;
    const bool draws = holdsGun(slot) && !changeBetweenWeaponsRoutine.running() && !mainPlayerWeaponsManager->isPlayerCarringWeapon();      // the first press chose it
    if (who && who->playerIsBusy()) return;                            // there the digits mean something else
    if (isChanging() && slot == underWay && !draws) return;            // he is only impatient
    wantedSlot = slot;
    wantsItDrawn = drawsAtOnce;
    wantedUntil = now() + 2;
    serve();
}
/// A firearm comes up once the one before it has, or is loaded. Blades don't wait for that.
void inventoryQuickAccessSlotsSystem::serve() {
    if (wantedSlot < 0) return;
    if (isBusy()) return letBladeRest();
    const auto guns = mainPlayerWeaponsManager;
    if (isChanging() || (holdsGun(wantedSlot) && guns->currentIKWeapon && !guns->isReadyToChange())) return;
    underWay = std::exchange(wantedSlot, -1);
    if (now() >= wantedUntil) return;
    if (wantsItDrawn) currentSlotIndex = underWay;                     // or one would never get past what is not held in the hand
    select(underWay, wantsItDrawn);
}
void inventoryQuickAccessSlotsSystem::inputSelectNextOrPreviousQuickAccessSlot(bool state) {
    if (changeWeaponsWithKeysActive && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithKeysActive)) selectNext(state ? 1 : -1);
}
void inventoryQuickAccessSlotsSystem::inputNextOrPreviousQuickAccessSlotByMouseWheel(bool state) {
    if (quickAccessInputMouseWheelActive && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithMouseWheelActive)) selectNext(state ? 1 : -1);
}
void inventoryQuickAccessSlotsSystem::selectNext(int direction) {
    const int count = static_cast<int>(quickAccessSlotInfoList.size());
    if (!isInUse()) return;
    const int from = wantedSlot >= 0 ? wantedSlot : currentSlotIndex;      // each press counts, however quick they are
    for (int i = 1; i <= count; ++i) {
        const int next = ((from + direction * i) % count + count) % count;
        const quickAccessSlotInfo& slot = *quickAccessSlotInfoList[next];
        if (!slot.slotActive || !slot.inventoryInfoAssigned || !slot.inventoryInfoAssigned->isWeapon) continue;      // nobody eats on the way to his sword
        if (wantedSlot >= 0 && next == underWay) return void(wantedSlot = -1);         // once round
        return ask(next, true);                // the number keys choose first
    }
}

// From firearms to melee weapons and back

void inventoryQuickAccessSlotsSystem::changeFromMeleeToFireWeapons(const std::string& weaponName, int quickAccessSlotIndex) {
    changeBetweenWeaponsRoutine = changeOfWeaponsRoutine(true, weaponName, quickAccessSlotIndex);
}
void inventoryQuickAccessSlotsSystem::changeFromFireToMeleeWeapons(const std::string& weaponName, int quickAccessSlotIndex) {
    changeBetweenWeaponsRoutine = changeOfWeaponsRoutine(false, weaponName, quickAccessSlotIndex);
}
void inventoryQuickAccessSlotsSystem::changeToMeleeWeapons(const std::string& meleeWeaponName) {
    changeBetweenWeaponsRoutine.stop();
    if (const int index = indexOf(placeOf(meleeWeaponName)); index >= 0) changeFromFireToMeleeWeapons(meleeWeaponName, index);
}
routine inventoryQuickAccessSlotsSystem::changeOfWeaponsRoutine(bool changingFromMeleeToFireWeapons, std::string weaponName, int quickAccessSlotIndex) {
    const ref<playerWeaponsManager> guns = mainPlayerWeaponsManager;
    const ref<meleeWeaponsGrabbedManager> blades = mainMeleeWeaponsGrabbedManager;
    const auto hand = changingFromMeleeToFireWeapons && guns ? partOf(guns->getPlayerSceneObject(), &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem) : nullptr;
    const auto fists = guns ? guns->object().get<closeCombatSystem>() : nullptr;
    const auto putBladeAway = [&] {
        if (fists) fists->disableMeleeAttackInputPausedStateWithDuration(0.2f), fists->disableBlockInputPausedStateWithDuration(0.2f);      // whoever presses already means what comes
        if (hand && blades && blades->characterIsCarryingWeapon()) hand->drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    };
    if (!changingFromMeleeToFireWeapons && guns && guns->isPlayerCarringWeapon()) guns->checkIfKeepSingleOrDualWeapon();
    putBladeAway();
    co_await seconds(0.1f);
    const float start = now();
    for (bool isAway = false; !isAway;) {
        putBladeAway();                        // not while it flies
        isAway = changingFromMeleeToFireWeapons ? !blades || !blades->characterIsCarryingWeapon() : !guns || guns->checkPlayerIsNotCarringWeapons();
        if (!isAway && now() > start + 4) {
            isAway = true;
            if (showDebugPrint) logInformation("Check time too long for quick access slots, cancelling");
        }
        co_await nextFrame();
    }
    if (changingFromMeleeToFireWeapons) {
        eventToSetFireWeaponsMode();
        if (guns) guns->checkWeaponToSelectOnQuickAccessSlots(weaponName, true);
    } else {
        eventToSetMeleeWeaponsMode();
        if (blades) blades->checkWeaponToSelectOnQuickAccessSlots(weaponName);
        showQuickAccessSlotsParentWhenSlotSelected(quickAccessSlotIndex + 1);
    }
    co_await nextFrame();
    lastTimeQuickAccessSlotSelected = now();
}
