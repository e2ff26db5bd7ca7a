#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "ui/console/consoleLogOnScreenSystem.h"
#include "ui/console/consoleMode.h"
#include "ui/menuPause.h"

class console : public testScene {
protected:
    scriptedInput hands;
    ref<consoleMode> window;
    ref<playerController> player;

    void open(const char* scene = "playground") {
        loadScene(findOrListScene(scene));
        frames(10);
        window = world().find("players/Player 1/menus")->get<consoleMode>();
        player = world().find("players/Player 1/body")->get<playerController>();
        type({keyCode::BackQuote});
    }

    void type(const std::vector<keyCode>& keys) {
        for (const keyCode key : keys) hands.tap(key), frames(3);
    }

    std::string lines() const {
        std::string all;
        for (const auto& line : window->commandTextParent->object().allBelow<uiText>()) all += line->text() + "|";
        return all;
    }
};

TEST_F(console, isTypedInWhileThePlayerStandsStill) {
    open();
    ASSERT_TRUE(window->consoleOpened);
    EXPECT_FALSE(player->canPlayerMove());
    EXPECT_TRUE(world().first<gameManager>()->isGamePaused());
    using enum keyCode;
    type({S, P, Tab, B, A, L, L, L, Backspace, Space, Alpha2, Return});
    int balls = 0;
    for (const transform* t : world().roots()) balls += t->object().name == "ball(Clone)";
    EXPECT_EQ(balls, 2) << lines();
    type({X, Return});
    EXPECT_NE(lines().find("> x|There is no such command; try help|"), std::string::npos) << lines();
    type({UpArrow, UpArrow});
    EXPECT_EQ(window->currentTextWritten, "spawn ball 2");
    hands.press(Backspace);
    seconds(1.2f);
    hands.release(Backspace);
    frames(2);
    const auto left = window->currentTextWritten;
    EXPECT_LT(left.size(), 11u);
    seconds(1);
    EXPECT_EQ(window->currentTextWritten, left);
    type({BackQuote});
    EXPECT_FALSE(window->consoleOpened);
    EXPECT_TRUE(player->canPlayerMove());
    EXPECT_FALSE(world().first<gameManager>()->isGamePaused());
}

/// He could only walk, among foes who went on.
TEST_F(console, leavesAPartnerHisButtons) {
    hands.connectGamepad();
    open("playgroundForTwo");
    ASSERT_TRUE(window->consoleOpened && !player->canPlayerMove());
    hands.tap(gamepadButton(1, 0)), seconds(0.3f);
    EXPECT_GT(world().find("players/Player 2/body")->transform.position().y, 0.5f);
}

TEST_F(console, hearsKeysThatGoDownOrUpInTheSameFrame) {
    hands.press(keyCode::LeftShift);  // who ran when it opened
    open();
    hands.release(keyCode::LeftShift), frames(3);
    hands.tap(keyCode::H), hands.tap(keyCode::I), frames(3);
    EXPECT_EQ(window->currentTextWritten, "hi");
    hands.press(keyCode::LeftShift), frames(3);
    hands.press(keyCode::A), frames(3);
    hands.release(keyCode::A), hands.release(keyCode::LeftShift), frames(3);
    type({keyCode::B});
    EXPECT_EQ(window->currentTextWritten, "hiAb");
    hands.press(keyCode::A), hands.press(keyCode::Backspace), frames(3);
    hands.release(keyCode::Backspace), hands.release(keyCode::A), frames(3);
    const auto left = window->currentTextWritten;
    seconds(2);
    EXPECT_EQ(window->currentTextWritten, left);
}

TEST_F(console, closesForThePause) {
    open();
    type({keyCode::Escape});
    EXPECT_FALSE(window->consoleOpened);
    EXPECT_FALSE(world().first<gameManager>()->isGamePaused()) << "one thing at a time";
    type({keyCode::Escape});
    EXPECT_TRUE(world().first<gameManager>()->isGamePaused());
    type({keyCode::BackQuote});
    EXPECT_FALSE(window->consoleOpened);  // not over the pause menu
    type({keyCode::Escape});
    EXPECT_TRUE(player->canPlayerMove());
}

TEST_F(console, keepsTheNewestOfTheLog) {
    const auto screen = build(R"({ "name": "log", "uiText": {}, "consoleLogOnScreenSystem": { "consoleLogText": "." } })");
    logInformation("first");
    logInformation("second");
    frames(1);
    const auto text = screen->get<uiText>();
    EXPECT_TRUE(text->text().starts_with("second\nfirst\n"));
    logInformation(std::string(3000, 'x'));
    frames(1);
    EXPECT_EQ(text->text(), std::string(2500, 'x'));
    screen->setActive(false);
    logInformation("unheard");
    screen->setActive(true);
    frames(1);
    EXPECT_EQ(text->text().find("unheard"), std::string::npos);
}

TEST_F(console, staysClosedForTheDead) {
    open();
    type({keyCode::BackQuote});
    const auto menus = window->pauseManager;
    menus->death();
    type({keyCode::BackQuote});
    EXPECT_FALSE(window->consoleOpened);
    menus->getUp();
    type({keyCode::BackQuote});
    EXPECT_TRUE(window->consoleOpened);
    menus->death();  // he opened it as he fell
    menus->getUp();
    EXPECT_FALSE(menus->gamePaused) << "nobody could go on";
}

TEST_F(console, spawnsAHundredThingsAtMost) {
    open();
    window->previousTextWritten = "spawn ball 101";
    window->spawnObject();
    EXPECT_EQ(std::ranges::count_if(world().roots(), [](const transform* t) { return t->object().name == "ball(Clone)"; }), 100);
}
