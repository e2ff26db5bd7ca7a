// Each frame: clocks, input gates and facing flags; and how others stop and resume the character.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/inside/playerController.h"
#include "core/MVX_Utils.h"
#include "input/playerInputManager.h"

void playerController::frame() {
    getCurrentDeltaTime();
    if (holders.dropGone()) inner->applyAll();
    if (gravityManager) characterRotatingToSurface = gravityManager->isCharacterRotatingToSurface();
    inputCanBeUsed = canUseInput();
    playerUsingInput = isPlayerUsingInput();
    inner->updateSlowFallWindow();
    const bool isFree = !playerOnGround && isSteered() && !isHeld(held::gravity);
    if (isFree && playerInput && inner->saidWay.isAnother(playerInput->getPushedWay())) inner->pushAlongDash();
    if (inner->lastTimeGravityForcePaused.isOver(gravityForcePausedTime)) inner->unpauseGravityForceActive = false;
    inner->updateFacingFlags();
}

void playerController::inside::updateFacingFlags() {
    his.playerIsAiming = his.isPlayerAiming();
    lookInCameraDirectionOnFreeFireActive = his.hasToLookInCameraDirectionOnFreeFire();
    lookInCameraDirectionActive = his.hasToLookInCameraDirection() && (!his.crouching || !his.isPlayerUsingWeapons());
    his.updateStrafeModeActiveState();
}
void playerController::inside::stayOn2_5dPlane() {
    if (!his.playerCameraManager || his.playerCameraManager->isWalkingOntoLine()) return;
    vector3 place = his.playerTransform->position();
    const vector3 plane = his.playerCameraManager->originalLockedCameraPivotPosition;
    if (his.playerCameraManager->moveInXAxisOn2_5d) place.z = plane.z;
    else place.x = plane.x;
    his.playerTransform->setPosition(place);
}

float playerController::getCurrentDeltaTime() { return inner->currentDeltaTime = frameTime() * inner->pace(); }
float playerController::getCurrentScaleTime() const { return MVX_Utils::getCurrentDeltaTime(); }

bool playerController::canUseInput() const {
    const bool isLed = usedByAI || playerNavMeshEnabled, movesOtherwise = jetPackEquiped || flyModeActive || swimModeActive || driving;
    return canMove && !isLed && !movesOtherwise;
}
void playerController::setCanMoveState(bool state) {
    inner->askedFor.movement = state;
    inner->apply(held::movement);
    if (showDebugPrint) logInformation("setting can move state to " + toText(state), this);
}
void playerController::changeScriptState(bool state) {
    if (usingAnimator && animator) inner->stopForwardAndTurn();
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
static routine coastToStop(playerController& his) {
    while (his.horizontalInput != 0 || his.verticalInput != 0) {
        const float most = 2 * his.getCurrentDeltaTime();
        his.horizontalInput = moveToward(his.horizontalInput, 0, most);
        his.verticalInput = moveToward(his.verticalInput, 0, most);
        co_await nextFrame();
    }
}
void playerController::smoothResetPlayerControllerInput() { inner->resetInputRoutine = coastToStop(*this); }
