#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class playerActionSystem;

/// How a character staggers under a blow, or catches it. Blows that meet a guard in its first moment are caught perfectly.
class damageHitReactionSystem : public component {
public:
    enum class hitDamageDirection { front, backward, right, left, anyDirection };

    struct hitReactionInfo {
        std::string Name;
        bool reactionEnabled = true;
        int damageReactionID = -1;  ///< An attack with this number plays it.
        std::string reactionCategory;
        float minAmountToReceiveDamage = 0;  ///< Of all whose minimum is reached, the one with the highest plays.
        hitDamageDirection damageDirection = hitDamageDirection::front;
        bool useProbabilityToActivateReaction = true;
        float probabilityToActivateReaction = 100, minWaitTimeToPlayHitReactionAgain = 0;
        bool playHitAction = false;
        onlyWith(playHitAction) std::string hitActionName, hitActionNameOnPerfectBlock;

        bool reactionOnBlock = false;  ///< For blows that are blocked, with this guard.
        int blockID = 0;
        bool useStaminaOnBlock = false;
        float staminaToUseMultiplier = 1;
        event<float> eventToUseStamina;
        /// The second: a perfect block counts as an ordinary one.
        bool canUsePerfectBlock = false, activateHitReactionOnPerfectBlock = false;
        float probabilityForPerfectBlock = 100, maxTimeToPerfectBlock = 0.5f;
        event<> eventOnEnablePerfectBlock, eventOnDisablePerfectBlock;
        event<> eventOnHit, eventOnHitReactionOnPerfectBlock;
        bool checkObjectsToUseRemoteEventsOnDamage = false;
        layerMask layerToUseRemoteEventsOnDamage{1};
        bool useRemoteEvent = false;  ///< On an attacker whose blow was caught.
        onlyWith(useRemoteEvent) std::vector<std::string> remoteEventNameList;

    private:
        friend class damageHitReactionSystem;
        timestamp lastTimeHitReaction;
    };

    struct damageStateInfo {
        std::string Name;
        bool damageStateEnabled = true;
        vector2 damageStateRange;  ///< From the first to the second, both included.
        bool useAsDefaultState = false;
        event<> eventOnDamageState;
    };

    bool hitReactionsEnabled = true;
    std::string defaultCategoryReaction = "Melee";
    float probabilityToActivateReactionMultiplier = 1;
    bool canChangeProbabilityMultiplierExternally = true;
    std::vector<shared<hitReactionInfo>> hitReactionInfoList;
    std::vector<shared<damageStateInfo>> damageStateInfoList;
    bool showDebugPrint = false;
    bool hitReactionActive = false;  ///< It reacts to ordinary blows.
    int currentBlockID = -1;         ///< -1: no guard.
    std::string currentReactionCategory;
    bool useMainEventOnHitReactionFound = false;
    event<> mainEventOnHitReactionFound;
    ref<transform> playerControllerTransform;
    ref<playerActionSystem> mainPlayerActionSystem;
    shared<hitReactionInfo> currentHitReactionInfo;
    int currentBlockIDToCheck = -1;  ///< The index of the reaction that allows this guard a perfect block; -1: none.
    hitDamageDirection currenthitDamageDirection = hitDamageDirection::front;

    // Damage and guards; `objectBlocked` is the attacker.
    virtual void checkReactionToTriggerExternally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void activateDamageReactionByID(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked, int damageReactionID);
    void checkDamageBlocked(float damageReceived, float originalDamageAmountReceived, vector3 damagePosition, bool damageBlocked,
            ref<sceneObject> objectBlocked);
    void checkDamageReceived(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageReceivedTemporally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageReceivedUnblockable(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked);
    void checkDamageStateTemporally(float damageReceived, bool damageBlockedByShieldSystem);
    void setHitReactionBlockIDValue(int newBlockID);

    void checkHitReaction(float damageReceived, float originalDamageAmountReceived, vector3 damagePosition, bool damageBlocked,
            bool blockDamageActive, bool unblockableDamage, ref<sceneObject> objectBlocked, int damageReactionID);
    void activateHitReactionByIndex(int hitReactionIndex, float damageReceived, float originalDamageAmountReceived, bool unblockableDamage,
            ref<sceneObject> objectBlocked);

    void setPerfectBlockDuration() { perfectBlockRoutine = setPerfectBlockDurationRoutine(); }

    void stopSetPerfectBlockDurationRoutine() { perfectBlockRoutine.stop(); }

    void setHitReactionActiveState(bool state) { hitReactionActive = state; }

    bool getHitReactionActiveState() const { return hitReactionActive; }

    void setCurrentReactionCategory(const std::string& newCategory) { currentReactionCategory = newCategory; }

    void setNewProbabilityToActivateReactionMultiplierValue(float newValue) {
        if (canChangeProbabilityMultiplierExternally) probabilityToActivateReactionMultiplier = newValue;
    }

private:
    routine setPerfectBlockDurationRoutine();
    hitDamageDirection hitDirectionOf(vector3 damagePosition) const;
    void checkDamageState(float damageReceived);
    void callRemoteEvents(const hitReactionInfo&, const ref<sceneObject>& attacker);
    routineSlot perfectBlockRoutine;
    timestamp lastTimeBlockActive;
};
