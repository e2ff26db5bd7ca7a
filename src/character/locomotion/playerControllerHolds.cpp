#include "camera/playerCamera.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "character/locomotion/inside/playerController.h"
#include "platform/physics/collider.h"

// What others hold of a character, whatever order they come and go in.

void playerController::internals::applyHolds(held what) {
    const bool hasHolder = owner.holders.isHeld(what);
    switch (what) {
    case held::movement:
        if (!std::exchange(owner.canMove, unheld.movement && !hasHolder) && owner.canMove)
            resetInputRoutine.stop();  // it no longer slows down
        break;
    case held::look:
        if (owner.playerCameraManager) owner.playerCameraManager->setLookHeldState(hasHolder);
        break;
    case held::capsule:
        if (owner.mainCollider) owner.mainCollider->setEnabled(unheld.capsule && !hasHolder);
        break;
    case held::solidBody:
        if (owner.mainCollider) owner.mainCollider->setTrigger(!unheld.solidBody || hasHolder);
        break;
    case held::headTracking: owner.headTrackCanBeUsed = unheld.headTracking && !hasHolder; break;
    case held::footsteps:
        if (std::exchange(appliedHolds.footsteps, hasHolder) != hasHolder) owner.setFootStepManagerState(!unheld.footsteps);
        break;
    case held::sprint: owner.sprintEnabled = unheld.sprint && !hasHolder; break;
    case held::walkSpeed: owner.walkSpeed = owner.holders.lowestValue(what, unheld.walkSpeed); break;
    case held::jumpPower: owner.jumpPower = owner.holders.value(what, unheld.jumpPower); break;
    case held::strafeID: owner.currentStrafeID = toInt(owner.holders.value(what, unheld.strafeID)); break;
    case held::crouchID: owner.currentCrouchID = toInt(owner.holders.value(what, unheld.crouchID)); break;
    case held::idleID: owner.currentIdleID = toInt(owner.holders.value(what, unheld.idleID)); break;
    case held::playerStatusID: owner.playerStatusID = toInt(owner.holders.value(what, unheld.playerStatusID)); break;
    case held::body:
    case held::bodyInOwnView:
    case held::bodyShown: updateBodyVisibility(); break;
    case held::usingDevice:
    case held::busy: owner.usingDevice = unheld.usingDevice || owner.isHeld(held::usingDevice) || owner.isHeld(held::busy); break;
    case held::inMovingAction: owner.actionActiveWithMovement = unheld.inMovingAction || hasHolder; break;
    case held::animatedOffscreen:
        if (owner.animator) owner.animator->posedUnseen = hasHolder;
        break;
    case held::inAction:
        if (!std::exchange(owner.actionActive, unheld.inAction || hasHolder) || owner.actionActive) break;
        owner.lastTimeActionActive = now();
        if (std::exchange(owner.changeScriptStateAfterFinishActionState, false)) owner.changeScriptState(false);
        break;
    default: break;  // all others are read through isHeld
    }
}

void playerController::holdWithValue(held what, ref<component> by, float value) {
    holders.hold(what, by, value);
    // it stops at once; with a value other than 0 its last input goes on
    if ((what == held::movement || what == held::moveInput) && canMove) {
        if (usingAnimator && animator) inner->resetForwardAndTurn();
        isMoving = false;
        resetOtherInputFields();
        if (value == 0) resetPlayerControllerInput();
    }
    inner->applyHolds(what);
}

void playerController::hold(std::initializer_list<held> list, ref<component> by, bool state) {
    for (const held what : list) state ? hold(what, by) : letGo(what, by);
}

void playerController::letGo(held what, ref<component> by) {
    holders.letGo(what, by);
    inner->applyHolds(what);
}

void playerController::letGoAll(ref<component> by) {
    holders.letGoAll(by);
    inner->applyAllHolds();
}

void playerController::internals::applyAllHolds() {
    for (int i = 0; i < static_cast<int>(held::count); ++i) applyHolds(static_cast<held>(i));
}

void playerController::internals::updateBodyVisibility() {
    const bool isSplitScreen = owner.playerCameraManager && owner.playerCameraManager->layerOfOwnBody >= 0;
    const bool shown = owner.isHeld(held::bodyShown),
               hidden = !shown && (owner.isHeld(held::body) || (owner.isHeld(held::bodyInOwnView) && !isSplitScreen));
    const bool shownChanged = std::exchange(appliedHolds.bodyShown, shown) != shown;
    if (shownChanged || isSplitScreen) owner.showBodyInOwnView(unheld.bodyInOwnView);
    if (shownChanged && owner.headScaleChanged) owner.changeHeadScale(true);
    if (const auto model = std::exchange(appliedHolds.bodyHidden, hidden) != hidden ? owner.getGravityCenter() : nullptr)
        model->object().setActive(!hidden);
}

void playerController::setHeadTrackCanBeUsedState(bool state) { inner->unheld.headTracking = state, inner->applyHolds(held::headTracking); }

void playerController::setSprintEnabledState(bool state) { inner->unheld.sprint = state, inner->applyHolds(held::sprint); }

void playerController::setWalkSpeedValue(float newValue) {
    inner->unheld.walkSpeed = clamp01(newValue), inner->applyHolds(held::walkSpeed);
}

void playerController::setCurrentStrafeIDValue(int newValue) { inner->unheld.strafeID = newValue, inner->applyHolds(held::strafeID); }

void playerController::setCurrentCrouchIDValue(int newValue) { inner->unheld.crouchID = newValue, inner->applyHolds(held::crouchID); }

void playerController::setCurrentIdleIDValue(int newValue) { inner->unheld.idleID = newValue, inner->applyHolds(held::idleID); }

void playerController::setPlayerStatusIDValue(int newValue) {
    inner->unheld.playerStatusID = newValue, inner->applyHolds(held::playerStatusID);
}

void playerController::setActionActiveState(bool state) { inner->unheld.inAction = state, inner->applyHolds(held::inAction); }

void playerController::setActionActiveWithMovementState(bool state) {
    inner->unheld.inMovingAction = state, inner->applyHolds(held::inMovingAction);
}

void playerController::setMainColliderSolidState(bool state) { inner->unheld.solidBody = state, inner->applyHolds(held::solidBody); }

void playerController::disableExternalControllers() {
    for (const auto& behavior : object().allBelow<externalControllerBehavior>())
        if (behavior) behavior->disableExternalControllerState();
}

void playerController::setExternalControllerBehavior(ref<externalControllerBehavior> newExternalControllerBehavior) {
    const auto previous = std::exchange(currentExternalControllerBehavior, newExternalControllerBehavior);
    if (previous && !(previous == newExternalControllerBehavior)) previous->disableExternalControllerState();
}

bool playerController::acceptsMoveInput() const { return canMove && !moveIputPaused && !isHeld(held::moveInput); }

bool playerController::isGravityForcePaused() const {
    return gravityForcePaused || inner->unpauseGravityForceActive || isHeld(held::gravity);
}

float playerController::getGravityMultiplier() const { return holders.value(held::gravityMultiplier, gravityMultiplier); }

float playerController::getGravityForce() const { return holders.value(held::gravityForce, gravityForce); }

bool playerController::isAnimationStopped() const { return animationStopped || isHeld(held::animation); }

bool playerController::internals::acceptsActionInput() const {
    return owner.playerActionsInputEnabled && owner.canUseInput() && owner.isEnabled() && !owner.isHeld(held::actionKeys);
}

bool playerController::isLookAlwaysInCameraDirectionActive() const {
    const bool wanted = isHeld(held::strafeMode) ? original.lookAlwaysInCameraDirection || holders.value(held::strafeMode, 0) != 0
                                                 : lookAlwaysInCameraDirection;
    return wanted && !inner->facesRunDirection();
}

bool playerController::internals::facesRunDirection() const {
    if (!(owner.sprintEnabled ? owner.running : owner.walkSpeed == 1)) return false;
    return owner.disableStrafeModeExternallyIfIncreaseWalkSpeedActive || owner.isHeld(held::facingRunDirection)
            || (owner.original.lookAlwaysInCameraDirection && owner.disableLookAlwaysInCameraDirectionIfIncreaseWalkSpeedActive);
}

bool playerController::internals::wantsStrafeMode() const {
    return owner.isLookAlwaysInCameraDirectionActive() && !owner.isHeld(held::strafing);
}

bool playerController::internals::strafesOnlyWhenMoving() const {
    return wantsStrafeMode() && owner.lookOnlyIfMoving && owner.holders.value(held::strafeMode, 0) == 0;
}
