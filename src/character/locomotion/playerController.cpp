#include "character/locomotion/playerController.h"
#include "platform/physics/capsuleCollider.h"

void playerController::created() {
    nameParameters();
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    if (!capsule) capsule = object().get<capsuleCollider>();
    if (!mainCollider) mainCollider = capsule;
    if (!animator) animator = object().getBelow<::animator>();
    usingAnimator = usingAnimator && animator;
    original_ = *this;
    currentGravityMultiplier_ = gravityMultiplier;
    playerTransform = &object().transform;
    if (const auto parent = object().parent()) playerManagersParentSceneObject = parent;
    if (animator) animator->useRootMotion = true;
}

void playerController::start() {
    const playerControllerSettings atCreation = original_;  // others may have changed these four since
    original_ = *this;
    original_.walkSpeed = atCreation.walkSpeed;
    original_.gravityMultiplier = atCreation.gravityMultiplier;
    original_.gravityForce = atCreation.gravityForce;
    original_.stationaryTurnSpeed = atCreation.stationaryTurnSpeed;

    if (capsule) {
        originalHeight = capsule->height;
        originalRadius_ = capsule->radius;
        setPlayerColliderCapsuleScale(originalHeight);
    }
    if (playerCameraSceneObject) playerCameraTransform = &playerCameraSceneObject->transform;
    if (animator) head = animator->bone(bodyBone::head);
    if (useLandMark && landMark) {
        landMark->object().setActive(false);
        landMark->setParent({});
    }
    setHighFrictionMaterial();
}
