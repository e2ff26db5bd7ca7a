/*
 * Turns the event machines of the open scene into records and puts loaded records back onto them.
 * Saving gathers the machines below the scene's roots, then adds the records of other scenes from
 * the last load, so that progress made there isn't lost when the slot is written again. Loading
 * matches a record to a machine by scene index and object path.
 */
#include "save/writers/saveEventMachinesInfo.h"
#include "blocks/eventMachine.h"
#include "platform/scene/loading.h"

/// Also those that sleep: many a machine goes to sleep when it is done, or wakes late.
static std::vector<ref<eventMachine>> machinesInScene() {
    std::vector<ref<eventMachine>> found;
    for (const transform* root : world().roots())
        for (const auto& machine : root->object().allBelow<eventMachine>(true)) found.push_back(machine);
    return found;
}

shared<persistancePlayerEventMachineInfo> saveEventMachinesInfo::getPersistanceList(int playerID, bool) {
    const auto record = std::make_shared<persistancePlayerEventMachineInfo>(playerID);
    for (const auto& machine : machinesInScene())
        record->machineList.push_back(std::make_shared<persistanceEventMachineInfo>(currentSceneIndex(), machine->object().path(),
                machine->stateToSave()));
    for (const auto& saved : persistanceInfoList)
        if (saved->machineScene != currentSceneIndex()) record->machineList.push_back(saved);
    return record;
}

/// Those with the same path have their records in the same order.
void saveEventMachinesInfo::loadInfoOnMainComponent() {
    if (!belongsToFirstPlayer()) return;
    // A copy, because each matched record is struck off: two machines with the same path then get
    // the first and the second record, while persistanceInfoList stays whole for the next save.
    auto remaining = persistanceInfoList;
    for (const auto& machine : machinesInScene()) {
        const auto saved = std::ranges::find_if(remaining, [&](const auto& each) {
            return each->machineScene == currentSceneIndex() && each->machinePath == machine->object().path();
        });
        if (saved == remaining.end()) continue;
        machine->resume((*saved)->currentState);
        remaining.erase(saved);
    }
}
