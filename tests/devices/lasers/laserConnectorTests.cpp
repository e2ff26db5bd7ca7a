#include "devices/lasers/laserConnector.h"
#include "devices/core/electronicDevice.h"
#include "devices/lasers/laserDevice.h"
#include "devices/lasers/laserPlayer.h"
#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/refractionCube.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/material.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"

/// An emitter 5 m to the left shines to the right, where a post stands. Somebody throws its beam on from the origin; he looks
/// along z, where the goal is.
class beamsLedOn : public testScene {
protected:
    static std::string emitter(const std::string& more) {
        return R"("lineDrawer": { "materials": ["redBeam"] }, "laserDevice": { "laserConnector": "connector" )" + more
                + R"( }, "children": [
            { "name": "connector", "active": false, "lineDrawer": { "inWorld": false, "materials": ["beam"] }, "laserConnector": {} } ])";
    }

    void make(const std::string& goal, const std::string& more = "", const std::string& beam = "") {
        build(R"([ { "name": "emitter", "localPosition": [-5, 0, 0], "localRotation": [0, 90, 0], )" + emitter(more) + R"( },
            { "name": "post", "localPosition": [5, 0, 0], "boxCollider": {}, "hurtable": {} }, { "name": "eye" },
            { "name": "door", "electronicDevice": {} },
            { "name": "thrown", "lineDrawer": { "materials": ["beam"] }, "laserPlayer": { "mainCameraTransform": "scene:eye" )"
                + beam + R"( } },
            { "name": "goal", "localPosition": [0, 0, 8], "boxCollider": {}, )"
                + goal + "} ]");
        source = world().find("emitter")->get<laserDevice>();
        led = world().find("emitter/connector");
        thrown = world().first<laserPlayer>();
        frames(2);
    }

    void throwOn(laser::laserType type = laser::laserType::simple) {
        thrown->object().setActive(true);
        thrown->setLaserInfo(type, &source->object(), {});
        frames(2);
    }

    bool isOpen() const { return world().find("door")->get<electronicDevice>()->usingDevice; }

    static std::string receiver(const char* colour) {
        return R"("laserReceiver": { "objectToConnect": "scene:door", "activeFunctionName": "setDeviceState", "colorNeeded": ")"
                + std::string(colour) + R"(" }, "children": [ { "name": "sign" } ])";
    }

    ref<laserDevice> source;
    ref<sceneObject> led;
    ref<laserPlayer> thrown;
};

TEST_F(beamsLedOn, stayUntilSomethingCrossesEitherOfThem) {
    for (const vector3 crossing : {vector3(-3, 0, 0), {0, 0, 4}}) {
        SCOPED_TRACE(crossing.x);
        make(receiver("#ff4a3a"));
        throwOn();
        EXPECT_TRUE(isOpen());
        EXPECT_FALSE(thrown->object().isActive());
        EXPECT_TRUE(led->isActive());
        EXPECT_EQ(led->get<laserConnector>()->beamColor(), source->beamColor());
        EXPECT_NEAR(source->lRenderer->points.back().x, 0, 0.01f);
        seconds(1);
        EXPECT_TRUE(isOpen());
        const auto bird = build(R"({ "name": "bird", "boxCollider": {} })");
        bird->transform.setPosition(crossing);
        frames(2);
        EXPECT_FALSE(isOpen());
        EXPECT_FALSE(led->isActive() || source->assigned);
        world().destroyNow(bird);
        frames(2);
        EXPECT_NEAR(source->lRenderer->points.back().x, 4.5f, 0.01f);
        throwOn();
        EXPECT_TRUE(isOpen()) << "again";
        source->object().setActive(false);
        EXPECT_FALSE(isOpen()) << "its room is off";
        world().clear(true);
    }
}

TEST_F(beamsLedOn, keepOpenWhatTwoOfThemReachUntilBothAreCut) {
    make(receiver("#ff4a3a"));
    const auto second = build(R"({ "name": "second", "localPosition": [-5, 0, 3], "localRotation": [0, 90, 0], )" + emitter("") + "}");
    throwOn();
    thrown->object().setActive(true);
    thrown->setLaserInfo(laser::laserType::simple, second, {1, 0, 0}), frames(2);
    ASSERT_TRUE(second->get<laserDevice>()->assigned);
    source->object().setActive(false);
    EXPECT_TRUE(isOpen()) << "not even for a moment";
    second->setActive(false);
    EXPECT_FALSE(isOpen());
}

TEST_F(beamsLedOn, openNothingOfAnotherColour) {
    make(receiver("#3b9dff"));
    throwOn();
    EXPECT_FALSE(isOpen() || source->assigned);
    EXPECT_TRUE(thrown->object().isActive());
}

TEST_F(beamsLedOn, feedACubeOnce) {
    make(R"("refractionCube": { "refractionCubeColor": "#3b9dff" }, "children": [ { "name": "out", "active": false, )" + emitter("")
            + "} ]");
    throwOn();
    const auto cube = world().first<refractionCube>();
    const auto out = cube->cubeLaserDeviceSceneObject;
    EXPECT_TRUE(cube->isRefracting() && out->isActive());
    EXPECT_EQ(out->get<laserDevice>()->beamColor(), cube->refractionCubeColor);
    EXPECT_LT(angleBetween(out->transform.forward(), vector3::forward), 0.1f);
    const auto second = build(R"({ "name": "second", "localPosition": [-5, 0, 3], )" + emitter("") + "}");
    thrown->object().setActive(true);
    thrown->setLaserInfo(laser::laserType::simple, second, {});
    frames(2);
    EXPECT_FALSE(second->get<laserDevice>()->assigned);
    cube->object().transform.setPosition({0, 9, 8}), frames(2);
    EXPECT_FALSE(cube->isRefracting() || out->isActive()) << "somebody has carried it off";
}

TEST_F(beamsLedOn, reachAGoalOnlyByTheirLastBounce) {
    for (const auto& [bounces, reaches] : {std::pair(1, false), {2, true}, {3, false}}) {
        SCOPED_TRACE(bounces);
        make(receiver("#ff4a3a"));
        world().find("goal")->transform.setPosition({8, 0, 8});
        build(R"([ { "name": "first", "localPosition": [0, 0, 4], "localRotation": [0, -45, 0], "boxCollider": { "size": [3, 3, 0.01] } }, { "name": "second", "localPosition": [8, 0, 4], "localRotation": [0, -45, 0], "boxCollider": { "size": [3, 3, 0.01] } } ])");
        thrown->setReflections(bounces);
        throwOn(laser::laserType::refraction);
        EXPECT_EQ(isOpen(), reaches);
        world().clear(true);
    }
}

TEST_F(beamsLedOn, hurtOnlyWhomTheyShall) {
    struct {
        const char* what;
        bool isCharacter;
        int hits, kills;
    } const cases[] = {{"", true, 0, 0}, {R"(, "canDamageCharacters": true, "damageAmount": 1)", true, 1, 0},
            {R"(, "canDamageCharacters": true)", false, 0, 0}, {R"(, "canDamageVehicles": true)", true, 0, 0},
            {R"(, "canDamagePlayer": true)", true, 0, 0}, {R"(, "canDamageEverything": true, "canKillWithOneHit": true)", false, 0, 1}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make(receiver("#ff4a3a"), c.what);
        hurtable& post = *world().first<hurtable>();
        post.character = c.isCharacter;
        post.hits = post.kills = 0;
        frames(1);
        EXPECT_EQ(post.hits, c.hits);
        EXPECT_EQ(post.kills, c.kills);
        gameTime().scale = 0;
        frames(3);
        EXPECT_EQ(post.hits + post.kills, c.hits + c.kills) << "in a pause";
        gameTime().scale = 1;
        world().clear(true);
    }
}

TEST_F(beamsLedOn, answerToTheColourThatTheirLineIsGiven) {
    make(receiver("#00ff00"));
    source->lRenderer->setColor({0, 1, 0, 1});
    source->lRenderer->useOwnMaterial()->setColor("_TintColor", color::white);
    throwOn();
    EXPECT_TRUE(isOpen());
}

TEST_F(beamsLedOn, switchALampOn) {
    make(R"("laserReceiver": { "activeFunctionName": "setActive", "colorNeeded": "#ff4a3a" })");
    world().first<laserReceiver>()->objectToConnect = build(R"({ "name": "lamp", "active": false })");
    throwOn();
    EXPECT_TRUE(world().find("lamp")->isActive());
}
