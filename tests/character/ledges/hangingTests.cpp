#include "tests/character/playedCourse.h"
#include "character/traversal/climbLedgeSystem.h"
using enum keyCode;

/// A player who hangs on a block three metres high.
class hanging : public playedCourse {
protected:
    void hang(float framesPerSecond = 50, bool firstPerson = false) {
        beginOnPlain(framesPerSecond);
        if (firstPerson) tap(V), play(1);
        block = build(R"({ "name": "block", "localPosition": [0, 101.5, -3], "localScale": [4, 3, 4], "boxCollider": {} })");
        hold({W}, 0.5f);
        hold({W, Space}, 0.1f);
        hold({W}, 0.3f);
        play(0.9f);
        ASSERT_TRUE(ledges().climbingLedge);
    }
    /// Whatever the ledge had taken is his again: he walks, jumps and turns as before.
    void expectFree() {
        expectStanding();
        EXPECT_FALSE(player().actionActive);
        const vector3 before = body().position();
        hold({S}, 0.5f);
        EXPECT_GT(distance(body().position(), before), 0.5f);
    }
    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }
    ref<sceneObject> block;
};

TEST_F(hanging, aPushTowardTheWallLeadsOntoTheTop) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            hang(rate, firstPerson);
            hold({W}, 0.1f);
            EXPECT_TRUE(ledges().canStartToClimbLedge);
            tap(Space);                            // does nothing on the way up
            play(2.2f);
            EXPECT_FALSE(ledges().climbingLedge);
            EXPECT_NEAR(gone().y, 3, 0.03f);
            EXPECT_LT(gone().z, -1.1f);
            EXPECT_EQ(body().up(), vector3::up);
            expectFree();
        }
}
