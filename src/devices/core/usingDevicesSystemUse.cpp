#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/useInventoryObject.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Using and leaving. Most things do something and are done; some keep who uses them, until they are used again or let go by
// themselves. Starting may be refused, leaving never.

bool usingDevicesSystem::isUsing(const ref<sceneObject>& thing) const { return thing && thing == thingInUse && playerControllerManager->isUsingDevice(); }
/// Whoever drives is kept by the vehicle.
ref<sceneObject> usingDevicesSystem::keeper() const {
    if (driving) return currentVehicle;
    return isUsing(thingInUse) ? thingInUse : nullptr;
}
ref<sceneObject> usingDevicesSystem::target() const {
    if (driving || isUsing(thingInUse)) return keeper();
    return secondaryDeviceFound && currentRaycastFoundObject ? currentRaycastFoundObject : objectToUse;
}
bool usingDevicesSystem::canUse(const ref<sceneObject>& thing) const {
    const auto kept = keeper();
    const bool canStart = canUseDevices && playerControllerManager->canPlayerRagdollMove() && (kept || !playerControllerManager->isPlayerMenuActive());
    return thing && (canStart || thing == kept);
}
void usingDevicesSystem::useDevice() { if (const auto thing = target(); canUse(thing)) use(thing); }
void usingDevicesSystem::useCurrentDevice(ref<sceneObject> currentObjectToUse) {
    if (!canUse(currentObjectToUse)) return;
    if (!keeper()) chooseNamed(currentObjectToUse);
    use(currentObjectToUse);
}
/// Also from afar, for this once; who is led by the game keeps it.
void usingDevicesSystem::chooseNamed(const ref<sceneObject>& thing) {
    const int place = placeInList(thing);
    choose(place < 0 ? nullptr : deviceList[place]);
    objectToUse = thing;
}
void usingDevicesSystem::letGo() {
    const auto thing = keeper();
    if (!thing || !playerControllerManager->isUsingDevice()) return;
    if (const auto vehicle = thing->get<vehicleHUDManager>()) {
        vehicle->putOut(&object());
        return checkIfUseIsOver();
    }
    const auto adapter = thing->get<electronicDevice>();
    if (adapter && adapter->useFreeInteraction) adapter->setDeviceState(false);    // another use would go on with it
    else use(thing);
    checkIfUseIsOver();
}
/// Fire, gas and hunger leave him at it: he may be there to end them.
void usingDevicesSystem::leaveViewOfDevice(ref<sceneObject> attacker) {
    const auto thing = keeper();
    const auto adapter = thing ? thing->get<electronicDevice>() : nullptr;
    if (adapter && adapter->useMoveCameraToDevice && attacker != &object() && applyDamage::isCharacter(attacker)) letGo();
}

/// In the messages anything may happen: the thing vanishes, the character dies, is switched off, or is gone.
void usingDevicesSystem::use(ref<sceneObject> thing) {
    const ref<component> self = this;
    lastUse = gameTime().frame;
    checkIfUseIsOver();
    const auto adapter = thing->get<electronicDevice>();
    const bool wasOn = adapter && adapter->usingDevice;
    if (const auto vehicle = thing->get<vehicleHUDManager>()) {
        currentVehicle = thing;
        vehicle->setCurrentPassenger(&object());
    }
    thingLeft = lastChosen = nullptr;
    {
        const answering now(this, thing);
        tell(thing);
    }
    if (!self) return;

    checkIfUseIsOver();
    if (!thing) return;
    const bool hasAnswered = !adapter || adapter->usingDevice != wasOn;
    const auto label = thing->get<deviceStringAction>();
    if (hasAnswered && thing != thingLeft && !isUsing(thing)) showUse(thing, label && !label->usingDevice);
    if (!isUsing(thing)) thingLeft = thing;
    checkIfRemoveDeviceFromList();
    if (thing && !thing->get<useInventoryObject>()) showPress(thing);
}
usingDevicesSystem::answering::answering(const ref<usingDevicesSystem>& by, const ref<sceneObject>& thing) : user(by) {
    if (!user) return;
    user->checkIfUseIsOver();
    before = user->thingInUse;
    if (!user->playerControllerManager->isUsingDevice()) user->thingInUse = thing;
}
usingDevicesSystem::answering::~answering() {
    if (!user || user->usingDevicePreviously) return;
    const auto thing = user->thingInUse;
    if (!user->isUsing(thing)) {
        user->thingInUse = before;
        return;
    }
    user->usingDevicePreviously = true;
    if (thing != user->objectToUse && thing != user->currentRaycastFoundObject) user->chooseNamed(thing);      // it began by itself
    user->showUse(thing, true);
}
void usingDevicesSystem::tell(const ref<sceneObject>& thing) {
    const std::string use = useDeviceFunctionName;
    thing->send(setCurrentUserOnDeviceFunctionName, ref<sceneObject>(&object()));
    if (thing) thing->send(use);
}
/// It may have ended without the character: by a panel, an event, or because the thing is gone.
void usingDevicesSystem::checkIfUseIsOver() {
    if (isUsing(thingInUse)) usingDevicePreviously = true;
    if (!usingDevicePreviously) return;
    if (!driving && !(thingInUse && thingInUse->isActiveInScene())) playerControllerManager->setUsingDeviceState(false);
    if (playerControllerManager->isUsingDevice()) return;
    const auto thing = thingLeft = std::exchange(thingInUse, nullptr);
    usingDevicePreviously = false;
    if (thing) showUse(thing, false);
    playerControllerManager->reactivateColliderIfPossible();   // what is around is noticed anew
}
void usingDevicesSystem::showUse(const ref<sceneObject>& thing, bool inUse) {
    settleHighlight();
    const auto label = thing->get<deviceStringAction>();
    if (!label) return;
    label->checkSetUsingDeviceState(inUse);
    if (label->usingDevice ? label->hideIconOnUseDevice : label->showIconOnStopUseDevice) iconButtonCanBeShown = !label->usingDevice;
}
void usingDevicesSystem::showPress(const ref<sceneObject>& thing) {
    const auto label = thing->get<deviceStringAction>();
    if (thing != currentRaycastFoundObject) deviceStringManager = label;
    if (label && label->disableIconOnPress) return leave(thing);
    if (label && label->hideIconOnPress) iconButtonCanBeShown = false;
    if (label && label->reloadDeviceActionOnPress) checkDeviceName();
    setInteractionButtonName();
}
/// After its own use, and not before all around has been noticed anew: it would come back.
void usingDevicesSystem::checkIfRemoveDeviceFromList() {
    if (!objectToRemoveAferStopUse || objectToRemoveAferStopUse != thingLeft || isUsing(thingInUse) || !mainCollider->isSettled()) return;
    removeDeviceFromList(std::exchange(objectToRemoveAferStopUse, nullptr));
    updateClosestDeviceList();
}

void usingDevicesSystem::takePickupsAround() {
    if (!canUseDevices || !playerControllerManager->canPlayerRagdollMove()) return;
    for (const auto& thing : std::vector(deviceSceneObjectList)) {
        const auto pickup = thing ? thing->getAbove<pickUpObject>() : nullptr;
        if (!pickup) continue;
        const bool ignored = std::exchange(pickup->ignoreExamineObjectBeforeStoreEnabled, true);
        tell(thing);
        if (pickup) pickup->ignoreExamineObjectBeforeStoreEnabled = ignored;
    }
    updateClosestDeviceList();
}
