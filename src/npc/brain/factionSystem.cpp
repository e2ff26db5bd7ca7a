#include "npc/brain/factionSystem.h"
#include "blocks/getFrom.h"
#include "blocks/named.h"
#include "core/MVX_Utils.h"
#include "npc/brain/characterFactionManager.h"

// Relations

const factionInfo* factionSystem::factionAt(int index) const {
    return index >= 0 && index < static_cast<int>(factionList.size()) ? factionList[index].get() : nullptr;
}

const relationInfo* factionSystem::relationOf(int ownFactionIndex, const std::string& otherFactionName) const {
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    return ownFaction ? firstNamed(ownFaction->relationWithFactions, otherFactionName, &relationInfo::factionName).get() : nullptr;
}

bool factionSystem::isCharacterFriendly(int ownFactionIndex, const std::string& characterToCheckFactionName) {
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    if (ownFaction && ownFaction->Name == characterToCheckFactionName) return true;
    const relationInfo* r = relationOf(ownFactionIndex, characterToCheckFactionName);
    return r && r->relation == relationType::friend_;
}

/// Without a relation a character counts as enemy and as neutral.
bool factionSystem::countsAs(relationType wanted, int ownFactionIndex, const std::string& otherFactionName) const {
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    if (!ownFaction || ownFaction->Name == otherFactionName) return false;
    const relationInfo* r = relationOf(ownFactionIndex, otherFactionName);
    return !r || r->relation == wanted;
}

bool factionSystem::isCharacterEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName) {
    return countsAs(relationType::enemy, ownFactionIndex, characterToCheckFactionName);
}

bool factionSystem::isCharacterNeutral(int ownFactionIndex, const std::string& characterToCheckFactionName) {
    return countsAs(relationType::neutral, ownFactionIndex, characterToCheckFactionName);
}

bool factionSystem::isAttackerEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName,
        bool checkForFriendlyFactionAttackers, bool changeFactionRelationWithFriendlyAttackers) {
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    if (!ownFaction) return false;
    if (ownFaction->Name == characterToCheckFactionName) return ownFaction->friendlyFireTurnIntoEnemies;
    if (isCharacterEnemy(ownFactionIndex, characterToCheckFactionName)) return true;
    if (!checkForFriendlyFactionAttackers || !ownFaction->turnToEnemyIfAttack) return false;
    if (changeFactionRelationWithFriendlyAttackers && ownFaction->turnFactionToEnemy)
        changeFactionRelation(ownFactionIndex, characterToCheckFactionName, relationType::enemy);
    return true;
}

/// One-sided: the other faction's relation stays.
void factionSystem::changeFactionRelation(int ownFactionIndex, const std::string& otherFactionName, relationType newRelation) {
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    if (!ownFaction) return;
    for (const auto& r : ownFaction->relationWithFactions)
        if (r->factionName == otherFactionName) r->relation = newRelation;
    for (const auto& member : activeMembersOf(ownFactionIndex))
        if (member) member->checkCharactersAround();
}

// Members

/// A copy: the calls may change the list. Inactive members are left out.
std::vector<ref<characterFactionManager>> factionSystem::activeMembersOf(int ownFactionIndex) {
    std::erase_if(characterFactionManagerList, [](const auto& member) { return !member; });
    const factionInfo* ownFaction = factionAt(ownFactionIndex);
    if (!ownFaction) return {};
    std::vector<ref<characterFactionManager>> members = characterFactionManagerList;
    std::erase_if(members,
            [&](const auto& member) { return member->factionName != ownFaction->Name || !member->object().isActiveInScene(); });
    return members;
}

void factionSystem::removeEnemiesFromNewFriendFaction(int ownFactionIndex) {
    for (const auto& member : activeMembersOf(ownFactionIndex))
        if (member) MVX_Utils::removeEnemiesFromNewFriendFaction(member->characterTransform);
}

void factionSystem::removeEnemiesFromCharacter(int ownFactionIndex, ref<transform> characterTransform) {
    const auto members = activeMembersOf(ownFactionIndex);
    if (std::any_of(members.begin(), members.end(), [&](const auto& member) { return member->characterTransform == characterTransform; }))
        MVX_Utils::removeEnemiesFromNewFriendFaction(characterTransform);
}

bool factionSystem::checkIfCharacterBelongsToFaction(const std::string& factionName, ref<sceneObject> character) {
    const auto member = getFrom<characterFactionManager>(character);
    return member && member->factionName == factionName;
}

void factionSystem::alertFactionOnSpotted(int ownFactionIndex, float alertCloseFactionRadius, ref<sceneObject> target,
        vector3 alertPosition) {
    for (const auto& member : activeMembersOf(ownFactionIndex))
        if (member && distance(member->object().transform.position(), alertPosition) <= alertCloseFactionRadius)
            member->alertFaction(target);
}

void factionSystem::removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck, int ownFactionIndex) {
    for (const auto& member : activeMembersOf(ownFactionIndex))
        if (member) member->sendSignalToRemoveCharacterAsTargetOnSameFaction(characterToCheck);
}

void factionSystem::addCharacterToList(ref<characterFactionManager> character) { characterFactionManagerList.push_back(character); }

void factionSystem::removeCharacterToList(ref<characterFactionManager> character) {
    const auto first = std::find(characterFactionManagerList.begin(), characterFactionManagerList.end(), character);
    if (first != characterFactionManagerList.end()) characterFactionManagerList.erase(first);
}

// Who is detected, by how many

bool factionSystem::isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck) {
    return characterToCheck && detectorCounts.contains(characterToCheck);
}

void factionSystem::addDetection(const ref<sceneObject>& enemy) { ++detectorCounts[enemy]; }

void factionSystem::removeDetection(const ref<sceneObject>& enemy) {
    const auto found = detectorCounts.find(enemy);
    if (found != detectorCounts.end() && --found->second == 0) detectorCounts.erase(found);
}

// The list of factions

int factionSystem::getFactionIndex(const std::string& factionName) const { return indexNamed(factionList, factionName); }

bool factionSystem::checkIfFactionExistsInStringList(const std::string& factionName) const {
    return std::find(factionStringList.begin(), factionStringList.end(), factionName) != factionStringList.end();
}

bool factionSystem::factionContainsRelation(int factionIndex, const std::string& otherFactionName) const {
    const factionInfo* ownFaction = factionAt(factionIndex);
    return ownFaction && (ownFaction->Name == otherFactionName || relationOf(factionIndex, otherFactionName));
}

void factionSystem::getFactionStringList() {
    factionStringList.clear();
    for (const auto& faction : factionList) factionStringList.push_back(faction->Name);
}

void factionSystem::addFaction() { factionList.push_back(std::make_shared<factionInfo>(factionInfo{"New Faction"})); }

void factionSystem::removeFaction(int factionIndex) {
    if (factionAt(factionIndex)) factionList.erase(factionList.begin() + factionIndex);
}

void factionSystem::dataLoaded() { updateFactionsList(); }

void factionSystem::updateFactionsList() {
    getFactionStringList();
    for (const auto& faction : factionList) {
        auto& relations = faction->relationWithFactions;
        std::erase_if(relations, [&](const auto& r) { return !checkIfFactionExistsInStringList(r->factionName); });
        for (const auto& r : relations) r->factionIndex = getFactionIndex(r->factionName);
        for (const std::string& other : factionStringList)
            if (other != faction->Name && !firstNamed(relations, other, &relationInfo::factionName))
                relations.push_back(std::make_shared<relationInfo>(relationInfo{other, getFactionIndex(other)}));
    }
}
