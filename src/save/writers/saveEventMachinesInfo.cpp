#include "save/writers/saveEventMachinesInfo.h"
#include "blocks/eventMachine.h"
#include "platform/scene/loading.h"

std::shared_ptr<persistancePlayerEventMachineInfo> saveEventMachinesInfo::getPersistanceList(int playerID, bool) {
    const auto kept = std::make_shared<persistancePlayerEventMachineInfo>(playerID);
    for (const auto& its : world().all<eventMachine>())
        if (!its->stateToSave().empty()) kept->machineList.push_back(std::make_shared<persistanceEventMachineInfo>(currentScene(), its->object().path(), its->stateToSave()));
    for (const auto& saved : persistanceInfoList) if (saved->machineScene != currentScene()) kept->machineList.push_back(saved);
    return kept;
}
/// Also those that sleep yet. Of several on one thing each has its own record, in their order.
void saveEventMachinesInfo::loadInfoOnMainComponent() {
    for (auto saved = persistanceInfoList.begin(); saved != persistanceInfoList.end(); ++saved) {
        const auto thing = (*saved)->machineScene == currentScene() ? world().find((*saved)->machinePath) : nullptr;
        if (!thing) continue;
        const auto machines = thing->all<eventMachine>();
        const auto isItsToo = [&](const auto& each) { return each->machineScene == currentScene() && each->machinePath == (*saved)->machinePath; };
        const std::size_t place = std::count_if(persistanceInfoList.begin(), saved, isItsToo);
        if (place < machines.size()) machines[place]->resume((*saved)->currentState);
    }
}
