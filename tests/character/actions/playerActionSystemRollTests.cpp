#include "tests/character/playedCourse.h"

class rolling : public playedCourse {
protected:
    void rollFrom(float z) {
        body().setPosition({0, 100, z});
        play(0.5f);
        tap(keyCode::LeftControl);
        tap(keyCode::LeftControl);  // the first one goes on
        play(1.3f);
    }
};

TEST_F(rolling, leadsAheadToTheNextWallOrOverTheEdge) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        beginOnPlain(rate);
        rollFrom(0);
        EXPECT_NEAR(gone().z, -3.1f, 0.15f);
        rollFrom(-49);
        EXPECT_LT(gone().y, -3);
        build(R"({ "localPosition": [0, 101, -2], "localScale": [10, 2, 0.2], "boxCollider": {} })");
        rollFrom(0);
        EXPECT_NEAR(gone().z, -1.6f, 0.05f);
        expectStanding();
    }
}
