#include "blocks/getFrom.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

/// The last argument asks for lines that only development views would draw.
void applyDamage::sendNoiseSignal(float noiseRadius, vector3 noisePosition, layerMask noiseLayer, float noiseDecibels, bool) {
    for (const auto& found : overlapSphere(noisePosition, noiseRadius, noiseLayer))
        if (const auto ai = found ? found->object().get<findObjectivesSystem>() : nullptr)
            ai->checkNoisePosition(noisePosition, noiseDecibels);
}

void applyDamage::checkIfPlayerIsLookingAtDeadTarget(ref<transform> currentPlayer, ref<transform> deadTarget, ref<transform> placeToShoot) {
    const auto view = currentPlayer ? partOf(&currentPlayer->object(), &playerComponentsManager::mainPlayerCamera) : nullptr;
    const auto target = view && view->isPlayerLookingAtTarget() ? view->getCurrentTargetToLook() : nullptr;
    if (!target || !deadTarget) return;
    if (target != deadTarget && target != placeToShoot && !checkIfWeakSpotListContainsTransform(&deadTarget->object(), target))
        return logInformation("TARGET NOT FOUND");
    logInformation("target found, disabling look at target");
    view->checkIfPlayerIsLookingAtDeadTarget(false);  // tells whoever listens
}

static void callRemoteEvent(const ref<sceneObject>& player, const ref<transform>& character, const std::string& eventName) {
    if (const auto events = getFrom<remoteEventSystem>(player)) events->callRemoteEventWithTransform(eventName, character);
}

void applyDamage::sendCharacterAroundToAdd(ref<sceneObject> currentPlayer, ref<transform> characterToAdd, const std::string& eventName) {
    callRemoteEvent(currentPlayer, characterToAdd, eventName);
}

void applyDamage::sendCharacterAroundToRemove(ref<sceneObject> currentPlayer, ref<transform> characterToRemove,
        const std::string& eventName) {
    callRemoteEvent(currentPlayer, characterToRemove, eventName);
}

// What a seeking projectile chases

/// Nothing solid stands before its aim point, except the attacker.
static bool hasClearLine(const ref<sceneObject>& target, const ref<transform>& aimPoint, vector3 from, layerMask layers,
        const ref<collider>& attackerCollider) {
    const vector3 toAimPoint = aimPoint->position() - from;
    rayHit hit;
    if (length(toAimPoint) == 0 || !findSolid(from, toAimPoint, hit, length(toAimPoint), layers)) return true;
    if (attackerCollider && hit.collider == attackerCollider
            && !findSolid(hit.point + normalized(toAimPoint) * 0.2f, toAimPoint, hit, endless, layers))
        return true;
    return hit.object->transform.isSameOrBelow(&target->transform);
}

ref<sceneObject> applyDamage::setSeekerProjectileInfo(vector3 shootPosition, const std::vector<std::string>& tagToLocate, bool,
        bool targetOnScreenForSeeker, ref<camera> mainCamera, layerMask targetToDamageLayer, vector3 attackerPosition,
        bool checkIfAttackerLocatedOnRaycast, ref<collider> attackerCollider) {
    ref<sceneObject> closest;
    const auto distanceTo = [&](const ref<sceneObject>& o) { return distance(o->transform.position(), attackerPosition); };
    for (const std::string& tag : tagToLocate)
        for (const auto& target : world().allWithTag(tag)) {
            if (checkIfDead(target) || (closest && distanceTo(target) >= distanceTo(closest))) continue;
            if (targetOnScreenForSeeker && !screenPoint(target->transform.position(), mainCamera, {}).isOnScreen) continue;
            const auto aimPoint = getPlaceToShoot(target);
            if (!aimPoint
                    || hasClearLine(target, aimPoint, shootPosition, targetToDamageLayer,
                            checkIfAttackerLocatedOnRaycast ? attackerCollider : nullptr))
                closest = target;
        }
    if (const auto ragdollRoot = isCharacterInRagdollState(closest) ? getCharacterRootMotionTransform(closest) : nullptr)
        return &ragdollRoot->object();
    const auto aimPoint = getPlaceToShootSceneObject(closest);
    return aimPoint ? aimPoint : closest;
}
