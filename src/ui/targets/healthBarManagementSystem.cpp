#include "ui/targets/healthBarManagementSystem.h"
#include "blocks/byIdentifier.h"
#include "ui/targets/playerHealthBarManagementSystem.h"

using bar = healthSliderInfo;
using playerBars = playerHealthBarManagementSystem;

void healthBarManagementSystem::addNewPlayer(ref<playerHealthBarManagementSystem> newPlayer) {
    if (enter(playerHealthBarManagementSystemList, newPlayer)) for (const auto& info : healthSliderInfoList) show(*info, *newPlayer);
}
int healthBarManagementSystem::addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate, vector3 sliderOffset, float healthAmount,
    float shieldAmount, const std::string& ownerName,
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
    to.setSliderOwnerLiesState(info.ID, info.sliderOwnerLies);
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

/// One of a bar's amounts or states, here and with all players.
template <class T> void healthBarManagementSystem::change(int objectID, T healthSliderInfo::*which, T value, void (playerBars::*tell)(int, T)) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) (*info).*which = value;
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { (player.*tell)(objectID, value); });
}
void healthBarManagementSystem::updateSliderAmount(int objectID, float value) { change(objectID, &bar::healthAmount, value, &playerBars::updateSliderAmount); }
void healthBarManagementSystem::updateShieldSliderAmount(int objectID, float value) { change(objectID, &bar::shieldAmount, value, &playerBars::updateShieldSliderAmount); }
void healthBarManagementSystem::updateSliderMaxValue(int objectID, float value) { change(objectID, &bar::maxHealthAmount, value, &playerBars::updateSliderMaxValue); }
void healthBarManagementSystem::updateShieldSliderMaxValue(int objectID, float value) { change(objectID, &bar::maxShieldAmount, value, &playerBars::updateShieldSliderMaxValue); }
void healthBarManagementSystem::setSliderVisibleState(int objectID, bool state) { change(objectID, &bar::sliderCanBeShown, state, &playerBars::setSliderVisibleState); }
void healthBarManagementSystem::setSliderOwnerLiesState(int objectID, bool state) { change(objectID, &bar::sliderOwnerLies, state, &playerBars::setSliderOwnerLiesState); }
void healthBarManagementSystem::setSliderLocatedState(int objectID, bool state) { change(objectID, &bar::sliderOwnerLocated, state, &playerBars::setSliderLocatedState); }
void healthBarManagementSystem::udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) {
        info->Name = newName;
        info->textColor = textColor;
        info->sliderColor = backgroundColor;
    }
    tellAll(playerHealthBarManagementSystemList, [&](playerBars& player) { player.udpateSliderInfo(objectID, newName, textColor, backgroundColor); });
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
