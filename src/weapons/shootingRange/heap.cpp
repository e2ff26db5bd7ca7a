/*
 * Remembers the pose of each body below it at the start and, after delay seconds with one more
 * than 0.3 from its place, puts them all back.
 */
#include "weapons/shootingRange/heap.h"
#include "platform/physics/rigidBody.h"

void heap::start() {
    for (const auto& body : object().allBelow<rigidBody>(true))
        things.push_back({body, body->object().transform.position(), body->object().transform.rotation()});
}

void heap::frame() {
    // Bodies that are gone are dropped first, because the code below uses each without a check.
    std::erase_if(things, [](const thing& t) { return !t.body; });
    if (std::ranges::none_of(things,
                [](const thing& t) { return distance(t.body->object().transform.position(), t.originalPosition) > 0.3f; }))
        return;
    if ((disturbedSeconds += frameTime()) < delay) return;
    disturbedSeconds = 0;
    for (const thing& t : things) {
        t.body->object().transform.setPose(t.originalPosition, t.originalOrientation);
        t.body->setVelocity({});
        t.body->setAngularVelocity({});
    }
}
