#include "core/mainManagerAdministrator.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/dropPickUpSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/pickups/pickupType.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/vendorSystem.h"
#include "platform/physics/collider.h"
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
/// Random contents have limits of their own, and what is drawn lies below the upper one.
static bool isNever(vector2 limits) { return limits.x < 1 && limits.y <= 1; }
template <class T, class Groups, class Entries> static std::string hasNoLimits(const std::vector<sceneObject*>& all, Groups T::* groups, Entries entriesOf) {
    for (const sceneObject* o : all) for (const auto& c : o->allBelow<T>(true)) if (c->randomContent) for (const auto& group : (*c).*groups) for (const auto& entry : (*group).*entriesOf)
        if (isNever(entry->amountLimits) || isNever(entry->quantityLimits))
            return c->object().path() + ": randomContent: there is never any \"" + entry->name + "\": give it amountLimits and quantityLimits, and an upper one above 1";
    return {};
}
static const checkedScenes chances([](const std::vector<sceneObject*>& all) {
    const std::string chest = hasNoLimits(all, &chestSystem::chestPickUpList, &chestSystem::chestPickUpElementInfo::chestPickUpTypeList);
    return !chest.empty() ? chest : hasNoLimits(all, &dropPickUpSystem::dropPickUpList, &dropPickUpSystem::dropPickUpElementInfo::dropPickUpTypeList);
});

/// … and a thing that lies there for nobody.
static const checkedParts pickups[] = {
    {[](const pickUpObject& its) { return !its.mainPickupType && !its.object().get<pickupType>(); }, "it gives nothing: add what it is, such as \"moneyPickup\": {}"},
    {[](const pickUpObject& its) { return std::ranges::none_of(its.object().allBelow<collider>(true), [](const auto& shape) { return shape->isTrigger(); }); },
        "nobody can touch it: add \"sphereCollider\": { \"isTrigger\": true }"},
};
