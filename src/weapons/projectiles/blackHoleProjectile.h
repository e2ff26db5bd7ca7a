#pragma once
#include "blocks/timestamp.h"
#include "weapons/projectiles/projectileSystem.h"

/// Stops in the air, pulls in what lies around, hurts it and throws it out again. There is only one at a time. Its
/// `abilityFunctionNameAtStart` is "activateProjectileAbility".
class blackHoleProjectile : public projectileSystem {
public:
    float getObjectsRadius = 40;
    float blackHoleAttractionForce = 150;                                   ///< For each kilogram.
    ref<sceneObject> openingBlackHoleParticles, closingBlackHoleParticles;  ///< First the originals, then its own copies.
    std::vector<std::string> tagToLocate;                                   ///< Of what it pulls.
    std::vector<ref<sceneObject>> elementsToAbsorve;
    std::vector<ref<rigidBody>> rigidbodiesToAbsorve;  ///< Theirs; of a ragdoll all limbs.
    float minDistanceToStopAttraction = 4;             ///< Closer things hang still.
    float damageRate = 0.5f;                           ///< Seconds.
    float stopBulletTimer = 1;                         ///< Seconds of flight; all other times count from its end.
    float blackHoleDuration = 10;
    float timeToOpenBlackHoleAfterShoot = 0.5f, timeToActivateOpenParticles = 3.5f, timeToActivateCloseParticles = 4,
          timeToCloseBlackHole = 0.5f;
    float timeToDestroyParticles = 10;

    bool abilityActivated = false, stopBullet = false, blackHoleActivated = false, blackHoleCloseActivated = false;
    bool openingBlackHoleParticlesCreated = false, closingBlackHoleParticlesCreated = false, openParticlesActivated = false;

    void activateProjectileAbility();

    void stopBlackHole() { stopBullet = !blackHoleActivated; }

    void dropBlackHoleObjects();
    ref<sceneObject> createParticles(ref<sceneObject> original, float timeToDestroy);
    void resetProjectile() override;

protected:
    void created() override;
    bool flyPastOrHit(ref<collider> col) override;
    void step() override;
    void frame() override;
    void switchedOff() override;

private:
    void captureTargets();
    void captureBodiesOf(const ref<sceneObject>& target);
    void damageTargets(float amount, bool mayRepeat);
    void closeBlackHole();
    void ejectTargets(bool ignoresMass);
    void end();

    bool isPulling() const {
        return blackHoleActivated && !blackHoleCloseActivated && lastTimeBlackHoleActive.hasElapsed(timeToOpenBlackHoleAfterShoot);
    }

    std::vector<ref<sceneObject>> handledTargets;  // each is pushed only once
    std::vector<ref<rigidBody>> weightlessBodies;  // it took their gravity
    timestamp lastTimeDamage, lastTimeProjectileFired, lastTimeBlackHoleActive;
};
