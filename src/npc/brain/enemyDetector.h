#pragma once
#include "platform/math/math.h"
#include "platform/scene/component.h"

class characterFactionManager;
class sphereCollider;

/// Base of the brains of characters and turrets: detects enemies.
class enemyDetector : public component {
public:
    ::layerMask layerMask = ::layerMask::all, layerToCheckTargets = ::layerMask::all;
    float extraFieldOfViewRadiusOnSpot = 0;
    float visionRange = 90;                                 ///< Degrees, from edge to edge.
    float minDistanceToAdquireTarget = 2;                   ///< Within this it notices who stands behind it …
    bool allowDetectionWhenTooCloseEvenNotVisible = false;  ///< … and who hides.
    bool ignoreVisionRangeActive = false;
    bool checkRaycastToViewTarget = true;
    ::layerMask layerToCheckRaycastToViewTarget = ::layerMask::all;
    float timeToCheckSuspect = 0;  ///< Seconds in sight until a suspect is a foe, or out of sight until it is forgotten.
    std::string surprisedCharacterStateName = "Surprised", wonderingCharacterStateName = "Wondering";
    bool alertFactionOnSpotted = false;
    float alertFactionRadius = 10;
    bool showGizmo = false;
    color gizmoColor = color::red;
    ref<transform> rayCastPosition;  ///< The head, from which it sees; it turns toward what it looks at.
    ref<sphereCollider> fovTrigger;  ///< How far it notices anybody; polled, never enabled.
    ref<characterFactionManager> factionManager;

    std::vector<ref<sceneObject>> enemies, notEnemies, fullEnemyList;  ///< Nearby enemies; nearby others; all enemies so far.
    bool onSpotted = false, paused = false;
    bool targetIsCharacter = false, targetIsVehicle = false, seeingCurrentTarget = false, threatInfoStored = false;
    ref<sceneObject> posibleThreat;
    ref<transform> placeToShoot;

    virtual bool checkCharacterFaction(ref<sceneObject> character, bool damageReceived) = 0;  ///< True: an enemy.
    virtual void addEnemy(ref<sceneObject> enemy) = 0;
    virtual void removeEnemy(ref<sceneObject> enemy) = 0;
    virtual void resetAITargets() = 0;  ///< It forgets everybody, and detects them anew.

    void enemyDetected(ref<sceneObject> character) {
        if (checkCharacterFaction(character, false)) addEnemy(character);
    }

    void enemyLost(ref<sceneObject> enemy) { removeEnemy(enemy); }

    void sendSignalToRemoveCharacterAsTarget(ref<sceneObject> objectToRemove);

    void addNotEnemey(ref<sceneObject> notEnemy);

    void removeNotEnemy(ref<sceneObject> notEnemy) { std::erase(notEnemies, notEnemy); }

    void checkCharactersAroundAI() {
        for (const auto& character : std::vector(notEnemies)) enemyDetected(character);
    }

    bool canCheckSuspect(int suspectLayer) const { return layerToCheckTargets.has(suspectLayer); }

protected:
    bool isRemembered(const ref<sceneObject>& character) const;
    void remember(const ref<sceneObject>& enemy);
    bool isEnemy(const ref<characterFactionManager>& faction, bool damageReceived) const;
};
