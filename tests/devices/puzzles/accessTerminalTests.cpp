#include "devices/puzzles/accessTerminal.h"
#include "blocks/getFrom.h"
#include "platform/ui/uiText.h"
#include "tests/devices/puzzles/riddleTest.h"
#include "ui/menuPause.h"

class accessTerminalTests : public riddleTest {
protected:
    void sit(const std::string& more = "") {
        sitAt("devices/keypad",
                std::string(R"("accessTerminal": { "code": "3652", )") + more + R"("eventOnDeviceUnlocked": )" + opens + " }");
        terminal = thing->get<accessTerminal>();
    }

    std::string shown() const { return terminal->currectCode->text; }

    void press(const std::string& digits) {
        for (const char digit : digits) click(std::string("plate/screen/terminal/keys/") + digit);
    }

    /// Every second one on the block of digits.
    void type(const std::string& digits) {
        for (std::size_t i = 0; i < digits.size(); ++i) hands.tap(keyNamed((i % 2 ? "Keypad" : "") + digits.substr(i, 1))), play(0.06f);
    }

    ref<accessTerminal> terminal;
};

TEST_F(accessTerminalTests, opensByItsCode) {
    atAllRates([&] {
        sit();
        EXPECT_EQ(shown(), "0000");
        press("3562");
        EXPECT_EQ(shown(), "3562");
        EXPECT_FALSE(terminal->unlocked) << "the order counts";
        press("3");
        EXPECT_EQ(shown(), "3");
        type("65");
        press("2");
        EXPECT_TRUE(terminal->unlocked && isOpen() && isUsed());
        play(1.2f);
        EXPECT_FALSE(isUsed()) << "it lets go of its player";
        use();
        EXPECT_FALSE(isUsed());
    });
}

TEST_F(accessTerminalTests, hearsItsUserOnly) {
    const struct {
        const char* what;
        std::function<void()> begin, end;
    } cases[] = {
            {"in a pause", [&] { world().first<menuPause>()->pauseGame(); }, [&] { world().first<menuPause>()->pauseGame(); }},
            {"when he has left", [&] { use(); }, [&] { use(); }},
    };

    sit();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        c.begin();
        frames(5);
        type("3652");
        EXPECT_FALSE(terminal->unlocked);
        c.end();
        play(0.6f);
    }
    type("3652");
    EXPECT_TRUE(isOpen());
}

/// He has gone to read the note.
TEST_F(accessTerminalTests, forgetsHalfACodeWhenHeLeaves) {
    sit();
    type("65"), use(), play(0.6f), use(), play(0.6f);
    EXPECT_EQ(shown(), "0000");
    type("3652");
    EXPECT_TRUE(terminal->unlocked);
}

TEST_F(accessTerminalTests, isNotTypedOnInTheAir) {
    sit(), use(), play(0.6f);
    hands.tap(keyCode::F), play(0.3f);  // he floats up
    use();
    EXPECT_TRUE(isUsed());
    EXPECT_LT(body().position().y, 0.1f);
}

TEST_F(accessTerminalTests, unlocksItsScreenAlone) {
    sit(R"("unlockThisTerminal": true, )");
    type("3652");
    play(2);
    EXPECT_TRUE(terminal->unlocked && isUsed());
    EXPECT_EQ(terminal->stateText->text(), "Unlocked");
    use();
    EXPECT_FALSE(isUsed());
}

TEST_F(accessTerminalTests, pressesWhatTheHandIsOver) {
    sit();
    point(part("plate/screen/terminal/keys/6")->transform.position());
    terminal->pressButtonOnScreen();
    frames(2);
    EXPECT_EQ(shown(), "6");
}

TEST_F(accessTerminalTests, takesItsCodeOnceAFailedHackHasGivenTheViewBack) {
    sit();
    click("plate/screen/terminal/keys/hack");
    play(11);  // he was too slow, 2 s ago
    ASSERT_EQ(eye().parent(), ref<transform>(&part("eye")->transform)) << "he sees the keypad";
    type("3652");
    EXPECT_TRUE(isOpen());
}

TEST_F(accessTerminalTests, takesItsCodeThoughItsHackIsOff) {
    sitAt("devices/keypad", R"("accessTerminal": { "code": "3652" }, "children": [ { "name": "hack", "active": false } ])");
    click("plate/screen/terminal/keys/hack"), play(0.5f);
    type("3652");
    EXPECT_TRUE(thing->get<accessTerminal>()->unlocked);
}
