#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiRect.h"
#include "tests/support/testScene.h"

class home : public testScene {
protected:
    scriptedInput hands;
    void SetUp() override {
        testScene::SetUp();
        loadScene(0);
        frames(10);
    }
    void press(keyCode key) { hands.tap(key), frames(4); }
    static ref<sceneObject> entry(const std::string& path) { return world().find("menu/" + path); }
    static vector2 middle(const std::string& path) {
        const vector3 at = entry(path)->transform.position();
        return {at.x, at.y};
    }
};

TEST_F(home, isLeftByKeysAndGamepad) {
    hands.connectGamepad();
    frames(2);
    for (const keyCode confirm : {keyCode::Return, keyCode::Joystick1Button0}) {
        loadScene(0);
        frames(10);
        EXPECT_EQ(selectedElement(), entry("first/entries/play"));
        press(keyCode::DownArrow);
        press(confirm);                        // the scenes
        EXPECT_EQ(selectedElement(), entry("scenes/entries/playground"));
        press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::DownArrow);
        press(confirm);
        EXPECT_EQ(currentScene(), sceneNamed("boxes")) << keyName(confirm);
    }
}
TEST_F(home, isLeftByMouseAndFinger) {
    hands.touchAt(middle("first/entries/options")), frames(2);
    hands.liftTouch(), frames(4);
    EXPECT_TRUE(entry("options")->isActive());
    hands.placeMouse(middle("options/entries/back")), frames(2);
    press(keyCode::Mouse0);
    EXPECT_TRUE(entry("first")->isActive());
    hands.placeMouse(middle("first/entries/play")), frames(2);
    press(keyCode::Mouse0);
    EXPECT_EQ(currentScene(), sceneNamed("playground"));
}
