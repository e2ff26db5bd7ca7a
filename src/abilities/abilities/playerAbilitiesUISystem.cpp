#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/scene/rules.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiControl.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"

static std::string missingSlotFault(const playerAbilitiesUISystem& wheel) {
    const auto abilitySystem = wheel.abilityListManagerEnabled ? wheel.mainPlayerAbilitiesSystem : nullptr;
    const int count = abilitySystem ? static_cast<int>(abilitySystem->abilityInfoList.size()) : 0;
    for (int i = std::max(wheel.numberOfAbilitySlots, 0); i < count; ++i)
        if (const auto& ability = abilitySystem->abilityInfoList[i]; ability && ability->abilityVisibleOnWheelSelection)
            return "\"" + ability->Name
                    + "\" has no place on the wheel and gets no key: say \"numberOfAbilitySlots\": " + std::to_string(count);
    return {};
}

static const faults wheels[] = {{missingSlotFault}};

void playerAbilitiesUISystem::start() {
    initializeWheel(completeAbilityWheel);
    assignMissing(object(), mainPlayerAbilitiesSystem, playerInput);
    if (!mainPlayerAbilitiesSystem || !mainPlayerAbilitiesSystem->abilitiesSystemEnabled) abilityListManagerEnabled = false;
    setActiveIfPresent(abilityListElement, false);
    if (abilityListManagerEnabled) setDpadIconsInfo();
    if (dpadPanel && (!abilityListManagerEnabled || !useDpadPanel))
        for (transform* each : dpadPanel->transform.children())
            each->object().setActive(false);  // the panel itself comes and goes with the rest of the screen
}

void playerAbilitiesUISystem::setUsedByAIState(bool state) {
    usedByAI = state;
    if (!state) return;
    closeWheel();
    currentAbilityPressedIndex = -1;
    touchPressHoldActive = false;
}

void playerAbilitiesUISystem::switchedOff() {
    if (world().isClearing()) return;
    closeWheel();
    currentAbilityPressedIndex = -1;
    for (const auto& slot : abilitySlotInfoList) changeSlotSize(slot, true, changeCurrentSlotMultiplier, false);
}

// Open and closed

bool playerAbilitiesUISystem::canBeOpened() const {
    const playerController* controller = playerControllerManager.get();
    if (!abilityListManagerEnabled || usedByAI || !mainPlayerAbilitiesSystem) return false;
    if (!mainPlayerAbilitiesSystem->abilitesModeActive || (pauseManager && pauseManager->isGamePaused())) return false;
    if (!controller) return true;
    if ((controller->isUsingDevice() && !pauseCheckUsingDeviceOnAbilityInput) || controller->isPlayerMenuActive()) return false;
    return !(mainPlayerAbilitiesSystem->disableAbilitySystemOnFirstPerson && controller->isPlayerOnFirstPerson());
}

/// A press that was refused stays so: the release only closes.
void playerAbilitiesUISystem::inputOpenOrCloseAbilityWheel(bool openAbilityWheel) {
    if (!openAbilityWheel) return selectAbilitySlots(false);
    if (abilityListManagerEnabled && !(pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()))
        selectAbilitySlots(!selectingAbility);
}

void playerAbilitiesUISystem::selectAbilitySlots(bool state) {
    if (state == selectingAbility) return;
    if (state && (currentAbilityPressedIndex >= 0 || !canBeOpened())) return;
    if (state && (!mainPlayerAbilitiesSystem->checkIfAbilitiesAvailable() || mainPlayerAbilitiesSystem->abilityInputInUse)) return;
    if (state)
        createMissingSlots<abilitySlotElement>(abilitySlotInfoList, numberOfAbilitySlots, "Ability Slot ", abilityListElement,
                abilitySlotsWheel);
    selectingAbility = state;
    const auto chosen = std::exchange(closestSlot, nullptr);
    previousClosestSlot = nullptr;
    if (chosen && changeCurrentSlotSize) changeSlotSize(chosen, true, changeCurrentSlotMultiplier, false);
    if (slotArrow) slotArrow->setLocalRotation({});
    isFirstAbilitySelected = false;
    const bool isByGamepad = playerInput && playerInput->showsGamepadButtons();  // its stick points, and the button that chooses also jumps
    setWheelShown("Ability List Manager", state, abilitySlotsMenu, completeAbilityWheel, isByGamepad);
    setSlowMotionAndPointer(state);
    if (state) {
        if (completeAbilityWheelRectTransform) completeAbilityWheelRectTransform->setAnchoredPosition({});
        return layOutSlots();  // the last: without any place it closes again
    }
    if (chosen && selectAbilityOnMenuClose && !(playerControllerManager && playerControllerManager->isPlayerDead())) selectAbility(chosen);
}

/// All that can be used share the circle, also those that have no place on it.
void playerAbilitiesUISystem::layOutSlots() {
    const int numberOfCurrentAbilities = mainPlayerAbilitiesSystem->getNumberOfAbilitiesAvailable();
    for (const auto& slot : abilitySlotInfoList) {
        slot->slotActive = false;
        setActiveIfPresent(slot->slot, false);
    }
    std::size_t usedCount = 0;
    const auto& abilities = mainPlayerAbilitiesSystem->abilityInfoList;
    for (std::size_t i = 0; i < abilities.size() && usedCount < abilitySlotInfoList.size(); ++i) {
        const auto ability = abilities[i];
        if (!ability || !ability->abilityEnabled || !ability->addAbilityToUIWheelActive || !ability->abilityVisibleOnWheelSelection)
            continue;
        abilitySlotInfo& slot = *abilitySlotInfoList[usedCount];
        const rotation upright = abilitySlotsWheel->rotation();
        if (slot.slotRectTransform)
            slot.slotRectTransform->object().transform.setLocalEulerAngles({0, 0, 360.f / numberOfCurrentAbilities * usedCount});
        slot.Name = ability->Name;
        slot.abilityTexture = ability->abilityTexture;
        slot.abilityIndex = static_cast<int>(i);
        if (slot.abilityIcon) {
            slot.abilityIcon->setTexture(ability->abilityTexture);
            slot.abilityIcon->object().transform.setRotation(upright);
        }
        slot.slotActive = true;
        setActiveIfPresent(slot.slot, true);
        ++usedCount;
    }
    if (useSlotsChangeScale && static_cast<int>(usedCount) >= numberOfSlotsToChangeScale)
        for (const auto& slot : abilitySlotInfoList) {
            if (slot->slot) slot->slot->transform.setLocalScale(vector3::one * slotScale);
            if (slot->slotCenter) slot->slotCenter->setAnchoredPosition({0, slotHeightOffset * usedCount});
        }
    if (usedCount == 0) return selectAbilitySlots(false);
    const int current = chosenAbilityIndex();
    if (current >= 0) writeText(currentAbilityNameText, abilities[current]->Name);
    markCurrent(current);
    if (usesFocusNavigation())
        for (const auto& slot : abilitySlotInfoList)
            if (slot->slotActive && slot->abilityIndex == current)
                if (const auto control = slot->slot->getBelow<uiControl>()) control->select();
    updateDpadIconsOnWheelMenu();
}

void playerAbilitiesUISystem::markCurrent(int abilityIndex) {
    for (const auto& slot : abilitySlotInfoList)
        setActiveIfPresent(slot->currentAbilitySelectedIcon, slot->slotActive && slot->abilityIndex == abilityIndex);
}

// Pointed at

/// In split screen a gamepad player has no pointer, but a focus.
bool playerAbilitiesUISystem::usesFocusNavigation() const { return abilitySlotsMenu && inputDeviceOf(abilitySlotsMenu->object()) > 0; }

/// The stick points from the wheel's middle; the direction pad steps from slot to slot.
void playerAbilitiesUISystem::focusByStick() {
    const vector2 stick =
            playerInput ? playerInput->getRealMovementGamepadAxisInput() + playerInput->getRealMouseGamepadAxisInput() : vector2();
    ref<uiControl> nearest;
    float bestAlignment = 0.5f;  // less: the stick springs back
    for (const auto& slot : abilitySlotInfoList) {
        const float alignment = slot->slotActive ? dot(slot->slot->transform.up(), {stick.x, stick.y, 0}) : 0;
        if (alignment > bestAlignment) bestAlignment = alignment, nearest = slot->slot->getBelow<uiControl>();
    }
    if (nearest) nearest->select();
}

void playerAbilitiesUISystem::hoverFocusedSlot() {
    focusByStick();
    for (const auto& slot : abilitySlotInfoList) {
        const auto control = slot->slotActive && slot != closestSlot ? slot->slot->getBelow<uiControl>() : nullptr;
        if (!control || !isSelected(control->object())) continue;
        if (slotArrow && slot->slotRectTransform) slotArrow->setLocalRotation(slot->slotRectTransform->object().transform.localRotation());
        if (slotArrow) slotArrow->object().setActive(true);
        return hoverSlot(slot);
    }
}

void playerAbilitiesUISystem::frame() {
    if (usedByAI || !abilityListManagerEnabled || !pauseManager) return;
    updateDpadIcons();
    if (touchPressHoldActive && dpadPanel && !dpadPanel->isActiveInScene()) inputTouchPressUp();  // hidden under the finger
    if (pauseManager->isGamePaused()) return closeWheel();
    if (!selectingAbility && !pauseManager->isUsingTouchControls()) return;
    if (usesFocusNavigation()) return hoverFocusedSlot();
    handlePointers(timeToShowAbilitySlotsWheel);
    if (!selectingAbility && touchPressHoldActive) inputUseDpadDirectionPressHold();
}

void playerAbilitiesUISystem::hoverNearestSlot(vector2 pointer) {
    touchPressHoldActive = false;
    if (!tryFollowPointer(pointer, distanceFromCenterToSelectAbility, slotArrow, completeAbilityWheel, abilityWheelMenuRotationrange)
            || !slotArrowIcon)
        return;
    if (const auto nearest = nearestTo(*slotArrowIcon, abilitySlotInfoList, &abilitySlotInfo::abilityIcon)) hoverSlot(nearest);
}

void playerAbilitiesUISystem::hoverSlot(const shared<abilitySlotInfo>& slot) {
    closestSlot = slot;
    highlightSlot(slot, previousClosestSlot, currentAbilityNameText);
    if (chosenAbilityIndex() == slot->abilityIndex && isFirstAbilitySelected) return;
    isFirstAbilitySelected = true;
    if (!selectAbilityOnMenuClose) selectAbility(slot);
}

void playerAbilitiesUISystem::selectAbility(shared<abilitySlotInfo> slotInfo) {
    if (slotInfo && mainPlayerAbilitiesSystem->chooseToUse(slotInfo->Name)) markCurrent(slotInfo->abilityIndex);
}

void playerAbilitiesUISystem::checkSlotPressed(ref<sceneObject> slot) {
    if (!selectingAbility) return;
    for (const auto& each : abilitySlotInfoList)
        if (each->slot == slot) hoverSlot(each);
    selectAbilitySlots(false);
}
