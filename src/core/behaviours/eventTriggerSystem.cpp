#include "core/behaviours/eventTriggerSystem.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "platform/physics/collider.h"
#include "platform/platform.h"

void eventTriggerSystem::start() { if (triggerEventAtStart) activateEvent(); }

// Who sets it off

void eventTriggerSystem::triggerEntered(ref<collider> c) {
    if (useLayerMask && !layerMask.has(c->object().layer())) return;
    inside.enter(c, &c->object());
    checkTriggerEventEnterType(&c->object());
}
void eventTriggerSystem::triggerLeft(ref<collider> c) {
    inside.leave(c);
    if (!useLayerMask || layerMask.has(c->object().layer())) checkTriggerEventExitType(&c->object());
}
/// Who is switched off inside has left, too.
void eventTriggerSystem::step() { if (!inside.empty()) for (const auto& who : inside.takeGone()) checkTriggerEventExitType(who); }
void eventTriggerSystem::checkTriggerEventEnterType(ref<sceneObject> objectToCheck) { checkContact(objectToCheck, triggerType::enter); }
void eventTriggerSystem::checkTriggerEventExitType(ref<sceneObject> objectToCheck) { checkContact(objectToCheck, triggerType::exit); }

void eventTriggerSystem::checkContact(ref<sceneObject> who, triggerType direction) {
    if (!who || silent() || triggeredByButton) return;
    if (triggerEventType == triggerType::both) {
        isEnter = direction == triggerType::enter;
        isExit = !isEnter;
    } else if (triggerEventType != direction) return;

    const auto fire = [&] {
        objectDetected = who;
        activateEvent();
    };
    const bool rightTag = useTagList ? contains(tagList, who->tag()) : who->hasTag(tagNeededToTrigger);
    if (useObjectToTrigger && who == objectNeededToTrigger) fire();
    if (useTagToTrigger && rightTag) fire();
    if (justCallOnTrigger) fire();
}
void eventTriggerSystem::checkTriggerEventTypeByFunction() { if (!silent() && !triggeredByButton) activateEvent(); }

// What it does

void eventTriggerSystem::activateEvent() {
    if (silent()) return;
    eventTriggered = true;
    if (setParentToNull) object().transform.setParent({});
    if (dontUseDelay) activateEventAtOnce();
    else eventRoutine = callOneByOne();
}
const eventTriggerSystem::entries& eventTriggerSystem::currentList() const {
    return triggerEventType != triggerType::both ? eventList : isExit ? exitEventList : enterEventList;
}
void eventTriggerSystem::activateEventAtOnce() { for (const auto& entry : entries(currentList())) callElementFromList(entry); }
routine eventTriggerSystem::callOneByOne() {
    const whileRunning busy(routineActive, eventRoutine);
    const entries list = currentList();
    for (std::size_t i = 0; i < list.size(); ++i) {
        const eventInfo& entry = *list[i];
        const vector2 range = useSameDelay ? randomDelayRange : entry.randomDelayRange;
        const bool random = useSameDelay ? useRandomDelay : entry.useRandomDelay;
        const float fixed = useSameDelay ? generalDelay : entry.secondsDelay;
        const float delay = random ? randomFloat(range.x, range.y) : fixed;
        co_await seconds(delay);
        callElementFromList(list[i]);
    }
}
void eventTriggerSystem::stopEventRoutine() { eventRoutine.stop(); }
void eventTriggerSystem::stopAllEventsAndDisableTriggerSystem() {
    stopEventRoutine();
    callFunctionEveryTimeTriggered = false;
    eventTriggered = true;
}

// One entry

ref<sceneObject> eventTriggerSystem::getObjectToCall(ref<sceneObject> defaultObjectToCall) const {
    return !useSameObjectToCall ? defaultObjectToCall : callThisObject ? ref<sceneObject>(&object()) : sameObjectToCall;
}
void eventTriggerSystem::callElementFromList(std::shared_ptr<eventInfo> entry) {
    const argument sent = entry->sendSceneObject ? argument(entry->objectToSend) : argument();
    if (useSameFunctionInList) return send(*entry, sameFunctionList, sent);
    if (objectDetected) handOnDetectedObject(*entry);
    if (entry->useEventFunction) entry->eventFunction();
    else if (entry->useBroadcastMessage) send(*entry, entry->broadcastMessageStringList, {}, true);
    else send(*entry, entry->functionNameList, sent);
}
void eventTriggerSystem::handOnDetectedObject(const eventInfo& entry) {
    if (entry.sendObjectDetected) {
        if (entry.sendObjectDetectedByEvent) entry.eventToSendObjectDetected(objectDetected);
        else send(entry, {entry.sendObjectDetectedFunction}, objectDetected);
    }
    if (!entry.useRemoteEvent || !objectDetected) return;
    auto remote = objectDetected->get<remoteEventSystem>();
    if (!remote) remote = partOf(objectDetected, &playerComponentsManager::mainRemoteEventSystem);
    for (const auto& name : std::vector(entry.remoteEventNameList)) if (remote) remote->callRemoteEvent(name);
}
void eventTriggerSystem::send(const eventInfo& entry, const std::vector<std::string>& names, const argument& value, bool broadcast) {
    for (const auto& name : std::vector(names)) {
        currentObjectToCall = getObjectToCall(entry.objectToCall);
        if (!currentObjectToCall) logWarning("WARNING: no object to call has been configure on the event trigger system " + object().name + ", check it is correctly assigned", this);
        else if (broadcast) currentObjectToCall->broadcast(name, value);
        else currentObjectToCall->send(name, value);
    }
}

// For tools

void eventTriggerSystem::addNewEvent() { eventList.push_back(std::make_shared<eventInfo>()); }
void eventTriggerSystem::InsertEventAtIndex(int index) {
    eventList.insert(eventList.begin() + clamp(index + 1, 0, static_cast<int>(eventList.size())), std::make_shared<eventInfo>());
}
void eventTriggerSystem::setSimpleFunctionByTag(const std::string& functionName, ref<sceneObject> objectTocall, const std::string& tag) {
    addNewEvent();
    eventList.back()->objectToCall = objectTocall;
    eventList.back()->functionNameList = {functionName};
    useTagToTrigger = true;
    tagNeededToTrigger = tag;
}
