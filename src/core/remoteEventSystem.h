#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

/// Named events that others raise on this object without knowing who listens. Names match exactly.
class remoteEventSystem : public component {
public:
    struct eventInfo {
        std::string Name;
        bool eventEnabled = true;
        bool useRegularEvent = true;  ///< Answers calls without a value.
        event<> eventToActive;
        bool useAmountOnEvent = false;
        eventParameters::eventToCallWithAmount eventToActiveAmount;
        bool useBoolOnEvent = false;
        eventParameters::eventToCallWithBool eventToActiveBool;
        bool useSceneObjectOnEvent = false;
        eventParameters::eventToCallWithSceneObject eventToActiveSceneObject;
        bool useTransformOnEvent = false;
        eventParameters::eventToCallWithTransform eventToActiveTransform;
    };

    bool remoteEventsEnabled = true;
    bool activateRemoteEventsOnStart = false;
    std::vector<std::string> remoteEventsOnStartList;
    std::vector<shared<eventInfo>> eventInfoList;
    shared<eventInfo> currentEventInfo;  ///< The entry examined last.

    /// The first enabled entry of that name, and only that one, answers.
    void callRemoteEvent(const std::string& eventName);

    void callRemoveEvent(const std::string& eventName) { callRemoteEvent(eventName); }

    /// Calls each of them in turn, as long as the target exists.
    static void callEvents(ref<remoteEventSystem> target, std::vector<std::string> names);
    // With a value: the first enabled entry of that name that answers this kind.
    void callRemoteEventWithAmount(const std::string& eventName, float amount);
    void callRemoteEventWithBool(const std::string& eventName, bool state);
    void callRemoteEventWithSceneObject(const std::string& eventName, ref<sceneObject> objectToSend);
    void callRemoteEventWithTransform(const std::string& eventName, ref<transform> transformToSend);

    void setEnabledEventState(const std::string& eventName) { setEnabledOrDisabledEventState(true, eventName); }

    void setDisabledEventState(const std::string& eventName) { setEnabledOrDisabledEventState(false, eventName); }

    void setEnabledOrDisabledEventState(bool state, const std::string& eventName);
    void checkRemoteEventsOnStartList();

protected:
    void start() override;

private:
    template <class V>
    void callWith(const std::string& name, bool eventInfo::*usesValue, event<V> eventInfo::*valueEvent, const V&);
    routine callStartEvents();
};
