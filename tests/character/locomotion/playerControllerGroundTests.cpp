#include "character/locomotion/playerController.h"
#include "character/traversal/flySystem.h"
#include "core/playerSphereModeSystem.h"
#include "platform/animation/animator.h"
#include "platform/scene/layers.h"
#include "tests/support/playerScene.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// Something heavy moves up or down where he is.
class crushed : public playerScene {
protected:
    void makePlate(float height) {
        makePlayer("playgroundPlayer",
                R"({ "name": "plate", "localPosition": [0, )" + std::to_string(height)
                        + R"(, 0], "boxCollider": { "size": [4, 0.2, 4] }, "rigidBody": { "isKinematic": true } })");
        plate = world().find("plate");
    }

    void movePlate(float speed, float time) {
        for (float t = 0; t < time; t += frameTime()) plate->transform.move({0, speed * frameTime(), 0}), frames(1);
    }

    ref<sceneObject> plate;
};

TEST_F(crushed, whoFliesIsLiftedByWhatRisesBelowHim) {
    for (const bool flies : {false, true}) {
        makePlate(0.1f);
        body->transform.setPosition({0, 0.3f, 0});
        seconds(1);
        if (flies) body->getBelow<flySystem>(true)->enableOrDisableFlyingMode(true);
        seconds(0.5f);
        EXPECT_EQ(body->get<playerController>()->flyModeActive, flies);
        movePlate(4, 2);
        EXPECT_GT(body->transform.position().y, plate->transform.position().y) << flies;
        world().clear(true);
    }
}

TEST_F(crushed, nobodyIsPressedThroughTheGround) {
    for (const bool flies : {false, true}) {
        makePlate(6);
        plate->transform.setLocalScale({3, 8, 3});
        seconds(1);
        if (flies) body->getBelow<flySystem>(true)->enableOrDisableFlyingMode(true);
        movePlate(-1, 5.1f);
        seconds(1);
        EXPECT_GT(body->transform.position().y, -0.1f) << flies;
        world().clear(true);
    }
}

using otherLayers = playerScene;  // what fades before the camera, where spawners look for a footing, and people

TEST_F(otherLayers, carryHimLikeAnyGround) {
    for (const std::string layer : {"See Through", "Ground", "Ignore Raycast"}) {
        makePlayer("playgroundPlayer",
                R"({ "name": "roof", "layer": ")" + layer + R"(", "localPosition": [0, 2, 0], "boxCollider": { "size": [4, 0.2, 4] } })");
        body->transform.setPosition({0, 2.5f, 0});
        seconds(1);
        EXPECT_TRUE(body->get<playerController>()->playerOnGround) << layer;
        hands.tap(keyCode::Space);
        seconds(0.3f);
        EXPECT_GT(body->transform.position().y, 2.5f) << layer;
        world().clear(true);
    }
}

TEST_F(otherLayers, areRolledOnAndSteppedOnto) {
    makePlayer("playgroundPlayer", R"({ "name": "glass", "template": "vehicles/ball", "localPosition": [2, 0.8, 0] })");
    world().find("ground")->setLayer(layerIndexNamed("Ground"));
    seconds(1);
    const auto glass = world().find("glass/body")->get<vehicleHUDManager>();
    glass->setCurrentPassenger(body), glass->activateDevice(), seconds(1);
    tap(keyCode::E);
    EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    EXPECT_LT(body->transform.position().y, 0.1f);

    seconds(1);
    const auto rolls = body->get<playerSphereModeSystem>();
    rolls->setSphereModeActiveState(true);
    seconds(1);
    const transform& ball = rolls->currentVehicleInfo->currentVehicleObject->transform;
    const vector3 from = ball.position();
    hold({keyCode::W}, 2);
    EXPECT_GT(distance(ball.position(), from), 5);
}

TEST_F(otherLayers, areRolledOnFromAbove) {
    makePlayer("playgroundPlayer");
    world().find("ground")->setLayer(layerIndexNamed("Ground"));
    body->transform.setPosition({0, 5, 0});
    seconds(0.6f);
    hold({keyCode::C}, 0.6f);
    EXPECT_TRUE(body->get<animator>()->isInState("Roll"));
}

using steepRidge = playerScene;  // nobody can walk up either side

TEST_F(steepRidge, carriesWhoeverStandsAstride) {
    makePlayer("playgroundPlayer",
            R"({ "name": "left", "localPosition": [-0.85, 1, 0], "localRotation": [0, 0, 322], "boxCollider": { "size": [0.08, 2.55, 6] } },
        { "name": "right", "localPosition": [0.85, 1, 0], "localRotation": [0, 0, 38], "boxCollider": { "size": [0.08, 2.55, 6] } })");
    body->transform.setPosition({0, 2.3f, 0});
    seconds(1);
    EXPECT_TRUE(body->get<playerController>()->playerOnGround);
    hands.press(keyCode::W);
    seconds(0.3f);
    EXPECT_TRUE(body->get<playerController>()->playerOnGround);
    EXPECT_GT(body->transform.position().z, 0.3f);
}

/// Whose foes have no way up, and would wait below to be shot.
TEST_F(steepRidge, ofATentCarriesNobody) {
    makePlayer("playgroundPlayer", R"({ "template": "arena/ground/tent" })");
    for (const float aside : {-0.1f, -0.03f, 0.f, 0.01f, 0.05f}) {
        body->transform.setPosition({aside, 2.3f, 0});
        seconds(2.5f);
        EXPECT_LT(body->transform.position().y, 0.1f) << aside;
    }
}
