#include "character/locomotion/inside/playerController.h"
#include "platform/physics/capsuleCollider.h"

playerController::playerController() : inner(std::make_unique<internals>(*this)) {}

playerController::~playerController() = default;

void playerController::created() {
    inner->resolveAnimatorParameters();
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    if (!capsule) capsule = object().get<capsuleCollider>();
    if (!mainCollider) mainCollider = capsule;
    if (!animator) animator = object().getBelow<::animator>();
    usingAnimator = usingAnimator && animator;
    auto& unheld = inner->unheld;
    unheld.headTracking = headTrackCanBeUsed;
    unheld.usingDevice = usingDevice;
    unheld.sprint = sprintEnabled;
    unheld.walkSpeed = walkSpeed;
    unheld.jumpPower = jumpPower;
    unheld.movement = canMove || isHeld(held::movement);  // somebody may hold it already
    original = *this;
    currentGravityMultiplier = gravityMultiplier;
    playerTransform = &object().transform;
    if (const auto parent = object().parent()) playerManagersParentSceneObject = parent;
    if (animator) animator->useRootMotion = true;
}

void playerController::switchedOn() { setLastTimeFalling(); }

void playerController::start() {
    const playerControllerSettings atCreation = original;  // others may have changed these four since
    original = *this;
    original.walkSpeed = atCreation.walkSpeed;
    original.gravityMultiplier = atCreation.gravityMultiplier;
    original.gravityForce = atCreation.gravityForce;
    original.stationaryTurnSpeed = atCreation.stationaryTurnSpeed;

    if (capsule) {
        originalHeight = capsule->height;
        inner->originalRadius = capsule->radius;
        setPlayerColliderCapsuleScale(originalHeight);
    }
    if (playerCameraSceneObject) playerCameraTransform = &playerCameraSceneObject->transform;
    if (animator) head = animator->bone(bodyBone::head);
    if (useLandMark && landMark) {
        landMark->object().setActive(false);
        landMark->setParent({});
    }
    setHighFrictionMaterial();
    setIgnoreCameraDirectionOnMovementState(ignoreCameraDirectionOnMovement);
}

/// Whoever comes back later finds nothing of this under way.
void playerController::switchedOff() {
    if (inner->rotateCharacterRoutine.running()) stopRotateCharacterTowardDirectionRoutine();
    if (inner->changeAnimSpeedMultiplierRoutine.running()) stopSetNewAnimSpeedMultiplierDuringXTimeRoutine();
    inner->resetInputRoutine.stop();
    resetPlayerControllerInput();
    inner->navMeshMoveInput = {};
    if (landMark) landMark->object().setActive(false);  // it hangs below nobody
    if (playerOnGround && mainRigidbody) setPlayerVelocityToZero();
}
