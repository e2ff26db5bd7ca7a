#pragma once
#include "blocks/on.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// A foe who is neither dead, nor in a vehicle, which then takes his place, nor an empty vehicle.
inline bool isWorthwhile(const ref<sceneObject>& foe) {
    if (!foe || applyDamage::checkIfDead(foe)) return false;
    if (const auto body = on<playerController>(foe)) return !body->isPlayerDriving();
    const auto vehicle = on<vehicleHUDManager>(foe);
    return !vehicle || vehicle->isBeingDriven;
}
/// Whether a look at him has met him. The truck on which he sits at a gun hides him from nobody.
inline bool hasMet(const ref<sceneObject>& foe, const ref<sceneObject>& met) {
    const auto truck = applyDamage::getVehicle(met);
    return met->transform.isSameOrBelow(&foe->transform) || (truck && foe->transform.isSameOrBelow(&truck->transform));
}
