#include "devices/puzzles/computerDevice.h"
#include "abilities/effects/timeBullet.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/applyDamage.h"
#include "platform/ui/uiText.h"
#include "tests/devices/puzzles/riddleTest.h"
#include "ui/menuPause.h"

class computerDeviceTests : public riddleTest {
protected:
    void sit(const std::string& code = "we see") {
        sitAt("devices/computer", R"("computerDevice": { "code": ")" + code + R"(", "eventOnComputerUnlocked": )" + opens + " }",
                {0, 0, 1.2f});
        computer = thing->get<computerDevice>();
    }

    void type(const std::string& text) {
        for (const char c : text)
            hands.tap(c == ' '          ? keyCode::Space
                            : c == '\n' ? keyCode::Return
                            : c == '<'  ? keyCode::Backspace
                                        : keyNamed(std::string(1, c))),
                    play(0.06f);
    }

    std::string shown() const { return computer->currentCode->text; }

    ref<computerDevice> computer;
};

TEST_F(computerDeviceTests, isUnlockedByItsPassword) {
    atAllRates([&] {
        sit();
        type("we<\n");
        EXPECT_EQ(shown(), "Password");
        EXPECT_EQ(computer->stateText->text(), "Wrong password");
        type("wi< <e ");
        EXPECT_EQ(shown(), "we ");
        EXPECT_EQ(computer->stateText->text(), "Locked");
        for (const char* key : {"middle/s", "upper/e", "upper/e"}) click(std::string("top/screen/wall/locked/keys/") + key);
        EXPECT_EQ(shown(), "we see");
        EXPECT_TRUE(isUsed()) << "the letter is no key for leaving";
        click("top/screen/wall/locked/keys/lower/return");
        EXPECT_TRUE(isOpen());
        play(1);
        EXPECT_TRUE(computer->computerUnlockedContent->isActiveInScene() && !computer->computerLockedContent->isActiveInScene());
        use();
        EXPECT_FALSE(isUsed());
    });
}

TEST_F(computerDeviceTests, withoutALockLooksUnlocked) {
    sitAt("devices/computer", R"("computerDevice": { "locked": false })", {0, 0, 1.2f});
    computer = thing->get<computerDevice>();
    play(1);
    EXPECT_EQ(computer->stateText->text(), "Unlocked");
    EXPECT_EQ(computer->stateText->color, computer->unlockedColor);
}

TEST_F(computerDeviceTests, knowsCapitals) {
    sit("Ab7");
    hands.press(keyCode::LeftShift), play(0.06f);
    type("a");
    hands.release(keyCode::LeftShift), play(0.06f);
    type("b7");
    EXPECT_EQ(shown(), "Ab7");
    type("\n");
    EXPECT_TRUE(isOpen());
}

TEST_F(computerDeviceTests, returnsTheUseKey) {
    const struct {
        const char* what;
        std::function<void()> ends;
    } cases[] = {
            {"he presses Escape", [&] { hands.tap(keyCode::Escape); }},
            {"he presses its button", [&] { click("top/screen/wall/locked/keys/last/leave"); }},
            {"it is switched off", [&] { thing->setActive(false), thing->setActive(true); }},
            {"it is unlocked", [&] { type("we see\n"); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        sit();
        EXPECT_TRUE(rig->playerControllerManager->isHeld(playerController::held::useKey));
        c.ends();
        play(0.5f);
        EXPECT_FALSE(rig->playerControllerManager->isHeld(playerController::held::useKey));
        world().clear(true);
    }
}

TEST_F(computerDeviceTests, showsTheEndOfALongLine) {
    sit();
    const float before = computer->currentCode->rect()->anchoredPosition().x;
    type("aaaaaaaaaaaaaaaaaaaaaaaaaaaaaa");
    EXPECT_LT(computer->currentCode->rect()->anchoredPosition().x, before - 60);
    type("<<<<<<<<<<<<<<<<<<<<");
    EXPECT_FLOAT_EQ(computer->currentCode->rect()->anchoredPosition().x, before);
}

TEST_F(computerDeviceTests, keepsItsKeysFromSlowMotion) {
    sit();
    const auto slow = build(R"({ "timeBullet": { "timeBulletEnabled": true } })")->get<timeBullet>();
    slow->inputActivateBulletTime();
    EXPECT_FALSE(slow->timeBulletActivated) << "a capital is typed";
    hands.tap(keyCode::Escape), play(0.5f);
    slow->inputActivateBulletTime();
    EXPECT_TRUE(slow->timeBulletActivated);
}

TEST_F(computerDeviceTests, isUnlockedOnce) {
    sitAt("devices/computer",
            R"("computerDevice": { "eventOnComputerUnlocked": [ { "on": "scene:door", "call": "move", "with": [1, 0, 0] } ] })",
            {0, 0, 1.2f});
    for (int i = 0; i < 2; ++i) thing->get<computerDevice>()->unlockComputerWithUsb();
    EXPECT_EQ(world().find("door")->transform.position().x, 1);
}

TEST_F(computerDeviceTests, takesFiguresFromItsScreen) {
    sit("1234567890");
    for (const char figure : computer->code) click(std::string("top/screen/wall/locked/keys/figures/alpha") + figure);
    click("top/screen/wall/locked/keys/lower/return");
    EXPECT_TRUE(isOpen());
}
