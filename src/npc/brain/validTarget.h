#pragma once
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// Alive, and neither in a vehicle (which is the target then) nor an empty vehicle.
inline bool isValidTarget(const ref<sceneObject>& foe) {
    if (!foe || applyDamage::checkIfDead(foe)) return false;
    if (const auto body = getFrom<playerController>(foe)) return !body->isPlayerDriving();
    const auto vehicle = getFrom<vehicleHUDManager>(foe);
    return !vehicle || vehicle->isBeingDriven;
}
/// Whether the hit object belongs to him, or to the vehicle he sits on.
inline bool hitsTarget(const ref<sceneObject>& foe, const ref<sceneObject>& hitObject) {
    const auto vehicle = applyDamage::getVehicle(hitObject);
    return hitObject->transform.isSameOrBelow(&foe->transform) || (vehicle && foe->transform.isSameOrBelow(&vehicle->transform));
}
