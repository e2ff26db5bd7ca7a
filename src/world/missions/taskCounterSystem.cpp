#include "world/missions/taskCounterSystem.h"
#include "world/missions/objectiveManager.h"

void taskCounterSystem::increaseMultipleTaskCounter(int change) {
    const bool mayUndo = change < 0 && checkIfUndoTaskComplete;
    if (!taskCounterEnabled || (taskComplete && !mayUndo)) return;
    const auto logDebug = [this](const std::string& text) {
        if (showDebugPrint) logInformation(text);
    };
    logDebug(change > 0 ? "Increasing Task Counter In " + toText(change) : "Decreasing Task Counter In " + toText(-change));
    currentTaskCounter = std::max(currentTaskCounter + change, 0);
    if (currentTaskCounter >= numberOfTasks && !taskComplete) {
        taskComplete = true;
        logDebug("Task Complete");
        eventOnTaskCounterComplete();
    } else if (currentTaskCounter < numberOfTasks && taskComplete) {
        taskComplete = false;
        logDebug("Undoing task Complete");
        eventOnUndoTaskComplete();
    }
}

void taskCounterSystem::setTaskComplete(const std::string& taskName, bool isDone) {
    numberOfTasks = static_cast<int>(taskInfoList.size());
    const auto found = std::ranges::find_if(taskInfoList,
            [&](const auto& task) { return task->taskName == taskName && task->taskComplete != isDone; });
    if (found == taskInfoList.end()) return;
    (*found)->taskComplete = isDone;
    increaseMultipleTaskCounter(isDone ? 1 : -1);
}

void setMissionSubObjectiveStateRemotelySystem::sendMissionInfo(const std::string& newSubObjectiveName) {
    if (const auto missions = world().first<objectiveManager>()) missions->addSubObjectiveCompleteRemotely(newSubObjectiveName, missionID);
}
