// The partner: set and removed, given way, guided.
#include "core/remoteEventSystem.h"
#include "npc/movement/AINavMesh.h"

void AINavMesh::partnerFound(ref<transform> newPartner) {
    setMoveGoal(moveGoal::partner, newPartner);
    setPartnerFoundInfo(newPartner);
}

// Null is accepted too: partnerLocated turns false and no remote event goes out, yet patrolling
// still ends and eventOnPartnerFound is still called.
void AINavMesh::setPartnerFoundInfo(ref<transform> newPartner) {
    partner = newPartner;
    partnerLocated = bool(partner);
    patrolling = false;
    patrollingPaused = true;
    eventOnPartnerFound();
    // Kept so that removeFromPartnerList can later send the removal to the same receiver.
    partnerRemoteEventSystem = partner ? partner->object().get<remoteEventSystem>() : nullptr;
    if (partnerRemoteEventSystem)
        partnerRemoteEventSystem->callRemoteEventWithSceneObject(addAIToFriendListManagerEventName, AISceneObject);
}

void AINavMesh::removeFromPartnerList() {
    if (partner && partnerRemoteEventSystem)
        partnerRemoteEventSystem->callRemoteEventWithTransform(removeAIToFriendListManagerEventName, &object().transform);
}

// forgetPartner comes last because both the removal event and the comparison with currentTarget
// still need partner.
void AINavMesh::removePartner() {
    if (!partner) return;
    removeFromPartnerList();
    if (currentTarget == partner) removeTarget();
    setCharacterStates(false, false, false, false);  // orders came from him only
    forgetPartner();
}

void AINavMesh::forgetPartner() {
    partner = {};
    followingPartner = partnerLocated = leavingSpaceToPartner = returningToTargetToGuideActive = false;
}

// Giving way to the partner

void AINavMesh::makeRoomForPartner() {
    // Any of these ends a sidestep at once, so a call to come closer beats giving way.
    if (!followingPartner || !checkToLeaveSpaceToPartner || wasCalledCloser()) {
        leavingSpaceToPartner = false;
        return;
    }
    // A sidestep under way is not begun again; otherwise the random side could flip from call to
    // call.
    if (currentDistanceToTarget < minDistanceWithPartner && !leavingSpaceToPartner) {
        // The spot is 1.5 ahead of the partner and 3 to a random side. If no complete path leads
        // there, the mirrored spot on his other side is tried.
        const vector3 ahead = targetCurrentPosition + partner->forward() * 1.5f,
                      aside = partner->right() * (randomIntBelow(0, 2) ? 3.f : -3.f);
        leavingSpaceToPartner = placeSidestepMarker(ahead + aside) || placeSidestepMarker(ahead - aside);
    }
    if (!leavingSpaceToPartner) return;
    // The marker only replaces the position to walk to. currentDistanceToTarget remains the
    // distance to the partner, and the end condition below relies on that.
    const transform& marker = *temporalTargetPositionTransform;
    targetCurrentPosition = marker.position();
    targetTransformUp = marker.up();
    leavingSpaceToPartner =
            currentDistanceToTarget <= maxDistanceToReturnWithPartner && distance(currentPosition, targetCurrentPosition) >= 0.3f;
}

// On failure the marker stays where it was. Partial paths are refused, as they would end somewhere
// else.
bool AINavMesh::placeSidestepMarker(vector3 position) {
    navigationPath path;
    if (!agent->findPath(position, path) || path.status != pathStatus::complete) return false;
    if (!temporalTargetPositionTransform)
        temporalTargetPositionTransform = &world().create("Temporal Target Position Transform")->transform;
    temporalTargetPositionTransform->setPosition(path.corners.back());  // on the ground
    return true;
}

// Guiding

void AINavMesh::setGuidingPartnerActiveState(bool state) {
    // Takes whatever is the target now as the place to lead to, so the target has to be set first.
    // Without one the earlier place is kept.
    guidingPartnerActive = state;
    if (state && currentTarget) currentPositionTransformToGuide = currentTarget;
    checkForPartnerToGuidDistance = false;
}

// An attack or a hostile target merely suspends guiding: guidingPartnerActive stays set, and
// guiding goes on once the target is peaceful again.
bool AINavMesh::isGuiding() const {
    const bool hasPeacefulTarget = targetIsFriendly || targetIsObject;
    return guidingPartnerActive && currentPositionTransformToGuide && !attacking && hasPeacefulTarget;
}

void AINavMesh::updateGuideTarget() {
    // Fetching ends by itself when guiding is suspended or something other than the partner
    // becomes the target. Then the place is made the target again below.
    returningToTargetToGuideActive &= isGuiding() && currentTarget == partner;
    if (isGuiding() && !returningToTargetToGuideActive && currentTarget != currentPositionTransformToGuide)
        setTarget(currentPositionTransformToGuide);
}

void AINavMesh::keepPartnerInRange(vector3& move) {
    if (!isGuiding() || !partner) return;
    currentDistanceToPartnerToGuide = distance(partner->position(), object().transform.position());
    if (currentTarget != partner) return waitForPartner(move);
    // On the way back to the partner. With a range of 10 it turns round to the place as soon as he
    // is nearer than 10.5.
    if (currentDistanceToPartnerToGuide >= maxDistanceToPartnerWhenGuidingHim + 0.5f) return;
    returningToTargetToGuideActive = false;
    setTarget(currentPositionTransformToGuide);
}

/// Slows to a stop until the partner is back in range, or fetches him.
void AINavMesh::waitForPartner(vector3& move) {
    // Two limits keep it from stopping and starting at the border. With a range of 10 and an
    // offset of 1 it halts from 10 on; the flag then holds until he is nearer than 9, and the
    // following call lets it walk again.
    if (!checkForPartnerToGuidDistance) {
        partnerToGuideOnRange = currentDistanceToPartnerToGuide < maxDistanceToPartnerWhenGuidingHim;
        lastMoveDirection = normalized(move);
    }
    if (partnerToGuideOnRange) return;
    // At a speed of 10 and a frame of 0.02 s the move loses a fifth of its length per frame.
    move = lastMoveDirection = lerp(lastMoveDirection, {}, clamp01(frameTime() * targetToGuideOutOfRangeLerpSpeed));
    checkForPartnerToGuidDistance =
            currentDistanceToPartnerToGuide >= maxDistanceToPartnerWhenGuidingHim - distanceOffsetToSetGuideBackToRange;
    if (!returnToTargetToGuideWhenOutOfRange || currentDistanceToPartnerToGuide <= maxDistanceToReturnToTargetToGuide) return;
    returningToTargetToGuideActive = true;
    setTarget(partner);
    lastMoveDirection = {};
}
