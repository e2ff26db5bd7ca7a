#include "abilities/hook/grapplingHookEffect.h"
#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"

class hooks : public playerScene {
protected:
    ref<grapplingHookSystem> its;

    void begin(std::string_view things) {
        makePlayer("character", things);
        seconds(0.5f);
        its = part<grapplingHookSystem>();
    }

    vector3 place() const { return body->transform.position(); }

    static constexpr std::string_view wall = R"({ "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 1] } })";

    bool isFree() const {
        return !its->grapplingHookActive && part<playerController>()->canPlayerMove() && !part<playerController>()->isGravityForcePaused();
    }
};

TEST_F(hooks, drawHimThereInTheSameTimeAtAnyRate) {
    float first = 0;
    atAllRates([&] {
        begin(wall);
        tap(keyCode::Mouse2);
        EXPECT_TRUE(its->grapplingHookActive) << "the first release only prepares the end";
        seconds(0.5f);
        if (first == 0) first = place().z;
        EXPECT_GT(first, 4);
        EXPECT_NEAR(place().z, first, 0.4f);
        seconds(2);
        EXPECT_TRUE(isFree() && part<playerController>()->isPlayerOnGround());
        EXPECT_GT(place().z, 9.5f);
    });
}

TEST_F(hooks, drawHimAlsoWhoFloatsOrHovers) {
    for (const bool hovers : {false, true}) {
        SCOPED_TRACE(hovers);
        world().clear(true);
        begin(wall);
        if (hovers) tap(keyCode::F), seconds(1);
        else part<gravitySystem>()->setZeroGravityModeOnState(true);
        tap(keyCode::Mouse2);
        seconds(0.5f);
        EXPECT_GT(place().z, 4);
    }
}

TEST_F(hooks, letGoAtASecondPress) {
    begin(wall);
    tap(keyCode::Mouse2);
    seconds(0.2f);
    tap(keyCode::Mouse2);
    frames(2);
    EXPECT_TRUE(isFree());
    seconds(2);
    EXPECT_LT(place().z, 9);
}

TEST_F(hooks, goWithWhoHasThem) {
    for (const bool thrown : {false, true}) {
        SCOPED_TRACE(thrown);
        world().clear(true);
        begin(wall);
        if (thrown) tap(keyCode::Mouse2);
        EXPECT_EQ(its->grapplingHookActive, thrown);
        const ref<transform> tip = its->grapplingHookTipTransform;
        world().destroy(player);
        frames(2);
        EXPECT_FALSE(tip);
    }
}

TEST_F(hooks, whateverCutsTheRopeGivesTheBodyBack) {
    const std::function<void()> cuts[] = {[&] { world().destroyNow(world().find("wall")); },
            [&] { world().find("wall")->setActive(false); }, [&] { its->setGrapplingHookEnabledState(false); },
            [&] { part<playerStatesManager>()->letGoOfEverything(); }, [&] { body->setActive(false), frames(2), body->setActive(true); }};
    for (const auto& cut : cuts) {
        world().clear(true);
        begin(wall);
        tap(keyCode::Mouse2);
        seconds(0.2f);
        cut();
        seconds(2);
        EXPECT_TRUE(isFree() && part<playerController>()->isPlayerOnGround()) << &cut - cuts;
        its->setGrapplingHookEnabledState(true);
        body->transform.setRotation({});
        its->inputThrowGrapplingHook();
        EXPECT_TRUE(its->grapplingHookActive) << "wall or floor, after cut " << &cut - cuts;
    }
}

/// Who held the view before the flight holds it after it.
TEST_F(hooks, haveTheCameraForAFlightOnly) {
    begin(wall);
    playerCamera& rig = *part<playerController>()->playerCameraManager;
    its->changeCameraStateOnThirdPerson = true;
    its->cameraStateNameOnGrapplingHookActivate = "Move Away";
    its->cameraStateNameOnGrapplingHookDeactivate = "Third Person";
    for (const char* before : {"Third Person", "Aim Left"}) {
        rig.hold(before, part<playerController>());
        tap(keyCode::Mouse2);
        frames(2);
        EXPECT_EQ(rig.getCurrentStateName(), "Move Away");
        its->letGo();
        frames(2);
        EXPECT_EQ(rig.getCurrentStateName(), before);
        seconds(2);
    }
}

TEST_F(hooks, drawThingsToHim) {
    atAllRates([&] {
        begin(R"({ "name": "crate", "localPosition": [0, 1.5, 14], "boxCollider": { "size": [6, 3, 0.5] }, "rigidBody": { "mass": 5 }, "objectToAttractWithGrapplingHook": { "mainRigidbody": "." } })");
        tap(keyCode::Mouse2);
        EXPECT_TRUE(its->attractingObjectActive && !its->movesBody());
        seconds(0.4f);
        EXPECT_NEAR(world().find("crate")->transform.position().z, 8, 1.3f);
        seconds(2);
        EXPECT_TRUE(isFree() && world().find("crate")->get<rigidBody>()->useGravity);
        EXPECT_NEAR(place().z, 0, 1);
    });
}

TEST_F(hooks, sayWhenAThingHasNoBody) {
    expectLog("WARNING: No rigidbody has been configured in the object wall");
    begin(R"({ "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 10, 1] }, "objectToAttractWithGrapplingHook": {} })");
    tap(keyCode::Mouse2);
    EXPECT_TRUE(isFree());
}

TEST_F(hooks, flyToThePlaceNearestToTheMiddleOfTheView) {
    begin(R"({ "name": "a", "template": "playground/powers/hookPoint", "localPosition": [1, 4, 10] }, { "name": "b", "template": "playground/powers/hookPoint", "localPosition": [-6, 4, 10] }, { "name": "behind", "template": "playground/powers/hookPoint", "localPosition": [0, 2, -9] })");
    const auto targets = part<grapplingHookTargetsSystem>();
    EXPECT_EQ(targets->grapplingHookTargetInfoList.size(), 3u);
    EXPECT_EQ(targets->closestTarget, &world().find("a")->transform);
    build(R"({ "name": "wall", "localPosition": [1.3, 4, 8], "boxCollider": { "size": [2.5, 3, 0.2] } })");
    frames(3);
    EXPECT_EQ(targets->closestTarget, &world().find("b")->transform) << "it is hidden";
    its->inputThrowGrapplingHook();
    EXPECT_TRUE(its->grapplingHookActive && its->grapplingHookTipTransform->position().x < -5);
    EXPECT_TRUE(part<grapplingHookEffect>()->grapplingHookEffectActive) << "one sees the rope, though nothing stands beside that place";
    its->letGo();
    world().destroyNow(world().find("b"));
    body->transform.setPosition({0, 0.05f, 60});
    seconds(0.3f);
    EXPECT_TRUE(targets->grapplingHookTargetInfoList.empty() && !its->currentGrapplingHookTarget);
}

TEST_F(hooks, findTheirPlacesAgainAfterARest) {
    begin(R"({ "name": "a", "template": "playground/powers/hookPoint", "localPosition": [1, 4, 10] })");
    const auto targets = part<grapplingHookTargetsSystem>();
    targets->disableGrapplingHookTargets();
    seconds(0.1f);
    EXPECT_FALSE(its->currentGrapplingHookTarget);
    targets->enableGrapplingHookTargets();
    seconds(0.1f);
    EXPECT_EQ(its->currentGrapplingHookTarget, &world().find("a")->transform);
    body->setTag("Friend");  // another character is played now
    body->transform.setPosition({0, 0.05f, 60});
    seconds(0.1f);
    EXPECT_FALSE(its->currentGrapplingHookTarget);
}
