#include "core/playerComponentsManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/MVXInventoryConditionSystem.h"
#include "inventory/trade/MVXVendorConditionSystem.h"
#include "inventory/trade/currencySystem.h"

void MVXInventoryConditionSystem::checkIfConditionComplete() {
    if (!checkIfPlayerAssigned()) return;
    const auto inventory = partOf(currentPlayer, &playerComponentsManager::mainInventoryManager);
    if (!inventory) return setConditionResult(false);
    const auto isFulfilled = [&](const shared<inventoryConditionInfo>& entry) {
        const int amount = inventory->getInventoryObjectAmountByName(entry->inventoryObjectName);
        if (amount < entry->inventoryAmount || amount < 0) return entry->inventoryAmount < 1;
        return !entry->inventoryIsEquipped || inventory->checkIfInventoryObjectEquipped(entry->inventoryObjectName);
    };
    const bool matchesEmpty = !checkIfInventoryIsEmpty || inventory->isInventoryEmpty();
    const bool matchesEquipped = !checkIfAnyWeaponIsEquipped || inventory->isAnyInventoryWeaponEquipped() == anyWeaponMustBeEquipped;
    setConditionResult(matchesEmpty && matchesEquipped
            && std::all_of(inventoryConditionInfoList.begin(), inventoryConditionInfoList.end(), isFulfilled));
}

void MVXVendorConditionSystem::checkIfConditionComplete() {
    if (!checkIfPlayerAssigned()) return;
    const auto currency = partOf(currentPlayer, &playerComponentsManager::mainCurrencySystem);
    const bool canBuy =
            currency && currency->getCurrentMoneyAmount() >= vendorObjectPrice && (useInfiniteVendorAmount || vendorObjectAmount > 0);
    if (canBuy) {
        currency->increaseTotalMoneyAmount(-vendorObjectPrice, customMoneyChangeSpeed);
        if (!useInfiniteVendorAmount) --vendorObjectAmount;
    }
    setConditionResult(canBuy);
}
