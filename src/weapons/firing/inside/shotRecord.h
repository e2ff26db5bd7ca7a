#pragma once
#include "weapons/projectiles/projectileInfo.h"

/// What every weapon tells its projectiles: its own settings, the mark that they leave and whom they tell of a hit, and from
/// whose pool they are. Who fired, and at what, its owner adds.
template <class Weapon, class Owner>
void describeShot(projectileInfo& record, const shotSettings& settings, const Weapon& weapon, const Owner& owner) {
    static_cast<shotSettings&>(record) = settings;
    record.target = {};
    record.impactDecalIndex = weapon.impactDecalIndex;
    record.useRemoteEventOnObjectsFound = weapon.useRemoteEventOnObjectsFound;
    record.remoteEventNameList = weapon.remoteEventNameList;
    record.useRemoteEventOnObjectsFoundOnExplosion = weapon.useRemoteEventOnObjectsFoundOnExplosion;
    record.remoteEventNameOnExplosion = weapon.remoteEventNameOnExplosion;
    record.projectilesPoolEnabled = owner.projectilesPoolEnabled;
    record.maxAmountOfPoolElementsOnWeapon = owner.maxAmountOfPoolElementsOnWeapon;
}
