// Whom one may lock on to, and who comes first.
#include "blocks/screenPoint.h"
#include "camera/inside/playerCamera.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/pointToLook.h"
#include "damage/applyDamage.h"
#include "damage/healthSettings.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/graphics/camera.h"
#include "platform/math/lists.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

/// The first one with the lowest score below the limit.
template <class L, class F>
static typename L::value_type withLowestScore(const L& list, float limit, F score) {
    typename L::value_type best{};
    for (const auto& candidate : list)
        if (const float candidateScore = score(candidate); candidateScore < limit) {
            best = candidate;
            limit = candidateScore;
        }
    return best;
}

bool playerCamera::getClosestTargetToLook() { return inner->tryLookAt(inner->findClosestTargetInView()); }

bool playerCamera::getClosestTargetToLookOnLockedCamera() { return inner->tryLookAt(inner->findFixedViewTarget()); }

bool playerCamera::internals::tryLookAt(const lockTarget& found) {
    if (!found.aimPoint) return false;
    rig.targetToLook = found.aimPoint;
    rig.checkTargetToLookShader(found.object);
    rig.checkRemoveEventOnLockedOnStart(found.object);
    return true;
}

static bool isAlive(const ref<transform>& t) { return t && t->object().isActiveInScene() && !applyDamage::checkIfDead(&t->object()); }

/// Each may come more than once: by each of its colliders.
std::vector<ref<transform>> playerCamera::internals::targetsAround() const {
    std::vector<ref<transform>> found;
    const vector3 center = rig.playerCameraTransform->position();
    const ref<transform> player = rig.character();
    const auto add = [&](const ref<transform>& t) {
        if (t != player && isAlive(t)) found.push_back(t);
    };
    if (rig.useLayerToSearchTargets) {
        for (const auto& c : overlapSphere(center, rig.maxDistanceToFindTarget, rig.layerToLook))
            if (contains(rig.tagToLookList, c->object().tag())) add(&c->object().transform);
    } else
        for (const std::string& tag : rig.tagToLookList)
            for (const auto& o : world().allWithTag(tag))
                if (distance(o->transform.position(), center) < rig.maxDistanceToFindTarget) add(&o->transform);
    if (!rig.searchPointToLookComponents) return found;
    for (const auto& c : overlapSphere(center, rig.maxDistanceToFindTarget, rig.pointToLookComponentsLayer))
        if (const auto mark = c->isTrigger ? c->object().get<pointToLook>() : nullptr) add(mark->getPointToLookTransform());
    return found;
}

ref<transform> playerCamera::internals::aimPointOf(const ref<transform>& target) {
    const auto point = target ? applyDamage::getPlaceToShoot(&target->object()) : nullptr;
    return point ? point : target;
}

/// Parts of the target and of the player hide nothing, nor does the previous target, who may just be falling.
bool playerCamera::internals::isHidden(const ref<transform>& target, vector3 from, vector3 to) const {
    rayHit hit;
    return findSolid(from, to - from, hit, distance(from, to), rig.layerToLook, {target, rig.character(), rig.previousTargetToLook});
}

std::vector<ref<transform>> playerCamera::internals::targetsInView() const {
    std::vector<ref<transform>> found;
    for (const auto& t : targetsAround()) {
        const vector3 point = aimPointOf(t)->position();
        if (rig.lookOnlyIfTargetOnScreen && !screenPoint(point, rig.mainCamera, {}).isOnScreen) continue;
        if (contains(found, t) || (rig.checkObstaclesToTarget && isHidden(t, point, shoulderPosition()))) continue;
        found.push_back(t);
    }
    return found;
}

playerCamera::internals::lockTarget playerCamera::internals::findClosestTargetInView() {
    rig.targetsListToLookTransform = targetsInView();
    const float limit = rig.useMaxDistanceToCameraCenter ? rig.maxDistanceToCameraCenter : endless;
    const auto closest = withLowestScore(rig.targetsListToLookTransform,
            rig.getClosestToCameraCenter && !rig.lookAtBodyPartsOnCharacters ? limit : endless, [&](const auto& t) {
                return rig.getClosestToCameraCenter ? distanceToScreenCenter(aimPointOf(t))
                                                    : distance(t->position(), rig.playerCameraTransform->position());
            });
    const auto point = preferredAimPointOf(closest, limit);
    if (closest && rig.getClosestToCameraCenter && distanceToScreenCenter(point) > limit) return {};
    return {closest, point};
}

/// The part of him that is wanted, or where one aims at him.
ref<transform> playerCamera::internals::preferredAimPointOf(const ref<transform>& target, float maxCenterDistance) const {
    std::vector<ref<transform>> parts;
    if (const auto spots = target && rig.lookAtBodyPartsOnCharacters ? applyDamage::getCharacterWeakSpotList(&target->object()) : nullptr)
        for (const auto& spot : *spots)
            if (spot->spotTransform && contains(rig.bodyPartsToLook, spot->name)) parts.push_back(spot->spotTransform);
    const auto part = withLowestScore(parts, maxCenterDistance, [&](const auto& p) { return distanceToScreenCenter(p); });
    return part ? part : aimPointOf(target);
}

/// Who sleeps, or has seen nobody yet, does nothing.
static bool isAlerted(const ref<transform>& character) {
    const auto ai = character ? character->object().get<findObjectivesSystem>() : nullptr;
    return character && (!ai || ai->isOnSpotted());
}

/// He has seen the player, and comes for him.
bool playerCamera::internals::isThreatenedBy(const ref<transform>& target) const {
    const auto targetMatcher = rig.character() ? rig.character()->object().get<matchPlayerToTargetSystem>() : nullptr;
    return isAlerted(target) && targetMatcher && contains(targetMatcher->charactersAround, target);
}

float playerCamera::internals::distanceFromRig(const ref<transform>& target) const {
    return distance(target->position(), rig.playerCameraTransform->position());
}

bool playerCamera::internals::canStrikePlayer(const ref<transform>& target) const {
    return isAlerted(target) && distanceFromRig(target) < meleeRange;
}

/// The nearest who stands where he could be fought at once. Who sleeps counts as three times as far away; whom one doesn't see
/// as twice, unless he can strike. A new lock finds all who fight, also from afar and from a wall above, and in reach first whom
/// one looks at. After a death it is also who lies there, if nobody stands: he is going to rise.
playerCamera::internals::lockTarget playerCamera::internals::findNearbyTarget() {
    if (!rig.findsTargetAtHand) return {};
    constexpr float combatRange = 10, closeRange = 3, reticleAngle = 8;
    std::vector<ref<transform>> around;
    const vector3 eyes = rig.pivotCameraTransform->position();
    const bool isNewLock = !rig.lookingAtTarget,
               isPreviousDead = !isNewLock && rig.previousTargetToLook && applyDamage::checkIfDead(&rig.previousTargetToLook->object());
    const auto isDowned = [](const auto& t) { return applyDamage::isCharacterInRagdollState(&t->object()); };
    for (const auto& t : targetsAround())
        if ((isPreviousDead || !isDowned(t)) && !contains(around, t) && !isHidden(t, aimPointOf(t)->position(), eyes)) around.push_back(t);
    const auto closest = withLowestScore(around, endless, [&](const auto& t) {
        const float away = distanceFromRig(t),
                    angle = angleBetween(rig.mainCameraTransform->forward(),
                            aimPointOf(t)->position() - rig.mainCameraTransform->position());
        if (isNewLock && away < meleeRange && angle < reticleAngle) return (angle + away) / 100;  // of two in a row the first one
        const bool isNoticeable = away < closeRange || screenPoint(aimPointOf(t)->position(), rig.mainCamera, {}).isOnScreen;
        const bool fights = isThreatenedBy(t);
        return away > (fights && isNewLock ? rig.maxDistanceToFindTarget : combatRange)
                ? endless
                : away * (isNoticeable ? 1 : 2) * (fights ? 1 : 3) * (isDowned(t) ? 100 : 1);
    });
    if (closest) rig.targetsListToLookTransform = around;
    return {closest, preferredAimPointOf(closest, endless)};
}

playerCamera::internals::lockTarget playerCamera::internals::findFixedViewTarget() {
    rig.currentTargetToLookIndex = 0;
    rig.targetsListToLookTransform.clear();
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    const vector3 center = rig.playerCameraTransform->position(),
                  eye = rig.mainCamera ? rig.mainCamera->object().transform.position() : center;
    for (const auto& t : targetsAround()) {
        const vector3 position = t->position() + t->up() * 0.5f;
        if (view.lookOnlyIfTargetOnScreen && !screenPoint(t->position(), rig.mainCamera, {}).isOnScreen) continue;
        if (contains(rig.targetsListToLookTransform, t) || isHidden(t, center + rig.playerCameraTransform->up() * 0.5f, position)) continue;
        if (view.lookOnlyIfTargetVisible && isHidden(t, eye, position)) continue;
        rig.targetsListToLookTransform.push_back(t);
    }
    std::stable_sort(rig.targetsListToLookTransform.begin(), rig.targetsListToLookTransform.end(),
            [&](const auto& a, const auto& b) { return distance(a->position(), center) < distance(b->position(), center); });
    if (rig.targetsListToLookTransform.empty()) return {};
    return {rig.targetsListToLookTransform.front(), aimPointOf(rig.targetsListToLookTransform.front())};
}

// In the picture

vector2 playerCamera::getScreenCenter() const {
    const vector2 screen = MVX_Utils::getScreenResolution();
    const camera::viewportRect viewport = mainCamera ? mainCamera->viewport : camera::viewportRect();
    return {std::floor(screen.x / 2) * viewport.width + viewport.x * screen.x,
            std::floor(screen.y / 2) * viewport.height + viewport.y * screen.y};
}

/// Pixels; who is farther away counts as a little farther out, who is behind the camera as farther out than all before it.
float playerCamera::internals::distanceToScreenCenter(const ref<transform>& point) const {
    if (!rig.mainCamera) return 0;
    const vector2 center = rig.getScreenCenter();
    const vector3 position = rig.mainCamera->worldToScreen(point->position());
    return distance(position, {center.x, center.y, 0}) + (position.z < 0 ? 1e6f : 0);
}

int playerCamera::sortTargetsListToLookTransformByDistance(ref<transform> a, ref<transform> b) const {
    const vector2 toA = inner->offsetFromScreenCenter(a), toB = inner->offsetFromScreenCenter(b);
    return length(toA) < length(toB) ? -1 : length(toA) > length(toB);
}

vector2 playerCamera::internals::offsetFromScreenCenter(const ref<transform>& point) const {
    if (!rig.mainCamera) return {};
    const vector3 position = rig.mainCamera->worldToScreen(point->position());
    const vector2 offset = vector2{position.x, position.y} - rig.getScreenCenter();
    return position.z < 0 ? offset * -1 : offset;  // behind the camera right and left have changed places
}

/// The next one who stands where the hand goes, from him who is looked at now.
playerCamera::internals::lockTarget playerCamera::internals::findTargetToward(vector2 drag) {
    std::vector<ref<transform>> visibleTargets = targetsInView();
    std::stable_sort(visibleTargets.begin(), visibleTargets.end(),
            [&](const auto& a, const auto& b) { return rig.sortTargetsListToLookTransformByDistance(aimPointOf(a), aimPointOf(b)) < 0; });
    const vector3 up = rig.mainCameraTransform->up(), eye = rig.mainCameraTransform->position(),
                  currentDirection = projectOnPlane(lockTargetPosition() - eye, up);
    const auto next = withLowestScore(visibleTargets, endless, [&](const auto& t) {
        if (t == rig.previousTargetToLook || applyDamage::isCharacterInRagdollState(&t->object())) return endless;
        if (!rig.useOnlyHorizontalCameraDragValue) return std::fabs(signedAngle(drag, offsetFromScreenCenter(aimPointOf(t))));
        const float angle = signedAngle(currentDirection, projectOnPlane(aimPointOf(t)->position() - eye, up), up);
        return angle * drag.x > 0 ? std::fabs(angle) : endless;
    });
    if (!next) return {};
    rig.targetsListToLookTransform = visibleTargets;
    return {next, aimPointOf(next)};
}
