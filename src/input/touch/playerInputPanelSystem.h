#pragma once
#include "platform/scene/component.h"

/// A group of controls on the screen.
struct touchPanelsInfo {
    std::string Name;
    ref<sceneObject> touchPanel;
};
struct touchPanelsSchemesInfo {
    std::string Name;
};

/// The panels on one player's screen: controls for fingers, and hints which actions there are.
class playerInputPanelSystem : public component {
public:
    std::vector<std::shared_ptr<touchPanelsInfo>> touchPanelsInfoList;
    std::shared_ptr<touchPanelsSchemesInfo> previousTouchPanelsSchemesInfo;

    void enableOrDisableTouchPanelByName(const std::string& panelName, bool state);
    void enableTouchPanelSchemeByName(const std::string& panelName);
    void enableOrDisableActionScreen(const std::string& actionScreenName);
    void enableOrDisableActionScreen(const std::string& actionScreenName, bool state);
    void enableActionScreen(const std::string& actionScreenName);
    void disableActionScreen(const std::string& actionScreenName);
    void enableSingleActionScreen(const std::string& actionScreenName);
    void enablePreviousActionScreen();
    void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard);
    void enableOrDisableScreenActionParent(bool state);
};
