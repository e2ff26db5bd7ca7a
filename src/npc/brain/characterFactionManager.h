#pragma once
#include "platform/scene/component.h"

class factionSystem;
enum class relationType;

/// Which side a character is on, and which foes it has noticed.
class characterFactionManager : public component {
public:
    std::string factionName;
    int factionIndex = 0;
    bool checkForFriendlyFactionAttackers = true, changeFactionRelationWithFriendlyAttackers = true;
    std::vector<ref<sceneObject>> currentDetectedEnemyList;  ///< By `…DetectedEnemyFromFaction` only: `factionSystem` counts them.
    ref<transform> characterTransform;
    std::vector<std::string> factionStringList;
    ref<factionSystem> factionManager;
    bool factionManagerAssigned = false;
    std::string mainManagerName = "Faction System";

    bool isCharacterFriendly(const std::string& characterToCheckFactionName);
    bool isCharacterEnemy(const std::string& characterToCheckFactionName);
    bool isCharacterNeutral(const std::string& characterToCheckFactionName);
    bool isAttackerEnemy(const std::string& characterToCheckFactionName);
    bool checkIfCharacterBelongsToFaction(const std::string& factionToCheck, ref<sceneObject> character);
    bool isCharacterDetectedAsEnemyByOtherFaction(ref<sceneObject> characterToCheck);

    const std::string& getFactionName() const { return factionName; }

    ref<transform> getCharacterTransform() const { return characterTransform; }

    const std::vector<std::string>& getFactionStringList() const { return factionStringList; }

    void getFactionManager();
    void getFactionList();  ///< Reads the names of the scene's factions.
    void getFactionListFromEditor();
    void addCharacterFromFaction();
    void removeCharacterDeadFromFaction();
    void changeCharacterToFaction(const std::string& factionToChange);
    void changeCharacterToFactionFromEditor(const std::string& factionToChange);
    void changeCharacterToFactionAndCleanTargetListIngame(const std::string& factionToChange);

    void addDetectedEnemyFromFaction(ref<sceneObject> enemy);
    void removeDetectedEnemyFromFaction(ref<sceneObject> enemy);
    void clearDetectedEnemyFromFaction();

    void alertFactionOnSpotted(float alertCloseFactionRadius, ref<sceneObject> target, vector3 alertPosition);
    void alertFaction(ref<sceneObject> target);
    void checkCharactersAround();
    void removeCharacterAsTargetOnSameFaction(ref<sceneObject> characterToCheck);
    void sendSignalToRemoveCharacterAsTargetOnSameFaction(ref<sceneObject> targetToRemove);

    void changeFactionRelation(const std::string& otherFactionName, relationType newRelation);
    void setFriendRelationWithFactionByName(const std::string& otherFactionName);
    void setEnemyRelationWithFactionByName(const std::string& otherFactionName);
    void setNeutralRelationWithFactionByName(const std::string& otherFactionName);

protected:
    void allCreated() override;
    void start() override;
    void switchedOff() override;

private:
    void changeRelationAndTargets(const std::string& otherFactionName, relationType newRelation);  // and re-evaluates all enemies
};
