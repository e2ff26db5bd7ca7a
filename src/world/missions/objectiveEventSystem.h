#pragma once
#include "core/eventParameters.h"
#include "world/missions/missionList.h"

class mapObjectInformation;
class objectiveLogSystem;
class playerComponentsManager;
class playerExperienceSystem;
class showGameInfoHud;
class soundClip;
class soundSource;

/// A mission: steps that are done by their names, in order or in any, perhaps against time. A player's log knows it by its
/// number and that of its scene. It is idle, accepted, running or complete; whatever ends a run goes through `end`.
class objectiveEventSystem : public component {
public:
    /// A step.
    struct objectiveInfo {
        std::string Name;  ///< By which it is done.
        bool setObjectiveNameOnScreen = false, setObjectiveDescriptionOnScreen = false;
        onlyWith(setObjectiveNameOnScreen) std::string objectiveName;  ///< On the screen while it is the next one.
        onlyWith(setObjectiveDescriptionOnScreen) std::string objectiveDescription;
        bool objectiveEnabled = true;  ///< Otherwise it isn't asked for, but counts when it is done.
        bool useMapObjectInformation = false;
        ref<mapObjectInformation> currentMapObjectInformation;  ///< Marks where it is to be done.
        bool giveExtraTime = false;
        float extraTime = 0;  ///< Seconds.
        bool subObjectiveComplete = false;
        bool useSoundOnSubObjectiveComplete = false;
        ref<soundClip> soundOnSubObjectiveComplete;
        bool useEventOnSubObjectiveComplete = false;
        event<> eventOnSubObjectiveComplete;
        event<> eventWhenLoadingGameAndSubObjectiveComplete;  ///< If the mission still runs: shows what the step has changed, and gives nothing.
    };

    int missionID = 0, missionScene = 0;  ///< Saves know it by these.
    bool missionAccepted = false, rewardsObtained = false, objectiveInProcess = false, objectiveComplete = false;
    bool useMinPlayerLevel = false;
    int minPlayerLevel = 0;
    event<> eventOnNotEnoughLevel;
    std::vector<shared<objectiveInfo>> objectiveInfoList;
    bool showObjectiveName = false, showObjectiveDescription = false;
    std::string generalObjectiveName, generalObjectiveDescription;
    std::string objectiveFullDescription, objectiveLocaltion, objectiveRewards;  ///< For logs and boards.
    bool hideObjectivePanelsAfterXTime = false;
    onlyWith(hideObjectivePanelsAfterXTime) float timeToHideObjectivePanel = 0;
    bool objectivesFollowsOrder = false;  ///< Passing over an open step fails it.
    int currentSubObjectiveIndex = 0;     ///< So many steps are done.
    bool useTimeLimit = false;
    float timerSpeed = 1;  ///< Its seconds for each of the game's.
    onlyWith(useTimeLimit) float minutesToComplete = 0, secondsToComplete = 0;
    float secondSoundTimerLowerThan = 0;  ///< From so few seconds on it ticks.
    ref<soundClip> secondTimerSound;
    bool addObjectiveToPlayerLogSystem = true;
    event<> eventWhenObjectiveComplete;
    bool callEventWhenObjectiveNotComplete = false;
    onlyWith(callEventWhenObjectiveNotComplete) event<> eventWhenObjectiveNotComplete;
    bool useEventOnObjectiveStart = false;
    event<> eventOnObjectiveStart;  ///< Also when a loaded game goes on with it.
    bool useEventWhenLoadingGameAndObjectiveComplete = false;
    event<> eventWhenLoadingGameAndObjectiveComplete;
    bool useExtraListMapObjectInformation = false;
    std::vector<ref<mapObjectInformation>> extraListMapObjectInformation;  ///< Marked from its start to its end.
    bool useSoundOnSubObjectiveComplete = false, useSoundOnObjectiveNotComplete = false;
    ref<soundClip> soundOnSubObjectiveComplete, soundOnObjectiveNotComplete;  ///< Of the whole mission.
    bool enableAllMapObjectInformationAtOnce = false;                         ///< Otherwise the next step only.
    bool enableAllMapObjectInformationOnTime = false;
    float timeToEnableAllMapObjectInformation = 0;
    int numberOfObjectives = 0;  ///< Steps that are asked for.
    bool setCurrentPlayerManually = false;
    ref<sceneObject> currentPlayerToConfigure;
    bool searchPlayerOnSceneIfNotAssigned = true;
    bool canCancelPreviousMissionToStartNewOne = false;
    eventParameters::eventToCallWithSceneObject eventWhenObjectiveCompleteSendPlayer;
    bool useEventObjectiveCompleteReward = false;
    eventParameters::eventToCallWithSceneObject eventObjectiveCompleteReward;
    bool giveRewardOnObjectiveComplete = false;  ///< Otherwise one fetches it where one took the mission.
    /// While the second one shows, the key "Use" does nothing.
    bool showMissionAcceptedPanel = false, showMissionCompletePanel = false;
    float delayToDisableMissionPanel = 3;
    bool addMissionToLogIfMissionStartsAndNotBeingInProcess = false;                    ///< Its first step starts it.
    onlyWith(showObjectiveDescription) bool showAmountOfSubObjectivesComplete = false;  ///< Behind it.
    bool disableObjectivePanelOnMissionComplete = false;
    bool saveGameOnMissionComplete = false;
    float lastTimeObjectiveInProcess = 0;  ///< Since when it runs; 0 once all marks stand.
    float totalSecondsTimer = 0;           ///< Seconds that are left.
    ref<soundSource> mainAudioSource;
    ref<showGameInfoHud> gameInfoHudManager;
    ref<sceneObject> currentPlayer;
    ref<objectiveLogSystem> currentObjectiveLogSystem;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<playerExperienceSystem> mainPlayerExperienceSystem;
    bool cancellingMisionActive = false;
    std::string currentObjectiveText;  ///< What is to be done, without the count.
    bool playerAssignedProperly = false;

    void setCurrentPlayer(ref<sceneObject> newPlayer);  ///< Whoever has it running keeps it.
    void findPlayerOnScene();

    void startObjective() { begin(false); }

    void resumeObjective() { begin(true); }  ///< As a save says: no level is asked for, and no other mission gives way.

    void addSubObjectiveComplete(const std::string& subObjectiveName);
    void removeSubObjectiveComplete(const std::string& subObjectiveName);
    void stopObjective();            ///< It fails, and can be started again.
    void cancelPreviousObjective();  ///< The same without its sound.
    void setObjectiveComplete();
    void giveRewardToPlayer();  ///< Once.
    void setObjectiveAsCompleteOnLoad(bool rewardsObtainedValue);
    void setSubObjectiveCompleteListState(const std::vector<bool>& list);
    void setStepComplete(int index, bool isDone);  ///< Only noted, even after the mission's end.
    void addObjectiveToPlayerLogMenu();

    missionTexts texts() const {
        return {generalObjectiveName, generalObjectiveDescription, objectiveFullDescription, objectiveLocaltion, objectiveRewards};
    }

    void resetAllSubObjectives();
    void setMissionInfoOnHUd();
    void setMissionInfoOnMap();

    void checkShowAmountOfSubObjectivesComplete() { updateMissionScreen(); }

    void disableHUDElements();

    void checkInCallEventWhenObjectiveNotComplete() {
        if (callEventWhenObjectiveNotComplete) eventWhenObjectiveNotComplete();
    }

    void playAudioSourceShoot(ref<soundClip> clip);

    void disableObjectivePanelsAfterXTime() { disableObjectivePanelRoutine = hidePanelLater(); }

    void stopDisableObjectivePanelRoutine() { disableObjectivePanelRoutine.stop(); }

    std::string convertSeconds() const;

    bool isRewardsObtained() const { return rewardsObtained; }

    void setRewardsObtanedState(bool state) { rewardsObtained = state; }

    bool isMissionAccepted() const { return missionAccepted; }

    void setMissionAcceptedState(bool state) { missionAccepted = state; }

    bool isObjectiveInProcess() const { return objectiveInProcess; }

    bool isObjectiveComplete() const { return objectiveComplete; }

    // For tools
    void assignIDToMission(int newID) { missionID = newID; }

    void assignMissionScene(int newMissionScene) { missionScene = newMissionScene; }

    void addSubObjectiveCompleteFromEditor(const std::string& subObjectiveName) { addSubObjectiveComplete(subObjectiveName); }

    void setObjectiveCompleteFromEditor() { setObjectiveComplete(); }

protected:
    void start() override;
    void frame() override;
    void removedFromScene() override;

private:
    void begin(bool isResumed);
    void beginSingleStepMission();
    void makeCurrentInLog();
    void end(bool isComplete);
    void ensureStepsCounted();
    bool playerMeetsLevel() const;
    int nextStepIndex() const;                                      ///< The one that is asked for now; -1: all are done.
    std::vector<ref<mapObjectInformation>> currentMarkers() const;  ///< Of the steps that are shown.
    void removeMarkerIfUnused(const ref<mapObjectInformation>&) const;
    void removeUnusedMarkers() const;
    void showNextStep();
    bool showsAllMarkers() const;
    void showCurrentMarkers();
    void updateMissionScreen();
    routine hidePanelLater();
    routineSlot disableObjectivePanelRoutine;
    bool isPanelHidden = false, stepsCounted = false;
};
