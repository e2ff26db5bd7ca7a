#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "damage/health.h"
#include "platform/physics/rigidBody.h"
#include "tests/character/playedCourse.h"
using enum keyCode;

class gravityPower : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }

    void put(float height, float z) {
        for (transform* t : {&body(), &rig().object().transform}) t->setPosition({0, 100 + height, z});
    }

    /// A ladder up a block as high as four or more metres.
    void makeLadder(int pieces) {
        build(R"({ "localPosition": [0, )" + toText(100 + 2 * pieces) + R"(, -4], "localScale": [6, )" + toText(4 * pieces)
                + R"(, 4], "boxCollider": {} })");
        for (int i = 0; i < pieces; ++i)
            build(R"({ "template": "ladder", "localPosition": [0, )" + toText(100 + 4 * i) + R"(, -2], "localRotation": [0, 180, 0] })");
    }
};

TEST_F(gravityPower, afterAFlightBackToTheFloorAPlanetPullsNobody) {
    for (const bool flies : {false, true}) {
        beginOnPlain();
        build(R"({ "tag": "sphere", "localPosition": [0, 97, -8], "localScale": [10, 10, 10], "sphereCollider": {} })");
        if (flies) {
            tap(F);
            play(1.2f);
            hands.moveMouse({0, -400});  // down to where he came from
            play(0.1f);
            tap(F);
            play(2);
            ASSERT_TRUE(player().playerOnGround);
            hands.moveMouse({0, 400});
        }
        hold({W}, 3);
        EXPECT_GT(body().up().y, 0.99f) << flies;
    }
}

TEST_F(gravityPower, theViewShakesNoLongerThanTheFall) {
    makeLadder(3);
    put(35, -1.4f);
    play(1.3f);
    ASSERT_TRUE(rig().settings.shakingCameraActive);
    hands.press(W);
    for (int i = 0; i < 100 && !player().ladderFound; ++i) play(0.02f);
    hands.release(W);
    play(0.5f);
    ASSERT_TRUE(player().ladderFound);
    EXPECT_FALSE(rig().settings.shakingCameraActive);

    beginOnPlain();
    put(45, 0);
    play(1.3f);
    ASSERT_TRUE(rig().settings.shakingCameraActive);
    player().gravityManager->setZeroGravityModeOnState(true);
    play(3);
    EXPECT_FALSE(rig().settings.shakingCameraActive);
}

TEST_F(gravityPower, aFlightShakesTheViewUnlessThatIsForbidden) {
    for (const bool may : {true, false}) {
        beginOnPlain();
        player().gravityManager->setCameraShakeCanBeUsedState(may);
        tap(F);
        play(1.2f);
        tap(F);
        play(0.2f);
        EXPECT_EQ(rig().settings.shakingCameraActive, may);
    }
}

TEST_F(gravityPower, pressedTwiceFliesOffWhenTheLiftEnds) {
    tap(F);
    play(0.2f);
    tap(F);
    EXPECT_TRUE(player().gravityManager->lifting);
    play(0.8f);
    EXPECT_TRUE(player().gravityManager->searchingSurface);
}

/// No key would bring him down any more.
TEST_F(gravityPower, whoLosesItInTheAirComesDown) {
    for (const bool isBusy : {false, true}) {
        beginOnPlain();
        tap(F);
        play(1.2f);
        ASSERT_TRUE(player().gravityManager->hovering);
        player().gravityManager->setGravityPowerInputEnabledState(!isBusy);
        player().actionActive = isBusy;  // the event may be that of an act
        player().gravityManager->setGravityPowerEnabledState(false);
        play(0.1f);
        player().actionActive = false;
        play(2);
        EXPECT_TRUE(player().playerOnGround) << isBusy;
    }
}

TEST_F(gravityPower, whoLosesItOnTheWayToAZonesWallArrives) {
    build(R"({ "localPosition": [20, 110, 0], "boxCollider": { "size": [1, 20, 40] } })");
    build(R"({ "localPosition": [0, 110, 0], "localRotation": [0, 0, 270], "boxCollider": { "isTrigger": true, "size": [20, 40, 18] }, "setGravity": { "useWithPlayer": true } })");
    play(0.3f);
    ASSERT_TRUE(player().gravityManager->searchingSurface);
    player().gravityManager->setGravityPowerEnabledState(false);
    play(3);
    EXPECT_LT(body().up().x, -0.99f);
}

/// Who looked up to fly there would see nothing but sky.
TEST_F(gravityPower, onTheWallOneLooksAlongIt) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate) + " frames a second");
        beginOnPlain(rate);
        build(R"({ "localPosition": [0, 115, -13], "localScale": [30, 30, 4], "boxCollider": {} })");
        hands.moveMouse({0, 250});
        play(0.1f);
        ASSERT_GT(rig().mainCameraTransform->forward().y, 0.3f);
        tap(F);
        play(1);
        tap(F);
        play(3);
        ASSERT_GT(body().up().z, 0.99f);
        EXPECT_NEAR(rig().mainCameraTransform->forward().z, 0, 0.1f);
    }
}

TEST_F(gravityPower, onALadderNobodyFliesOff) {
    makeLadder(1);
    hold({W}, 1.2f);
    ASSERT_TRUE(player().ladderFound);
    tap(F);
    hold({W}, 3);
    EXPECT_LT(gone().z, -5);  // up, and on over the roof
}

TEST_F(gravityPower, theArrowOfAChangedGravityIsSeenFromOutsideOnly) {
    gravitySystem& gravity = *player().gravityManager;
    gravity.arrow = world().create("arrow");
    gravity.setNormal(vector3::forward);
    play(0.1f);
    EXPECT_TRUE(gravity.arrow->isActive());
    tap(V);
    play(0.5f);
    EXPECT_FALSE(gravity.arrow->isActive());
}

TEST_F(gravityPower, aFlightThatEndsOnTheGroundIsNoFall) {
    put(30, 0);
    tap(F);  // in the air he stops
    hands.moveMouse({0, -400});
    play(0.5f);
    tap(F);
    float fastest = 0;
    for (int i = 0; i < 200 && !player().playerOnGround; ++i)
        play(0.02f), fastest = std::max(fastest, length(player().mainRigidbody->velocity()));
    play(0.5f);
    EXPECT_GT(fastest, 20);
    EXPECT_TRUE(player().playerOnGround);
    EXPECT_EQ(player().healthManager->healthAmount, 100);
}

/// Whoever walks off the end of a wall falls sideways, as far as there is nothing.
TEST_F(gravityPower, aFallUnderAnotherGravityEndsSoftly) {
    for (const float rate : {30.f, 50.f, 144.f})
        for (const float far : {12.f, 20.f, 80.f}) {
            SCOPED_TRACE(toText(rate) + " frames a second, " + toText(far) + " m");
            beginOnPlain(rate);
            build(R"({ "localPosition": [0, 110, )" + toText(-far - 1) + R"(], "localScale": [40, 100, 2], "boxCollider": {} })");
            put(12, 0);
            player().gravityManager->gravityPowerActive = true;
            player().gravityManager->setNormal(vector3::forward);
            const auto speed = [&] { return -body().object().get<rigidBody>()->velocity().z; };
            for (float time = 0; time < 4.5f && speed() < 8; time += 1 / rate) play(1 / rate);
            for (float time = 0; time < 4.5f && speed() > 5; time += 1 / rate) play(1 / rate);
            EXPECT_LT(body().position().z + far, 0.7f) << "it stops in the air";
            play(1);
            EXPECT_TRUE(player().playerOnGround);
            EXPECT_NEAR(body().position().z, -far, 0.1f);
            EXPECT_EQ(player().healthManager->healthAmount, 100);
        }
}
