#include "character/feet/rollOnLandingSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/queries.h"

void rollOnLandingSystem::inputActivateRollOnLanding() {
    if (!rollOnlandingEnabled || !mainPlayerController || mainPlayerController->playerOnGround) return;
    if (now() < lastTimeRollOnLandingInputActive + minWaitToActivateRollOnLandingInput) return;
    stopActivateRollOnLandingRoutine();
    if (useMaxTimeOnAirToActivateRollOnLanding) {
        const float airTime = std::fabs(now() - mainPlayerController->lastTimeFalling);
        if (showDebugPrint) logInformation("Current time on air " + toText(airTime), this);
        if (airTime > maxTimeOnAirToActivateRollOnLanding) {
            if (showDebugPrint) logInformation("Too much time on air, can't activate roll on landing", this);
            return;
        }
    }
    landingRoutine = protectLanding();
    lastTimeRollOnLandingInputActive = now();
}

/// While it lives, falls don't hurt him.
struct noFallDamage {
    const ref<playerController> character;
    const ref<component> by;

    noFallDamage(ref<playerController> c, ref<component> holder) : character(c), by(holder) {
        character->hold(playerController::held::fallDamage, by);
    }

    noFallDamage(const noFallDamage&) = delete;

    ~noFallDamage() {
        if (character) character->letGo(playerController::held::fallDamage, by);
    }
};

routine rollOnLandingSystem::protectLanding() {
    const noFallDamage guard(mainPlayerController, this);
    scopedFlag active(rollOnLandingCheckActive, landingRoutine);
    bool eventsActivated = false;
    for (const float started = now(); now() <= started + rollOnLandingCheckDuration; co_await nextFrame()) {
        if (eventsActivated || now() <= started + eventsOnRollLandingDelay || !isGroundNear()) continue;
        eventsActivated = true;
        if (showDebugPrint) logInformation("Activate roll on landing", this);
        if (mainPlayerController->firstPersonActive) eventsOnRollOnLandingFirstPerson();
        else eventsOnRollOnLandingThirdPerson();
    }
}

bool rollOnLandingSystem::isGroundNear() const {
    const transform& body = playerTransform ? *playerTransform : mainPlayerController->object().transform;
    rayHit ground;
    return findSolid(body.position(), -body.up(), ground, distanceFromGroundToActivateRollOnLanding, raycastLayermask);
}

void rollOnLandingSystem::inputDeactivateRollOnLanding() {
    if (mainPlayerController && !mainPlayerController->playerOnGround) stopActivateRollOnLandingRoutine();
}

void rollOnLandingSystem::stopActivateRollOnLandingRoutine() { landingRoutine.stop(); }
