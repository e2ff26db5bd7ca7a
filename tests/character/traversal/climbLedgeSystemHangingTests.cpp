#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
using enum keyCode;

/// A player who hangs on a block three metres high.
class hanging : public playedCourse {
protected:
    void hang(float framesPerSecond = 60, bool firstPerson = false) {
        beginOnPlain(framesPerSecond);
        if (firstPerson) tap(V), play(1);
        block = build(R"({ "name": "block", "localPosition": [0, 101.5, -3], "localScale": [4, 3, 4], "boxCollider": {} })");
        hold({W}, 0.5f);
        hold({W, Space}, 0.1f);
        hold({W}, 0.3f);
        play(0.9f);
        ASSERT_TRUE(ledges().climbingLedge);
    }

    /// Whatever the ledge had taken is his again: he walks, jumps and turns as before.
    void expectFree() {
        expectStanding();
        EXPECT_FALSE(player().actionActive);
        const vector3 before = body().position();
        hold({S}, 0.5f);
        EXPECT_GT(distance(body().position(), before), 0.3f);
    }

    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }

    ref<sceneObject> block;
};

TEST_F(hanging, aPushTowardTheWallLeadsOntoTheTop) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            hang(rate, firstPerson);
            hold({W}, 0.1f);
            EXPECT_TRUE(ledges().canStartToClimbLedge);
            tap(Space);  // does nothing on the way up
            play(2.2f);
            EXPECT_FALSE(ledges().climbingLedge);
            EXPECT_NEAR(gone().y, 3, 0.03f);
            EXPECT_LT(gone().z, -1.1f);
            EXPECT_EQ(body().up(), vector3::up);
            expectFree();
        }
}

/// One of both led up, the other one down, by a hair.
TEST_F(hanging, keysAlongTheEdgeLeadNeitherUpNorDown) {
    hang();
    for (const float turned : {-20.f, 0.f, 20.f})
        for (const keyCode key : {A, D}) {
            rig().object().transform.setRotation(rotation::fromEuler(0, 180 + turned, 0));
            hold({key}, 0.5f);
            EXPECT_TRUE(ledges().climbingLedge && !ledges().canStartToClimbLedge) << turned;
        }
    hold({S}, 0.1f);
    EXPECT_FALSE(ledges().climbingLedge);
    hang();
    rig().object().transform.setRotation(rotation::fromEuler(0, 180 + 75, 0));
    hold({W}, 0.1f);  // who looks along the edge still gets up
    EXPECT_TRUE(ledges().canStartToClimbLedge);
}

TEST_F(hanging, theTopMayMoveMeanwhile) {
    for (const float rate : {30.f, 144.f}) {
        hang(rate);
        hold({W}, 0.1f);
        for (float time = 0; time < 2.1f; time += 1 / rate) {
            block->transform.move(vector3{1, 0.5f, 0} / rate);
            play(1 / rate);
        }
        play(0.2f);
        const vector3 place = block->transform.pointToLocal(body().position());
        EXPECT_NEAR(place.y, 0.5f, 0.01f);
        EXPECT_NEAR(place.x, 0, 0.1f);
        expectFree();
    }
}

TEST_F(hanging, theRightHandCanBeLedToAPlace) {
    hang();
    ledges().matchStartValue = 0.1f;
    ledges().matchEndValue = 0.4f;
    ledges().matchMaskValue = vector3::one;
    const vector3 place = vector3{0, 103, -1.35f} + vector3::back * ledges().handOffset;
    hold({W}, 0.1f);
    while (!player().animator->isInState("Climb Ledge") || player().animator->normalizedTime(0) < 0.39f) play(0.02f);
    EXPECT_LT(distance(player().animator->bone(bodyBone::rightHand)->position(), place), 0.05f);
    play(2);
    EXPECT_NEAR(gone().y, 3, 0.03f);
    expectFree();
}

TEST_F(hanging, whateverCutsTheClimbLeavesHimWhole) {
    struct {
        const char* what;
        float height;
        std::function<void()> happens;
    } const cases[] = {{"another view", 3, [&] { tap(V); }}, {"a lost ledge", 0, [&] { world().destroy(block); }},
            {"a blow", 0,
                    [&] {
                        player().object().get<ragdollActivator>()->pushCharacter({0, 0, 1});
                    }},
            {"everything ended", 0, [&] { player().object().get<playerStatesManager>()->checkPlayerStates(); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        hang();
        hold({W}, 0.1f);
        play(0.5f);
        c.happens();
        play(8);
        EXPECT_FALSE(ledges().climbingLedge);
        EXPECT_NEAR(gone().y, c.height, 0.03f);
        EXPECT_FALSE(player().mainRigidbody->isKinematic);
        expectFree();
    }
}

TEST_F(hanging, belowALowCeilingHeComesUpCrouched) {
    hang();
    build(R"({ "localPosition": [0, 104.9, -3.5], "localScale": [4, 1, 4], "boxCollider": {} })");
    hold({W}, 0.1f);
    play(2.5f);
    EXPECT_NEAR(gone().y, 3, 0.03f);
    EXPECT_TRUE(player().crouching);
    expectStanding();
}

TEST_F(hanging, aGapThatHoldsNobodyIsNotClimbedInto) {
    hang();
    build(R"({ "localPosition": [0, 104.2, -3], "localScale": [4, 1, 4], "boxCollider": {} })");
    hold({W}, 1);
    EXPECT_TRUE(ledges().climbingLedge);
    EXPECT_FALSE(ledges().canStartToClimbLedge);
}

TEST_F(hanging, aPushAwayDropsAndTheJumpKeyJumpsOff) {
    for (const bool jumps : {false, true}) {
        SCOPED_TRACE(jumps);
        hang();
        const vector3 before = body().position();
        const keyCode key = jumps ? Space : S;
        hands.press(key);
        play(0.06f);
        hands.release(key);
        EXPECT_FALSE(ledges().climbingLedge);
        const float speed = player().mainRigidbody->velocity().y;
        if (jumps) EXPECT_NEAR(speed, 6.5f, 1);
        else EXPECT_LT(speed, -9);
        play(0.1f);
        EXPECT_EQ(body().position().y > before.y, jumps);
        block->setActive(false);
        expectFree();
        EXPECT_NEAR(gone().y, 0, 0.01f);
    }
}

TEST_F(hanging, whatCannotBeClimbedIsOnlyHeld) {
    hang();
    ledges().canClimbCurrentLedgeZone = false;
    ledges().autoClimbInThirdPerson = true;
    hold({W}, 1);
    EXPECT_TRUE(ledges().climbingLedge);
    EXPECT_FALSE(ledges().canStartToClimbLedge);
    hold({S}, 0.1f);
    EXPECT_FALSE(ledges().climbingLedge);
}

TEST_F(hanging, inAMenuTheKeysMeanOtherThings) {
    for (const keyCode menu : {Escape, BackQuote}) {
        SCOPED_TRACE(static_cast<int>(menu));
        hang();
        tap(menu);
        for (const keyCode key : {W, S, Space, E}) tap(key);
        EXPECT_TRUE(ledges().climbingLedge && !ledges().canStartToClimbLedge);
        tap(menu);
        play(0.5f);
        hold({W}, 0.1f);
        EXPECT_TRUE(ledges().canStartToClimbLedge);
    }
}

TEST_F(hanging, aRestFromLedgesEndsByItself) {
    beginOnPlain();
    ledges().setClimbLedgeActionPausedStateWithDuration(1);
    play(0.6f);
    ledges().setClimbLedgeActionPausedStateWithDuration(1);
    play(0.8f);
    EXPECT_TRUE(ledges().avoidPlayerGrabLedge && ledges().climbLedgeActionPaused);
    play(0.3f);
    EXPECT_FALSE(ledges().avoidPlayerGrabLedge || ledges().climbLedgeActionPaused);
}

TEST_F(hanging, keysHoldABareWallAndJumpOffIt) {
    beginOnPlain();
    build(R"({ "localPosition": [0, 105, -2], "localScale": [4, 10, 2], "boxCollider": {} })");
    hold({W}, 0.5f);
    tap(Space);
    play(0.1f);
    tap(E);
    play(0.5f);
    EXPECT_TRUE(ledges().grabbingSurface);
    EXPECT_TRUE(player().animator->isInState("Hold On Wall"));
    hold({W}, 1);  // there is nothing to climb onto
    EXPECT_TRUE(ledges().grabbingSurface);
    for (const keyCode key : {BackQuote, E, Space, BackQuote}) tap(key);
    EXPECT_TRUE(ledges().grabbingSurface);
    play(0.5f);
    const float height = gone().y;
    tap(Space);
    EXPECT_FALSE(ledges().grabbingSurface);
    EXPECT_GT(gone().y, height + 0.2f);
    expectFree();
}

/// A player on a terrace, a step before its edge.
class overTheEdge : public playedCourse {
protected:
    void stand(float height, float framesPerSecond = 60, bool firstPerson = false) {
        beginOnPlain(framesPerSecond);
        if (firstPerson) tap(V), play(1);
        build(R"({ "name": "terrace", "boxCollider": {} })")->transform.setPose({0, 100 + height / 2, 0}, {});
        world().find("terrace")->transform.setLocalScale({6, height, 6});
        for (transform* t : {&body(), &rig().object().transform}) t->setPosition({0, 100 + height, -2.35f});
        play(0.5f);
    }

    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }

    bool hintIsShown() const { return ledges().hangFromLedgeIcon->isActiveInScene(); }
};

TEST_F(overTheEdge, aTapTowardItEndsInHanging) {
    for (const float rate : {30.f, 60.f, 144.f, 50.f}) {
        const bool firstPerson = rate == 50;
        SCOPED_TRACE(rate);
        stand(5, rate, firstPerson);
        hold({W}, 0.12f);
        play(0.7f);
        ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
        EXPECT_EQ(hintIsShown(), !firstPerson);  // he does not see the edge below him
        tap(W);
        play(0.5f);
        EXPECT_FALSE(hintIsShown());
        play(2);
        EXPECT_TRUE(ledges().climbingLedge);
        EXPECT_FALSE(ledges().surfaceToHangOnGroundFound);
        hold({W}, 0.1f);  // he looks at the wall now
        play(2.5f);
        EXPECT_NEAR(body().position().y, 105, 0.03f);
        expectStanding();
    }
}

TEST_F(overTheEdge, dwarfsAndGiantsHangToo) {
    for (const float size : {0.5f, 1.6f, 2.5f})
        for (const bool isHigh : {true, false}) {
            SCOPED_TRACE(toText(size) + (isHigh ? " high" : " low"));
            stand(isHigh ? 2.2f * size + 1 : 1.5f * size);
            for (transform* t : {&body(), &rig().object().transform}) t->setLocalScale(vector3::one * size);
            for (int i = 0; i < 20 && !ledges().surfaceToHangOnGroundFound; ++i) hold({W}, 0.05f);
            play(0.7f);
            tap(W);
            play(2.5f);
            EXPECT_EQ(ledges().climbingLedge, isHigh);
        }
}

TEST_F(overTheEdge, itDoesSoWhereverHeStandsAndHoweverLongTheTap) {
    for (const float rate : {30.f, 50.f, 144.f})
        for (const float toEdge : {0.4f, 0.15f, 0.04f, 0.01f})
            for (const float tapped : {0.04f, 0.12f, 0.2f}) {
                SCOPED_TRACE(toText(toEdge) + " m, " + toText(tapped) + " s at " + toText(rate));
                stand(2, rate);
                hold({W}, 0.12f);
                play(0.7f);
                ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
                body().setPosition({0, 102, -3 + toEdge});
                hold({W}, tapped);
                play(1.5f);
                EXPECT_TRUE(ledges().climbingLedge);
                EXPECT_GT(dot(rig().object().transform.forward(), body().forward()), 0.9f);
            }
}

TEST_F(overTheEdge, whoLeapsOrWalksOnDoesNotHang) {
    for (const bool leaps : {false, true}) {
        stand(5);
        hold({W}, 0.12f);
        play(0.7f);
        ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
        if (leaps) hold({W, Space}, 0.1f);
        hold({W}, leaps ? 0.25f : 0.6f);
        play(2);
        EXPECT_FALSE(ledges().climbingLedge);
        EXPECT_NEAR(gone().y, 0, 0.01f);
    }
}

TEST_F(overTheEdge, whoMeansSomethingElseKeepsHisKeys) {
    struct {
        const char* what;
        std::function<void()> happens;
    } const cases[] = {{"walks back", [&] { tap(S); }}, {"stays at the key", [&] { hold({S}, 0.6f); }},
            {"cannot hang meanwhile",
                    [&] {
                        tap(W);
                        play(0.04f);
                        ledges().setAvoidPlayerGrabLedgeValue(true);
                    }},
            {"is put to sleep", [&] {
                 tap(W);
                 play(0.04f);
                 body().object().setActive(false);
                 body().object().setActive(true);
             }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        stand(5);
        hold({W}, 0.12f);
        play(0.7f);
        ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
        c.happens();
        play(0.04f);
        EXPECT_FALSE(ledges().surfaceToHangOnGroundFound || hintIsShown());
        EXPECT_FALSE(player().playerInput->overrideInputValuesActive);
        play(1.5f);
        const vector3 before = body().position();
        hold({A}, 0.5f);
        EXPECT_GT(body().position().x, before.x + 0.3f);
    }
}

TEST_F(overTheEdge, aStepIsNoLedge) {
    stand(1.2f);
    hold({W}, 0.12f);
    play(0.3f);
    EXPECT_FALSE(ledges().surfaceToHangOnGroundFound);
}

TEST_F(overTheEdge, whoWalksOnRoundItIsNotToldToHang) {
    stand(5);
    world().find("terrace")->setTag("sphere");
    body().object().get<gravitySystem>()->setCircumnavigateSurfaceState(true);
    hold({W}, 0.12f);
    play(0.7f);
    EXPECT_FALSE(ledges().surfaceToHangOnGroundFound || hintIsShown());
}

TEST_F(overTheEdge, nobodyHangsBehindAWallThatStandsOnIt) {
    for (const float height : {2.f, 0.25f}) {
        SCOPED_TRACE(height);
        stand(5);
        build(R"({ "localPosition": [0, 105, -2.9], "boxCollider": {} })")->transform.setLocalScale({6, 2 * height, 0.2f});
        hold({W}, 0.5f);
        play(0.7f);
        EXPECT_GT(body().position().z, -2.8f) << "he cannot get over it";
        EXPECT_FALSE(ledges().surfaceToHangOnGroundFound || hintIsShown());
    }
}

TEST_F(overTheEdge, aZoneSeenElsewhereForbidsNothingHere) {
    stand(5);
    ledges().checkLedgeZoneDetectedByRaycast = true;
    const vector3 edge = body().position();
    build(R"({ "localPosition": [20, 105, -1.5], "localScale": [4, 10, 2], "boxCollider": {}, "ledgeZoneSystem": { "avoidPlayerGrabLedge": true, "canCheckForHangFromLedgeOnGround": false } })");
    for (const bool first : {true, false}) {
        hold({W}, 0.12f);
        play(0.3f);
        EXPECT_TRUE(ledges().surfaceToHangOnGroundFound);
        if (!first) break;
        body().setPosition({20, 106, 0});
        play(0.3f);
        EXPECT_TRUE(ledges().stopGrabLedge);
        body().setPosition(edge);
        play(1);
    }
}
