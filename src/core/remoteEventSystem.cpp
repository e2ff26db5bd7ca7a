#include "core/remoteEventSystem.h"
#include "blocks/named.h"

void remoteEventSystem::callRemoteEvent(const std::string& eventName) {
    if (!remoteEventsEnabled) return;
    for (const auto& entry : std::vector(eventInfoList)) {
        currentEventInfo = entry;
        if (!entry->eventEnabled || entry->Name != eventName) continue;
        if (entry->useRegularEvent) entry->eventToActive();
        return;
    }
}

void remoteEventSystem::callEvents(ref<remoteEventSystem> target, std::vector<std::string> names) {
    for (const std::string& name : names)
        if (target) target->callRemoteEvent(name);
}

template <class V>
void remoteEventSystem::callWith(const std::string& name, bool eventInfo::*usesValue, event<V> eventInfo::*valueEvent, const V& value) {
    if (!remoteEventsEnabled) return;
    for (const auto& entry : std::vector(eventInfoList)) {
        currentEventInfo = entry;
        if (!entry->eventEnabled || entry->Name != name || !((*entry).*usesValue)) continue;
        ((*entry).*valueEvent)(value);
        return;
    }
}

void remoteEventSystem::callRemoteEventWithAmount(const std::string& eventName, float amount) {
    callWith(eventName, &eventInfo::useAmountOnEvent, &eventInfo::eventToActiveAmount, amount);
}

void remoteEventSystem::callRemoteEventWithBool(const std::string& eventName, bool state) {
    callWith(eventName, &eventInfo::useBoolOnEvent, &eventInfo::eventToActiveBool, state);
}

void remoteEventSystem::callRemoteEventWithSceneObject(const std::string& eventName, ref<sceneObject> objectToSend) {
    callWith(eventName, &eventInfo::useSceneObjectOnEvent, &eventInfo::eventToActiveSceneObject, objectToSend);
}

void remoteEventSystem::callRemoteEventWithTransform(const std::string& eventName, ref<transform> transformToSend) {
    callWith(eventName, &eventInfo::useTransformOnEvent, &eventInfo::eventToActiveTransform, transformToSend);
}

void remoteEventSystem::setEnabledOrDisabledEventState(bool state, const std::string& eventName) {
    if (const auto entry = firstNamed(eventInfoList, eventName)) entry->eventEnabled = state;
}

void remoteEventSystem::checkRemoteEventsOnStartList() { callEvents(this, remoteEventsOnStartList); }

void remoteEventSystem::start() {
    if (activateRemoteEventsOnStart) run(callStartEvents());
}

routine remoteEventSystem::callStartEvents() {
    co_await endOfFrame();
    checkRemoteEventsOnStartList();
}
