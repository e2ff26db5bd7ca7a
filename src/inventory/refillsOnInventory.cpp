/*
 * Using such an object asks the resource how much of the offer it can take, adds that much, and
 * converts it back into units to report how many were used. The health variant also raises remote
 * events and may close the menu.
 */
#include "inventory/refillsOnInventory.h"

/// The full units taken, and one more unless it took all or nothing.
int refillOnInventory::unitsUsed(float refill, int offeredUnits, int amountPerUnit) const {
    // Otherwise every offered unit is spent, however little was refilled.
    if (!useOnlyAmountNeeded) return offeredUnits;
    const float offered = static_cast<float>(offeredUnits * amountPerUnit);
    // With 3 units of 10 and a refill of 25, two full units and one more make 3; a refill of 30
    // gives 3 with nothing added. The first test avoids a division by zero.
    return (amountPerUnit > 0 ? toInt(refill) / amountPerUnit : 0) + (offered > 0 && std::fmod(refill, offered) > 0 ? 1 : 0);
}

void refillOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int amountPerUnit = getAmountPerUnit(currentPlayer);
    const float refill = refilledResource().reserveRefill(currentPlayer, static_cast<float>(amountToUse * amountPerUnit));
    refilledResource().add(refill, currentPlayer);
    reportAmountUsed(currentPlayer, unitsUsed(refill, amountToUse, amountPerUnit));
}

void healthOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int amountPerUnit = getAmountPerUnit(currentPlayer);
    const float refill = refilledResource().reserveRefill(currentPlayer, static_cast<float>(amountToUse * amountPerUnit));
    int amountUsed = 0;
    if (refill > 0 || !useOnlyAmountNeeded) {
        refilledResource().add(refill, currentPlayer);
        amountUsed = unitsUsed(refill, amountToUse, amountPerUnit);
        if (showDebugPrint) {
            logInformation("health refilled " + toText(refill));
            logInformation("health units used " + toText(amountUsed));
        }
        checkRemoteEvents(currentPlayer);
    }
    // Reported even when nothing was refilled, then with 0 if only the needed amount is used.
    reportAmountUsed(currentPlayer, amountUsed);
    closeMenuIfWanted(currentPlayer, amountUsed);
}
