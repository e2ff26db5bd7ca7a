#include "core/behaviours/followObjectPositionSystem.h"
#include "core/behaviours/followObjectPositionUpdateSystem.h"
#include "core/behaviours/moveObject.h"
#include "core/behaviours/moveObjectSmoothlySystem.h"
#include "core/behaviours/rigIgnoreTransformAndChilds.h"
#include "core/behaviours/rotateObjects.h"
#include "core/behaviours/setObjectParentSystem.h"
#include "core/behaviours/setObjectScaleSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using movers = testScene;

TEST_F(movers, swingAboutTheirPlace) {
    const auto o = build(R"({ "name": "lift", "localPosition": [0, 3, 0], "moveObject": { "speed": 3.1415927, "moveAmount": 2 } })");
    float lowest = 10, highest = 0;
    for (int i = 0; i < 100; ++i) {  // two seconds: there and back
        frames(1);
        lowest = std::min(lowest, o->transform.position().y);
        highest = std::max(highest, o->transform.position().y);
    }
    EXPECT_NEAR(lowest, 2, 0.01f);
    EXPECT_NEAR(highest, 4, 0.01f);
    const vector3 before = o->transform.position();
    o->get<moveObject>()->changeMovementEnabledState();
    frames(5);
    EXPECT_EQ(o->transform.position(), before);
}

TEST_F(movers, reachTheirNamedPlaces) {
    const auto o = build(R"({ "name": "door", "moveObjectSmoothlySystem": { "objectPositionStateInfoList": [
        { "Name": "open", "targetPosition": [3, 0, 0], "movementSpeed": 1 }, { "Name": "closed" } ] } })");
    const auto door = o->get<moveObjectSmoothlySystem>();
    door->moveObjectToPosition("open");
    seconds(0.5f);
    EXPECT_GT(o->transform.position().x, 0.1f);
    EXPECT_LT(o->transform.position().x, 2.9f);
    seconds(2.5f);
    EXPECT_NEAR(o->transform.position().x, 3, 0.03f);
    o->transform.setPosition({9, 0, 0});
    door->moveObjectToPosition("open");  // it counts as there
    seconds(1);
    EXPECT_EQ(o->transform.position().x, 9);
    door->moveObjectToPosition("closed");  // without a speed it arrives at once
    EXPECT_EQ(o->transform.position().x, 0);
}

TEST_F(movers, turnAndComeBack) {
    const auto o = build(R"({ "name": "fan", "rotateObjects": { "direccion": [0, 90, 0], "resetRotationSpeed": 1 } })");
    const auto fan = o->get<rotateObjects>();
    seconds(1);
    EXPECT_NEAR(o->transform.eulerAngles().y, 90, 0.1f);
    fan->disableRotation();
    fan->resetRotation();
    seconds(0.1f);
    EXPECT_GT(o->transform.eulerAngles().y, 1);
    seconds(1);
    EXPECT_EQ(o->transform.rotation(), rotation::identity);
}

TEST_F(movers, growToTheirNamedSizes) {
    const auto o = build(
            R"({ "name": "balloon", "witness": {}, "setObjectScaleSystem": { "changeScaleSpeed": 1, "objectToScale": ".", "scaleStateInfoList": [
        { "Name": "big", "objectScale": [2, 2, 2], "eventOnStartChangeScale": [ { "call": "hear", "with": "begin" } ], "eventOnStopChangeScale": [ { "call": "hear", "with": "end" } ] } ] } })");
    o->get<setObjectScaleSystem>()->setScaleState("big");
    seconds(0.1f);
    EXPECT_TRUE(o->get<witness>()->take() == "begin" && o->transform.localScale().x > 1);
    seconds(1);
    EXPECT_EQ(o->get<witness>()->take(), "end");
    EXPECT_NEAR(o->transform.localScale().x, 2, 0.01f);
}

TEST_F(movers, followAndTakeChildren) {
    const auto all = build(
            R"({ "name": "all", "children": [ { "name": "leader", "localPosition": [1, 2, 3], "children": [ { "name": "arm", "active": false, "children": [ { "name": "hand" } ] } ] },
        { "name": "a", "followObjectPositionSystem": { "objectToFollow": "../leader" } }, { "name": "b", "followObjectPositionUpdateSystem": {} }, { "name": "c", "localPosition": [5, 5, 5] } ],
        "setObjectParentSystem": { "parentTransform": "leader", "childList": [ "c" ] }, "rigIgnoreTransformAndChilds": { "objectsToIgnoreChildren": [ "leader" ] } })");
    const auto at = [&](const char* name) { return all->transform.find(name)->position(); };
    frames(1);
    all->getBelow<followObjectPositionUpdateSystem>()->setObjectToFollow(all->transform.find("leader"));  // too late
    frames(1);
    EXPECT_EQ(at("a"), (vector3{1, 2, 3}));
    EXPECT_EQ(at("b"), vector3::zero);

    const auto parts = all->get<rigIgnoreTransformAndChilds>();
    parts->setChildrenList();
    parts->setChildrenList();
    EXPECT_EQ(parts->numberOfChilds, 3);  // the inactive ones too
    all->get<setObjectParentSystem>()->setObjectsParent();
    EXPECT_EQ(at("leader/c"), (vector3{5, 5, 5}));
    all->get<setObjectParentSystem>()->resetChildLocalPosition = true;
    all->get<setObjectParentSystem>()->setObjectsParent();
    EXPECT_EQ(at("leader/c"), (vector3{1, 2, 3}));
}

TEST_F(movers, standStillWhileTheGameIsPaused) {
    atAllRates([&] {
        const auto o = build(R"({ "name": "door", "setObjectScaleSystem": { "changeScaleSpeed": 0.3, "objectToScale": "." },
            "moveObjectSmoothlySystem": { "objectPositionStateInfoList": [ { "Name": "open", "targetPosition": [3, 0, 0], "movementSpeed": 1 } ] } })");
        o->get<moveObjectSmoothlySystem>()->moveObjectToPosition("open");
        o->get<setObjectScaleSystem>()->changeScale({3, 3, 3});
        seconds(0.2f);
        const vector3 place = o->transform.position(), size = o->transform.localScale();
        EXPECT_NEAR(place.x, 1.15f, 0.1f);  // as far at any frame rate
        gameTime().scale = 0;
        seconds(1);
        EXPECT_EQ(o->transform.position(), place);
        EXPECT_EQ(o->transform.localScale(), size);
        gameTime().scale = 1;
    });
}

/// A button that is pressed twice, or a door that was out of sight for a moment, must not leave it half open.
TEST_F(movers, arriveAlthoughTheyAreAskedAgainOrCutOffOnTheWay) {
    for (const bool cutOff : {false, true}) {
        const auto o = build(
                R"({ "name": "door", "moveObjectSmoothlySystem": { "objectPositionStateInfoList": [ { "Name": "open", "targetPosition": [3, 0, 0], "movementSpeed": 1 } ] } })");
        const auto door = o->get<moveObjectSmoothlySystem>();
        door->moveObjectToPosition("open");
        seconds(0.2f);
        if (cutOff) o->setActive(false), o->setActive(true);
        door->moveObjectToPosition("open");
        seconds(4);
        EXPECT_NEAR(o->transform.position().x, 3, 0.03f) << cutOff;
    }
}

/// Frames are longer or shorter than steps; a crate on a lift must not be thrown up by that.
TEST_F(movers, carryLooseThingsSmoothlyAtAnyFrameRate) {
    atAllRates([&] {
        const auto lift = build(
                R"({ "name": "lift", "boxCollider": { "size": [3, 1, 3] }, "rigidBody": { "isKinematic": true }, "moveObject": { "speed": 0.7, "moveAmount": 4 } })");
        const auto crate = build(R"({ "name": "crate", "localPosition": [0, 3.02, 0], "boxCollider": {}, "rigidBody": {} })");
        seconds(1);
        float gap = 0;
        for (const double end = gameTime().time + 9; gameTime().time < end;) {
            frames(1);
            gap = std::max(gap, crate->transform.position().y - lift->transform.position().y - 1);
        }
        EXPECT_LT(gap, 0.05f);
    });
}

TEST_F(movers, turnBackAlthoughTheTurningIsSwitchedMeanwhile) {
    const auto o = build(R"({ "name": "fan", "rotateObjects": { "direccion": [0, 90, 0], "resetRotationSpeed": 1 } })");
    seconds(0.5f);
    o->get<rotateObjects>()->resetRotation();
    o->get<rotateObjects>()->enableOrDisableRotation();
    seconds(2);
    EXPECT_EQ(o->transform.rotation(), rotation::identity);
}

TEST_F(movers, tellTheEndOfAChangeOfSizeAFrameLater) {
    const auto o = build(
            R"({ "name": "balloon", "witness": {}, "setObjectScaleSystem": { "changeScaleSpeed": 1, "objectToScale": ".", "scaleStateInfoList": [
        { "Name": "usual", "eventOnStartChangeScale": [ { "call": "hear", "with": "begin" } ], "eventOnStopChangeScale": [ { "call": "hear", "with": "end" } ] } ] } })");
    o->get<setObjectScaleSystem>()->setScaleState("usual");  // it has that size already
    EXPECT_EQ(o->get<witness>()->take(), "begin");
    frames(1);
    EXPECT_EQ(o->get<witness>()->take(), "end");
}

TEST_F(movers, turnOnAfterTheirWayBack) {
    atAllRates([&] {
        const auto fan = build(R"({ "name": "fan", "rotateObjects": { "direccion": [0, 90, 0], "resetRotationSpeed": 1 } })");
        seconds(0.5f);
        fan->get<rotateObjects>()->resetRotation();
        seconds(2);
        const rotation before = fan->transform.rotation();
        seconds(0.5f);
        EXPECT_GT(angleBetween(before * vector3::forward, fan->transform.forward()), 30);
    });
}
