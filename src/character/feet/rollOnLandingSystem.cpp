#include "character/feet/rollOnLandingSystem.h"
#include "blocks/ground.h"
#include "character/locomotion/playerController.h"

void rollOnLandingSystem::inputActivateRollOnLanding() {
    if (!rollOnlandingEnabled || !mainPlayerController || mainPlayerController->playerOnGround) return;
    if (now() < lastTimeRollOnLandingInputActive + minWaitToActivateRollOnLandingInput) return;
    stopActivateRollOnLandingRoutine();
    if (useMaxTimeOnAirToActivateRollOnLanding) {
        const float inAir = std::fabs(now() - mainPlayerController->lastTimeFalling);
        if (showDebugPrint) logInformation("Current time on air " + toText(inAir), this);
        if (inAir > maxTimeOnAirToActivateRollOnLanding) {
            if (showDebugPrint) logInformation("Too much time on air, can't activate roll on landing", this);
            return;
        }
    }
    landingRoutine = checkLanding();
    lastTimeRollOnLandingInputActive = now();
}
/// As long as it lives the controller counts no fall.
struct uncountedFall {
    const ref<playerController> faller;
    explicit uncountedFall(ref<playerController> c) : faller(c) { faller->setCheckFallStatePausedState(true); }
    uncountedFall(const uncountedFall&) = delete;
    ~uncountedFall() { if (faller) faller->setCheckFallStatePausedState(false); }
};
routine rollOnLandingSystem::checkLanding() {
    uncountedFall soft(mainPlayerController);
    whileRunning active(rollOnLandingCheckActive, landingRoutine);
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
