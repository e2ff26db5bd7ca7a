#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/capsuleCollider.h"

void playerController::created() {
    nameParameters();
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    if (!capsule) capsule = object().get<capsuleCollider>();
    if (!mainCollider) mainCollider = capsule;
    if (!animator) animator = object().getBelow<::animator>();
    usingAnimator = usingAnimator && animator;
    original = *this;
    currentGravityMultiplier = gravityMultiplier;
    playerTransform = &object().transform;
    askedFor.headTracking = headTrackCanBeUsed;
    askedFor.usingDevice = usingDevice;
    askedFor.sprint = sprintEnabled;
    askedFor.walkSpeed = walkSpeed;
    askedFor.movement = canMove || isHeld(held::movement);   // somebody may hold it already
    if (const auto parent = object().parent()) playerManagersParentSceneObject = parent;
    if (animator) animator->useRootMotion = true;
}

/// What others hold of a character, they don't hold of its copy.
void playerController::copied(const component& from) {
    const auto& other = dynamic_cast<const playerController&>(from);
    if (!other.playerTransform) return;                 // a template: nobody has held it
    canMove = other.askedFor.movement;
    headTrackCanBeUsed = other.askedFor.headTracking;
    sprintEnabled = other.askedFor.sprint;
    walkSpeed = other.askedFor.walkSpeed;
    currentStrafeID = other.askedFor.strafeID;
    currentCrouchID = other.askedFor.crouchID;
    currentIdleID = other.askedFor.idleID;
    playerStatusID = other.askedFor.playerStatusID;
    usingDevice = other.askedFor.usingDevice;
    actionActive = other.askedFor.acting;
    actionActiveWithMovement = other.askedFor.movingAct;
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
        originalRadius = capsule->radius;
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
    if (rotateCharacterRoutine.running()) stopRotateCharacterTowardDirectionRoutine();
    if (changeAnimSpeedMultiplierRoutine.running()) stopSetNewAnimSpeedMultiplierDuringXTimeRoutine();
    resetInputRoutine.stop();
    resetPlayerControllerInput();
    navMeshMoveInput = {};
    if (landMark) landMark->object().setActive(false);
    if (playerOnGround && mainRigidbody) setPlayerVelocityToZero();
    if (useLandMark && landMark) landMark->object().setActive(false);  // it hangs below nobody
}
