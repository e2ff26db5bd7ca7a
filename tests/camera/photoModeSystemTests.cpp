#include "camera/cameraCaptureSystem.h"
#include "camera/effects/cameraEffectSystem.h"
#include "camera/photoModeSystem.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/graphics/image.h"
#include "platform/storage/files.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRawImage.h"
#include "tests/camera/viewTest.h"
#include "ui/menuPause.h"

class photos : public viewTest {
protected:
    void begin() {
        makePlayer();
        mode = world().find("player/photos")->get<photoModeSystem>();
        gallery = world().find("player/menus")->get<cameraCaptureSystem>();
        gallery->useScreenResolution = false;
        gallery->captureResolution = {64.7f, 48.2f};
        for (const auto& f : filesIn(folder())) deleteFile(folder() + f);
    }

    std::string folder() const { return persistentFolder() + "/Captures/"; }

    ref<photoModeSystem> mode;
    ref<cameraCaptureSystem> gallery;
};

TEST_F(photos, areFilesThatTheGalleryShows) {
    begin();
    gallery->takeCapture(rig->mainCamera);
    play(0.1f);
    gallery->takeCapture(rig->mainCamera);
    writeFileSafely(folder() + "broken.png", "no picture");
    gallery->openCaptureGallery();
    ASSERT_EQ(gallery->captureList.size(), 3u);
    int pictures = 0;
    for (const auto& slot : gallery->captureList) pictures += bool(slot->capture->texture());
    EXPECT_EQ(pictures, 2);
    const std::string first = gallery->captureList[0]->fileName;
    const auto file = readFile(folder() + first);
    const auto seen = decodeImage({file->begin(), file->end()});
    EXPECT_EQ(seen->width, 64);
    EXPECT_EQ(seen->height, 48);

    gallery->getSaveButtonSelected(gallery->captureList[0]->button);
    gallery->expandCapture();
    EXPECT_TRUE(gallery->expandedCaptureMenu->isActive());
    gallery->expandPreviousCapture();
    EXPECT_EQ(gallery->currentCaptureIndex, 2);
    for (int i = 0; i < 3; ++i, gallery->expandNextCapture())
        EXPECT_EQ(gallery->expandedCaptureImage->color() == color(), bool(gallery->expandedCaptureImage->texture()))
                << "what is no picture is grey, large or small";
    gallery->expandNextCapture();
    for (int left = 2; left >= 0; --left) {
        gallery->deleteExpandedCapture();
        EXPECT_EQ(filesIn(folder()).size(), static_cast<std::size_t>(left));
        EXPECT_EQ(gallery->expandedCaptureMenu->isActive(), left > 0);
    }
}

/// A hundred whole ones took 800 MB.
TEST_F(photos, areWholeOnlyWhenEnlarged) {
    begin();
    gallery->captureResolution = {1280, 720};
    gallery->takeCapture(rig->mainCamera);
    gallery->openCaptureGallery();
    gallery->getSaveButtonSelected(gallery->captureList[0]->button);
    gallery->expandCapture();
    EXPECT_EQ(gallery->captureList[0]->capture->texture()->width(), 640);
    EXPECT_EQ(gallery->expandedCaptureImage->texture()->width(), 1280);
    deleteFile(folder() + gallery->captureList[0]->fileName);  // outside the game
    gallery->expandCapture();
    EXPECT_TRUE(gallery->expandedCaptureImage->texture()) << "a white square";
}

/// Whoever pages on is asked anew.
TEST_F(photos, noneIsDeletedUnasked) {
    begin();
    for (int i = 0; i < 2; ++i) gallery->takeCapture(rig->mainCamera);
    gallery->openCaptureGallery();
    gallery->getSaveButtonSelected(gallery->captureList[0]->button);
    gallery->expandCapture();
    const auto button = gallery->expandedCaptureMenu->transform.find("delete")->object().get<uiButton>();
    const auto press = [&] { return button->onClick(button), play(0.5f), filesIn(folder()).size(); };
    EXPECT_EQ(press(), 2u);
    gallery->expandNextCapture();
    EXPECT_EQ(press(), 2u);
    EXPECT_EQ(press(), 1u);
}

/// Another one in the place of one that was deleted is seen, though their number is the same.
TEST_F(photos, theGalleryKnowsThemByName) {
    begin();
    gallery->takeCapture(rig->mainCamera);
    gallery->openCaptureGallery();
    const std::string name = gallery->captureList[0]->fileName;
    deleteFile(folder() + name);
    gallery->takeCapture(rig->mainCamera);
    gallery->openCaptureGallery();
    ASSERT_EQ(gallery->captureList.size(), 1u);
    EXPECT_NE(gallery->captureList[0]->fileName, name);
}

TEST_F(photos, theCameraFliesWhileTheGameStandsAndComesBack) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        begin();
        play(0.5f, rate);
        const vector3 place = eye().position(), stand = body().position();
        hands.tap(keyCode::P);
        play(0.1f, rate);
        EXPECT_EQ(gameTime().scale, 0);
        hands.press(keyCode::W);
        play(1, rate);
        hands.release(keyCode::W);
        play(0.1f, rate);
        EXPECT_NEAR(distance(eye().position(), place), 5, 0.5f);
        EXPECT_LT(distance(body().position(), stand), 0.01f);
        hands.tap(keyCode::P);
        play(2, rate);
        EXPECT_EQ(gameTime().scale, 1);
        EXPECT_LT(distance(eye().position(), place), 0.2f);
        hands.press(keyCode::W);
        play(1, rate);
        hands.release(keyCode::W);
        EXPECT_GT(distance(body().position(), stand), 1);
    }
}

TEST_F(photos, tellWhoWaitsForOne) {
    for (const std::string who :
            {R"("boxCollider": { "size": [1, 9, 1] })", R"("template": "characterBody", "playerController": { "usedByAI": true })"}) {
        begin();
        build(R"([ { "name": "model", "localPosition": [0.45, 0.05, 5], "eventObjectFoundOnCaptureSystem": { "eventToCallOnCapture": [ { "call": "move", "with": [0, 0, 9] } ] }, )"
                + who + R"( },
            { "localPosition": [0, 2, 3], "boxCollider": { "isTrigger": true, "size": [9, 9, 1] } } ])");
        play(0.5f);
        hands.tap(keyCode::P);
        play(0.1f);
        hands.tap(keyCode::E);
        play(0.1f);
        EXPECT_NEAR(world().find("model")->transform.position().z, 14, 0.1f) << who;
        world().clear(true);
    }
}

TEST_F(photos, keysThatWereOffBeforeStayOff) {
    begin();
    play(0.2f);
    const auto isOn = [&](std::string_view name) {
        for (const auto& group : mode->playerInput->multiAxesList)
            if (group->axesName == name) return group->currentlyActive;
        return false;
    };
    mode->playerInput->setPlayerInputMultiAxesState(false, "Hands");
    mode->setPhotoModeActiveState(true);
    EXPECT_FALSE(isOn("Movement"));
    mode->setPhotoModeActiveState(false);
    EXPECT_TRUE(isOn("Movement"));
    EXPECT_FALSE(isOn("Hands"));
}

/// A steady turn goes on by itself, until the look has the camera again.
TEST_F(photos, theViewIsHeldByAKey) {
    begin();
    play(0.2f);
    hands.tap(keyCode::P);
    const auto turned = [&](float look) {
        mode->playerInput->setManuaInputValues({}, {look, 0});
        const float before = heading();
        play(0.2f);
        return std::abs(deltaAngle(before, heading()));
    };
    EXPECT_GT(turned(0.5f), 5);
    hands.tap(keyCode::R);
    play(0.02f);
    EXPECT_GT(turned(0), 5);
    hands.tap(keyCode::R);
    turned(0);
    EXPECT_LT(turned(0), 1);
}

/// The same key changes the view in play and the filter in photo mode.
TEST_F(photos, showWhoLooksOutOfHisOwnEyes) {
    begin();
    play(0.2f);
    const auto filters = rig->mainCamera->object().get<cameraEffectSystem>();
    const auto isSeen = [&] { return mode->playerControllerManager->characterMeshSceneObject->isActive(); };
    hands.tap(keyCode::V);
    play(2);
    EXPECT_FALSE(filters->cameraEffectActive);
    EXPECT_FALSE(isSeen());
    hands.tap(keyCode::P);
    play(0.1f);
    hands.tap(keyCode::V);
    hands.press(keyCode::S);
    play(0.5f);
    hands.release(keyCode::S);
    EXPECT_TRUE(filters->cameraEffectActive);
    EXPECT_TRUE(isSeen());
    EXPECT_FALSE(rig->mainCameraReticleSceneObject->isActive());
    hands.tap(keyCode::P);
    play(2);
    EXPECT_FALSE(filters->cameraEffectActive);
    EXPECT_FALSE(isSeen());
    EXPECT_TRUE(rig->mainCameraReticleSceneObject->isActive());
}

TEST_F(photos, theCameraWaitsBehindAMenu) {
    begin();
    play(0.2f);
    hands.tap(keyCode::P);
    play(0.2f);
    const vector3 place = eye().position();
    const auto menus = mode->pauseManager;
    hands.press(keyCode::W);
    menus->setPauseScreenWithoutPausingGameState(true);
    play(0.5f);
    EXPECT_LT(distance(eye().position(), place), 0.01f);
    menus->setPauseScreenWithoutPausingGameState(false);
    play(0.5f);
    EXPECT_GT(distance(eye().position(), place), 1);
    hands.release(keyCode::W);
}

/// It may begin with the photograph itself, and waited for ever while the time stood still.
TEST_F(photos, endWhenAFilmTakesHisKeys) {
    begin();
    play(0.2f);
    const auto film = build(R"({ "pauseOrResumePlayerControllerAndCameraSystem": {} })");
    hands.tap(keyCode::P);
    play(0.2f);
    film->send("pauseOrPlayPlayerComponents", true);
    play(0.2f);
    EXPECT_EQ(gameTime().scale, 1);
    EXPECT_FALSE(mode->photoModeActive);
}

TEST_F(photos, allIsAsBeforeWhenThePlayerIsSwitchedOffMeanwhile) {
    begin();
    play(0.2f);
    hands.tap(keyCode::P);
    play(0.2f);
    mode->object().setActive(false);
    play(0.1f);
    EXPECT_EQ(gameTime().scale, 1);
    EXPECT_EQ(eye().parent(), rig->mainCameraTransform);
    hands.press(keyCode::W);
    play(0.5f);
    hands.release(keyCode::W);
    EXPECT_GT(length(body().position()), 0.5f);
}
