#include "core/behaviours/checkCollisionType.h"
#include "blocks/occupants.h"
#include "core/replaceParentByBody.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"

struct checkCollisionType::contactSettings {
    bool isUsed;
    const event<>& plainEvent;
    bool usesObjectEvent;
    const eventParameters::eventToCallWithSceneObject& objectEvent;
    const std::string& message;
    bool isExit = false;
};

void checkCollisionType::dataLoaded() { replaceParentByBody(objectToCollide); }

void checkCollisionType::start() {
    if (!parent) parent = &object();
}

void checkCollisionType::forwardContact(const contactSettings& settings, ref<sceneObject> other) {
    if (!isEnabled() || !checkCollisionsEnabled || !settings.isUsed) return;
    if (!settings.isExit && objectToCollide && other != objectToCollide) return;
    if (settings.isExit) active = true;
    if (useEvents) {
        callEvent(settings.plainEvent);
        if (settings.usesObjectEvent) callEventWithObject(settings.objectEvent, other);
    }
    if (!settings.message.empty()) (parent ? parent : ref<sceneObject>(&object()))->send(settings.message, other);
    active = true;
}

void checkCollisionType::collisionEntered(const collision& c) {
    forwardContact({onCollisionEnter, onCollisionEnterEvent, useOnCollisionEnterEventWithObject, onCollisionEnterEventWithObject,
                           onCollisionEnterFunctionName},
            c.otherObject);
}

void checkCollisionType::collisionLeft(const collision& c) {
    forwardContact({onCollisionExit, onCollisionExitEvent, useOnCollisionExitEventWithObject, onCollisionExitEventWithObject,
                           onCollisionExitFunctionName, true},
            c.otherObject);
}

void checkCollisionType::triggerStayed(ref<collider> c) {
    if (!occupants::isTriggerOnBody(c))
        forwardContact({onTriggerStay, onTriggerStayEvent, useOnTriggerStayEventWithObject, onTriggerStayEventWithObject,
                               onTriggerStayFunctionName},
                &c->object());
}

void checkCollisionType::triggerEntered(ref<collider> c) {
    if (!occupants::isTriggerOnBody(c)) checkTriggerWithSceneObject(&c->object(), true);
}

void checkCollisionType::triggerLeft(ref<collider> c) {
    if (!occupants::isTriggerOnBody(c)) checkTriggerWithSceneObject(&c->object(), false);
}

void checkCollisionType::checkTriggerWithSceneObject(ref<sceneObject> obj, bool isEnter) {
    if (isEnter)
        forwardContact({onTriggerEnter, onTriggerEnterEvent, useOnTriggerEnterEventWithObject, onTriggerEnterEventWithObject,
                               onTriggerEnterFunctionName},
                obj);
    else
        forwardContact({onTriggerExit, onTriggerExitEvent, useOnTriggerExitEventWithObject, onTriggerExitEventWithObject,
                               onTriggerExitFunctionName, true},
                obj);
}
