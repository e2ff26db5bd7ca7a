#include "weapons/thrown/throwGrenadeSystem.h"
#include "inventory/inventoryManager.h"
#include "platform/ui/uiText.h"

int throwGrenadeSystem::currentGrenadeAmount() const {
    return mainInventoryManager ? std::max(mainInventoryManager->getInventoryObjectAmountByName(grenadeInventoryObjectName), 0) : 0;
}

void throwGrenadeSystem::inputStartThrowGrenade() {
    canConfirmThrowGrenade = throwGrenadeEnabled && currentGrenadeAmount() > 0;
    if (canConfirmThrowGrenade) eventOnStartThrowGrenade();
}

/// One for each start. The last one may have been given away meanwhile.
void throwGrenadeSystem::inputConfirmThrowGrenade() {
    if (!std::exchange(canConfirmThrowGrenade, false) || currentGrenadeAmount() == 0) return;
    mainInventoryManager->removeObjectAmountFromInventoryByName(grenadeInventoryObjectName, 1);
    eventOnConfirmThrowGrenade();
    updateGrenadeAmountText();
}

void throwGrenadeSystem::updateGrenadeAmountText() {
    if (grenadeAmountText) grenadeAmountText->setText(std::to_string(currentGrenadeAmount()));
}

void throwGrenadeSystem::checkGrenadesInfo() {
    if (throwGrenadeEnabled) updateGrenadeAmountText();
    else if (grenadeInfoPanel) grenadeInfoPanel->setActive(false);
}
