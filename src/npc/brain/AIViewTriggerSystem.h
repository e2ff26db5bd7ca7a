#pragma once
#include "blocks/intervalTimer.h"
#include "blocks/overlapTracker.h"
#include "platform/scene/component.h"

class findObjectivesSystem;

/// An NPC's field of view: enemies who enter this box are suspects. Its collider is only polled, never enabled.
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

    void switchedOff() override { collidersInView.reset(); }

private:
    ref<collider> viewCollider;
    overlapTracker collidersInView;
    intervalTimer checkTimer{0.1f};
};
