#include "devices/puzzles/padlockSystem.h"
#include "devices/core/examineObjectSystem.h"
#include "input/playerInputManager.h"
#include "tests/devices/puzzles/riddleTest.h"

class padlockSystemTests : public riddleTest {
protected:
    void sit(const std::string& more = "", const char* file = "devices/padlock", const std::string& settings = "") {
        sitAt(file,
                settings + R"("padlockSystem": { "correctCode": "190")" + more + R"( }, "electronicDevice": { "unlockFunctionCall": )"
                        + opens + " }");
        lock = thing->get<padlockSystem>();
    }

    std::string shown() const { return lock->getCurrentCodeOnWheels(); }

    /// The number that faces the player.
    int facing(const std::string& wheel) const {
        int nearest = 0;
        for (int n = 0; n < 10; ++n)
            if (distanceTo(wheel, n) < distanceTo(wheel, nearest)) nearest = n;
        return nearest;
    }

    float distanceTo(const std::string& wheel, int digit) const {
        return distance(part(wheel + "/" + toText(digit) + "/digit")->transform.position(), eye().position());
    }

    vector3 at(const std::string& wheel) const { return part(wheel)->transform.position(); }

    ref<padlockSystem> lock;
};

TEST_F(padlockSystemTests, opensByFingers) {
    atAllRates([&] {
        sit();
        click(at("left"));
        play(0.4f);
        EXPECT_EQ(shown(), "100");
        EXPECT_EQ(facing("left"), 1);
        drag(at("middle"), at("middle") + vector3{0, -0.1f, 0}, 0.1f);
        play(0.4f);
        EXPECT_EQ(shown(), "110") << "down is one up";
        drag(at("middle"), at("middle") + vector3{0, 0.1f, 0}, 0.1f);
        play(0.4f);
        drag(at("middle"), at("middle") + vector3{0, 0.1f, 0}, 0.1f);
        EXPECT_TRUE(lock->unlocked && isOpen());
        play(0.4f);
        EXPECT_EQ(facing("middle"), 9);
        play(1);
        EXPECT_FALSE(isUsed());
    });
}

TEST_F(padlockSystemTests, turnsByKeysAndWheel) {
    sit();
    hands.tap(keyCode::Alpha7), play(0.04f);
    EXPECT_EQ(shown(), "700");
    EXPECT_EQ(lock->currentWheelIndex, 1);
    hands.turnWheel(1), play(0.4f);
    EXPECT_EQ(shown(), "790");
    hands.turnWheel(-1), play(0.4f);
    EXPECT_EQ(shown(), "700");
    hold({keyCode::D}, 0.1f), play(0.3f);
    EXPECT_EQ(lock->currentWheelIndex, 2) << "once for each press";
    hold({keyCode::W}, 0.35f), play(0.4f);
    EXPECT_EQ(shown(), "702") << "it goes on while the key is held";
    click("reset");
    play(0.4f);
    EXPECT_EQ(shown(), "000");
    EXPECT_EQ(facing("left"), 0);
    EXPECT_EQ(lock->currentWheelIndex, 0);
}

TEST_F(padlockSystemTests, countsEachTapAndEachNotchWhereOnePoints) {
    sit();
    for (int i = 0; i < 3; ++i) click(at("middle"));  // faster than it turns
    EXPECT_EQ(shown(), "030");
    point(at("right"));
    for (int i = 0; i < 2; ++i) hands.turnWheel(-1), play(0.04f);
    EXPECT_EQ(shown(), "032");
    hands.tap(keyCode::A), play(0.1f);
    hands.turnWheel(-1), play(0.04f);
    EXPECT_EQ(shown(), "042") << "or where the keys have gone since";
}

TEST_F(padlockSystemTests, heedsButtonsOfAScreen) {
    sit();
    lock->setCurrentWheelIndex(1), lock->setPreviousNumber();
    EXPECT_EQ(shown(), "010");
}

/// No thumb pushes a stick quite straight.
TEST_F(padlockSystemTests, aStickEitherTurnsAWheelOrChoosesAnother) {
    hands.connectGamepad();
    sit();
    play(1.2f);  // the mouse rests
    body().object().get<playerInputManager>()->checkButtonPressedOnGamepadOrKeyboard(false);
    const auto push = [&](float x, float y, float time) {
        hands.setAxis("Horizontal X1", x), hands.setAxis("Vertical Y1", y), play(time);
        hands.setAxis("Horizontal X1", 0), hands.setAxis("Vertical Y1", 0), play(0.4f);
    };
    push(0.12f, 1, 0.1f);
    EXPECT_EQ(shown(), "100");
    EXPECT_EQ(lock->currentWheelIndex, 0);
    push(1, 0.12f, 0.1f);
    EXPECT_EQ(shown(), "100");
    EXPECT_EQ(lock->currentWheelIndex, 1);
}

TEST_F(padlockSystemTests, showsTheNumbersThatItBeginsWith) {
    sit(R"(, "wheels": { "1": { "currentNumber": 9 } })");
    EXPECT_EQ(shown(), "090");
    EXPECT_EQ(facing("middle"), 9);
    EXPECT_EQ(facing("left"), 0);
}

TEST_F(padlockSystemTests, isSetWhileItsWheelsTurn) {
    sit();
    for (const auto& wheel : lock->wheels) lock->checkNumber(wheel, 5);
    lock->checkNumber(lock->wheels[0], 6);
    EXPECT_EQ(shown(), "555") << "a turning wheel heeds nobody";
    lock->resetPadLock();
    EXPECT_EQ(shown(), "000");
    lock->setCorrectCode();
    EXPECT_TRUE(isOpen());
    play(0.4f);
    EXPECT_EQ(facing("middle"), 9);
}

TEST_F(padlockSystemTests, keepsItsNumbersHoweverAUseEnds) {
    sit();
    hands.tap(keyCode::Alpha7), play(0.04f);
    hands.placeMouse(onScreen(at("middle"))), play(0.04f);
    hands.press(keyCode::Mouse0), play(0.04f);
    thing->setActive(false);  // in the middle of a turn, with a finger on it
    thing->setActive(true);
    play(0.6f);
    hands.release(keyCode::Mouse0), play(0.3f);
    EXPECT_EQ(facing("left"), 7);
    EXPECT_EQ(shown(), "700");
    use();
    EXPECT_TRUE(isUsed());
    hands.tap(keyCode::Alpha1), play(0.04f), hands.tap(keyCode::Alpha9), play(0.04f);
    EXPECT_EQ(shown(), "719") << "the second wheel was the next one";
}

TEST_F(padlockSystemTests, turnsInTheHandButNotUnderAFingerOnItsWheels) {
    atAllRates([&] {
        const auto turned = [&] { return angleBetween(thing->transform.localRotation(), {}); };
        sit("", "devices/loosePadlock", R"("examineObjectSystem": { "activateActionScreen": false }, )");
        EXPECT_TRUE(thing->transform.isSameOrBelow(&eye()));
        EXPECT_LT(turned(), 0.1f);
        drag(at("left"), at("left") + vector3{0, -0.06f, 0}, 0.2f), play(0.3f);
        EXPECT_EQ(shown(), "100");
        EXPECT_LT(turned(), 0.1f);
        point(thing->transform.pointToWorld({0.15f, -0.09f, 0}));
        hands.press(keyCode::Mouse0), play(0.06f);
        hands.moveMouse({-120, 0}), play(0.1f);
        hands.release(keyCode::Mouse0), play(0.1f);
        EXPECT_GT(turned(), 3);
        point(at("middle"));
        hands.press(keyCode::Mouse0), play(0.06f);
        lock->setCorrectCode();  // it opens under the finger
        play(2);
        hands.release(keyCode::Mouse0), play(0.1f);
        EXPECT_TRUE(isOpen() && !isUsed());
        EXPECT_LT(distance(thing->transform.position(), vector3{0, 1.4f, 1.2f}), 0.01f);
        EXPECT_FALSE(thing->get<examineObjectSystem>()->rotationPaused);
    });
}

TEST_F(padlockSystemTests, showsItsNumbersHoweverItsWheelsAreHung) {
    lock = build(
            R"({ "name": "lock", "children": [ { "name": "lying", "localRotation": [90, 0, 0] }, { "name": "overhead", "localRotation": [180, 0, 0] } ],
        "padlockSystem": { "numbersPerWheel": 10, "correctCode": "99", "wheels": [ { "wheelTransform": "lying" }, { "wheelTransform": "overhead" } ] } })")
                   ->get<padlockSystem>();
    frames(1);
    for (const auto& wheel : lock->wheels) {
        SCOPED_TRACE(wheel->wheelTransform->object().name);
        const rotation rest = wheel->wheelTransform->localRotation();
        for (const int number : {1, 2, 3}) lock->checkNumber(wheel, number), seconds(0.1f);
        EXPECT_LT(angleBetween(wheel->wheelTransform->localRotation(), rest * rotation::fromEuler(0, 0, -108)), 1);
    }
}
