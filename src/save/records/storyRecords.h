#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

// Missions, conversations, the stations that somebody has found, and the states of event machines, as saved games hold them.

struct persistanceMissionInfo {
    int missionScene = 0, missionID = 0;
    bool disableObjectivePanelOnMissionComplete = false;
    bool missionComplete = false, missionInProcess = false, rewardObtained = false, missionAccepted = false;
    std::string objectiveName, objectiveDescription, objectiveFullDescription, objectiveLocation, objectiveRewards;
    std::vector<bool> subObjectiveCompleteList;
};

struct persistancePlayerMissionInfo {
    int playerID = 0;
    std::vector<shared<persistanceMissionInfo>> missionsList;
};

struct persistancePlayerMissionsListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerMissionInfo>> playerMissionsList;
};

struct persistanceDialogContentInfo {
    int dialogContentID = 0, dialogContentScene = 0;
    int currentDialogIndex = 0;
};

struct persistancePlayerDialogContentInfo {
    int playerID = 0;
    std::vector<shared<persistanceDialogContentInfo>> dialogContentList;
};

struct persistanceDialogContentListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerDialogContentInfo>> playerDialogContentList;
};

struct persistanceTravelStationInfo {
    int sceneNumberToLoad = 0, levelManagerIDToLoad = 0;
};

struct persistancePlayerTravelStationInfo {
    int playerID = 0;
    std::vector<shared<persistanceTravelStationInfo>> travelStationList;
};

struct persistanceTravelStationListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerTravelStationInfo>> playerTravelStationList;
};

struct persistanceEventMachineInfo {
    int machineScene = 0;
    std::string machinePath, currentState;
};

struct persistancePlayerEventMachineInfo {
    int playerID = 0;
    std::vector<shared<persistanceEventMachineInfo>> machineList;
};

struct persistanceEventMachineListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerEventMachineInfo>> playerMachineList;
};
