// The bow in the hand: taken up, loaded, aimed and put away.
#include "blocks/easedMove.h"
#include "character/actions/playerActionSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "weapons/bow/arrowManager.h"
#include "weapons/bow/bowHolderSystem.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"

void bowSystem::playAction(const std::string& actionName) {
    if (mainPlayerActionSystem) mainPlayerActionSystem->activateCustomAction(actionName);
}

void bowSystem::stopAction(const std::string& actionName) {
    if (mainPlayerActionSystem) mainPlayerActionSystem->stopCustomAction(actionName);
}

void bowSystem::logDebug(const std::string& message) const {
    if (showDebugPrint) logInformation(message, this);
}

void bowSystem::setBowActiveState(bool state) {
    if (bowActive == state) return;
    state ? equipBow() : unequipBow();
}

void bowSystem::equipBow() {
    bowActive = true;
    const auto grabSystem = mainGrabbedObjectMeleeAttackSystem;
    if (!grabSystem || (!grabSystem->objectThrown && now() - grabSystem->lastTimeObjectReturn > 0.7)) playAction(drawBowActionName);
    eventOnBowEnabled();
    if (!grabSystem || !grabSystem->currentGrabbedObjectTransform) return;
    currentBowHolderSystem = grabSystem->currentGrabbedObjectTransform->object().get<bowHolderSystem>();
    if (currentBowHolderSystem) setCurrentBowWeaponSystemByID(currentBowHolderSystem->getBowWeaponID());
    refreshArrowCount();
    currentMultipleArrowTypeIndex = 0;
    aimInputPressedDown = false;
}

void bowSystem::unequipBow() {
    bowActive = false;
    const bool wasLoaded = bowLoadedActive;
    const auto grabSystem = mainGrabbedObjectMeleeAttackSystem;
    if (mainPlayerController->canMove && (!grabSystem || (!grabSystem->objectThrown && now() - grabSystem->lastTimeObjectThrown > 0.7)))
        playAction(holsterBowActionName);
    eventOnBowDisabled();
    cancelBowState();
    mainPlayerController->letGo(playerController::held::strafeID, this);
    if (wasLoaded && (lastTimePullBow == 0 || !grabSystem || !grabSystem->carryingObject)) checkEventOnCancelBowAction();
    setPositionToPlaceArrowActiveState(false);
    currentBowHolderSystem = nullptr;
    if (mainArrowManager) mainArrowManager->enableOrDisableArrowInfoPanel(false);
    if (currentSimpleWeaponSystem) currentSimpleWeaponSystem->setEnabled(false);
    aimInputPressedDown = false;
}

void bowSystem::switchedOff() {
    if (world().isClearing()) return;
    cancelBowState();
    changeExtraRotation.stop();  // nobody turns him back any more
    if (std::exchange(targetRotation, 0.f) != 0 && mainUpperBodyRotationSystem) mainUpperBodyRotationSystem->setCurrentBodyRotation(0);
}

// Loaded and aimed

/// The only way into the aim and out of it, whoever ends it.
void bowSystem::setBowLoadedState(bool state) {
    if (std::exchange(bowLoadedActive, state) == state) return;
    if (state) {
        mainPlayerController->holdWithValue(playerController::held::strafeID, this, loadedBowMovementID);
        playAction(loadArrowActionName);
        arrowIsFired = false;
        checkSpawnArrowInPlayerHand();
    } else {
        stopAction(loadArrowActionName);  // or it would still lay an arrow into the hand
        mainPlayerController->holdWithValue(playerController::held::strafeID, this, regularBowMovementID);
        setPositionToPlaceArrowActiveState(false);
    }
    checkUpperBodyRotationSystemValues(state);
    if (mainHeadTrack) mainHeadTrack->setHeadTrackActiveWhileAimingState(state);
    mainPlayerController->enableOrDisableAiminig(state);
    checkSetExtraRotationRoutine(state);
    setAimBowState(state);
}

void bowSystem::checkSpawnArrowInPlayerHand() {
    if (arrowMesh || !arrowMeshTemplate || !positionToPlaceArrow) return;
    arrowMesh = world().copy(arrowMeshTemplate, &positionToPlaceArrow->object());
    arrowMesh->setActive(true);
    if (!arrowPositionReference) return;
    arrowMesh->transform.setLocalPosition(arrowPositionReference->localPosition());
    arrowMesh->transform.setLocalRotation(arrowPositionReference->localRotation());
}

void bowSystem::setPositionToPlaceArrowActiveState(bool state) {
    if (positionToPlaceArrow) positionToPlaceArrow->object().setActive(state);
}

void bowSystem::checkUpperBodyRotationSystemValues(bool state) {
    const auto upperBody = mainUpperBodyRotationSystem;
    if (!upperBody) return;
    upperBody->enableOrDisableIKUpperBody(state);
    if (!setNewUpperBodyRotationValues) return;
    if (state) {
        upperBody->horizontalBendingMultiplier = horizontalBendingMultiplier;
        upperBody->verticalBendingMultiplier = verticalBendingMultiplier;
    } else {
        upperBody->setOriginalHorizontalBendingMultiplier();
        upperBody->setOriginalVerticalBendingMultiplier();
    }
}

void bowSystem::checkSetExtraRotationRoutine(bool state) {
    changeExtraRotation.stop();
    if (extraUpperBodyRotation == 0 && (state || targetRotation == 0)) return;
    changeExtraRotation = easeExtraRotation(state ? extraUpperBodyRotation : 0);
}

routine bowSystem::easeExtraRotation(float goal) {
    for (easedMove easing(1); !easing.isOver(); co_await nextFrame()) {
        targetRotation = lerp(targetRotation, goal, easing.nextLerpFactor(realFrameTime()));
        if (mainUpperBodyRotationSystem) mainUpperBodyRotationSystem->setCurrentBodyRotation(targetRotation);
    }
}

void bowSystem::setAimBowState(bool state) {
    if (!bowActive && state) return;
    aimingBowActive = state;
    if (activateBowCollisionWhenAiming && mainGrabbedObjectMeleeAttackSystem)
        mainGrabbedObjectMeleeAttackSystem->setGrabbedObjectClonnedColliderEnabledState(state);
    if (!state) endBulletTime();
    else if (activateBulletTimeOnAir && !mainPlayerController->isPlayerOnGround()) startBulletTime();
    state ? checkBowEventOnStartAim() : checkBowEventOnEndAim();
}

// Slow time in the air

void bowSystem::startBulletTime() {
    bulletTimeOnAirActive = true;
    MVX_Utils::activateTimeBulletXSeconds(0, bulletTimeScale);
    if (animationSpeedOnBulletTime != 1) mainPlayerController->setReducedVelocity(animationSpeedOnBulletTime);
    checOnGrounRoutine = runBulletTime();
}

void bowSystem::endBulletTime() {
    if (!std::exchange(bulletTimeOnAirActive, false)) return;
    MVX_Utils::activateTimeBulletXSeconds(0, 1);
    if (animationSpeedOnBulletTime != 1) mainPlayerController->setNormalVelocity();
    if (reduceGravityMultiplerOnBulletTimeOnAir) mainPlayerController->letGo(playerController::held::gravityMultiplier, this);
}

routine bowSystem::runBulletTime() {
    const double began = gameTime().realTime;
    bool isGravityHandled = !reduceGravityMultiplerOnBulletTimeOnAir;
    while (bulletTimeOnAirActive && !mainPlayerController->isPlayerOnGround()) {
        if (!isGravityHandled && gameTime().realTime - began > 0.3) {
            isGravityHandled = true;
            mainPlayerController->holdWithValue(playerController::held::gravityMultiplier, this, gravityMultiplerOnBulletTimeOnAir);
        }
        co_await nextFrame();
    }
    endBulletTime();
}

// What the held bow hears

ref<bowHolderSystem> bowSystem::getCurrentBowHolderSystem() {
    if (!currentBowHolderSystem) currentBowHolderSystem = mainPlayerController->object().getBelow<bowHolderSystem>();
    return currentBowHolderSystem;
}

void bowSystem::checkBowEventOnStartAim() {
    eventOnStartAim();
    if (const auto holder = getCurrentBowHolderSystem()) holder->checkEventOnStartAim();
}

void bowSystem::checkBowEventOnEndAim() {
    eventOnEndAim();
    if (const auto holder = getCurrentBowHolderSystem()) holder->checkEventOnEndAim();
}

void bowSystem::checkEventOnCancelBowAction() {
    logDebug("cancel bow action");
    if (const auto holder = getCurrentBowHolderSystem()) holder->checkEventOnCancelBowAction();
}

void bowSystem::checkBowHolderLoadArrow() {
    if (const auto holder = getCurrentBowHolderSystem()) holder->checkEventOnLoadArrow();
}

void bowSystem::checkBowHolderFireArrow() {
    if (const auto holder = getCurrentBowHolderSystem()) holder->checkEventOnFireArrow();
}
