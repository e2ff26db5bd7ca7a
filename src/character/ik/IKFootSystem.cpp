#include "character/ik/IKFootSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/animation/animator.h"

static constexpr float noGroundDistance = std::numeric_limits<float>::max();

void IKFootSystem::start() {
    if (!playerTransform) playerTransform = &object().transform;
    if (!mainAnimator) mainAnimator = object().get<animator>();
    if (!hips && mainAnimator) hips = mainAnimator->bone(bodyBone::hips);
    currentTransfrormUp = playerTransform->up();
    playerPosition = playerTransform->position();
    for (const auto& leg : legInfoList) {
        const bool right = leg->IKGoal == ikGoal::rightFoot;
        const auto findIfEmpty = [&](ref<transform>& bone, bodyBone leftOne, bodyBone rightOne) {
            if (!bone && mainAnimator) bone = mainAnimator->bone(right ? rightOne : leftOne);
        };
        findIfEmpty(leg->lowerLeg, bodyBone::leftLowerLeg, bodyBone::rightLowerLeg);
        findIfEmpty(leg->foot, bodyBone::leftFoot, bodyBone::rightFoot);
        findIfEmpty(leg->toes, bodyBone::leftToes, bodyBone::rightToes);
        leg->offset = heightOf(leg->foot->position());
        leg->maxLegLength = heightOf(leg->lowerLeg->position());
    }
}

float IKFootSystem::heightOf(vector3 point) const { return dot(point - playerPosition, currentTransfrormUp); }

void IKFootSystem::updateIKPassState() {
    if (!IKFootSystemEnabled || !canUseIkFoot) return;
    playerOnGround = playerControllerManager->playerOnGround;
    playerIsMoving = playerControllerManager->isPlayerMoving(0);
    currentGravityNormal = playerControllerManager->getCurrentNormal();
    currentTransfrormUp = playerTransform->up();
    playerPosition = playerTransform->position();

    float newHipsOffset = 0;
    if (playerOnGround)
        for (const auto& leg : legInfoList) {
            findGround(*leg);
            if (leg->surfaceDistance < noGroundDistance)
                newHipsOffset = std::max(newHipsOffset, leg->surfaceDistance - leg->raycastDistance - heightOf(leg->foot->position()));
        }
    newHipsOffset = playerIsMoving ? clamp(newHipsOffset, hipsPositionDownMovingClampAmount, hipsPositionUpMovingClampAmount)
                                   : clamp(newHipsOffset, hipsPositionDownClampAmount, hipsPositionUpClampAmount);
    if (isPaused()) newHipsOffset = 0;
    currentHipsOffset = initialPositionAssigned ? lerp(currentHipsOffset, newHipsOffset, hipsMovementSpeed * frameTime()) : newHipsOffset;
    hipsPosition = playerTransform->pointToLocal(hips->position() - currentTransfrormUp * currentHipsOffset);

    for (const auto& leg : legInfoList) placeFoot(*leg);
}

bool IKFootSystem::isPaused() const { return IKFootPaused || playerControllerManager->isHeld(playerController::held::footIK); }

/// Below the foot, from the height of the knee; and below the toes, when a level step begins there.
void IKFootSystem::findGround(legInfo& leg) {
    leg.surfaceDistance = noGroundDistance;
    probeGround(leg, *leg.foot, false);
    if (leg.toes) probeGround(leg, *leg.toes, true);
}

void IKFootSystem::probeGround(legInfo& leg, const transform& bone, bool onlyLevelGround) {
    const vector3 position = bone.position();
    const float kneeHeight = heightOf(leg.lowerLeg->position()) - heightOf(position);
    rayHit hit;
    if (!playerControllerManager->findFloor(position + currentTransfrormUp * kneeHeight, 0, -currentTransfrormUp, hit,
                kneeHeight + leg.offset + leg.maxLegLength - 2 * extraFootOffset, layerMask))
        return;
    if (onlyLevelGround && (hit.distance >= leg.surfaceDistance || !(hit.normal == currentTransfrormUp))) return;
    leg.raycastDistance = kneeHeight;
    leg.surfaceDistance = hit.distance;
    leg.surfacePoint = hit.point;
    leg.surfaceNormal = hit.normal;
}

/// A foot that would sink into the ground is put on it; the others follow the animation.
void IKFootSystem::placeFoot(legInfo& leg) {
    vector3 position = mainAnimator->ikPosition(leg.IKGoal);
    rotation footRotation = mainAnimator->ikRotation(leg.IKGoal);
    float targetWeight = leg.IKWeight - 1, weightSpeed = IKWeightDisabledSpeed;
    const float heightAboveGround = dot(position - leg.surfacePoint, currentTransfrormUp);
    if (playerOnGround && leg.surfaceDistance < noGroundDistance
            && heightAboveGround - leg.offset - extraFootOffset - currentHipsOffset < 0) {
        position += currentTransfrormUp * (leg.offset + currentHipsOffset + extraFootOffset - heightAboveGround);
        footRotation = rotation::looking(cross(leg.surfaceNormal, footRotation * vector3::left), currentTransfrormUp);
        targetWeight = leg.IKWeight + 1;
        weightSpeed = IKWeightEnabledSpeed;
    }
    const bool isOnLevelGround = leg.surfaceNormal == currentGravityNormal && std::fabs(heightOf(leg.surfacePoint)) < 0.02f
            && std::fabs(currentHipsOffset) < 0.01f;
    if (isPaused() || (!playerIsMoving && isOnLevelGround)) targetWeight = 0;  // the animation is right
    leg.IKWeight = clamp01(initialPositionAssigned ? lerp(leg.IKWeight, targetWeight, weightSpeed * frameTime()) : targetWeight);
    constexpr float minWeight = 0.001f;
    if (leg.IKWeight >= minWeight) mainAnimator->setIkGoal(leg.IKGoal, position, footRotation, leg.IKWeight);
}

/// The hips come last, when the animation has placed them.
void IKFootSystem::lateFrame() {
    if (!IKFootSystemEnabled || !hips || !playerControllerManager) return;
    const playerController& c = *playerControllerManager;
    const bool isFloating = c.isPlayerOnFFOrZeroGravityModeOn() && !c.playerOnGround;
    const bool movesOtherwise = c.driving || c.usingJetpack || c.flyModeActive || c.swimModeActive;
    canUseIkFoot = !c.isDead && !c.firstPersonActive && !isFloating && !movesOtherwise;
    if (std::exchange(usingIKFootPreviously, canUseIkFoot) != canUseIkFoot && canUseIkFoot)
        hipsPosition = playerTransform->pointToLocal(hips->position());
    if (!canUseIkFoot) return;
    hips->setPosition(playerTransform->pointToWorld(hipsPosition));
    initialPositionAssigned = true;
}

void IKFootSystem::setLegsInfo(ref<transform> newHips, ref<transform> rightLowerLeg, ref<transform> leftLowerLeg, ref<transform> rightFoot,
        ref<transform> leftFoot, ref<transform> rightToes, ref<transform> leftToes) {
    hips = newHips;
    for (const auto& leg : legInfoList) {
        const bool right = leg->IKGoal == ikGoal::rightFoot;
        leg->lowerLeg = right ? rightLowerLeg : leftLowerLeg;
        leg->foot = right ? rightFoot : leftFoot;
        leg->toes = right ? rightToes : leftToes;
    }
}
