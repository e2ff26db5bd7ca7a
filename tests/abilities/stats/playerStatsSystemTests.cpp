#include "abilities/powers/otherPowers.h"
#include "abilities/stats/persuasionSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "damage/health.h"
#include "inventory/inventoryWeightManager.h"
#include "inventory/trade/currencySystem.h"
#include "melee/grab/grabObjects.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class stats : public testScene {
protected:
    playerStatsSystem* its = nullptr;
    witness* ear = nullptr;

    void make(const std::string& list, const std::string& more = "") {
        const auto who = build(R"({ "witness": {}, "playerStatsSystem": { "statInfoList": [)" + list + "]" + more + " } }");
        its = who->get<playerStatsSystem>().get();
        ear = who->get<witness>().get();
    }

    static std::string heard(const std::string& name, const std::string& more) {
        std::string text = R"({ "Name": ")" + name + '"' + more;
        for (const char* event : {"eventToIncreaseStat", "eventToUseStat", "eventToAddAmount", "eventToInitializeStat"})
            text += std::string(R"(, ")") + event + R"(": [ { "call": "hear", "with": ")" + event[7] + R"(" }, { "call": "hear" } ])";
        return text + " }";
    }
};

TEST_F(stats, changesStayWithinTheirLimitsAndTellWhatWasAskedFor) {
    struct {
        const char* setting;
        float before;
        std::function<void(playerStatsSystem&)> act;
        float after;
        const char* said;
    } const cases[] = {
            {"", 3, [](auto& s) { s.usePlayerStat("a", 5); }, 0, "U 5"},
            {R"(, "useMaxAmount": true, "maxAmount": 100)", 95, [](auto& s) { s.addOrRemovePlayerStateAmount("a", 10); }, 100, "A 10"},
            {"", 3, [](auto& s) { s.addOrRemovePlayerStateAmount("a", -5); }, 0, "U 5"},
            {"", 3, [](auto& s) { s.increasePlayerStat("a", -8); }, -5, "I -8"},
            {R"(, "useMaxAmount": true, "maxAmount": 100)", 3, [](auto& s) { s.increasePlayerStat("a", -8); }, 0, "I -8"},
            {R"(, "useMaxAmount": true, "useOtherStatAsMaxAmount": true, "otherStatAsMaxAmountName": "b")", 0,
                    [](auto& s) { s.updateStatValue("a", 250); }, 200, ""},
            {R"(, "useMaxAmount": true, "useOtherStatAsMaxAmount": true, "otherStatAsMaxAmountName": "none")", 0,
                    [](auto& s) { s.updateStatValue("a", 250); }, 250, ""},
            {"", 7, [](auto& s) { s.setPlayerStatsActiveState(false), s.usePlayerStat("a", 5), s.updateStatValue("a", 1); }, 7, ""},
            {"", 7, [](auto& s) { s.usePlayerStat("none", 5), s.usePlayerStatByIndex(-1, 5); }, 7, ""},
    };

    for (const auto& each : cases) {
        make(heard("a", std::string(each.setting) + R"(, "currentValue": )" + toText(each.before))
                + R"(, { "Name": "b", "currentValue": 200 })");
        each.act(*its);
        EXPECT_EQ(its->getStatValue("a"), each.after) << each.setting << each.said;
        EXPECT_EQ(ear->take(), each.said);
        world().clear(true);
    }
}

TEST_F(stats, ofOneNameAllAreAddedToAndTheFirstIsRead) {
    make(R"({ "Name": "a", "currentValue": 1, "useMaxAmount": false, "maxAmount": 5 }, { "Name": "a", "currentValue": 4, "useMaxAmount": true, "maxAmount": 5 })");
    its->addOrRemovePlayerStateAmount("a", 2);
    its->usePlayerStat("a", 1);
    EXPECT_EQ(its->getStatValue("a"), 2);
    EXPECT_EQ(its->getStatValueByIndex(1), 5);
    EXPECT_EQ(its->getStatMaxAmountByName("a"), -1) << "the first one has no limit";
    EXPECT_EQ(its->getStatValue("none"), -1);
}

TEST_F(stats, whoStandsForTheListenersHearsInTheirPlace) {
    const auto who = build(
            R"({ "persuasionSystem": {}, "playerStatsSystem": { "statInfoList": [ { "Name": "charm", "currentValue": 9.9, "useCustomStatTypeForEvents": true, "customStatType": "." } ] } })");
    who->get<playerStatsSystem>()->initializeStatsValues();
    for (const float used : {1.9f, 0.9f}) who->get<playerStatsSystem>()->usePlayerStat("charm", used);
    EXPECT_EQ(who->get<persuasionSystem>()->currentPersuasionAmount, 8) << "whole points of each change";
}

TEST_F(stats, theBeginningIsToldOnceItIsWanted) {
    const std::string list = heard("a", R"(, "currentValue": 5)")
            + R"(, { "Name": "b", "statIsAmount": false, "initializeStatWithThisValue": false, "eventToInitializeBoolStatOnComponent": [ { "call": "hearNothing" } ] })";
    make(list);
    its->initializeStatsValues();
    EXPECT_EQ(ear->take(), "I 5 -");
    make(list, R"(, "initializeStatsOnlyWhenLoadingGame": true)");
    its->initializeStatsValues();
    EXPECT_EQ(ear->take(), "");
    its->isLoadingGame = true;
    its->initializeStatsValues();
    EXPECT_EQ(ear->take(), "I 5 -");
}

using owned = playerScene;

/// What a scene gives the owners counts, whatever the stats say of others.
TEST_F(owned, aNewGameBeginsWithWhatTheOwnersHave) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "health": { "healthAmount": 250, "maxHealthAmount": 250 }, "otherPowers": { "shootsettings": { "powerAmount": 180 } }, "currencySystem": { "currentMoneyAmount": 500 },
        "inventoryWeightManager": { "inventoryWeightLimit": 70 }, "grabObjects": { "strengthAmount": 90 }, "playerExperienceSystem": { "setLevelManually": true, "currentLevel": 3 } } ])");
    part<playerStatsSystem>()->initializeStatsValues();
    seconds(0.5f);
    std::string said;
    for (const char* name : {"Max Health", "Current Health", "Max Energy", "Current Energy", "Money", "Inventory Weight Limit", "Strength",
                 "Level", "Skill Points"})
        said += toText(part<playerStatsSystem>()->getStatValue(name)) + " ";
    EXPECT_EQ(said, "250 250 180 180 500 70 90 3 2 ");
    EXPECT_TRUE(part<health>()->healthAmount == 250 && part<currencySystem>()->currentMoneyAmount == 500
            && part<playerExperienceSystem>()->currentLevel == 3);
}

TEST_F(owned, whatChangesByItsNameChangesForItsOwner) {
    makePlayer();
    seconds(0.5f);
    playerStatsSystem& stats = *part<playerStatsSystem>();

    struct {
        const char* name;
        std::function<float()> amount;
        bool canBeUsed;
    } const numbers[] = {{"Current Health", [&] { return part<health>()->healthAmount; }, true},
            {"Max Health", [&] { return part<health>()->maxHealthAmount; }, false},
            {"Current Energy", [&] { return part<otherPowers>()->getCurrentEnergyAmount(); }, true},
            {"Max Energy", [&] { return part<otherPowers>()->getMaxEnergyAmount(); }, false},
            {"Skill Points", [&] { return static_cast<float>(part<playerExperienceSystem>()->totalExperiencePoints); }, true},
            {"Experience", [&] { return static_cast<float>(part<playerExperienceSystem>()->totalExperienceAmount); }, false},
            {"Money", [&] { return part<currencySystem>()->getCurrentMoneyAmount(); }, true},
            {"Inventory Weight Limit", [&] { return part<inventoryWeightManager>()->inventoryWeightLimit; }, false},
            {"Strength", [&] { return part<grabObjects>()->strengthAmount; }, false}};

    for (const auto& number : numbers) {
        const float before = number.amount();
        stats.increasePlayerStat(number.name, 20);
        stats.addOrRemovePlayerStateAmount(number.name, 10);
        EXPECT_EQ(stats.getStatValue(number.name), number.amount()) << number.name;
        if (!std::string(number.name).starts_with("Current")) EXPECT_EQ(number.amount(), before + 30) << number.name;
        for (const float used : {15.f, 1000.f}) {
            if (!number.canBeUsed || (used > 15 && number.name == std::string("Current Health"))) continue;
            stats.usePlayerStat(number.name, used);
            EXPECT_EQ(stats.getStatValue(number.name), number.amount()) << number.name;
        }
    }
}
