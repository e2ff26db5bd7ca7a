// The camera's way to what is steered and back, and the character that it leaves behind.
#include "blocks/glide.h"
#include "blocks/on.h"
#include "blocks/riding.h"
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

/// The rig waits in its plain state.
void overrideElementControlSystem::lendCamera() {
    overrideCameraController& view = *currentOverrideCameraController;
    playerCamera& rig = *playerCameraManager;
    view.setParentState(true);
    if (view.isCameraControllerEnabled()) view.resetRotation(rig.playerCameraTransform->rotation());
    rig.lendView(this, view.getCameraTransform());
    if (rig.isUsingZoom()) rig.setZoom(false);
    rig.setLookAngleValue({});
    rig.getPivotCameraTransform()->setLocalRotation({});
    rig.resetCurrentCameraStateAtOnce();
    rig.configureCameraAndPivotPositionAtOnce();
}
/// False: somebody else has it by now.
bool overrideElementControlSystem::bringCameraHome() {
    playerCamera& rig = *playerCameraManager;
    const auto view = std::exchange(currentOverrideCameraController, nullptr);
    if (view) rig.playerCameraTransform->setRotation(view->object().transform.rotation());
    if (view) rig.playerCameraTransform->setRotation(turnedToward(playerControllerManager->getCurrentNormal(), *rig.playerCameraTransform));
    const bool comesHome = rig.returnView(this);
    if (!view) return comesHome;
    view->setCameraActiveState(false);
    view->setParentState(false);
    view->resetLocalRotationPosition();
    return comesHome;
}

/// Whether there is still something to go; the last bit, which nobody sees, takes longest.
static bool settles(transform& eye, glide& way) {
    const float share = way.share();
    eye.setLocalPose(lerp(eye.localPosition(), {}, share), slerp(eye.localRotation(), {}, share));
    return share < 1 && (length(eye.localPosition()) > 0.01f || angleBetween(eye.localRotation(), {}) > 0.2f);
}
/// It begins a frame later: the key that took the thing would leave it again.
routine overrideElementControlSystem::launchCameraToTarget(ref<transform> target) {
    const whileRunning busy(launchingCamera, launchCameraRoutine);
    const ref<transform> eye = mainCamera, place = currentOverrideCameraController->getCameraTransform();
    const float near = std::max(currentOverrideCameraController->getControllerRadius(), distance(place->position(), target->position()));
    if (isSmooth()) {
        glide way = glide::atSpeed(distance(eye->position(), target->position()), launchCameraSpeed);
        for (float share = 0; share < 1 && target && distance(eye->position(), target->position()) > near;) {
            share = way.share();
            const vector3 ahead = target->position() - eye->position();
            eye->setPose(eye->position() + ahead * share, slerp(eye->rotation(), rotation::looking(ahead, place->up()), frameTime() * cameraRotationSpeed));
            co_await nextFrame();
        }
        glide settling = glide::atSpeed(std::max(length(eye->localPosition()), 1.f), backCameraSpeed);
        while (settles(*eye, settling)) co_await nextFrame();
    }
    eye->setLocalPose({}, {});
    co_await nextFrame();
    startOverride();
}
routine overrideElementControlSystem::launchCameraToCharacter() {
    const whileRunning busy(launchingCamera, launchCameraRoutine);
    const landing way{mainCamera, mainCamera->parent()};
    if (hidden && reappears) checkCharacterMesh(false);
    glide flight = glide::atSpeed(length(mainCamera->localPosition()), hidden && reappears ? reapearCloseCameraSpeed : launchCameraSpeed);
    while (way.isOnItsWay() && settles(*mainCamera, flight)) co_await nextFrame();
    arriveHome();
}
void overrideElementControlSystem::arriveHome() {
    launchCameraRoutine.stop();
    checkCharacterMesh(false);
    setPhase(phase::idle);
    pauseOrPlayPlayerComponents(false);
    playerControllerManager->reactivateColliderIfPossible();       // what is around is noticed anew
}

// The character

void overrideElementControlSystem::pauseOrPlayPlayerComponents(bool state) {
    playerComponentsPaused = state;
    if (state) {
        borrowed.know(&playerControllerManager->object());
        borrowed.take({.restsHead = true, .restsKeys = true, .hidesAllHUD = true}, this);
    } else borrowed.giveBack();
    playerControllerManager->setOverridingElementState(state);
    if (state && statesManager) statesManager->checkPlayerStates();
    if (const auto map = disableMapOnOverride ? partOf(&object(), &playerComponentsManager::mainMapSystem) : nullptr) map->enableOrDisableMiniMap(!state);
}
/// Who looks on from outside is seen, unless he shall be hidden.
void overrideElementControlSystem::checkCharacterMesh(bool state) {
    playerController& body = *playerControllerManager;
    const bool firstPerson = body.isPlayerOnFirstPerson();
    using held = playerController::held;
    if (!hidden) body.hold({held::bodyShown}, this, state);
    else if (state) body.setCharacterMeshObjectState(false);
    else body.showBodyInOwnView(!firstPerson);
    body.checkAnimatorIsEnabled(firstPerson && !state);
    if (!hidden) return;
    body.hold({held::capsule, held::gravity, held::groundCheck}, this, state);
    body.characterMeshesListToDisableOnEvent(!state);
    if (body.weaponsManager) body.weaponsManager->enableOrDisableEnabledWeaponsMesh(!state);
}
void overrideElementControlSystem::followThing() {
    playerControllerManager->object().transform.setPosition(currentCharacter->transform.position());
    playerControllerManager->setPlayerVelocityToZero();
}
/// Above the thing, as far as there is room.
void overrideElementControlSystem::reapearCharacter() {
    if (!reappears || !currentCharacter || !currentOverrideCameraController) return;
    const overrideCameraController& view = *currentOverrideCameraController;
    playerController& body = *playerControllerManager;
    const vector3 up = view.object().transform.up(), thing = currentCharacter->transform.position();
    vector3 place;
    if (view.reapearInCertainPositionActive() && view.positionToReapear) place = view.getPositionToReapear();
    else {
        if (view.reapearInCertainPositionActive()) logWarning("there is no position to reappear at", &view);
        rayHit roof;
        const float height = body.getCharacterHeight(), above = view.getControllerRadius();
        const bool isLow = above > 0 && findSolid(thing, up, roof, above + height, body.layer);
        place = thing + up * (isLow ? std::max(roof.distance - height, 0.f) : above);
    }
    transform& own = body.object().transform;
    own.setPose(place, view.object().transform.rotation());
    own.setRotation(turnedToward(body.getCurrentNormal(), own));
    playerCameraManager->playerCameraTransform->setPosition(place);
    body.setPlayerVelocityToZero();
    if (addForceOnReapear) body.useJumpPlatform((own.up() + own.forward()) * forceOnReapear, forceMode::velocityChange);
}
void overrideElementControlSystem::enableOrDisableStopOverridButton(bool state) {
    const auto hands = partOf(&object(), &playerComponentsManager::mainPlayerInputManager);
    if (pauseManager && pauseManager->isUsingTouchControls() && hands && hands->getInputManager()) hands->getInputManager()->enableOrDisableTouchButtonByName(state, stopOverrideTouchButtonName);
}
/// The thing's own, on the screen of who steers it.
void overrideElementControlSystem::setHealthBarState(bool state) {
    if (const auto itsHealth = on<health>(isDefaultController ? carried.thing : currentCharacter)) itsHealth->setSliderVisibleStateForPlayer(&object(), state);
}
