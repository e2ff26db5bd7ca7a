// Out of the holster, up to the eye and back, by the hands. The manager sends the hand first; this begins when it is there.
#include "core/BezierSpline.h"
#include "character/ik/IKSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void IKWeaponSystem::drawOrKeepWeaponThirdPerson(bool state) {
    if (prepareDraw(state)) startMotion(motions::draw, drawOrKeepWeaponThirdPersonRoutine());
    leaveStance();
}
void IKWeaponSystem::placeWeaponDirectlyOnDrawHand(bool state) {
    if (prepareDraw(state)) startMotion(motions::draw, placeWeaponDirectlyOnDrawHandRoutine());
    leaveStance();
}
bool IKWeaponSystem::prepareDraw(bool state) {
    const bool isOut = carryingWeapon || moving;
    carrying = state;
    if (state) {
        IKPausedOnHandsActive = actionActive = disablingDualWeapon = false;
        actNeedsHands = actNeedsHands && inFirstPerson; // what they do there is seen in the other view only
        setWeaponParent(true);
    } else {
        aiming = false;
        endReload();
    }
    if (motion != motions::draw) endMotion();
    return state || isOut;
}
void IKWeaponSystem::leaveStance() {
    resetOtherWeaponsStates();
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
}
void IKWeaponSystem::leaveHolster() {
    hangOn(weaponSystemManager->getWeaponParent());
    if (hideWeaponIfKeptInThirdPerson) enableOrDisableWeaponMesh(true);
    weaponSystemManager->changeHUDPosition(true);
}

routine IKWeaponSystem::drawOrKeepWeaponThirdPersonRoutine() {
    const bool draws = carrying, ridesInHand = checkIfDeactivateIKIfNotAimingActive() || hangsOnHand();
    const weaponPoses& places = poses(false);
    const float speed = thirdPersonWeaponInfo->drawWeaponMovementSpeed;
    std::vector<ref<transform>> path = ridesInHand ? places.deactivateIKDrawPath : places.keepPath;
    if (draws) {
        leaveHolster();
        resetElbowIKPositions();
    } else {
        std::reverse(path.begin(), path.end());
        if (ridesInHand) takeOffBone();
        letGoOfElbows();
    }
    if (places.useBezierCurve && places.spline) {
        const ref<BezierSpline> curve = places.spline;
        if (!draws) co_await glideTo(curve->GetLookTransform(1), speed);
        co_await followSpline(curve, places.bezierDuration, places.lookDirectionSpeed, !draws);
    } else for (std::size_t i = 0; i < path.size(); ++i) co_await glideTo(path[i], speed);
    if (!draws && places.keepPosition) hangOn(places.keepPosition->parent());
    const ref<transform> end = draws ? places.walkPosition : places.keepPosition;
    co_await glideTo(end, speed);
    endMotion();
}

routine IKWeaponSystem::placeWeaponDirectlyOnDrawHandRoutine() {
    if (carrying) {
        leaveHolster();
        if (!checkIfDeactivateIKIfNotAimingActive()) {
            rideInHand();
            adjustWeaponPositionToDeactivateIKOnHands();
            aimWithDrawHand();
            hangOn(thirdPersonWeaponInfo->useWeaponRotationPoint ? thirdPersonWeaponInfo->weaponRotationPointHolder : nullptr);
            resetElbowIKPositions();
            co_await glideTo(poses(false).walkPosition, thirdPersonWeaponInfo->drawWeaponMovementSpeed);
        }
    } else {
        rideInHand();
        letGoOfElbows();
        co_await waitForHands();
    }
    endMotion();
}

void IKWeaponSystem::settleDraw() {
    if (inFirstPerson) return settleBeforeCamera();
    if (takesOut) settleInHands();
    else park();
}
void IKWeaponSystem::settleInHands() {
    carryingWeapon = true;
    standAt(poses(false).walkPosition);
    for (const auto& hand : drawHands()) hand->elbowInfo.targetValue = 1;
    if (usingWeaponAsOneHandWield) {
        for (const auto& hand : thirdPersonWeaponInfo->handsInfo) hand->handInPositionToAim = true;
        if (const auto body = weaponsManager->getIKSystem()) body->checkHandsInPosition(true);
    } else if (!isPairHeld()) weaponsManager->grabWeaponWithNoDrawHand();
    if (!checkIfDeactivateIKIfNotAimingActive()) return;
    rideInHand();
    adjustWeaponPositionToDeactivateIKOnHands();
}
void IKWeaponSystem::park() {
    carryingWeapon = false;
    if (const ref<transform> place = poses(false).keepPosition) {
        hangOn(place->parent());
        standAt(place);
    }
    resetWeaponMeshTransform();
    setHandsIKTargetValue(0, 0);
    setElbowsIKTargetValue(0, 0);
    for (const auto& hand : hands()) hand->handInPositionToAim = false;
    for (const auto& hand : drawHands()) hand->rest();  // the other one is on its way already
    checkWeaponSidePosition();
    if (hideWeaponIfKeptInThirdPerson) enableOrDisableWeaponMesh(false);
    setWeaponParent(false);
    IKPausedOnHandsActive = actionActive = false;
}
void IKWeaponSystem::checkWeaponSidePosition() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    ref<transform> place;
    if (usingDualWeapon) {
        if (side(*thirdPersonWeaponInfo).placeWeaponOnKeepPositionSideBeforeDraw) place = side(*thirdPersonWeaponInfo).keepPosition;
    } else if (info.rightHandDualWeaopnInfo.placeWeaponOnKeepPositionSideBeforeDraw || info.leftHandDualWeaponInfo.placeWeaponOnKeepPositionSideBeforeDraw) place = info.keepPosition;
    if (place) weaponTransform->setPose(place->position(), place->rotation());
}

void IKWeaponSystem::aimOrDrawWeaponThirdPerson(bool state) {
    if (!currentWeapon) return;
    endMotion();
    aiming = state;
    headFor(state ? poses(false).aimPosition : carryPlace(false));
    startMotion(motions::aim, aimOrDrawWeaponThirdPersonRoutine());
    disableOtherWeaponsStates();
    setPlayerControllerMovementValues();
    if (state) resetSwayValue();
}
routine IKWeaponSystem::aimOrDrawWeaponThirdPersonRoutine() {
    const IKWeaponInfo& info = *thirdPersonWeaponInfo;
    const bool rides = hangsOnHand() || checkIfDeactivateIKIfNotAimingActive();
    IKPausedOnHandsActive = actionActive = false;
    if (rides) aimWithDrawHand();
    if (rides || info.useWeaponRotationPoint) hangOn(aiming && info.useWeaponRotationPoint ? info.weaponRotationPointHolder : nullptr);
    if (aiming || !rides || poses(false).placeWeaponOnWalkPositionBeforeDeactivateIK) co_await moveWeaponToPositionRoutine(info.aimMovementSpeed);
    endMotion();
}

bool IKWeaponSystem::isHeldByHands() const {
    const auto all = hands();
    return std::any_of(all.begin(), all.end(), [](const auto& hand) { return hand->HandIKWeight > 0; });
}
/// They let go within a second, or nobody moves them.
routine IKWeaponSystem::waitForHands() {
    moment begun;
    begun.set();
    while (isHeldByHands() && !begun.isOver(1)) co_await nextFrame();
}

// With the body while it is in use, beside it when it hangs there

void IKWeaponSystem::setWeaponParent(bool state) {
    if (!parentWeaponOutsidePlayerBodyWhenNotActive || !weaponsManager || weaponsManager->ignoreParentWeaponOutsidePlayerBodyWhenNotActive) return;
    setParentRoutine = setWeaponParentRoutine(state);
}
routine IKWeaponSystem::setWeaponParentRoutine(bool state) {
    const bool first = inFirstPerson;
    ref<transform> parent = state ? weaponsManager->weaponsParent : weaponsManager->temporalParentForWeapons;
    if (!parent) if (const auto managers = weaponsManager->getPlayerManagersParentSceneObject()) parent = &managers->transform;
    if (!parent) co_return;
    if (!state && !first) {                             // the hands' ways hang on it until they are off
        co_await waitForHands();
    }
    transform& rig = object().transform;
    rig.setParent(parent);
    rig.setLocalPose({}, {});
}
