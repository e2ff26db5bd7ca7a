#include "inventory/inventoryInfo.h"
#include "inventory/inventoryObject.h"
#include "platform/scene/checkedScenes.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/pickups/weaponPickups.h"
#include <set>

/// `--check-data` tells a firearm that offers itself in vain.
static const checkedScenes pickups([](const std::vector<sceneObject*>& all) -> std::string {
    std::set<std::string> carried;
    for (const sceneObject* o : all) for (const auto& gun : o->allBelow<playerWeaponSystem>(true)) carried.insert(gun->weaponSettings.Name);
    for (const sceneObject* o : all) for (const auto& pickup : o->allBelow<weaponPickup>(true)) {
        const auto its = pickup->object().get<inventoryObject>();
        const std::string& name = pickup->weaponName.empty() && its && its->inventoryObjectInfo ? its->inventoryObjectInfo->Name : pickup->weaponName;
        if (!carried.contains(name)) return pickup->object().path() + ": nobody can take it: no character has a weapon called \"" + name + "\" below his weapons";
    }
    return {};
});
