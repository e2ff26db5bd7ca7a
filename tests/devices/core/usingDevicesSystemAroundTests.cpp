#include "character/locomotion/playerController.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/boxCollider.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/seat.h"
#include "tests/support/puppet.h"

/// What a character finds around itself, and which of it the key would use.
class devicesAround : public viewTest {
protected:
    /// A lamp behind one's back, and farther away a lever in front. Both zones hold the place where one stands.
    void makeLampAndLever(const std::string& more = "") {
        makePlayer(thing("lamp", -5) + thing("lever", 7) + more);
        devices = body().object().get<usingDevicesSystem>();
        devices->forgivesHands = false;  // it would leave out what is behind him
        lamp = world().find("lamp");
        lever = world().find("lever");
    }

    static std::string thing(const std::string& name, float z) {
        return R"({ "name": ")" + name + R"(", "template": "devices/button", "localPosition": [0, 1, )" + toText(z)
                + R"(], "boxCollider": { "center": [0, 0, 0], "size": [4, 2, 16] } }, )";
    }

    std::string chosen() const {
        const int place = devices->getclosestDevice(true, true);
        EXPECT_EQ(place >= 0 ? devices->deviceSceneObjectList[static_cast<std::size_t>(place)] : nullptr, devices->objectToUse);
        return devices->objectToUse ? devices->objectToUse->name : "";
    }

    void walkAway() { body().setPosition({40, body().position().y, 0}); }

    ref<usingDevicesSystem> devices;
    ref<sceneObject> lamp, lever;
};

TEST_F(devicesAround, theNearestThatCanBeUsedIsChosen) {
    const struct {
        const char* what;
        std::function<void(deviceStringAction&)> set;
        const char* expected;
    } cases[] = {
            {"anything goes", [](auto&) {}, "lamp"},
            {"the lamp asks to be faced",
                    [](auto& l) {
                        l.useCustomMinAngleToUse = l.useRelativeDirectionBetweenPlayerAndObject = true;
                        l.customMinAngleToUseDevice = 60;
                    },
                    "lever"},
            {"so does the lever, high before him",
                    [&](auto& l) {
                        for (auto* its : {&l, lever->get<deviceStringAction>().get()})
                            its->useCustomMinAngleToUse = its->useRelativeDirectionBetweenPlayerAndObject = true,
                            its->customMinAngleToUseDevice = 20;
                        lever->transform.setPosition({0, 3, 3});
                    },
                    "lever"},
            {"the lamp is lit from one side",
                    [](auto& l) {
                        l.useCustomMinAngleToUse = true;
                        l.customMinAngleToUseDevice = 60;
                    },
                    "lamp"},
            {"the lamp has a short reach",
                    [&](auto& l) {
                        devices->useMinDistanceToUseDevices = l.useCustomMinDistanceToUseDevice = true;
                        l.customMinDistanceToUseDevice = 4.9f;
                    },
                    "lever"},
            {"it reaches just so far",
                    [&](auto& l) {
                        devices->useMinDistanceToUseDevices = l.useCustomMinDistanceToUseDevice = true;
                        l.customMinDistanceToUseDevice = 5.2f;
                    },
                    "lamp"},
            {"only what one sees", [&](auto&) { devices->useOnlyDeviceIfVisibleOnCamera = true; }, "lever"},
            {"only what one sees, but for the lamp",
                    [&](auto& l) { devices->useOnlyDeviceIfVisibleOnCamera = l.ignoreUseOnlyDeviceIfVisibleOnCamera = true; }, "lamp"},
            {"a wall hides the lamp", [&](auto& l) { world().find("wall")->setActive(l.checkIfObstacleBetweenDeviceAndPlayer = true); },
                    "lever"},
            {"its own case does not",
                    [&](auto& l) { world().find("lamp/case")->setActive(l.checkIfObstacleBetweenDeviceAndPlayer = true); }, "lamp"},
            {"nor what stands behind oneself",
                    [&](auto& l) { world().find("board")->setActive(l.checkIfObstacleBetweenDeviceAndPlayer = true); }, "lamp"},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeLampAndLever(R"({ "name": "wall", "active": false, "localPosition": [0, 1, -2], "boxCollider": { "size": [4, 2, 0.2] } },
                            { "name": "board", "active": false, "localPosition": [0, 1, 0.6], "boxCollider": { "size": [4, 2, 0.2] } }, )");
        const auto inCase = world().create("case", lamp);
        inCase->setActive(false);
        inCase->transform.setLocalPosition({0, 0, 1});
        inCase->add<boxCollider>();
        devices->ignoreCheckIfObstacleBetweenDeviceAndPlayer = false;
        devices->raycastDistance = 20;
        devices->minDistanceToUseDevices = 8;
        devices->clearDeviceList();
        c.set(*lamp->get<deviceStringAction>());
        for (const auto& o : {lever, lamp}) devices->addDeviceToList(o);
        EXPECT_EQ(chosen(), c.expected);
        world().clear(true);
    }
}

TEST_F(devicesAround, whoeverGoesIsForgotten) {
    const struct {
        const char* what;
        std::function<void()> happens;
        const char* left;
    } cases[] = {
            {"nobody, and one is named again",
                    [&] {
                        devices->addDeviceToList(lamp);
                        EXPECT_EQ(devices->deviceList.size(), 2u);
                    },
                    "lamp"},
            {"it is destroyed", [&] { world().destroyNow(lamp); }, "lever"},
            {"it is switched off", [&] { lamp->setActive(false); }, "lever"},
            {"its zone is", [&] { lamp->get<collider>()->setEnabled(false); }, "lever"},
            {"its zone is, and one leans on its case",
                    [&] {
                        lamp->add<boxCollider>()->setSize({1, 2, 9.5f});
                        lamp->get<collider>()->setEnabled(false);
                    },
                    "lever"},
            {"its zone is, for a moment",
                    [&] {
                        lamp->get<collider>()->setEnabled(false);
                        lamp->get<collider>()->setEnabled(true);
                    },
                    "lamp"},
            {"somebody takes it off the list", [&] { devices->removeDeviceFromList(lamp); }, "lever"},
            {"and all below something",
                    [&] {
                        lamp->transform.setParent(&world().create("crate")->transform);
                        devices->removeDeviceFromListUsingParent(lamp->parent());
                    },
                    "lever"},
            {"all but the lever", [&] { devices->clearDeviceListButOne(lever); }, "lever"},
            {"two in the same moment",
                    [&] {
                        for (const auto& o : {lamp, lever}) devices->removeDeviceFromListExternalCall(o);
                    },
                    ""},
            {"one walks away", [&] { walkAway(); }, ""},
            {"one walks away from what lost its tag",
                    [&] {
                        lamp->setTag("Untagged");
                        walkAway();
                    },
                    ""},
            {"one drives away in it",
                    [&] {
                        devices->setCurrentVehicle(lamp);
                        devices->setDrivingState(true);
                        walkAway();
                    },
                    "lamp"},
            {"one is away for a moment",
                    [&] {
                        body().object().setActive(false);
                        body().object().setActive(true);
                    },
                    "lamp"},
            {"or does not look",
                    [&] {
                        devices->setEnabled(false);
                        devices->setEnabled(true);
                    },
                    "lamp"},
            {"one is carried away without a body",
                    [&] {
                        devices->mainCollider->setEnabled(false);
                        play(0.1f);
                        EXPECT_EQ(chosen(), "lamp");  // as in an act
                        walkAway();
                        play(0.1f);
                        devices->mainCollider->setEnabled(true);
                    },
                    ""},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeLampAndLever();
        EXPECT_EQ(chosen(), "lamp");
        c.happens();
        play(0.1f);
        EXPECT_EQ(chosen(), c.left);
        EXPECT_EQ(devices->deviceListContainsElements, *c.left != 0);
        EXPECT_EQ(devices->existInDeviceList(lamp), std::string(c.left) == "lamp");
        world().clear(true);
    }
}

TEST_F(devicesAround, whoGetsOutFindsWhatIsThere) {
    for (const bool isReset : {false, true}) {
        makeLampAndLever(R"({ "name": "door", "template": "devices/button", "localPosition": [40, 1, 0] }, )");
        devices->setCurrentVehicle(lamp);
        devices->setDrivingState(true);
        walkAway();
        play(0.1f);
        isReset ? devices->disableIcon() : devices->setDrivingState(false);
        play(0.1f);
        EXPECT_EQ(chosen(), "door");
        EXPECT_FALSE(devices->existInDeviceList(lamp));  // the car fell into the sea
        world().clear(true);
    }
}

TEST_F(devicesAround, onlyTheBodyReachesThem) {
    makeLampAndLever(R"({ "name": "far", "template": "devices/button", "localPosition": [8, 1, 0] }, )");
    const auto foot = world().create("foot", &body().object());
    foot->add<boxCollider>()->setTrigger(true);
    foot->transform.setPosition({8, 1, 0});
    play(0.1f);
    EXPECT_FALSE(devices->existInDeviceList(world().find("far")));
    foot->transform.setPosition({0, 1, 0});
    play(0.1f);
    foot->transform.setPosition({20, 1, 0});
    play(0.1f);
    EXPECT_EQ(chosen(), "lamp");
}

TEST_F(devicesAround, theStepsOfOneFrameChooseOnce) {
    makeLampAndLever();
    const auto hand = world().create("hand")->add<puppet>();
    hand->at(callbackKind::step, [&] {
        EXPECT_EQ(chosen(), "lamp");
        lever->transform.setPosition({0, 1, 2});
        EXPECT_EQ(chosen(), "lamp");
        hand->at(callbackKind::step, {});
    });
    frames(1, step);
    frames(1, step);
    EXPECT_EQ(devices->objectToUse, lever);
}

TEST_F(devicesAround, aThingWithoutLabelIsReported) {
    expectLog("WARNING: Device String Action component hasn't been configured on box");
    makeLampAndLever(
            R"({ "name": "box", "tag": "device", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [3, 2, 3] } }, )");
    EXPECT_EQ(chosen(), "box");
}

TEST_F(devicesAround, whatIsInUseStaysChosen) {
    makeLampAndLever();
    EXPECT_EQ(chosen(), "lamp");
    lamp->add<seat>();
    devices->useDevice();
    devices->removeDeviceFromList(lamp);
    build(R"({ "name": "door", "template": "devices/button", "localPosition": [0, 1, 0.5] })");
    play(0.1f);
    EXPECT_EQ(devices->getclosestDevice(true, true), -1);
    EXPECT_EQ(devices->objectToUse, lamp);
    devices->useDevice();
    EXPECT_EQ(chosen(), "door");  // it came near meanwhile
}

TEST_F(devicesAround, theMiddleIsThatOfOnesOwnView) {
    makeLampAndLever(thing("left", 6));
    const auto left = world().find("left");
    left->transform.setPosition({-3, 1, 5});
    lamp->transform.setPosition(eye().position() + eye().forward() * 25);
    lever->transform.setPosition(eye().position() + eye().forward() * 10);
    for (const auto& o : {lamp, left, lever}) devices->addDeviceToList(o);
    devices->getClosestDeviceToCameraCenter = devices->useMaxDistanceToCameraCenter = true;
    for (const camera::viewportRect view : {camera::viewportRect{}, {0, 0, 0.5f, 1}, {0.5f, 0, 0.5f, 1}}) {
        devices->mainCamera->viewport = view;
        EXPECT_EQ(chosen(), "lever");
    }
    devices->removeDeviceFromList(lever);
    EXPECT_EQ(chosen(), "");  // too far off, to the side or ahead
    devices->playerControllerManager->lockedCameraActive = true;
    EXPECT_EQ(chosen(), "left");
}
