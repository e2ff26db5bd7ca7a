#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/useInventoryObject.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Using and leaving. Most things do something and are done; some keep who uses them, until they are used again or let go by
// themselves. Starting may be refused, leaving never.

bool usingDevicesSystem::isUsing(const ref<sceneObject>& device) const {
    return device && device == startedDevice && playerControllerManager->isUsingDevice();
}

/// Whoever drives is kept by the vehicle.
ref<sceneObject> usingDevicesSystem::vehicleOrDeviceInUse() const {
    if (driving) return currentVehicle;
    return isUsing(startedDevice) ? startedDevice : nullptr;
}

ref<sceneObject> usingDevicesSystem::interactionTarget() const {
    if (driving || isUsing(startedDevice)) return vehicleOrDeviceInUse();
    return secondaryDeviceFound && currentRaycastFoundObject ? currentRaycastFoundObject : objectToUse;
}

bool usingDevicesSystem::canUse(const ref<sceneObject>& device) const {
    const auto usedDevice = vehicleOrDeviceInUse();
    const bool isBusyElsewhere = playerControllerManager->isPlayerMenuActive() || playerControllerManager->isOverridingElement();
    const bool canStart = canUseDevices && playerControllerManager->canPlayerRagdollMove() && (usedDevice || !isBusyElsewhere);
    return device && (canStart || device == usedDevice);
}

void usingDevicesSystem::useDevice() {
    if (const auto device = interactionTarget(); canUse(device)) toggleUse(device);
}

void usingDevicesSystem::useCurrentDevice(ref<sceneObject> currentObjectToUse) {
    if (!canUse(currentObjectToUse)) return;
    if (!vehicleOrDeviceInUse()) chooseExplicitly(currentObjectToUse);
    toggleUse(currentObjectToUse);
}

/// Even one out of reach. For a player a later step chooses anew.
void usingDevicesSystem::chooseExplicitly(const ref<sceneObject>& device) {
    const int index = indexInList(device);
    chooseDevice(index < 0 ? nullptr : deviceList[index]);
    objectToUse = device;
}

void usingDevicesSystem::letGo() {
    const auto device = vehicleOrDeviceInUse();
    if (!device || !playerControllerManager->isUsingDevice()) return;
    if (const auto vehicle = device->get<vehicleHUDManager>()) {
        vehicle->putOut(&object());
        return updateUseState();
    }
    const auto adapter = device->get<electronicDevice>();
    if (adapter && adapter->useFreeInteraction) adapter->setDeviceState(false);  // another use would go on with it
    else toggleUse(device);
    updateUseState();
}

/// Fire, gas and hunger leave him at it: he may be there to end them.
void usingDevicesSystem::leaveViewOfDevice(ref<sceneObject> attacker) {
    const auto device = vehicleOrDeviceInUse();
    const auto adapter = device ? device->get<electronicDevice>() : nullptr;
    if (adapter && adapter->useMoveCameraToDevice && attacker != &object() && applyDamage::isCharacter(attacker)) letGo();
}

/// In the messages anything may happen: the thing vanishes, the character dies, is switched off, or is gone.
void usingDevicesSystem::toggleUse(ref<sceneObject> device) {
    const ref<component> self = this;
    lastUseFrame = gameTime().frame;
    updateUseState();
    const auto adapter = device->get<electronicDevice>();
    const bool wasOn = adapter && adapter->usingDevice;
    if (const auto vehicle = device->get<vehicleHUDManager>()) {
        currentVehicle = device;
        vehicle->setCurrentPassenger(&object());
    }
    lastFinishedDevice = lastChosenDevice = nullptr;
    {
        const deviceStartScope scope(this, device);
        sendUseMessages(device);
    }
    if (!self) return;

    updateUseState();
    if (!device) return;
    const bool hasResponded = !adapter || adapter->usingDevice != wasOn;
    const auto label = device->get<deviceStringAction>();
    if (hasResponded && device != lastFinishedDevice && !isUsing(device)) setLabelInUse(device, label && !label->usingDevice);
    if (!isUsing(device)) lastFinishedDevice = device;
    checkIfRemoveDeviceFromList();
    if (device && !device->get<useInventoryObject>()) applyPressSettings(device);
}

usingDevicesSystem::deviceStartScope::deviceStartScope(const ref<usingDevicesSystem>& userSystem, const ref<sceneObject>& device)
    : user(userSystem) {
    if (!user) return;
    user->updateUseState();
    previousDevice = user->startedDevice;
    if (!user->playerControllerManager->isUsingDevice()) user->startedDevice = device;
}

usingDevicesSystem::deviceStartScope::~deviceStartScope() {
    if (!user || user->usingDevicePreviously) return;
    const auto device = user->startedDevice;
    if (!user->isUsing(device)) {
        user->startedDevice = previousDevice;
        return;
    }
    user->usingDevicePreviously = true;
    if (device != user->objectToUse && device != user->currentRaycastFoundObject) user->chooseExplicitly(device);  // it began by itself
    user->setLabelInUse(device, true);
}

void usingDevicesSystem::sendUseMessages(const ref<sceneObject>& device) {
    const std::string functionName = useDeviceFunctionName;
    device->send(setCurrentUserOnDeviceFunctionName, ref<sceneObject>(&object()));
    if (device) device->send(functionName);
}

/// It may have ended without the character: by a panel, an event, or because the thing is gone.
void usingDevicesSystem::updateUseState() {
    if (isUsing(startedDevice)) usingDevicePreviously = true;
    if (!usingDevicePreviously) return;
    if (!driving && !(startedDevice && startedDevice->isActiveInScene())) playerControllerManager->setUsingDeviceState(false);
    if (playerControllerManager->isUsingDevice()) return;
    const auto device = lastFinishedDevice = std::exchange(startedDevice, nullptr);
    usingDevicePreviously = false;
    if (device) setLabelInUse(device, false);
    playerControllerManager->reactivateColliderIfPossible();  // what is around is noticed anew
}

void usingDevicesSystem::setLabelInUse(const ref<sceneObject>& device, bool inUse) {
    updateHighlight();
    const auto label = device->get<deviceStringAction>();
    if (!label) return;
    label->checkSetUsingDeviceState(inUse);
    if (label->usingDevice ? label->hideIconOnUseDevice : label->showIconOnStopUseDevice) iconButtonCanBeShown = !label->usingDevice;
}

void usingDevicesSystem::applyPressSettings(const ref<sceneObject>& device) {
    const auto label = device->get<deviceStringAction>();
    if (device != currentRaycastFoundObject) deviceStringManager = label;
    if (label && label->disableIconOnPress) return removeUnlessDriven(device);
    if (label && label->hideIconOnPress) iconButtonCanBeShown = false;
    if (label && label->reloadDeviceActionOnPress) checkDeviceName();
    setInteractionButtonName();
}

/// After its own use, and once the collider has met all around it again: otherwise it would be listed anew.
void usingDevicesSystem::checkIfRemoveDeviceFromList() {
    if (!objectToRemoveAferStopUse || objectToRemoveAferStopUse != lastFinishedDevice || isUsing(startedDevice)
            || !mainCollider->hasBeenSimulated())
        return;
    removeDeviceFromList(std::exchange(objectToRemoveAferStopUse, nullptr));
    updateClosestDeviceList();
}

void usingDevicesSystem::takePickupsAround() {
    if (!canUseDevices || !playerControllerManager->canPlayerRagdollMove()) return;
    for (const auto& device : std::vector(deviceSceneObjectList)) {
        const auto pickup = device ? device->getAbove<pickUpObject>() : nullptr;
        if (!pickup) continue;
        const bool previousValue = std::exchange(pickup->ignoreExamineObjectBeforeStoreEnabled, true);
        sendUseMessages(device);
        if (pickup) pickup->ignoreExamineObjectBeforeStoreEnabled = previousValue;
    }
    updateClosestDeviceList();
}
