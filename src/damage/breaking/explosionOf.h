#pragma once
#include "damage/applyDamage.h"

/// The explosion of a thing that breaks, by those of its settings that all such things have.
template <class T>
applyDamage::explosion explosionOf(const T& thing) {
    applyDamage::explosion e;
    e.explosionPosition = thing.object().transform.position();
    e.layerToSearch = thing.layer;
    e.projectileSceneObject = &thing.object();
    e.killObjectsInRadius = thing.killObjectsInRadius;
    e.explosionDamage = thing.explosionDamage;
    e.applyExplosionForceToVehicles = thing.applyExplosionForceToVehicles;
    e.explosionForceToVehiclesMultiplier = thing.explosionForceToVehiclesMultiplier;
    e.explosionForce = thing.explosionForce;
    e.checkObjectsInsideExplosionOwner = true;
    e.ignoreShield = thing.ignoreShield;
    e.checkForRemoteEventsOnObject = thing.useRemoteEventOnObjectsFound;
    e.damageTypeID = thing.damageTypeID;
    return e;
}
