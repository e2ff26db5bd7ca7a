#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "platform/scene/checkedScenes.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/pickups/weaponPickups.h"
#include "weapons/projectiles/projectileSystem.h"
#include <set>

/// `--check-data` tells a firearm that offers itself in vain, also in a chest.
static const checkedScenes pickups([](const std::vector<sceneObject*>& all) -> std::string {
    std::set<std::string> carried, inChests;
    std::vector<sceneObject*> offering = all;
    for (const sceneObject* o : all) {
        for (const auto& gun : o->allBelow<playerWeaponSystem>(true)) carried.insert(gun->weaponSettings.Name);
        for (const auto& chest : o->allBelow<chestSystem>(true))
            for (const auto& group : chest->chestPickUpList) for (const auto& entry : group->chestPickUpTypeList) inChests.insert(entry->name);
    }
    if (const auto kinds = checkedScenes::find<pickUpManager>(all))
        for (const auto& group : kinds->mainPickUpList) for (const auto& kind : group->pickUpTypeList)
            if (kind->pickUpObject && inChests.contains(kind->Name)) offering.push_back(kind->pickUpObject.get());
    for (const sceneObject* o : offering) for (const auto& pickup : o->allBelow<weaponPickup>(true)) {
        const auto its = pickup->object().get<inventoryObject>();
        const std::string& name = pickup->weaponName.empty() && its && its->inventoryObjectInfo ? its->inventoryObjectInfo->Name : pickup->weaponName;
        if (!carried.contains(name)) return pickup->object().path() + ": nobody can take it: no character has a weapon called \"" + name + "\" below his weapons";
    }
    return {};
});
/// … and one that is loaded with the mere look of an arrow.
static const checkedScenes looks([](const std::vector<sceneObject*>& all) {
    return checkedScenes::wrong<playerWeaponSystem>(all, [](const playerWeaponSystem& gun) { return gun.weaponProjectile && !gun.weaponProjectile->getBelow<projectileSystem>(true); },
        "playerWeaponSystem.weaponProjectile: nothing flies: it has no projectileSystem");
});
