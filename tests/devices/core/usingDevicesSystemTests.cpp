#include "character/locomotion/playerController.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/scene/scene.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/seat.h"

/// A seat in front of a player, and a lever that is nearer to where he looks from the seat.
class usingThings : public viewTest {
protected:
    void makeThings() {
        makePlayer(thing("seat", 1, true) + thing("lever", 2, false));
        devices = body().object().get<usingDevicesSystem>();
        sofa = world().find("seat")->get<seat>();
        lever = world().find("lever")->get<seat>();
        play(0.1f);
    }

    static std::string thing(const std::string& name, float z, bool keeps) {
        return R"({ "name": ")" + name + R"(", "tag": "device", "localPosition": [0, 1, )" + toText(z)
                + R"(], "boxCollider": { "isTrigger": true, "size": [6, 2, 8] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true, "setUsingDeviceState": true }, "seat": { "keeps": )"
                + (keeps ? "true" : "false") + " } }, ";
    }

    bool sits() const { return devices->isUsing(&sofa->object()); }

    bool isFree() const { return !devices->usingDevicePreviously && !devices->playerControllerManager->isUsingDevice(); }

    ref<usingDevicesSystem> devices;
    ref<seat> sofa, lever;
};

TEST_F(usingThings, theKeyLeavesWhatOneUsesWhateverLiesNearer) {
    atAllRates([&] {
        makeThings();
        EXPECT_EQ(devices->objectToUse, &sofa->object());
        devices->inputActivateDevice();
        play(0.1f);
        devices->inputActivateDevice();  // pressed twice, it is meant once
        EXPECT_TRUE(sits() && sofa->object().get<deviceStringAction>()->usingDevice);
        play(0.4f);
        devices->inputActivateDevice();
        play(0.1f);
        devices->inputActivateDevice();
        EXPECT_TRUE(isFree() && !sits());
        play(0.4f);
        devices->inputActivateDevice();
        EXPECT_TRUE(sits());
        lever->object().transform.setPosition(body().position());
        play(0.4f);
        devices->canUseDevices = false;  // starting may be refused, leaving never
        devices->playerControllerManager->setPlayerMenuActiveState(true);
        devices->inputActivateDevice();
        EXPECT_TRUE(isFree() && !sits() && !sofa->object().get<deviceStringAction>()->usingDevice && lever->uses == 0);
        devices->inputActivateDevice();
        EXPECT_EQ(sofa->uses + lever->uses, 4);
        devices->canUseDevices = true;
        devices->playerControllerManager->setPlayerMenuActiveState(false);
        play(0.2f);
        devices->inputActivateDevice();
        EXPECT_TRUE(lever->uses == 1 && isFree());
    });
}

TEST_F(usingThings, whoUsesAThingGetsFreeHoweverItEnds) {
    const struct {
        const char* what;
        std::function<void()> ends;
        bool isStillThere = true;
    } cases[] = {
            {"in a fall", [&] { devices->checkIfStopUseDevice(); }},
            {"by itself", [&] { sofa->occupy(false); }},
            {"it is switched off", [&] { sofa->object().setActive(false); }, false},
            {"it is destroyed", [&] { world().destroyNow(&sofa->object()); }, false},
            {"it is destroyed, and said only that it is used",
                    [&] {
                        devices->playerControllerManager->setUsingDeviceState(true);
                        world().destroyNow(&sofa->object());
                    },
                    false},
            {"another character comes",
                    [&] {
                        const auto player = body().object().parent();
                        player->setActive(false);
                        EXPECT_FALSE(sofa->isOccupied);
                        player->setActive(true);
                    }},
            {"the game leads the character",
                    [&] {
                        body().object().broadcast("setUsedByAIState", true);
                        play(0.1f);
                        EXPECT_TRUE(!sofa->isOccupied && devices->deviceList.empty());
                        body().object().broadcast("setUsedByAIState", false);
                    }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeThings();
        devices->useDevice();
        ASSERT_TRUE(sits());
        c.ends();
        play(0.1f);
        EXPECT_TRUE(isFree());
        EXPECT_EQ(devices->objectToUse, c.isStillThere ? &sofa->object() : &lever->object());
        if (c.isStillThere) EXPECT_FALSE(sofa->isOccupied || sofa->object().get<deviceStringAction>()->usingDevice);
        world().clear(true);
    }
}

TEST_F(usingThings, anythingMayHappenWhileOneUsesThem) {
    makeThings();
    sofa->onUse.bind(devices, "letGo");  // he dies of it
    devices->useDevice();
    EXPECT_TRUE(isFree() && !sofa->isOccupied);
    sofa->onUse = {};
    sofa->onUse.bindWithArgument(devices, "useCurrentDevice", ref<sceneObject>(&lever->object()));  // a chair with a switch
    devices->useDevice();
    EXPECT_TRUE(sits() && lever->uses == 1);
    sofa->onUse = {};
    devices->letGo();
    EXPECT_TRUE(isFree() && !sofa->isOccupied);
    lever->onUse.bindWithArgument(&lever->object(), "setActive", false);
    devices->useCurrentDevice(&lever->object());
    play(0.1f);
    EXPECT_TRUE(lever->uses == 2 && isFree() && devices->deviceList.size() == 1);
}

TEST_F(usingThings, someoneElsesBusinessIsNoUse) {
    makeThings();
    devices->playerControllerManager->setUsingDeviceState(true);  // by a lesson, say
    devices->useCurrentDevice(&lever->object());
    EXPECT_FALSE(devices->isUsing(&lever->object()));
    devices->letGo();
    EXPECT_EQ(lever->uses, 1);
}

TEST_F(usingThings, theIconStaysOverWhatOneWasToldToUse) {
    makeThings();
    build(R"([ { "name": "far", "localPosition": [50, 0, 0], "seat": {} } ])");
    for (const char* name : {"far", "lever"}) {
        const auto told = world().find(name);
        told->get<seat>()->keeps = true;
        devices->setIconButtonCanBeShownState(true);
        devices->useCurrentDevice(told);
        play(0.2f);
        EXPECT_TRUE(devices->isUsing(told) && devices->objectToUse == told);
        EXPECT_EQ(devices->currentDeviceInfo ? devices->currentDeviceInfo->deviceSceneObject : nullptr,
                told == &lever->object() ? told : nullptr);
        devices->useDevice();
        play(0.2f);
        EXPECT_TRUE(isFree() && devices->objectToUse == &sofa->object());
    }
}
