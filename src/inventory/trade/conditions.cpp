#include "core/playerComponentsManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/MVXInventoryConditionSystem.h"
#include "inventory/trade/MVXVendorConditionSystem.h"

void MVXInventoryConditionSystem::checkIfConditionComplete() {
    if (!checkIfPlayerAssigned()) return;
    const auto pockets = partOf(currentPlayer, &playerComponentsManager::mainInventoryManager);
    if (!pockets) return setConditionResult(false);
    const auto holds = [&](const shared<inventoryConditionInfo>& entry) {
        const int amount = pockets->getInventoryObjectAmountByName(entry->inventoryObjectName);
        if (amount < entry->inventoryAmount || amount < 0) return entry->inventoryAmount < 1;
        return !entry->inventoryIsEquipped || pockets->checkIfInventoryObjectEquipped(entry->inventoryObjectName);
    };
    const bool isAsEmpty = !checkIfInventoryIsEmpty || pockets->isInventoryEmpty();
    const bool isAsArmed = !checkIfAnyWeaponIsEquipped || pockets->isAnyInventoryWeaponEquipped() == anyWeaponMustBeEquipped;
    setConditionResult(isAsEmpty && isAsArmed && std::all_of(inventoryConditionInfoList.begin(), inventoryConditionInfoList.end(), holds));
}
void MVXVendorConditionSystem::checkIfConditionComplete() {
    if (!checkIfPlayerAssigned()) return;
    const auto purse = partOf(currentPlayer, &playerComponentsManager::mainCurrencySystem);
    const bool canPay = purse && purse->getCurrentMoneyAmount() >= vendorObjectPrice && (useInfiniteVendorAmount || vendorObjectAmount > 0);
    if (canPay) {
        purse->increaseTotalMoneyAmount(-vendorObjectPrice, customMoneyChangeSpeed);
        if (!useInfiniteVendorAmount) --vendorObjectAmount;
    }
    setConditionResult(canPay);
}
