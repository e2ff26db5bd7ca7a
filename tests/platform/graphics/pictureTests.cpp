#include "platform/animation/animationClip.h"
#include "platform/animation/animator.h"
#include "platform/animation/animatorController.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/quadList.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/window.h"
#include "platform/graphics/worldText.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/time/counters.h"
#include "tests/platform/graphics/imageHook.h"
#include "tests/platform/graphics/sparkHook.h"
#include "tests/support/allocations.h"
#include "tests/support/pictureTest.h"
#include "tests/support/puppet.h"
#include "tests/support/silentCard.h"

void imageHook::imageDrawn(renderedImage& image) {
    ++images;
    if (through) drawImage(image.source, image.destination, through);
}

class pictureTests : public pictureTest {
protected:
    ref<camera> eyeAt(vector3 place, vector3 toward) {
        const auto c = world().create("eye")->add<camera>();
        c->object().transform.setPosition(place);
        c->object().transform.lookAt(toward);
        c->clears = camera::clearing::color;
        c->background = color::black;
        return c;
    }

    ref<meshRenderer> put(const std::string& shape, vector3 place, color c = color::white) {
        const auto r = world().create(shape)->add<meshRenderer>();
        r->object().transform.setPosition(place);
        r->setMesh(assetNamed<mesh>(shape));
        r->setColor(c);
        return r;
    }

    static ref<texture> film(int width, int height) {
        const auto t = asset::make<texture>("film");
        t->makeRenderTarget(width, height);
        return t;
    }

    static float brightness(color c) { return c.r + c.g + c.b; }
};

static bool isReddish(color c) { return c.r > 0.25f && c.r > 2 * c.g && c.r > 2 * c.b; }

static bool isBluish(color c) { return c.b > 0.25f && c.b > 1.5f * c.r; }

static bool isBlack(color c) { return c.r + c.g + c.b < 0.05f; }

TEST_F(pictureTests, flatQuadsAndLettersStandWhereTheyArePut) {
    static quadList list;

    static struct : overlay {
        void drawOverScreen(vector2 size) override { list.draw(matrix4::orthographic(0, size.x, 0, size.y, -1, 1)); }
    } layer;

    addOverlay(layer);
    list.addRectangle({0, 0}, {160, 90}, color::red);
    list.setClip({200, 0}, {220, 180});
    list.addRectangle({160, 0}, {320, 90}, color::blue);
    list.clearClip();
    list.addText(font::named("sans", true), 40, {170, 110}, "MWM", color::white);
    frames(1);
    EXPECT_TRUE(isReddish(at(0.25f, 0.25f)));
    EXPECT_TRUE(isBluish(at(0.65f, 0.25f)));
    EXPECT_TRUE(isBlack(at(0.9f, 0.25f))) << "cut off";
    EXPECT_GT(brightness(at(0.55f, 0.65f)) + brightness(at(0.62f, 0.65f)) + brightness(at(0.6f, 0.7f)), 1);
    EXPECT_TRUE(isBlack(at(0.6f, 0.95f)));
    list.clear();  // the layer stays
}

TEST_F(pictureTests, camerasSeeTheirLayersInTheirPartOfTheScreen) {
    put("sphere 1", {-2, 0, 0}, color::red);
    const auto right = put("sphere 1", {2, 0, 0}, color::blue);
    const auto first = eyeAt({0, 0, -6}, {}), second = eyeAt({0, 0, -6}, {});
    first->viewport = {0, 0, 0.5f, 1};
    second->viewport = {0.5f, 0, 0.5f, 1};
    second->orthographic = true, second->orthographicSize = 4;
    frames(1);
    EXPECT_TRUE(isReddish(at(0.07f, 0.5f))) << "a camera's left is the picture's left";
    EXPECT_TRUE(isBluish(at(0.43f, 0.5f)));
    EXPECT_TRUE(isBlack(at(0.25f, 0.5f)));
    right->object().setLayer(3);
    second->layers.bits = 1 << 3;
    frames(1);
    EXPECT_TRUE(isBlack(at(0.64f, 0.5f))) << "not its layer";
    EXPECT_TRUE(isBluish(at(0.86f, 0.5f)));
    right->setEnabled(false);
    frames(1);
    EXPECT_TRUE(isBlack(at(0.86f, 0.5f)));
}

/// Though it is one of many alike, which are sent to the card together.
TEST_F(pictureTests, whatMovesOnAnotherLayerStaysHidden) {
    const auto eye = eyeAt({0, 0, -10}, {});
    eye->layers = {~maskOfLayers({"Player 1"}).bits};
    std::vector<ref<meshRenderer>> balls;
    for (int i = 0; i < 6; ++i) balls.push_back(put("sphere 1", {i ? static_cast<float>(i) - 3 : 0.f, i ? 3.f : 0.f, 0}));
    const auto moveAll = [&](int times) {
        for (int i = 0; i < times; ++i) {
            for (const auto& ball : balls) ball->object().transform.move({0, 0, 0.001f});
            frames(1);
        }
    };
    balls[0]->object().setLayer(layerIndexNamed("Player 1")), moveAll(3);
    EXPECT_TRUE(isBlack(at(0.5f, 0.5f)));
    balls[0]->object().setLayer(0), moveAll(150);
    EXPECT_FALSE(isBlack(at(0.5f, 0.5f)));
    balls[0]->object().setLayer(layerIndexNamed("Player 1")), moveAll(3);
    EXPECT_TRUE(isBlack(at(0.5f, 0.5f)));
}

TEST_F(pictureTests, theSunThrowsAShadowStraightBelowAJumper) {
    const auto sun = world().create("sun")->add<lightSource>();
    sun->kind = lightSource::lightKind::sun;
    sun->object().transform.setEulerAngles({90, 0, 0});
    put("box 20 1 20", {0, -0.5f, 0});
    const auto jumper = put("capsule 0.4 1.8", {0, 3, 0});
    const auto eye = eyeAt({0, 4, -8}, {0, 1, 0});
    const auto shade = [&](vector3 ground) {
        frames(1);
        const vector3 p = eye->worldToViewport(ground);
        return brightness(at(p.x, p.y));
    };
    EXPECT_LT(shade({0, 0, 0}), 0.8f * shade({2.2f, 0, 0}));
    jumper->object().transform.setPosition({2.2f, 3, 0});
    EXPECT_GT(shade({0, 0, 0}), 1.25f * shade({2.2f, 0, 0}));
}

/// Of more lamps than shaders take, those ahead count; and none goes on or off at once.
TEST_F(pictureTests, streetsAreLitAheadAtNight) {
    build(R"({ "name": "night", "surroundings": { "ambient": 0, "hazeEnd": 0, "hazeStart": 0 } })");
    put("box 40 1 400", {0, -0.5f, 0});
    for (int z = -60; z < 90; z += 2)
        build(R"({ "lightSource": { "range": 8, "intensity": 0.5 } })")->transform.setPosition({0, 4, static_cast<float>(z)});
    const auto eye = eyeAt({0, 8, -30}, {0, 0, 10});
    const auto lit = [&](float z) {
        eye->object().transform.setPosition({0, 8, z});
        frames(1);
        const vector3 p = eye->worldToViewport({0, 0, 25});
        return brightness(at(p.x, p.y));
    };
    float before = lit(-30), most = 0;
    for (float z = -30; z < 10; z += 0.25f) {
        const float now = lit(z);
        most = std::max(most, std::fabs(now - std::exchange(before, now)));
    }
    EXPECT_GT(lit(5), 0.3f);
    EXPECT_LT(most, 0.25f);
}

/// Where many stand together, all of them faded.
TEST_F(pictureTests, fortyCandlesShineNoLessThanEight) {
    float before = 0;
    for (const int count : {8, 40}) {
        world().clear(true);
        build(R"({ "name": "night", "surroundings": { "ambient": 0, "hazeEnd": 0, "hazeStart": 0 } })");
        put("box 40 1 80", {0, -0.5f, 0});
        for (int i = 0; i < count; ++i)
            build(R"({ "lightSource": { "range": 6, "intensity": 0.15 } })")
                    ->transform.setPosition({0.3f * static_cast<float>(i % 5), 1.5f, 0.3f * static_cast<float>(i / 5)});
        const auto eye = eyeAt({0, 2.5f, -12}, {0, 0, 0});
        frames(2);
        const vector3 p = eye->worldToViewport({0, 0, -1});
        EXPECT_GT(brightness(at(p.x, p.y)), std::exchange(before, brightness(at(p.x, p.y))));
    }
}

TEST_F(pictureTests, aMovingShadowLeavesTheOthersAndNoTrail) {
    const auto sun = world().create("sun")->add<lightSource>();
    sun->kind = lightSource::lightKind::sun;
    sun->object().transform.setEulerAngles({90, 0, 0});
    put("box 20 1 20", {10, -0.5f, 10});
    const auto lamp = put("sphere 0.6", {7, 3, 10}), bird = put("sphere 0.5", {10, 3, 10});
    const auto eye = eyeAt({10, 4, 2}, {10, 1, 10});
    const auto isDark = [&](float x) {
        const vector3 p = eye->worldToViewport({x, 0, 10}), beside = eye->worldToViewport({x, 0, 8});
        return brightness(at(p.x, p.y)) < 0.8f * brightness(at(beside.x, beside.y));
    };
    frames(1);
    EXPECT_TRUE(isDark(7) && isDark(10) && !isDark(13));
    for (const float x : {11.5f, 13.f}) {
        bird->object().transform.setPosition({x, 3, 10});
        frames(1);
        EXPECT_TRUE(isDark(7) && !isDark(10) && isDark(x)) << x;
    }
    EXPECT_EQ(rendering().drawCalls(), 3) << "what rests, the bird and only its shadow";
    lamp->object().transform.setPosition({10, 3, 10});
    frames(1);
    EXPECT_TRUE(!isDark(7) && isDark(10) && isDark(13));
    eye->object().transform.move({1.5f, 0, 0});
    frames(1);
    EXPECT_TRUE(!isDark(7) && isDark(10) && isDark(13)) << "seen from elsewhere";
}

TEST_F(pictureTests, aDeformedMeshTakesItsShadowAlong) {
    const auto sun = world().create("sun")->add<lightSource>();
    sun->kind = lightSource::lightKind::sun;
    sun->object().transform.setEulerAngles({90, 0, 0});
    put("box 20 1 20", {0, -0.5f, 0});
    const auto sail = put("plane 1 1", {0, 3, 0});
    const auto shapeOf = [](bool left) {  // half a square, within the same box
        meshShape s;
        s.positions = {{-3, 0, -3}, {-3, 0, 3}, {3, 0, 3}, {3, 0, -3}};
        if (left) s.submeshIndices = {{0, 1, 2}};
        else s.submeshIndices = {{0, 2, 3}};
        return s;
    };
    const auto eye = eyeAt({0, 2.5f, -10}, {0, 0, 0});
    const auto shade = [&](vector3 ground) {
        const vector3 p = eye->worldToViewport(ground);
        return brightness(at(p.x, p.y));
    };
    for (int i = 0; i < 4; ++i) {
        sail->useOwnMesh()->setShape(shapeOf(i % 2));
        frames(1);
        const float left = shade({-1.5f, 0, 1}), right = shade({1.5f, 0, -1});
        if (i % 2) EXPECT_LT(left, 0.8f * right) << i;
        else EXPECT_LT(right, 0.8f * left) << i;
    }
}

TEST_F(pictureTests, oneRendererCanBeFadedWhileItsTwinStaysSolid) {
    put("box 20 10 1", {0, 0, 6}, color::blue);
    const auto left = put("box 2 2 0.1", {-2, 0, 0}, color::red), right = put("box 2 2 0.1", {2, 0, 0}, color::red);
    eyeAt({0, 0, -6}, {});
    const auto own = left->useOwnMaterial();
    const auto before = own->shader();
    own->setShader(shaderNamed("seeThrough"));
    own->setNumber("_TransparentAmount", 0.1f);
    own->setNumber("_Nonsense", 5);
    frames(1);
    EXPECT_TRUE(isBluish(at(0.32f, 0.5f)));
    EXPECT_TRUE(isReddish(at(0.68f, 0.5f)));
    EXPECT_EQ(left->useOwnMaterial(), own);
    EXPECT_NE(right->materialOf(0), own);
    EXPECT_FLOAT_EQ(own->number("_Nonsense"), 0);
    own->setShader(before);
    frames(1);
    EXPECT_TRUE(isReddish(at(0.32f, 0.5f)));
    world().destroy(&left->object());
    frames(2);
    EXPECT_TRUE(own) << "a fade may still end";
}

TEST_F(pictureTests, aCopyOwnsItsLooks) {
    const auto first = put("box", {}), second = put("box", {});
    const auto shared = second->useOwnMaterial();
    first->setMaterials({first->useOwnMaterial(), shared});
    first->useOwnMesh()->setShape(assetNamed<mesh>("sphere")->shape());
    first->materialOf(0)->setMainColor(color::red);
    world().copy(&first->object())->setActive(false);
    first->object().setActive(false);  // a copy of it sleeps until the first one has gone
    const auto copy = world().copy(&first->object())->get<meshRenderer>();
    first->materialOf(0)->setMainColor(color::blue);
    EXPECT_EQ(copy->materialOf(0)->mainColor(), color::red);
    EXPECT_EQ(copy->materialOf(1), shared) << "what belongs to somebody else stays shared";
    world().destroy(&first->object());
    frames(62, 1);
    copy->object().setActive(true);
    EXPECT_GT(copy->mesh()->shape().positions.size(), 8u * 3);
    EXPECT_EQ(copy->materialOf(0)->mainColor(), color::red);
}

TEST_F(pictureTests, aLineRunsAroundTheWholeOfAThingInAWall) {
    const auto eye = eyeAt({0, 0, -3}, {});
    put("box 6 6 1", {0, 0, 0.5f}, color::blue);
    for (const float x : {-0.25f, 0.25f}) {
        const auto half = put("box 0.5 1 0.4", {x, 0, 0.1f});
        half->useOwnMaterial()->setShader(shaderNamed("outline"));
        half->useOwnMaterial()->setNumber("_Outline", 0.1f);
        half->useOwnMaterial()->setColor("_OutlineColor", color::red);
    }
    frames(2);
    for (const vector2 side : {vector2{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
        const vector3 line = eye->worldToViewport({side.x * 0.54f, side.y * 0.54f, -0.1f}),
                      beyond = eye->worldToViewport({side.x * 0.8f, side.y * 0.8f, -0.1f});
        EXPECT_TRUE(isReddish(at(line.x, line.y)) && isBluish(at(beyond.x, beyond.y))) << side.x << " " << side.y;
    }
    EXPECT_FALSE(isReddish(at(0.5f, 0.5f))) << "between its halves";
}

/// A glowing core went out at night as soon as somebody came near enough to take it.
TEST_F(pictureTests, whatGlowsGoesOnWithALineAroundIt) {
    world().create("night")->add<surroundings>()->ambient = 0;
    eyeAt({0, 0, -3}, {});
    const auto core = put("box 1 1 1", {}, color::blue);
    for (const char* look : {"glow", "plain"}) {
        core->setMaterials({assetNamed<material>(look)});
        core->useOwnMaterial()->setShader(shaderNamed("outline"));
        frames(2);
        EXPECT_EQ(isBluish(at(0.5f, 0.5f)), look == std::string("glow")) << look;
    }
}

TEST_F(pictureTests, aPictureWithTooFewPixelsIsFilledUp) {
    const auto t = asset::make<texture>("short");
    t->setImage({512, 512, {}});
    EXPECT_EQ(t->read().pixels.size(), 512u * 512 * 4);  // the card reads them all
}

TEST_F(pictureTests, everyShaderDraws) {
    eyeAt({0, 0, -3}, {});
    const auto r = put("box", {}, color::white);
    int drawn = 0;
    for (const std::string& name : filesIn("data/shaders")) {
        if (!name.ends_with(".glsl")) continue;
        r->useOwnMaterial()->setShader(shaderNamed(name));
        frames(1);
        EXPECT_GT(brightness(at(0.5f, 0.5f)), 0.3f) << name;
        ++drawn;
    }
    EXPECT_GT(drawn, 10);
}

TEST_F(pictureTests, aCameraDrawsOnceIntoATextureThatCanBeRead) {
    put("sphere 1", {-1, 0.5f, 0}, color::red);
    const auto eye = eyeAt({0, 0, -4}, {});
    eye->setEnabled(false);
    eye->target = film(64, 32);
    EXPECT_FLOAT_EQ(eye->aspect(), 2);
    eye->drawNow();
    const image seen = eye->target->read();
    ASSERT_EQ(seen.width, 64);
    EXPECT_TRUE(isReddish(at(seen, 0.38f, 0.6f)));
    EXPECT_TRUE(isBlack(at(seen, 0.62f, 0.4f)));
    const auto png = encodePng(seen);
    const auto again = decodeImage(png);
    ASSERT_TRUE(again);
    EXPECT_TRUE(isReddish(at(*again, 0.38f, 0.6f)));
    EXPECT_FALSE(decodeImage({png.begin(), png.begin() + 40}));
    EXPECT_TRUE(decodeImage(png, 64 * 32));
    EXPECT_FALSE(decodeImage(png, 64 * 32 - 1)) << "too large for who asks";
    eye->setEnabled(true);
    asset::discard(eye->target);
    frames(1);
    EXPECT_TRUE(isBlack(at(0.38f, 0.6f))) << "whoever has lost its film leaves the screen alone";
}

TEST_F(pictureTests, aThingHasItsPictureTakenOnce) {
    build(R"({ "name": "sun", "localRotation": [50, 30, 0], "lightSource": { "kind": "sun" } })");
    const auto icon = assetNamed<texture>("icon:playground/ball");
    frames(2);
    const image i = icon->read();
    ASSERT_EQ(i.width, icon->width());
    EXPECT_EQ(i.at(2, 2)[3], 0);  // nothing around it
    EXPECT_GT(i.at(i.width / 2, i.height / 2)[3], 250);
    EXPECT_EQ(world().roots().size(), 1u);  // what posed for it is gone
    const auto hidden = templateNamed("playground/joints/link");
    hidden->setActive(false);  // as things are that wait to be switched on
    const auto its = assetNamed<texture>("icon:playground/joints/link");
    frames(2);
    hidden->setActive(true);
    EXPECT_GT(its->read().at(i.width / 2, i.height / 2)[3], 250);
    expectLog("is missing");
    assetNamed<texture>("icon:nothing");
}

/// In a dark house the pockets were full of black things, and a note before one's eyes was black, too.
TEST_F(pictureTests, whatIsHeldBeforeTheEyesIsSeenByNight) {
    world().create("night")->add<surroundings>()->ambient = 0;
    const auto c = eyeAt({0, 0, -2}, {});
    const auto paper = put("box 1 1 0.1", {});
    const auto seen = [&](const char* layer) {
        paper->object().setLayer(layerIndexNamed(layer));
        c->layers = maskOfLayers({layer});
        c->target = film(32, 32);
        c->drawNow();
        return static_cast<int>(c->target->read().at(16, 16)[1]);
    };
    EXPECT_LT(seen("Default"), 10);
    EXPECT_GT(seen("Examined"), 100);
}

TEST_F(pictureTests, anImageCanBeChangedAfterItsCameraDrewIt) {
    put("box 4 4 1", {}, color::red);
    const auto hook = eyeAt({0, 0, -4}, {})->object().add<imageHook>();
    frames(1);
    EXPECT_EQ(hook->images, 1);
    EXPECT_TRUE(isReddish(at(0.5f, 0.5f))) << "nobody wrote it: it passes unchanged";
    hook->through = makeMaterial(shaderNamed("pixels"));
    hook->through->setColor("_TintColor", {0.3f, 0, 0, 1});
    const float full = at(0.5f, 0.5f).r;
    frames(1);
    EXPECT_NEAR(at(0.5f, 0.5f).r, full * 0.3f, 0.03f);
    hook->setEnabled(false);
    frames(1);
    EXPECT_EQ(hook->images, 2);
}

TEST_F(pictureTests, othersCanDrawWhileAnImageIsChanged) {
    const auto eye = eyeAt({0, 0, -4}, {}), other = eyeAt({0, 0, -4}, {});
    other->setEnabled(false);
    eye->background = color::red, other->background = color::blue;
    eye->object().add<imageHook>();
    other->object().add<imageHook>()->through = makeMaterial(shaderNamed("plain"));
    eye->object().add<puppet>()->at(callbackKind::imageDrawn, [&] {
        for (const int width : {320, 40, 41, 42, 43, 44}) {  // the first as large as the screen
            other->target = film(width, 180);
            other->drawNow();
            EXPECT_TRUE(isBluish(at(other->target->read(), 0.5f, 0.5f)));
            asset::discard(other->target);
        }
    });
    frames(3);
    EXPECT_TRUE(isReddish(at(0.5f, 0.5f)));
}

TEST_F(pictureTests, aSkinnedMeshFollowsItsBones) {
    const auto body = world().create("body"), bone = world().create("arm", body), skin = world().create("skin", body);
    const auto r = skin->add<skinnedRenderer>();
    meshShape s = assetNamed<mesh>("box 1 1 1")->shape();
    s.joints.emplace_back().name = "arm";
    s.jointIndices.assign(s.positions.size(), {0, 0, 0, 0});
    s.jointWeights.assign(s.positions.size(), {1, 0, 0, 0});
    r->useOwnMesh()->setShape(s);
    r->setColor(color::red);
    eyeAt({0, 0, -5}, {});
    frames(1);
    EXPECT_TRUE(isReddish(at(0.5f, 0.5f)));
    bone->transform.setPosition({-2, 0, 0});
    frames(1);
    EXPECT_TRUE(isBlack(at(0.5f, 0.5f)));
    EXPECT_TRUE(isReddish(at(0.3f, 0.5f)));
}

TEST_F(pictureTests, aMeshWithoutJointsKeepsItsShapeInASkinnedRenderer) {
    const auto r = world().create("skin")->add<skinnedRenderer>();
    r->setMesh(assetNamed<mesh>("box 1 1 1"));
    r->setColor(color::red);
    eyeAt({0, 0, -5}, {});
    frames(1);
    EXPECT_TRUE(isReddish(at(0.5f, 0.5f)));
    r->object().transform.setPosition({-2, 0, 0});
    frames(1);
    EXPECT_TRUE(isBlack(at(0.5f, 0.5f)));
    EXPECT_TRUE(isReddish(at(0.3f, 0.5f)));
}

TEST_F(pictureTests, whoStandsBehindTheCameraMovesInTheShadow) {
    animatorController walks;
    walks.layers = {std::make_shared<animatorController::layer>()};
    walks.layers[0]->states = {std::make_shared<animatorController::state>()};
    walks.layers[0]->states[0]->clip = assetNamed<animationClip>("walk");
    eyeAt({0, 1, -5}, {0, 1, 0});
    const auto place = [&](vector3 start) {
        const auto figure = world().copy(templateNamed("figure"), start)->get<animator>();
        figure->useRootMotion = false;
        figure->setController(&walks);
        return figure;
    };
    const auto near = place({1, 0, -8}), far = place({1, 0, -80});
    const auto moves = [this](const ref<animator>& a) {
        const vector3 before = a->bone(bodyBone::leftHand)->position();
        frames(10);
        return distance(a->bone(bodyBone::leftHand)->position(), before) > 0.01f;
    };
    frames(3);
    EXPECT_FALSE(near->object().getBelow<renderer>(true)->isVisible());
    EXPECT_TRUE(moves(near));
    EXPECT_FALSE(moves(far)) << "nobody sees any of it";
    world().clear(true);
}

TEST_F(pictureTests, sparksTellWhatTheyHitAndCanBePutAwayThen) {
    const auto left = world().create("left"), right = world().create("right"), sparks = world().create("sparks");
    for (const auto& floor : {left, right}) {
        floor->transform.setPosition({floor == left ? -2.f : 2.f, -1, 0});
        floor->add<boxCollider>()->setSize({4, 1, 4});
        floor->add<sparkHook>();
    }
    left->setLayer(ignoreRaycastLayer);  // where characters are
    const auto p = sparks->add<particles>();
    p->shape = particles::shapes::box;
    p->radius = 1, p->burst = 50, p->rate = 0, p->startSpeed = 0, p->gravity = 1, p->lifetime = 5;
    p->collides = true;
    const auto own = sparks->add<sparkHook>();
    own->putsAway = true;
    seconds(2);
    EXPECT_FALSE(sparks->isActive());
    EXPECT_EQ(p->aliveCount(), 0);
    EXPECT_GT(own->told, 0);
    EXPECT_GT(left->get<sparkHook>()->points, 0);
    EXPECT_EQ(left->get<sparkHook>()->points + right->get<sparkHook>()->points, own->points);
}

TEST_F(pictureTests, whatIsMissingShowsAsAStandInAndSaysSoOnce) {
    expectLog("mesh nothing.glb is missing");
    expectLog("texture nothing.png is missing");
    expectLog("shader nothing is missing");
    expectLog("material nothing is missing");
    eyeAt({0, 0, -3}, {});
    for (int i = 0; i < 2; ++i) {
        build(R"({ "meshRenderer": { "mesh": "nothing.glb", "materials": ["nothing"] } })");
        const auto r = put("nothing.glb", {});
        r->useOwnMaterial()->setShader(shaderNamed("nothing"));
        r->useOwnMaterial()->setMainTexture(assetNamed<texture>("nothing.png"));
    }
    frames(2);
    EXPECT_GT(brightness(at(0.5f, 0.5f)), 0.2f);
    EXPECT_EQ(logged().size(), 4u);
}

TEST_F(pictureTests, linesAndTextsStandInTheWorld) {
    const auto line = world().create("line")->add<lineDrawer>();
    line->points = {{-3, 1, 0}, {3, 1, 0}};
    line->setWidth(0.5f);
    line->startColor = color::red, line->endColor = color::blue;
    const auto text = world().create("text")->add<worldText>();
    text->object().transform.setPosition({0, -1, 0});
    text->setText("MMM"), text->setSize(1.5f), text->bold = true, text->facesCamera = false;
    eyeAt({0, 0, -5}, {});
    frames(1);
    EXPECT_TRUE(isReddish(at(0.25f, 0.67f)));
    EXPECT_TRUE(isBluish(at(0.75f, 0.67f)));
    const auto lit = [] {
        const image i = screenshot();
        float sum = 0;
        for (int x = 120; x < 200; ++x) sum += brightness(at(i, x / 320.f, 0.32f)) / 3;
        return sum;
    };
    const float large = lit();
    EXPECT_GT(large, 15);
    EXPECT_LT(large, 75);
    text->facesCamera = true;
    frames(1);
    EXPECT_LT(lit(), large) << "from so near it keeps to the size of a headline";
    EXPECT_GT(lit(), 5);
    line->setPointCount(0);
    frames(1);
    EXPECT_TRUE(isBlack(at(0.25f, 0.67f)));
}

TEST_F(pictureTests, textOnALargeThingIsReadFromAfar) {
    const auto text = world().create("text")->add<worldText>();
    text->setText("MMM"), text->setSize(0.2f), text->bold = true;
    eyeAt({0, 0, -60}, {});
    for (const float scale : {1.f, 10.f}) {
        text->object().transform.setLocalScale(vector3::one * scale);
        frames(1);
        EXPECT_EQ(brightness(at(0.5f, 0.5f)) > 0.1f, scale > 1);
    }
}

TEST_F(pictureTests, textThatBeginsBesideTheViewIsReadWithinIt) {
    const auto text = world().create("text")->add<worldText>();
    text->setText("MMMMMMMMMMMMMMMMMMMM"), text->bold = true, text->facesCamera = false, text->setSize(1);
    eyeAt({0, 0, -5}, {});
    using enum worldText::alignments;
    for (const auto& [alignment, x] : {std::pair(left, -7.f), {center, -7.f}, {center, 7.f}, {right, 7.f}}) {
        text->alignment = alignment;
        text->object().transform.setPosition({x, 0, 0});
        frames(1);
        const image i = screenshot();
        float sum = 0;
        for (int pixel = 0; pixel < 320; ++pixel) sum += brightness(at(i, static_cast<float>(pixel) / 320, 0.5f));
        EXPECT_GT(sum, 10) << static_cast<int>(alignment) << " at " << x;
    }
}

TEST_F(pictureTests, aTextIsSeenWhereverItHasGone) {
    eyeAt({0, 0, -5}, {});
    const auto gone = world().create("gone")->add<worldText>(), text = world().create("text")->add<worldText>(),
               other = text->object().add<worldText>();
    for (const auto& t : {gone, text, other}) t->setText("M"), t->object().transform.setPosition({100, 0, 0});
    const auto isSeen = [&] { return frames(1), text->isVisible(); };
    EXPECT_FALSE(isSeen());
    gone->setEnabled(false), other->setEnabled(false);
    text->object().transform.setPosition({});
    EXPECT_TRUE(isSeen());
    text->object().transform.setPosition({100, 0, 0});
    frames(2);
    EXPECT_FALSE(isSeen());
    text->setSize(100);
    EXPECT_TRUE(isSeen()) << "it reaches into view";
    text->setSize(1);
    frames(2);
    EXPECT_FALSE(isSeen());
    text->setText(std::string(200, 'M'));
    EXPECT_TRUE(isSeen());
}

TEST_F(pictureTests, aSignGivesWayToANearerOne) {
    const auto sign = [](vector3 place, color c) {
        const auto text = world().create("sign")->add<worldText>();
        text->object().transform.setPosition(place);
        text->setText("MMM"), text->setSize(0.4f), text->bold = true, text->givesWay = true;
        text->setColor(c);
    };
    eyeAt({0, 0, -5}, {});
    sign({0, 0.3f, 3}, color::red);
    const auto red = [] {
        const image i = screenshot();
        int count = 0;
        for (int x = 0; x < 320; ++x)
            for (int y = 0; y < 180; ++y) count += isReddish(at(i, x / 320.f, y / 180.f));
        return count;
    };
    frames(1);
    EXPECT_GT(red(), 5);
    sign({0, 0, 0}, color::blue);
    frames(1);
    EXPECT_EQ(red(), 0);
}

TEST_F(pictureTests, aFrameThatChangesNothingTakesNoMemoryAndFewCalls) {
    for (int i = 0; i < 400; ++i) put("box 1 1 " + std::to_string(1 + i % 10), randomInUnitSphere() * 20);
    put("sphere 1", {}, color::red)->useOwnMaterial()->setShader(shaderNamed("transparent"));
    world().create("text")->add<worldText>()->setText("A text of some length");
    world().create("line")->add<lineDrawer>()->points = {{-3, 1, 0}, {3, 1, 0}};
    eyeAt({0, 0, -40}, {});
    frames(5);
    const long before = allocations();
    frames(3);
    EXPECT_EQ(allocations(), before);
    EXPECT_LE(rendering().drawCalls(), 14);
}

TEST_F(pictureTests, whatRestsIsDrawnAtOnceAndWhoChangesStillShowsRightly) {
    const auto eye = eyeAt({4.8f, 0, -7}, {4.8f, 0, 0});
    std::vector<ref<meshRenderer>> row;
    for (int i = 0; i < 7; ++i) row.push_back(put("box 0.8 0.8 0." + std::to_string(i + 1), {(i + 1) * 1.2f, 0, 1}, color::red));
    const auto seen = [&](int box, float up = 0) {
        const vector3 p = eye->worldToViewport({(box + 1) * 1.2f, up, 0.6f});
        return at(p.x, p.y);
    };
    frames(1);
    EXPECT_EQ(rendering().drawCalls(), 2) << "they and their shadows";
    for (int i = 0; i < 7; ++i) EXPECT_TRUE(isReddish(seen(i))) << i;

    row[0]->object().transform.move({0, 1.5f, 0});
    row[1]->setEnabled(false);
    row[2]->setColor(color::blue);
    row[3]->useOwnMaterial()->setMainColor(color::black);
    row[4]->object().setLayer(3);
    eye->layers.bits = ~(1u << 3);
    row[5]->setMesh(assetNamed<mesh>("box 0.8 3 0.8"));
    world().destroy(&row[6]->object());
    const auto check = [&](const char* when) {
        EXPECT_TRUE(isBlack(seen(0)) && isReddish(seen(0, 1.5f))) << when << "it moved";
        EXPECT_TRUE(isBlack(seen(1))) << when << "it is switched off";
        EXPECT_TRUE(isBluish(seen(2))) << when << "its colour changed";
        EXPECT_LT(brightness(seen(3)), 0.3f) << when << "its material changed";
        EXPECT_TRUE(isBlack(seen(4))) << when << "its layer changed";
        EXPECT_TRUE(isReddish(seen(5, 1.2f))) << when << "its shape changed";
        EXPECT_TRUE(isBlack(seen(6))) << when << "it is gone";
    };
    frames(2);  // what is destroyed goes at the end of the first
    check("at once: ");
    seconds(2.1f);
    check("at rest again: ");
    EXPECT_LE(rendering().drawCalls(), 5) << "the black one has a look of its own, the other layer casts a shadow of its own";
    row[0]->object().transform.move({0, -1.5f, 0});
    frames(1);
    EXPECT_TRUE(isReddish(seen(0)) && isBlack(seen(0, 1.5f)));
}

TEST_F(pictureTests, whatComesBackToRestIsStillThere) {
    const auto eye = eyeAt({2.4f, 0, -7}, {2.4f, 0, 0});
    std::vector<ref<meshRenderer>> row;
    const auto rest = [&] {
        row.push_back(put("box 0.8 0.8 0." + std::to_string(row.size() + 1), {static_cast<float>(row.size()) * 1.2f, 0, 1}, color::red));
    };
    for (int i = 0; i < 4; ++i) rest();
    seconds(2.1f);
    for (int i : {0, 1}) row[i]->setEnabled(false);
    seconds(1.1f);
    rest();  // the others are joined anew, without those two
    seconds(2.1f);
    row[1]->setEnabled(true);
    seconds(2.1f);
    for (int i = 0; i < 5; ++i) {
        const vector3 p = eye->worldToViewport(row[i]->object().transform.position());
        EXPECT_EQ(isReddish(at(p.x, p.y)), i != 0) << i;
    }
}

TEST_F(pictureTests, othersTakeThePlaceOfManyThatWent) {
    const auto eye = eyeAt({0, 0, -7}, {});
    for (int crowd = 0; crowd < 3; ++crowd) {  // together they have more shapes than one joined mesh has room for
        std::vector<ref<meshRenderer>> row;
        for (int i = 0; i < 200; ++i)
            row.push_back(put("box 0.8 0.8 " + std::to_string(0.5 + (crowd * 200 + i) * 0.001),
                    {static_cast<float>(i % 5) * 1.2f - 2.4f, 0, 0}, crowd % 2 ? color::blue : color::red));
        seconds(2.1f);
        EXPECT_LE(rendering().drawCalls(), 2) << "they and their shadows";
        for (int i = 0; i < 5; ++i) {
            const vector3 p = eye->worldToViewport(row[i]->object().transform.position());
            EXPECT_TRUE(crowd % 2 ? isBluish(at(p.x, p.y)) : isReddish(at(p.x, p.y))) << crowd << i;
        }
        for (const auto& r : row)
            if (r != row.back()) world().destroy(&r->object());
    }
}

TEST_F(pictureTests, whatChangesItsShapeAgainAndAgainLeavesNoOldOnesToDraw) {
    eyeAt({0, 0, -7}, {});
    put("box 0.8 0.8 0.8", {}, color::red);
    const auto dough = put("box 0.8 0.8 0.9", {2, 0, 0}, color::red);
    std::vector<double> drawn;
    for (int i = 0; i < 4; ++i) {
        dough->useOwnMesh()->setShape(assetNamed<mesh>("box 0.8 0.8 0.9")->shape());
        seconds(2.1f);
        drawn.push_back(counterValue("Vertices Count"));
    }
    EXPECT_EQ(drawn.front(), drawn.back());
}

TEST_F(pictureTests, whatKeepsMovingIsDrawnAtOnceToo) {
    const auto eye = eyeAt({0, 0, -7}, {});
    std::vector<ref<meshRenderer>> swarm;
    for (int i = 0; i < 5; ++i) swarm.push_back(put("box 0.8 0.8 0." + std::to_string(i + 1), {i * 1.2f - 3, -1.5f, 0}, color::red));
    for (int frame = 0; frame < 120; ++frame) {
        for (const auto& r : swarm) r->object().transform.move({0.01f, 0.01f, 0});
        frames(1);
    }
    EXPECT_EQ(rendering().drawCalls(), 2) << "they and their shadows";
    swarm[1]->object().transform.move({0, 1.5f, 0});
    swarm[3]->setEnabled(false);
    const auto check = [&](const char* when) {
        for (int i = 0; i < 5; ++i) {
            const vector3 p = eye->worldToViewport(swarm[i]->object().transform.position());
            EXPECT_EQ(isReddish(at(p.x, p.y)), i != 3) << when << i;
        }
    };
    frames(1);
    check("while it moves: ");
    seconds(2.1f);
    check("at rest: ");
}

/// The rows of the letters' picture that were sent.
static int rowsSent = 0;

TEST_F(pictureTests, aNewLetterSendsFewRowsOfThePictureOfLetters) {
    const auto text = world().create("text")->add<worldText>();
    eyeAt({0, 0, -5}, {});
    text->setText("first");
    frames(1);
    static auto send = epoxy_glTexSubImage2D;
    epoxy_glTexSubImage2D = [](GLenum kind, GLint level, GLint x, GLint y, GLsizei width, GLsizei height, GLenum order, GLenum type,
                                    const void* bytes) {
        rowsSent += height;
        send(kind, level, x, y, width, height, order, type, bytes);
    };
    text->setText("first, then ŋŧ");  // which no other test writes
    frames(1);
    EXPECT_GT(rowsSent, 0);
    EXPECT_LT(rowsSent, 200);
    epoxy_glTexSubImage2D = send;
}

/// Each would be felt as a hitch: those of the first blow, the first shot, what fades before the camera, the pause.
TEST_F(pictureTests, noShaderIsMadeWhileSomebodyPlays) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // in a process of its own: the others would miss what was sent to a silent card
    const auto made = [this] {
        silentCard card;
        scriptedInput hands;
        loadScene(findOrListScene("arena"));
        seconds(1);
        card.programs = 0;
        hands.press(keyCode::W);
        seconds(16);
        hands.tap(keyCode::Escape);
        seconds(0.5f);
        return card.programs;
    };
    EXPECT_EXIT(_exit(made()), testing::ExitedWithCode(0), "");
}
