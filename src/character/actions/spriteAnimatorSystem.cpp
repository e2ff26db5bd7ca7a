#include "character/actions/spriteAnimatorSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "weapons/manager/playerWeaponsManager.h"

void spriteAnimatorSystem::start() {
    originalSpriteScale = playerSpriteTransform->localScale();
    groundID = animatorId(groundState);
    movingID = animatorId(movingState);
    airSpeedID = animatorId(airSpeedState);
    jumpID = animatorId(jumpState);
    runID = animatorId(runState);
    cameraAngleID = animatorId(cameraAngleState);
    if (std::exchange(spriteAnimatorActive, false)) setSpriteAnimatorActiveState(true);
}

void spriteAnimatorSystem::setSpriteAnimatorActiveState(bool state) {
    if (!spriteAnimatorEnabled || spriteAnimatorActive == state) return;
    spriteAnimatorActive = state;
    mainSpriteAnimator->setEnabled(state);

    auto& controller = *mainPlayerController;
    controller.setUseFirstPersonPhysicsInThirdPersonActiveState(state);
    if (state) hideBody();
    else {
        mainAnimator->setEnabled(true);
        controller.setCharacterMeshObjectState(true);
    }
    controller.setCharacterMeshesListToDisableOnEventState(!state);
    if (state) controller.setUseRootMotionActiveState(false);
    else controller.setOriginalUseRootMotionActiveState();
    if (mainPlayerWeaponsManager) mainPlayerWeaponsManager->enableOrDisableEnabledWeaponsMesh(!state);

    playerSpriteSceneObject->setActive(state);
    checkEventState(state);
}

void spriteAnimatorSystem::frame() {
    if (!spriteAnimatorActive) return;
    const auto& mesh = mainPlayerController->characterMeshSceneObject;
    if (mainAnimator->isEnabled() || (mesh && mesh->isActive())) hideBody();  // the way back from first person shows the body again
    readCharacterState();
    updateJump();
    turnSpriteToCamera();
    if (adjustSpriteToRotationToCameraDirection) updateCameraAngle();
    updateSpriteFlip();
    updateAnimator();
}

void spriteAnimatorSystem::hideBody() {
    mainAnimator->setEnabled(false);
    mainPlayerController->setCharacterMeshObjectState(false);
}

void spriteAnimatorSystem::readCharacterState() {
    const auto& controller = *mainPlayerController;
    playerOnGround = controller.isPlayerOnGround();
    if (controller.isPlayerUsingInput()) lastTimeMoving.setToNow();
    playerIsMoving = !lastTimeMoving.hasElapsed(0.4);
    playerHasJumped = controller.jump;
    runActive = controller.isPlayerRunning();
    airSpeed = dot(controller.currentVelocity, controller.getCurrentNormal());
    axisValues = controller.getRawAxisValues();
}

void spriteAnimatorSystem::updateJump() {
    if (playerHasJumped && !jumpPreviouslyActive) {
        jumpActive = true;
        lastTimeOnAir.setToNow();
    }
    jumpPreviouslyActive = playerHasJumped;
    const bool isComingDown = (playerOnGround || airSpeed < 0) && lastTimeOnAir.hasElapsed(0.5);
    if (isComingDown || (!playerOnGround && lastTimeOnAir.hasElapsed(jumpAnimationDuration))) jumpActive = false;
}

void spriteAnimatorSystem::turnSpriteToCamera() {
    const vector3 up = playerSpriteTransform->up(),
                  viewDirection = projectOnPlane(playerSpriteTransform->position() - mainCameraTransform->position(), up);
    if (lengthSquared(viewDirection) > 0) playerSpriteTransform->setRotation(rotation::looking(viewDirection, up));
}

void spriteAnimatorSystem::updateCameraAngle() {
    const auto& rig = mainPlayerCamera->object().transform;
    const vector3 direction = projectOnPlane(mainPlayerController->getMoveInputDirection(), rig.up());
    if (!(axisValues == vector2()) && lengthSquared(direction) > 0)
        movementLastDirection->setRotation(rotation::looking(direction, rig.up()));
    currentCameraAngle = signedAngle(rig.forward(), movementLastDirection->forward(), rig.up());
    const float a = std::fabs(currentCameraAngle);
    currentCameraAngleValue = a < 30 ? 0 : a > 30 && a < 60 ? 1 : a > 60 && a < 150 && a != 120 ? 2 : 3;
}

void spriteAnimatorSystem::updateSpriteFlip() {
    const float side = signOrZero(axisValues.x);
    if (side == 0 || (side > 0 ? movingToRightActive : movingToLeftActive)) return;
    movingToRightActive = side > 0;
    movingToLeftActive = side < 0;
    playerSpriteTransform->setLocalScale({side * originalSpriteScale.x, originalSpriteScale.y, originalSpriteScale.z});
}

void spriteAnimatorSystem::updateAnimator() {
    auto& sprite = *mainSpriteAnimator;
    sprite.setBool(groundID, playerOnGround);
    sprite.setBool(movingID, playerIsMoving);
    sprite.setFloat(airSpeedID, airSpeed, 0.1f, frameTime());
    sprite.setBool(jumpID, jumpActive);
    sprite.setBool(runID, runActive);
    sprite.setFloat(cameraAngleID, currentCameraAngleValue);
}
