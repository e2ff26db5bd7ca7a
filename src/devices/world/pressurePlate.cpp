#include "devices/world/pressurePlate.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

/// Plate and frame don't collide.
void pressurePlate::start() {
    if (!plate) return;
    for (const auto& plateCollider : plate->allBelow<collider>(true))
        for (const auto& frameCollider : object().allBelow<collider>(true))
            if (!frameCollider->object().transform.isSameOrBelow(&plate->transform)) plateCollider->ignore(frameCollider);
}

ref<sceneObject> pressurePlate::pressingObject(const ref<collider>& c) const {
    const auto isIgnored = [&](const sceneObject& object) { return std::ranges::find(tagsToIgnore, object.tag()) != tagsToIgnore.end(); };
    const auto body = c->body();
    if (!body || (plate && body->object().transform.isSameOrBelow(&plate->transform))) return nullptr;
    if (isIgnored(c->object()) || isIgnored(*applyDamage::ownerOrSelf(&body->object()))) return nullptr;  // he may lie there
    return &body->object();
}

void pressurePlate::triggerEntered(ref<collider> c) {
    const auto thing = pressingObject(c);
    if (thing && objects.enter(c, thing)) usingPlate = true;
}

void pressurePlate::triggerLeft(ref<collider> c) {
    if (objects.leave(c)) lastExitTime.setToNow();
}

void pressurePlate::frame() {
    if (!usingPlate) return;
    if (!objects.removeInactive(&object()).empty()) lastExitTime.setToNow();
    if (objects.empty() && lastExitTime.hasElapsed(1)) usingPlate = false;
    else if (const bool wasDown = std::exchange(activeFunctionCalled, isDown()); wasDown != activeFunctionCalled)
        (wasDown ? lockFunctionCall : unlockFunctionCall)();
}

/// By its own up: it may lie on a wall.
bool pressurePlate::isDown() const {
    if (!plate || !finalPosition) return false;
    return dot(plate->transform.position() - finalPosition->position(), object().transform.up()) < std::max(minDistance, 0.f);
}
