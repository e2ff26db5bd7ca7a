#include "camera/playerCamera.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/inside/playerController.h"
#include "platform/physics/collider.h"

// What others hold of a character, whatever order they come and go in.

void playerController::inside::apply(held what) {
    const bool on = his.holders.isHeld(what);
    switch (what) {
    case held::movement:
        if (!std::exchange(his.canMove, askedFor.movement && !on) && his.canMove) resetInputRoutine.stop();     // it no longer slows down
        break;
    case held::look: if (his.playerCameraManager) his.playerCameraManager->setLookHeldState(on); break;
    case held::capsule: if (his.mainCollider) his.mainCollider->setEnabled(askedFor.capsule && !on); break;
    case held::solidBody: if (his.mainCollider) his.mainCollider->setTrigger(!askedFor.solidBody || on); break;
    case held::headTracking: his.headTrackCanBeUsed = askedFor.headTracking && !on; break;
    case held::footsteps: if (std::exchange(inForce.footsteps, on) != on) his.setFootStepManagerState(!askedFor.footsteps); break;
    case held::sprint: his.sprintEnabled = askedFor.sprint && !on; break;
    case held::walkSpeed: his.walkSpeed = his.holders.least(what, askedFor.walkSpeed); break;
    case held::jumpPower: his.jumpPower = his.holders.value(what, askedFor.jumpPower); break;
    case held::strafeID: his.currentStrafeID = toInt(his.holders.value(what, askedFor.strafeID)); break;
    case held::crouchID: his.currentCrouchID = toInt(his.holders.value(what, askedFor.crouchID)); break;
    case held::idleID: his.currentIdleID = toInt(his.holders.value(what, askedFor.idleID)); break;
    case held::playerStatusID: his.playerStatusID = toInt(his.holders.value(what, askedFor.playerStatusID)); break;
    case held::body:
    case held::ownBody:
    case held::bodyShown: showOrHideHeldBody(); break;
    case held::usingDevice:
    case held::busy: his.usingDevice = askedFor.usingDevice || his.isHeld(held::usingDevice) || his.isHeld(held::busy); break;
    case held::movingAct: his.actionActiveWithMovement = askedFor.movingAct || on; break;
    case held::posedUnseen: if (his.animator) his.animator->posedUnseen = on; break;
    case held::acting:
        if (!std::exchange(his.actionActive, askedFor.acting || on) || his.actionActive) break;
        his.lastTimeActionActive = now();
        if (std::exchange(his.changeScriptStateAfterFinishActionState, false)) his.changeScriptState(false);
        break;
    default: break;                            // whoever owns the others asks isHeld
    }
}
void playerController::holdAt(held what, ref<component> by, float value) {
    holders.hold(what, by, value);
    if ((what == held::movement || what == held::steering) && canMove) {       // it stands still at once, but for who wants it to go on as it did
        if (usingAnimator && animator) inner->stopForwardAndTurn();
        isMoving = false;
        resetOtherInputFields();
        if (value == 0) resetPlayerControllerInput();
    }
    inner->apply(what);
}
void playerController::hold(std::initializer_list<held> list, ref<component> by, bool state) { for (const held what : list) state ? hold(what, by) : letGo(what, by); }
void playerController::letGo(held what, ref<component> by) {
    holders.letGo(what, by);
    inner->apply(what);
}
void playerController::letGoAll(ref<component> by) {
    holders.letGoAll(by);
    inner->applyAll();
}
void playerController::inside::applyAll() { for (int i = 0; i < static_cast<int>(held::count); ++i) apply(static_cast<held>(i)); }
void playerController::inside::showOrHideHeldBody() {
    const bool othersLook = his.playerCameraManager && his.playerCameraManager->layerOfOwnBody >= 0;
    const bool shown = his.isHeld(held::bodyShown), hidden = !shown && (his.isHeld(held::body) || (his.isHeld(held::ownBody) && !othersLook));
    const bool changes = std::exchange(inForce.bodyShown, shown) != shown;
    if (changes || othersLook) his.showBodyInOwnView(askedFor.bodyShown);
    if (changes && his.headScaleChanged) his.changeHeadScale(true);
    if (const auto body = std::exchange(inForce.bodyHidden, hidden) != hidden ? his.getGravityCenter() : nullptr) body->object().setActive(!hidden);
}
void playerController::setHeadTrackCanBeUsedState(bool state) { inner->askedFor.headTracking = state, inner->apply(held::headTracking); }
void playerController::setSprintEnabledState(bool state) { inner->askedFor.sprint = state, inner->apply(held::sprint); }
void playerController::setWalkSpeedValue(float newValue) { inner->askedFor.walkSpeed = clamp01(newValue), inner->apply(held::walkSpeed); }
void playerController::setCurrentStrafeIDValue(int newValue) { inner->askedFor.strafeID = newValue, inner->apply(held::strafeID); }
void playerController::setCurrentCrouchIDValue(int newValue) { inner->askedFor.crouchID = newValue, inner->apply(held::crouchID); }
void playerController::setCurrentIdleIDValue(int newValue) { inner->askedFor.idleID = newValue, inner->apply(held::idleID); }
void playerController::setPlayerStatusIDValue(int newValue) { inner->askedFor.playerStatusID = newValue, inner->apply(held::playerStatusID); }
void playerController::setActionActiveState(bool state) { inner->askedFor.acting = state, inner->apply(held::acting); }
void playerController::setActionActiveWithMovementState(bool state) { inner->askedFor.movingAct = state, inner->apply(held::movingAct); }
void playerController::setMainColliderSolidState(bool state) { inner->askedFor.solidBody = state, inner->apply(held::solidBody); }
void playerController::endWaysOfMoving() {
    for (const auto& way : object().allBelow<externalControllerBehavior>()) if (way) way->disableExternalControllerState();
}
void playerController::setExternalControllerBehavior(ref<externalControllerBehavior> newExternalControllerBehavior) {
    const auto before = std::exchange(currentExternalControllerBehavior, newExternalControllerBehavior);
    if (before && !(before == newExternalControllerBehavior)) before->disableExternalControllerState();
}

bool playerController::isSteered() const { return canMove && !moveIputPaused && !isHeld(held::steering); }
bool playerController::isGravityForcePaused() const { return gravityForcePaused || inner->unpauseGravityForceActive || isHeld(held::gravity); }
float playerController::getGravityMultiplier() const { return holders.value(held::gravityMultiplier, gravityMultiplier); }
float playerController::getGravityForce() const { return holders.value(held::gravityForce, gravityForce); }
bool playerController::isAnimationStopped() const { return animationStopped || isHeld(held::animation); }
bool playerController::inside::heedsActions() const { return his.playerActionsInputEnabled && his.canUseInput() && his.isEnabled() && !his.isHeld(held::actionKeys); }
bool playerController::isLookAlwaysInCameraDirectionActive() const {
    const bool wanted = isHeld(held::strafeMode) ? original.lookAlwaysInCameraDirection || holders.value(held::strafeMode, 0) != 0 : lookAlwaysInCameraDirection;
    return wanted && !inner->turnsToRun();
}
bool playerController::inside::turnsToRun() const {
    if (!(his.sprintEnabled ? his.running : his.walkSpeed == 1)) return false;
    return his.disableStrafeModeExternallyIfIncreaseWalkSpeedActive || his.isHeld(held::turningToRun)
        || (his.original.lookAlwaysInCameraDirection && his.disableLookAlwaysInCameraDirectionIfIncreaseWalkSpeedActive);
}
bool playerController::inside::strafes() const { return his.isLookAlwaysInCameraDirectionActive() && !his.isHeld(held::strafing); }
bool playerController::inside::strafesOnlyWhenMoving() const { return strafes() && his.lookOnlyIfMoving && his.holders.value(held::strafeMode, 0) == 0; }
