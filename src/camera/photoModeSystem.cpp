#include "camera/photoModeSystem.h"
#include "blocks/easedMove.h"
#include "blocks/lookInput.h"
#include "blocks/reparent.h"
#include "blocks/timeScale.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "ui/menuPause.h"

static constexpr float headSize = 0.45f;

void photoModeSystem::setPhotoModeActiveState(bool state) {
    if (state == photoModeActive || resetingCamera) return;
    if (!mainCameraTransform || !mainTransform || !pivotTransform || !mainPlayerCamera) return;
    if (state) {
        // somebody has the camera already, or it is on its way
        if (mainPlayerCamera->isViewBusy() || (pauseManager && pauseManager->isAnyMenuOpen())) return;
        photoModeActive = true;
        enter();
        eventOnPhotoModeActive();
        setHelpShown(true);  // after the event, which writes it
    } else {
        photoModeActive = false;
        releaseHolds();
        resetCameraPosition();
    }
}

void photoModeSystem::enter() {
    if (setCustomTimeScale) holdTimeScale(customTimeScale, this);
    if (freezeAllCharactersOnScene)
        for (const auto& character : world().all<playerController>())
            if (character) character->hold(playerController::held::animation, this);
    setOtherInputBlocked(true);
    cameraRotationActive = true;
    movingCameraUp = movingCameraDown = rotatingCameraToRight = rotatingCameraToLeft = false;
    lastCameraPosition = mainCameraTransform->position();
    const vector3 up = mainPlayerCamera->playerCameraTransform->up(), forward = mainCameraTransform->forward(),
                  levelForward = projectOnPlane(forward, up);
    mainTransform->setFollowsParent(false);
    mainTransform->setPose(lastCameraPosition,
            rotation::looking(length(levelForward) > 0.01f ? levelForward : mainCameraTransform->up(), up));
    currentLookAngle = {0, -std::asin(clamp(dot(forward, up), -1, 1)) * radiansToDegrees};
    pivotTransform->setLocalRotation(rotation::fromEuler(currentLookAngle.y, 0, 0));
    mainPlayerCamera->lendCamera(this, pivotTransform);
}

/// Time, characters and keys; the camera comes back by itself.
void photoModeSystem::releaseHolds() {
    letGoTimeScale(this);
    for (const auto& character : world().all<playerController>())
        if (character) character->letGo(playerController::held::animation, this);
    setOtherInputBlocked(false);
    setHelpShown(false);
}

void photoModeSystem::setOtherInputBlocked(bool state) {
    if (playerInput) {
        // what was off before stays off
        for (const auto& name : std::exchange(blockedInputGroups, {})) playerInput->unblockGroup(name, this);
        if (state)
            for (const auto& group : playerInput->multiAxesList)
                if (group->axesName != photoKeysName && playerInput->blockGroupIfOn(group->axesName, this))
                    blockedInputGroups.push_back(group->axesName);
    }
    if (playerControllerManager)
        playerControllerManager->hold({playerController::held::movement, playerController::held::look, playerController::held::useIcon},
                this, state);
    if (pauseManager) pauseManager->hold({menuPause::held::HUD}, this, state);
}

void photoModeSystem::setHelpShown(bool state) {
    const bool isTouch = playerInput && playerInput->isUsingTouchControls();
    if (helpForKeys) helpForKeys->setActive(state && !isTouch);
    if (helpForFingers) helpForFingers->setActive(state && isTouch);
}

/// In real time: the game itself may stand still.
void photoModeSystem::frame() {
    if (!photoModeActive) return;
    if (playerControllerManager && playerControllerManager->isPlayerDead()) return setPhotoModeActiveState(false);
    if (pauseManager && pauseManager->isPauseScreenShown()) return;
    if (playerInput && playerInput->isInputPausedForExternalComponents()) return setPhotoModeActiveState(false);  // no key would lead out
    fly(realFrameTime());
}

void photoModeSystem::fly(float deltaTime) {
    transform &root = *mainTransform, &pivot = *pivotTransform;
    const auto lerpFactor = [&](float speed) { return speed > 0 ? clamp01(speed * deltaTime) : 1; };
    if (playerInput) {
        const vector2 motion = cameraRotationActive ? playerInput->getPlayerMouseMotion() : vector2();
        // a turn by the stick goes on
        stickLook = cameraRotationActive ? playerInput->getPlayerMouseAxis() - motion : vector2(stickLook.x, 0);
        const vector2 lookDelta = lookDeltaFor(motion + stickLook, motion, deltaTime) * rotationSpeed;
        currentLookAngle = {currentLookAngle.x + lookDelta.x, clamp(currentLookAngle.y - lookDelta.y, -clampTiltX.x, clampTiltX.y)};
    }
    pivot.setLocalRotation(slerp(pivot.localRotation(), rotation::fromEuler(currentLookAngle.y, 0, 0),
            lerpFactor(smoothCameraRotationSpeedVertical)));
    const float turn = currentLookAngle.x * lerpFactor(smoothCameraRotationSpeedHorizontal), roll = sidesRotationSpeed * deltaTime / 0.02f;
    currentLookAngle.x -= turn;
    root.turn({0, turn, 0});
    if (std::exchange(rotatingCameraToRight, false)) root.turn({0, 0, -roll});
    if (std::exchange(rotatingCameraToLeft, false)) root.turn({0, 0, roll});

    const vector2 stick = playerInput ? playerInput->getPlayerMovementAxis() : vector2();
    vector3 direction = pivot.forward() * stick.y + pivot.right() * stick.x;
    if (std::exchange(movingCameraUp, false)) direction = direction + vector3::up;
    if (std::exchange(movingCameraDown, false)) direction = direction - vector3::up;
    root.move(direction * (movementSpeed * deltaTime));
    const vector3 away = root.position() - lastCameraPosition;
    if (clampCameraDistance && length(away) > maxCameraRadius) root.setPosition(lastCameraPosition + normalized(away) * maxCameraRadius);
    forceBodyVisible(distance(root.position(), lastCameraPosition) > headSize);
}

/// In first person there is none; from outside it is seen.
void photoModeSystem::forceBodyVisible(bool state) {
    if (std::exchange(isBodyForcedVisible, state) != state && playerControllerManager)
        playerControllerManager->hold({playerController::held::bodyShown}, this, state);
}

// The way back

/// The player goes on looking where the photograph was taken.
void photoModeSystem::setCameraDirection() {
    transform& rig = *mainPlayerCamera->playerCameraTransform;
    const vector3 levelForward = projectOnPlane(mainTransform->forward(), rig.up());
    if (length(levelForward) > 0.01f) rig.setRotation(rotation::looking(levelForward, rig.up()));
    mainPlayerCamera->pivotCameraTransform->setLocalRotation(pivotTransform->localRotation());
    mainPlayerCamera->setLookAngleValue({0, deltaAngle(0, pivotTransform->localEulerAngles().x)});
}

void photoModeSystem::resetCameraPosition() { resetCameraPositionRoutine = resetCameraRoutine(); }

routine photoModeSystem::resetCameraRoutine() {
    if (mainPlayerCamera->isCameraTypeFree()) setCameraDirection();
    if (mainPlayerCamera->returnCamera(this)) {
        const scopedFlag busy(resetingCamera, resetCameraPositionRoutine);
        transform& eye = *mainCameraTransform;
        const snapOnScopeExit poseGuard{&eye, eye.parent()};
        easedMove easing = easedMove::atSpeed(length(eye.localPosition()), movementSpeed);
        while (length(eye.localPosition()) > 0.001f || angleBetween(eye.localRotation(), {}) > 0.1f) {
            const float fraction = easing.nextLerpFactor(realFrameTime());
            eye.setLocalPose(lerp(eye.localPosition(), {}, fraction), slerp(eye.localRotation(), {}, fraction));
            forceBodyVisible(length(eye.localPosition()) > headSize);
            co_await nextFrame();
        }
    }
    forceBodyVisible(false);
    eventOnPhotoModeDeactive();
}

/// Gone, or another character has the player: all is as before, at once.
void photoModeSystem::switchedOff() {
    const bool wasActive = photoModeActive || resetingCamera;
    if (std::exchange(photoModeActive, false)) releaseHolds();
    resetCameraPositionRoutine.stop();
    forceBodyVisible(false);
    if (!wasActive) return;
    if (mainPlayerCamera && mainPlayerCamera->returnCamera(this)) mainCameraTransform->setLocalPose({}, {});
    eventOnPhotoModeDeactive();
}
