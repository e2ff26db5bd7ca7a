#include "devices/lasers/simpleLaser.h"
#include "damage/health.h"
#include "platform/graphics/lineDrawer.h"
#include "tests/support/hurtable.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

/// An eye that looks along z at somebody 10 m ahead; the pointer hangs half a metre beside it.
class pointerTests : public testScene {
protected:
    void SetUp() override { make(); }

    void make(const std::string& how = "") {
        build(R"([ { "name": "eye" }, { "name": "target", "localPosition": [0, 0, 10], "boxCollider": {}, "hurtable": {}, "remoteEventSystem": { "eventInfoList": [ { "Name": "Lit", "eventToActive": [ { "call": "setTag", "with": "lit" } ] } ] } },
          { "name": "pointer", "localPosition": [0.5, 0, 0], "lineDrawer": {}, "simpleLaser": { "laserCanBeUsed": true, "mainCameraTransform": "scene:eye", "applyDamageActive": true, "applyDamageRate": 0.5, "damageAmount": 2,
            "useRemoteEventOnObjectsFound": true, "remoteEventNameList": ["Lit"], "sendMessageOnContact": true, "contactFunctions": [ { "on": "scene:count", "call": "move", "with": [1, 0, 0] } ],
            "useLaserDot": true, "laserDot": "dot" )"
                + how + R"( }, "children": [ { "name": "dot", "active": false } ] }, { "name": "count" } ])");
        pointer = world().first<simpleLaser>();
        target = world().first<hurtable>();
    }

    vector3 end() const { return pointer->lRenderer->points.back(); }

    ref<simpleLaser> pointer;
    ref<hurtable> target;
};

TEST_F(pointerTests, itBurnsWhatOneLooksAtAsOftenAtAnyRate) {
    atAllRates([&] {
        if (!pointer) make();
        seconds(2.2f);
        EXPECT_NEAR(target->hits, 5, 1);
        EXPECT_EQ(target->last.damageAmount, 2);
        EXPECT_NEAR(end().z, 9.5f, 0.01f);
        EXPECT_TRUE(pointer->laserDot->isActive());
        EXPECT_EQ(target->object().tag(), "lit");
        EXPECT_EQ(world().find("count")->transform.position().x, 1);
        const int before = target->hits;
        pointer->setLaserEnabledState(false);
        EXPECT_FALSE(pointer->laserDot->isActive());
        seconds(1);
        EXPECT_EQ(target->hits, before);
        pointer->setLaserEnabledState(true);
        frames(3);
        EXPECT_EQ(target->hits, before + 1) << "at once";
    });
}

TEST_F(pointerTests, whatStandsBetweenIsNotBurnt) {
    frames(2);
    const auto corner =
            build(R"({ "name": "corner", "localPosition": [0.4, 0, 4], "boxCollider": { "size": [0.5, 1, 0.5] }, "hurtable": {} })");
    seconds(1);
    EXPECT_EQ(corner->get<hurtable>()->hits, 0);
    EXPECT_FALSE(pointer->laserDot->isActive());
    EXPECT_LT(angleBetween(pointer->object().transform.localRotation(), {}), 0.5f);
    EXPECT_NEAR(end().z, 1000, 1);
}

TEST_F(pointerTests, withoutAnEyeItShinesAsItIsMounted) {
    pointer->laserCanBeUsed = false;
    build(R"({ "name": "wall", "localPosition": [0, 0, 20], "boxCollider": { "size": [9, 9, 1] } })");
    frames(3);
    EXPECT_NEAR(end().z, 19.5f, 0.01f);
    EXPECT_TRUE(pointer->laserDot->isActive());
}

TEST_F(pointerTests, aPausedGameBurnsNobody) {
    seconds(0.2f);
    pointer->applyDamageRate = 0;
    const int before = target->hits;
    gameTime().scale = 0;
    frames(20);
    EXPECT_EQ(target->hits, before);
}

TEST_F(pointerTests, itShinesTheWayItsDataTurnsIt) {
    const auto turned =
            build(R"({ "name": "turned", "localPosition": [0, 0, -5], "localRotation": [0, 90, 0], "lineDrawer": {}, "simpleLaser": {} })")
                    ->get<simpleLaser>();
    build(R"({ "name": "wall", "localPosition": [10, 0, -5], "boxCollider": { "size": [1, 9, 9] } })");
    for (const bool isSwitched : {false, true}) {
        if (isSwitched) turned->setLaserEnabledState(true);
        seconds(0.5f);
        EXPECT_NEAR(turned->lRenderer->points.back().x, 9.5f, 0.01f) << isSwitched;
    }
}

/// A beam across the way of a player, and nothing behind him.
class beamTraps : public playerScene {
protected:
    void withEach(const std::string& more, const std::function<void(witness&)>& test) {
        struct {
            std::string kind, contact, burns;
        } const kinds[] = {
                {"laserDevice", "contantFunctions", "canDamagePlayer"}, {"simpleLaser", "contactFunctions", "applyDamageActive"}};

        for (const auto& its : kinds) {
            SCOPED_TRACE(its.kind);
            makePlayer();
            test(*build(R"({ "name": "trap", "localPosition": [-6, 1, 3], "localRotation": [0, 90, 0], "witness": {}, "lineDrawer": {}, ")"
                    + its.kind + "\": { \"" + its.burns + "\": true, " + more + R"("damageAmount": 5, "sendMessageOnContact": true, ")"
                    + its.contact + R"(": [ { "call": "hear", "with": "rings" } ] } })")
                            ->get<witness>());
            world().clear(true);
        }
    }

    void stepIn(float z) { body->transform.setPosition({0, 0.05f, z}), seconds(0.2f); }
};

TEST_F(beamTraps, ringWheneverSomebodyCrossesThem) {
    withEach(R"("layer": "Can Be Hit", )", [&](witness& bell) {
        stepIn(3), stepIn(0), stepIn(3);
        EXPECT_EQ(bell.take(), "rings rings");
    });
}

TEST_F(beamTraps, burnWithoutBeingToldOfLayers) {
    withEach("", [&](witness&) {
        stepIn(3);
        EXPECT_LT(body->get<health>()->healthAmount, 100);
    });
}
