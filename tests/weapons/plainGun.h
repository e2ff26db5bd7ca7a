#pragma once
#include "tests/support/hurtable.h"
#include "weapons/firing/firingComponent.h"

/// Only for tests: a weapon that is nothing but its base.
class plainGun : public firingComponent {
public:
    firearmSettings weaponSettings;
    using firingComponent::playFireAnimation, firingComponent::updateFireAnimation, firingComponent::isFireAnimationOver,
            firingComponent::isFireAnimationActive;
    using firingComponent::triggerState, firingComponent::trigger, firingComponent::setTriggerState, firingComponent::fireProjectiles,
            firingComponent::locatedEnemies;
    using firingComponent::updateMarks, firingComponent::enableMuzzleFlashLight, firingComponent::createMuzzleFlash,
            firingComponent::currentBurstAmount, firingComponent::currentProjectileSystem;

    void getAmmo(int) override {}

    void manualReload() override {}

    firearmSettings& settings() override { return weaponSettings; }
};

/// Only for tests: a whole character.
class somebody : public hurtable {
public:
    ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() override { return &object(); }

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return &object(); }
};
