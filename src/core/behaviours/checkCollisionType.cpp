#include "core/behaviours/checkCollisionType.h"
#include "blocks/occupants.h"
#include "core/meantBody.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"

struct checkCollisionType::relay {
    bool counts;
    const event<>& plain;
    bool usesObject;
    const eventParameters::eventToCallWithSceneObject& withObject;
    const std::string& message;
    bool isExit = false;
};

void checkCollisionType::prepared() { meanBody(objectToCollide); }
void checkCollisionType::start() { if (!parent) parent = &object(); }

void checkCollisionType::passOn(const relay& r, ref<sceneObject> other) {
    if (!isEnabled() || !checkCollisionsEnabled || !r.counts) return;
    if (!r.isExit && objectToCollide && other != objectToCollide) return;
    if (r.isExit) active = true;
    if (useEvents) {
        callEvent(r.plain);
        if (r.usesObject) callEventWithObject(r.withObject, other);
    }
    if (!r.message.empty()) (parent ? parent : ref<sceneObject>(&object()))->send(r.message, other);
    active = true;
}
void checkCollisionType::collisionEntered(const collision& c) {
    passOn({onCollisionEnter, onCollisionEnterEvent, useOnCollisionEnterEventWithObject, onCollisionEnterEventWithObject, onCollisionEnterFunctionName}, c.object);
}
void checkCollisionType::collisionLeft(const collision& c) {
    passOn({onCollisionExit, onCollisionExitEvent, useOnCollisionExitEventWithObject, onCollisionExitEventWithObject, onCollisionExitFunctionName, true}, c.object);
}
void checkCollisionType::triggerStayed(ref<collider> c) {
    if (!occupants::isPart(c)) passOn({onTriggerStay, onTriggerStayEvent, useOnTriggerStayEventWithObject, onTriggerStayEventWithObject, onTriggerStayFunctionName}, &c->object());
}
void checkCollisionType::triggerEntered(ref<collider> c) { if (!occupants::isPart(c)) checkTriggerWithSceneObject(&c->object(), true); }
void checkCollisionType::triggerLeft(ref<collider> c) { if (!occupants::isPart(c)) checkTriggerWithSceneObject(&c->object(), false); }
void checkCollisionType::checkTriggerWithSceneObject(ref<sceneObject> obj, bool isEnter) {
    if (isEnter) passOn({onTriggerEnter, onTriggerEnterEvent, useOnTriggerEnterEventWithObject, onTriggerEnterEventWithObject, onTriggerEnterFunctionName}, obj);
    else passOn({onTriggerExit, onTriggerExitEvent, useOnTriggerExitEventWithObject, onTriggerExitEventWithObject, onTriggerExitFunctionName, true}, obj);
}
