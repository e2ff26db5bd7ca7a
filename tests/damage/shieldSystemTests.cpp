#include "damage/shieldSystem.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/targets/healthBarManagementSystem.h"

class shieldSystemTests : public testScene {
protected:
    /// A character with 100 points of health, a shield of 50, and an arm that passes hits on twice as hard.
    ref<shieldSystem> shielded(const std::string& settings = "") {
        const auto character = build(R"({ "name": "character", "witness": {}, "health": { "useShield": true, "mainShieldSystem": "." },
            "shieldSystem": { "useShield": true, "shieldAmount": 50, "mainHealth": ".", "useHealthBarManager": false,
                "eventOnShieldDestroyed": [ { "call": "hear", "with": "destroyed" } ], "eventOnStartRegenerateShield": [ { "call": "hear", "with": "back" } ])"
                + settings + R"( },
            "children": [ { "name": "arm", "characterDamageReceiver": { "damageMultiplier": 2 } } ] })");
        told = character->get<witness>();
        life = character->get<health>();
        arm = world().find("character/arm");
        arm->get<characterDamageReceiver>()->setCharacter(character, life);
        frames(1);
        return character->get<shieldSystem>();
    }

    void hit(float amount) {
        hitInfo blow;
        blow.damageAmount = amount;
        blow.ignoreShield = true;  // which no part of a body does
        blow.damageConstant = true;
        applyDamage::checkHealth(arm, blow);
    }

    ref<witness> told;
    ref<health> life;
    ref<sceneObject> arm;
};

TEST_F(shieldSystemTests, itTakesHitsBeforeHealthDoes) {
    const auto shield = shielded();
    hit(10);
    EXPECT_EQ(shield->shieldAmount, 30);
    EXPECT_EQ(life->healthAmount, 100);
    EXPECT_EQ(applyDamage::getShieldAmountToPick(arm, 15), 15);
    EXPECT_EQ(applyDamage::getShieldAmountToPick(arm, 15), 5);  // the rest is promised already
    hit(20);
    EXPECT_EQ(shield->shieldAmount, 0);
    EXPECT_EQ(life->healthAmount, 90);
    hit(5);
    EXPECT_EQ(life->healthAmount, 80);
    EXPECT_EQ(told->heard, "destroyed");
    applyDamage::setShield(80, arm);
    applyDamage::setShield(80, arm);
    EXPECT_EQ(shield->shieldAmount, 50);
    EXPECT_EQ(told->heard, "destroyed back");

    life->setShieldState(false);
    hit(5);
    EXPECT_EQ(life->healthAmount, 70);
    EXPECT_EQ(arm->get<characterDamageReceiver>()->getShieldAmountToLimit(), -1);
    applyDamage::killCharacter(arm);
    life->setShieldState(true);
    hit(0);
    shield->getShield(-10);
    EXPECT_EQ(shield->shieldAmount, 50);  // the dead gain nothing, and lose nothing
}

TEST_F(shieldSystemTests, itComesBackAfterAPause) {
    struct {
        std::string settings;
        float after, amount, slack;
    } cases[] = {
            {R"(, "regenerateShield": true, "regenerateShieldTime": 0.5, "regenerateShieldAmount": 5)", 0.45f, 10, 0},
            {R"(, "regenerateShield": true, "regenerateShieldTime": 0.5, "regenerateShieldAmount": 5)", 2.25f, 30, 0},  // four steps
            {R"(, "regenerateShield": true, "regenerateShieldTime": 0.5, "constantShieldRegenerate": true, "regenerateShieldSpeed": 10)",
                    2.5f, 30, 0.5f},
            {R"(, "regenerateShield": true, "regenerateShieldTime": 0.1, "constantShieldRegenerate": true, "regenerateShieldSpeed": 100)",
                    1, 50, 0},
            {"", 2, 10, 0},
    };

    for (const auto& c : cases)
        atAllRates([&] {
            SCOPED_TRACE(c.settings);
            const auto shield = shielded(c.settings);
            hit(20);
            seconds(c.after);
            EXPECT_NEAR(shield->shieldAmount, c.amount, c.slack);
        });
}

TEST_F(shieldSystemTests, itHoldsBeforeTheFirstFrame) {
    const auto own = build(
            R"({ "name": "character", "health": { "useShield": true, "mainShieldSystem": "." }, "shieldSystem": { "useShield": true, "shieldAmount": 50, "mainHealth": "." } })")
                             ->get<health>();
    own->takeConstantDamage(10);
    EXPECT_EQ(own->mainShieldSystem->shieldAmount, 40);
    own->setShield(5);
    EXPECT_EQ(own->mainShieldSystem->shieldAmount, 45);
}

TEST_F(shieldSystemTests, aDummyBehindOneShowsWhetherItHolds) {
    const auto own = build(R"({ "template": "playground/harm/shieldedDummy" })")->get<health>();
    const auto bubble = world().find("shieldedDummy/figure/shield/bubble");
    frames(2);
    for (int steps = 1; steps <= 3; ++steps) {
        EXPECT_TRUE(bubble->isActive());
        EXPECT_EQ(own->healthAmount, 100);
        own->takeConstantDamage(25);  // as its plate does
    }
    EXPECT_FALSE(bubble->isActive());
    EXPECT_EQ(own->healthAmount, 85);
    seconds(3.1f);
    EXPECT_TRUE(bubble->isActive());
}

TEST_F(shieldSystemTests, aBarThatComesLaterShowsWhatIsLeftOfIt) {
    const auto bars =
            build(R"([ { "name": "bars", "healthBarManagementSystem": {} }, { "name": "bar" } ])")->get<healthBarManagementSystem>();
    const auto character = build(
            R"({ "name": "character", "health": { "useShield": true, "mainShieldSystem": ".", "settings": { "enemyHealthSlider": "scene:bar" } },
        "shieldSystem": { "useShield": true, "shieldAmount": 20, "maxShieldAmount": 50, "mainHealth": "." } })");
    const auto shown = [&] { return bars->healthSliderInfoList.at(0)->shieldAmount; };
    frames(1);
    EXPECT_EQ(shown(), 20);
    character->get<health>()->takeConstantDamage(200);
    frames(1);
    character->get<health>()->resurrect();
    EXPECT_EQ(shown(), 0);
    character->get<shieldSystem>()->getShield(30);
    EXPECT_EQ(shown(), 30);
}

TEST_F(shieldSystemTests, aBarShowsOneThatIsSwitchedOnOrGrowsLater) {
    const auto bars =
            build(R"([ { "name": "bars", "healthBarManagementSystem": {} }, { "name": "bar" } ])")->get<healthBarManagementSystem>();
    const auto own = build(
            R"({ "name": "character", "health": { "mainShieldSystem": ".", "settings": { "enemyHealthSlider": "scene:bar" } }, "shieldSystem": { "shieldAmount": 50, "mainHealth": "." } })")
                             ->get<health>();
    frames(1);
    own->setShieldState(true);
    const auto shown = [&] { return bars->healthSliderInfoList.at(0); };
    EXPECT_EQ(shown()->maxShieldAmount, 50);
    EXPECT_EQ(shown()->shieldAmount, 50);
    own->mainShieldSystem->increaseMaxShieldAmount(30);
    own->killCharacter();
    own->resurrect();
    EXPECT_EQ(shown()->maxShieldAmount, 80);
}

TEST_F(shieldSystemTests, aShieldComesBackWhileHealthDoes) {
    const auto t = build(
            R"({ "name": "target", "health": { "useShield": true, "mainShieldSystem": ".", "regenerateHealth": true, "regenerateTime": 1, "regenerateAmount": 1 },
        "shieldSystem": { "mainHealth": ".", "shieldAmount": 50, "regenerateShield": true, "regenerateShieldTime": 2, "regenerateShieldAmount": 10 } })")
                           ->get<health>();
    frames(1);
    t->takeConstantDamage(80);
    seconds(5);
    EXPECT_EQ(t->getCurrentShieldAmount(), 20);
}
