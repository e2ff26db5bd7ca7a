#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "platform/graphics/screen.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"

/// Menus that open by themselves, and the ways out of every scene.
class waysOut : public testScene {
protected:
    scriptedInput hands;

    void tap(keyCode key) { hands.press(key), frames(3), hands.release(key), frames(3); }
};

TEST_F(waysOut, leadHomeFromEveryScene) {
    for (int number = 0; number < sceneCount(); ++number) {
        if (number == findOrListScene("home")) continue;
        SCOPED_TRACE(number);
        loadScene(number);
        seconds(0.5f);
        tap(keyCode::Escape);
        if (currentSceneIndex() == findOrListScene("home")) continue;
        const auto menus = world().first<menuPause>();
        ASSERT_TRUE(menus && menus->gamePaused);
        const auto press = [&](const char* button) {
            menus->object().transform.find(button)->object().get<uiButton>()->click(), frames(3);
        };
        press("pause/menu/entries/home");
        EXPECT_EQ(currentSceneIndex(), number) << "it asks first";
        press("pause/goHome/entries/yes");
        EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
    }
}

TEST_F(waysOut, leadBackThroughThePagesAtHome) {
    for (const char* page : {"scenes", "options"})
        for (const keyCode key : {keyCode::Escape, gamepadButton(1, 1)}) {
            hands.connectGamepad();
            loadScene(findOrListScene("home"));
            frames(5);
            world().find("menu/first/entries/" + std::string(page))->get<uiButton>()->click();
            frames(3);
            ASSERT_FALSE(world().find("menu/first")->isActive());
            tap(key);
            EXPECT_TRUE(world().find("menu/first")->isActive()) << page << " " << keyName(key);
        }
}

/// He goes on striking while the menu opens under his hand.
TEST_F(waysOut, openUnderAPressingFingerWithoutBeingPressed) {
    setScreenSize(1280, 720);
    for (const char* path : {"players/Player 1/menus/death", "story/screen/end"}) {
        SCOPED_TRACE(path);
        loadScene(findOrListScene("arena"));
        seconds(1);
        const auto menu = world().find(path);
        const bool isDeath = menu->name == "death";
        const auto button = world().find(std::string(path) + (isDeath ? "/entries/goOn" : "/entries/again"));
        if (isDeath) world().find("players/Player 1/body")->get<health>()->killByButton();
        else world().find("story/end")->send("callEvent");
        for (int i = 0; i < 600 && !menu->isActiveInScene(); ++i) frames(1);
        ASSERT_TRUE(menu->isActiveInScene());
        frames(1);
        const vector3 at = button->transform.position();
        hands.placeMouse({at.x, at.y});
        const auto scene = world().find("story");
        for (int i = 0; i < 4; ++i) hands.press(keyCode::Mouse0), frames(6), hands.release(keyCode::Mouse0), frames(6);
        hands.press(keyCode::Mouse0);
        seconds(1);
        hands.release(keyCode::Mouse0);
        frames(3);
        ASSERT_TRUE(scene && menu->isActiveInScene()) << "the press began too early";
        tap(keyCode::Mouse0);
        EXPECT_FALSE(menu && menu->isActiveInScene());
    }
}

TEST_F(waysOut, atTheEndWorkByKeysAfterAClickBesideThem) {
    setScreenSize(1280, 720);
    for (const bool byGamepad : {false, true}) {
        SCOPED_TRACE(byGamepad);
        if (byGamepad) hands.connectGamepad();
        loadScene(findOrListScene("valley"));
        seconds(1);
        world().find("story/end")->send("callEvent");
        world().find("players/Player 1/body")->get<remoteEventSystem>()->callRemoteEvent("The End");
        seconds(10);
        ASSERT_TRUE(world().find("story/screen/end")->isActiveInScene());
        if (byGamepad) {
            hands.setAxis("DPad Y1", 1), frames(5), hands.setAxis("DPad Y1", 0), frames(5);
            EXPECT_FALSE(selectedElement()) << "its button would press two at once";
            tap(gamepadButton(1, 0));
        } else {
            hands.placeMouse({300, 200});
            tap(keyCode::Mouse0), tap(keyCode::DownArrow), tap(keyCode::Return);
        }
        EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
    }
}
