#include "abilities/abilities/playerAbilitiesSystem.h"
#include "damage/applyDamage.h"
#include "devices/core/scanElementInfo.h"
#include "devices/core/scannerSystem.h"
#include "devices/core/simpleScannerSystem.h"
#include "platform/graphics/screen.h"
#include "platform/storage/files.h"
#include "platform/ui/uiSlider.h"
#include "tests/camera/viewTest.h"
#include "tests/weapons/armed.h"

class visorTest : public viewTest {
protected:
    /// A block ahead, a board that tells of a dummy to the right.
    void begin() {
        makePlayer(
                R"({ "name": "block", "localPosition": [0, 1.6, 8], "boxCollider": { "size": [3, 6, 1] }, "scanElementInfo": { "dataObject": { "name": "Block", "info": "Of stone." } } },
            { "name": "board", "localPosition": [8, 1.6, 0], "boxCollider": { "size": [1, 6, 3] }, "scanElementInfo": { "dataObject": { "name": "Dummy" }, "dataSceneObject": "scene:dummy" } },
            { "name": "dummy", "template": "playground/harm/dummy", "localPosition": [7, 0, 0] }, )");
        visor = part<scannerSystem>();
        block = world().find("block");
    }

    std::string shown(const ref<uiText>& line) const { return line->text(); }

    ref<scannerSystem> visor;
    ref<sceneObject> block;
};

TEST_F(visorTest, findsScansAndTells) {
    atAllRates([&] {
        begin();
        EXPECT_FALSE(visor->scannerHUD->isActiveInScene());
        hands.tap(keyCode::Insert);
        play(0.5f);
        EXPECT_TRUE(visor->scannerModeIsActivated && rig->isFirstPersonActive() && visor->scannerHUD->isActiveInScene());
        EXPECT_TRUE(visor->scannedObject == block);
        EXPECT_EQ(shown(visor->scanStatus), "SCANNING...");
        EXPECT_LT(visor->slider->value(), 0.8f);
        hands.tap(keyCode::Insert);  // it stays on before a thing
        play(0.2f);
        EXPECT_TRUE(visor->scannerModeIsActivated);
        play(1.6f);
        EXPECT_EQ(shown(visor->objectName) + "|" + shown(visor->objectInfo) + "|" + shown(visor->scanStatus),
                "Block|Of stone.|SCAN COMPLETED");
        EXPECT_TRUE(block->get<scanElementInfo>()->isScanned() && visor->scanIcon->isActive());
        rig->setLookAngleValue({0, 70});
        play(0.5f);
        EXPECT_TRUE(!visor->scannedObject && !visor->scanIcon->isActive());
        EXPECT_EQ(shown(visor->scanStatus), "SCAN VISOR ACTIVE");
        hands.tap(keyCode::Insert);
        play(0.8f);
        EXPECT_FALSE(visor->scannerModeIsActivated || rig->isFirstPersonActive() || visor->scannerHUD->isActiveInScene());
    });
}

TEST_F(visorTest, findsWhoStandsNear) {  // and not only his feet, where his place is
    const vector2 before = screenSize();
    for (const vector2 size : {vector2{1280, 720}, {3840, 2160}}) {
        setScreenSize(toInt(size.x), toInt(size.y));
        begin();
        build(R"({ "name": "guard", "template": "characterBody", "localPosition": [0, 0.05, 2], "playerController": { "usedByAI": true }, "scanElementInfo": { "dataObject": { "name": "Guard" } } })");
        hands.tap(keyCode::Insert);
        play(3);
        EXPECT_EQ(shown(visor->objectName), "Guard") << size.x;
        world().clear(true);
    }
    setScreenSize(toInt(before.x), toInt(before.y));
}

TEST_F(visorTest, forgetsWhatIsGone) {
    for (const bool isDestroyed : {true, false}) {
        SCOPED_TRACE(isDestroyed ? "shot to pieces" : "put into a pocket");
        begin();
        hands.tap(keyCode::Insert);
        play(0.5f);
        ASSERT_TRUE(visor->scanIcon->isActive());
        isDestroyed ? world().destroyNow(block) : block->setActive(false);
        play(2);
        EXPECT_FALSE(visor->scanIcon->isActive());
        EXPECT_EQ(shown(visor->objectName), "");
        world().clear(true);
    }
}

TEST_F(visorTest, isAnAbilityForWhoHasNoKeyForIt) {
    hands.connectGamepad();
    begin();
    rig->setLookAngleValue({0, 70});
    const auto press = [&] {
        hands.press(gamepadButton(1, 6));
        play(0.1f);
        hands.release(gamepadButton(1, 6));
        play(0.4f);
    };
    ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse("Visor"));
    press();
    EXPECT_TRUE(visor->scannerModeIsActivated && visor->scannerHUD->isActiveInScene());
    press();
    EXPECT_FALSE(visor->scannerModeIsActivated || rig->isFirstPersonActive());
}

TEST_F(visorTest, marksWeakSpots) {
    begin();
    const auto board = world().find("board");
    board->transform.setPose(block->transform.position() - vector3{0, 0, 2}, rotation::fromEuler(0, 90, 0));
    world().find("dummy")->transform.setPosition({1.5f, 0, 5});
    hands.tap(keyCode::Insert);
    play(0.5f);
    ASSERT_TRUE(visor->currentScannedObjectHealth);
    std::string all;
    for (const auto& mark : visor->healtWeakSpotList)
        all += mark->healthSpot->text() + (mark->healthElementSceneObject->isActiveInScene() ? " " : "- ");
    EXPECT_EQ(all, "x3 x1 x1 Death x0.5 x0.5 ");
    world().destroyNow(board);
    play(0.1f);
    EXPECT_TRUE(visor->scannedObject == block && !visor->healthInfoParent->object().isActive());
}

TEST_F(visorTest, whoDiesBeforeAThingCanWearItAgain) {
    for (const bool fromHead : {false, true}) {
        begin();
        if (fromHead) rig->changeCameraView();
        hands.tap(keyCode::Insert);
        play(0.3f);
        ASSERT_TRUE(visor->lookingObject);
        visor->disableScanner();
        EXPECT_EQ(rig->isFirstPersonActive(), fromHead);
        EXPECT_FALSE(visor->scannerHUD->isActive());
        visor->enableScanner();
        EXPECT_TRUE(visor->scannerModeIsActivated);
        applyDamage::killCharacter(&body().object());
        play(0.1f);
        EXPECT_FALSE(visor->scannerModeIsActivated);
        hands.tap(keyCode::Insert);  // the dead put none on
        play(0.1f);
        EXPECT_FALSE(visor->scannerModeIsActivated);
        world().clear(true);
    }
}

TEST_F(visorTest, isPutOffByWhomTheGameLeads) {  // or he would go on drawing over the next character's view
    begin();
    hands.tap(keyCode::Insert);
    play(0.3f);
    ASSERT_TRUE(visor->scannerModeIsActivated);
    body().object().broadcast("setUsedByAIState", true);
    EXPECT_FALSE(visor->scannerModeIsActivated || visor->scannerCamera->isActive() || rig->isFirstPersonActive());
}

class armedVisor : public armedTests {};

TEST_F(armedVisor, showsThingsInTheirPlaceWhileOneAims) {
    makePlayer();
    const auto visor = part<scannerSystem>();
    draw();
    tap(keyCode::Insert), seconds(1);
    ASSERT_TRUE(visor->scannerModeIsActivated);
    const float before = visor->mainCamera->fieldOfView;
    hands.press(keyCode::Mouse1), seconds(1);
    EXPECT_LT(visor->mainCamera->fieldOfView, before - 10);
    EXPECT_NEAR(visor->scannerMainCamera->fieldOfView, visor->mainCamera->fieldOfView, 0.01f);
}

using simpleScanner = testScene;

TEST_F(simpleScanner, givesTheCameraBackAsItWas) {
    const auto eye = build(R"({ "camera": {}, "simpleScannerSystem": { "mainCamera": "." } })");
    for (const char* seen : {"Ground", "Default"}) {  // another view has others
        const layerMask before = eye->get<camera>()->layers = layersCalled(seen);
        for (const bool scans : {true, false}) {
            eye->get<simpleScannerSystem>()->toggleCameraEnabledState();
            EXPECT_NE(eye->get<camera>()->layers == before, scans);
        }
    }
}

class scannedThings : public testScene {
protected:
    const std::string file = persistentFolder() + "/dataBase.txt";

    scannedThings() { deleteFile(file); }

    ~scannedThings() override { deleteFile(file); }

    ref<scanElementInfo> make(const char* name) {
        const auto its = world().create(name)->add<scanElementInfo>();
        its->dataObject.name = name;
        return its;
    }

    static std::string ids(const scanElementInfo& any) {
        std::string all;
        for (const auto& its : any.getList()) all += its->name + toText(its->id) + " ";
        return all;
    }
};

TEST_F(scannedThings, areKeptInAFileWithNumbersThatMayRepeat) {
    const auto a = make("a"), b = make("b"), c = make("c"), d = make("d");
    for (const auto& its : {a, b, c, c}) its->saveElement();
    EXPECT_EQ(ids(*a), "a1 b2 c3 ");
    b->removeELement();
    EXPECT_FALSE(b->added);
    d->saveElement();
    EXPECT_EQ(ids(*a), "a1 c3 d3 ");
    d->removeELement();  // not the other one with its number
    EXPECT_EQ(ids(*a), "a1 c3 ");
}

TEST_F(scannedThings, aDamagedFileIsSetAside) {
    ASSERT_TRUE(writeFileSafely(file, "nonsense"));
    expectLog("cannot be read");
    const auto a = make("a");
    a->saveElement();
    EXPECT_EQ(ids(*a), "a1 ");
    for (const auto& other : filesIn(persistentFolder(), "dataBase*"))
        if (other != "dataBase.txt") EXPECT_TRUE(deleteFile(persistentFolder() + "/" + other));
}
