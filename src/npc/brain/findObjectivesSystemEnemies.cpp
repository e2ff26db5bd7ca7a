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
    overlapTracker::changes news = surroundings.update(fovTrigger, layerToCheckTargets);
    std::ranges::sort(news.entered, {}, [&](const auto& who) { return distance(who->object().transform.position(), AITransform->position()); });    // the nearest becomes the partner
    for (const auto& who : news.exited) checkTriggerInfo(who, false);
    for (const auto& who : news.entered) checkTriggerInfo(who, true);
    if (checkTargetsOnTriggerPaused) surroundings.reset();      // entries during the pause are detected afterwards
    mustChooseTarget = true;                             // all have moved since
    defendPartner();
}
void findObjectivesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!col || !canBeAlerted() || col->isTrigger) return;
    if (!layerToCheckTargets.has(col->object().layer()) || col->object().transform.isSameOrBelow(AITransform)) return;
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (avoidLoseTrackOfDetectedTargets) return;
        removeEnemy(who);                          // whatever its faction is now
        return removeNotEnemy(who);
    }
    if (checkTargetsOnTriggerPaused || (paused && !targetDetectionActiveOnPausedAIState)) return;
    if (checkCharacterFaction(who, false)) return addEnemy(who);
    addNotEnemey(who);
    checkPossiblePartner(who);
}
void findObjectivesSystem::checkObject(ref<sceneObject> objectToCheck) { checkTriggerInfo(getFrom<collider>(objectToCheck), true); }
void findObjectivesSystem::setObjectOutOfRange(ref<sceneObject> objectToCheck) { checkTriggerInfo(getFrom<collider>(objectToCheck), false); }
void findObjectivesSystem::forceFovTriggerToDetectAnythingAround() {
    surroundings.reset();
    detectionTimer.makeDue();
}
void findObjectivesSystem::setPauseTargetDetectionOnTriggerDuration(float newDuration) {
    detectionPauseDuration = newDuration;
    detectionPausedAt.setToNow();
}

// Friend or foe

bool findObjectivesSystem::checkCharacterFaction(ref<sceneObject> character, bool damageReceived) {
    if (!character || character == AISceneObject) return false;
    if (contains(fullEnemyList, character)) return true;
    if (const auto side = character->get<characterFactionManager>()) return checkIfFoe(side, damageReceived);
    const auto vehicle = applyDamage::getVehicleHUDManager(character);
    if (!vehicle) return false;
    currentVehicleHUDManager = vehicle;
    const auto driver = vehicle->isBeingDriven ? vehicle->getCurrentDriver() : nullptr;
    if (!checkIfFoe(getFrom<characterFactionManager>(driver), damageReceived)) return false;
    addEnemy(driver);
    return targetIsDriving = true;
}
void findObjectivesSystem::sendSignalToRemoveCharacterAsTarget(ref<sceneObject> objectToRemove) {
    removeEnemy(objectToRemove);
    std::erase(fullEnemyList, objectToRemove);
}
void findObjectivesSystem::removeCharacterAsTargetOnSameFaction() { factionManager->removeCharacterAsTargetOnSameFaction(AISceneObject); }

// The list of enemies

void findObjectivesSystem::addEnemy(ref<sceneObject> enemyToAdd) {
    if (!enemyToAdd || !canBeAlerted() || contains(enemies, enemyToAdd)) return;
    const auto foe = applyDamage::ownerOrSelf(enemyToAdd);
    if (const auto info = enemyInfoOf(foe)) {
        if (!contains(info->vehicleParts, enemyToAdd)) info->vehicleParts.push_back(enemyToAdd);
        return;
    }
    const auto info = std::make_shared<enemyInfo>();
    info->Name = foe->name;
    info->enemySceneObject = foe;
    info->enemyTransform = &foe->transform;
    info->enemeyHealthManagement = applyDamage::getHealthManagement(foe);
    info->placeToShoot = applyDamage::getPlaceToShoot(foe);
    info->isCharacter = applyDamage::isCharacter(foe);
    info->isVehicle = applyDamage::isVehicle(foe);
    info->isOtherType = info->isVehicle && !info->isCharacter;
    info->lastTimeEnemyVisible = now();
    if (info->isVehicle) info->vehicleParts.push_back(enemyToAdd);
    if (info->isCharacter) info->enemyPlayerController = applyDamage::getPlayerControllerComponent(foe);

    const bool isFirst = enemies.empty();
    enemies.push_back(foe);
    enemyInfoList.push_back(info);
    std::erase_if(fullEnemyList, [](const ref<sceneObject>& who) { return !who; });
    if (!contains(fullEnemyList, foe)) fullEnemyList.push_back(foe);
    mustChooseTarget = true;
    if (partner && contains(fullEnemyList, partner)) removePartner();
    if (isPlayer(*info)) {
        info->wasNotified = true;
        applyDamage::sendCharacterAroundToAdd(foe, AITransform, sendCharacterAroundToAddName);
    }
    if (isFirst && useEventOnAnyTargetDetected) eventOnAnyTargetDetected();
}
bool findObjectivesSystem::isPlayer(const enemyInfo& info) const {
    return addAndRemoveEnemyAroundToDetectedPlayers && info.enemyPlayerController && !info.enemyPlayerController->usedByAI;
}
shared<enemyInfo> findObjectivesSystem::enemyInfoOf(const ref<sceneObject>& foe) const {
    const auto found = std::find(enemies.begin(), enemies.end(), foe);
    return found == enemies.end() ? nullptr : enemyInfoList[static_cast<std::size_t>(found - enemies.begin())];
}

void findObjectivesSystem::removeEnemy(ref<sceneObject> enemyToRemove) {
    const auto indexOf = [&](const ref<sceneObject>& who) { return static_cast<std::size_t>(std::find(enemies.begin(), enemies.end(), who) - enemies.begin()); };
    if (const std::size_t i = indexOf(enemyToRemove); i < enemies.size()) return dropEnemy(i);
    const auto root = applyDamage::getCharacterOrVehicle(enemyToRemove);
    const std::size_t i = root ? indexOf(root) : enemies.size();
    if (i == enemies.size()) return;
    enemyInfo& info = *enemyInfoList[i];
    if (info.isCharacter) return;                  // only one of its colliders has left
    std::erase(info.vehicleParts, enemyToRemove);
    if (info.vehicleParts.empty()) dropEnemy(i);
}
void findObjectivesSystem::dropEnemy(size_t index) {
    const auto info = enemyInfoList[index];
    enemies.erase(enemies.begin() + static_cast<std::ptrdiff_t>(index));
    enemyInfoList.erase(enemyInfoList.begin() + static_cast<std::ptrdiff_t>(index));
    mustChooseTarget = true;
    factionManager->removeDetectedEnemyFromFaction(info->enemySceneObject);
    if (info->wasNotified) applyDamage::sendCharacterAroundToRemove(info->enemySceneObject, AITransform, sendCharacterAroundToRemoveName);    // even if it is no player any more
}
void findObjectivesSystem::dropEnemies() {
    while (!enemies.empty()) dropEnemy(enemies.size() - 1);
    notEnemies.clear();
}

void findObjectivesSystem::searchEnemiesAround() {
    dropEnemies();
    closestTarget();
    forceFovTriggerToDetectAnythingAround();
}
void findObjectivesSystem::resetAITargets() {
    const bool knewAnybody = onSpotted || runningAway || !enemies.empty();
    dropEnemies();
    if (knewAnybody) removeTargetInfo();
    resetCheckThreatValues();
    fullEnemyList.clear();
    searchEnemiesAround();
}
