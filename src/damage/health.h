#pragma once
#include "damage/healthManagement.h"
#include "damage/healthSettings.h"

class particles;

/// How much a character or a thing can take, and what becomes of it. Each hit goes through `setDamage`, whoever dealt it.
class health : public healthManagement, public healthSettings {
public:
    // Hits. `setDamage` alone decides what becomes of one.
    void setDamage(const hitInfo&);
    void damageSpot(int elementIndex, float damageAmount);
    void killByButton();

    void killCharacter() { killByButton(); }

    void killCharacter(const hitInfo&);  ///< By that hit, whatever its amount.
    void takeHealth(float damageAmount);
    void takeConstantDamage(float damageAmount);
    void takeConstantDamageWithoutShield(float damageAmount);
    ref<sceneObject> drainedBy;  ///< While it is set, it counts as the attacker when health is taken.
    void takeDamageFromDebugDamageSourceTransform(float damageAmount);
    int getClosesWeakSpotIndex(vector3 collisionPosition) const;
    bool checkIfWeakSpotListContainsTransform(ref<transform> transformToCheck) const;
    void activateAllEventsOnEmptyHealthAmountOnWeakSpotsList();
    void activateAllEventsOnDamageWeakSpotsList();
    void callExtraDeadFunctions();

    float getLastDamageTime() const { return static_cast<float>(lastDamageTime); }

    bool isDead() const { return dead; }

    bool wouldBlock(const hitInfo&) const;  ///< It meets a raised guard, which keeps one on one's feet.

    // Amounts
    void getHealth(float amount);  ///< Heals, with a number over the character.
    void addHealth(float amount);  ///< Without one.

    void setHealthAmountOnMaxValue() { addHealth(maxHealthAmount - healthAmount); }

    float getHealthAmountToPick(float amount);  ///< How much of it a pickup may give; promised from now on.

    float getHealthAmountToLimit() const { return maxHealthAmount - auxHealthAmount; }

    void addAuxHealthAmount(float amount) { auxHealthAmount += amount; }

    float getCurrentHealthAmount() const { return healthAmount; }

    float getMaxHealthAmount() const { return maxHealthAmount; }

    float getAuxHealthAmount() const { return auxHealthAmount; }

    bool checkIfMaxHealth() const { return healthAmount >= maxHealthAmount; }

    void initializeHealthAmount(float newValue) { healthAmount = auxHealthAmount = newValue; }

    void initializeMaxHealthAmount(float newValue) { maxHealthAmount = newValue; }

    void increaseMaxHealthAmount(float newAmount);
    void increaseMaxHealthAmountByMultiplier(float amountMultiplier);

    // Its shield
    void setShieldState(bool state);

    void setOriginalUseShieldState() { setShieldState(originalUseShieldState); }

    void setUseShieldState(bool state) { useShield = state; }

    void setShield(float shieldAmount);
    float getCurrentShieldAmount() const;

    ref<shieldSystem> getShieldSystem() const { return mainShieldSystem; }

    // Burning, untouchable, asleep: each for a time
    void setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
            float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID);
    void setDamageTargetOverTimeToDeath(float damageOverTimeAmount);
    void stopDamageOverTime();
    void setInvincibleState(bool state);
    void checkEventsOnInvicibleStateChange(bool state);
    void setInvincibleStateDuration(float invincibleDuration);
    void setInvincibleStateDurationWithoutDisableDamageOverTime(float invincibleDuration);
    void stopSetInvincibleStateDurationRoutine();
    void setCheckEventsOnTemporalInvincibilityActiveState(bool state);
    void sedateCharacter(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage,
            float sedateDuration);
    void sedateCharacter(float sedateDuration);
    void sedateCharacterUntilReceiveDamage(float sedateDuration);
    void setSedateState(bool state);  ///< The ragdoll says so.

    float getCurrentSedateDuration() const { return currentSedateDuration; }

    // Back to life
    void resurrect();

    void setResurrectAfterDelayEnabledState(bool state) { resurrectAfterDelayEnabled = state; }

    void setPauseResurrectCheckState(bool state);
    void resurrectFromExternalCall();

    // What fighters and controllers set
    void setBlockDamageActiveState(bool state) { blockDamageActive = state; }

    void setBlockDamageProtectionAmount(float newValue);
    void setBlockDamageRangleAngleState(bool useMaxBlockRangeAngleValue, float maxBlockRangeAngleValue);
    void setHitReactionBlockIDValue(int newBlockID);
    void setGeneralDamageMultiplerActiveState(bool state);

    void setGeneralDamageMultiplierValue(float newValue) { generalDamageMultiplier = newValue; }

    void setOriginalDamageMultiplierValue() { generalDamageMultiplier = originalGeneralDamageMultiplier; }

    void setImpactReceivedInfo(vector3 impactVelocity, ref<collider> impactCollider);

    bool canRagdollReceiveDamageOnImpact() const { return advancedSettings.ragdollCanReceiveDamageOnImpact; }

    ref<ragdollActivator> getMainRagdollActivator() const { return ragdollManager; }

    bool characterIsOnRagdollState() const;
    void pushFullCharacter();
    void pushCharacterWithoutForce();
    void changePlaceToShootPosition(bool isCrouching);  ///< True: lower, as crouching has it.
    void checkIfEnabledStateCanChange(bool state);

    ref<transform> getPlaceToShoot() const { return placeToShoot; }

    int getDecalImpactIndex() const { return impactDecalIndex; }

    // The bar over it, its own in the interface, and the registry of stats
    void updateSlider(float value);
    void updateSliderMaxValue(float newMaxValue);
    void updatePlayerStatsManagerValue();
    void updatePlayerStatesManagerMaxHealthValue();
    void initializeHealthBar();
    void removeHealthSlider();
    void setSliderVisibleState(bool state);
    void setSliderOwnerDownedState(bool state);  ///< The ragdoll says so: the bar waits until it is up again.
    void setSliderVisibleStateForPlayer(ref<sceneObject> player, bool state);
    void setSliderLocatedState(bool state);
    void setSliderLocatedState(ref<sceneObject> player, bool state);
    void setSliderInfo(const std::string& name, color newColor);
    void hacked();  ///< Its bar is an ally's now.

    int getHealthID() const { return currentID; }

    std::string getCharacterName() const { return characterName; }

    ref<transform> getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const;

    // For tools
    void setHumanoidWeaKSpots();
    void addWeakSpot(ref<transform> spotTransform, const std::string& spotName, float damageMultiplier, bool killedInOneShot);
    void updateDamageReceivers();
    void addDamageReceiversToRagdoll();
    void removeDamageReceiversFromRagdoll();
    void setCustomTransformListDamageReceiver();
    void updateCharacterDamageReceiverOnObject();
    void addDamageReceiverToObject();
    void getImpactListInfo();

    void setAllyNewName(const std::string& newName) { settings.allyName = newName; }

    void setEnemyNewName(const std::string& newName) { settings.enemyName = newName; }

    void setResurrectAfterDelayEnabledStateFromEditor(bool state) { resurrectAfterDelayEnabled = state; }

    void setDamageWithHealthManagement(const hitInfo& hit) override { setDamage(hit); }

    bool checkIfDeadWithHealthManagement() override { return dead; }

    bool checkIfMaxHealthWithHealthManagement() override { return checkIfMaxHealth(); }

    void setDamageTargetOverTimeStateWithHealthManagement(float delay, float duration, float amount, float rate, bool toDeath,
            int damageTypeID) override {
        setDamageTargetOverTimeState(delay, duration, amount, rate, toDeath, damageTypeID);
    }

    void removeDamagetTargetOverTimeStateWithHealthManagement() override { stopDamageOverTime(); }

    void sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay,
            bool sedateUntilReceiveDamage, float sedateDuration) override {
        sedateCharacter(position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage, sedateDuration);
    }

    void setHealWithHealthManagement(float healAmount) override { getHealth(healAmount); }

    void setShieldWithHealthManagement(float shieldAmount) override { setShield(shieldAmount); }

    float getCurrentHealthAmountWithHealthManagement() override { return healthAmount; }

    float getMaxHealthAmountWithHealthManagement() override { return maxHealthAmount; }

    float getAuxHealthAmountWithHealthManagement() override { return auxHealthAmount; }

    void addAuxHealthAmountWithHealthManagement(float amount) override { addAuxHealthAmount(amount); }

    float getHealthAmountToPickWithHealthManagement(float amount) override { return getHealthAmountToPick(amount); }

    void killCharacterWithHealthManagement(const hitInfo& hit) override { killCharacter(hit); }

    void killCharacterWithHealthManagement() override { killByButton(); }

    ref<transform> getPlaceToShootWithHealthManagement() override { return placeToShoot; }

    ref<sceneObject> getPlaceToShootSceneObjectWithHealthManagement() override;

    bool isCharacterWithHealthManagement() override { return objectIsCharacter; }

    const std::vector<shared<weakSpot>>* getCharacterWeakSpotListWithHealthManagement() override { return &advancedSettings.weakSpots; }

    bool isCharacterInRagdollState() override { return characterIsOnRagdollState(); }

    ref<transform> getCharacterRootMotionTransform() override;

    ref<sceneObject> getCharacterOrVehicleWithHealthManagement() override { return &object(); }

    ref<sceneObject> getCharacterWithHealthManagement() override { return &object(); }

    bool checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> t) override {
        return checkIfWeakSpotListContainsTransform(t);
    }

    int getDecalImpactIndexWithHealthManagement() override { return impactDecalIndex; }

    bool isInsideVehicle() const;  ///< Then hits are the vehicle's.

private:
    /// A hit on its way through the steps.
    struct pendingHit {
        hitInfo info;
        float amount = 0;       ///< What is left of it.
        bool mustKill = false;  ///< Unless refused: nothing weakens it, and it counts each time.
        bool receivingDamageAfterDeath = false, causesReaction = true;
        int lastWeakSpotIndex = -1;                  ///< The nearest weak spot.
        float currentCriticalDamageProbability = 0;  ///< 1: it is a critical one.
    };

    /// What hurt it a moment ago: one launch of a projectile meets several colliders, but hurts once.
    struct recentHit {
        ref<sceneObject> projectile;
        unsigned launchNumber = 0;
        double time = 0;
    };

    void dataLoaded() override;
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;
    void removedFromScene() override;

    // The steps of a hit, in their order; those that answer can end it.
    void applyHit(pendingHit);
    bool isRefused(const pendingHit&);
    bool isSparedWhileGettingUp(const pendingHit&) const;
    bool tryBlock(pendingHit&);
    bool comesFromGuardedSide(const hitInfo&) const;
    bool isRepeated(const pendingHit&);
    bool tryAbsorbByShield(pendingHit&);
    bool tryAbsorbByDamageType(pendingHit&);  ///< True: the hit ends here.
    void applyWeakSpot(pendingHit&);
    void drainWeakSpot(pendingHit&, weakSpot&);
    void applyDamageMultiplier(pendingHit&);
    void reportDamage(const pendingHit&);
    void reactToShieldHit(const pendingHit&);
    void dieOrReact(const pendingHit&);
    void react(const pendingHit&);
    void callWeakSpotEvent(const pendingHit&);
    void wakeIfSedated();
    void die(const hitInfo&);
    void dropScorchMark();
    routine callExtraDeadFunctionsLater();

    hitInfo selfInflictedHit(float damageAmount) const;  ///< Dealt by itself, at the height of its chest.
    void setHealthAmount(float newAmount);               ///< Updates bar and stat, too.
    void checkEventOnHealthValueList(bool receivingDamage);
    void regenerate();
    routine takeDamageOverTime(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount,
            float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID);
    routine stayInvincible(float invincibleDuration);
    void endTemporalInvincibility();
    void addLimbReceivers();  ///< Each bone of the limp body passes hits on.
    void setUpDamageReceivers();
    void addWeakSpotMesh(const characterDamageReceiver&) const;

    bool hasRagdoll() const { return advancedSettings.haveRagdoll && ragdollManager; }

    bool hasOverheadBar() const;

    bool initialized = false;
    bool dying = false;  ///< No health is left, but listeners may still heal it. Nobody can hurt it now.
    double lastDamageTime = 0, lastTimeRegenerated = 0, lastTimeDead = 0, lastTimeCheckEventsOnTemporalInvincibilityActive = 0;
    float currentSedateDuration = 0, originalGeneralDamageMultiplier = 1;
    bool originalUseShieldState = false, originalInvincibleValue = false, receivingDamageOverTimeActive = false, sedateActive = false,
         sedateUntilReceiveDamageState = false;
    bool damageBlocked = false;                              ///< In part: the last blockable hit.
    std::vector<float> fullSpotAmounts;                      // what weak spots with a health of their own begin with
    std::vector<recentHit> damageFromAttackersReceivedList;  ///< The oldest first.
    ref<particles> damageEffect;
    int currentID = -1;  ///< Of its bar; -1 while it has none.
    std::string characterName;
    std::optional<std::pair<std::string, color>> customSliderInfo;  ///< Name and colour that it has taken on, for its next bar, too.
    vector3 originalPlaceToShootPosition;
    routineSlot damageOverTimeRoutine, invincibleDurationRoutine, extraDeadFunctionsRoutine;
};
