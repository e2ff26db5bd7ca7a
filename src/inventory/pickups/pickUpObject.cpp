#include "inventory/pickups/pickUpObject.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/pickups/pickupType.h"
#include "melee/grab/grabbedObjectState.h"
#include "npc/movement/AINavMesh.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "platform/scene/layers.h"
#include "platform/scene/rules.h"
#include "vehicles/hub/vehicleHUDManager.h"

static const faults pickups[] = {
        {[](const pickUpObject& pickup) { return !pickup.mainPickupType && !pickup.object().get<pickupType>(); },
                "it gives nothing: add what it is, such as \"moneyPickup\": {}"},
        {[](const pickUpObject& pickup) {
             return std::ranges::none_of(pickup.object().allBelow<collider>(true), [](const auto& shape) { return shape->isTrigger(); });
         },
                "nobody can touch it: add \"sphereCollider\": { \"isTrigger\": true }"},
};

using components = playerComponentsManager;

void pickUpObject::setPhase(phase next) {
    currentPhase = next;
    examiningObject = next == phase::beingExamined;
    touched = next == phase::flying;
}

// Who comes

void pickUpObject::triggerEntered(ref<collider> c) { checkTriggerInfo(c); }

void pickUpObject::triggerLeft(ref<collider> c) { std::erase(playerFoundList, ref<sceneObject>(&c->object())); }

void pickUpObject::collisionEntered(const collision& hit) {
    if (hit.otherObject && hit.otherObject->layer() == layerIndexNamed("Ignore Raycast") && mainCollider) mainCollider->ignore(hit.other);
}

void pickUpObject::setFinderType(bool isPlayer, bool isVehicle, bool isCharacter) {
    finderIsPlayer = isPlayer;
    finderIsVehicle = isVehicle;
    finderIsCharacter = isCharacter;
}

bool pickUpObject::checkIfCanBePicked() const {
    if (usableByAnything || (usableByPlayer && finderIsPlayer)) return true;
    return (usableByVehicles && finderIsVehicle) || (usableByCharacters && finderIsCharacter);
}

void pickUpObject::setCurrentUser(ref<sceneObject> user) {
    if (!user || !isAvailable()) return;
    player = finder = user;
    setFinderType(true, false, false);
    pickUpsScreenInfoManager = partOf(user, &components::mainPickUpsScreenInfo);
}

void pickUpObject::checkTriggerInfo(ref<collider> col) {
    getComponents();  // what a blow made somebody drop has not started yet
    if (!isAvailable() || !col || !mainPickupType) return;
    const ref<sceneObject> enteredObject = sceneObjectDetected = &col->object();
    if ((usableByAnything || usableByPlayer) && enteredObject->hasTag("Player") && !col->isTrigger()) {
        if (!contains(playerFoundList, enteredObject)) playerFoundList.push_back(enteredObject);
        if (currentPhase == phase::beingExamined) return;  // somebody looks at it
        setCurrentUser(enteredObject);
        if (!takeWithTrigger) return;
    } else if (const auto hub = usableByAnything || usableByVehicles ? applyDamage::getVehicleHUDManager(enteredObject) : nullptr) {
        vehicleHUD = hub;
        const ref<sceneObject> driver = hub->isBeingDriven ? hub->driver() : nullptr;
        if (!driver) return;
        setFinderType(false, true, false);
        vehicle = enteredObject;
        player = driver;
        pickUpsScreenInfoManager = partOf(driver, &components::mainPickUpsScreenInfo);
    } else {
        if (!(usableByAnything || usableByCharacters) || !enteredObject->getBelow<AINavMesh>()) return;
        setFinderType(false, false, true);
        npc = enteredObject;
        player = nullptr;  // who came before gets nothing of it
    }
    inventoryAmountPicked = 0;
    if (checkIfCanBePicked()) mainPickupType->takePickupByTrigger();
}

// By the key

void pickUpObject::pickObjectByButton() {
    if (!isAvailable() || !mainPickupType) return;
    if (canBeExamined && currentPhase == phase::idle) {
        pausePickupIconState();
        return setPhase(phase::beingExamined);
    }
    if (checkIfCanBePicked()) mainPickupType->takePickupByButton();
}

void pickUpObject::cancelPickObject() {
    if (currentPhase != phase::beingExamined) return;
    resumePickupIconState();
    setPhase(phase::puttingBack);
    if (const auto adapter = object().getBelow<electronicDevice>(); adapter && adapter->usingDevice) adapter->activateDevice();
    setPhase(phase::idle);
}

// By touch: it flies to whoever has it now, unless there was no room for all of it

void pickUpObject::prepareFlightTo(const ref<sceneObject>& taker) {
    flightPrepared = true;
    wasKinematic = mainRigidbody && mainRigidbody->isKinematic();
    wasTrigger = mainCollider && mainCollider->isTrigger();
    ignoredCollider = getFrom<collider>(taker);
    if (mainCollider && ignoredCollider) mainCollider->ignore(ignoredCollider);
    if (mainCollider && !finderIsPlayer) mainCollider->setTrigger(true);
    if (mainRigidbody) mainRigidbody->setKinematic(true);
}

void pickUpObject::confirmTakePickupByTrigger() {
    finder = finderIsPlayer ? player : finderIsVehicle ? vehicle : finderIsCharacter ? npc : ref<sceneObject>();
    if (!finder) return;
    const bool isPartlyTaken = inventoryAmountPicked > 0 && amount > 0;
    if (!takeWithTrigger || !moveToPlayerOnTrigger || isPartlyTaken) return pickObject();
    checkIfGrabbed();
    prepareFlightTo(finder);
    setPhase(phase::flying);
    activatePickupMovement();
}

void pickUpObject::activatePickupMovement() { movementRoutine = activatePickupMovementRoutine(); }

/// Two seconds at most: a car may be faster.
routine pickUpObject::activatePickupMovementRoutine() {
    const double start = gameTime().time;
    for (bool hasArrived = false; !hasArrived && gameTime().time < start + 2;) {
        if (finder) pickUpTargetPosition = finder->transform.position() + finder->transform.up() * targetPositionOffset;
        transform& ownTransform = object().transform;
        ownTransform.setPosition(moveToward(ownTransform.position(), pickUpTargetPosition, 15 * frameTime()));
        hasArrived = distance(ownTransform.position(), pickUpTargetPosition) < distanceToByUsed;
        co_await nextFrame();
    }
    pickObject();
}

/// On its way it belongs to somebody already.
void pickUpObject::switchedOff() {
    if (currentPhase == phase::flying && !world().isClearing()) pickObject();
}

void pickUpObject::pickObject() {
    if (currentPhase == phase::usedUp || !mainPickupType) return;
    checkIfGrabbed();
    mainPickupType->confirmTakePickup();
    checkEventOnTaken();
}

void pickUpObject::checkIfGrabbed() {
    currentGrabbedObject = object().get<grabbedObjectState>();
    if (finderIsPlayer && currentGrabbedObject) MVX_Utils::dropObject(currentGrabbedObject->currentHolder, &object());
}

void pickUpObject::checkEventOnTaken() {
    if (useEventOnTaken) eventOnTaken();
    if (sendPickupFinder && finder) sendPickupFinderEvent(finder);
}

// For its kind

bool pickUpObject::tryToPickUpObject() {
    inventoryAmountPicked = 0;
    const auto controller = partOf(player, &components::mainPlayerController);
    playerInventoryManager = partOf(player, &components::mainInventoryManager);
    getInventoryInfo();
    if (!playerInventoryManager || !inventoryObjectManager || (controller && controller->isPlayerDriving())) return false;
    inventoryManager& inventory = *playerInventoryManager;
    const auto info = inventoryObjectManager->completeInfo();
    if (!inventory.isInventoryFull()) {
        const auto user = partOf(player, &components::mainUsingDevicesSystem);
        const bool isExamining = inventory.playerIsExaminingInventoryObject() || (user && user->isExaminingObject());
        if (!ignoreExamineObjectBeforeStoreEnabled && !isExamining && inventory.examineObjectBeforeStoreEnabled) {
            inventory.examineCurrentPickupObject(info);
            if (inventory.playerIsExaminingInventoryObject()) inventory.setCurrentPickupObject(this);
            return false;
        }
        inventoryAmountPicked = inventory.tryToPickUpObject(info);
        info->amount -= inventoryAmountPicked;
        amount = info->amount;
    }
    if (inventoryAmountPicked >= 1) inventoryObjectManager->eventOnPickObjectNewBehaviour(player);
    else inventory.showInventoryFullMessage();
    return inventoryAmountPicked >= 1;
}

void pickUpObject::playPickupSound() {
    const auto source = pickUpSound && finder ? applyDamage::getAudioSource(finder, "Pickup Object Audio Source") : nullptr;
    if (source) source->playOnce(pickUpSound);
}

void pickUpObject::showRecieveInfo(const std::string& message) {
    if (!showPickupInfoOnTaken || finderIsCharacter || !pickUpsScreenInfoManager || message.empty()) return;
    if (usePickupIconOnTaken)
        pickUpsScreenInfoManager->recieveInfo(message,
                pickupIcon || !inventoryObjectManager ? pickupIcon : inventoryObjectManager->completeInfo()->icon);
    else pickUpsScreenInfoManager->recieveInfo(message);
}

void pickUpObject::removePickupFromLevel() {
    removePickupInfo();
    setPhase(phase::usedUp);
    world().destroy(&object());
}

void pickUpObject::stayUsedUp() {
    removePickupInfo();
    setPhase(phase::usedUp);
}

void pickUpObject::leaveRest() {
    movementRoutine.stop();
    setPhase(phase::idle);
    resumePickupIconState();
    if (std::exchange(flightPrepared, false)) {
        if (mainRigidbody) mainRigidbody->setKinematic(wasKinematic);
        if (mainCollider) mainCollider->setTrigger(wasTrigger);
        if (mainCollider && ignoredCollider) mainCollider->ignore(ignoredCollider, false);
    }
    checkEventOnRemainingAmount();
}

void pickUpObject::checkEventOnRemainingAmount() {
    if (const auto user = finderIsPlayer ? partOf(player, &components::mainUsingDevicesSystem) : nullptr) user->setInteractionButtonName();
    if (useEventOnRemainingAmount) eventOnRemainingAmount();
}

// Its parts, once: by its start, or by whoever takes it in the frame in which it was dropped

ref<sphereCollider> triggerSphereOf(const sceneObject& pickup) {
    for (const auto& sphere : pickup.allBelow<sphereCollider>(true))
        if (sphere->isTrigger) return sphere;
    return {};
}

void pickUpObject::start() { getComponents(); }

void pickUpObject::assignComponents() {
    assignMissing(object(), mainRigidbody, mainPickupType);
    if (!mainSphereCollider) mainSphereCollider = triggerSphereOf(object());
    if (!mainCollider)
        for (const auto& shape : object().all<collider>())
            if (!mainCollider && shape != mainSphereCollider) mainCollider = shape;
    if (!deviceStringActionManager) deviceStringActionManager = object().getBelow<deviceStringAction>(true);
    if (!inventoryObjectManager) inventoryObjectManager = object().getBelow<inventoryObject>(true);
}

void pickUpObject::getComponents() {
    if (std::exchange(componentsInitialized, true)) return;
    if (amount == 0) amount = 1;
    assignComponents();
    setUpIcon();
    if (pickUpOption == pickUpMode::button) takeWithTrigger = false;
    if (staticPickUp) {
        if (mainRigidbody) mainRigidbody->setKinematic(true);
        if (mainSphereCollider) mainSphereCollider->setRadius(1);
    }
    getInventoryInfo();
    if (!deviceStringActionManager) return;
    if (inventoryObjectManager && deviceStringActionManager->deviceName.empty())
        deviceStringActionManager->deviceName = inventoryObjectManager->completeInfo()->Name;
    if (!takeWithTrigger) return;
    deviceStringActionManager->iconEnabled = false;
    deviceStringActionManager->object().setTag("Untagged");
}

void pickUpObject::setPickUpAmount(int amountToSet) {
    amount = amountToSet;
    getInventoryInfo();
}

void pickUpObject::setNewAmount(int newAmount) {
    amount = newAmount;
    if (inventoryObjectManager) setAmount(newAmount);
    else getInventoryInfo();
}

void pickUpObject::getInventoryInfo() {
    if (!inventoryObjectManager) inventoryObjectManager = object().getBelow<inventoryObject>(true);
    if (!inventoryObjectManager || initialAmountConfigured) return;
    initialAmountConfigured = inventoryObjectManager->completeInfo()->inventorySceneObject != nullptr;  // the catalogue may start after it
    setAmount(amount);
}

/// Boxes are opened once: from then on single pieces count. The pickup or the catalogue says how many a box holds.
void pickUpObject::setAmount(int) {
    inventoryInfo& info = *inventoryObjectManager->completeInfo();
    if (info.storeTotalAmountPerUnit && info.amountPerUnit > 0) {
        const int catalogueAmount = std::exchange(info.amountPerUnit, 0);
        amount *= std::exchange(useAmountPerUnit, false) ? amountPerUnit : catalogueAmount;
    }
    info.amount = amount;
    if (useAmountPerUnit && !info.storeTotalAmountPerUnit) info.amountPerUnit = amountPerUnit;
}

void pickUpObject::activateObjectTrigger() {
    if (mainSphereCollider) mainSphereCollider->setEnabled(true);
}

void pickUpObject::removeDeviceFromListExternalCall(ref<sceneObject> deviceSceneObject) {
    for (const auto& occupant : std::vector(playerFoundList))
        if (const auto user = partOf(occupant, &components::mainUsingDevicesSystem))
            user->removeDeviceFromListExternalCall(deviceSceneObject);
}

void pickUpObject::assignPickupElementsOnEditor() {
    assignComponents();
    if (mainPickupType) mainPickupType->mainPickupObject = this;
}

// Its icon on the players' screens

void pickUpObject::setUpIcon() {
    if (!usePickupIconOnScreen) return;
    mainPickupManager = MVX_Utils::findOrCreateManager<pickUpManager>(mainPickupManagerName);
    if (mainPickupManager) mainPickupManager->setPickUpIcon(&object(), pickupIconGeneralName, pickupIconName);
}

void pickUpObject::setIconPaused(bool state) {
    if (mainPickupManager) mainPickupManager->setPauseState(state, &object());
}

void pickUpObject::removePickupIcon() {
    if (mainPickupManager) mainPickupManager->removeTarget(&object());
}

void pickUpObject::removePickupInfo() {
    if (std::exchange(pickupIconRemoved, true)) return;
    removePickupIcon();
    const auto user = examiningObject && finderIsPlayer ? partOf(player, &components::mainUsingDevicesSystem) : nullptr;
    if (user) user->setExamineteDevicesCameraState(false, false);
}

void pickUpObject::removedFromScene() {
    if (!world().isClearing()) removePickupInfo();
}
