#include "abilities/powers/otherPowers.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "platform/physics/queries.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class powerShots : public playerScene {
protected:
    ref<otherPowers> its;

    void begin(const char* power, std::string_view things = "") {
        makePlayer("character", things);
        seconds(0.5f);
        its = part<otherPowers>();
        its->regeneratePower = false;
        part<playerStatesManager>()->setPlayerModeByName("Powers");
        its->setCurrentPowerByName(power);
        frames(2);
    }

    float spent() const { return its->getMaxEnergyAmount() - its->getCurrentEnergyAmount(); }

    static constexpr std::string_view wall =
            R"({ "name": "wall", "tag": "enemy", "localPosition": [0, 2, 12], "boxCollider": { "size": [12, 4, 1] }, "health": { "objectIsCharacter": false, "healthAmount": 1000, "maxHealthAmount": 1000 } })";

    static float harm() { return 1000 - world().find("wall")->get<health>()->healthAmount; }
};

TEST_F(powerShots, hurtWhatOneLooksAtAndCostEnergy) {
    begin("Bolt", wall);
    tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_FLOAT_EQ(harm(), 14);
    EXPECT_FLOAT_EQ(spent(), 4);
    const auto ear = world().create("ear")->add<witness>();
    its->eventOnNothingDone.bind(ear, "hear");
    its->initializePowerAmount(3.9f);
    for (const char* said : {otherPowers::notEnoughEnergy, ""}) {  // once for who presses again and again
        tap(keyCode::Mouse0);
        seconds(0.5f);
        EXPECT_FLOAT_EQ(harm(), 14);
        EXPECT_EQ(ear->take(), said);
    }
    its->infinitePower = true;
    its->initializePowerAmount(0);
    tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_FLOAT_EQ(harm(), 28);
}

TEST_F(powerShots, keepTheirPaceAtAnyRate) {
    atAllRates([&] {
        begin("Bolt", wall);
        its->currentPower->automatic = true;
        its->currentPower->fireRate = 0.1f;
        hold({keyCode::Mouse0}, 1.05f);
        EXPECT_NEAR(spent() / 4, 11, 1);
    });
}

TEST_F(powerShots, aBurstGoesOnByItself) {
    atAllRates([&] {
        begin("Bolt", wall);
        its->currentPower->automatic = its->currentPower->useBurst = true;
        its->currentPower->burstAmount = 3;
        its->currentPower->fireRate = 0.1f;
        hold({keyCode::Mouse0}, 0.05f);
        hold({keyCode::Mouse0}, 0.05f);  // ignored
        seconds(0.7f);
        EXPECT_FLOAT_EQ(spent() / 4, 3);
        EXPECT_FALSE(its->shootingBurst);
    });
}

TEST_F(powerShots, aVolleyGoesToAllThatWereMarked) {
    begin("Swarm", wall);
    hands.press(keyCode::Mouse0);
    seconds(0.3f);
    EXPECT_EQ(its->locatedEnemies.size(), 1u);
    hands.release(keyCode::Mouse0);
    seconds(1.5f);
    EXPECT_FLOAT_EQ(harm(), 20);
    EXPECT_FLOAT_EQ(spent(), 18) << "the release and the volley";
    hands.press(keyCode::Mouse0);
    seconds(0.3f);
    hands.tap(keyCode::I);
    seconds(0.3f);
    hands.release(keyCode::Mouse0);
    seconds(0.3f);
    hands.tap(keyCode::I);
    seconds(1);
    EXPECT_TRUE(its->locatedEnemies.empty() && !its->homingProjectiles && harm() == 20) << "nothing is fired from a menu";
}

TEST_F(powerShots, firedByThemselvesSpareTheDead) {
    begin("Bolt", wall);
    its->currentPower->autoShootOnTag = true;
    its->currentPower->autoShootTagList = {"enemy"};
    its->currentPower->maxDistanceToRaycast = 60;
    world().find("wall")->get<health>()->takeHealth(990);
    hands.press(keyCode::Mouse1), seconds(1);
    EXPECT_EQ(harm(), 1000);
    const float before = spent();
    seconds(1);
    EXPECT_EQ(spent(), before);
}

TEST_F(powerShots, areThrownToWhereOneLooks) {
    begin("Orb", wall);
    hands.press(keyCode::Mouse1);
    seconds(0.5f);
    hands.tap(keyCode::Mouse0);
    seconds(2);
    hands.release(keyCode::Mouse1);
    EXPECT_GT(harm(), 20);
}

TEST_F(powerShots, whatIsHeldEndsWithItsKeyHoweverShort) {
    begin("Cutting Eyes", wall);
    const auto line = its->object().parent()->transform.find("rig/pivot/beam/line");
    for (const float time : {0.06f, 0.6f}) {
        hands.press(keyCode::Mouse0);
        seconds(time);
        EXPECT_TRUE(line->object().isActive());
        hands.release(keyCode::Mouse0);
        frames(3);
        EXPECT_FALSE(line->object().isActive());
        seconds(0.5f);
    }
    const auto ear = build(R"({ "witness": {} })")->get<witness>();
    its->currentPower->upButtonAction.clear();
    its->currentPower->upButtonAction.bind(ear, "hearNothing");
    hands.press(keyCode::Mouse0);
    seconds(0.3f);
    part<playerStatesManager>()->letGoOfEverything();
    EXPECT_FALSE(line->object().isActive());
    EXPECT_EQ(ear->take(), "-") << "other powers have nothing but their event";
}

TEST_F(powerShots, aBurstIsFiredToItsEndWithoutAiming) {
    begin("Bolt");
    its->currentPower->automatic = its->currentPower->useBurst = true;
    its->currentPower->burstAmount = 8;
    its->currentPower->fireRate = 0.2f;
    tap(keyCode::Mouse0);
    seconds(3);
    EXPECT_FLOAT_EQ(spent() / its->currentPower->amountPowerNeeded, 8);
}
