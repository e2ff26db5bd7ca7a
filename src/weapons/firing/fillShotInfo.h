#pragma once
#include "weapons/projectiles/projectileInfo.h"

/// What every weapon tells its projectiles: its own settings, the mark that they leave and whom they tell of a hit, and from
/// whose pool they are. Who fired, and at what, its owner adds.
template <class Weapon, class PoolOwner>
void fillShotInfo(projectileInfo& info, const shotSettings& settings, const Weapon& weapon, const PoolOwner& poolOwner) {
    static_cast<shotSettings&>(info) = settings;
    info.target = {};
    info.impactDecalIndex = weapon.impactDecalIndex;
    info.useRemoteEventOnObjectsFound = weapon.useRemoteEventOnObjectsFound;
    info.remoteEventNameList = weapon.remoteEventNameList;
    info.useRemoteEventOnObjectsFoundOnExplosion = weapon.useRemoteEventOnObjectsFoundOnExplosion;
    info.remoteEventNameOnExplosion = weapon.remoteEventNameOnExplosion;
    info.projectilesPoolEnabled = poolOwner.projectilesPoolEnabled;
    info.maxAmountOfPoolElementsOnWeapon = poolOwner.maxAmountOfPoolElementsOnWeapon;
}
