#pragma once
#include "blocks/intervalTimer.h"
#include "blocks/overlapTracker.h"
#include "blocks/timestamp.h"
#include "npc/brain/enemyDetector.h"

class characterStateIconSystem;
class checkCollisionType;
class playerController;

/// A turret's detection: nearby characters, targets and suspects. It turns the `rayCastPosition`; the turret reads
/// the results. Hacked, it changes its faction.
class manageAITarget : public enemyDetector {
public:
    std::string functionToShoot;
    bool forgetsAlarms = false;  ///< An alert ends after ten seconds; otherwise with the next target. Alerted it sees all around.
    float checkIfTargetIsPhysicallyVisibleRadius = 0.2f;  ///< The part of the way to the target that may be blocked.
    std::string factionToChangeName = "Friend Turrets";
    bool useEventsOnSpotted = false;
    onlyWith(useEventsOnSpotted) event<> eventOnSpotted, eventOnNoTargetsToAttack;

    ref<sceneObject> hackDevice;
    ref<checkCollisionType> viewTrigger;  ///< The zone for suspects, polled like `fovTrigger`; inactive while a target is spotted.
    ref<characterStateIconSystem> characterStateIconManager;

    bool hacking = false, checkingThreat = false, differentEnemy = false;
    ref<sceneObject> enemyToShoot, currentObjectDetectedByRaycast;

    // Who is around
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void checkPossibleTarget(ref<sceneObject> objectToCheck);
    bool checkCharacterFaction(ref<sceneObject> character, bool damageReceived) override;
    void addEnemy(ref<sceneObject> enemy) override;
    void removeEnemy(ref<sceneObject> enemy) override;
    void resetAITargets() override;

    // Its target
    void closestTarget();
    void targetAdquired();
    void lootAtTarget(ref<transform> objective);

    void shootTarget() {}

    bool checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool checkingSuspect);
    void checkEventsOnSpotted(bool state);

    // Suspects and alarms
    void checkSuspect(ref<sceneObject> currentSuspect);
    void cancelCheckSuspect(ref<sceneObject> suspect);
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

    void setHackResult(bool succeeded);

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void updateDetection();
    void forgetDistantEnemies();
    void setTarget(const ref<sceneObject>& enemy);
    bool trySpotTarget();
    void loseTarget();
    void clearTarget();
    void clearDetectedCharacters();
    void checkCurrentThreat();
    void dropSuspect();
    bool isTargetVisibleToAI() const;

    overlapTracker nearbyColliders, viewTriggerColliders;
    timestamp alarmedAt, enemyAddedAt;
    intervalTimer detectionTimer{0.1f}, retargetTimer{0.1f};
    float originalFOVRadius = 0, timeToCheck = 0, timeWithoutThreatFound = 0;
    bool hackFailed = false, hasBeenAttacked = false, enemyAlertActive = false, targetIsDriving = false;
    ref<sceneObject> previousEnemy;
    ref<transform> threatAimPoint;
    ref<playerController> currentPlayerController;  // the target's; none if it isn't a character
};
