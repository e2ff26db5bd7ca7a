/*
 * Keeps the displays of a health in step: the bar over the character, its own slider in the
 * interface and the registry of stats. `initializeHealthBar` gets the bar from a manager and
 * stores its id, by which later calls address it. They pass through only while `hasOverheadBar`
 * holds, so they leave the manager alone before the bar exists and after it is removed. New
 * amounts come in through `updateSlider`, which serves all three displays.
 */
#include "abilities/stats/playerStatsSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/health.h"
#include "damage/shieldSystem.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "ui/targets/healthBarManagementSystem.h"

/// Characters show it in the list of friends as well.
static bool hasUnseenAllyName(const health& its) {
    return !its.settings.allyName.empty() && !its.settings.enemyHealthSlider && !its.object().get<playerController>();
}

static const advice nameAdvice[] = {
        {hasUnseenAllyName, "nobody reads its allyName: that stands over its bar, which wants an enemyHealthSlider"}};

bool health::hasOverheadBar() const { return currentID >= 0 && healthBarManager; }

void health::initializeHealthBar() {
    // While a bar exists a further call ends here, so no second one is made.
    if (hasOverheadBar() || !settings.useHealthSlider || !settings.enemyHealthSlider) return;
    healthBarManager = MVX_Utils::findOrCreateManager<healthBarManagementSystem>(mainManagerName);
    if (!healthBarManager) return;
    const bool isEnemy = originalTag == enemyTag;
    // What `setSliderInfo` stored wins over the settings, so a hacked enemy stays green when it
    // gets a new bar.
    const auto [name, barColor] = customSliderInfo.value_or(std::pair(isEnemy ? settings.enemyName : settings.allyName,
            isEnemy ? settings.enemySliderColor : settings.allySliderColor));
    characterName = name;
    // A bar that is to begin hidden is still added as active, and hidden below once it has an id.
    if (setHealthBarAsNotVisibleAtStart) settings.healthBarSliderActiveOnStart = true;
    currentID = healthBarManager->addNewTargetSlider(&object(), settings.enemyHealthSlider, settings.sliderOffset, maxHealthAmount,
            maxShieldAmount, characterName, settings.nameTextColor, barColor, settings.healthBarSliderActiveOnStart,
            useHealthSlideInfoOnScreen);
    if (setHealthBarAsNotVisibleAtStart) setSliderVisibleState(false);
    // The manager was told only the maximum, so the present amount has to follow, such as 40 of
    // 100.
    updateSlider(healthAmount);
    if (!useShield || !mainShieldSystem) return;
    mainShieldSystem->updateShieldSliderMaxValue(mainShieldSystem->maxShieldAmount);  // it may have grown
    mainShieldSystem->updateShieldSlider(mainShieldSystem->shieldAmount);
}

void health::removeHealthSlider() {
    // hidden bars cannot be removed
    if (!hasOverheadBar() || !settings.removeHealthBarSliderOnDeath || !healthBarManager->showSlidersActive) return;
    // The id is already -1 when the manager is called, so later updates and a second removal do
    // nothing.
    healthBarManager->removeTargetSlider(std::exchange(currentID, -1));
}

void health::removedFromScene() {
    // Heeds neither the setting for death nor whether bars are shown: an object that leaves the
    // scene takes its bar along.
    if (hasOverheadBar()) healthBarManager->removeTargetSlider(std::exchange(currentID, -1));
}

void health::updateSlider(float value) {
    if (healthSlider) {
        healthSlider->setValue(value);
        // 0.3 is raised to 1 before it is written, while 0 stays 0.
        if (healthSliderText) healthSliderText->setText(toText(value > 0 ? std::max(value, 1.f) : value, 0));  // who lives has no 0
    }
    if (hasOverheadBar() && healthBarManager->showSlidersActive) healthBarManager->updateSliderAmount(currentID, value);
    // The stat takes `healthAmount`, not `value`, so a caller has to store the new amount first.
    updatePlayerStatsManagerValue();
}

void health::updateSliderMaxValue(float newMaxValue) {
    if (healthSlider) {
        healthSlider->setMaxValue(newMaxValue);
        // With 80 health, a maximum raised from 50 to 100 moves the slider from 50 to 80.
        healthSlider->setValue(healthAmount);  // a lower one has cut it
    }
    if (hasOverheadBar()) healthBarManager->updateSliderMaxValue(currentID, newMaxValue);
}

void health::updatePlayerStatsManagerValue() {
    if (playerStatsManager) playerStatsManager->updateStatValue(healthStatName, healthAmount);
}

void health::updatePlayerStatesManagerMaxHealthValue() {
    if (playerStatsManager) playerStatsManager->updateStatValue(maxHealthStatName, maxHealthAmount);
}

void health::setSliderVisibleState(bool state) {
    if (hasOverheadBar()) healthBarManager->setSliderVisibleState(currentID, state);
}

void health::setSliderOwnerDownedState(bool state) {
    if (hasOverheadBar()) healthBarManager->setSliderOwnerDownedState(currentID, state);
}

void health::setSliderVisibleStateForPlayer(ref<sceneObject> player, bool state) {
    if (hasOverheadBar()) healthBarManager->setSliderVisibleStateForPlayer(currentID, player, state);
}

void health::setSliderLocatedState(bool state) {
    if (hasOverheadBar()) healthBarManager->setSliderLocatedState(currentID, state);
}

void health::setSliderLocatedState(ref<sceneObject> player, bool state) {
    if (hasOverheadBar()) healthBarManager->setSliderLocatedStateForPlayer(currentID, player, state);
}

void health::setSliderInfo(const std::string& name, color newColor) {
    // Stored before the checks, so that a bar made later takes it on.
    customSliderInfo = {name, newColor};
    // With neither display, `characterName` keeps its old value until a bar is made.
    if (!hasOverheadBar() && !healthSlider) return;
    if (hasOverheadBar() && healthBarManager->showSlidersActive)
        healthBarManager->udpateSliderInfo(currentID, name, settings.nameTextColor, newColor);
    characterName = name;
}

// Changes only the name and colour shown; the tag and the settings stay as they were.
void health::hacked() { setSliderInfo(settings.allyName, color::green); }
