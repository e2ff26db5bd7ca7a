#include "devices/world/fallingPlatform.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
#include "platform/platform.h"

void fallingPlatform::start() {
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    originalPosition = object().transform.position();
    originalRotation = object().transform.rotation();
}

void fallingPlatform::collisionEntered(const collision& c) {
    if (c.object && c.object->hasTag("Player") && standing.enter(c.other, c.object)) noteTouch();
}
void fallingPlatform::collisionLeft(const collision& c) { if (standing.leave(c.other) && standing.empty()) noteExit(); }
void fallingPlatform::noteTouch() {
    if (inside || platformFallen || movePlatformToPosition) return;
    inside = true;
    if (!std::exchange(checkingToFallPlatform, true)) timeOnPlatform = 0;
}
void fallingPlatform::noteExit() { if (std::exchange(inside, false) && resetDelayInExit) timeOnPlatform = 0; }

void fallingPlatform::frame() {
    if (!standing.takeGone().empty() && standing.empty()) noteExit();
    if (movePlatformToPosition || !mainRigidbody) return;
    if (platformFallen && length(mainRigidbody->velocity()) < 1) {
        fallenTime += frameTime();
        if (fallenTime > timeToBackInPosition) wayBack = moveToOriginalPosition();
        return;
    }
    if (!inside && !(keepFallCheckOnFirstContact && checkingToFallPlatform)) return;
    if (fallInTime) timeOnPlatform += frameTime();
    if (fallInTouch || (fallInTime && timeOnPlatform > fallDelay)) fall();
}
void fallingPlatform::fall() {
    mainRigidbody->setKinematic(false);
    mainRigidbody->addForce(object().transform.up() * -extraForceInFall);
    fallenTime = 0;
    inside = checkingToFallPlatform = false;
    platformFallen = true;
}

routine fallingPlatform::moveToOriginalPosition() {
    transform& self = object().transform;
    platformFallen = false;
    movePlatformToPosition = true;
    mainRigidbody->setKinematic(true);
    while (distance(self.position(), originalPosition) > 0.01f || angleBetween(self.rotation(), originalRotation) > 0.5f) {
        const float way = movementSpeed * frameTime();
        self.setPose(moveToward(self.position(), originalPosition, way), slerp(self.rotation(), originalRotation, 1 - std::exp(-way)));
        co_await nextFrame();
    }
    arrive();
}
/// Who has come up with it makes it fall again.
void fallingPlatform::arrive() {
    object().transform.setPose(originalPosition, originalRotation);
    movePlatformToPosition = false;
    if (!standing.empty()) noteTouch();
}
void fallingPlatform::switchedOff() {
    wayBack.stop();
    standing.clear();
    noteExit();
    if (movePlatformToPosition) arrive();
}
