#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"

using gate = testScene;

TEST_F(gate, opensByKeyAndByTouch) {
    scriptedInput hands;
    for (bool byTouch : {false, true}) {
        hands.setTouchPlatform(byTouch);
        loadScene(findOrListScene("playground"));
        seconds(1);
        const auto leaf = world().find("yard/gate/leaf"), player = world().find("players/Player 1");
        const auto height = [&] { return leaf->transform.position().y; };
        const float closed = height();
        player->transform.find("body")->setPosition({0.4f, 0.05f, 8});
        seconds(0.5f);
        const vector3 button = player->transform.find("controls/panel/actions/Use")->position();
        if (byTouch) hands.placeFinger({button.x, button.y}), seconds(0.1f), hands.liftFinger();
        else hands.tap(keyCode::E);
        seconds(3);
        EXPECT_GT(height(), closed + 2);
        seconds(8);
        EXPECT_NEAR(height(), closed, 0.001f);
    }
}
