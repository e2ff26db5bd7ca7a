#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/examineObjectSystem.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "platform/ui/canvas.h"
#include "tests/camera/viewTest.h"
#include "ui/menuPause.h"

/// A note on a table, in reach of a player.
class noteTest : public viewTest {
protected:
    void begin(const std::string& more = "", const std::string& examined = "", const std::string& tableMore = "") {
        makePlayer(R"({ "name": "table", "localPosition": [0, 0.4, 1.2], "boxCollider": { "size": [1, 0.8, 1] })" + tableMore
                + R"(, "children": [
          { "name": "note", "tag": "device", "layer": "Ground", "localPosition": [0.2, 0.45, 0], "localRotation": [90, 30, 0], "boxCollider": { "isTrigger": true, "size": [4, 4, 4] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true },
            "moveDeviceToCamera": { "distanceFromCamera": 0.5, "maxZoomDistance": 0.8, "minZoomDistance": 0.3, "zoomSpeed": 1, "layerToExaminateDevices": "Examined", "activateExaminateObjectSystem": true, "deviceTrigger": "."
                )"
                + more + R"( },
            "examineObjectSystem": { "activateActionScreen": false, "objectCanBeRotated": true, "rotationSpeed": 30, "zoomCanBeUsed": true)"
                + examined + R"( },
            "children": [ { "name": "seal", "localPosition": [0, 0, 0.01] }, { "name": "corner", "localPosition": [0.1, 0, 0] } ] } ] }, )");
        note = world().find("table/note");
        mover = note->get<moveDeviceToCamera>();
        examined_ = note->get<examineObjectSystem>();
        user = part<usingDevicesSystem>();
        place = note->transform.position();
        turn = note->transform.rotation();
    }

    bool isBeforeEyes() const {
        return note->transform.parent() == ref<transform>(&eye())
                && distance(note->transform.position(), eye().pointToWorld({0, 0, 0.5f})) < 0.001f;
    }

    /// What is not as before.
    std::string missing() const {
        std::string all;
        const auto check = [&](bool isThere, const char* what) {
            if (!isThere) all += what;
        };
        const playerController& c = *rig->playerControllerManager;
        if (note) {
            check(distance(note->transform.position(), place) < 0.001f && angleBetween(note->transform.rotation(), turn) < 0.1f, "place ");
            check(note->layer() == layerIndexNamed("Ground") && world().find("table/note/seal")
                            && note->transform.child(0)->object().layer() == 0,
                    "layers ");
            check(note->get<boxCollider>()->isEnabled(), "trigger ");
            check(!mover->deviceEnabled && !examined_->usingDevice && !note->get<electronicDevice>()->usingDevice, "rest ");
        }
        check(!user->getExaminateDevicesCamera()->isEnabled() && !user->isExaminingObject(), "eyes ");
        check(!c.isUsingDevice() && c.canPlayerMove() && c.getGravityCenter()->object().isActiveInScene(), "player ");
        return all;
    }

    ref<sceneObject> note;
    ref<moveDeviceToCamera> mover;
    ref<examineObjectSystem> examined_;
    ref<usingDevicesSystem> user;
    vector3 place;
    rotation turn;
};

TEST_F(noteTest, comesBeforeTheEyesAndGoesHome) {
    for (const char* how : {"", R"(, "useFixedLerpMovement": false, "cameraMovementSpeedThirdPerson": 9)"})
        atAllRates([&] {
            begin(how);
            EXPECT_EQ(missing(), "");
            user->useDevice();
            play(0.25f);
            EXPECT_FALSE(isBeforeEyes());
            play(0.6f);
            EXPECT_TRUE(isBeforeEyes() && angleBetween(note->transform.localRotation(), {}) < 0.1f);
            EXPECT_EQ(note->layer(), layerIndexNamed("Examined"));
            EXPECT_EQ(missing(), "place layers trigger rest eyes player ");
            user->useDevice();
            EXPECT_EQ(note->layer(), layerIndexNamed("Examined"));  // until it is there
            play(0.9f);
            EXPECT_EQ(missing(), "");
        });
}

TEST_F(noteTest, allIsBackHoweverItEnds) {
    const struct {
        const char* what;
        std::function<void()> ends;
        bool atOnce;
        const char* missing = "";
    } cases[] = {
            {"he leaves", [&] { user->useDevice(); }, false},
            {"he leaves, takes it up and leaves",
                    [&] {
                        for (int i = 0; i < 3; ++i) user->useDevice(), play(0.1f);
                    },
                    false},
            {"he dies", [&] { applyDamage::killCharacter(&body().object()); }, false, "player "},
            {"the game leads him for a while",
                    [&] {
                        body().object().broadcast("setUsedByAIState", true), play(0.1f),
                                body().object().broadcast("setUsedByAIState", false);
                    },
                    false},
            {"another character takes his place", [&] { player->setActive(false), player->setActive(true); }, true},
            {"it is switched off and on", [&] { note->setActive(false), note->setActive(true); }, true},
            {"it is destroyed", [&] { world().destroyNow(note); }, true},
            {"its table is switched off and on",
                    [&] {
                        const auto table = world().find("table");
                        table->setActive(false), table->setActive(true), user->letGo();
                    },
                    false},
            {"somebody takes it from there", [&] { note->transform.setParent({}), play(0.1f); }, true},
            {"after a pause",
                    [&] {
                        const auto menus = world().first<menuPause>();
                        menus->pauseGame(), play(0.1f), menus->pauseGame(), play(0.1f);
                        EXPECT_TRUE(mover->deviceEnabled);
                        user->useDevice();
                    },
                    false},
    };

    for (const float used : {0.2f, 0.8f})  // on the way there, and there
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what);
            begin();
            user->useDevice();
            play(used);
            c.ends();
            if (c.atOnce) EXPECT_EQ(missing(), "");
            play(0.9f);
            EXPECT_EQ(missing(), c.missing);
            world().clear(true);
        }
}

TEST_F(noteTest, staysWhereItsTableWas) {
    begin();
    user->useDevice();
    play(0.7f);
    world().destroyNow(world().find("table"));
    play(0.1f);
    EXPECT_TRUE(note && isBeforeEyes());
    user->useDevice();
    play(0.7f);
    EXPECT_LT(distance(note->transform.position(), place), 0.001f);
    world().destroyNow(player);
    EXPECT_TRUE(bool(note));
}

TEST_F(noteTest, aLooseThingGoesBackToWhereItLayAndOnlyThereFallsAgain) {
    for (const auto& [isOnBoard, middle] : {std::pair(true, 0.f), {true, 0.1f}, {false, 0.f}}) {
        SCOPED_TRACE(std::string(isOnBoard ? "on a ferry" : "fallen off it") + (middle > 0 ? ", named by its foot" : ""));
        makePlayer(R"({ "name": "ferry", "children": [ { "name": "deck", "localPosition": [)" + std::string(isOnBoard ? "0" : "9")
                + R"(, 0.05, 1.2], "boxCollider": { "size": [1, 0.1, 1] } }, { "name": "stone", "tag": "device", "localPosition": [0, 1, 1.2], "rigidBody": {}, "boxCollider": { "size": [0.2, 0.2, 0.2], "center": [0, )"
                + toText(middle) + R"(, 0] }, "children": [ { "name": "near", "boxCollider": { "isTrigger": true, "size": [4, 4, 4] } } ],
        "deviceStringAction": { "deviceAction": "Use", "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true }, "moveDeviceToCamera": { "distanceFromCamera": 0.5, "objectHasActiveRigidbody": true, "colliderListToDisable": ["."] } } ] }, )");
        const auto ferry = world().find("ferry"), stone = world().find("ferry/stone");
        const auto mover = stone->get<moveDeviceToCamera>();
        const vector3 lay = stone->transform.position();
        EXPECT_NEAR(lay.y + middle, isOnBoard ? 0.2f : 0.1f, 0.02f);
        mover->setCurrentPlayer(&body().object());
        mover->moveCamera(true);
        play(1);
        EXPECT_LT(distance(stone->transform.position(), eye().pointToWorld({0, 0, 0.5f})), 0.01f);
        ferry->transform.move({2, 0, 0});
        mover->moveCamera(false);
        play(0.3f);
        EXPECT_TRUE(stone->get<rigidBody>()->isKinematic());
        play(0.5f);
        EXPECT_TRUE(!stone->get<rigidBody>()->isKinematic() && stone->get<rigidBody>()->useGravity());
        EXPECT_LT(distance(stone->transform.position(), lay + vector3(isOnBoard ? 2 : 0, 0, 0)), 0.03f);
        world().clear(true);
    }
}

TEST_F(noteTest, isTurnedByDragsAndZoomed) {
    begin();
    const auto drag = [&] {
        hands.placeMouse({600, 300});
        play(0.1f);
        hands.press(keyCode::Mouse0);
        play(0.1f);
        for (int i = 0; i < 10; ++i) hands.moveMouse({10, 0}), play(0.05f);
        hands.release(keyCode::Mouse0);
        play(0.1f);
        return note->transform.localEulerAngles().y;
    };
    user->useDevice();
    play(0.7f);
    hands.moveMouse({100, 0});  // nobody holds it
    play(0.1f);
    EXPECT_TRUE(isBeforeEyes() && angleBetween(note->transform.localRotation(), {}) < 0.1f);
    EXPECT_NEAR(drag(), 360 - 5 * 30 * degreesToRadians * 10, 0.5f);
    examined_->setRotationState(false);  // a finger turns something on it
    const float turned = note->transform.localEulerAngles().y;
    EXPECT_NEAR(drag(), turned, 0.01f);
    examined_->setRotationState(true);
    hands.press(keyCode::S);
    play(1);
    hands.release(keyCode::S);
    play(0.6f);
    EXPECT_NEAR(note->transform.localPosition().z, 0.8f, 0.001f);
    hands.tap(keyCode::R);
    play(0.6f);
    EXPECT_TRUE(isBeforeEyes() && angleBetween(note->transform.localRotation(), {}) < 0.1f);
}

TEST_F(noteTest, isTurnedRightAfterItWasZoomed) {
    begin();
    user->useDevice(), play(0.7f);
    hands.placeMouse({600, 300}), play(0.1f);
    hold({keyCode::S}, 0.2f);
    hands.press(keyCode::Mouse0), frames(1);
    for (int i = 0; i < 10; ++i) hands.moveMouse({10, 0}), frames(1);
    hands.release(keyCode::Mouse0), play(1);
    EXPECT_GT(angleBetween(note->transform.localRotation(), {}), 20);
}

TEST_F(noteTest, whatItsPlacesBeginEndsWithIt) {
    const auto press = [&](const std::string& seal) {
        begin("", R"(, "examinePlaceList": [ { "examinePlaceTransform": "seal")" + seal + R"( } ])");
        tap(keyCode::E), play(0.8f);
        ASSERT_TRUE(examined_->usingDevice);
        examined_->checkExaminePlaceInfo(note->transform.find("seal"));
        play(1);
    };
    press(R"(, "showMessageOnPress": true, "messageOnPress": "It breaks.")");
    EXPECT_TRUE(user->interactionMessageSceneObject->isActive());
    tap(keyCode::E), play(1);
    EXPECT_FALSE(examined_->usingDevice || user->interactionMessageSceneObject->isActive());
    world().clear(true);
    press(R"(, "stopUseObjectOnPress": true, "pausePlayerInteractionButtonOnPress": true)");
    EXPECT_FALSE(examined_->usingDevice);
    tap(keyCode::E), play(1);
    EXPECT_TRUE(examined_->usingDevice) << "the use key is back";
}

TEST_F(noteTest, itsPlacesWantToBePressedInOrder) {
    begin("",
            R"(, "pressPlacesInOrder": true, "examinePlaceList": [ { "examinePlaceTransform": "seal", "disableElementPlaceAfterPress": true }, { "examinePlaceTransform": "seal", "elementPlaceDisabled": true },
        { "examinePlaceTransform": "corner", "stopUseObjectOnPress": true, "disableObjectInteractionOnPress": true, "useEventOnPress": true, "eventOnPress": [ { "on": "seal", "call": "setActive", "with": false } ] } ])");
    examined_->examinePlaceList[1]->examinePlaceTransform = nullptr;
    user->useDevice();
    play(0.7f);
    const ref<transform> seal = note->transform.find("seal"), corner = note->transform.find("corner");
    examined_->checkExaminePlaceInfo(seal);
    EXPECT_EQ(examined_->currentPlacePressedIndex, 1);
    examined_->checkExaminePlaceInfo(corner);
    EXPECT_EQ(examined_->currentPlacePressedIndex, 0);
    EXPECT_TRUE(user->isUsing(note));
    examined_->checkExaminePlaceInfo(seal);
    ++examined_->currentPlacePressedIndex;  // the second place needs no press
    examined_->checkExaminePlaceInfo(corner);
    EXPECT_FALSE(user->isUsing(note) || seal->object().isActive());
    play(0.9f);
    EXPECT_FALSE(note->get<boxCollider>()->isEnabled());  // it was the last time
}

TEST_F(noteTest, aFindIsLookedAtBeforeItIsTakenOrLeft) {
    for (const bool takes : {true, false}) {
        makePlayer(
                R"({ "name": "gem", "template": "things/gem", "localPosition": [0, 0.2, 1], "pickUpObject": { "canBeExamined": true, "usePickupIconOnScreen": false }, "electronicDevice": { "useOnlyForTrigger": false, "useMoveCameraToDevice": true },
            "moveDeviceToCamera": { "distanceFromCamera": 0.8, "objectHasActiveRigidbody": true, "colliderListToDisable": ["."], "activateExaminateObjectSystem": true },
            "examineObjectSystem": { "activateActionScreen": false, "useSecundaryCancelExamineFunction": true, "secundaryCancelExamineFunction": [ { "call": "cancelPickObject" } ] } }, { "template": "managers/things" }, )");
        const ref<sceneObject> gem = world().find("gem");
        const vector3 lay = gem->transform.position();
        user = part<usingDevicesSystem>();
        user->useDevice();
        play(0.7f);
        EXPECT_TRUE(gem->transform.parent() == ref<transform>(&eye()) && user->isExaminingObject());
        takes ? user->useDevice() : hands.tap(keyCode::X);
        play(0.9f);
        EXPECT_EQ(gem && gem->isActive(), !takes);
        if (!takes) EXPECT_LT(distance(gem->transform.position(), lay), 0.05f);
        EXPECT_TRUE(!user->isExaminingObject() && !rig->playerControllerManager->isUsingDevice()
                && rig->playerControllerManager->canPlayerMove());
        world().clear(true);
    }
}

TEST_F(noteTest, doesNotPushWhoHoldsIt) {
    for (const bool firstPerson : {false, true}) {
        makePlayer(
                R"({ "name": "book", "tag": "device", "localPosition": [0, 0.3, 1], "rigidBody": {}, "boxCollider": { "size": [0.3, 0.2, 0.4] }, "sphereCollider": { "isTrigger": true, "radius": 1.5 },
            "deviceStringAction": { "deviceAction": "Look at", "showIcon": true }, "electronicDevice": { "useMoveCameraToDevice": true }, "moveDeviceToCamera": { "distanceFromCamera": 0.5, "objectHasActiveRigidbody": true } }, )");
        if (firstPerson) rig->changeCameraToThirdOrFirstView(), play(1);
        const vector3 stood = body().position();
        part<usingDevicesSystem>()->useDevice();
        play(2);
        EXPECT_TRUE(world().first<moveDeviceToCamera>()->deviceEnabled);
        EXPECT_LT(distance(body().position(), stood), 0.05f) << firstPerson;
        world().clear(true);
    }
}

TEST_F(noteTest, isNotBlurredWithWhatLiesBehindIt) {
    begin(R"(, "useBlurUIPanel": true)");
    user->useDevice();
    play(1);
    EXPECT_TRUE(isBeforeEyes() && part<menuPause>()->blurUIPanelActive);
    const auto sheet = part<menuPause>()->blurUIPanel->getAbove<canvas>();
    ASSERT_TRUE(sheet->isDrawnByCamera());
    EXPECT_LT(sheet->drawnBy()->drawOrder, user->getExaminateDevicesCamera()->drawOrder);
}
