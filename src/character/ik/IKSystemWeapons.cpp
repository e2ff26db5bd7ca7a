// Hands on weapons. The rig of a weapon says what they should hold and how strongly; here they go there.
#include "blocks/easedMove.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/animation/animator.h"
#include "weapons/manager/IKWeaponInfo.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

std::vector<shared<IKWeaponsPosition>> IKSystem::weaponHands() const {
    if (!usingDualWeapon) return IKWeaponsSettings ? IKWeaponsSettings->handsInfo : std::vector<shared<IKWeaponsPosition>>{};
    std::vector<shared<IKWeaponsPosition>> hands;
    const auto add = [&](const shared<IKWeaponInfo>& weapon, dualWeaponInfo IKWeaponInfo::*side) {
        if (weapon && weapon->dualWeaponActive && !((*weapon).*side).handsInfo.empty())
            hands.push_back(((*weapon).*side).handsInfo.front());
    };
    add(IKWeaponsRightHandSettings, &IKWeaponInfo::rightHandDualWeaopnInfo);
    add(IKWeaponsLeftHandSettings, &IKWeaponInfo::leftHandDualWeaponInfo);
    return hands;
}

static dualWeaponInfo& dualInfoOf(IKWeaponInfo& weapon) {
    return weapon.usedOnRightHand ? weapon.rightHandDualWeaopnInfo : weapon.leftHandDualWeaponInfo;
}

void IKSystem::updateWeaponHandWeights() {
    const float maxStep = frameTime() * IKSpeed;
    bool allHandsOff = true;
    for (const auto& hand : weaponHands()) {
        const auto ease = [&](float& weight, float target) {
            if (target == 0 || usingDualWeapon || !hand->ignoreIKWeight) weight = moveToward(weight, target, maxStep);
        };
        ease(hand->HandIKWeight, hand->targetValue);
        ease(hand->elbowInfo.elbowIKWeight, hand->elbowInfo.targetValue);
        allHandsOff = allHandsOff && hand->HandIKWeight == 0;
    }
    if (!allHandsOff || (!disableWeapons && !disablingDualWeapons)) return;
    disableWeapons = disablingDualWeapons = usingWeapons = usingDualWeapon = false;
    disableIKWeight();
    checkHandsInPosition(false);
}

void IKSystem::placeWeaponHandsAndHead() {
    for (const auto& hand : weaponHands()) {
        if (!hand->handUsedInWeapon || !hand->transformFollowByHand) continue;
        animator->setIkGoal(hand->limb, hand->transformFollowByHand->position(), hand->transformFollowByHand->rotation(),
                hand->HandIKWeight);
        if (hand->elbowInfo.position)
            animator->setIkHint(hand->elbowInfo.elbow, hand->elbowInfo.position->position(), hand->elbowInfo.elbowIKWeight);
    }
    if (!weaponsManager || !weaponsManager->currentWeaponUsesHeadLookWhenAiming()) return;
    headWeightTarget = weaponsManager->aimingInThirdPerson && !weaponsManager->reloadingWithAnimationActive;
    currentHeadWeight = moveToward(currentHeadWeight, headWeightTarget, frameTime() * weaponsManager->getCurrentWeaponHeadLookSpeed());
    if (currentHeadWeight <= 0) return;  // it looks where it likes
    animator->setLookAtWeight(1, 0, currentHeadWeight);
    animator->setLookAtPosition(weaponsManager->getCurrentHeadLookTargetPosition());
}

/// In first person a weapon has arms of its own; other cameras see the body's hold it.
void IKSystem::placeWeaponHandsInFirstPerson() {
    for (const auto& weapon :
            {weaponsManager->currentIKWeapon, weaponsManager->currentRightIKWeapon, weaponsManager->currentLeftIkWeapon}) {
        if (!weapon || !weapon->carrying) continue;
        for (const auto& hand : weapon->activeHands())
            if (hand->position) animator->setIkGoal(hand->limb, hand->position->position(), hand->position->rotation(), 1);
    }
}

// Taking a weapon, and letting go of it

bool IKSystem::checkIfDeactivateIKIfNotAimingActive(shared<IKWeaponInfo> weaponInfo) const {
    if (playerControllerManager && playerControllerManager->isCrouching()) return true;
    return usingDualWeapon ? dualInfoOf(*weaponInfo).deactivateIKIfNotAiming : weaponInfo->deactivateIKIfNotAiming;
}

void IKSystem::setIKWeaponState(bool state, shared<IKWeaponInfo> weaponInfo, bool movesDrawHand, const std::string&) {
    IKWeaponsSettings = weaponInfo;
    IKWeaponInfo& weapon = *weaponInfo;
    const bool isRightWeapon = weapon.usedOnRightHand, quick = weapon.useQuickDrawKeepWeapon;
    const auto moveHand = [&](const shared<IKWeaponsPosition>& hand, bool isHolstering, bool releasesHand, bool quickly) {
        if (!isHolstering) hand->targetValue = 1;
        hand->handMovementRoutine = moveThroughWaypoints(hand, isHolstering, releasesHand, isRightWeapon, quickly);
    };
    if (state) {
        usingWeapons = true;
        disableWeapons = disablingDualWeapons = false;
        if (usingDualWeapon)
            moveHand(dualInfoOf(weapon).handsInfo.front(), false, checkIfDeactivateIKIfNotAimingActive(weaponInfo),
                    dualInfoOf(weapon).useQuickDrawKeepWeapon);
        else
            for (const auto& hand : weapon.handsInfo)
                if (hand->usedToDrawWeapon == movesDrawHand) moveHand(hand, false, weapon.deactivateIKIfNotAiming, quick);
        return;
    }
    weaponPoses& poses = usingDualWeapon ? static_cast<weaponPoses&>(dualInfoOf(weapon)) : weapon;
    (usingDualWeapon ? disablingDualWeapons : disableWeapons) = true;  // as soon as all hands are off
    for (const auto& hand : poses.handsInfo) {
        if (!hand->usedToDrawWeapon) {
            moveHand(hand, true, weapon.deactivateIKIfNotAiming, quick);
            continue;
        }
        if (!hand->handInPositionToAim) {
            hand->handMovementRoutine.stop();
            hand->targetValue = 0;
        }
        if (hand->useGrabbingHandID) setGrabbingHandState(0, hand->isRight());
    }
    poses.handsInPosition = false;
}

routine IKSystem::moveThroughWaypoints(shared<IKWeaponsPosition> hand, bool isHolstering, bool deactivateIKIfNotAiming, bool isRightWeapon,
        bool useQuickDrawKeepWeapon) {
    const auto weaponInfo = IKWeaponsSettings;
    const bool releasesHand = deactivateIKIfNotAiming || playerControllerManager->isCrouching(), isDrawHand = hand->usedToDrawWeapon;
    const bool skipsWaypoints = isDrawHand ? useQuickDrawKeepWeapon : releasesHand;
    const bool followsWaypoints = hand->handUsedInWeapon && !skipsWaypoints;
    if (hand->waypointFollower) {
        transform& follower = *hand->waypointFollower;
        if (hand->handTransform) follower.setPose(hand->handTransform->position(), hand->handTransform->rotation());
        hand->transformFollowByHand = hand->waypointFollower;
        std::vector<ref<transform>> waypoints = hand->wayPoints;
        if (!isHolstering) waypoints.push_back(hand->position);
        else std::reverse(waypoints.begin(), waypoints.end());
        for (std::size_t i = 0; followsWaypoints && i < waypoints.size(); ++i) {
            if (!waypoints[i]) continue;
            easedMove ease = easedMove::atSpeed(distance(follower.position(), waypoints[i]->position()), hand->handMovementSpeed);
            for (float lerpFactor = 0; lerpFactor < 1;) {
                lerpFactor = ease.nextLerpFactor();
                follower.setPose(lerp(follower.position(), waypoints[i]->position(), lerpFactor),
                        slerp(follower.rotation(), waypoints[i]->rotation(), lerpFactor));
                if (lerpFactor < 1) co_await nextFrame();
            }
        }
    }
    checkGrabbingHandsState(!isHolstering, hand->useGrabbingHandID && hand->handUsedInWeapon, hand->grabbingHandID, hand->isRight());
    hand->handInPositionToAim = !isHolstering;
    if (isHolstering) {
        hand->targetValue = hand->elbowInfo.targetValue = 0;
        co_return;
    }
    hand->transformFollowByHand = hand->position;
    if (!isDrawHand) {
        hand->targetValue = hand->elbowInfo.targetValue = releasesHand ? 0 : 1;  // the other hand carries it until it is aimed
        if (!releasesHand) disableWeapons = false;
    }
    checkHandsInPosition(true);
    const auto& currentInfo = !usingDualWeapon ? IKWeaponsSettings : isRightWeapon ? IKWeaponsRightHandSettings : IKWeaponsLeftHandSettings;
    if (!isDrawHand || !weaponsManager || weaponInfo != currentInfo) co_return;
    if (usingDualWeapon)
        useQuickDrawKeepWeapon ? weaponsManager->dualWeaponReadyToMoveDirectlyOnDrawHand(isRightWeapon)
                               : weaponsManager->dualWeaponReadyToMove(isRightWeapon);
    else useQuickDrawKeepWeapon ? weaponsManager->weaponReadyToMoveDirectlyOnDrawHand() : weaponsManager->weaponReadyToMove();
}

void IKSystem::quickDrawWeaponState(shared<IKWeaponInfo> weaponInfo) {
    IKWeaponsSettings = weaponInfo;
    usingWeapons = true;
    disableWeapons = disablingDualWeapons = false;
    const auto attachHand = [this](IKWeaponsPosition& hand, float weight) {
        hand.handMovementRoutine.stop();
        hand.targetValue = hand.HandIKWeight = hand.elbowInfo.targetValue = hand.elbowInfo.elbowIKWeight = weight;
        hand.handInPositionToAim = true;
        hand.transformFollowByHand = hand.position;
        checkGrabbingHandsState(true, hand.useGrabbingHandID && hand.handUsedInWeapon, hand.grabbingHandID, hand.isRight());
    };
    const bool releasesHand = checkIfDeactivateIKIfNotAimingActive(weaponInfo);
    if (usingDualWeapon) attachHand(*dualInfoOf(*weaponInfo).handsInfo.front(), releasesHand ? 0 : 1);
    else
        for (const auto& hand : weaponInfo->handsInfo)
            attachHand(*hand, releasesHand || (weaponInfo->usingWeaponAsOneHandWield && !hand->usedToDrawWeapon) ? 0 : 1);
    checkHandsInPosition(true);
}

void IKSystem::quickDrawWeaponStateDualWeapon(shared<IKWeaponInfo> weaponInfo, bool isRightWeapon) {
    (isRightWeapon ? IKWeaponsRightHandSettings : IKWeaponsLeftHandSettings) = weaponInfo;
    usingDualWeapon = true;
    quickDrawWeaponState(weaponInfo);
}

void IKSystem::stopIKWeaponsActions() {
    for (const auto& hand : weaponHands()) {
        hand->handMovementRoutine.stop();
        hand->HandIKWeight = hand->targetValue = hand->elbowInfo.elbowIKWeight = hand->elbowInfo.targetValue = 0;
        checkGrabbingHandsState(false, hand->useGrabbingHandID, 0, hand->isRight());
    }
    usingWeapons = usingDualWeapon = disableWeapons = disablingDualWeapons = false;
    disableIKWeight();
}

void IKSystem::stopIKWeaponHandMovementRoutine(shared<IKWeaponsPosition> hand) { hand->handMovementRoutine.stop(); }

void IKSystem::setIKHandTargetValue(shared<IKWeaponsPosition> hand, float newTargetValue) { hand->targetValue = newTargetValue; }

void IKSystem::setElbowsIKTargetValue(float leftValue, float rightValue) {
    if (IKWeaponsSettings)
        for (const auto& hand : IKWeaponsSettings->handsInfo) hand->elbowInfo.targetValue = hand->isRight() ? rightValue : leftValue;
}

void IKSystem::resetWeaponHandIKWeight() {
    if (IKWeaponsSettings)
        for (const auto& hand : IKWeaponsSettings->handsInfo) hand->HandIKWeight = 0;
}

void IKSystem::checkHandsInPosition(bool drawingWeapon) {
    const auto check = [&](weaponPoses& poses) {
        const auto& all = poses.handsInfo;
        if (!all.empty()
                && std::all_of(all.begin(), all.end(), [&](const auto& hand) { return hand->handInPositionToAim == drawingWeapon; }))
            poses.handsInPosition = drawingWeapon;
    };
    if (!usingDualWeapon) {
        if (IKWeaponsSettings) check(*IKWeaponsSettings);
        return;
    }
    if (IKWeaponsRightHandSettings) check(IKWeaponsRightHandSettings->rightHandDualWeaopnInfo);
    if (IKWeaponsLeftHandSettings) check(IKWeaponsLeftHandSettings->leftHandDualWeaponInfo);
}

void IKSystem::setGrabbingHandState(int grabbingHandID, bool isRightHand) {
    animator->setInteger(isRightHand ? rightHandGrabbingIDName : leftHandGrabbingIDName, grabbingHandID);
}

void IKSystem::checkGrabbingHandsState(bool drawingWeapon, bool useGrabbingHandID, int grabbingHandID, bool isRightHand) {
    if (useGrabbingHandID) setGrabbingHandState(drawingWeapon ? grabbingHandID : 0, isRightHand);
}
