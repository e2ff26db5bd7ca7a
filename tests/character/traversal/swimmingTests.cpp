#include "camera/playerCamera.h"
#include "character/traversal/swimSystem.h"
#include "tests/character/playedCourse.h"
using enum keyCode;

/// A player over a pool ten metres deep.
class swimming : public playedCourse {
protected:
    void fallIn(float height = 0.3f, float framesPerSecond = 50) {
        beginOnPlain(framesPerSecond);
        pool = makePool("[0, 110, 0]");
        put({0, 110 + height, 0});
    }
    ref<sceneObject> makePool(const std::string& place) {
        return build(R"({ "template": "pool", "localPosition": )" + place + R"(, "children": [ { "name": "volume", "boxCollider": { "center": [0, -5.65, 0], "size": [40, 8.7, 40] } } ] })");
    }
    void put(vector3 place) { for (transform* t : {&body(), &rig().object().transform}) t->setPosition(place); }
    swimSystem& swim() const { return *body().object().get<swimSystem>(); }
    float depth() const { return 110 - body().position().y; }
    void expectFloating() const {
        EXPECT_TRUE(swim().currentlyOnSurface && player().swimModeActive);
        EXPECT_GT(depth(), 1.4f);
        EXPECT_LT(depth(), 1.7f);
    }
    ref<sceneObject> pool;
};

TEST_F(swimming, whoFallsInComesUpAgainAndFloats) {
    for (const float rate : {30.f, 60.f, 144.f})
        for (const float height : {-1.f, 0.3f, 5.f}) {
            SCOPED_TRACE(toText(rate) + " frames a second, from " + toText(height));
            fallIn(height, rate);
            play(6);
            expectFloating();
            EXPECT_LT(length(player().getRigidbody()->velocity()), 0.1f);
        }
}
TEST_F(swimming, itSwimsAsFastAtAnyFrameRate) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate));
        fallIn(0.3f, rate);
        play(4);
        hold({W}, 1);
        const vector3 before = body().position();
        hold({W}, 2);
        EXPECT_NEAR(distance(before, body().position()), 5.6f, 0.3f);
        hold({W, LeftShift}, 1);
        EXPECT_NEAR(length(player().getRigidbody()->velocity()), 4.76f, 0.3f);
        play(2);
        EXPECT_LT(length(player().getRigidbody()->velocity()), 0.1f);
        expectFloating();
    }
}
TEST_F(swimming, theKeysLeadDownAndUpAgain) {
    fallIn();
    play(4);
    hold({C}, 2);
    EXPECT_TRUE(swim().currentlyDiving);
    EXPECT_GT(depth(), 3.5f);
    const float deepest = depth();
    play(2);
    EXPECT_NEAR(depth(), deepest, 0.5f);
    hold({Space}, 5);
    play(3);
    expectFloating();
}
