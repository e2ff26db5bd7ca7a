#pragma once
#include "platform/scene/sceneObject.h"

class playerInputManager;
class uiRect;
class uiText;
class vehicleHUDManager;

/// Switches and levers on panels in a vehicle. Each tells what it is bound to; the driver can take a panel and put it elsewhere.
class vehicleInterface : public component {
public:
    struct interfaceElement {
        std::string Name;
        ref<sceneObject> uiElement;  ///< A toggle, button, slider, scroll bar or picture.
        event<> eventToCall;         ///< Where it sends no value.
        bool eventSendValues = false;
        bool containsAmount = false, containsRange = false;
        vector2 range;  ///< From 0 to its `y`.
        float currentAmountValue = 0;
        event<float> eventToCallAmount;
        bool containsBool = false, currentBoolValue = false;
        bool disableWhenVehicleOff = false;  ///< Then it is as at the start.
        event<bool> eventToCallBool;
        bool setValueOnText = false;
        ref<uiText> valuetText;
        bool useCustomValueOnText = false;
        std::string boolActiveCustomText, boolNoActiveCustomText;
        bool originalBoolValue = false;
    };

    struct interfacePanelInfo {
        std::string Name;
        ref<uiRect> uiRectTransform, panelParent;
        vector3 originalPosition;
        rotation originalRotation;
    };

    bool interfaceCanBeEnabled = true;
    ref<sceneObject> vehicle, interfaceCanvas;
    std::vector<shared<interfaceElement>> interfaceElementList;
    bool useInterfacePanelInfoList = false;
    std::vector<shared<interfacePanelInfo>> interfacePanelInfoList;
    ref<uiRect> interfacePanelParent;  ///< Carries the one that is taken.
    float movePanelSpeed = 2, rotatePanelSpeed = 2;
    ref<vehicleHUDManager> HUDManager;

    // State
    bool interfaceEnabled = false;
    ref<uiRect> currentInterfacePanelSelected;
    bool interfacePanelSelected = false, movingPanel = false, rotatingPanel = false;

    void enableOrDisableInterface(bool state);

    void setInterfaceCanBeEnabledState(bool state) { interfaceCanBeEnabled = state; }

    void setInterfaceCanvasState(bool state) {
        if (interfaceCanvas) interfaceCanvas->setActive(state);
    }

    void checkPressedUIElememt(ref<sceneObject> uiElement);  ///< Somebody has used it.

    void setMoveInterfacePanelPressed(ref<uiRect> panelToCheck) { toggleGrab(panelToCheck, movingPanel); }  ///< Takes it, or puts it down.

    void setRotateInterfacePanelPressed(ref<uiRect> panelToCheck) { toggleGrab(panelToCheck, rotatingPanel); }

    void resetInterfacePanelInfoPressed(ref<uiRect> panelToCheck);
    void addInterfaceElement();  ///< For tools.

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void toggleGrab(const ref<uiRect>& panel, bool& modeFlag);
    void releasePanel();
    static void setControlValue(const interfaceElement&, float value);
    static void sendBoolValue(interfaceElement&, bool state);
    bool startInitialized = false;
    ref<playerInputManager> playerInput;
};
