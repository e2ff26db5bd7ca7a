#include "core/behaviours/outlineObjectSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/grabObjects.h"

// The line around the thing that the key will use.

void usingDevicesSystem::updateHighlight() {
    const ref<sceneObject> deviceToHighlight = existInDeviceList(objectToUse) && !isUsing(objectToUse) ? objectToUse : nullptr;
    if (deviceToHighlight == currentDeviceToUseFound) return;
    checkIfSetOriginalShaderToPreviousDeviceFound(currentDeviceToUseFound);
    if (deviceToHighlight) checkIfSetNewShaderToDeviceFound(deviceToHighlight);
}

void usingDevicesSystem::checkIfSetNewShaderToDeviceFound(ref<sceneObject> objectToCheck) {
    currentDeviceToUseFound = objectToCheck;
    const auto outline = useDeviceFoundShader && objectToCheck ? objectToCheck->get<outlineObjectSystem>() : nullptr;
    if (outline) outline->setOutlineState(true, deviceFoundShader, shaderOutlineWidth, shaderOutlineColor, playerControllerManager);
}

void usingDevicesSystem::checkIfSetOriginalShaderToPreviousDeviceFound(ref<sceneObject> objectToCheck) {
    currentDeviceToUseFound = nullptr;
    const auto outline = objectToCheck ? objectToCheck->get<outlineObjectSystem>() : nullptr;
    const bool isHighlightedForGrab = outline && grabObjectsManager && grabObjectsManager->useObjectToGrabFoundShader
            && grabObjectsManager->isCurrentObjectToGrabFound(outline->getMeshParent());
    if (outline && !isHighlightedForGrab) outline->setOutlineState(false, nullptr, 0, color::white, playerControllerManager);
}
