#pragma once
#include "platform/scene/component.h"
#include <string>
#include <vector>

class AIBehaviorInfo;
class AINavMesh;
class AIPatrolSystem;
class AIViewTriggerSystem;
class healthManagement;
class playerController;
class sceneObject;
class transform;
class usingDevicesSystem;

enum class AIAttackType { none, weapons, closeCombat, powers, melee };

/// An enemy that the brain knows of.
struct enemyInfo {
    std::string Name;
    ref<sceneObject> enemySceneObject;  ///< The root of the character or vehicle.
    ref<transform> enemyTransform, placeToShoot;
    ref<healthManagement> enemeyHealthManagement;
    ref<playerController> enemyPlayerController;
    float lastTimeEnemyVisible = 0;
    bool wasChecked = false;  ///< Checked and not visible: the others come first.
    bool isCharacter = false, isVehicle = false, isOtherType = false;
    bool wasNotified = false;                    ///< A player, of this NPC.
    std::vector<ref<sceneObject>> vehicleParts;  ///< Those that were detected.
};

/// A kind of stroll, and what happens at its points.
struct wanderingInfo {
    std::string Name;
    bool isCurrentState = false;
    event<> eventOnWanderPositionReached;
};

/// What a brain sees, and whom it takes for a foe.
struct brainSightSettings {
    bool avoidEnemies = false;  ///< It runs away instead of fighting.
    float lookAtTargetSpeed = 10;
    float delayToEnableViewTriggerAfterTargetLost = 1;
    bool avoidLoseTrackOfDetectedTargets = false;
    bool useVisionRange = true;
    bool ignoreVisionRangeWhenGetUp = false;
    float timeToIgnoreVisionRange = 1;
    bool useMaxTimeToLoseTargetIfNotVisible = false;
    float maxTimeToLoseTargetIfNotVisible = 4;
    bool canSeeHiddenTargets = false, canSeeTargetsOnStealthMode = false;
    bool useDelayToResumeActivityAfterOnSpottedDisable = false;
    float delayToResumeActivityAfterOnSpottedDisable = 0;
    bool addAndRemoveEnemyAroundToDetectedPlayers = false;
    std::string sendCharacterAroundToAddName = "Add Character Around", sendCharacterAroundToRemoveName = "Remove Character Around";
    bool useEventOnSpotted = false, useEventOnNoEnemies = false, useEventOnAnyTargetDetected = false;
    event<> eventOnSpotted, eventOnNoEnemies, eventOnAnyTargetDetected;
    bool showDebugPrint = false;

    ref<AIPatrolSystem> AIPatrolManager;
    ref<AIViewTriggerSystem> mainAIViewTriggerSystem;
    ref<sceneObject> viewTrigger;
    ref<AINavMesh> AINavMeshManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerController> playerControllerManager;
    ref<sceneObject> AISceneObject;
};

/// How it fights, and from how far.
struct brainAttackSettings {
    AIAttackType attackType = AIAttackType::none;
    float minDistanceToLookAtTarget = 6;
    float minDistanceToAttackOnPlace = 3, maxDistanceToAttackOnPlace = 8, maxRaycastDistanceToAttackOnPlace = 7;
    float minDistanceToDraw = 0, minDistanceToAim = 0, minDistanceToShoot = 0;
    float minDistanceToEnemyUsingWeapons = 2;
    ref<AIBehaviorInfo> mainWeaponAIBehavior;
    float minDistanceToAimPower = 5, minDistanceToShootPower = 4, minDistanceToEnemyUsingPowers = 2;
    ref<AIBehaviorInfo> mainPowerAIBehavior;
    float minDistanceToCloseCombat = 1.5f;
    ref<AIBehaviorInfo> mainCloseCombatAIBehavior;
    float minDistanceToEnemyUsingCloseCombat = 1;
    float minDistanceToMelee = 1.5f;
    ref<AIBehaviorInfo> mainMeleAIBehavior;
    float minDistanceToEnemyUsingMelee = 1.5f, minDistanceToMeleeAtDistance = 4.1f, minDistanceToEnemyUsingMeleeAtDistance = 4;
    bool useMinAngleToTargetToAttack = true;
    float minAngleToTargetToAttack = 60;  ///< Degrees, from edge to edge.
    float minDistanceToTargetToUseStrafeMode = 0;
    bool strafeModeActive = false;
};

/// What makes it suspicious, and what it tells its friends.
struct brainSuspicionSettings {
    bool useMaxDistanceRangeToDetectTargets = false;
    float maxDistanceRangeToDetectTargets = 0;  ///< Whoever hurts it from farther away is not found.
    bool heedsAlarms = true;                    ///< It reacts to alerts.
    bool forgetsAlarms = false;  ///< An alert ends with its last enemy; otherwise it sees all around until it spots somebody.
    bool canHearNoises = true, checkNoiseDecibels = false;
    onlyWith(checkNoiseDecibels) float decibelsDetectionAmount = 0.1f;
    ::layerMask layerToCheckNoises{1};
    float raycastDistanceToCheckNoises = 2, timeToCheckNoise = 4;
    bool useEventOnStartCheckNoise = false;
    event<> eventOnStartCheckNoise;
    bool alertFactionFromPlayerOnDeath = false;
};

/// What it does when there is nobody to fight.
struct brainOffDutySettings {
    bool followPartnerOnTrigger = true;
    std::string factionToFollowAsPartner = "Player";
    bool removePartnerIfTooFarFromAI = false;
    onlyWith(removePartnerIfTooFarFromAI) float minDistanceToRemovePartner = 0;
    bool getsInOnlyWhereItStands = false;  ///< Into its partner's vehicle; those driven by AI may be moving.
    bool removePartnerIfDead = false, useEventOnPartnerFound = false;
    event<> eventOnPartnerFound;

    bool wanderEnabled = false;
    onlyWith(wanderEnabled) vector2 delaySecondsToWanderToRandomPositionRange, wanderPositionRange;  ///< Minimum, maximum.
    bool useMaxDistanceToWanderFromInitialPosition = false;
    float maxDistanceToWanderFromInitialPosition = 0;
    bool wanderAlwaysFartherFromInitialPosition = false;
    ::layerMask layerMaskToRaycastToWander{1};
    bool useCustomMovementSpeedOnWonder = false, useRandomMovementSpeedOnWander = false;
    onlyWith(useRandomMovementSpeedOnWander) vector2 randomRangeMovementSpeedOnWander;
    onlyWith(useCustomMovementSpeedOnWonder) float movementSpeedOnWander = 0;
    bool useEventOnWanderPositionReached = false, useEventsOnWanderingInfoListOnPositionReached = false;
    event<> eventOnWanderPositionReached;
    onlyWith(useEventsOnWanderingInfoListOnPositionReached) std::vector<shared<wanderingInfo>> wanderingInfoList;

    bool returnToPositionWhenNoiseChecked = false, adjustPlayerRotationAfterNoiseChecked = false;
    bool returnToPositionWhenPartnerRemoved = false, adjustPlayerRotationAfterPlayerRemoved = false;
    bool returnToPositionAfterNoEnemiesFound = false, adjustPlayerRotationAfterNoEnemiesFound = false;
    onlyWith(returnToPositionWhenNoiseChecked) ref<transform> positionToReturnAfterNoiseChecked;
    onlyWith(returnToPositionWhenPartnerRemoved) ref<transform> positionToReturnAfterPartnerRemoved;
    onlyWith(returnToPositionAfterNoEnemiesFound) ref<transform> positionToReturnAfterNoEnemiesFound;
};
