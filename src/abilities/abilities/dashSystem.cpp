#include "abilities/abilities/dashSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"

using held = playerController::held;
using direction = dashSystem::thirdPersonStrafeDashDirection;

void dashSystem::start() {
    fillFrom(object(), mainPlayerController, playerInput, mainStaminaSystem);
    setCurrentDashID(currentDashID);
}
void dashSystem::switchedOff() { if (!world().isClosing()) letGo(); }
void dashSystem::setDashEnabledState(bool state) {
    dashEnabled = state;
    if (!state) letGo();
}

// Profiles

void dashSystem::setCurrentDashID(int newValue) {
    currentDashID = newValue;
    if (showDebugPrint) logInformation("Setting new dash id " + toText(newValue));
    for (const auto& dash : dashInfoList) {
        dash->isCurrentState = dash->dashID == newValue;
        if (!dash->isCurrentState) continue;
        currentDashInfo = dash;
        if (showDebugPrint) logInformation("Setting new dash " + dash->Name);
    }
}
void dashSystem::setDashInfoOnThirdPersonPausedState(bool state, const std::string& dashInfoName) {
    if (const auto dash = firstNamed(dashInfoList, dashInfoName)) dash->dashOnThirdPersonPaused = state;
}
void dashSystem::setDashInfoOnThirdPersonPausedByStaminaState(bool state, const std::string& dashInfoName) {
    if (const auto dash = firstNamed(enabledOnes(dashInfoList, &dashInfo::useStamina), dashInfoName)) dash->dashOnThirdPersonPaused = state;
}
void dashSystem::setDashOnThirdPersonInTransitionState(bool state) {
    dashOnThirdPersonInTransition = state;
    if (!state) disableDashState();
}

// Whether it may, and whether it is wanted

bool dashSystem::checkIfActionToUseOnDashIsOnCategoryList() const { return contains(actionCategoryToUseDash, mainPlayerController->getCurrentActionCategoryActive()); }
bool dashSystem::canUseDash() const {
    if (!mainPlayerController || dashActive) return false;
    const playerController& who = *mainPlayerController;
    if (!who.canPlayerMove() && !(canUseDashWhileActionActive && who.isActionActive() && checkIfActionToUseOnDashIsOnCategoryList())) return false;
    const bool firstPerson = who.isPlayerOnFirstPerson();
    if (firstPerson ? !useDashOnFirstPerson : !useDashOnThirdPerson || dashOnThirdPersonPaused) return false;
    if (useDashCoolDown && !lastTimeDashActive.isOver(dashCoolDownTime)) return false;
    return who.isPlayerOnGround() || checkGroundPaused || (firstPerson && !onlyDashOnGround);
}
void dashSystem::inputActivateDashState() {
    if (!isEnabled() || !dashEnabled || !mainPlayerController) return;
    if (canUseDash()) enableDashState();
    else if (forgivesHands && (mainPlayerController->isPlayerOnGround() || !mainPlayerController->isPlayerOnFirstPerson()))
        wayAskedTooSoon = wantedWay(), lastTimeAskedTooSoon.set();     // in the last moment of the roll before, or of a fall
}
void dashSystem::activateDashStateWithoutGroundCheck() {
    checkGroundPaused = true;
    inputActivateDashState();
    checkGroundPaused = false;
}
void dashSystem::activateDashStateWithCustomDirection(vector3 dashDirection) {
    if (!isEnabled() || !dashEnabled || !canUseDash()) return;
    customDashDirection = vector2(dashDirection.x, dashDirection.y);
    enableDashState();
    customDashDirection.reset();               // for this one only
}
static bool isLed(const playerController& who) { return who.isCharacterUsedByAI() || who.isPlayerNavMeshEnabled(); }
/// What the hands say: the controller hears of them a step later, and in an act not at all.
vector2 dashSystem::wantedWay() const {
    if (!playerInput || isLed(*mainPlayerController)) return mainPlayerController->getRawAxisValues();
    const vector2 way = playerInput->getPushedWay();       // which has them read, too
    if (!dashActive || !playerInput->overrideInputValuesActive) return way == vector2() && lastTimeAskedTooSoon.passed() < 0.25f ? wayAskedTooSoon : way;
    return playerInput->usingTouchControls ? playerInput->getAuxMovementAxis() : playerInput->getAuxRawMovementAxis();
}
vector3 dashSystem::inWorld(vector2 way) const { return mainPlayerController->getCurrentForwardDirection() * way.y + mainPlayerController->getCurrentRightDirection() * way.x; }
void dashSystem::frame() {
    if (!dashEnabled || !mainPlayerController) return;
    if (dashActive) return keepMoving();
    if (!mainPlayerController->isPlayerOnGround() && lastTimeAskedTooSoon.passed() > gameTime().fixedStep) lastTimeAskedTooSoon.forget();     // he leaps through the air
    if (lastTimeAskedTooSoon.passed() < 0.25f) {
        if (const vector2 way = wantedWay(); length(way) >= length(wayAskedTooSoon)) wayAskedTooSoon = way;        // which he may say a moment later
        if (canUseDash()) inputActivateDashState(), lastTimeAskedTooSoon.forget();
        if (dashActive) return;
    }
    if (mainPlayerController->isCharacterUsedByAI()) return;   // they ask for it by themselves
    dashCanBeUsedCurrently = canUseDash();
    if (!dashCanBeUsedCurrently) return;
    const vector2 way = wantedWay();
    watch(right, way.x > 0, way.x == 0);
    watch(left, way.x < 0, way.x == 0);
    watch(up, way.y > 0, way.y == 0);
    watch(down, way.y < 0, way.y == 0);
}
void dashSystem::watch(tap& side, bool isPressed, bool isAtRest) {
    if (isPressed) {
        const bool isSecond = side.released.passed() < maxTimeBetweenInputPress;
        side.isPressed = true;
        side.released.forget();
        if (isSecond) checkDoubleTapDash();
    } else if (isAtRest && std::exchange(side.isPressed, false)) side.released.set();
}
void dashSystem::checkDoubleTapDash() {
    const bool firstPerson = mainPlayerController->isPlayerOnFirstPerson();
    if (canUseDash() && (firstPerson ? useDoubleTapToDashOnFirstPersonEnabled : currentDashInfo && currentDashInfo->useDoubleTapToDashOnThirdPersonEnabled)) enableDashState();
}

// From its beginning to its end

void dashSystem::enableDashState() {
    if (dashActive || !mainPlayerController) return;
    takeBodyFor(*this);
    dashActive = true;
    dashActivatedOnFirstPerson = mainPlayerController->isPlayerOnFirstPerson();
    lastTimeDashActive.set(), lastTimeTurned.set();
    saidWay.ask(wantedWay());
    dashMovementDirection = (wantedWay() == vector2() ? vector2{0, 1} : normalized(wantedWay())) * dashDuration, gone = {};
    if (!dashActivatedOnFirstPerson) return dashFromOutside();
    originalNoAnimatorSpeedValue = std::exchange(mainPlayerController->noAnimatorSpeed, dashSpeed);
    mainPlayerController->hold(held::wheel, this);
    mainPlayerController->hold(held::viewChange, this);
    dashCameraActive = bool(mainPlayerCamera);
    if (dashCameraActive) {
        originalCameraStateName = mainPlayerCamera->getCurrentStateName();
        mainPlayerCamera->hold(dashCameraState, this);
    }
    turnMomentum();
    keepMoving();                              // from this frame on, whoever's turn comes first
}
void dashSystem::correctWay() {
    const bool mayAct = currentDashInfo && !currentDashInfo->dashOnThirdPersonPaused && !isLed(*mainPlayerController);
    if (!mayAct || !saidWay.isAnother(wantedWay())) return;
    gone += normalized(dashMovementDirection) * static_cast<float>(lastTimeTurned.passed());
    dashMovementDirection = normalized(wantedWay()) * dashDuration - gone;     // what he went another way he makes good
    lastTimeTurned.set();
    dashActivatedOnFirstPerson ? turnMomentum() : startAct();
}
/// Who runs gets there as whoever stood: he went on half ahead, and back not at all.
void dashSystem::turnMomentum() {
    const playerController& who = *mainPlayerController;
    const vector3 upward = who.object().transform.up(), way = normalized(projectOnPlane(inWorld(dashMovementDirection), upward)), before = who.mainRigidbody->velocity();
    who.mainRigidbody->setVelocity(project(before, upward) + way * std::max(dot(before, way), 0.f));
}
void dashSystem::keepMoving() {
    correctWay();
    if (!dashActivatedOnFirstPerson) {
        if (useDashOnThirdPerson && (!currentDashInfo || lastTimeDashActive.isOver(currentDashInfo->dashDurationOnThirdPerson))) disableDashState();
        return;
    }
    if (lastTimeDashActive.isOver(timeToDisableDashCamera)) endCamera();
    if (lastTimeTurned.isOver(length(dashMovementDirection))) return disableDashState();
    if (playerInput) playerInput->overrideInputValues(normalized(dashMovementDirection), true);
    mainPlayerController->checkIfCanRun();
}
void dashSystem::disableDashState() {
    if (!std::exchange(dashActive, false) || !dashActivatedOnFirstPerson) return;
    if (playerInput) playerInput->overrideInputValues({}, false);
    if (!mainPlayerController) return;
    mainPlayerController->stopRun();
    if (mainPlayerController->noAnimatorSpeed == dashSpeed) mainPlayerController->setNoAnimatorSpeedValue(originalNoAnimatorSpeedValue);
    mainPlayerController->letGoAll(this);
    endCamera();
}
void dashSystem::endCamera() { if (std::exchange(dashCameraActive, false) && mainPlayerCamera) mainPlayerCamera->letGo(this); }

void dashSystem::dashFromOutside() {
    const auto dash = currentDashInfo;
    if (!useDashOnThirdPerson || !dash || dash->dashOnThirdPersonPaused) return;
    if (mainPlayerController->isActionActive() && !canUseDashWhileActionActive) return;
    if (dash->useStamina && mainStaminaSystem) {
        mainStaminaSystem->setCustomRefillStaminaDelayAfterUseValue(dash->refillStaminaWaitTime);
        mainStaminaSystem->useStaminaAmountExternally(dash->amountOfStaminaToUse);
    }
    startAct();
    if (dash->useGeneralEventOnDashOnThirdPerson) dash->generalEventOnDashOnThirdPerson();
}
void dashSystem::startAct() {
    const auto dash = currentDashInfo;
    if (dash->checkDashInStrafeState && mainPlayerController->isStrafeModeActive()) {
        thirdPersonStrafeDashDirectionResult = sectorOf(customDashDirection.value_or(wantedWay()));
        const event<>* const events[] = {&dash->eventOnDashOnThirdPersonForward, &dash->eventOnDashOnThirdPersonBackward, &dash->eventOnDashOnThirdPersonRight, &dash->eventOnDashOnThirdPersonLeft,
                                         &dash->eventOnDashOnThirdPersonForwardRight, &dash->eventOnDashOnThirdPersonForwardLeft, &dash->eventOnDashOnThirdPersonBackwardRight,
                                         &dash->eventOnDashOnThirdPersonBackwardLeft};
        (*events[static_cast<int>(thirdPersonStrafeDashDirectionResult)])();
    } else {
        turnToWantedWay();
        dash->eventOnDashOnThirdPerson();
    }
}
/// The roll goes where the body looks, and that may still be turning. Who faces elsewhere than he walks is left so.
void dashSystem::turnToWantedWay() {
    const playerController& who = *mainPlayerController;
    const bool facesElsewhere = who.isStrafeModeActive() || who.isPlayerAiming() || who.isTankModeActive();
    if (isLed(who) || facesElsewhere) return;
    transform& body = who.object().transform;
    const vector3 way = projectOnPlane(inWorld(wantedWay()), body.up());
    if (!(way == vector3::zero)) body.setRotation(rotation::looking(way, body.up()));
}
/// To which side of the character that leads. On the very edge of two sectors it is backward.
direction dashSystem::sectorOf(vector2 input) const {
    if (input == vector2()) return direction::forward;
    float angle = signedAngle(input, vector2(0, 1));
    if (mainPlayerController->isLockedCameraStateActive() && mainPlayerCamera && mainPlayerCamera->getCurrentLockedCameraTransform()) {
        const transform& view = *mainPlayerCamera->getCurrentLockedCameraTransform();
        const vector3 upward = mainPlayerController->object().transform.up();
        angle = -signedAngle(projectOnPlane(view.forward() * input.y + view.right() * input.x, upward), mainPlayerController->object().transform.forward(), upward);
    }
    const float size = std::fabs(angle);
    const bool isRight = angle > 0;
    const auto between = [size](float low, float high) { return size > low && size < high; };
    if (!currentDashInfo->checkDiagonalInputInStrafeState) return size < 80 ? direction::forward : between(80, 170) ? (isRight ? direction::right : direction::left) : direction::backward;
    if (size < 35) return direction::forward;
    if (between(35, 80)) return isRight ? direction::forwardRight : direction::forwardLeft;
    if (between(80, 125)) return isRight ? direction::right : direction::left;
    if (between(125, 170)) return isRight ? direction::backwardRight : direction::backwardLeft;
    return direction::backward;
}
