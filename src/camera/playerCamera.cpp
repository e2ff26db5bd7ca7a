// The rig's start, its three moments, and its named states.
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "platform/graphics/camera.h"

void playerCamera::start() {
    if (!playerCameraTransform) playerCameraTransform = &object().transform;
    for (const auto& s : playerCameraStates) {
        s->originalCamPositionOffset = s->camPositionOffset;
        if (s->initialFovValue <= 0 && mainCamera) s->initialFovValue = mainCamera->fieldOfView;
        if (s->maxFovValue <= 0) s->maxFovValue = s->initialFovValue;
    }
    if (playerControllerManager) playerControllerManager->checkAnimatorIsEnabled(firstPersonActive);
    originalSpeeds = {firstPersonVerticalRotationSpeed, firstPersonHorizontalRotationSpeed, thirdPersonVerticalRotationSpeed, thirdPersonHorizontalRotationSpeed};
    originalUseSmoothCameraFollowValue = useSmoothCameraFollow;
    originalSmoothCameraFollowSpeed = smoothCameraFollowSpeed;
    originalChangeCameraViewEnabled = changeCameraViewEnabled;
    originalMoveCameraPositionWithMouseWheelActive = moveCameraPositionWithMouseWheelActive;
    originalLockOn = {lookAtTargetSpeed, maxDistanceToFindTarget, maxDistanceToCameraCenter, useMaxDistanceToCameraCenter, lookAtBodyPartsOnCharacters, useLookTargetIcon};

    if (mainCameraTransform) cameraInitialPosition = mainCameraTransform->localPosition();

    defaultStateName = currentStateName;
    lerpState = currentState = nullptr;
    setCameraState(defaultStateName);
    if (!lerpState) {  // without states the rig stays as the scene has it
        lerpState = std::make_shared<cameraStateInfo>();
        lerpState->yLimits = {-85, 85};
        if (pivotCameraTransform) lerpState->pivotPositionOffset = pivotCameraTransform->localPosition();
        if (mainCameraTransform) lerpState->camPositionOffset = mainCameraTransform->localPosition();
        if (mainCamera) lerpState->initialFovValue = lerpState->maxFovValue = mainCamera->fieldOfView;
    }
    currentState = std::make_shared<cameraStateInfo>(*lerpState);
    offsetInitialPosition = currentState->camPositionOffset;
    if (!isRigComplete()) return;
    configureCameraAndPivotPositionAtOnce();
    if (currentState->pivotRotationOffset != 0 && lookAngle == vector2()) lookAngle.y = currentState->pivotRotationOffset;  // a loaded game may have turned it already

    if (playerControllerSceneObject) targetToFollow = &playerControllerSceneObject->transform;
    if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
    if (lookAtTargetTransform) lookAtTargetTransform->setFollowsParent(false);
    if (lockedCameraElementsParent) {                   // it sleeps with the rig, but does not move with it
        lockedCameraElementsParent->setFollowsParent(false);
        lockedCameraElementsParent->setPose({}, {});
    }
    if (mainCamera && mainCamera->isEnabled() && mainGameManager) mainGameManager->mainCamera = mainCamera;
    checkCurrentRotationSpeed();
    for (std::size_t i = 0; i < cameraMouseWheelStatesList.size(); ++i)
        if (cameraMouseWheelStatesList[i]->isCurrentCameraState) currentMouseWheelStateIndex = static_cast<int>(i);
    aimSide = sideToAim::Right;
    setAimModeSide(false);
    updateReticleActive();
    if (std::exchange(firstPersonActive, false)) {      // the view to begin with: all the character's parts hear of it
        changeCameraView();
        arriveInState();
    }
    if (aiCameraAtStart) enableOrDisableAICamera(*aiCameraAtStart);
    if (const auto view = std::exchange(viewAtStart.view, nullptr)) setCameraToFreeOrLocked(viewAtStart.state, view);
}

/// Each frame the rig follows its character, before anybody looks through it.
void playerCamera::frame() {
    if (!isRigComplete()) return;
    const float time = getCurrentDeltaTime();
    letGo(nullptr);                                     // whoever is gone without having done so
    const vector3 moved = wayOfTarget();
    changeFieldOfView(time);
    if (usedByAI) {
        if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
        return;
    }
    checkCurrentRotationSpeed();
    const bool aiming = playerControllerManager && playerControllerManager->isPlayerAiming();
    if (std::exchange(playerAiming, aiming) != aiming) lastTimeAiming = now();
    if (aiming && firstPersonActive) lastTimeMoved = now();
    fetchCamera();
    if (isOnFixedView()) return updateFixedView(time);

    if (cameraCanBeUsed && !dead) {
        const vector3 pivot = pivotCameraTransform->localPosition() - vector3::up * stepLag;
        softenSteps(moved, time);
        pivotCameraTransform->setLocalPosition(lerp(pivot, currentState->pivotPositionOffset, time * movementLerpSpeed) + vector3::up * stepLag);
        if (settings.enableShakeCamera && settings.shakingCameraActive) setHeadbobState(settings.accelerateShaking ? "High Shaking" : currentCameraShakeStateName);
    }
    followTarget(moved, time);
}
void playerCamera::step() {
    // who is felled while he aims lies out of the picture unless it still steps back
    if (cameraCanBeUsed || smoothFollow) currentState->assignCameraStateValues(*lerpState, usedByAI ? 0 : smoothBetweenState);
}
/// When everything has moved the rig turns with the look of this very frame, leans, and then keeps out of the walls.
void playerCamera::lateFrame() {
    if (!isRigComplete()) return;
    const float time = getCurrentDeltaTime();
    readLookInput();
    addNoise(time);
    clampLookAngle(time);
    if (isUsable()) turnRig(time);
    else currentCameraUpRotation = 0, currentCameraRotation = {};   // what was left of a turn is over
    const bool glides = !usedByAI && cameraCanBeUsed && !dead;
    if (isOnFixedView()) {
        const cameraAxis& view = *previousLockedCameraAxisInfo;
        if (view.followFixedCameraPosition && view.axis) lockedCameraAxis->setPosition(view.axis->position());
    } else {
        if (glides && pivotLeanTransform) updateLean(time);
        if (!usedByAI) checkCameraPosition();           // whoever holds the look, and around the dead
    }
    if (bodyIsToChange) showBodyFromOutside(glides);
}
/// Its routines end here.
void playerCamera::switchedOff() {
    if (lookingAtTarget && !world().isClosing()) setLookAtTargetState(false, nullptr);
    if (zoomStateDurationRoutine.running()) setZoom(false);
    arriveAtView();
    arriveAboveGround();
    if (const float turn = std::exchange(fixedTurnLeft, 0); turn != 0) turnFixedView(turn);
    if (takesOverView && mainCamera) mainCamera->object().transform.setLocalPose({}, {});
}

float playerCamera::getCurrentDeltaTime() {
    if (!regularMovementOnBulletTime) return frameTime();
    const float scale = MVX_Utils::getCurrentDeltaTime();
    if (!useUnscaledTimeOnBulletTime) return scale * frameTime();
    return scale < 1 ? realFrameTime() : frameTime();
}

// Named states

void playerCamera::setCameraState(const std::string& stateName) {
    stateHolders.clear();
    enterState(stateName);
}
void playerCamera::hold(const std::string& stateName, ref<component> by) {
    if (stateHolders.empty()) chosenStateName = currentStateName;
    std::erase_if(stateHolders, [&](const stateHolder& h) { return h.by == by; });
    stateHolders.push_back({by, stateName});
    enterState(stateName);
}
void playerCamera::letGo(ref<component> by, const std::string& leaving) {
    const auto own = std::erase_if(stateHolders, [&](const stateHolder& h) { return h.by == by; });
    const auto gone = std::erase_if(stateHolders, [](const stateHolder& h) { return !h.by; });
    if (own + gone == 0) return;
    if (own > 0 && !leaving.empty()) chosenStateName = leaving;
    const std::string left = stateHolders.empty() ? chosenStateName : stateHolders.back().stateName;
    if (left != currentStateName) enterState(left);
}
void playerCamera::changeDefaultThirdPersonState(const std::string& stateName) {
    const std::string before = std::exchange(defaultThirdPersonStateName, stateName);
    if (!stateHolders.empty() && chosenStateName == before) chosenStateName = stateName;
    else if (currentStateName == before) setDefaultCameraStateOnlyOnThirdPerson();
}
void playerCamera::enterState(const std::string& stateName) {
    if (useEventsOnCameraStateChange && lerpState) {
        const auto ending = lerpState;
        const std::string name = std::exchange(ending->Name, "");   // so that its end is told once
        if (const int before = indexNamedInAnyCase(cameraStateEventInfoList, name); before >= 0) cameraStateEventInfoList[before]->eventOnCameraEnd();
        ending->Name = name;
        if (lerpState != ending) return;                // who heard of it has chosen another one
    }
    if (const auto chosen = lastNamed(playerCameraStates, stateName)) {
        lerpState = std::make_shared<cameraStateInfo>(*chosen);
        currentStateName = stateName;
        if (moveCameraPositionWithMouseWheelActive && useCameraMouseWheelStates) updateCurrentMouseWheelCameraStateByDistance();
        if (leanActive && lerpState->leanEnabled) {
            removeMainCameraPivotFromLeanPivot();
            setLeanState();
        } else if (leanActive) disableLean();
    }
    if (useEventsOnCameraStateChange)
        if (const auto e = firstNamed(cameraStateEventInfoList, stateName)) e->eventOnCameraStart();
    if (!lerpState || !mainCamera || isOnFixedView()) return;
    if (mainCamera->fieldOfView == lerpState->initialFovValue && !fieldOfViewChanging) return;
    if (isUsingZoom()) setZoom(false);
    else setMainCameraFov(lerpState->initialFovValue, lerpState->fovTransitionSpeed);
}
void playerCamera::setCameraStateOnlyOnThirdPerson(const std::string& stateName) { if (!firstPersonActive && isCameraTypeFree()) setCameraState(stateName); }
void playerCamera::resetCurrentCameraStateAtOnce() { if (currentState && lerpState) currentState->assignCameraStateValues(*lerpState, 0); }
void playerCamera::slerpCameraState(std::shared_ptr<cameraStateInfo> to, std::shared_ptr<cameraStateInfo> from, float lerpSpeed) { if (to && from) to->assignCameraStateValues(*from, lerpSpeed); }
void playerCamera::configureCurrentLerpState(vector3 pivotOffset, vector3 cameraOffset) {
    lerpState->pivotPositionOffset = pivotOffset;
    lerpState->camPositionOffset = cameraOffset;
}
void playerCamera::configureCameraAndPivotPositionAtOnce() {
    pivotCameraTransform->setLocalPosition(currentState->pivotPositionOffset);
    mainCameraTransform->setLocalPosition(currentState->camPositionOffset);
}
void playerCamera::arriveInState() {
    resetCurrentCameraStateAtOnce();
    configureCameraAndPivotPositionAtOnce();
}
void playerCamera::resetMainCameraTransformLocalPosition() { mainCameraTransform->setLocalPosition(lerpState->camPositionOffset); }
void playerCamera::resetPivotCameraTransformLocalPosition() { pivotCameraTransform->setLocalPosition(lerpState->pivotPositionOffset); }
void playerCamera::updateCameraStateValuesOnEditor(int stateIndex) {
    if (stateIndex >= 0 && stateIndex < static_cast<int>(playerCameraStates.size())) lerpState = std::make_shared<cameraStateInfo>(*playerCameraStates[stateIndex]);
}
