#include "damage/shieldSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/cappedAmount.h"
#include "core/MVX_Utils.h"
#include "damage/health.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "ui/targets/healthBarManagementSystem.h"

/// What follows from the data alone: it may be hit before it starts.
void shieldSystem::created() {
    originalUseShield = useShield;
    if (maxShieldAmount == 0) maxShieldAmount = shieldAmount;
    auxShieldAmount = shieldAmount;
}

void shieldSystem::startShieldComponents() {
    if (useHealthBarManager && !healthBarManager)
        healthBarManager = MVX_Utils::findOrCreateManager<healthBarManagementSystem>(mainManagerName);
    if (maxShieldAmount == 0) maxShieldAmount = shieldAmount;  // it was given one meanwhile
    auxShieldAmount = shieldAmount;
    hasShieldSlider = shieldSlider || useHealthBarManager;
    hasPlayerStatsManager = bool(playerStatsManager);
    updateShieldSliderMaxValue(maxShieldAmount);
    if (healthBarManager && mainHealth) healthBarManager->setShieldSliderAmount(mainHealth->getHealthID(), shieldAmount);
    if (shieldSlider) {
        shieldSlider->setValue(shieldAmount);
        if (shieldSliderText) shieldSliderText->setText(toText(maxShieldAmount));
    }
    eventOnStartShield();
}

void shieldSystem::setUseShieldState(bool state) {
    useShield = state;
    if (shieldPanel) shieldPanel->setActive(state);
}

bool shieldSystem::receiveDamage(float damageAmount, ref<sceneObject> attacker) {
    if (!useShield || shieldAmount <= 0) return false;
    cappedAmount(shieldAmount, maxShieldAmount, auxShieldAmount).take(damageAmount);
    const bool destroyed = shieldAmount <= 0;
    lastShieldDamageTime = gameTime().time;
    updateShieldSlider(shieldAmount);
    eventOnDamageShield();
    eventOnDamageShieldWithAttacker(attacker);
    if (destroyed) eventOnShieldDestroyed();
    return true;
}

void shieldSystem::getShield(float amount) {
    dead = mainHealth && mainHealth->dead;
    auxShieldAmount = shieldAmount;
    if (dead) return;
    const bool wasEmpty = shieldAmount == 0;
    cappedAmount(shieldAmount, maxShieldAmount, auxShieldAmount).add(amount);
    updateShieldSlider(shieldAmount);
    if (wasEmpty && shieldAmount > 0) eventOnStartRegenerateShield();
}

void shieldSystem::updateSliderState() {
    const double time = gameTime().time, lastDamageTime = mainHealth ? mainHealth->getLastDamageTime() : 0;
    dead = mainHealth && mainHealth->dead;
    const double overdue = time - std::max(lastShieldDamageTime, lastDamageTime) - regenerateShieldTime;
    if (dead || !regenerateShield || shieldAmount >= maxShieldAmount || overdue <= 0) return;
    if (!constantShieldRegenerate) {
        lastShieldDamageTime = time - std::min<double>(overdue, frameTime());  // the next step counts from when this one was due
        getShield(regenerateShieldAmount);
    } else if (regenerateShieldSpeed > 0) getShield(regenerateShieldSpeed * frameTime());
}

void shieldSystem::checkEventsForShieldState() {
    if (!useShield) return;
    if (shieldAmount > 0) eventToCheckIfShieldIsActive();
    else eventToCheckIfShieldIsDestroyed();
}

void shieldSystem::increaseMaxShieldAmount(float newAmount) {
    maxShieldAmount += newAmount;
    updateShieldSliderMaxValue(maxShieldAmount);
}

void shieldSystem::increaseMaxShieldAmountByMultiplier(float amountMultiplier) {
    increaseMaxShieldAmount(maxShieldAmount * (amountMultiplier - 1));
}

void shieldSystem::updateShieldSlider(float value) {
    if (!hasShieldSlider) return;
    if (shieldSlider) shieldSlider->setValue(value);
    if (shieldSliderText) shieldSliderText->setText(toText(roundToInt(value)));
    if (healthBarManager && mainHealth) healthBarManager->setShieldSliderAmount(mainHealth->getHealthID(), value);
    if (hasPlayerStatsManager && playerStatsManager) playerStatsManager->updateStatValue(shieldStatName, shieldAmount);
}

void shieldSystem::updateShieldSliderMaxValue(float newMaxValue) {
    if (shieldSlider) shieldSlider->setMaxValue(newMaxValue);
    if (healthBarManager && mainHealth) healthBarManager->updateShieldSliderMaxValue(mainHealth->getHealthID(), newMaxValue);
}
