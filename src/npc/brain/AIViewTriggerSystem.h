#pragma once
#include "blocks/overlapTracker.h"
#include "blocks/intervalTimer.h"
#include "platform/scene/component.h"

class findObjectivesSystem;

/// What lies before an NPC's eyes: whoever comes into this box is looked at closely. The box asks; it is never in the world.
class AIViewTriggerSystem : public component {
public:
    bool checkTriggerEnabled = true, onTriggerEnter = false, onTriggerExit = false;
    bool useEvents = false;
    event<> onTriggerEnterEvent, onTriggerExitEvent;
    bool useOnTriggerEnterEventWithObject = false;
    event<ref<sceneObject>> onTriggerEnterEventWithObject;
    bool useOnTriggerExitEventWithObject = false;
    event<ref<sceneObject>> onTriggerExitEventWithObject;
    ref<findObjectivesSystem> mainFindObjectivesSystem;

    void setCheckTriggerEnabledState(bool state) { checkTriggerEnabled = state; }

protected:
    void created() override;
    void frame() override;
    void switchedOff() override { detected.reset(); }

private:
    ref<collider> shape;
    overlapTracker detected;
    intervalTimer checkTimer{0.1f};
};
