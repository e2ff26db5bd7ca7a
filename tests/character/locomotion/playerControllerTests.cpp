#include "tests/character/testCharacter.h"
#include "character/locomotion/stairAdherenceSystem.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class locomotion : public characterScene {
protected:
    ref<witness> hearFalls() {  ///< A "-" for each that counts.
        const auto falls = character->object().add<witness>();
        character->fallDamageEnabled = character->callEventOnFallDamage = true;
        character->eventOnFallDamage.bind(falls, "hearNothing");
        return falls;
    }
};

TEST_F(locomotion, standsStillOnTheFloor) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({0, 0.5f, 0});
    seconds(1);
    EXPECT_TRUE(character->isPlayerOnGround());
    const vector3 before = position();
    EXPECT_NEAR(before.y, 0, 0.03);
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.005);
}

TEST_F(locomotion, walksWhereItIsTold) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(0.5f);
    walk({0, 0, 1}, 2);
    EXPECT_NEAR(position().z, 8, 0.8);  // four metres a second
    EXPECT_NEAR(position().y, 0, 0.03);
    seconds(0.5f);
    const vector3 stopped = position();
    seconds(0.5f);
    EXPECT_LT(distance(stopped, position()), 0.01);
}

TEST_F(locomotion, jumpsAndLands) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(1);
    character->activateJump();
    float highest = 0;
    for (int i = 0; i < 100; ++i) frames(1), highest = std::max(highest, position().y);
    EXPECT_GT(highest, 1);
    EXPECT_LT(highest, 6);
    EXPECT_TRUE(character->isPlayerOnGround());
    EXPECT_NEAR(position().y, 0, 0.03);
}

TEST_F(locomotion, climbsStairs) {
    for (const char* stairs : {"plain", "without values of their own"}) {
        makeBox({0, -0.5f, 0}, {50, 1, 50});
        for (int i = 0; i < 8; ++i) {
            const auto step = makeBox({0, 0.22f * i, 4 + 0.4f * i}, {4, 0.44f, 0.4f});
            if (stairs != std::string("plain")) step->add<stairAdherenceSystem>()->modifyStairsValuesOnPlayer = false;
        }
        makeCharacter();
        character->checkForStairAdherenceSystem = true;
        seconds(0.5f);
        walk({0, 0, 1}, 1.7f);
        EXPECT_GT(position().y, 1) << stairs;
        world().clear(true);
    }
}

TEST_F(locomotion, anyProbeFindsTheGroundThroughAZone) {
    for (const char* probe : {"ray", "sphere", "capsule"}) {
        SCOPED_TRACE(probe);
        atAllRates([&] {
            makeBox({0, -0.5f, 0}, {50, 1, 50});
            makeBox({0, 0.05f, 5}, {20, 0.1f, 3})->get<boxCollider>()->setTrigger(true);
            makeCharacter({0, 0.5f, 0});
            character->useSphereRaycastForGroundDetection = probe == std::string("sphere");
            character->useCaspsuleCastForGroundDetection = probe == std::string("capsule");
            seconds(0.5f);
            EXPECT_NEAR(character->distanceToGround, 0, 0.02f);
            int inAir = 0;
            for (int i = 0; i < 20; ++i) walk({0, 0, 1}, 0.1f), inAir += !character->playerOnGround;
            EXPECT_EQ(inAir, 0);
            EXPECT_NEAR(position().z, 8, 0.8f);
            EXPECT_NEAR(position().y, 0, 0.03f);
        });
    }
}

TEST_F(locomotion, followsASlopeUpAndDown) {
    playAt(50);
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeBox({0, 0, 6}, {4, 0.4f, 12}, {-20, 0, 0});
    makeCharacter({0, 0, 3});
    seconds(0.5f);
    const auto height = [&] {
        return std::max(0.f, (position().z - 6) * std::tan(20 * degreesToRadians) + 0.2f / std::cos(20 * degreesToRadians));
    };
    for (vector3 way : {vector3{0, 0, 1}, vector3{0, 0, -1}}) {
        for (int i = 0; i < 75; ++i) {
            walk(way, step);
            EXPECT_NEAR(position().y, height(), 0.2) << position().z;
            EXPECT_TRUE(character->isPlayerOnGround());
        }
        const vector3 before = position();
        seconds(1);
        EXPECT_LT(distance(before, position()), 0.05);  // it does not slide away
    }
}

TEST_F(locomotion, crouchesAndStandsUpOnlyWhereThereIsRoom) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(0.5f);
    character->crouch();
    EXPECT_TRUE(character->isCrouching());
    EXPECT_NEAR(character->currentHeight, 1, 0.001);
    auto ceiling = makeBox({0, 1.5f, 0}, {3, 0.4f, 3});
    character->crouch();
    EXPECT_TRUE(character->isCrouching());
    world().destroyNow(ceiling);
    character->crouch();
    EXPECT_FALSE(character->isCrouching());
    EXPECT_NEAR(character->currentHeight, 1.8, 0.001);
}

TEST_F(locomotion, jumpsAgainAndDashesInTheAir) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    character->enabledDoubleJump = true;
    character->usedByAI = false;  // its inputs are honoured
    seconds(0.5f);
    character->inputJump();
    seconds(0.1f);
    character->inputJump();  // too soon
    frames(1);
    EXPECT_EQ(character->jumpsAmount, 0);
    seconds(0.3f);
    character->inputJump();
    frames(1);
    EXPECT_EQ(character->jumpsAmount, 1);
    EXPECT_GT(character->currentVelocity.y, 11);
    seconds(0.4f);
    character->inputJump();  // no third one
    frames(1);
    EXPECT_EQ(character->jumpsAmount, 1);

    character->airDashEnabled = character->useDashLimit = character->pauseGravityForce = true;
    character->dashLimit = 1;
    character->gravityForcePausedTime = 0.2f;
    character->maxVelocityChange = 0.5f;
    const float fall = character->currentVelocity.y;
    character->inputAirDash();
    seconds(0.1f);
    EXPECT_GT(character->currentVelocity.z, 10);
    EXPECT_NEAR(character->currentVelocity.y, fall, 0.5f);  // for a moment nothing pulls it down
    seconds(0.6f);
    EXPECT_LT(character->currentVelocity.y, fall - 3);
    const float ahead = character->currentVelocity.z;
    character->inputAirDash();  // one only
    frames(2);
    EXPECT_LE(character->currentVelocity.z, ahead);
    seconds(3);
    EXPECT_TRUE(character->isPlayerOnGround());
    EXPECT_EQ(character->jumpsAmount, 0);
}

TEST_F(locomotion, hardFallsAreReported) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({0, 15, 0});
    const auto falls = hearFalls();
    character->minPlayerVelocityToApplyDamageFirstPerson = 15;
    seconds(3);
    EXPECT_EQ(falls->heard, "-");
    character->activateJump();
    seconds(2);
    EXPECT_EQ(falls->heard, "-");
    character->setCheckFallStatePausedState(true);
    character->object().transform.setPosition({0, 15, 0});
    seconds(3);
    EXPECT_EQ(falls->heard, "-");
}

TEST_F(locomotion, whoHasNotFallenFarTakesNoHarm) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {50, 1, 50});
        seconds(10);
        makeCharacter({0, 9, 0});  // made in the air, a second above the ground
        const auto falls = hearFalls();
        character->minTimeOnAirToUseEvent = 4;
        seconds(3);
        EXPECT_TRUE(character->playerOnGround);
        EXPECT_EQ(falls->heard, "");

        character->minTimeOnAirToUseEvent = 0;
        character->object().transform.setPosition({0, 200, 0});
        seconds(3);
        character->setPlayerVelocityToZero();  // saved from an abyss and put on the ground
        character->object().transform.setPosition({});
        seconds(1);
        EXPECT_TRUE(character->playerOnGround);
        EXPECT_EQ(falls->heard, "");
    });
}

TEST_F(locomotion, aMarkShowsWhereAFallWillEnd) {
    makeBox({0, -0.5f, 0}, {20, 1, 20});
    makeCharacter({0, 12, 0});
    const auto mark = build(R"({ "name": "mark" })");
    character->landMark = &mark->transform;
    character->setUseLandMarkState(true);
    seconds(0.3f);
    EXPECT_TRUE(mark->isActive());
    EXPECT_NEAR(mark->transform.position().y, 0.08f, 0.001f);
    character->setUseLandMarkState(false);
    seconds(0.1f);
    EXPECT_FALSE(mark->isActive());
}

TEST_F(locomotion, findsAWayOutOfWhateverItStartsIn) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeBox({0, 0.5f, 0}, {2, 1, 2});
    makeCharacter({0.7f, 0.2f, 0});
    seconds(1);
    EXPECT_TRUE(character->isPlayerOnGround());
    const vector3 before = position();
    EXPECT_TRUE(before.y > 0.95f || before.x > 1.25f) << before.x << " " << before.y;
    EXPECT_GT(before.y, -0.05f);
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.005f);
}

TEST_F(locomotion, doesNotStumbleOverCracks) {
    makeBox({0, -0.5f, 0}, {4, 1, 2});
    makeBox({0, -0.5f, 2.1f}, {4, 1, 2});
    for (float side : {-1.05f, 1.05f}) makeBox({side, -0.5f, 5.1f}, {2, 1, 4});  // the last one lies along his way
    makeCharacter();
    seconds(0.3f);
    for (int i = 0; position().z < 5 && i < 200; ++i) {
        walk({0, 0, 1}, 0.02f);
        EXPECT_TRUE(character->isPlayerOnGround()) << position().z;
    }
    EXPECT_GT(position().z, 4.9f);
}

TEST_F(locomotion, standsInAGapThatIsTooNarrowAndJumpsOut) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    for (float side : {-1.2f, 1.2f}) makeBox({side, 1, 0}, {2, 2, 4});
    makeCharacter({0, 3, 0});
    seconds(2);
    EXPECT_TRUE(character->isPlayerOnGround());
    EXPECT_NEAR(position().y, 1.92f, 0.08f);
    const vector3 before = position();
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.01f);
    character->activateJump();
    walk({1, 0, 0}, 0.12f);
    seconds(2);
    EXPECT_NEAR(position().y, 2, 0.05f);
    EXPECT_GT(position().x, 0.3f);
}

TEST_F(locomotion, charactersStopEachOther) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    const auto other = makeCharacter({0.1f, 0, 3});
    makeCharacter();
    seconds(0.5f);
    walk({0, 0, 1}, 1);
    const vector3 between = other->object().transform.position() - position();
    EXPECT_GT(length(between), 0.58f);
    EXPECT_NEAR(position().y, 0, 0.05f);
    EXPECT_NEAR(other->object().transform.position().y, 0, 0.05f);

    other->object().transform.setPosition(position() + vector3{0, 3, 0});  // one falls on the other's head
    seconds(3);
    EXPECT_GT(distance(other->object().transform.position(), position()), 0.58f);
    EXPECT_GT(position().y, -0.05f);
}

TEST_F(locomotion, noMarkWaitsForWhoDoesNotLand) {
    for (const bool destroyed : {false, true}) {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "localScale": [50, 1, 50], "boxCollider": {} },
            { "name": "body", "localPosition": [0, 20, 0], "capsuleCollider": { "height": 1.8, "radius": 0.3 }, "rigidBody": {}, "playerController": { "useLandMark": true, "landMark": "mark" }, "children": [ { "name": "mark" } ] } ])");
        const auto mark = world().find("body/mark"), body = world().find("body");
        frames(10);
        EXPECT_TRUE(mark->isActiveInScene());
        if (destroyed) world().destroy(body);
        else body->setActive(false);
        frames(2);
        EXPECT_FALSE(mark && mark->isActiveInScene()) << destroyed;
        world().clear();
    }
}

TEST_F(locomotion, aDashLeavesGravityOffForWhoSwitchedItOff) {
    makeCharacter({0, 30, 0});
    seconds(0.6f);
    character->setGravityForcePuase(true);
    character->airDashEnabled = character->pauseGravityForce = true;
    character->gravityForcePausedTime = 0.2f;
    character->doAirDash();
    seconds(0.5f);
    EXPECT_TRUE(character->isGravityForcePaused());
}

using settings = playerScene;

TEST_F(settings, doOnlyWhatTheySay) {
    using enum keyCode;
    constexpr float any = 1000;
    std::string steps;
    for (int i = 0; i < 5; ++i)
        steps += R"({ "boxCollider": { "size": [4, 0.7, )" + toText(20 - 1.2f * i) + R"(] }, "localPosition": [0, )" + toText(0.35f * i)
                + ", " + toText(14 + 0.6f * i) + "] }, ";

    struct way {
        const char* name;
        std::string controller, around;
        std::vector<std::pair<std::vector<keyCode>, float>> keys;
        float leastWay, mostHeight, mostTurn;
    };

    const way ways[] = {{"is quick in first person", R"("noAnimatorMovementSpeedMultiplier": 1.1)", "",
                                {{{V}, 0.5f}, {{Space}, 0.1f}, {{}, 1}}, -1, 1.8f, any},
            {"keeps its direction", R"("ignoreCameraDirectionOnMovement": true)", "", {{{W}, 1}}, 3, any, any},
            {"falls slowly", R"("slowDownGravityMultiplier": 0.2)", "", {{{Space}, 1}}, -1, 2.5f, any},
            {"turns back quickly, not aside", R"("checkQuickMovementTurn180DegreesOnRun": true)", "", {{{W}, 2.5f}, {{D}, 1}}, 9, any, 100},
            {"climbs steps as high as it can", "", steps, {{{W}, 4}}, 10, any, any},
            {"ducks by himself", R"("useAutoCrouch": true)", R"({ "boxCollider": { "size": [6, 1.1, 4] }, "localPosition": [0, 1.75, 6] })",
                    {{{W}, 5}}, 8.5f, any, any}};
    for (const way& w : ways) {
        SCOPED_TRACE(w.name);
        world().clear(true);
        makePlayer("character", w.around, R"("children": [ { "name": "body", "playerController": { )" + w.controller + " } } ]");
        seconds(1);
        float highest = 0, turned = 0;
        for (const auto& [keys, time] : w.keys) {
            for (const keyCode k : keys) hands.press(k);
            for (int i = 0; i < time / step; ++i) {
                frames(1);
                highest = std::max(highest, body->transform.position().y);
                turned = std::max(turned, angleBetween(vector3::forward, body->transform.forward()));
            }
            for (const keyCode k : keys) hands.release(k);
        }
        EXPECT_GT(body->transform.position().z, w.leastWay);
        EXPECT_LT(highest, w.mostHeight);
        EXPECT_LT(turned, w.mostTurn);
    }
}
