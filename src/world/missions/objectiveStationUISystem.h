#pragma once
#include "world/missions/missionList.h"
#include "world/missions/objectiveStationSystem.h"

class objectiveLogSystem;
class playerExperienceSystem;
class usingDevicesSystem;

/// What a player sees of a board, or of a character who offers missions; and the news that a mission was accepted or is complete.
class objectiveStationUISystem : public missionList {
public:
    using objectiveInfo = objectiveStationSystem::objectiveInfo;
    bool objectiveStationUIEnabled = true;
    bool menuOpened = false;
    bool disableMissionCompletePanelAfterTime = false;
    float delayToDisableMissionPanel = 0;
    bool onlyActiveNewMissionIfNoPreviousInProcess = false;  ///< While one runs, others are only entered in the log.
    bool onlyAddNewMissionsToPlayerLogMenuWithoutActivateThem = false;
    bool useBlurUIPanel = false;
    float dissableObjectiveAcceptedPanelDelay = 0, delayToDissableCharacterPanelAfterAcceptMission = 0;
    bool showMissionsWithHigherLevel = true;
    event<> eventOnMissionWithHigherLevel, eventOnMissionAccepted;
    std::vector<shared<objectiveInfo>> currentObjectiveInfoList;
    ref<objectiveStationSystem> currentObjectiveStationSystem;
    ref<uiImage> acceptObjectiveButtonImage;
    ref<sceneObject> missionCompletePanel;
    ref<uiText> missionCompleteNameText, missionCompleteRewardsText;
    ref<sceneObject> objectiveStationMenu;
    ref<sceneObject> missionAcceptedPanel;
    ref<uiText> missionAcceptedNameText;
    ref<sceneObject> characterObjectivePanelSceneObject;
    ref<uiText> characterObjectiveNameText, characterObjectiveDescriptionText, characterObjectiveFullDescriptionText,
            characterObjectiveRewardsText;
    ref<sceneObject> characterAcceptMissionButton, chracterGetMissionRewardButton;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerExperienceSystem> mainPlayerExperienceSystem;
    ref<objectiveLogSystem> mainObjectiveLogSystem;
    shared<objectiveInfo> currentObjectiveInfo;  ///< What is acted on.
    bool useCharacterObjectivePanel = false;
    int currentCharacterObjectiveIndex = 0;
    bool componentInitialized = false;
    ref<objectiveEventSystem> currentObjectiveEventSystem;  ///< The complete one on the panel.
    bool startMissionAfterPressingClosingStationActive = false;

    void setCurrentObjectiveStationSystem(ref<objectiveStationSystem> station);
    void openOrCloseObjectiveStationMenu(bool state);

    void openOrCloseObjectiveMenuFromTouch() { openOrCloseObjectiveStationMenu(!menuOpened); }

    void openOrCloseObjectiveStationMenuByButton();  ///< Leaves the station, too.
    void setObjectiveInfoList();

    // A board
    void checkPressedMission(ref<sceneObject> objectiveSlot);
    void acceptMissionFromObjectiveStationPanel();

    void setButtonsColor(bool canAccept) { setUsableColor(acceptObjectiveButtonImage, canAccept); }

    // A character
    void acceptMissionFromCharacterObjectivePanel();
    void getMissionRewardFromCharacterObjectivePanel();
    void checkIfMissionsAvailableInCharacter();
    void updateChracterObjectiveTextContent(const missionTexts&);

    void stopAcceptMissionFromCharacterObjectivePanelRoutine() { acceptMissionFromCharacterRoutine.stop(); }

    void checkStartCurrentMission();

    void startCurrentMission() {
        if (currentObjectiveInfo) startOrAddToLog(currentObjectiveInfo->mainObjectiveEventSystem);
    }

    // News
    void showMissionCompleteMessage();
    void showMissionCompleteMessageTemporarily(float delayToDisablePanel);
    void showMissionComplete(ref<objectiveEventSystem> mission, float delayToDisablePanel);  ///< Of this one, whatever else runs.
    void enableAndSetMissionCompletePanelInfo();
    void disableMissionCompletePanel();
    void showMissionAcceptedMessage(const std::string& missionName);
    void enableAndSetMissionAcceptedPanelInfo(const std::string& missionName);
    void disableMissionAcceptedPanel();

protected:
    void start() override;
    void switchedOff() override;
    void updateButtons() override;

private:
    void fillBoard();
    void fillCharacterPanel();

    void showNothingAvailable() { updateChracterObjectiveTextContent({.objectiveName = "NO MISSIONS AVAILABLE"}); }

    void openMissionCompletePanel(const ref<objectiveEventSystem>& mission);
    void collectReward(const ref<objectiveEventSystem>& mission);
    bool playerMeetsLevel(const objectiveEventSystem&) const;
    void startOrAddToLog(const ref<objectiveEventSystem>& mission);
    void leaveStation();
    routine hideMissionCompleteLater(float delay);
    routine hideMissionAcceptedLater();
    routine closeAfterAccept();
    routine startMissionLater(ref<objectiveEventSystem> mission, float delay);
    routineSlot missionCompleteRoutine, acceptMissionFromCharacterRoutine, missionAcceptedRoutine;
};
