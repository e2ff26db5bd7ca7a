#pragma once
#include "platform/scene/component.h"

class menuPause;
class objectiveEventSystem;
class objectiveManager;
class playerController;
class uiImage;
class uiText;

/// On the pattern of a line for a mission, in the log and on boards: its parts.
class objectiveMenuIconElement : public component {
public:
    ref<sceneObject> objectiveSlotSceneObject;
    ref<uiText> objectiveNameText, objectiveLocationText, objectiveMinLevelText;
    ref<sceneObject> currentObjectiveIcon, objectiveCompletePanel, selectedObjectiveIcon, objectiveCompleteText, objectiveAcceptedText, getRewardsText;
};

/// A player's list of missions, on a screen of its own: what they ask for, which one runs, which are done. Saves keep it.
class objectiveLogSystem : public component {
public:
    /// A mission as the list knows it; also one of another scene.
    struct objectiveSlotInfo {
        ref<sceneObject> objectiveSlotSceneObject;
        std::string objectiveName, objectiveDescription, objectiveFullDescription, objectiveLocation, objectiveRewards;
        ref<sceneObject> currentObjectiveIcon;             ///< It runs.
        ref<sceneObject> objectiveCompletePanel;
        ref<sceneObject> selectedObjectiveIcon, objectiveCompleteText, objectiveAcceptedText;
        bool disableObjectivePanelOnMissionComplete = false;           ///< Then it is hidden.
        bool slotSelectedByPlayer = false;     ///< On a board: he has looked at it.
        bool missionComplete = false, missionInProcess = false, rewardObtained = false, missionAccepted = false;
        int missionScene = 0, missionID = 0;
        ref<objectiveMenuIconElement> objectiveMenuIconElementManager;
        ref<objectiveEventSystem> objectiveEventManager;   ///< None: it belongs to another scene.
        std::vector<bool> subObjectiveCompleteList;        ///< Its steps.
    };
    bool objectiveMenuActive = true;           ///< There is a log.
    bool objectiveMenuOpened = false;
    bool objectiveInProcess = false;           ///< Some mission of this scene runs.
    bool checkMinLevelOnMissions = false;
    color buttonUsable, buttonNotUsable;
    bool saveCurrentPlayerMissionsToSaveFile = false;
    std::string mainMissionManagerName = "Mission Manager";
    std::vector<std::shared_ptr<objectiveSlotInfo>> objectiveSlotInfoList;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    ref<sceneObject> objectiveMenuSceneObject, objectiveSlotTemplate;
    ref<uiText> objectiveNameText, objectiveDescriptionText, objectiveFullDescriptionText, objectiveRewardsText;
    ref<uiImage> activeObjectiveButtonImage, cancelObjectiveButtonImage;
    ref<transform> objectiveListContent;
    ref<sceneObject> playerControllerSceneObject;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<objectiveManager> mainObjectiveManager;
    std::shared_ptr<objectiveSlotInfo> currentObjectiveSlot;           ///< The chosen one.
    ref<objectiveEventSystem> currentObjectiveEventManager;            ///< The one that was begun last.

    void initializeMissionValues();
    void checkEventOnSystemDisabled() { if (useEventIfSystemDisabled) eventIfSystemDisabled(); }

    // Told by missions
    void addObjective(const std::string& objectiveName, const std::string& objectiveDescription, const std::string& objectiveFullDescription, const std::string& objectiveLocation, const std::string& objectiveRewards,
                      ref<objectiveEventSystem> currentObjectiveEventSystem);
    void activeObjective(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void cancelObjective(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void objectiveComplete(ref<objectiveEventSystem> currentObjectiveEventSystem);
    void updateObjectiveCompleteSlotInfo(int objectiveSlotIndex);
    void cancelPreviousObjective();
    void setSubObjectiveCompleteState(int missionID, int missionScene, int subObjectiveIndex, bool state);
    void setObtainedRewardState(int missionID, int missionScene, bool state);

    // Its screen
    void showObjectiveInformation(ref<sceneObject> objectiveSlot);
    void activeObjective();
    void cancelObjective();
    void setButtonsColor(bool activeObjectiveColor, bool cancelObjectiveColor);
    void updateObjectiveTextContent(const std::string& objectiveName, const std::string& objectiveDescription, const std::string& objectiveFullDescription, const std::string& objectiveRewards);
    void openOrCloseObjectiveMenu(bool state);
    void inputOpenOrCloseObjectiveMenu();
    void checkOpenOrCloseObjectiveMenuFromTouch();
    void openOrCLoseObjectiveMenuFromTouch() { openOrCloseObjectiveMenu(!objectiveMenuOpened); }

    ref<objectiveEventSystem> getCurrentObjectiveEventSystem() const { return currentObjectiveEventManager; }
    bool isObjectiveInProcess() const { return objectiveInProcess; }
    void setObjectiveMenuActiveState(bool state) { objectiveMenuActive = state; }

protected:
    void start() override;
    void switchedOff() override { if (objectiveMenuOpened) openOrCloseObjectiveMenu(false); }

private:
    void set(const ref<objectiveEventSystem>& mission, bool runs);
    void showButtons();
    bool isInitialized = false;
};
