#include "tests/docs/beacon.h"
#include "platform/graphics/lightSource.h"
#include "tests/support/testScene.h"

using beaconBlinking = testScene;

TEST_F(beaconBlinking, goesOnUntilItIsStopped) {
    const auto lamp = build(R"({ "beacon": { "lamp": "." }, "lightSource": {} })")->get<lightSource>();
    seconds(0.5f);
    EXPECT_FALSE(lamp->isEnabled());
    seconds(1);
    EXPECT_TRUE(lamp->isEnabled());
    lamp->object().get<beacon>()->stop();
    seconds(2);
    EXPECT_TRUE(lamp->isEnabled());
}
