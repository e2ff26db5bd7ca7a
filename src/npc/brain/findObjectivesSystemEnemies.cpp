#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/sphereCollider.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Who is around

void findObjectivesSystem::updateDetection() {
    if (!detectionTimer.restartIfDue(onSpotted ? 0.3f : 0.1f)) return;
    overlapTracker::changes overlapChanges = nearbyColliders.update(fovTrigger, layerToCheckTargets);
    // the nearest becomes the partner
    std::ranges::sort(overlapChanges.entered, {},
            [&](const auto& enteredCollider) { return distance(enteredCollider->object().transform.position(), AITransform->position()); });
    for (const auto& exitedCollider : overlapChanges.exited) checkTriggerInfo(exitedCollider, false);
    for (const auto& enteredCollider : overlapChanges.entered) checkTriggerInfo(enteredCollider, true);
    if (checkTargetsOnTriggerPaused) nearbyColliders.reset();  // entries during the pause are detected afterwards
    mustChooseTarget = true;                                   // all have moved since
    defendPartner();
}

void findObjectivesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!col || !isAliveAndActive() || col->isTrigger) return;
    if (!layerToCheckTargets.has(col->object().layer()) || col->object().transform.isSameOrBelow(AITransform)) return;
    const ref<sceneObject> character = &col->object();
    if (!isEnter) {
        if (avoidLoseTrackOfDetectedTargets) return;
        removeEnemy(character);  // whatever its faction is now
        return removeNotEnemy(character);
    }
    if (checkTargetsOnTriggerPaused || (paused && !targetDetectionActiveOnPausedAIState)) return;
    if (checkCharacterFaction(character, false)) return addEnemy(character);
    addNotEnemey(character);
    considerAsPartner(character);
}

void findObjectivesSystem::checkObject(ref<sceneObject> objectToCheck) { checkTriggerInfo(getFrom<collider>(objectToCheck), true); }

void findObjectivesSystem::setObjectOutOfRange(ref<sceneObject> objectToCheck) {
    checkTriggerInfo(getFrom<collider>(objectToCheck), false);
}

void findObjectivesSystem::forceFovTriggerToDetectAnythingAround() {
    nearbyColliders.reset();
    detectionTimer.makeDue();
}

void findObjectivesSystem::setPauseTargetDetectionOnTriggerDuration(float newDuration) {
    detectionPauseDuration = newDuration;
    detectionPausedAt.setToNow();
}

// Friend or foe

bool findObjectivesSystem::checkCharacterFaction(ref<sceneObject> character, bool damageReceived) {
    if (!character || character == AISceneObject) return false;
    if (isRemembered(character)) return true;
    if (const auto faction = character->get<characterFactionManager>()) return isEnemy(faction, damageReceived);
    const auto vehicle = applyDamage::getVehicleHUDManager(character);
    if (!vehicle) return false;
    currentVehicleHUDManager = vehicle;
    const auto driver = vehicle->isBeingDriven ? vehicle->getCurrentDriver() : nullptr;
    if (!isEnemy(getFrom<characterFactionManager>(driver), damageReceived)) return false;
    addEnemy(driver);
    return targetIsDriving = true;
}

void findObjectivesSystem::removeCharacterAsTargetOnSameFaction() { factionManager->removeCharacterAsTargetOnSameFaction(AISceneObject); }

// The list of enemies

void findObjectivesSystem::addEnemy(ref<sceneObject> enemyToAdd) {
    if (!enemyToAdd || !isAliveAndActive() || contains(enemies, enemyToAdd)) return;
    const auto enemy = applyDamage::ownerOrSelf(enemyToAdd);
    if (const auto info = enemyInfoOf(enemy)) {
        if (!contains(info->vehicleParts, enemyToAdd)) info->vehicleParts.push_back(enemyToAdd);
        return;
    }
    const auto info = std::make_shared<enemyInfo>();
    info->Name = enemy->name;
    info->enemySceneObject = enemy;
    info->enemyTransform = &enemy->transform;
    info->enemeyHealthManagement = applyDamage::getHealthManagement(enemy);
    info->placeToShoot = applyDamage::getPlaceToShoot(enemy);
    info->isCharacter = applyDamage::isCharacter(enemy);
    info->isVehicle = applyDamage::isVehicle(enemy);
    info->isOtherType = info->isVehicle && !info->isCharacter;
    info->lastTimeEnemyVisible = now();
    if (info->isVehicle) info->vehicleParts.push_back(enemyToAdd);
    if (info->isCharacter) info->enemyPlayerController = applyDamage::getPlayerControllerComponent(enemy);

    const bool isFirst = enemies.empty();
    enemies.push_back(enemy);
    enemyInfoList.push_back(info);
    remember(enemy);
    mustChooseTarget = true;
    if (partner && contains(fullEnemyList, partner)) removePartner();
    if (shouldNotifyPlayer(*info)) {
        info->wasNotified = true;
        applyDamage::sendCharacterAroundToAdd(enemy, AITransform, sendCharacterAroundToAddName);
    }
    if (isFirst && useEventOnAnyTargetDetected) eventOnAnyTargetDetected();
}

bool findObjectivesSystem::shouldNotifyPlayer(const enemyInfo& info) const {
    return addAndRemoveEnemyAroundToDetectedPlayers && info.enemyPlayerController && !info.enemyPlayerController->usedByAI;
}

shared<enemyInfo> findObjectivesSystem::enemyInfoOf(const ref<sceneObject>& enemy) const {
    const auto found = std::find(enemies.begin(), enemies.end(), enemy);
    return found == enemies.end() ? nullptr : enemyInfoList[static_cast<std::size_t>(found - enemies.begin())];
}

void findObjectivesSystem::removeEnemy(ref<sceneObject> enemyToRemove) {
    const auto indexOf = [&](const ref<sceneObject>& enemy) {
        return static_cast<std::size_t>(std::find(enemies.begin(), enemies.end(), enemy) - enemies.begin());
    };
    if (const std::size_t i = indexOf(enemyToRemove); i < enemies.size()) return removeEnemyAt(i);
    const auto owner = applyDamage::getCharacterOrVehicle(enemyToRemove);
    const std::size_t i = owner ? indexOf(owner) : enemies.size();
    if (i == enemies.size()) return;
    enemyInfo& info = *enemyInfoList[i];
    if (info.isCharacter) return;  // only one of its colliders has left
    std::erase(info.vehicleParts, enemyToRemove);
    if (info.vehicleParts.empty()) removeEnemyAt(i);
}

void findObjectivesSystem::removeEnemyAt(size_t index) {
    const auto info = enemyInfoList[index];
    enemies.erase(enemies.begin() + static_cast<std::ptrdiff_t>(index));
    enemyInfoList.erase(enemyInfoList.begin() + static_cast<std::ptrdiff_t>(index));
    mustChooseTarget = true;
    factionManager->removeDetectedEnemyFromFaction(info->enemySceneObject);
    // even if it is no player any more
    if (info->wasNotified) applyDamage::sendCharacterAroundToRemove(info->enemySceneObject, AITransform, sendCharacterAroundToRemoveName);
}

void findObjectivesSystem::clearDetectedCharacters() {
    while (!enemies.empty()) removeEnemyAt(enemies.size() - 1);
    notEnemies.clear();
}

void findObjectivesSystem::searchEnemiesAround() {
    clearDetectedCharacters();
    closestTarget();
    forceFovTriggerToDetectAnythingAround();
}

void findObjectivesSystem::resetAITargets() {
    const bool hadTargets = onSpotted || runningAway || !enemies.empty();
    clearDetectedCharacters();
    if (hadTargets) removeTargetInfo();
    resetCheckThreatValues();
    fullEnemyList.clear();
    searchEnemiesAround();
}
