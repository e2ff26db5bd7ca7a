#include "core/behaviours/eventInfoSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/runTimedEvents.h"
#include "core/remoteEventSystem.h"

void eventInfoSystem::raise(eventInfo& entry) {
    entry.eventToUse();
    assignMissing(object(), mainRemoteEventSystem);
    if (entry.useRemoteEvent) remoteEventSystem::callEvents(mainRemoteEventSystem, {entry.remoteEventName});
}

void eventInfoSystem::activateActionEventInfoList() {
    if (!eventInfoEnabled) return;
    if (useDelayEnabled) eventInfoListRoutine = raiseWithDelays();
    else
        for (const auto& entry : std::vector(eventInfoList)) raise(*entry);
}

void eventInfoSystem::stopCheckActionEventInfoList() { eventInfoListRoutine.stop(); }

routine eventInfoSystem::raiseWithDelays() {
    const scopedFlag runFlag(eventInProcess, eventInfoListRoutine);
    // an entry may stop the list, or begin it anew
    const auto isStillRunning = [&] { return runFlag.isLatestRun() && eventInfoListRoutine.running(); };
    const bool areDelaysAccumulative = useAccumulativeDelay;
    co_await runTimedEvents(*this, eventInfoList, areDelaysAccumulative, [&](eventInfo& entry) {
        raise(entry);
        return isStillRunning();
    });
    if (!areDelaysAccumulative && isStillRunning()) co_await nextFrame();
}

void eventInfoSystem::addNewEvent() { eventInfoList.push_back(std::make_shared<eventInfo>()); }
