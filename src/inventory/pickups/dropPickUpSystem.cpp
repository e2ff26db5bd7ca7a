#include "inventory/pickups/dropPickUpSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

static const faults loot[] = {{[](const dropPickUpSystem& its) { return neverThere(its.randomContent, its.dropPickUpList, &dropPickUpSystem::dropPickUpElementInfo::dropPickUpTypeList); }}};

/// Rounds want a player who can have their weapon, or one who may still come.
static bool isOfUse(const sceneObject& thing) {
    const auto rounds = thing.getBelow<ammoPickup>(true);
    const auto players = world().allWithTag("Player");
    return !rounds || players.empty() || std::ranges::any_of(players, [&](const auto& player) {
        const auto his = partOf(player, &playerComponentsManager::mainPlayerWeaponsManager);
        return his && his->checkIfWeaponExists(rounds->ammoName);
    });
}
vector3 dropPickUpSystem::getOffset() const {
    const transform& t = object().transform;
    return t.right() * pickUpOffset.x + t.up() * pickUpOffset.y + t.forward() * pickUpOffset.z;
}
void dropPickUpSystem::getManagerPickUpList() {
    mainPickupManager = MVX_Utils::mainManager<pickUpManager>(mainPickupManagerName);
    if (mainPickupManager) managerPickUpList = mainPickupManager->mainPickUpList;
    numberByName(dropPickUpList, &dropPickUpElementInfo::dropPickUpTypeList, managerPickUpList);
}
void dropPickUpSystem::createDropPickUpObjects() { if (dropPickupsEnabled) run(createDropPickUpObjectsRoutine()); }
routine dropPickUpSystem::createDropPickUpObjectsRoutine() {
    if (dropDelay > 0) co_await seconds(dropDelay);
    if (managerPickUpList.empty()) getManagerPickUpList();
    for (const auto& group : dropPickUpList) for (const auto& entry : group->dropPickUpTypeList) {
        const bool isThere = group->typeIndex >= 0 && group->typeIndex < static_cast<int>(managerPickUpList.size()) && entry->nameIndex >= 0
            && entry->nameIndex < static_cast<int>(managerPickUpList[group->typeIndex]->pickUpTypeList.size());
        const ref<sceneObject> its = lootTemplate(managerPickUpList, group->typeIndex, entry->nameIndex);
        if (isThere && !its) logWarning("Warning, the pickups haven't been configured correctly in the pickup manager inspector", this);
        for (int left = its && isOfUse(*its) ? entry->count(randomContent) : 0; left > 0; --left) drop(its, entry->each(randomContent));
    }
    if (destroyAfterDropping) world().destroy(&object());
}
void dropPickUpSystem::drop(const ref<sceneObject>& its, int quantity) {
    const transform& t = object().transform;
    const ref<sceneObject> thing = world().copy(its, t.position() + getOffset() + randomInUnitSphere() * maxRadiusToInstantiate, t.rotation());
    if (const auto pickup = thing->get<pickUpObject>()) pickup->amount = quantity;
    if (setPickupScale) thing->transform.setLocalScale(vector3::one * pickUpScale);
    if (const auto body = thing->get<rigidBody>()) body->addExplosionForce(extraForceToPickup, t.position(), extraForceToPickupRadius, 1, forceMode);
}
