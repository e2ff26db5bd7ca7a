#include "devices/world/railMechanism.h"
#include "melee/grab/grabObjects.h"
#include "tests/support/playerScene.h"

/// A carriage at the origin on a rail along x: it stops at 2 m, and its end is at 4 m.
class rails : public testScene {
protected:
    railMechanism& make(const std::string& more = "") {
        build(R"([ { "name": "cart", "tag": "box", "railMechanism": { "stopPosition": "scene:stop", "finalPosition": "scene:end", "positionToMoveOnFinal": "scene:beyond", "initialPositionTransform": "scene:begin",
              "positionToMoveOnStop": "scene:rest", "eventOnMechanismStopped": [ { "on": "scene:note", "call": "setTag", "with": "stopped" } ], "eventOnMechanismConnected": [ { "on": "scene:note", "call": "setTag", "with": "connected" } ] )"
                + more + R"( } },
            { "name": "begin" }, { "name": "stop", "localPosition": [2, 0, 0] }, { "name": "rest", "localPosition": [2.3, 0, 0] }, { "name": "end", "localPosition": [4, 0, 0] }, { "name": "beyond", "localPosition": [4.5, 0, 0] },
            { "name": "note" }, { "name": "follower", "localPosition": [1, 2, 0] } ])");
        frames(1);
        return *world().first<railMechanism>();
    }

    /// As somebody does it who holds on to it.
    void push(railMechanism& cart, float to, float speed = 1) {
        cart.setUsingRailState(true);
        transform& its = cart.object().transform;
        while (cart.usingRail && !cart.activated && its.position().x < to) {
            its.setPosition({std::min(its.position().x + speed * frameTime(), to), 0, 0});
            frames(1);
            if (note() != before) break;
        }
        before = note();
        cart.setUsingRailState(false);
    }

    std::string note() const { return world().find("note")->tag(); }

    std::string before = "Untagged";
};

TEST_F(rails, itRestsAtItsStopAndEngagesAtItsEndAtAnySpeed) {
    atAllRates([&] {
        before = "Untagged";
        railMechanism& cart = make();
        push(cart, 10, 6);
        EXPECT_EQ(note(), "stopped");
        seconds(1);
        EXPECT_NEAR(cart.object().transform.position().x, 2.3f, 0.011f);
        cart.setMechanismCanBeEngagedState(false);
        world().find("note")->setTag(before = "Untagged");
        push(cart, 10, 6);
        EXPECT_EQ(note(), "stopped") << "it may not engage";
        EXPECT_FALSE(cart.activated);
        cart.setMechanismCanBeEngagedState(true);
        seconds(2);
        push(cart, 10, 6);
        EXPECT_EQ(note(), "connected");
        EXPECT_TRUE(cart.activated);
        EXPECT_EQ(cart.object().tag(), "Untagged");
    });
}

TEST_F(rails, whatFollowsItGoesAsFarAndWhatIsLetGoComesBack) {
    railMechanism& cart = make(
            R"(, "resetToInitialPositionOndrop": true, "resetToInitialPositionSpeed": 1, "moveObjectsWhileRailIsMoving": true, "objectsToMoveList": ["scene:follower"])");
    push(cart, 1.5f);
    EXPECT_EQ(world().find("follower")->transform.localPosition(), vector3(1, 2, 1.5f));
    const auto secondsHome = [&] {
        float time = 0;
        for (; cart.object().transform.position().x > 0.01f && time < 9; time += step) frames(1);
        return time;
    };
    const float usual = secondsHome();
    push(cart, 1.5f);
    cart.setReducedVelocity(0.5f);
    EXPECT_NEAR(secondsHome(), 2 * usual, 0.1f);
    push(cart, 1.5f);
    cart.setNormalVelocity();
    seconds(0.3f);
    cart.setUsingRailState(true);
    const vector3 held = cart.object().transform.position();
    seconds(1);
    EXPECT_EQ(cart.object().transform.position(), held) << "taken hold of on its way";
}

TEST_F(rails, itEngagesByItselfAlsoWhenItsRoomWasOffMeanwhile) {
    railMechanism& cart = make();
    cart.engageRailAutomatically();
    seconds(0.5f);
    cart.object().setActive(false);
    seconds(1);
    EXPECT_FALSE(cart.activated);
    cart.object().setActive(true);
    seconds(3);
    EXPECT_TRUE(cart.activated);
    EXPECT_NEAR(cart.object().transform.position().x, 4, 0.011f);
}

class railsInHands : public playerScene {};

TEST_F(railsInHands, theHandsAreFreeWhenItHasArrived) {
    makePlayer();
    build(R"([ { "name": "cart", "tag": "box", "localPosition": [0, 1.2, 3], "localRotation": [0, 90, 0], "boxCollider": {}, "railMechanism": { "finalPosition": "scene:end" } }, { "name": "end", "localPosition": [0.5, 1.2, 3] } ])");
    frames(1);
    const auto hold = body->get<grabObjects>();
    const auto cart = world().find("cart");
    hold->grabCurrenObject(cart);
    ASSERT_TRUE(cart->get<railMechanism>()->usingRail);
    cart->transform.setPosition({0.48f, 1.2f, 3});
    frames(2);
    EXPECT_TRUE(cart->get<railMechanism>()->activated);
    EXPECT_FALSE(hold->isGrabbedObject());
    EXPECT_EQ(cart->tag(), "Untagged") << "nobody takes it again";
}

TEST_F(railsInHands, aStopWithoutAPlaceOfRestHoldsItOnlyOnce) {
    makePlayer();
    build(R"([ { "name": "stop", "localPosition": [0.5, 1.2, 3] }, { "name": "end", "localPosition": [3, 1.2, 3] },
        { "name": "cart", "tag": "box", "localPosition": [0, 1.2, 3], "localRotation": [0, 90, 0], "boxCollider": {}, "railMechanism": { "stopPosition": "scene:stop", "finalPosition": "scene:end" } } ])");
    const auto cart = world().find("cart");
    const auto hold = body->get<grabObjects>();
    hold->grabCurrenObject(cart);
    cart->transform.setPosition({0.5f, 1.2f, 3}), frames(2);
    ASSERT_FALSE(hold->isGrabbedObject());
    hold->grabCurrenObject(cart), frames(5);
    EXPECT_TRUE(hold->isGrabbedObject());
}
