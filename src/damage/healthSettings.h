#pragma once
#include "platform/scene/component.h"

class characterDamageReceiver;
class damageHitReactionSystem;
class damageInScreen;
class decalManager;
class healthBarManagementSystem;
class playerController;
class playerStatsSystem;
class ragdollActivator;
class shieldSystem;
class uiSlider;
class uiText;

/// A named part of a body where hits count otherwise.
struct weakSpot {
    std::string name;
    ref<transform> spotTransform;  ///< The bone or object that it sits on.
    float damageMultiplier = 1;    ///< When somebody is put to sleep, seconds off the delay.
    bool killedWithOneShoot = false;
    bool needMinValueToBeKilled = false;
    onlyWith(needMinValueToBeKilled) float minValueToBeKilled = 0;
    color weakSpotColor;
    bool sendFunctionWhenDamage = false, sendFunctionWhenDie = false;
    event<> damageFunction;

    bool useHealthAmountOnSpot = false;
    onlyWith(useHealthAmountOnSpot) float healhtAmountOnSpot = 0;
    onlyWith(useHealthAmountOnSpot) bool killCharacterOnEmtpyHealthAmountOnSpot = false;
    onlyWith(useHealthAmountOnSpot) event<> eventOnEmtpyHealthAmountOnSpot;
    bool healthAmountOnSpotEmpty = false;

    bool useCriticalDamageSpot = false;
    onlyWith(useCriticalDamageSpot) vector2 criticalDamageProbability;  ///< A roll of 0 to 100 strictly between the two is critical.
    onlyWith(useCriticalDamageSpot) float damageMultiplierOnCritical = 0;
    onlyWith(useCriticalDamageSpot) bool killTargetOnCritical = false, removeAllHealthAmountOnSpotOnCritical = false;

    ref<transform> transformToAttachWeapons;  ///< What gets stuck here hangs on it.
    bool useBoneTransformToAttachWeapons = false;
};

/// What designers set on a `health`.
struct healthSettings {
    struct enemySettings {  ///< The bar over the character.
        bool useHealthSlider = true;
        ref<sceneObject> enemyHealthSlider;  ///< A template.
        vector3 sliderOffset{0, 1, 0};
        bool useRaycastToCheckVisible = false;
        layerMask layer{1};  ///< Also the ground that a scorch mark falls on.
        std::string enemyName, allyName;
        color enemySliderColor = color::red, allySliderColor = color::green, nameTextColor = color::black;
        bool removeHealthBarSliderOnDeath = true;
        bool healthBarSliderActiveOnStart = false;
    };

    struct advancedSettingsClass {
        bool notHuman = false;  ///< The receivers on its weak spots hold their multipliers.
        bool useWeakSpots = false;
        std::vector<shared<weakSpot>> weakSpots;
        bool useHealthAmountOnSpotEnabled = true;
        bool haveRagdoll = false;
        bool allowPushCharacterOnExplosions = true;
        bool activateRagdollOnDamageReceived = true;
        float minDamageToEnableRagdoll = 0;
        bool ragdollCanReceiveDamageOnImpact = false;
        event<> ragdollEvent;
        bool showGizmo = false;
        color gizmoLabelColor;
        float alphaColor = 0, gizmoRadius = 0;
    };

    struct damageTypeInfo {
        std::string Name;
        int damageTypeID = 0;
        float damageTypeResistance = 1;  ///< 1 cancels the damage, 2 halves it, 4 keeps three quarters; below 0 it grows.
        bool avoidDamageTypeIfBlockDamageActive = false;
        bool obtainHealthOnDamageType = false;
        onlyWith(obtainHealthOnDamageType) float healthMultiplierOnDamageType = 0;  ///< Of what the resistance leaves: 0 there leaves all.
        bool disableDamageReactionOnDamageType = false;
        onlyWith(obtainHealthOnDamageType) bool stopDamageCheckIfHealthObtained = false;
        bool useEventOnObtainHealthOnDamageType = false;
        event<> eventOnObtainHealthOnDamageType;
        bool useEventOnDamageType = false;
        event<> eventOnDamageType;
    };

    struct damageFunctionInfo {
        std::string Name;
        event<> damageFunctionCall;
        float damageRecived = 0;  ///< For hits up to this much.
    };

    struct eventOnHealthValue {
        std::string Name;
        bool eventEnabled = true;
        event<> eventToCall;
        bool useEventOnDamageReceived = true;  ///< Else it watches healing.
        float minDamageToReceive = 0;          ///< Health below this, or healed up to it.
        bool callEventOnce = false, eventActivated = false;

    private:
        friend class health;
        bool beingCalled = false;
    };

    float healthAmount = 100, maxHealthAmount = 100;
    float auxHealthAmount = 0;  ///< With what pickups on their way have promised.
    bool objectIsCharacter = true;
    std::string originalTag;

    bool generalDamageMultiplerEnabled = true, generalDamageMultiplerActive = false;
    onlyWith(generalDamageMultiplerActive) float generalDamageMultiplier = 1;

    // Regeneration
    bool regenerateHealth = false;
    onlyWith(regenerateHealth) bool constantRegenerate = false;
    onlyWith(regenerateHealth) float regenerateSpeed = 0;   ///< Points a second.
    onlyWith(regenerateHealth) float regenerateTime = 0;    ///< Seconds after the last damage.
    onlyWith(regenerateHealth) float regenerateAmount = 0;  ///< In steps of so much, when it is not constant.

    // Untouchable
    bool invincible = false;
    bool temporalInvincibilityActive = false, checkEventsOnTemporalInvincibilityActive = false;
    bool useEventOnDamageReceivedWithTemporalInvincibility = false;
    float maxDelayBetweenDamageReceivedAndInvincibilityStateActive = 0;
    event<> eventOnDamageReceivedWithTemporalInvincibility;  ///< Dodged just in time.
    bool useEventsOnInvincibleStateChange = false;
    onlyWith(useEventsOnInvincibleStateChange) event<> eventOnInvicibleOn, eventOnInvicibleOff;

    // Death and return
    bool dead = false;
    event<> deadFuncionCall;
    bool useExtraDeadFunctions = false;
    onlyWith(useExtraDeadFunctions) float delayInExtraDeadFunctions = 0;
    onlyWith(useExtraDeadFunctions) event<> extraDeadFunctionCall;
    bool useEventWithAttackerOnDeath = false;
    event<ref<sceneObject>> eventWithAttackerOnDeath;
    bool receiveDamageEvenDead = false;
    event<> resurrectFunctionCall;
    bool resurrectAfterDelayEnabled = false;
    onlyWith(resurrectAfterDelayEnabled) float resurrectDelay = 0;
    event<> eventToResurrectAfterDelay;  ///< In each frame until he lives: it calls `resurrect`.
    bool pauseResurrectAfterDelay = false;

    // What a hit shows and tells
    ref<sceneObject> damageTemplate;      ///< Particles.
    ref<sceneObject> scorchMarkTemplate;  ///< An object of the scene; falls to the ground at death.
    event<> eventOnDamage;
    bool useEventOnDamageWithAmount = false;
    event<float> eventOnDamageWithAmount;
    bool useEventOnDamageWithAttacker = false;
    event<ref<sceneObject>> eventOnDamageWithAttacker;
    bool useExtraDamageFunctions = false;
    onlyWith(useExtraDamageFunctions) std::vector<shared<damageFunctionInfo>> extraDamageFunctionList;
    bool useEventOnDamageShield = false;
    event<> eventOnDamageShield;
    bool useEventOnDamageShieldWithAttacker = false;
    event<ref<sceneObject>> eventOnDamageShieldWithAttacker;

    bool placeToShootActive = true;
    ref<transform> placeToShoot;  ///< Where others aim.

    bool useShield = false;
    ref<shieldSystem> mainShieldSystem;
    float maxShieldAmount = 0;

    ref<playerStatsSystem> playerStatsManager;
    std::string healthStatName = "Current Health", maxHealthStatName = "Max Health";

    // The bar
    enemySettings settings;
    bool setHealthBarAsNotVisibleAtStart = false;
    ref<uiSlider> healthSlider;  ///< One of its own in the interface.
    ref<uiText> healthSliderText;
    bool useHealthSlideInfoOnScreen = false;
    std::string enemyTag = "enemy", friendTag = "friend";
    std::string mainManagerName = "Health Bar Manager";
    ref<healthBarManagementSystem> healthBarManager;

    advancedSettingsClass advancedSettings;
    bool showWeakSpotsInScannerMode = false;
    ref<sceneObject> weakSpotMesh;
    float weakSpotMeshAlphaValue = 0;

    // Asleep
    bool canBeSedated = true, awakeOnDamageIfSedated = false;
    bool useEventOnSedate = false;
    onlyWith(useEventOnSedate) event<> sedateStartEvent, sedateEndEvent;

    // Who passes hits on
    bool checkDamageReceiverOnChildrenTransform = false;
    std::vector<ref<characterDamageReceiver>> damageReceiverList, customDamageReceiverList;
    ref<characterDamageReceiver> mainDamageReceiver;
    std::vector<ref<transform>> customTransformListDamageReceiver;
    bool addDamageReceiversToCustomTransformList = false;

    bool useEventOnHealthValueList = false;
    std::vector<shared<eventOnHealthValue>> eventOnHealthValueList;
    bool useDamageTypeCheck = false;
    onlyWith(useDamageTypeCheck) std::vector<shared<damageTypeInfo>> damageTypeInfoList;

    // Blocking
    bool blockDamageActive = false;
    float blockDamageProtectionAmount = 0;  ///< 1 lets nothing through.
    bool useMaxBlockRangeAngle = false;
    float maxBlockRangeAngle = 0;  ///< Degrees, the whole width.
    bool useEventsOnDamageBlocked = false;
    onlyWith(useEventsOnDamageBlocked) event<float> eventOnDamageBlocked;

    bool useDamageHitReaction = false;
    ref<damageHitReactionSystem> mainDamageHitReactionSystem;
    ref<playerController> playerControllerManager;
    ref<ragdollActivator> ragdollManager;
    ref<damageInScreen> damageInScreenManager;

    std::string mainDecalManagerName = "Decal Manager";
    ref<decalManager> impactDecalManager;
    std::vector<std::string> impactDecalList;
    int impactDecalIndex = 0;  ///< Which marks shots leave on it.

    bool showDamageReceivedDebugInfo = false;
    ref<transform> debugDamageSourceTransform;
};
