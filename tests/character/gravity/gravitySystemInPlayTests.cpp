#include "tests/character/playedCourse.h"
#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/removeGravityFromCharacterSystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/jetpackSystem.h"
#include "core/gameManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/animation/animator.h"
#include "platform/physics/rigidBody.h"

using enum keyCode;

/// Gravity as the player meets it: he and a room on a wide floor, 100 m above everything else.
class gravityInPlay : public playedCourse {
protected:
    gravitySystem& gravity() const { return *player().gravityManager; }

    template <class T>
    T& own() const {
        return *player().object().get<T>();
    }

    /// In a run, the second time just after the first: that leads farthest.
    void leapTwiceAtOnce(float after) {
        for (const keyCode key : {W, LeftShift}) hands.press(key);
        play(0.3f);
        tap(Space);
        play(0.15f);
        tap(Space);
        play(after);
        for (const keyCode key : {W, LeftShift}) hands.release(key);
    }

    /// Its trigger reports who comes and goes; its own gravity pulls to the right.
    ref<zeroGravityRoomSystem> makeRoom(const std::string& more) {
        return build(R"({ "name": "room", "localPosition": [0, 100, 0], "children": [
              { "name": "a", "localPosition": [-9, 0, -9] }, { "name": "b", "localPosition": [9, 0, -9] }, { "name": "c", "localPosition": [9, 0, 9] }, { "name": "d", "localPosition": [-9, 0, 9] },
              { "name": "low", "localPosition": [0, -1, 0] }, { "name": "high", "localPosition": [0, 18, 0] }, { "name": "sideways", "localRotation": [0, 0, 270] },
              { "name": "air", "localPosition": [0, 9, 0], "boxCollider": { "size": [18, 18.2, 18], "isTrigger": true },
                "eventTriggerSystem": { "justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true, "dontUseDelay": true, "triggerEventType": "both",
                  "enterEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "on": "..", "call": "checkObjectToAdd" } ] } ],
                  "exitEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "on": "..", "call": "checkObjectToRemove" } ] } ] } } ],
            "zeroGravityRoomSystem": { "charactersTagList": ["Player", "friend"], "nonAffectedObjectsTagList": ["Player", "friend"], "roomPointsList": ["a", "b", "c", "d"],
              "lowestPointPosition": "low", "highestPointPoisition": "high", "gravityDirectionTransform": "sideways")"
                + more + " } }")
                ->get<zeroGravityRoomSystem>();
    }
};

/// A zone says where down is for who comes in. Whoever goes on in it from a saved game stands where he stood.
TEST_F(gravityInPlay, whoIsSetDownOnTheRoofOfARoomWithManyFloorsStaysThere) {
    make(60, 0,
            R"({ "tag": "sphere", "localPosition": [0, 108, 0], "boxCollider": { "size": [20, 1, 20] } }, { "name": "pull", "layer": "Ignore Raycast", "localPosition": [0, 104, 0], "boxCollider": { "size": [20, 7.5, 20], "isTrigger": true },
        "setGravity": { "useWithPlayer": true, "changeGravityDirectionActive": true, "useCustomGravityDirection": true, "customGravityDirection": [0, -1, 0], "preservePlayerVelocity": false,
          "setCheckSurfaceInFrontState": true, "checkSurfaceInFrontState": true, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true } })");
    gameManager::teleport(&player().object(), {0, 107.5f, 0}, rotation::fromEuler(vector3{180, 0, 0}));
    play(1);
    EXPECT_LT(body().up().y, -0.9f);
}

/// Where each wall is a floor, the lift is none.
TEST_F(gravityInPlay, whoWalksIntoALiftStaysUpright) {
    make(60, 0,
            R"({ "tag": "sphere", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "name": "lift", "template": "playground/lifts/tower", "localPosition": [-1, 0, 3] },
        { "name": "cage", "tag": "moving", "localPosition": [5, 1, 3], "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [2, 2, 0.1] } })");
    gravity().circumnavigateCurrentSurfaceActive = gravity().checkSurfaceInFront = true;
    for (const float x : {0.f, 5.f}) {
        SCOPED_TRACE(x);
        body().setPosition({x, 0, 1.5f});
        hands.press(W);
        play(2);
        hands.release(W);
        EXPECT_EQ(body().up(), vector3::up);
    }
}

/// Wherever he stops: he leaned over the brim, and the horizon with him.
TEST_F(gravityInPlay, whoStandsAtABrimStandsUpright) {
    make(60, 0, R"({ "tag": "sphere", "localPosition": [0, -5, 0], "boxCollider": { "size": [10, 10, 10] } })");
    gravity().circumnavigateCurrentSurfaceActive = gravity().checkSurfaceInFront = true;
    for (const float toBrim : {0.2f, 0.15f, 0.1f, 0.05f, 0.02f}) {
        SCOPED_TRACE(toBrim);
        body().setPosition({0, 0, 5 - toBrim});
        play(2);
        EXPECT_GT(body().up().y, 0.999f);
    }
    hands.press(W);
    play(1);
    hands.release(W);
    play(1);
    EXPECT_GT(body().up().z, 0.999f) << "who walks on goes round it";
}

TEST_F(gravityInPlay, limpBodiesFallWhenGravityIsBack) {
    for (const bool driftsOut : {false, true}) {
        SCOPED_TRACE(driftsOut ? "outside" : "in the room");
        beginOnPlain();
        const auto room = makeRoom(R"(, "roomHasZeroGravity": true)");
        const auto who = build(
                R"({ "template": "characterBody", "tag": "friend", "localPosition": [3, 100, 0], "playerController": { "usedByAI": true }, "ragdollBuilder": { "animator": "." }, "health": { "advancedSettings": { "haveRagdoll": true } } })");
        play(0.5f);
        who->get<playerController>()->useJumpPlatform({0, 3, 0}, forceMode::velocityChange);
        play(1);
        who->get<health>()->killCharacter();
        play(0.5f);
        const auto hips = who->get<animator>()->bone(bodyBone::hips);
        ASSERT_GT(hips->position().y, 103);
        if (driftsOut)
            for (const auto& part : who->get<ragdollActivator>()->rigidbodyBodyParts) part->setVelocity({6, 0, 0});
        else room->setRegularGravityStateOnRoom();
        play(5);
        EXPECT_LT(hips->position().y, 101);
    }
}

TEST_F(gravityInPlay, whoIsKnockedOutOfAWeightlessPlaceHasWeightAgain) {
    for (const bool zone : {false, true}) {
        SCOPED_TRACE(zone ? "zone" : "room");
        beginOnPlain();
        if (zone)
            build(R"({ "localPosition": [0, 109, 0], "boxCollider": { "isTrigger": true, "size": [18, 18, 18] }, "setGravity": { "useWithPlayer": true, "setZeroGravity": true }, "setGravity#2": { "useWithPlayer": true, "typeOfTrigger": "exit", "setRegularGravity": true } })");
        else makeRoom(R"(, "roomHasZeroGravity": true)");
        play(1);
        ASSERT_TRUE(player().isPlayerOnZeroGravityMode());
        own<ragdollActivator>().pushCharacterWithoutForceXAmountOfTime(3);
        play(0.5f);
        ASSERT_TRUE(player().isPlayerOnZeroGravityMode());
        for (const auto& part : own<ragdollActivator>().rigidbodyBodyParts) part->setVelocity({8, 0, 0});
        play(10);
        EXPECT_FALSE(player().isPlayerOnZeroGravityMode());
        EXPECT_TRUE(player().playerOnGround);
        EXPECT_GT(gone().x, 9);
        body().setPosition({0, 101, 0});
        play(1);
        EXPECT_TRUE(player().isPlayerOnZeroGravityMode()) << "whenever he comes back, he floats";
        gameManager::teleport(&player().object(), {0, 100, 20}, {});
        play(1);
        EXPECT_FALSE(player().isPlayerOnZeroGravityMode()) << "but not where he is sent";
    }
}

TEST_F(gravityInPlay, aFallOnAPlanetLeavesBodiesWhole) {
    beginAt("yard/course/planet/start", 60);
    const auto knee = own<animator>().bone(bodyBone::leftLowerLeg);
    const auto thigh = knee->parent();
    own<ragdollActivator>().pushCharacterWithoutForceXAmountOfTime(2);
    play(1);
    EXPECT_TRUE(knee->object().get<artificialObjectGravity>());
    play(5);
    EXPECT_TRUE(knee->parent() == thigh);
    EXPECT_FALSE(knee->object().get<artificialObjectGravity>());
}

TEST_F(gravityInPlay, whoWalksDownAWallWalksOnAlongTheGround) {
    begin("wallWalk");
    hold({W}, 3);
    ASSERT_GT(gone().y, 2);
    hold({S}, 4);
    EXPECT_LT(angleBetween(body().up(), vector3::up), 1);
    EXPECT_LT(gone().y, 0.05f);
    EXPECT_GT(gone().z, -3);
}

/// Down from a wall that he walked up, out of its zone, he falls off an edge like anybody.
TEST_F(gravityInPlay, whoHasWalkedDownAWallAndLeftItsZoneGoesRoundNoEdge) {
    make(60, 4,
            R"({ "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "tag": "sphere", "localPosition": [0, 2, 0], "boxCollider": { "size": [8, 4, 12] } }, { "tag": "sphere", "localPosition": [0, 9, 6.5], "boxCollider": { "size": [8, 10, 1] } },
        { "layer": "Ignore Raycast", "localPosition": [0, 9, 4.5], "boxCollider": { "size": [8, 10, 3], "isTrigger": true },
          "setGravity": { "useWithPlayer": true, "changeGravityDirectionActive": true, "useCustomGravityDirection": true, "customGravityDirection": [0, -1, 0], "preservePlayerVelocity": false,
            "setCheckSurfaceInFrontState": true, "checkSurfaceInFrontState": true, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true },
          "setGravity#2": { "useWithPlayer": true, "typeOfTrigger": "exit", "setRegularGravity": true, "setCheckSurfaceInFrontState": true, "setCircumnavigateSurfaceState": true } })");
    hold({W}, 2.5f);
    ASSERT_LT(angleBetween(body().up(), vector3::back), 1);
    hold({S}, 1.5f);
    play(1);  // upright on the floor, and still in the zone
    hold({S}, 3.5f);
    EXPECT_LT(angleBetween(body().up(), vector3::up), 1);
    EXPECT_LT(body().position().y, 0.05f);
    EXPECT_LT(body().position().z, -6.2f);
}

TEST_F(gravityInPlay, whoJumpsTwiceBeneathAPlanetFallsUpAllTheSame) {
    beginAt("yard/course/underPlanet/start", 60);
    play(0.5f);
    tap(Space);
    play(0.2f);
    tap(Space);
    play(3);
    EXPECT_GT(gone().y, 4);
}

/// Also toward the places beside it, which have rules of their own.
TEST_F(gravityInPlay, whoLeapsOnTheSmallPlanetComesDownOnIt) {
    for (const float heading : {0.f, 180.f}) {
        SCOPED_TRACE(heading);
        beginAt("yard/planet/pull", 60);
        const vector3 center = world().find("yard/planet")->transform.position();
        gameManager::teleport(&player().object(), center + vector3{0.4f, 3, 0}, rotation::fromEuler(vector3{0, heading, 0}));
        play(1);
        hold({W, LeftShift}, 0.5f);
        hold({W, LeftShift, Space}, 0.1f);
        hold({W, LeftShift}, 0.5f);
        play(3);
        EXPECT_NEAR(distance(body().position(), center), 3, 0.3f);
    }
}

/// A run is nearly fast enough for an orbit: a second jump led out into the void, or round and round above the ground.
TEST_F(gravityInPlay, aRunningDoubleJumpEndsOnItsPlanet) {
    for (const float heading : {0.f, 90.f, 180.f, 270.f}) {
        SCOPED_TRACE(heading);
        beginAt("yard/planet/pull", 60);
        const vector3 center = world().find("yard/planet")->transform.position();
        gameManager::teleport(&player().object(), center + vector3{0.4f, 3, 0}, rotation::fromEuler(vector3{0, heading, 0}));
        play(1);
        hold({W, LeftShift}, 0.5f);
        hold({W, LeftShift, Space}, 0.1f);
        hold({W, LeftShift}, 0.4f);
        hold({W, LeftShift, Space}, 0.1f);
        hold({W, LeftShift}, 3);
        EXPECT_NEAR(distance(body().position(), center), 3, 0.3f);
    }
}

/// Jumped at once after each other, the two lead farthest: the platforms beside the small planet caught him.
TEST_F(gravityInPlay, aQuickDoubleJumpMeetsNothingBesideIt) {
    beginAt("yard/course/stairs/start", 60);
    const vector3 center = world().find("yard/planet")->transform.position();
    gameManager::teleport(&player().object(), center + vector3{0.4f, 3, 0}, rotation{});
    play(1);
    leapTwiceAtOnce(1.8f);
    EXPECT_NEAR(distance(body().position(), center), 3, 0.3f);
    EXPECT_EQ(own<health>().healthAmount, own<health>().maxHealthAmount);
}

/// He never left the planet's pull, so that nothing took him in again, and the next leap threw him off.
TEST_F(gravityInPlay, whoIsSetDownElsewhereOnHisPlanetLeapsOnIt) {
    for (const bool hasDied : {false, true}) {
        SCOPED_TRACE(hasDied ? "after a death, on top" : "below");
        beginAt("yard/course/stairs/start", 60);
        const vector3 center = world().find("yard/planet")->transform.position();
        const auto putOn = [&](rotation facing) {
            gameManager::teleport(&player().object(), center + facing * vector3::up * 3, facing), play(1);
        };
        putOn(rotation::fromEuler({20, 0, 0}));
        if (hasDied) {
            own<health>().killCharacter();
            play(3);
            own<ragdollActivator>().setcheckToGetUpState();
            play(7);
            ASSERT_FALSE(own<health>().dead);
        }
        putOn(rotation::fromEuler({hasDied ? 0.f : 180.f, 0, 0}));
        leapTwiceAtOnce(3);
        EXPECT_NEAR(distance(body().position(), center), 3, 0.3f);
    }
}

/// His limbs fall toward its middle, and the ground is there.
TEST_F(gravityInPlay, whoDiesOnAPlanetDoesNotWaitForTheDeathMenu) {
    for (const float tilt : {20.f, 100.f, 180.f}) {
        SCOPED_TRACE(tilt);
        beginAt("yard/course/stairs/start", 60);
        const rotation facing = rotation::fromEuler({tilt, 0, 0});
        gameManager::teleport(&player().object(), world().find("yard/planet")->transform.position() + facing * vector3::up * 3, facing);
        play(1);
        own<health>().killCharacter();
        play(5);
        EXPECT_LE(own<ragdollActivator>().deadMenuTimer, 0);
    }
}

/// Nor who floats, and so never lies.
TEST_F(gravityInPlay, whoDiesWeightlessDoesNotWaitForTheDeathMenu) {
    beginOnPlain();
    makeRoom(R"(, "roomHasZeroGravity": true)");
    gameManager::teleport(&player().object(), {0, 109, 0}, {});
    play(1);
    own<health>().killCharacter();
    play(4);
    EXPECT_LE(own<ragdollActivator>().deadMenuTimer, 0);
}

/// Toward the wall beside it, and off the rock that stands on it.
TEST_F(gravityInPlay, alsoOnTheCoursesPlanet) {
    for (const auto& [heading, way, pause] : {std::tuple{0.f, A, 0.2f}, {0.f, A, 0.3f}, {270.f, W, 0.3f}, {90.f, W, 0.4f}}) {
        SCOPED_TRACE(testing::Message() << heading << " " << pause);
        beginAt("yard/course/planet/start", 60);
        const vector3 center = world().find("yard/course/planet")->transform.position();
        gameManager::teleport(&player().object(), center + vector3{0, 5.1f, 0}, rotation::fromEuler(vector3{0, heading, 0}));
        play(1);
        for (const keyCode key : {way, LeftShift}) hands.press(key);
        play(0.5f);
        tap(Space);
        play(pause);
        tap(Space);
        play(3);
        for (const keyCode key : {way, LeftShift}) hands.release(key);
        EXPECT_NEAR(distance(body().position(), center), 5, 0.3f);
    }
}

TEST_F(gravityInPlay, theRunKeyIsForHasteInTheAirToo) {
    enum way { weightless, floating, flying };

    const auto reach = [&](way how, bool runs) {
        beginOnPlain();
        build(R"({ "localPosition": [0, 150, -200], "localScale": [100, 200, 1], "boxCollider": {} })");
        if (how == weightless) gravity().setZeroGravityModeOnState(true);
        else if (how == floating) gravity().setfreeFloatingModeOnState(true);
        else tap(F);
        play(1.5f);
        if (how == flying) tap(F);
        const float from = body().position().z;
        hold(runs ? std::vector{W, LeftShift} : std::vector{W}, 1);
        return from - body().position().z;
    };
    for (const way how : {weightless, floating, flying}) EXPECT_GT(reach(how, true), reach(how, false) * 1.2f) << how;
}

TEST_F(gravityInPlay, whoFloatsPushesOffToTheWallAhead) {
    beginOnPlain();
    build(R"({ "localPosition": [0, 105, -6], "localScale": [20, 20, 1], "boxCollider": {} })");
    gravity().setZeroGravityModeOnState(true);
    play(1);
    body().setRotation(rotation::fromEuler(0, 180, 20));  // nobody floats upright for long
    play(0.1f);
    tap(C);
    while (gravity().rotating) frames(1);
    EXPECT_EQ(gravity().currentNormal, body().up()) << "who is out of the room by now would climb no stairs";
    play(2);
    EXPECT_LT(angleBetween(body().up(), vector3::forward), 2);
    EXPECT_LT(gone().z, -4);
}

/// His body turns after his view, and he went where it still faced.
TEST_F(gravityInPlay, whoFloatsAndTurnsPushesOffToWhereHeLooks) {
    beginOnPlain();
    build(R"({ "localPosition": [-8, 105, 0], "localScale": [1, 20, 12], "boxCollider": {} })");
    gravity().setZeroGravityModeOnState(true);
    play(1);
    for (int i = 0; i < 6; ++i) hands.moveMouse({115, 0}), frames(1);
    tap(C);
    play(4);
    EXPECT_LT(angleBetween(body().up(), vector3::right), 2);
}

TEST_F(gravityInPlay, whatIsThrownInAWeightlessRoomFliesStraight) {
    beginOnPlain();
    build(R"({ "name": "goal", "boxCollider": {}, "health": { "healthAmount": 50, "maxHealthAmount": 50 } })");
    makeRoom(R"(, "roomHasZeroGravity": true)");
    gameManager::teleport(&player().object(), {0, 106, 8}, rotation::fromEuler(0, 180, 0));
    play(0.5f);
    own<playerStatesManager>().setPlayerModeByName("Powers");
    own<otherPowers>().setCurrentPowerByName("Orb");
    hands.press(Mouse1), play(0.5f);
    const transform& eye = *rig().getCameraTransform();
    world().find("goal")->transform.setPosition(eye.position() + eye.forward() * 17), play(0.1f);
    tap(Mouse0), play(2);
    EXPECT_LT(world().find("goal")->get<health>()->healthAmount, 50);
}

/// Its gravity ended his flight as he left it, and drew him back from the end of a rope.
TEST_F(gravityInPlay, whoLeavesAPlanetGetsWhereHeLooks) {
    for (const bool byRope : {false, true}) {
        SCOPED_TRACE(byRope ? "by rope" : "in flight");
        beginOnPlain();
        build(R"([ { "template": "playground/planet", "localPosition": [0, 110, 0] }, { "localPosition": [0, 120, -15], "boxCollider": { "size": [30, 40, 1] } } ])");
        gameManager::teleport(&player().object(), {0.5f, 113.1f, 0}, rotation::fromEuler(0, 180, 0));
        play(1);
        if (byRope) tap(Mouse2);
        else tap(F), play(1), tap(F);
        play(3);
        EXPECT_LT(angleBetween(body().up(), byRope ? vector3::up : vector3::forward), 2);
        EXPECT_LT(gone().z, -10);
    }
}

/// He still walks round it, and would fall past the ground for ever.
TEST_F(gravityInPlay, whoGaveUpAPlanetsPullAndLeavesItFallsToTheGround) {
    beginOnPlain();
    build(R"({ "template": "playground/planet", "localPosition": [0, 110, 0] })");
    const rotation facing = rotation::fromEuler({25, 0, 0});
    gameManager::teleport(&player().object(), vector3{0, 110, 0} + facing * vector3::up * 3, facing);
    play(1);
    gravity().inputSetGravityPowerState(false);
    play(2);
    hold({W}, 1);
    ASSERT_GT(angleBetween(body().up(), vector3::up), 45);
    body().setPosition({20, 105, 0});
    play(4);
    EXPECT_GT(body().up().y, 0.99f);
    EXPECT_LT(gone().y, 0.1f);
}

/// The way back through it, too, ended his flight.
TEST_F(gravityInPlay, whoFliesOnAlongAWallGetsWhereHeLooks) {
    begin("wallWalk");
    hold({W}, 2.5f);
    tap(F), play(1);
    tap(F), play(5);
    EXPECT_LT(angleBetween(body().up(), vector3::down), 2);
}

TEST_F(gravityInPlay, whoStandsAtTheSwitchTurnsWithTheRoom) {
    beginOnPlain();
    build(R"({ "localPosition": [8, 105, 0], "localScale": [1, 30, 20], "boxCollider": {} })");
    const auto room = makeRoom("");
    play(3);
    ASSERT_LT(angleBetween(body().up(), vector3::left), 1);
    player().hold(playerController::held::usingDevice, room);
    room->setRegularGravityStateOnRoom();
    play(1);
    player().letGo(playerController::held::usingDevice, room);
    play(3);
    EXPECT_LT(angleBetween(body().up(), vector3::up), 1);
}

TEST_F(gravityInPlay, nobodyIsTurnedIntoTheFloor) {
    beginOnPlain();
    build(R"({ "localPosition": [0, 110, 0], "localScale": [60, 1, 60], "boxCollider": {} })");
    build(R"({ "localPosition": [0, 105, -8], "boxCollider": { "isTrigger": true, "size": [8, 10, 8] }, "setGravity": { "useWithPlayer": true, "rotateToSurfaceSmoothly": false } })");
    hold({W}, 1.5f);
    play(3);
    EXPECT_NEAR(body().position().y, 109.5f, 0.05f);  // on the ceiling
}

TEST_F(gravityInPlay, whoWalksBeneathACeilingThatPullsFallsOntoIt) {
    beginOnPlain();
    build(R"({ "localPosition": [0, 112.5, -12], "localScale": [30, 1, 16], "boxCollider": {} })");
    build(R"({ "localPosition": [0, 106, -12], "boxCollider": { "isTrigger": true, "size": [30, 12, 16] },
        "setGravity": { "useWithPlayer": true, "useCustomGravityDirection": true, "customGravityDirection": [0, 1, 0], "changeGravityDirectionActive": true, "preservePlayerVelocity": false },
        "setGravity#2": { "useWithPlayer": true, "typeOfTrigger": "exit", "setRegularGravity": true } })");
    hold({W}, 3.5f);  // the way ahead stays the way ahead
    play(2);
    EXPECT_NEAR(body().position().y, 112, 0.05f);
    EXPECT_LT(gone().z, -5);
}

TEST_F(gravityInPlay, whatOneCarriesComesAlongUpAWall) {
    begin("wallWalk");
    const auto crate = build(R"({ "template": "playground/carrying/crate" })");
    crate->transform.setPosition(body().position() + vector3{0, 0.3f, -0.9f});
    play(0.3f);
    tap(E);
    play(1);
    hold({W}, 3.5f);
    play(0.5f);
    ASSERT_LT(angleBetween(body().up(), vector3::forward), 1);
    EXPECT_LT(distance(crate->transform.position(), body().position()), 2);
    tap(E);
    play(2);
    EXPECT_LT(distance(crate->transform.position(), body().position()), 2);
}

TEST_F(gravityInPlay, thingsOfSeveralPartsFollowItLikeCrates) {
    for (const bool inZone : {false, true}) {
        SCOPED_TRACE(inZone ? "zone" : "room");
        beginOnPlain();
        build(R"({ "localPosition": [8, 105, 0], "localScale": [1, 30, 20], "boxCollider": {} })");
        if (inZone)
            build(R"({ "localPosition": [0, 109, 0], "boxCollider": { "isTrigger": true, "size": [18, 18, 18] }, "setGravity": { "useWithAnyRigidbody": true, "useCustomGravityDirection": true, "customGravityDirection": [1, 0, 0] } })");
        else makeRoom("");
        const auto table = build(
                R"({ "localPosition": [2, 103, 4], "rigidBody": {}, "children": [ { "boxCollider": { "size": [1, 0.1, 1] } }, { "localPosition": [0, -0.4, 0], "boxCollider": { "size": [0.1, 0.8, 0.1] } } ] })");
        const auto crate = build(R"({ "localPosition": [2, 103, -4], "rigidBody": {}, "boxCollider": {} })");
        play(3);
        EXPECT_GT(crate->transform.position().x, 6.5f);
        EXPECT_GT(table->transform.position().x, 6.4f);
    }
}

TEST_F(gravityInPlay, aNewForceInARoomPullsThingsAndPeopleTheSameWay) {
    beginOnPlain();
    const auto room = makeRoom(
            R"(, "changeGravityForceForObjects": true, "newGravityForceForObjects": -9.8, "changeGravityForceForCharacters": true, "newGravityForceForCharacters": -9.8)");
    room->gravityDirectionTransform->setLocalRotation(rotation::fromEuler(180, 0, 0));
    room->setOriginalGravityDirectionStateOnRoom();
    play(0.5f);
    room->setNewGravityForceValueForObjectsInsideRoom(-5);  // lighter from now on
    const auto crate = build(R"({ "localPosition": [3, 106, 0], "rigidBody": {}, "boxCollider": {} })");
    body().setPosition({0, 106, 0});
    frames(2);
    room->setNewGravityForceValueForObjectsInsideRoom(-5);
    play(0.5f);
    EXPECT_LT(body().position().y, 105.9f);
    EXPECT_LT(crate->transform.position().y, 105.9f);
}

TEST_F(gravityInPlay, aRoomThatIsSwitchedOffLetsGoOfAll) {
    for (const bool isWholeObject : {true, false}) {
        SCOPED_TRACE(isWholeObject);
        beginOnPlain();
        const auto room = makeRoom(R"(, "roomHasZeroGravity": true)");
        const auto crate = build(
                R"({ "localPosition": [3, 106, 0], "rigidBody": {}, "boxCollider": {}, "objectToAttractWithGrapplingHook": { "mainRigidbody": "." } })");
        body().setPosition({0, 106, 0});
        play(0.1f);
        for (const bool isPulled : {true, false}) crate->get<objectToAttractWithGrapplingHook>()->setAttractObjectState(isPulled);
        play(1);
        ASSERT_TRUE(player().isPlayerOnZeroGravityMode());
        ASSERT_NEAR(crate->transform.position().y, 106, 0.5f);
        const auto switchRoom = [&](bool state) { isWholeObject ? room->object().setActive(state) : room->setEnabled(state); };
        switchRoom(false);
        play(2);
        EXPECT_FALSE(player().isPlayerOnZeroGravityMode());
        EXPECT_TRUE(player().playerOnGround);
        EXPECT_LT(crate->transform.position().y, 101);
        const auto other = build(R"({ "localPosition": [-3, 102, 0], "rigidBody": {}, "boxCollider": {} })");
        play(1);
        EXPECT_LT(other->transform.position().y, 101);
        switchRoom(true);
        play(0.2f);
        EXPECT_TRUE(player().isPlayerOnZeroGravityMode());
        for (const auto& thing : {crate, other}) {
            thing->get<rigidBody>()->setVelocity({0, 2, 0});
            play(1);
            EXPECT_GT(thing->transform.position().y, 101.5f);
        }
        switchRoom(false);
        body().setPosition({40, 100, 0});
        play(0.2f);
        switchRoom(true);
        play(0.2f);
        EXPECT_FALSE(player().isPlayerOnZeroGravityMode()) << "who has left meanwhile";
    }
}

TEST_F(gravityInPlay, whatARoomDoesEndsAtTheNextOne) {
    for (const char* next : {R"(, "charactersAffectedByGravity": false)", R"(, "roomHasRegularGravity": true)"}) {
        SCOPED_TRACE(next);
        beginOnPlain();
        const float usual = player().gravityForce;
        makeRoom(R"(, "roomHasZeroGravity": true, "changeGravityForceForCharacters": true, "newGravityForceForCharacters": 2)");
        makeRoom(next)->object().transform.setPosition({18, 100, 0});
        body().setPosition({0, 106, 0});
        play(0.5f);
        ASSERT_TRUE(player().isPlayerOnZeroGravityMode());
        ASSERT_EQ(player().gravityForce, -2);
        for (const float x : {18.f, 36.f}) {
            body().setPosition({x, 101, 0});
            play(0.5f);
            EXPECT_FALSE(player().isPlayerOnZeroGravityMode());
            EXPECT_EQ(player().gravityForce, usual);
        }
    }
}

TEST_F(gravityInPlay, backOnTheSameFloorThePowerIsOff) {
    beginOnPlain();
    build(R"({ "tag": "moving", "localPosition": [0, 100, -10], "localRotation": [15, 0, 0], "boxCollider": { "size": [6, 0.4, 12] } })");
    tap(F);
    play(1.5f);
    ASSERT_TRUE(gravity().hovering);
    gravity().changeOnTrigger(vector3::down, vector3::right);
    play(3);
    hold({W}, 6);  // over the ramp
    EXPECT_LT(angleBetween(body().up(), vector3::up), 1);
}

/// He began to turn round its upper edge, where no room is to stand, and stuck there, leaning.
TEST_F(gravityInPlay, whoWalksUpAGateTowardItsBeamDoesNotLean) {
    for (const float gap : {0.2f, 0.3f, 0.4f}) {
        SCOPED_TRACE(gap);
        beginOnPlain();
        build(R"({ "tag": "moving", "localPosition": [0, 101.3, -18], "boxCollider": { "size": [2.6, 2.6, 0.16] } })");
        build(R"({ "boxCollider": { "size": [3.4, 0.4, 0.6] } })")->transform.setPosition({0, 102.8f + gap, -18});
        tap(F), play(0.8f);
        tap(F), play(2);
        ASSERT_LT(angleBetween(body().up(), vector3::forward), 1);
        hold({W}, 5);
        EXPECT_LT(angleBetween(body().up(), vector3::forward), 1);
        EXPECT_GT(gone().y, 3.5f) << "he walks on over the beam";
    }
}

/// He leans with it, and no longer in the air: the view turned with a jerk.
TEST_F(gravityInPlay, whoJumpsOnARockingBoatComesUprightSmoothly) {
    beginOnPlain();
    const auto boat = build(
            R"({ "tag": "moving", "localPosition": [0, 102, 0], "boxCollider": { "size": [8, 0.4, 8] }, "rigidBody": { "isKinematic": true } })");
    body().setPosition({0, 102.2f, 0});
    play(0.5f);
    for (int i = 0; i < 50; ++i) boat->transform.turn({0, 0, 0.3f}), frames(1);
    const transform& view = rig().object().transform;
    ASSERT_GT(angleBetween(view.up(), vector3::up), 10);
    hands.press(Space);
    float most = 0;
    for (int i = 0; i < 35; ++i) {
        const vector3 before = view.up();
        frames(1);
        most = std::max(most, angleBetween(before, view.up()));
    }
    hands.release(Space);
    EXPECT_LT(angleBetween(view.up(), vector3::up), 1);
    EXPECT_LT(most, 5);
}

/// Where one walks on as on a planet, he does so: he fell from it.
TEST_F(gravityInPlay, whoRunsFromAGateOntoAPlanetWalksOn) {
    beginOnPlain();
    build(R"({ "tag": "sphere", "localPosition": [0, 110, -21], "boxCollider": { "size": [30, 20, 2] } })");
    build(R"({ "tag": "moving", "localPosition": [0, 102, -20], "boxCollider": { "size": [6, 3, 2] } })");
    tap(F), play(0.8f);
    tap(F), play(2);
    hands.press(LeftShift);
    hold({W}, 2);
    hands.release(LeftShift);
    EXPECT_GT(body().position().y, 106);
    EXPECT_LT(angleBetween(body().up(), vector3::forward), 3);
}

TEST_F(gravityInPlay, limbsFloatThoughAJetpackHasJustGoneOut) {
    beginOnPlain();
    jetpackSystem& jet = own<jetpackSystem>();
    jet.useIKJetpack = true;
    jet.enableOrDisableJetpack(true);
    play(0.2f);
    jet.inputStartOrStopJetpack(true);
    play(1);
    gravity().setZeroGravityModeOnState(true);
    play(3);
    ASSERT_FALSE(player().playerOnGround);
    EXPECT_TRUE(player().IKSystemManager->IKBodyInfoActive);
}

TEST_F(gravityInPlay, whoFellInARoomGetsUpInItsGravity) {
    beginOnPlain();
    build(R"({ "localPosition": [8, 105, 0], "localScale": [1, 30, 20], "boxCollider": {} })");
    makeRoom("");
    play(3);
    ASSERT_LT(angleBetween(body().up(), vector3::left), 1);
    own<ragdollActivator>().pushCharacterWithoutForceXAmountOfTime(2);
    play(1);
    ASSERT_TRUE(own<ragdollActivator>().isRagdollActive());
    play(12);
    EXPECT_LT(angleBetween(body().up(), vector3::left), 1);
    EXPECT_NEAR(body().position().x, 7.5f, 0.1f);  // on the wall
}

TEST_F(gravityInPlay, whoWasLiftedHasOnlyTheWeightThatHeHadBefore) {
    for (const char* kind : {R"(, "roomHasRegularGravity": true)", R"(, "roomHasZeroGravity": true)"}) {
        SCOPED_TRACE(kind);
        beginOnPlain();
        makeRoom(kind);
        play(1);
        const bool floats = player().isPlayerOnZeroGravityMode();
        const auto lift = player().object().add<removeGravityFromCharacterSystem>();
        lift->mainRagdollActivator = &own<ragdollActivator>();
        lift->characterTransform = &body();
        lift->removeGravityDuration = 1;
        lift->extraGravityForce = 2;
        lift->activateRemoveGravity();
        play(0.9f);
        ASSERT_TRUE(own<ragdollActivator>().isRagdollActive());
        EXPECT_FALSE(own<ragdollActivator>().hipsRigidbody->useGravity);
        play(0.3f);
        ASSERT_TRUE(own<ragdollActivator>().isRagdollActive());
        EXPECT_EQ(own<ragdollActivator>().hipsRigidbody->useGravity, !floats);
    }
}
