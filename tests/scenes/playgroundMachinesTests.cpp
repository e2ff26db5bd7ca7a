#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerShieldSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "devices/lasers/laserDevice.h"
#include "devices/lasers/refractionCube.h"
#include "devices/world/doorSystem.h"
#include "devices/world/mechanismPart.h"
#include "devices/world/railMechanism.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

/// The row of rooms that machines open, played by a player's hands.
class machineRooms : public testScene {
protected:
    void standAt(vector3 place, float turned = 0) {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "place", "template": "playground/machines" }, { "template": "input/actions" } ])");
        build(R"({ "name": "player", "template": "character" })")->transform.setPose(place, rotation::fromEuler(0, turned, 0));
        body = world().find("player/body");
        eye = &body->get<grabObjects>()->mainCamera->object().transform;
        seconds(1);
    }

    void lookAt(vector3 point, float time = 1) {
        for (float t = 0; t < time; t += step) {
            const vector3 seen = normalized(eye->pointToLocal(point));
            const float side = seen.z > 0.3f ? seen.x / seen.z : signOf(seen.x), height = seen.z > 0.3f ? seen.y / seen.z : 0;
            keys.moveMouse({clamp(side * 100, -30, 30), clamp(height * 100, -30, 30)});
            frames(1);
        }
    }

    void tap(keyCode key) { keys.tap(key), seconds(0.3f); }

    static sceneObject& thing(const char* path) { return *world().find(std::string("place/") + path); }

    static vector3 placeOf(const char* path) { return thing(path).transform.position(); }

    static bool isOpen(const char* room) { return thing((std::string(room) + "/door").c_str()).get<doorSystem>()->isDoorOpened(); }

    scriptedInput keys;
    ref<sceneObject> body;
    ref<transform> eye;
};

TEST_F(machineRooms, aCarriageFreesTheGearThatRunsTheDoor) {
    standAt({0, 0.05f, 1.6f});
    const grabObjects& hold = *body->get<grabObjects>();
    keys.press(keyCode::Mouse1), seconds(0.3f);
    lookAt(placeOf("gears/rail/carriage"));
    tap(keyCode::E);
    ASSERT_TRUE(thing("gears/rail/carriage").get<railMechanism>()->usingRail);
    lookAt({-1, 1.2f, 9}, 4);
    EXPECT_TRUE(thing("gears/rail/carriage").get<railMechanism>()->activated);
    ASSERT_FALSE(thing("gears/cage").isActive());
    EXPECT_FALSE(hold.isGrabbedObject());
    keys.release(keyCode::Mouse1), seconds(0.3f), keys.press(keyCode::Mouse1), seconds(0.3f);
    lookAt(placeOf("gears/gear"));
    tap(keyCode::E);
    ASSERT_TRUE(hold.isGrabbedObject());
    lookAt(placeOf("gears/machine/socket"), 2);
    EXPECT_FALSE(hold.isGrabbedObject());
    seconds(3);
    mechanismPart& machine = *thing("gears/machine").get<mechanismPart>();
    ASSERT_TRUE(machine.gearActivated);
    EXPECT_FALSE(machine.rotatoryGearEngaged);
    lookAt(machine.gear->transform.position());
    tap(keyCode::E);
    seconds(4);
    EXPECT_TRUE(machine.rotatoryGearEngaged);
    EXPECT_TRUE(isOpen("gears"));
}

TEST_F(machineRooms, aCrateOnThePlateHoldsTheDoorOpen) {
    standAt({-1, 0.05f, 5.2f}, 270);
    tap(keyCode::E);
    seconds(1);
    ASSERT_TRUE(body->get<grabObjects>()->isGrabbedObject());
    body->transform.setPosition({0.7f, 0.05f, 6.8f});
    keys.press(keyCode::D), seconds(0.1f), keys.release(keyCode::D);
    lookAt({5, 1, 6.8f});
    keys.press(keyCode::W), seconds(0.15f), keys.release(keyCode::W);
    tap(keyCode::E);
    seconds(3);
    EXPECT_TRUE(isOpen("plates"));
}

TEST_F(machineRooms, nobodyTakesTheCrateThroughTheWall) {
    standAt({-1.6f, 0.05f, 3.8f});
    tap(keyCode::E);
    seconds(1);
    EXPECT_FALSE(body->get<grabObjects>()->isGrabbedObject());
}

TEST_F(machineRooms, redLightFeedsTheCubeAndBlueOpensTheDoor) {
    standAt({0.5f, 0.05f, 9.6f});
    const refractionCube& cube = *thing("beams/cube").get<refractionCube>();
    body->get<playerAbilitiesSystem>()->chooseToUse("Shield");
    body->get<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.5f);
    const auto throwAt = [&](const char* goal) {
        keys.press(keyCode::Mouse1), seconds(0.3f);
        lookAt(placeOf(goal), 2);
        keys.release(keyCode::Mouse1), seconds(1.5f);
    };
    throwAt("beams/cube");
    ASSERT_TRUE(cube.isRefracting());
    seconds(1);
    ASSERT_TRUE(cube.isRefracting()) << "he stands still in the beam";
    const transform& blue = thing("beams/cube/emitter").transform;
    const vector3 way = blue.forward() * 2.3f;
    for (const vector3 place : {vector3(1.8f, 0, 10), {1.8f, 0, 13.6f}, {blue.position().x + way.x, 0, blue.position().z + way.z}})
        body->transform.setPosition(place + vector3::up * 0.05f), seconds(0.3f);
    throwAt("beams/receiver");
    EXPECT_TRUE(isOpen("beams"));
    body->transform.setPosition({1.8f, 0.05f, 12.5f}), seconds(0.5f);
    body->transform.setPosition({-0.3f, 0.05f, 10.8f}), seconds(3);
    EXPECT_FALSE(cube.isRefracting() || isOpen("beams")) << "he crosses the first beam";
}

TEST_F(machineRooms, aSecondBeamOnAShieldLeavesItTheFirst) {
    standAt({0.5f, 0.05f, 9.6f});
    body->get<playerAbilitiesSystem>()->chooseToUse("Shield");
    const auto second = build(
            R"({ "name": "second", "template": "playground/machines/emitter", "localPosition": [2, 1.25, 9.6], "localRotation": [0, -90, 0] })");
    seconds(0.5f);
    const auto shield = body->getBelow<playerShieldSystem>(true);
    const ref<sceneObject> first = &thing("beams/box/emitter");
    EXPECT_EQ(shield->currentLaser, second);
    second->get<laserDevice>()->enablePlayerShield = false, frames(2);
    EXPECT_EQ(shield->currentLaser, first) << "that one is for no shield";
    second->get<laserDevice>()->enablePlayerShield = true, frames(2);
    second->setActive(false), seconds(0.3f);
    EXPECT_EQ(shield->currentLaser, first);
}

TEST_F(machineRooms, whoLiesInABeamHoldsNoShield) {
    standAt({0.5f, 0.05f, 9.6f});
    body->get<playerAbilitiesSystem>()->chooseToUse("Shield");
    seconds(0.5f);
    const auto shield = body->getBelow<playerShieldSystem>(true);
    ASSERT_TRUE(shield->laserActive);
    body->get<health>()->killByButton();
    seconds(1);
    EXPECT_FALSE(shield->laserActive || shield->shield->isActive());
}
