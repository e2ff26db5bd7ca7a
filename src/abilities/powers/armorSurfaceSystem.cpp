#include "abilities/powers/armorSurfaceSystem.h"
#include "weapons/projectiles/projectileSystem.h"

/// One that was ended meanwhile may be on another flight by now.
static bool isStillHeld(const ref<projectileSystem>& projectile) {
    return projectile && projectile->isCaptured() && projectile->isPaused();
}

void armorSurfaceSystem::addProjectile(ref<projectileSystem> newProjectile) {
    if (newProjectile && !contains(projectilesStored, newProjectile)) projectilesStored.push_back(newProjectile);
}

bool armorSurfaceSystem::thereAreProjectilesStored() const { return std::ranges::any_of(projectilesStored, isStillHeld); }

void armorSurfaceSystem::throwProjectilesStored(vector3 fallbackTarget) {
    for (const auto& projectile : std::exchange(projectilesStored, {}))
        if (isStillHeld(projectile)) projectile->returnBullet(fallbackTarget, armorOwner);
}

void armorSurfaceSystem::removeProjectilesStored() {
    for (const auto& projectile : std::exchange(projectilesStored, {}))
        if (isStillHeld(projectile)) projectile->destroyProjectile();
}
