#pragma once
#include "weapons/firing/weaponSystem.h"

/// Only for tests: a weapon below a barrel whose trigger anybody can pull.
class mountedGun : public weaponSystem {
public:
    using weaponSystem::shootWeapon, weaponSystem::locatedEnemies;
};
