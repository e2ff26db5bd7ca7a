#include "abilities/powers/magicSpellActionSystem.h"
#include "abilities/powers/otherPowers.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class spells : public playerScene {
protected:
    magicSpellActionSystem* its = nullptr;
    witness* ear = nullptr;

    /// Three spells, "a" and "b" of type x and "c" of type y; each takes 0.3 s and lets the next one come after 0.5 s.
    void make(const std::string& settings) {
        std::string list;
        for (const std::string name : {"a", "b", "c"})
            list += (list.empty() ? "" : ", ")
                    + (R"({ "Name": ")" + name + R"(", "magicTypeName": ")" + (name == "c" ? "y" : "x")
                            + R"(", "attackDuration": 0.3, "minDelayBeforeNextAttack": 0.5, "eventOnMagicUsed": [ { "call": "hear", "with": ")"
                            + name + R"(" } ] })");
        const auto who = build(
                R"({ "witness": {}, "magicSpellActionSystem": { "useEventsOnAttack": true, "eventOnAttackEnd": [ { "call": "hear", "with": "." } ], )"
                + settings + R"("magicSpellActionInfoList": [ )" + list + " ] } }");
        its = who->get<magicSpellActionSystem>().get();
        ear = who->get<witness>().get();
        frames(2);
        its->enableOrDisableMagicSystem(true);
    }

    std::string cast(float every, int times, const char* type = "") {
        while (times--) its->useMagicSpell(type), seconds(every);
        seconds(1);
        return ear->take();
    }
};

TEST_F(spells, comeOneAfterTheOtherAndNotTooSoon) {
    make("");
    EXPECT_EQ(cast(0.2f, 8), "a . b . c .");
    its->magicSpellActionInfoList.resize(1);
    its->currentAttackIndex = 0;
    EXPECT_EQ(cast(0.2f, 5), "a . a .") << "the only one, too";
}

TEST_F(spells, areAskedForByTheirType) {
    make(R"("useAttackTypes": true, )");
    EXPECT_EQ(cast(0.6f, 2, "y"), "c .") << "the only one of its type waits until it is over";
    EXPECT_EQ(cast(0.8f, 3, "x"), "a . b . a .");
    EXPECT_EQ(cast(0.8f, 1, "z"), "");
}

TEST_F(spells, drawnByChanceLeaveOutTheLast) {
    make(R"("useRandomAttackIndex": true, )");
    const std::string heard = cast(0.6f, 40);
    EXPECT_TRUE(heard.find('a') != heard.npos && heard.find('b') != heard.npos && heard.find('c') == heard.npos);
    its->magicSpellActionInfoList.resize(1);
    its->currentAttackIndex = 0;
    EXPECT_EQ(cast(0.6f, 2), "a . a .");
}

TEST_F(spells, cutOffTheyEndAndTheModeStays) {
    make("");
    const std::function<void()> cuts[] = {
            [&] { its->letGo(); }, [&] { its->object().setActive(false), frames(2), its->object().setActive(true); }};
    for (const auto& cut : cuts) {
        its->useMagicSpell("");
        frames(5);
        ear->take();
        cut();
        EXPECT_TRUE(ear->take() == "." && !its->attackInProcess && its->magicSystemActive) << &cut - cuts;
        seconds(1);
    }
    its->magicSystemActive = false;
    EXPECT_EQ(cast(0.2f, 1), "");
}

TEST_F(spells, giveBackHowOneStood) {
    makePlayer();
    seconds(0.5f);
    const auto who = part<playerController>();
    const bool before = who->isStrafeModeActive();
    for (int i = 0; i < 2; ++i) part<magicSpellActionSystem>()->enableOrDisableMagicSystem(true), frames(3);
    EXPECT_TRUE(who->isStrafeModeActive());
    part<playerStatesManager>()->setPlayerModeByName("Powers");
    part<magicSpellActionSystem>()->enableOrDisableMagicSystem(false);
    frames(3);
    EXPECT_EQ(who->isStrafeModeActive(), before);
}

TEST_F(spells, areCastThoughTheyTakeMoreThanThereIs) {
    makePlayer("character",
            R"({ "name": "wall", "localPosition": [0, 2, 12], "boxCollider": { "size": [12, 4, 1] }, "health": { "objectIsCharacter": false, "healthAmount": 100 } })");
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    part<otherPowers>()->initializePowerAmount(5);
    seconds(0.3f);
    tap(keyCode::Mouse0);
    seconds(1.5f);
    EXPECT_LT(world().find("wall")->get<health>()->healthAmount, 100);
}

/// Every second press sent a gust, which reaches nobody there.
TEST_F(spells, beginWithFireAfterAPause) {
    makePlayer("character",
            R"({ "name": "wall", "localPosition": [0, 2, 12], "boxCollider": { "size": [12, 4, 1] }, "health": { "objectIsCharacter": false, "healthAmount": 100 } })");
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    seconds(0.3f);
    const health& its = *world().find("wall")->get<health>();
    for (int i = 0; i < 2; ++i) {
        const float before = its.healthAmount;
        tap(keyCode::Mouse0), seconds(2);
        EXPECT_LT(its.healthAmount, before) << i;
    }
}

TEST_F(spells, waitUntilADebtIsPaid) {
    makePlayer();
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    const auto energy = part<otherPowers>();
    energy->initializePowerAmount(5);
    part<health>()->takeConstantDamageWithoutShield(90);
    for (int i = 0; i < 2; ++i) {
        tap(keyCode::R);  // it takes 25
        seconds(1.9f);
        EXPECT_NEAR(energy->getCurrentEnergyAmount(), -20, 0.3);  // a frame may have given a little before
        if (i == 0) energy->regeneratePower = false;
    }
    energy->getEnergy(21);
    tap(keyCode::R);
    EXPECT_NEAR(energy->getCurrentEnergyAmount(), -24, 0.3);
}

TEST_F(spells, costNothingInARoll) {
    makePlayer();
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    part<playerController>()->activateCustomAction("Roll");
    seconds(0.1f);
    tap(keyCode::Mouse0);
    seconds(0.1f);
    EXPECT_FLOAT_EQ(part<otherPowers>()->getCurrentEnergyAmount(), part<otherPowers>()->getMaxEnergyAmount());
}

TEST_F(spells, andPowersShowWhereTheyGo) {
    makePlayer();
    seconds(0.5f);
    const auto dot = world().find("player/hud/powers/dot");
    ASSERT_TRUE(dot);
    for (const char* mode : {"Powers", "Magic", "Weapons"}) {
        part<playerStatesManager>()->setPlayerModeByName(mode);
        EXPECT_EQ(dot->isActiveInScene(), mode != std::string("Weapons")) << mode;
    }
}

/// Its act takes the whole body for a second; the next one may cut it after 0.4.
TEST_F(spells, followWhileTheActOfTheLastOneStillPlays) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "children": [ { "name": "acts", "children": [ { "name": "castEmber", "actionSystem": { "animationUsedOnUpperBody": false,
        "disableRegularActionActiveState": false, "actionInfoList": { "0": { "animationDuration": 1, "actionUsesMovement": false, "pausePlayerMovementInput": true } } } } ] } ] } ])");
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    part<otherPowers>()->regeneratePower = false;
    its = part<magicSpellActionSystem>().get();
    const auto first = its->magicSpellActionInfoList.front();
    first->attackDuration = 0.3f, first->minDelayBeforeNextAttack = 0.4f;
    its->useAttackTypes = false;
    its->magicSpellActionInfoList = {first, std::make_shared<magicSpellActionSystem::magicSpellActionInfo>(*first)};
    tap(keyCode::Mouse0);
    const float before = part<otherPowers>()->getCurrentEnergyAmount();
    seconds(0.4f);
    tap(keyCode::Mouse0);
    EXPECT_LT(part<otherPowers>()->getCurrentEnergyAmount(), before);
}

using spellsInPlay = playerScene;

TEST_F(spellsInPlay, healNobodyWhoIsWellAndSaySo) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<magicSpellActionSystem>();
    its->enableOrDisableMagicSystem(true);
    its->useMagicSpell("Care");
    frames(2);
    EXPECT_TRUE(part<otherPowers>()->getCurrentEnergyAmount() == 100 && part<pickUpsScreenInfo>()->textList.size() == 1);
    part<health>()->takeConstantDamageWithoutShield(60);
    its->useMagicSpell("Care");
    seconds(1);
    EXPECT_TRUE(part<otherPowers>()->getCurrentEnergyAmount() < 100 && part<health>()->healthAmount == 65);
}

TEST_F(spellsInPlay, healAlsoWhoStrikesAtOnce) {
    makePlayer();
    seconds(0.5f);
    part<playerStatesManager>()->setPlayerModeByName("Magic");
    part<health>()->takeConstantDamageWithoutShield(60);
    tap(keyCode::R), seconds(0.2f);
    tap(keyCode::Mouse0), seconds(1);
    EXPECT_EQ(part<health>()->healthAmount, 65);
}
