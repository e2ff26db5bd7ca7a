#pragma once
#include "platform/physics/rayHit.h"
#include "weapons/projectiles/projectileInfo.h"

class audioClipBip;
class collider;
class fakeProjectileTrailSystem;
class healthManagement;
class mapObjectInformation;
class projectileImpactSystem;
class rigidBody;
class trailDrawer;

/// A shot on its way, and all that it does where it arrives. Bullets move by themselves and sweep the way that they came, so
/// that nothing is too thin or too close; only what is thrown, falls or bounces has a body at work.
/// Whoever fires takes one from its pool, calls `checkToResetProjectile` and `setProjectileInfo`, perhaps `setEnemy`, and
/// ends with `initializeProjectile` or `rayCastShoot`. Kinds of their own override `flyPastOrHit`, and end or go on by `markSpent`,
/// `resumeFlight` and `stopInPlace`.
class projectileSystem : public component {
public:
    std::string abilityFunctionNameAtStart,
            abilityFunctionName;     ///< Sent to its own object at the launch, and with each collider it meets.
    bool useCustomValues = false;    ///< It keeps its template's info.
    bool alwaysUsesPhysics = false;  ///< Something beside it pushes it, an arrow's weight for one.
    projectileInfo currentProjectileInfo;
    std::string armorSurfaceLayer = "Armor Surface";  ///< What lies there catches it.
    bool disableProjectileMeshOnImpact = true;
    bool useLayerMaskImpact = false;
    layerMask layerMaskImpact{1};
    bool useEventOnImpact = false;
    event<> eventOnImpact;
    bool sendObjectDetectedOnImpactEvent = false;
    event<ref<sceneObject>> objectDetectedOnImpactEvent;
    bool useEventOnExplosion = false;
    event<> evenOnExplosion;

    // Its parts, looked for when empty
    ref<trailDrawer> mainTrailRenderer;
    ref<collider> mainCollider, secondaryBulletMeshCollider;
    ref<mapObjectInformation> mainMapObjectInformation;
    ref<::audioClipBip> audioClipBipManager;
    ref<rigidBody> mainRigidbody;
    ref<sceneObject> bulletMesh, secondaryBulletMesh;  ///< The second one stands for it after the impact.
    ref<projectileImpactSystem> mainProjectileImpactSystem;
    ref<fakeProjectileTrailSystem> fakeProjectileTrail;

    vector3 projectileLocalRotation;                        ///< Of its mesh.
    float rotationSpeed = 10, targetPositionOffset = 0.1f;  ///< Toward a target, and how far above it.

    // The launch
    void checkToResetProjectile();

    void setProjectileInfo(const projectileInfo& info) {
        if (!useCustomValues) currentProjectileInfo = info;
    }

    void setProjectileOnwer(ref<sceneObject> newOwner) { currentProjectileInfo.owner = newOwner; }

    void setTargetToDamageLayer(layerMask newLayer) { currentProjectileInfo.targetToDamageLayer = newLayer; }

    void setProjectileLocalRotation(vector3 newProjectileLocalRotation) { projectileLocalRotation = newProjectileLocalRotation; }

    void setEnemy(ref<sceneObject> obj);

    void setSweepStart(vector3 position) { sweepStart = position; }  ///< What lies between there and the muzzle is hit, too.

    void initializeProjectile();
    void rayCastShoot(ref<collider> surface, vector3 position, vector3 forwardDirection);  ///< It has arrived already.
    void creatFakeProjectileTrail(vector3 targetPosition);
    void setDestroyTrailAfterTimeState(bool state);
    void setFakeProjectileTrailSpeedMultiplier(float newValue);

    void setNewProjectileDamage(float newValue) { currentProjectileInfo.projectileDamage = newValue; }

    void setProjectileDamageMultiplier(float newValue) { currentProjectileInfo.projectileDamage *= newValue; }

    void setKinematicState(bool state);
    ref<rigidBody> getProjectileRigibody();
    void getProjectileComponents(bool calledFromEditor);

    // The hit
    void checkSurface(ref<collider> col);  ///< All that it does to one collider.
    bool canActivateEffect(ref<collider> col);
    void checkExplodeProjectile();
    void explodeProjectile();
    void setProjectileScorch();
    void creatImpactParticles();
    void createImpactSound(ref<soundClip> impactSoundEffect);
    void projectimeImpactState(ref<sceneObject> objectFound);
    void callEventOnImpact();
    void checkRemoteEvents(ref<sceneObject> objectToCheck);
    void checkMapIcon();

    // Afterwards
    void disableBullet(float time);
    void attachProjectileToSurface();
    void checkProjectilesParent();
    void parentDestroyed();
    void enableOrDisableProjectileCollider(bool state);  ///< True: it falls.
    void enableOrDisableSecondaryMeshCollider(bool state);
    void returnBullet(vector3 fallbackTarget, ref<sceneObject> owner);  ///< Thrown back by what has caught it.
    void destroyProjectile();
    virtual void resetProjectile();

    bool isFlying() const { return flight == flightState::flying; }

    bool isSpent() const { return flight == flightState::spent; }

    bool isPaused() const { return flight == flightState::caught || staysInPlace; }

    bool isCaptured() const { return projectileCaptured; }

    bool isAttached() const { return projectileAttachedToSurface; }

protected:
    /// One collider met, by a sweep, by physics or by a ray. True: it flies on.
    virtual bool flyPastOrHit(ref<collider> col);
    void markSpent();                             ///< It does nothing to anybody any more …
    void resumeFlight(vector3 velocity);          ///< … or is on its way again …
    void stopInPlace();                           ///< … or stays until somebody ends it.
    void setPhysicsActive(bool state);            ///< False: it moves only as its kind does.
    bool tryBeginHit(ref<collider> col);          ///< Each kind calls this first: true, with the impact's sound, for what it can hit.
    bool tryBeginHitAndSpend(ref<collider> col);  ///< The same, and it is spent.
    void attachToTarget();                        ///< In the nearest limb, or in the thing itself.
    void applyHit();                              ///< Damage, force and all else of its info.

    void created() override;
    void step() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void collisionEntered(const collision&) override;
    void switchedOff() override;

    ref<sceneObject> objectToDamage;  // whose collider it met last

private:
    friend class arrowProjectile;                                            // sticks by itself
    enum class flightState { inactive, flying, hitPending, caught, spent };  // hitPending: it is certain and comes later
    void setFlightState(flightState next);                                   // the only way from one to another; body and meshes follow it
    bool needsRigidBody() const;
    bool hasOwnGravity() const;
    void setUsesWorldGravity(bool state);  // toward the world's ground, unless it has a gravity of its own
    bool shouldFall() const;
    void setIgnoredCharacter(const ref<sceneObject>& character);
    void steer(float deltaTime);
    void targetNearest();
    void sweepAndHit();
    void processContact(const ref<collider>& other);

    ref<sceneObject> ignoredOwner() const {
        return currentProjectileInfo.allowDamageForProjectileOwner || projectileCaptured ? nullptr : currentProjectileInfo.owner;
    }

    bool isSupportLost() const;
    void updateLifetime(float deltaTime);
    bool isSameFlight(unsigned flightNumber) const;  // a hit may end it, or send it off again
    void spawnImpactEffects();
    void takePooledTrail();
    bool registerImpact(const ref<collider>& col);
    void pushTarget();
    void continueRay();
    void explodeProjectileFunction();
    routine hitLater(ref<collider> surface);
    routine setTargetLater(ref<sceneObject> obj);
    routine explodeLater();

    flightState flight = flightState::inactive;
    bool staysInPlace = false, projectileCaptured = false, projectileAttachedToSurface = false;
    bool projectileRemovedPreviously = false, explosionActivatedd = false, impactParticlesCreated = false;
    std::uint64_t launchFrame = 0;
    unsigned flightCount = 0;  // flights so far
    vector3 sweepStart;
    vector3 originalProjectilePosition, velocityDirection;
    rotation arrivalRotationOffset;  // relative to how it sticks
    ref<transform> currentTargetTransform;
    ref<healthManagement> mainHealthManagement;  // of whom it sticks in
    int currentNumberOfImpacts = 0, loop = 0;
    std::vector<ref<sceneObject>> listOfSceneObjectImpacts;
    std::vector<ref<collider>> listOfColliderImpacts;  // each is met once, as it is entered
    std::vector<ref<collider>> ignoredColliders;
    ref<collider> reportedTrigger;                          // while physics tells of it
    std::vector<ref<fakeProjectileTrailSystem>> trailPool;  // those of earlier shots may still be in the air
    float orbitingTargetTime = 0;
    ref<sceneObject> flightParticles;
    shared<projectileInfo> templateInfo;  // each flight begins with a copy
    float templateRotationSpeed = 10;
    rotation templateMeshRotation;
    routineSlot surfaceRoutine, targetRoutine, explosionRoutine;
};
