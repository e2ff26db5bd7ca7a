#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

// Stats, skills and options, as saved games hold them: by their places in the lists. Abilities on direct keys have names.

struct persistanceStatInfo {
    float currentValue = 0;
    bool currentBoolState = false;
};

struct persistancePlayerStatInfo {
    int playerID = 0;
    std::vector<shared<persistanceStatInfo>> statsList;
};

struct persistancePlayerStatsListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerStatInfo>> playerStatsList;
};

struct persistanceSkillInfo {
    bool skillUnlocked = false, skillActive = false, skillComplete = false;
    float currentValue = 0;
    bool currentBoolState = false;
    int currentSkillLevel = 0;
};

struct persistanceCategorySkillInfo {
    std::vector<shared<persistanceSkillInfo>> skillsList;
};

struct persistancePlayerCategorySkillInfo {
    int playerID = 0;
    std::vector<shared<persistanceCategorySkillInfo>> categorySkillsList;
};

struct persistancePlayerSkillsListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerCategorySkillInfo>> playerSkillsList;
};

struct persistanceOptionsInfo {
    bool currentScrollBarValue = false;
    float currentSliderValue = 0;
    bool currentToggleValue = false;
};

struct persistancePlayerOptionsInfo {
    int playerID = 0;
    std::vector<shared<persistanceOptionsInfo>> optionsList;
};

struct persistancePlayerOptionsListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistancePlayerOptionsInfo>> playerOptionsList;
};

struct persistanceAbilityKeysInfo {
    int playerID = 0;
    std::string currentAbilityName;
    std::vector<std::string> abilityNameList;     // by keys
    std::vector<std::string> quickPlaceNameList;  // by digits
};

struct persistanceAbilityKeysListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistanceAbilityKeysInfo>> playerAbilityKeysList;
};
