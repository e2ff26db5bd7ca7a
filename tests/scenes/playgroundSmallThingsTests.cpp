#include "damage/health.h"
#include "devices/core/objectDistributorSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "tests/camera/viewTest.h"

/// The playground's switches and small things, used by a player who stands before them.
class smallThingsPlay : public viewTest {
protected:
    void use() {
        hands.tap(keyCode::E);
        play(0.8f);
    }
};

TEST_F(smallThingsPlay, aLeverLightsBothLamps) {
    makePlayer(R"({ "name": "lamps", "template": "playground/doors/lampSwitch", "localPosition": [0, 0, 0.9] }, )");
    play(0.3f);
    const auto left = world().find("lamps/left/light"), right = world().find("lamps/right/light");
    use();
    EXPECT_TRUE(left->isActive() && right->isActive());
    use();
    EXPECT_FALSE(left->isActive() || right->isActive());
}

TEST_F(smallThingsPlay, theDispenserGivesACanAfterTheOther) {
    atAllRates([&] {
        makePlayer(R"({ "name": "box", "template": "playground/doors/dispenser", "localPosition": [0, 0, 1.2] }, )");
        play(0.3f);
        const auto dispenser = world().find("box")->get<objectDistributorSystem>();
        for (int left = 4; left >= 0; --left) {
            use();
            EXPECT_EQ(dispenser->currentUnitsAmount, left);
            EXPECT_TRUE(dispenser->objectSpawned);
            use();  // drinks it
            EXPECT_FALSE(dispenser->objectSpawned);
        }
        use();
        EXPECT_FALSE(dispenser->objectSpawned);
    });
}

TEST_F(smallThingsPlay, theBoothHealsWhoHasPressedItsButton) {
    makePlayer(R"({ "name": "booth", "template": "playground/doors/booth" }, )");
    play(0.3f);
    const auto its = body().object().get<health>();
    its->takeHealth(50);
    play(0.2f);
    use();
    play(4);
    EXPECT_EQ(its->healthAmount, its->maxHealthAmount);
}

TEST_F(smallThingsPlay, theHousesChestsOpenTowardTheRoom) {
    for (const char* name : {"cellarChest", "roofChest"}) {
        SCOPED_TRACE(name);
        makePlayer(R"({ "name": "house", "template": "playground/village/house", "localPosition": [30, 0, 0] }, )");
        const auto chest = world().find(std::string("house/") + name);
        body().setPose(chest->transform.position() + vector3{0, 0.05f, 1.2f}, rotation::fromEuler(0, 180, 0));
        play(0.5f);
        EXPECT_TRUE(body().object().get<usingDevicesSystem>()->existInDeviceList(chest));
        world().clear(true);
    }
}
