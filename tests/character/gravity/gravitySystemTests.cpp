#include "tests/character/testCharacter.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "tests/support/puppet.h"

class anyFloor : public characterScene {
protected:
    gravitySystem& gravity() { return *character->gravityManager; }

    float jumpHeight() {
        const float from = position().y;
        float most = from;
        character->activateJump();
        for (int i = 0; i < 200; ++i) frames(1), most = std::max(most, position().y);
        return most - from;
    }
};

TEST_F(anyFloor, aWallBecomesTheFloor) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeBox({5, 5, 0}, {1, 50, 50});
    makeCharacter({3, 0, 0});
    seconds(0.5f);
    gravity().changeGravityDirectionDirectly({-1, 0, 0}, false);
    EXPECT_TRUE(gravity().isCharacterRotatingToSurface());
    seconds(2);
    EXPECT_FALSE(gravity().isCharacterRotatingToSurface());
    EXPECT_EQ(character->object().transform.up(), (vector3{-1, 0, 0}));
    EXPECT_NEAR(position().x, 4.5, 0.05);
    EXPECT_TRUE(character->isPlayerOnGround());
    walk({0, 0, 1}, 1);
    EXPECT_NEAR(position().z, 4, 0.6);
    EXPECT_NEAR(position().x, 4.5, 0.05);
}

TEST_F(anyFloor, whoTurnsTowardAWallCanStillChangeHisMind) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({3, 0, 0});
    gravity().gravityPowerEnabled = true;
    seconds(0.5f);
    gravity().changeGravityDirectionDirectly({-1, 0, 0}, false);
    seconds(0.1f);
    EXPECT_TRUE(gravity().isCharacterRotatingToSurface());
    gravity().inputSetGravityPowerState(false);
    seconds(2);
    EXPECT_EQ(character->object().transform.up(), vector3::up);
    EXPECT_TRUE(character->isPlayerOnGround());
}

TEST_F(anyFloor, aSmallPlanetIsWalkedAround) {
    auto planet = world().create("planet");
    planet->setTag("sphere");
    planet->transform.setLocalScale({10, 10, 10});
    planet->add<sphereCollider>();  // five metres in radius
    makeCharacter({0, 5, 0});
    gravity().circumnavigateCurrentSurfaceActive = true;
    seconds(0.5f);
    EXPECT_TRUE(character->isPlayerOnGround());
    float lowest = 5;
    for (int i = 0; i < 500; ++i) {
        walk(character->object().transform.forward(), step);
        lowest = std::min(lowest, position().y);
        ASSERT_NEAR(length(position()), 5, 0.4) << i;
        ASSERT_LT(angleBetween(character->object().transform.up(), position()), 25) << i;
    }
    EXPECT_LT(lowest, -4);  // it was on the far side
}

TEST_F(anyFloor, aMovingPlatformCarriesAndItsEndSetsFree) {
    for (const bool destroyed : {true, false}) {
        SCOPED_TRACE(destroyed);
        makeBox({0, -0.5f, 0}, {50, 1, 50});
        auto platform = makeBox({0, 2, 0}, {4, 0.4f, 4});
        platform->setTag("moving");
        makeCharacter({0.5f, 2.2f, 0});
        gravity().checkSurfaceBelowOnRegularState = true;
        seconds(0.5f);
        for (int i = 0; i < 100; ++i) {
            platform->transform.move({0.04f, 0, 0});
            frames(1);
        }
        EXPECT_NEAR(position().x, 4.5, 0.1);
        EXPECT_NEAR(position().y, 2.2, 0.05);
        gravity().changeGravityDirectionDirectly(vector3::left, false);
        frames(5);  // in the middle of a turn, too
        if (destroyed) world().destroy(platform);
        else platform->setActive(false);
        frames(2);
        ASSERT_TRUE(character);
        EXPECT_TRUE(character->object().isActiveInScene());
        seconds(1);
        gravity().deactivateGravityPower();
        seconds(3);
        EXPECT_NEAR(position().y, 0, 0.05);
        world().clear(true);
    }
}

TEST_F(anyFloor, aStretchedPlatformStretchesNobody) {
    makeBox({0, 2, 0}, {9, 0.2f, 3})->setTag("moving");
    makeCharacter({0, 2.1f, 0});
    gravity().checkSurfaceBelowOnRegularState = true;
    seconds(0.3f);
    const transform& body = character->object().transform;
    character->object().transform.turn({0, 45, 0});
    gravity().playerCameraSceneObject->transform.turn({0, 45, 0});
    seconds(0.3f);
    for (const char* when : {"riding", "later"}) {
        const transform::worldPose& pose = body.pose();
        EXPECT_NEAR(angleBetween(pose.xAxis, pose.zAxis), 90, 1) << when;
        EXPECT_NEAR(length(pose.zAxis), 1, 0.01f) << when;
        gravity().removeParent();
    }
}

TEST_F(anyFloor, whoLeavesARockingBoatStandsUpright) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    const auto boat = build(
            R"({ "tag": "moving", "localPosition": [0, 0.4, 0], "boxCollider": { "size": [4, 0.4, 4] }, "rigidBody": { "isKinematic": true } })");
    makeCharacter({0, 0.6f, 0});
    gravity().checkSurfaceBelowOnRegularState = true;
    seconds(0.3f);
    for (int i = 0; i < 50; ++i) boat->transform.turn({0, 0, 0.3f}), frames(1);
    walk({0, 0, 1}, 1.5f);
    seconds(1);
    EXPECT_FALSE(gravity().fatherDetected);
    EXPECT_LT(angleBetween(character->object().transform.up(), vector3::up), 1);
}

TEST_F(anyFloor, aPlatformCarriesWhoComesBackToIt) {
    const auto platform = build(
            R"({ "tag": "moving", "localPosition": [0, 1, 0], "boxCollider": { "size": [4, 0.4, 4] }, "rigidBody": { "isKinematic": true } })");
    makeBox({0, 1, 6}, {4, 0.4f, 8});
    makeCharacter({0, 1.2f, 0});
    gravity().checkSurfaceBelowOnRegularState = true;
    seconds(0.3f);
    walk({0, 0, 1}, 1);
    EXPECT_GT(position().z, 2);
    walk({0, 0, -1}, 1);
    seconds(0.5f);
    const float before = position().x;
    for (int i = 0; i < 50; ++i) platform->transform.move({-0.04f, 0, 0}), frames(1);
    EXPECT_NEAR(position().x, before - 2, 0.05f);
}

TEST_F(anyFloor, whoBelongsToAGroupGoesWithIt) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    const auto group = world().create("group");
    makeCharacter();
    seconds(0.1f);
    character->object().transform.setParent(&group->transform);
    world().destroy(group);
    frames(2);
    EXPECT_FALSE(character);
}

/// Whatever ends a turn before its time leaves somebody who stands.
TEST_F(anyFloor, turnsCanBeCutShort) {
    atAllRates([&] {
        for (const char* by : {"a sleep", "a sleep on the way to a wall", "a hard stop", "a hard stop in flight"}) {
            SCOPED_TRACE(by);
            makeBox({0, -0.5f, 0}, {50, 1, 50});
            makeBox({-3.5f, 5, 0}, {1, 50, 50});
            makeCharacter({-1, 0, 0});
            gravity().pivotCameraTransform = gravity().gravityCenter;
            seconds(0.5f);
            const std::string_view how = by;
            if (how == "a sleep on the way to a wall") gravity().teleportPlayer({-2.4f, 3, 0}, 5, vector3::right, 2);
            else gravity().changeGravityDirectionDirectly(vector3::right, false);
            seconds(0.2f);
            const vector3 up = how == "a sleep" ? vector3::right : vector3::up;
            if (how.starts_with("a sleep")) {
                character->object().setActive(false);
                frames(2);
                character->object().setActive(true);
            } else {
                if (how == "a hard stop in flight") {
                    seconds(1);
                    gravity().activateGravityPower();
                    seconds(1);
                }
                gravity().stopGravityPower();
            }
            seconds(2);
            EXPECT_LT(angleBetween(character->object().transform.up(), up), 1);
            EXPECT_EQ(gravity().currentNormal, up);
            EXPECT_TRUE(character->playerOnGround);
            EXPECT_TRUE(character->canMove);
            world().clear(true);
        }
    });
}

TEST_F(anyFloor, theSpeedBeforeATurnComesBackAfterThatTurnOnly) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(0.5f);
    character->mainRigidbody->setVelocity({8, 0, 0});
    gravity().changeGravityDirectionDirectly(vector3::down, true);
    seconds(0.1f);
    gravity().teleportPlayer({0, 3, 0}, 10, vector3::up, 4);
    seconds(3);
    gravity().changeGravityDirectionDirectly(vector3::down, false);
    seconds(0.6f);  // it is over
    const float before = position().x;
    seconds(1);
    EXPECT_NEAR(position().x, before, 0.5f);
}

TEST_F(anyFloor, whatMovesCarriesAtAnyFrameRate) {
    for (const char* tag : {"moving", "Untagged"})
        for (const callbackKind when : {callbackKind::frame, callbackKind::step})
            atAllRates([&] {
                SCOPED_TRACE(std::string(tag) + (when == callbackKind::frame ? " in frames" : " in steps"));
                const auto lift = makeBox({0, 2, 0}, {8, 0.4f, 8});
                lift->setTag(tag);
                lift->add<rigidBody>()->setKinematic(true);
                makeCharacter({0.5f, 2.2f, 0});
                gravity().checkSurfaceBelowOnRegularState = true;
                seconds(0.5f);
                lift->add<puppet>()->at(when, [&] { lift->transform.move(vector3{2, 1, 0} * frameTime()); });
                seconds(0.5f);
                const auto place = [&] { return position() - lift->transform.position(); };
                const vector3 before = place();
                EXPECT_NEAR(distance(before, {0.5f, 0.2f, 0}), 0, 0.03f);
                for (int i = 0; i < 100; ++i) {
                    frames(1);
                    ASSERT_LT(distance(place(), before), 0.01f) << i;
                }
                walk({0, 0, 1}, 0.5f);
                EXPECT_GT(place().z, 1);
                EXPECT_NEAR(place().x, before.x, 0.05f);
                EXPECT_NEAR(place().y, before.y, 0.03f);
            });
}

TEST_F(anyFloor, withoutGravityOneFloats) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter({0, 3, 0});
    gravity().setZeroGravityModeOnState(true);
    frames(5);
    mainBodyAtRest();
    const vector3 before = position();
    seconds(1);
    EXPECT_LT(distance(before, position()), 0.1);
    gravity().setZeroGravityModeOnState(false);
    seconds(2);
    EXPECT_NEAR(position().y, 0, 0.05);
}

TEST_F(anyFloor, floatingCanAlwaysBeEnded) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    gravity().canActivateFreeFloatingMode = true;
    gravity().setfreeFloatingModeOnState(true);
    gravity().setCanActivateFreeFloatingModeState(false);
    gravity().changeFreeFloatingModeOnState();
    EXPECT_FALSE(gravity().freeFloatingModeOn);
    gravity().changeFreeFloatingModeOnState();
    EXPECT_FALSE(gravity().freeFloatingModeOn);
}

TEST_F(anyFloor, whoHearsThatGravityIsBackMayChangeIt) {
    makeCharacter();
    frames(2);
    gravity().setZeroGravityModeOnState(true);
    character->object().transform.turn({90, 0, 0});
    frames(2);
    gravity().useEventsOnZeroGravityModeStateChange = true;
    gravity().eventOnZeroGravityModeStateDisabled.bindWithArgument(&gravity(), "setNormal", vector3::right);
    gravity().setZeroGravityModeOnState(false);
    seconds(2);
    EXPECT_EQ(gravity().currentNormal, vector3::right);
}

TEST_F(anyFloor, aLighterWeightOutlastsALanding) {
    makeBox({0, -0.5f, 0}, {50, 1, 50});
    makeCharacter();
    seconds(1);
    const float regular = jumpHeight();
    character->setGravityMultiplierValue(false, 0.5f);
    for (const char* jump : {"first", "second"}) EXPECT_GT(jumpHeight(), 2 * regular) << jump;
}

TEST_F(anyFloor, oneCrouchesByItselfUnderABeam) {
    for (const vector3 up : {vector3::up, vector3::left}) {
        const vector3 across = vector3::one - vector3{std::abs(up.x), std::abs(up.y), 0};
        makeBox(up * -0.5f, across * 49 + vector3::one);
        // a beam, 1.2 metres above it
        makeBox(up * 1.7f + vector3{0, 0, 4}, vector3{5, 5, 1} - vector3{std::abs(up.x), std::abs(up.y), 0} * 4);
        makeCharacter(up * 0.1f);
        frames(1);
        gravity().setNormal(up);
        const auto eye = world().create("eye", &character->object());
        eye->transform.setLocalPosition({0, 0.8f, 0});
        character->autoCrouchRayPosition = &eye->transform;
        character->secondRaycastOffset = {0, 0.7f, 0};
        character->useAutoCrouch = true;
        seconds(0.5f);
        walk({0, 0, 1}, 2);
        EXPECT_GT(position().z, 4.5f) << "up is " << up.x << " " << up.y;
        world().clear(true);
    }
}

TEST_F(anyFloor, whatShowsItsWayGoesWithIt) {
    for (const char* how : {"switched off", "destroyed", "led by the game"}) {
        SCOPED_TRACE(how);
        makeBox({0, -0.5f, 0}, {50, 1, 50});
        makeCharacter({0, 12, 0});
        const auto mark = build(R"({ "name": "where a fall ends" })"),
                   dot = build(R"({ "name": "where a flight leads", "active": false })");
        character->landMark = &mark->transform;
        character->setUseLandMarkState(true);
        gravity().cursor = dot;
        gravity().pivotCameraTransform = gravity().gravityCenter;
        character->mainCameraTransform =
                &build(R"({ "name": "eye", "localPosition": [0, 12, 0], "localRotation": [90, 0, 0] })")->transform;
        seconds(0.2f);
        gravity().activateGravityPower();  // in the air it hovers
        seconds(0.2f);
        ASSERT_TRUE(mark->isActive() && dot->isActive());
        const bool led = how == std::string("led by the game");
        if (led) gravity().setUsedByAIState(true);
        else if (how == std::string("destroyed")) world().destroy(&character->object());
        else character->object().setActive(false);
        frames(2);
        EXPECT_FALSE(dot->isActive());
        if (!led) EXPECT_FALSE(mark && mark->isActive());
        world().clear(true);
    }
}

TEST_F(anyFloor, aHardStopLeavesTheModelUpright) {
    makeCharacter({0, 30, 0});
    gravity().pivotCameraTransform = gravity().gravityCenter;
    seconds(0.2f);
    gravity().changeOnTrigger(vector3::right, vector3::forward);
    seconds(0.1f);
    gravity().stopGravityPower();
    seconds(0.5f);
    EXPECT_LT(angleBetween(gravity().gravityCenter->up(), character->object().transform.up()), 1);
}

/// The power ends, too, as he runs out of a zone in a curve: he ran on sideways.
TEST_F(anyFloor, whoTurnsAsThePowerEndsFacesWhereHeGoes) {
    makeCharacter({});
    seconds(0.2f);
    gravity().gravityPowerActive = true;
    gravity().deactivateGravityPower();
    character->playerCameraSceneObject->transform.setRotation(rotation::fromEuler(0, 90, 0));
    seconds(0.5f);
    EXPECT_LT(angleBetween(gravity().gravityCenter->forward(), character->object().transform.forward()), 1);
    EXPECT_GT(character->object().transform.forward().x, 0.9f);
}
