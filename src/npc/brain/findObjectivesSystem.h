#pragma once
#include "blocks/intervalTimer.h"
#include "blocks/overlapTracker.h"
#include "blocks/timestamp.h"
#include "npc/brain/enemyDetector.h"
#include "npc/brain/findObjectivesSystemSettings.h"
#include "platform/physics/queries.h"
#include "platform/scene/sceneObject.h"

class collider;
class vehicleHUDManager;

/// The brain of an NPC. It looks around, picks an enemy, a noise or a partner, sends `AINavMesh` there and leaves
/// the fight to its `AIBehaviorInfo`. Raycasts are spread over frames; in between the last results count.
class findObjectivesSystem : public enemyDetector,
                             public brainSightSettings,
                             public brainAttackSettings,
                             public brainSuspicionSettings,
                             public brainOffDutySettings {
public:
    // Whom it knows
    std::vector<shared<enemyInfo>> enemyInfoList;  ///< Parallel to `enemies`.
    // Its foe
    ref<sceneObject> targetToAttack, previousEnemy;
    ref<transform> currentEnemyTransform;
    shared<enemyInfo> currentEnemyInfo;
    vector3 currentEnemyPosition;
    ref<playerController> currentPlayerController;  ///< The enemy's; none if it isn't a character.
    ref<vehicleHUDManager> currentVehicleToAttack, currentVehicleHUDManager;
    bool currentEnemyInfoStored = false, targetIsOtherType = false, targetIsDriving = false;
    bool AICanSeeCurrentTarget = false, AICanDetectCurrentTarget = false;
    // How it is
    bool runningAway = false, AIDead = false;
    bool hasBeenAttacked = false, enemyAlertActive = false;
    bool searchingWeapon = false;  ///< For a pickup: only then it takes any.
    bool checkTargetsOnTriggerPaused = false, targetDetectionActiveOnPausedAIState = false;
    bool checkingIfCanMoveAfterGettingUp = false, gettingUpActive = false;
    float originalFOVRadius = 0, currentFovRadius = 0, speedMultiplier = 1;
    ref<transform> AIParent, AITransform, emptyTargetPositionTransform;
    // How it fights
    ref<AIBehaviorInfo> currentAIBehavior;
    float currentPathDistanceToTarget = 0, currentDistanceToTarget = 0, distanceDifference = 0, currentAngleWithTarget = 0;
    bool attackTargetDirectly = false, targetIsVisible = false, canUseAttackActive = false, insideMinDistanceToAttack = false,
         minRangeToActivateAttackBehaviorActive = false;
    bool aimingPower = false, lookingAtTargetPosition = false, currentMeleeWeaponAtDistance = false, randomWalkPositionActive = false;
    bool strafeCurrentlyActive = false, strafeModeOnControllerActiveState = false;
    float targetRadius = 0;  ///< A vehicle's radius, subtracted from the distance.
    // What it suspects
    bool checkingThreatVisible = false, checkingThreatNotVisible = false, seeingCurrentThreath = false;
    float timeToCheckThreat = 0, timeWithoutThreatFound = 0;
    bool checkingNoiseActive = false;
    float currentTimeCheckingNoise = 0;
    // Off duty
    ref<sceneObject> partner;
    bool partnerFound = false, characterOnVehicle = false;
    ref<playerController> playerControllerPartner;
    ref<sceneObject> currentVehicle;
    bool wanderStateActive = false, wanderStatePaused = false, waitingToCalculateNextWanderPosition = false,
         checkingIfWanderPositionReached = false;
    shared<wanderingInfo> currentWanderingInfo;
    bool returningToPositionActive = false, adjustRotationOnReturnToPositionActive = false, checkIfReturnCompleteActive = false;
    ref<transform> currentPositionToReturn;

    // Who is around
    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void checkObject(ref<sceneObject> objectToCheck);
    void setObjectOutOfRange(ref<sceneObject> objectToCheck);
    void forceFovTriggerToDetectAnythingAround();
    bool checkCharacterFaction(ref<sceneObject> character, bool damageReceived) override;
    void addEnemy(ref<sceneObject> enemyToAdd) override;
    void removeEnemy(ref<sceneObject> enemyToRemove) override;
    void removeCharacterAsTargetOnSameFaction();

    void clearFullEnemiesList() { fullEnemyList.clear(); }

    void searchEnemiesAround();
    void resetAITargets() override;

    // The foe
    void closestTarget();
    void targetAdquired();
    void removeTargetInfo();
    void checkEventOnSpottedStateChange();
    void resumeRegularActivity();
    void checkResumeRegularActivity();

    void stopResumeRegularActivityRoutine() { resumeRoutine.stop(); }

    void enableViewTrigger();

    void stopEnableViewTriggerRoutine() { viewTriggerRoutine.stop(); }

    bool checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool isOtherTarget);

    ref<sceneObject> getCurrentTargetToAttack() const { return targetToAttack; }

    bool isOnSpotted() const { return onSpotted; }

    float getDistanceToTarget() const;  ///< -1 without one.

    bool isAIPaused() const { return paused; }

    void setCheckTargetsOnTriggerPausedState(bool state) { checkTargetsOnTriggerPaused = state; }

    void setPauseTargetDetectionOnTriggerDuration(float newDuration);

    void setTargetDetectionActiveOnPausedAIState(bool state) { targetDetectionActiveOnPausedAIState = state; }

    void setIgnoreVisionRangeActiveState(bool state) { ignoreVisionRangeActive = state; }

    // The attack
    void setWeaponsAttackMode() { setAttackType(AIAttackType::weapons); }

    void setCloseCombatAttackMode() { setAttackType(AIAttackType::closeCombat); }

    void setPowersAttackMode() { setAttackType(AIAttackType::powers); }

    void setMeleeAttackMode() { setAttackType(AIAttackType::melee); }

    void disableAttackMode();
    void setMeleeAttackModeAtDistanceState(bool state);

    void setNewMinDistanceToCloseCombat(float newValue) { minDistanceToCloseCombat = newValue; }

    void setNewMinDistanceToMelee(float newValue) { minDistanceToMelee = newValue; }

    void setAttackMode(bool ignoresDistance, bool targetCurrentlyVisible);
    bool checkIfMinimumAngleToAttack();

    void lookAtCurrentPlaceToShoot() { lootAtTarget(placeToShoot); }

    void lootAtTarget(ref<transform> objective);
    void lootAtDirection(vector3 direction);
    void resetLookAtDirection();
    /// 0: back to the enemy. `friendInWayOffset`: offset of somebody in the way.
    void setRandomWalkPositionState(float newRandomWalkRadius, vector3 friendInWayOffset = {});
    float getRemainingDistanceToTarget() const;
    void startAimPower();
    void stopAimPower();
    void startShootPower();
    void holdShootPower();
    void stopShootPower();
    void updateFireWeaponsBehavior();
    void updateCloseCombatBehavior();
    void updateMeleeBehavior();
    void updateFireWeaponsAttack();
    void updateCloseCombatAttack();
    void updateMeleeAttack();
    void updateFireWeaponsInsideMinRange();
    void updateCloseCombatInsideMinRange();
    void updateMeleeInsideMinRange();
    void resetAttackState();
    void resetBehaviorStates();
    void dropWeapon();
    void updateWeaponsAvailableValue();
    void pauseAction(bool state);

    void setSearchigWeaponState(bool state) { searchingWeapon = state; }

    bool isSearchingWeapon() const { return searchingWeapon; }

    void setStrafeModeActive(bool state) { strafeModeActive = state; }

    void updateStrafeModeActiveState() {}

    void setExtraMinDistanceState(bool state, float extraDistance) { targetRadius = state ? extraDistance : 0; }

    // Suspects, noises, alarms
    void checkSuspect(ref<sceneObject> currentSuspect);
    void cancelCheckSuspect(ref<sceneObject> currentSuspect);
    void checkCurrentThreat();
    void resetCheckThreatValues();
    void checkNoisePosition(vector3 noisePosition, float noiseDecibels);
    void checkIfResumeAfterCheckingNoise();
    void resetCheckingNoiseState();
    void enemyAlert(ref<sceneObject> target);
    void checkShootOrigin(ref<sceneObject> attacker);
    void alertAIFactionFromTargetToAttack(ref<sceneObject> newTarget);
    void alertAIFactionToSearchAndAttackPlayer();
    void alertAIFactionToSearchAndAttackPlayerOnDeath();

    // Strolls, flight, the way back
    void checkWanderState();
    void disableWanderValues();

    void setWanderStatePaused(bool state) { wanderStatePaused = state; }

    void setWanderingInfoState(const std::string& nameToSearch);
    void checkTargetToRunAway();

    /// Works during a fight, too.
    void setAvoidEnemiesState(bool state) {
        if (std::exchange(avoidEnemies, state) != state) currentEnemyInfoStored = false;
    }

    void setAvoidEnemiesStateFromEditor(bool state) { avoidEnemies = state; }

    void checkIfResumeAfterNoEnemiesFound();

    // The partner
    void checkPartnerState();
    void addPlayerAsPartner(ref<sceneObject> objectToCheck);
    void goAlongWith(ref<sceneObject> newPartner);  ///< Replaces the one before.
    void removeCurrentPartner();
    void removePartner();

    bool isPartnerFound() const { return partnerFound; }

    void checkIfResumeAfterRemovingPartner();
    void getOffFromVehicle();
    void removeStateOnVehicle();

protected:
    void switchedOn() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    // Foes
    ref<transform> createAnchor(const char* name, const ref<transform>& parent);
    void resetParentRotation();
    void think();
    void resumeAfterGettingUp();
    void turnEyesForward();
    void updateDetection();
    bool shouldNotifyPlayer(const enemyInfo&) const;  // players are told who attacks them
    shared<enemyInfo> enemyInfoOf(const ref<sceneObject>& enemy) const;
    void removeEnemyAt(size_t index);  // the only function that removes from both lists
    void clearDetectedCharacters();
    bool chooseTarget();
    bool canSwitchTo(const enemyInfo& info);  // in a fight
    void spotOrPursue();
    bool trySpotTarget();  // true: it has spotted `targetToAttack`
    bool shouldIgnore(ref<sceneObject> character) const;
    bool isSneakingPast(ref<sceneObject> character) const;
    void chaseOrFlee();
    void forgetTarget();
    void setFovRadius(float radius);
    void setViewTriggersActive(bool state);
    overlapTracker nearbyColliders;
    intervalTimer detectionTimer{0.1f}, sightTimer{0.1f};
    bool mustChooseTarget = false;  // the list or positions have changed
    routine enableViewTriggerRoutine();
    routine resumeRegularActivityRoutine();
    routineSlot viewTriggerRoutine, resumeRoutine;
    bool resetVerticalCameraRotationActive = false;
    timestamp lastTimeSpotted, detectionPausedAt;
    float detectionPauseDuration = 0;

    // The attack
    void setAttackType(AIAttackType type);
    void fightOrInvestigate();                     // each frame, with an attack mode or without an enemy
    void updateStrafe();                           // while it attacks
    void updateTargetRadius();                     // for each new target and attack type
    bool checkIfTargetVisible(float maxDistance);  // 0: any distance. Rate-limited; the last result in between
    void endStrafe();
    bool shootingPower = false;  // so that the trigger is released
    void turnEyesToward(rotation targetRotation);
    void setAttackInPlace(bool state);  // the path is too long, but the enemy visible
    void fightWithPowers(bool ignoresDistance, bool targetCurrentlyVisible);
    bool dropHiddenTarget();
    void updateWithoutEnemy();  // checks noises, then goes back

    struct {
        ref<sceneObject> target;
        float distance = endless;
    } lastSightCheck;  // the last raycast's distance; endless: it missed the enemy

    timestamp lastTimePaused;
    bool patrolStoppedByDeath = false;

    // Suspicion
    void investigate(vector3 position, float groundSearchDepth);

    bool isAliveAndActive() const { return isEnabled() && object().isActiveInScene() && !AIDead; }

    bool isCheckingSuspect() const { return checkingThreatVisible || checkingThreatNotVisible; }

    bool canDetect(const ref<playerController>& character) const;        // true also for null
    bool countsAsVisible(const ref<playerController>& character) const;  // false also when hidden; null counts as visible
    bool noticeSuspect(const ref<playerController>& suspect);
    void loseSightOfSuspect();
    void clearSuspect();
    ref<transform> temporalPlaceToShoot;

    // Off duty
    void considerAsPartner(ref<sceneObject> character);  // a non-enemy has come near
    void leaveDistantPartner();
    void defendPartner();
    void keepUpWithPartner();
    void crouchWithPartner(bool state);
    void runWithPartner(bool state);
    bool isCrouchingWithPartner = false, isRunningWithPartner = false;  // because its partner does
    void removePartnerAndResume();                                      // he is dead, gone or too far away
    void rideWithPartner();
    void obeyAttackOrder();
    ref<vehicleHUDManager> currentVehicleHUDManagerToGetOn;
    void checkIfReturned();  // once arrived it turns
    void returnTo(ref<transform> place, bool adjustRotation);
    bool hasPatrol() const;
    bool resumePatrol();  // false: none, or paused
    bool tryWanderToRandomPosition();
    timestamp lastTimeWanderPositionCalculated;
    float currentWaitTimeToCalculateNextWanderPosition = 0, lastWanderPositionDistance = 0;
};
