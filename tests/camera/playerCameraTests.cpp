#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
#include "input/touch/touchJoystick.h"
#include "tests/camera/viewTest.h"

class playerCameraTest : public viewTest {};

constexpr float frameRates[] = {30, 50, 60, 144};

/// The character keeps its place in the picture while it runs, frame after frame, whatever the frame rate.
TEST_F(playerCameraTest, followsWithoutShaking) {
    makePlayer();
    for (const float rate : frameRates) {
        const vector3 from = body().position();
        hands.press(keyCode::W);
        play(1.5f, rate);
        const vector3 place = seen(body().position());
        float jerk = 0;
        for (int i = 0; i < rate; ++i) {
            play(1 / rate, rate);
            jerk = std::max(jerk, distance(seen(body().position()), place));
        }
        EXPECT_LT(jerk, 0.002f) << rate;
        EXPECT_GT(distance(body().position(), from), 4);
        EXPECT_TRUE(isInPicture(head())) << rate;
        hands.release(keyCode::W);
        play(1, rate);
    }
}

/// Stairs lift the body in jerks; the view rises evenly.
TEST_F(playerCameraTest, goesUpstairsEvenly) {
    makePlayer(R"({ "localPosition": [0, 0, 6], "meshRenderer": { "mesh": "stairs 3 2 3.2" }, "meshCollider": {} },
                  { "localPosition": [0, 1, 12.6], "boxCollider": { "size": [6, 2, 10] } }, )");

    struct height {
        float last = 0, speed = 0, jerks = 0;

        void note(float y) {
            jerks += std::fabs(y - last - speed);
            speed = y - last;
            last = y;
        }
    } feet{body().position().y}, view{eye().position().y};

    hands.press(keyCode::W);
    for (int i = 0; i < 140; ++i) {
        play(1 / 60.f, 60);
        feet.note(body().position().y);
        view.note(eye().position().y);
    }
    EXPECT_GT(feet.last, 1.9f);
    EXPECT_LT(view.jerks, feet.jerks * 0.4f);
    EXPECT_NEAR(eye().position().y - body().position().y, 2.3f, 0.1f);
}

TEST_F(playerCameraTest, keepsItsHeightOnALift) {
    atAllRates([&] {
        makePlayer(
                R"({ "name": "lift", "localPosition": [0, -0.1, 0], "rigidBody": { "isKinematic": true }, "boxCollider": { "size": [4, 0.25, 4] } }, )");
        hands.tap(keyCode::V);
        play(1);
        const float height = eye().position().y - body().position().y;
        for (int i = 0; i < 100; ++i) {
            world().find("lift")->transform.move(vector3::up * 0.06f);  // 3 metres a second
            play(0.02f, 50);
        }
        EXPECT_GT(body().position().y, 5);
        EXPECT_NEAR(eye().position().y - body().position().y, height, 0.03f);
    });
}

/// No hand turns the view faster on a faster machine.
TEST_F(playerCameraTest, turnsAsFarAtAnyFrameRate) {
    makePlayer(R"({ "name": "stick", "touchJoystick": {} }, { "name": "game", "gameManager": {} }, )");
    const auto finger = world().find("stick")->get<touchJoystick>();
    rig->playerInput->touchCameraControl = finger;
    rig->playerInput->getInputManager()->mainGameManager = world().find("game")->get<gameManager>();
    hands.connectGamepad();
    play(1.5f);  // until it is noticed

    enum { mouse, gamepad, stickOnScreen, padOnScreen };

    for (const int hand : {mouse, gamepad, stickOnScreen, padOnScreen}) {
        float first = 0;
        world().find("game")->get<gameManager>()->useTouchControls = hand >= stickOnScreen;
        finger->touchPad = hand == padOnScreen;
        play(0.1f);
        for (const float rate : frameRates) {
            const float before = heading();
            const int count = roundToInt(rate / 2);
            if (hand == gamepad) hands.setAxis("Mouse X1", 0.5f);
            for (int i = 0; i < count; ++i) {
                if (hand == mouse) hands.moveMouse({120.f / static_cast<float>(count), 0});
                if (hand >= stickOnScreen) finger->currentAxisValue = {hand == stickOnScreen ? 0.2f : 6.f / static_cast<float>(count), 0};
                play(1 / rate, rate);
            }
            hands.setAxis("Mouse X1", 0);
            finger->currentAxisValue = {};
            play(0.2f, rate);
            const float turned = deltaAngle(before, heading());
            if (rate == frameRates[0]) first = turned;
            EXPECT_GT(std::fabs(turned), 10) << hand << " " << rate;
            EXPECT_NEAR(turned, first, std::fabs(first) * 0.03f) << hand << " " << rate;
        }
    }
}

/// Nor slower while everything else is.
TEST_F(playerCameraTest, aStickTurnsAsFarInSlowMotion) {
    makePlayer();
    hands.connectGamepad();
    play(1.5f);
    float turned[2];
    for (const bool slow : {false, true}) {
        slowDown(slow ? 0.2f : 1);
        const float before = heading();
        hands.setAxis("Mouse X1", 0.5f);
        play(0.5f, 60);
        hands.setAxis("Mouse X1", 0);
        turned[slow] = deltaAngle(before, heading());
    }
    EXPECT_GT(turned[0], 10);
    EXPECT_NEAR(turned[1], turned[0], 1);
}

/// What leads a character looks straight behind it, too: so does a patrol that turns back. The view stays level meanwhile.
TEST_F(playerCameraTest, turnsByItselfWhereverItIsLed) {
    atAllRates([&] {
        makePlayer();
        rig->usedByAI = true;
        for (const vector3 way : {vector3::back, vector3::right, vector3::right * 0.2f}) {
            rig->object().transform.setRotation({});
            rig->lookAngle.y = 10;
            rig->Rotate(way);
            for (int i = 0; i < 20; ++i) {
                play(0.1f);
                EXPECT_LT(std::fabs(rig->lookAngle.y), 10.1f);
            }
            EXPECT_LT(angleBetween(rig->object().transform.forward(), way), 2) << toText(way.x);
        }
    });
}

/// Where the view goes with the character, a look up or down is not held back by it; what a menu interrupts is over.
TEST_F(playerCameraTest, turnsSmoothly) {
    atAllRates([&] {
        makePlayer();
        rig->useSmoothCameraRotation = rig->useSmoothCameraRotationThirdPerson = true;
        const float before = heading();
        hands.moveMouse({750, 0});
        play(0.05f);
        rig->pauseOrPlayCamera(false);
        play(0.5f);
        const float interrupted = heading();
        EXPECT_GT(std::fabs(deltaAngle(before, interrupted)), 5);
        rig->pauseOrPlayCamera(true);
        play(1);
        EXPECT_NEAR(deltaAngle(interrupted, heading()), 0, 0.1f);

        rig->lerpState->lookInPlayerDirection = true;
        rig->lerpState->lookInPlayerDirectionSpeed = 3;
        play(0.5f);
        const float pitch = rig->lookAngle.y;
        for (int i = 0; i < 30; ++i) {
            hands.moveMouse({0, 4});
            play(1 / 60.f, 60);
        }
        play(1);
        EXPECT_NEAR(pitch - rig->lookAngle.y, 30, 1);
    });
}

/// A small room with a pillar: wherever the player goes and looks, the picture shows the room and the character.
TEST_F(playerCameraTest, neverShowsTheInsideOfAWall) {
    makePlayer(R"(
        { "name": "walls", "children": [
          { "localPosition": [-2.1, 1.5, 0], "boxCollider": { "size": [0.2, 3, 8] } }, { "localPosition": [2.1, 1.5, 0], "boxCollider": { "size": [0.2, 3, 8] } },
          { "localPosition": [0, 1.5, -2.1], "boxCollider": { "size": [8, 3, 0.2] } }, { "localPosition": [0, 1.5, 2.1], "boxCollider": { "size": [8, 3, 0.2] } },
          { "localPosition": [0, 2.6, 0], "boxCollider": { "size": [8, 0.2, 8] } }, { "localPosition": [1, 1.5, 1], "boxCollider": { "size": [0.4, 3, 0.4] } } ] }, )");
    rig->mainCamera->viewport.height = 0.375f;  // the upper half of a wide screen: its corners lie farthest out
    int hidden = 0, inside = 0;
    for (int i = 0; i < 900; ++i) {
        if (i % 60 == 0) hands.press(keyCode::W);
        if (i % 60 == 40) hands.release(keyCode::W);
        if (i % 170 == 0) hands.tap(keyCode::C);
        if (i == 500) rig->activateAiming();
        hands.moveMouse({9 * std::sin(static_cast<float>(i) * 0.05f) + 4, 7 * std::sin(static_cast<float>(i) * 0.083f)});
        play(1 / 60.f, 60);
        inside += !isClearOfWalls();
        hidden += !nothingHides(rig->pivotCameraTransform->position());
    }
    EXPECT_EQ(inside, 0);
    EXPECT_EQ(hidden, 0);
    EXPECT_GT(std::fabs(rig->lookAngle.y), 0);
}

/// Whoever fought with his back to a wall saw his own shield, not whom he struck.
TEST_F(playerCameraTest, staysAtHisSideWithAWallBehindHim) {
    makePlayer(R"({ "localPosition": [0, 1.5, -0.5], "boxCollider": { "size": [8, 3, 0.2] } }, )");
    play(1);
    EXPECT_GT(eye().position().x - head().x, 0.35f);
    EXPECT_LT(eye().position().y - rig->pivotCameraTransform->position().y, 0.1f) << "from above one sees neither his hands nor the foe";
    EXPECT_TRUE(isClearOfWalls());
}

TEST_F(playerCameraTest, whoIsSeenFromBeforeHimStaysSoAtAWall) {
    makePlayer(R"({ "localPosition": [0, 1.5, 1.2], "boxCollider": { "size": [8, 3, 0.2] } }, )");
    rig->lerpState->camPositionOffset = {0.4f, 0, 2};
    play(2);
    EXPECT_GT(eye().position().z, head().z + 0.4f);
    EXPECT_TRUE(isClearOfWalls());
}

/// Nor the one that he walks along when the rig stands beside him.
TEST_F(playerCameraTest, mayStandBesideHimAlongAWall) {
    makePlayer(R"({ "localPosition": [0.65, 1.5, 0], "boxCollider": { "size": [0.5, 3, 20] } }, )",
            R"({ "playerCameraStates": { "Third Person": { "pivotParentPositionOffset": [0.5, 0, 0] } } })");
    int inside = 0;
    for (int i = 0; i < 400; ++i) {
        hands.moveMouse({10, 0});
        play(0.02f);
        inside += !isClearOfWalls();
    }
    EXPECT_EQ(inside, 0);
}

/// Beyond a thin wall that is pulled away the camera eases back, and never jumps.
TEST_F(playerCameraTest, standsBeforeAnObstacleAtOnceAndEasesBack) {
    makePlayer();
    const float far = distance(eye().position(), head());
    const auto wall = build(R"({ "name": "wall", "localPosition": [0, 2, -1.5], "boxCollider": { "size": [6, 4, 0.1] } })");
    play(0.02f);
    EXPECT_GT(eye().position().z, -1.5f);
    EXPECT_TRUE(isClearOfWalls());
    wall->setActive(false);
    float last = distance(eye().position(), head());
    for (int i = 0; i < 75; ++i) {
        play(0.02f);
        const float now = distance(eye().position(), head());
        EXPECT_LT(now - last, 0.5f);
        last = now;
    }
    EXPECT_NEAR(last, far, 0.05f);
}

/// Nor do those who fall beside him throw it to the ground.
TEST_F(playerCameraTest, isNotKeptOffBySmallThingsThatFall) {
    makePlayer();
    const float far = distance(eye().position(), head());
    build(R"({ "name": "limb", "localPosition": [0, 1, 0], "boxCollider": { "size": [0.3, 0.3, 0.5] }, "rigidBody": { "useGravity": false } })");
    build(R"({ "name": "sword", "localPosition": [0.2, 1.9, -2], "localRotation": [0, 45, 35], "boxCollider": { "size": [0.94, 0.12, 0.04] }, "rigidBody": { "useGravity": false } })");
    play(0.1f);
    EXPECT_NEAR(distance(eye().position(), head()), far, 0.1f);
    build(R"({ "name": "wall behind it", "localPosition": [0, 2, -2.5], "boxCollider": { "size": [6, 4, 0.1] } })");
    play(0.1f);
    EXPECT_GT(eye().position().z, -2.5f);
}

/// The car that ran over him threw it into his body until it had passed.
TEST_F(playerCameraTest, isNotKeptOffByWhatRunsOverHim) {
    makePlayer();
    body().object().get<ragdollActivator>()->pushCharacterWithoutForce();
    play(1);
    const auto away = [&] { return distance(eye().position(), rig->targetToFollow->position()); };
    const float far = away();
    const auto car =
            build(R"({ "localPosition": [0, 1.3, -1], "boxCollider": { "size": [2, 1, 4] }, "rigidBody": { "useGravity": false } })");
    car->get<rigidBody>()->setVelocity({0, 0, 3});
    play(0.1f);
    EXPECT_GT(away(), far - 0.3f);
}

struct viewCase {
    const char* state;
    float side;
    float nearest, farthest;
};

TEST_F(playerCameraTest, glidesFromStateToState) {
    makePlayer();
    for (const viewCase& c : {viewCase{"Aim Right", -1, 1, 2}, {"Aim Left", 1, 1, 2}, {"Move Away", 0, 6, 8}, {"Third Person", -1, 3, 5}}) {
        rig->setCameraState(c.state);
        vector3 last = eye().position();
        for (int i = 0; i < 150; ++i) {
            play(1 / 60.f, 60);
            EXPECT_LT(distance(eye().position(), last), 0.5f) << c.state;
            last = eye().position();
        }
        const float away = distance(last, head());
        EXPECT_TRUE(away > c.nearest && away < c.farthest) << c.state << " " << away;
        EXPECT_TRUE(isInPicture(head())) << c.state;
        if (c.side != 0) EXPECT_GT((seen(head()).x - 0.5f) * c.side, 0.02f) << c.state;
        EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->initialFovValue) << c.state;
    }
}

/// The body stays in sight until the camera is inside its head, and is there again once it has left.
TEST_F(playerCameraTest, goesToFirstPersonAndBack) {
    makePlayer();
    const ref<sceneObject> flesh = rig->playerControllerManager->characterMeshSceneObject;
    for (const bool first : {true, false}) {
        hands.tap(keyCode::V);
        for (int i = 0; i < 90; ++i) {
            play(1 / 60.f, 60);
            if (distance(eye().position(), rig->pivotCameraTransform->position()) > 1) EXPECT_TRUE(flesh->isActive());
        }
        EXPECT_EQ(flesh->isActive(), !first);
        EXPECT_EQ(rig->isCameraPlacedInFirstPerson(), first);
        EXPECT_EQ(rig->playerControllerManager->firstPersonActive, first);
        EXPECT_NEAR(eye().position().y, 1.66f, first ? 0.06f : 1);
        EXPECT_NEAR(roll(), 0, 0.5f);
    }
}

/// Up is where the character has it: on a wall, on the ceiling, and on the way there.
TEST_F(playerCameraTest, keepsItsSenseOfUp) {
    makePlayer(R"({ "localPosition": [0, 10, 10], "boxCollider": { "size": [20, 20, 1] } }, )");
    for (const vector3 up : {vector3::back, vector3::down, vector3::left, vector3::up}) {
        rig->gravityManager->changeGravityDirectionDirectly(up, false);
        for (int i = 0; i < 100; ++i) {
            play(1 / 60.f, 60);
            EXPECT_LT(std::fabs(roll()), 12) << toText(up.x) << toText(up.y) << toText(up.z) << " " << i;
        }
        EXPECT_LT(std::fabs(roll()), 0.5f);
        EXPECT_GT(dot(body().up(), up), 0.999f);
        EXPECT_TRUE(isInPicture(head()));
        EXPECT_GT(seen(head()).y, seen(body().position()).y);
    }
}

/// Once around a small planet, on foot: the character stands upright in the picture all the way.
TEST_F(playerCameraTest, goesRoundAPlanet) {
    makePlayer();
    build(R"({ "name": "planet", "tag": "sphere", "position": [0, 40, 0], "sphereCollider": { "radius": 12 } })");
    rig->gravityManager->circumnavigateCurrentSurfaceActive = true;
    body().setPosition({0, 52, 0});
    play(1);
    hands.press(keyCode::W);
    float lowest = 52;
    for (int i = 0; i < 1800; ++i) {
        play(1 / 60.f, 60);
        lowest = std::min(lowest, body().position().y);
        ASSERT_LT(std::fabs(roll()), 3) << i;
        ASSERT_TRUE(isInPicture(head()) && isInPicture(body().pointToWorld({0, 0.3f, 0}))) << i;
        ASSERT_TRUE(nothingHides(head())) << i;
    }
    EXPECT_LT(lowest, 30);  // it was on the far side
}

/// Weightless there is no up: the whole character turns with the look, over its head and on.
TEST_F(playerCameraTest, turnsFreelyWhenNothingHasWeight) {
    makePlayer();
    rig->gravityManager->setZeroGravityModeOnState(true);
    body().setPosition({0, 30, 0});
    play(0.5f);
    ASSERT_FALSE(rig->onGround);
    vector3 first;
    for (const float rate : frameRates) {
        const rotation before = eye().rotation();
        const int count = roundToInt(rate);
        for (int i = 0; i < count; ++i) {
            hands.moveMouse({0, 240.f / static_cast<float>(count)});
            play(1 / rate, rate);
        }
        play(1, rate);
        const vector3 turned = inverse(before) * eye().forward();
        if (rate == frameRates[0]) first = turned;
        EXPECT_GT(angleBetween(turned, vector3::forward), 55) << rate;
        EXPECT_LT(angleBetween(turned, first), 5) << rate;
        EXPECT_TRUE(isInPicture(head())) << rate;
    }
}

/// Who ducks under a low roof at a run does not see its inside on the way down.
TEST_F(playerCameraTest, ducksUnderARoof) {
    makePlayer(R"({ "localPosition": [0, 1.45, 4], "boxCollider": { "size": [4, 0.4, 5] } }, )");
    for (const bool first : {true, false}) {
        rig->changeCameraToThirdOrFirstView(first);
        body().setPosition({0, 0, 1});
        play(1);
        hands.tap(keyCode::C);
        hands.press(keyCode::W);
        for (int i = 0; i < 90; ++i) {
            play(1 / 60.f, 60);
            ASSERT_TRUE(isClearOfWalls()) << first << i;
        }
        EXPECT_GT(body().position().z, 2.5f);
        hands.release(keyCode::W);
        body().setPosition({0, 0, -5});
        hands.tap(keyCode::C);
        play(1);
    }
}

/// Also while the look is held, as by who turns a thing in his hands, and around who lies there.
TEST_F(playerCameraTest, keepsOutOfWallsWhoeverHoldsIt) {
    struct {
        const char* what;
        void (*begin)(playerController&);
    } const cases[] = {{"turns a thing", [](playerController& c) { c.hold(playerController::held::look, &c); }},
            {"lies limp", [](playerController& c) { c.object().get<ragdollActivator>()->pushCharacterWithoutForce(); }},
            {"dies", [](playerController& c) { c.object().get<health>()->killByButton(); }}};

    for (const auto& c : cases) {
        makePlayer(R"({ "localPosition": [0, 1.5, -2.1], "boxCollider": { "size": [8, 3, 0.2] } }, )");
        c.begin(*rig->playerControllerManager);
        hands.press(keyCode::S);
        int inside = 0;
        for (int i = 0; i < 100; ++i) {
            play(0.02f);
            inside += !isClearOfWalls();
        }
        EXPECT_EQ(inside, 0) << c.what;
        hands.release(keyCode::S);
        play(0.1f);
        world().clear(true);
    }
}
