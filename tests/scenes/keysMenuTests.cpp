#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"

using keysMenu = testScene;

TEST_F(keysMenu, aStickMovesThePointerThroughIt) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(sceneNamed("playground"));
    seconds(0.5f);
    hands.tap(keyNamed("Joystick1Button6"));
    seconds(1.5f);                             // the mouse has rested
    ASSERT_TRUE(world().find("actions/screen/menu")->isActiveInScene());
    const vector2 before = mousePosition();
    hands.setAxis("Vertical Y1", 1);
    seconds(0.2f);
    EXPECT_GT(mousePosition().y, before.y + 20);
}
