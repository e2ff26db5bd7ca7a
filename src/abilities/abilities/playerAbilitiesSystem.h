#pragma once
#include "abilities/abilities/abilityInfo.h"

class playerAbilitiesUISystem;
class playerController;
class playerStatsSystem;

/// A character's abilities. One of them is the chosen one: the ability key presses, holds and releases it.
class playerAbilitiesSystem : public component {
public:
    bool abilitiesSystemEnabled = true;
    bool abilitesModeActive = false;  ///< Only then the wheel opens.
    int currentAbilityIndex = 0;
    std::string energyStatName = "Current Energy";
    bool disableAbilitySystemOnFirstPerson = false;
    std::vector<ref<abilityInfo>> abilityInfoList;
    bool showDebugPrint = false;
    bool canMove = false;              ///< As of this frame.
    bool playerCurrentlyBusy = false;  ///< At the last press.
    ref<abilityInfo> currentAbilityInfo;
    bool cancellingCurrentAbilityPress = false;  ///< Nothing counts until the key is up again.
    std::string currentAbilityName;              ///< Its object's name.
    std::string previousAbilityActiveName;       ///< Chosen again after a temporary one.
    bool abilityInputInUse = false;              ///< The key is down.
    bool pauseCheckUsingDeviceOnAbilityInput = false;
    ref<playerController> mainPlayerController;
    ref<playerStatsSystem> mainPlayerStatsSystem;
    ref<playerAbilitiesUISystem> mainPlayerAbilitiesUISystem;
    int energyStatIndex = -1;

    // Choosing
    void setCurrentAbilityByName(const std::string& abilityName);  ///< Not while the present one forbids others.
    void setCurrentAbilityByNameWithoutChecks(const std::string& abilityName);
    bool chooseToUse(const std::string& abilityName);  ///< Checked; false: refused, so the press must not reach the current one.
    ref<abilityInfo> getAbilityByName(const std::string& abilityName) const;
    int indexOfEnabled(const std::string& abilityName) const;  ///< -1: there is none, or he can't use it.
    int getCurrentAbilityIndex() const;
    int getNumberOfAbilitiesAvailable() const;

    bool checkIfAbilitiesAvailable() const { return getNumberOfAbilitiesAvailable() > 0; }

    bool checkIfAbilitiesOnUseOrCooldown(const std::string& abilityName) const;

    // On and off
    void enableAbilityByName(const std::string& abilityName);
    void disableAbilityByName(const std::string& abilityName);

    void enableAbilityGroupByName(const std::vector<std::string>& abilityNameList) {
        enableOrDisableAbilityGroupByName(abilityNameList, true);
    }

    void disableAbilityGroupByName(const std::vector<std::string>& abilityNameList) {
        enableOrDisableAbilityGroupByName(abilityNameList, false);
    }

    void enableOrDisableAbilityGroupByName(const std::vector<std::string>& abilityNameList, bool state);
    void disableAllAbilites();
    void setAbilitiesSystemEnabledState(bool state);
    void deactivateAbilityByName(const std::string& abilityName);
    void deactivateAllAbilites();

    // Keys
    void inputPressDownUseCurrentAbility();

    void inputPressHoldUseCurrentAbility() { pressHoldUseCurrentAbility(); }

    void inputPressUpUseCurrentAbility();
    void inputSelectAndPressDownNewAbility(const std::string& abilityName);
    void inputSelectAndPressDownNewAbilityTemporally(const std::string& abilityName, bool abilityIsTemporallyActivated);
    void inputSelectAndPressDownNewSeparatedAbility(const std::string& abilityName);

    void inputSelectAndPressHoldNewSeparatedAbility() { pressHoldUseCurrentAbility(); }

    void inputSelectAndPressUpNewSeparatedAbility();
    void pressDownUseCurrentAbility();
    void pressHoldUseCurrentAbility();
    void pressUpUseCurrentAbility();

    void cancelPressAbility() { cancellingCurrentAbilityPress = true; }

    void resetKeyState();  ///< For presses that get no release.
    bool playerIsBusy() const;
    bool canMoveNow() const;
    bool checkIfAbilityCanBeActivated() const;

    // Energy
    void usePowerBar(float powerAmount);

    bool isThereEnergyAvailable() const { return energy() > 0; }

    bool checkIfAbilityNeedsEnergy() const;  ///< True: there is enough.
    void checkAbilityUseEnergy();
    void checkAbilityUseEnergyInUpdate();  ///< By kinds that spend it bit by bit.

    bool isAbilityInputInUse() const { return abilityInputInUse; }

    bool isAbilitesModeActive() const { return abilitesModeActive; }

    void setAbilitesModeActiveState(bool state) { abilitesModeActive = state; }

    void setPauseCheckUsingDeviceOnAbilityInputState(bool state) { pauseCheckUsingDeviceOnAbilityInput = state; }

    /// The player has gone over to another character, or come back.
    void setUsedByAIState(bool state) {
        if (state) forceRelease();
    }

    void togglePauseCheckUsingDeviceOnAbilityInputState() { pauseCheckUsingDeviceOnAbilityInput = !pauseCheckUsingDeviceOnAbilityInput; }

    // For tools that prepare a character.
    void enableOrDisableAllAbilitiesFromEditor(bool state);

protected:
    void created() override;
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    float energy() const;
    bool isOff() const;
    bool isSelectingAbility() const;
    bool isDirectKeyHeld() const;
    bool isInputSuspended() const;
    bool isBlockedByTimer(const abilityInfo&) const;
    void forceRelease();
    void rememberCurrentAbility();
    void checkPreviousAbilityActive();
    static void deactivate(abilityInfo&);
    bool suspendedDuringPress = false;  // since the last press
    ref<abilityInfo> pressedAbility;    // whose press was heeded; its release always arrives
};
