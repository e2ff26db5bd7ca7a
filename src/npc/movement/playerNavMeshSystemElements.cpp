// Elements that are clicked on, and their panel.
#include "blocks/getFrom.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "npc/movement/pointAndClickElement.h"
#include "platform/physics/queries.h"

bool playerNavMeshSystem::checkPointAndClickElementPressed() {
    currentPointAndClickElement = getFrom<pointAndClickElement>(currentObjectPressed);
    if (!currentPointAndClickElement) return true;
    if (currentPointAndClickElement->isDevice()) return acceptDeviceClick();
    if (!currentPointAndClickElement->isFriend() && !currentPointAndClickElement->isEnemy()) return true;
    lastTimePressed.setToNow();
    previousElementToUse = {};
    useCustomElementMinDistance = false;
    setTargetType(currentPointAndClickElement->isFriend(), false, false);
    return true;
}

bool playerNavMeshSystem::acceptDeviceClick() {
    const auto element = currentPointAndClickElement;
    setTargetType(false, true, false);
    const auto standPosition = element->getPositionForNavMesh(object().transform.position());
    if (!standPosition) {
        logInformation("WARNING: navmesh position not configured in point and click element", this);
        return false;
    }
    const bool isAlreadyThere = isAtPosition(standPosition->position());
    if (!isAlreadyThere) {
        rayHit ground;
        if (findSolid(standPosition->position() + vector3::up * 0.1f, vector3::down, ground, endless, layerToFindGround))
            positionToReach = ground.point;
        showTargetParticles();
    }
    currentElementToUse = element->getElementToUse();
    const bool isFirstClick = currentElementToUse != previousElementToUse;
    if (isFirstClick) previousElementToUse = currentElementToUse, lastTimePressed.setToNow();
    showElementTexts();
    if (!isElementInReach()) {
        setStartAndStopUseDeviceButtonsState(false, false);
        if (!confirmMoveClick(isFirstClick)) return false;
    } else if (useDeviceButtons) {
        showUseButton();
        return false;
    }
    useCustomElementMinDistance = element->useCustomElementMinDistance;
    customElementMinDistance = element->customElementMinDistance;
    return !isAlreadyThere || useCustomElementMinDistance;
}

bool playerNavMeshSystem::isAtPosition(vector3 position) const {
    const vector3 offset = position - object().transform.position();
    return std::hypot(offset.x, offset.z) <= minDistanceToObjects;
}

bool playerNavMeshSystem::isElementInReach() const {
    return currentElementToUse && devicesManager && devicesManager->existInDeviceList(currentElementToUse);
}

bool playerNavMeshSystem::confirmMoveClick(bool isFirstClick) {
    if (!useDoubleClickToMoveTowardDevices) return true;
    if (isFirstClick) return false;
    if (!lastTimePressed.hasElapsed(timeBetweenClicks)) return true;
    resetDoubleClick();
    return false;
}

void playerNavMeshSystem::resetDoubleClick() {
    previousElementToUse = {};
    lastTimePressed.clear();
}

// Using it

void playerNavMeshSystem::updatePanelVisibility() {
    playerIsUsingDevice = playerControllerManager->isUsingDevice();
    if (std::exchange(playerIsUsingDeviceChecked, playerIsUsingDevice) == playerIsUsingDevice || !currentPointAndClickElement) return;
    if (playerIsUsingDevice && currentPointAndClickElement->disablePanelAfterUse) setPanelActive(false);
    if (!playerIsUsingDevice && currentPointAndClickElement->activePanelAfterStopUse) setPanelActive(true);
}

static ref<deviceStringAction> deviceLabelOf(const ref<sceneObject>& object) {
    return object ? object->getBelow<deviceStringAction>() : nullptr;
}

/// Of the clicked element, not the nearest device.
std::string playerNavMeshSystem::elementActionText() const {
    const auto label = deviceLabelOf(currentElementToUse);
    return label ? label->getDeviceAction() : "";
}

void playerNavMeshSystem::showUseButton() {
    currentElementDeviceActionText = elementActionText();
    currentElementUseOnOffDeviceState = currentPointAndClickElement && currentPointAndClickElement->useOnOffDeviceState;
    writeText(startUseDeviceButtonText, currentElementDeviceActionText);
    setStartAndStopUseDeviceButtonsState(true, false);
    setPanelActive(true);
}

void playerNavMeshSystem::startToUseDevice() {
    if (!devicesManager) return;
    if (currentElementToUse) devicesManager->useCurrentDevice(currentElementToUse);
    if (currentElementUseOnOffDeviceState) {
        setStartAndStopUseDeviceButtonsState(false, true);
        writeText(stopToUseDeviceButtonText, "Cancel");
    } else {
        devicesManager->checkDeviceName();
        writeText(stopToUseDeviceButtonText, elementActionText());
    }
    if (!currentPointAndClickElement) return;
    if (currentPointAndClickElement->disablePanelAfterUse) setPanelActive(false);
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
    if (useElementInfoText) writeText(elementInfoText, element.useElementTextInfo ? element.getPointAndClickElementTextInfo() : "");
    if (useElementNameText) {
        const auto label = deviceLabelOf(currentElementToUse);
        writeText(elementNameText, label ? label->getDeviceName() : element.useCustomElementName ? element.customElementName : "");
    }
    if (element.useElementTextInfo) setPanelActive(true);
}

void playerNavMeshSystem::setPanelActive(bool state) {
    if (usePointAndClickPanel) setActiveIfPresent(pointAndClickPanel, state);
}

void playerNavMeshSystem::disablePanelInfo() {
    setPanelActive(false);
    setStartAndStopUseDeviceButtonsState(false, false);
}

void playerNavMeshSystem::setStartAndStopUseDeviceButtonsState(bool startState, bool stopState) {
    setActiveIfPresent(startUseDeviceButton, startState);
    setActiveIfPresent(stopToUseDeviceButton, stopState);
}

// Triggers of elements

void playerNavMeshSystem::triggerEntered(ref<collider> other) {
    if (!layerForElements.has(other->object().layer())) return;
    insideADeviceElement = true;
    if (const auto element = other->object().get<pointAndClickElement>()) element->setCurrentPlayerNavMeshSystem(this);
}

void playerNavMeshSystem::triggerLeft(ref<collider> other) {
    if (other && layerForElements.has(other->object().layer())) insideADeviceElement = false;
}
