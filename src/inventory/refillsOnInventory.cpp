#include "inventory/refillsOnInventory.h"

/// A piece that was begun counts, measured against all that was offered.
int refillOnInventory::unitsUsed(float taken, int units, int each) const {
    if (!useOnlyAmountNeeded) return units;
    const float offered = static_cast<float>(units * each);
    return (each > 0 ? toInt(taken) / each : 0) + (offered > 0 && std::fmod(taken, offered) > 0 ? 1 : 0);
}
void refillOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int each = content(currentPlayer);
    const float taken = itsPool().amountToPick(currentPlayer, static_cast<float>(amountToUse * each));
    itsPool().fill(taken, currentPlayer);
    report(currentPlayer, unitsUsed(taken, amountToUse, each));
}
void healthOnInventory::activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) {
    const int each = content(currentPlayer);
    const float taken = itsPool().amountToPick(currentPlayer, static_cast<float>(amountToUse * each));
    int used = 0;
    if (taken > 0 || !useOnlyAmountNeeded) {
        itsPool().fill(taken, currentPlayer);
        used = unitsUsed(taken, amountToUse, each);
        if (showDebugPrint) {
            logInformation("health refilled " + toText(taken));
            logInformation("health units used " + toText(used));
        }
        checkRemoteEvents(currentPlayer);
    }
    report(currentPlayer, used);
    closeMenuAfterUse(currentPlayer, used);
}
