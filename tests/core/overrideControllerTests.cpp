#include "core/overrideController.h"
#include "core/overrideElementControlSystem.h"
#include "damage/health.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"

/// A crate that a player steers from afar.
class steeredCrate : public viewTest {
protected:
    void takeCrate() {
        makePlayer(
                R"({ "name": "crate", "localPosition": [0, 0.4, 6], "boxCollider": { "size": [0.8, 0.8, 0.8] }, "rigidBody": { "mass": 12 }, "objectToOverrideSystem": {} }, )");
        const auto control = body().object().get<overrideElementControlSystem>();
        control->overrideElementControl(world().find("crate"));
        play(2);
        ASSERT_TRUE(control->usingOverride);
        carrier = control->currentCharacter->get<rigidBody>();
    }

    ref<rigidBody> carrier;
};

TEST_F(steeredCrate, isSteeredInTheAirAsWellInSlowMotion) {
    float usual = 0;
    for (const float scale : {1.f, 0.2f}) {
        takeCrate();
        carrier->object().transform.setPosition({0, 60, 6});
        slowDown(scale);
        hands.press(keyCode::W);
        play(1 / scale);  // a second of the game
        hands.release(keyCode::W);
        if (scale == 1) usual = carrier->velocity().z;
        EXPECT_NEAR(carrier->velocity().z, usual, 0.1f * usual);
        slowDown(1);
        world().clear(true);
    }
}

/// However many parts of its victim it touches.
TEST_F(steeredCrate, hurtsOnceWithEachBlow) {
    float lost = 0;
    for (const char* parts : {R"({ "boxCollider": {}, "characterDamageReceiver": {} })",
                 R"({ "localPosition": [0.5, 0, 0], "boxCollider": {}, "characterDamageReceiver": {} }, { "localPosition": [-0.5, 0, 0], "boxCollider": {}, "characterDamageReceiver": {} })"}) {
        takeCrate();
        const auto foe =
                build(R"({ "localPosition": [0, 0.5, 9], "health": { "checkDamageReceiverOnChildrenTransform": true }, "children": [ )"
                        + std::string(parts) + " ] }")
                        ->get<health>();
        play(0.1f);
        carrier->setVelocity({0, 0, 10});
        play(0.5f);
        if (lost == 0) lost = 100 - foe->healthAmount;
        EXPECT_GT(lost, 10);
        EXPECT_NEAR(100 - foe->healthAmount, lost, 2);
        world().clear(true);
    }
}
