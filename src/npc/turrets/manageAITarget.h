#pragma once
#include "blocks/lookout.h"
#include "blocks/moment.h"
#include "blocks/turns.h"
#include "platform/scene/component.h"

class characterFactionManager;
class characterStateIconSystem;
class checkCollisionType;
class playerController;
class sphereCollider;

/// The senses of a turret: who is around, whom it has spotted, whom it only suspects. It turns the aiming point; the turret goes by
/// what stands here. Hacked, it changes sides.
class manageAITarget : public component {
public:
    float timeToCheckSuspect = 0;              ///< Seconds in sight until a suspect is a foe, or out of sight until it is forgotten.
    ::layerMask layerMask = ::layerMask::all, layerToCheckTargets = ::layerMask::all;
    std::string functionToShoot;
    float extraFieldOfViewRadiusOnSpot = 0;
    bool checkRaycastToViewTarget = true;
    ::layerMask layerToCheckRaycastToViewTarget = ::layerMask::all;
    float visionRange = 90;                    ///< Degrees, from edge to edge.
    float minDistanceToAdquireTarget = 2;      ///< So close it notices who stands behind it …
    bool allowDetectionWhenTooCloseEvenNotVisible = false;     ///< … and who hides.
    bool ignoreVisionRangeActive = false;
    bool forgetsAlarms = false;                ///< After ten seconds; or it notices who is behind it until it has found somebody.
    float checkIfTargetIsPhysicallyVisibleRadius = 0.2f;       ///< The part of the way to the target that may be blocked.
    std::string factionToChangeName = "Friend Turrets";
    std::string surprisedCharacterStateName = "Surprised", wonderingCharacterStateName = "Wondering";
    bool alertFactionOnSpotted = false;
    float alertFactionRadius = 10;
    bool showGizmo = false;
    color gizmoColor = color::red;
    bool useEventsOnSpotted = false;
    event<> eventOnSpotted, eventOnNoTargetsToAttack;  onlyWith(useEventsOnSpotted)

    ref<transform> rayCastPosition;            ///< Turned toward targets.
    ref<sphereCollider> fovTrigger;            ///< How far it looks around; switched off, it is only asked.
    ref<sceneObject> hackDevice;
    ref<checkCollisionType> viewTrigger;       ///< Where suspects come into view, asked like the other; away while somebody is spotted.
    ref<characterFactionManager> factionManager;
    ref<characterStateIconSystem> characterStateIconManager;

    bool onSpotted = false, paused = false, hacking = false, checkingThreat = false;
    bool targetIsCharacter = false, targetIsVehicle = false, threatInfoStored = false, seeingCurrentTarget = false, differentEnemy = false;
    ref<sceneObject> enemyToShoot, posibleThreat, currentObjectDetectedByRaycast;
    ref<transform> placeToShoot;
    std::vector<ref<sceneObject>> enemies, notEnemies, fullEnemyList;      ///< Around; around and harmless; ever met as a foe.

    // Who is around
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void checkPossibleTarget(ref<sceneObject> objectToCheck);
    bool checkCharacterFaction(ref<sceneObject> character, bool damageReceived);   ///< It is a foe.
    void enemyDetected(ref<sceneObject> col);
    void enemyLost(ref<sceneObject> col) { removeEnemy(col); }
    void addEnemy(ref<sceneObject> enemy);
    void removeEnemy(ref<sceneObject> enemy);
    void addNotEnemey(ref<sceneObject> notEnemy);
    void removeNotEnemy(ref<sceneObject> notEnemy);
    void checkCharactersAroundAI();

    // Its foe
    void closestTarget();
    void targetAdquired();
    void lootAtTarget(ref<transform> objective);
    void shootTarget() {}
    bool checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool checkingSuspect);
    void checkEventsOnSpotted(bool state);

    // Suspects and alarms
    bool canCheckSuspect(int suspectLayer) const { return layerToCheckTargets.has(suspectLayer); }
    void checkSuspect(ref<sceneObject> currentSuspect);
    void cancelCheckSuspect(ref<sceneObject> col);
    void resetCheckThreatValues();
    void enemyAlert(ref<sceneObject> target);
    void checkShootOrigin(ref<sceneObject> attacker);
    void setCharacterStateIcon(const std::string& stateName);
    void disableCharacterStateIcon();

    void pauseAI(bool state) { paused = state; }
    void setAIStateToDead() { setEnabled(false); }
    void activateHack() { hacking = true; }
    void setCorrectlyHackedState() { setHackResult(true); }
    void setIncorrectlyHackedState() { setHackResult(false); }
    void setHackResult(bool state);

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void lookAround();
    void turnTo(const ref<sceneObject>& enemy);
    bool mayAcquire();
    void targetsLost();
    void forgetTarget();
    void forgetEnemies();
    void checkCurrentThreat();
    void endCheck();
    bool isTargetVisibleToAI() const;

    lookout around, ahead;
    moment alarmed;
    turns looks{0.1f}, decides{0.1f};
    float originalFOVRadius = 0, timeToCheck = 0, timeWithoutThreatFound = 0;
    bool hackFailed = false, hasBeenAttacked = false, enemyAlertActive = false, targetIsDriving = false;
    ref<sceneObject> previousEnemy;
    ref<transform> placeOfThreat;
    ref<playerController> currentPlayerController;             // the foe's; none for what is no character
};
