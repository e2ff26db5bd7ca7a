#include "tests/character/playedCourse.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"

using course = playedCourse;
using enum keyCode;

TEST_F(course, slopesStairsAndLedges) {
    struct walk {
        const char* place;
        std::vector<std::pair<std::vector<keyCode>, float>> keys;
        vector3 end;
        float tolerance;
    };

    const walk walks[] = {
            {"slopes", {{{W}, 2.2f}}, {0, 2, -9.4f}, 0.6f},   // up
            {"slopes", {{{W}, 3.5f}}, {0, 0, -15.3f}, 0.6f},  // and down the steep side
            {"slopes", {{{W, LeftShift}, 5}},
                    {
                            0,
                            0,
                            -16,
                    },
                    0.5f},  // nobody climbs the last one
            {"stairs", {{{W}, 2.1f}}, {0, 2, -8.5f}, 0.6f},
            {"stairs", {{{W}, 3.6f}}, {0, 0, -15.9f}, 0.6f},
            {"stairs", {{{W, LeftShift}, 1.3f}}, {0, 2, -8.6f}, 0.6f},
            {"stairsAlongWall", {{{W}, 0.8f}, {{W, A}, 2.2f}}, {0.1f, 3, -9.5f}, 1.2f},  // pressed against the wall
            {"tunnel", {{{W}, 2}}, {0, 0, -2.7f}, 0.1f},                                 // too low …
            {"tunnel", {{{C}, 0.1f}, {{W}, 6}},
                    {
                            0,
                            0,
                            -9,
                    },
                    1},  // … for who does not crouch
            {"gaps", {{{W}, 0.6f}, {{W, Space}, 0.1f}, {{W}, 0.5f}},
                    {
                            0,
                            0,
                            -6,
                    },
                    0.9f},
    };
    for (const walk& w : walks) {
        SCOPED_TRACE(w.place + std::string(" to ") + toText(w.end.z));
        begin(w.place);
        for (const auto& [keys, time] : w.keys) hold(keys, time);
        expectStanding();
        EXPECT_NEAR(gone().y, w.end.y, 0.1f);
        EXPECT_NEAR(gone().x, w.end.x, 0.3f);
        EXPECT_NEAR(gone().z, w.end.z, w.tolerance);
    }
}

TEST_F(course, isAsQuickUphillAndUpstairsAsOnTheLevel) {
    for (const char* place : {"tower", "slopes", "stairs"}) {
        SCOPED_TRACE(place);
        begin(place);
        if (place != std::string("tower")) hold({W}, 1);
        hands.press(W);
        play(0.5f);
        const float before = gone().z;
        play(0.4f);
        EXPECT_NEAR(gone().z - before, -1.8f, 0.12f);
        hands.release(W);
    }
}

TEST_F(course, isTheSameAtAnyFrameRate) {
    std::vector<vector3> ends[3];
    for (float rate : {30.f, 50.f, 60.f, 144.f}) {
        int i = 0;
        for (const char* place : {"gaps", "stairs", "slopes"}) {
            begin(place, rate);
            hold({W}, 0.6f);
            hold({W, Space}, 0.2f);
            hold({W, LeftShift}, 1);
            play(1);
            ends[i++].push_back(gone());
        }
    }
    for (const auto& end : ends)
        for (const vector3& e : end)
            EXPECT_LT(distance(e, end[1]), 0.5f)
                    << e.x << " " << e.y << " " << e.z << " instead of " << end[1].x << " " << end[1].y << " " << end[1].z;
}

TEST_F(course, whoWalksAheadOnTheLiftComesToItsLedge) {
    begin("lifts");
    hold({W}, 12);
    EXPECT_LT(gone().z, -10) << "he fell between them";
}

TEST_F(course, whatMovesCarriesAndCanBeJumpedOn) {
    begin("lifts");
    const auto lift = world().find("yard/course/lifts/lift");
    const auto top = [&] { return lift->transform.position().y + 2.1f; };
    const auto above = [&] { return body().position().y - top(); };
    const auto speed = [&] {
        const float before = top();
        play(0.02f);
        return (top() - before) / 0.02f;
    };
    while (top() > 0.5f || speed() > 0) play(0.02f);
    hold({W}, 0.9f);  // aboard while it is low
    float highest = 0;
    for (int i = 0; i < 400; ++i) {
        play(0.02f);
        ASSERT_NEAR(above(), 0, 0.05f) << i;
        ASSERT_TRUE(player().playerOnGround) << i;
        highest = std::max(highest, body().position().y);
    }
    EXPECT_GT(highest, 3.8f);
    while (speed() > -1.2f) {}  // it sinks as fast as it can
    tap(Space);
    play(0.15f);
    EXPECT_GT(above(), 1);
    play(1);
    EXPECT_NEAR(above(), 0, 0.05f);
    EXPECT_TRUE(player().playerOnGround);

    begin("roundabout");
    hold({W}, 0.75f);
    play(0.5f);
    const vector3 place = gone();
    play(4.5f);
    EXPECT_GT(distance(place, gone()), 1);  // half a round
    play(4.5f);
    EXPECT_LT(distance(place, gone()), 0.15f);  // and the other half
}

TEST_F(course, whatThrowsUpThrowsAlsoWhoHasJustLanded) {
    float highest[2] = {};
    for (const int landed : {0, 1}) {
        beginOnPlain();
        if (landed) {
            body().setPosition(body().position() + vector3{0, 1, 0});
            for (play(0.04f); !player().playerOnGround;) play(0.02f);
        }
        player().useJumpPlatform({0, 10, 0}, forceMode::velocityChange);
        for (int i = 0; i < 100; ++i) play(0.02f), highest[landed] = std::max(highest[landed], gone().y);
    }
    EXPECT_GT(highest[0], 5);
    EXPECT_NEAR(highest[1], highest[0], 0.5f);
}

TEST_F(course, aLongFallEndsOnTheGround) {
    begin("tower");
    hold({W}, 1);  // over the edge
    float lowest = 100, fastest = 0;
    for (int i = 0; i < 150; ++i) {
        play(0.02f);
        lowest = std::min(lowest, body().position().y);
        fastest = std::max(fastest, -player().currentVelocity.y);
    }
    EXPECT_GT(fastest, 20);
    EXPECT_NEAR(lowest, 0, 0.03f);
    expectStanding();
}

TEST_F(course, whoWalksIntoACratePushesIt) {
    beginOnPlain();
    const auto crate = build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 100.3, -2] })");
    hands.press(W);
    for (int i = 0; i < 75; ++i) {
        play(0.02f);
        ASSERT_NEAR(body().position().y, 100, 0.02f) << i;
    }
    hands.release(W);
    EXPECT_LT(crate->transform.position().z, -2.5f);
}

TEST_F(course, nobodyRunsOnTheSpotAtTheEdgeOfTheWorld) {
    beginOnPlain();
    build(R"({ "layer": "Obstacle", "localPosition": [0, 102, -3], "boxCollider": { "size": [20, 4, 1] } })");
    hold({W}, 1.5f);
    EXPECT_EQ(player().currentMoveInput, vector3::zero);
}

TEST_F(course, aPileOfCratesIsPushedAsOneIs) {
    for (const float rate : {30.f, 60.f}) {
        beginOnPlain(rate);
        const auto crate = build(
                R"([ { "template": "playground/carrying/crate", "localPosition": [0, 100.28, -2] }, { "template": "playground/carrying/crate", "localPosition": [0, 100.84, -2] } ])");
        hold({keyCode::W}, 1.5f);
        EXPECT_LT(crate->transform.position().z, -2.5f) << rate;
    }
}

TEST_F(course, whatLiesOnAPlanetIsPushedRoundIt) {
    beginAt("yard/course/planet/start", 50);
    const float middle = world().find("yard/course/planet")->transform.position().z;
    const auto crate = build(R"({ "template": "playground/carrying/crate", "localPosition": [37, 15, -21.8] })");
    play(0.5f);
    hold({keyCode::W}, 1.5f);
    EXPECT_GT(crate->transform.position().z, middle + 2.5f);
}

TEST_F(course, whoJumpsAtTheVeryEdgeLeaps) {
    for (float wait = 0.84f; wait < 1; wait += 0.02f) {  // the edge comes in one of these steps
        SCOPED_TRACE(wait);
        begin("gaps");
        hands.press(W);
        play(wait);
        tap(Space);
        hands.release(W);
        EXPECT_GT(player().currentVelocity.y, 1);
    }
}

TEST_F(course, theSecondJumpLeadsUpAlsoFromTheWayDown) {
    for (const float pause : {0.3f, 0.4f, 0.5f}) {
        SCOPED_TRACE(pause);
        beginOnPlain();
        tap(Space);
        play(pause);
        const float before = gone().y;
        tap(Space);
        play(0.15f);
        EXPECT_GT(gone().y, before + 0.8f);
    }
}

TEST_F(course, whoPressesTwiceAtOnceJumpsTwice) {
    beginOnPlain();
    tap(Space);
    play(0.04f);
    tap(Space);
    play(0.4f);
    EXPECT_GT(gone().y, 2);
}

/// Both leaps were used up, and the press was lost.
TEST_F(course, whoAsksALittleBeforeHeLandsLeapsOnIfHandsAreForgiven) {
    for (const bool areForgiven : {true, false}) {
        beginOnPlain();
        player().forgivesHands = areForgiven;
        for (int i = 0; i < 2; ++i) tap(Space), play(0.3f);
        for (int i = 0; i < 100 && gone().y > 0.8f; ++i) play(0.02f);
        ASSERT_FALSE(player().playerOnGround);
        tap(Space);
        play(0.4f);
        EXPECT_EQ(gone().y > 0.9f, areForgiven);
    }
}

TEST_F(course, aRunningDoubleJumpHurtsNobodyAndTheNextOneComesSoon) {
    for (const float pause : {0.15f, 0.3f}) {  // the sooner the second jump, the higher
        SCOPED_TRACE(pause);
        beginOnPlain();
        for (const keyCode key : {W, LeftShift}) hands.press(key);
        play(0.6f);
        tap(Space);
        play(pause);
        tap(Space);
        for (int i = 0; i < 200 && !player().playerOnGround; ++i) play(0.02f);
        EXPECT_EQ(player().healthManager->healthAmount, player().healthManager->maxHealthAmount);
        for (const keyCode key : {W, LeftShift}) hands.release(key);
    }
    play(1);
    for (const float pause : {0.02f, 0.1f, 0.3f}) {  // he jumps as soon as he stands
        SCOPED_TRACE(pause);
        tap(Space);
        play(0.3f);
        while (!player().playerOnGround) play(0.02f);
        play(pause);
        tap(Space);
        play(0.2f);
        EXPECT_FALSE(player().playerOnGround);
        play(1.5f);
    }
}

TEST_F(course, aWallBecomesTheFloorAndAPlanetIsWalkedAround) {
    begin("wallWalk");
    hold({W}, 3);
    expectStanding();
    EXPECT_GT(body().position().y, 3);
    EXPECT_GT(body().up().z, 0.99f);
    hold({S}, 2.5f);  // down to where the wall meets the ground
    hold({H}, 0.1f);
    play(1.5f);
    expectStanding();
    EXPECT_GT(body().up().y, 0.99f);
    EXPECT_NEAR(body().position().y, 0, 0.02f);

    begin("planet");
    const vector3 center = world().find("yard/course/planet")->transform.position();
    hands.press(W);
    float lowest = 100;
    for (int i = 0; i < 250; ++i) {
        play(0.02f);
        lowest = std::min(lowest, body().position().y);
        ASSERT_NEAR(distance(body().position(), center), 5, 0.3f) << i;
        ASSERT_LT(angleBetween(body().up(), body().position() - center), 12) << i;
    }
    hands.release(W);
    expectStanding();
    EXPECT_LT(lowest, center.y - 4.9f);  // it hung head down

    for (const float rate : {30.f, 50.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        begin("underPlanet", rate);  // from the ground a jump is enough to fall up
        EXPECT_GT(body().up().y, 0.99f);
        tap(Space);
        expectStanding();
        EXPECT_LT(body().up().y, -0.99f);
        EXPECT_NEAR(distance(body().position(), center), 5, 0.05f);
    }
}

TEST_F(course, overAWallsEdgeOneComesOntoItsTopAndSoftlyDownAgain) {
    for (const float rate : {60.f, 144.f})
        for (const bool runs : {false, true})
            for (const bool letsGo : {false, true}) {
                SCOPED_TRACE(toText(rate) + (runs ? " runs" : " walks") + (letsGo ? " and lets go past the edge" : ""));
                begin("wallWalk", rate);
                if (runs) hands.press(LeftShift);
                hands.press(W);
                for (int i = 0; i < 360 && !(letsGo && gone().y > 12); ++i) play(0.02f);
                hands.release(W), hands.release(LeftShift);
                play(1);
                expectStanding();
                EXPECT_NEAR(body().position().y, 12, 0.05f);
                EXPECT_GT(body().up().y, 0.99f);
            }
    begin("wallWalk");
    hold({W}, 3);
    tap(H);
    play(3);
    expectStanding();
    EXPECT_NEAR(body().position().y, 0, 0.02f);
    EXPECT_EQ(player().healthManager->healthAmount, 100);
    EXPECT_FALSE(player().isHeld(playerController::held::fallDamage));
}

TEST_F(course, onAWallEverybodyStandsUpright) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        begin("wallWalk", rate);
        const vector3 wallsUp = vector3::forward;
        hold({W}, 3);
        play(1);
        EXPECT_LT(angleBetween(body().up(), wallsUp), 0.2f);

        begin("wallWalk", rate);  // the same for who comes flying and wanted to choose his way
        hands.press(W);
        hold({LeftShift}, 0.35f);
        tap(Space);
        play(0.1f);
        tap(F);
        hands.release(W);
        play(3);
        EXPECT_LT(angleBetween(body().up(), wallsUp), 0.2f);
        EXPECT_FALSE(player().gravityManager->cursor->isActive());
        const vector3 from = body().position();
        float high = 0;
        hands.press(Space);
        for (int i = 0; i < rate; ++i) play(1 / rate), high = std::max(high, distance(from, body().position()));
        hands.release(Space);
        EXPECT_GT(high, 1.5f);
    }
}

TEST_F(course, inARoomWithoutGravityOneFloats) {
    begin("weightlessRoom");
    hold({W}, 1.1f);
    play(2);
    EXPECT_FALSE(player().playerOnGround);
    const vector3 place = gone();
    EXPECT_GT(place.y, 0.5f);
    play(1);
    EXPECT_LT(distance(place, gone()), 0.3f);
    hands.moveMouse({300, 200});  // the view leans as it likes …
    play(0.5f);
    EXPECT_GT(angleBetween(rig().object().transform.up(), vector3::up), 3);
    player().inputSetChangeZeroGravityMovementSpeeState(true);
    body().setPosition(body().position() - vector3{9, 0, 0});
    play(1.5f);  // … but outside its horizon is level again
    EXPECT_LT(angleBetween(rig().object().transform.up(), vector3::up), 0.1f);
    expectStanding();
    EXPECT_NEAR(gone().y, 0, 0.02f);
    EXPECT_FALSE(player().isMovementSpeedIncreased());
}

TEST_F(course, floatingOnePushesOffToWhatIsAheadAndTurnsUprightAgain) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        begin("weightlessRoom", rate);
        hold({W}, 1.1f);
        play(2);
        hands.moveMouse({300, 200});
        play(0.6f);  // the body still leans other than the view
        gravitySystem& gravity = *player().gravityManager;
        gravity.inputAdjustToSurfaceOnZeroGravity();
        EXPECT_TRUE(gravity.isTeleportInProcess());
        const vector3 wallsUp = gravity.getCurrentRotatingNormal();
        play(1.5f);
        EXPECT_FALSE(gravity.isTeleportInProcess());
        EXPECT_TRUE(player().canMove);
        EXPECT_LT(angleBetween(body().up(), wallsUp), 1);
        gravity.inputResetRotationOnZeroGravity();
        play(1.5f);
        EXPECT_LT(angleBetween(body().up(), vector3::up), 1);
    }
}

TEST_F(course, floatingOnePushesOffAlsoBeforeHeHasLeantAndToTheFloor) {
    for (const bool looksDown : {false, true}) {
        begin("weightlessRoom");
        hold({W}, 1.1f);
        play(1);
        if (looksDown) hands.moveMouse({0, -400}), play(2.5f);
        EXPECT_EQ(body().up() == vector3::up, !looksDown);
        player().gravityManager->inputAdjustToSurfaceOnZeroGravity();
        play(1.5f);
        EXPECT_LT(angleBetween(body().up(), looksDown ? vector3::up : vector3::forward), 1);
    }
}

/// Whatever somebody does to the keys, the character stays in the world, and comes to rest on something when he lets go.
TEST_F(course, survivesAnything) {
    constexpr keyCode keys[] = {W, W, W, A, S, D, Space, Space, LeftShift, C, Q, F, H, V, G, Mouse0, Mouse1};
    for (unsigned seed = 1; seed <= 6; ++seed) {
        SCOPED_TRACE(seed);
        const float rates[] = {30, 50, 60, 144};
        begin(seed % 2 ? "planet" : "stairs", rates[seed % 4]);
        seedRandom(seed);
        player().fallDamageEnabled = false;  // some of its leaps are deadly
        for (int i = 0; i < 150; ++i) {
            hands.moveMouse({randomFloat(-300, 300), randomFloat(-60, 60)});
            const keyCode one = keys[randomIntBelow(0, 14)], other = keys[randomIntBelow(0, 14)];
            hold({other, one}, randomFloat(0.02f, 0.8f));
            const vector3 place = body().position();
            ASSERT_TRUE(isFinite(place));
            ASSERT_TRUE(place.x > -91 && place.x < 41 && std::fabs(place.z) < 41 && place.y > -0.3f && place.y < 80)
                    << seed << " " << i << ": " << place.x << " " << place.y << " " << place.z;
        }
        for (int i = 0; i < 5; ++i) tap(H), play(2);  // the way down from the sky is long
        const bool hangs = body().object().get<climbLedgeSystem>()->climbingLedge;
        if (hangs || player().zeroGravityModeOn || player().swimModeActive)
            continue;                                                     // on an edge, in water and without gravity nobody stands
        body().object().get<playerStatesManager>()->letGoOfEverything();  // he may steer something from afar
        bool rests = false;                                               // now or soon: others walk about there, and push him
        for (int i = 0; i < 5 && !rests; ++i) {
            const auto on = player().currentSurfaceBelowPlayer;  // a lift, perhaps
            const auto place = [&] { return on ? on->transform.pointToLocal(body().position()) : body().position(); };
            const vector3 before = place();
            play(1);
            rests = player().playerOnGround && distance(before, place()) < 0.005f;
        }
        EXPECT_TRUE(rests) << seed;
        const vector3 fromPlanet = body().position() - world().find("yard/course/planet")->transform.position();
        const bool isOnPlanet = length(fromPlanet) < 5.3f;  // where up is away from its middle
        EXPECT_LT(angleBetween(body().up(), isOnPlanet ? fromPlanet : vector3::up), 8) << seed;
    }
}

TEST_F(course, whoAsksInTimeRollsAsHeLands) {
    begin("tower");
    hold({S}, 1.4f);  // backwards over the edge
    const auto rolls = [this] { return player().animator->isInState("Roll"); };
    for (int i = 0; i < 300 && body().position().y > 2; ++i) play(0.02f);
    tap(C);
    bool rolled = false;
    for (int i = 0; i < 30; ++i) play(0.02f), rolled |= rolls();
    EXPECT_TRUE(rolled);
    play(1);
    EXPECT_FALSE(rolls());
    expectStanding();
}

TEST_F(course, withoutGravityOneDriftsOnInEitherView) {
    for (const bool firstPerson : {false, true}) {
        beginOnPlain();
        if (firstPerson) rig().changeCameraToThirdOrFirstView();
        player().gravityManager->setZeroGravityModeOnState(true);
        play(1);
        for (transform* t : {&body(), &rig().object().transform}) t->move({0, 10, 0});
        play(1);
        player().setPlayerVelocityToZero();
        player().addExternalForce({5, 0, 0});
        const float before = body().position().x;
        play(0.5f);
        EXPECT_GT(body().position().x - before, 1) << (firstPerson ? "first" : "third") << " person";
    }
}

TEST_F(course, aLeapAskedForAsHeLandsDoesNotWaitForTheNextEdge) {
    beginOnPlain();
    for (int late = 0; late < 8; ++late) {
        tap(Space);
        frames(22 + late);
        tap(Space);
        while (!player().playerOnGround) frames(1);
        EXPECT_FALSE(player().doubleJump) << late;
        play(1.5f);
    }
}
