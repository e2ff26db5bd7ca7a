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

void applyDamage::killCharacter(ref<sceneObject> o, const hitInfo& hit) {
    if (const auto receiver = getHealthManagement(o)) receiver->killCharacterWithHealthManagement(hit);
}

void applyDamage::killCharacter(ref<sceneObject> o) {
    if (const auto receiver = getHealthManagement(o)) receiver->killCharacterWithHealthManagement();
}

void applyDamage::setDamageTargetOverTimeState(ref<sceneObject> o, float damageOverTimeDelay, float damageOverTimeDuration,
        float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) {
    callHealth(o, &healthManagement::setDamageTargetOverTimeStateWithHealthManagement, damageOverTimeDelay, damageOverTimeDuration,
            damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID);
}

void applyDamage::removeDamagetTargetOverTimeState(ref<sceneObject> o) {
    callHealth(o, &healthManagement::removeDamagetTargetOverTimeStateWithHealthManagement);
}

void applyDamage::sedateCharacter(ref<sceneObject> o, vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
        bool sedateUntilReceiveDamage, float sedateDuration) {
    callHealth(o, &healthManagement::sedateCharacterithHealthManagement, position, sedateDelay, useWeakSpotToReduceDelay,
            sedateUntilReceiveDamage, sedateDuration);
}

// Questions

ref<healthManagement> applyDamage::getHealthManagement(ref<sceneObject> o) { return getFrom<healthManagement>(o); }

bool applyDamage::objectCanBeDamaged(ref<sceneObject> o) { return bool(getHealthManagement(o)); }

bool applyDamage::checkIfDead(ref<sceneObject> o) { return callHealth(o, &healthManagement::checkIfDeadWithHealthManagement); }

bool applyDamage::checkIfMaxHealth(ref<sceneObject> o) { return callHealth(o, &healthManagement::checkIfMaxHealthWithHealthManagement); }

float applyDamage::getCurrentHealthAmount(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getCurrentHealthAmountWithHealthManagement);
}

float applyDamage::getMaxHealthAmount(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getMaxHealthAmountWithHealthManagement);
}

float applyDamage::getAuxHealthAmount(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getAuxHealthAmountWithHealthManagement);
}

void applyDamage::addAuxHealthAmount(ref<sceneObject> o, float amount) {
    callHealth(o, &healthManagement::addAuxHealthAmountWithHealthManagement, amount);
}

ref<transform> applyDamage::getPlaceToShoot(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getPlaceToShootWithHealthManagement);
}

ref<sceneObject> applyDamage::getPlaceToShootSceneObject(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getPlaceToShootSceneObjectWithHealthManagement);
}

bool applyDamage::checkIfWeakSpotListContainsTransform(ref<sceneObject> o, ref<transform> t) {
    return callHealth(o, &healthManagement::checkIfWeakSpotListContainsTransformWithHealthManagement, t);
}

bool applyDamage::isCharacter(ref<sceneObject> o) { return callHealth(o, &healthManagement::isCharacterWithHealthManagement); }

bool applyDamage::isVehicle(ref<sceneObject> o) { return callHealth(o, &healthManagement::isVehicleWithHealthManagement); }

const std::vector<shared<weakSpot>>* applyDamage::getCharacterWeakSpotList(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getCharacterWeakSpotListWithHealthManagement);
}

bool applyDamage::isCharacterInRagdollState(ref<sceneObject> o) { return callHealth(o, &healthManagement::isCharacterInRagdollState); }

ref<transform> applyDamage::getCharacterRootMotionTransform(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getCharacterRootMotionTransform);
}

ref<sceneObject> applyDamage::getCharacterOrVehicle(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getCharacterOrVehicleWithHealthManagement);
}

ref<sceneObject> applyDamage::ownerOrSelf(ref<sceneObject> object) {
    const auto owner = getCharacterOrVehicle(object);
    return owner ? owner : object;
}

bool applyDamage::belongsTo(ref<sceneObject> object, ref<sceneObject> owner) {
    return owner && (object->transform.isSameOrBelow(&owner->transform) || getCharacterOrVehicle(object) == owner);
}

ref<sceneObject> applyDamage::getCharacter(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getCharacterWithHealthManagement);
}

ref<sceneObject> applyDamage::getVehicle(ref<sceneObject> o) { return callHealth(o, &healthManagement::getVehicleWithHealthManagement); }

ref<vehicleHUDManager> applyDamage::getVehicleHUDManager(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getVehicleHUDManagerWithHealthManagement);
}

ref<sceneObject> applyDamage::getVehicleDriver(ref<sceneObject> o) {
    return callHealth(o, &healthManagement::getVehicleDriverWithHealthManagement);
}

ref<playerController> applyDamage::getPlayerControllerComponent(ref<sceneObject> o) {
    return partOf(o, &playerComponentsManager::mainPlayerController);
}

float applyDamage::getCharacterHeight(ref<sceneObject> o) {
    const auto controller = getPlayerControllerComponent(o);
    return controller ? controller->getCharacterHeight() : -1;
}

ref<soundSource> applyDamage::getAudioSource(ref<sceneObject> o, const std::string& audioSourceName) {
    if (const auto states = partOf(o, &playerComponentsManager::mainPlayerStatesManager))
        return states->getAudioSourceElement(audioSourceName);
    const auto vehicle = getVehicleHUDManager(o);
    return vehicle ? vehicle->getAudioSourceElement(audioSourceName) : nullptr;
}
