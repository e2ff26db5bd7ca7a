#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "character/gravity/artificialObjectGravity.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"

std::vector<ref<rigidBody>> objectToAttractWithGrapplingHook::bodies() const {
    auto all = useRigidbodyList ? rigidbodyList : std::vector{mainRigidbody};
    std::erase_if(all, [](const auto& body) { return !body; });
    return all;
}

/// What has a gravity of its own keeps to that.
static bool hasOwnGravity(const rigidBody& body) {
    const auto gravity = body.object().get<artificialObjectGravity>();
    return gravity && gravity->isEnabled();
}

bool objectToAttractWithGrapplingHook::setAttractObjectState(bool state) {
    if (!attractObjectEnabled) return false;
    attractingObjectActive = state;
    if (state) stopCheckToReduceSpeed();
    if (enableGravityOnDeactivateAttract)
        for (const auto& body : bodies()) {
            body->setUseGravity(!state && !hasOwnGravity(*body));
            if (const auto where = state ? nullptr : body->object().get<grabbedObjectState>()) where->checkGravityRoomState();
        }
    if (useEventsOnAttractState) (state ? eventOnActivateAttract : eventOnDeactivateAttract)();
    if (!state && useReducedVelocityOnDisableAttract) slowDownRoutine = slowDown();
    return state;
}

// Afterwards

void objectToAttractWithGrapplingHook::setVelocities(vector3 velocity, vector3 angularVelocity, bool setsAngular) const {
    for (const auto& body : bodies()) {
        body->setVelocity(velocity);
        if (setsAngular) body->setAngularVelocity(angularVelocity);
    }
}

routine objectToAttractWithGrapplingHook::slowDown() {
    if (!attractionHookRemovedByDistance || !mainRigidbody) co_await nextFrame();
    else {
        const scopedFlag inProcess(reducedSpeedInProcess, slowDownRoutine);
        previousSpeed = length(mainRigidbody->velocity());
        speedDirection = normalized(mainRigidbody->velocity());
        previousAngularVelocity = mainRigidbody->angularVelocity();
        for (const double startTime = gameTime().time; gameTime().time - startTime < reducedSpeedDuration;) {
            setVelocities(speedDirection * maxReducedSpeed, previousAngularVelocity * maxReducedSpeed, true);
            co_await nextFrame();
        }
        restoreSpeed();
    }
    finishSlowDown();
}

void objectToAttractWithGrapplingHook::restoreSpeed() {
    const float multiplier = newSpeedAfterReducedDurationMultiplier;
    setVelocities(speedDirection * (previousSpeed * multiplier), previousAngularVelocity * multiplier, !useRigidbodyList);
    speedDirection = previousAngularVelocity = {};
    previousSpeed = 0;
}

void objectToAttractWithGrapplingHook::finishSlowDown() {
    attractionHookRemovedByDistance = reducedSpeedInProcess = false;
    if (useEventAfterReduceSpeed) eventAfterReduceSpeed();
}

void objectToAttractWithGrapplingHook::stopGrapplingHookAndResumeValues() {
    if (!reducedSpeedInProcess) return;
    stopCheckToReduceSpeed();
    restoreSpeed();
    finishSlowDown();
}

void objectToAttractWithGrapplingHook::stopGrapplingHookAndResumeValuesWithoutForce() {
    speedDirection = previousAngularVelocity = {};
    previousSpeed = 0;
    stopGrapplingHookAndResumeValues();
}

// For tools

void objectToAttractWithGrapplingHook::searchRigidbodyElements() {
    useRigidbodyList = true;
    rigidbodyList.clear();
    mainRigidbody = nullptr;
    for (const auto& body : object().allBelow<rigidBody>(true)) {
        const auto bodyCollider = body->object().get<collider>();
        if (&body->object() != &object() && bodyCollider && !bodyCollider->isTrigger) rigidbodyList.push_back(body);
    }
    if (!rigidbodyList.empty()) mainRigidbody = rigidbodyList.front();
}
