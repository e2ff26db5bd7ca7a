/*
 * Sends the object's agent on to the next of `places` each time its path is used up, and turns the
 * agent's speed into the animator's Forward value.
 */
#include "platform/animation/wanderer.h"
#include "platform/animation/animator.h"
#include "platform/navigation/navigationAgent.h"

void wanderer::start() { walkToNext(); }

void wanderer::walkToNext() {
    const auto agent = object().get<navigationAgent>();
    if (!agent || places.empty()) return;
    // Wraps on use, which also brings the index back into a list that has shrunk: with 3 places, 3
    // becomes 0.
    next %= static_cast<int>(places.size());
    if (places[next]) agent->setDestination(places[next]->position());
    ++next;
}

void wanderer::frame() {
    const auto agent = object().get<navigationAgent>();
    if (!agent) return;
    if (!agent->hasPath() || agent->remainingDistance() < 0.4f) walkToNext();
    const float speed = length(agent->velocity());  // as fast as the feet go: 1.5 m/s at 0.5, 4.5 at 1
    if (const auto bodyAnimator = object().get<animator>())
        bodyAnimator->setFloat("Forward", speed < 1.5f ? speed / 3 : 0.5f + (speed - 1.5f) / 6, 0.1f, frameTime());
}
