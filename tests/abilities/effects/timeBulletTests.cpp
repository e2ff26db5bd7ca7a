#include "abilities/effects/slowObject.h"
#include "abilities/effects/slowObjectsColor.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/timeScale.h"
#include "platform/graphics/renderer.h"
#include "tests/support/slowed.h"
#include "tests/support/testScene.h"

class slowMotion : public testScene {
protected:
    ref<timeBullet> slow;

    void SetUp() override {
        testScene::SetUp();
        slow = build(R"({ "name": "time", "timeBullet": { "timeBulletEnabled": true } })")->get<timeBullet>();
        frames(1);
    }

    void TearDown() override {
        world().clear(true);
        EXPECT_EQ(gameTime().scale, 1);  // it goes with the scene
        testScene::TearDown();
    }
};

TEST_F(slowMotion, lastsForItsTime) {
    const struct {
        float duration, scale;
    } cases[] = {{3, 0.5f}, {1, 0}};  // a standstill, too

    for (const auto& [duration, scale] : cases) {
        slow->activateTimeBulletXSeconds(9, 0.25f);
        slow->activateTimeBulletXSeconds(duration, scale);
        EXPECT_EQ(gameTime().scale, scale);
        seconds(duration - 0.1f);
        EXPECT_EQ(gameTime().scale, scale);
        seconds(0.2f);
        EXPECT_TRUE(gameTime().scale == 1 && gameTime().fixedStep == 0.02f && !slow->timeBulletActivated);
    }
}

TEST_F(slowMotion, aStandstillOfItsOwnCanBeEnded) {
    slow->setBulletTimeState(true, 0);
    frames(2);
    slow->setBulletTimeState(false, 1);
    EXPECT_EQ(gameTime().scale, 1);
}

TEST_F(slowMotion, whatEndsWhileAMenuHoldsTheTimeIsOverAfterIt) {
    slow->activateTimeBulletXSeconds(1, 0.25f);
    holdTimeScale(0, &slow->object());
    slow->setBulletTimeState(false, 1);
    letGoTimeScale(&slow->object());
    EXPECT_TRUE(gameTime().scale == 1 && !slow->timeBulletActivated);
}

TEST_F(slowMotion, aTintComesAtOneSpeedAndGoesWhenTheNextSlowingHasNone) {
    atAllRates([&] {
        const auto gate = build(
                R"({ "name": "gate", "meshRenderer": { "mesh": "box 1 1 1" }, "slowObject": { "customSlowObjectsColor": "#000000", "meshesToIgnore": ["sign"], "useMeshesToIgnore": true },
            "children": [ { "name": "sign", "children": [ { "name": "letters", "meshRenderer": { "mesh": "box 1 1 1" } } ] } ] })");
        const auto letters = gate->transform.children()[0]->object().getBelow<renderer>();
        const auto colourOf = [](const ref<renderer>& part) { return part->useOwnMaterial()->mainColor(); };
        const color before = colourOf(gate->get<renderer>()), lettersBefore = colourOf(letters);
        gate->get<slowObject>()->activateStateAffected(6, 0.2f);  // before its start
        seconds(0.2f);
        EXPECT_NEAR(colourOf(gate->get<renderer>()).r / before.r, 0.28f, 0.08f);
        seconds(1);
        EXPECT_TRUE(colourOf(letters) == lettersBefore);
        gate->get<slowObjectsColor>()->startSlowObject(false, {}, 0.2f, 2, gate->get<slowObject>());
        seconds(2.2f);
        EXPECT_TRUE(colourOf(gate->get<renderer>()) == before && !gate->get<slowObjectsColor>());
    });
}

TEST_F(slowMotion, aSlowedThingIsTintedAndComesBackHoweverItEnds) {
    for (const bool putAway : {false, true}) {
        const auto gate = build(
                R"({ "name": "gate", "slowed": {}, "meshRenderer": { "mesh": "box 1 1 1" }, "slowObject": { "customSlowObjectsColor": "#0000ff", "meshesToIgnore": ["sign"], "useMeshesToIgnore": true },
            "children": [ { "name": "leaf", "slowed": {} }, { "name": "sign", "meshRenderer": { "mesh": "box 1 1 1" } } ] })");
        frames(1);
        const auto colourOf = [](const ref<sceneObject>& o) { return o->get<renderer>()->useOwnMaterial()->mainColor(); };
        const auto sign = gate->transform.children()[1]->object().get<renderer>();
        const color before = colourOf(gate);
        gate->get<slowObject>()->activateStateAffected(6, 0.2f);
        EXPECT_TRUE(gate->get<slowed>()->speed == 0.2f && gate->transform.children()[0]->object().get<slowed>()->speed == 0.2f);
        seconds(2);
        EXPECT_TRUE(colourOf(gate) == color(0, 0, 1, 1) && colourOf(&sign->object()) == before);
        if (putAway) gate->setActive(false);
        else {
            seconds(3.9f);
            EXPECT_EQ(gate->get<slowed>()->speed, 0.2f);
            seconds(0.2f);
            EXPECT_FALSE(gate->get<slowObjectsColor>());
        }
        EXPECT_TRUE(gate->get<slowed>()->speed == 1 && colourOf(gate) == before);
    }
}

TEST_F(slowMotion, thatStaysIsMarked) {
    const auto its = build(R"([ { "template": "slowMotion" }, { "template": "input/actions" } ])")->get<timeBullet>();
    const auto mark = world().find("slowMotion/mark");
    frames(1);
    its->setBulletTimeState(true, 0.2f);  // a wheel is open
    EXPECT_FALSE(mark->isActive());
    its->setBulletTimeState(false, 1);
    its->inputActivateBulletTime();
    EXPECT_TRUE(mark->isActive());
    its->disableTimeBullet();
    EXPECT_FALSE(mark->isActive());
    its->reActivateTime();
    frames(2);
    EXPECT_TRUE(mark->isActive());
    its->setBulletTimeState(false, 1);
    EXPECT_FALSE(mark->isActive());
}
