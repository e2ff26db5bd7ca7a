#include "blocks/screenPoint.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/inputManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/ui/uiText.h"
#include "tests/devices/seat.h"
#include "tests/ui/targets/targetsTest.h"

/// What a player sees of the things that he can use: a lever in front of him, and a sofa a little farther on.
class iconOverThings : public targetsTest {
protected:
    void makeThings(const std::string& more = "") {
        makePlayer(thing("lever", 2, R"("seat": { "keeps": false })") + thing("sofa", 3, R"("seat": {})") + more);
        devices = body().object().get<usingDevicesSystem>();
        lever = world().find("lever");
        sofa = world().find("sofa");
        label = lever->get<deviceStringAction>();
        play(0.1f);
    }

    static std::string thing(const std::string& name, float z, const std::string& more) {
        return R"({ "name": ")" + name + R"(", "tag": "device", "localPosition": [0, 1, )" + toText(z)
                + R"(], "boxCollider": { "isTrigger": true, "size": [6, 2, 8] },
            "deviceStringAction": { "deviceName": "The )"
                + name
                + R"(", "deviceAction": "Use", "showIcon": true, "showTouchIconButton": true, "actionOffset": 0.5 }, "outlineObjectSystem": {}, )"
                + more + " }, ";
    }

    bool isShown() const {
        EXPECT_EQ(devices->getCurrentIconButtonState(), devices->iconButton->isActiveInScene());
        return devices->getCurrentIconButtonState();
    }

    std::string shown() const {
        if (!isShown()) return "";
        const auto key = devices->keyText->object().isActiveInScene() ? devices->keyText->text()
                : devices->touchButtonIcon->isActiveInScene()         ? "finger"
                                                                      : "";
        return key + " " + devices->actionText->text() + " " + devices->objectNameText->text();
    }

    ref<usingDevicesSystem> devices;
    ref<sceneObject> lever, sofa;
    ref<deviceStringAction> label;
};

TEST_F(iconOverThings, itStandsOverWhatTheKeyWillUse) {
    atAllRates([&] {
        makeThings();
        EXPECT_EQ(shown(), "E Use The lever");
        hands.moveMouse({30, 0});  // the view turns
        play(0.1f);
        expectOver(devices->iconButtonRectTransform, {0, 1.5f, 2});
        label->setDeviceAction("Close");  // by somebody else
        play(0.1f);
        EXPECT_EQ(shown(), "E Close The lever");
        lever->transform.setPosition({0, 1, -3.9f});
        sofa->setActive(false);
        play(0.1f);
        EXPECT_TRUE(devices->objectToUse == lever && !isShown()) << "behind the camera";
        world().destroyNow(lever);
        sofa->setActive(true);
        play(0.1f);
        EXPECT_EQ(shown(), "E Use The sofa");
        sofa->setActive(false);
        play(0.1f);
        EXPECT_FALSE(isShown() || devices->touchButton->isActive());
    });
}

/// Beside somebody it named his neighbour.
TEST_F(iconOverThings, itHangsRightOverWhatIsHigherThanOneself) {
    makeThings();
    lever->transform.setPosition({0, 2, 2});
    play(0.1f);
    const uiRect& its = *devices->iconButtonRectTransform;
    const screenPoint point({0, 2.5f, 2}, devices->mainCamera, its.canvas());
    EXPECT_NEAR(its.anchoredPosition().x + its.width() * (0.5f - its.pivot().x), point.canvasPosition.x, 1);
}

TEST_F(iconOverThings, itPromisesNothingWhileTheKeyRests) {
    makeThings();
    devices->setPauseUseDeviceButtonForDurationState(1);
    play(0.5f);
    EXPECT_EQ(shown(), "");
    play(0.7f);
    EXPECT_EQ(shown(), "E Use The lever");
}

TEST_F(iconOverThings, itKeepsAboveWhatStandsAtTheLowerEdge) {
    makeThings();
    sofa->setActive(false);
    const auto icon = devices->iconButtonRectTransform;
    float lowest = icon->anchoredPosition().y;
    for (float z = 2; z > -4 && isShown(); z -= 0.1f) {
        lowest = std::min(lowest, icon->anchoredPosition().y);
        lever->transform.setPosition({0, -0.5f, z});
        play(0.1f);
    }
    EXPECT_FALSE(isShown()) << "it went out of the view";
    EXPECT_NEAR(lowest, 94 - icon->canvas()->size().y / 2, 0.1f);
}

/// The key's letter lay under them.
TEST_F(iconOverThings, itKeepsBesideTheAbilitiesAtTheLeftEdge) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" },
        { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0.05, 0] }, )"
            + thing("lever", 2, R"("seat": {})") + R"({ "name": "end" } ])");
    const auto its = world().find("player/body")->get<usingDevicesSystem>();
    const auto corner = [](const ref<sceneObject>& o, float share) {  // 0: the lower left one, 1: the upper right one
        const uiRect& r = *o->get<uiRect>();
        return o->transform.pointToWorld({r.width() * (share - r.pivot().x), r.height() * (share - r.pivot().y), 0});
    };
    const std::string keys = "player/abilities/keys/";
    int count = 0;
    for (float x = 0; x > -5; x -= 0.1f) {
        world().find("lever")->transform.setPosition({x, 1, 2}), play(0.1f);
        if (!its->getCurrentIconButtonState()) continue;
        const vector3 low = corner(its->iconButton, 0), high = corner(its->iconButton, 1);
        const bool isBeside = low.x > corner(world().find(keys + "right"), 1).x;
        EXPECT_TRUE(isBeside || low.y > corner(world().find(keys + "up"), 1).y || high.y < corner(world().find(keys + "down"), 0).y) << x;
        ++count;
    }
    EXPECT_GT(count, 20);
}

TEST_F(iconOverThings, theLabelSaysWhetherThereIsOne) {
    makeThings();

    const struct {
        const char* what;
        std::function<void()> set;
        bool isShown;
    } cases[] = {
            {"it says nothing", [&] { label->setDeviceAction(""); }, false},
            {"now it does", [&] { label->setDeviceAction("Pull"); }, true},
            {"its icon is off", [&] { label->disableIcon(); }, false},
            {"and on again", [&] { label->enableIcon(); }, true},
            {"it shows none", [&] { label->showIcon = false; }, false},
            {"it does again", [&] { label->showIcon = true; }, true},
            {"somebody forbids it", [&] { devices->setIconButtonCanBeShownState(false); }, false},
            {"whatever the label says", [&] { label->setDeviceAction("Push"); }, false},
            {"until it is allowed", [&] { devices->setIconButtonCanBeShownState(true); }, true},
            {"in the vehicle", [&] { devices->setDrivingState(true); }, false},
            {"and out of it", [&] { devices->disableIcon(); }, true},
            {"the game leads the character", [&] { devices->setUsedByAIState(true); }, false},
            {"the player is back", [&] { devices->setUsedByAIState(false); }, true},
            {"the character sleeps", [&] { body().object().setActive(false); }, false},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        c.set();
        play(0.1f);
        EXPECT_EQ(isShown(), c.isShown);
    }
}

TEST_F(iconOverThings, aPickupTellsHowManyThereAre) {
    makeThings();
    const auto pickup = lever->add<pickUpObject>();
    pickup->pickUpOption = pickUpMode::button;
    const auto amount = [&] {
        return play(0.1f), devices->currentDeviceAmountTextPanel->isActive() ? devices->currentDeviceAmountText->text() : "";
    };
    for (const auto& [count, whenAsked, expected] : {std::tuple{1, false, ""}, {1, true, "x 1"}, {3, false, "x 3"}, {0, true, ""}}) {
        pickup->amount = count;
        devices->usePickUpAmountIfEqualToOne = whenAsked;
        EXPECT_EQ(amount(), expected);
        EXPECT_TRUE(devices->currentDeviceIsPickup);
    }
    pickup->amount = 3;
    devices->showCurrentDeviceAmount = false;
    EXPECT_EQ(amount(), "");
    lever->setActive(false);
    play(0.1f);
    EXPECT_FALSE(devices->currentDeviceIsPickup);
}

TEST_F(iconOverThings, itNamesTheKeyOfWhateverOneHasInHand) {
    makeThings(R"({ "gameManager": {} }, )");
    const auto input = world().first<inputManager>();
    input->setKeyboardControls(false);
    play(0.1f);
    EXPECT_EQ(shown(), "finger Use The lever");
    EXPECT_TRUE(devices->touchButton->isActive());
    input->setKeyboardControls(true);
    devices->extraTextStartActionKey = "[", devices->extraTextEndActionKey = "]";
    play(0.1f);
    EXPECT_EQ(shown(), "[E] Use The lever");
}

TEST_F(iconOverThings, itsSizeAndLookAreTheLabels) {
    makeThings();
    EXPECT_EQ(devices->objectNameText->fontSize(), 14);
    label->setTextFontSizeActive = true;
    label->textFontSize = 20;
    play(0.1f);
    EXPECT_EQ(devices->objectNameText->fontSize(), 20);

    const auto sheet = devices->iconButton->transform.parent();
    const auto place = world().create("place", &sheet->object());
    place->add<uiRect>()->setAnchoredPosition({-100, 40});
    devices->useIconButtonInfoList = true;
    for (const char* name : {"Default", "Gold", "Gold"}) {
        const auto look = std::make_shared<usingDevicesSystem::iconButtonInfo>();
        look->Name = name;
        look->iconButtonPanel = world().create(name, devices->iconButton);
        look->actionText = look->iconButtonPanel->add<uiText>();
        look->useFixedPosition = true;
        look->fixedPositionTransform = &place->transform;
        devices->iconButtonInfoList.push_back(look);
    }
    const auto looks = [&] {
        std::string all;
        for (const auto& l : devices->iconButtonInfoList) all += l->iconButtonPanel->isActive() ? l->actionText->text() + " " : "- ";
        return all;
    };
    label->useCustomIconButtonInfo = label->useFixedDeviceIconPosition = true;
    label->customIconButtonInfoName = "Gold";
    devices->clearDeviceList();
    devices->addDeviceToList(lever);
    play(0.1f);
    EXPECT_EQ(looks(), "- - Use ");
    EXPECT_LT(distance(devices->iconButtonRectTransform->anchoredPosition(), vector2{-100, 40}), 0.5f);
    devices->clearDeviceList();
    devices->addDeviceToList(sofa);
    play(0.1f);
    EXPECT_EQ(looks(), "Use - - ");
    expectOver(devices->iconButtonRectTransform, {0, 1.5f, 3});
    sofa->setActive(false);
    play(0.1f);
    EXPECT_EQ(looks(), "- - - ");
}

TEST_F(iconOverThings, theOthersHaveMarks) {
    makeThings();
    devices->showDetectedDevicesIconOnScreen = true;
    devices->detectedDevicesIconTemplate = world().create("mark");
    devices->detectedDevicesIconTemplate->add<uiRect>();
    devices->detectedDevicesIconParent = devices->iconButton->transform.parent();
    devices->clearDeviceList();
    devices->addDeviceToList(lever);
    devices->addDeviceToList(sofa);
    play(0.1f);
    const auto isMarked = [&](int place) { return devices->deviceList[place]->deviceIcon->isActive(); };
    EXPECT_TRUE(!isMarked(0) && isMarked(1));
    expectOver(devices->deviceList[1]->deviceIconRectTransform, {0, 1, 3});
    label->showIcon = false;
    play(0.1f);
    EXPECT_TRUE(isMarked(1));
    devices->setExamineteDevicesCameraState(true, false);
    play(0.1f);
    EXPECT_FALSE(isMarked(1)) << "though there was no icon to be hidden";
    devices->setExamineteDevicesCameraState(false, false);
    sofa->transform.setPosition({0, 1, -3.9f});
    play(0.1f);
    EXPECT_FALSE(isMarked(1));
}

TEST_F(iconOverThings, partsOfAThingAreUsedEachByItself) {
    atAllRates([&] {
        const auto button = [](const std::string& name) {
            return R"({ "name": ")" + name
                    + R"(", "localPosition": [9, 0, 4], "boxCollider": { "size": [1, 8, 0.2] }, "deviceStringAction": { "deviceName": ")"
                    + name + R"(", "deviceAction": "Press" }, "seat": {} }, )";
        };
        makeThings(button("left") + button("right"));
        sofa->setActive(false);
        label->useRaycastToDetectDeviceParts = true;
        devices->raycastDistance = 9;
        devices->clearDeviceList();
        devices->addDeviceToList(lever);
        play(0.1f);
        EXPECT_EQ(shown(), "E Use The lever");
        const auto left = world().find("left"), right = world().find("right");
        left->transform.setPosition({0, 0, 4});
        play(0.1f);
        EXPECT_EQ(shown(), "E Press left");
        left->transform.setPosition({9, 0, 4});
        right->transform.setPosition({0, 0, 4});
        play(0.1f);
        EXPECT_TRUE(shown() == "E Press right" && devices->isCurrentDeviceToUseFound(lever));
        right->transform.setPosition({9, 0, 4});
        play(0.1f);
        EXPECT_EQ(shown(), "") << "nothing ahead";
        right->transform.setPosition({0, 0, 4});
        play(0.1f);
        devices->useDevice();
        right->transform.setPosition({9, 0, 4});
        play(0.1f);
        EXPECT_TRUE(devices->isUsing(right)) << "the choice rests";
        devices->useDevice();
        play(0.1f);
        EXPECT_TRUE(!devices->playerControllerManager->isUsingDevice() && right->get<seat>()->uses == 2);
    });
}

TEST_F(iconOverThings, theLineIsAroundWhatTheKeyWouldStartToUse) {
    makeThings();
    const auto lines = [&] {
        std::string all;
        for (const auto& o : {lever, sofa})
            if (o && o->get<outlineObjectSystem>()->isOutlineActive()) all += o->name;
        EXPECT_EQ(devices->currentDeviceToUseFound ? devices->currentDeviceToUseFound->name : "", all);
        return all;
    };
    EXPECT_EQ(lines(), "lever");
    devices->useCurrentDevice(sofa);
    EXPECT_EQ(lines(), "");
    play(0.1f);
    EXPECT_EQ(lines(), "");
    devices->useDevice();
    play(0.1f);
    EXPECT_EQ(lines(), "lever");
    world().destroyNow(lever);
    play(0.1f);
    EXPECT_EQ(lines(), "sofa");
    body().object().setActive(false);
    EXPECT_EQ(lines(), "");
}
