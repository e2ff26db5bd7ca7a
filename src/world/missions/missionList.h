#pragma once
#include "platform/scene/component.h"

class menuPause;
class objectiveEventSystem;
class objectiveManager;
class playerController;
class uiImage;
class uiText;

/// The parts of a mission's row in the log and on boards, on its template.
class objectiveMenuIconElement : public component {
public:
    ref<sceneObject> objectiveSlotSceneObject;
    ref<uiText> objectiveNameText, objectiveLocationText, objectiveMinLevelText;
    ref<sceneObject> currentObjectiveIcon, objectiveCompletePanel, selectedObjectiveIcon, objectiveCompleteText, objectiveAcceptedText,
            getRewardsText;
};

/// What one reads of a mission.
struct missionTexts {
    std::string objectiveName, objectiveDescription, objectiveFullDescription, objectiveLocation, objectiveRewards;
};

/// Missions on a player's screen, a line each, and what the chosen one says.
class missionList : public component {
public:
    /// A mission as the list knows it; also one of another scene.
    struct objectiveSlotInfo : missionTexts {
        ref<sceneObject> objectiveSlotSceneObject;
        ref<sceneObject> currentObjectiveIcon;  ///< It runs.
        ref<sceneObject> objectiveCompletePanel;
        ref<sceneObject> selectedObjectiveIcon, objectiveCompleteText, objectiveAcceptedText;
        bool disableObjectivePanelOnMissionComplete = false;  ///< Then it is hidden.
        bool slotSelectedByPlayer = false;                    ///< False: the board selected it.
        bool missionComplete = false, missionInProcess = false, rewardObtained = false, missionAccepted = false;
        int missionScene = 0, missionID = 0;
        ref<objectiveMenuIconElement> objectiveMenuIconElementManager;
        ref<objectiveEventSystem> objectiveEventManager;  ///< None: it belongs to another scene.
        std::vector<bool> subObjectiveCompleteList;       ///< Its steps.
    };

    color buttonUsable, buttonNotUsable;
    std::vector<shared<objectiveSlotInfo>> objectiveSlotInfoList;
    shared<objectiveSlotInfo> currentObjectiveSlot;  ///< The chosen one.
    ref<sceneObject> objectiveSlotTemplate;
    ref<transform> objectiveListContent;
    ref<uiText> objectiveNameText, objectiveDescriptionText, objectiveFullDescriptionText, objectiveRewardsText;
    ref<sceneObject> playerControllerSceneObject;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<objectiveManager> mainObjectiveManager;

    void updateObjectiveTextContent(const missionTexts&);

protected:
    shared<objectiveSlotInfo> createSlot(const missionTexts&) const;
    void selectSlot(const ref<sceneObject>& slotObject);
    ref<objectiveEventSystem> selectedMission() const;
    void setUsableColor(const ref<uiImage>& button, bool usable) const;
    virtual void updateButtons() = 0;  // for the chosen one
};
