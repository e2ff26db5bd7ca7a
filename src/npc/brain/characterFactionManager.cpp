#include "npc/brain/characterFactionManager.h"
#include "blocks/named.h"
#include "core/MVX_Utils.h"
#include "npc/brain/factionSystem.h"

// Membership

/// It may be called, or hit, before its start.
void characterFactionManager::allCreated() { addCharacterFromFaction(); }

/// The `factionSystem` may have been created later.
void characterFactionManager::start() {
    if (!factionManager) addCharacterFromFaction();
}

void characterFactionManager::getFactionManager() {
    if (std::exchange(factionManagerAssigned, true)) return;
    if (!factionManager) factionManager = MVX_Utils::findOrCreateManager<factionSystem>(mainManagerName);
    // data says the name only
    if (factionManager && factionManager->checkIfFactionExists(factionName)) factionIndex = factionManager->getFactionIndex(factionName);
}

void characterFactionManager::getFactionList() {
    getFactionManager();
    if (!factionManager) return;
    factionManager->getFactionStringList();
    factionStringList = factionManager->factionStringList;
}

void characterFactionManager::getFactionListFromEditor() {
    factionManagerAssigned = false;
    getFactionList();
}

void characterFactionManager::addCharacterFromFaction() {
    factionManagerAssigned = false;
    getFactionManager();
    characterTransform = &object().transform;
    if (factionManager) factionManager->addCharacterToList(this);
}

/// After a change of faction it may be listed more than once.
void characterFactionManager::removeCharacterDeadFromFaction() {
    clearDetectedEnemyFromFaction();
    if (factionManager) std::erase(factionManager->characterFactionManagerList, ref<characterFactionManager>(this));
}

void characterFactionManager::switchedOff() { clearDetectedEnemyFromFaction(); }

void characterFactionManager::changeCharacterToFaction(const std::string& factionToChange) {
    getFactionManager();
    const int index = factionManager ? lastIndexNamed(factionManager->factionList, factionToChange) : -1;
    if (index < 0) return;
    factionIndex = index;
    factionName = factionToChange;
}

void characterFactionManager::changeCharacterToFactionFromEditor(const std::string& factionToChange) {
    getFactionListFromEditor();
    changeCharacterToFaction(factionToChange);
}

void characterFactionManager::changeCharacterToFactionAndCleanTargetListIngame(const std::string& factionToChange) {
    changeCharacterToFaction(factionToChange);
    if (!factionManager || !factionManager->checkIfFactionExists(factionToChange)) return;
    addCharacterFromFaction();
    for (const auto& member : std::vector(factionManager->characterFactionManagerList))  // everybody judges him anew
        if (member) member->sendSignalToRemoveCharacterAsTargetOnSameFaction(&object());
    factionManager->removeEnemiesFromCharacter(factionIndex, characterTransform);
}

// Friend or foe

bool characterFactionManager::isCharacterFriendly(const std::string& characterToCheckFactionName) {
    return factionManager && factionManager->isCharacterFriendly(factionIndex, characterToCheckFactionName);
}

bool characterFactionManager::isCharacterEnemy(const std::string& characterToCheckFactionName) {
    return factionManager && factionManager->isCharacterEnemy(factionIndex, characterToCheckFactionName);
}

bool characterFactionManager::isCharacterNeutral(const std::string& characterToCheckFactionName) {
    return factionManager && factionManager->isCharacterNeutral(factionIndex, characterToCheckFactionName);
}

bool characterFactionManager::isAttackerEnemy(const std::string& characterToCheckFactionName) {
    return factionManager
            && factionManager->isAttackerEnemy(factionIndex, characterToCheckFactionName, checkForFriendlyFactionAttackers,
                    changeFactionRelationWithFriendlyAttackers);
}

bool characterFactionManager::checkIfCharacterBelongsToFaction(const std::string& factionToCheck, ref<sceneObject> character) {
    return factionManager && factionManager->checkIfCharacterBelongsToFaction(factionToCheck, character);
}

bool characterFactionManager::isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck) {
    return factionManager && factionManager->isCharacterDetectedAsEnemyByOtherFaction(characterToCheck);
}

void characterFactionManager::changeFactionRelation(const std::string& otherFactionName, relationType newRelation) {
    getFactionManager();
    if (factionManager) factionManager->changeFactionRelation(factionIndex, otherFactionName, newRelation);
}

void characterFactionManager::changeRelationAndTargets(const std::string& otherFactionName, relationType newRelation) {
    changeFactionRelation(otherFactionName, newRelation);
    if (factionManager) factionManager->removeEnemiesFromNewFriendFaction(factionIndex);
}

void characterFactionManager::setFriendRelationWithFactionByName(const std::string& otherFactionName) {
    changeRelationAndTargets(otherFactionName, relationType::friend_);
}

void characterFactionManager::setEnemyRelationWithFactionByName(const std::string& otherFactionName) {
    changeRelationAndTargets(otherFactionName, relationType::enemy);
}

void characterFactionManager::setNeutralRelationWithFactionByName(const std::string& otherFactionName) {
    changeRelationAndTargets(otherFactionName, relationType::neutral);
}

// Foes that it has noticed

void characterFactionManager::addDetectedEnemyFromFaction(ref<sceneObject> enemy) {
    if (!enemy || std::find(currentDetectedEnemyList.begin(), currentDetectedEnemyList.end(), enemy) != currentDetectedEnemyList.end())
        return;
    getFactionManager();
    currentDetectedEnemyList.push_back(enemy);
    if (factionManager) factionManager->addDetection(enemy);
}

void characterFactionManager::removeDetectedEnemyFromFaction(ref<sceneObject> enemy) {
    if (std::erase(currentDetectedEnemyList, enemy) && factionManager) factionManager->removeDetection(enemy);
}

void characterFactionManager::clearDetectedEnemyFromFaction() {
    for (const auto& enemy : std::exchange(currentDetectedEnemyList, {}))
        if (factionManager) factionManager->removeDetection(enemy);
}

// Alerts from others, passed on to its brain

void characterFactionManager::alertFactionOnSpotted(float alertCloseFactionRadius, ref<sceneObject> target, vector3 alertPosition) {
    if (factionManager) factionManager->alertFactionOnSpotted(factionIndex, alertCloseFactionRadius, target, alertPosition);
}

void characterFactionManager::removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck) {
    if (factionManager) factionManager->removeCharacterAsTargetOnSameFaction(characterToCheck, factionIndex);
}

void characterFactionManager::alertFaction(ref<sceneObject> target) { object().send("enemyAlert", target); }

void characterFactionManager::checkCharactersAround() { object().send("checkCharactersAroundAI"); }

void characterFactionManager::sendSignalToRemoveCharacterAsTargetOnSameFaction(ref<sceneObject> targetToRemove) {
    object().send("sendSignalToRemoveCharacterAsTarget", targetToRemove);
}
