#include "vehicles/cockpit/vehicleInterface.h"
#include "blocks/lookInput.h"
#include "core/playerComponentsManager.h"
#include "input/playerInputManager.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "platform/ui/uiToggle.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// What it shows; 0 to 1 for whatever slides.
void vehicleInterface::setControlValue(const interfaceElement& e, float value) {
    if (!e.uiElement) return;
    if (const auto toggle = e.uiElement->get<uiToggle>()) toggle->setIsOn(value != 0);
    else if (const auto bar = e.uiElement->get<uiScrollBar>()) bar->setValue(value);
    else if (const auto slider = e.uiElement->get<uiSlider>()) slider->setValue(value);
}

void vehicleInterface::start() {
    for (const auto& e : interfaceElementList) {
        const float maxValue = e->containsRange && e->range.y != 0 ? e->range.y : 1;
        if (e->containsAmount) setControlValue(*e, e->currentAmountValue / maxValue);
        if (!e->containsBool) continue;
        setControlValue(*e, e->currentBoolValue ? 1.f : 0.f);
        e->originalBoolValue = e->currentBoolValue;
    }
    for (const auto& panel : interfacePanelInfoList) {
        if (!panel->uiRectTransform) continue;
        const transform& objectTransform = panel->uiRectTransform->object().transform;
        panel->originalPosition = objectTransform.localPosition();
        panel->originalRotation = objectTransform.localRotation();
    }
    setInterfaceCanvasState(false);
    enableOrDisableInterface(false);
    startInitialized = true;
}

void vehicleInterface::switchedOff() {
    if (!world().isClearing()) releasePanel();
}

void vehicleInterface::enableOrDisableInterface(bool state) {
    if (!interfaceCanBeEnabled) return;
    interfaceEnabled = state;
    setInterfaceCanvasState(state);
    if (state) return;
    releasePanel();
    for (const auto& e : interfaceElementList) {
        if (!e->disableWhenVehicleOff || !e->containsBool) continue;
        setControlValue(*e, e->originalBoolValue ? 1.f : 0.f);
        sendBoolValue(*e, e->originalBoolValue);
    }
}

void vehicleInterface::sendBoolValue(interfaceElement& e, bool state) {
    e.currentBoolValue = state;
    if (e.setValueOnText && e.valuetText)
        e.valuetText->setText(e.useCustomValueOnText ? (state ? e.boolActiveCustomText : e.boolNoActiveCustomText)
                        : state                      ? "True"
                                                     : "False");
    e.eventToCallBool(state);
}

void vehicleInterface::checkPressedUIElememt(ref<sceneObject> uiElement) {
    if (!startInitialized || !interfaceCanBeEnabled || !uiElement) return;
    logInformation(uiElement->name);
    const auto toggle = uiElement->get<uiToggle>();
    const auto bar = uiElement->get<uiScrollBar>();
    const auto slider = uiElement->get<uiSlider>();
    const float value = bar ? bar->value() : slider ? slider->value() : 0;
    for (std::size_t i = 0; i < interfaceElementList.size(); ++i) {
        const auto e = interfaceElementList[i];
        if (e->uiElement != uiElement) continue;
        if (!e->eventSendValues) {
            e->eventToCall();
            continue;
        }
        if (e->containsAmount) {
            e->currentAmountValue = value * (e->containsRange ? e->range.y : 1);
            if (e->setValueOnText && e->valuetText) e->valuetText->setText(std::to_string(roundToInt(e->currentAmountValue)));
            e->eventToCallAmount(e->currentAmountValue);
        }
        if (e->containsBool) sendBoolValue(*e, toggle ? toggle->isOn() : bar || slider ? value != 0 : !e->currentBoolValue);
    }
}

void vehicleInterface::addInterfaceElement() {
    interfaceElementList.push_back(std::make_shared<interfaceElement>());
    interfaceElementList.back()->Name = "New Element";
}

// Panels

void vehicleInterface::toggleGrab(const ref<uiRect>& panel, bool& modeFlag) {
    const auto found = std::ranges::find_if(interfacePanelInfoList, [&](const auto& p) { return p->uiRectTransform == panel; });
    if (!useInterfacePanelInfoList || !panel || found == interfacePanelInfoList.end()) return;
    if (interfacePanelSelected) return releasePanel();
    const auto driver = HUDManager ? HUDManager->driver() : nullptr;
    const auto parts = driver ? driver->get<playerComponentsManager>() : nullptr;
    if (!parts || !interfacePanelParent) return;
    playerInput = parts->getPlayerInputManager();
    transform &carrier = interfacePanelParent->object().transform, &panelTransform = panel->object().transform;
    carrier.setPose(panelTransform.position(), panelTransform.rotation());
    panelTransform.setParent(&carrier);
    currentInterfacePanelSelected = panel;
    interfacePanelSelected = modeFlag = true;
}

void vehicleInterface::releasePanel() {
    if (!interfacePanelSelected) return;
    for (const auto& panel : interfacePanelInfoList)
        if (panel->uiRectTransform && panel->uiRectTransform == currentInterfacePanelSelected)
            panel->uiRectTransform->object().transform.setParent(panel->panelParent ? &panel->panelParent->object().transform : nullptr);
    currentInterfacePanelSelected = nullptr;
    interfacePanelSelected = movingPanel = rotatingPanel = false;
}

void vehicleInterface::frame() {
    if (!interfaceEnabled || !interfacePanelSelected || !playerInput) return;
    const vector2 axisValues = lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), inputFrameTime());
    transform& carrier = interfacePanelParent->object().transform;
    if (movingPanel)
        carrier.setLocalPosition(carrier.localPosition()
                + carrier.localRotation() * vector3{axisValues.x, axisValues.y, 0} * movePanelSpeed);
    if (rotatingPanel)
        carrier.setLocalEulerAngles(carrier.localEulerAngles()
                + vector3{axisValues.y * rotatePanelSpeed, -axisValues.x * rotatePanelSpeed, 0});
}

void vehicleInterface::resetInterfacePanelInfoPressed(ref<uiRect> panelToCheck) {
    for (const auto& panel : interfacePanelInfoList) {
        if (!panel->uiRectTransform || panel->uiRectTransform != panelToCheck) continue;
        panel->uiRectTransform->object().transform.setLocalPosition(panel->originalPosition);
        panel->uiRectTransform->object().transform.setLocalRotation(panel->originalRotation);
    }
}
