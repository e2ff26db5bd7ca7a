#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/puzzles/hackTerminal.h"
#include "input/playerInputManager.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/devices/puzzles/riddleTest.h"
#include "tests/support/witness.h"

/// A keypad that is hacked.
class hackTerminalTests : public riddleTest {
protected:
    void sit() {
        sitAt("devices/keypad",
                std::string(R"("witness": {}, "accessTerminal": { "code": "3652", "eventOnDeviceUnlocked": )") + opens
                        + R"( }, "children": [ { "name": "hack", "hackTerminal": { "incorrectlyHackedFunction": [ { "on": "..", "call": "hearNothing" } ] } } ])");
        hack = part("hack")->get<hackTerminal>();
        click("plate/screen/terminal/keys/hack");
        play(0.8f);
    }

    int asked(int step) const {
        const auto shown = hack->hackHud->allBelow<uiRawImage>().at(step)->texture();
        for (int i = 0; i < 4; ++i)
            if (hack->icons[i] == shown) return i;
        return -1;
    }

    std::string failures() const { return thing->get<witness>()->take(); }

    void press(int direction) {
        hands.tap(std::array{keyCode::A, keyCode::RightArrow, keyCode::W, keyCode::DownArrow}[direction]);
        play(0.06f);
    }

    void swipe(int direction, float pixels = 90) {
        constexpr vector2 ways[] = {{-1, 0.2f}, {1, 0}, {0, 1}, {0, -1}}, from{180, 500};
        hands.placeMouse(from), play(0.04f);
        hands.press(keyCode::Mouse0), play(0.06f);
        hands.placeMouse(from + ways[direction] * pixels), play(0.04f);
        hands.release(keyCode::Mouse0), play(0.06f);
    }

    bool isCameraAtKeypad() const { return eye().parent() == ref<transform>(&part("eye")->transform); }

    bool isCameraHome() const { return eye().isSameOrBelow(&rig->object().transform) && distance(eye().position(), body().position()) < 6; }

    ref<hackTerminal> hack;
};

TEST_F(hackTerminalTests, opensForQuickHands) {
    atAllRates([&] {
        sit();
        EXPECT_TRUE(hack->usingPanel && hack->content->isActiveInScene() && !isCameraAtKeypad());
        for (int step = 0; step < 4; ++step) {
            step % 2 ? swipe(asked(step)) : press(asked(step));
            EXPECT_TRUE(hack->object().get<soundSource>()->isPlaying());
        }
        EXPECT_TRUE(hack->hacked && isOpen());
        play(4);
        EXPECT_TRUE(isCameraHome() && !isUsed());
        EXPECT_FALSE(hack->object().isActive()) << "it is away for good";
        EXPECT_EQ(failures(), "");
    });
}

TEST_F(hackTerminalTests, hearsTheDirectionsOfAGamepad) {
    sit();
    hands.connectGamepad(), play(1);
    body().object().get<playerInputManager>()->checkButtonPressedOnGamepadOrKeyboard(false);
    constexpr std::pair<const char*, float> pad[] = {{"DPad X1", -1}, {"DPad X1", 1}, {"DPad Y1", -1}, {"DPad Y1", 1}},
                                            stick[] = {
                                                    {"Horizontal X1", -1}, {"Horizontal X1", 1}, {"Vertical Y1", 1}, {"Vertical Y1", -1}};
    for (int step = 0; step < 4; ++step) {
        const auto [axis, value] = (step % 2 ? stick : pad)[asked(step)];
        hands.setAxis(axis, value), play(0.4f);  // held, it counts once
        hands.setAxis(axis, 0), play(0.1f);
    }
    EXPECT_TRUE(hack->hacked);
}

/// No thumb keeps quite still, nor rests between two of them.
TEST_F(hackTerminalTests, countsADirectionOnceAndTheOneItRollsInto) {
    sit();
    hands.connectGamepad(), play(1);
    body().object().get<playerInputManager>()->checkButtonPressedOnGamepadOrKeyboard(false);
    constexpr vector2 ways[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};
    const auto push = [&](vector2 way) { hands.setAxis("Horizontal X1", way.x), hands.setAxis("Vertical Y1", way.y), play(0.06f); };
    for (int step = 0; step < 4; ++step) {
        const vector2 way = ways[asked(step)], aside{way.y, way.x};
        if (step > 0 && asked(step) == asked(step - 1)) push({});
        for (const float wavers : {0.f, 0.6f, 0.f}) push(way + aside * wavers);
    }
    EXPECT_TRUE(hack->hacked);
}

TEST_F(hackTerminalTests, failsOnceAndCanBeTriedAgain) {
    const struct {
        const char* what;
        std::function<void()> fails;
    } cases[] = {
            {"a wrong way", [&] { press((asked(0) + 1) % 4); }},
            {"a wrong way at the end", [&] { press(asked(0)), press(asked(1)), press(asked(2)), press((asked(3) + 1) % 4); }},
            {"too late", [&] { play(8.2f); }},
            {"he leaves", [&] { use(); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        sit();
        swipe(asked(0), 30);  // too short to count
        EXPECT_EQ(failures(), "");
        c.fails();
        EXPECT_EQ(failures(), "-");
        play(7);
        EXPECT_FALSE(hack->usingPanel);
        EXPECT_TRUE(isUsed() ? isCameraAtKeypad() : isCameraHome());
        if (!isUsed()) use();
        click("plate/screen/terminal/keys/hack");
        play(0.8f);
        for (int step = 0; step < 4; ++step) press(asked(step));
        EXPECT_TRUE(isOpen());
        use();
        play(0.5f);
        EXPECT_TRUE(isCameraHome());
        EXPECT_EQ(failures(), "") << "he has won before he left";
        world().clear(true);
    }
}

TEST_F(hackTerminalTests, returnsTheCameraHoweverItEnds) {
    const struct {
        const char* what;
        std::function<void()> ends;
    } cases[] = {
            {"it is destroyed", [&] { world().destroyNow(thing); }},
            {"it is switched off", [&] { thing->setActive(false); }},
            {"he is pushed over", [&] { body().object().get<ragdollActivator>()->pushCharacterWithoutForce(); }},
            {"another character takes his place", [&] { player->setActive(false), player->setActive(true); }},
    };

    for (const auto& c : cases)
        for (const bool isWon : {false, true}) {
            SCOPED_TRACE(c.what);
            sit();
            if (isWon)
                for (int step = 0; step < 4; ++step) press(asked(step));
            c.ends();
            play(2);
            EXPECT_TRUE(isCameraHome());
            EXPECT_FALSE(rig->playerControllerManager->isUsingDevice());
            world().clear(true);
        }
}

/// As many steps as icons: six make it harder.
TEST_F(hackTerminalTests, canBeWonHoweverLongItIs) {
    for (int round = 0; round < 3; ++round) {  // each asks for other ways
        sitAt("devices/keypad",
                R"("children": [ { "name": "hack", "hackTerminal": { "icons": { "+": ["textures/signs/left.png", "textures/signs/right.png"] } },
            "children": [ { "name": "content/hud/sheet/steps", "children": [ { "new": true, "name": "5", "uiRawImage": {} }, { "new": true, "name": "6", "uiRawImage": {} } ] } ] } ])");
        hack = part("hack")->get<hackTerminal>();
        click("plate/screen/terminal/keys/hack"), play(0.8f);
        float wide = 0;
        for (const auto& step : hack->hackHud->allBelow<uiRawImage>()) wide += step->object().get<uiRect>()->width();
        EXPECT_LT(wide, hack->hackHud->get<uiRect>()->width()) << "one sees them all";
        for (int step = 0; step < 6; ++step) press(asked(step));
        EXPECT_TRUE(hack->hacked);
        world().clear(true);
    }
}

TEST_F(hackTerminalTests, flickersInLettersThatAFontHas) {
    sit();
    press((asked(0) + 1) % 4);
    play(7);
    hack->timerSpeed = 0, hack->typeTime = 1e6f;
    click("plate/screen/terminal/keys/hack");
    play(0.8f);
    for (int i = 0; i < 900; ++i) {
        frames(1, 0.11f);
        const std::string shown = hack->hackText->get<uiText>()->text();
        ASSERT_TRUE(shown.size() == 1 && std::isprint(static_cast<unsigned char>(shown[0]))) << i << ": " << static_cast<int>(shown[0]);
    }
}

TEST_F(hackTerminalTests, waitsForItsScreenAndForPauses) {
    sit();
    const float before = hack->timeSlider->value;
    gameTime().scale = 0;
    press((asked(0) + 1) % 4);
    frames(50);
    gameTime().scale = 1;
    EXPECT_NEAR(hack->timeSlider->value, before, 0.5f);
}
