#include "abilities/powers/otherPowers.h"
#include "tests/support/testScene.h"

class powerChoice : public testScene {
protected:
    otherPowers* its = nullptr;

    /// Powers "a", "b", "c" … with these digits; 0 is one that he does not have.
    void make(const std::vector<int>& digits, int places = 4) {
        std::string powers;
        for (std::size_t i = 0; i < digits.size(); ++i)
            powers += (i ? ", " : "") + std::string(R"({ "Name": ")") + static_cast<char>('a' + i) + R"(", "numberKey": )"
                    + toText(digits[i]) + R"(, "powerEnabled": )" + (digits[i] ? "true }" : "false }");
        its = build(R"({ "otherPowers": { "settings": { "changePowersEnabled": true }, "shootsettings": { "powersSlotsAmount": )"
                + toText(places) + R"(, "powersList": [ )" + powers + " ] } } }")
                      ->get<otherPowers>()
                      .get();
        frames(2);
    }

    std::string after(const char* begin, void (otherPowers::*act)()) {
        its->setCurrentPowerByName(begin);
        (its->*act)();
        return its->currentPowerName;
    }
};

TEST_F(powerChoice, goesByDigitsNotByTheList) {
    struct {
        std::vector<int> digits;
        const char *begin, *next, *previous;
    } const cases[] = {{{1, 3, 4}, "c", "a", "b"}, {{1, 3, 4}, "a", "b", "c"}, {{3, 1, 2}, "b", "c", "a"},
            {{1, 2, 2}, "a", "c", "b"},  // of two with one digit the next key finds the later, the other one the earlier
            {{1, 7, 8}, "a", "a", "a"}, {{6, 7, 8}, "b", "b", "a"}, {{2, 0, 3}, "a", "c", "c"}};

    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.begin) + toText(each.digits[0]) + toText(each.digits[1]));
        make(each.digits);
        EXPECT_EQ(after(each.begin, &otherPowers::chooseNextPower), each.next);
        EXPECT_EQ(after(each.begin, &otherPowers::choosePreviousPower), each.previous);
    }
}

TEST_F(powerChoice, oneThatLeavesItsPlaceIsFollowedByAnother) {
    make({1, 2, 3});
    its->setCurrentPowerByName("b");
    its->changePowerState(its->currentPower, -1, false, -1);
    EXPECT_EQ(its->currentPowerName, "a");
    its->changePowerState(its->currentPower, -1, false, -1);
    EXPECT_TRUE(its->currentPowerName == "c" && its->amountPowersEnabled == 1);
}

TEST_F(powerChoice, theLastOneOnTheWheelIsInHand) {
    make({1, 2, 3});
    for (const int other : {1, 2}) its->changePowerState(its->shootsettings.powersList[other], -1, false, -1);
    EXPECT_EQ(its->currentPowerName, "a");
}

TEST_F(powerChoice, whatIsLearntIsChosenAndWhatIsLostStaysInHand) {
    make({1, 0, 3});
    its->enableRegularPowerListElement("b");
    EXPECT_TRUE(its->currentPowerName == "b" && its->amountPowersEnabled == 3);
    its->disableRegularPowerListElement("b");
    EXPECT_TRUE(its->currentPowerName == "b" && its->amountPowersEnabled == 2);
    its->settings.changePowersEnabled = false;
    its->setCurrentPowerByName("c");
    EXPECT_EQ(its->currentPowerName, "b");
}

TEST_F(powerChoice, withoutPowersNothingHappens) {
    make({});
    its->setPowersModeState(true);
    its->inputHoldOrReleaseShootPower(true);
    its->inputHoldShootPower();
    its->inputHoldOrReleaseShootPower(false);
    its->inputNextOrPreviousPowerByButton(true);
    its->setFirstPowerAvailable();
    its->checkParableTrayectory(true);
    frames(5);
    EXPECT_FALSE(its->isAimingPower() || its->currentPower);
}
