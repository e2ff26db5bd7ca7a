// Without a weapon: searching for one.
#include "inventory/pickups/pickUpObject.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/sphereCollider.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

// A narrower test than hasAnyWeapon(), which also accepts an active template list. handleUnarmed()
// therefore asks again before it treats the NPC as unarmed.
void AIFireWeaponsSystemBrain::updateWeaponsAvailableState() { setHasWeapons(mainPlayerWeaponsManager->checkIfWeaponsAvailable()); }

bool AIFireWeaponsSystemBrain::hasAnyWeapon() const {
    return mainPlayerWeaponsManager->checkIfWeaponsAvailable() || mainPlayerWeaponsManager->checkIfUsableWeaponsTemplateListActive();
}

/// Once armed it can notice the next loss.
void AIFireWeaponsSystemBrain::setHasWeapons(bool state) {
    characterHasWeapons = state;
    // A false state leaves both flags alone. handleUnarmed() passes false on each fruitless call,
    // and clearing them then would make the events fire again and again.
    if (state) unarmedReported = checkIfSearchWeapon = false;
}

void AIFireWeaponsSystemBrain::dropWeapon() {
    // The trigger is released while the weapon is still held, before the manager lets go of it.
    setShootWeaponState(false);
    mainPlayerWeaponsManager->dropWeaponByBebugButton();
}

void AIFireWeaponsSystemBrain::handleUnarmed() {
    if (searchingWeapon || checkIfSearchWeapon) return;
    setHasWeapons(hasAnyWeapon());
    if (characterHasWeapons) return;
    setLookingAtTarget(false);
    // Without the search option the flag set here makes later calls return at the top, so the loss
    // is reported once and the matter rests.
    if (!searchWeaponsPickupsOnLevelIfNoWeaponsAvailable) checkIfSearchWeapon = true;
    else if (!lastTimeSearched.hasElapsed(1)) return;  // one may have been dropped since
    // The exchange returns the old value: false on the first pass, true on later ones. A failed
    // search is thus retried each second without repeating either event.
    const bool isFirstTime = !std::exchange(unarmedReported, true);
    if (isFirstTime && useEventsOnNoWeaponsAvailable) eventOnNoWeaponsAvailable();
    if (checkIfSearchWeapon || tryStartWeaponSearch()) return;
    if (isFirstTime && useEventOnNoWeaponToPickFromScene) eventOnNoWeaponToPickFromScene();
}

bool AIFireWeaponsSystemBrain::tryStartWeaponSearch() {
    // Stamped before the outcome is known, since it is the failed searches that need spacing.
    lastTimeSearched.setToNow();
    auto all = world().all<pickUpObject>();
    const vector3 here = mainAINavmeshManager->object().transform.position();
    // Nearest first, so that find_if stops at the closest pickup that can be fetched. The order
    // goes by straight distance, not by the length of the walk.
    std::ranges::sort(all, {}, [&](const auto& pickup) { return distance(here, pickup->object().transform.position()); });
    const auto found = std::find_if(all.begin(), all.end(), [&](const auto& pickup) { return canFetch(*pickup); });
    if (found == all.end()) return false;
    const auto trigger = (*found)->getPickupTrigger();
    // The goal is the trigger's object if there is one, which need not be the pickup's own.
    // takeWeaponIfNear() therefore finds the pickup again through getAbove().
    currentWeaponToGet = trigger ? &trigger->object() : &(*found)->object();
    searchingWeapon = true;
    mainFindObjectivesSystem->setSearchigWeaponState(true);
    mainAINavmeshManager->setMoveGoal(moveGoal::place, &currentWeaponToGet->transform);
    mainAINavmeshManager->lookAtTaget(false);
    return true;
}

bool AIFireWeaponsSystemBrain::canFetch(pickUpObject& pickup) const {
    const auto weapon = pickup.object().get<weaponPickup>();
    const bool isUsable = pickup.isAvailable() && (pickup.usableByCharacters || pickup.usableByAnything);
    if (!weapon || !isUsable || !mainPlayerWeaponsManager->checkIfWeaponCanBePicked(weapon->resolveWeaponName())) return false;
    // The navmesh is asked last, just for weapons that are available, usable and accepted by the
    // manager.
    return mainAINavmeshManager->canWalkTo(pickup.object().transform.position());
}

/// Who stands there already raises no trigger event.
void AIFireWeaponsSystemBrain::takeWeaponIfNear() {
    const auto pickup = currentWeaponToGet ? currentWeaponToGet->getAbove<pickUpObject>() : nullptr;
    const sceneObject& body = mainAINavmeshManager->object();
    // Within a distance of 1 the body's collider is handed to the pickup directly, and again on
    // each update until the search ends.
    if (pickup && distance(body.transform.position(), currentWeaponToGet->transform.position()) < 1)
        pickup->checkTriggerInfo(body.get<collider>());
}

/// The search ends with the weapon taken, by anybody, or another target.
void AIFireWeaponsSystemBrain::updateWeaponSearch() {
    if (!searchingWeapon) return;
    takeWeaponIfNear();
    // The search goes on while the weapon object exists and is still the navmesh's target; a
    // change in either ends it.
    if (currentWeaponToGet && mainAINavmeshManager->getCurrentTarget() == &currentWeaponToGet->transform) return;
    setHasWeapons(hasAnyWeapon());
    // If it came away with nothing, both flags are clear again and handleUnarmed() may start
    // another search.
    searchingWeapon = checkIfSearchWeapon = false;
    mainFindObjectivesSystem->setSearchigWeaponState(false);
    if (const auto& enemy = mainFindObjectivesSystem->targetToAttack) mainAINavmeshManager->setMoveGoal(moveGoal::enemy, &enemy->transform);
}
