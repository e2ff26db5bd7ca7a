#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

class devicesTests : public testScene {
protected:
    scriptedInput hands;
};

TEST_F(devicesTests, aPressShorterThanAFrameIsSeenOnce) {
    hands.tap(keyCode::Space);
    EXPECT_FALSE(keyIsDown(keyCode::Space)) << "a frame's state never changes";
    frames(1);
    EXPECT_TRUE(keyWentDown("space") && keyIsDown("Space") && !keyWentUp("space") && anyKeyWentDown());
    frames(1);
    EXPECT_TRUE(!keyWentDown("space") && !keyIsDown("space") && keyWentUp("space") && !anyKeyWentDown());
    frames(1);
    EXPECT_FALSE(keyWentUp("space"));
}
