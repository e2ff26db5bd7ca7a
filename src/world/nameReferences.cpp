#include "platform/scene/loading.h"

/// `--check-data` reports a step that no mission has: the mission could never be won.
static const nameReferences steps({"objectiveEventSystem.objectiveInfoList.Name"},
        {"objectiveEventSystem.addSubObjectiveComplete()", "objectiveEventSystem.removeSubObjectiveComplete()",
                "setMissionSubObjectiveStateRemotelySystem.subObjectiveName",
                "setMissionSubObjectiveStateRemotelySystem.addSubObjectiveCompleteRemotely()",
                "setMissionSubObjectiveStateRemotelySystem.sendMissionInfo()"});
static const nameReferences tasks({"taskCounterSystem.taskInfoList.taskName"},
        {"taskCounterSystem.addTaskCompleteState()", "taskCounterSystem.removeTaskCompleteState()"});
static const nameReferences mapIcons({"mapCreator.mapIconTypes.typeName"}, {"mapObjectInformation.typeName"});
static const nameReferences objectiveIcons({"screenObjectivesSystem.objectiveIconList.name"}, {"mapObjectInformation.objectiveIconName"});
