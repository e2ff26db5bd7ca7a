#include "abilities/stats/drainStatSystem.h"
#include "abilities/stats/objectExperienceSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "abilities/stats/playerSkillsUISystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "damage/health.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/trade/currencySystem.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "ui/menuPause.h"

class experience : public testScene {
protected:
    ref<playerExperienceSystem> make(const std::string& more = "") {
        const auto who = build(
                R"({ "name": "who", "playerSkillsSystem": { "skillCategoryInfoList": [ { "Name": "all", "skillInfoList": [ { "Name": "swim" } ] } ] },
            "playerStatsSystem": { "statInfoList": [ { "Name": "Level", "currentValue": 1 }, { "Name": "Skill Points" }, { "Name": "strength" } ] },
            "playerExperienceSystem": { "playerStatsManager": ".", "playerSkillManager": ".", "levelInfoList": [ { "experienceRequiredToNextLevel": 100 }, { "experienceRequiredToNextLevel": 150, "experiencePointsAmount": 1 },
                { "experienceRequiredToNextLevel": 200, "experiencePointsAmount": 2, "statInfoList": [ { "Name": "strength", "statExtraValue": 7, "unlockSkill": true, "skillNameToUnlock": "swim" } ] },
                { "experienceRequiredToNextLevel": 500 } ])"
                + more + " } }");
        seconds(0.5f);
        return who->get<playerExperienceSystem>();
    }
};

TEST_F(experience, bringsSeveralLevelsAtOnceWithAllTheyGive) {
    const auto its = make();
    its->getExperienceAmount(300);
    EXPECT_TRUE(its->currentLevel == 3 && its->currentLevelExperienceAmount == 50 && its->totalExperiencePoints == 3);
    const auto stats = its->object().get<playerStatsSystem>();
    EXPECT_TRUE(stats->getStatValue("Level") == 3 && stats->getStatValue("Skill Points") == 3 && stats->getStatValue("strength") == 7);
    EXPECT_TRUE(its->object().get<playerSkillsSystem>()->getSkillInfoByIndex(0, 0)->skillUnlocked);
    its->getExperienceAmount(1000);
    EXPECT_TRUE(its->currentLevel == 4 && its->currentLevelExperienceAmount == 500) << "the last one";
}

TEST_F(experience, aLevelsEventMayBringTheNext) {
    const auto its = make();
    its->levelInfoList[1]->eventsOnLevelReached.bindWithArgument(its.get(), "getExperienceAmount", anyValue(150));
    its->getExperienceAmount(100);
    EXPECT_TRUE(its->currentLevel == 3 && its->currentLevelExperienceAmount == 0 && its->totalExperiencePoints == 3);
}

TEST_F(experience, countsWholeMultipliersForAWhile) {
    const auto its = make();
    its->setExperienceMultiplier(2.9f, 1);
    its->getExperienceAmount(10);
    EXPECT_EQ(its->totalExperienceAmount, 20);
    seconds(1.1f);
    its->getExperienceAmount(10);
    its->setExperienceMultiplier(3, 1);
    its->object().setActive(false);  // it does not last for who comes back
    its->object().setActive(true);
    its->getExperienceAmount(10);
    EXPECT_EQ(its->totalExperienceAmount, 40);
}

TEST_F(experience, ofALevelSetByHandIsThatOfTheLevelsBelow) {
    const auto its = make(R"(, "setLevelManually": true, "currentLevel": 3)");
    EXPECT_TRUE(its->totalExperienceAmount == 250 && its->totalExperiencePoints == 3 && its->levelInfoList[2]->levelUnlocked);
}

using growing = playerScene;

TEST_F(growing, whoDestroysAThingIsPaidAndSeesIt) {
    makePlayer("character",
            R"({ "name": "crate", "localPosition": [0, 1, 8], "boxCollider": {}, "health": { "objectIsCharacter": false, "healthAmount": 5, "settings": { "useHealthSlider": false }, "useEventWithAttackerOnDeath": true, "eventWithAttackerOnDeath": [ { "call": "sendExperienceToAttacker" } ] },
        "objectExperienceSystem": { "experienceAmount": 70, "moneyAmount": 4 } })");
    seconds(0.6f);
    const int money = part<currencySystem>()->currentMoneyAmount;
    hitInfo blow;
    blow.damageAmount = 9;
    blow.attacker = body;
    world().find("crate")->get<health>()->setDamage(blow);
    const auto its = part<playerExperienceSystem>();
    EXPECT_TRUE(its->currentLevel == 2 && its->totalExperienceAmount == 70 && part<currencySystem>()->currentMoneyAmount == money + 4);
    frames(2);
    const auto number = world().find("player/news/numbers/number(Clone)");
    ASSERT_TRUE(number && its->levelUpPanel->isActive());
    EXPECT_EQ(number->get<uiText>()->text(), "70 XP");
    seconds(4);
    EXPECT_FALSE(number || its->levelUpPanel->isActive());
}

TEST_F(growing, aSkillIsChosenAndLearntByTheMenu) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerExperienceSystem>();
    its->getExperienceAmount(60);
    tap(keyCode::F6);
    frames(3);
    ASSERT_TRUE(its->experienceMenuOpened && part<menuPause>()->isIngameMenuOpened("Experience System"));
    const float before = part<health>()->maxHealthAmount;
    const auto slot = world().find("player/growth/panel/skills/body/s1");
    const auto sure = world().find("player/growth/panel/sure");
    const auto press = [](const ref<sceneObject>& what) { what->get<uiButton>()->click(); };
    press(slot);
    EXPECT_FALSE(sure->isActive()) << "the first press shows it";
    press(slot);
    ASSERT_TRUE(sure->isActive());
    EXPECT_EQ(selectedElement(), world().find("player/growth/panel/sure/learn"))
            << "a gamepad stood on the skill, and its button did nothing";
    press(world().find("player/growth/panel/sure/learn"));
    EXPECT_EQ(its->totalExperiencePoints, 0);
    EXPECT_FALSE(its->levelUpPanel->isActive()) << "it tells how to learn one";
    EXPECT_FALSE(part<playerSkillsUISystem>()->requiredSkillPointsText->object().isActive()) << "nor does it cost anything any more";
    EXPECT_EQ(part<staminaSystem>()->originalStaminaAmount, 130);
    press(world().find("player/growth/panel/skills/body/s2"));  // it has unlocked the next one, and that is too dear
    press(world().find("player/growth/panel/skills/body/s2"));
    press(world().find("player/growth/panel/sure/learn"));
    const auto tooFew = world().find("player/growth/panel/about/tooFew");
    EXPECT_TRUE(part<health>()->maxHealthAmount == before && tooFew->isActive());
    press(slot);
    EXPECT_FALSE(tooFew->isActive()) << "that was about the other one";
    tap(keyCode::F6);
    frames(3);
    EXPECT_FALSE(its->experienceMenuOpened || its->experienceMenuSceneObject->isActive());
}

TEST_F(growing, onAPresentOneCanBuild) {
    makePlayer();
    seconds(0.5f);
    part<playerSkillsSystem>()->getSkillByName("Thick Skin");
    tap(keyCode::F6);
    frames(3);
    const auto press = [](const std::string& what) { world().find("player/growth/panel/" + what)->get<uiButton>()->click(); };
    for (int i = 0; i < 2; ++i) press("skills/body/s2");
    EXPECT_TRUE(world().find("player/growth/panel/sure")->isActive());
}

TEST_F(growing, aPrizeThatIsGoneIsNotTakenAgain) {
    makePlayer("character", R"({ "template": "playground/powers/gap", "localPosition": [0, 0, 30] })");
    seconds(0.5f);
    const auto gained = [&](float wait) {
        for (const float x : {0.f, 12.f}) {
            body->transform.setPosition({x, 2.1f, 25});
            seconds(0.3f);
        }
        seconds(wait);
        return part<playerExperienceSystem>()->totalExperienceAmount;
    };
    EXPECT_EQ(gained(0), 40);
    EXPECT_EQ(gained(9), 40) << "it lies there no more";
    EXPECT_EQ(gained(0), 80) << "it has come again";
}

TEST_F(growing, whoIsDrainedToDeathPaysTheDrainer) {
    makePlayer("character", R"({ "template": "playground/powers/pupils", "localPosition": [0, 0, 4] }, { "name": "eye" })");
    seconds(0.5f);
    const auto whom = world().find("pupils/strong"), eye = world().find("eye");
    const auto its = part<drainStatSystem>();
    eye->transform.setPosition(whom->transform.position() + vector3{0, 1, -4});
    its->mainCameraTransform = &eye->transform;
    whom->get<health>()->initializeHealthAmount(20);
    its->checkTargetToDrain();
    seconds(3);
    EXPECT_EQ(part<playerExperienceSystem>()->totalExperienceAmount, 35);
}

TEST_F(growing, isAnnouncedAlsoToWhoWasAwayAtTheBeginningOrGetsItLater) {
    for (const bool later : {false, true}) {
        makePlayer();
        const auto its = part<playerExperienceSystem>();
        its->setExperienceSystemEnabledState(!later);
        frames(3);
        if (!later)
            for (const bool state : {false, true}) body->setActive(state);
        seconds(0.5f);
        its->setExperienceSystemEnabledState(true);
        its->getExperienceAmount(60);
        EXPECT_TRUE(its->levelUpPanel->isActive()) << later;
        world().clear(true);
    }
}

TEST_F(growing, theDeadLearnNothing) {
    makePlayer();
    seconds(0.5f);
    part<health>()->killByButton();
    seconds(1);
    tap(keyCode::F6);
    EXPECT_FALSE(part<playerExperienceSystem>()->experienceMenuOpened);
}

TEST_F(growing, experienceWithoutAPlaceIsTold) {
    makePlayer();
    seconds(0.5f);
    part<playerExperienceSystem>()->getExperienceAmount(30);
    frames(2);
    EXPECT_EQ(part<pickUpsScreenInfo>()->textList.size(), 1u);
}
