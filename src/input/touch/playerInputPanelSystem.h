#pragma once
#include "input/screenActionInfo.h"
#include "platform/scene/component.h"

class inputPanelUISystem;
class menuPause;
class playerInputManager;

/// A group of controls on the screen.
struct touchPanelsInfo {
    std::string Name;
    ref<sceneObject> touchPanel;
};

/// The groups that one situation needs: on foot, driving, flying …
struct touchPanelsSchemesInfo {
    std::string Name;
    bool currentTouchPanelScheme = false;         ///< It is in force; in scene data the one that the game begins with.
    std::vector<ref<sceneObject>> enabledPanels;  ///< All others are hidden.
    bool isMainGameTouchPanel = false;
    bool mainGameTouchPanelActive = false;  ///< The main one that was in force last.
};

/// The panels on one player's screen: controls for fingers, and for keyboard and gamepad hints which actions there are.
/// Hints hang on the scene's `inputPanelUISystem`, which is made from a template when there is none.
class playerInputPanelSystem : public component {
public:
    // Controls for fingers.
    std::vector<shared<touchPanelsInfo>> touchPanelsInfoList;
    std::vector<shared<touchPanelsSchemesInfo>> touchPanelsSchemesInfoList;
    shared<touchPanelsSchemesInfo> currentTouchPanelsSchemesInfo, previousTouchPanelsSchemesInfo;

    void enableOrDisableTouchPanelByName(const std::string& panelName, bool state);

    void enableTouchPanelByName(const std::string& panelName) { enableOrDisableTouchPanelByName(panelName, true); }

    void disableTouchPanelByName(const std::string& panelName) { enableOrDisableTouchPanelByName(panelName, false); }

    const std::vector<shared<touchPanelsInfo>>& getTouchPanelsList() const { return touchPanelsInfoList; }

    void enableTouchPanelSchemeByName(const std::string& panelName);
    void enablePreviousTouchPanelScheme();
    void enableCurrentMainTouchPanelScheme();  ///< Back to the main one that was in force last.

    // Hints.
    bool screenActionPanelsEnabled = true;                       ///< There are any at all.
    bool screenActionPanelsActive = true;                        ///< They may be seen now.
    std::vector<shared<screenActionInfo>> screenActionInfoList;  ///< The scene's.
    ref<sceneObject> screenActionParent;                         ///< Above them all.
    ref<playerInputManager> playerInput;
    ref<menuPause> pauseManager;
    ref<inputPanelUISystem> mainInputPanelUISystem;
    ref<sceneObject> inputPanelTemplate;
    bool instantiateInputPanelUIIfNotFound = true;
    shared<screenActionInfo> currentScreenActionInfo, previousScreenActionInfo;
    bool mainInputPanelUISystemFound = false;
    bool panelParentActivePreviously = false;

    void enableOrDisableActionScreen(const std::string& actionScreenName);  ///< Toggles it.
    void enableOrDisableActionScreen(const std::string& actionScreenName, bool state);
    void enableOrDisableActionScreenTemporally(const std::string& actionScreenName);  ///< The same without becoming the current one.
    void enableActionScreen(const std::string& actionScreenName);
    void disableActionScreen(const std::string& actionScreenName);
    void enableSingleActionScreen(const std::string& actionScreenName);  ///< All others are hidden.
    void enablePreviousActionScreen();
    void enableOrDisableSecondaryActionPanel(const std::string& actionScreenName, bool state);

    void enableSecondaryActionPanel(const std::string& actionScreenName) { enableOrDisableSecondaryActionPanel(actionScreenName, true); }

    void disableSecondaryActionPanel(const std::string& actionScreenName) { enableOrDisableSecondaryActionPanel(actionScreenName, false); }

    void checkEnableMainGameScreenActionPanel();                    ///< The game's own hints come back after those of a situation …
    void checkDisableMainGameScreenActionPanel();                   ///< … and make room for them.
    void checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard);  ///< The player has taken the other device.
    void enableOrDisableScreenActionParent(bool state);
    void setScreenActionPanelsActiveState(bool state);

    void setScreenActionPanelsEnabledState(bool state) { screenActionPanelsEnabled = state; }

    bool canUseActionPanel() const;  ///< Fingers need no hints.
    void setInputPanelSceneObjectActiveState(bool state);
    void setInputPanelUISystem(ref<inputPanelUISystem> newInputPanelUISystem);

private:
    bool findInputPanelUISystem();
    bool checkInputPanelUISystem();
    void createInputPanelUISystem();
    shared<screenActionInfo> findActionScreen(const std::string& name);
    shared<screenActionInfo> selectActionScreen(const std::string& name);  // and makes it the current one
    shared<screenActionInfo> currentMainScreen() const;
    void setButtonHintsActive(const screenActionInfo&, bool state) const;
    void toggleActionScreen(const screenActionInfo&) const;
    bool showsGamepadButtons() const;
    bool usesTouch() const;
};
