#include "devices/world/solarSystem.h"
#include "tests/support/testScene.h"

class solarSystemTests : public testScene {};

TEST_F(solarSystemTests, planetsFartherOutAreSlower) {
    atAllRates([&] {
        const auto all = build(
                R"({ "name": "sky", "solarSystem": { "sun": "sun", "speed": 30, "useDistance": true }, "children": [ { "name": "sun", "tag": "moving" },
            { "name": "near", "tag": "moving", "localPosition": [0, 0, 10] }, { "name": "far", "tag": "moving", "localPosition": [0, 0, 40] }, { "name": "star", "localPosition": [0, 0, 50] } ] })");
        seconds(1);
        const auto angle = [&](const char* name) {
            return signedAngle(vector3::forward, all->transform.find(name)->position(), vector3::up);
        };
        EXPECT_NEAR(angle("near"), 60, 2);
        EXPECT_NEAR(angle("far"), 15, 0.6f);
        EXPECT_EQ(angle("star"), 0);
    });
}
