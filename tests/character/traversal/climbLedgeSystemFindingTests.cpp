#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerStatesManager.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
using enum keyCode;

/// A player who stands a metre before a block, on a wide floor.
class findingLedges : public playedCourse {
protected:
    void standBefore(float height, float turned = 0, float framesPerSecond = 60) {
        beginOnPlain(framesPerSecond);
        block = build(R"({ "name": "block", "boxCollider": {} })");
        block->transform.setLocalScale({4, height, 2});
        block->transform.setPose({0, 100 + height / 2, -2}, rotation::fromEuler(0, turned, 0));
        ledges = body().object().get<climbLedgeSystem>();
    }

    void jumpAtIt() {
        hold({W}, 0.5f);
        hold({W, Space}, 0.1f);
        hold({W}, 0.5f);
    }

    void hangOnIt() {
        standBefore(2.6f);
        jumpAtIt();
        ASSERT_TRUE(ledges->climbingLedge);
        play(0.5f);
    }

    /// He falls from where he hung, lands, and walks as he did before.
    void expectFree() {
        EXPECT_FALSE(ledges->climbingLedge || ledges->grabbingSurface);
        EXPECT_FALSE(body().parent());
        EXPECT_FALSE(rig().object().transform.parent());
        play(1);
        EXPECT_NEAR(gone().y, 0, 0.01f);
        EXPECT_LT(angleBetween(body().up(), vector3::up), 0.1f);
        const vector3 before = gone();
        hold({S}, 1);
        EXPECT_GT(distance(before, gone()), 1);
    }

    ref<sceneObject> block;
    ref<climbLedgeSystem> ledges;
};

TEST_F(findingLedges, itHoldsOnToWhatItsHandsReach) {
    struct {
        float height;
        bool holds;
    } const cases[] = {{0.9f, false}, {1.7f, true}, {2.2f, true}, {3.3f, true}, {3.8f, false}, {6, false}};

    for (const float rate : {30.f, 60.f, 144.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(toText(c.height) + " m at " + toText(rate));
            standBefore(c.height, 0, rate);
            jumpAtIt();
            EXPECT_EQ(ledges->climbingLedge, c.holds);
            if (!c.holds) continue;
            play(0.5f);
            EXPECT_NEAR(gone().y, std::max(c.height - 1.85f, 0.f), 0.03f);
            EXPECT_NEAR(gone().z, -0.64f, 0.01f);
        }
}

TEST_F(findingLedges, giantsAndDwarfsHangByTheirHandsToo) {
    for (const float size : {0.5f, 1.6f, 2.f}) {
        SCOPED_TRACE(size);
        const float height = 1.56f * size + 0.8f;
        standBefore(height);
        for (transform* t : {&body(), &rig().object().transform}) t->setLocalScale(vector3::one * size);
        jumpAtIt();
        ASSERT_TRUE(ledges->climbingLedge);
        play(0.8f);
        EXPECT_NEAR(player().animator->bone(bodyBone::leftHand)->position().y, 100 + height, 0.15f * size);
        hold({W}, 0.3f);
        play(2.5f);
        EXPECT_NEAR(gone().y, height, 0.01f);
    }
}

TEST_F(findingLedges, lowOnesStopNobodyWhoLeapsBeforeHeIsThere) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const float height : {1.8f, 1.9f, 2.f}) {
            SCOPED_TRACE(toText(height) + " m at " + toText(rate));
            standBefore(height, 0, rate);
            hold({W}, 0.1f);
            hold({W, Space}, 0.1f);
            hold({W}, 0.7f);
            hold({W, Space}, 0.1f);  // pressed twice, as one does
            EXPECT_TRUE(ledges->climbingLedge);
            play(0.6f);
            hold({Space}, 0.1f);  // the legs push him off, and nothing else: he leaps no higher than from the ground
            float highest = 0;
            for (int i = 0; i < 40; ++i) play(0.02f), highest = std::max(highest, gone().y);
            EXPECT_LT(highest, 1.8f);
            EXPECT_GT(highest, 1);
        }
}

TEST_F(findingLedges, theirEdgeIsNoGroundOnTheWayUp) {
    for (const float height : {1.8f, 1.9f, 2.f}) {
        SCOPED_TRACE(height);
        standBefore(height);
        body().setPosition({0, 100, 1});
        hold({W}, 0.36f);
        hold({W, Space}, 0.1f);
        hands.press(W);
        for (int i = 0; i < 20; ++i) {
            play(0.02f);
            ASSERT_FALSE(player().playerOnGround) << gone().y;
        }
        hands.release(W);
    }
}

TEST_F(findingLedges, aPoleHasNoRoomForItsHands) {
    standBefore(2.6f);
    block->transform.setLocalScale({0.16f, 2.6f, 0.16f});
    jumpAtIt();
    EXPECT_FALSE(ledges->climbingLedge);
}

TEST_F(findingLedges, theSideOfABallHasNone) {
    for (const float height : {1.f, 2.f, 3.f, 4.f}) {
        SCOPED_TRACE(height);
        standBefore(0.1f);
        build(R"({ "name": "ball", "sphereCollider": { "radius": 15 }, "localPosition": [0, 110, -15.5] })");
        body().setPosition({0, 110 + height, 0});
        for (int i = 0; i < 50; ++i) {
            play(0.02f);
            ASSERT_FALSE(ledges->climbingLedge);
        }
    }
}

/// A step further back is no part of the wall: he would be drawn up along it, to where no way leads up.
TEST_F(findingLedges, itHangsOnTheEdgeBelowAStep) {
    for (const float back : {0.3f, 0.35f})
        for (const float height : {0.4f, 2.5f}) {
            SCOPED_TRACE(toText(height) + " m, " + toText(back) + " m back");
            standBefore(2.6f);
            build(R"({ "localPosition": [0, )" + toText(102.6f + height / 2) + ", " + toText(-1.5f - back)
                    + R"(], "boxCollider": { "size": [4, )" + toText(height) + ", 1] } }");
            jumpAtIt();
            ASSERT_TRUE(ledges->climbingLedge);
            play(1);
            EXPECT_NEAR(gone().y, 0.75f, 0.03f);
        }
}

/// Who meets the rim of a round tower with his side does not stay there in the air.
TEST_F(findingLedges, aRimHoldsNobodyByHisSide) {
    const struct {
        float radius, height, run;
    } cases[] = {{2, 2.4f, 0.4f}, {2, 2.4f, 0.5f}, {3, 2, 0.4f}, {3, 2, 0.5f}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.radius) + " m wide, " + toText(c.height) + " m high, " + toText(c.run) + " s");
        beginOnPlain();
        build(R"({ "localPosition": [0, )" + toText(100 + c.height / 2) + ", " + toText(-3 - c.radius)
                + R"(], "meshCollider": { "mesh": "cylinder )" + toText(c.radius) + " " + toText(c.height) + "\" } }");
        hold({W}, c.run);
        hold({W, Space}, 0.1f);
        hold({W}, 0.5f);
        play(1.5f);
        EXPECT_TRUE(player().playerOnGround || body().object().get<climbLedgeSystem>()->climbingLedge) << gone().y;
    }
}

TEST_F(findingLedges, aZoneChangesOnlyWhatItSays) {
    standBefore(2.6f);
    build(R"({ "layer": "Ignore Raycast", "localPosition": [0, 102, 0], "boxCollider": { "size": [6, 6, 6], "isTrigger": true }, "ledgeZoneSystem": { "tagToCheck": "Player", "ledgeZoneCanBeClimbed": false } })");
    play(0.1f);
    jumpAtIt();
    EXPECT_TRUE(ledges->climbingLedge);
}

TEST_F(findingLedges, aTentHasNone) {
    for (const float aside : {0.05f, 0.2f, 0.3f}) {
        SCOPED_TRACE(aside);
        standBefore(0.1f);
        build(R"({ "template": "arena/ground/tent" })")->transform.setPosition({aside, 100, -3.5f});
        hold({W, Space}, 0.1f);
        for (int i = 0; i < 50; ++i) {
            hold({W}, 0.02f);
            ASSERT_FALSE(ledges->climbingLedge);
        }
    }
}

TEST_F(findingLedges, itFacesAWallThatItCameToAtAnAngle) {
    for (float angle : {20.f, 28.f, 35.f, 42.f})
        for (float run : {0.3f, 0.4f, 0.5f, 0.6f}) {
            SCOPED_TRACE(toText(angle) + " degrees, jumps after " + toText(run) + " s");
            standBefore(2.6f, angle);
            hold({W}, run);
            hold({W, Space}, 0.1f);
            hold({W}, 0.5f);
            ASSERT_TRUE(ledges->climbingLedge);
            play(0.5f);
            EXPECT_LT(angleBetween(body().forward(), -block->transform.forward()), 1);
            EXPECT_NEAR(dot(body().position() - block->transform.position(), block->transform.forward()), 1.36f, 0.01f);
        }
}

TEST_F(findingLedges, itTurnsToTheWallWithoutAJerk) {
    standBefore(2.6f, 35);
    hold({W}, 0.4f);
    hold({W, Space}, 0.1f);
    float most = 0;
    for (int i = 0; i < 30; ++i) {
        const vector3 before = body().forward();
        hold({W}, 0.02f);
        most = std::max(most, angleBetween(body().forward(), before));
    }
    ASSERT_TRUE(ledges->climbingLedge);
    EXPECT_LT(angleBetween(body().forward(), -block->transform.forward()), 1);
    EXPECT_LT(most, 20);
}

TEST_F(findingLedges, aFastFallDoesNotPassThem) {
    for (const float rate : {30.f, 144.f}) {
        standBefore(4, 0, rate);
        hold({W}, 0.5f);
        play(0.5f);
        body().setPosition(body().position() + vector3::up * 8);
        play(1.2f);
        EXPECT_TRUE(ledges->climbingLedge) << rate;
    }
}

TEST_F(findingLedges, itLetsGoWhenItCanHoldOnNoMore) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {{"destroyed", [&] { world().destroy(block); }}, {"switched off", [&] { block->setActive(false); }},
            {"open", [&] { block->get<boxCollider>()->setEnabled(false); }},
            {"broken loose",
                    [&] {
                        block->add<rigidBody>()->setVelocity({0, 0, -20});
                    }},
            {"everything ended", [&] { body().object().get<playerStatesManager>()->checkPlayerStates(); }},
            {"hidden", [&] {
                 body().object().setActive(false);
                 body().object().setActive(true);
             }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        hangOnIt();
        c.happens();
        play(0.04f);
        expectFree();
    }
}

TEST_F(findingLedges, itRidesOnThem) {
    hangOnIt();
    const vector3 place = block->transform.pointToLocal(body().position());
    for (int i = 0; i < 50; ++i) {
        block->transform.setPose(block->transform.position() + vector3{0.02f, 0.02f, 0},
                rotation::fromEuler(0.2f * static_cast<float>(i), 2.f * static_cast<float>(i), 0));
        play(0.02f);
    }
    EXPECT_LT(distance(block->transform.pointToLocal(body().position()), place), 0.01f);
    EXPECT_LT(angleBetween(body().forward(), -block->transform.forward()), 3);
    world().destroy(block);
    play(0.04f);
    expectFree();
}

TEST_F(findingLedges, aSinkingOneSetsItDown) {
    hangOnIt();
    for (int i = 0; i < 75; ++i) {
        block->transform.move(vector3::down * 0.02f);
        play(0.02f);
    }
    expectFree();
}

TEST_F(findingLedges, upIsWhereItsGravitySays) {
    for (const char* up : {"[0, 1, 0]", "[-1, 0, 0]", "[0, -1, 0]"}) {
        SCOPED_TRACE(up);
        const std::string gravity = R"("gravitySystem": { "startWithNewGravity": true, "newGravityToStart": )" + std::string(up) + " }";
        const auto friendly = build(R"({ "template": "characterBody", "playerController": { "usedByAI": true }, )" + gravity + " }");
        frames(1);
        const transform& t = friendly->transform;
        const auto tower = build(R"({ "localScale": [3, 6, 2], "boxCollider": {} })");
        tower->transform.setPose(t.position() - t.up() * 6.f + t.forward() * 1.4f, t.rotation());
        for (int i = 0; i < 50 && !friendly->get<climbLedgeSystem>()->climbingLedge; ++i) frames(1);
        EXPECT_TRUE(friendly->get<climbLedgeSystem>()->climbingLedge);
        seconds(0.58f);
        EXPECT_NEAR(tower->transform.pointToLocal(t.position()).y, (3 - 1.85f) / 6, 0.01f);
        EXPECT_NEAR(tower->transform.pointToLocal(t.position()).z, -1.36f / 2, 0.01f);
        seconds(3);  // an NPC goes up by itself
        EXPECT_NEAR(tower->transform.pointToLocal(t.position()).y, 0.5f, 0.01f);
        EXPECT_TRUE(friendly->get<playerController>()->playerOnGround);
        world().clear(true);
    }
}

TEST_F(findingLedges, whatMayMoveAwayIsNoHold) {
    standBefore(2.6f);
    block->add<rigidBody>()->setMass(1000);
    jumpAtIt();
    EXPECT_FALSE(ledges->climbingLedge);
}

TEST_F(findingLedges, aKeyHoldsAnyWallAFewTimes) {
    standBefore(9);
    ledges->canGrabAnySurfaceOnAir = ledges->useGrabSurfaceAmountLimit = true;
    ledges->grabSurfaceAmountLimit = 2;
    hold({W}, 0.5f);
    for (int landed = 0; landed < 2; ++landed) {
        ledges->inputGrabSurface();
        EXPECT_FALSE(ledges->grabbingSurface) << "on the ground";
        tap(Space);
        for (const bool holds : {true, true, false}) {
            play(0.1f);
            ledges->inputGrabSurface();
            EXPECT_EQ(ledges->grabbingSurface, holds);
            if (!holds) continue;
            play(1);
            const vector3 before = gone();
            play(1);
            EXPECT_LT(distance(before, gone()), 0.001f);
            ledges->inputGrabSurface();
            EXPECT_FALSE(ledges->grabbingSurface);
        }
        play(1);
    }
}

TEST_F(findingLedges, aGiantHoldsAnyWallToo) {
    standBefore(20);
    for (transform* t : {&body(), &rig().object().transform}) t->setLocalScale(vector3::one * 2);
    ledges->canGrabAnySurfaceOnAir = true;
    hold({W}, 0.5f);
    tap(Space);
    play(0.1f);
    ledges->inputGrabSurface();
    EXPECT_TRUE(ledges->grabbingSurface);
}

TEST_F(findingLedges, whoHasNoKeysClimbsUpByHimself) {
    const auto friendly =
            build(R"({ "template": "characterBody", "localPosition": [0, 30, 0], "playerController": { "usedByAI": true } })");
    seconds(0.6f);
    const auto tower = build(R"({ "localPosition": [0, 3, 1.4], "localScale": [3, 6, 2], "boxCollider": {} })");
    friendly->transform.setPosition({0, 7, 0});
    friendly->get<rigidBody>()->setVelocity({});
    for (int i = 0; i < 200; ++i) {
        tower->transform.move(vector3::right * 0.01f);
        seconds(0.02f);
    }
    EXPECT_NEAR(friendly->transform.position().y, 6, 0.01f);
    EXPECT_FALSE(friendly->transform.parent());
    EXPECT_TRUE(friendly->get<playerController>()->playerOnGround);
}

TEST_F(findingLedges, aNewGravityTurnsWhoHangs) {
    hangOnIt();
    body().object().get<gravitySystem>()->changeGravityDirectionDirectly(vector3::left, false);
    play(0.24f);
    EXPECT_FALSE(ledges->climbingLedge);
    EXPECT_NEAR(angleBetween(body().up(), vector3::up), 45, 15);
    play(0.5f);
    EXPECT_LT(angleBetween(body().up(), vector3::left), 0.1f);
    EXPECT_FALSE(player().isPlayerSetAsChildOfParent());
}

TEST_F(findingLedges, aPlanetHasThemOnItsSide) {
    for (const float rate : {30.f, 50.f, 144.f}) {
        SCOPED_TRACE(rate);
        begin("planet", rate);
        ledges = body().object().get<climbLedgeSystem>();
        const transform& rock = world().find("yard/course/planet/rock")->transform;
        for (transform* t : {&body(), &rig().object().transform})
            t->setPose(rock.position() + rock.forward() * 1.7f + rock.up() * 0.2f, rock.rotation() * rotation::fromEuler(0, 180, 0));
        play(1);
        jumpAtIt();
        play(0.8f);
        EXPECT_TRUE(ledges->climbingLedge);
        hold({W}, 0.1f);
        play(2.5f);
        for (int i = 0; i < 2; ++i) {
            EXPECT_NEAR(rock.pointToLocal(body().position()).y, 1.1f, 0.02f);
            EXPECT_LT(angleBetween(body().up(), rock.up()), 15);
            expectStanding();
            tap(Space);  // and comes down on it again
            play(1.2f);
        }
    }
}

/// Gravity pulls him to a wall, where he hangs on something that moves, tips over and is gone: he stands upright on the wall.
TEST_F(findingLedges, onAWallHeRidesOnThemToo) {
    beginOnPlain();
    ledges = body().object().get<climbLedgeSystem>();
    const auto floor = build(R"({ "tag": "moving", "localPosition": [-0.5, 200, 0], "localScale": [1, 100, 100], "boxCollider": {} })");
    block = build(R"({ "localPosition": [1.4, 200, -2.6], "localScale": [2.8, 4, 2], "boxCollider": {} })");
    body().object().get<gravitySystem>()->setNormal(vector3::right);
    for (transform* t : {&body(), &rig().object().transform}) t->setPose({0.3f, 200, 0}, rotation::looking(vector3::back, vector3::right));
    play(0.5f);
    EXPECT_TRUE(player().playerOnGround);
    jumpAtIt();
    play(0.7f);
    ASSERT_TRUE(ledges->climbingLedge);
    floor->setActive(false);
    const vector3 place = block->transform.pointToLocal(body().position());
    for (int i = 0; i < 50; ++i) {
        block->transform.setPose(block->transform.position() + vector3{0.02f, 0.02f, 0},
                rotation::fromEuler(0, 0.2f * static_cast<float>(i), 0));
        play(0.02f);
    }
    EXPECT_LT(distance(block->transform.pointToLocal(body().position()), place), 0.01f);
    floor->setActive(true);
    world().destroy(block);
    play(2);
    EXPECT_FALSE(ledges->climbingLedge);
    EXPECT_NEAR(body().position().x, 0, 0.02f);
    EXPECT_LT(angleBetween(body().up(), vector3::right), 0.1f);
    EXPECT_LT(angleBetween(rig().object().transform.up(), vector3::right), 0.1f);
}
