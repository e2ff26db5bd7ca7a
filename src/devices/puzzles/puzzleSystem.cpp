#include "devices/puzzles/puzzleSystem.h"
#include "blocks/getFrom.h"
#include "blocks/lookInput.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "devices/core/deviceStringAction.h"
#include "devices/puzzles/panelHelpers.h"
#include "devices/puzzles/puzzleSystemPlayerManagement.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

void puzzleSystem::start() {
    if (resetObjectsWhenStopUse)
        for (const auto& piece : dragableElements)
            if (piece) grabableObjectsInfoList.push_back({piece, piece->transform.position(), piece->transform.rotation()});
    if (rotationPointPivot) originalRotationPointPivotRotation = rotationPointPivot->localRotation();
    if (rotationPointCamera) oriinalRotationPointCameraRotation = rotationPointCamera->localRotation();
    deviceStringActionManager = object().get<deviceStringAction>();
    mainAudioSource = object().get<soundSource>();
}

// Who uses it

void puzzleSystem::startOrStopPuzzle() { setUsing(adapterInUse().value_or(!usingPuzzle)); }

void puzzleSystem::switchedOff() {
    if (!world().isClearing()) setUsing(false);
}

void puzzleSystem::setUsing(bool isUsed) {
    if (std::exchange(usingPuzzle, isUsed) == isUsed) return;
    if (isUsed) {
        if (const auto device = deviceAdapter()) setCurrentPlayer(device->currentPlayer);
    } else {
        fingerId = -1;
        increaseHoldObjectDistance = decreaseHoldObjectDistance = mouseWheelUsedPreviously = false;
        if (rotatingObject) setRotating(false);
        lookAngle = {};
        if (rotationPointPivot) rotationPointPivot->setLocalRotation(originalRotationPointPivotRotation);
        if (rotationPointCamera) rotationPointCamera->setLocalRotation(oriinalRotationPointCameraRotation);
    }
    if (activateActionScreen && playerInput) playerInput->enableOrDisableActionScreen(actionScreenName, isUsed);
    if (useMeshTextForClues) setActiveIfPresent(meshTextSceneObject, isUsed);
    if (!isUsed && resetObjectsWhenStopUse && !puzzleSolved) resetObjects();
    if (puzzleSystemPlayerManager) puzzleSystemPlayerManager->setUsingPuzzleState(isUsed);
}

void puzzleSystem::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (!player) return;
    playerInput = partOf(player, &playerComponentsManager::mainPlayerInputManager);
    puzzleSystemPlayerManager = partOf(player, &playerComponentsManager::mainPuzzleSystemPlayerManagement);
    if (puzzleSystemPlayerManager) puzzleSystemPlayerManager->setcurrentPuzzleSystem(this);
}

void puzzleSystem::frame() {
    if (hasUseJustEnded()) setUsing(false);
    if (!usingPuzzle) return;
    if (touching && !currentGrabbedObject) dropObject();  // it is gone
    for (const touchRecord& currentTouch : std::vector(userTouches())) handleTouch(currentTouch);
    if (rotateAroundPointEnabled || rotatingObject) consumeLeftStick(user());
    if (rotateAroundPointEnabled && !rotatingObject && playerInput && acceptsInput()) orbitView();
}

// Pieces in the hand

void puzzleSystem::handleTouch(const touchRecord& currentTouch) {
    if (currentTouch.phase == touchPhase::Began && !touching) return grab(currentTouch);
    if (touching && fingerId < 0) fingerId = currentTouch.fingerId;  // kept from the use before
    if (!touching || currentTouch.fingerId != fingerId) return;
    if (currentTouch.phase == touchPhase::Ended || currentTouch.phase == touchPhase::Canceled) dropObject();
    else if (currentTouch.phase != touchPhase::Began) drag(currentTouch);
}

void puzzleSystem::grab(const touchRecord& currentTouch) {
    const auto mainCamera = userCamera();
    rayHit hit;
    if (!mainCamera) return;
    const ray pointerRay = mainCamera->screenRay(currentTouch.position);
    const bool isHit = findSolid(pointerRay.origin, pointerRay.direction, hit, maxRaycastDistance, layer);
    const auto piece = isHit ? canBeDragged(hit.object) : nullptr;
    const auto body = piece ? piece->get<rigidBody>() : nullptr;
    if (!piece || (body && body->isKinematic)) return;  // that one sits in its slot
    touching = true;
    fingerId = currentTouch.fingerId;
    currentGrabbedObject = piece;
    currentGrabbedObjectRigidbody = body;
    grabbedObjectCollider = piece->get<collider>();
    const transform& eye = mainCamera->object().transform;
    currentDistanceGrabbedObject = eye.directionToLocal(piece->transform.position() - eye.position()).z;
    if (currentGrabbedObjectRigidbody) {
        currentGrabbedObjectRigidbody->setVelocity({});
        if (freezeRotationWhenGrabbed) currentGrabbedObjectRigidbody->setFreezeRotation(true);
    }
    if (!useColliderMaterialWhileGrabbed || !grabbedObjectCollider) return;
    originalGrabbedColliderMaterial = grabbedObjectCollider->material;
    grabbedObjectCollider->setMaterial(grabbedColliderMaterial);
}

void puzzleSystem::drag(const touchRecord& currentTouch) {
    const auto mainCamera = userCamera();
    if (!mainCamera) return;
    movingObject = true;
    const vector3 nextPosition =
            mainCamera->screenToWorld({currentTouch.position.x, currentTouch.position.y, currentDistanceGrabbedObject});
    transform& pieceTransform = currentGrabbedObject->transform;
    if (currentGrabbedObjectRigidbody)
        currentGrabbedObjectRigidbody->setVelocity((nextPosition - pieceTransform.position()) * dragVelocity);
    if (rotatingObject) rotatePiece();
    else if (rotateToCameraInFixedPosition)
        pieceTransform.setRotation(slerp(pieceTransform.rotation(), rotation::looking(mainCamera->object().transform.forward()),
                1 - std::exp(-rotationSpeed * frameTime())));
    updateHoldDistance();
}

void puzzleSystem::rotatePiece() {
    if (!playerInput) return;
    const vector2 angleDelta = lookDeltaFor(playerInput->getPlayerMovementAxis(), {}, inputFrameTime()) * rotateSpeed;
    if (horizontalRotationEnabled) currentGrabbedObject->transform.turn({0, -angleDelta.x, 0});
    if (verticalRotationEnabled) currentGrabbedObject->transform.turn({angleDelta.y, 0, 0});
}

void puzzleSystem::updateHoldDistance() {
    if (mouseWheelUsedPreviously && lastTimeMouseWheelUsed.hasElapsed(0.1)) {
        increaseHoldObjectDistance = decreaseHoldObjectDistance = mouseWheelUsedPreviously = false;
        return;
    }
    currentDistanceGrabbedObject +=
            static_cast<float>(increaseHoldObjectDistance - decreaseHoldObjectDistance) * inputFrameTime() * changeHoldDistanceSpeed;
}

void puzzleSystem::dropObject() {
    resetObjectRotationRoutine.stop();
    if (currentGrabbedObjectRigidbody) currentGrabbedObjectRigidbody->setFreezeRotation(false);
    if (useColliderMaterialWhileGrabbed && grabbedObjectCollider) grabbedObjectCollider->setMaterial(originalGrabbedColliderMaterial);
    touching = movingObject = rotatingObject = increaseHoldObjectDistance = decreaseHoldObjectDistance = false;
    fingerId = -1;
    currentGrabbedObject = nullptr;
    currentGrabbedObjectRigidbody = nullptr;
    grabbedObjectCollider = nullptr;
}

void puzzleSystem::checkIfObjectGrabbed(ref<sceneObject> objectToCheck) {
    if (objectToCheck && objectToCheck == currentGrabbedObject) dropObject();
}

ref<sceneObject> puzzleSystem::canBeDragged(ref<sceneObject> objectToCheck) const {
    if (!objectToCheck || contains(dragableElements, objectToCheck)) return objectToCheck;
    for (const auto& piece : dragableElements)
        if (piece && objectToCheck->transform.isSameOrBelow(&piece->transform)) return piece;
    return nullptr;
}

// The view

/// Kept within its limits, or going round and round.
static float limitedAngle(float angle, bool isLimited, vector2 limits) {
    return isLimited ? clamp(angle, limits.x, limits.y) : std::fabs(angle) > 360 ? 0 : angle;
}

void puzzleSystem::orbitView() {
    const vector2 angleDelta = lookDeltaFor(playerInput->getPlayerMovementAxis(), {}, inputFrameTime()) * rotateAroundPointSpeed;
    lookAngle.x = limitedAngle(lookAngle.x - angleDelta.x, useHorizontalRotationLimit, horizontalRotationLimit);
    lookAngle.y = limitedAngle(lookAngle.y + angleDelta.y, useVerticalRotationLimit, verticalRotationLimit);
    if (rotationPointPivot) rotationPointPivot->setLocalEulerAngles({0, lookAngle.x, 0});
    if (rotationPointCamera) rotationPointCamera->setLocalEulerAngles({lookAngle.y, 0, 0});
}

// Where pieces belong

const puzzleSystem::grabableObjectsInfo* puzzleSystem::originalPoseOf(const ref<sceneObject>& piece) const {
    for (const auto& info : grabableObjectsInfoList)
        if (info.grabableSceneObject == piece) return &info;
    return nullptr;
}

/// At rest, and loose again.
void puzzleSystem::placeMotionless(const ref<sceneObject>& piece, vector3 position, rotation orientation) {
    const auto body = piece->get<rigidBody>();
    if (body) body->setKinematic(true);
    piece->transform.setPose(position, orientation);
    if (body) body->setKinematic(false);
}

void puzzleSystem::triggerLeft(ref<collider> col) {
    const auto currentDragableElement = respawnDragableElements && respawnPosition ? canBeDragged(&col->object()) : nullptr;
    if (!currentDragableElement) return;
    checkIfObjectGrabbed(currentDragableElement);
    const auto originalPose = originalPoseOf(currentDragableElement);
    const transform& pieceTransform = currentDragableElement->transform;
    if (!respawnDragableElementsInOriginalPosition)
        placeMotionless(currentDragableElement, respawnPosition->position(), respawnPosition->rotation());
    else if (originalPose) placeMotionless(currentDragableElement, originalPose->originalPosition, originalPose->originalRotation);
    else placeMotionless(currentDragableElement, pieceTransform.position(), pieceTransform.rotation());
}

void puzzleSystem::resetObjects() {
    for (const auto& info : grabableObjectsInfoList)
        if (info.grabableSceneObject) placeMotionless(info.grabableSceneObject, info.originalPosition, info.originalRotation);
    currentNumberObjectsPlaced = 0;
    if (useEventOnResetPuzzle) resetPuzzleEvent();
}

// Solved

void puzzleSystem::increaseNumberObjectsPlaced() {
    if (++currentNumberObjectsPlaced == numberObjectsToPlace) solvePuzzle();
}

void puzzleSystem::solvePuzzle() {
    if (std::exchange(puzzleSolved, true)) return;
    if (disableObjectActionAfterResolve) {
        if (deviceStringActionManager) deviceStringActionManager->showIcon = false;
        removeDeviceFromList();
        afterSolvingRoutine = leaveAfterSolving();
    }
    if (usePuzzleSolvedSound) playSound(puzzleSolvedSound);
    puzzleSolvedEvent();
}

/// The event comes in any case; only who is still at it leaves.
routine puzzleSystem::leaveAfterSolving() {
    leaveDeviceLater(waitDelayToStopUsePuzzleAfterResolve);
    co_await seconds(waitDelayToStopUsePuzzleAfterResolve);
    if (useEventAfterResolveDelay) eventAfterResolveDelay();
}

void puzzleSystem::removeDeviceFromList() {
    if (const auto device = deviceAdapter()) device->removeDeviceFromListExternalCall();
}

void puzzleSystem::playSound(ref<soundClip> soundEffect) {
    if (!mainAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->playOnce(soundEffect);
}

// Keys

void puzzleSystem::setRotating(bool state) {
    rotatingObject = state;
    if (currentGrabbedObjectRigidbody) currentGrabbedObjectRigidbody->setFreezeRotation(state || freezeRotationWhenGrabbed);
}

void puzzleSystem::inputSetRotateObjectState(bool state) {
    if (usingPuzzle && objectCanBeRotated && currentGrabbedObjectRigidbody) setRotating(state);
}

void puzzleSystem::inputIncreaseObjectHolDistanceByButton(bool state) {
    if (usingPuzzle && movingObject) increaseHoldObjectDistance = state;
}

void puzzleSystem::inputDecreaseObjectHolDistanceByButton(bool state) {
    if (usingPuzzle && movingObject) decreaseHoldObjectDistance = state;
}

void puzzleSystem::inputSetObjectHolDistanceByMouseWheel(bool state) {
    if (!usingPuzzle || !movingObject) return;
    lastTimeMouseWheelUsed.setToNow();
    (state ? increaseHoldObjectDistance : decreaseHoldObjectDistance) = true;
    mouseWheelUsedPreviously = true;
}

void puzzleSystem::inputResetPuzzle() {
    if (!usingPuzzle || !canResetObjectsWhileUsing || puzzleSolved) return;
    touching ? resetCurrentObjectRotation() : resetObjects();
}

void puzzleSystem::resetCurrentObjectRotation() {
    if (!currentGrabbedObject) return;
    const auto originalPose = originalPoseOf(currentGrabbedObject);
    resetObjectRotationRoutine = rotateBack(originalPose ? originalPose->originalRotation : rotation::identity);
}

routine puzzleSystem::rotateBack(rotation targetRotation) {
    const ref<transform> pieceTransform = &currentGrabbedObject->transform;
    for (float elapsed = 0; pieceTransform && (pieceTransform->rotation() != targetRotation || elapsed < 3); elapsed += frameTime()) {
        pieceTransform->setRotation(slerp(pieceTransform->rotation(), targetRotation, 1 - std::exp(-rotateSpeed * frameTime())));
        co_await nextFrame();
    }
}
