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

bool inventoryQuickAccessSlotsSystem::isPlayerBusy() const { return mainInventoryManager && mainInventoryManager->playerIsBusy(); }

void inventoryQuickAccessSlotsSystem::checkQuickAccessSlotToSelect(int quickAccessSlotIndex) { useSlot(quickAccessSlotIndex, false); }

void inventoryQuickAccessSlotsSystem::useSlot(int quickAccessSlotIndex, bool drawsAtOnce) {
    if (hasJustSelected()) {
        if (showDebugPrint) logInformation("not enough time in between press to change to another quick access slot");
        return;
    }
    if (quickAccessSlotIndex < 0 || quickAccessSlotIndex >= static_cast<int>(quickAccessSlotInfoList.size())) return;
    const quickSlot slot = quickAccessSlotInfoList[quickAccessSlotIndex];
    const sharedItem record = slot->slotActive ? slot->inventoryInfoAssigned : nullptr;
    if (!record) return;
    const std::string name = record->Name;
    if (record->isFireWeapon()) {
        if (!mainPlayerWeaponsManager) return;
        if (!mainPlayerWeaponsManager->isWeaponsModeActive()) return changeFromMeleeToFireWeapons(name, quickAccessSlotIndex);
        mainPlayerWeaponsManager->checkWeaponToSelectOnQuickAccessSlots(name, drawsAtOnce);
        mainPlayerWeaponsManager->setDrawOnNextShot();
    } else if (record->isMeleeWeapon) {
        if (!mainMeleeWeaponsGrabbedManager) return;
        if (!mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive)
            return changeFromFireToMeleeWeapons(name, quickAccessSlotIndex);
        if (!mainMeleeWeaponsGrabbedManager->putAwayOrCallBack(name))
            mainMeleeWeaponsGrabbedManager->checkWeaponToSelectOnQuickAccessSlots(name);
        showQuickAccessSlotsParentWhenSlotSelected(quickAccessSlotIndex + 1);
        if (!mainMeleeWeaponsGrabbedManager->characterIsCarryingWeapon()) disableCurrentlySelectedIcon();  // now he has his fists
    } else if (mainInventoryManager) {
        if (record->canBeEquiped) mainInventoryManager->useEquippedObjectAction(name);
        else {
            mainInventoryManager->setUsingCurrentObjectFromQuickAccessSlotsInventoryState(true);
            mainInventoryManager->use(record, 1);
            mainInventoryManager->setUsingCurrentObjectFromQuickAccessSlotsInventoryState(false);
        }
    }
    lastTimeQuickAccessSlotSelected = now();
}

void inventoryQuickAccessSlotsSystem::checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName) {
    checkQuickAccessSlotToSelect(indexOf(quickSlotOf(objectOnSlotName)));
}

void inventoryQuickAccessSlotsSystem::selectQuickAccessSlotByPressingSlot(ref<sceneObject> buttonToCheck) {
    if (inventoryOpened) return;
    for (int i = 0; i < static_cast<int>(quickAccessSlotInfoList.size()); ++i)
        if (buttonToCheck && quickAccessSlotInfoList[i]->slot == buttonToCheck) return requestSelection(i, false);
}

void inventoryQuickAccessSlotsSystem::updateKeyLabels() {
    const bool usesKeyboard = !playerInput->showsGamepadButtons() && !playerInput->isUsingTouchControlsOnGameManager();
    if (std::exchange(areKeyLabelsShown, usesKeyboard) == usesKeyboard) return;
    for (const auto& slot : quickAccessSlotInfoList)
        if (slot->iconNumberKeyText) slot->iconNumberKeyText->setEnabled(usesKeyboard);
    updateVisibleSlots();
}

/// Whether digits, keys or wheel, as `inputSwitch` says, choose powers now.
static bool choosesPowers(const ref<playerWeaponsManager>& weapons, bool otherPowers::*inputSwitch) {
    const auto powers = weapons ? weapons->object().get<otherPowers>() : nullptr;
    return powers && powers->isPowersModeActive() && (*powers).*inputSwitch;
}

void inventoryQuickAccessSlotsSystem::updateQuickAccessInputKeysState() {
    if (!isBarActive() || !playerInput) return;
    updateKeyLabels();
    const bool digitsChooseSlots =
            quickAccessInputNumberKeysEnabled && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithNumberKeysActive);
    const int digit = digitsChooseSlots ? playerInput->checkNumberInput(std::min(numberQuickAccessSlots + 1, 10)) : -1;
    if (digit >= 0) requestSelection(digit == 0 ? 9 : digit - 1, false);
    applyBufferedSelection();
}

/// Whoever has chosen while he strikes, and clicks on, means what he chose: further blows would put it off.
void inventoryQuickAccessSlotsSystem::pauseFollowUpAttacks() const {
    const auto meleeAttacks = mainPlayerWeaponsManager
            ? partOf(mainPlayerWeaponsManager->getPlayerSceneObject(), &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem)
            : nullptr;
    if (meleeAttacks && meleeAttacks->isAttackInProcess() && now() < bufferedUntil)
        meleeAttacks->disableMeleeAttackInputPausedStateWithDuration(0.1f);
}

bool inventoryQuickAccessSlotsSystem::hasDrawableFirearm(int index) const {
    const sharedItem record =
            index < static_cast<int>(quickAccessSlotInfoList.size()) ? quickAccessSlotInfoList[index]->inventoryInfoAssigned : nullptr;
    return record && record->isFireWeapon() && mainPlayerWeaponsManager && mainPlayerWeaponsManager->isWeaponsModeActive();
}

/// In a fight one presses in the middle of a blow, or while the last weapon still comes up: that counts as soon as it can.
void inventoryQuickAccessSlotsSystem::requestSelection(int index, bool drawsAtOnce) {
    const auto controller = mainInventoryManager ? mainInventoryManager->playerControllerManager : nullptr;
    const bool isDrawRequest = hasDrawableFirearm(index) && !changeBetweenWeaponsRoutine.running()
            && !mainPlayerWeaponsManager->isPlayerCarringWeapon();           // the first press chose it
    if (controller && controller->playerIsBusy()) return;                    // there the digits mean something else
    if (isChangingSlot() && index == appliedSlot && !isDrawRequest) return;  // he is only impatient
    bufferedSlot = index;
    bufferedDrawsAtOnce = drawsAtOnce;
    bufferedUntil = now() + 2;
    applyBufferedSelection();
}

/// A firearm comes up once the one before it has, or is loaded. Blades don't wait for that.
void inventoryQuickAccessSlotsSystem::applyBufferedSelection() {
    if (bufferedSlot < 0) return;
    if (isPlayerBusy()) return pauseFollowUpAttacks();
    const auto weapons = mainPlayerWeaponsManager;
    if (isChangingSlot() || (hasDrawableFirearm(bufferedSlot) && weapons->currentIKWeapon && !weapons->isReadyToChange())) return;
    appliedSlot = std::exchange(bufferedSlot, -1);
    if (now() >= bufferedUntil) return;
    if (bufferedDrawsAtOnce) currentSlotIndex = appliedSlot;  // or one would never get past what is not held in the hand
    useSlot(appliedSlot, bufferedDrawsAtOnce);
}

void inventoryQuickAccessSlotsSystem::inputSelectNextOrPreviousQuickAccessSlot(bool selectsNext) {
    if (changeWeaponsWithKeysActive && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithKeysActive))
        selectNextWeapon(selectsNext ? 1 : -1);
}

void inventoryQuickAccessSlotsSystem::inputNextOrPreviousQuickAccessSlotByMouseWheel(bool selectsNext) {
    if (quickAccessInputMouseWheelActive && !choosesPowers(mainPlayerWeaponsManager, &otherPowers::changePowersWithMouseWheelActive))
        selectNextWeapon(selectsNext ? 1 : -1);
}

void inventoryQuickAccessSlotsSystem::selectNextWeapon(int direction) {
    const int count = static_cast<int>(quickAccessSlotInfoList.size());
    if (!isBarActive()) return;
    const int from = bufferedSlot >= 0 ? bufferedSlot : currentSlotIndex;  // each press counts, however quick they are
    for (int i = 1; i <= count; ++i) {
        const int next = ((from + direction * i) % count + count) % count;
        const quickAccessSlotInfo& slot = *quickAccessSlotInfoList[next];
        if (!slot.slotActive || !slot.inventoryInfoAssigned || !slot.inventoryInfoAssigned->isWeapon)
            continue;                                                                  // nobody eats on the way to his sword
        if (bufferedSlot >= 0 && next == appliedSlot) return void(bufferedSlot = -1);  // once round
        return requestSelection(next, true);                                           // digits choose, then draw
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
    if (const int index = indexOf(quickSlotOf(meleeWeaponName)); index >= 0) changeFromFireToMeleeWeapons(meleeWeaponName, index);
}

routine inventoryQuickAccessSlotsSystem::changeOfWeaponsRoutine(bool changingFromMeleeToFireWeapons, std::string weaponName,
        int quickAccessSlotIndex) {
    const ref<playerWeaponsManager> weapons = mainPlayerWeaponsManager;
    const ref<meleeWeaponsGrabbedManager> meleeWeapons = mainMeleeWeaponsGrabbedManager;
    const auto meleeAttacks = changingFromMeleeToFireWeapons && weapons
            ? partOf(weapons->getPlayerSceneObject(), &playerComponentsManager::mainGrabbedObjectMeleeAttackSystem)
            : nullptr;
    const auto closeCombat = weapons ? weapons->object().get<closeCombatSystem>() : nullptr;
    const auto stopMelee = [&] {
        if (closeCombat)
            closeCombat->disableMeleeAttackInputPausedStateWithDuration(0.2f),
                    closeCombat->disableBlockInputPausedStateWithDuration(0.2f);  // whoever presses already means what comes
        if (meleeAttacks && meleeWeapons && meleeWeapons->characterIsCarryingWeapon())
            meleeAttacks->drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    };
    if (!changingFromMeleeToFireWeapons && weapons && weapons->isPlayerCarringWeapon()) weapons->checkIfKeepSingleOrDualWeapon();
    stopMelee();
    co_await seconds(0.1f);
    const float start = now();
    for (bool canDrawNext = false; !canDrawNext;) {
        stopMelee();  // it may still fly
        canDrawNext = changingFromMeleeToFireWeapons ? !meleeWeapons || !meleeWeapons->characterIsCarryingWeapon()
                                                     : !weapons || weapons->checkPlayerIsNotCarringWeapons();
        if (!canDrawNext && now() > start + 4) {
            canDrawNext = true;
            if (showDebugPrint) logInformation("Check time too long for quick access slots, cancelling");
        }
        co_await nextFrame();
    }
    if (changingFromMeleeToFireWeapons) {
        eventToSetFireWeaponsMode();
        if (weapons) weapons->checkWeaponToSelectOnQuickAccessSlots(weaponName, true);
    } else {
        eventToSetMeleeWeaponsMode();
        if (meleeWeapons) meleeWeapons->checkWeaponToSelectOnQuickAccessSlots(weaponName);
        showQuickAccessSlotsParentWhenSlotSelected(quickAccessSlotIndex + 1);
    }
    co_await nextFrame();
    lastTimeQuickAccessSlotSelected = now();
}
