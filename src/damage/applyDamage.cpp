#include "damage/applyDamage.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/healthManagement.h"
#include "online/MultiplayerCheck.h"
#include "online/roomEnemy.h"
#include "platform/network/sharedObject.h"
#include "vehicles/hub/vehicleHUDManager.h"

template <class R, class... P, class... A>
static R callHealth(const ref<sceneObject>& target, R (healthManagement::*method)(P...), A&&... args) {
    const auto receiver = applyDamage::getHealthManagement(target);
    return receiver ? (*receiver.*method)(std::forward<A>(args)...) : R();
}

// Damage, killing

void applyDamage::checkHealth(ref<sceneObject> objectToDamage, hitInfo hit) {
    hit.damageCanBeBlocked = true;
    checkCanBeDamaged(objectToDamage, hit);
}

/// Its copies in all games of a room take the hit, so that all players see the same enemy.
static void damageRoomEnemy(roomEnemy& enemy, int amount) {
    if (!MultiplayerCheck::staticIsMultiplayer) enemy.damage(amount, roomEnemy::attackerKind::player, {}, 100, false);
    else if (const auto shared = enemy.object().get<sharedObject>()) shared->callEverywhere("RPCDamage", amount);
}

/// The body of a room's enemy lies below it, and only the enemy itself takes damage.
static ref<roomEnemy> roomEnemyOf(const ref<sceneObject>& figure) {
    const auto above = figure ? figure->parent() : ref<sceneObject>();
    return above ? above->getAbove<roomEnemy>() : ref<roomEnemy>();
}

bool applyDamage::checkCanBeDamaged(ref<sceneObject> objectToDamage, const hitInfo& hit) {
    if (const auto enemy = roomEnemyOf(objectToDamage)) {
        if (roomEnemyOf(hit.attacker)) return false;  // in the press of a fight they spare each other
        if (enemy->isNewHit(hit)) damageRoomEnemy(*enemy, toInt(hit.damageAmount));
        return true;
    }
    if (const auto receiver = getHealthManagement(objectToDamage)) {
        receiver->setDamageWithHealthManagement(hit);
        return true;
    }
    if (const auto enemy = getFrom<roomEnemy>(objectToDamage)) damageRoomEnemy(*enemy, toInt(hit.damageAmount));
    return false;
}

void applyDamage::checkToDamageMVXCharacterExternally(float damageAmount, ref<sceneObject> characterToDamage, ref<sceneObject> attacker) {
    const auto receiver = getHealthManagement(characterToDamage);
    if (!receiver) return;
    hitInfo hit;
    hit.damageAmount = damageAmount;
    hit.damagePosition = characterToDamage->transform.position();
    hit.attacker = attacker;
    hit.searchClosestWeakSpot = true;
    receiver->setDamageWithHealthManagement(hit);
}

void applyDamage::killCharacter(ref<sceneObject> objectToDamage, const hitInfo& hit) {
    if (const auto receiver = getHealthManagement(objectToDamage)) receiver->killCharacterWithHealthManagement(hit);
}

void applyDamage::killCharacter(ref<sceneObject> objectToDamage) {
    if (const auto receiver = getHealthManagement(objectToDamage)) receiver->killCharacterWithHealthManagement();
}

void applyDamage::setDamageTargetOverTimeState(ref<sceneObject> objectToDamage, float damageOverTimeDelay, float damageOverTimeDuration,
        float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
    callHealth(objectToDamage, &healthManagement::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay,
            damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
}

void applyDamage::removeDamagetTargetOverTimeState(ref<sceneObject> objectToDamage) {
    callHealth(objectToDamage, &healthManagement::removeDamagetTargetOverTimeStateWithHealthManagement);
}

void applyDamage::sedateCharacter(ref<sceneObject> objectToDamage, vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
        bool sedateUntilReceiveDamage, float sedateDuration) {
    callHealth(objectToDamage, &healthManagement::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay,
            sedateUntilReceiveDamage, sedateDuration);
}

// Questions

ref<healthManagement> applyDamage::getHealthManagement(ref<sceneObject> objectToCheck) { return getFrom<healthManagement>(objectToCheck); }

bool applyDamage::objectCanBeDamaged(ref<sceneObject> objectToCheck) { return bool(getHealthManagement(objectToCheck)); }

bool applyDamage::checkIfDead(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::checkIfDeadWithHealthManagement);
}

bool applyDamage::checkIfMaxHealth(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::checkIfMaxHealthWithHealthManagement);
}

float applyDamage::getCurrentHealthAmount(ref<sceneObject> character) {
    return callHealth(character, &healthManagement::getCurrentHealthAmountWithHealthManagement);
}

float applyDamage::getMaxHealthAmount(ref<sceneObject> character) {
    return callHealth(character, &healthManagement::getMaxHealthAmountWithHealthManagement);
}

float applyDamage::getAuxHealthAmount(ref<sceneObject> character) {
    return callHealth(character, &healthManagement::getAuxHealthAmountWithHealthManagement);
}

void applyDamage::addAuxHealthAmount(ref<sceneObject> character, float amount) {
    callHealth(character, &healthManagement::addAuxHealthAmountWithHealthManagement, amount);
}

ref<transform> applyDamage::getPlaceToShoot(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getPlaceToShootWithHealthManagement);
}

ref<sceneObject> applyDamage::getPlaceToShootSceneObject(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getPlaceToShootSceneObjectWithHealthManagement);
}

bool applyDamage::checkIfWeakSpotListContainsTransform(ref<sceneObject> objectToCheck, ref<transform> transformToCheck) {
    return callHealth(objectToCheck, &healthManagement::checkIfWeakSpotListContainsTransformWithHealthManagement, transformToCheck);
}

bool applyDamage::isCharacter(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::isCharacterWithHealthManagement);
}

bool applyDamage::isVehicle(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::isVehicleWithHealthManagement);
}

const std::vector<shared<weakSpot>>* applyDamage::getCharacterWeakSpotList(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getCharacterWeakSpotListWithHealthManagement);
}

bool applyDamage::isCharacterInRagdollState(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::isCharacterInRagdollState);
}

ref<transform> applyDamage::getCharacterRootMotionTransform(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getCharacterRootMotionTransform);
}

ref<sceneObject> applyDamage::getCharacterOrVehicle(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getCharacterOrVehicleWithHealthManagement);
}

ref<sceneObject> applyDamage::ownerOrSelf(ref<sceneObject> object) {
    const auto owner = getCharacterOrVehicle(object);
    return owner ? owner : object;
}

bool applyDamage::belongsTo(ref<sceneObject> object, ref<sceneObject> owner) {
    return owner && (object->transform.isSameOrBelow(&owner->transform) || getCharacterOrVehicle(object) == owner);
}

ref<sceneObject> applyDamage::getCharacter(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getCharacterWithHealthManagement);
}

ref<sceneObject> applyDamage::getVehicle(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getVehicleWithHealthManagement);
}

ref<vehicleHUDManager> applyDamage::getVehicleHUDManager(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getVehicleHUDManagerWithHealthManagement);
}

ref<sceneObject> applyDamage::getVehicleDriver(ref<sceneObject> objectToCheck) {
    return callHealth(objectToCheck, &healthManagement::getVehicleDriverWithHealthManagement);
}

ref<playerController> applyDamage::getPlayerControllerComponent(ref<sceneObject> objectToCheck) {
    return partOf(objectToCheck, &playerComponentsManager::mainPlayerController);
}

float applyDamage::getCharacterHeight(ref<sceneObject> objectToCheck) {
    const auto controller = getPlayerControllerComponent(objectToCheck);
    return controller ? controller->getCharacterHeight() : -1;
}

ref<soundSource> applyDamage::getAudioSource(ref<sceneObject> objectToCheck, const std::string& audioSourceName) {
    if (const auto states = partOf(objectToCheck, &playerComponentsManager::mainPlayerStatesManager))
        return states->getAudioSourceElement(audioSourceName);
    const auto vehicle = getVehicleHUDManager(objectToCheck);
    return vehicle ? vehicle->getAudioSourceElement(audioSourceName) : nullptr;
}
