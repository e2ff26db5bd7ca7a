#pragma once
#include "abilities/abilities/abilityInfo.h"
#include "devices/lasers/laserShield.h"
#include "platform/scene/layers.h"

class armorSurfaceSystem;
class laserPlayer;
class otherPowers;

/// A shield before the character: it catches what others fire, and throws it back at the next press. A level's laser beam
/// makes a force field of it, which throws the beam on to where a power is aimed.
class playerShieldSystem : public abilityInfo, public laserShield {
public:
    bool shieldEnabled = false, shieldActive = false;
    bool laserActive = false, laserAbilityEnabled = true;  ///< The force field.
    layerMask layerToDamage = layersCalled("Can Be Hit");  ///< What a projectile can be thrown back at.
    ref<sceneObject> shield;
    ref<armorSurfaceSystem> armorSurfaceManager;
    ref<sceneObject> playerLaserSceneObject;  ///< The beam thrown on.
    ref<laserPlayer> laserPlayerManager;
    ref<otherPowers> mainOtherPowers;
    ref<transform> pivotCameraTransform, playerCameraTransform, mainCameraTransform;
    ref<collider> playerCollider;
    ref<sceneObject> currentLaser;  ///< The emitter that meets it, where, and its kind.
    vector3 laserPosition;
    laser::laserType lasertype = laser::laserType::simple;

    void updateAbilityState() override;

    void enableAbility() override { shieldEnabled = true; }

    void disableAbility() override;
    void deactivateAbility() override;

    void activateSecondaryActionOnAbility() override { returnEnemyProjectiles(); }

    void useAbilityPressDown() override;

    void setActiveShieldState(bool state) {
        if (!wasBusyAtPress()) setShieldState(state);
    }

    void setShieldState(bool state);  ///< Lowering is never refused.

    void setShieldEnabledState(bool state) { shieldEnabled = state; }

    void setLaserAbilityEnabledState(bool state) { laserAbilityEnabled = state; }

    void returnEnemyProjectiles();

    // Called by emitters
    void setLaser(ref<sceneObject> emitter, laser::laserType type) override;
    void activateLaserForceField(vector3 hitPoint) override;
    void deactivateLaserForceField() override;
    void setLaserRefractionLimit(int value) override;

private:
    bool isShieldShown() const;
    void alignShieldToView();
};
