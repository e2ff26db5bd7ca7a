// The energy that powers, abilities and spells share.
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/uiSlider.h"

void otherPowers::initializeEnergy() {
    if (shootsettings.maxPowerAmount == 0) shootsettings.maxPowerAmount = shootsettings.powerAmount;
    increaseMaxPowerAmount(0);  // updates slider and stat
    setPowerAmount(shootsettings.powerAmount);
}

/// Updates the stat even if nothing has changed: it may have changed there.
void otherPowers::setPowerAmount(float amount) {
    shootsettings.powerAmount = auxPowerAmount = amount;
    updateSlider(amount);
    if (playerStatsManager) playerStatsManager->updateStatValue(energyStatName, amount);
}

void otherPowers::getEnergy(float amount) {
    setPowerAmount(playerIsDead ? shootsettings.powerAmount : std::min(shootsettings.powerAmount + amount, shootsettings.maxPowerAmount));
}

void otherPowers::usePowerBar(float amount) {
    if (!infinitePower) lastTimeUsed.setToNow();
    setPowerAmount(shootsettings.powerAmount - (infinitePower ? 0 : amount));
}

void otherPowers::useEnergy(float amount) { usePowerBar(clamp(amount, 0, std::max(shootsettings.powerAmount, 0.f))); }

void otherPowers::removeEnergy(float amount) {
    setPowerAmount(std::max(shootsettings.powerAmount - amount, std::min(shootsettings.powerAmount, 0.f)));
}

void otherPowers::increaseMaxPowerAmount(float increase) {
    updateSliderMaxValue(shootsettings.maxPowerAmount += increase);
    if (playerStatsManager) playerStatsManager->updateStatValue("Max Energy", shootsettings.maxPowerAmount);
}

void otherPowers::updateSliderMaxValue(float newMaxValue) {
    if (!settings.powerBar) return;
    settings.powerBar->setMaxValue(newMaxValue);
    settings.powerBar->setValue(shootsettings.powerAmount);  // the former maximum may have cut it
}

void otherPowers::updateSlider(float value) {
    if (settings.powerBar) settings.powerBar->setValue(value);
    writeText(settings.powerBarText, toText(roundToInt(value)));
}

void otherPowers::regenerateEnergy() {
    const bool regenerates = regeneratePower && !infinitePower;
    const bool canAct = !playerIsDead && playerControllerManager && playerControllerManager->canPlayerMove();
    const bool canRegenerate = regenerates && canAct && (!usedByAI || powersModeActive);
    if (!canRegenerate || shootsettings.powerAmount >= shootsettings.maxPowerAmount || !lastTimeUsed.hasElapsed(regenerateTime)) return;
    if (!constantRegenerate) {
        lastTimeUsed.advanceToDueTime(regenerateTime);
        getEnergy(regenerateAmount);
    } else if (regenerateSpeed > 0) getEnergy(regenerateSpeed * frameTime());
}
