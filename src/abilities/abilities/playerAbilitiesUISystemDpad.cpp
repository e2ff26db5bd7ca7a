// The direct keys of abilities: which ability each has, pressing it, and how long it rests or lasts.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "blocks/tenths.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiSlider.h"
#include "ui/menus/mayOpenMenu.h"

// Which ability each has

/// Keys that have a name already keep it: that is the player's own choice, from a saved game.
void playerAbilitiesUISystem::setDpadIconsInfo() {
    if (std::exchange(dpadDirectionsAssigned, true)) return;
    for (const auto& icon : dpadIconInfoList) setDpadIconInfo(icon, mainPlayerAbilitiesSystem->placeOfEnabled(icon->abilityName));
    for (const auto& ability : mainPlayerAbilitiesSystem->abilityInfoList) if (ability && ability->abilityEnabled) giveFreeKey(*ability);
}
void playerAbilitiesUISystem::giveFreeKey(const abilityInfo& learnt) {
    const auto& abilities = mainPlayerAbilitiesSystem->abilityInfoList;
    const auto its = std::ranges::find(abilities, &learnt, [](const auto& ability) { return ability.get(); });
    const int index = static_cast<int>(its - abilities.begin());
    if (!dpadDirectionsAssigned || its == abilities.end() || index >= numberOfAbilitySlots || !learnt.abilityVisibleOnWheelSelection) return;
    const auto free = std::ranges::find(dpadIconInfoList, false, [](const auto& icon) { return icon->iconActive; });
    if (free != dpadIconInfoList.end() && getDpadIconInfoListIndexByAbilityIndex(index) < 0) setDpadIconInfo(*free, index);
}
void playerAbilitiesUISystem::setDpadIconInfo(shared<dpadIconInfo> newDpadIconInfo, int currentAbilityIndex) {
    dpadIconInfo& icon = *newDpadIconInfo;
    const auto& abilities = mainPlayerAbilitiesSystem->abilityInfoList;
    const bool isTaken = currentAbilityIndex >= 0 && currentAbilityIndex < static_cast<int>(abilities.size()) && abilities[currentAbilityIndex];
    icon.abilityIndex = isTaken ? currentAbilityIndex : -1;
    icon.iconActive = icon.dpadIconAssigned = isTaken;
    icon.abilityName = isTaken ? abilities[currentAbilityIndex]->Name : "";
    show(icon.iconActiveSceneObject, isTaken);
    icon.coolDownRoutine.stop();
    stopActivateAbilityLimit(newDpadIconInfo);
    if (isTaken) {
        const abilityInfo& ability = *abilities[currentAbilityIndex];
        if (icon.backgroundIcon) icon.backgroundIcon->setTexture(ability.abilityTexture);
        if (icon.icon) {
            icon.icon->setPicture(ability.abilitySprite ? ability.abilitySprite : ability.abilityTexture);
            icon.icon->setFillAmount(1);
        }
        if (newDpadIconInfo == currentAbilityIcon) show(icon.dpadIconSceneObject, true);
        if (ability.coolDownInProcess) icon.coolDownRoutine = showCoolDown(newDpadIconInfo, ability.coolDownDuration, ability.timeInProcess());
        if (ability.timeLimitInProcess) icon.limitRoutine = showLimit(newDpadIconInfo, ability.timeLimit, ability.timeInProcess());
    }
    showDirectKeys();
}
/// A gamepad has no buttons for them: beside its own cross they would only mislead.
void playerAbilitiesUISystem::showDirectKeys() {
    const bool byGamepad = playerInput && playerInput->isPlayedByGamepad();
    for (const auto& each : dpadIconInfoList) show(each->dpadIconSceneObject, each->dpadIconAssigned && !byGamepad);
}
int playerAbilitiesUISystem::getDpadIconInfoListIndexByAbilityIndex(int abilityIndex) const {
    for (std::size_t i = 0; i < dpadIconInfoList.size(); ++i) if (dpadIconInfoList[i]->abilityIndex == abilityIndex) return static_cast<int>(i);
    return -1;
}
int playerAbilitiesUISystem::getDpadIconInfoListIndexByAbilityName(const std::string& abilityName) const { return indexNamed(dpadIconInfoList, abilityName, &dpadIconInfo::abilityName); }
void playerAbilitiesUISystem::updateDpadIconsOnWheelMenu() {
    for (std::size_t i = 0; i < abilitySlotInfoList.size(); ++i) {
        abilitySlotInfo& slot = *abilitySlotInfoList[i];
        if (!slot.slotActive) continue;
        const int place = getDpadIconInfoListIndexByAbilityIndex(slot.abilityIndex);
        show(slot.dpadIcon, place >= 0);
        if (place < 0) continue;
        dpadIconInfo& icon = *dpadIconInfoList[place];
        icon.abilitySlotIndex = static_cast<int>(i);
        slot.currentDpadDirection = icon.currentDpadDirection;
        if (slot.dpadIcon) slot.dpadIcon->transform.setRotation(abilitySlotsWheel->rotation());
        const ref<sceneObject> marks[] = {slot.upDpadIcon, slot.downDpadIcon, slot.leftDpadIcon, slot.rightDpadIcon};
        for (int way = 0; way < 4; ++way) show(marks[way], way == static_cast<int>(slot.currentDpadDirection));
    }
}
/// A fall ends it, and it stays the chosen one.
int playerAbilitiesUISystem::chosenAbility() const {
    const auto chosen = mainPlayerAbilitiesSystem->currentAbilityInfo;
    return chosen && chosen->abilityEnabled ? mainPlayerAbilitiesSystem->currentAbilityIndex : -1;
}
/// Pale when there is too little energy for it.
static void shadeByEnergy(const dpadIconInfo& icon, const playerAbilitiesSystem& of) {
    const auto ability = icon.iconActive && icon.abilityIndex >= 0 ? of.abilityInfoList[icon.abilityIndex] : nullptr;
    if (!ability || !icon.icon || !of.mainPlayerStatsSystem) return;
    const bool isTooDear = ability->useEnergyOnAbility && of.mainPlayerStatsSystem->getStatValueByIndex(of.energyStatIndex) < ability->energyAmountUsed;
    color now = icon.icon->color;
    if (const float alpha = isTooDear ? 0.3f : 1; now.a != alpha) now.a = alpha, icon.icon->setColor(now);
}
/// Whoever has chosen it, and whatever its key is called by now.
void playerAbilitiesUISystem::keepCurrentShown() {
    for (const auto& icon : dpadIconInfoList) shadeByEnergy(*icon, *mainPlayerAbilitiesSystem);
    if (currentAbilityIcon) shadeByEnergy(*currentAbilityIcon, *mainPlayerAbilitiesSystem);
    if (!useDpadPanel || !useCurrentAbilityIcon || !currentAbilityIcon) return;
    const inputManager* keys = playerInput ? playerInput->input.get() : nullptr;
    currentIcon now{chosenAbility()};
    if (keys) now = {now.ability, keys->usingKeyBoard, keys->lastButtonPressedOnGamepad, keys->usingTouchControls, keys->editInputMenuOpened};
    if (std::exchange(shown, now) == now) return;
    showDirectKeys();
    setDpadIconInfo(currentAbilityIcon, now.ability);
    updateCurrentAbilityInputText();
}
void playerAbilitiesUISystem::updateCurrentAbilityInputText() {
    const bool hasKeys = !(pauseManager && pauseManager->isUsingTouchControls());
    if (playerInput) write(currentAbilityInputText, hasKeys ? playerInput->keyToRead(abilityInputName) : "");
}

// Pressed

bool playerAbilitiesUISystem::canUseKeys() const { return abilityListManagerEnabled && !usedByAI && !mainPlayerAbilitiesSystem->abilityInputInUse; }
void playerAbilitiesUISystem::inputUseDpadDirectionPressDown(int dpadIndex) {
    if (!canUseKeys() || dpadIndex < 0 || dpadIndex >= static_cast<int>(dpadIconInfoList.size())) return;
    const auto icon = dpadIconInfoList[dpadIndex];
    if (selectingAbility) {
        if (!closestSlot) return;
        if (const int before = getDpadIconInfoListIndexByAbilityIndex(closestSlot->abilityIndex); before >= 0) setDpadIconInfo(dpadIconInfoList[before], -1);
        setDpadIconInfo(icon, closestSlot->abilityIndex);
        return updateDpadIconsOnWheelMenu();
    }
    if (!isFreeForMenu(playerControllerManager.get(), pauseManager.get())) return;     // these keys also type a lock's digits
    if (currentAbilityPressedIndex >= 0 || !icon->iconActive || !mainPlayerAbilitiesSystem->chooseToUse(icon->abilityName)) return;
    currentAbilityPressedIndex = dpadIndex;
    mainPlayerAbilitiesSystem->pressDownUseCurrentAbility();
}
void playerAbilitiesUISystem::inputUseDpadDirectionPressHold() {
    if (canUseKeys() && !selectingAbility && currentAbilityPressedIndex >= 0) mainPlayerAbilitiesSystem->pressHoldUseCurrentAbility();
}
/// Always: what was pressed must end.
void playerAbilitiesUISystem::inputUseDpadDirectionPressUp() {
    if (std::exchange(currentAbilityPressedIndex, -1) >= 0) mainPlayerAbilitiesSystem->pressUpUseCurrentAbility();
}
void playerAbilitiesUISystem::inputTouchPressDown(int dpadIndex) {
    if (!canUseKeys() || !(isTouchPlatform() || (pauseManager && pauseManager->isUsingTouchControls()))) return;
    if (pauseManager && pauseManager->playerMenuActive && !selectingAbility) return;           // they lie behind another menu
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
    if (const int place = getDpadIconInfoListIndexByAbilityName(abilityName); place >= 0) icons.push_back(dpadIconInfoList[place]);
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
routine playerAbilitiesUISystem::showCoolDown(shared<dpadIconInfo> icon, float duration, float passed) {
    for (; passed < duration; passed += frameTime()) {
        if (icon->icon) icon->icon->setFillAmount(passed / duration);
        co_await nextFrame();
    }
    if (icon->icon) icon->icon->setFillAmount(1);
}
void playerAbilitiesUISystem::activateAbilityLimit(const std::string& abilityName) {
    const auto ability = mainPlayerAbilitiesSystem ? mainPlayerAbilitiesSystem->getAbilityByName(abilityName) : nullptr;
    if (!ability) return;
    if (showDebugPrint) logInformation(abilityName);
    for (const auto& icon : iconsOf(abilityName)) icon->limitRoutine = showLimit(icon, ability->timeLimit, 0);
}
void playerAbilitiesUISystem::stopActivateAbilityLimit(shared<dpadIconInfo> currentDpadIconInfo) {
    currentDpadIconInfo->limitRoutine.stop();
    show(currentDpadIconInfo->limitTextSceneObject, false);
}
routine playerAbilitiesUISystem::showLimit(shared<dpadIconInfo> icon, float duration, float passed) {
    show(icon->limitTextSceneObject, true);
    for (; passed < duration; passed += frameTime()) {
        write(icon->limitText, inTenths(duration - passed));
        co_await nextFrame();
    }
    show(icon->limitTextSceneObject, false);
}
void playerAbilitiesUISystem::updateEnergySlider() {
    if (!useDpadPanel || !mainEnerySlider || !abilitiesEnergySlider) return;
    abilitiesEnergySlider->setMaxValue(mainEnerySlider->maxValue);
    abilitiesEnergySlider->setValue(mainEnerySlider->value);
}
