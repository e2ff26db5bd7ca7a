#include "character/locomotion/playerController.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/ui/uiText.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/seat.h"
#include "tests/support/witness.h"

/// What a player's key does with the things around him: two coins and a lever.
class useKey : public viewTest {
protected:
    void makeThings() {
        makePlayer(thing("coin", 1, R"(, "pickUpObject": { "pickUpOption": "button" })")
                + thing("other", 2, R"(, "pickUpObject": { "pickUpOption": "button" })") + thing("lever", 3, ""));
        devices = body().object().get<usingDevicesSystem>();
        play(0.1f);
    }

    static std::string thing(const std::string& name, float z, const std::string& more) {
        return R"({ "name": ")" + name + R"(", "tag": "device", "localPosition": [0, 1, )" + toText(z)
                + R"(], "boxCollider": { "isTrigger": true, "size": [6, 2, 8] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true }, "seat": { "keeps": false })"
                + more + " }, ";
    }

    static int uses(const char* name) { return world().find(name)->get<seat>()->uses; }

    static std::string taken() { return toText(uses("coin")) + toText(uses("other")) + toText(uses("lever")); }

    void hold(float time) {
        hands.press(keyCode::E), play(time);
        hands.release(keyCode::E), play(0.1f);
    }

    ref<usingDevicesSystem> devices;
};

TEST_F(useKey, takesOneOrAllPickupsAround) {
    atAllRates([&] {
        makeThings();
        hold(0.8f);
        EXPECT_EQ(taken(), "100");  // nobody holds the key for more
        devices->holdButtonToTakePickupsAround = true;
        devices->currentDeviceIsPickup = true;
        hands.press(keyCode::E), play(0.2f);
        EXPECT_EQ(taken(), "100");
        hands.release(keyCode::E), play(0.1f);
        EXPECT_EQ(taken(), "200");
        hold(0.8f);
        EXPECT_EQ(taken(), "310");
        EXPECT_EQ(world().find("other")->get<seat>()->user, &body().object());  // not who came last
        EXPECT_FALSE(world().find("coin")->get<pickUpObject>()->ignoreExamineObjectBeforeStoreEnabled);
    });
}

TEST_F(useKey, isSwitchedOffForATime) {
    atAllRates([&] {
        makeThings();
        devices->setPauseUseDeviceButtonForDurationState(1);
        play(0.7f);
        devices->setPauseUseDeviceButtonForDurationState(1);  // once more
        devices->setUseDeviceButtonEnabledState(false);
        devices->setUseDeviceButtonEnabledState(true);  // somebody else's business
        play(0.7f);
        hold(0.1f);
        EXPECT_EQ(taken(), "000");
        play(0.4f);
        hold(0.1f);
        EXPECT_EQ(taken(), "100");
        devices->setPauseUseDeviceButtonForDurationState(100);
        body().object().setActive(false);
        body().object().setActive(true);
        play(0.1f);
        hold(0.1f);
        EXPECT_EQ(taken(), "200");
        devices->setUseDeviceButtonEnabledState(false);
        hold(0.1f);
        EXPECT_EQ(taken(), "200");
    });
}

TEST_F(useKey, raisesEventsOfItsOwn) {
    makeThings();
    const auto heard = body().object().add<witness>();
    devices->useInteractionActions = true;
    for (const bool notInMenus : {false, true}) {
        const auto action = std::make_shared<usingDevicesSystem::interactionActionInfo>();
        action->canBeUsedOnGamePaused = notInMenus;
        action->eventOnInteraction.bindWithArgument(heard, "hear", notInMenus ? "game" : "always");
        devices->interactionActionInfoList.push_back(action);
    }
    devices->inputActivateDevice();
    devices->playerControllerManager->setPlayerMenuActiveState(true);
    devices->inputActivateDevice();
    EXPECT_EQ(heard->take(), "always game always");
    EXPECT_EQ(taken(), "100");
}

TEST_F(useKey, messagesStayForTheirTime) {
    atAllRates([&] {
        makeThings();
        const auto shown = [&] {
            return devices->interactionMessageSceneObject->isActiveInScene() ? std::string(devices->interactionMessageText->text) : "";
        };
        EXPECT_EQ(shown(), "");
        devices->checkShowObjectMessage("Locked", 1);
        play(0.6f);
        devices->checkShowObjectMessage("It needs a card", 1);
        play(0.6f);
        EXPECT_EQ(shown(), "It needs a card");
        play(0.6f);
        EXPECT_EQ(shown(), "");
        devices->checkShowObjectMessage("Out of order", 0);
        play(5);
        EXPECT_EQ(shown(), "Out of order");
        devices->stopShowObjectMessage();
        EXPECT_EQ(shown(), "");
    });
}

TEST_F(useKey, whoDrivesUsesTheVehicleOnly) {
    makeThings();
    const auto lever = world().find("lever");
    devices->setCurrentVehicle(lever);
    devices->setDrivingState(true);
    play(0.2f);
    hold(0.1f);
    devices->removeCurrentVehicle(lever);
    hold(0.1f);
    EXPECT_EQ(taken(), "002");
    EXPECT_EQ(devices->currentDeviceInfo, nullptr);
    devices->holdButtonToTakePickupsAround = devices->currentDeviceIsPickup = true;  // from before
    hold(0.8f);
    EXPECT_EQ(taken(), "003");
    devices->holdButtonToTakePickupsAround = false;
    devices->disableIcon();
    devices->removeCurrentVehicle(lever);
    play(0.1f);
    hold(0.1f);
    EXPECT_TRUE(taken() == "103" && !devices->currentVehicle);
}
