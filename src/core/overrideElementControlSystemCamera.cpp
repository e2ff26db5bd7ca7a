// The camera's way to what is steered and back, and the character that it leaves behind.
#include "blocks/easedMove.h"
#include "blocks/getFrom.h"
#include "blocks/reparent.h"
#include "camera/overrideCameraController.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "platform/physics/queries.h"
#include "ui/menuPause.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/map/mapSystem.h"

/// The player's camera rig waits in its default state.
void overrideElementControlSystem::attachCamera() {
    overrideCameraController& view = *currentOverrideCameraController;
    playerCamera& rig = *playerCameraManager;
    view.setParentState(true);
    if (view.isCameraControllerEnabled()) view.resetRotation(rig.playerCameraTransform->rotation());
    rig.lendCamera(this, view.getCameraTransform());
    if (rig.isUsingZoom()) rig.setZoom(false);
    rig.setLookAngleValue({});
    rig.getPivotCameraTransform()->setLocalRotation({});
    rig.resetCurrentCameraStateAtOnce();
    rig.configureCameraAndPivotPositionAtOnce();
}

/// False: somebody else has it by now.
bool overrideElementControlSystem::returnCamera() {
    playerCamera& rig = *playerCameraManager;
    const auto view = std::exchange(currentOverrideCameraController, nullptr);
    if (view) rig.playerCameraTransform->setRotation(view->object().transform.rotation());
    if (view)
        rig.playerCameraTransform->setRotation(alignedToNormal(playerControllerManager->getCurrentNormal(), *rig.playerCameraTransform));
    const bool isReturned = rig.returnCamera(this);
    if (!view) return isReturned;
    view->setCameraActiveState(false);
    view->setParentState(false);
    view->resetLocalRotationPosition();
    return isReturned;
}

/// True until it is there, or nearly.
static bool keepEasingToParent(transform& cameraTransform, easedMove& easing) {
    const float fraction = easing.nextLerpFactor();
    cameraTransform.setLocalPose(lerp(cameraTransform.localPosition(), {}, fraction), slerp(cameraTransform.localRotation(), {}, fraction));
    return fraction < 1 && (length(cameraTransform.localPosition()) > 0.01f || angleBetween(cameraTransform.localRotation(), {}) > 0.2f);
}

/// It begins a frame later: the key that took the thing would leave it again.
routine overrideElementControlSystem::launchCameraToTarget(ref<transform> target) {
    const scopedFlag busy(launchingCamera, launchCameraRoutine);
    const ref<transform> cameraTransform = mainCamera, viewTransform = currentOverrideCameraController->getCameraTransform();
    const float arrivalDistance =
            std::max(currentOverrideCameraController->getControllerRadius(), distance(viewTransform->position(), target->position()));
    if (usesCameraFlight()) {
        easedMove easing = easedMove::atSpeed(distance(cameraTransform->position(), target->position()), launchCameraSpeed);
        for (float fraction = 0; fraction < 1 && target && distance(cameraTransform->position(), target->position()) > arrivalDistance;) {
            fraction = easing.nextLerpFactor();
            const vector3 toTarget = target->position() - cameraTransform->position();
            cameraTransform->setPose(cameraTransform->position() + toTarget * fraction,
                    slerp(cameraTransform->rotation(), rotation::looking(toTarget, viewTransform->up()),
                            frameTime() * cameraRotationSpeed));
            co_await nextFrame();
        }
        easedMove finalEasing = easedMove::atSpeed(std::max(length(cameraTransform->localPosition()), 1.f), backCameraSpeed);
        while (keepEasingToParent(*cameraTransform, finalEasing)) co_await nextFrame();
    }
    cameraTransform->setLocalPose({}, {});
    co_await nextFrame();
    startOverride();
}

routine overrideElementControlSystem::launchCameraToPlayer() {
    const scopedFlag busy(launchingCamera, launchCameraRoutine);
    const snapOnScopeExit cameraSnap{mainCamera, mainCamera->parent()};
    if (hidesPlayer && reappearsAtElement) checkCharacterMesh(false);
    easedMove easing = easedMove::atSpeed(length(mainCamera->localPosition()),
            hidesPlayer && reappearsAtElement ? reapearCloseCameraSpeed : launchCameraSpeed);
    while (cameraSnap.isStillAttached() && keepEasingToParent(*mainCamera, easing)) co_await nextFrame();
    restorePlayer();
}

void overrideElementControlSystem::restorePlayer() {
    launchCameraRoutine.stop();
    checkCharacterMesh(false);
    setPhase(phase::idle);
    pauseOrPlayPlayerComponents(false);
    playerControllerManager->reactivateColliderIfPossible();  // what is around is noticed anew
}

// The character

void overrideElementControlSystem::pauseOrPlayPlayerComponents(bool pauses) {
    playerComponentsPaused = pauses;
    if (pauses) {
        borrowed.setPlayer(&playerControllerManager->object());
        borrowed.borrow({.stopsHeadTracking = true, .blocksActionKeys = true, .hidesAllHUD = true}, this);
    } else borrowed.release();
    playerControllerManager->setOverridingElementState(pauses);
    if (pauses && statesManager) statesManager->checkPlayerStates();
    if (const auto map = disableMapOnOverride ? partOf(&object(), &playerComponentsManager::mainMapSystem) : nullptr)
        map->enableOrDisableMiniMap(!pauses);
}

/// True while he steers a thing: he is seen from outside then, or hidden if that is set.
void overrideElementControlSystem::checkCharacterMesh(bool steers) {
    playerController& controller = *playerControllerManager;
    const bool firstPerson = controller.isPlayerOnFirstPerson();
    using held = playerController::held;
    if (!hidesPlayer) controller.hold({held::bodyShown}, this, steers);
    else if (steers) controller.setCharacterMeshObjectState(false);
    else controller.showBodyInOwnView(!firstPerson);
    controller.checkAnimatorIsEnabled(firstPerson && !steers);
    if (!hidesPlayer) return;
    if (steers) controller.setPlayerVelocityToZero();  // nothing would stop him
    controller.hold({held::capsule, held::gravity, held::groundCheck}, this, steers);
    controller.characterMeshesListToDisableOnEvent(!steers);
    if (controller.weaponsManager) controller.weaponsManager->enableOrDisableEnabledWeaponsMesh(!steers);
}

void overrideElementControlSystem::movePlayerToElement() {
    playerControllerManager->object().transform.setPosition(currentCharacter->transform.position());
    playerControllerManager->setPlayerVelocityToZero();
}

/// Above the thing, as far as there is room.
void overrideElementControlSystem::reapearCharacter() {
    if (!reappearsAtElement || !currentCharacter || !currentOverrideCameraController) return;
    const overrideCameraController& view = *currentOverrideCameraController;
    playerController& controller = *playerControllerManager;
    const vector3 up = view.object().transform.up(), origin = currentCharacter->transform.position();
    vector3 position;
    if (view.reapearInCertainPositionActive() && view.positionToReapear) position = view.getPositionToReapear();
    else {
        if (view.reapearInCertainPositionActive()) logWarning("there is no position to reappear at", &view);
        rayHit roof;
        const float height = controller.getCharacterHeight(), elementRadius = view.getControllerRadius();
        const bool isRoofLow = elementRadius > 0 && findSolid(origin, up, roof, elementRadius + height, controller.layer);
        position = origin + up * (isRoofLow ? std::max(roof.distance - height, 0.f) : elementRadius);
    }
    transform& playerTransform = controller.object().transform;
    playerTransform.setPose(position, view.object().transform.rotation());
    playerTransform.setRotation(alignedToNormal(controller.getCurrentNormal(), playerTransform));
    playerCameraManager->playerCameraTransform->setPosition(position);
    controller.setPlayerVelocityToZero();
    controller.checkIfActivateCrouchState();
    if (addForceOnReapear)
        controller.useJumpPlatform((playerTransform.up() + playerTransform.forward()) * forceOnReapear, forceMode::velocityChange);
}

void overrideElementControlSystem::enableOrDisableStopOverridButton(bool state) {
    const auto input = partOf(&object(), &playerComponentsManager::mainPlayerInputManager);
    if (pauseManager && pauseManager->isUsingTouchControls() && input && input->getInputManager())
        input->getInputManager()->enableOrDisableTouchButtonByName(state, stopOverrideTouchButtonName);
}

/// The thing's own, on the screen of who steers it.
void overrideElementControlSystem::showElementHealthBar(bool state) {
    if (const auto itsHealth = getFrom<health>(isDefaultController ? carried.element : currentCharacter))
        itsHealth->setSliderVisibleStateForPlayer(&object(), state);
}
