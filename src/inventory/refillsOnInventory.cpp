#include "inventory/refillsOnInventory.h"

/// A piece that was begun counts, measured against all that was offered.
int refillOnInventory::unitsUsed(float taken, int units, int each) const {
    if (!useOnlyAmountNeeded) return units;
    const float offered = static_cast<float>(units * each);
    return (each > 0 ? toInt(taken) / each : 0) + (offered > 0 && std::fmod(taken, offered) > 0 ? 1 : 0);
}
void refillOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int each = amountPerPiece(currentPlayer);
    const float taken = refilledResource().amountToPick(currentPlayer, static_cast<float>(amountToUse * each));
    refilledResource().fill(taken, currentPlayer);
    reportUsed(currentPlayer, unitsUsed(taken, amountToUse, each));
}
void healthOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int each = amountPerPiece(currentPlayer);
    const float taken = refilledResource().amountToPick(currentPlayer, static_cast<float>(amountToUse * each));
    int used = 0;
    if (taken > 0 || !useOnlyAmountNeeded) {
        refilledResource().fill(taken, currentPlayer);
        used = unitsUsed(taken, amountToUse, each);
        if (showDebugPrint) {
            logInformation("health refilled " + toText(taken));
            logInformation("health units used " + toText(used));
        }
        checkRemoteEvents(currentPlayer);
    }
    reportUsed(currentPlayer, used);
    closeMenuAfterUse(currentPlayer, used);
}
