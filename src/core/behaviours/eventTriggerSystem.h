#pragma once
#include "blocks/occupants.h"
#include "core/eventParameters.h"
#include "platform/scene/component.h"

/// Runs a list of events when the right object enters or leaves its trigger, at once or one after the other.
class eventTriggerSystem : public component {
public:
    enum class triggerType { enter, exit, both };

    struct eventInfo {
        std::string name;  ///< A label.
        ref<sceneObject> objectToCall;
        std::vector<std::string> functionNameList;  ///< Sent to the object, when neither an event nor a broadcast is on.
        float secondsDelay = 0;                     ///< Before this entry.
        bool useRandomDelay = false;
        vector2 randomDelayRange;
        bool sendSceneObject = false;  ///< Pass `objectToSend` along.
        ref<sceneObject> objectToSend;
        bool sendObjectDetected = false;  ///< First hand over who set the trigger off.
        std::string sendObjectDetectedFunction;
        onlyWith(sendObjectDetected) bool sendObjectDetectedByEvent = false;
        onlyWith(sendObjectDetectedByEvent) eventParameters::eventToCallWithSceneObject eventToSendObjectDetected;
        bool useEventFunction = false;
        event<> eventFunction;
        bool useBroadcastMessage = false;
        std::vector<std::string> broadcastMessageStringList;
        bool useRemoteEvent = false;  ///< On who set the trigger off.
        onlyWith(useRemoteEvent) std::vector<std::string> remoteEventNameList;
    };

    std::vector<shared<eventInfo>> eventList;
    std::vector<shared<eventInfo>> enterEventList, exitEventList;  ///< For the type `both`.
    bool useSameFunctionInList = false;                            ///< Every entry sends `sameFunctionList` and nothing else.
    std::vector<std::string> sameFunctionList;
    bool useSameObjectToCall = false;
    bool callThisObject = false;  ///< That same object is the trigger's own.
    ref<sceneObject> sameObjectToCall;
    bool triggeredByButton = false;   ///< Only `activateEvent` sets it off.
    bool useObjectToTrigger = false;  ///< For one object …
    ref<sceneObject> objectNeededToTrigger;
    bool useTagToTrigger = false;  ///< … or a tag …
    std::string tagNeededToTrigger;
    bool useTagList = false;
    std::vector<std::string> tagList;
    bool justCallOnTrigger = false;               ///< … or anybody.
    bool callFunctionEveryTimeTriggered = false;  ///< Otherwise once, until it is reset.
    bool eventTriggered = false;
    bool dontUseDelay = false;
    bool useSameDelay = false;
    onlyWith(useSameDelay) float generalDelay = 0;
    bool useRandomDelay = false;
    vector2 randomDelayRange;
    triggerType triggerEventType = triggerType::enter;
    bool useLayerMask = false;
    ::layerMask layerMask = ::layerMask::all;
    bool routineActive = false;
    bool setParentToNull = false;  ///< Leave the parent when set off.
    ref<sceneObject> objectDetected;
    bool triggerEventAtStart = false;
    bool isEnter = false, isExit = false;  ///< The last contact, for the type `both`.
    routineSlot eventRoutine;
    ref<sceneObject> currentObjectToCall;

    void activateEvent();
    void activateEventAtOnce();
    void stopEventRoutine();
    void stopAllEventsAndDisableTriggerSystem();  ///< Silent until it is reset.
    void checkTriggerEventEnterType(ref<sceneObject> objectToCheck);
    void checkTriggerEventExitType(ref<sceneObject> objectToCheck);
    void checkTriggerEventTypeByFunction();

    void resetEventTriggered() { eventTriggered = false; }

    void setEventAsTriggered() { eventTriggered = true; }

    ref<sceneObject> getLastObjectDetected() const { return objectDetected; }

    ref<sceneObject> getObjectToCall(ref<sceneObject> defaultObjectToCall) const;

    // For tools.
    void addNewEvent();
    void InsertEventAtIndex(int index);
    void setSimpleFunctionByTag(const std::string& functionName, ref<sceneObject> objectTocall, const std::string& tag);

protected:
    void dataLoaded() override;
    void start() override;
    void step() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    occupants zoneOccupants;
    using entries = std::vector<shared<eventInfo>>;
    const entries& currentList() const;

    bool isSpent() const { return eventTriggered && !callFunctionEveryTimeTriggered; }

    void handleContact(ref<sceneObject>, triggerType contactType);
    void callElementFromList(shared<eventInfo>);
    void handleDetectedObject(const eventInfo&);
    void send(const eventInfo&, const std::vector<std::string>& names, const anyValue&, bool broadcast = false);
    routine callOneByOne();
    bool firstEntryCalled = false;
};
