#include "abilities/powers/changeGlobalGravityPower.h"
#include "abilities/powers/changeObjectsPositionPower.h"
#include "abilities/powers/joinObjectsPower.h"
#include "abilities/powers/laserVisionSystem.h"
#include "abilities/powers/pushObjectsPower.h"
#include "abilities/powers/useDevicesAtDistancePower.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "core/behaviours/checkCollisionType.h"
#include "devices/core/simpleSwitch.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"
#include "weapons/firing/playerWeaponSystem.h"

/// What powers do to the world. The player looks along z, a little downward.
class specialPowers : public playerScene {
protected:
    void begin(std::string_view things) {
        makePlayer("character", things);
        seconds(0.5f);
    }

    static ref<sceneObject> its(const char* name) { return world().find(name); }

    static vector3 placeOf(const char* name) { return its(name)->transform.position(); }

    static constexpr std::string_view wall = R"({ "name": "wall", "localPosition": [0, 5, 10], "boxCollider": { "size": [20, 10, 1] } })";
    static constexpr std::string_view crate =
            R"({ "name": "crate", "localPosition": [0, 1, 6], "boxCollider": { "size": [2, 2, 1] }, "rigidBody": { "mass": 10 } })";
};

TEST_F(specialPowers, downIsWhereAStandingSurfaceIs) {
    begin(wall);
    part<changeGlobalGravityPower>()->activatePower();
    EXPECT_NEAR(worldGravity().z, 9.8f, 0.01f);
    build(crate);
    frames(2);
    setWorldGravity({0, -9.8f, 0});
    part<changeGlobalGravityPower>()->activatePower();
    EXPECT_NEAR(worldGravity().y, -9.8f, 0.01f) << "a crate is no ground";
}

TEST_F(specialPowers, hisPlaceForThatOfAThing) {
    begin(R"({ "name": "crate", "localPosition": [0, 1, 6], "boxCollider": { "size": [2, 2, 1] }, "rigidBody": { "mass": 10 } })");
    part<changeObjectsPositionPower>()->activatePower();
    EXPECT_NEAR(body->transform.position().z, 6, 0.1f);
    EXPECT_NEAR(body->transform.position().y, 0, 0.1f);
    EXPECT_NEAR(placeOf("crate").z, 0, 0.1f);
    EXPECT_NEAR(placeOf("crate").y, 1, 0.1f);
    build(R"({ "name": "door", "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 1] }, "rigidBody": { "isKinematic": true } })");
    frames(2);
    part<changeObjectsPositionPower>()->activatePower();
    EXPECT_NEAR(placeOf("door").z, 12, 0.1f) << "doors and lifts stay where they belong";
}

/// It stands between him and the view past his shoulder.
TEST_F(specialPowers, meetWhatTheCrossCoversAlsoBesideAPost) {
    begin(R"({ "localPosition": [0.4, 2, 0.1], "boxCollider": { "size": [0.1, 4, 0.1] } })");
    const transform& eye = part<playerCamera>()->mainCamera->object().transform;
    build(R"({ "boxCollider": { "size": [0.4, 0.4, 0.4] }, "rigidBody": { "useGravity": false } })")
            ->transform.setPosition(eye.position() + eye.forward() * 12);
    frames(1);
    part<changeObjectsPositionPower>()->activatePower();
    EXPECT_GT(body->transform.position().z, 5);
}

TEST_F(specialPowers, weightlessBothFloatWhereTheOtherOneFloated) {
    begin(R"({ "name": "crate", "localPosition": [0, 4, 6], "boxCollider": { "size": [2, 6, 1] }, "rigidBody": { "mass": 10, "useGravity": false } })");
    part<gravitySystem>()->setZeroGravityModeOnState(true);
    body->transform.setPosition({0, 2, 0});
    frames(2);
    part<changeObjectsPositionPower>()->activatePower();
    EXPECT_NEAR(body->transform.position().y, 4, 0.1f);
    EXPECT_NEAR(placeOf("crate").y, 2, 0.1f);
}

TEST_F(specialPowers, joinedThingsComeTogetherAndAreThenAsBefore) {
    atAllRates([&] {
        begin(R"({ "name": "crate", "localPosition": [0, 1, 6], "boxCollider": { "size": [2, 2, 1] }, "rigidBody": { "mass": 10 }, "checkCollisionType": {} }, { "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 1] } })");
        const auto power = part<joinObjectsPower>();
        power->activatePower();
        EXPECT_EQ(power->marked.size(), 1u);
        power->activatePower();
        EXPECT_EQ(power->marked.size(), 1u) << "the same one";
        its("crate")->transform.setPosition({8, 1, 6});
        frames(2);
        power->activatePower();
        EXPECT_TRUE(power->joinObjects && !its("crate")->get<rigidBody>()->useGravity);
        seconds(1.5f);
        EXPECT_FALSE(power->joinObjects);
        EXPECT_GT(placeOf("crate").z, 10);
        EXPECT_TRUE(its("crate")->get<rigidBody>()->useGravity && its("crate")->all<checkCollisionType>().size() == 1);
    });
}

TEST_F(specialPowers, aJoinMeetsWhatHasMovedOn) {
    begin(R"({ "name": "lift", "localPosition": [0, 1, 6], "boxCollider": { "size": [2, 2, 1] }, "rigidBody": { "isKinematic": true } })");
    const auto power = part<joinObjectsPower>();
    power->activatePower();
    its("lift")->transform.setPosition({8, 1, 6});
    build(crate);
    frames(2);
    power->activatePower();
    seconds(1.5f);
    EXPECT_GT(placeOf("crate").x, 5);
}

TEST_F(specialPowers, aJoinEndsWithWhatIsJoined) {
    begin(R"({ "name": "crate", "localPosition": [0, 1, 6], "boxCollider": { "size": [2, 2, 1] }, "rigidBody": { "mass": 10 } }, { "name": "wall", "localPosition": [0, 5, 30], "boxCollider": { "size": [40, 10, 1] } })");
    const auto power = part<joinObjectsPower>();
    power->activatePower();
    its("crate")->transform.setPosition({8, 1, 6});
    frames(2);
    power->activatePower();
    ASSERT_TRUE(power->joinObjects);
    world().destroyNow(its("crate"));
    frames(3);
    EXPECT_TRUE(!power->joinObjects && power->marked.empty());
}

TEST_F(specialPowers, aPushThrowsWhatStandsBefore) {
    begin(R"({ "name": "ahead", "localPosition": [0, 0.5, 2.5], "boxCollider": {}, "rigidBody": { "mass": 3 } }, { "name": "behind", "localPosition": [0, 0.5, -1.2], "boxCollider": {}, "rigidBody": {} })");
    part<pushObjectsPower>()->activatePower();
    seconds(0.4f);
    EXPECT_GT(placeOf("ahead").z, 4);
    EXPECT_NEAR(placeOf("behind").z, -1.2f, 0.1f);
}

TEST_F(specialPowers, aPushThrowsWhoStandsAndWhoLies) {
    begin(R"({ "name": "guard", "template": "npc/guard", "localPosition": [0, 0, 6], "localRotation": [0, 180, 0] })");
    const auto guard = its("guard/body");
    guard->transform.setPosition({0, 0, 2.5f});
    frames(2);
    const auto hips = guard->transform.find("gravityCenter/COM/model/hips");
    for (int i = 0; i < 2; ++i) {
        const float before = hips->position().z;
        part<pushObjectsPower>()->activatePower();
        seconds(1);
        EXPECT_GT(hips->position().z, before + 2);
        body->transform.setPosition({hips->position().x, 0.02f, hips->position().z - 2});
        frames(2);
    }
}

TEST_F(specialPowers, aPushThatGoesOnThrowsNobodyFartherThanASingleOne) {
    float end[2];
    for (const bool goesOn : {false, true}) {
        world().clear(true);
        begin(R"({ "name": "guard", "template": "npc/guard", "localPosition": [0, 0, 3], "localRotation": [0, 180, 0] })");
        const auto power = part<pushObjectsPower>();
        power->searchForObjectsOnUpdate = power->applyForceToFoundObjectsOnlyOnce = goesOn;
        if (!goesOn) power->activatePower();
        seconds(1);
        end[goesOn] = its("guard/body")->transform.find("gravityCenter/COM/model/hips")->position().z;
    }
    EXPECT_NEAR(end[true], end[false], 2) << "fallen, he is still the same one";
}

TEST_F(specialPowers, aPushOfAWeaponReachesFromItsOwnerToItsMiddle) {
    makePlayer("armedPlayer", R"({ "name": "crate", "localPosition": [0, 0.5, 2], "boxCollider": {}, "rigidBody": { "mass": 3 } })");
    seconds(0.5f);
    const auto gun = part<playerWeaponSystem>();
    ASSERT_TRUE(gun);
    const auto power = gun->object().add<pushObjectsPower>();
    power->mainPlayerWeaponSystem = gun;
    power->pushObjectsCenter = &its("crate")->transform;
    power->forceToApply = 9;
    power->forceMode = forceMode::impulse;
    frames(2);
    power->activatePower();
    EXPECT_NEAR(power->pushCenterDistance, 2, 0.2f);
    seconds(0.4f);
    EXPECT_GT(placeOf("crate").z, 3);
}

TEST_F(specialPowers, aSwitchIsPressedFromAfar) {
    begin(R"({ "name": "lever", "template": "devices/lever", "localPosition": [0, 1.5, 15], "localRotation": [0, 180, 0], "boxCollider": { "size": [6, 5, 1] } }, { "name": "zone", "localPosition": [0, 1, 8], "boxCollider": { "size": [9, 9, 1], "isTrigger": true } })");
    part<useDevicesAtDistancePower>()->activatePower();
    EXPECT_TRUE(its("lever")->get<simpleSwitch>()->switchTurnedOn);
    build(wall);
    seconds(1.5f);
    part<useDevicesAtDistancePower>()->activatePower();
    EXPECT_TRUE(its("lever")->get<simpleSwitch>()->switchTurnedOn) << "a wall is between";
    body->transform.setPosition({0, 0.05f, 14.3f});
    frames(5);
    part<useDevicesAtDistancePower>()->activatePower();
    EXPECT_FALSE(its("lever")->get<simpleSwitch>()->switchTurnedOn);
    seconds(1.5f);
    EXPECT_TRUE(part<usingDevicesSystem>()->existInDeviceList(its("lever"))) << "who stands at it can press it by hand, too";
}

TEST_F(specialPowers, theBeamCutsWhereItSweeps) {
    begin(wall);
    const auto eyes = part<laserVisionSystem>();
    eyes->setLaserVisionActiveState(true);
    seconds(0.6f);
    const vector3 first = eyes->previousLaserPosition;
    seconds(0.6f);
    EXPECT_EQ(eyes->previousLaserPosition, first) << "held still it cuts nothing";
    eyes->laserPositionTransform->move({1, 0, 0});
    frames(3);
    EXPECT_NEAR(eyes->previousLaserPosition.x, first.x + 1, 0.05f);
    eyes->letGo();
    EXPECT_FALSE(eyes->laserSceneObject->isActive());
}

TEST_F(specialPowers, theBeamCutsWhateverLiesBehind) {
    for (const char* behind : {"", R"(, { "localPosition": [0, 5, 6], "boxCollider": { "size": [20, 10, 1] } })"}) {
        SCOPED_TRACE(behind);
        world().clear(true);
        begin(R"({ "name": "mat", "localPosition": [1.1, 1.6, 2], "meshRenderer": { "mesh": "cylinder 0.16 1.6" }, "capsuleCollider": { "radius": 0.16, "height": 1.6 }, "surfaceToSlice": {} })"
                + std::string(behind));
        const auto eyes = part<laserVisionSystem>();
        eyes->setLaserVisionActiveState(true);
        transform& beam = *eyes->laserPositionTransform;
        for (int i = 0; i < 40; ++i) beam.setPose({0.05f * static_cast<float>(i), 1.6f, 0}, {}), frames(1);
        EXPECT_FALSE(its("mat")->isActive());
    }
}

TEST_F(specialPowers, sayWhenThereIsNothingToUseThemOn) {
    for (const bool swaps : {true, false}) {
        begin("");
        if (swaps) part<changeObjectsPositionPower>()->activatePower();  // on the floor
        else part<useDevicesAtDistancePower>()->activatePower();
        EXPECT_EQ(part<pickUpsScreenInfo>()->textList.size(), 1u) << swaps;
    }
}
