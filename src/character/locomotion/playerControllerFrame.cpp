// Each frame: clocks, input gates and facing flags; and how others stop and resume the character.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/inside/playerController.h"
#include "core/MVX_Utils.h"
#include "input/playerInputManager.h"

// Brings the character's per-frame state up to date in a fixed order: scaled time first, then
// holds, because the input gates are read after them, then the dash and gravity timers, and facing
// last. Movement is switched through the mechanism that also combines the holds of others, so a
// caller need not know who else is stopping the character. A hard stop clears the input at once; a
// smooth one starts a routine that drains it over several frames.
void playerController::frame() {
    getCurrentDeltaTime();
    // A destroyed holder cannot release what it held, so the holds are worked out again once one
    // is gone.
    if (holders.removeDestroyed()) inner->applyAllHolds();
    if (gravityManager) characterRotatingToSurface = gravityManager->isCharacterRotatingToSurface();
    inputCanBeUsed = canUseInput();
    playerUsingInput = isPlayerUsingInput();
    inner->updateSlowFallDelay();
    const bool canRedirectDash = !playerOnGround && acceptsMoveInput() && !isHeld(held::gravity);
    // The grace is polled last, so only in the air and while move input counts.
    if (canRedirectDash && playerInput && inner->dashDirectionGrace.pollNewDirection(playerInput->getMoveInput()))
        inner->applyDashImpulse();
    if (inner->lastTimeGravityForcePaused.hasElapsed(gravityForcePausedTime)) inner->unpauseGravityForceActive = false;
    inner->updateFacingFlags();
}

void playerController::internals::updateFacingFlags() {
    owner.playerIsAiming = owner.isPlayerAiming();
    lookInCameraDirectionOnFreeFireActive = owner.hasToLookInCameraDirectionOnFreeFire();
    lookInCameraDirectionActive = owner.hasToLookInCameraDirection() && (!owner.crouching || !owner.isPlayerUsingWeapons());
    owner.updateStrafeModeActiveState();
}

void playerController::internals::stayOn2_5dPlane() {
    if (!owner.playerCameraManager || owner.playerCameraManager->isLeadingPlayerOntoLine()) return;
    vector3 position = owner.playerTransform->position();
    const vector3 planePoint = owner.playerCameraManager->originalLockedCameraPivotPosition;
    // Walking along x with the pivot at z = 2, a position of (5, 1, 2.3) becomes (5, 1, 2).
    if (owner.playerCameraManager->moveInXAxisOn2_5d) position.z = planePoint.z;
    else position.x = planePoint.x;
    owner.playerTransform->setPosition(position);
}

// Stores the value as well as returning it: a frame of 0.02 at a factor of 0.5 counts as 0.01.
float playerController::getCurrentDeltaTime() { return inner->currentDeltaTime = frameTime() * inner->bulletTimeFactor(); }

float playerController::getCurrentScaleTime() const { return MVX_Utils::getCurrentDeltaTime(); }

bool playerController::canUseInput() const {
    const bool isAIControlled = usedByAI || playerNavMeshEnabled,
               movesOtherwise = jetPackEquiped || flyModeActive || swimModeActive || driving;
    return canMove && !isAIControlled && !movesOtherwise;
}

void playerController::setCanMoveState(bool state) {
    // This is the value without holds: true does not free a character while somebody still holds
    // `movement`.
    inner->unheld.movement = state;
    inner->applyHolds(held::movement);
    if (showDebugPrint) logInformation("setting can move state to " + toText(state), this);
}

void playerController::changeScriptState(bool state) {
    if (usingAnimator && animator) inner->resetForwardAndTurn();
    isMoving = false;
    setCanMoveState(state);
    resetOtherInputFields();
    resetPlayerControllerInput();
}

void playerController::resetOtherInputFields() {
    jump = jumpInput = doubleJump = slowingFall = slowFallExternallyActive = false;
    inner->slowingFallInput = inner->fallSlowedByKey = inner->setHeadbodStatesPaused = false;
    resetGravityMultiplier();
}

void playerController::smoothChangeScriptState(bool state) {
    setCanMoveState(state);
    if (!state) smoothResetPlayerControllerInput();
}

static routine easeInputToZero(playerController& character) {
    while (character.horizontalInput != 0 || character.verticalInput != 0) {
        // Each axis loses 2 per scaled second, so a full input of 1 is gone after half a second.
        // The step stops at exactly 0, which ends the loop.
        const float maxStep = 2 * character.getCurrentDeltaTime();
        character.horizontalInput = moveToward(character.horizontalInput, 0, maxStep);
        character.verticalInput = moveToward(character.verticalInput, 0, maxStep);
        co_await nextFrame();
    }
}

void playerController::smoothResetPlayerControllerInput() { inner->resetInputRoutine = easeInputToZero(*this); }
