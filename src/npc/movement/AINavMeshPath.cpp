// Where it walks, and how fast.
#include "npc/movement/AINavMesh.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/rigidBody.h"

// Refreshes the positions and distances on which the choice of destination rests, so it has to run
// before that choice. It needs a currentTarget.
void AINavMesh::updateTargetInfo() {
    followingPartner = partnerLocated && currentTarget == partner;
    currentPosition = object().transform.position();
    targetCurrentPosition = currentTarget->position();
    targetTransformUp = currentTarget->up();
    currentDistanceToTarget = distance(currentPosition, targetCurrentPosition);
    const float minPersonDistance =
            targetIsFriendly ? minDistanceToFriend + extraDistanceToFriend : minDistanceToEnemy + extraDistanceToEnemy;
    // A custom distance beats the one for objects, which beats those for friends and enemies.
    currentMinDistance = useCustomMinDistance ? customMinDistance : targetIsObject ? minDistanceToObjects : minPersonDistance;
    // Holds for a single call: the exchange clears the request while reading it.
    if (std::exchange(useHalfMinDistance, false)) currentMinDistance /= 2;
    if (wasCalledCloser()) currentMinDistance = std::min(currentMinDistance, minDistanceToMoveBack);  // reaches around corners
}

/// The nearer, the slower.
static float approachSpeedFactor(float distance) { return clamp(distance / 20, 0.1f, 1); }

// Returns false if the target is near enough and there is nothing to do. In the other cases a
// destination and a speed have been set, even if that speed is 0.
bool AINavMesh::updateDestinationUnlessArrived() {
    constexpr float positionOffset = 0.1f;
    const vector3 destination = targetCurrentPosition + targetTransformUp * positionOffset, awayDirection = directionFromTarget();
    moveToTargetActive = false;
    // A paused patrol keeps its destination at speed 0 and does not count as arrived.
    if (patrolling && !targetIsObject) {
        setDestination(destination, patrollingPaused ? 0 : useCustomNavMeshSpeed ? customNavMeshSpeed : patrolSpeed);
        return true;
    }
    // In flight it is the other way round, the nearer the faster: 0.5 at a distance of 40, 1 from
    // 20 downwards.
    if (runFromTarget && !targetIsObject)
        setDestination(chooseEscapePoint(), smoothSpeedWhenCloseToTarget ? clamp(20 / currentDistanceToTarget, 0.1f, 1) : 1);
    else if (currentDistanceToTarget > currentMinDistance + (rangeToTargetReached ? currentDistanceToTargetOffset : 0)
            || leavingSpaceToPartner) {
        // Once rangeToTargetReached is set, the target must move away by the extra offset before
        // it is followed again. With a minimum of 2 and an offset of 1 that is beyond 3, which
        // avoids shuffling at the border.
        moveToTargetActive = true;
        rangeToTargetReached = false;
        setDestination(destination,
                smoothSpeedWhenCloseToTarget && !leavingSpaceToPartner && !wasCalledCloser() ? approachSpeedFactor(currentDistanceToTarget)
                                                                                             : 1);
    } else if (!targetIsObject && currentDistanceToTarget < minDistanceToMoveBack && !wasCalledCloser()) {
        // Aims 1 beyond the distance at which stepping back begins: with 2 it heads for a point 3
        // away from the target.
        targetOffset = awayDirection;
        setDestination(destination + targetOffset * (minDistanceToMoveBack + 1), approachSpeedFactor(currentDistanceToTarget));
    } else return false;
    // Replaces the eased speeds from above, so they remain for friendly persons only. A custom
    // speed in turn replaces this one.
    if (!targetIsFriendly || targetIsObject) navSpeed = 1;
    if (useCustomNavMeshSpeed) navSpeed = customNavMeshSpeed;
    return true;
}

/// Horizontal: the target may be on a roof.
vector3 AINavMesh::directionFromTarget() const {
    // If the target is almost straight above or below, within 0.01 horizontally, there is no
    // usable direction and it backs away from where it faces.
    const vector3 offset = currentPosition - targetCurrentPosition, flatOffset{offset.x, 0, offset.z};
    return lengthSquared(flatOffset) > 0.0001f ? normalized(flatOffset) : -object().transform.forward();
}

/// Straight away from the target. If that is unreachable it tries other angles, the widest last.
vector3 AINavMesh::chooseEscapePoint() {
    // Between two dates of the timer the last choice stands, which saves up to seven path searches
    // and keeps the direction steady.
    if (!chosenPointTimer.restartIfDue()) return chosenPoint;
    const vector3 fleeOffset = directionFromTarget() * minDistanceToRunFromTarget;
    navigationPath path;
    for (const float angle : {0.f, 45.f, -45.f, 90.f, -90.f, 135.f, -135.f}) {
        chosenPoint = currentPosition + rotation::about(vector3::up, angle) * fleeOffset;
        // A long detour might lead back past the target. For a flight of 10 the path has to be
        // shorter than 15.
        if (agent->findPath(chosenPoint, path) && path.status == pathStatus::complete && path.length() < 1.5f * minDistanceToRunFromTarget)
            return chosenPoint;
    }
    // No angle worked: it runs straight away all the same, as far as a path leads.
    return chosenPoint = currentPosition + fleeOffset;
}

void AINavMesh::setDestination(vector3 point, float speedFactor) {
    currentTargetPosition = point;
    navSpeed = speedFactor;
    // Only the start of a walk resets the time. Were it reset with every new point, a blocked
    // walker would never be noticed.
    if (!std::exchange(followingTarget, true)) lastTimeUnblocked.setToNow();
}

// Returns whether a path was found, which may be partial or lead to a substitute point.
// canReachCurrentTarget is the stricter answer, and it also picks the search interval for the next
// call.
bool AINavMesh::updateCurrentNavMeshPath(vector3 targetPosition) {
    const float interval = canReachCurrentTarget ? updateNavMeshPositionRate : calculatePathRate;
    const bool found = agent
            && tracker.updatePath(*agent, targetPosition, maxDistanceToRecalculatePath, interval, getClosestPositionIfTargetCantBeReached);
    if (found) pathCorners = agent->corners();  // may find the path invalid
    else pathCorners.clear();
    // No corners means invalid. isAtPathEnd relies on this: it returns on that status before it
    // reads the last corner.
    currentNavMeshPathStatus = pathCorners.empty() ? pathStatus::invalid : agent->status();
    usingSamplePosition = found && tracker.leadsToNearbyPoint();
    canReachCurrentTarget = currentNavMeshPathStatus == pathStatus::complete && !usingSamplePosition;
    return found;
}

// Searches with a path of its own, so pathCorners and the current status stay as they are.
bool AINavMesh::canWalkTo(vector3 position) const {
    navigationPath path;
    return agent && agent->findPath(position, path) && path.status == pathStatus::complete;
}

void AINavMesh::walk() {
    // Gives up its own gravity first and doesn't move in this call; the navigation mesh takes over
    // once gravity is regular.
    if (isLeftOnWall()) return playerControllerManager->gravityManager->inputSetGravityPowerState(false);
    // Follows in a straight line instead, laid flat on the surface it stands on, whichever way
    // that is turned.
    if (const auto own = playerControllerManager->gravityManager; followingPartner && own && !own->isUsingRegularGravity())
        return moveNavMesh(normalized(projectOnPlane(currentTargetPosition - currentPosition, object().transform.up())) * navSpeed, false,
                false);  // walls and planets have no ways
    updateCurrentNavMeshPath(currentTargetPosition);
    if (isAtPathEnd()) {
        // Has to come before arrive: on a car's roof the path ends at once, and an object not yet
        // reached would be dropped as a target.
        if (isStrandedOnBody()) return comeDown();
        if (targetIsObject && !returningToTargetToGuideActive) return arrive();
        moveNavMesh({}, false, false);  // waits there
    } else {
        const bool jumps = agent->isOnLink() && isAtLinkStart() && !isMovementPaused();
        if (jumps) expectLanding();
        moveNavMesh(agent->desiredVelocity() * navSpeed, false, jumps);
    }
    // Red without a path, white if the target itself can be reached, yellow if the path is partial
    // or leads to a point nearby.
    currentLineRendererColor = currentNavMeshPathStatus == pathStatus::invalid ? color{1, 0, 0}
            : canReachCurrentTarget                                            ? color{1, 1, 1}
                                                                               : color{1, 0.92f, 0.016f};
    showPath(currentLineRendererColor);
}

/// A car or a pull had taken both up there, and his partner has come down. Off a planet one falls from its lower half.
bool AINavMesh::isLeftOnWall() const {
    const auto own = playerControllerManager->gravityManager;
    if (!followingPartner || !own || !own->gravityPowerEnabled || own->isUsingRegularGravity()) return false;
    const auto zone = own->currentSetGravityManager;
    // In the upper half around a centre point, or in a room without gravity, it is held where it
    // is and keeps its power.
    const bool isHeldByPlace = (zone && zone->useCenterPoint && object().transform.up().y > 0) || own->currentZeroGravityRoom;
    const auto partners = partner->object().get<gravitySystem>();
    // A driving partner doesn't count as having come down.
    return !isHeldByPlace && partners && partners->isUsingRegularGravity() && !partners->playerControllerManager->isPlayerDriving();
}

/// The roof of a parked car is an island: nothing leads down. Who slides off it has no ground.
bool AINavMesh::isStrandedOnBody() const {
    const auto ground = playerControllerManager->getCurrentSurfaceBelowPlayer();
    // If a complete path leads to the target it is not stranded, whatever it stands on.
    return !canReachCurrentTarget && (!ground || isDynamic(ground->getAbove<rigidBody>()));
}

void AINavMesh::comeDown() {
    // Drops the height before normalizing, so a target far below doesn't shorten the step.
    const auto level = [](vector3 way) { return normalized(vector3{way.x, 0, way.z}); };
    moveNavMesh(level(chooseGround(-1, level(currentTargetPosition - currentPosition)) - currentPosition), false, false);
}

/// Links are entered slightly early: a jump over a gap from there falls short. Upward links are fine.
bool AINavMesh::isAtLinkStart() const {
    const vector3 link = agent->linkEnd() - agent->linkStart();
    // Signed distance from the link's start. On a level link 4 long, entered 0.3 early, it is -0.3
    // and the jump waits until it is above 0. From 2 on, the second half, no jump starts any more.
    const float alongLink = dot(currentPosition - agent->linkStart(), normalized(link));
    return (alongLink > 0 || link.y > 0.5f) && alongLink < length(link) / 2;
}

/// At the end of a partial path it keeps some distance for others. But below a target that has
/// climbed on something it goes to the very end.
bool AINavMesh::isAtPathEnd() {
    constexpr float clearance = 2;
    if (currentNavMeshPathStatus == pathStatus::invalid) return true;
    if (currentNavMeshPathStatus == pathStatus::partial || (usingSamplePosition && !targetIsObject)) {
        // An enemy within 2 of the path's end counts as standing above it, so the walk goes on to
        // 0.1. Otherwise it stops 2 short.
        const bool endsNearTarget = !targetIsFriendly && distance(pathCorners.back(), targetCurrentPosition) < clearance;
        return distance(currentPosition, pathCorners.back()) <= (endsNearTarget ? 0.1f : clearance) || isStuck();
    }
    // With a complete path an object also counts as reached when others block the way to it, while
    // a person is still pursued.
    const float remaining = agent->remainingDistance();
    return remaining < 0.1f || (targetIsObject && isStuck());
}

/// Blocked by others: without progress for a second it waits, until the path changes.
/// Far from the path's end it keeps trying.
bool AINavMesh::isStuck() {
    // Progress is measured against the best distance so far, not the last frame. From 2.5 a step
    // to 2.3 is too little and the time runs on; at 2.1 it starts anew. It also does if the way
    // grew by more than 2 or its end moved by more than 1.
    const float remaining = agent->remainingDistance(), progress = leastRemainingDistance - remaining;
    if (progress > 0.3f || progress < -2 || distance(pathCorners.back(), lastPathEnd) > 1) {
        leastRemainingDistance = remaining;
        lastPathEnd = pathCorners.back();
        stuckFor = 0;
    } else if (currentMovementDirection != vector3::zero) stuckFor += frameTime();
    // While it waits its movement is zero, so stuckFor neither grows nor falls, and it stays stuck
    // until the conditions above reset it.
    return stuckFor > 1 && remaining < 3;
}

void AINavMesh::arrive() {
    // moveNavMesh may switch the target through keepPartnerInRange. The comparison below keeps a
    // target chosen there from being removed as if it had been reached.
    const auto reachedTarget = currentTarget;
    moveNavMesh({}, false, false);
    followingTarget = usingSamplePosition = false;
    if (targetIsObject && currentTarget == reachedTarget) removeTarget();
    else if (useMinDistanceOffsetItTargetReached) rangeToTargetReached = true;
    hidePath();
}

void AINavMesh::moveNavMesh(vector3 move, bool crouch, bool jump) {
    using moveLength = obstacleSteering::lengthLimit;
    // After a jump over a gap, neither a pause nor waiting for the partner may hold it until the
    // path is found again.
    const bool isFar = currentDistanceToTarget > currentMinDistance + 3, canStop = !lookingPathAfterJump;  // never above a gap
    move = steering.steer(*this, object().transform, move, moveNavMeshPaused && canStop, pathCorners,
            isFar ? moveLength::atMostOne : moveLength::any);
    if (canStop) keepPartnerInRange(move);
    // Tiny moves become exactly zero, because isStuck and the check for being blocked compare with
    // zero.
    if (length(move) < 0.01f || (pauseMovementToTarget && canStop)) move = {};
    currentMovementDirection = move;
    // The time runs on only if it wants to walk and cannot: standing still on purpose, paused or
    // at speed 0, is not being blocked.
    if (!(move == vector3()) || isMovementPaused() || navSpeed == 0) lastTimeUnblocked.setToNow();
    AIMoveInput->moveInput = withLengthAtMost(move, 1) * walkSpeed;
    AIMoveInput->crouchInput = crouch;
    AIMoveInput->jumpInput = jump;
    const bool mayStrafe = !moveToTargetActive || targetIsObject || pathCorners.size() > 2;  // true if it need not face where it walks
    AIMoveInput->AIEnableInputMovementOnStrafe = calculateMoveValueWithDirectionToTargetActive || mayStrafe;
    playerControllerManager->Move(AIMoveInput);
    if (playerCameraManager && rayCastPosition) playerCameraManager->Rotate(rayCastPosition->forward());
}

// Queries

float AINavMesh::getRemainingDistanceToTarget() const {
    // -100 stands for no path, so callers have to test for a negative value before comparing
    // distances.
    if (!followingTarget || pathCorners.size() < 2) return -100;
    // The first corner is where the path began and is left out. With 3 to the second corner and 4
    // from there to the third, the result is 7.
    float sum = distance(object().transform.position(), pathCorners[1]);
    for (std::size_t i = 2; i < pathCorners.size(); ++i) sum += distance(pathCorners[i - 1], pathCorners[i]);
    return sum;
}

// Changes pathCorners: a corner nearer than 0.1 is dropped, and the list is whole again only after
// the next path update. Zero if no corner is left.
vector3 AINavMesh::getMovementDirection() {
    const vector3 here = object().transform.position();
    if (!pathCorners.empty() && distance(pathCorners.front(), here) < 0.1f) pathCorners.erase(pathCorners.begin());
    return pathCorners.empty() ? vector3() : normalized(pathCorners.front() - here);
}
