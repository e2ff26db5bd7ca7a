#include "core/behaviours/followObjectPositionSystem.h"
#include "core/behaviours/followObjectPositionUpdateSystem.h"
#include "platform/platform.h"

// The two differ only in when they follow.

template <class F> static void begin(F& f) {
    if (std::exchange(f.initialized, true)) return;
    if (!f.mainTransform) f.mainTransform = &f.object().transform;
    f.objectToFollowLocated = bool(f.objectToFollow);
}
template <class F> static void follow(F& f) {
    if (!f.objectToFollow) return;             // gone
    if (f.followPosition) f.mainTransform->setPosition(f.objectToFollow->position());
    if (f.followRotation) f.mainTransform->setRotation(f.objectToFollow->rotation());
}

void followObjectPositionSystem::start() { begin(*this); }
void followObjectPositionSystem::step() {
    if (!followObjectActive || !objectToFollowLocated) return;
    follow(*this);
    if (showDebugPrint) logInformation("Following target active", this);
}
void followObjectPositionUpdateSystem::start() { begin(*this); }
void followObjectPositionUpdateSystem::frame() { if (followObjectActive && objectToFollowLocated) follow(*this); }
