#pragma once
#include "platform/scene/component.h"

/// Counts what has been done, five crates destroyed for example, and says when that is all.
class taskCounterSystem : public component {
public:
    struct taskInfo {
        std::string taskName;
        bool taskComplete = false;
    };

    bool taskCounterEnabled = true;
    int numberOfTasks = 0;  ///< The length of `taskInfoList`, once a named task is reported.
    std::vector<shared<taskInfo>> taskInfoList;
    int currentTaskCounter = 0;
    bool taskComplete = false, showDebugPrint = false;
    event<> eventOnTaskCounterComplete;
    bool checkIfUndoTaskComplete = false;  ///< A task that is taken back can make it incomplete again.
    event<> eventOnUndoTaskComplete;

    void increaseMultipleTaskCounter(int change);

    void increaseTaskCounter() { increaseMultipleTaskCounter(1); }

    void decreaseTaskCounter() { increaseMultipleTaskCounter(-1); }

    void completeTaskCounter() { increaseMultipleTaskCounter(numberOfTasks); }

    void addTaskCompleteState(const std::string& taskName) { setTaskComplete(taskName, true); }

    void removeTaskCompleteState(const std::string& taskName) { setTaskComplete(taskName, false); }

private:
    void setTaskComplete(const std::string& taskName, bool isDone);
};

/// Does a step of a mission that it knows by its number only.
class setMissionSubObjectiveStateRemotelySystem : public component {
public:
    int missionID = 0;
    std::string subObjectiveName;

    void addSubObjectiveCompleteRemotely() { sendMissionInfo(subObjectiveName); }

    void addSubObjectiveCompleteRemotely(const std::string& customSubObjectiveName) { sendMissionInfo(customSubObjectiveName); }

    void sendMissionInfo(const std::string& newSubObjectiveName);

    void setMissionID(int newID) { missionID = newID; }

    void setSubObjectiveName(const std::string& newName) { subObjectiveName = newName; }
};
