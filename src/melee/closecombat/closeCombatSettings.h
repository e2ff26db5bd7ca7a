#pragma once
#include "core/eventParameters.h"
#include "melee/surfaceInfoOnMeleeAttack.h"
#include "platform/scene/layers.h"

class animator;
class collider;
class health;
class hitCombat;
class matchPlayerToTargetSystem;
class playerController;
class playerInputManager;
class soundSource;

/// What a blow hits with, and what a limb is.
enum class colliderPlace { leg, arm, both, right_leg, left_leg, right_arm, left_arm, both_legs, both_arms };

/// What is set for how a character fights with fists and feet: its combos, each a row of attacks.
struct closeCombatSettings {
    /// A moment of an attack: from here on its limbs hurt, or no longer.
    struct damageTriggerActiveInfo {
        float delayToActiveTrigger = 0;  ///< Seconds, or a share of the attack.
        bool activateDamageTrigger = true;
        bool delayTriggered = false;
        float calculatedPercentageAttackDuration = 0;
        bool setNewTriggerRadius = false;
        float newTriggerRadius = 0;
        bool useCastAllDamageDetection = false;
    };

    struct eventInfo {
        float delayToActivate = 0;
        event<> eventToUse;
        bool eventTriggered = false;
        bool sendCurrentPlayerOnEvent = false;
        eventParameters::eventToCallWithSceneObject eventToSendCurrentPlayer;
    };

    struct combatAttackInfo {
        std::string Name;  ///< Of the animator's state too; its clip says with it when the attack starts and ends.
        bool useAttackID = false;
        int attackID = 0;
        colliderPlace limbForAttack = colliderPlace::leg;
        float attackDuration = 0, animationSpeed = 1;  ///< Seconds at speed 1, and the speed that the animator's state has.
        float minTimeToPlayNextAttack = 0;
        bool resetComboIfIncorrectMinTime = false;  ///< Who is too hasty has to begin anew.
        bool useExtraDamageMultiplier = false;
        float extraDamageMultiplier = 0;
        bool canMoveWhileAttackActive = false, useRootMotionOnAttack = false;

        bool useEventOnAttackStart = false, useEventOnAttackEnd = false, useDelayOnEventOnAttackStart = false,
             useDelayOnEventOnAttackEnd = false;
        event<> eventOnAttackStart, eventOnAttackEnd;
        float delayOnEventOnAttackStart = 0, delayOnEventOnAttackEnd = 0;
        bool useEventOnDamage = false;
        event<> eventOnDamage;
        bool checkObjectsToUseRemoteEventsOnDamage = false;
        layerMask layerToUseRemoteEventsOnDamage = layerMask::all;
        bool useRemoteEvent = false;
        std::vector<std::string> remoteEventNameList;

        bool useDamageTriggerActiveInfo = false;  ///< Without, it hurts from its start to its end.
        std::vector<shared<damageTriggerActiveInfo>> damageTriggerActiveInfoList;
        bool useEventInfoList = false, useAccumulativeDelay = false;
        std::vector<shared<eventInfo>> eventInfoList;

        bool ignoreActivateReactionSystem = false;
        int damageReactionID = -1;
        bool useMatchPositionSystem = true;  ///< First he steps up to his target, this near:
        float matchPositionOffset = 1.6f;
        bool attackCantBeBlocked = false;

        routineSlot eventRoutine;

        float duration() const { return animationSpeed > 0 ? attackDuration / animationSpeed : attackDuration; }
    };

    struct combatTypeInfo {
        std::string Name;
        int combatTypeID = 0;  ///< The style that it belongs to.
        std::vector<shared<combatAttackInfo>> combatAttackInfoList;
        bool attackActive = false;
        bool useDelayToStartAttackAfterFullCombo = false;
        float delayToStartAttackAfterFullCombo = 0;
        bool useMinTimeToChangeCombo = false, canChangeOfComboWhenPreviousNotComplete = true;
        bool increaseAttackIndexOnlyOnAttackPerformedCorrectly = false;  ///< An early key is not kept for later.
        float lastTimeFullCombo = 0;
        bool waitingToStartAttackActive = false;
        int currentAttackIndex = 0;  ///< How many have been asked for.
        int comboCounter = 0;        ///< The one that plays.
        bool resetingCombo = false;  ///< It ends with this attack.
    };

    struct combatLimbInfo {
        std::string name;  ///< The bone's.
        float hitDamage = 0;
        ref<sceneObject> limb;
        colliderPlace limbType = colliderPlace::leg;
        ref<hitCombat> hitCombatManager;
        ref<collider> trigger;
        float originalTriggerRadius = 0.15f;
    };

    bool combatSystemEnabled = false;
    layerMask layerMaskToDamage = layersCalled("Can Be Hit");
    bool useCustomIgnoreTags = false;
    std::vector<std::string> customTagsToIgnoreList;
    float addForceMultiplier = 0;
    bool setCanActivateReactionSystemTemporallyState = false, canActivateReactionSystemTemporally = false;
    float defaultArmHitDamage = 10, defaultLegHitDamage = 15;
    std::string attackIDAnimatorName = "Attack ID";
    std::vector<shared<combatTypeInfo>> combatTypeInfoList;
    std::vector<shared<combatLimbInfo>> combatLimbList;
    bool useAnimationPercentageDuration = true, useAnimationPercentageOver100 = false;
    bool setCombatIdleID = false;
    int combatIdleID = 1;
    int combatTypeID = 0;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;
    bool alwaysRaiseFistsToBlock = false;  ///< Also while nobody to fight stands before him.
    event<> eventToRaiseFists;             ///< For a blow with empty hands while they are down.
    float timeToLowerFists = 0;            ///< Seconds after the last blow until those that went up for one go down again; 0: never.
    event<> eventToLowerFists;
    bool useStrafeMode = false;
    int strafeIDUsed = 0;
    bool setPreviousStrafeModeOnDisableMode = false, activateStrafeModeOnLockOnTargetActive = false,
         toggleStrafeModeIfRunningActive = false;
    bool useMatchTargetSystemOnAttack = false, ignoreAttackSettingToMatchTarget = false, useMainMatchPositionOffset = false;
    float mainMatchPositionOffset = 0;

    bool checkSurfaceInfoEnabled = true;
    std::string surfaceInfoOnMeleeAttackNameForSwingOnAir = "Swing On Air";
    std::vector<shared<surfaceInfoOnMeleeAttack>> surfaceInfoOnMeleeAttackList;

    bool blockEnabled = false;
    float generalBlockProtectionMultiplier = 1;
    std::string cancelBlockReactionStateName = "Disable Has Exit Time State", mainMeleeCombatAxesInputName = "Block Attack",
                mainMeleeCombatBlockInputName = "Block Attack", blockActionName = "Block Close Combat";
    int blockID = 0;
    bool useMaxBlockRangeAngle = false;
    float maxBlockRangeAngle = 0, blockDamageProtectionAmount = 0, reducedBlockDamageProtectionAmount = 0;
    bool useEventsOnBlockDamage = false;
    event<> eventOnBlockActivate, eventOnBlockDeactivate;
    bool useEventsOnAttackCantBeBlocked = false;
    event<> eventOnAttackCantBeBlocked;
    bool showDebugPrint = false, showGizmo = false;

    ref<playerController> playerControllerManager;
    ref<::animator> animator;
    ref<matchPlayerToTargetSystem> mainMatchPlayerToTargetSystem;
    ref<sceneObject> hitCombatTemplate;
    ref<soundSource> mainAudioSource;
    ref<health> mainHealth;
    ref<playerInputManager> playerInput;
};
