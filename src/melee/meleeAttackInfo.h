#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/scene/component.h"

/// A moment of a blow: from here on the weapon hurts, or no longer.
struct damageTriggerActiveInfo {
    float delayToActiveTrigger = 0;  ///< Seconds, or a share of the blow.
    bool activateDamageTrigger = true;
    bool delayTriggered = false;
    bool setNewTriggerScale = false, setOriginalScale = true;
    vector3 newTriggerScale;
    bool checkSurfacesWithCapsuleRaycast = false;  ///< What lies between two places of the blade is met, too.
    float checkSurfaceCapsuleRaycastRadius = 0;
    bool changeDamageTriggerToLimb = false;  ///< A kick, or a blow with the hand that holds it.
    onlyWith(changeDamageTriggerToLimb) bodyBone limbToPlaceTrigger = bodyBone::hips;
    bool useEventOnAttack = false;
    onlyWith(useEventOnAttack) event<> eventOnAtatck;
    float calculatedPercentageAttackDuration = 0;
    bool useRangeAttackID = false, disableRangeAttackID = false;  ///< It fires as well.
    int rangeAttackID = 0, rangeAttackIDToDisable = 0;
};

/// One blow of a melee weapon.
struct attackInfo {
    std::string Name;
    float attackDamage = 0;
    std::string attackType;
    float minDelayBeforeNextAttack = 0;
    int damageReactionID = -1, damageTypeID = -1;
    bool playerOnGroundToActivateAttack = true, pauseSoundIfAttackOnAir = false;
    std::vector<shared<damageTriggerActiveInfo>> damageTriggerActiveInfoList;
    bool useSingleSlashDamageInfo = false;  ///< One window, from the first delay to the second.
    onlyWith(useSingleSlashDamageInfo) float delayToActivateSingleSlashDamageTrigger = 0, delayToDeactivateSingleSlashDamageTrigger = 0;
    bool ignoreDetectedObjectsOnList = false;  ///< It may hit somebody more than once.
    bool useCustomAction = false;
    onlyWith(useCustomAction) std::string customActionName;  ///< The act that shows it.
    float attackDuration = 0, attackAnimationSpeed = 1;      ///< Seconds at speed 1, and the speed that its movement has in the animator.
    float staminaUsedOnAttack = 0, customRefillStaminaDelayAfterUse = 0;
    bool useRemoteEvent = false;
    onlyWith(useRemoteEvent) std::vector<std::string> remoteEventNameList;
    bool useCutModeOnAttack = false;

    bool pushCharactersOnDamage = false;
    std::string messageNameToSend = "pushCharacter";
    onlyWith(pushCharactersOnDamage) float pushForceAmount = 4;
    onlyWith(pushCharactersOnDamage) bool useProbabilityToPushCharacters = false;
    onlyWith(useProbabilityToPushCharacters) float probability = 1;
    onlyWith(pushCharactersOnDamage) bool useExtraPushDirection = false;
    vector3 extraPushDirection;
    onlyWith(useExtraPushDirection) float extraPushForce = 0;
    bool ignoreMeleeWeaponAttackDirection = false;
    onlyWith(pushCharactersOnDamage) bool useIgnoreTagsToPush = false;
    onlyWith(useIgnoreTagsToPush) std::vector<std::string> tagsToIgnorePush;
    bool useMatchPositionSystem = true;  ///< He first goes up to his target, to the offset below.
    float matchPositionOffset = 1.6f;

    float duration() const { return attackAnimationSpeed > 0 ? attackDuration / attackAnimationSpeed : attackDuration; }
};
