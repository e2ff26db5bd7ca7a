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

TEST_F(keysMenu, escapeClosesItAndOnlyTheNextOnePauses) {
    scriptedInput hands;
    loadScene(sceneNamed("playground"));
    seconds(0.5f);
    const auto isOpen = [](const char* menu) { return world().find(menu)->isActiveInScene(); };
    const auto escape = [&] { hands.press(keyCode::Escape), frames(3), hands.release(keyCode::Escape), frames(3); };
    hands.tap(keyCode::F1);
    frames(3);
    EXPECT_TRUE(isOpen("actions/screen/menu"));
    escape();
    EXPECT_FALSE(isOpen("actions/screen/menu") || isOpen("players/Player 1/menus/pause"));
    escape();
    EXPECT_TRUE(isOpen("players/Player 1/menus/pause"));
    escape();
    EXPECT_FALSE(isOpen("players/Player 1/menus/pause"));
}
