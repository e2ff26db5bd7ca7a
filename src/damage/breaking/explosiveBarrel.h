#pragma once
#include "damage/breaking/breakableObject.h"
#include "platform/physics/forceMode.h"

/// Bursts when it hits something hard enough or when it is told to, and hurts all around. Bind the death of its `health`
/// to `explodeBarrel` or `waitToExplode`, and a shot or another explosion sets it off.
class explosiveBarrel : public breakableObject {
public:
    ref<soundClip> explosionSound;  ///< Played by the broken barrel.
    float explosionDamage = 0;
    bool ignoreShield = false;
    float damageRadius = 0;
    float minVelocityToExplode = 0;  ///< Its own speed when it hits something, metres a second.
    float explosionDelay = 0;        ///< Seconds, for `waitToExplode`.
    float explosionForce = 300;
    bool breakInPieces = false;  ///< Otherwise it stays where it was, unseen.
    bool canDamageToExplosiveBarrelOwner = true;
    int damageTypeID = -1;
    float explosionForceToBarrelPieces = 5, explosionRadiusToBarrelPieces = 30;
    forceMode forceModeToBarrelPieces = forceMode::impulse;
    bool pushCharacters = true;
    bool killObjectsInRadius = false;
    forceMode explosionForceMode = forceMode::force;
    bool userLayerMask = false;  ///< Off: it reaches all layers.
    layerMask layer;
    bool applyExplosionForceToVehicles = true;
    float explosionForceToVehiclesMultiplier = 0.2f;
    bool useRemoteEventOnObjectsFound = false;
    std::string remoteEventName;
    bool canExplode = true;                             ///< By hitting something.
    bool showGizmo = false;                             ///< For editors.
    ref<sceneObject> brokenBarrel, explosionParticles;  ///< Templates.
    bool exploded = false;
    float timeToRemove = 3;        ///< Seconds until its pieces fade.
    ref<sceneObject> barrelOwner;  ///< Who has done it; none: the barrel.

    void explodeBarrel();
    void waitToExplode();

    void canExplodeState(bool state) { canExplode = state; }

    void setExplosiveBarrelOwner(ref<sceneObject> newBarrelOwner) { barrelOwner = newBarrelOwner; }

    void getBarrelRigidbody();

    void setBarrelRigidbody(ref<rigidBody> rigidbodyToUse) { mainRigidbody = rigidbodyToUse; }

    void setExplosionValues(float force, float radius);

    void damageDetected() {}

protected:
    void frame() override;
    void collisionEntered(const collision&) override;

private:
    void blast();
    void scatterPieces();
    routine explodeLater();
    routineSlot explodeRoutine;
};
