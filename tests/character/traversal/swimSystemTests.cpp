#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/swimSystem.h"
#include "core/overrideElementControlSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/animation/animator.h"
#include "platform/graphics/camera.h"
#include "tests/character/playedCourse.h"
using enum keyCode;

/// A player over a pool ten metres deep.
class swimming : public playedCourse {
protected:
    void fallIn(float height = 0.3f, float framesPerSecond = 60) {
        beginOnPlain(framesPerSecond);
        pool = makePool("[0, 110, 0]");
        put({0, 110 + height, 0});
    }

    ref<sceneObject> makePool(const std::string& place) {
        return build(R"({ "template": "pool", "localPosition": )" + place
                + R"(, "children": [ { "name": "volume", "boxCollider": { "center": [0, -5.65, 0], "size": [40, 8.7, 40] } } ] })");
    }

    void put(vector3 place) {
        for (transform* t : {&body(), &rig().object().transform}) t->setPosition(place);
    }

    /// Something that he may steer, far from the pool.
    ref<sceneObject> makeBall() { return build(R"({ "template": "steered/sphere", "localPosition": [-30, 100.5, 0] })"); }

    overrideElementControlSystem& control() const { return *body().object().get<overrideElementControlSystem>(); }

    swimSystem& swim() const { return *body().object().get<swimSystem>(); }

    float depth() const { return 110 - body().position().y; }

    void expectFloating() const {
        EXPECT_TRUE(swim().currentlyOnSurface && player().swimModeActive);
        EXPECT_GT(depth(), 1.4f);
        EXPECT_LT(depth(), 1.7f);
    }

    ref<sceneObject> pool;
};

TEST_F(swimming, whoFallsInComesUpAgainAndFloats) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const float height : {-1.f, 0.3f, 5.f}) {
            SCOPED_TRACE(toText(rate) + " frames a second, from " + toText(height));
            fallIn(height, rate);
            play(6);
            expectFloating();
            EXPECT_LT(length(player().getRigidbody()->velocity()), 0.1f);
        }
}

TEST_F(swimming, itSwimsAsFastAtAnyFrameRate) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate));
        fallIn(0.3f, rate);
        play(4);
        hold({W}, 1);
        const vector3 before = body().position();
        hold({W}, 2);
        EXPECT_NEAR(distance(before, body().position()), 5.6f, 0.3f);
        hold({W, LeftShift}, 1);
        EXPECT_NEAR(length(player().getRigidbody()->velocity()), 4.76f, 0.3f);
        play(2);
        EXPECT_LT(length(player().getRigidbody()->velocity()), 0.1f);
        expectFloating();
    }
}

TEST_F(swimming, itGoesFromPoseToPoseWithoutASnap) {
    fallIn();
    play(4);
    const transform& hips = *player().animator->bone(bodyBone::hips);
    hands.press(W), play(1);
    float fastest = 0;
    const auto watch = [&](float time) {
        for (rotation before = hips.rotation(); time > 0; time -= step, before = hips.rotation())
            frames(1), fastest = std::max(fastest, angleBetween(before, hips.rotation()));
    };
    hold({C}, 0.02f), hands.press(C), watch(1.5f), hands.release(C), watch(0.5f);
    hands.press(Space), watch(4), hands.release(Space), watch(1);
    EXPECT_LT(fastest, 9);  // degrees in a frame
}

TEST_F(swimming, theKeysLeadDownAndUpAgain) {
    fallIn();
    play(4);
    hold({C}, 2);
    EXPECT_TRUE(swim().currentlyDiving);
    EXPECT_GT(depth(), 3.5f);
    const float deepest = depth();
    play(2);
    EXPECT_NEAR(depth(), deepest, 0.5f);
    hold({Space}, 5);
    play(3);
    expectFloating();
}

TEST_F(swimming, whoHoldsTheKeyDownAsHeFallsInDives) {
    for (float before = 0; before < 2; before += 0.05f) {
        SCOPED_TRACE(toText(before));
        fallIn(0);
        play(before);
        hold({C}, 5);
        EXPECT_TRUE(swim().currentlyDiving);
        EXPECT_GT(depth(), 3);
    }
}

TEST_F(swimming, whoLetsGoOfTheKeyAsHisPictureDriesBreathes) {
    fallIn();
    play(4);
    hold({C}, 2);
    hands.press(Space);
    while (swim().cameraBelowWater) frames(1);
    hands.release(Space);
    play(3);
    expectFloating();
}

TEST_F(swimming, whoHoldsTheKeyUpStaysUpThoughHePushesOn) {
    fallIn();
    play(4);
    hands.press(W);
    hold({Space}, 4);  // it begins with a leap
    EXPECT_LT(depth(), 2);
    hands.release(W);
    play(2);
    expectFloating();
}

TEST_F(swimming, itComesOutWithTheLastOfTwoPoolsAndWithOneThatIsSwitchedOff) {
    fallIn();
    const auto other = makePool("[30, 110, 0]");  // they overlap by ten metres
    play(4);
    put({15, 108.45f, 0});
    play(0.2f);
    put({21, 108.45f, 0});
    play(1);
    expectFloating();
    put({15, 108.45f, 0});
    play(0.2f);
    other->setActive(false);
    play(0.5f);
    expectFloating();
    pool->setActive(false);
    play(3);
    EXPECT_FALSE(swim().swimSystemActive || player().swimModeActive);
    EXPECT_EQ(player().currentAirID, -1);
    EXPECT_EQ(player().currentIdleID, 0);
    expectStanding();
    const vector3 before = body().position();
    hold({W}, 1);
    EXPECT_GT(distance(before, body().position()), 1);
}

TEST_F(swimming, whoeverTakesTheBodyGivesItBackToTheWater) {
    fallIn();
    play(4);
    player().hold(playerController::held::gravity, &rig());
    play(0.5f);
    EXPECT_FALSE(player().swimModeActive);
    player().letGoAll(&rig());
    play(0.1f);
    EXPECT_TRUE(player().swimModeActive);
    hold({C}, 0.5f);
    player().disableExternalControllers();
    EXPECT_FALSE(swim().swimSystemActive || swim().movingDown);
    play(5);
    expectFloating();
}

TEST_F(swimming, itClimbsOverALowEdgeAndJumpsAtAHighOne) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            fallIn(0.3f, rate);
            build(R"({ "localPosition": [0, 105.1, -6], "localScale": [8, 10.2, 6], "boxCollider": {} })");
            build(R"({ "localPosition": [0, 113, -4.7], "localScale": [8, 6, 0.2], "boxCollider": {} })");  // a wall on the bank
            if (firstPerson) tap(V);
            play(4);
            hold({W}, 2.5f);
            tap(Space);
            play(4);
            expectStanding();
            EXPECT_NEAR(body().position().y, 110.2f, 0.05f);
            EXPECT_EQ(player().firstPersonActive, firstPerson);
        }
    fallIn();
    build(R"({ "localPosition": [0, 107.25, -6], "localScale": [8, 14.5, 6], "boxCollider": {} })");
    play(4);
    hold({W}, 2.5f);
    hold({Space}, 0.5f);
    EXPECT_LT(depth(), 0.6f);
    play(4);
    expectFloating();
}

TEST_F(swimming, dwarfsAndGiantsFloatAndClimbOutToo) {
    for (const float size : {0.7f, 1.6f, 2.5f}) {
        SCOPED_TRACE(size);
        fallIn();
        for (transform* t : {&body(), &rig().object().transform}) t->setLocalScale(vector3::one * size);
        build(R"({ "localPosition": [0, 105.1, -6], "localScale": [8, 10.2, 6], "boxCollider": {} })");
        play(4);
        for (int i = 0; i < 100; ++i) {
            play(0.02f);
            ASSERT_TRUE(swim().currentlyOnSurface);
        }
        hold({W}, 2.5f);
        tap(Space);
        play(4);
        EXPECT_TRUE(player().playerOnGround);
        EXPECT_NEAR(body().position().y, 110.2f, 0.05f);
    }
}

TEST_F(swimming, whoRisesAtAnEdgeClimbsOutWithTheSamePress) {
    fallIn();
    build(R"({ "localPosition": [0, 105.1, -6], "localScale": [8, 10.2, 6], "boxCollider": {} })");
    play(4);
    hold({C}, 2);
    hands.press(W);
    hands.press(Space);
    play(5);
    hands.release(W);
    hands.release(Space);
    play(2);
    expectStanding();
    EXPECT_NEAR(body().position().y, 110.2f, 0.05f);
}

/// He ran on in the water before he climbed, into the planks, which held his camera below.
TEST_F(swimming, whoClimbsOntoAPierIsSeenFromAbove) {
    fallIn();
    build(R"({ "localPosition": [6, 110.05, 0], "localScale": [8, 0.5, 30], "boxCollider": {} })");
    play(4);
    hold({A}, 2);
    hold({A, Space}, 0.1f);
    for (int i = 0; i < 120; ++i) {
        frames(1);
        ASSERT_FALSE(swim().cameraBelowWater) << i;
    }
    play(2);
    expectStanding();
    EXPECT_NEAR(body().position().y, 110.3f, 0.05f);
}

TEST_F(swimming, itWadesWhereItCanStand) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate));
        fallIn(0.3f, rate);
        build(R"({ "localPosition": [0, 108.4, -13], "localRotation": [15, 0, 0], "localScale": [8, 0.4, 20], "boxCollider": {} })");  // rises out of the water
        play(4);
        hold({W}, 5.7f);
        EXPECT_FALSE(player().swimModeActive);
        EXPECT_LT(depth(), 1.35f);
        expectStanding();
        hold({S}, 4);
        play(3);
        expectFloating();
    }
}

TEST_F(swimming, howItBeginsDependsOnTheFall) {
    const struct {
        float height;
        bool comesUpByItself, rises, dives;
    } cases[] = {{-1.2f, true, false, false}, {0.3f, true, true, false}, {0.3f, false, false, false}, {30, true, false, true},
            {30, false, false, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.height) + (c.comesUpByItself ? " coming up" : ""));
        fallIn(200);
        swim().useMaxSpeedToMoveToSurfaceOnSwimEnabled = c.comesUpByItself;
        put({0, 110 + c.height, 0});
        player().setPlayerVelocityToZero();
        for (int i = 0; i < 300 && !player().swimModeActive; ++i) play(step);
        EXPECT_EQ(swim().overridingMovementToSurfaceActive, c.rises);
        EXPECT_EQ(swim().currentlyDiving, c.dives);
        EXPECT_EQ(swim().currentlyOnSurface, !c.rises && !c.dives);
    }
}

TEST_F(swimming, whoIsLedByTheAISwimsTheWayItIsLed) {
    fallIn();
    const auto friendly = build(
            R"({ "template": "characterBody", "tag": "friend", "localPosition": [5, 110.3, 0], "playerController": { "usedByAI": true } })");
    play(5);
    const auto& c = *friendly->get<playerController>();
    EXPECT_TRUE(c.swimModeActive);
    EXPECT_NEAR(110 - friendly->transform.position().y, 1.55f, 0.15f);
    const auto info = std::make_shared<AINavMeshMoveInfo>();
    info->moveInput = vector3::right;
    friendly->get<playerController>()->Move(info);
    play(2);
    EXPECT_GT(friendly->transform.position().x, 8);
}

/// No way on the ground leads out of it, and nobody presses his keys when he gets up on the bottom.
TEST_F(swimming, whoThinksForHimselfClimbsOut) {
    for (const bool isKnockedOver : {false, true}) {
        fallIn();
        put({0, 110.3f, -18});
        build(R"([ { "localPosition": [0, 105.1, 6], "localScale": [8, 10.2, 6], "boxCollider": {} }, { "localPosition": [0, 105.8, 0], "localScale": [40, 2, 40], "boxCollider": {} }, { "name": "guard", "template": "npc/withFists", "localPosition": [0, 110.3, 0] } ])");
        play(0.1f);
        const auto guard = world().find("guard/body");
        if (isKnockedOver) guard->get<ragdollActivator>()->pushCharacterWithoutForce();
        play(12);
        EXPECT_NEAR(guard->transform.position().y, 110.2f, 0.05f) << isKnockedOver;
    }
}

/// With nobody to go to he swam ahead, out to sea.
TEST_F(swimming, whoHasNowhereToGoMakesForTheShore) {
    fallIn();
    put({0, 110.3f, -18});
    build(R"([ { "localPosition": [0, 105.1, -8], "localScale": [30, 10.2, 6], "boxCollider": {} }, { "name": "guard", "template": "npc/withFists", "localPosition": [0, 110.3, 0] } ])");
    play(12);
    EXPECT_NEAR(world().find("guard/body")->transform.position().y, 110.2f, 0.05f);
}

/// He stopped to shoot, and nobody can in the water.
TEST_F(swimming, aRiflemanClimbsOutToWhomHeSees) {
    fallIn();
    put({0, 110.3f, 7});
    build(R"([ { "localPosition": [0, 105.1, 6], "localScale": [8, 10.2, 6], "boxCollider": {} }, { "template": "managers/factions" }, { "name": "guard", "template": "npc/withRifle", "localPosition": [0, 110.3, -1] } ])");
    play(1);
    const auto guard = world().find("guard/body");
    guard->get<findObjectivesSystem>()->checkShootOrigin(&body().object());
    play(10);
    EXPECT_NEAR(guard->transform.position().y, 110.2f, 0.05f);
}

TEST_F(swimming, aFriendStaysBesideWhoSwimsAndDoesNotPushHim) {
    fallIn();
    build(R"([ { "template": "managers/factions" }, { "name": "friend", "template": "npc/friend", "localPosition": [0, 110.3, 3] } ])");
    play(6);
    EXPECT_NEAR(body().position().z, 0, 0.2f);
    EXPECT_LT(distance(world().find("friend/body")->transform.position(), body().position()), 3);
}

/// He swam straight on, wherever he looked.
TEST_F(swimming, aFriendSwimsToWhereHeIsSent) {
    fallIn();
    put({0, 110.3f, -18});
    build(R"([ { "localPosition": [14, 105.1, 0], "localScale": [8, 10.2, 30], "boxCollider": {} }, { "template": "managers/factions" }, { "name": "place", "localPosition": [13, 110.2, 0] },
        { "name": "friend", "template": "npc/friend", "localPosition": [0, 110.3, 0], "localRotation": [0, 180, 0] } ])");
    play(2);
    world().find("friend/body")->get<AINavMesh>()->hide(&world().find("place")->transform);
    play(12);
    EXPECT_LT(distance(world().find("friend/body")->transform.position(), world().find("place")->transform.position()), 3);
}

TEST_F(swimming, theDeadNeitherSwimNorComeUp) {
    fallIn();
    play(4);
    hold({C}, 0.5f);
    player().healthManager->killCharacter();
    play(3);
    EXPECT_TRUE(player().isDead);
    EXPECT_FALSE(swim().swimSystemActive || player().swimModeActive);
    EXPECT_NE(player().currentAirID, 5);
}

TEST_F(swimming, whoFallsInSteersNothingByThat) {
    fallIn(7);
    const auto ball = makeBall();
    play(0.1f);
    control().useSmoothTransition = false;
    ASSERT_TRUE(control().overrideElementControl(ball));
    play(4);
    EXPECT_TRUE(control().usingOverride && player().swimModeActive);
    EXPECT_LT(distance(ball->transform.position(), {-30, 100.5f, 0}), 0.1f);
}

TEST_F(swimming, whoCrouchedFloatsWithHisEyesAboveTheWater) {
    for (const bool crouches : {false, true}) {
        beginOnPlain();
        pool = makePool("[0, 110, 0]");
        if (crouches) tap(C);
        put({0, 109, 0});
        play(5);
        EXPECT_TRUE(swim().currentlyOnSurface && !swim().cameraBelowWater) << crouches;
    }
}

TEST_F(swimming, thePictureIsWetWhereTheEyeIsInWater) {
    const auto isWet = [&] { return body().find("../underWater")->object().isActive(); };
    fallIn();
    play(4);
    hands.press(C);
    for (float eye = 2; eye > -1; frames(1), eye = rig().mainCamera->object().transform.position().y - 110)
        if (eye < 0.02f) EXPECT_TRUE(isWet()) << eye;  // where no surface is seen, either
    hands.release(C);
    for (const bool dies : {true, false}) {
        fallIn(-1);
        play(2);
        hold({C}, 2.5f);
        ASSERT_TRUE(isWet());
        if (dies) body().object().get<health>()->killByButton();
        else control().overrideElementControl(makeBall());  // beyond the pool, on lower ground
        play(6);
        EXPECT_EQ(isWet(), dies);
    }
}
