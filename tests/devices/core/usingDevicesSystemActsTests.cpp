#include "tests/camera/viewTest.h"
#include "character/actions/playerActionSystem.h"
#include "devices/core/usingDevicesSystem.h"

/// The stalls of the playground where the key begins an act, one after the other.
using actPlaces = viewTest;

TEST_F(actPlaces, theKeyDoesWhatTheChosenPlaceOffers) {
    const struct {
        const char *stall, *place, *act;
        float turned = 0;
    } cases[] = {{"bench", "sit", "Sit Down", 180}, {"lever", "pull", "Pull Lever"}, {"vault", "there", "Vault"},
            {"vault", "back", "Vault", 180}, {"door", "there", "Push Door"}, {"door", "back", "Push Door", 180}};

    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.stall) + " " + c.place);
        makePlayer(R"({ "template": "playground/acts/)" + std::string(c.stall) + R"(", "localPosition": [0, )"
                + (std::string(c.stall) == "vault" ? "0.425" : "0") + ", 20] }, ");
        const auto acts = body().object().get<playerActionSystem>();
        const auto devices = body().object().get<usingDevicesSystem>();
        const auto place = world().find(std::string(c.stall) + "/" + c.place);
        hands.tap(keyCode::E);
        play(0.1f);
        EXPECT_FALSE(acts->actionActive);  // nothing is near
        const vector3 there =
                place->transform.pointToWorld(place->transform.object().name == "sit" ? vector3{0, 0, 0.9f} : vector3{0, 0, -0.9f});
        body().setPose({there.x, body().position().y, there.z}, rotation::fromEuler(0, c.turned, 0));
        play(0.2f);
        EXPECT_EQ(devices->objectToUse, place);
        hands.tap(keyCode::E);
        play(0.2f);
        EXPECT_TRUE(acts->actionActive && acts->currentActionName == c.act) << acts->currentActionName;
        play(4);
        if (std::string(c.stall) == "bench") {
            EXPECT_TRUE(acts->actionActive);
            EXPECT_EQ(devices->objectToUse, place);
            hands.tap(keyCode::E);
            play(3);
        }
        EXPECT_FALSE(acts->actionActive);
        world().clear(true);
    }
}

TEST_F(actPlaces, ofTwoSideBySideTheNearerOneIsDone) {
    makePlayer(
            R"({ "name": "left", "template": "playground/acts/lever", "localPosition": [-0.4, 0, 1.2] }, { "name": "right", "template": "playground/acts/lever", "localPosition": [0.4, 0, 1.2] }, )");
    const auto acts = body().object().get<playerActionSystem>();
    for (const float x : {-0.35f, 0.05f, -0.35f}) {
        body().setPosition({x, body().position().y, 0.3f});
        play(0.2f);
        hands.tap(keyCode::E);
        play(0.2f);
        ASSERT_TRUE(acts->actionActive);
        EXPECT_EQ(acts->currentActionSystem->object().parent()->name, x < 0 ? "left" : "right");
        play(3);
    }
}
