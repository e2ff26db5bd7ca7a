// The rig's start, its frame callbacks and named states.
#include "blocks/named.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "platform/graphics/camera.h"

// Named states drive the rig in two steps. Choosing a name copies that state into lerpState, the
// goal, and step() then moves currentState toward it. frame() carries the rig along with its
// target and moves the pivot toward currentState, while lateFrame() handles look, lean and walls.
// Which name counts depends on the list of holders and on the base name beneath it, which
// setCameraState, hold and letGo keep in order. start() must build lerpState and currentState
// first, because the callbacks use both without testing them.
playerCamera::playerCamera() : inner(std::make_unique<internals>(*this)) {}

playerCamera::~playerCamera() = default;

void playerCamera::start() {
    if (!playerCameraTransform) playerCameraTransform = &object().transform;
    // These fallbacks must be filled in before setCameraState below, since entering a state copies
    // it and later changes would not reach the copy. The maximum comes last because it may take
    // over the initial value: with both at 0 and a camera at 60, both become 60.
    for (const auto& s : playerCameraStates) {
        s->originalCamPositionOffset = s->camPositionOffset;
        if (s->initialFovValue <= 0 && mainCamera) s->initialFovValue = mainCamera->fieldOfView;
        if (s->maxFovValue <= 0) s->maxFovValue = s->initialFovValue;
    }
    // who has been put to sleep already stays limp
    if (playerControllerManager && firstPersonActive) playerControllerManager->checkAnimatorIsEnabled(true);
    inner->originalRotationSpeeds = {firstPersonVerticalRotationSpeed, firstPersonHorizontalRotationSpeed, thirdPersonVerticalRotationSpeed,
            thirdPersonHorizontalRotationSpeed};
    originalUseSmoothCameraFollowValue = useSmoothCameraFollow;
    inner->originalSmoothCameraFollowSpeed = smoothCameraFollowSpeed;
    originalChangeCameraViewEnabled = changeCameraViewEnabled;
    originalMoveCameraPositionWithMouseWheelActive = moveCameraPositionWithMouseWheelActive;
    originalLockOnSettings = {lookAtTargetSpeed, maxDistanceToFindTarget, maxDistanceToCameraCenter, useMaxDistanceToCameraCenter,
            lookAtBodyPartsOnCharacters, useLookTargetIcon};

    // Read before configureCameraAndPivotPositionAtOnce moves the camera holder to its state's
    // offset; afterwards the position given by the scene would be lost.
    if (mainCameraTransform) inner->cameraInitialPosition = mainCameraTransform->localPosition();

    defaultStateName = currentStateName;
    // An empty goal keeps enterState from announcing the end of a state that never began. It also
    // shows afterwards whether the default name was found, because an unknown name leaves it
    // empty.
    lerpState = currentState = nullptr;
    setCameraState(defaultStateName);
    if (!lerpState) {  // without states the rig stays as the scene has it
        lerpState = std::make_shared<cameraStateInfo>();
        lerpState->yLimits = {-85, 85};
        if (pivotCameraTransform) lerpState->pivotPositionOffset = pivotCameraTransform->localPosition();
        if (mainCameraTransform) lerpState->camPositionOffset = mainCameraTransform->localPosition();
        if (mainCamera) lerpState->initialFovValue = lerpState->maxFovValue = mainCamera->fieldOfView;
    }
    // A separate copy is needed: step() moves this one toward lerpState, and if both were one
    // object there would be nothing left to glide between.
    currentState = std::make_shared<cameraStateInfo>(*lerpState);
    inner->offsetInitialPosition = currentState->camPositionOffset;
    // An incomplete rig leaves here with its original values saved and both states built, but
    // without a target, and with requests still pending.
    if (!inner->isRigComplete()) return;
    configureCameraAndPivotPositionAtOnce();
    // a loaded game may have turned it already
    if (currentState->pivotRotationOffset != 0 && lookAngle == vector2()) lookAngle.y = currentState->pivotRotationOffset;

    setTargetToFollow(character());
    if (lookAtTargetTransform) lookAtTargetTransform->setFollowsParent(false);
    if (lockedCameraElementsParent) {  // it sleeps with the rig, but does not move with it
        lockedCameraElementsParent->setFollowsParent(false);
        lockedCameraElementsParent->setPose({}, {});
    }
    if (mainCamera && mainCamera->isEnabled() && mainGameManager) mainGameManager->mainCamera = mainCamera;
    checkCurrentRotationSpeed();
    for (std::size_t i = 0; i < cameraMouseWheelStatesList.size(); ++i)
        if (cameraMouseWheelStatesList[i]->isCurrentCameraState) inner->currentMouseWheelStateIndex = static_cast<int>(i);
    aimSide = sideToAim::Right;
    setAimModeSide(false);
    updateReticleActive();
    // The flag is cleared before the call so that changeCameraView does not find first person
    // already active. Snapping afterwards skips the glide on the first picture.
    if (std::exchange(firstPersonActive, false)) {  // the view to begin with: all the character's parts hear of it
        changeCameraView();
        inner->snapToState();
    }
    // Pending requests come last, when target, aim side and view are set. The test asks whether
    // there is a request, so a pending false is carried out too.
    if (inner->pendingAICamera) enableOrDisableAICamera(*inner->pendingAICamera);
    if (const auto view = std::exchange(inner->pendingView.view, nullptr)) setCameraToFreeOrLocked(inner->pendingView.cameraType, view);
}

/// Each frame the rig follows its character, before anybody looks through it.
void playerCamera::frame() {
    if (!inner->isRigComplete()) return;
    const float deltaTime = getCurrentDeltaTime();
    letGo(nullptr);                                                                  // holders that were destroyed without letting go
    // The camera hangs in its rig again but still stands where the borrower had it; the empty
    // local pose puts it onto its holder.
    if (returnCamera(nullptr)) mainCamera->object().transform.setLocalPose({}, {});  // destroyed borrowers give the camera back, too
    const vector3 movement = inner->measureTargetMovement();
    inner->updateFieldOfView(deltaTime);
    // With the game in charge the root goes straight to its target, without smoothing. Only the
    // field of view, updated above, still changes gradually.
    if (usedByAI) {
        if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
        return;
    }
    checkCurrentRotationSpeed();
    const bool aiming = playerControllerManager && playerControllerManager->isPlayerAiming();
    // The exchange yields the previous value, so the time is noted both when aiming begins and
    // when it ends.
    if (std::exchange(playerAiming, aiming) != aiming) lastTimeAiming = now();
    if (aiming && firstPersonActive) lastTimeMoved = now();
    inner->alignMovementReferenceToGround();
    if (isOnFixedView()) return inner->updateFixedView(deltaTime);

    if (cameraCanBeUsed && !dead) {
        // Last frame's stair lag is still in the pivot's position and must come off before
        // updateStairLag changes it, or it would be blended in and added again. With the pivot at
        // 1.7, a lag of 0.2 and a state that wants 1.5, the blend stays at 1.5; a new lag of 0.1
        // then gives 1.6.
        const vector3 pivot = pivotCameraTransform->localPosition() - vector3::up * inner->stairLag;
        inner->updateStairLag(movement, deltaTime);
        pivotCameraTransform->setLocalPosition(lerp(pivot, currentState->pivotPositionOffset, deltaTime * movementLerpSpeed)
                + vector3::up * inner->stairLag);
        if (settings.enableShakeCamera && settings.shakingCameraActive)
            setHeadbobState(settings.accelerateShaking ? "High Shaking" : currentCameraShakeStateName);
    }
    inner->followTarget(movement, deltaTime);
}

void playerCamera::step() {
    // also over a ragdoll: who falls while he aims would lie out of view if the camera stayed that close
    if (cameraCanBeUsed || inner->smoothFollow) currentState->assignCameraStateValues(*lerpState, usedByAI ? 0 : smoothBetweenState);
}

/// When everything has moved the rig turns with the look of this very frame, leans, and then keeps out of the walls.
void playerCamera::lateFrame() {
    if (!inner->isRigComplete()) return;
    const float deltaTime = getCurrentDeltaTime();
    inner->readLookInput();
    inner->addLookNoise(deltaTime);
    // Comes after input and noise but before the turn, so the rig turns by an angle that has
    // already been limited.
    clampLookAngle(deltaTime);
    if (isControllable()) inner->turnRig(deltaTime);
    else currentCameraUpRotation = 0, inner->currentCameraRotation = {};  // what was left of a turn is over
    const bool isPlayerControlled = !usedByAI && cameraCanBeUsed && !dead;
    if (isOnFixedView()) {
        const cameraAxis& view = *previousLockedCameraAxisInfo;
        if (view.followFixedCameraPosition && view.axis) lockedCameraAxis->setPosition(view.axis->position());
    } else {
        if (isPlayerControlled && pivotLeanTransform) inner->updateLean(deltaTime);
        if (!usedByAI) checkCameraPosition();  // also while the look is held, and around the dead
    }
    if (inner->bodyVisibilityPending) inner->updateBodyVisibility(isPlayerControlled);
}

/// Its routines end here, so what they were moving is finished at once.
void playerCamera::switchedOff() {
    if (lookingAtTarget && !world().isClearing()) setLookAtTargetState(false, nullptr);
    if (zoomStateDurationRoutine.running()) setZoom(false);
    inner->finishViewTransition();
    inner->finishCameraAxisMove();
    // The rest is set to 0 before it is used, so it cannot be applied twice. A turn with 30 still
    // to go makes those 30 in one step.
    if (const float turn = std::exchange(inner->turnRemaining, 0); turn != 0) inner->turnFixedView(turn);
    if (isSwitchingCharacter && mainCamera) mainCamera->object().transform.setLocalPose({}, {});
}

/// A camera that is lent to a cutscene has no parent: it would be left behind.
void playerCamera::removedFromScene() {
    if (isCameraLent() && mainCamera && !world().isClearing()) world().destroy(&mainCamera->object());
}

float playerCamera::getCurrentDeltaTime() {
    if (!regularMovementOnBulletTime) return frameTime();
    const float scale = MVX_Utils::getCurrentDeltaTime();
    if (!useUnscaledTimeOnBulletTime) return scale * frameTime();
    return scale < 1 ? realFrameTime() : frameTime();
}

// Named states

void playerCamera::setCameraState(const std::string& stateName) {
    // Former holders may still call letGo later; they are no longer listed, so it returns early
    // and the state chosen here stays.
    inner->stateHolders.clear();
    inner->enterState(stateName);
}

void playerCamera::hold(const std::string& stateName, ref<component> holder) {
    // Tested before the old entry is removed: a sole holder that asks again would otherwise make
    // its own held state the base.
    if (inner->stateHolders.empty()) inner->baseStateName = currentStateName;
    // Each holder has one entry, and asking again moves it to the end. If A holds, then B, then A
    // again, A's new state counts; when A lets go, B's returns.
    std::erase_if(inner->stateHolders, [&](const internals::stateHolder& h) { return h.holder == holder; });
    inner->stateHolders.push_back({holder, stateName});
    inner->enterState(stateName);
}

void playerCamera::letGo(ref<component> holder, const std::string& nextStateName) {
    const auto released = std::erase_if(inner->stateHolders, [&](const internals::stateHolder& h) { return h.holder == holder; });
    // Destroyed holders are swept out on every call, but they are counted apart: only a holder
    // that really lets go may name the next base state.
    const auto expired = std::erase_if(inner->stateHolders, [](const internals::stateHolder& h) { return !h.holder; });
    if (released + expired == 0) return;
    if (released > 0 && !nextStateName.empty()) inner->baseStateName = nextStateName;
    // A copy, not a reference, because entering a state can run event handlers that change the
    // list of holders.
    const std::string next = inner->stateHolders.empty() ? inner->baseStateName : inner->stateHolders.back().stateName;
    if (next != currentStateName) inner->enterState(next);
}

void playerCamera::changeDefaultThirdPersonState(const std::string& stateName) {
    const std::string before = std::exchange(defaultThirdPersonStateName, stateName);
    // While somebody holds a state only the base name changes, and the new default shows once the
    // last holder lets go.
    if (!inner->stateHolders.empty() && inner->baseStateName == before) inner->baseStateName = stateName;
    else if (currentStateName == before) setDefaultCameraStateOnlyOnThirdPerson();
}

void playerCamera::internals::enterState(const std::string& stateName) {
    if (rig.useEventsOnCameraStateChange && rig.lerpState) {
        // This second reference keeps the state alive while handlers run, even if one of them
        // replaces lerpState, and makes the comparison below possible.
        const auto ending = rig.lerpState;
        const std::string name = std::exchange(ending->Name, "");  // so that its end is told once
        if (const int endingIndex = indexNamedIgnoringCase(rig.cameraStateEventInfoList, name); endingIndex >= 0)
            rig.cameraStateEventInfoList[endingIndex]->eventOnCameraEnd();
        ending->Name = name;
        if (rig.lerpState != ending) return;  // who heard of it has chosen another one
    }
    if (const auto chosen = lastNamed(rig.playerCameraStates, stateName)) {
        // A copy, so that configureCurrentLerpState and others can change the goal without
        // altering the configured state. An unknown name leaves goal and current name as they are.
        rig.lerpState = std::make_shared<cameraStateInfo>(*chosen);
        rig.currentStateName = stateName;
        if (rig.moveCameraPositionWithMouseWheelActive && rig.useCameraMouseWheelStates) rig.updateCurrentMouseWheelCameraStateByDistance();
        if (leanActive && rig.lerpState->leanEnabled) {
            rig.removeMainCameraPivotFromLeanPivot();
            rig.setLeanState();
        } else if (leanActive) rig.disableLean();
    }
    if (rig.useEventsOnCameraStateChange)
        if (const auto e = firstNamed(rig.cameraStateEventInfoList, stateName)) e->eventOnCameraStart();
    if (!rig.lerpState || !rig.mainCamera || rig.isOnFixedView()) return;
    // Equal values are not enough to stop here: a running change may just be passing 60 on its way
    // to 40, and must be replaced to stay at 60.
    if (rig.mainCamera->fieldOfView == rig.lerpState->initialFovValue && !rig.fieldOfViewChanging) return;
    if (rig.isUsingZoom()) rig.setZoom(false);
    else rig.setMainCameraFov(rig.lerpState->initialFovValue, rig.lerpState->fovTransitionSpeed);
}

void playerCamera::setCameraStateOnlyOnThirdPerson(const std::string& stateName) {
    if (!firstPersonActive && isCameraTypeFree()) setCameraState(stateName);
}

void playerCamera::resetCurrentCameraStateAtOnce() {
    if (currentState && lerpState) currentState->assignCameraStateValues(*lerpState, 0);
}

void playerCamera::slerpCameraState(shared<cameraStateInfo> state, shared<cameraStateInfo> target, float fraction) {
    if (state && target) state->assignCameraStateValues(*target, fraction);
}

void playerCamera::configureCurrentLerpState(vector3 pivotOffset, vector3 cameraOffset) {
    lerpState->pivotPositionOffset = pivotOffset;
    lerpState->camPositionOffset = cameraOffset;
}

void playerCamera::configureCameraAndPivotPositionAtOnce() {
    pivotCameraTransform->setLocalPosition(currentState->pivotPositionOffset);
    mainCameraTransform->setLocalPosition(currentState->camPositionOffset);
}

void playerCamera::internals::snapToState() {
    // The values must arrive in currentState first, since the next call places pivot and camera
    // from there.
    rig.resetCurrentCameraStateAtOnce();
    rig.configureCameraAndPivotPositionAtOnce();
}

// Uses the goal, not the gliding currentState, so the holder can be ahead of a transition that is
// still running.
void playerCamera::resetMainCameraTransformLocalPosition() { mainCameraTransform->setLocalPosition(lerpState->camPositionOffset); }

void playerCamera::resetPivotCameraTransformLocalPosition() { pivotCameraTransform->setLocalPosition(lerpState->pivotPositionOffset); }

void playerCamera::updateCameraStateValuesOnEditor(int stateIndex) {
    if (stateIndex >= 0 && stateIndex < static_cast<int>(playerCameraStates.size()))
        lerpState = std::make_shared<cameraStateInfo>(*playerCameraStates[stateIndex]);
}
