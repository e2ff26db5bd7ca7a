#include "devices/world/fallingPlatform.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"

static const advice plates[] = {
        {[](const fallingPlatform& plate) { return !plate.fallInTouch && !plate.fallInTime; },
                "it never falls without \"fallInTouch\" or \"fallInTime\": true"},
        {[](const fallingPlatform& plate) { return plate.movementSpeed <= 0; }, "it never comes back: say its movementSpeed"},
};

static constexpr float maxFallDepth = 50;

void fallingPlatform::start() {
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    for (const auto& c : object().allBelow<collider>())
        if (!solidCollider && !c->isTrigger) solidCollider = c;
    originalPosition = object().transform.position();
    originalRotation = object().transform.rotation();
}

/// Who stands there hovers a hair's breadth above it: no collision tells of him. Of a turned plank the box is much larger.
bool fallingPlatform::isTouchedByPlayer() const {
    if (!solidCollider) return false;
    const bounds box = solidCollider->box();
    constexpr float feetRadius = 0.25f;
    std::array<ref<collider>, 32> found;
    const int count = overlapBox(box.center, box.halfSize + vector3::one * feetRadius, found);
    return std::any_of(found.begin(), found.begin() + count, [&](const auto& c) {
        return !c->isTrigger && c->object().hasTag("Player")
                && contains(overlapSphere(c->object().transform.position(), feetRadius), solidCollider);
    });
}

void fallingPlatform::registerContact() {
    inside = true;
    if (!std::exchange(checkingToFallPlatform, true)) timeOnPlatform = 0;
}

void fallingPlatform::clearContact() {
    if (std::exchange(inside, false) && resetDelayInExit) timeOnPlatform = 0;
}

void fallingPlatform::frame() {
    if (movePlatformToPosition || !mainRigidbody) return;
    if (!platformFallen && isTouchedByPlayer()) registerContact();
    else clearContact();
    if (platformFallen && hasFallEnded()) {
        fallenTime += frameTime();
        if (fallenTime > timeToBackInPosition) returnRoutine = moveToOriginalPosition();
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
    fallStart.setToNow();
}

/// At first it is slow, too; and over an abyss it would fall for ever.
bool fallingPlatform::hasFallEnded() const {
    constexpr float startSeconds = 0.2f;
    return hasFallenTooFar() || (length(mainRigidbody->velocity()) < 1 && fallStart.hasElapsed(startSeconds));
}

bool fallingPlatform::hasFallenTooFar() const {
    return dot(object().transform.position() - originalPosition, normalized(worldGravity())) > maxFallDepth;
}

routine fallingPlatform::moveToOriginalPosition() {
    transform& ownTransform = object().transform;
    platformFallen = false;
    movePlatformToPosition = true;
    mainRigidbody->setKinematic(true);
    if (hasFallenTooFar())
        ownTransform.setPosition(originalPosition + normalized(worldGravity()) * maxFallDepth);  // it has fallen on while it waited
    while (distance(ownTransform.position(), originalPosition) > 0.01f || angleBetween(ownTransform.rotation(), originalRotation) > 0.5f) {
        const float step = movementSpeed * frameTime();
        ownTransform.setPose(moveToward(ownTransform.position(), originalPosition, step),
                slerp(ownTransform.rotation(), originalRotation, 1 - std::exp(-step)));
        co_await nextFrame();
    }
    finishReturn();
}

void fallingPlatform::finishReturn() {
    object().transform.setPose(originalPosition, originalRotation);
    movePlatformToPosition = false;
}

void fallingPlatform::switchedOff() {
    returnRoutine.stop();
    clearContact();
    if (movePlatformToPosition) finishReturn();
}
