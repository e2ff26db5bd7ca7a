// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/factionSystem.h"

// Gives the faction classes bodies that decide nothing: queries answer false or 0, and commands
// leave every relation, list and target as it was. The two classes don't call each other here, so
// a call on characterFactionManager ends in its own body and doesn't reach factionSystem. No
// member state is read or written, so the order of calls has no effect. A real body and its line
// here can't both stay, because a non-inline member function may have just one definition in a
// program.
bool factionSystem::isCharacterFriendly(int ownFactionIndex, const std::string& characterToCheckFactionName) { return {}; }
bool factionSystem::isCharacterEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName) { return {}; }
bool factionSystem::isCharacterNeutral(int ownFactionIndex, const std::string& characterToCheckFactionName) { return {}; }
// Friendly, enemy and neutral are all false for the same pair, so a caller can't infer one
// relation from the other two being false. The flags aren't looked at: even with
// changeFactionRelationWithFriendlyAttackers true, the relation stays as it was.
bool factionSystem::isAttackerEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName, bool checkForFriendlyFactionAttackers, bool changeFactionRelationWithFriendlyAttackers) { return {}; }
void factionSystem::changeFactionRelation(int ownFactionIndex, const std::string& otherFactionName, relationType newRelation) {}
void factionSystem::removeEnemiesFromNewFriendFaction(int ownFactionIndex) {}
void factionSystem::removeEnemiesFromCharacter(int ownFactionIndex, ref<transform> characterTransform) {}
bool factionSystem::checkIfCharacterBelongsToFaction(const std::string& factionName, ref<sceneObject> character) { return {}; }
bool factionSystem::isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck) { return {}; }
void factionSystem::alertFactionOnSpotted(int ownFactionIndex, float alertCloseFactionRadius, ref<sceneObject> target, vector3 alertPosition) {}
void factionSystem::removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck, int ownFactionIndex) {}
void factionSystem::addCharacterToList(ref<characterFactionManager> character) {}
void factionSystem::removeCharacterToList(ref<characterFactionManager> character) {}
// The empty braces make an int of 0, so every name maps to index 0. The result alone can't tell an
// unknown name from the first entry.
int factionSystem::getFactionIndex(const std::string& factionName) const { return {}; }
bool factionSystem::checkIfFactionExistsInStringList(const std::string& factionName) const { return {}; }
bool factionSystem::factionContainsRelation(int factionIndex, const std::string& otherFactionName) const { return {}; }
void factionSystem::getFactionStringList() {}
bool characterFactionManager::isCharacterFriendly(const std::string& characterToCheckFactionName) { return {}; }
bool characterFactionManager::isCharacterEnemy(const std::string& characterToCheckFactionName) { return {}; }
bool characterFactionManager::isCharacterNeutral(const std::string& characterToCheckFactionName) { return {}; }
// Takes only the name; the own index and the two flags that factionSystem::isAttackerEnemy wants
// have no counterpart in this signature.
bool characterFactionManager::isAttackerEnemy(const std::string& characterToCheckFactionName) { return {}; }
bool characterFactionManager::checkIfCharacterBelongsToFaction(const std::string& factionToCheck, ref<sceneObject> character) { return {}; }
bool characterFactionManager::isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck) { return {}; }
void characterFactionManager::getFactionManager() {}
void characterFactionManager::addCharacterFromFaction() {}
void characterFactionManager::removeCharacterDeadFromFaction() {}
void characterFactionManager::changeCharacterToFaction(const std::string& factionToChange) {}
void characterFactionManager::changeCharacterToFactionAndCleanTargetListIngame(const std::string& factionToChange) {}
// Keeps no record of the enemy: after this call isCharacterDetectedAsEnemyByOtherFaction still
// answers false for the same object, and the remove and clear calls have nothing to undo.
void characterFactionManager::addDetectedEnemyFromFaction(ref<sceneObject> enemy) {}
void characterFactionManager::removeDetectedEnemyFromFaction(ref<sceneObject> enemy) {}
void characterFactionManager::clearDetectedEnemyFromFaction() {}
void characterFactionManager::alertFactionOnSpotted(float alertCloseFactionRadius, ref<sceneObject> target, vector3 alertPosition) {}
void characterFactionManager::alertFaction(ref<sceneObject> target) {}
void characterFactionManager::checkCharactersAround() {}
void characterFactionManager::removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck) {}
void characterFactionManager::sendSignalToRemoveCharacterAsTargetOnSameFaction(ref<sceneObject> targetToRemove) {}
void characterFactionManager::changeFactionRelation(const std::string& otherFactionName, relationType newRelation) {}
void characterFactionManager::setFriendRelationWithFactionByName(const std::string& otherFactionName) {}
void characterFactionManager::setEnemyRelationWithFactionByName(const std::string& otherFactionName) {}
void characterFactionManager::setNeutralRelationWithFactionByName(const std::string& otherFactionName) {}
void characterFactionManager::start() {}
void characterFactionManager::switchedOff() {}
