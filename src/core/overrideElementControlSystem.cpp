#include "core/overrideElementControlSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
#include "blocks/reparent.h"
#include "camera/overrideCameraController.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "core/objectToOverrideSystem.h"
#include "core/overrideController.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/applyDamage.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/overrideInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

void overrideElementControlSystem::created() {
    assignMissing(object(), playerControllerManager, usingDevicesManager, statesManager);
    if (!mainCamera && playerCameraManager && playerCameraManager->getMainCamera())
        mainCamera = &playerCameraManager->getMainCamera()->object().transform;
}

void overrideElementControlSystem::setPhase(phase next) {
    currentPhase = next;
    usingOverride = next == phase::steering;
    if (!isElementTaken()) currentCharacter = nullptr;
}

void overrideElementControlSystem::frame() {
    if (!startFunctionCalled) {
        if (startControllingCharacter) overrideElementControl(characterToControlAtStart);
        startFunctionCalled = true;
    }
    if (controllingVehicle && !(controlledVehicle && controlledVehicle->IKDrivingManager->isAboard(&object()))) return leaveVehicle();
    if (!isElementTaken()) return;
    if (isControlLost()) return stopOverride();
    if (!usingOverride) currentOverrideCameraController->setParentState(true);  // a thing that falls is met where it is by now
    else if (hidesPlayer && reappearsAtElement) movePlayerToElement();
}

void overrideElementControlSystem::switchedOff() {
    if (!world().isClearing()) letGo();
}

void overrideElementControlSystem::removedFromScene() { world().destroy(currentOverrideControllerSceneObject); }

// Taking

void overrideElementControlSystem::checkElementToControl(ref<transform> newRaycastPosition) {
    rayHit hit;
    if (!newRaycastPosition || !findSolid(newRaycastPosition->position(), newRaycastPosition->forward(), hit, raycastDistance, layer))
        return;
    for (const auto& found : overlapSphere(hit.point, raycastRadius, layer))
        if (found && overrideElementControl(&found->object())) return;
}

/// What is really taken when somebody aims at this; none when it may not be taken.
ref<sceneObject> overrideElementControlSystem::findTakeableElement(const ref<sceneObject>& aimedAt) const {
    if (!aimedAt) return {};
    const auto owner = applyDamage::getCharacterOrVehicle(aimedAt);
    const bool isElementItself = owner ? aimedAt->get<rigidBody>() && !applyDamage::isVehicle(owner)
                                       : aimedAt->get<rigidBody>() || aimedAt->get<overrideInputManager>();
    const auto element = isElementItself ? aimedAt : owner;
    if (!element || (useTagsToCheck && contains(allowedTagsToControl, element->tag()))) return element;
    const auto overridable = element->get<objectToOverrideSystem>();
    return overridable && overridable->canBeOverridenActive() ? overridable->getObjectToOverride() : nullptr;
}

/// Carries an element without input of its own: one inside it, one made before, or the template.
ref<overrideController> overrideElementControlSystem::findCarrierOrTemplate(const ref<sceneObject>& element) const {
    const auto around = element->getAbove<overrideController>();
    if (!element->get<rigidBody>() || (around && around->getControllerMesh() == element)) return {};  // another player has it
    if (const auto inside = element->getBelow<overrideController>(true)) return inside;
    const auto controllerObject = currentOverrideControllerSceneObject ? currentOverrideControllerSceneObject : defaultOverrideController;
    return controllerObject ? controllerObject->get<overrideController>() : nullptr;
}

/// It has a place for the camera, and nobody else looks from there. A lens that is off, as that of a security camera, is nobody's.
bool overrideElementControlSystem::hasFreeCameraPlace(const ref<overrideInputManager>& input) const {
    const auto view = input ? input->getOverrideCameraControllerManager() : nullptr;
    const auto viewTransform = view ? view->getCameraTransform() : nullptr;
    return viewTransform
            && (mainCamera->parent() == viewTransform
                    || std::ranges::none_of(viewTransform->object().allBelow<camera>(),
                            [](const auto& lens) { return lens->isEnabled(); }));
}

bool overrideElementControlSystem::canTakeControl() const {
    if (!mainCamera || !playerCameraManager || !object().isActiveInScene()) return false;
    return !playerControllerManager->isPlayerDead() && !playerControllerManager->isPlayerDriving()
            && !playerControllerManager->isCharacterUsedByAI();
}

bool overrideElementControlSystem::overrideElementControl(ref<sceneObject> objectToControl) {
    const auto element = canTakeControl() ? findTakeableElement(objectToControl) : nullptr;
    if (!element) return false;
    if (isElementTaken() && (element == currentCharacter || element == carried.element)) return true;
    if (const auto vehicle = element->get<vehicleHUDManager>()) return driveRemotely(vehicle);
    auto input = element->get<overrideInputManager>();
    auto carrierOrTemplate = input ? nullptr : findCarrierOrTemplate(element);
    if (!hasFreeCameraPlace(carrierOrTemplate ? carrierOrTemplate->overrideInput : input)) return false;

    const vector3 cameraPosition = mainCamera->position();
    const rotation cameraRotation = mainCamera->rotation();
    endOverride(false);  // of another thing; `stopOverride` would forget the ability that begins this one
    if (usingDevicesManager) usingDevicesManager->letGo();
    MVX_Utils::checkDropObject(element);  // whoever has it in his hands
    const auto actions = partOf(&object(), &playerComponentsManager::mainPlayerActionSystem);
    if (actions && reapearCloseToControllerObject) actions->stopAllActions();  // such as sitting: there is no bench where he comes back
    if (!element || currentPhase != phase::idle) return false;
    resetValues();
    const auto aimPoint = applyDamage::getPlaceToShoot(element);
    if (carrierOrTemplate) mountOnCarrier(element, carrierOrTemplate);
    currentCharacter = carrierOrTemplate ? &carried.carrier->object() : element;
    currentOverrideInputManager = input = carrierOrTemplate ? carried.carrier->overrideInput : input;
    currentOverrideCameraController = input->getOverrideCameraControllerManager();
    hidesPlayer = hidePlayerWhileControlling;
    reappearsAtElement = reapearCloseToControllerObject;
    setPhase(phase::cameraLeaving);
    pauseOrPlayPlayerComponents(true);
    attachCamera();
    mainCamera->setPose(cameraPosition, cameraRotation);
    checkCharacterMesh(true);
    showElementHealthBar(false);
    launchCameraRoutine = launchCameraToTarget(aimPoint ? aimPoint : ref<transform>(&currentCharacter->transform));
    input->setPreOverrideControlState(true);
    return true;
}

/// It keeps its speed. Its own body is only switched off: others may refer to it.
void overrideElementControlSystem::mountOnCarrier(const ref<sceneObject>& element, const ref<overrideController>& carrierOrTemplate) {
    transform& elementTransform = element->transform;
    ref<overrideController> carrier = carrierOrTemplate;
    controllerFoundOnMesh = carrierOrTemplate->object().transform.isSameOrBelow(&elementTransform);
    isDefaultController = true;
    if (!controllerFoundOnMesh && !currentOverrideControllerSceneObject) {
        currentOverrideControllerSceneObject =
                world().copy(defaultOverrideController, elementTransform.position(), elementTransform.rotation());
        carrier = currentOverrideControllerSceneObject->get<overrideController>();
    }
    carried = {element, element->get<rigidBody>(), elementTransform.parent(), carrier};
    const vector3 velocity = carried.body->velocity(), spin = carried.body->angularVelocity();
    transform& carrierTransform = carrier->object().transform;
    carrierTransform.setParent(nullptr);
    carrierTransform.setPose(elementTransform.position(), elementTransform.rotation());
    carrier->object().setActive(true);
    carried.body->setEnabled(false);
    carrier->setControllerMesh(element);
    const auto gravity = element->get<artificialObjectGravity>();
    carrier->setCurrentNormal(gravity ? -gravity->normal : vector3::up);
    if (gravity) gravity->setEnabled(false);
    carrier->mainRigidbody->setKinematic(false);
    carrier->mainRigidbody->setVelocity(velocity);
    carrier->mainRigidbody->setAngularVelocity(spin);
}

void overrideElementControlSystem::detachFromCarrier() {
    const auto [element, body, previousParent, carrier] = std::exchange(carried, {});
    const bool wasBelowElement = std::exchange(controllerFoundOnMesh, false);
    isDefaultController = false;
    const auto carrierBody = carrier ? carrier->mainRigidbody : nullptr;
    const vector3 velocity = carrierBody ? carrierBody->velocity() : vector3(),
                  spin = carrierBody ? carrierBody->angularVelocity() : vector3();
    if (carrier) carrier->removeControllerMesh();
    if (element && previousParent && previousParent->object().isActiveInScene()) reparentKeepingSize(&element->transform, previousParent);
    if (const auto character = getFrom<playerController>(element))
        element->transform.setRotation(alignedToNormal(character->getCurrentNormal(), element->transform));
    if (carrier && wasBelowElement && element) {
        carrierBody->setKinematic(true);
        reparentKeepingSize(&carrier->object().transform, &element->transform);
    } else if (carrier) carrier->object().setActive(false);
    if (!body) return;
    if (const auto gravity = body->object().get<artificialObjectGravity>()) gravity->setEnabled(true);
    body->setEnabled(true);
    body->setVelocity(velocity);
    body->setAngularVelocity(spin);
}

/// The camera has arrived.
void overrideElementControlSystem::startOverride() {
    setPhase(phase::steering);
    if (usingDevicesManager) usingDevicesManager->clearDeviceList();
    enableOrDisableStopOverridButton(true);
    currentOverrideCameraController->setCameraActiveState(true);
    currentOverrideInputManager->overrideControlState(true, &object());
    if (useEventsOnStateChange) evenOnStateEnabled();
}

// Giving back

void overrideElementControlSystem::inputStopOverrideControl() {
    if (!playerControllerManager->isPlayerMenuActive() && !playerControllerManager->isGamePaused()) stopCurrentOverrideControl();
}

void overrideElementControlSystem::stopCurrentOverrideControl() {
    if (!usingOverride) return;
    if (!std::exchange(currentOverrideActivatedByAbility, false)) return stopOverride();
    const std::string ability = std::exchange(abilityNameUsedToActivateOverride, "");
    const auto abilities = partOf(&object(), &playerComponentsManager::mainPlayerAbilitiesSystem);
    if (ability.empty() || !abilities) return;
    abilities->inputSelectAndPressDownNewAbilityTemporally(ability, false);
    abilities->inputPressUpUseCurrentAbility();
}

bool overrideElementControlSystem::isControlLost() const {
    const auto isThere = [](const ref<sceneObject>& o) { return o && o->isActiveInScene() && !applyDamage::checkIfDead(o); };
    const bool isElementLost = isDefaultController && !isThere(carried.element);
    return !isThere(currentCharacter) || isElementLost || !currentOverrideInputManager || !currentOverrideCameraController;
}

/// Nobody sits in it, but it has him at the wheel. He leaves it as any other.
bool overrideElementControlSystem::driveRemotely(const ref<vehicleHUDManager>& vehicle) {
    const auto seats = vehicle->IKDrivingManager;
    if (vehicle == controlledVehicle) return true;
    if (!seats || vehicle->destroyed || vehicle->isBeingDriven) return false;
    endOverride(false);
    if (usingDevicesManager) usingDevicesManager->letGo();
    seats->setCanBeDrivenRemotelyState(true);
    seats->setDriverExternally(&object());
    if (!seats->isAboard(&object())) return seats->setCanBeDrivenRemotelyState(false), false;
    controlledVehicle = vehicle;
    controllingVehicle = usingOverride = true;
    hidesPlayer = hidePlayerWhileControlling;
    if (hidesPlayer) playerControllerManager->hold(playerController::held::body, this);
    if (useEventsOnStateChange) evenOnStateEnabled();
    return true;
}

void overrideElementControlSystem::leaveVehicle() {
    controllingVehicle = usingOverride = false;
    const auto vehicle = std::exchange(controlledVehicle, nullptr);
    if (vehicle) vehicle->putOut(&object());
    if (vehicle && reapearCloseToControllerObject)
        gameManager::teleport(&object(), vehicle->object().transform.position() + vehicle->up() * vehicle->vehicleRadius,
                object().transform.rotation());
    playerControllerManager->letGo(playerController::held::body, this);
    if (useEventsOnStateChange) eventOnStateDisabled();
}

/// However it ends: first the camera, then the thing, then the character; whoever is told of it may begin anew.
void overrideElementControlSystem::endOverride(bool withCameraFlight) {
    if (controllingVehicle) return leaveVehicle();
    if (currentPhase == phase::idle) return;
    if (!isElementTaken()) {
        if (!withCameraFlight) restorePlayer();
        return;
    }
    const bool wasSteering = usingOverride;
    if (wasSteering) reapearCharacter();
    showElementHealthBar(true);
    const bool isReturned = returnCamera(), fliesBack = isReturned && withCameraFlight && usesCameraFlight();
    if (isReturned && !fliesBack) mainCamera->setLocalPose({}, {});
    const auto input = std::exchange(currentOverrideInputManager, nullptr);
    detachFromCarrier();
    setPhase(phase::cameraReturning);
    if (wasSteering) enableOrDisableStopOverridButton(false);
    if (fliesBack) launchCameraRoutine = launchCameraToPlayer();
    else restorePlayer();

    if (input) input->setPreOverrideControlState(false);
    if (!wasSteering) return;
    if (input) input->overrideControlState(false, nullptr);
    if (useEventsOnStateChange) eventOnStateDisabled();
    if (input && input->destroyObjectOnStopOverride) input->eventToDestroy();
}

void overrideElementControlSystem::addNewTemporalObject(ref<sceneObject> newObject) {
    if (!checkIfTemporalObjectOnList(newObject)) temporalObjectList.push_back(newObject);
}

bool overrideElementControlSystem::checkIfTemporalObjectOnList(ref<sceneObject> objectToCheck) const {
    return objectToCheck && contains(temporalObjectList, objectToCheck);
}
