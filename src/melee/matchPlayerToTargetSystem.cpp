/*
 * Chooses whom a character fights, then turns it and slides it there over several frames. A
 * request without a target goes through chooseTarget(), unless a debug target is set, and ends in
 * a routine that measures once and then eases toward the result. turnToFoes() starts another
 * routine, which only turns and goes on until stopped. Both live in moveRoutine, so starting one
 * ends the other. The candidates come from charactersAround, filled from outside and cleared of
 * the dead by chooseTarget().
 */
#include "melee/matchPlayerToTargetSystem.h"
#include "blocks/easedMove.h"
#include "blocks/reach.h"
#include "camera/playerCamera.h"
#include "character/locomotion/movementLimits.h"
#include "damage/applyDamage.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"

transform& matchPlayerToTargetSystem::characterTransform() const { return playerTransform ? *playerTransform : object().transform; }

// One entry for each character, however often it is reported; null is ignored.
void matchPlayerToTargetSystem::addCharacterAround(ref<transform> newCharacter) {
    if (newCharacter && !contains(charactersAround, newCharacter)) charactersAround.push_back(newCharacter);
}

// The pause is tested only here, so the overload with a target moves him even then. If nobody is
// found, a movement under way goes on.
void matchPlayerToTargetSystem::activateMatchPosition(float customOffset) {
    if (matchPositionPaused) return;
    if (const auto target = debugTargetToMatchTransform ? debugTargetToMatchTransform : chooseTarget())
        activateMatchPosition(target, customOffset);
}

void matchPlayerToTargetSystem::activateMatchPosition(ref<transform> targetToUse, float customOffset) {
    stopMovement();
    if (targetToUse) moveRoutine = activateMatchPositionRoutine(targetToUse, customOffset);
}

void matchPlayerToTargetSystem::turnToFoes() {
    stopMovement();
    moveRoutine = turnToFoesRoutine();
}

// A routine cut off midway does not get to its own last line, so the flag must be lowered here.
void matchPlayerToTargetSystem::stopMovement() {
    moveRoutine.stop();
    movementActive = false;
}

// The target

ref<transform> matchPlayerToTargetSystem::chooseTarget() {
    // Must come first, since the loop below dereferences each entry. It also means that merely
    // asking for a target changes the list.
    std::erase_if(charactersAround, [](const auto& candidate) { return !candidate || applyDamage::checkIfDead(&candidate->object()); });
    const transform& character = characterTransform();
    const vector3 input = inputDirection();
    const auto lockedTarget = mainPlayerCamera && mainPlayerCamera->lookingAtTarget ? mainPlayerCamera->previousTargetToLook : nullptr;
    // A cosine of 0.9 is about 26 degrees: with forgivesHands, keys pointing within that of the
    // view count as no input. With a fixed camera, look is zero, and the keys decide.
    const vector3 look = lookDirection();
    // who goes where he looks means whom he looks at
    const bool byInput = input != vector3::zero && !(forgivesHands && dot(input, look) >= 0.9f);
    // beside him or behind, where the camera doesn't look
    const bool includesUnseen = forgivesHands && mainPlayerCamera && !mainPlayerCamera->isFirstPersonActive();
    ref<transform> best;
    // The larger limit, so that somebody too far to walk up to can still be turned to. With both
    // at 0, nobody is found.
    const float reach = std::max(maxDistanceToMatchPosition, maxDistanceToMatchRotation);
    float lowestCost = endless;
    // From the newest to the oldest; as an equal cost does not replace the best, ties go to
    // whoever came last.
    for (auto candidate = charactersAround.rbegin(); candidate != charactersAround.rend(); ++candidate) {
        const vector3 toTarget = (*candidate)->position() - character.position();
        const float targetDistance = length(toTarget);
        if (targetDistance >= reach) continue;  // or somebody far behind him would keep one from the foe at hand
        const bool isFar = targetDistance >= maxDistanceToMatchPosition;
        // Within range, the locked target wins at once, without the tests of view and obstacles
        // below.
        if (*candidate == lockedTarget && !isFar) return lockedTarget;
        const bool isSeen = isNearScreenCenter((*candidate)->position()), mayBeUnseen = !isFar && (byInput || includesUnseen);
        if (!isSeen && !mayBeUnseen) continue;
        // Degrees with input, otherwise distance, which each 15 degrees off the view raise by its
        // own amount: somebody 2 m away at 30 degrees costs 6 and loses to one 5 m straight ahead.
        const float cost = byInput ? angleBetween(input, projectOnPlane(toTarget, character.up()))
                                   : targetDistance * (1 + (forgivesHands ? angleFromView((*candidate)->position()) / 15 : 0));
        const float totalCost = cost + (isFar ? 1000.f : 0);  // whom he can get at comes first
        // Obstacles are tested last, only for one who would win. A blocked one leaves lowestCost
        // alone and so hides nobody behind him.
        if (totalCost >= lowestCost || isReachBlocked(characterTransform(), **candidate)) continue;
        lowestCost = totalCost;
        best = *candidate;
    }
    return best;
}

/// Zero without movement input.
vector3 matchPlayerToTargetSystem::inputDirection() const {
    if (!useMoveInputAsDirectionToClosestTarget || !mainPlayerInputManager || !mainPlayerCamera) return {};
    const vector2 moveInput = mainPlayerInputManager->getMoveInput();
    const auto pivot = mainPlayerCamera->isCameraTypeFree() ? nullptr : mainPlayerCamera->lockedCameraPivot;
    const transform& view = pivot ? *pivot : mainPlayerCamera->object().transform;
    // Normalized, so a stick tilted halfway points as firmly as one pushed to the end.
    return normalized(projectOnPlane(view.forward() * moveInput.y + view.right() * moveInput.x, characterTransform().up()));
}

/// Zero with a fixed camera.
vector3 matchPlayerToTargetSystem::lookDirection() const {
    return mainCamera && mainPlayerCamera && mainPlayerCamera->isCameraTypeFree()
            ? normalized(projectOnPlane(mainPlayerCamera->object().transform.forward(), characterTransform().up()))
            : vector3();
}

/// In degrees. The view passes his shoulder: whoever stands in its middle does not stand straight before him.
float matchPlayerToTargetSystem::angleFromView(vector3 position) const {
    const vector3 look = lookDirection();
    if (look == vector3::zero) return 0;
    // Moves the eye along the view to half a metre behind the character: from 3 m behind him, 2.5
    // m forward. Its sideways shift remains. mainCamera is set here, or look would have been zero.
    const vector3 eye = mainCamera->object().transform.position(),
                  viewOrigin = eye + look * (dot(characterTransform().position() - eye, look) - 0.5f);
    return angleBetween(look, projectOnPlane(position - viewOrigin, characterTransform().up()));
}

bool matchPlayerToTargetSystem::isNearScreenCenter(vector3 position) const {
    if (!useMaxDistanceToCameraCenter || !mainCamera || !mainPlayerCamera || !mainPlayerCamera->isCameraTypeFree()) return true;
    const vector2 center = mainPlayerCamera->getScreenCenter();
    const vector3 onScreen = mainCamera->worldToScreen(position);  // what is behind it, too
    // Scales the limit from 720 lines to the real view: 100 allows 200 pixels on a full view 1440
    // high.
    return onScreen.z > 0
            && distance(onScreen, {center.x, center.y, 0}) * 720 < maxDistanceToCameraCenter * screenSize().y * mainCamera->viewport.height;
}

static bool isAttacking(const sceneObject& character) {
    const auto meleeSystem = character.get<grabbedObjectMeleeAttackSystem>();
    const auto closeCombat = character.get<closeCombatSystem>();
    return (meleeSystem && meleeSystem->isAttackInProcess()) || (closeCombat && closeCombat->isAttackInProcess());
}

/// Toward the nearest attacker, and between him and others whom the same guard covers; without attackers, to his target.
vector3 matchPlayerToTargetSystem::guardDirection() {
    constexpr float guardedAngle = 120;
    // Called even if attackers decide in the end, because it removes the null entries that
    // distanceTo would dereference.
    const auto target = chooseTarget();
    const transform& character = characterTransform();
    const auto distanceTo = [&](const ref<transform>& other) { return distance(other->position(), character.position()); };
    const auto directionTo = [&](const ref<transform>& other) {
        return normalized(projectOnPlane(other->position() - character.position(), character.up()));
    };
    std::vector<ref<transform>> attackers;
    for (const auto& other : charactersAround)
        if (distanceTo(other) < maxDistanceToMatchPosition && isAttacking(other->object())) attackers.push_back(other);
    if (attackers.empty()) return target ? directionTo(target) : vector3();
    std::ranges::sort(attackers, {}, distanceTo);
    vector3 direction = directionTo(attackers.front());
    // Each one covered pulls the direction halfway to himself: with attackers at 0, 90 and 180
    // degrees it goes to 45, and the third, 135 away, is left out. Hence the sorting: the nearest
    // sets the start.
    for (const auto& other : attackers)
        if (angleBetween(direction, directionTo(other)) < guardedAngle) direction = normalized(direction + directionTo(other));
    return direction;
}

routine matchPlayerToTargetSystem::turnToFoesRoutine() {
    constexpr float speed = 900;
    for (const ref<transform> self = &characterTransform(); self; co_await nextFrame()) {
        // who walks turns by himself
        const vector3 direction = matchPositionPaused || inputDirection() != vector3::zero ? vector3() : guardDirection();
        // The wait stands in the loop's head, so continue still passes through it.
        if (direction == vector3::zero) continue;
        // At 60 frames a second that is up to 15 degrees a frame; the clamp keeps him from turning
        // past the direction.
        const float maxAngle = speed * frameTime(), angle = signedAngle(self->forward(), direction, self->up());
        self->setRotation(rotation::about(self->up(), clamp(angle, -maxAngle, maxAngle)) * self->rotation());
    }
}

// The movement

static constexpr float slopeLimitCosine = 0.64f;  // of 50 degrees: what is flatter one walks up

/// To what is solid there. The target and its weapons are not in the way, nor is what the character touches already, as the ground.
float matchPlayerToTargetSystem::freeDistance(vector3 movement, const ref<transform>& target) const {
    transform& character = characterTransform();
    const auto body = character.object().get<capsuleCollider>();
    const float fullDistance = length(movement);
    if (!body || fullDistance == 0) return fullDistance;
    const float radius = body->radius * 0.9f, halfAxis = std::max(body->height / 2 - body->radius, 0.f);
    const vector3 center = character.pointToWorld(body->center), up = character.up();
    // The lower end is raised by 0.2 and the radius is reduced, so low ledges pass beneath. A body
    // 1.8 high with radius 0.4 is tested from 0.24 above its foot. Returning the first wall relies
    // on hits ordered by distance.
    for (const rayHit& hit : castCapsuleAll(center + up * halfAxis, center - up * (halfAxis - 0.2f), radius, movement, fullDistance)) {
        const bool isWall = hit.distance > 0 && dot(hit.normal, up) < slopeLimitCosine && !hit.collider->isTrigger;
        if (isWall && !hit.object->transform.isSameOrBelow(&character) && !hit.object->transform.isSameOrBelow(target)) return hit.distance;
    }
    return fullDistance;
}

// The target's place is read once, so he does not follow one who moves on meanwhile.
routine matchPlayerToTargetSystem::activateMatchPositionRoutine(ref<transform> targetToUse, float customOffset) {
    transform& character = characterTransform();
    const vector3 from = character.position(), up = character.up(), toTarget = targetToUse->position() - from,
                  horizontal = projectOnPlane(toTarget, up), direction = normalized(horizontal);
    const float targetDistance = length(toTarget), angle = signedAngle(character.forward(), direction, up);
    const bool shouldMove = targetDistance > minDistanceToMatchPosition && targetDistance < maxDistanceToMatchPosition;
    const bool mayTurn = shouldMove
            || (adjustRotationEvenIfNotMoved && targetDistance > minDistanceToMatchRotation && targetDistance < maxDistanceToMatchRotation);
    const bool shouldTurn = mayTurn && std::fabs(angle) > minAngleToMatchRotation && std::fabs(angle) < maxAngleToMatchRotation;
    if (!shouldMove && !shouldTurn) co_return;

    // 0 means that the blow names no offset. A share of 0.25 at 4 m then stops him 1 m short.
    float offset = customOffset;
    if (offset == 0 || ignoreCustomPositionOffset)
        offset = useDistancePercentageAsOffset ? targetDistance * positionOffsetPercentage : positionOffset;
    // Negative if he stands closer than the offset: at 1 m with an offset of 1.5 he backs away by
    // 0.5.
    const vector3 movement = direction * std::min(targetDistance - offset, length(horizontal));  // not past somebody who stands higher
    vector3 remaining = normalized(movement) * freeDistance(movement, targetToUse);  // from wherever he is: what he stands on may move
    const rotation targetRotation = rotation::about(up, angle) * character.rotation();
    // After a wait the character may be gone, so the loop uses this handle and not the plain
    // reference.
    const ref<transform> self = &character;
    movementActive = true;
    for (easedMove ease = easedMove::atSpeed(length(remaining), matchSpeed); !ease.isOverdue(); co_await nextFrame()) {
        if (!self) break;
        const float lerpFactor = ease.nextLerpFactor();
        if (shouldMove) {
            self->move(mainPlayerController ? stopAtEdge(*mainPlayerController, remaining * lerpFactor) : remaining * lerpFactor);
            // Shrinks by what was asked, not by what was walked, so one held back at an edge still
            // finishes.
            remaining = remaining * (1 - lerpFactor);
        }
        if (shouldTurn) self->setRotation(slerp(self->rotation(), targetRotation, lerpFactor));
        const bool hasArrived = !shouldMove || length(remaining) < 0.01f,
                   isFacing = !shouldTurn || angleBetween(self->forward(), targetRotation * vector3::forward) < 0.2f;
        if (hasArrived && isFacing) break;
    }
    movementActive = false;
}
