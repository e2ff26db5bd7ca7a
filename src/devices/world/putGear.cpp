#include "devices/world/putGear.h"
#include "blocks/easedMove.h"
#include "core/MVX_Utils.h"
#include "devices/world/rotatoryGear.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void putGear::triggerEntered(ref<collider> c) {
    const ref<sceneObject> object = &c->object();
    if (gear || !initPos || !finalPos || !object->get<rotatoryGear>()) return;
    gear = object;
    checkToDropObjectOnRail();  // first: whoever drops it restores its parent and body
    if (!gear) return;
    if (const auto body = gear->get<rigidBody>()) world().destroyNow(body);
    if (parent) gear->transform.setParent(&parent->transform);
    movePos = initPos->transform.position();
    disposed = engaged = false;
    gearRoutine = alignGear();
    eventOnGearPlaced();
}

void putGear::checkToDropObjectOnRail() { MVX_Utils::checkDropObject(gear); }

/// Goes on with one that it was turning when switched off.
void putGear::switchedOn() {
    if (gear && !disposed) gearRoutine = alignGear();
}

routine putGear::alignGear() {
    easedMove easing(1);
    while (!easing.isOver()) {
        co_await nextFrame();
        if (!gear || !finalPos) co_return;
        gear->transform.setRotation(slerp(gear->transform.rotation(), finalPos->transform.rotation(), easing.nextLerpFactor()));
    }
    disposed = true;
}

void putGear::frame() {
    if (!disposed || !gear || !finalPos) return;
    transform& gearTransform = gear->transform;
    gearTransform.setPosition(moveToward(gearTransform.position(), movePos, 5 * frameTime()));
    if (!(gearTransform.position() == movePos)) return;
    if (engaged) {
        setEnabled(false);
        gearRoutine = awaitGearRemoval();
    } else movePos = finalPos->transform.position();
    engaged = !engaged;
}

routine putGear::awaitGearRemoval() {
    co_await until([this] { return !gear; });
    setEnabled(true);
}
