#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class statsSettingsTemplate;
class statType;

/// A character's numbers by name: health, energy, money, strength, level. Most live with their owners, who write them here
/// for others to read; what others change here, events carry to the owners. Names match exactly.
class playerStatsSystem : public component {
public:
    struct statInfo {
        std::string Name;
        bool statIsAmount = true;  ///< Or a bool. Only the start heeds it, to choose the event.
        float currentValue = 0;
        /// With the requested amount, not the clamped one.
        eventParameters::eventToCallWithAmount eventToInitializeStat, eventToIncreaseStat, eventToUseStat, eventToAddAmount;
        bool currentBoolState = false;
        eventParameters::eventToCallWithBool eventToInitializeBoolStat, eventToActivateBoolStat;
        bool initializeStatWithThisValue = true;  ///< Otherwise the owner has the value, and is only called.
        event<> eventToInitializeStatOnComponent, eventToInitializeBoolStatOnComponent;
        bool useCustomStatTypeForEvents = false;
        ref<statType> customStatType;  ///< Called in place of the listeners.
        bool useMaxAmount = false;
        float maxAmount = 0;
        bool useOtherStatAsMaxAmount = false;
        std::string otherStatAsMaxAmountName;
    };

    struct statTemplateInfo {
        std::string Name;
        float currentValue = 0;
        bool currentBoolState = false;
    };

    bool playerStatsActive = true;  ///< Off: nothing changes, but it can be read.
    bool initializeStatsValuesAtStartActive = true;
    bool initializeStatsOnlyWhenLoadingGame = false;
    bool saveCurrentPlayerStatsToSaveFile = false;
    std::vector<shared<statInfo>> statInfoList;  ///< Indices never change during a game.
    bool isLoadingGame = false;                  ///< The values are those of a saved game.
    bool initializeValuesWhenNotLoadingFromTemplate = false;
    ref<statsSettingsTemplate> mainStatsSettingsTemplate;

    void initializeStatsValues();  ///< Tells all owners what they begin with.

    // A miss answers -1 or false.
    float getStatValue(const std::string& statName) const;
    float getStatValueByIndex(int statIndex) const;
    int getStatValueIndex(const std::string& statName) const;
    bool getBoolStatValue(const std::string& statName) const;
    float getStatMaxAmountByIndex(int statIndex) const;
    float getStatMaxAmountByName(const std::string& statName) const;  ///< -1 also for one without a limit.
    bool isStatOnMaxAmount(const std::string& statName) const;

    void increasePlayerStat(const std::string& statName, float statExtraValue);

    void usePlayerStat(const std::string& statName, float statValueToUse) {
        usePlayerStatByIndex(getStatValueIndex(statName), statValueToUse);
    }

    void usePlayerStatByIndex(int statIndex, float statValueToUse);
    void addOrRemovePlayerStateAmount(const std::string& statName, float amountToUse);  ///< All of that name.
    void enableOrDisableBoolPlayerStat(const std::string& statName, bool boolStateValue);

    void setPlayerStatsActiveState(bool state) { playerStatsActive = state; }

    // Called by the owners; raises no events.
    void updateStatValue(const std::string& statName, float newValue);
    void updateBoolStatValue(const std::string& statName, bool boolStateValue);  ///< All of that name.

    // For tools that prepare a character.
    void saveSettingsToTemplate();
    void loadSettingsFromTemplate(bool loadingFromEditor);

private:
    statInfo* statAt(int statIndex) const;
    float maximumOf(const statInfo&) const;
    void clampToLimits(statInfo&) const;
};
