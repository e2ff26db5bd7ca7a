#include "blocks/repeatedHits.h"
#include "damage/applyDamage.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "damage/healthPowerUp.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/animation/animator.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/targets/healthBarManagementSystem.h"
#include "weapons/projectiles/decalManager.h"

class healthTests : public testScene {
protected:
    ref<health> target(const std::string& settings = "", const std::string& rest = "") {
        const auto built = build(R"({ "name": "target", "witness": {}, "health": { )" + settings + " }" + rest + " }");
        frames(1);
        told = built->get<witness>();
        return built->get<health>();
    }

    static hitInfo blow(float amount) {
        hitInfo hit;
        hit.damageAmount = amount;
        hit.damagePosition = {0, 1, 0.3f};
        hit.damageConstant = true;
        return hit;
    }

    static std::string event(const std::string& word) { return R"([ { "call": "hear", "with": ")" + word + R"(" } ])"; }

    /// On a floor, led by the game.
    ref<health> character(const std::string& settings = "") {
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })");
        const auto o = build(
                R"({ "name": "character", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true }, "health": { )"
                + settings + " } }");
        seconds(0.5f);
        return o->get<health>();
    }

    /// The only one in the scene.
    static const healthSliderInfo* bar() {
        const auto& all = world().first<healthBarManagementSystem>()->healthSliderInfoList;
        return all.size() == 1 ? all[0].get() : nullptr;
    }

    ref<witness> told;
};

TEST_F(healthTests, aHitIsBlockedWeakenedAndMultipliedOnItsWay) {
    const std::string
            spots = R"(, "advancedSettings": { "useWeakSpots": true, "weakSpots": [)",
            rest = R"(, "children": [ { "name": "head", "localPosition": [0, 1.7, 0] }, { "name": "leg", "localPosition": [0, 0.3, 0] } ])";
    const auto resisting = [](const std::string& by) {
        return R"("useDamageTypeCheck": true, "damageTypeInfoList": [ { "Name": "fire", "damageTypeID": 1, "damageTypeResistance": )" + by
                + " } ]";
    };
    const vector3 front{0, 1.2f, 0.3f}, side{0.26f, 1.2f, 0.15f}, behind{0, 1.2f, -0.3f}, head{0, 1.8f, 0.1f}, leg{0, 0.2f, 0.1f};

    struct {
        std::string settings;
        vector3 at;
        float amount;
        int kind;
        bool blockable;
        float left;
    } cases[] = {
            {"", front, 30, -1, true, 70},
            {"", front, 0, -1, true, 100},
            {"", front, 130, -1, true, 0},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 0.6)", front, 30, -1, true, 88},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 1)", front, 30, -1, true, 100},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 1)", front, 30, -1, false, 70},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 1, "useMaxBlockRangeAngle": true, "maxBlockRangeAngle": 90)",
                    front, 30, -1, true, 100},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 1, "useMaxBlockRangeAngle": true, "maxBlockRangeAngle": 90)",
                    side, 30, -1, true, 70},
            {R"("blockDamageActive": true, "blockDamageProtectionAmount": 1, "useMaxBlockRangeAngle": true, "maxBlockRangeAngle": 90)",
                    behind, 30, -1, true, 70},
            {resisting("1"), front, 30, 1, true, 100},
            {resisting("2"), front, 30, 1, true, 85},
            {resisting("4"), front, 40, 1, true, 70},
            {resisting("0.5"), front, 30, 1, true, 100},
            {resisting("0"), front, 30, 1, true, 70},
            {resisting("-1"), front, 30, 1, true, 10},
            {resisting("1"), front, 30, 2, true, 70},
            {R"("generalDamageMultiplerActive": true, "generalDamageMultiplier": 0.5)", front, 30, -1, true, 85},
            {R"("healthAmount": 100)" + spots
                            + R"( { "spotTransform": "head", "killedWithOneShoot": true }, { "spotTransform": "leg", "damageMultiplier": 0.5 } ] })",
                    head, 10, -1, true, 0},
            {R"("healthAmount": 100)" + spots
                            + R"( { "spotTransform": "head", "killedWithOneShoot": true }, { "spotTransform": "leg", "damageMultiplier": 0.5 } ] })",
                    leg, 10, -1, true, 95},
            {R"("healthAmount": 100)" + spots
                            + R"( { "spotTransform": "head", "killedWithOneShoot": true, "needMinValueToBeKilled": true, "minValueToBeKilled": 10 } ] })",
                    head, 10, -1, true, 90},
            {R"("healthAmount": 100)" + spots + R"( { "spotTransform": "leg", "damageMultiplier": 0.5 } ], "notHuman": true })", leg, 10,
                    -1, true, 90},
            {resisting("1") + spots + R"( { "spotTransform": "head", "killedWithOneShoot": true } ] })", head, 10, 1, true,
                    100},  // harmless stays harmless
            {"\"healthAmount\": 100" + spots
                            + R"( { "spotTransform": "head", "useCriticalDamageSpot": true, "criticalDamageProbability": [-1, 101], "damageMultiplierOnCritical": 3 } ] })",
                    head, 10, -1, true, 70},
            {"\"healthAmount\": 100" + spots
                            + R"( { "spotTransform": "head", "useCriticalDamageSpot": true, "criticalDamageProbability": [50, 50], "killTargetOnCritical": true } ] })",
                    head, 10, -1, true, 90},
            {"\"healthAmount\": 100" + spots
                            + R"( { "spotTransform": "head", "useHealthAmountOnSpot": true, "healhtAmountOnSpot": 10, "killCharacterOnEmtpyHealthAmountOnSpot": true } ] })",
                    head, 10, -1, true, 0},
            {"\"healthAmount\": 100" + spots
                            + R"( { "spotTransform": "head", "useHealthAmountOnSpot": true, "healhtAmountOnSpot": 11, "killCharacterOnEmtpyHealthAmountOnSpot": true } ] })",
                    head, 10, -1, true, 90},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.settings + " " + toText(c.amount));
        const auto t = target(c.settings, rest);
        hitInfo hit = blow(c.amount);
        hit.damagePosition = c.at;
        hit.attacker = build(R"({ "name": "foe" })");
        hit.attacker->transform.setPosition({5 * c.at.x, 0, 5 * c.at.z});
        hit.damageTypeID = c.kind;
        hit.damageCanBeBlocked = c.blockable;
        hit.searchClosestWeakSpot = true;
        t->setDamage(hit);
        EXPECT_NEAR(t->healthAmount, c.left, 0.01f);
        EXPECT_EQ(t->dead, c.left == 0);
        world().clear(true);
    }
}

TEST_F(healthTests, eachLaunchOfAProjectileHurtsOnce) {
    atAllRates([&] {
        const auto t = target();
        const auto arrow = build(R"({ "name": "arrow" })");
        hitInfo hit = blow(10);
        hit.damageConstant = false;
        hit.projectile = arrow;
        const auto burn = blow(1);
        for (int i = 0; i < 3; ++i) t->setDamage(hit);  // three colliders of one body
        EXPECT_EQ(t->healthAmount, 90);
        forgetPastHits(arrow);  // back from the pool at once
        t->setDamage(hit);
        t->setDamage(hit);
        EXPECT_EQ(t->healthAmount, 80);
        for (int i = 0; i < 5; ++i) {  // other damage does not keep it from counting again
            seconds(0.1f);
            t->setDamage(burn);
        }
        t->setDamage(hit);
        EXPECT_EQ(t->healthAmount, 65);
        t->takeHealth(5);
        t->killCharacter();  // though it was itself what hurt it a moment ago
        EXPECT_TRUE(t->dead);
    });
}

TEST_F(healthTests, tellsOfHitsAndDeathInOrder) {
    const auto t = target(R"("eventOnDamage": )" + event("hit")
            + R"(, "useEventOnDamageWithAmount": true, "eventOnDamageWithAmount": [ { "call": "hear" } ], "deadFuncionCall": )"
            + event("dead")
            + R"(, "useEventWithAttackerOnDeath": true, "eventWithAttackerOnDeath": [ { "call": "hearObject" } ], "useExtraDeadFunctions": true, "delayInExtraDeadFunctions": 1, "extraDeadFunctionCall": )"
            + event("later")
            + R"(, "useExtraDamageFunctions": true, "extraDamageFunctionList": [ { "damageRecived": 20, "damageFunctionCall": )"
            + event("light") + R"( } ]
        , "useEventOnHealthValueList": true, "eventOnHealthValueList": [ { "minDamageToReceive": 70, "eventToCall": )"
            + event("below")
            + R"(, "callEventOnce": true }, { "useEventOnDamageReceived": false, "minDamageToReceive": 70, "eventToCall": )"
            + event("healed") + " } ]");
    t->setDamage(blow(15));
    EXPECT_EQ(told->take(), "hit 15 light");
    t->setDamage(blow(25));
    EXPECT_EQ(told->take(), "below hit 25");
    t->addHealth(5);
    EXPECT_EQ(told->take(), "");
    t->addHealth(5);
    EXPECT_EQ(told->take(), "healed");
    hitInfo last = blow(500);
    last.attacker = build(R"({ "name": "foe" })");
    t->setDamage(last);
    t->setDamage(last);
    EXPECT_EQ(told->take(), "hit 70 foe dead");
    EXPECT_EQ(t->healthAmount, 0);
    t->addHealth(50);
    EXPECT_EQ(t->healthAmount, 0);
    seconds(1.1f);
    EXPECT_EQ(told->take(), "later");
}

TEST_F(healthTests, listenersMayHealHurtAndRevive) {
    const auto saved = target(R"("eventOnDamage": [ { "call": "addHealth", "with": 30 } ], "deadFuncionCall": )" + event("dead"));
    saved->setDamage(blow(100));
    EXPECT_EQ(told->take(), "");
    EXPECT_EQ(saved->healthAmount, 30);

    const auto brittle =
            target(R"("eventOnDamage": [ { "call": "takeConstantDamage", "with": 60 } ], "deadFuncionCall": )" + event("dead"));
    brittle->setDamage(blow(10));
    EXPECT_EQ(told->take(), "dead");  // once

    const auto glass = target(
            R"("blockDamageActive": true, "useEventsOnDamageBlocked": true, "eventOnDamageBlocked": [ { "call": "hear" } ], "useExtraDamageFunctions": true, "extraDamageFunctionList": [ { "damageRecived": 50, "damageFunctionCall": [ { "call": "killByButton" } ] } ], "deadFuncionCall": )"
            + event("broken"));
    glass->setDamage(blow(10));
    EXPECT_EQ(told->take(), "broken");  // the dead block nothing
    const auto twice = target(R"("deadFuncionCall": [ { "call": "resurrect" } ], "useExtraDeadFunctions": true, "extraDeadFunctionCall": )"
            + event("gone"));
    twice->setDamage(blow(100));
    seconds(0.1f);
    EXPECT_FALSE(twice->dead);
    EXPECT_EQ(told->take(), "");
}

TEST_F(healthTests, whoCameBackIsSparedWhatFollowsDeath) {
    const auto t =
            target(R"("useExtraDeadFunctions": true, "delayInExtraDeadFunctions": 1, "extraDeadFunctionCall": )" + event("dissolved"));
    t->killCharacter();
    seconds(0.5f);
    t->resurrect();
    seconds(1);
    EXPECT_EQ(told->take(), "");
}

TEST_F(healthTests, killingNeedsNoAmountAndNoMercy) {
    const auto t = target(
            R"("generalDamageMultiplerActive": true, "generalDamageMultiplier": 0.1, "blockDamageActive": true, "blockDamageProtectionAmount": 1)");
    t->invincible = true;
    t->killCharacter(hitInfo{});
    EXPECT_FALSE(t->dead);
    t->invincible = false;
    t->killCharacter(hitInfo{});
    EXPECT_TRUE(t->dead);
}

TEST_F(healthTests, burnsInTheSameMeasureAtAnyRate) {
    atAllRates([&] {
        const auto t = target();
        t->setDamageTargetOverTimeState(0.5f, 3.05f, 2, 0.1f, false, -1);
        seconds(0.5f);
        EXPECT_EQ(t->healthAmount, 100);
        seconds(4);
        EXPECT_EQ(t->healthAmount, 100 - 2 * 30);

        t->setDamageTargetOverTimeToDeath(10);  // goes on past its second
        t->invincible = true;                   // and through this
        seconds(3);
        EXPECT_TRUE(t->dead);
        EXPECT_FALSE(t->invincible);

        t->resurrect();
        t->setDamageTargetOverTimeState(0, 100, 1, 0.1f, false, -1);
        seconds(0.55f);
        const float burnt = t->healthAmount;
        EXPECT_LT(burnt, 100);
        t->killCharacter();
        t->resurrect();  // not on fire any more
        seconds(1);
        EXPECT_EQ(t->healthAmount, 100);
    });
}

TEST_F(healthTests, isUntouchableForATime) {
    const auto t = target(R"("useEventsOnInvincibleStateChange": true, "eventOnInvicibleOn": )" + event("on")
            + R"(, "eventOnInvicibleOff": )" + event("off")
            + R"(, "useEventOnDamageReceivedWithTemporalInvincibility": true, "maxDelayBetweenDamageReceivedAndInvincibilityStateActive": 0.3, "eventOnDamageReceivedWithTemporalInvincibility": )"
            + event("dodged"));
    t->setInvincibleStateDuration(1);
    t->setCheckEventsOnTemporalInvincibilityActiveState(true);
    t->setDamage(blow(10));
    seconds(0.5f);
    t->setDamage(blow(10));
    EXPECT_EQ(told->take(), "on dodged");
    EXPECT_EQ(t->healthAmount, 100);
    seconds(0.6f);
    EXPECT_EQ(told->take(), "off");
    t->setDamage(blow(10));
    EXPECT_EQ(t->healthAmount, 90);

    t->setInvincibleStateDuration(1);
    t->setDamageTargetOverTimeState(0, 10, 1, 0.1f, false, -1);
    t->object().setActive(false);  // into the pool
    seconds(2);
    t->object().setActive(true);
    EXPECT_FALSE(t->invincible);
    seconds(1);
    EXPECT_EQ(t->healthAmount, 90);  // and not on fire any more

    t->setInvincibleStateDuration(1);
    t->setInvincibleState(true);  // for good: the dodge that was under way does not end it
    seconds(2);
    EXPECT_TRUE(t->invincible);
}

TEST_F(healthTests, heals) {
    atAllRates([&] {
        const auto slow = target(R"("regenerateHealth": true, "regenerateTime": 1, "regenerateAmount": 10)");
        const auto even = target(R"("regenerateHealth": true, "regenerateTime": 1, "constantRegenerate": true, "regenerateSpeed": 10)");
        slow->setDamage(blow(70));
        even->setDamage(blow(70));
        seconds(0.9f);
        EXPECT_EQ(slow->healthAmount, 30);
        seconds(2.6f);
        EXPECT_EQ(slow->healthAmount, 60);
        EXPECT_NEAR(even->healthAmount, 55, 0.5f);
        seconds(8);
        EXPECT_EQ(slow->healthAmount, 100);
        EXPECT_EQ(even->healthAmount, 100);
    });
}

TEST_F(healthTests, healingNeverTakesAnything) {
    const auto strong = build(R"({ "name": "strong", "health": { "healthAmount": 250 } })")->get<health>();
    frames(1);
    strong->takeHealth(10);
    strong->getHealth(5);
    EXPECT_EQ(strong->healthAmount, 245);
}

TEST_F(healthTests, pickupsReserveTheirRoom) {
    const auto t = target(R"("healthAmount": 95, "maxHealthAmount": 100)");
    EXPECT_EQ(t->getHealthAmountToPick(20), 5);
    EXPECT_EQ(t->getHealthAmountToPick(20), 0);
    t->addHealth(5);
    EXPECT_EQ(t->healthAmount, 100);
    t->setDamage(blow(30));
    EXPECT_EQ(t->getHealthAmountToPick(20), 20);

    const auto kit = build(R"({ "name": "kit", "healthPowerUp": { "healAmount": 20 } })")->get<healthPowerUp>();
    kit->TryAddHealth();  // nobody has it yet
    kit->collidedPlayer = &t->object();
    kit->TryAddHealth();
    EXPECT_EQ(t->healthAmount, 90);
}

TEST_F(healthTests, findsTheWeakSpotsOfABodyByItsBones) {
    const auto empty = target(R"("advancedSettings": { "weakSpots": [ { "name": "own" } ] })", R"(, "children": [ { "name": "nobody" } ])");
    empty->setHumanoidWeaKSpots();
    EXPECT_EQ(empty->advancedSettings.weakSpots.size(), 1u);
    EXPECT_FALSE(empty->getTransformToAttachWeaponsByClosestPosition({}));

    const auto t = target("", R"(, "children": [ { "template": "figure" } ])");
    t->setHumanoidWeaKSpots();
    const auto& spots = t->advancedSettings.weakSpots;
    ASSERT_EQ(spots.size(), 11u);
    const vector3 hand{-0.4f, 0.9f, 0};
    const auto closest = spots[t->getClosesWeakSpotIndex(hand)];
    EXPECT_EQ(closest->name, "Lower Left Arm");
    EXPECT_EQ(closest->damageMultiplier, 0.5f);
    EXPECT_TRUE(spots[t->getClosesWeakSpotIndex({0, 1.8f, 0})]->killedWithOneShoot);
    const auto whole = build(R"({ "name": "whole", "template": "figure", "health": {} })")->get<health>();
    whole->setHumanoidWeaKSpots();
    EXPECT_EQ(whole->advancedSettings.weakSpots.size(), 11u) << "its animator is not below it";
    for (const auto& spot : spots) spot->useBoneTransformToAttachWeapons = spot != closest;
    EXPECT_EQ(t->getTransformToAttachWeaponsByClosestPosition(hand)->object().name, "leftUpperLeg");
}

TEST_F(healthTests, theDeadTakeHitsOnlyOnTheirSpots) {
    const auto t = target(R"("receiveDamageEvenDead": true, "eventOnDamage": )" + event("hit")
            + R"(, "advancedSettings": { "useWeakSpots": true, "weakSpots": [ { "spotTransform": ".", "sendFunctionWhenDamage": true, "damageFunction": )"
            + event("spot") + R"(, "useHealthAmountOnSpot": true, "healhtAmountOnSpot": 120, "eventOnEmtpyHealthAmountOnSpot": )"
            + event("off") + " } ] }");
    hitInfo hit = blow(100);
    hit.searchClosestWeakSpot = true;
    t->setDamage(hit);
    EXPECT_EQ(told->take(), "hit spot");
    t->setDamage(hit);
    EXPECT_EQ(told->take(), "spot");
    t->setDamage(hit);
    EXPECT_EQ(told->take(), "off spot");
    EXPECT_EQ(t->healthAmount, 0);
}

TEST_F(healthTests, aSpotWithItsOwnHealthIsWholeAgainAfterADeath) {
    const auto t = target(
            R"("advancedSettings": { "useWeakSpots": true, "weakSpots": [ { "spotTransform": ".", "useHealthAmountOnSpot": true, "healhtAmountOnSpot": 30, "killCharacterOnEmtpyHealthAmountOnSpot": true } ] })");
    hitInfo hit = blow(20);
    hit.searchClosestWeakSpot = true;
    for (int life = 0; life < 2; ++life) {
        t->setDamage(hit);
        EXPECT_FALSE(t->dead);
        t->setDamage(hit);
        EXPECT_TRUE(t->dead) << life;
        t->resurrect();
    }
}

TEST_F(healthTests, comesBackAfterAWhile) {
    atAllRates([&] {
        const auto t = target(
                R"("resurrectAfterDelayEnabled": true, "resurrectDelay": 1, "eventToResurrectAfterDelay": [ { "call": "resurrect" } ])");
        t->killCharacter();
        seconds(0.8f);
        t->setPauseResurrectCheckState(true);
        seconds(1);
        EXPECT_TRUE(t->dead);
        t->setPauseResurrectCheckState(false);
        seconds(0.8f);
        EXPECT_TRUE(t->dead);
        seconds(0.3f);
        EXPECT_FALSE(t->dead);
        EXPECT_EQ(t->healthAmount, 100);
    });
}

TEST_F(healthTests, leavesAScorchMarkOnTheGround) {
    build(R"([ { "name": "floor", "boxCollider": { "size": [10, 1, 10] }, "localPosition": [0, -3, 0] }, { "name": "zone", "boxCollider": { "isTrigger": true }, "localPosition": [0, -1, 0] } ])");
    const auto t = target(R"("scorchMarkTemplate": "mark")", R"(, "children": [ { "name": "mark" } ])");
    const auto mark = world().find("target/mark");
    EXPECT_FALSE(mark->isActive());
    t->killCharacter();
    EXPECT_TRUE(mark->isActiveInScene());
    EXPECT_FALSE(mark->parent());
    EXPECT_NEAR(mark->transform.position().y, -2.47f, 0.001f);
}

TEST_F(healthTests, hasOneBarAsLongAsItLives) {
    const std::string look = R"("settings": { "enemyHealthSlider": "template:ui/bar", "enemyName": "Brute", "allyName": "Guard" })";
    build(R"({ "name": "bars", "healthBarManagementSystem": {} })");
    const auto& bars = world().first<healthBarManagementSystem>()->healthSliderInfoList;
    const auto foe = target(look, R"(, "tag": "enemy")"), friendly = target(look);
    ASSERT_EQ(bars.size(), 2u);
    EXPECT_EQ(bars[0]->Name, "Brute");
    EXPECT_EQ(bars[0]->sliderColor, color::red);
    EXPECT_EQ(bars[1]->Name, "Guard");
    EXPECT_EQ(bars[1]->sliderColor, color::green);

    foe->hacked();
    foe->setDamage(blow(30));
    EXPECT_EQ(bars[0]->Name, "Guard");
    EXPECT_EQ(bars[0]->healthAmount, 70);
    foe->killCharacter();
    EXPECT_EQ(bars.size(), 1u);
    foe->resurrect();
    foe->resurrect();  // it has its bar already
    EXPECT_EQ(bars.size(), 2u);
    friendly->settings.removeHealthBarSliderOnDeath = false;
    friendly->killCharacter();
    EXPECT_EQ(bars.size(), 2u);
    world().destroyNow(&friendly->object());
    EXPECT_EQ(bars.size(), 1u);
}

TEST_F(healthTests, aShieldTakesWhatItHolds) {
    const auto t = target(R"("useShield": true, "mainShieldSystem": ".", "eventOnDamage": )" + event("hit")
                    + R"(, "useEventOnDamageShield": true, "eventOnDamageShield": )" + event("shield"),
            R"(, "shieldSystem": { "shieldAmount": 40, "mainHealth": "." })");
    hitInfo hit = blow(30);
    t->setDamage(hit);
    EXPECT_EQ(told->take(), "shield");
    EXPECT_EQ(t->healthAmount, 100);
    t->setDamage(hit);  // 10 are left of it
    EXPECT_EQ(told->take(), "hit");
    EXPECT_EQ(t->healthAmount, 80);
    t->setShield(40);
    hit.ignoreShield = true;
    t->setDamage(hit);
    EXPECT_EQ(t->healthAmount, 50);
    EXPECT_EQ(t->getCurrentShieldAmount(), 40);
}

TEST_F(healthTests, aHitAllocatesNothingOnItsWayToBarAndNumber) {
    build(R"([ { "template": "input/actions" }, { "name": "floor", "boxCollider": { "size": [50, 1, 50] }, "localPosition": [0, -0.5, 0] }, { "template": "character", "localPosition": [0, 0, -5] } ])");
    const auto dummy = build(
            R"({ "template": "playground/harm/dummy", "health": { "healthAmount": 10000, "maxHealthAmount": 10000, "useEventOnHealthValueList": true, "eventOnHealthValueList": [ {} ],
        "useDamageTypeCheck": true, "damageTypeInfoList": [ { "damageTypeID": 1, "damageTypeResistance": 2 } ] } })");
    const auto arrow = build(R"({ "name": "arrow" })");
    frames(10);
    hitInfo hit = blow(10);
    hit.damagePosition = {0, 1.05f, 0.2f};
    hit.searchClosestWeakSpot = true;
    hit.damageConstant = false;
    hit.projectile = arrow;
    hit.damageTypeID = 1;
    long taken = 0;
    const auto volley = [&] {
        const long before = allocations();
        for (int i = 0; i < 5; ++i) {
            forgetPastHits(arrow);
            applyDamage::checkHealth(world().find("dummy/figure/trunk"), hit);
        }
        taken = allocations() - before;
    };
    for (int i = 0; i < 20; ++i) {
        volley();
        frames(10);
    }
    EXPECT_EQ(taken, 0);
    EXPECT_EQ(dummy->get<health>()->healthAmount, 10000 - 20 * 5 * 5);
}

TEST_F(healthTests, eachBoneOfALimpBodyPassesHitsOn) {
    const auto body = build(
            R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollBuilder": { "animator": "." }, "health": { "advancedSettings": { "haveRagdoll": true } } })");
    frames(1);
    const auto head = body->get<animator>()->bone(bodyBone::head);
    hitInfo hit = blow(10);
    hit.damagePosition = head->position();
    hit.searchClosestWeakSpot = true;
    applyDamage::checkHealth(&head->object(), hit);
    EXPECT_EQ(body->get<health>()->healthAmount, 75);
}

TEST_F(healthTests, theBonesOfWhatIsNotHumanKnowHowMuchTheyCount) {
    const auto body = build(
            R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "health": { "advancedSettings": { "notHuman": true } } })");
    frames(1);
    hitInfo hit = blow(10);
    hit.searchClosestWeakSpot = true;
    const auto head = body->get<animator>()->bone(bodyBone::head);
    hit.damagePosition = head->position();
    applyDamage::checkHealth(&head->object(), hit);
    EXPECT_EQ(body->get<health>()->healthAmount, 75);

    const auto beast = target(
            R"("advancedSettings": { "notHuman": true, "useWeakSpots": true, "weakSpots": [ { "spotTransform": "horn" } ] })",
            R"(, "children": [ { "name": "horn", "characterDamageReceiver": { "character": "..", "healthManager": "..", "damageMultiplier": 3 } } ])");
    applyDamage::checkHealth(world().find("target/horn"), hit);
    EXPECT_EQ(beast->healthAmount, 70) << "a spot that says nothing leaves its receiver as it is";
}

TEST_F(healthTests, aScannerShowsWhatAHitWouldDo) {
    build(R"({ "name": "marker", "meshRenderer": { "mesh": "sphere 0.1" } })");
    target(R"("checkDamageReceiverOnChildrenTransform": true, "showWeakSpotsInScannerMode": true, "weakSpotMesh": "scene:marker", "weakSpotMeshAlphaValue": 0.5,
        "advancedSettings": { "showGizmo": true, "weakSpots": [ { "spotTransform": "head", "killedWithOneShoot": true } ] })",
            R"(, "children": [ { "name": "head", "boxCollider": {}, "characterDamageReceiver": {} } ])");
    const auto marker = world().find("target/head")->getBelow<meshRenderer>();
    ASSERT_TRUE(marker);
    EXPECT_EQ(marker->color, color::yellow.withAlpha(0.5f));
}

TEST_F(healthTests, theKilledFallAwayFromTheShot) {
    build(R"({ "name": "floor", "boxCollider": { "size": [20, 1, 20] }, "localPosition": [0, -0.5, 0] })");
    for (const float way : {1.f, -1.f}) {
        const auto body = build(R"({ "template": "characterBody", "playerController": { "usedByAI": true } })");
        seconds(0.3f);
        hitInfo hit = blow(500);
        hit.damagePosition = {0, 1.3f, -0.2f * way};
        hit.fromDirection = {0, 0, -way};  // against its flight
        body->get<health>()->setDamage(hit);
        seconds(1);
        EXPECT_GT(applyDamage::getCharacterRootMotionTransform(body)->position().z * way, 0.3f);
        world().destroyNow(body);
    }
}

TEST_F(healthTests, fallsHurtAndDeepOnesKill) {
    float last = 100;
    for (const float height : {6.f, 9.f, 18.f, 40.f}) {
        build(R"({ "name": "floor", "boxCollider": { "size": [20, 1, 20] }, "localPosition": [0, -0.5, 0] })");
        const auto body = build(R"({ "template": "characterBody", "playerController": { "usedByAI": true } })");
        body->transform.setPosition({0, height, 0});
        seconds(4);
        const float left = body->get<health>()->healthAmount;
        if (height < 7) EXPECT_EQ(left, 100);
        else EXPECT_LT(left, last - 10);
        last = left;
        world().clear(true);
    }
    EXPECT_EQ(last, 0);
}

TEST_F(healthTests, thePracticeDummySinksAndComesBack) {
    const auto dummy = build(R"({ "template": "playground/harm/dummy" })");
    frames(2);
    const auto head = world().find("dummy/figure/head");
    const auto own = dummy->get<health>();
    EXPECT_EQ(head->get<characterDamageReceiver>()->damageMultiplier, 3);
    hitInfo hit = blow(10);
    hit.searchClosestWeakSpot = true;
    hit.damagePosition = {0, 1.15f, 0.22f};
    own->setDamage(hit);
    EXPECT_EQ(own->healthAmount, 90);
    hit.damagePosition = world().find("dummy/figure/heart")->transform.position();
    own->setDamage(hit);
    EXPECT_TRUE(own->dead);
    seconds(1);
    EXPECT_LT(head->transform.position().y, 0);
    seconds(4);
    EXPECT_FALSE(own->dead);
    EXPECT_GT(head->transform.position().y, 1.6f);
}

/// One that hears of its own healing, and heals: the tenth time it dies, or it would go on for ever.
TEST_F(healthTests, healingMayHeal) {
    build(R"([ { "name": "count", "health": { "deadFuncionCall": [ { "on": "../target", "call": "killCharacter" } ] } },
        { "name": "target", "health": { "healthAmount": 40, "useEventOnHealthValueList": true, "eventOnHealthValueList": [
          { "useEventOnDamageReceived": false, "minDamageToReceive": 50, "eventToCall": [ { "on": "../count", "call": "takeConstantDamage", "with": 10 }, { "call": "addHealth", "with": 5 } ] } ] } } ])");
    frames(1);
    const auto t = world().find("target")->get<health>();
    t->addHealth(15);
    EXPECT_FALSE(t->dead);
    EXPECT_EQ(t->healthAmount, 60);
}

TEST_F(healthTests, theOwnSliderShowsWhatIsThere) {
    build(R"([ { "name": "sheet", "canvas": {}, "children": [ { "name": "bar", "template": "ui/bar" } ] }, { "name": "target", "health": { "healthSlider": "../sheet/bar" } } ])");
    frames(1);
    const auto t = world().find("target")->get<health>();
    t->increaseMaxHealthAmountByMultiplier(0.5f);  // a curse comes and goes
    t->increaseMaxHealthAmountByMultiplier(2);
    EXPECT_EQ(t->healthSlider->value, t->healthAmount);
}

TEST_F(healthTests, theNumberIsNothingOnlyForTheDead) {
    build(R"([ { "name": "sheet", "canvas": {}, "children": [ { "name": "bar", "template": "ui/bar" }, { "name": "amount", "uiText": {} } ] },
               { "name": "target", "health": { "healthSlider": "../sheet/bar", "healthSliderText": "../sheet/amount" } } ])");
    frames(1);
    const auto t = world().find("target")->get<health>();
    for (const auto& [left, shown] : std::vector<std::pair<float, std::string>>{{57.4f, "57"}, {1.6f, "2"}, {0.4f, "1"}, {0, "0"}}) {
        t->updateSlider(left);
        EXPECT_EQ(t->healthSliderText->text(), shown) << left;
    }
}

TEST_F(healthTests, aBarStaysAsItWasMade) {
    build(R"({ "name": "bars", "healthBarManagementSystem": {} })");
    const auto saved = character(R"("useEventWithAttackerOnDeath": true, "eventWithAttackerOnDeath": [ { "call": "resurrect" } ])");
    saved->killCharacter();
    EXPECT_TRUE(!saved->dead && bar()) << "who is saved in the last moment has one";
    world().destroyNow(&saved->object());

    const auto hidden = character(R"("setHealthBarAsNotVisibleAtStart": true)");
    hidden->pushFullCharacter();
    seconds(7);
    ASSERT_FALSE(hidden->characterIsOnRagdollState());
    EXPECT_TRUE(bar() && !bar()->sliderCanBeShown) << "nobody has asked to show it";
    world().destroyNow(&hidden->object());

    const auto turned = build(
            R"({ "name": "turned", "tag": "enemy", "health": { "settings": { "enemyHealthSlider": "template:ui/bar", "enemyName": "Brute", "allyName": "Guard" } } })")
                                ->get<health>();
    frames(1);
    turned->hacked();
    turned->killCharacter();
    turned->resurrect();
    ASSERT_TRUE(bar());
    EXPECT_EQ(bar()->Name, "Guard") << "it still fights for the player";
}

TEST_F(healthTests, charactersAreNotMadeOfWood) {
    const auto marks = build(R"({ "template": "managers/decals" })")->get<decalManager>();
    const int kind = decalManager::checkIfHasDecalImpact(&character()->object());
    ASSERT_GE(kind, 0);
    EXPECT_EQ(marks->impactListInfo.at(kind)->name, "Flesh");
}
