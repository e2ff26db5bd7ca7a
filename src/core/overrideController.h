#pragma once
#include "blocks/moment.h"
#include "platform/scene/component.h"

class overrideInputManager;
class rigidBody;

/// Carries a loose thing that a player steers from afar: it rolls, slides, jumps, and hurts what it runs into.
class overrideController : public component {
public:
    ::layerMask layer, layerMask;
    float moveSpeedMultiplier = 0, airControlAmount = 0;
    float jumpPower = 0;
    bool canJump = false;
    float brakeForce = 5, timeToJumpOnCollidingExit = 0.4f;
    ref<overrideInputManager> overrideInput;
    ref<transform> overrideCameraTransform, overrideCameraParentTransform, controllerMeshParent, raycastPosition;
    ref<sceneObject> controllerMesh;           ///< The thing.
    bool controllerEnabled = false, onGround = false;

    void inputJump();
    void inputSetBrakeState(bool state);
    void inputImpulse();
    void inputRunState(bool state);
    void changeControllerState(bool state);
    void setControllerMesh(ref<sceneObject> newControllerMesh);
    ref<sceneObject> getControllerMesh() const { return controllerMesh; }
    void removeControllerMesh();
};
