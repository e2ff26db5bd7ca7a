#include "inventory/refillsOnInventory.h"

/// The full units taken, and one more unless it took all or nothing.
int refillOnInventory::unitsUsed(float taken, int offeredUnits, int amountPerUnit) const {
    if (!useOnlyAmountNeeded) return offeredUnits;
    const float offered = static_cast<float>(offeredUnits * amountPerUnit);
    return (amountPerUnit > 0 ? toInt(taken) / amountPerUnit : 0) + (offered > 0 && std::fmod(taken, offered) > 0 ? 1 : 0);
}

void refillOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int amountPerUnit = getAmountPerUnit(currentPlayer);
    const float taken = refilledResource().reserveRefill(currentPlayer, static_cast<float>(amountToUse * amountPerUnit));
    refilledResource().add(taken, currentPlayer);
    reportAmountUsed(currentPlayer, unitsUsed(taken, amountToUse, amountPerUnit));
}

void healthOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int amountPerUnit = getAmountPerUnit(currentPlayer);
    const float taken = refilledResource().reserveRefill(currentPlayer, static_cast<float>(amountToUse * amountPerUnit));
    int amountUsed = 0;
    if (taken > 0 || !useOnlyAmountNeeded) {
        refilledResource().add(taken, currentPlayer);
        amountUsed = unitsUsed(taken, amountToUse, amountPerUnit);
        if (showDebugPrint) {
            logInformation("health refilled " + toText(taken));
            logInformation("health units used " + toText(amountUsed));
        }
        checkRemoteEvents(currentPlayer);
    }
    reportAmountUsed(currentPlayer, amountUsed);
    closeMenuIfWanted(currentPlayer, amountUsed);
}
