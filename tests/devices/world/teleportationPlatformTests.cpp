#include "devices/world/teleportationPlatform.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"

class teleportTests : public playerScene {
protected:
    void make(const std::string& here = "", const std::string& there = "") {
        const auto one = [](const std::string& name, int z, const std::string& other, const std::string& settings) {
            return R"({ "name": ")" + name + R"(", "localPosition": [0, 0, )" + std::to_string(z)
                    + R"(], "witness": {}, "boxCollider": { "isTrigger": true, "size": [2, 2, 2], "center": [0, 1, 0] }, "teleportationPlatform": { "platformToMove": "scene:)"
                    + other
                    + R"(", "useButtonToActivate": true, "callEventOnTeleport": true, "eventOnTeleport": [ { "call": "hear", "with": "sent" } ], "objectRotationTransform": "facing")"
                    + settings + R"( }, "children": [ { "name": "facing", "localRotation": [0, 90, 0] } ] })";
        };
        build("[ " + one("here", 10, "there", here) + ", " + one("there", 40, "here", there) + " ]");
        from = world().find("here")->get<teleportationPlatform>();
        seconds(0.1f);
    }

    ref<teleportationPlatform> from;
};

TEST_F(teleportTests, sendsWhoIsOnItThereAndBack) {
    makePlayer();
    make("", R"(, "setObjectRotation": true)");
    from->activateDevice();  // nobody is on it
    body->transform.setPosition({0, 0.05f, 10});
    seconds(0.3f);
    from->setTeleportEnabledState(false);
    from->activateDevice();
    EXPECT_NEAR(body->transform.position().z, 10, 0.1f);
    from->setTeleportEnabledState(true);
    from->activateDevice();
    seconds(0.3f);
    EXPECT_LT(distance(body->transform.position(), {0, 0, 40}), 0.1f);
    EXPECT_NEAR(angleBetween(body->transform.forward(), vector3::right), 0, 2);
    EXPECT_FALSE(from->objectInside);
    from->platformToMoveManager->activateDevice();
    seconds(0.3f);
    EXPECT_NEAR(body->transform.position().z, 10, 0.1f);
    from->activateDevice();
    EXPECT_EQ(from->object().get<witness>()->take(), "sent");  // the first time only
}

TEST_F(teleportTests, whoLiesOrGetsUpArrivesOnHisFeet) {
    makePlayer();
    const auto fall = body->get<ragdollActivator>();
    const auto isLying = [&] { return fall->playerState == ragdollActivator::healthState::fallen; };
    for (const bool getsUp : {false, true}) {
        gameManager::teleport(body, {}, {});
        fall->pushCharacter({0, 0, 3});
        while (isLying() && (getsUp || fall->currentState != ragdollActivator::ragdollState::ragdolled)) frames(1);
        frames(10);
        ASSERT_TRUE(!fall->canMove && isLying() != getsUp);
        gameManager::prepareTeleport(body);
        gameManager::teleport(body, {0, 0, 40}, {});
        seconds(0.3f);
        EXPECT_TRUE(fall->canMove);
        EXPECT_NEAR(body->transform.position().z, 40, 0.1f);
    }
}

TEST_F(teleportTests, thingsArriveOnTheGroundAndTheNextOneFollows) {
    makePlayer();
    make();
    const auto crate = build(R"({ "name": "crate", "localPosition": [0, 0.5, 10], "boxCollider": {}, "rigidBody": {} })");
    seconds(0.2f);
    body->transform.setPosition({0.8f, 0.05f, 10.7f});
    seconds(0.2f);
    from->activateDevice();
    seconds(0.5f);
    EXPECT_LT(distance(crate->transform.position(), {0, 0.5f, 40}), 0.05f);
    from->activateDevice();
    seconds(0.2f);
    EXPECT_GT(body->transform.position().z, 35);
}

TEST_F(teleportTests, sendsWhoUsesItNotWhoCameFirst) {
    makePlayer();
    make();
    const auto crate = build(
            R"({ "name": "crate", "localPosition": [0.6, 0.2, 10], "localScale": [0.3, 0.3, 0.3], "boxCollider": {}, "rigidBody": {} })");
    seconds(0.3f);
    body->transform.setPosition({-0.4f, 0.05f, 10});
    seconds(0.3f);
    ASSERT_EQ(from->objectInside, crate);
    body->get<usingDevicesSystem>()->useCurrentDevice(&from->object());
    seconds(0.3f);
    EXPECT_NEAR(body->transform.position().z, 40, 0.1f);
    EXPECT_NEAR(crate->transform.position().z, 10, 0.1f);
}

TEST_F(teleportTests, arrivesOnWallsAndCeilingsThatHaveTheirOwnGravity) {
    struct {
        const char* what;
        const char* place;
        const char* turn;
        const char* pull;
        vector3 up;
    } const cases[] = {{"wall", "[9.5, 8, 40]", "[0, 0, 90]", "[1, 0, 0]", vector3::left},
            {"ceiling", "[0, 19.5, 40]", "[0, 0, 180]", "[0, 1, 0]", vector3::down}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makePlayer("character",
                R"({ "name": "wall", "localPosition": [10, 10, 40], "boxCollider": { "size": [1, 20, 30] } }, { "name": "ceiling", "localPosition": [0, 20, 40], "boxCollider": { "size": [18, 1, 30] } },
            { "name": "here", "localPosition": [0, 0, 10], "boxCollider": { "isTrigger": true, "size": [2, 2, 2], "center": [0, 1, 0] }, "teleportationPlatform": { "platformToMove": "scene:there", "useButtonToActivate": true } },
            { "name": "there", "localPosition": )"
                        + std::string(c.place) + R"(, "localRotation": )" + c.turn
                        + R"(, "boxCollider": { "isTrigger": true, "size": [2, 2, 2], "center": [0, 1, 0] },
              "setGravity": { "useWithPlayer": true, "useCustomGravityDirection": true, "customGravityDirection": )"
                        + c.pull + R"( }, "teleportationPlatform": { "setGravityDirection": true, "setGravityManager": "." } })");
        body->transform.setPosition({0, 0.05f, 10}), seconds(0.5f);
        world().find("here")->get<teleportationPlatform>()->activateDevice();
        seconds(3);
        EXPECT_LT(distance(body->transform.position(), world().find("there")->transform.position()), 1.5f);
        EXPECT_LT(angleBetween(body->transform.up(), c.up), 1);
        world().clear(true);
    }
}

TEST_F(teleportTests, sendsAVehicleWithItsDriver) {
    for (const char* kind : {"car", "ball"}) {
        makePlayer("character", std::string(R"({ "name": "it", "template": "vehicles/)") + kind + R"(", "localPosition": [2.2, 0.8, 0] })");
        make();
        body->transform.setPosition({0.8f, 0.05f, 0});
        seconds(1), tap(keyCode::E), seconds(2);
        ASSERT_TRUE(body->get<playerController>()->isPlayerDriving());
        const auto vehicle = world().find("it/body");
        from->platformToMoveManager->sendObject(vehicle), seconds(1);
        EXPECT_LT(distance(vehicle->transform.position(), {0, 0, 40}), 1.5f);
        EXPECT_LT(distance(body->transform.position(), vehicle->transform.position()), 1.5f) << kind;
        world().clear(true);
    }
}

TEST_F(teleportTests, letsGoOfWhatKeepsHim) {
    struct {
        const char* thing;
        const char* place;
    } const cases[] = {{"devices/keypad", "[0, 1.4, 1.2]"}, {"playground/acts/bench", "[0, 0, -0.8]"}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.thing);
        makePlayer("character", std::string(R"({ "template": ")") + c.thing + R"(", "localPosition": )" + c.place + " }");
        make();
        seconds(0.5f), tap(keyCode::E), seconds(3);
        const auto mind = body->get<playerController>();
        ASSERT_TRUE(mind->isUsingDevice() || mind->isActionActive());
        from->platformToMoveManager->sendObject(body), seconds(1);
        EXPECT_FALSE(mind->isUsingDevice() || mind->isActionActive());
        hold({keyCode::W}, 0.5f);
        EXPECT_GT(distance(body->transform.position(), {0, 0, 40}), 0.5f);
        world().clear(true);
    }
}

TEST_F(teleportTests, sendsWhoLies) {
    makePlayer();
    make();
    body->get<health>()->sedateCharacter(2);
    seconds(1);
    from->platformToMoveManager->sendObject(body);
    seconds(5);
    EXPECT_LT(distance(body->transform.position(), {0, 0, 40}), 0.5f) << "he got up where he had lain";
}
