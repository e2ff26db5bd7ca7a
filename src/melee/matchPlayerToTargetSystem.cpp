#include "melee/matchPlayerToTargetSystem.h"
#include "blocks/glide.h"
#include "blocks/reach.h"
#include "camera/playerCamera.h"
#include "character/locomotion/armsLength.h"
#include "damage/applyDamage.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"

transform& matchPlayerToTargetSystem::own() const { return playerTransform ? *playerTransform : object().transform; }
void matchPlayerToTargetSystem::addCharacterAround(ref<transform> newCharacter) { if (newCharacter && !contains(charactersAround, newCharacter)) charactersAround.push_back(newCharacter); }

void matchPlayerToTargetSystem::activateMatchPosition(float customOffset) {
    if (matchPositionPaused) return;
    if (const auto target = debugTargetToMatchTransform ? debugTargetToMatchTransform : chooseTarget()) activateMatchPosition(target, customOffset);
}
void matchPlayerToTargetSystem::activateMatchPosition(ref<transform> targetToUse, float customOffset) {
    stopMovement();
    if (targetToUse) slide = activateMatchPositionRoutine(targetToUse, customOffset);
}
void matchPlayerToTargetSystem::turnToFoes() {
    stopMovement();
    slide = turnToFoesRoutine();
}
void matchPlayerToTargetSystem::stopMovement() {
    slide.stop();
    movementActive = false;
}

// To whom

ref<transform> matchPlayerToTargetSystem::chooseTarget() {
    std::erase_if(charactersAround, [](const auto& who) { return !who || applyDamage::checkIfDead(&who->object()); });
    const transform& me = own();
    const vector3 pushed = pushedDirection();
    const auto locked = mainPlayerCamera && mainPlayerCamera->lookingAtTarget ? mainPlayerCamera->previousTargetToLook : nullptr;
    const vector3 look = lookDirection();
    const bool byKeys = pushed != vector3::zero && !(forgivesHands && dot(pushed, look) >= 0.9f);      // who goes where he looks means whom he looks at
    const bool feelsWhoIsNear = forgivesHands && mainPlayerCamera && !mainPlayerCamera->isFirstPersonActive();      // beside him or behind, where the camera doesn't look
    ref<transform> best;
    const float reach = std::max(maxDistanceToMatchPosition, maxDistanceToMatchRotation);
    float least = endless;
    for (auto at = charactersAround.rbegin(); at != charactersAround.rend(); ++at) {
        const vector3 way = (*at)->position() - me.position();
        const float away = length(way);
        if (away >= reach) continue;          // or somebody far behind him would keep one from the foe at hand
        const bool isFar = away >= maxDistanceToMatchPosition;
        if (*at == locked && !isFar) return locked;
        const bool isSeen = isNearMiddle((*at)->position()), isFelt = !isFar && (byKeys || feelsWhoIsNear);
        if (!isSeen && !isFelt) continue;
        const float offMeant = byKeys ? angleBetween(pushed, projectOnPlane(way, me.up())) : away * (1 + (forgivesHands ? offTheLook((*at)->position()) / 15 : 0));
        const float off = offMeant + (isFar ? 1000.f : 0);        // whom he can get at comes first
        if (off >= least || isBehindWall(own(), **at)) continue;
        least = off;
        best = *at;
    }
    return best;
}
/// Zero: no key points anywhere.
vector3 matchPlayerToTargetSystem::pushedDirection() const {
    if (!useMoveInputAsDirectionToClosestTarget || !mainPlayerInputManager || !mainPlayerCamera) return {};
    const vector2 keys = mainPlayerInputManager->getPushedWay();
    const auto pivot = mainPlayerCamera->isCameraTypeFree() ? nullptr : mainPlayerCamera->lockedCameraPivot;
    const transform& view = pivot ? *pivot : mainPlayerCamera->object().transform;
    return normalized(projectOnPlane(view.forward() * keys.y + view.right() * keys.x, own().up()));
}
/// Zero: the picture does not turn with him.
vector3 matchPlayerToTargetSystem::lookDirection() const {
    return mainCamera && mainPlayerCamera && mainPlayerCamera->isCameraTypeFree() ? normalized(projectOnPlane(mainPlayerCamera->object().transform.forward(), own().up())) : vector3();
}
/// In degrees. The view passes his shoulder: whoever stands in its middle does not stand straight before him.
float matchPlayerToTargetSystem::offTheLook(vector3 place) const {
    const vector3 look = lookDirection();
    if (look == vector3::zero) return 0;
    const vector3 eye = mainCamera->object().transform.position(), beside = eye + look * (dot(own().position() - eye, look) - 0.5f);
    return angleBetween(look, projectOnPlane(place - beside, own().up()));
}
bool matchPlayerToTargetSystem::isNearMiddle(vector3 place) const {
    if (!useMaxDistanceToCameraCenter || !mainCamera || !mainPlayerCamera || !mainPlayerCamera->isCameraTypeFree()) return true;
    const vector2 middle = mainPlayerCamera->getScreenCenter();
    const vector3 seen = mainCamera->worldToScreen(place);     // what is behind it, too
    return seen.z > 0 && distance(seen, {middle.x, middle.y, 0}) * 720 < maxDistanceToCameraCenter * screenSize().y * mainCamera->viewport.height;
}

static bool strikes(const sceneObject& who) {
    const auto blade = who.get<grabbedObjectMeleeAttackSystem>();
    const auto fists = who.get<closeCombatSystem>();
    return (blade && blade->isAttackInProcess()) || (fists && fists->isAttackInProcess());
}
/// Between those who strike at him, the nearest first, as far as a guard covers them together; otherwise to his target.
vector3 matchPlayerToTargetSystem::wayToFoes() {
    constexpr float covered = 120;
    const auto target = chooseTarget();
    const transform& me = own();
    const auto away = [&](const ref<transform>& who) { return distance(who->position(), me.position()); };
    const auto toward = [&](const ref<transform>& who) { return normalized(projectOnPlane(who->position() - me.position(), me.up())); };
    std::vector<ref<transform>> near;
    for (const auto& who : charactersAround) if (away(who) < maxDistanceToMatchPosition && strikes(who->object())) near.push_back(who);
    if (near.empty()) return target ? toward(target) : vector3();
    std::ranges::sort(near, {}, away);
    vector3 way = toward(near.front());
    for (const auto& who : near) if (angleBetween(way, toward(who)) < covered) way = normalized(way + toward(who));
    return way;
}
routine matchPlayerToTargetSystem::turnToFoesRoutine() {
    constexpr float speed = 900;
    for (const ref<transform> self = &own(); self; co_await nextFrame()) {
        const vector3 way = matchPositionPaused || pushedDirection() != vector3::zero ? vector3() : wayToFoes();      // who walks turns by himself
        if (way == vector3::zero) continue;
        const float most = speed * frameTime(), angle = signedAngle(self->forward(), way, self->up());
        self->setRotation(rotation::about(self->up(), clamp(angle, -most, most)) * self->rotation());
    }
}

// The way

static constexpr float steepest = 0.64f;       // of 50 degrees: what is flatter one walks up

/// To what is solid there. The target and its weapons are not in the way, nor is what the character touches already, as the ground.
float matchPlayerToTargetSystem::freeWay(vector3 way, const ref<transform>& target) const {
    transform& me = own();
    const auto body = me.object().get<capsuleCollider>();
    const float wanted = length(way);
    if (!body || wanted == 0) return wanted;
    const float radius = body->radius * 0.9f, half = std::max(body->height / 2 - body->radius, 0.f);
    const vector3 middle = me.pointToWorld(body->center), up = me.up();
    for (const rayHit& hit : castCapsuleAll(middle + up * half, middle - up * (half - 0.2f), radius, way, wanted)) {
        const bool isWall = hit.distance > 0 && dot(hit.normal, up) < steepest && !hit.collider->isTrigger;
        if (isWall && !hit.object->transform.isSameOrBelow(&me) && !hit.object->transform.isSameOrBelow(target)) return hit.distance;
    }
    return wanted;
}

routine matchPlayerToTargetSystem::activateMatchPositionRoutine(ref<transform> targetToUse, float customOffset) {
    transform& me = own();
    const vector3 from = me.position(), up = me.up(), straight = targetToUse->position() - from, level = projectOnPlane(straight, up), toward = normalized(level);
    const float away = length(straight), angle = signedAngle(me.forward(), toward, up);
    const bool slides = away > minDistanceToMatchPosition && away < maxDistanceToMatchPosition;
    const bool mayTurn = slides || (adjustRotationEvenIfNotMoved && away > minDistanceToMatchRotation && away < maxDistanceToMatchRotation);
    const bool turns = mayTurn && std::fabs(angle) > minAngleToMatchRotation && std::fabs(angle) < maxAngleToMatchRotation;
    if (!slides && !turns) co_return;

    float offset = customOffset;
    if (offset == 0 || ignoreCustomPositionOffset) offset = useDistancePercentageAsOffset ? away * positionOffsetPercentage : positionOffset;
    const vector3 way = toward * std::min(away - offset, length(level));       // not past somebody who stands higher
    vector3 left = normalized(way) * freeWay(way, targetToUse);        // from wherever he is: what he stands on may move
    const rotation facing = rotation::about(up, angle) * me.rotation();
    const ref<transform> self = &me;
    movementActive = true;
    for (glide course = glide::atSpeed(length(left), matchSpeed); !course.isLate(); co_await nextFrame()) {
        if (!self) break;
        const float share = course.share();
        if (slides) {
            self->move(mainPlayerController ? upToEdge(*mainPlayerController, left * share) : left * share);
            left = left * (1 - share);
        }
        if (turns) self->setRotation(slerp(self->rotation(), facing, share));
        const bool there = !slides || length(left) < 0.01f, faces = !turns || angleBetween(self->forward(), facing * vector3::forward) < 0.2f;
        if (there && faces) break;
    }
    movementActive = false;
}
