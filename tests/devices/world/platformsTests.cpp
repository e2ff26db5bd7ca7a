#include "devices/world/fallingPlatform.h"
#include "character/locomotion/playerController.h"
#include "devices/world/oneWayPlatformSystem.h"
#include "devices/world/openStructure.h"
#include "devices/world/rotatingPlatform.h"
#include "devices/world/solarSystem.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collider.h"
#include "tests/support/playerScene.h"

/// Small platforms and other things of the world that act by themselves.
class platformsTests : public playerScene {
protected:
    void stand(vector3 place, float time) {
        body->transform.setPosition(place);
        seconds(time);
    }
};

TEST_F(platformsTests, oneFallsUnderWhoStandsOnItAndComesBack) {
    atAllRates([&] {
        makePlayer();
        const auto plate = build(R"({ "name": "plate", "localPosition": [0, 3, 20], "boxCollider": { "size": [3, 0.3, 3] }, "rigidBody": { "isKinematic": true, "mass": 50 },
            "fallingPlatform": { "movementSpeed": 5, "fallInTime": true, "fallDelay": 1, "timeToBackInPosition": 1 } })");
        const auto height = [&] { return plate->transform.position().y; };
        stand({0, 3.17f, 20}, 0.6f);
        stand({0, 0.05f, 0}, 1);
        EXPECT_EQ(height(), 3);                          // it remembers how long
        stand({0, 3.17f, 20}, 0.25f);
        EXPECT_EQ(height(), 3);
        seconds(0.5f);
        EXPECT_LT(height(), 2.9f);
        stand({0, 0.05f, 0}, 1);
        EXPECT_LT(height(), 0.4f);
        seconds(3);
        EXPECT_EQ(height(), 3);
        EXPECT_LT(angleBetween(plate->transform.rotation(), rotation()), 0.01f);
    });
}

TEST_F(platformsTests, oneTurnsByStepsAboutItsOwnAxis) {
    atAllRates([&] {
        const auto plate = build(R"({ "localRotation": [0, 0, 90], "rotatingPlatform": { "rotationSpeed": 2, "rotationDelay": 1, "rotationAmount": 90, "rotationAxis": [0, 1, 0] } })");
        const auto turned = [&] { return signedAngle(vector3::forward, plate->transform.forward(), vector3::left); };
        seconds(1);
        EXPECT_NEAR(turned(), 45, 3);
        seconds(1.5f);
        EXPECT_NEAR(turned(), 90, 0.01f);
        seconds(1);
        EXPECT_NEAR(turned(), 112.5f, 3);
        plate->setActive(false);
        plate->setActive(true);
        EXPECT_NEAR(turned(), 180, 0.01f);
        seconds(1);
        EXPECT_NEAR(turned(), -135, 3);
    });
}

TEST_F(platformsTests, oneLetsPeopleUpAndOnRequestDown) {
    atAllRates([&] {
        makePlayer("character", R"({ "name": "shelf", "localPosition": [0, 1.5, 20], "boxCollider": { "isTrigger": true, "size": [5, 4.4, 5], "center": [0, 0.8, 0] },
            "oneWayPlatformSystem": { "platformCollider": "solid", "platformTransform": ".", "tagToCheck": ["Player"], "ignoreCollisionOnTop": true, "ignoreCollisionOnBottom": true },
            "children": [ { "name": "solid", "localPosition": [0, -0.1, 0], "boxCollider": { "size": [5, 0.2, 5] } } ] },
            { "name": "other", "template": "characterBody", "tag": "Player", "localPosition": [1.5, 1.55, 21], "playerController": { "usedByAI": true } })");
        const auto other = world().find("other");
        const auto height = [&] { return body->transform.position().y; };
        stand({0, 0.05f, 20}, 0.5f);
        EXPECT_NEAR(height(), 0, 0.05f);
        body->get<playerController>()->useJumpPlatform(vector3::up * 9, forceMode::velocityChange);
        seconds(2.5f);
        EXPECT_NEAR(height(), 1.5f, 0.05f);              // through it, and on top
        hold({keyCode::S}, 0.12f);
        seconds(0.2f);
        EXPECT_LT(height(), 1.35f);                      // he falls, not sinks
        seconds(1);
        EXPECT_NEAR(height(), 0, 0.05f);
        EXPECT_NEAR(other->transform.position().y, 1.5f, 0.05f);
        stand({0, 0.05f, 0}, 0.3f);
        EXPECT_FALSE(body->get<playerController>()->checkOnGroundStatePaused);
    });
}

TEST_F(platformsTests, wallsFadeAwayAndComeBack) {
    atAllRates([&] {
        const auto wall = build(R"({ "name": "wall", "meshRenderer": { "mesh": "box 1 1 1" }, "boxCollider": {}, "openStructure": { "objectsToFade": ["."], "transparent": "transparent", "normalShader": "standard" } })");
        const auto fades = wall->get<openStructure>();
        const auto alpha = [&] { return wall->get<renderer>()->ownMaterial()->mainColor().a; };
        fades->changeStructureState();
        seconds(1);
        EXPECT_NEAR(alpha(), 0.5f, 0.03f);
        EXPECT_TRUE(wall->get<collider>()->isEnabled());
        seconds(1.1f);
        EXPECT_NEAR(alpha(), 0, 0.02f);
        EXPECT_FALSE(wall->get<collider>()->isEnabled() || fades->activate);
        fades->changeStructureState();
        seconds(1);
        EXPECT_NEAR(alpha(), 0.5f, 0.03f);
        seconds(1.1f);
        EXPECT_EQ(alpha(), 1);
        EXPECT_TRUE(wall->get<collider>()->isEnabled());
    });
}

TEST_F(platformsTests, planetsFartherOutAreSlower) {
    atAllRates([&] {
        const auto all = build(R"({ "name": "sky", "solarSystem": { "sun": "sun", "speed": 30, "useDistance": true }, "children": [ { "name": "sun", "tag": "moving" },
            { "name": "near", "tag": "moving", "localPosition": [0, 0, 10] }, { "name": "far", "tag": "moving", "localPosition": [0, 0, 40] }, { "name": "star", "localPosition": [0, 0, 50] } ] })");
        seconds(1);
        const auto angle = [&](const char* name) { return signedAngle(vector3::forward, all->transform.find(name)->position(), vector3::up); };
        EXPECT_NEAR(angle("near"), 60, 2);
        EXPECT_NEAR(angle("far"), 15, 0.6f);
        EXPECT_EQ(angle("star"), 0);
    });
}
