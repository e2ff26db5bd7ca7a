#pragma once
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// Alive, and neither in a vehicle (which is the target then) nor an empty vehicle.
inline bool isValidTarget(const ref<sceneObject>& enemy) {
    if (!enemy || applyDamage::checkIfDead(enemy)) return false;
    if (const auto controller = getFrom<playerController>(enemy)) return !controller->isPlayerDriving();
    const auto vehicle = getFrom<vehicleHUDManager>(enemy);
    return !vehicle || vehicle->isBeingDriven;
}

/// Whether the hit object belongs to him, or to the vehicle he sits on.
inline bool hitsTarget(const ref<sceneObject>& enemy, const ref<sceneObject>& hitObject) {
    const auto vehicle = applyDamage::getVehicle(hitObject);
    return hitObject->transform.isSameOrBelow(&enemy->transform) || (vehicle && enemy->transform.isSameOrBelow(&vehicle->transform));
}
