#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/destroySceneObject.h"
#include "core/behaviours/fadeObject.h"
#include "core/behaviours/setSceneObjectActiveState.h"
#include "core/behaviours/simpleAnimationSystem.h"
#include "core/behaviours/simpleLensFlareSystem.h"
#include "core/behaviours/simpleObject.h"
#include "platform/animation/animationClip.h"
#include "platform/animation/clipPlayer.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/support/testScene.h"

using lifetimes = testScene;

TEST_F(lifetimes, endInTimeOrWhenSwitchedOff) {
    const auto spark = build(R"({ "name": "spark", "destroySceneObject": {} })"),
               shell = build(R"({ "name": "shell", "destroySceneObject": {} })"),
               kept = build(R"({ "name": "kept", "destroySceneObject": { "disableInsteadOfDestroyActive": true } })");
    seconds(0.5f);
    EXPECT_TRUE(spark && shell && kept);
    shell->setActive(false);
    kept->get<destroySceneObject>()->checkToDestroyObjectInTime(false);  // one timer is enough
    frames(1);
    EXPECT_TRUE(spark && !shell);
    seconds(0.14f);
    EXPECT_TRUE(!spark && kept && !kept->isActive());
    kept->setActive(true);
    kept->get<destroySceneObject>()->destroyObjectInTime();
    kept->get<destroySceneObject>()->cancelDestroy();
    seconds(1);
    EXPECT_TRUE(kept->isActive());
}

TEST_F(lifetimes, leadBackToThePool) {
    const auto original = build(
            R"({ "name": "mark", "meshRenderer": { "color": [1, 0, 0, 1] }, "fadeObject": { "sendObjectToPoolSystemToDisable": true } })");
    for (int use = 0; use < 2; ++use) {
        const auto mark = MVX_PoolingSystem::Spawn(original, {}, {});
        EXPECT_EQ(mark->name, "mark (1)");
        mark->get<fadeObject>()->activeVanish(2);
        EXPECT_GT(mark->get<renderer>()->color().a, 0.9f);
        seconds(0.3f);
        EXPECT_NEAR(mark->get<renderer>()->color().a, 0.4f, 0.05f);
        seconds(0.3f);
        EXPECT_TRUE(mark && !mark->isActive());
    }
    const auto single = world().copy(original, vector3::zero);
    single->get<fadeObject>()->sendObjectToPoolSystemToDisable = false;
    single->get<fadeObject>()->activeVanish(10);
    seconds(0.14f);
    EXPECT_FALSE(single);
}

TEST_F(lifetimes, switchObjectsOnAndOff) {
    const auto o = build(
            R"({ "name": "lamps", "children": [ { "name": "lamp" } ], "setSceneObjectActiveState": { "objectToActive": "lamp", "setInitialState": true } })");
    const auto lamp = o->transform.find("lamp");
    frames(1);
    EXPECT_FALSE(lamp->object().isActive());
    o->get<setSceneObjectActiveState>()->changeActiveState();
    EXPECT_TRUE(lamp->object().isActive());

    const auto flare = build(
            R"({ "name": "flare", "children": [ { "name": "light", "active": false } ], "simpleLensFlareSystem": { "lensFlareSceneObject": "light" } })");
    const auto light = flare->transform.find("light");
    flare->get<simpleLensFlareSystem>()->enableOrDisableLesnFlare(true);
    seconds(1.5f);
    flare->get<simpleLensFlareSystem>()->enableOrDisableLesnFlare(false);  // shines anew all the same
    seconds(1.5f);
    EXPECT_TRUE(light->object().isActive());
    seconds(0.6f);
    EXPECT_FALSE(light->object().isActive());
}

TEST_F(lifetimes, fadeAllPartsOfAMark) {
    for (const char* name : {"woodHole", "metalDent", "glassCracks"}) {
        const auto mark = build(std::string(R"({ "template": "marks/)") + name + "\" }");
        mark->get<fadeObject>()->activeVanish(1);
        seconds(0.9f);
        float clearest = 0;
        for (const auto& part : mark->allBelow<renderer>()) clearest = std::max(clearest, part->color().a);
        EXPECT_LT(clearest, 0.2f) << name;
    }
}

/// A bullet hole in a target that folds away for a moment.
TEST_F(lifetimes, endHalfFadedOnWhatIsSwitchedOff) {
    const auto original = build(R"({ "name": "mark", "active": false, "meshRenderer": { "mesh": "box 1 1 1" }, "fadeObject": {} })");
    for (const bool pooled : {false, true}) {
        const auto target = build(R"({ "name": "target" })");
        const auto mark = MVX_PoolingSystem::Spawn(original, {}, {});
        mark->transform.setParent(&target->transform);
        mark->get<fadeObject>()->sendObjectToPoolSystemToDisable = pooled;
        mark->get<fadeObject>()->activeVanish(1);
        seconds(0.3f);
        target->setActive(false);
        frames(2);
        target->setActive(true);
        seconds(2);
        EXPECT_FALSE(mark && mark->isActiveInScene()) << pooled;
    }
}

TEST_F(lifetimes, mayHaveSeveralSwitches) {
    build(R"([ { "name": "lamp" }, { "name": "below", "setSceneObjectActiveState": { "objectToActive": "scene:lamp" } }, { "name": "above", "setSceneObjectActiveState": { "objectToActive": "scene:lamp" } } ])");
    frames(1);
    bool lit = true;
    for (const char* place : {"below", "above", "above", "below"}) {
        world().find(place)->get<setSceneObjectActiveState>()->changeActiveState();
        EXPECT_EQ(world().find("lamp")->isActive(), lit = !lit) << place;
    }
}

TEST_F(lifetimes, ofAFlareEndWhenItsThingIsPutAway) {
    const auto gun = build(
            R"({ "name": "gun", "children": [ { "name": "flare", "active": false } ], "simpleLensFlareSystem": { "lensFlareSceneObject": "flare" } })");
    gun->get<simpleLensFlareSystem>()->enableOrDisableLesnFlare(true);
    seconds(1);
    gun->setActive(false);
    frames(1);
    gun->setActive(true);
    seconds(3);
    EXPECT_FALSE(gun->transform.find("flare")->object().isActive());
}
