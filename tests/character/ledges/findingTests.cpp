#include "tests/character/playedCourse.h"
#include "character/traversal/climbLedgeSystem.h"
using enum keyCode;

/// A player who stands a metre before a block, on a wide floor.
class findingLedges : public playedCourse {
protected:
    ref<sceneObject> standBefore(float height, float framesPerSecond = 50) {
        beginOnPlain(framesPerSecond);
        const auto block = build(R"({ "name": "block", "boxCollider": {} })");
        block->transform.setLocalScale({4, height, 2});
        block->transform.setPosition({0, 100 + height / 2, -2});
        return block;
    }
    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }
};

TEST_F(findingLedges, holdsOnToWhatItsHandsReach) {
    struct { float height; bool holds; } const cases[] = {{0.9f, false}, {1.7f, true}, {2.2f, true}, {3.3f, true}, {3.8f, false}, {6, false}};
    for (const float rate : {30.f, 60.f, 144.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(toText(c.height) + " m at " + toText(rate));
            standBefore(c.height, rate);
            hold({W}, 0.5f);
            hold({W, Space}, 0.1f);
            hold({W}, 0.5f);
            EXPECT_EQ(ledges().climbingLedge, c.holds);
            play(0.5f);
            if (c.holds) {
                EXPECT_NEAR(gone().y, std::max(c.height - 1.85f, 0.f), 0.05f);
                EXPECT_NEAR(gone().z, -0.64f, 0.02f);
                EXPECT_LT(angleBetween(body().forward(), vector3::back), 1);
            }
        }
}
