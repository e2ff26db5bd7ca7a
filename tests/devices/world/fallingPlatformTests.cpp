#include "devices/world/fallingPlatform.h"
#include "tests/support/playerScene.h"

class fallingPlatformTests : public playerScene {
protected:
    void stand(vector3 place, float time) {
        body->transform.setPosition(place);
        seconds(time);
    }
};

TEST_F(fallingPlatformTests, fallsUnderWhoStandsOnItAndComesBack) {
    atAllRates([&] {
        makePlayer();
        const auto plate = build(
                R"({ "name": "plate", "localPosition": [0, 3, 20], "boxCollider": { "size": [3, 0.3, 3] }, "rigidBody": { "isKinematic": true, "mass": 50 },
            "fallingPlatform": { "movementSpeed": 5, "fallInTime": true, "fallDelay": 1, "timeToBackInPosition": 1 } })");
        const auto height = [&] { return plate->transform.position().y; };
        stand({0, 3.17f, 20}, 0.6f);
        stand({0, 0.05f, 0}, 1);
        EXPECT_EQ(height(), 3);  // it remembers how long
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

TEST_F(fallingPlatformTests, remembersATouchAsItIsTold) {
    struct {
        const char* settings;
        bool falls;
    } const cases[] = {{R"("fallInTime": true, "fallDelay": 0.5)", false},
            {R"("fallInTime": true, "fallDelay": 0.5, "keepFallCheckOnFirstContact": true)", true}, {R"("fallInTouch": true)", true}};

    for (const auto& c : cases) {
        makePlayer();
        const auto plate = build(
                R"({ "localPosition": [0, 3, 20], "boxCollider": { "size": [3, 0.3, 3] }, "rigidBody": { "isKinematic": true }, "fallingPlatform": { "timeToBackInPosition": 9, )"
                + std::string(c.settings) + " } }");
        stand({0, 3.17f, 20}, 0.2f);
        stand({0, 0.05f, 0}, 1.5f);
        EXPECT_EQ(plate->transform.position().y < 1, c.falls) << c.settings;
        world().clear(true);
    }
}

TEST_F(fallingPlatformTests, staysWhileOneStandsBesideIt) {
    makePlayer("character", R"({ "name": "quay", "localPosition": [0, 1, 20], "boxCollider": { "size": [9, 2, 9] } })");
    const auto plank = build(
            R"({ "localPosition": [0, 1.95, 20], "localRotation": [0, 45, 0], "boxCollider": { "size": [0.5, 0.1, 6] }, "rigidBody": { "isKinematic": true }, "fallingPlatform": { "fallInTouch": true, "timeToBackInPosition": 9 } })");
    stand({1.2f, 2.02f, 19}, 0.5f);
    EXPECT_FALSE(plank->get<fallingPlatform>()->platformFallen);
    stand({1, 2.02f, 21}, 0.5f);
    EXPECT_TRUE(plank->get<fallingPlatform>()->platformFallen);
}

TEST_F(fallingPlatformTests, fallsAndComesBackWhateverIsBelow) {
    for (const bool overGround : {true, false}) {
        SCOPED_TRACE(overGround ? "over ground, and back at once" : "over an abyss");
        build(std::string(
                      R"([ { "name": "plate", "localPosition": [0, 3, 0], "boxCollider": { "size": [3, 0.3, 3] }, "rigidBody": { "isKinematic": true }, "fallingPlatform": { "movementSpeed": 10, "fallInTouch": true, "timeToBackInPosition": )")
                + (overGround ? "0" : "3") + R"( } },
            { "name": "foot", "tag": "Player", "localPosition": [0, 3.3, 0], "boxCollider": { "size": [0.3, 0.3, 0.3] } } ])");
        if (overGround) build(R"({ "localPosition": [0, -0.5, 0], "boxCollider": { "size": [9, 1, 9] } })");
        const transform& plate = world().find("plate")->transform;
        frames(3);
        world().destroy(world().find("foot"));
        float lowest = 3;
        for (int i = 0; i < 1000; ++i) frames(1), lowest = std::min(lowest, plate.position().y);
        EXPECT_LT(lowest, 1);
        EXPECT_EQ(plate.position().y, 3);
        world().clear(true);
    }
}
