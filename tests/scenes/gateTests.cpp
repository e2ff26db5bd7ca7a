#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"

using gate = testScene;

TEST_F(gate, opensByMouseAndByTouch) {
    scriptedInput hands;
    for (bool byTouch : {false, true}) {
        loadScene(sceneNamed("playground"));
        frames(3);
        const auto leaf = world().find("yard/gate/leaf"), button = world().find("screen/openGate");
        const vector3 place = button->transform.pointToWorld({-100, -24, 0});
        const auto height = [&] { return leaf->transform.position().y; };
        const float closed = height();
        if (byTouch) hands.touchAt({place.x, place.y});
        else hands.tap(keyCode::F1), frames(2), hands.placeMouse({place.x, place.y}), hands.press(keyCode::Mouse0);  // a menu frees the mouse
        seconds(1);
        EXPECT_NEAR(height(), closed, 0.001f);       // not before the finger lets go
        if (byTouch) hands.liftTouch();
        else hands.release(keyCode::Mouse0);
        seconds(4);
        EXPECT_GT(height(), closed + 2);
        seconds(10);
        EXPECT_NEAR(height(), closed, 0.05f);
    }
}
