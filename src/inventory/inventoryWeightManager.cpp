/*
 * Adds up what the inventory weighs, compares it with a limit and shows the outcome in texts and a
 * slider. The sums rest on pieceWeightOf, which turns a listed weight into that of a single piece.
 * updateInventoryWeight starts a delayed routine that refreshes the total, then the flags, then
 * the events and the display. The carry checks weigh nothing anew: they read currentTotalWeight as
 * updateTotalWeight last left it.
 */
#include "inventory/inventoryWeightManager.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "platform/ui/uiSlider.h"

void inventoryWeightManager::start() {
    if (!useInventoryWeightEnabled) setActiveIfPresent(inventoryWeightPanel, false);
    increaseInventoryBagWeight(0);  // the stat hears it
}

float inventoryWeightManager::pieceWeightOf(const inventoryInfo& item) const {
    // Where pieces are stored singly, the listed weight is still that of a box, and the box size
    // is asked of the catalogue because itemFrom sets amountPerUnit to 0 in such records. A box of
    // 20 that weighs 10 gives 0.5 a piece; without a catalogue entry the weight is taken as it
    // stands.
    const auto catalogue = item.storeTotalAmountPerUnit && mainInventoryManager ? mainInventoryManager->mainInventoryListManager : nullptr;
    const auto entry = catalogue ? catalogue->entryOf(item) : nullptr;
    return item.weight / static_cast<float>(entry ? entry->piecesPerBox() : 1);
}

int inventoryWeightManager::checkIfCanCarryObjectWeight(shared<inventoryInfo> inventoryInfoToCheck) const {
    const float pieceWeight = pieceWeightOf(*inventoryInfoToCheck);
    const int amount = inventoryInfoToCheck->amount;
    if (currentTotalWeight + pieceWeight * static_cast<float>(amount) < inventoryWeightLimit) return amount;
    // With a limit of 10, a total of 4 and pieces of 2, five pieces do not fit, but (10 - 4) / 2 =
    // 3 do. The test for a positive weight keeps weightless things out of the division.
    return pieceWeight > 0 ? toInt((inventoryWeightLimit - currentTotalWeight) / pieceWeight) : 0;
}

bool inventoryWeightManager::checkIfCanCarrySingleObjectWeight(shared<inventoryInfo> inventoryInfoToCheck) const {
    if (!useMaxObjectWeightToPick) return true;
    const float pieceWeight = pieceWeightOf(*inventoryInfoToCheck);
    logInformation("object weight " + toText(pieceWeight));
    return pieceWeight <= maxObjectWeightToPick;
}

void inventoryWeightManager::updateTotalWeight() {
    if (!mainInventoryManager) return;
    currentTotalWeight = 0;
    for (const auto& item : mainInventoryManager->inventoryList)
        if (item->amount > 0) currentTotalWeight += pieceWeightOf(*item) * static_cast<float>(item->amount);
}

void inventoryWeightManager::updateInventoryWeight() {
    if (useInventoryWeightEnabled) updateFullInventoryWeightRoutine = updateInventoryWeightRoutine();
}

routine inventoryWeightManager::updateInventoryWeightRoutine() {
    co_await realSeconds(0.01);  // menus may hold the game
    updateTotalWeight();
    if (weightLimitReached) weightLimitReachedPreviously = true;
    // The earlier state has to be noted before this line overwrites it. With a limit of 50,
    // weighings of 40, 55 and 45 raise no event, then evenOnWeightLimitReached, then
    // eventOnRegularWeight. A total of exactly 50 is still within the limit.
    if (useInventoryWeightLimit) weightLimitReached = currentTotalWeight > inventoryWeightLimit;
    if (weightLimitReached) evenOnWeightLimitReached();
    else if (weightLimitReachedPreviously) eventOnRegularWeight();
    const std::string total = toText(currentTotalWeight, 1);
    writeText(totalInventoryWeightText, !useInventoryWeightLimit ? total : total + " / " + toText(inventoryWeightLimit) + " " + weightUnit);
    if (!useInventoryWeightLimit || !totalInventoryWeightSlider) co_return;
    totalInventoryWeightSlider->setMaxValue(inventoryWeightLimit);
    totalInventoryWeightSlider->setValue(currentTotalWeight);
}

void inventoryWeightManager::updateCurrentInventoryObjectWeight() {
    if (!useInventoryWeightEnabled) return;
    const auto chosen = mainInventoryManager ? mainInventoryManager->currentInventoryObject : nullptr;
    setActiveIfPresent(currentInventoryObjectWeightPanel, bool(chosen));
    if (!chosen) return;
    const float pieceWeight = pieceWeightOf(*chosen);
    std::string text = toText(pieceWeight * static_cast<float>(chosen->amount), 1) + " " + weightUnit;
    // Three pieces of 0.5 show a total of 1.5 with 0.5 x 3 in brackets; for a single piece the
    // bracket would only repeat the total.
    if (chosen->amount >= 2) text += " (" + toText(pieceWeight, 2) + " x " + toText(chosen->amount) + ")";
    writeText(currentObjectWeightText, text);
}

void inventoryWeightManager::disableCurrentInventoryObjectWeight() { setActiveIfPresent(currentInventoryObjectWeightPanel, false); }

void inventoryWeightManager::increaseInventoryBagWeight(float newValue) {
    inventoryWeightLimit += newValue;
    // The stat receives the whole new limit and not the difference, which is why start can pass 0
    // to announce the limit unchanged.
    if (playerStatsManager) playerStatsManager->updateStatValue(inventoryWeightLimitStatName, inventoryWeightLimit);
}
