// Menus, vehicles and AI take the camera and give it back; the player goes from one character to another.
#include "blocks/easedMove.h"
#include "blocks/named.h"
#include "blocks/reparent.h"
#include "camera/cameraCaptureSystem.h"
#include "camera/inside/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/camera.h"

// While the look is held, a request is only noted in `usableUnlessHeld`, and the camera stays
// unusable until setLookHeldState(false) passes the noted value back in here.
void playerCamera::pauseOrPlayCamera(bool state) {
    inner->usableUnlessHeld = state;
    cameraCanBeUsed = state && !inner->lookHeld;
    if (state) lastTimeCameraRotated = now();
}

// Only during a hold is `usableUnlessHeld` the value to ask for; at other times `cameraCanBeUsed`
// may have been set directly, past pauseOrPlayCamera.
bool playerCamera::canBeUsedUnlessHeld() const { return inner->lookHeld ? inner->usableUnlessHeld : cameraCanBeUsed; }

void playerCamera::setLookHeldState(bool state) {
    // A repeated hold must end here: `cameraCanBeUsed` is false by then, and saving it again would
    // leave the camera unusable after release.
    if (inner->lookHeld == state) return;
    if (state) inner->usableUnlessHeld = cameraCanBeUsed;  // what data or others have set comes back on release
    // Has to change before pauseOrPlayCamera, which reads it to decide whether the camera may be
    // used.
    inner->lookHeld = state;
    pauseOrPlayCamera(inner->usableUnlessHeld);
}

bool playerCamera::acceptsKeys() const {
    // Two separate locks: the rig's own switch, and the hold on the character's controller.
    // Without a controller only the switch counts.
    return cameraActionsInputEnabled && !(playerControllerManager && playerControllerManager->isHeld(playerController::held::cameraKeys));
}

bool playerCamera::isPausePlayerCameraViewChangeActive() const {
    return pausePlayerCameraViewChange || (playerControllerManager && playerControllerManager->isHeld(playerController::held::viewChange));
}

/// The character and its rig ride on something, a ledge that moves, or stand in the world again, upright.
void playerCamera::setPlayerAndCameraParent(ref<transform> newParent) {
    for (const ref<transform>& t : {character(), playerCameraTransform}) {
        if (!t) continue;
        attachToCarrier(t, newParent);
        // Only when set down, and only with a gravity manager, are both turned upright to the
        // current normal; on a carrier this step is left out.
        if (!newParent && gravityManager) t->setRotation(alignedToNormal(gravityManager->currentNormal, *t));
    }
    inner->carrier = newParent;
    inner->attachFixedViewPivot();
}

void playerCamera::enableOrDisableMainCamera(bool state) {
    if (mainCamera) mainCamera->setEnabled(state);
}

void playerCamera::enableOrDisableCameraAudioListener(bool state) {
    if (!mainCamera) return;
    if (const auto listener = mainCamera->object().get<soundListener>()) listener->setEnabled(state);
}

// An override: somebody else steers, and the rig goes back to its first state

void playerCamera::overrideTurretControlState(bool state) {
    // False means that AI steers, and only then is the default state's offset exchanged; true
    // leaves the offset as it is.
    usedByAI = !state;
    if (usedByAI) setOverrideCameraPosition(true);
}

void playerCamera::setOverrideCameraPosition(bool state) {
    const auto defaultState = lastNamed(playerCameraStates, defaultStateName);
    if (!defaultState) return;
    // Written into the state itself, so it outlasts this call and holds for later uses of that
    // state, until a call with the opposite value.
    defaultState->camPositionOffset = state ? inner->offsetInitialPosition : inner->cameraInitialPosition;
    setCameraState(defaultStateName);
    // Placed directly, since checkCameraPosition would otherwise ease toward the new offset over
    // several frames.
    mainCameraTransform->setLocalPosition(defaultState->camPositionOffset);
}

// Jumps to the new target without easing. With null the rig stays where it is, and followTarget
// leaves it there too.
void playerCamera::setTargetToFollow(ref<transform> newTargetToFollow) {
    targetToFollow = newTargetToFollow;
    if (targetToFollow) playerCameraTransform->setPosition(targetToFollow->position());
}

void playerCamera::setOriginalTargetToFollow() {
    if (playerControllerSceneObject) setTargetToFollow(&playerControllerSceneObject->transform);
}

// The look behind

void playerCamera::inputSetExtraCameraRotation() {
    if (acceptsKeys() && setExtraCameraRotationEnabled && isCameraTypeFree() && isControllable()) setExtraRotationToCamera();
}

void playerCamera::setExtraRotationToCamera() { inner->extraRotationRoutine = internals::setExtraRotationToCameraRoutine(*this); }

routine playerCamera::internals::setExtraRotationToCameraRoutine(playerCamera& rig) {
    const scopedFlag busy(rig.isTurningAround, rig.inner->extraRotationRoutine);
    transform &root = *rig.playerCameraTransform, &pivot = *rig.pivotCameraTransform;
    float remaining = rig.extraCameraRotationAmount;
    // Measured from where the character faces, not the camera, and taken the short way round: with
    // him at 30 degrees from the rig and an amount of 180, the 210 become -150.
    if (!rig.useCameraForwardDirection && rig.character())
        remaining = deltaAngle(0, remaining + signedAngle(root.forward(), rig.character()->forward(), root.up()));
    // The pivot eases to no rotation below, so the stored look angles have to be zero as well, or
    // they would disagree with it.
    rig.lookAngle = {};
    easedMove easing = easedMove::atSpeed(1, rig.extraCameraRotationSpeed);
    timestamp startTime;
    startTime.setToNow();
    // Each step takes a fraction of what is left, so the rest shrinks without reaching zero;
    // within one degree on both counts is enough, and four seconds end it in any case.
    while (!startTime.hasElapsed(4) && (std::fabs(remaining) > 1 || angleBetween(pivot.localRotation(), {}) > 1)) {
        // about its own up, which may itself be turning
        const float fraction = easing.nextLerpFactor(rig.getCurrentDeltaTime()), turn = remaining * fraction;
        root.turn({0, turn, 0});
        remaining -= turn;
        // The same fraction as the turn, so that levelling the view and turning round keep pace.
        pivot.setLocalRotation(slerp(pivot.localRotation(), {}, fraction));
        co_await nextFrame();
    }
    rig.inner->resetingCameraActive = false;
    rig.lastTimeCameraRotated = now();
}

// From one character to another

void playerCamera::setPreviousCharacterControl(ref<sceneObject> previousCharacter, vector3 cameraPosition, rotation cameraRotation,
        bool previousInFirstPerson) {
    // Only stored here. enableOrDisableAICamera(false) acts on these values, so they must be set
    // before it is called.
    previousCharacterControl = previousCharacter;
    previousCharacterControlCameraPosition = cameraPosition;
    previousCharacterControlCameraRotation = cameraRotation;
    previousCharacterControlInFirstPersonView = previousInFirstPerson;
}

void playerCamera::enableOrDisableAICamera(bool state) {
    enableOrDisableMainCamera(!state);
    enableOrDisableCameraAudioListener(!state);
    // Camera and listener are switched already; the rest needs a complete rig, so the request
    // waits in `pendingAICamera`.
    if (!inner->isRigComplete()) return void(inner->pendingAICamera = state);
    if (state) {
        setLookAtTargetState(false, nullptr);
        changeCameraToThirdOrFirstView(false);
        setCameraState(defaultAICameraStateName);
        return inner->snapToState();
    }
    // seen as he stands or crouches
    const auto goToThirdPerson = [this] { firstPersonActive ? changeCameraToThirdOrFirstView() : crouch(crouching); };
    // A fixed view goes first: the settings about the new character's view are then not looked at.
    if (isOnFixedView()) hold(defaultLockedCameraStateName, this);
    else if (setNewCharacterAlwaysInPreviousCharacterView) {
        if (previousCharacterControlInFirstPersonView) changeCameraToThirdOrFirstView(true);
        else goToThirdPerson();
    } else {
        // A rig still in the AI state has to leave it even if no setting asks for third person.
        // With both settings on, first person wins, as it comes last.
        if (setNewCharacterAlwaysInThirdPerson || currentStateName == defaultAICameraStateName) goToThirdPerson();
        if (setNewCharacterAlwaysInFirstPerson) changeCameraToThirdOrFirstView(true);
    }
    if (!previousCharacterControl || previousCharacterControl == playerControllerSceneObject) return;
    // Direction first: the smooth transition then ends at a view that already looks the way the
    // previous one did.
    if (adjustCameraToPreviousCharacterDirectionActive) adjustCameraToPreviousCharacter();
    if (useSmoothCameraTransitionBetweenCharacters) adjustCameraToPreviousCharacterSmoothly();
}

void playerCamera::adjustCameraToPreviousCharacter() {
    const auto previous = previousCharacterControl ? previousCharacterControl->get<playerController>() : nullptr;
    const auto previousCamera = previous ? previous->playerCameraManager : nullptr;
    if (!previousCamera || !previousCamera->playerCameraTransform || !previousCamera->pivotCameraTransform) return;
    const vector3 up = playerCameraTransform->up();  // its own: the other one may stand on a wall
    playerCameraTransform->setRotation(previousCamera->playerCameraTransform->rotation());
    playerCameraTransform->setRotation(alignedToNormal(up, *playerCameraTransform));
    pivotCameraTransform->setLocalRotation(previousCamera->pivotCameraTransform->localRotation());
    // Keeps the stored look in step with the copied pivot: a pitch read as 350 degrees becomes
    // -10. The sideways part is 0 because the root carries that turn.
    lookAngle = {0, deltaAngle(0, pivotCameraTransform->localEulerAngles().x)};
    // The smooth transition snaps the rig itself when it starts, so this is needed only without
    // it.
    if (!useSmoothCameraTransitionBetweenCharacters) inner->snapToState();
    cameraCanRotate = true;
    pauseOrPlayCamera(true);
}

void playerCamera::adjustCameraToPreviousCharacterSmoothly() {
    inner->adjustCameraCharacterSmoothlyRoutine = internals::adjustCameraToPreviousCharacterSmoothlyRoutine(*this);
}

routine playerCamera::internals::adjustCameraToPreviousCharacterSmoothlyRoutine(playerCamera& rig) {
    const scopedFlag busy(rig.isSwitchingCharacter, rig.inner->adjustCameraCharacterSmoothlyRoutine);
    // The rig takes its final place at once; only the camera object is put back to the old view
    // and eased home, so the goal moves along with the rig.
    rig.inner->snapToState();
    if (!rig.mainCamera) co_return;
    transform& eye = rig.mainCamera->object().transform;
    eye.setPose(rig.previousCharacterControlCameraPosition, rig.previousCharacterControlCameraRotation);
    // Must follow setPose, as the length to travel is read from the local position which that call
    // has just produced.
    easedMove easing = easedMove::atSpeed(length(eye.localPosition()), rig.smoothCameraTransitionBetweenCharactersSpeed);
    while (!easing.isOverdue() && (length(eye.localPosition()) > 0.01f || angleBetween(eye.localRotation(), {}) > 0.2f)) {
        const float fraction = easing.nextLerpFactor(rig.getCurrentDeltaTime());
        eye.setLocalPose(lerp(eye.localPosition(), {}, fraction), slerp(eye.localRotation(), {}, fraction));
        co_await nextFrame();
    }
    // Removes what the loop leaves, up to 0.01 in distance and 0.2 degrees, or more if the easing
    // was overdue.
    eye.setLocalPose({}, {});
    rig.lastTimeCameraRotated = now();
}

// Its cameras, and the player's interface

void playerCamera::updateCameraList() {
    // Walks over a copy, so a change to `cameraList` while a camera is switched cannot upset the
    // loop. Cameras that are off stay off.
    for (const auto& c : std::vector(cameraList)) {
        if (!c || !c->isEnabled()) continue;
        c->setEnabled(false);
        c->setEnabled(true);
    }
}

void playerCamera::setCanvasInfo(vector2 newMainCanvasSizeDelta, bool newUsingScreenSpaceCamera, bool) {
    mainCanvasSizeDelta = newMainCanvasSizeDelta;
    halfMainCanvasSizeDelta = mainCanvasSizeDelta * 0.5f;
    usingScreenSpaceCamera = newUsingScreenSpaceCamera;
}

void playerCamera::takeCapture() {
    if (mainCameraCaptureSystem) mainCameraCaptureSystem->takeCapture(mainCamera);
}
