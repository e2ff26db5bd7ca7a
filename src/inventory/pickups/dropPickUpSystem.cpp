#include "inventory/pickups/dropPickUpSystem.h"
#include "blocks/reach.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

static const faults loot[] = {{[](const dropPickUpSystem& dropper) {
    return findRandomLootFault(dropper.randomContent, dropper.dropPickUpList, &dropPickUpSystem::dropPickUpElementInfo::dropPickUpTypeList);
}}};

/// Ammunition only if one can have its weapon, or no player has come yet.
static bool isUsefulToPlayers(const sceneObject& pickup) {
    const auto ammo = pickup.getBelow<ammoPickup>(true);
    const auto players = world().allWithTag("Player");
    return !ammo || players.empty() || std::ranges::any_of(players, [&](const auto& player) {
        const auto weapons = partOf(player, &playerComponentsManager::mainPlayerWeaponsManager);
        return weapons && weapons->checkIfWeaponExists(ammo->ammoName);
    });
}

vector3 dropPickUpSystem::getOffset() const {
    const transform& t = object().transform;
    return t.right() * pickUpOffset.x + t.up() * pickUpOffset.y + t.forward() * pickUpOffset.z;
}

void dropPickUpSystem::getManagerPickUpList() {
    mainPickupManager = MVX_Utils::findOrCreateManager<pickUpManager>(mainPickupManagerName);
    if (mainPickupManager) managerPickUpList = mainPickupManager->mainPickUpList;
    resolveIndices(dropPickUpList, &dropPickUpElementInfo::dropPickUpTypeList, managerPickUpList);
}

void dropPickUpSystem::createDropPickUpObjects() {
    if (dropPickupsEnabled) run(createDropPickUpObjectsRoutine());
}

routine dropPickUpSystem::createDropPickUpObjectsRoutine() {
    if (dropDelay > 0) co_await seconds(dropDelay);
    if (managerPickUpList.empty()) getManagerPickUpList();
    for (const auto& group : dropPickUpList)
        for (const auto& entry : group->dropPickUpTypeList) {
            const bool hasValidIndices = group->typeIndex >= 0 && group->typeIndex < static_cast<int>(managerPickUpList.size())
                    && entry->nameIndex >= 0
                    && entry->nameIndex < static_cast<int>(managerPickUpList[group->typeIndex]->pickUpTypeList.size());
            const ref<sceneObject> pickupTemplate = lootTemplate(managerPickUpList, group->typeIndex, entry->nameIndex);
            if (hasValidIndices && !pickupTemplate)
                logWarning("Warning, the pickups haven't been configured correctly in the pickup manager inspector", this);
            for (int remaining = pickupTemplate && isUsefulToPlayers(*pickupTemplate) ? entry->rollCount(randomContent) : 0; remaining > 0;
                    --remaining)
                drop(pickupTemplate, entry->rollStackSize(randomContent));
        }
    if (destroyAfterDropping) world().destroy(&object());
}

void dropPickUpSystem::drop(const ref<sceneObject>& pickupTemplate, int quantity) {
    const transform& t = object().transform;
    const ref<sceneObject> dropped =
            world().copy(pickupTemplate, t.position() + getOffset() + scatterUpward(object(), maxRadiusToInstantiate), t.rotation());
    if (const auto pickup = dropped->get<pickUpObject>()) pickup->amount = quantity;
    if (setPickupScale) dropped->transform.setLocalScale(vector3::one * pickUpScale);
    if (const auto body = dropped->get<rigidBody>())
        body->addExplosionForce(extraForceToPickup, t.position(), extraForceToPickupRadius, 1, forceMode);
}
