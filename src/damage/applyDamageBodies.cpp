#include "blocks/getFrom.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/parentAssignedSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleDamageReceiver.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Who may be pushed

static ref<rigidBody> dynamicBody(const ref<sceneObject>& o) {
    const auto body = getFrom<rigidBody>(o);
    return body && !body->isKinematic ? body : nullptr;
}

static bool isNPC(const ref<sceneObject>& character) { return character && (character->hasTag("enemy") || character->hasTag("friend")); }

static bool isPlayer(const ref<sceneObject>& character) { return character && character->hasTag("Player"); }

bool applyDamage::canApplyForce(ref<sceneObject> objectToCheck) {
    if (!dynamicBody(objectToCheck)) return false;
    const auto part = getFrom<characterDamageReceiver>(objectToCheck);
    return !part || !(isPlayer(part->character) || isNPC(part->character));
}

ref<rigidBody> applyDamage::applyForce(ref<sceneObject> objectToCheck) {
    const auto body = getFrom<rigidBody>(objectToCheck);
    if (body && body->isKinematic) return {};
    if (const auto part = getFrom<characterDamageReceiver>(objectToCheck); part && body) {
        if (part->isCharacterDead()) return body;
        if (isPlayer(part->character)) return {};
        if (isNPC(part->character)) return part->isCharacterInRagdollState() ? body : nullptr;
        return getFrom<rigidBody>(part->character);
    }
    if (const auto part = getFrom<vehicleDamageReceiver>(objectToCheck)) return dynamicBody(part->vehicle);
    return getFrom<vehicleHUDManager>(objectToCheck) ? dynamicBody(objectToCheck) : body;
}

// Pushing and falling

static ref<ragdollActivator> ragdollOf(const ref<health>& h) { return h && h->advancedSettings.haveRagdoll ? h->ragdollManager : nullptr; }

static ref<ragdollActivator> ragdollOf(const ref<sceneObject>& character) { return ragdollOf(getFrom<health>(character)); }

bool applyDamage::isRagdollActive(ref<sceneObject> objectToCheck) {
    const auto part = getFrom<characterDamageReceiver>(objectToCheck);
    return part && part->isCharacterInRagdollState();
}

void applyDamage::pushCharacter(ref<sceneObject> character, vector3 direction) {
    if (const auto ragdoll = ragdollOf(character)) ragdoll->pushCharacter(direction);
}

void applyDamage::pushCharacterWithoutForce(ref<sceneObject> character) {
    if (const auto ragdoll = ragdollOf(character)) ragdoll->pushCharacterWithoutForce();
}

void applyDamage::pushCharacterWithoutForceAndPauseGetUp(ref<sceneObject> character) {
    const auto ragdoll = ragdollOf(character);
    if (!ragdoll) return;
    ragdoll->pushCharacterWithoutForce();
    ragdoll->setCheckGetUpPausedState(true);
}

bool applyDamage::checkIfCharacterCanBePushedOnExplosions(ref<sceneObject> character) {
    const auto h = getFrom<health>(character);
    return h && h->advancedSettings.haveRagdoll && h->advancedSettings.allowPushCharacterOnExplosions;
}

void applyDamage::pushRagdoll(ref<sceneObject> character, vector3 direction) {
    if (const auto ragdoll = getFrom<ragdollActivator>(character)) ragdoll->pushCharacter(direction);
}

void applyDamage::pushAnyCharacter(ref<sceneObject> character, float pushCharacterForce, float pushCharacterRagdollForce,
        vector3 direction) {
    auto body = getFrom<rigidBody>(character);
    if (body && body->isKinematic) return;
    if (const auto part = getFrom<characterDamageReceiver>(character); part && body && !part->isCharacterDead()) {
        if (const auto ragdoll = ragdollOf(part->getHealthManager())) ragdoll->pushCharacter(direction * pushCharacterRagdollForce);
        return;
    }
    if (const auto part = getFrom<vehicleDamageReceiver>(character)) body = dynamicBody(part->vehicle);
    if (body) body->addForce(direction * pushCharacterForce, forceMode::velocityChange);
}

std::vector<int> applyDamage::getBodyColliderLayerList(ref<sceneObject> character) {
    std::vector<int> layers;
    if (const auto ragdoll = getFrom<ragdollActivator>(character))
        for (const auto& part : ragdoll->getBodyColliderList()) layers.push_back(part ? part->object().layer() : 0);
    return layers;
}

void applyDamage::setBodyColliderLayerList(ref<sceneObject> character, const std::vector<int>& newLayerList) {
    const auto ragdoll = getFrom<ragdollActivator>(character);
    if (!ragdoll) return;
    const auto parts = ragdoll->getBodyColliderList();
    for (size_t i = 0; i < std::min(parts.size(), newLayerList.size()); ++i)
        if (parts[i]) parts[i]->object().setLayer(newLayerList[i]);
}

void applyDamage::setBodyColliderLayerList(ref<sceneObject> character, int newLayer) {
    if (const auto ragdoll = getFrom<ragdollActivator>(character))
        setBodyColliderLayerList(character, std::vector(ragdoll->getBodyColliderList().size(), newLayer));
}

// Hanging on

static ref<transform> closestBone(const ref<ragdollActivator>& ragdoll, vector3 position) {
    ref<transform> closest;
    if (ragdoll)
        for (const auto& part : ragdoll->getBodyPartsList())
            if (part->transform && (!closest || distance(part->transform->position(), position) < distance(closest->position(), position)))
                closest = part->transform;
    return closest;
}

bool applyDamage::attachObjectToSurfaceFound(ref<transform> surfaceFound, ref<transform> objectToAttach, vector3 positionToCheck,
        bool checkRagdoll) {
    if (!surfaceFound || !objectToAttach) return false;
    const ref<sceneObject> surface = &surfaceFound->object();
    const auto part = getFrom<characterDamageReceiver>(surface);
    if (!getFrom<rigidBody>(surface)) {
        if (part) checkParentToAssign(objectToAttach, surfaceFound);
        else if (const auto vehiclePart = getFrom<vehicleDamageReceiver>(surface); vehiclePart && vehiclePart->vehicle)
            objectToAttach->setParent(&vehiclePart->vehicle->transform);
        return false;
    }
    if (!part) {
        objectToAttach->setParent(surfaceFound);
        return false;
    }
    const auto ownerHealth = part->getHealthManager();
    const auto bone = checkRagdoll ? closestBone(ownerHealth ? ownerHealth->getMainRagdollActivator() : nullptr, objectToAttach->position())
                                   : part->getTransformToAttachWeaponsByClosestPosition(positionToCheck);
    if (bone) objectToAttach->setParent(bone);
    else if (part->character) objectToAttach->setParent(&part->character->transform);
    return bool(bone);
}

void applyDamage::checkParentToAssign(ref<transform> objectToCheck, ref<transform> newParent) {
    if (!objectToCheck) return;
    if (const auto assigned = newParent ? newParent->object().get<parentAssignedSystem>() : nullptr)
        newParent = &assigned->getAssignedParent()->transform;
    objectToCheck->setParent(newParent);
}

void applyDamage::checkGravityRoomForGrabbedObject(ref<sceneObject> grabbedObject, ref<sceneObject> player) {
    const auto gravity = partOf(player, &playerComponentsManager::mainGravitySystem);
    if (!grabbedObject || !gravity || !gravity->isPlayerInsiderGravityRoom()) return;
    const auto state = grabbedObject->getOrAdd<grabbedObjectState>();
    state->currentHolder = player;
    state->insideZeroGravityRoom = true;
    state->currentZeroGravityRoom = gravity->getCurrentZeroGravityRoom();
    state->checkGravityRoomState();
    state->setGrabbedState(false);
    if (const auto body = getFrom<rigidBody>(grabbedObject)) body->setUseGravity(false);
}
