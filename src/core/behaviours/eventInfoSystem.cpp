#include "core/behaviours/eventInfoSystem.h"
#include "blocks/fill.h"
#include "blocks/timedMarks.h"
#include "core/remoteEventSystem.h"

void eventInfoSystem::raise(eventInfo& entry) {
    entry.eventToUse();
    fillFrom(object(), mainRemoteEventSystem);
    if (entry.useRemoteEvent) remoteEventSystem::callAll(mainRemoteEventSystem, {entry.remoteEventName});
}
void eventInfoSystem::activateActionEventInfoList() {
    if (!eventInfoEnabled) return;
    if (useDelayEnabled) eventInfoListRoutine = raiseInTime();
    else for (const auto& entry : std::vector(eventInfoList)) raise(*entry);
}
void eventInfoSystem::stopCheckActionEventInfoList() { eventInfoListRoutine.stop(); }

routine eventInfoSystem::raiseInTime() {
    const whileRunning busy(eventInProcess, eventInfoListRoutine);
    const auto isWanted = [&] { return busy.isLatest() && eventInfoListRoutine.running(); };  // an entry may stop the list, or begin it anew
    const bool inTurn = useAccumulativeDelay;
    co_await timedMarks(*this, eventInfoList, inTurn, [&](eventInfo& entry) { raise(entry); return isWanted(); });
    if (!inTurn && isWanted()) co_await nextFrame();
}
void eventInfoSystem::addNewEvent() { eventInfoList.push_back(std::make_shared<eventInfo>()); }
