#include "blocks/on.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/sphereCollider.h"
#include "vehicles/hub/vehicleHUDManager.h"

// Who is around

void findObjectivesSystem::lookAround() {
    if (!lookTurns.mine(onSpotted ? 0.3f : 0.1f)) return;
    lookout::news news = around.look(fovTrigger, layerToCheckTargets);
    std::ranges::sort(news.come, {}, [&](const auto& who) { return distance(who->object().transform.position(), AITransform->position()); });    // his partner is the nearest
    for (const auto& who : news.gone) checkTriggerInfo(who, false);
    for (const auto& who : news.come) checkTriggerInfo(who, true);
    if (checkTargetsOnTriggerPaused) around.forget();      // who came meanwhile is noticed afterwards
    chooseAnew = true;                             // all have moved since
    standByPartner();
}
void findObjectivesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!col || !heedsNews() || col->isTrigger) return;
    if (!layerToCheckTargets.has(col->object().layer()) || col->object().transform.isSameOrBelow(AITransform)) return;
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (avoidLoseTrackOfDetectedTargets) return;
        removeEnemy(who);                          // whatever side it is on by now
        return removeNotEnemy(who);
    }
    if (checkTargetsOnTriggerPaused || (paused && !targetDetectionActiveOnPausedAIState)) return;
    if (checkCharacterFaction(who, false)) return addEnemy(who);
    addNotEnemey(who);
    checkPossiblePartner(who);
}
void findObjectivesSystem::checkObject(ref<sceneObject> objectToCheck) { checkTriggerInfo(on<collider>(objectToCheck), true); }
void findObjectivesSystem::setObjectOutOfRange(ref<sceneObject> objectToCheck) { checkTriggerInfo(on<collider>(objectToCheck), false); }
void findObjectivesSystem::forceFovTriggerToDetectAnythingAround() {
    around.forget();
    lookTurns.now();
}
void findObjectivesSystem::setPauseTargetDetectionOnTriggerDuration(float newDuration) {
    detectionPause = newDuration;
    detectionPaused.set();
}

// Friend or foe

bool findObjectivesSystem::checkCharacterFaction(ref<sceneObject> character, bool damageReceived) {
    if (!character || character == AISceneObject) return false;
    if (contains(fullEnemyList, character)) return true;
    if (const auto side = character->get<characterFactionManager>()) return isFoe(side, damageReceived);
    const auto vehicle = applyDamage::getVehicleHUDManager(character);
    if (!vehicle) return false;
    currentVehicleHUDManager = vehicle;
    const auto driver = vehicle->isBeingDriven ? vehicle->getCurrentDriver() : nullptr;
    if (!isFoe(on<characterFactionManager>(driver), damageReceived)) return false;
    addEnemy(driver);
    return targetIsDriving = true;
}
void findObjectivesSystem::sendSignalToRemoveCharacterAsTarget(ref<sceneObject> objectToRemove) {
    removeEnemy(objectToRemove);
    std::erase(fullEnemyList, objectToRemove);
}
void findObjectivesSystem::removeCharacterAsTargetOnSameFaction() { factionManager->removeCharacterAsTargetOnSameFaction(AISceneObject); }

// The list of foes

void findObjectivesSystem::addEnemy(ref<sceneObject> enemyToAdd) {
    if (!enemyToAdd || !heedsNews() || contains(enemies, enemyToAdd)) return;
    const auto foe = applyDamage::wholeOf(enemyToAdd);
    if (const auto known = recordOf(foe)) {
        if (!contains(known->vehicleParts, enemyToAdd)) known->vehicleParts.push_back(enemyToAdd);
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
    chooseAnew = true;
    if (partner && contains(fullEnemyList, partner)) removePartner();
    if (isPlayer(*info)) {
        info->knowsOfIt = true;
        applyDamage::sendCharacterAroundToAdd(foe, AITransform, sendCharacterAroundToAddName);
    }
    if (isFirst && useEventOnAnyTargetDetected) eventOnAnyTargetDetected();
}
bool findObjectivesSystem::isPlayer(const enemyInfo& info) const {
    return addAndRemoveEnemyAroundToDetectedPlayers && info.enemyPlayerController && !info.enemyPlayerController->usedByAI;
}
shared<enemyInfo> findObjectivesSystem::recordOf(const ref<sceneObject>& foe) const {
    const auto place = std::find(enemies.begin(), enemies.end(), foe);
    return place == enemies.end() ? nullptr : enemyInfoList[static_cast<std::size_t>(place - enemies.begin())];
}

void findObjectivesSystem::removeEnemy(ref<sceneObject> enemyToRemove) {
    const auto indexOf = [&](const ref<sceneObject>& who) { return static_cast<std::size_t>(std::find(enemies.begin(), enemies.end(), who) - enemies.begin()); };
    if (const std::size_t i = indexOf(enemyToRemove); i < enemies.size()) return dropEnemy(i);
    const auto root = applyDamage::getCharacterOrVehicle(enemyToRemove);
    const std::size_t i = root ? indexOf(root) : enemies.size();
    if (i == enemies.size()) return;
    enemyInfo& info = *enemyInfoList[i];
    if (info.isCharacter) return;                  // just a part of it has left
    std::erase(info.vehicleParts, enemyToRemove);
    if (info.vehicleParts.empty()) dropEnemy(i);
}
void findObjectivesSystem::dropEnemy(size_t index) {
    const auto info = enemyInfoList[index];
    enemies.erase(enemies.begin() + static_cast<std::ptrdiff_t>(index));
    enemyInfoList.erase(enemyInfoList.begin() + static_cast<std::ptrdiff_t>(index));
    chooseAnew = true;
    factionManager->removeDetectedEnemyFromFaction(info->enemySceneObject);
    if (info->knowsOfIt) applyDamage::sendCharacterAroundToRemove(info->enemySceneObject, AITransform, sendCharacterAroundToRemoveName);    // even if nobody plays him by now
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
