#include "abilities/stats/oxygenSystem.h"
#include "damage/health.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class air : public testScene {
protected:
    oxygenSystem* its = nullptr;
    witness* ear = nullptr;

    void make(const std::string& ofState) {
        const auto who = build(
                R"({ "witness": {}, "health": { "healthAmount": 100, "objectIsCharacter": false, "placeToShootActive": false, "settings": { "useHealthSlider": false } },
            "oxygenSystem": { "oxygenAmount": 12.34, "oxygenUseRate": 10, "refillOxygenRate": 20, "oxygenStateNameByDefault": "water", "oxygenAmountText": "number", "eventOnOxygenEmpty": [ { "call": "hear", "with": "gone" } ],
                "eventOnOxygenRefilled": [ { "call": "hear", "with": "back" } ], "oxygenStateInfoList": [ { "Name": "water", "useOxygenSound": false)"
                + ofState + R"( } ] }, "children": [ { "name": "number", "uiText": {} } ] })");
        its = who->get<oxygenSystem>().get();
        ear = who->get<witness>().get();
        frames(1);
    }

    std::string shown() const { return its->oxygenAmountText->text(); }
};

TEST_F(air, runsOutThenBitesAndComesBackOutside) {
    atAllRates([&] {
        make(R"(, "damagePlayerOnOxygenEmptyRate": 1, "damagePlayerOnOxygenEmptyAmount": 10)");
        its->activeOxygenState();
        seconds(0.9f);
        EXPECT_TRUE(shown().size() == 3) << shown() << " has one decimal";
        seconds(0.6f);
        EXPECT_EQ(shown() + ear->take(), "0gone");
        seconds(2);
        EXPECT_NEAR(its->mainHealth->healthAmount, 70, 11);
        its->disableOxygenState();
        seconds(1);
        EXPECT_EQ(shown() + ear->take(), "12back");
    });
}

TEST_F(air, canKillAndIsThereForWhoIsAliveAgain) {
    make(R"(, "killPlayerOnOxygenEmpty": true)");
    its->activeOxygenState();
    seconds(2);
    EXPECT_TRUE(its->mainHealth->dead && !its->usingOxygen && its->oxygenAmount == 0);
    its->mainHealth->resurrect();
    seconds(0.65f);
    EXPECT_NEAR(its->oxygenAmount, 12.34f, 0.5f);
    seconds(0.5f);
    EXPECT_LT(its->oxygenAmount, 9) << "he is still where there is none";
}

using airInPlay = playerScene;

TEST_F(airInPlay, whoComesOutWhileNobodyNeedsAirIsOut) {
    makePlayer();
    seconds(0.5f);
    const auto air = part<oxygenSystem>();
    air->activateOxygenState("Under Water");
    seconds(1);
    air->setOxygenSystemEnabledState(false);
    air->disableOxygenState("Under Water");
    air->setOxygenSystemEnabledState(true);
    seconds(40);
    EXPECT_TRUE(air->oxygenAmount == 40 && part<health>()->healthAmount == 100);
}
