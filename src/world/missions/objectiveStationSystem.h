#pragma once
#include "platform/scene/component.h"

class objectiveEventSystem;
class objectiveStationUISystem;
class playerComponentsManager;

/// Offers missions: a board all of them, a character one after the other. Or it only holds those that something else begins.
class objectiveStationSystem : public component {
public:
    struct objectiveInfo {
        std::string Name;
        ref<objectiveEventSystem> mainObjectiveEventSystem;
    };

    int maxDailyMissions = 3;
    std::vector<ref<sceneObject>> missionsList;  ///< Of these some are drawn, each once.
    bool useCharacterObjectivePanel = false;
    int currentCharacterObjectiveIndex = 0;                ///< What a character offers now.
    bool startMissionAfterPressingClosingStation = false;  ///< Not before the station is closed.
    bool useDelayToStartMission = false;
    float delayToStartMission = 0;
    std::vector<shared<objectiveInfo>> objectiveInfoList;  ///< Without any: the missions below it.
    bool usingObjectiveStation = false, firstTimeMissionsStateChecked = false;
    event<> eventOnMissionAvailables, eventOnAllMissionsComplete;
    std::string explanation;  ///< For tools.
    ref<sceneObject> currentPlayer;
    ref<playerComponentsManager> mainPlayerComponentsManager;
    ref<objectiveStationUISystem> currentObjectiveStationUISystem;

    void setCurrentPlayer(ref<sceneObject> player);
    void activateObjectiveStation();  ///< Or closes it.
    void checkMissionsState();
    bool isThereMissionsAvailableOnStation(int indexMissionToCheck) const;

    void increaseCurrentCharacterObjectiveIndex() { setCurrentCharacterObjectiveIndex(currentCharacterObjectiveIndex + 1); }

    void setCurrentCharacterObjectiveIndex(int newIndex) {
        currentCharacterObjectiveIndex = std::max(std::min(newIndex, static_cast<int>(objectiveInfoList.size()) - 1), 0);
    }

    int getCurrentCharacterObjectiveIndex() const { return currentCharacterObjectiveIndex; }

    void setUsingObjectiveStationState(bool state) { usingObjectiveStation = state; }

    const std::vector<shared<objectiveInfo>>& getObjectiveInfoList() const { return objectiveInfoList; }

    void getActiveMissionsSystemInParent();  ///< Draws the day's missions.

    // For tools
    void getAllMissionsSystemOnLevel();

protected:
    void dataLoaded() override;
    void switchedOff() override;

private:
    void setMenuOpen(bool state);
};
