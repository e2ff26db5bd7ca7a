#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include <random>

class turning : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }

    /// A camera that stands still and looks along +z, as a level's fixed cameras do.
    void fixCamera(bool tankControls) {
        const auto camera = world().create("fixed camera");
        rig().lockedMainCameraTransform = &camera->transform;
        rig().originalLockedCameraPivotPosition = body().position();
        player().setLockedCameraState(true, tankControls, false);
    }

    float heading() const { return signedAngle(vector3::forward, body().forward(), vector3::up); }
};
using enum keyCode;

TEST_F(turning, facesWhereItGoes) {
    struct {
        keyCode key;
        float heading;
    } ways[] = {{D, -90}, {S, 0}, {A, 90}, {W, 180}};

    for (const auto& way : ways) {
        hold({way.key}, 0.8f);
        EXPECT_LT(std::fabs(signedAngle(body().forward(), rotation::fromEuler(0, way.heading, 0) * vector3::forward, vector3::up)), 6)
                << way.heading;
    }
}

TEST_F(turning, likeATankTurnsOnTheSpotAndGoesWhereItFaces) {
    fixCamera(true);
    hold({D}, 0.5f);
    play(0.3f);
    const float turned = heading();
    EXPECT_GT(std::fabs(signedAngle(vector3::back, body().forward(), vector3::up)), 25);
    EXPECT_LT(length(gone()), 0.4f);
    const vector3 before = body().position(), way = body().forward();
    hold({W}, 1);
    EXPECT_LT(angleBetween(body().position() - before, way), 5);
    EXPECT_NEAR(heading(), turned, 5);
}

TEST_F(turning, seenFromTheSideItGoesAlongALineAndEndsFacingAlongIt) {
    fixCamera(false);
    player().set3dOr2_5dWorldType(false);
    rig().moveInXAxisOn2_5d = true;
    hold({D}, 1);
    EXPECT_GT(gone().x, 2.5f);
    hold({W}, 0.5f);
    EXPECT_NEAR(gone().z, 0, 0.001f);
    hold({A}, 0.1f);  // let go at once, it still turns all the way
    play(1.5f);
    EXPECT_NEAR(heading(), -90, 8);
    EXPECT_NEAR(gone().z, 0, 0.001f);
}

TEST_F(turning, stopsBeforeAWallAndPushesACrate) {
    const auto crate = build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 100.28, -1.5] })");
    hold({W}, 1);
    EXPECT_LT(crate->transform.position().z, -1.8f);
    build(R"({ "localPosition": [0, 101, 4], "boxCollider": { "size": [9, 2, 1] } })");
    hold({S}, 2.5f);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
    EXPECT_LT(length(player().currentMoveInput), 0.01f);
}

TEST_F(turning, goesAlongAWallThatItMeetsAtAnAngleAndStandsInTheCorner) {
    build(R"({ "localPosition": [0, 101, 2], "localRotation": [0, 12, 0], "boxCollider": { "size": [20, 2, 1] } })");
    hold({S}, 2);
    EXPECT_FALSE(player().obstacleToAvoidMovementFound);
    EXPECT_GT(length(projectOnPlane(gone(), vector3::forward)), 0.4f);
    build(R"({ "localPosition": [4, 101, 0], "boxCollider": { "size": [1, 2, 20] } })");
    build(R"({ "localPosition": [-4, 101, 0], "boxCollider": { "size": [1, 2, 20] } })");
    hold({S}, 5);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
}

TEST_F(turning, standsInACornerThatItFaces) {
    build(R"({ "localPosition": [1.5, 101, 3], "localRotation": [0, 45, 0], "boxCollider": { "size": [6, 2, 1] } })");
    build(R"({ "localPosition": [-1.5, 101, 3], "localRotation": [0, -45, 0], "boxCollider": { "size": [6, 2, 1] } })");
    hold({S}, 2);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
}

TEST_F(turning, standsWhereItsShoulderAloneMeetsAPost) {
    build(R"({ "localPosition": [0, 101, 2], "boxCollider": { "size": [9, 2, 0.2] } })");
    for (const float side : {-1.f, 1.f})
        build(R"({ "boxCollider": { "size": [0.4, 2, 0.54] } })")
                ->transform.setPosition({side * 4, 101, 1.9f});  // it stands out by nearly half of him
    hold({S, A}, 2);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
    hold({S, D}, 0.5f);
    EXPECT_FALSE(player().obstacleToAvoidMovementFound);
}

TEST_F(turning, goesOnPastAPostThatHardlyStandsOut) {
    build(R"({ "localPosition": [0, 101, 2], "boxCollider": { "size": [40, 2, 0.2] } })");
    build(R"({ "localPosition": [2.5, 101, 1.9], "boxCollider": { "size": [0.4, 2, 0.3] } })");
    hold({S, A}, 3);
    EXPECT_GT(gone().x, 3.5f);
}

TEST_F(turning, standsBeforeAGapTooNarrowForIt) {
    const struct {
        float width, z;
    } gaps[] = {{0.75f, 1.2f}, {0.5f, 3}};

    for (const auto& gap : gaps)
        for (const float side : {-1.f, 1.f})
            build(R"({ "boxCollider": { "size": [0.2, 2, 0.2] } })")->transform.setPosition({side * (gap.width + 0.2f) / 2, 101, gap.z});
    hold({S}, 2);
    EXPECT_NEAR(gone().z, 2.7f, 0.2f);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
}

TEST_F(turning, standsWhereItTreadsOnTheSpotUntilTheWayIsFree) {
    const auto tent = build(R"({ "template": "arena/ground/tent", "localPosition": [-0.98, 100, 3.6], "localRotation": [0, 180, 0] })");
    hold({S}, 2);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
    const vector3 before = gone();
    hold({S}, 1);
    EXPECT_LT(distance(before, gone()), 0.05f);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
    world().destroy(tent);
    hold({S}, 1);
    EXPECT_GT(gone().z, before.z + 1);
}

TEST_F(turning, stopsBeforeABenchButClimbsStairs) {
    build(R"({ "localPosition": [0, 100.4, 2], "boxCollider": { "size": [9, 0.1, 1] } })");
    hold({S}, 1.5f);
    EXPECT_TRUE(player().obstacleToAvoidMovementFound);
    build(R"({ "localPosition": [0, 100, -2], "boxCollider": { "size": [9, 0.5, 0.3] } })");
    build(R"({ "localPosition": [0, 100, -2.3], "boxCollider": { "size": [9, 1, 0.3] } })");
    build(R"({ "localPosition": [0, 100, -12.45], "boxCollider": { "size": [9, 1.5, 20] } })");
    hold({W}, 2);
    EXPECT_GT(body().position().y, 100.7f);
}

TEST_F(turning, turnsBackQuicklyFromARun) {
    player().checkQuickMovementTurn180DegreesOnRun = true;
    player().minDelayToActivateQuickMovementTurn180OnRun = 0.5f;
    hold({W}, 1);
    const float far = gone().z;
    hold({S}, 1.5f);
    EXPECT_LT(std::fabs(heading()), 6);
    EXPECT_GT(gone().z, far + 2);
}

TEST_F(turning, turnsWhereItIsToldAndGivesUpWhatCannotBeDone) {
    const auto target = world().create("target");
    target->transform.setRotation(rotation::fromEuler(0, 60, 0));
    player().rotateCharacterTowardDirection(&target->transform, 3, 0.2f, 1);
    play(0.1f);
    EXPECT_FALSE(player().canMove);
    play(3);
    EXPECT_TRUE(player().canMove);
    EXPECT_NEAR(heading(), 60, 5);
    player().rotateCharacterTowardDirection(&target->transform, -1, 0, 0);
    play(9);
    EXPECT_FALSE(player().canMove);
    play(1.5f);
    EXPECT_TRUE(player().canMove);
}

TEST_F(turning, inFirstPersonTheBodyFollowsTheEyes) {
    tap(V);
    play(0.8f);
    ASSERT_TRUE(player().firstPersonActive);
    hands.moveMouse({300, 0});
    play(0.5f);
    EXPECT_LT(angleBetween(body().forward(), rig().object().transform.forward()), 0.1f);
    const vector3 before = body().position(), side = body().right();
    hold({D}, 0.6f);
    EXPECT_LT(angleBetween(body().position() - before, side), 5);
}

TEST_F(turning, keepsItsAimInAJumpToTheSide) {
    player().enableOrDisableAiminig(true);
    play(0.5f);
    hands.press(D);
    play(0.3f);
    tap(Space);
    float most = 0;
    for (int i = 0; i < 20; ++i) play(0.02f), most = std::max(most, angleBetween(body().forward(), rig().object().transform.forward()));
    EXPECT_LT(most, 3);
}

TEST_F(turning, pushingIntoAWallItFacesTheWall) {
    build(R"({ "localPosition": [0, 101, 1.8], "localScale": [20, 2, 1], "boxCollider": {} })");
    hold({S}, 1.5f);
    hold({D}, 0.6f);  // along the wall
    ASSERT_GT(std::fabs(heading()), 60);
    hold({S}, 1);
    EXPECT_LT(std::fabs(heading()), 10);
}

TEST_F(turning, onlyAnAimSlowsWhoStrafes) {
    player().activateStrafeMode();
    hold({W}, 1);
    EXPECT_GT(length(gone()), 3);
    vector3 before = gone();
    hold({W, LeftShift}, 1);
    EXPECT_GT(distance(gone(), before), 5);  // the run key is for him, too
    player().enableOrDisableAiminig(true);
    before = gone();
    hold({W}, 1);
    EXPECT_LT(distance(gone(), before), 2.5f);
}

TEST_F(turning, alongStairsNobodyStumbles) {
    build(R"({ "localPosition": [1, 100, -2.08], "localRotation": [0, 210, 0], "meshRenderer": { "mesh": "stairs 3 2 3.2" }, "meshCollider": {} })");
    hold({W}, 1.5f);
    EXPECT_GT(dot(gone(), rotation::fromEuler(0, 210, 0) * vector3::forward), 3.5f);
}

TEST_F(turning, onTheSpotItStepsRoundWhileStrafing) {
    player().activateStrafeMode();
    play(0.3f);
    hands.moveMouse({600, 0});
    const auto foot = player().animator->bone(bodyBone::leftFoot);
    const float ground = foot->position().y;
    float most = 0;
    for (int i = 0; i < 40; ++i) play(0.02f), most = std::max(most, foot->position().y - ground);
    EXPECT_GT(most, 0.02f);
    play(2);
    EXPECT_LT(angleBetween(body().forward(), rig().object().transform.forward()), 5);
    EXPECT_LT(std::fabs(player().animator->getFloat("Turn")), 0.05f);
    hands.moveMouse({600, 0});
    hold({W}, 0.5f);
    EXPECT_LT(std::fabs(player().animator->getFloat("Turn")), 0.05f);
}

TEST_F(turning, likeATankItRunsAndComesToRest) {
    fixCamera(true);
    hands.press(LeftShift);
    hold({W}, 0.5f);
    EXPECT_GT(player().animator->getFloat("Vertical"), 1.3f);
    player().smoothChangeScriptState(false);
    play(1);
    EXPECT_EQ(player().verticalInput, 0);
    hands.release(LeftShift);
}

TEST_F(turning, likeATankItGoesBack) {
    fixCamera(true);
    hold({S}, 1.5f);
    EXPECT_GT(gone().z, 0.8f);
    EXPECT_LT(body().forward().z, -0.99f);
}

TEST_F(turning, strafingItDoesNotTurnBackQuickly) {
    player().checkQuickMovementTurn180DegreesOnRun = true;
    player().activateStrafeMode();
    for (const keyCode way : {S, D}) {
        hold({W}, 3);
        hands.press(way);
        float most = 0;
        for (int i = 0; i < 50; ++i) play(0.02f), most = std::max(most, angleBetween(body().forward(), rig().object().transform.forward()));
        hands.release(way);
        EXPECT_LT(most, 20);
    }
}

TEST_F(turning, strafingThatEndsInARunStaysEnded) {
    player().disableStrafeModeExternallyIfIncreaseWalkSpeedActive = true;
    player().activateStrafeMode();
    hands.press(LeftShift);
    hold({W}, 0.8f);
    player().deactivateStrafeMode();
    hands.release(LeftShift);
    hold({D}, 1);
    EXPECT_LT(angleBetween(body().forward(), vector3::left), 6);
}

/// Whatever stands around him, his legs run only while they get him on.
TEST_F(turning, hardlyEverRunsOnTheSpotAmongThingsThatStandByChance) {
    int onTheSpot = 0, all = 0;
    for (int seed = 0; seed < 30; ++seed) {
        std::mt19937 any(seed);
        const auto between = [&any](float a, float b) { return a + (b - a) * static_cast<float>(any() % 10000) / 10000; };
        std::vector<ref<sceneObject>> things;
        for (int i = 0; i < 14; ++i) {
            things.push_back(build(R"({ "boxCollider": {} })"));
            transform& its = things.back()->transform;
            its.setLocalScale({between(0.2f, 3), between(0.3f, 2.5f), between(0.2f, 3)});
            its.setRotation(rotation::fromEuler(i % 4 ? 0 : between(-50, 50), between(0, 90), 0));
            its.setPosition(rotation::fromEuler(0, between(0, 360), 0) * vector3{0, between(0, 1.5f), between(1.2f, 5)}
                    + vector3{0, 100, 0});
        }
        body().setPosition({0, 100, 0});
        play(0.3f);
        for (int i = 0; i < 6; ++i) {
            const keyCode keys[] = {W, D, S, A}, key = keys[any() % 4];
            hands.press(key);
            play(0.3f);  // he turns there first
            for (int frame = 0; frame < 60; ++frame, ++all) {
                const vector3 before = body().position();
                play(0.02f);
                onTheSpot +=
                        !player().obstacleToAvoidMovementFound && player().playerOnGround && distance(before, body().position()) < 0.008f;
            }
            hands.release(key);
        }
        for (const auto& o : things) world().destroy(o);
    }
    EXPECT_LT(onTheSpot, all / 50);
}
