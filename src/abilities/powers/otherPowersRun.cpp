// The fast run: when it starts, and when it ends.
#include "abilities/powers/otherPowers.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

void otherPowers::checkIfCanRun() {
    if (!playerControllerManager) return;
    const playerController& c = *playerControllerManager;
    const bool isOnFeet = c.playerOnGround || c.wallRunningActive, takesOff = c.gravityManager && c.gravityManager->searchingSurface;
    const bool counts = !(c.currentMoveInput == vector3::zero) && !c.gravityPowerActive && isOnFeet && !takesOff;
    if ((!counts && !running) || !c.playerCanRunNow()) return;
    if (c.crouching && !settings.runOnCrouchEnabled) return;
    buttonTimer += frameTime();
    if (running) return;
    run();
    lastTimeRun = buttonTimer;
}
void otherPowers::run() {
    lastTimeMoving = now();
    running = true;
    playerControllerManager->setRunnningState(true);
}
void otherPowers::checkIfStopRun() {
    if (!running || (buttonTimer <= 0.5f && buttonTimer - lastTimeRun <= 0.12f)) return;
    stopRun();
    lastTimeRun = buttonTimer = 0;
}
void otherPowers::stopRun() {
    running = false;
    if (playerControllerManager) playerControllerManager->setRunnningState(false);
}

void otherPowers::frame() {
    regenerate();
    watchRun();
}
/// Who stands still does not run on.
void otherPowers::watchRun() {
    if (!running || !playerControllerManager) return;
    const playerController& c = *playerControllerManager;
    if (c.currentMoveInput == vector3::zero && now() > lastTimeMoving + 0.26f) return stopRun();
    lastTimeMoving = c.isPlayerMoving(0.05f) || c.isPlayerUsingInput() ? now() : 0;
}
