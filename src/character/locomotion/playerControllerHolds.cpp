#include "camera/playerCamera.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/collider.h"

// What others hold of a character, whatever order they come and go in.

void playerController::apply(held what) {
    const bool on = holders.isHeld(what);
    switch (what) {
    case held::movement:
        if (!std::exchange(canMove, askedFor.movement && !on) && canMove) resetInputRoutine.stop();    // it no longer slows down
        break;
    case held::look: if (playerCameraManager) playerCameraManager->setLookHeldState(on); break;
    case held::capsule: if (mainCollider) mainCollider->setEnabled(askedFor.capsule && !on); break;
    case held::solidBody: if (mainCollider) mainCollider->setTrigger(!askedFor.solidBody || on); break;
    case held::headTracking: headTrackCanBeUsed = askedFor.headTracking && !on; break;
    case held::footsteps: if (std::exchange(footstepsHeld, on) != on) setFootStepManagerState(!askedFor.footsteps); break;
    case held::sprint: sprintEnabled = askedFor.sprint && !on; break;
    case held::walkSpeed: walkSpeed = holders.least(what, askedFor.walkSpeed); break;
    case held::strafeID: currentStrafeID = toInt(holders.value(what, askedFor.strafeID)); break;
    case held::crouchID: currentCrouchID = toInt(holders.value(what, askedFor.crouchID)); break;
    case held::idleID: currentIdleID = toInt(holders.value(what, askedFor.idleID)); break;
    case held::playerStatusID: playerStatusID = toInt(holders.value(what, askedFor.playerStatusID)); break;
    case held::body:
    case held::ownBody:
    case held::bodyShown: showOrHideHeldBody(); break;
    case held::usingDevice:
    case held::busy: usingDevice = askedFor.usingDevice || isHeld(held::usingDevice) || isHeld(held::busy); break;
    case held::movingAct: actionActiveWithMovement = askedFor.movingAct || on; break;
    case held::posedUnseen: if (animator) animator->posedUnseen = on; break;
    case held::acting:
        if (!std::exchange(actionActive, askedFor.acting || on) || actionActive) break;
        lastTimeActionActive = now();
        if (std::exchange(changeScriptStateAfterFinishActionState, false)) changeScriptState(false);
        break;
    default: break;                            // whoever owns the others asks isHeld
    }
}
void playerController::hold(held what, ref<component> by, float value) {
    holders.hold(what, by, value);
    if ((what == held::movement || what == held::steering) && canMove) {       // it stands still at once, but for who wants it to go on as it did
        if (usingAnimator && animator) stopForwardAndTurn();
        isMoving = false;
        resetOtherInputFields();
        if (value == 0) resetPlayerControllerInput();
    }
    apply(what);
}
void playerController::hold(std::initializer_list<held> list, ref<component> by, bool state) { for (const held what : list) state ? hold(what, by) : letGo(what, by); }
void playerController::letGo(held what, ref<component> by) {
    holders.letGo(what, by);
    apply(what);
}
void playerController::letGoAll(ref<component> by) {
    holders.letGoAll(by);
    applyAll();
}
void playerController::applyAll() { for (int i = 0; i < static_cast<int>(held::count); ++i) apply(static_cast<held>(i)); }
void playerController::showOrHideHeldBody() {
    const bool othersLook = playerCameraManager && playerCameraManager->layerOfOwnBody >= 0;
    const bool shown = isHeld(held::bodyShown), hidden = !shown && (isHeld(held::body) || (isHeld(held::ownBody) && !othersLook));
    const bool changes = std::exchange(bodyShownHeld, shown) != shown;
    if (changes || othersLook) showBodyInOwnView(askedFor.bodyShown);
    if (changes && headScaleChanged) changeHeadScale(true);
    if (const auto body = std::exchange(bodyHidden, hidden) != hidden ? getGravityCenter() : nullptr) body->object().setActive(!hidden);
}
void playerController::setHeadTrackCanBeUsedState(bool state) {
    askedFor.headTracking = state;
    apply(held::headTracking);
}
void playerController::setSprintEnabledState(bool state) {
    askedFor.sprint = state;
    apply(held::sprint);
}
void playerController::setWalkSpeedValue(float newValue) {
    askedFor.walkSpeed = clamp01(newValue);
    apply(held::walkSpeed);
}
void playerController::setCurrentStrafeIDValue(int newValue) {
    askedFor.strafeID = newValue;
    apply(held::strafeID);
}
void playerController::setCurrentCrouchIDValue(int newValue) {
    askedFor.crouchID = newValue;
    apply(held::crouchID);
}
void playerController::setCurrentIdleIDValue(int newValue) {
    askedFor.idleID = newValue;
    apply(held::idleID);
}
void playerController::setPlayerStatusIDValue(int newValue) {
    askedFor.playerStatusID = newValue;
    apply(held::playerStatusID);
}
void playerController::setActionActiveState(bool state) {
    askedFor.acting = state;
    apply(held::acting);
}
void playerController::setActionActiveWithMovementState(bool state) {
    askedFor.movingAct = state;
    apply(held::movingAct);
}
void playerController::setMainColliderSolidState(bool state) {
    askedFor.solidBody = state;
    apply(held::solidBody);
}
void playerController::endWaysOfMoving() {
    for (const auto& way : object().allBelow<externalControllerBehavior>()) if (way) way->disableExternalControllerState();
}
void playerController::setExternalControllerBehavior(ref<externalControllerBehavior> newExternalControllerBehavior) {
    const auto before = std::exchange(currentExternalControllerBehavior, newExternalControllerBehavior);
    if (before && !(before == newExternalControllerBehavior)) before->disableExternalControllerState();
}

bool playerController::isGravityForcePaused() const { return gravityForcePaused || unpauseGravityForceActive || isHeld(held::gravity); }
float playerController::getGravityMultiplier() const { return holders.value(held::gravityMultiplier, gravityMultiplier); }
float playerController::getGravityForce() const { return holders.value(held::gravityForce, gravityForce); }
bool playerController::isAnimationStopped() const { return animationStopped || isHeld(held::animation); }
bool playerController::heedsActions() const { return playerActionsInputEnabled && inputCanBeUsed && isEnabled() && !isHeld(held::actionKeys); }
bool playerController::isLookAlwaysInCameraDirectionActive() const {
    const bool wanted = isHeld(held::strafeMode) ? original.lookAlwaysInCameraDirection || holders.value(held::strafeMode, 0) != 0 : lookAlwaysInCameraDirection;
    return wanted && !turnsToRun();
}
bool playerController::turnsToRun() const {
    if (!(sprintEnabled ? running : walkSpeed == 1)) return false;
    return disableStrafeModeExternallyIfIncreaseWalkSpeedActive || isHeld(held::turningToRun)
        || (original.lookAlwaysInCameraDirection && disableLookAlwaysInCameraDirectionIfIncreaseWalkSpeedActive);
}
bool playerController::strafes() const { return isLookAlwaysInCameraDirectionActive() && !isHeld(held::strafing); }
bool playerController::strafesOnlyWhenMoving() const { return strafes() && lookOnlyIfMoving && holders.value(held::strafeMode, 0) == 0; }
