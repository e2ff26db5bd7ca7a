#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/graphics/window.h"
#include "platform/scene/layers.h"
#include "tests/platform/graphics/imageHook.h"
#include "tests/support/testScene.h"
#include <SDL.h>
#include <unistd.h>

class cameraTests : public testScene {
protected:
    cameraTests() { setScreenSize(1280, 720); }

    ref<camera> eye = world().create("eye")->add<camera>();
};

TEST_F(cameraTests, pointsFindTheirPixelsAndPixelsTheirRays) {
    eye->fieldOfView = 90;  // at a distance of 1 it sees 1 up and down
    eye->object().transform.setPosition({10, 0, 0});
    eye->object().transform.setEulerAngles({0, 90, 0});  // along x; its right is -z

    struct {
        vector3 point, pixels;
    } cases[] = {
            {{15, 0, 0}, {640, 360, 5}}, {{15, 2.5f, 0}, {640, 540, 5}}, {{15, 0, -2.5f}, {820, 360, 5}}, {{5, 0, 0}, {640, 360, -5}},
            {{5, 2.5f, -2.5f}, {460, 180, -5}},  // behind it: mirrored
    };

    for (const auto& c : cases)
        EXPECT_LT(distance(eye->worldToScreen(c.point), c.pixels), 0.01f) << c.point.x << " " << c.point.y << " " << c.point.z;
    for (const vector3 p : {vector3{100, 600, 3}, {1279, 1, 40}}) EXPECT_LT(distance(eye->worldToScreen(eye->screenToWorld(p)), p), 0.1f);
    EXPECT_LT(angleBetween(eye->screenRay({640, 720}).direction, {1, 1, 0}), 0.01f);

    eye->viewport = {0.5f, 0, 0.5f, 1};
    EXPECT_LT(distance(eye->worldToScreen({15, 0, 0}), {960, 360, 5}), 0.01f);
    EXPECT_LT(distance(eye->worldToViewport({15, 0, 0}), {0.5f, 0.5f, 5}), 0.001f);
    eye->viewport = {};
    eye->orthographic = true;
    eye->orthographicSize = 10;
    EXPECT_LT(distance(eye->worldToScreen({15, 10, 0}), {640, 720, 5}), 0.01f);
    eye->setProjection(matrix4::perspective(90, 1, 0.1f, 100));
    EXPECT_LT(distance(eye->worldToScreen({15, 0, -2.5f}), {960, 360, 5}), 0.01f) << "an own matrix knows no aspect";
}

TEST_F(cameraTests, whoIsCuriousLearnsWhetherItIsSeen) {  // also without a window
    const auto thing = world().create("thing");
    thing->transform.setPosition({0, 0, 5});
    const auto r = thing->add<meshRenderer>();
    r->setMesh(assetNamed<mesh>("box"));
    const auto curious = thing->add<imageHook>();
    frames(1);
    EXPECT_TRUE(curious->visible && r->isVisible());
    eye->object().transform.setEulerAngles({0, 180, 0});
    frames(1);
    EXPECT_FALSE(curious->visible || r->isVisible());
}

TEST_F(cameraTests, whatIsExaminedAndWhatMapsShowIsSeenByTheirOwnCamerasOnly) {
    std::vector<ref<meshRenderer>> all;
    for (const char* layer : {"Default", "Examined", "Map"}) {
        const auto o = world().create(layer);
        o->transform.setPosition({0, 0, 5});
        o->setLayer(layerIndexNamed(layer));
        all.push_back(o->add<meshRenderer>());
        all.back()->setMesh(assetNamed<mesh>("box"));
    }
    const std::pair<layerMask, const char*> cases[] = {{layerMask::all, "Default "},
            {{layerMask::all.bits & ~maskOfLayers({"Player 1"}).bits}, "Default "}, {maskOfLayers({"Default", "Map"}), "Default "},
            {maskOfLayers({"Examined"}), "Examined "}, {maskOfLayers({"Map"}), "Map "}};
    for (auto& [asked, expected] : cases) {
        eye->layers = asked;
        frames(1);
        std::string seen;
        for (const auto& r : all)
            if (r->isVisible()) seen += r->object().name + " ";
        EXPECT_EQ(seen, expected) << asked.bits;
    }
}

TEST_F(cameraTests, particlesRunOutAndStartAgainWithTheirObject) {
    const auto o = world().create("sparks");
    const auto p = o->add<particles>();
    p->loop = false, p->duration = 0.5f, p->rate = 100, p->lifetime = 0.5f, p->lifetimeSpread = 0, p->burst = 10;
    seconds(0.4f);
    EXPECT_GT(p->aliveCount(), 30);
    seconds(0.7f);
    EXPECT_FALSE(p->isPlaying());
    o->setActive(false);
    o->setActive(true);
    frames(2);
    EXPECT_TRUE(p->isPlaying());
    gameTime().scale = 0;
    const int alive = p->aliveCount();
    frames(50);
    EXPECT_EQ(p->aliveCount(), alive);
    gameTime().scale = 1;
    p->destroysObject = true;
    const ref<sceneObject> gone = o;
    seconds(1.2f);
    EXPECT_FALSE(gone);
}

TEST_F(cameraTests, particlesAreNeverMoreThanTheyMayBe) {
    const auto p = world().create("sparks")->add<particles>();
    p->rate = NAN;
    frames(2);
    p->rate = INFINITY;  // so many in no time
    frames(2);
    EXPECT_EQ(p->aliveCount(), p->most);
}

TEST_F(cameraTests, aTrailCoversTheWayAndForgetsItWhenCleared) {
    const auto t = world().create("blade")->add<trailDrawer>();
    t->time = 0.5f;
    for (int i = 0; i < 20; ++i) {
        t->object().transform.setPosition({i * 0.5f, 0, 0});
        frames(1);
    }
    EXPECT_GT(t->box().halfSize.x, 4);
    t->object().transform.setPosition({1000, 0, 0});
    t->clear();
    frames(1);
    EXPECT_LT(t->box().halfSize.x, 1);
}

TEST_F(cameraTests, aWindowThatWasClosedStaysClosed) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process of its own: the others need theirs
    const auto twice = [this] {
        const bool opened = openWindow("test", true);
        frames(2);
        SDL_Event leave{SDL_QUIT};
        SDL_PushEvent(&leave);
        frames(1);
        const bool lastsForHisPicture = takeCloseRequest() && isWindowOpen();
        closeWindow();
        _exit(opened && lastsForHisPicture && !openWindow("test", true) ? 0 : 1);
    };
    EXPECT_EXIT(twice(), testing::ExitedWithCode(0), "");
}
