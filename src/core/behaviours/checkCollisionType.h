#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

/// Passes contacts on: to events, and as named messages to another object.
class checkCollisionType : public component {
public:
    bool checkCollisionsEnabled = true;
    bool onCollisionEnter = false, onCollisionExit = false, onTriggerEnter = false, onTriggerExit = false, onTriggerStay = false;
    std::string onCollisionEnterFunctionName, onCollisionExitFunctionName, onTriggerEnterFunctionName, onTriggerExitFunctionName,
            onTriggerStayFunctionName;
    ref<sceneObject> parent;           ///< Receives the messages; its own object when empty.
    bool active = false;               ///< There has been a contact that counts.
    ref<sceneObject> objectToCollide;  ///< If set, only it counts; whoever leaves always does.
    bool useEvents = false;
    event<> onCollisionEnterEvent, onCollisionExitEvent, onTriggerEnterEvent, onTriggerExitEvent, onTriggerStayEvent;
    bool useOnCollisionEnterEventWithObject = false;
    eventParameters::eventToCallWithSceneObject onCollisionEnterEventWithObject;
    bool useOnCollisionExitEventWithObject = false;
    eventParameters::eventToCallWithSceneObject onCollisionExitEventWithObject;
    bool useOnTriggerEnterEventWithObject = false;
    eventParameters::eventToCallWithSceneObject onTriggerEnterEventWithObject;
    bool useOnTriggerExitEventWithObject = false;
    eventParameters::eventToCallWithSceneObject onTriggerExitEventWithObject;
    bool useOnTriggerStayEventWithObject = false;
    eventParameters::eventToCallWithSceneObject onTriggerStayEventWithObject;

    void callEvent(const event<>& eventToCall) { eventToCall(); }

    void callEventWithObject(const eventParameters::eventToCallWithSceneObject& eventToCall, ref<sceneObject> objectToSend) {
        eventToCall(objectToSend);
    }

    void checkTriggerWithSceneObject(ref<sceneObject> obj, bool isEnter);  ///< A contact that another component found.

    void setCheckCollisionsEnabledState(bool state) { checkCollisionsEnabled = state; }

protected:
    void dataLoaded() override;
    void start() override;
    void collisionEntered(const collision&) override;
    void collisionLeft(const collision&) override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void triggerStayed(ref<collider>) override;

private:
    struct contactSettings;  // the settings of one kind of contact
    void forwardContact(const contactSettings&, ref<sceneObject> other);
};
