#include "save/writers/saveEventMachinesInfo.h"
#include "blocks/eventMachine.h"
#include "platform/scene/loading.h"

/// Also those that sleep: many a machine goes to sleep when it is done, or wakes late.
static std::vector<ref<eventMachine>> machinesHere() {
    std::vector<ref<eventMachine>> found;
    for (const transform* root : world().roots()) for (const auto& its : root->object().allBelow<eventMachine>(true)) found.push_back(its);
    return found;
}
shared<persistancePlayerEventMachineInfo> saveEventMachinesInfo::getPersistanceList(int playerID, bool) {
    const auto kept = std::make_shared<persistancePlayerEventMachineInfo>(playerID);
    for (const auto& its : machinesHere()) kept->machineList.push_back(std::make_shared<persistanceEventMachineInfo>(currentScene(), its->object().path(), its->stateToSave()));
    for (const auto& saved : persistanceInfoList) if (saved->machineScene != currentScene()) kept->machineList.push_back(saved);
    return kept;
}
/// Those with the same path have their records in the same order.
void saveEventMachinesInfo::loadInfoOnMainComponent() {
    if (!isFirstPlayers()) return;
    auto left = persistanceInfoList;
    for (const auto& its : machinesHere()) {
        const auto saved = std::ranges::find_if(left, [&](const auto& each) { return each->machineScene == currentScene() && each->machinePath == its->object().path(); });
        if (saved == left.end()) continue;
        its->resume((*saved)->currentState);
        left.erase(saved);
    }
}
