#pragma once
#include "platform/scene/component.h"
#include <unordered_map>

class characterFactionManager;

enum class relationType { friend_, enemy, neutral };

/// How one faction stands to another.
struct relationInfo {
    std::string factionName;
    int factionIndex = 0;
    relationType relation = relationType::friend_;  ///< One-sided: the other faction has its own.
};

struct factionInfo {
    std::string Name;
    bool turnToEnemyIfAttack = false, turnFactionToEnemy = false, friendlyFireTurnIntoEnemies = false;
    std::vector<shared<relationInfo>> relationWithFactions;
};

/// The relations between factions; one a scene.
class factionSystem : public component {
public:
    std::vector<shared<factionInfo>> factionList;
    std::vector<std::string> factionStringList;
    std::vector<ref<characterFactionManager>> characterFactionManagerList;  ///< All alive.

    bool isCharacterFriendly(int ownFactionIndex, const std::string& characterToCheckFactionName);
    bool isCharacterEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName);
    bool isCharacterNeutral(int ownFactionIndex, const std::string& characterToCheckFactionName);
    bool isAttackerEnemy(int ownFactionIndex, const std::string& characterToCheckFactionName, bool checkForFriendlyFactionAttackers,
            bool changeFactionRelationWithFriendlyAttackers);
    void changeFactionRelation(int ownFactionIndex, const std::string& otherFactionName, relationType newRelation);
    void removeEnemiesFromNewFriendFaction(int ownFactionIndex);
    void removeEnemiesFromCharacter(int ownFactionIndex, ref<transform> characterTransform);
    bool checkIfCharacterBelongsToFaction(const std::string& factionName, ref<sceneObject> character);
    bool isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck);  ///< Cheap: detections are counted.
    void alertFactionOnSpotted(int ownFactionIndex, float alertCloseFactionRadius, ref<sceneObject> target, vector3 alertPosition);
    void removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck, int ownFactionIndex);
    void addCharacterToList(ref<characterFactionManager> character);
    void removeCharacterToList(ref<characterFactionManager> character);
    int getFactionIndex(const std::string& factionName) const;

    bool checkIfFactionExists(const std::string& factionName) const { return getFactionIndex(factionName) >= 0; }

    bool checkIfFactionExistsInStringList(const std::string& factionName) const;
    bool factionContainsRelation(int factionIndex, const std::string& otherFactionName) const;
    void getFactionStringList();
    void addFaction();
    void removeFaction(int factionIndex);
    void updateFactionsList();  ///< Factions that aren't listed are friends.

protected:
    void dataLoaded() override;

private:
    friend class characterFactionManager;
    const factionInfo* factionAt(int index) const;
    const relationInfo* relationOf(int ownFactionIndex, const std::string& otherFactionName) const;
    bool countsAs(relationType wanted, int ownFactionIndex, const std::string& otherFactionName) const;
    std::vector<ref<characterFactionManager>> activeMembersOf(int ownFactionIndex);
    void addDetection(const ref<sceneObject>& enemy);
    void removeDetection(const ref<sceneObject>& enemy);
    std::unordered_map<ref<sceneObject>, int> detectorCounts;  // by how many members
};
