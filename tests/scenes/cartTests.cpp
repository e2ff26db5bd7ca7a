#include "damage/health.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"

/// The playground's soapbox, pushed and ridden by a player.
class cartPlay : public viewTest {
protected:
    void makePlace() {
        makePlayer(
                R"({ "name": "place", "template": "playground/cart", "localPosition": [-0.2, 0, 13.55], "localRotation": [0, 180, 0] }, )");
        cart = world().find("place/soapbox")->get<rigidBody>();
        play(5);
    }

    vector3 place() const { return cart->object().transform.position(); }

    ref<rigidBody> cart;
};

TEST_F(cartPlay, standsOnTopUntilSomebodyPushesItIntoTheCrates) {
    std::vector<float> ends;
    atAllRates([&] {
        makePlace();
        EXPECT_TRUE(cart->isAsleep());
        const vector3 top = place(), crate = world().find("place/crates/middle")->transform.position();
        body().setPosition({0, 0.8f, 10});
        hands.press(keyCode::W), play(1.5f), hands.release(keyCode::W);
        hands.press(keyCode::S), play(1), hands.release(keyCode::S);  // out of the way
        play(8);
        EXPECT_LT(place().y, top.y - 0.4f);
        EXPECT_GT(distance(world().find("place/crates/middle")->transform.position(), crate), 0.03f);
        EXPECT_TRUE(cart->isAsleep());
        ends.push_back(place().z);
    });
    const auto [least, most] = std::ranges::minmax(ends);
    EXPECT_LT(most - least, 0.3f) << testing::PrintToString(ends);
}

TEST_F(cartPlay, takesAlongWhoeverStandsOnIt) {
    atAllRates([&] {
        makePlace();
        body().setPosition(place() + vector3{0, 0.1f, -0.2f});
        play(1);
        EXPECT_LT(length(cart->velocity()), 0.05f);
        cart->addForce(vector3::forward * 1.5f, forceMode::velocityChange);
        float farthest = 0;
        for (int i = 0; i < 40 && place().z < 15; ++i)
            play(0.1f), farthest = std::max(farthest, length(projectOnPlane(body().position() - place(), vector3::up)));
        EXPECT_GT(place().z, 14.9f);
        EXPECT_LT(farthest, 0.5f);
        play(1);
        EXPECT_GT(body().position().z, 14.5f);
    });
}

/// They end before a gentle slope, and he ran against the last step.
TEST_F(cartPlay, stairsLeadUpToIt) {
    atAllRates([&] {
        makePlace();
        body().setPose({-4.2f, 0.05f, 10.7f}, rotation::about(vector3::up, 90));
        rig->object().transform.setRotation(body().rotation());
        play(0.6f);
        hands.press(keyCode::W), play(1.6f), hands.release(keyCode::W);
        EXPECT_GT(body().position().y, 0.6f);
    });
}

/// He fell off behind it, as if it had stood.
TEST_F(cartPlay, takesAlsoTheDeadAlong) {
    makePlace();
    body().setPosition(place() + vector3{0, 0.1f, -0.2f});
    play(1);
    cart->addForce(vector3::forward * 2.5f, forceMode::velocityChange);
    play(0.5f);
    body().object().get<health>()->killCharacter();
    play(2);
    EXPECT_LT(distance(body().position(), place()), 1);
}
