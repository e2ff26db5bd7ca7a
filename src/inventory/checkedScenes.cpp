#include "core/mainManagerAdministrator.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/vendorSystem.h"
#include "platform/scene/checkedScenes.h"

/// It makes missing managers as they are asked for.
template <class T> static bool hasManager(const std::vector<sceneObject*>& all) { return checkedScenes::find<T>(all) || checkedScenes::find<mainManagerAdministrator>(all); }

/// `--check-data` tells a shop and a chest that stay empty, since the scene has nobody who fills them.
static const checkedScenes shops([](const std::vector<sceneObject*>& all) -> std::string {
    if (hasManager<vendorSystem>(all)) return {};
    for (const sceneObject* o : all) for (const auto& shop : o->allBelow<inventoryBankSystem>(true))
        if (shop->useAsVendorSystem && !shop->useInventoryFromThisBank) return shop->object().path() + " has nothing to sell: add { \"template\": \"managers/things\" }";
    return {};
});
static const checkedScenes chests([](const std::vector<sceneObject*>& all) -> std::string {
    const auto chest = checkedScenes::find<chestSystem>(all);
    if (!chest || hasManager<pickUpManager>(all)) return {};
    return chest->object().path() + " stays empty: add { \"template\": \"managers/pickups\" }";
});
