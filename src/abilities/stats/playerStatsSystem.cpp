/*
 * Keeps a character's values in one list and tells others when they change. Single-stat calls turn
 * a name into an index and the index into a pointer that may be null, which they test before use.
 * A change is stored first, then held to its limits, and only then announced through
 * callStatEvent, so a listener that reads the stat back gets the new value. The two update calls
 * store without announcing. Changes other than loading a template need playerStatsActive; reading
 * doesn't.
 */
#include "abilities/stats/playerStatsSystem.h"
#include "abilities/stats/statsSettingsTemplate.h"
#include "abilities/stats/statType.h"
#include "blocks/named.h"

using statInfo = playerStatsSystem::statInfo;

/// Calls the listeners, or the `customStatType` in their place.
template <class... A>
static void callStatEvent(const statInfo& stat, const event<A...>& listeners, void (statType::*customHandler)(A...), A... value) {
    // With the flag set and no customStatType, nobody is called; the listeners are no fallback.
    if (!stat.useCustomStatTypeForEvents) listeners(value...);
    else if (stat.customStatType) ((*stat.customStatType).*customHandler)(value...);
}

// An index outside the list, such as the -1 of a failed name search, becomes null. The list keeps
// ownership, so the pointer is only for use within a call.
statInfo* playerStatsSystem::statAt(int statIndex) const {
    return statIndex >= 0 && statIndex < static_cast<int>(statInfoList.size()) ? statInfoList[statIndex].get() : nullptr;
}

// Reading

int playerStatsSystem::getStatValueIndex(const std::string& statName) const { return indexNamed(statInfoList, statName); }

float playerStatsSystem::getStatValueByIndex(int statIndex) const {
    const statInfo* stat = statAt(statIndex);
    return stat ? stat->currentValue : -1;
}

float playerStatsSystem::getStatValue(const std::string& statName) const { return getStatValueByIndex(getStatValueIndex(statName)); }

bool playerStatsSystem::getBoolStatValue(const std::string& statName) const {
    const statInfo* stat = statAt(getStatValueIndex(statName));
    return stat && stat->currentBoolState;
}

/// If the other stat doesn't exist, the current value counts as the maximum.
float playerStatsSystem::maximumOf(const statInfo& stat) const {
    if (!stat.useOtherStatAsMaxAmount) return stat.maxAmount;
    const float other = getStatValue(stat.otherStatAsMaxAmountName);
    // A miss comes back as -1, so a negative reading counts as a missing stat. With 80 here and
    // 100 in the other stat the maximum is 100; without the other stat it is 80.
    return other < 0 ? stat.currentValue : other;
}

float playerStatsSystem::getStatMaxAmountByIndex(int statIndex) const {
    const statInfo* stat = statAt(statIndex);
    // Unlike the search by name, this doesn't ask for useMaxAmount, so a stat without a limit
    // still answers with its stored maximum.
    return stat ? maximumOf(*stat) : -1;
}

float playerStatsSystem::getStatMaxAmountByName(const std::string& statName) const {
    const statInfo* stat = statAt(getStatValueIndex(statName));
    return stat && stat->useMaxAmount ? maximumOf(*stat) : -1;
}

bool playerStatsSystem::isStatOnMaxAmount(const std::string& statName) const {
    const statInfo* stat = statAt(getStatValueIndex(statName));
    // A value above the maximum counts too: when another stat serves as maximum and falls from 100
    // to 80, a value of 100 stays until its next clamping.
    return stat && stat->useMaxAmount && maximumOf(*stat) <= stat->currentValue;
}

// Changing; the value is set before listeners are called

void playerStatsSystem::clampToLimits(statInfo& stat) const {
    // The inner max keeps the upper bound from falling below the lower one when maxAmount is
    // negative. Stats without a maximum pass through unchanged.
    if (stat.useMaxAmount) stat.currentValue = clamp(stat.currentValue, 0, std::max(maximumOf(stat), 0.f));
}

void playerStatsSystem::increasePlayerStat(const std::string& statName, float statExtraValue) {
    statInfo* stat = statAt(getStatValueIndex(statName));
    if (!playerStatsActive || !stat) return;
    stat->currentValue += statExtraValue;
    // With a maximum of 100, 90 raised by 25 is stored as 100, while the event below still carries
    // 25.
    clampToLimits(*stat);
    callStatEvent(*stat, stat->eventToIncreaseStat, &statType::eventToIncreaseStat, statExtraValue);
}

void playerStatsSystem::usePlayerStatByIndex(int statIndex, float statValueToUse) {
    statInfo* stat = statAt(statIndex);
    if (!playerStatsActive || !stat) return;
    // The floor of 0 holds here even for stats without a maximum: 30 less 50 leaves 0.
    stat->currentValue = std::max(stat->currentValue - statValueToUse, 0.f);
    callStatEvent(*stat, stat->eventToUseStat, &statType::eventToUseStat, statValueToUse);
}

void playerStatsSystem::addOrRemovePlayerStateAmount(const std::string& statName, float amountToUse) {
    if (!playerStatsActive) return;
    // Listeners run inside this loop, so they must not add or remove stats, which would invalidate
    // its iterators.
    for (const auto& stat : statInfoList) {
        if (stat->Name != statName) continue;
        stat->currentValue = std::max(stat->currentValue + amountToUse, 0.f);
        clampToLimits(*stat);
        // The sign picks the event, and both carry a positive amount: -15 is announced as a use of
        // 15. Zero also goes to the use event.
        if (amountToUse > 0) callStatEvent(*stat, stat->eventToAddAmount, &statType::eventToAddAmount, amountToUse);
        else callStatEvent(*stat, stat->eventToUseStat, &statType::eventToUseStat, -amountToUse);
    }
}

void playerStatsSystem::enableOrDisableBoolPlayerStat(const std::string& statName, bool boolStateValue) {
    statInfo* stat = statAt(getStatValueIndex(statName));
    if (!playerStatsActive || !stat) return;
    stat->currentBoolState = boolStateValue;
    callStatEvent(*stat, stat->eventToActivateBoolStat, &statType::eventToActivateBoolStat, boolStateValue);
}

void playerStatsSystem::updateStatValue(const std::string& statName, float newValue) {
    statInfo* stat = statAt(getStatValueIndex(statName));
    if (!playerStatsActive || !stat) return;
    stat->currentValue = newValue;
    clampToLimits(*stat);
}

void playerStatsSystem::updateBoolStatValue(const std::string& statName, bool boolStateValue) {
    if (!playerStatsActive) return;
    for (const auto& stat : statInfoList)
        if (stat->Name == statName) stat->currentBoolState = boolStateValue;
}

// What a character begins with

void playerStatsSystem::initializeStatsValues() {
    if (!playerStatsActive || !initializeStatsValuesAtStartActive) return;
    // Saved values take precedence: while a game is loading, the template must not overwrite them.
    const bool fromTemplate = initializeValuesWhenNotLoadingFromTemplate && !isLoadingGame;
    // Loading the template comes before the events, so that owners are told the new values. It
    // also bypasses the check for initializeStatsOnlyWhenLoadingGame.
    if (fromTemplate) loadSettingsFromTemplate(false);
    else if (initializeStatsOnlyWhenLoadingGame && !isLoadingGame) return;
    for (const auto& stat : statInfoList) {
        const statInfo& s = *stat;
        if (s.statIsAmount && s.initializeStatWithThisValue)
            callStatEvent(s, s.eventToInitializeStat, &statType::eventToInitializeStat, s.currentValue);
        else if (s.statIsAmount) callStatEvent(s, s.eventToInitializeStatOnComponent, &statType::eventToInitializeStatOnComponent);
        else if (s.initializeStatWithThisValue)
            callStatEvent(s, s.eventToInitializeBoolStat, &statType::eventToInitializeBoolStat, s.currentBoolState);
        else callStatEvent(s, s.eventToInitializeBoolStatOnComponent, &statType::eventToInitializeBoolStatOnComponent);
    }
}

void playerStatsSystem::loadSettingsFromTemplate(bool loadingFromEditor) {
    if (!mainStatsSettingsTemplate) return;
    // Stats that the template doesn't name keep their values. No events are raised here; at the
    // start, initializeStatsValues raises them afterwards.
    for (const auto& stat : statInfoList)
        if (const auto stored = firstNamed(mainStatsSettingsTemplate->statTemplateInfoList, stat->Name)) {
            stat->currentBoolState = stored->currentBoolState;
            stat->currentValue = stored->currentValue;
        }
    if (loadingFromEditor) logInformation("Stats values loaded from template");
}

void playerStatsSystem::saveSettingsToTemplate() {
    if (!mainStatsSettingsTemplate) return;
    auto& stored = mainStatsSettingsTemplate->statTemplateInfoList;
    // Emptying the list first makes a second save replace the first instead of doubling it. The
    // entries are new objects, so later changes to a stat don't reach the template.
    stored.clear();
    for (const auto& stat : statInfoList)
        stored.push_back(std::make_shared<statTemplateInfo>(statTemplateInfo{stat->Name, stat->currentValue, stat->currentBoolState}));
    logInformation("States values saved to template");
}
