// Experience, levels, points and rewards.
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"

void playerExperienceSystem::start() {
    run(initialize());                         // also for who gets it later
    if (!experienceSystemEnabled) {
        show(experienceSliderPanel, false);
        if (useEventIfSystemDisabled) eventIfSystemDisabled();
        return;
    }
    const bool isNewGame = !playerStatsManager || !playerStatsManager->isLoadingGame;
    if (setLevelManually && isNewGame) gainLevelsBelow();
    if (const auto present = level(currentLevel)) currentLevelExperienceToNextLevel = present->experienceRequiredToNextLevel;
    tell(totalExperiencePointsName, totalExperiencePoints);
    tell(currentLevelExperienceToNextLevelName, currentLevelExperienceToNextLevel);
    tell(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    tell(totalExperienceAmountName, totalExperienceAmount);
    tell(currentLevelName, currentLevel);
    startScreen();
}
routine playerExperienceSystem::initialize() {
    co_await seconds(0.3);
    startInitialized = true;
}
void playerExperienceSystem::gainLevelsBelow() {
    for (int number = 1; number < currentLevel; ++number) {
        const auto below = level(number), reached = level(number + 1);
        if (!reached) return logWarning("WARNING: there are fewer levels than the one that the character begins with", this);
        totalExperienceAmount += below->experienceRequiredToNextLevel;
        totalExperiencePoints += reached->experiencePointsAmount;
        reached->levelUnlocked = true;
        reached->eventsOnLevelReached();
    }
}
shared<playerExperienceSystem::levelInfo> playerExperienceSystem::level(int number) const {
    return number >= 1 && number <= static_cast<int>(levelInfoList.size()) ? levelInfoList[number - 1] : nullptr;
}
void playerExperienceSystem::tell(const std::string& stat, int value) const { if (playerStatsManager) playerStatsManager->updateStatValue(stat, static_cast<float>(value)); }

// Gained

void playerExperienceSystem::getExperienceAmount(int newExperienceAmount, ref<transform> objectTransform, bool useTransformAsExpTextPosition, const std::string& extraExperienceText) {
    if (!experienceSystemEnabled) return;
    const int amount = newExperienceAmount * toInt(currentExperienceMultiplier);
    totalExperienceAmount += amount;
    currentLevelExperienceAmount += amount;
    updateExperienceInfo();
    tell(totalExperienceAmountName, totalExperienceAmount);
    tell(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    while (checkIncreasePlayerLevel()) {}
    if (startInitialized) announce(amount, objectTransform, useTransformAsExpTextPosition, extraExperienceText);
}

/// The event comes last: it may bring experience itself.
bool playerExperienceSystem::checkIncreasePlayerLevel() {
    const auto present = level(currentLevel);
    if ((useMaxLevel && currentLevel >= maxLevel) || !present || currentLevelExperienceAmount < present->experienceRequiredToNextLevel) return false;
    const auto reached = level(currentLevel + 1);
    if (!reached) {
        currentLevelExperienceAmount = present->experienceRequiredToNextLevel;
        totalExperienceAmount = std::min(totalExperienceAmount, totalExperienceAmountLimit);
        tell(totalExperienceAmountName, totalExperienceAmount);
        tell(currentLevelExperienceAmountName, currentLevelExperienceAmount);
        return false;
    }
    ++currentLevel;
    currentLevelInfo = reached;
    reached->levelUnlocked = true;
    currentLevelExperienceAmount -= present->experienceRequiredToNextLevel;
    currentLevelExperienceToNextLevel = reached->experienceRequiredToNextLevel;
    totalExperiencePoints += reached->experiencePointsAmount;
    for (const auto& its : reached->statInfoList) reward(*its);
    tell(totalExperiencePointsName, totalExperiencePoints);
    tell(currentLevelExperienceToNextLevelName, currentLevelExperienceToNextLevel);
    tell(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    tell(currentLevelName, currentLevel);
    updateExperienceInfo();
    if (startInitialized) showLevelUpPanel();
    reached->eventsOnLevelReached();
    return true;
}
void playerExperienceSystem::reward(const statInfo& its) {
    const float amount = its.useRandomRange ? static_cast<float>(roundToInt(randomFloat(its.randomRange.x, its.randomRange.y))) : its.statExtraValue;
    if (playerStatsManager && its.statIsAmount) playerStatsManager->increasePlayerStat(its.Name, amount);
    else if (playerStatsManager) playerStatsManager->enableOrDisableBoolPlayerStat(its.Name, its.newBoolState);
    if (its.unlockSkill && playerSkillManager) playerSkillManager->unlockSkillSlotByName(its.skillNameToUnlock);
}

void playerExperienceSystem::setExperienceMultiplier(float experienceMultiplierAmount, float experienceMultiplierDuration) {
    multiplierRoutine = multiplyFor(experienceMultiplierAmount, experienceMultiplierDuration);
}
routine playerExperienceSystem::multiplyFor(float amount, float duration) {
    currentExperienceMultiplier = amount;
    write(experienceMultiplerText, toText(amount));
    show(experienceMultiplierTextPanel, true);
    eventOnExperienceMultiplerEnabled();
    co_await seconds(duration);
    endMultiplier();
}
void playerExperienceSystem::endMultiplier() {
    currentExperienceMultiplier = 1;
    show(experienceMultiplierTextPanel, false);
    eventOnExperienceMultiplerDisabled();
}

// Spent

void playerExperienceSystem::getSkillPoints(int amountToUse) {
    totalExperiencePoints += amountToUse;
    tell(totalExperiencePointsName, totalExperiencePoints);
}
void playerExperienceSystem::useSkillPoints(int amountToUse) {
    totalExperiencePoints = std::max(totalExperiencePoints - amountToUse, 0);
    tell(totalExperiencePointsName, totalExperiencePoints);
    updateStatsInfo();
}
