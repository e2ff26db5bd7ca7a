#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/playerStatsSystem.h"
#include "abilities/stats/skillSettingsTemplate.h"
#include "abilities/stats/staminaSystem.h"
#include "damage/health.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class skills : public testScene {
protected:
    playerSkillsSystem* its = nullptr;
    witness* ear = nullptr;

    void SetUp() override {
        const auto who = build(R"({ "witness": {}, "playerSkillsSystem": { "skillCategoryInfoList": [ { "Name": "body", "skillInfoList": [
            { "Name": "swim", "neededSkillPoints": 2, "useFloatValue": true, "valueToConfigure": 5, "eventToIncreaseSkill": [ { "call": "hear" } ], "eventToInitializeSkill": [ { "call": "hear" } ] },
            { "Name": "run", "neededSkillPoints": 1, "useSkillLevel": true, "skillLevelInfoList": [
                { "neededSkillPoints": 2, "useFloatValue": true, "currentValue": 10, "eventToIncreaseSkill": [ { "call": "hear" } ], "eventToInitializeSkill": [ { "call": "hear" } ] },
                { "neededSkillPoints": 3, "useFloatValue": true, "currentValue": 20, "eventToIncreaseSkill": [ { "call": "hear" } ], "eventToInitializeSkill": [ { "call": "hear" } ] },
                { "neededSkillPoints": 4, "useFloatValue": true, "currentValue": 30, "eventToIncreaseSkill": [ { "call": "hear" } ], "eventToInitializeSkill": [ { "call": "hear" } ] } ] } ] } ] } })");
        its = who->get<playerSkillsSystem>().get();
        ear = who->get<witness>().get();
    }
};

TEST_F(skills, areBoughtForTheirPrice) {
    EXPECT_EQ(its->useSkillPoints(0, 0, 1, false), -1);
    EXPECT_FALSE(its->getSkillInfoByIndex(0, 0)->skillActive);
    EXPECT_EQ(its->useSkillPoints(0, 0, 2, false), 2);
    EXPECT_TRUE(its->getSkillInfoByIndex(0, 0)->skillComplete && ear->take() == "5" && its->getSkillValue("swim") == 5);
    EXPECT_EQ(its->useSkillPoints(3, 9, 99, false), -1);
}

TEST_F(skills, withLevelsAreBoughtStepByStep) {
    const auto run = its->getSkillInfoByIndex(0, 1);
    std::string prices;
    for (int i = 0; i < 4; ++i) prices += toText(its->useSkillPoints(0, 1, 9, false));
    EXPECT_EQ(prices + " " + ear->take(), "1234 10 20 30");
    EXPECT_TRUE(run->skillComplete && run->currentSkillLevel == 2);
}

TEST_F(skills, aSavedOneBeginsWithTheLastLevelThatWasBought) {
    const auto run = its->getSkillInfoByIndex(0, 1);

    struct {
        int next;
        bool complete;
        const char* heard;
    } const cases[] = {{0, false, "0"}, {1, false, "0 10"}, {2, true, "0 30"}, {9, true, "0 30"}};

    for (const auto& saved : cases) {
        run->skillActive = true;
        run->currentSkillLevel = saved.next;
        run->skillComplete = saved.complete;
        its->initializeSkillsValues();
        EXPECT_EQ(ear->take(), saved.heard) << saved.next;
    }
}

using learning = playerScene;

TEST_F(learning, moreHealthAndEnergyAreToldAndStayInASavedGame) {
    makePlayer();
    seconds(0.5f);
    playerSkillsSystem& its = *part<playerSkillsSystem>();
    playerStatsSystem& stats = *part<playerStatsSystem>();
    for (const int health : {110, 120, 135, 160}) {
        its.getSkillByName("Thick Skin");
        EXPECT_EQ(stats.getStatValue("Max Health"), health) << "each step is worth its points";
    }
    its.getSkillByName("Inner Fire");
    EXPECT_EQ(stats.getStatValue("Max Energy"), 130);
    part<health>()->initializeMaxHealthAmount(1);
    part<otherPowers>()->initializeMaxPowerAmount(1);
    stats.isLoadingGame = its.isLoadingGame = true;
    stats.initializeStatsValues();
    its.initializeSkillsValues();
    EXPECT_EQ(part<health>()->maxHealthAmount, 160);
    EXPECT_EQ(part<otherPowers>()->getMaxEnergyAmount(), 130);
}

TEST_F(learning, aPresentThatOneHasChangesNothing) {
    makePlayer();
    seconds(0.5f);
    for (int i = 0; i < 2; ++i) part<playerSkillsSystem>()->getSkillByName("Long Run");
    EXPECT_EQ(part<staminaSystem>()->originalStaminaAmount, 130);
}

TEST_F(learning, aPreparedSkillHasItsEffect) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerSkillsSystem>();
    its->mainSkillSettingsTemplate = asset::make<skillSettingsTemplate>("prepared");
    its->saveSettingsToTemplate();
    its->setAllSkillsCompleteStateOnTemplate(true);
    its->initializeValuesWhenNotLoadingFromTemplate = true;
    its->initializeSkillsValues();
    EXPECT_GT(part<health>()->maxHealthAmount, 100);
}
