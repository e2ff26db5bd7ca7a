// Experience, levels, points and rewards.
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"

// Earlier levels are granted before the stats are written and the HUD is set up, so both begin
// with the final totals.
void playerExperienceSystem::start() {
    run(enableAnnouncementsLater());  // even if still disabled
    if (!experienceSystemEnabled) {
        setActiveIfPresent(experienceSliderPanel, false);
        if (useEventIfSystemDisabled) eventIfSystemDisabled();
        return;
    }
    // A loaded game brings its own totals; granting the earlier levels again would count them
    // twice. Without a stats manager the game counts as new.
    const bool isNewGame = !playerStatsManager || !playerStatsManager->isLoadingGame;
    if (setLevelManually && isNewGame) grantEarlierLevels();
    if (const auto current = findLevel(currentLevel)) currentLevelExperienceToNextLevel = current->experienceRequiredToNextLevel;
    updateStat(totalExperiencePointsName, totalExperiencePoints);
    updateStat(currentLevelExperienceToNextLevelName, currentLevelExperienceToNextLevel);
    updateStat(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    updateStat(totalExperienceAmountName, totalExperienceAmount);
    updateStat(currentLevelName, currentLevel);
    initializeHUD();
}

routine playerExperienceSystem::enableAnnouncementsLater() {
    co_await seconds(0.3);
    startInitialized = true;
}

// Beginning at level 3 adds the experience required by levels 1 and 2, and the points of levels 2
// and 3, whose events fire as well.
void playerExperienceSystem::grantEarlierLevels() {
    for (int number = 1; number < currentLevel; ++number) {
        // Only the upper level needs a check: if number + 1 exists, so does number.
        const auto below = findLevel(number), reached = findLevel(number + 1);
        if (!reached) return logWarning("WARNING: there are fewer levels than the one that the character begins with", this);
        totalExperienceAmount += below->experienceRequiredToNextLevel;
        totalExperiencePoints += reached->experiencePointsAmount;
        reached->levelUnlocked = true;
        reached->eventsOnLevelReached();
    }
}

// Level 1 is at index 0. Level 0, negative numbers and those past the end of the list give null,
// which callers use to detect the last level.
shared<playerExperienceSystem::levelInfo> playerExperienceSystem::findLevel(int number) const {
    return number >= 1 && number <= static_cast<int>(levelInfoList.size()) ? levelInfoList[number - 1] : nullptr;
}

// Stats are floats, which hold whole numbers exactly up to 16777216; the default
// totalExperienceAmountLimit of 9999999 lies below that.
void playerExperienceSystem::updateStat(const std::string& stat, int value) const {
    if (playerStatsManager) playerStatsManager->updateStatValue(stat, static_cast<float>(value));
}

// Gained

void playerExperienceSystem::getExperienceAmount(int newExperienceAmount, ref<transform> objectTransform,
        bool useTransformAsExpTextPosition, const std::string& extraExperienceText) {
    if (!experienceSystemEnabled) return;
    // The multiplier is made whole before it is applied, so 50 gained at 2.5 counts as 100.
    const int amount = newExperienceAmount * toInt(currentExperienceMultiplier);
    totalExperienceAmount += amount;
    currentLevelExperienceAmount += amount;
    updateExperienceInfo();
    updateStat(totalExperienceAmountName, totalExperienceAmount);
    updateStat(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    // One gain can pass several levels. With 100 and then 150 required, 300 at level 1 leaves 200
    // at level 2 and 50 at level 3, where the loop ends if more than 50 is needed.
    while (checkIncreasePlayerLevel()) {}
    if (startInitialized) showGain(amount, objectTransform, useTransformAsExpTextPosition, extraExperienceText);
}

/// The event comes last: it may bring experience itself.
bool playerExperienceSystem::checkIncreasePlayerLevel() {
    const auto current = findLevel(currentLevel);
    // A level without an entry in the list also ends the rise, as does the maximum level; the
    // experience gained is kept in both cases.
    if ((useMaxLevel && currentLevel >= maxLevel) || !current || currentLevelExperienceAmount < current->experienceRequiredToNextLevel)
        return false;
    const auto reached = findLevel(currentLevel + 1);
    if (!reached) {
        // On the last level there is nothing to rise to, so its experience is held at the
        // requirement and the total is capped. Both were already written as stats by
        // getExperienceAmount and must be written again.
        currentLevelExperienceAmount = current->experienceRequiredToNextLevel;
        totalExperienceAmount = std::min(totalExperienceAmount, totalExperienceAmountLimit);
        updateStat(totalExperienceAmountName, totalExperienceAmount);
        updateStat(currentLevelExperienceAmountName, currentLevelExperienceAmount);
        return false;
    }
    ++currentLevel;
    currentLevelInfo = reached;
    reached->levelUnlocked = true;
    // What exceeds the old level's requirement carries over into the new one. It is subtracted
    // through current, since currentLevel already points one further.
    currentLevelExperienceAmount -= current->experienceRequiredToNextLevel;
    currentLevelExperienceToNextLevel = reached->experienceRequiredToNextLevel;
    totalExperiencePoints += reached->experiencePointsAmount;
    for (const auto& info : reached->statInfoList) giveReward(*info);
    updateStat(totalExperiencePointsName, totalExperiencePoints);
    updateStat(currentLevelExperienceToNextLevelName, currentLevelExperienceToNextLevel);
    updateStat(currentLevelExperienceAmountName, currentLevelExperienceAmount);
    updateStat(currentLevelName, currentLevel);
    updateExperienceInfo();
    // Levels gained within the first moments after start are not shown, but their rewards and
    // events still come.
    if (startInitialized) showLevelUpPanel();
    reached->eventsOnLevelReached();
    return true;
}

void playerExperienceSystem::giveReward(const statInfo& info) {
    // A random reward is rounded to a whole number, so 3.7 drawn from 2 to 5 gives 4; a fixed one
    // keeps its fraction.
    const float amount =
            info.useRandomRange ? static_cast<float>(roundToInt(randomFloat(info.randomRange.x, info.randomRange.y))) : info.statExtraValue;
    if (playerStatsManager && info.statIsAmount) playerStatsManager->increasePlayerStat(info.Name, amount);
    else if (playerStatsManager) playerStatsManager->enableOrDisableBoolPlayerStat(info.Name, info.newBoolState);
    // Independent of the stat above: one reward can change a stat and unlock a skill as well.
    if (info.unlockSkill && playerSkillManager) playerSkillManager->unlockSkillSlotByName(info.skillNameToUnlock);
}

void playerExperienceSystem::setExperienceMultiplier(float experienceMultiplierAmount, float experienceMultiplierDuration) {
    // Kept in a slot so that stopSetExperienceMultiplier can cancel the wait; endMultiplier is
    // then not reached by the routine and the multiplier stays in force.
    multiplierRoutine = runMultiplier(experienceMultiplierAmount, experienceMultiplierDuration);
}

routine playerExperienceSystem::runMultiplier(float amount, float duration) {
    currentExperienceMultiplier = amount;
    writeText(experienceMultiplerText, toText(amount));
    setActiveIfPresent(experienceMultiplierTextPanel, true);
    eventOnExperienceMultiplerEnabled();
    co_await seconds(duration);
    endMultiplier();
}

void playerExperienceSystem::endMultiplier() {
    // Returns to 1, not to whatever multiplier was in force before.
    currentExperienceMultiplier = 1;
    setActiveIfPresent(experienceMultiplierTextPanel, false);
    eventOnExperienceMultiplerDisabled();
}

// Spent

void playerExperienceSystem::getSkillPoints(int amountToUse) {
    totalExperiencePoints += amountToUse;
    updateStat(totalExperiencePointsName, totalExperiencePoints);
}

void playerExperienceSystem::useSkillPoints(int amountToUse) {
    // Spending 5 of 3 points leaves 0 and reports no shortfall, so a caller that must refuse the
    // purchase has to compare with getSkillPointsAmount first.
    totalExperiencePoints = std::max(totalExperiencePoints - amountToUse, 0);
    updateStat(totalExperiencePointsName, totalExperiencePoints);
    updateStatsInfo();
}
