/*
 * Looks up a character's skills by name or by place, changes their state and raises the events
 * that carry their effect. Calls by name change every skill of that name but read only the first.
 * Paid and free purchases both go through buy, which returns the price and leaves taking the
 * points to the caller. At the start, initializeSkillsValues reports the present state through a
 * separate set of initial events, after taking flags from a template if so configured. Switching
 * playerSkillsActive off stops that report and the changes of values by name, but not purchases or
 * unlocking.
 */
#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/stats/skillSettingsTemplate.h"
#include "blocks/named.h"

using skills = playerSkillsSystem;

// Turns a bad index into null, including the -1 that the index lookups answer when they find
// nothing.
template <class T>
static shared<T> elementOrNull(const std::vector<shared<T>>& list, int index) {
    return index >= 0 && index < static_cast<int>(list.size()) ? list[index] : nullptr;
}

// By name

std::vector<shared<skills::skillInfo>> skills::allNamed(const std::string& skillName) const {
    // Callers loop over this list of their own while raising events, so a listener that changes
    // the skill lists does not disturb their loop.
    std::vector<shared<skillInfo>> found;
    for (const auto& category : skillCategoryInfoList)
        for (const auto& skill : category->skillInfoList)
            if (skill->Name == skillName) found.push_back(skill);
    return found;
}

// A skill whose value really is -1 can't be told from a missing one by this answer.
float skills::getSkillValue(const std::string& skillName) const {
    const auto found = allNamed(skillName);
    return found.empty() ? -1 : found.front()->currentValue;
}

// False means either that the skill is off or that there is none of that name.
bool skills::getBoolSkillValue(const std::string& skillName) const {
    const auto found = allNamed(skillName);
    return !found.empty() && found.front()->currentBoolState;
}

// The event gets the amount added, not the new total: a value of 5 raised by 2 is stored as 7 and
// the event receives 2. A purchase raises the same event with the whole value, so listeners meet
// both.
void skills::increasePlayerSkill(const std::string& skillName, float skillExtraValue) {
    if (playerSkillsActive)
        for (const auto& skill : allNamed(skillName)) {
            skill->currentValue += skillExtraValue;
            skill->eventToIncreaseSkill(skillExtraValue);
        }
}

// Stores the value without raising an event, so whatever is bound to the skill does not hear of
// it.
void skills::updateSkillValue(const std::string& skillName, float newValue) {
    if (playerSkillsActive)
        for (const auto& skill : allNamed(skillName)) skill->currentValue = newValue;
}

void skills::enableOrDisableBoolPlayerSkill(const std::string& skillName, bool boolSkillValue) {
    if (playerSkillsActive)
        for (const auto& skill : allNamed(skillName)) {
            skill->currentBoolState = boolSkillValue;
            skill->eventToActivateBoolSkill(boolSkillValue);
        }
}

// The silent counterpart of enableOrDisableBoolPlayerSkill: the state changes, but no event is
// raised.
void skills::updateBoolSkillValue(const std::string& skillName, bool boolSkillValue) {
    if (playerSkillsActive)
        for (const auto& skill : allNamed(skillName)) skill->currentBoolState = boolSkillValue;
}

void skills::unlockSkillSlotByName(const std::string& skillName) {
    for (const auto& skill : allNamed(skillName)) skill->skillUnlocked = true;
}

int skills::getCategoryIndex(const std::string& categoryName) const { return indexNamed(skillCategoryInfoList, categoryName); }

// The answer is a place within the skill's own category and does not say which category that is.
// If the first category has two skills, the first skill of the second one still gives 0, so a
// caller needs the category from elsewhere.
int skills::getSkillIndex(const std::string& skillName) const {
    for (const auto& category : skillCategoryInfoList)
        if (const int index = indexNamed(category->skillInfoList, skillName); index >= 0) return index;
    return -1;
}

// An unknown category and an unknown skill both give -1.
int skills::getSkillIndex(const std::string& skillCategoryName, const std::string& skillName) const {
    const auto category = firstNamed(skillCategoryInfoList, skillCategoryName);
    return category ? indexNamed(category->skillInfoList, skillName) : -1;
}

shared<skills::skillInfo> skills::getSkillInfoByIndex(int categoryIndex, int skillIndex) const {
    const auto category = elementOrNull(skillCategoryInfoList, categoryIndex);
    return category ? elementOrNull(category->skillInfoList, skillIndex) : nullptr;
}

// Bought

int skills::useSkillPoints(int categoryIndex, int skillIndex, int totalSkillPoints, bool ignoreSkillPoints) {
    // An unknown place is answered with -1, just like a price that is too high.
    const auto skill = getSkillInfoByIndex(categoryIndex, skillIndex);
    return skill ? buy(skill, totalSkillPoints, ignoreSkillPoints) : -1;
}

// Makes one purchase per call, not all of them: a skill with levels is begun by the first call and
// gains one level with each further call. Complete skills are left alone.
void skills::getSkillByName(const std::string& skillName) {
    for (const auto& skill : allNamed(skillName))
        if (!skill->skillComplete) buy(skill, 0, true);
}

/// The first purchase of a skill with levels only begins it.
int skills::buy(const shared<skillInfo>& skill, int availablePoints, bool isFree) {
    // Must be read before skillActive is set below, or the first purchase would already count as
    // one of a level.
    const bool buysLevel = skill->useSkillLevel && skill->skillActive;
    const int levelIndex = skill->currentSkillLevel, lastIndex = static_cast<int>(skill->skillLevelInfoList.size()) - 1;
    const auto level = buysLevel ? elementOrNull(skill->skillLevelInfoList, levelIndex) : nullptr;
    // Beginning a skill costs its own price, a level costs the price of that level, and a level
    // that isn't in the list costs nothing.
    const int cost = !buysLevel ? skill->neededSkillPoints : level ? level->neededSkillPoints : 0;
    // Nothing has been changed up to here, so a refusal leaves the skill as it was.
    if (cost > availablePoints && !isFree) return -1;

    // Set before the events, so a listener can look up what is being bought; the level is null
    // when the purchase only begins the skill.
    currentSkillInfo = skill;
    currentSkillLevelInfo = level;
    skill->skillActive = skill->skillUnlocked = true;  // a skill got for free can be levelled up, too
    if (buysLevel) {
        // With three levels the index goes 0, 1, 2 and then stays at 2, where the skill becomes
        // complete; together with the purchase that begins it that makes four. An empty list has
        // the last index -1, so the next purchase after the beginning completes the skill.
        skill->currentSkillLevel = clamp(levelIndex + 1, 0, std::max(lastIndex, 0));
        if (levelIndex >= lastIndex) skill->skillComplete = true;
    } else if (!skill->useSkillLevel) skill->skillComplete = true;
    // Every purchase, also that of a level, puts the skill back to its configured values. Both are
    // stored before the first event, so listeners find the finished state.
    if (skill->useFloatValue) skill->currentValue = skill->valueToConfigure;
    if (skill->useBoolValue) skill->currentBoolState = skill->boolStateToConfigure;

    if (skill->useFloatValue) skill->eventToIncreaseSkill(skill->currentValue);
    if (skill->useBoolValue) skill->eventToActivateBoolSkill(skill->currentBoolState);
    if (buysLevel) logInformation("level " + toText(levelIndex));
    // The level's events come after the skill's own, so where both set the same thing, the level
    // has the last word.
    if (level && level->useFloatValue) level->eventToIncreaseSkill(level->currentValue);
    if (level && level->useBoolValue) level->eventToActivateBoolSkill(level->currentBoolState);
    logInformation(skill->Name + " True");
    // The price is returned even when the purchase was free of charge.
    return cost;
}

// What a character begins with

/// Of a skill with levels the last one bought counts, none before the first.
static shared<skills::skillLevelInfo> lastBoughtLevel(const skills::skillInfo& skill) {
    if (!skill.useSkillLevel || !skill.skillActive) return nullptr;
    // While levels remain, currentSkillLevel is the next one, so the last bought lies one before
    // it: 2 means index 1. In a complete skill it is the last one itself. A skill just begun gives
    // -1 and so null.
    return elementOrNull(skill.skillLevelInfoList, skill.skillComplete ? skill.currentSkillLevel : skill.currentSkillLevel - 1);
}

static void callInitialEvents(const skills::skillInfo& skill) {
    if (skill.useFloatValue) skill.eventToInitializeSkill(skill.currentValue);
    // With two events the state picks which one is raised, and neither carries a value.
    if (skill.useBoolValue && skill.useTwoEventsForActiveAndNotActive)
        (skill.currentBoolState ? skill.eventToInitializeSkillActive : skill.eventToInitializeSkillNotActive)();
    else if (skill.useBoolValue) skill.eventToInitializeBoolSkill(skill.currentBoolState);
    const auto level = lastBoughtLevel(skill);
    if (level && level->useFloatValue) level->eventToInitializeSkill(level->currentValue);
    if (level && level->useBoolValue) level->eventToInitializeBoolSkill(level->currentBoolState);
}

// Levels count as well, as their listeners alone are enough for the initial events to have an
// effect.
static bool hasInitialListeners(const skills::skillInfo& skill) {
    const auto hasListeners = [](const auto& info) {
        return info.eventToInitializeSkill.hasListener() || info.eventToInitializeBoolSkill.hasListener();
    };
    return hasListeners(skill) || skill.eventToInitializeSkillActive.hasListener() || skill.eventToInitializeSkillNotActive.hasListener()
            || std::ranges::any_of(skill.skillLevelInfoList, [&](const auto& level) { return hasListeners(*level); });
}

/// Without initial listeners: raises all purchase events instead.
void skills::buyCompletely(const shared<skillInfo>& skill) {
    // The template has already marked the skill as complete, which would end the loop below before
    // it bought anything.
    skill->skillActive = skill->skillComplete = false;
    skill->currentSkillLevel = 0;
    while (!skill->skillComplete) buy(skill, 0, true);
}

// Reports each enabled skill once, whether bought or not, with the values it has now. It has to
// run after a saved game has been put in place and isLoadingGame set, since both decide what is
// reported.
void skills::initializeSkillsValues() {
    if (!playerSkillsActive || !initializeSkillsValuesAtStartActive) return;
    const bool fromTemplate = initializeValuesWhenNotLoadingFromTemplate && !isLoadingGame;
    // The template takes precedence: with it a new game is initialized even if initialization is
    // otherwise reserved for loaded games.
    if (fromTemplate) loadSettingsFromTemplate(false);
    else if (initializeSkillsOnlyWhenLoadingGame && !isLoadingGame) return;
    for (const auto& category : skillCategoryInfoList)
        for (const auto& skill : category->skillInfoList) {
            if (!skill->skillEnabled) continue;
            const int lastIndex = static_cast<int>(skill->skillLevelInfoList.size()) - 1;
            // an older game may have had more of them
            if (skill->useSkillLevel) skill->currentSkillLevel = clamp(skill->currentSkillLevel, 0, std::max(lastIndex, 0));
            if (fromTemplate && skill->skillCompleteFromTemplate) {
                // With nobody listening to the initial events, the skill is bought step by step,
                // so that the purchase events bring about its effect.
                if (!hasInitialListeners(*skill)) {
                    buyCompletely(skill);
                    continue;
                }
                // The template stores no values, so a complete skill is given its configured ones
                // here before they are reported.
                skill->currentValue = skill->valueToConfigure;
                skill->currentBoolState = skill->boolStateToConfigure;
                skill->skillUnlocked = skill->skillActive = true;
                // As skillComplete is already set, lastBoughtLevel takes this index as it is. An
                // empty list gives -1, for which it finds no level.
                skill->currentSkillLevel = lastIndex;
            }
            callInitialEvents(*skill);
        }
}

// Matches by category name and then by skill name; whatever the template doesn't mention keeps its
// flags.
void skills::loadSettingsFromTemplate(bool loadingFromEditor) {
    if (!mainSkillSettingsTemplate) return;
    for (const auto& category : skillCategoryInfoList) {
        const auto storedCategory = firstNamed(mainSkillSettingsTemplate->skillTemplateCategoryInfoList, category->Name);
        if (storedCategory)
            for (const auto& skill : category->skillInfoList)
                if (const auto storedSkill = firstNamed(storedCategory->skillTemplateInfoList, skill->Name)) {
                    skill->skillEnabled = storedSkill->skillEnabled;
                    // The second flag remembers where the completion came from, so that
                    // initializeSkillsValues can supply the values and levels that go with it.
                    skill->skillCompleteFromTemplate = skill->skillComplete = storedSkill->skillComplete;
                }
    }
    if (loadingFromEditor) logInformation("Skills values loaded from template");
}

// For tools

void skills::saveSettingsToTemplate() {
    if (!mainSkillSettingsTemplate) return;
    using skillTemplateInfo = skillSettingsTemplate::skillTemplateInfo;
    auto& storedCategories = mainSkillSettingsTemplate->skillTemplateCategoryInfoList;
    // The template is built anew from the present skills, so entries for skills that no longer
    // exist disappear.
    storedCategories.clear();
    for (const auto& category : skillCategoryInfoList) {
        const auto storedCategory = storedCategories.emplace_back(std::make_shared<skillSettingsTemplate::skillTemplateCategoryInfo>());
        storedCategory->Name = category->Name;
        for (const auto& skill : category->skillInfoList)
            storedCategory->skillTemplateInfoList.push_back(std::make_shared<skillTemplateInfo>(skillTemplateInfo{
                    // The values are given by position, so their order must follow that of the
                    // members of skillTemplateInfo.
                    skill->Name, skill->skillEnabled, skill->skillComplete}));
    }
    logInformation("Skills values saved to template");
}

// Touches the template only; the skills take the state over when loadSettingsFromTemplate runs
// next.
void skills::setAllSkillsCompleteStateOnTemplate(bool state) {
    if (!mainSkillSettingsTemplate) return;
    for (const auto& category : mainSkillSettingsTemplate->skillTemplateCategoryInfoList)
        for (const auto& skill : category->skillTemplateInfoList) skill->skillComplete = state;
    logInformation("All skills complete state configured as " + toText(state));
}

void skills::enableAllSkillsOnEditor() {
    for (std::size_t i = 0; i < skillCategoryInfoList.size(); ++i) enableSkillsOnEditor(static_cast<int>(i));
}

void skills::disableAllSkillsOnEditor() {
    for (std::size_t i = 0; i < skillCategoryInfoList.size(); ++i) disableSkillsOnEditor(static_cast<int>(i));
}

void skills::enableOrDisableSkillsOnEditor(bool state, int categoryIndex) {
    if (const auto category = elementOrNull(skillCategoryInfoList, categoryIndex))
        for (const auto& skill : category->skillInfoList) skill->skillEnabled = state;
}

// Sets values only: no event is raised and nothing counts as bought.
void skills::activateOrDeactivateSkillsOnEditor(bool state, int categoryIndex) {
    if (const auto category = elementOrNull(skillCategoryInfoList, categoryIndex))
        for (const auto& skill : category->skillInfoList) {
            if (!skill->skillEnabled) continue;
            // Activating gives the configured state and deactivating its opposite, so a skill
            // configured as false becomes true when deactivated. A skill that uses a switch keeps
            // its number untouched.
            if (skill->useBoolValue) skill->currentBoolState = skill->boolStateToConfigure == state;
            else skill->currentValue = state ? skill->valueToConfigure : 0;
        }
}
