// The order of the IK pass, and bodies that float.
#include "blocks/easedMove.h"
#include "blocks/named.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKSystem::frame() {
    isThirdPersonView = !playerControllerManager->firstPersonActive;
    const bool holdsOrAims = usingWeapons || usingArms || objectGrabbed;
    usingHands = holdsOrAims || driving || usingZipline;
    if (usingArms && !driving) updatePowerArm();
    if (usingWeapons) updateWeaponHandWeights();
    if (usingZipline) updateZiplineWeight();
    if (IKBodyInfoActive && !isThirdPersonView && std::exchange(resetIKCOMRotationChecked, false)) IKBodyCOM->setLocalRotation({});
}

void IKSystem::ikPass() {
    if (!IKBodyInfoStateListOriginalPositionAssigned) return;  // made in the middle of a frame: nobody on it has started yet
    for (const auto& part : {handsOnSurfaceIKComponent, IKFootSystemComponent, headTrackIKComponent})
        if (part && part->isEnabled()) part->updateIKPassState();
    if (driving) poseOnSeat();
    else {
        if (usingWeapons) placeWeaponHandsAndHead();
        else if (!isThirdPersonView && weaponsManager && weaponsManager->isUsingWeapons()) placeWeaponHandsInFirstPerson();
        else if (usingArms) placePowerArm();
        if (headLookStateEnabled) updateHeadLook();
    }
    if (usingZipline) placeOnZipline();
    if (!isThirdPersonView) return;
    if (objectGrabbed && IKSystemEnabledToGrab) placeGrabbedObjectHands();
    if (IKBodyInfoActive) placeFloatingBody();
}

// Floating: limbs bob and trail behind, the body leans with the input

void IKSystem::setIKBodyInfoListOriginalPosition() {
    if (std::exchange(IKBodyInfoStateListOriginalPositionAssigned, true)) return;
    for (const auto& state : IKBodyInfoStateList)
        for (const auto& limb : state->IKBodyInfoList)
            if (limb->targetToFollow) limb->originalPosition = limb->targetToFollow->localPosition();
}

/// Another state may have begun before the named one ends: then it goes on.
void IKSystem::setIKBodyState(bool state, const std::string& IKBodyStateName) {
    setIKBodyInfoListOriginalPosition();
    const auto namedState = lastNamed(IKBodyInfoStateList, IKBodyStateName);
    if (!namedState) return;
    namedState->currentlyActive = state;
    if (!state && namedState != currentIKBodyInfoState) return;
    currentIKBodyInfoState = namedState;
    disablingIKBodyInfoActive = !state;
    if (state) IKBodyInfoActive = true;
    for (const auto& limb : namedState->IKBodyInfoList) {
        if (state) {
            if (limb->targetToFollow)
                limb->targetToFollow->setLocalPosition(limb->originalPosition
                        + vector3::up * namedState->extraVerticalPositionAtStartMultiplier);
            limb->posTargetY = namedState->extraVerticalPositionAtStart;
        }
        limb->IKBodyWeigthTarget = state ? 1 : 0;
        if (limb->isHand && usingHands) limb->bodyPartBusy = true, limb->IKBodyWeigthTarget = 0;
    }
    if (!state) resetBodyRotation();
    lastTimeIkBodyStateActive.setToNow();
}

void IKSystem::resetBodyRotation() {
    bodyRotationRoutine.stop();
    if (currentIKBodyInfoState && IKBodyCOM) bodyRotationRoutine = straightenBody();
}

routine IKSystem::straightenBody() {
    for (easedMove ease = easedMove::atSpeed(1, currentIKBodyInfoState->IKBodyCOMRotationSpeed);; co_await nextFrame()) {
        IKBodyCOM->setLocalRotation(lerp(IKBodyCOM->localRotation(), {}, ease.nextLerpFactor()));
        if (ease.isOver()) break;
    }
}

void IKSystem::placeFloatingBody() {
    if (!currentIKBodyInfoState) return;
    if (playerControllerManager->playerOnGround && !disablingIKBodyInfoActive) {
        if (IKBodyCOM)
            IKBodyCOM->setLocalRotation(lerp(IKBodyCOM->localRotation(), {},
                    frameTime() * currentIKBodyInfoState->currentIKBodyCOMRotationSpeed));
        return;
    }
    resetIKCOMRotationChecked = true;
    if (!placeActiveLimbs()) IKBodyInfoActive = disablingIKBodyInfoActive = false;
    else if (!disablingIKBodyInfoActive && IKBodyCOM) leanBody();
}

bool IKSystem::placeActiveLimbs() {
    const IKBodyInfoState& state = *currentIKBodyInfoState;
    bool isOver = disablingIKBodyInfoActive;
    for (const auto& limb : state.IKBodyInfoList) {
        if (!limb->IKBodyPartEnabled || !limb->targetToFollow) continue;
        updateBodyPartBusy(*limb);
        const bool weightReached = limb->currentIKWeight == limb->IKBodyWeigthTarget;
        if (!weightReached)
            limb->currentIKWeight = moveToward(limb->currentIKWeight, limb->IKBodyWeigthTarget,
                    frameTime() * (limb->bodyPartBusy ? state.busyBodyPartWeightLerpSpeed : limb->weightLerpSpeed));
        isOver = isOver && weightReached && limb->currentIKWeight == 0;
        if (!limb->bodyPartBusy) moveLimbTarget(*limb);
        else if (weightReached) continue;
        if (limb->useIKHint) animator->setIkHint(limb->IKHint, limb->IKGoalPosition, limb->currentIKWeight);
        else animator->setIkGoal(limb->IKGoal, limb->IKGoalPosition, limb->IKGoalRotation, limb->currentIKWeight);
    }
    return !isOver;
}

/// Relative to his body: under a locked camera he faces where he goes.
static vector2 localInput(const playerController& c) {
    const vector2 input = c.axisValues;
    return c.isLockedCameraStateActive() && c.isPlayerMovingOn3dWorld() ? vector2{0, length(input)} : input;
}

void IKSystem::updateBodyPartBusy(IKBodyInfo& limb) const {
    if (!limb.isHand || usingHands == limb.bodyPartBusy) return;
    limb.bodyPartBusy = usingHands;
    limb.IKBodyWeigthTarget = usingHands || disablingIKBodyInfoActive ? 0 : 1;  // hands that come free late must not float on
}

void IKSystem::moveLimbTarget(IKBodyInfo& limb) const {
    const IKBodyInfoState& state = *currentIKBodyInfoState;
    const vector2 input = localInput(*playerControllerManager);
    limb.currentLimbVerticalMovementSpeed = input == vector2{} ? limb.limbVerticalMovementSpeed : limb.slowLimbVerticalMovementSpeed;
    if (lastTimeIkBodyStateActive.hasElapsed(state.delayForVerticalMovement)) {
        const float phase = now() * limb.currentLimbVerticalMovementSpeed;
        limb.posTargetY = (limb.useSin ? std::sin(phase) : std::cos(phase)) * limb.limbMovementAmount;
    } else limb.posTargetY = lerp(limb.posTargetY, 0, frameTime() / state.verticalMovementTransitionSpeed);

    vector3 offset{-input.x, limb.posTargetY, -input.y};
    if (!playerControllerManager->isPlayerMovingOn3dWorld()) offset = {0, limb.posTargetY - 0.125f * input.y, -std::fabs(input.x)};
    offset.x = clamp(offset.x, limb.minClampPosition.x, limb.maxClampPosition.x);
    offset.z = clamp(offset.z, limb.minClampPosition.y, limb.maxClampPosition.y);
    limb.newPosition = offset + limb.originalPosition;
    transform& target = *limb.targetToFollow;
    target.setLocalPosition(slerp(target.localPosition(), limb.newPosition, frameTime() * limb.limbsMovementSpeed));
    limb.IKGoalPosition = target.position();
    limb.IKGoalRotation = target.rotation();
}

void IKSystem::leanBody() {
    IKBodyInfoState& state = *currentIKBodyInfoState;
    vector3 lean;
    if (!weaponsManager || !weaponsManager->isUsingWeapons()) {
        const bool leansMore = state.increaseRotationAmountWhenHigherSpeed && playerControllerManager->isMovementSpeedIncreased();
        state.currentIKBodyCOMRotationAmountX = leansMore ? state.increasedIKBodyCOMRotationAmountX : state.IKBodyCOMRotationAmountX;
        state.currentIKBodyCOMRotationAmountY = leansMore ? state.increasedIKBodyComRotationAmountY : state.IKBodyComRotationAmountY;
        state.currentIKBodyCOMRotationSpeed = leansMore ? state.increasedIKBodyCOMRotationSpeed : state.IKBodyCOMRotationSpeed;
        const vector2 input = localInput(*playerControllerManager);
        if (playerControllerManager->isPlayerMovingOn3dWorld())
            lean = {input.y * state.currentIKBodyCOMRotationAmountY, 0, input.x * state.currentIKBodyCOMRotationAmountX};
        else lean.x = (input.y - std::fabs(input.x)) * state.currentIKBodyCOMRotationAmountX;
    }
    IKBodyCOM->setLocalRotation(lerp(IKBodyCOM->localRotation(), rotation::fromEuler(lean),
            frameTime() * state.currentIKBodyCOMRotationSpeed));
}

// Back to nothing

void IKSystem::disableAllIKStates() {
    usingHands = headLookStateEnabled = IKBodyInfoActive = disablingIKBodyInfoActive = resetIKCOMRotationChecked = false;
    headWeightTarget = 0;
    stopIKWeaponsActions();
    setDrivingState(false, nullptr);
    ziplineState(false, nullptr);
    disableArmsState();
    objectGrabbed = IKSystemEnabledToGrab = false;
    if (IKBodyCOM) IKBodyCOM->setLocalRotation({});
}

void IKSystem::stopAllMovementRoutines() {
    bodyRotationRoutine.stop();
    powerHandRecoil.stop();
}
