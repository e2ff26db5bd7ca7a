#pragma once
#include "platform/scene/component.h"

class projectileSystem;
class projectilesOnCharacterBodyManager;
class rigidBody;
class spawnObject;

/// How an arrow answers to one kind of surface.
struct arrowSurfaceTypeInfo {
    std::string Name;
    bool isObstacle = false, arrowBounceOnSurface = false;
    bool dropArrowPickupOnBounce = false, addExtraForceOnBounce = false;
    float extraForceOnBounce = 0;
};

/// Beside a projectile: it sinks, its nose follows its way, and it sticks in what it hits. The projectile's
/// `objectDetectedOnImpactEvent` tells it by `checkObjectDetected`.
class arrowProjectile : public component {
public:
    bool rotateArrowWithGravity = true;
    float gravityForceRotationSpeed = 5;
    float extraRotationAmount = 0;            ///< The nose looks so much below its way.
    std::string movingObjectsTag = "moving";  ///< It sticks to these even without a body.
    bool useGravityOnArrow = true;            ///< Otherwise its own force pulls it down.
    float gravityForceDownAmount = 5;         ///< For each kilogram.
    float adjustToSurfaceSpeed = 4;           ///< The larger, the slower it settles in a limb.
    bool useEventOnArrowImpact = false;
    event<> eventOnArrowImpact, eventToDropArrowPickupOnBounce;
    bool showDebugPrint = false;
    ref<projectileSystem> mainProjectileSystem;
    ref<rigidBody> mainRigidbody;
    ref<spawnObject> mainSpawnObject;  ///< Makes the pickup that it turns into.
    rotation targetRotation;
    bool applyArrowForces = true;
    bool checkSurfaceTypeDetected = false;
    std::vector<arrowSurfaceTypeInfo> arrowSurfaceTypeInfoList;

    void checkObjectDetected(ref<sceneObject> objectToDamage);
    void resetProjectile();
    void setNewArrowDownForce(float factor);
    void setArrowSurfaceTypeInfoList(const std::vector<arrowSurfaceTypeInfo>& list);

    void disableCheckSurfaceTypeDetected() { checkSurfaceTypeDetected = false; }

    void stopAdjustArrowToSurfaceDetectedRoutine() { adjustArrowRoutine.stop(); }

protected:
    void created() override;
    void switchedOn() override;
    void step() override;

private:
    static ref<projectilesOnCharacterBodyManager> stuckProjectilesOf(const ref<sceneObject>& hitObject);
    bool tryBounce(const ref<sceneObject>& hitObject);
    void turnIntoPickup(const arrowSurfaceTypeInfo& surface);
    routine adjustArrowToSurfaceDetectedRoutine();
    routineSlot adjustArrowRoutine;

    struct {
        float rotationSpeed = 0, downForce = 0;
        bool checksSurfaces = false;
        std::vector<arrowSurfaceTypeInfo> surfaces;
    } originalSettings;  // a bow changes them for one flight
};
