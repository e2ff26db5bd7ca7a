#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class otherPowers;
class playerController;
class remoteEventSystem;

/// Spells: each press plays the next action of a list, whose effect follows a moment later. While their mode
/// is on, it sets how the character stands and strafes.
class magicSpellActionSystem : public component, public lastingPower {
public:
    struct magicSpellActionInfo {
        std::string Name;
        float energyAmountUsed = 0;
        std::string magicTypeName;
        float attackDuration = 0, minDelayBeforeNextAttack = 0;  ///< Both from its beginning.
        bool useCustomAction = false;
        std::string customActionName;
        bool useRemoteEvent = false;
        std::vector<std::string> remoteEventNameList;  ///< Raised on the character.
        std::string statToFill;                        ///< While that one is full, the spell is refused.
        float delayToActiveEvent = 0;
        event<> eventOnMagicUsed;
    };

    bool magicSystemEnabled = true, magicSystemActive = false;
    bool resetIndexIfNotAttackAfterDelay = false;
    float delayToResetIndexAfterAttack = 0;  ///< After the last spell's end; then the first one is the next again.
    bool useAttackTypes = false;             ///< A press asks for a type.
    bool useRandomAttackIndex = false;       ///< The last one of the list is never drawn, on purpose.
    bool useEnergyOnMagic = false;
    float generalEnergyUseMultiplier = 1;
    bool useStrafeMode = false;
    int strafeIDUsed = 0;
    bool setPreviousStrafeModeOnDisableMagicSystem = false;
    bool activateStrafeModeOnLockOnTargetActive = false;
    bool toggleStrafeModeIfRunningActive = false;
    bool setNewCrouchID = false;
    int crouchIDUsed = 0;
    std::vector<shared<magicSpellActionInfo>> magicSpellActionInfoList;
    bool showDebugPrint = false;
    bool useEventsOnAttack = false;
    event<> eventOnAttackStart, eventOnAttackEnd;
    bool useEventsOnEnableDisableMagicSystem = false;
    event<> eventOnEnableMagicSystem, eventOnDisableMagicSystem;
    ref<otherPowers> mainOtherPowers;
    ref<playerController> mainPlayerController;
    ref<remoteEventSystem> mainRemoteEventSystem;

    shared<magicSpellActionInfo> currentMagicSpellActionInfo;
    int currentAttackIndex = 0;
    bool attackInProcess = false, previousStrafeMode = false;
    int previousStrafeID = -1;

    void useMagicSpell(const std::string& magicTypeName);
    void enableOrDisableMagicSystem(bool state);
    void checkLookAtTargetActiveState();
    void checkLookAtTargetDeactivateState();

    bool canUseInput() const { return !playerIsBusy(); }

    bool playerIsBusy() const;
    void setNextAttackIndex();
    void resumeState();

    void stopActivateMagicSpellAction() { magicRoutine.stop(); }

    void stopActivateMagicSpellEvent() { magicEventRoutine.stop(); }

    void checkEventsOnAttack(bool state) {
        if (useEventsOnAttack) (state ? eventOnAttackStart : eventOnAttackEnd)();
    }

    void checkEventsOnEnableDisableMagicSystem(bool state) {
        if (useEventsOnEnableDisableMagicSystem) (state ? eventOnEnableMagicSystem : eventOnDisableMagicSystem)();
    }

    void checkMagicStateAtStart();
    void checkMagicStateAtEnd();
    void letGo() override;  ///< Ends the spell, not the mode.

protected:
    void start() override;

    void switchedOff() override {
        if (!world().isClearing()) letGo();
    }

private:
    void logDebug(const std::string& message) const {
        if (showDebugPrint) logInformation(message, this);
    }

    bool isTooEarly() const;
    bool isSpellActionPlaying() const;
    bool selectNextOfType(const std::string& magicTypeName);
    routine activateMagicSpellAction(shared<magicSpellActionInfo> spell);
    routine activateMagicSpellEvent(shared<magicSpellActionInfo> spell);
    timestamp lastTimeAttackActive, lastTimeAttackComplete;
    routineSlot magicRoutine, magicEventRoutine;
};
