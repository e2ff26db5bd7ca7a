#include "camera/camera2_5dZoneLimitSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/canvas.h"
#include "tests/camera/fixedViewTest.h"

/// What a fixed view does from frame to frame: it follows, looks, and does what the player asks of it.
class followingViewTest : public fixedViewTest {
protected:
    axis lookFromAside(vector3 pivot = {}) {
        const axis view = makeView(pivot, {0, 2, -8});
        view->followPlayerPosition = view->moveInXAxisOn2_5d = true;
        return view;
    }

    vector3 pivot() { return rig->lockedCameraPivot->position(); }

    void put(vector3 place) {
        body().setPosition(place);
        frames(1);
    }
};

TEST_F(followingViewTest, lagsBehindAsFarAtEachRate) {
    struct {
        bool straight, separated;
        float after;
    } const cases[] = {{true, false, 1.5f}, {false, false, 2.38f}, {false, true, 2.38f}};

    for (const auto& c : cases)
        atAllRates([&] {
            makePlayer();
            const axis view = lookFromAside();
            view->followPlayerPositionSmoothly = true;
            view->useLerpToFollowPlayerPosition = c.straight;
            view->useSeparatedVerticalHorizontalSpeed = c.separated;
            view->followPlayerPositionSpeed = c.straight ? 3 : 0.5f;
            view->horizontalFollowPlayerPositionSpeed = view->verticalFollowPlayerPositionSpeed = 0.5f;
            lock(view);
            play(0.1f);
            body().setPosition({4, 0, 0});
            play(0.5f);
            EXPECT_NEAR(pivot().x, c.after, 0.1f) << c.straight << c.separated;
        });
}

/// Along x the view's own shift counts for the sides, along z it does not.
TEST_F(followingViewTest, staysWithinItsLimits) {
    struct {
        bool alongX;
        vector3 player, seen;
    } const cases[] = {{true, {9, 0, 0}, {5, 1, 0}}, {true, {-9, 9, 0}, {-1, 3, 0}}, {true, {3, 0, 9}, {3, 1, 1}},
            {false, {0, 0, 9}, {0, 1, 4}}, {false, {9, 9, -9}, {1, 3, -2}}};

    makePlayer(R"({ "name": "limit", "localPosition": [1, 4, 0], "camera2_5dZoneLimitSystem": { "widthLimitRight": 4, "widthLimitLeft": 2,
        "heightLimitUpper": 1, "heightLimitLower": 1, "useDepthLimit": true, "depthLimitFront": 1, "depthLimitBackward": 1 } }, )");
    rig->playerControllerManager->setEnabled(false);
    const auto limit = world().first<camera2_5dZoneLimitSystem>();
    for (const auto& c : cases) {
        const axis view = lookFromAside();
        view->moveInXAxisOn2_5d = c.alongX;
        lock(view);
        limit->object().transform.setPosition({c.alongX ? 1.f : 0.f, 4, 0});
        limit->setCurrentPlayer(rig->playerControllerSceneObject);
        expectLog("empty player");
        limit->setCurrentPlayer({});  // the one before stays
        limit->setCameraLimitOnPlayer();
        rig->targetToFollow->setPosition(c.player);
        frames(1);
        EXPECT_EQ(pivot(), c.seen) << toText(c.player.x) << ' ' << toText(c.player.z);
    }
}

/// Also after a free look round, and where each view ends the limits before it.
TEST_F(followingViewTest, hasItsOwnLimitsAtEachEntry) {
    makePlayer(
            R"({ "name": "limit", "camera2_5dZoneLimitSystem": { "widthLimitRight": 1, "setCameraForwardPosition": true, "cameraForwardPosition": -12 } }, )");
    const axis view = lookFromAside();
    view->canChangeCameraToFreeViewByInput = view->useCameraLimitSystem = view->disablePreviousCameraLimitSystem = true;
    view->mainCamera2_5dZoneLimitSystem = world().first<camera2_5dZoneLimitSystem>();
    body().setPosition({5, 0, 0});
    lock(view);
    for (int entry = 0; entry < 2; ++entry) {
        play(0.1f);
        EXPECT_EQ(pivot().x, 1) << entry;
        EXPECT_NEAR(eye().position().z, -12, 0.01f) << entry;
        rig->inputChangeCameraView();
        play(0.1f);
        EXPECT_TRUE(rig->isCameraTypeFree());
        rig->inputChangeCameraView();
    }
}

/// From above the cursor may be there without an aim; the next view need not have it.
TEST_F(followingViewTest, theSteeredCursorGoesWithItsView) {
    makePlayer(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "cursor", "uiRect": {} } ] }, )");
    const axis steered = makeView({}, {0, 9, 0}, 90), plain = makeView({}, {0, 9, 0}, 90);
    steered->useTopDownView = plain->useTopDownView = steered->showCameraCursorWhenNotAiming = true;
    lock(steered);
    rig->setCurrentLockedCameraCursor(world().findByName("cursor")->get<uiRect>());
    play(0.1f);
    EXPECT_TRUE(rig->lookingAtTarget);
    lock(plain);
    body().setEulerAngles({0, 90, 0});
    play(0.1f);
    EXPECT_FALSE(rig->lookingAtTarget);
    EXPECT_FALSE(rig->currentLockedCameraCursor);
    EXPECT_NEAR(rig->object().transform.eulerAngles().y, body().eulerAngles().y, 1);
}

TEST_F(followingViewTest, goesAlongARailBesideThePlayer) {
    makePlayer(
            R"({ "name": "start", "localPosition": [0, 0, 2] }, { "name": "corner", "localPosition": [6, 0, 2] }, { "name": "end", "localPosition": [6, 0, 8] }, )");
    const axis view = lookFromAside();
    view->useWaypoints = view->useZeroCameraTransition = true;
    for (const auto name : {"start", "corner", "end"}) view->waypointList.push_back(&world().findByName(name)->transform);
    rig->playerControllerManager->setEnabled(false);

    struct {
        vector3 player, seen;
    } const cases[] = {{{-3, 0, 0}, {0, 0, 2}}, {{2, 0, 0}, {2, 0, 2}}, {{5, 0, 4}, {6, 0, 4}}, {{5, 0, 20}, {6, 0, 8}}};

    for (const auto& c : cases) {
        rig->targetToFollow->setPosition(c.player);
        lock(view);
        EXPECT_NEAR(distance(pivot(), c.seen), 0, 0.01f);  // from the first picture on
        frames(1);
        EXPECT_NEAR(distance(pivot(), c.seen), 0, 0.01f);
        leave(view);
    }
}

/// The farther apart they are, the wider the picture, or the higher the camera; in one spot they need no room.
TEST_F(followingViewTest, hasAllPlayersInThePicture) {
    makePlayer(R"({ "name": "one" }, { "name": "two" }, { "name": "gone" }, )");
    const axis view = lookFromAside();
    lock(view);
    transform &one = world().findByName("one")->transform, &two = world().findByName("two")->transform;
    rig->setMultipleTargetsToFollowList({&world().findByName("gone")->transform, &one, &two}, false);
    world().destroyNow(world().findByName("gone"));
    rig->setFollowingMultipleTargetsState(true, false);
    frames(1);
    EXPECT_EQ(pivot(), vector3());
    one.setPosition({-8, 1, 0});
    two.setPosition({12, 1, 0});
    frames(1);
    EXPECT_EQ(pivot(), vector3(2, 6, 0));
    rig->useMultipleTargetFov = true;
    frames(1);
    EXPECT_EQ(pivot(), vector3(2, 1, 0));
    EXPECT_EQ(rig->mainCamera->fieldOfView, 45);  // half of the way from 20 to 70
    rig->setFollowingMultipleTargetsState(false, false);
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, 60);
}

TEST_F(followingViewTest, looksAtThePlayerWithinItsLimits) {
    struct {
        vector3 player, angles;
    } const cases[] = {{{-1, 3, 0}, {0, -7.1f, 0}}, {{-8, 3, 0}, {0, -20, 0}}, {{8, 3, 0}, {0, 20, 0}}, {{0, 0, 0}, {20.6f, 0, 0}},
            {{0, 40, 0}, {-30, 0, 0}}};

    for (const auto& c : cases) {
        makePlayer();
        rig->playerControllerManager->setEnabled(false);
        const axis view = makeView({}, {0, 3, -8});
        view->lookAtPlayerPosition = view->useRotationLimits = true;
        view->rotationLimitsX = {-30, 60};
        view->rotationLimitsY = {-20, 20};
        rig->targetToFollow->setPosition(c.player);
        lock(view);
        for (int i = 0; i < 3; ++i) {  // from the first picture on
            EXPECT_NEAR(deltaAngle(c.angles.x, eye().eulerAngles().x), 0, 0.2f);
            EXPECT_NEAR(deltaAngle(c.angles.y, eye().eulerAngles().y), 0, 0.2f);
            frames(1);
        }
        world().clear(true);
    }
}

/// The same hand turns and slides it as far on each machine, and it returns when the hand rests.
TEST_F(followingViewTest, obeysTheHandAndReturns) {
    for (const bool slides : {false, true})
        atAllRates([&] {
            makePlayer();
            const axis view = makeView({}, {0, 3, -8}, 10, 350);
            view->cameraCanRotate = view->smoothRotation = view->useSpringRotation = !slides;
            view->canMoveCamera = view->smoothCameraMovement = view->useSpringMovement = slides;
            view->springRotationDelay = view->springMovementDelay = 0.5f;
            view->moveCameraSpeed = 0.1f;
            lock(view);
            play(0.1f);
            const auto way = [&] {
                return slides ? distance(eye().position(), view->cameraPosition->position())
                              : angleBetween(eye().rotation(), view->cameraPosition->rotation());
            };
            for (int i = 0; i < 6; ++i) {
                hands.moveMouse({10, 0});
                play(0.05f);
            }
            EXPECT_NEAR(way(), slides ? 0.3f : 15, slides ? 0.15f : 8);
            play(1);
            EXPECT_TRUE(isAt(view));
        });
}

/// However it lags behind who walks.
TEST_F(followingViewTest, aViewThatFollowsRidesAlong) {
    for (const bool separated : {false, true}) {
        makePlayer(R"({ "name": "lift" }, )");
        rig->playerControllerManager->setEnabled(false);
        const axis view = makeView({}, {0, 3, -8}, 10);
        view->followPlayerPosition = view->followPlayerPositionSmoothly = true;
        view->useSeparatedVerticalHorizontalSpeed = separated;
        view->followPlayerPositionSpeed = view->verticalFollowPlayerPositionSpeed = view->horizontalFollowPlayerPositionSpeed = 0.5f;
        const ref<transform> lift = &world().findByName("lift")->transform;
        rig->setPlayerAndCameraParent(lift);
        lock(view);
        for (int i = 0; i < 50; ++i) {
            lift->move({0, 0.1f, 0});
            frames(1);
        }
        EXPECT_NEAR(eye().position().y - body().position().y, 3, 0.05f) << separated;
        world().clear(true);
    }
}

/// Within it the camera rests.
TEST_F(followingViewTest, thePlayerPushesABoxAlong) {
    makePlayer();
    rig->playerControllerManager->setEnabled(false);
    const axis view = makeView({}, {0, 3, -8}, 10);
    view->followPlayerPosition = view->useBoundToFollowPlayer = view->useZeroCameraTransition = true;
    view->widthBoundLeft = view->widthBoundRight = 2;
    lock(view);
    for (const auto& [player, seen] : {std::pair{1.5f, 0.f}, {5.f, 3.3f}}) {
        body().setPosition({player, 0, 0});
        frames(1);
        EXPECT_NEAR(eye().position().x, seen, 0.05f);
    }
}

/// On a wall the keys lead up and down it, however one came to see it from the side.
TEST_F(followingViewTest, whoStandsOnAWallWalksOnIt) {
    enum { stoodThere, cameLater, lookedRound, isLookedAt, walkedThere, seenFromBehind, seenFromAbove };

    for (const int how : {stoodThere, cameLater, lookedRound, isLookedAt, walkedThere, seenFromBehind, seenFromAbove}) {
        makePlayer(R"({ "name": "wall", "tag": "sphere", "localPosition": [6, 0, 0], "boxCollider": { "size": [1, 80, 80] } }, )");
        const axis view = how == seenFromAbove ? makeView({}, {0, 12, 0}, 90) : makeView({}, {0, 3, -12}, 10);
        view->use2_5dView = view->moveInXAxisOn2_5d = how < seenFromBehind;
        view->useTopDownView = how == seenFromAbove;
        view->canChangeCameraToFreeViewByInput = true;
        view->lookAtPlayerPosition = how == isLookedAt;
        if (how != cameLater) lock(view);
        play(0.1f);
        if (how == walkedThere) {
            rig->gravityManager->setCheckSurfaceInFrontState(true);
            rig->gravityManager->setCircumnavigateSurfaceState(true);
            hold({keyCode::D}, 3);
        } else rig->gravityManager->changeGravityDirectionDirectly(vector3::left, false);
        play(3);
        lock(view);
        for (int i = how == lookedRound ? 2 : 0; i > 0; --i) {
            rig->inputChangeCameraView();
            play(0.5f);
        }
        const float from = body().position().y;
        hands.press(keyCode::D);
        play(1);
        hands.release(keyCode::D);
        EXPECT_GT(body().position().y - from, 1) << how;
        world().clear(true);
    }
}

/// However the level has turned the view.
TEST_F(followingViewTest, whoFliesToAWallStaysInThePicture) {
    struct {
        bool fromAside, alongX;
        float turned;
    } const cases[] = {{true, true, 0}, {true, true, 90}, {true, false, 0}, {true, false, 90}, {false, false, 90}};

    for (const auto& c : cases) {
        makePlayer(
                R"({ "localPosition": [-16, 0, 0], "boxCollider": { "size": [1, 80, 80] } }, { "localPosition": [0, 0, -16], "boxCollider": { "size": [80, 80, 1] } }, )");
        const vector3 place = c.alongX ? vector3{0, 3, -12} : vector3{12, 3, 0};
        const axis view = makeView({}, rotation::fromEuler(0, -c.turned, 0) * place, 10, (c.alongX ? 0 : -90) - c.turned);
        view->lockedCameraPivot->setEulerAngles({0, c.turned, 0});
        view->use2_5dView = c.fromAside;
        view->moveInXAxisOn2_5d = c.alongX;
        view->followPlayerPosition = true;
        lock(view);
        play(0.1f);
        const vector3 wall = c.alongX ? vector3::right : vector3::forward;
        rig->gravityManager->changeGravityDirectionDirectly(wall, false);
        play(4);
        const vector3 seenFrom = c.fromAside ? wall * 3 + vector3{place.x, 0, place.z} : place;
        EXPECT_NEAR(distance(eye().position() - body().position(), seenFrom), 0, 0.1f) << c.fromAside << c.alongX << c.turned;
        world().clear(true);
    }
}

/// Whoever holds the key goes on, also where up has become down, out of the view, and in one whose keys change with the picture.
TEST_F(followingViewTest, oneKeyLeadsRoundAPlanet) {
    for (const auto& [fromAside, leaves, changesAtOnce] :
            {std::tuple{true, false, false}, {false, false, false}, {false, true, false}, {true, false, true}}) {
        makePlayer(
                R"({ "localPosition": [0, 40, 0], "tag": "sphere", "sphereCollider": { "radius": 6 }, "children": [ { "layer": "Ignore Raycast", "sphereCollider": { "radius": 16, "isTrigger": true },
            "setGravity": { "useWithPlayer": true, "useCenterPoint": true, "changeGravityDirectionActive": true, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true } } ] }, )");
        body().setPosition({0, 46.1f, 0});
        const axis view = makeView({0, 46, 0}, {0, 3, -12}, 10);
        view->use2_5dView = view->moveInXAxisOn2_5d = fromAside;
        view->changeLockedCameraDirectionOnInputReleased = !changesAtOnce;
        lock(view);
        play(1);
        hands.press(keyCode::D);
        std::string seen;
        for (int i = 0; i < 20; ++i) {
            play(0.5f);
            if (leaves && i == 3) leave(view);
            const vector3 place = body().position() - vector3{0, 40, 0};
            const char side = std::fabs(place.x) > std::fabs(place.y) ? (place.x > 0 ? 'r' : 'l') : place.y > 0 ? 't' : 'b';
            if (!seen.ends_with(side)) seen += side;
        }
        hands.release(keyCode::D);
        EXPECT_THAT(seen, testing::StartsWith("trblt")) << fromAside << leaves << changesAtOnce;
        world().clear(true);
    }
}

/// The box may begin without an extent, or be smaller than he is.
TEST_F(followingViewTest, restsWithWhoStands) {
    struct {
        bool atPlayer;
        float width, height;
    } const cases[] = {{false, 2, 3}, {true, 2, 0}, {true, 0, 3}};

    for (const auto& c : cases) {
        makePlayer();
        const axis view = makeView({}, {0, 3, -8}, 10);
        view->followPlayerPosition = view->useBoundToFollowPlayer = true;
        view->useZeroCameraTransition = c.atPlayer;
        view->widthBoundLeft = view->widthBoundRight = view->depthBoundFront = view->depthBoundBackward = c.width;
        view->heightBoundTop = c.height;
        lock(view);
        play(0.5f);
        EXPECT_LT(greatestStep(0.2f, 50, [] {}), 0.01f) << c.atPlayer << c.width << c.height;
        world().clear(true);
    }
}

/// To the sides is along x there; a plain view follows all ways.
TEST_F(followingViewTest, fromAboveItKnowsItsSides) {
    makePlayer(
            R"({ "name": "limit", "camera2_5dZoneLimitSystem": { "widthLimitRight": 5, "widthLimitLeft": 5, "useHeightLimit": false } }, )");
    rig->playerControllerManager->setEnabled(false);
    for (const auto& [above, limited] : {std::pair{true, false}, {false, false}, {true, true}}) {
        const axis view = above ? makeView({}, {0, 12, 0}, 90) : makeView({}, {0, 3, -12}, 10);
        view->useTopDownView = above;
        view->followPlayerPosition = true;
        view->followPlayerPositionSmoothly = view->useSeparatedVerticalHorizontalSpeed = !limited;
        view->useCameraLimitSystem = limited;
        view->mainCamera2_5dZoneLimitSystem = world().first<camera2_5dZoneLimitSystem>();
        lock(view);
        body().setPosition({9, 0, 0});
        play(0.5f);
        EXPECT_NEAR(eye().position().x, limited ? 5 : 9, 0.1f) << above;
    }
}
