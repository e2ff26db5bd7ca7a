// The direct keys of abilities: which ability each has, pressing it, and how long it rests or lasts.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/named.h"
#include "blocks/oneDecimalText.h"
#include "blocks/screenParts.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiSlider.h"
#include "ui/menus/mayOpenMenu.h"

// Which ability each has

/// Keys that have an ability keep it: that is the player's own choice, from a saved game.
void playerAbilitiesUISystem::setDpadIconsInfo() {
    if (std::exchange(dpadDirectionsAssigned, true)) return;
    for (const auto& icon : dpadIconInfoList) setDpadIconInfo(icon, mainPlayerAbilitiesSystem->indexOfEnabled(icon->abilityName));
    for (const auto& ability : mainPlayerAbilitiesSystem->abilityInfoList)
        if (ability && ability->abilityEnabled) assignFreeKey(*ability);
}

void playerAbilitiesUISystem::assignFreeKey(const abilityInfo& newAbility) {
    const auto& abilities = mainPlayerAbilitiesSystem->abilityInfoList;
    const auto found = std::ranges::find(abilities, &newAbility, [](const auto& ability) { return ability.get(); });
    const int index = static_cast<int>(found - abilities.begin());
    if (!dpadDirectionsAssigned || found == abilities.end() || index >= numberOfAbilitySlots || !newAbility.abilityVisibleOnWheelSelection)
        return;
    const auto freeIcon = std::ranges::find(dpadIconInfoList, false, [](const auto& icon) { return icon->iconActive; });
    if (freeIcon != dpadIconInfoList.end() && getDpadIconInfoListIndexByAbilityIndex(index) < 0) setDpadIconInfo(*freeIcon, index);
}

void playerAbilitiesUISystem::setDpadIconInfo(shared<dpadIconInfo> changedIcon, int newAbilityIndex) {
    dpadIconInfo& icon = *changedIcon;
    const auto& abilities = mainPlayerAbilitiesSystem->abilityInfoList;
    const bool isAssigned = newAbilityIndex >= 0 && newAbilityIndex < static_cast<int>(abilities.size()) && abilities[newAbilityIndex];
    icon.abilityIndex = isAssigned ? newAbilityIndex : -1;
    icon.iconActive = icon.dpadIconAssigned = isAssigned;
    icon.abilityName = isAssigned ? abilities[newAbilityIndex]->Name : "";
    setActiveIfPresent(icon.iconActiveSceneObject, isAssigned);
    icon.coolDownRoutine.stop();
    stopActivateAbilityLimit(changedIcon);
    if (isAssigned) {
        const abilityInfo& ability = *abilities[newAbilityIndex];
        if (icon.backgroundIcon) icon.backgroundIcon->setTexture(ability.abilityTexture);
        if (icon.icon) {
            icon.icon->setPicture(ability.abilitySprite ? ability.abilitySprite : ability.abilityTexture);
            icon.icon->setFillAmount(1);
        }
        if (changedIcon == currentAbilityIcon) setActiveIfPresent(icon.dpadIconSceneObject, true);
        if (ability.coolDownInProcess) icon.coolDownRoutine = showCoolDown(changedIcon, ability.coolDownDuration, ability.timeInProcess());
        if (ability.timeLimitInProcess) icon.limitRoutine = showTimeLeft(changedIcon, ability.timeLimit, ability.timeInProcess());
    }
    updateDirectKeyVisibility();
}

/// A gamepad has no buttons for them.
void playerAbilitiesUISystem::updateDirectKeyVisibility() {
    const bool byGamepad = playerInput && playerInput->showsGamepadButtons();
    for (const auto& each : dpadIconInfoList) setActiveIfPresent(each->dpadIconSceneObject, each->dpadIconAssigned && !byGamepad);
}

int playerAbilitiesUISystem::getDpadIconInfoListIndexByAbilityIndex(int abilityIndex) const {
    for (std::size_t i = 0; i < dpadIconInfoList.size(); ++i)
        if (dpadIconInfoList[i]->abilityIndex == abilityIndex) return static_cast<int>(i);
    return -1;
}

int playerAbilitiesUISystem::getDpadIconInfoListIndexByAbilityName(const std::string& abilityName) const {
    return indexNamed(dpadIconInfoList, abilityName, &dpadIconInfo::abilityName);
}

void playerAbilitiesUISystem::updateDpadIconsOnWheelMenu() {
    for (std::size_t i = 0; i < abilitySlotInfoList.size(); ++i) {
        abilitySlotInfo& slot = *abilitySlotInfoList[i];
        if (!slot.slotActive) continue;
        const int index = getDpadIconInfoListIndexByAbilityIndex(slot.abilityIndex);
        setActiveIfPresent(slot.dpadIcon, index >= 0);
        if (index < 0) continue;
        dpadIconInfo& icon = *dpadIconInfoList[index];
        icon.abilitySlotIndex = static_cast<int>(i);
        slot.currentDpadDirection = icon.currentDpadDirection;
        if (slot.dpadIcon) slot.dpadIcon->transform.setRotation(abilitySlotsWheel->rotation());
        const ref<sceneObject> directionIcons[] = {slot.upDpadIcon, slot.downDpadIcon, slot.leftDpadIcon, slot.rightDpadIcon};
        for (int direction = 0; direction < 4; ++direction)
            setActiveIfPresent(directionIcons[direction], direction == static_cast<int>(slot.currentDpadDirection));
    }
}

/// It stays chosen when it is disabled.
int playerAbilitiesUISystem::chosenAbilityIndex() const {
    const auto chosen = mainPlayerAbilitiesSystem->currentAbilityInfo;
    return chosen && chosen->abilityEnabled ? mainPlayerAbilitiesSystem->currentAbilityIndex : -1;
}

/// Pale when there is too little energy for it.
static void showAffordability(const dpadIconInfo& icon, const playerAbilitiesSystem& system) {
    const auto ability = icon.iconActive && icon.abilityIndex >= 0 ? system.abilityInfoList[icon.abilityIndex] : nullptr;
    if (!ability || !icon.icon || !system.mainPlayerStatsSystem) return;
    const bool isUnaffordable = ability->useEnergyOnAbility
            && system.mainPlayerStatsSystem->getStatValueByIndex(system.energyStatIndex) < ability->energyAmountUsed;
    color newColor = icon.icon->color;
    if (const float alpha = isUnaffordable ? 0.3f : 1; newColor.a != alpha) newColor.a = alpha, icon.icon->setColor(newColor);
}

/// Follows each change of the ability and of its key's name.
void playerAbilitiesUISystem::updateDpadIcons() {
    for (const auto& icon : dpadIconInfoList) showAffordability(*icon, *mainPlayerAbilitiesSystem);
    if (currentAbilityIcon) showAffordability(*currentAbilityIcon, *mainPlayerAbilitiesSystem);
    if (!useDpadPanel || !useCurrentAbilityIcon || !currentAbilityIcon) return;
    const inputManager* input = playerInput ? playerInput->input.get() : nullptr;
    iconState state{chosenAbilityIndex()};
    if (input)
        state = {state.abilityIndex, input->usingKeyBoard, input->lastButtonPressedOnGamepad, input->usingTouchControls,
                input->editInputMenuOpened};
    if (std::exchange(shownIconState, state) == state) return;
    updateDirectKeyVisibility();
    setDpadIconInfo(currentAbilityIcon, state.abilityIndex);
    updateCurrentAbilityInputText();
}

void playerAbilitiesUISystem::updateCurrentAbilityInputText() {
    const bool showsKeyLabel = !(pauseManager && pauseManager->isUsingTouchControls());
    if (playerInput) writeText(currentAbilityInputText, showsKeyLabel ? playerInput->keyLabel(abilityInputName) : "");
}

// Pressed

bool playerAbilitiesUISystem::canUseDirectKeys() const {
    return abilityListManagerEnabled && !usedByAI && !mainPlayerAbilitiesSystem->abilityInputInUse;
}

void playerAbilitiesUISystem::inputUseDpadDirectionPressDown(int dpadIndex) {
    if (!canUseDirectKeys() || dpadIndex < 0 || dpadIndex >= static_cast<int>(dpadIconInfoList.size())) return;
    const auto icon = dpadIconInfoList[dpadIndex];
    if (selectingAbility) {
        if (!closestSlot) return;
        if (const int previousIndex = getDpadIconInfoListIndexByAbilityIndex(closestSlot->abilityIndex); previousIndex >= 0)
            setDpadIconInfo(dpadIconInfoList[previousIndex], -1);
        setDpadIconInfo(icon, closestSlot->abilityIndex);
        return updateDpadIconsOnWheelMenu();
    }
    if (!areKeysFree(playerControllerManager.get(), pauseManager.get())) return;  // these keys also type a lock's digits
    if (currentAbilityPressedIndex >= 0 || !icon->iconActive || !mainPlayerAbilitiesSystem->chooseToUse(icon->abilityName)) return;
    currentAbilityPressedIndex = dpadIndex;
    mainPlayerAbilitiesSystem->pressDownUseCurrentAbility();
}

void playerAbilitiesUISystem::inputUseDpadDirectionPressHold() {
    if (canUseDirectKeys() && !selectingAbility && currentAbilityPressedIndex >= 0) mainPlayerAbilitiesSystem->pressHoldUseCurrentAbility();
}

/// Always: what was pressed must end.
void playerAbilitiesUISystem::inputUseDpadDirectionPressUp() {
    if (std::exchange(currentAbilityPressedIndex, -1) >= 0) mainPlayerAbilitiesSystem->pressUpUseCurrentAbility();
}

void playerAbilitiesUISystem::inputTouchPressDown(int dpadIndex) {
    if (!canUseDirectKeys() || !(isTouchPlatform() || (pauseManager && pauseManager->isUsingTouchControls()))) return;
    if (pauseManager && pauseManager->playerMenuActive && !selectingAbility) return;  // they lie behind another menu
    touchPressHoldActive = true;
    inputUseDpadDirectionPressDown(dpadIndex);
}

void playerAbilitiesUISystem::inputTouchPressUp() {
    touchPressHoldActive = false;
    inputUseDpadDirectionPressUp();
}

// How long it rests and lasts

std::vector<shared<dpadIconInfo>> playerAbilitiesUISystem::iconsOf(const std::string& abilityName) const {
    std::vector<shared<dpadIconInfo>> icons;
    if (const int index = getDpadIconInfoListIndexByAbilityName(abilityName); index >= 0) icons.push_back(dpadIconInfoList[index]);
    if (useCurrentAbilityIcon && currentAbilityIcon && currentAbilityIcon->abilityName == abilityName) icons.push_back(currentAbilityIcon);
    return icons;
}

void playerAbilitiesUISystem::activateAbilityCoolDown(const std::string& abilityName) {
    const auto ability = mainPlayerAbilitiesSystem ? mainPlayerAbilitiesSystem->getAbilityByName(abilityName) : nullptr;
    if (!ability) return;
    if (showDebugPrint) logInformation(abilityName);
    for (const auto& icon : iconsOf(abilityName)) {
        stopActivateAbilityLimit(icon);
        icon->coolDownRoutine = showCoolDown(icon, ability->coolDownDuration, 0);
    }
}

routine playerAbilitiesUISystem::showCoolDown(shared<dpadIconInfo> icon, float duration, float elapsed) {
    for (; elapsed < duration; elapsed += frameTime()) {
        if (icon->icon) icon->icon->setFillAmount(elapsed / duration);
        co_await nextFrame();
    }
    if (icon->icon) icon->icon->setFillAmount(1);
}

void playerAbilitiesUISystem::activateAbilityLimit(const std::string& abilityName) {
    const auto ability = mainPlayerAbilitiesSystem ? mainPlayerAbilitiesSystem->getAbilityByName(abilityName) : nullptr;
    if (!ability) return;
    if (showDebugPrint) logInformation(abilityName);
    for (const auto& icon : iconsOf(abilityName)) icon->limitRoutine = showTimeLeft(icon, ability->timeLimit, 0);
}

void playerAbilitiesUISystem::stopActivateAbilityLimit(shared<dpadIconInfo> icon) {
    icon->limitRoutine.stop();
    setActiveIfPresent(icon->limitTextSceneObject, false);
}

routine playerAbilitiesUISystem::showTimeLeft(shared<dpadIconInfo> icon, float duration, float elapsed) {
    setActiveIfPresent(icon->limitTextSceneObject, true);
    for (; elapsed < duration; elapsed += frameTime()) {
        writeText(icon->limitText, oneDecimalText(duration - elapsed));
        co_await nextFrame();
    }
    setActiveIfPresent(icon->limitTextSceneObject, false);
}

void playerAbilitiesUISystem::updateEnergySlider() {
    if (!useDpadPanel || !mainEnerySlider || !abilitiesEnergySlider) return;
    abilitiesEnergySlider->setMaxValue(mainEnerySlider->maxValue);
    abilitiesEnergySlider->setValue(mainEnerySlider->value);
}
