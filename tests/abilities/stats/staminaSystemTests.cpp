#include "abilities/stats/staminaSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/closecombat/cuttingModeSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/ui/uiImage.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class breath : public testScene {
protected:
    staminaSystem* its = nullptr;
    witness* ear = nullptr;

    void make(const std::string& more = "") {
        const auto who = build(
                R"({ "witness": {}, "staminaSystem": { "staminaAmount": 100, "refillStaminaRate": 50, "refillStaminaDelayAfterUse": 0.5, "refillStaminaDelayAfterEmpty": 1, "staminaStateInfoList": [
            { "Name": "run", "staminaUseRate": 20, "eventOnStaminaEmpty": [ { "call": "hear", "with": "gone" }, { "call": "disableStaminaState", "with": "run" } ], "eventOnStaminaRefilled": [ { "call": "hear", "with": "back" } ] },
            { "Name": "strike" } ])"
                + more + " } }");
        its = who->get<staminaSystem>().get();
        ear = who->get<witness>().get();
        frames(2);
    }
};

TEST_F(breath, isSpentWhileAStateLastsAndComesBackAfterARest) {
    atAllRates([&] {
        make();
        its->activeStaminaState("run");
        seconds(2);
        EXPECT_NEAR(its->staminaAmount, 60, 1);
        its->disableStaminaState("run");
        seconds(0.4f);
        EXPECT_NEAR(its->staminaAmount, 60, 1) << "it rests first";
        seconds(1);
        EXPECT_TRUE(its->staminaAmount == 100 && its->staminaRefilled);
    });
}

TEST_F(breath, isGoneToldAndBack) {
    make();
    its->activeStaminaState("run");
    its->useStaminaAmountExternally(99);
    seconds(0.2f);
    EXPECT_EQ(ear->take(), "gone");
    EXPECT_FALSE(its->usingStamina);
    seconds(0.9f);  // 0.1 s after the rest
    EXPECT_TRUE(its->staminaAmount > 0 && ear->take() == "back");
    its->activeStaminaState("run");
    EXPECT_TRUE(its->usingStamina) << "some is enough";
}

TEST_F(breath, waitsForAllOfItIfItMust) {
    make(R"(, "waitToStaminaFilledToUseAgain": true)");
    its->activeStaminaStateWithCustomAmount("strike", 120, 0);
    EXPECT_EQ(ear->take(), "gone");
    seconds(2);
    its->activeStaminaState("run");
    EXPECT_TRUE(!its->usingStamina && ear->take() == "gone");
    seconds(1.2f);
    EXPECT_EQ(ear->take(), "back");
    its->activeStaminaState("run");
    EXPECT_TRUE(its->usingStamina);
}

TEST_F(breath, severalPickupsNeverPromiseMoreThanFits) {
    make();
    its->useStaminaAmountExternally(15);
    const auto pick = [&](float offered) {
        const float taken = std::min(its->getStaminaAmountToLimit(), offered);
        its->addAuxStaminaAmount(taken);
        return taken;
    };
    EXPECT_EQ(pick(10), 10);
    EXPECT_EQ(pick(10), 5);
    EXPECT_EQ(pick(10), 0);
    its->getStamina(15);
    EXPECT_TRUE(its->staminaAmount == 100 && its->getStaminaAmountToLimit() == 0);
}

TEST_F(breath, whoWasSwitchedOffBreathesInAgain) {
    make();
    its->useStaminaAmountExternally(80);
    seconds(1.2f);
    its->object().setActive(false);
    its->object().setActive(true);
    seconds(3);
    EXPECT_EQ(its->staminaAmount, 100);
}

using breathless = playerScene;

TEST_F(breathless, whoIsSoNeitherStrikesNorThrowsNorCutsForAWhile) {
    makePlayer();
    seconds(0.5f);
    const auto blades = part<grabbedObjectMeleeAttackSystem>();
    const auto cuts = part<cuttingModeSystem>();
    const auto wait = [&] {
        return toText(blades->attackInputPausedForStamina) + toText(blades->throwObjectInputPausedForStamina)
                + toText(cuts->sliceInputPausedForStamina);
    };
    for (const std::string& state :
            {blades->attackStaminaStateName, blades->throwObjectStaminaState, blades->returnObjectStaminaState, cuts->sliceStaminaState}) {
        part<staminaSystem>()->activeStaminaStateWithCustomAmount(state, 100, 0);
        EXPECT_EQ(wait(), "TrueTrueTrue") << state;
        seconds(6);
        EXPECT_EQ(wait(), "FalseFalseFalse") << state;
    }
}

TEST_F(breathless, whoKeepsTheKeyDownRunsOnWithNewBreath) {
    makePlayer();
    seconds(0.5f);
    for (const keyCode key : {keyCode::W, keyCode::LeftShift}) hands.press(key);
    int runs = 0;
    float since = 0;
    for (float time = 0; time < 30; time += step) {
        frames(1);
        const bool ran = since > 0;
        if (part<playerController>()->isPlayerRunning()) {
            since += step;
            runs += !ran;
        } else if (ran) EXPECT_GT(std::exchange(since, 0.f), 2);
    }
    EXPECT_GT(runs, 1);
}

using breathInPlay = playerScene;

TEST_F(breathInPlay, whoStopsWhileNobodyTiresHasStopped) {
    makePlayer();
    seconds(0.5f);
    const auto breath = part<staminaSystem>();
    for (const keyCode key : {keyCode::W, keyCode::LeftShift}) hands.press(key);
    seconds(1);
    ASSERT_TRUE(breath->usingStamina);
    breath->setUseStaminaEnabledState(false);
    for (const keyCode key : {keyCode::W, keyCode::LeftShift}) hands.release(key);
    seconds(1);
    breath->setUseStaminaEnabledState(true);
    seconds(20);
    EXPECT_EQ(breath->staminaAmount, 100);
    for (const keyCode key : {keyCode::W, keyCode::LeftShift}) hands.press(key);
    seconds(1);
    EXPECT_TRUE(part<playerController>()->isPlayerRunning());
}

TEST_F(breathInPlay, breathThatAlwaysShowsDoesSoFromTheBeginning) {
    makePlayer("character", "", R"("children": [ { "name": "body", "staminaSystem": { "staminaObjectAlwaysActive": true } } ])");
    seconds(0.5f);
    EXPECT_TRUE(part<staminaSystem>()->staminaPanel->isActive());
}

TEST_F(breathInPlay, aRingOfItIsSeen) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "staminaSystem": { "useSliderCircle": true, "circleStaminaSlider": "../abilities/air/fill", "regularStaminaColor": "#00ff00" } } ])");
    seconds(0.5f);
    const color seen = part<staminaSystem>()->circleStaminaSlider->color;
    EXPECT_EQ(seen.a, 1);
}
