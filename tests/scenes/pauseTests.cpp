#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "platform/audio/soundSource.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"

using pausedPlay = testScene;

TEST_F(pausedPlay, itsButtonsAreHeard) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto menus = world().find("players/Player 1/menus");
    hands.tap(keyCode::Escape), frames(5);
    EXPECT_FALSE(menus->get<soundSource>()->isPlaying());
    menus->transform.find("pause/menu/entries/options")->object().get<uiButton>()->click(), frames(1);
    EXPECT_TRUE(menus->get<soundSource>()->isPlaying());
    seconds(1);
    EXPECT_FALSE(menus->get<soundSource>()->isPlaying()) << "a sound that stands still is none";
    for (const char* button : {"players/Player 1/pockets/panel/categories/all", "players/Player 1/map", "players/Player 1/shop",
                 "actions/screen/menu/done"}) {
        world().find(button)->getBelow<uiButton>(true)->click();
        EXPECT_TRUE(menus->get<soundSource>()->isPlaying()) << button;
        menus->get<soundSource>()->stop();
    }
}

TEST_F(pausedPlay, fromAChosenSlotAKeyLeadsStraightToSaving) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    hands.tap(keyCode::Escape), frames(5);
    world().find("players/Player 1/menus/pause/menu/entries/saves")->get<uiButton>()->click(), frames(5);
    for (const keyCode key : {keyCode::DownArrow, keyCode::Return, keyCode::RightArrow}) hands.tap(key), frames(5);
    ASSERT_TRUE(selectedElement());
    EXPECT_EQ(selectedElement()->name, "save");
}

TEST_F(pausedPlay, whatIsLetGoMeanwhileEnds) {
    scriptedInput hands;
    for (const keyCode menu : {keyCode::Escape, keyCode::F1}) {
        loadScene(findOrListScene("playground"));
        seconds(0.5f);
        const auto player = world().find("players/Player 1/body")->get<playerController>();
        const auto openOrClose = [&] { hands.tap(menu), frames(5); };
        hands.press(keyCode::W);
        hands.press(keyCode::LeftShift);
        seconds(1);
        EXPECT_TRUE(player->isPlayerRunning());
        openOrClose();
        hands.release(keyCode::LeftShift);
        frames(5);
        openOrClose();
        seconds(1);
        EXPECT_FALSE(player->isPlayerRunning()) << keyName(menu);
    }
}

/// A menu that opens by itself rests at first, and is worked by keys all the same.
TEST_F(pausedPlay, whoHasDiedGoesOnWithOnePress) {
    scriptedInput hands;
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto life = world().find("players/Player 1/body")->get<health>();
    life->killByButton();
    seconds(8);
    hands.tap(keyCode::Return), seconds(5);
    EXPECT_FALSE(life->dead);
}

/// It closed at once, and he had to press again.
TEST_F(pausedPlay, staysWhenTheLastOneWasLeftWithAnotherButtonDown) {
    scriptedInput hands;
    hands.connectGamepad();
    loadScene(findOrListScene("playground"));
    seconds(0.5f);
    const auto menus = world().find("players/Player 1/menus")->get<menuPause>();
    const auto press = [&] { hands.tap(keyCode::Joystick1Button7), seconds(0.3f); };
    press();
    hands.press(keyCode::Joystick1Button1), frames(3);
    press();
    hands.release(keyCode::Joystick1Button1), seconds(0.3f);
    ASSERT_FALSE(menus->gamePaused);
    press();
    EXPECT_TRUE(menus->gamePaused);
}
