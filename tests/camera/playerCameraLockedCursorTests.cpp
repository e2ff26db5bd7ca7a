#include "character/locomotion/playerController.h"
#include "platform/ui/canvas.h"
#include "tests/camera/fixedViewTest.h"
#include "tests/support/witness.h"

/// What the player does to a fixed view with keys, the wheel, and the cursor of an aim.
class handOnViewTest : public fixedViewTest {
protected:
    void aimOn(const axis& view) {
        lock(view);
        play(0.1f);
        rig->setCurrentLockedCameraCursor(world().findByName("cursor")->get<uiRect>());
        rig->playerControllerManager->enableOrDisableAiminig(true);
        play(0.1f);
    }

    vector3 aim() { return rig->pointTargetPosition; }

    static constexpr std::string_view sheet =
            R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "cursor", "uiRect": { "size": [20, 20] } } ] }, )";
};

/// Each press turns so far, one at a time, and who walks on then walks into the new picture.
TEST_F(handOnViewTest, aPressTurnsByOneAmount) {
    struct {
        keyCode key;
        float turned;
    } const cases[] = {{keyCode::X, 90}, {keyCode::Z, -45}};

    for (const auto& c : cases)
        atAllRates([&] {
            makePlayer();
            const axis view = makeView({}, {0, 3, -8}, 10);
            view->useFixedRotationAmount = true;
            view->fixedRotationAmountToRight = 90;
            view->fixedRotationAmountToLeft = -45;
            view->fixedRotationAmountSpeed = 90;
            lock(view);
            play(0.1f);
            for (int i = 0; i < 2; ++i) {  // the second comes too early
                hands.press(c.key);
                play(0.1f);
                hands.release(c.key);
                play(0.05f);
            }
            EXPECT_GT(std::fabs(heading()), 10);
            EXPECT_LT(std::fabs(heading()), std::fabs(c.turned));
            play(1);
            EXPECT_NEAR(heading(), c.turned, 0.1f);
            hands.press(keyCode::W);
            play(1);
            const vector3 from = body().position();
            play(0.3f);
            hands.release(keyCode::W);
            EXPECT_NEAR(signedAngle(vector3::forward, body().position() - from, vector3::up), c.turned, 2);
            play(0.1f);
        });
}

/// The wheel and the way from a place bring the camera closer or farther, within their limits.
TEST_F(handOnViewTest, comesCloserAndGoesBack) {
    struct {
        int zoomedOut;
        bool byDistance, nearer;
        vector3 player;
        float z;
    } const cases[] = {{1, false, true, {}, -9}, {-1, false, true, {}, -7}, {9, false, true, {}, -11}, {-9, false, true, {}, -6},
            {0, true, true, {0, 0, 2}, -9}, {0, true, true, {0, 0, 20}, -13}, {0, true, false, {0, 0, 2}, -7}};

    for (const auto& c : cases)
        atAllRates([&] {
            makePlayer(R"({ "name": "place" }, )");
            rig->playerControllerManager->setEnabled(false);
            const axis view = makeView({}, {0, 3, -8});
            view->useZoomByMovingCamera = view->canUseZoom = !c.byDistance;
            view->zoomCameraOffsets = {-2, 3};
            view->zoomByMovingCameraSpeed = view->moveCameraCloserOrFartherSpeed = 10;
            view->useDistanceToTransformToMoveCameraCloserOrFarther = c.byDistance;
            view->transformToCalculateDistance = &world().find("place")->transform;
            view->useDistanceDirectlyProportional = c.nearer;
            view->cameraDistanceMultiplier = 0.5f;
            view->useClampCameraBackwardDirection = true;
            view->clampCameraBackwardDirection = 5;
            lock(view);
            rig->targetToFollow->setPosition(c.player);
            for (int i = 0; i < std::abs(c.zoomedOut); ++i) rig->inputMoveLockedCameraZoom(c.zoomedOut > 0);
            play(2);
            EXPECT_NEAR(eye().position().z, c.z, 0.05f) << c.zoomedOut << c.player.z;
        });
}

/// The same hand brings the cursor as far on each machine; what lies below it is aimed at, and it never leaves the picture.
TEST_F(handOnViewTest, whatLiesUnderTheCursorIsAimedAt) {
    std::vector<float> ways;
    atAllRates([&] {
        makePlayer(sheet);
        aimOn(makeView({}, {0, 6, -8}, 40));
        const vector3 start = aim();
        EXPECT_NEAR(start.x, 0, 0.1f);  // ahead of the character
        EXPECT_GT(start.z, 1);
        hands.moveMouse({40, 0});
        play(0.2f);
        ways.push_back(aim().x);
        EXPECT_GT(aim().x, 0.1f);
        EXPECT_NEAR(aim().y, 0, 0.01f);
        const ray way = rig->getCameraRaycastDirection();
        EXPECT_LT(angleBetween(way.direction, aim() - way.origin), 0.1f);
        for (const vector2 far : {vector2{9000, 0}, {0, -9000}, {-9000, 0}}) {
            hands.moveMouse(far);
            play(0.1f);
            EXPECT_TRUE(isInPicture(aim())) << far.x << ' ' << far.y;
        }
    });
    for (const float way : ways) EXPECT_NEAR(way, ways[0], 0.01f);
}

/// Who has half of the screen aims in that half.
TEST_F(handOnViewTest, theCursorStaysInThePlayersPartOfTheScreen) {
    makePlayer(sheet);
    rig->mainCamera->viewport = {0.5f, 0, 0.5f, 1};
    aimOn(makeView({}, {0, 6, -8}, 40));
    for (const float far : {-9000.f, 9000.f}) {
        hands.moveMouse({far, 0});
        play(0.1f);
        EXPECT_TRUE(isInPicture(aim())) << far;
    }
}

/// Over the sky the aim stays where it was, and the log says so once.
TEST_F(handOnViewTest, theSkyIsNoAim) {
    makePlayer(sheet);
    aimOn(makeView({}, {0, 6, -8}, 10));
    const vector3 before = aim();
    hands.moveMouse({0, 9000});
    play(0.5f);
    EXPECT_EQ(aim(), before);
    EXPECT_EQ(std::ranges::count(logged(), "look at screen point in work position", &logLine::text), 1);
}

TEST_F(handOnViewTest, aPointerPutsTheCursorWhereItIs) {
    makePlayer(sheet);
    rig->playerNavMeshEnabled = true;
    aimOn(makeView({}, {0, 6, -8}, 40));
    const vector2 screen = rig->mainCamera->pixelSize();
    hands.placeMouse({screen.x * 0.75f, screen.y * 0.25f});
    play(0.1f);
    EXPECT_NEAR(seen(aim()).x, 0.75f, 0.01f);
    EXPECT_NEAR(seen(aim()).y, 0.25f, 0.01f);
}

TEST_F(handOnViewTest, whoLeavesAViewNoLongerMovesIt) {
    makePlayer();
    const ref<witness> told = build(R"({ "name": "told", "witness": {} })")->get<witness>();
    rig->useEventOnMovingLockedCamera = true;
    rig->eventOnStartMovingLockedCamera.bindWithArgument(told, "hear", std::string("moves"));
    rig->eventOnStopMovingLockedCamera.bindWithArgument(told, "hear", std::string("rests"));
    const axis view = makeView({}, {0, 3, -8}, 10);
    lock(view);
    hands.moveMouse({20, 0});
    frames(1);
    leave(view);
    play(0.5f);
    EXPECT_EQ(told->heard, "moves rests");
}
