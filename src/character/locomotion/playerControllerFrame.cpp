// Each frame: clocks, input gates and facing flags; and how others stop and resume the character.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"

void playerController::frame() {
    getCurrentDeltaTime();
    if (holders.dropGone()) applyAll();
    if (gravityManager) characterRotatingToSurface = gravityManager->isCharacterRotatingToSurface();
    inputCanBeUsed = canUseInput();
    playerUsingInput = isPlayerUsingInput();
    updateSlowFallWindow();
    if (lastTimeGravityForcePaused.isOver(gravityForcePausedTime)) unpauseGravityForceActive = false;
    updateFacingFlags();
}

void playerController::updateFacingFlags() {
    playerIsAiming = isPlayerAiming();
    lookInCameraDirectionOnFreeFireActive = hasToLookInCameraDirectionOnFreeFire();
    lookInCameraDirectionActive = hasToLookInCameraDirection() && (!crouching || !isPlayerUsingWeapons());
    updateStrafeModeActiveState();
}
void playerController::stayOn2_5dPlane() {
    if (!playerCameraManager || playerCameraManager->isWalkingOntoLine()) return;
    vector3 place = playerTransform->position();
    const vector3 plane = playerCameraManager->originalLockedCameraPivotPosition;
    if (playerCameraManager->moveInXAxisOn2_5d) place.z = plane.z;
    else place.x = plane.x;
    playerTransform->setPosition(place);
}

float playerController::getCurrentDeltaTime() { return currentDeltaTime = frameTime() * paceOf(*this); }
float playerController::getCurrentScaleTime() const { return MVX_Utils::getCurrentDeltaTime(); }

bool playerController::canUseInput() const {
    const bool isLed = usedByAI || playerNavMeshEnabled, movesOtherwise = jetPackEquiped || flyModeActive || swimModeActive || driving;
    return canMove && !isLed && !movesOtherwise;
}
void playerController::setCanMoveState(bool state) {
    askedFor.movement = state;
    apply(held::movement);
    if (showDebugPrint) logInformation("setting can move state to " + toText(state), this);
}
void playerController::changeScriptState(bool state) {
    if (usingAnimator && animator) stopForwardAndTurn();
    isMoving = false;
    setCanMoveState(state);
    resetOtherInputFields();
    resetPlayerControllerInput();
}
void playerController::resetOtherInputFields() {
    jump = jumpInput = doubleJump = slowingFall = slowFallExternallyActive = false;
    slowingFallInput = fallSlowedByKey = setHeadbodStatesPaused = false;
    resetGravityMultiplier();
}
void playerController::smoothChangeScriptState(bool state) {
    setCanMoveState(state);
    if (!state) smoothResetPlayerControllerInput();
}
void playerController::smoothResetPlayerControllerInput() { resetInputRoutine = coastToStop(); }
routine playerController::coastToStop() {
    while (horizontalInput != 0 || verticalInput != 0) {
        const float most = 2 * getCurrentDeltaTime();
        horizontalInput = moveToward(horizontalInput, 0, most);
        verticalInput = moveToward(verticalInput, 0, most);
        co_await nextFrame();
    }
}
