#pragma once
#include "platform/scene/component.h"

class remoteEventSystem;

/// A list of events: all at once, one after the other, or each at its own time after the start.
class eventInfoSystem : public component {
public:
    struct eventInfo {
        float delayToActivate = 0;  ///< Seconds.
        event<> eventToUse;
        bool useRemoteEvent = false;
        std::string remoteEventName;
        bool eventTriggered = false;
    };

    bool eventInfoEnabled = true;
    bool useDelayEnabled = true;
    std::vector<shared<eventInfo>> eventInfoList;
    ref<remoteEventSystem> mainRemoteEventSystem;
    bool useAccumulativeDelay = false;  ///< Each delay begins when the one before has passed.
    bool eventInProcess = false;
    routineSlot eventInfoListRoutine;

    void activateActionEventInfoList();
    void stopCheckActionEventInfoList();

    void setEventInfoEnabledState(bool state) { eventInfoEnabled = state; }

    // For tools.
    void addNewEvent();

private:
    void raise(eventInfo&);
    routine raiseWithDelays();
};
