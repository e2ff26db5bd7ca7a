#include "core/behaviours/eventTriggerSystem.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "core/replaceParentByBody.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

static bool hasTriggerZone(const component& part) {
    const auto zone = part.object().get<collider>();
    return zone && zone->isTrigger();
}

static bool dependsOnContact(const eventTriggerSystem& trigger, bool reacting) {
    const bool reactsToContact = trigger.useTagToTrigger || trigger.useObjectToTrigger || trigger.justCallOnTrigger;
    return reactsToContact == reacting && !trigger.triggeredByButton && !trigger.triggerEventAtStart;
}

static bool usesTwoLists(const eventTriggerSystem& trigger) { return trigger.triggerEventType == eventTriggerSystem::triggerType::both; }

static const faults events[] = {
        {[](const eventTriggerSystem& trigger) { return hasTriggerZone(trigger) && dependsOnContact(trigger, false); },
                "nobody who comes sets it off: say \"useTagToTrigger\": true, for a tagList too, \"useObjectToTrigger\" or \"justCallOnTrigger\"; or \"triggeredByButton\": true, if something calls its activateEvent"},
        {[](const eventTriggerSystem& trigger) {
             return !hasTriggerZone(trigger) && dependsOnContact(trigger, true) && !trigger.eventList.empty();
         },
                "nobody can walk into it: add \"boxCollider\": { \"isTrigger\": true }"},
        {[](const eventTriggerSystem& trigger) { return usesTwoLists(trigger) && !trigger.eventList.empty(); },
                "with \"triggerEventType\": \"both\" its enterEventList and exitEventList count, not its eventList"},
        {[](const eventTriggerSystem& trigger) {
             return !usesTwoLists(trigger) && !(trigger.enterEventList.empty() && trigger.exitEventList.empty());
         },
                "its enterEventList and exitEventList count only with \"triggerEventType\": \"both\""},
};

void eventTriggerSystem::dataLoaded() { replaceParentByBody(objectNeededToTrigger); }

void eventTriggerSystem::start() {
    if (triggerEventAtStart) activateEvent();
}

// Who sets it off

void eventTriggerSystem::triggerEntered(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    if (useLayerMask && !layerMask.has(occupant->layer())) return;
    if (justCallOnTrigger && occupants::isTriggerOnBody(c)) return;
    if (zoneOccupants.enter(c, occupant)) checkTriggerEventEnterType(occupant);
}

void eventTriggerSystem::triggerLeft(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    if (zoneOccupants.leave(c) && (!useLayerMask || layerMask.has(occupant->layer()))) checkTriggerEventExitType(occupant);
}

void eventTriggerSystem::step() {
    for (const auto& occupant : zoneOccupants.removeGone(object())) checkTriggerEventExitType(occupant);
}

void eventTriggerSystem::switchedOff() {
    zoneOccupants.clear();
    if (!object().isActiveInScene() && eventRoutine.running() && !firstEntryCalled) eventTriggered = false;  // else it goes on
}

void eventTriggerSystem::checkTriggerEventEnterType(ref<sceneObject> objectToCheck) { handleContact(objectToCheck, triggerType::enter); }

void eventTriggerSystem::checkTriggerEventExitType(ref<sceneObject> objectToCheck) { handleContact(objectToCheck, triggerType::exit); }

void eventTriggerSystem::handleContact(ref<sceneObject> occupant, triggerType contactType) {
    if (!occupant || isSpent() || triggeredByButton) return;
    if (triggerEventType == triggerType::both) {
        isEnter = contactType == triggerType::enter;
        isExit = !isEnter;
    } else if (triggerEventType != contactType) return;

    const auto fire = [&] {
        objectDetected = occupant;
        activateEvent();
    };
    const bool rightTag = useTagList ? contains(tagList, occupant->tag()) : occupant->hasTag(tagNeededToTrigger);
    if (useObjectToTrigger && occupant == objectNeededToTrigger) fire();
    if (useTagToTrigger && rightTag) fire();
    if (justCallOnTrigger) fire();
}

void eventTriggerSystem::checkTriggerEventTypeByFunction() {
    if (!isSpent() && !triggeredByButton) activateEvent();
}

// What it does

void eventTriggerSystem::activateEvent() {
    if (isSpent()) return;
    eventTriggered = true;
    if (setParentToNull) object().transform.setParent({});
    if (dontUseDelay) activateEventAtOnce();
    else if (object().isActiveInScene()) eventRoutine = callOneByOne();
    else eventTriggered = false;  // nothing runs there: it can still be set off
}

const eventTriggerSystem::entries& eventTriggerSystem::currentList() const {
    return triggerEventType != triggerType::both ? eventList : isExit ? exitEventList : enterEventList;
}

void eventTriggerSystem::activateEventAtOnce() {
    for (const auto& entry : entries(currentList())) callElementFromList(entry);
}

routine eventTriggerSystem::callOneByOne() {
    const scopedFlag busy(routineActive, eventRoutine);
    firstEntryCalled = false;
    const entries list = currentList();
    double dueTime = gameTime().time;  // each counts from when the one before was due, up to a frame before it was called
    for (std::size_t i = 0; i < list.size(); ++i) {
        const eventInfo& entry = *list[i];
        const vector2 delayRange = useSameDelay ? randomDelayRange : entry.randomDelayRange;
        const bool isRandom = useSameDelay ? useRandomDelay : entry.useRandomDelay;
        const float fixedDelay = useSameDelay ? generalDelay : entry.secondsDelay;
        const float delay = isRandom ? randomFloat(delayRange.x, delayRange.y) : fixedDelay;
        dueTime += delay;
        co_await seconds(dueTime - gameTime().time);
        firstEntryCalled = true;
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

void eventTriggerSystem::callElementFromList(shared<eventInfo> entry) {
    const anyValue sentValue = entry->sendSceneObject ? anyValue(entry->objectToSend) : anyValue();
    if (useSameFunctionInList) return send(*entry, sameFunctionList, sentValue);
    if (objectDetected) handleDetectedObject(*entry);
    if (entry->useEventFunction) entry->eventFunction();
    else if (entry->useBroadcastMessage) send(*entry, entry->broadcastMessageStringList, {}, true);
    else send(*entry, entry->functionNameList, sentValue);
}

void eventTriggerSystem::handleDetectedObject(const eventInfo& entry) {
    if (entry.sendObjectDetected) {
        if (entry.sendObjectDetectedByEvent) entry.eventToSendObjectDetected(objectDetected);
        else send(entry, {entry.sendObjectDetectedFunction}, objectDetected);
    }
    if (!entry.useRemoteEvent || !objectDetected) return;
    auto remote = objectDetected->get<remoteEventSystem>();
    if (!remote) remote = partOf(objectDetected, &playerComponentsManager::mainRemoteEventSystem);
    remoteEventSystem::callEvents(remote, entry.remoteEventNameList);
}

void eventTriggerSystem::send(const eventInfo& entry, const std::vector<std::string>& names, const anyValue& value, bool broadcast) {
    for (const auto& name : std::vector(names)) {
        currentObjectToCall = getObjectToCall(entry.objectToCall);
        if (!currentObjectToCall)
            logWarning("WARNING: no object to call has been configure on the event trigger system " + object().name
                            + ", check it is correctly assigned",
                    this);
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
