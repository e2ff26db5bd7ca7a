/*
 * Holds the scene's record of each health bar and relays changes to the players' own bar systems.
 * Most setters go through changeBarValue, which writes the record and then calls the matching
 * setter of the players, so that addBarTo can later rebuild the present state for somebody who
 * joins. Settings for a single player, and the switches for whole displays, are passed on without
 * being recorded. A bar has to be registered with addNewTargetSlider first, as the identifier it
 * returns is what the other calls need.
 */
#include "ui/targets/healthBarManagementSystem.h"
#include "blocks/targetLists.h"
#include "ui/targets/playerHealthBarManagementSystem.h"

using barInfo = healthSliderInfo;
using playerBars = playerHealthBarManagementSystem;

void healthBarManagementSystem::addNewPlayer(ref<playerHealthBarManagementSystem> newPlayer) {
    if (tryAddPlayer(playerHealthBarManagementSystemList, newPlayer))
        for (const auto& info : healthSliderInfoList) addBarTo(*info, *newPlayer);
}

int healthBarManagementSystem::addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate, vector3 sliderOffset,
        float healthAmount, float shieldAmount, const std::string& ownerName, color textColor, color sliderColor,
        bool healthBarSliderActiveOnStart, bool useHealthSlideInfoOnScreen) {
    if (!showSlidersActive) return -1;
    const auto info = healthSliderInfoList.emplace_back(std::make_shared<healthSliderInfo>());
    // Counted up before use, so the first bar gets 1 and the 0 of a fresh healthSliderInfo never
    // stands for a registered one.
    info->ID = ++currentID;
    info->Name = ownerName;
    // Without an owner the record is still kept and an identifier returned, but addBarTo then
    // gives no player a bar for it.
    if (sliderOwner) info->sliderOwner = &sliderOwner->transform;
    info->sliderTemplate = sliderTemplate;
    info->sliderOffset = sliderOffset;
    // The amounts at registration count as the maxima too: 80 gives a full bar of 80. An owner who
    // starts out hurt has to report its lower amount or higher maximum afterwards.
    info->healthAmount = info->maxHealthAmount = healthAmount;
    info->shieldAmount = info->maxShieldAmount = shieldAmount;
    info->textColor = textColor;
    info->sliderColor = sliderColor;
    info->sliderOwnerLocated = healthBarSliderActiveOnStart;
    info->useHealthSlideInfoOnScreen = useHealthSlideInfoOnScreen;
    forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) { addBarTo(*info, player); });
    return info->ID;
}

/// Gives a player a bar as it is by now.
void healthBarManagementSystem::addBarTo(const healthSliderInfo& info, playerHealthBarManagementSystem& player) {
    if (!info.sliderOwner) return;
    // The bar is made first, since the calls after it address it by its identifier. It is created
    // with the maxima and then brought to the current amounts: an owner with 35 of 100 gets a bar
    // for 100, which is then set to 35.
    player.addNewTargetSlider(&info.sliderOwner->object(), info.sliderTemplate, info.sliderOffset, info.maxHealthAmount,
            info.maxShieldAmount, info.Name, info.textColor, info.sliderColor, info.ID, info.sliderOwnerLocated,
            info.useHealthSlideInfoOnScreen);
    player.updateSliderAmount(info.ID, info.healthAmount);
    player.updateShieldSliderAmount(info.ID, info.shieldAmount);
    player.setSliderVisibleState(info.ID, info.sliderCanBeShown);
    player.setSliderOwnerDownedState(info.ID, info.sliderOwnerDowned);
}

void healthBarManagementSystem::removeTargetSlider(int objectID) {
    if (!showSlidersActive) return;
    // The players are told whether or not a record was found here.
    removeWithID(healthSliderInfoList, objectID);
    forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) { player.removeTargetSlider(objectID); });
}

void healthBarManagementSystem::removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer) {
    // Only the first report of a bar finds its record, so the removals it causes do not go round
    // again. The caller is left out below, as it has taken its own bar away.
    if (!showSlidersActive || !removeWithID(healthSliderInfoList, objectId)) return;
    forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) {
        if (player.playerSceneObject != currentPlayer) player.removeTargetSlider(objectId);
    });
}

// Changes are kept for players who come later

/// One of a bar's amounts or states, here and with all players.
template <class T>
void healthBarManagementSystem::changeBarValue(int objectID, T healthSliderInfo::*member, T value, void (playerBars::*setter)(int, T)) {
    // The member pointer picks the field of the record and the method pointer the players' setter,
    // and both must have the type of the value. For example updateSliderAmount(3, 50) stores 50 in
    // healthAmount of record 3 and calls updateSliderAmount(3, 50) on the players. An unknown
    // identifier changes no record but is still passed on.
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) (*info).*member = value;
    forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) { (player.*setter)(objectID, value); });
}

void healthBarManagementSystem::updateSliderAmount(int objectID, float value) {
    changeBarValue(objectID, &barInfo::healthAmount, value, &playerBars::updateSliderAmount);
}

void healthBarManagementSystem::updateShieldSliderAmount(int objectID, float value) {
    changeBarValue(objectID, &barInfo::shieldAmount, value, &playerBars::updateShieldSliderAmount);
}

// Only the maximum changes; the current amount stays in the record as it was, so an owner whose
// both values change reports both.
void healthBarManagementSystem::updateSliderMaxValue(int objectID, float maxSliderValue) {
    changeBarValue(objectID, &barInfo::maxHealthAmount, maxSliderValue, &playerBars::updateSliderMaxValue);
}

void healthBarManagementSystem::updateShieldSliderMaxValue(int objectID, float maxSliderValue) {
    changeBarValue(objectID, &barInfo::maxShieldAmount, maxSliderValue, &playerBars::updateShieldSliderMaxValue);
}

void healthBarManagementSystem::setSliderVisibleState(int objectID, bool state) {
    changeBarValue(objectID, &barInfo::sliderCanBeShown, state, &playerBars::setSliderVisibleState);
}

// A flag of its own beside sliderCanBeShown, so that getting up again does not bring back a bar
// that was hidden through setSliderVisibleState.
void healthBarManagementSystem::setSliderOwnerDownedState(int objectID, bool state) {
    changeBarValue(objectID, &barInfo::sliderOwnerDowned, state, &playerBars::setSliderOwnerDownedState);
}

void healthBarManagementSystem::setSliderLocatedState(int objectID, bool state) {
    changeBarValue(objectID, &barInfo::sliderOwnerLocated, state, &playerBars::setSliderLocatedState);
}

// The new name and colours are recorded because addBarTo hands them to players who join later.
void healthBarManagementSystem::udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
    if (!showSlidersActive) return;
    if (const auto info = withID(healthSliderInfoList, objectID)) {
        info->Name = newName;
        info->textColor = textColor;
        info->sliderColor = backgroundColor;
    }
    forEachPlayer(playerHealthBarManagementSystemList,
            [&](playerBars& player) { player.udpateSliderInfo(objectID, newName, textColor, backgroundColor); });
}

// The record keeps no state per player. The next setSliderVisibleState for this bar reaches this
// player as well and replaces what was set here.
void healthBarManagementSystem::setSliderVisibleStateForPlayer(int objectID, ref<sceneObject> player, bool state) {
    if (showSlidersActive)
        forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& p) {
            if (p.playerSceneObject == player) p.setSliderVisibleState(objectID, state);
        });
}

void healthBarManagementSystem::setSliderLocatedStateForPlayer(int objectID, ref<sceneObject> player, bool state) {
    if (showSlidersActive)
        forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& p) {
            if (p.playerSceneObject == player) p.setSliderLocatedState(objectID, state);
        });
}

// Not recorded: addBarTo passes on the state of single bars only, so a player who joins after this
// call does not hear of it.
void healthBarManagementSystem::enableOrDisableHealhtBars(bool state) {
    if (showSlidersActive)
        forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) { player.enableOrDisableHealhtBars(state); });
}

void healthBarManagementSystem::pauseOrResumeShowHealthSliders(bool state) {
    if (showSlidersActive)
        forEachPlayer(playerHealthBarManagementSystemList, [&](playerBars& player) { player.pauseOrResumeShowHealthSliders(state); });
}
