#include "abilities/powers/pushObjectsPower.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "blocks/repeatedHits.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void pushObjectsPower::start() {
    if (!centerPosition) centerPosition = &object().transform;
    updatePushCenterDistance();
}

void pushObjectsPower::updatePushCenterDistance() {
    if (!useCustomPushCenterDistance && playerSceneObject && pushObjectsCenter)
        pushCenterDistance = distance(playerSceneObject->transform.position(), pushObjectsCenter->position());
}

void pushObjectsPower::initializeComponents() {
    const auto weapons = mainPlayerWeaponSystem ? mainPlayerWeaponSystem->getPlayerWeaponsManger() : nullptr;
    if (!weapons || lastWeaponOwner == &weapons->object()) return;  // only when the weapon's owner changes
    lastWeaponOwner = playerSceneObject = &weapons->object();
    powersManager = partOf(playerSceneObject, &playerComponentsManager::mainOtherPowers);
    if (const auto view = partOf(playerSceneObject, &playerComponentsManager::mainPlayerCamera))
        mainCameraTransform = view->getCameraTransform();
    updatePushCenterDistance();
}

void pushObjectsPower::setPowerEnabledState(bool state) {
    powerEnabled = state;
    initializeComponents();
    if (state) cleanSceneObjectFoundList();
}

void pushObjectsPower::activatePower() {
    if (useOfPowerPaused || !powerEnabled) return;
    initializeComponents();
    if (!pushObjectsCenter) return;
    vehiclesRigidbodyFoundList.clear();
    if (powersManager && !searchForObjectsOnUpdate) powersManager->createShootParticles();
    if (applyDamageOnFoundObjects && playerSceneObject) forgetPastHits(playerSceneObject);  // so that this push can hurt again
    for (const auto& found : overlapSphere(pushObjectsCenter->position(), pushCenterDistance, layer))
        if (found && !found->isTrigger) checkObjectToApplyForce(&found->object());
}

vector3 pushObjectsPower::pushDirectionAt(vector3 position) const {
    if (pushObjectsFromCenterPosition) return normalized(position - centerPosition->position());
    if (pushObjectsFromPlayerForwardDirection && playerSceneObject) return playerSceneObject->transform.forward();
    return mainCameraTransform ? mainCameraTransform->forward() : vector3();
}

void pushObjectsPower::checkObjectToApplyForce(ref<sceneObject> currentObject) {
    if (!currentObject || applyDamage::belongsTo(currentObject, playerSceneObject) || contains(ignoreTagList, currentObject->tag())) return;
    const vector3 position = currentObject->transform.position();
    if (checkIfObjectInFrontOfPlayer && playerSceneObject
            && dot(position - playerSceneObject->transform.position(), playerSceneObject->transform.forward()) < 0)
        return;
    if (applyForceToFoundObjectsOnlyOnce) {
        const auto found = applyDamage::ownerOrSelf(currentObject);  // a ragdoll has many limbs, but one owner
        if (contains(sceneObjectsFoundList, found)) return;
        sceneObjectsFoundList.push_back(found);
    }
    if (useMessageToPushCharactersFound && !messageNameToSend.empty()) currentObject->send(messageNameToSend, pushDirectionAt(position));
    if (applyDamageOnFoundObjects) dealDamage(currentObject);
    if (!currentObject) return;  // it broke

    const bool isVehicle = applyDamage::isVehicle(currentObject);
    const ref<rigidBody> body = canApplyForceToVehicles               ? applyDamage::applyForce(currentObject)
            : !isVehicle && applyDamage::canApplyForce(currentObject) ? getFrom<rigidBody>(currentObject)
                                                                      : nullptr;
    if (!body || contains(vehiclesRigidbodyFoundList, body)) return checkRemoteEvent(currentObject);
    if (isVehicle) vehiclesRigidbodyFoundList.push_back(body);
    const ref<sceneObject> pushed = canApplyForceToVehicles ? ref<sceneObject>(&body->object()) : currentObject;
    if (callRemoteEventsBeforeApplyingForce) checkRemoteEvent(pushed);
    if (body) push(currentObject, body, isVehicle ? forceToApply * applyForceToVehiclesMultiplier : forceToApply);
    if (!callRemoteEventsBeforeApplyingForce) checkRemoteEvent(pushed);
}

void pushObjectsPower::push(const ref<sceneObject>& target, const ref<rigidBody>& body, float force) {
    if (canApplyForceToVehicles && checkRagdollsDetected && target && applyDamage::isRagdollActive(target)) force *= ragdollMultiplierForce;
    const vector3 appliedForce = pushDirectionAt(body->object().transform.position()) * force;
    const auto ragdoll = getFrom<ragdollActivator>(target);  // the message may have made it a ragdoll: push its limbs
    if (!ragdoll || !ragdoll->isRagdollActive()) return body->addForce(appliedForce, ignoringMass(forceMode));
    for (const auto& limb : ragdoll->getBodyRigidbodyList())
        if (limb) limb->addForce(appliedForce, ignoringMass(forceMode));
}

void pushObjectsPower::dealDamage(const ref<sceneObject>& target) {
    hitInfo hit;
    hit.damageAmount = damageToApply;
    if (playerSceneObject) hit.fromDirection = playerSceneObject->transform.forward();
    hit.damagePosition = object().transform.position();
    hit.attacker = hit.projectile = playerSceneObject;
    hit.searchClosestWeakSpot = true;
    applyDamage::checkHealth(target, withHitSettings(hit));
}

void pushObjectsPower::checkRemoteEvent(ref<sceneObject> objectToCheck) {
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(objectToCheck), remoteEventNameList);
}
