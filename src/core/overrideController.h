#pragma once
#include "blocks/timestamp.h"
#include "damage/areas/hitSettings.h"
#include "platform/scene/component.h"

class overrideInputManager;
class parentAssignedSystem;
class rigidBody;

/// Carries a loose thing that a player steers from afar: it rolls, slides, jumps, and hurts what it runs into.
class overrideController : public component, public hitSettings {
public:
    ::layerMask layer, layerMask{1};                      ///< The second is the ground.
    float moveSpeedMultiplier = 0, airControlAmount = 0;  ///< Metres a second in each step; newtons in the air.
    float jumpPower = 0;
    bool canJump = false;
    float brakeForce = 5, timeToJumpOnCollidingExit = 0.4f;
    float raycastDistance = 0;        ///< How far below `raycastPosition` the ground may be.
    bool useAngularVelocity = false;  ///< It is spun, not pushed.
    float angularVelocityRotationSpeed = 100, angularVelocityRotationLerpSpeed = 5;
    bool applyForceOnAngularVelocity = false;
    float forceMultiplierOnAngularVelocity = 0;
    bool canRun = false;
    float runSpeed = 0;  ///< So many times the push.
    bool canImpulse = false;
    float impulseForce = 0, impulseCoolDown = 0.5f;
    bool damageObjectsEnabled = false;
    float damageObjectsMultiplier = 0;  ///< Damage for each metre a second, if it is faster than the limit.
    float collisionForceLimit = 0;
    ref<overrideInputManager> overrideInput;
    ref<transform> overrideCameraTransform, overrideCameraParentTransform, controllerMeshParent, raycastPosition;

    ref<sceneObject> controllerMesh;  ///< The thing.
    ref<rigidBody> mainRigidbody;
    bool controllerEnabled = false, onGround = false, runActive = false, braking = false;
    float currentSpeed = 0;
    vector3 moveInput;

    // Bound to keys
    void inputJump();
    void inputSetBrakeState(bool state);
    void inputImpulse();
    void inputRunState(bool state);

    void changeControllerState(bool state);
    void setCurrentNormal(vector3 newNormal);  ///< Up, for its weight and the view.

    vector3 getCurrentNormal() const { return currentNormal; }

    void setControllerMesh(ref<sceneObject> newControllerMesh);

    ref<sceneObject> getControllerMesh() const { return controllerMesh; }

    void removeControllerMesh();

protected:
    void created() override;
    void step() override;
    void collisionEntered(const collision&) override;

private:
    void updateGroundAndInput();
    void moveOnGround(vector3 push);
    ref<parentAssignedSystem> addedParentLink;  // on a thing that has none itself
    vector3 currentNormal = vector3::up;
    vector3 externalForceValue;  // of a jump or an impulse, for the next step
    bool externalForceActivated = false;
    timestamp lastTimeOnGround, lastTimeImpulse;
};
