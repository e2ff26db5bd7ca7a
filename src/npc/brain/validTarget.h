#pragma once
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// A foe who is neither dead, nor in a vehicle, which then takes his place, nor an empty vehicle.
inline bool isValidTarget(const ref<sceneObject>& foe) {
    if (!foe || applyDamage::checkIfDead(foe)) return false;
    if (const auto body = getFrom<playerController>(foe)) return !body->isPlayerDriving();
    const auto vehicle = getFrom<vehicleHUDManager>(foe);
    return !vehicle || vehicle->isBeingDriven;
}
/// Whether a look at him has met him. The truck on which he sits at a gun hides him from nobody.
inline bool hitsTarget(const ref<sceneObject>& foe, const ref<sceneObject>& hitObject) {
    const auto vehicle = applyDamage::getVehicle(hitObject);
    return hitObject->transform.isSameOrBelow(&foe->transform) || (vehicle && foe->transform.isSameOrBelow(&vehicle->transform));
}
