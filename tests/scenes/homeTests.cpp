#include "character/locomotion/playerController.h"
#include "platform/audio/soundListener.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "save/saveGameSlot.h"
#include "tests/support/testScene.h"

class home : public testScene {
protected:
    scriptedInput hands;

    void SetUp() override {
        testScene::SetUp();
        loadScene(0);
        frames(20);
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
        frames(20);
        EXPECT_EQ(selectedElement(), entry("first/entries/play"));
        press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::DownArrow);
        hands.tap(confirm), frames(2);  // the scenes
        EXPECT_TRUE(world().find("menu")->get<soundSource>()->isPlaying());
        frames(2);
        EXPECT_EQ(selectedElement(), entry("scenes/entries/playground"));
        press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::DownArrow);
        press(confirm);
        EXPECT_EQ(currentSceneIndex(), findOrListScene("boxes")) << keyName(confirm);
    }
}

TEST_F(home, takesADoubleClickForOne) {
    hands.placeMouse(middle("first/entries/scenes")), frames(2);
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::Mouse0), frames(5);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
    EXPECT_TRUE(entry("scenes")->isActive());

    hands.setTouchPlatform(true);  // a thumb comes down some millimetres beside
    loadScene(0), frames(20);
    for (const float aside : {-0.2f, 0.2f})
        hands.placeFinger(middle("first/entries/scenes") + vector2{0, minTouchSize() * aside}), frames(4), hands.liftFinger(), frames(4);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
    EXPECT_TRUE(entry("scenes")->isActive());
}

/// He knows where "Back" lies.
TEST_F(home, hearsWhoClicksOnInHisOwnTime) {
    for (const char* button : {"first/entries/options", "options/entries/back"}) {
        hands.placeMouse(middle(button)), frames(2);
        hands.tap(keyCode::Mouse0), frames(16);
    }
    EXPECT_TRUE(entry("first")->isActive());
}

/// Whoever pressed "Home" twice went on with the game that he had just left, also when that took its time to load.
TEST_F(home, pressesNothingForWhoHasJustCome) {
    loadScene(0), frames(1), frames(1, 1), frames(6);
    press(keyCode::Return);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
}

/// The same button leaps.
TEST_F(home, mayBeLeftByHastyHands) {
    hands.connectGamepad();
    frames(2);
    press(keyCode::Joystick1Button0);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("arena"));
    frames(5);
    press(keyCode::Joystick1Button0);
    const auto player = world().find("players/Player 1/body")->get<playerController>();
    EXPECT_TRUE(player->isPlayerOnGround());
    seconds(0.5f);
    press(keyCode::Joystick1Button0);
    EXPECT_FALSE(player->isPlayerOnGround());
}

TEST_F(home, isLeftByMouseAndFinger) {
    hands.placeFinger(middle("first/entries/options")), frames(2);
    hands.liftFinger(), frames(4);
    EXPECT_TRUE(entry("options")->isActive());
    hands.placeMouse(middle("options/entries/back")), frames(2);
    press(keyCode::Mouse0);
    EXPECT_TRUE(entry("first")->isActive());
    hands.placeMouse(middle("first/entries/play")), frames(2);
    press(keyCode::Mouse0);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("arena"));
}

TEST_F(home, lightsNothingButWhatWasTappedOnAPhone) {
    for (const bool isPhone : {false, true}) {
        hands.setTouchPlatform(isPhone);
        hands.placeFinger({1100, 100}), frames(2);
        hands.liftFinger(), frames(3);
        EXPECT_EQ(!selectedElement(), isPhone);
    }
    hands.connectGamepad(), frames(3);
    EXPECT_TRUE(selectedElement());
}

/// The first one stayed lit beside it, and nobody knew which of both he would load.
TEST_F(home, lightsOnlyTheSavedGameThatWasClicked) {
    entry("first/entries/load")->setActive(true);
    entry("first/entries/load")->get<uiButton>()->click(), frames(20);
    const auto second = entry("saves/list/view/content")->allBelow<saveGameSlot>()[1];
    const vector3 there = second->object().transform.position();
    hands.placeMouse({there.x, there.y}), frames(2);
    press(keyCode::Mouse0), frames(5);
    EXPECT_EQ(selectedElement(), &second->object());
}

TEST_F(home, leadsToTheIslandOfOthers) {
    press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::Return);
    EXPECT_TRUE(entry("loading")->isActive());
    for (int i = 0; i < 2000 && currentSceneIndex() == 0; ++i) frames(1);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("room"));
    frames(5);
    press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::Return);  // and back
    EXPECT_EQ(currentSceneIndex(), 0);
}

/// Every option can be reached without a mouse, and whoever tapped somewhere can go on by keys.
TEST_F(home, hasOptionsForEveryHand) {
    gamePreferences().removeAll();
    const std::string bar = "options/entries/upsideDown/switch";
    const auto isOn = [&] { return entry(bar)->get<uiScrollBar>()->value() == 1; };
    const auto slider = [](const std::string& name) { return entry("options/entries/" + name + "/slider")->get<uiSlider>()->value(); };
    press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::DownArrow), press(keyCode::Return);
    press(keyCode::UpArrow), press(keyCode::UpArrow);
    ASSERT_EQ(selectedElement(), entry(bar));
    press(keyCode::Return);
    EXPECT_TRUE(isOn());
    press(keyCode::UpArrow), press(keyCode::RightArrow);
    EXPECT_GT(slider("lookSpeed"), 1.1f);
    press(keyCode::UpArrow), press(keyCode::Return);
    EXPECT_FALSE(world().find("music")->get<soundSource>()->isPlaying());
    press(keyCode::UpArrow), press(keyCode::LeftArrow);
    EXPECT_LT(slider("volume"), 0.95f);
    EXPECT_EQ(masterVolume(), slider("volume")) << "at once, not in the next scene";

    const vector2 barsMiddle = middle(bar) - vector2{32, 0};
    for (float x = 16; x >= -16; x -= 4) hands.placeFinger(barsMiddle + vector2{x, 0}), frames(1);
    hands.liftFinger(), frames(3);
    EXPECT_FALSE(isOn());
    hands.placeFinger(barsMiddle), frames(2);
    hands.liftFinger(), frames(3);
    EXPECT_TRUE(isOn());
    hands.placeFinger({1100, 100}), frames(2);  // beside everything
    hands.liftFinger(), frames(3);
    press(keyCode::DownArrow), press(keyCode::DownArrow);
    EXPECT_TRUE(selectedElement());

    loadScene(findOrListScene("valley"));
    seconds(0.5f);
    const auto music = world().find("story/music")->get<soundSource>();
    EXPECT_FALSE(music->isPlaying());
    world().find("players/Player 1/menus/pause/options/entries/music/switch")->get<uiScrollBar>()->setValue(1);
    EXPECT_TRUE(music->isPlaying());
    gamePreferences().removeAll();
    setMasterVolume(1);
}
