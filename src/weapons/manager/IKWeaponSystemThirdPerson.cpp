// Out of the holster, up to the eye and back, by the hands. The manager sends the hand first; this begins when it is there.
#include "core/BezierSpline.h"
#include "character/ik/IKSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::drawOrKeepWeaponThirdPerson(bool draws) {
    if (beginDrawOrKeep(draws)) startMotion(motionType::drawOrKeep, drawOrKeepWeaponThirdPersonRoutine());
    clearRunWallAndMeleeStates();
}

void IKWeaponSystem::placeWeaponDirectlyOnDrawHand(bool draws) {
    if (beginDrawOrKeep(draws)) startMotion(motionType::drawOrKeep, placeWeaponDirectlyOnDrawHandRoutine());
    clearRunWallAndMeleeStates();
}

bool IKWeaponSystem::beginDrawOrKeep(bool draws) {
    const bool isOut = carryingWeapon || moving;
    carrying = draws;
    if (draws) {
        IKPausedOnHandsActive = actionActive = disablingDualWeapon = false;
        handsBusyWithAct = handsBusyWithAct && inFirstPerson;  // in first person an act goes on, unseen
        setWeaponParent(true);
    } else {
        aiming = false;
        completeReload();
    }
    if (motion != motionType::drawOrKeep) endMotion();
    return draws || isOut;
}

void IKWeaponSystem::clearRunWallAndMeleeStates() {
    resetOtherWeaponsStates();
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
}

void IKWeaponSystem::takeFromHolster() {
    attachTo(weaponSystemManager->getWeaponParent());
    if (hideWeaponIfKeptInThirdPerson) enableOrDisableWeaponMesh(true);
    weaponSystemManager->changeHUDPosition(true);
}

routine IKWeaponSystem::drawOrKeepWeaponThirdPersonRoutine() {
    const bool draws = carrying, isHeldWithoutIK = checkIfDeactivateIKIfNotAimingActive() || isAttachedToHand();
    const weaponPoses& viewPoses = poses(false);
    const float speed = thirdPersonWeaponInfo->drawWeaponMovementSpeed;
    std::vector<ref<transform>> path = isHeldWithoutIK ? viewPoses.deactivateIKDrawPath : viewPoses.keepPath;
    if (draws) {
        takeFromHolster();
        resetElbowIKPositions();
    } else {
        std::reverse(path.begin(), path.end());
        if (isHeldWithoutIK) switchToHandIK();
        releaseElbows();
    }
    if (viewPoses.useBezierCurve && viewPoses.spline) {
        const ref<BezierSpline> curve = viewPoses.spline;
        if (!draws) co_await easeTo(curve->GetLookTransform(1), speed);
        co_await followSpline(curve, viewPoses.bezierDuration, viewPoses.lookDirectionSpeed, !draws);
    } else
        for (std::size_t i = 0; i < path.size(); ++i) co_await easeTo(path[i], speed);
    if (!draws && viewPoses.keepPosition) attachTo(viewPoses.keepPosition->parent());
    const ref<transform> end = draws ? viewPoses.walkPosition : viewPoses.keepPosition;
    co_await easeTo(end, speed);
    endMotion();
}

routine IKWeaponSystem::placeWeaponDirectlyOnDrawHandRoutine() {
    if (carrying) {
        takeFromHolster();
        if (!checkIfDeactivateIKIfNotAimingActive()) {
            attachToHand();
            adjustWeaponPositionToDeactivateIKOnHands();
            holdWithDrawingHand();
            attachTo(thirdPersonWeaponInfo->useWeaponRotationPoint ? thirdPersonWeaponInfo->weaponRotationPointHolder : nullptr);
            resetElbowIKPositions();
            co_await easeTo(poses(false).walkPosition, thirdPersonWeaponInfo->drawWeaponMovementSpeed);
        }
    } else {
        attachToHand();
        releaseElbows();
        co_await waitForHandRelease();
    }
    endMotion();
}

void IKWeaponSystem::finishDrawOrKeep() {
    if (inFirstPerson) return finishDrawOrKeepFirstPerson();
    if (motionEndsInHand) finishDrawThirdPerson();
    else placeOnHolster();
}

void IKWeaponSystem::finishDrawThirdPerson() {
    carryingWeapon = true;
    placeAt(poses(false).walkPosition);
    for (const auto& hand : drawingHands()) hand->elbowInfo.targetValue = 1;
    if (usingWeaponAsOneHandWield) {
        for (const auto& hand : thirdPersonWeaponInfo->handsInfo) hand->handInPositionToAim = true;
        if (const auto ikSystem = weaponsManager->getIKSystem()) ikSystem->checkHandsInPosition(true);
    } else if (!isOneOfPair()) weaponsManager->grabWeaponWithNoDrawHand();
    if (!checkIfDeactivateIKIfNotAimingActive()) return;
    attachToHand();
    adjustWeaponPositionToDeactivateIKOnHands();
}

void IKWeaponSystem::placeOnHolster() {
    carryingWeapon = false;
    if (const ref<transform> holster = poses(false).keepPosition) {
        attachTo(holster->parent());
        placeAt(holster);
    }
    resetWeaponMeshTransform();
    setHandsIKTargetValue(0, 0);
    setElbowsIKTargetValue(0, 0);
    for (const auto& hand : activeHands()) hand->handInPositionToAim = false;
    for (const auto& hand : drawingHands()) hand->stopFollowingGrip();  // the other one is on its way already
    checkWeaponSidePosition();
    if (hideWeaponIfKeptInThirdPerson) enableOrDisableWeaponMesh(false);
    setWeaponParent(false);
    IKPausedOnHandsActive = actionActive = false;
}

void IKWeaponSystem::checkWeaponSidePosition() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    ref<transform> holster;
    if (usingDualWeapon) {
        if (dualInfoOf(*thirdPersonWeaponInfo).placeWeaponOnKeepPositionSideBeforeDraw)
            holster = dualInfoOf(*thirdPersonWeaponInfo).keepPosition;
    } else if (info.rightHandDualWeaopnInfo.placeWeaponOnKeepPositionSideBeforeDraw
            || info.leftHandDualWeaponInfo.placeWeaponOnKeepPositionSideBeforeDraw)
        holster = info.keepPosition;
    if (holster) weaponTransform->setPose(holster->position(), holster->rotation());
}

void IKWeaponSystem::aimOrDrawWeaponThirdPerson(bool aims) {
    if (!currentWeapon) return;
    endMotion();
    aiming = aims;
    setTargetPose(aims ? poses(false).aimPosition : carryPosition(false));
    startMotion(motionType::aim, aimOrDrawWeaponThirdPersonRoutine());
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (aims) resetSwayValue();
}

routine IKWeaponSystem::aimOrDrawWeaponThirdPersonRoutine() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    const bool isHeldWithoutIK = isAttachedToHand() || checkIfDeactivateIKIfNotAimingActive();
    IKPausedOnHandsActive = actionActive = false;
    if (isHeldWithoutIK) holdWithDrawingHand();
    if (isHeldWithoutIK || info.useWeaponRotationPoint)
        attachTo(aiming && info.useWeaponRotationPoint ? info.weaponRotationPointHolder : nullptr);
    if (aiming || !isHeldWithoutIK || poses(false).placeWeaponOnWalkPositionBeforeDeactivateIK)
        co_await moveWeaponToPositionRoutine(info.aimMovementSpeed);
    endMotion();
}

bool IKWeaponSystem::isHandIKActive() const {
    const auto all = activeHands();
    return std::any_of(all.begin(), all.end(), [](const auto& hand) { return hand->HandIKWeight > 0; });
}

/// For a second at most: without IK they never let go.
routine IKWeaponSystem::waitForHandRelease() {
    timestamp begun;
    begun.setToNow();
    while (isHandIKActive() && !begun.hasElapsed(1)) co_await nextFrame();
}

// With the body while it is in use, beside it when it hangs there

void IKWeaponSystem::setWeaponParent(bool isInUse) {
    if (!parentWeaponOutsidePlayerBodyWhenNotActive || !weaponsManager || weaponsManager->ignoreParentWeaponOutsidePlayerBodyWhenNotActive)
        return;
    setParentRoutine = setWeaponParentRoutine(isInUse);
}

routine IKWeaponSystem::setWeaponParentRoutine(bool isInUse) {
    const bool firstPerson = inFirstPerson;
    ref<transform> parent = isInUse ? weaponsManager->weaponsParent : weaponsManager->temporalParentForWeapons;
    if (!parent)
        if (const auto managers = weaponsManager->getPlayerManagersParentSceneObject()) parent = &managers->transform;
    if (!parent) co_return;
    if (!isInUse && !firstPerson) {  // the hands' targets hang below it until they have let go
        co_await waitForHandRelease();
    }
    transform& rig = object().transform;
    rig.setParent(parent);
    rig.setLocalPose({}, {});
}
