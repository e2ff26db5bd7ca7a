#include "ui/targets/healthBarManagementSystem.h"
#include "ui/targets/byIdentifier.h"
#include "ui/targets/playerHealthBarManagementSystem.h"

using playerBars = playerHealthBarManagementSystem;

void healthBarManagementSystem::addNewPlayer(ref<playerHealthBarManagementSystem> newPlayer) {
    if (enter(playerHealthBarManagementSystemList, newPlayer)) for (const auto& info : healthSliderInfoList) show(*info, *newPlayer);
}
int healthBarManagementSystem::addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate, vector3 sliderOffset, float healthAmount, float shieldAmount, const std::string& ownerName,
                                                  color textColor, color sliderColor, bool healthBarSliderActiveOnStart, bool useHealthSlideInfoOnScreen) {
    if (!showSlidersActive) return -1;
    const auto info = healthSliderInfoList.emplace_back(std::make_shared<healthSliderInfo>());
    info->ID = ++currentID;
    info->Name = ownerName;
    if (sliderOwner) info->sliderOwner = &sliderOwner->transform;
    info->sliderTemplate = sliderTemplate;
    info->sliderOffset = sliderOffset;
    info->healthAmount = info->maxHealthAmount = healthAmount;
    info->shieldAmount = info->maxShieldAmount = shieldAmount;
    info->textColor = textColor;
    info->sliderColor = sliderColor;
    info->sliderOwnerLocated = healthBarSliderActiveOnStart;
    info->useHealthSlideInfoOnScreen = useHealthSlideInfoOnScreen;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { show(*info, player); });
    return info->ID;
}
/// Gives a player a bar as it is by now.
void healthBarManagementSystem::show(const healthSliderInfo& info, playerHealthBarManagementSystem& to) {
    if (!info.sliderOwner) return;
    to.addNewTargetSlider(&info.sliderOwner->object(), info.sliderTemplate, info.sliderOffset, info.maxHealthAmount, info.maxShieldAmount, info.Name,
                          info.textColor, info.sliderColor, info.ID, info.sliderOwnerLocated, info.useHealthSlideInfoOnScreen);
    to.updateSliderAmount(info.ID, info.healthAmount);
    to.updateShieldSliderAmount(info.ID, info.shieldAmount);
    to.setSliderVisibleState(info.ID, info.sliderCanBeShown);
}

void healthBarManagementSystem::removeTargetSlider(int objectID) {
    if (!showSlidersActive) return;
    takeWithID(healthSliderInfoList, objectID);
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.removeTargetSlider(objectID); });
}
void healthBarManagementSystem::removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer) {
    if (!showSlidersActive || !takeWithID(healthSliderInfoList, objectId)) return;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { if (player.playerSceneObject != currentPlayer) player.removeTargetSlider(objectId); });
}

// Changes are kept for players who come later

void healthBarManagementSystem::updateSliderAmount(int objectID, float value) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->healthAmount = value;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.updateSliderAmount(objectID, value); });
}
void healthBarManagementSystem::updateShieldSliderAmount(int objectID, float value) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->shieldAmount = value;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.updateShieldSliderAmount(objectID, value); });
}
void healthBarManagementSystem::updateSliderMaxValue(int objectID, float maxSliderValue) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->maxHealthAmount = maxSliderValue;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.updateSliderMaxValue(objectID, maxSliderValue); });
}
void healthBarManagementSystem::updateShieldSliderMaxValue(int objectID, float maxSliderValue) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->maxShieldAmount = maxSliderValue;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.updateShieldSliderMaxValue(objectID, maxSliderValue); });
}
void healthBarManagementSystem::udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) {
        info->Name = newName;
        info->textColor = textColor;
        info->sliderColor = backgroundColor;
    }
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.udpateSliderInfo(objectID, newName, textColor, backgroundColor); });
}
void healthBarManagementSystem::setSliderVisibleState(int objectID, bool state) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->sliderCanBeShown = state;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.setSliderVisibleState(objectID, state); });
}
void healthBarManagementSystem::setSliderLocatedState(int objectID, bool state) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) info->sliderOwnerLocated = state;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.setSliderLocatedState(objectID, state); });
}

void healthBarManagementSystem::setSliderVisibleStateForPlayer(int objectID, ref<sceneObject> player, bool state) {
    if (showSlidersActive) tellAll(playerHealthBarManagementSystemList, [&](playerBars& p) { if (p.playerSceneObject == player) p.setSliderVisibleState(objectID, state); });
}
void healthBarManagementSystem::setSliderLocatedStateForPlayer(int objectID, ref<sceneObject> player, bool state) {
    if (showSlidersActive) tellAll(playerHealthBarManagementSystemList, [&](playerBars& p) { if (p.playerSceneObject == player) p.setSliderLocatedState(objectID, state); });
}
void healthBarManagementSystem::enableOrDisableHealhtBars(bool state) {
    if (showSlidersActive) tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.enableOrDisableHealhtBars(state); });
}
void healthBarManagementSystem::pauseOrResumeShowHealthSliders(bool state) {
    if (showSlidersActive) tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.pauseOrResumeShowHealthSliders(state); });
}
