// Things and people that are clicked on, and the panel that tells about them.
#include "blocks/on.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "npc/movement/pointAndClickElement.h"
#include "platform/physics/queries.h"

bool playerNavMeshSystem::checkPointAndClickElementPressed() {
    currentPointAndClickElement = on<pointAndClickElement>(currentObjectPressed);
    if (!currentPointAndClickElement) return true;
    if (currentPointAndClickElement->isDevice()) return pressDevice();
    if (!currentPointAndClickElement->isFriend() && !currentPointAndClickElement->isEnemy()) return true;
    lastTimePressed.set();
    previousElementToUse = {};
    useCustomElementMinDistance = false;
    setTargetType(currentPointAndClickElement->isFriend(), false, false);
    return true;
}
bool playerNavMeshSystem::pressDevice() {
    const auto element = currentPointAndClickElement;
    setTargetType(false, true, false);
    const auto stand = element->getPositionForNavMesh(object().transform.position());
    if (!stand) {
        logInformation("WARNING: navmesh position not configured in point and click element", this);
        return false;
    }
    const bool there = isThere(stand->position());
    if (!there) {
        rayHit ground;
        if (findSolid(stand->position() + vector3::up * 0.1f, vector3::down, ground, endless, layerToFindGround)) positionToReach = ground.point;
        showTargetParticles();
    }
    currentElementToUse = element->getElementToUse();
    const bool isFirst = currentElementToUse != previousElementToUse;
    if (isFirst) previousElementToUse = currentElementToUse, lastTimePressed.set();
    showElementTexts();
    if (!isWithinReach()) {
        setStartAndStopUseDeviceButtonsState(false, false);
        if (!mayWalkAfterPress(isFirst)) return false;
    } else if (useDeviceButtons) {
        offerUse();
        return false;
    }
    useCustomElementMinDistance = element->useCustomElementMinDistance;
    customElementMinDistance = element->customElementMinDistance;
    return !there || useCustomElementMinDistance;
}
bool playerNavMeshSystem::isThere(vector3 place) const {
    const vector3 there = place - object().transform.position();
    return std::hypot(there.x, there.z) <= minDistanceToObjects;
}
bool playerNavMeshSystem::isWithinReach() const { return currentElementToUse && devicesManager && devicesManager->existInDeviceList(currentElementToUse); }
bool playerNavMeshSystem::mayWalkAfterPress(bool isFirst) {
    if (!useDoubleClickToMoveTowardDevices) return true;
    if (isFirst) return false;
    if (!lastTimePressed.isOver(timeBetweenClicks)) return true;
    forgetPress();
    return false;
}
void playerNavMeshSystem::forgetPress() {
    previousElementToUse = {};
    lastTimePressed.forget();
}

// Using it

void playerNavMeshSystem::noteUseOfDevice() {
    playerIsUsingDevice = playerControllerManager->isUsingDevice();
    if (std::exchange(playerIsUsingDeviceChecked, playerIsUsingDevice) == playerIsUsingDevice || !currentPointAndClickElement) return;
    if (playerIsUsingDevice && currentPointAndClickElement->disablePanelAfterUse) showPanel(false);
    if (!playerIsUsingDevice && currentPointAndClickElement->activePanelAfterStopUse) showPanel(true);
}
static ref<deviceStringAction> labelOf(const ref<sceneObject>& thing) { return thing ? thing->getBelow<deviceStringAction>() : nullptr; }
/// Not of whatever else is nearer.
std::string playerNavMeshSystem::elementAction() const {
    const auto label = labelOf(currentElementToUse);
    return label ? label->getDeviceAction() : "";
}
void playerNavMeshSystem::offerUse() {
    currentElementDeviceActionText = elementAction();
    currentElementUseOnOffDeviceState = currentPointAndClickElement && currentPointAndClickElement->useOnOffDeviceState;
    write(startUseDeviceButtonText, currentElementDeviceActionText);
    setStartAndStopUseDeviceButtonsState(true, false);
    showPanel(true);
}
void playerNavMeshSystem::startToUseDevice() {
    if (!devicesManager) return;
    if (currentElementToUse) devicesManager->useCurrentDevice(currentElementToUse);
    if (currentElementUseOnOffDeviceState) {
        setStartAndStopUseDeviceButtonsState(false, true);
        write(stopToUseDeviceButtonText, "Cancel");
    } else {
        devicesManager->checkDeviceName();
        write(stopToUseDeviceButtonText, elementAction());
    }
    if (!currentPointAndClickElement) return;
    if (currentPointAndClickElement->disablePanelAfterUse) showPanel(false);
    if (!currentPointAndClickElement->checkIfRemove()) return;
    disablePanelInfo();
    currentPointAndClickElement->removeElement();
}
void playerNavMeshSystem::stopToUseDevice() {
    if (devicesManager) devicesManager->useCurrentDevice(currentElementToUse);
    setStartAndStopUseDeviceButtonsState(true, false);
}

// The panel

void playerNavMeshSystem::showElementTexts() {
    const auto& element = *currentPointAndClickElement;
    if (useElementInfoText) write(elementInfoText, element.useElementTextInfo ? element.getPointAndClickElementTextInfo() : "");
    if (useElementNameText) {
        const auto label = labelOf(currentElementToUse);
        write(elementNameText, label ? label->getDeviceName() : element.useCustomElementName ? element.customElementName : "");
    }
    if (element.useElementTextInfo) showPanel(true);
}
void playerNavMeshSystem::showPanel(bool state) { if (usePointAndClickPanel) show(pointAndClickPanel, state); }
void playerNavMeshSystem::disablePanelInfo() {
    showPanel(false);
    setStartAndStopUseDeviceButtonsState(false, false);
}
void playerNavMeshSystem::setStartAndStopUseDeviceButtonsState(bool startState, bool stopState) {
    show(startUseDeviceButton, startState);
    show(stopToUseDeviceButton, stopState);
}

// Whose zone it stands in

void playerNavMeshSystem::triggerEntered(ref<collider> other) {
    if (!layerForElements.has(other->object().layer())) return;
    insideADeviceElement = true;
    if (const auto element = other->object().get<pointAndClickElement>()) element->setCurrentPlayerNavMeshSystem(this);
}
void playerNavMeshSystem::triggerLeft(ref<collider> other) { if (other && layerForElements.has(other->object().layer())) insideADeviceElement = false; }
