#include "core/behaviours/eventInfoSystem.h"
#include "core/remoteEventSystem.h"
#include "platform/platform.h"

void eventInfoSystem::raise(eventInfo& entry) {
    entry.eventToUse();
    if (mainRemoteEventSystem && entry.useRemoteEvent) mainRemoteEventSystem->callRemoteEvent(entry.remoteEventName);
}
void eventInfoSystem::activateActionEventInfoList() {
    if (!eventInfoEnabled) return;
    if (useDelayEnabled) eventInfoListRoutine = raiseInTime();
    else for (const auto& entry : std::vector(eventInfoList)) raise(*entry);
}
void eventInfoSystem::stopCheckActionEventInfoList() { eventInfoListRoutine.stop(); }

routine eventInfoSystem::raiseInTime() {
    const whileRunning busy(eventInProcess, eventInfoListRoutine);
    const auto list = eventInfoList;
    for (const auto& entry : list) entry->eventTriggered = false;
    if (useAccumulativeDelay) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            const float delay = list[i]->delayToActivate;
            co_await seconds(delay);
            raise(*list[i]);
        }
        co_return;
    }
    const double begin = gameTime().time;
    for (std::size_t raised = 0; raised < list.size();) {
        co_await nextFrame();
        for (std::size_t i = 0; i < list.size(); ++i) {
            if (list[i]->eventTriggered || gameTime().time - begin <= list[i]->delayToActivate) continue;
            list[i]->eventTriggered = true;
            ++raised;
            raise(*list[i]);
            if (!busy.isLatest() || !eventInfoListRoutine.running()) co_return;  // an entry stopped the list, or began it anew
        }
    }
    co_await nextFrame();
}
void eventInfoSystem::addNewEvent() { eventInfoList.push_back(std::make_shared<eventInfo>()); }
