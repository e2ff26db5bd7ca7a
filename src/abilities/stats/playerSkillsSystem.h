#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class skillSettingsTemplate;

/// What a character can learn. A skill is locked, free to be bought, bought, and complete; some have levels, each with a price
/// of its own. What it does is bound to its events: a speed, a factor of damage, a switch. Names match exactly.
class playerSkillsSystem : public component {
public:
    struct skillLevelInfo {
        std::string skillLevelDescription;
        int neededSkillPoints = 1;
        bool useFloatValue = false;
        float currentValue = 0;
        eventParameters::eventToCallWithAmount eventToInitializeSkill, eventToIncreaseSkill;
        bool useBoolValue = false, currentBoolState = false;
        eventParameters::eventToCallWithBool eventToInitializeBoolSkill, eventToActivateBoolSkill;
    };

    struct skillInfo {
        std::string Name;
        bool skillEnabled = true;
        std::string skillDescription;
        int neededSkillPoints = 1;                                               ///< To have it at all; its levels come on top.
        bool skillUnlocked = false, skillActive = false, skillComplete = false;  ///< May be bought; is bought; all of it.
        bool useFloatValue = false;
        float currentValue = 0, valueToConfigure = 0;  ///< Now; once it is bought.
        eventParameters::eventToCallWithAmount eventToInitializeSkill, eventToIncreaseSkill;
        bool useBoolValue = false, currentBoolState = false, boolStateToConfigure = false;
        eventParameters::eventToCallWithBool eventToInitializeBoolSkill, eventToActivateBoolSkill;
        bool useTwoEventsForActiveAndNotActive = false;
        event<> eventToInitializeSkillActive, eventToInitializeSkillNotActive;
        bool useSkillLevel = false;
        int currentSkillLevel = 0;  ///< The next one to be bought; when it is complete, the last one.
        std::vector<shared<skillLevelInfo>> skillLevelInfoList;
        bool skillCompleteFromTemplate = false;
    };

    struct skillCategoryInfo {
        std::string Name;
        std::vector<shared<skillInfo>> skillInfoList;
    };

    bool playerSkillsActive = true;
    bool initializeSkillsValuesAtStartActive = true;
    bool initializeSkillsOnlyWhenLoadingGame = false;
    bool saveCurrentPlayerSkillsToSaveFile = false;
    std::vector<shared<skillCategoryInfo>> skillCategoryInfoList;  ///< Indices never change during a game.
    shared<skillInfo> currentSkillInfo;
    shared<skillLevelInfo> currentSkillLevelInfo;
    bool isLoadingGame = false;  ///< The state is that of a saved game.
    bool initializeValuesWhenNotLoadingFromTemplate = false;
    ref<skillSettingsTemplate> mainSkillSettingsTemplate;

    void initializeSkillsValues();  ///< Tells everybody what the character has learnt.

    void increasePlayerSkill(const std::string& skillName, float skillExtraValue);
    float getSkillValue(const std::string& skillName) const;  ///< -1: there is none.
    void updateSkillValue(const std::string& skillName, float newValue);
    void enableOrDisableBoolPlayerSkill(const std::string& skillName, bool boolSkillValue);
    bool getBoolSkillValue(const std::string& skillName) const;
    void updateBoolSkillValue(const std::string& skillName, bool boolSkillValue);

    shared<skillInfo> getSkillInfoByIndex(int categoryIndex, int skillIndex) const;  ///< None: there is no such place.
    /// Buys it, or its next level. Answers what it costs, for the caller to take; -1 when there are not so many points.
    int useSkillPoints(int categoryIndex, int skillIndex, int totalSkillPoints, bool ignoreSkillPoints);
    void getSkillByName(const std::string& skillName);  ///< For free, even a locked one.
    void unlockSkillSlotByName(const std::string& skillName);
    int getCategoryIndex(const std::string& categoryName) const;
    int getSkillIndex(const std::string& skillName) const;
    int getSkillIndex(const std::string& skillCategoryName, const std::string& skillName) const;

    void setPlayerSkillsActiveState(bool state) { playerSkillsActive = state; }

    // For tools that prepare a character.
    void loadSettingsFromTemplate(bool loadingFromEditor);
    void saveSettingsToTemplate();
    void setAllSkillsCompleteStateOnTemplate(bool state);
    void enableAllSkillsOnEditor();
    void disableAllSkillsOnEditor();

    void enableSkillsOnEditor(int categoryIndex) { enableOrDisableSkillsOnEditor(true, categoryIndex); }

    void disableSkillsOnEditor(int categoryIndex) { enableOrDisableSkillsOnEditor(false, categoryIndex); }

    void enableOrDisableSkillsOnEditor(bool state, int categoryIndex);

    void activateSkillsOnEditor(int categoryIndex) { activateOrDeactivateSkillsOnEditor(true, categoryIndex); }

    void deactivateSkillsOnEditor(int categoryIndex) { activateOrDeactivateSkillsOnEditor(false, categoryIndex); }

    void activateOrDeactivateSkillsOnEditor(bool state, int categoryIndex);

private:
    std::vector<shared<skillInfo>> allNamed(const std::string& skillName) const;
    int buy(const shared<skillInfo>& skill, int availablePoints, bool isFree);
    void buyCompletely(const shared<skillInfo>& skill);
};
