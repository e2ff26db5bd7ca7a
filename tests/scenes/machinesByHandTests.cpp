#include "abilities/abilities/playerAbilitiesSystem.h"
#include "camera/playerCamera.h"
#include "core/playerStatesManager.h"
#include "devices/lasers/refractionCube.h"
#include "devices/world/doorSystem.h"
#include "devices/world/mechanismPart.h"
#include "devices/world/railMechanism.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/screen.h"
#include "tests/camera/viewTest.h"

/// The carriage and the gear of the playground's machines, moved by gamepad and by finger.
class machinesByHand : public viewTest, public testing::WithParamInterface<const char*> {
protected:
    const bool byGamepad = std::string("gamepad") == GetParam();

    void SetUp() override {
        setScreenSize(1280, 720);
        hands.setTouchPlatform(!byGamepad);
        if (byGamepad) hands.connectGamepad();
        makePlayer(
                R"({ "name": "place", "template": "playground/machines" }, { "template": "playground/screen" }, { "template": "managers/game" })");
    }

    static vector2 button(const char* name) {
        const vector3 place = world().find(std::string("player/controls/panel/actions/") + name)->transform.position();
        return {place.x, place.y};
    }

    void aim(bool state) {
        if (byGamepad) hands.setAxis("Left Trigger 1", state);
        else if (state) hands.placeFinger(thumb = button("Zoom"), 1);
        else hands.liftFinger(1);
        play(0.3f);
    }

    void lookAt(vector3 point, float time = 1) {
        if (!byGamepad && !isAiming) hands.placeFinger(thumb = {800, 500}, 1), frames(2);
        for (float t = 0; t < time; t += step) {
            const vector3 seen = normalized(eye().pointToLocal(point));
            const float side = seen.z > 0.3f ? seen.x / seen.z : signOf(seen.x), height = seen.z > 0.3f ? seen.y / seen.z : 0;
            // little pushes turn slowly
            const auto push = [](float way) { return std::fabs(way) < 0.01f ? 0 : signOf(way) * clamp(std::fabs(way) * 4, 0.5f, 1); };
            if (byGamepad) hands.setAxis("Mouse X1", push(side)), hands.setAxis("Mouse Y1", push(height));
            else hands.placeFinger(thumb += vector2{clamp(side * 60, -15, 15), clamp(height * 60, -15, 15)}, 1);
            frames(1);
        }
        if (byGamepad) hands.setAxis("Mouse X1", 0), hands.setAxis("Mouse Y1", 0);
        else if (!isAiming) hands.liftFinger(1);
        frames(2);
    }

    void use() {
        if (byGamepad) hands.press(gamepadButton(1, 2)), frames(3), hands.release(gamepadButton(1, 2));
        else hands.placeFinger(button("Use"), 2), frames(3), hands.liftFinger(2);
        play(0.4f);
    }

    static sceneObject& thing(const char* path) { return *world().find(std::string("place/") + path); }

    static vector3 placeOf(const char* path) { return thing(path).transform.position(); }

    vector2 thumb;
    bool isAiming = false;
};

TEST_P(machinesByHand, aCarriageFreesTheGearThatRunsTheDoor) {
    body().setPose({0, 0.05f, 1.6f}, {}), play(0.5f);
    const grabObjects& hold = *body().object().get<grabObjects>();
    aim(isAiming = true);
    lookAt(placeOf("gears/rail/carriage"), 2);
    use();
    EXPECT_TRUE(thing("gears/rail/carriage").get<railMechanism>()->usingRail);
    lookAt({-1, 1.2f, -9}, 2);
    EXPECT_GT(placeOf("gears/rail/carriage").z, 0.85f) << "it stays on its rail";
    lookAt({-1, 1.2f, 9}, 4);
    EXPECT_TRUE(thing("gears/rail/carriage").get<railMechanism>()->activated);
    aim(isAiming = false), aim(isAiming = true);
    lookAt(placeOf("gears/gear"), 2);
    use();
    EXPECT_TRUE(hold.isGrabbedObject());
    lookAt(placeOf("gears/machine/socket"), 3);
    EXPECT_FALSE(hold.isGrabbedObject());
    play(3);
    mechanismPart& machine = *thing("gears/machine").get<mechanismPart>();
    EXPECT_TRUE(machine.gearActivated);
    lookAt(machine.gear->transform.position());
    use();
    play(4);
    EXPECT_TRUE(machine.rotatoryGearEngaged);
    EXPECT_TRUE(thing("gears/door").get<doorSystem>()->isDoorOpened());
}

TEST_P(machinesByHand, aCrateHoldsTheDoorOpen) {
    const grabObjects& hold = *body().object().get<grabObjects>();
    body().setPose({-1, 0.05f, 5.2f}, rotation::fromEuler(0, 270, 0)), play(0.5f);
    use(), play(1);
    EXPECT_TRUE(hold.isGrabbedObject());
    body().setPose({0.7f, 0.05f, 6.8f}, rotation::fromEuler(0, 90, 0)), play(0.5f);
    use(), play(3);
    EXPECT_FALSE(hold.isGrabbedObject());
    EXPECT_TRUE(thing("plates/door").get<doorSystem>()->isDoorOpened());
}

TEST_P(machinesByHand, lightIsThrownOnFromAShield) {
    body().setPose({0.5f, 0.05f, 9.6f}, {}), play(0.5f);
    body().object().get<playerAbilitiesSystem>()->chooseToUse("Shield");
    body().object().get<playerStatesManager>()->setPlayerModeByName("Powers");
    play(0.5f);
    const refractionCube& cube = *thing("beams/cube").get<refractionCube>();
    const auto throwAt = [&](const char* goal) {
        aim(isAiming = true);
        lookAt(placeOf(goal), 3);
        aim(isAiming = false);
        play(1.5f);
    };
    throwAt("beams/cube");
    EXPECT_TRUE(cube.isRefracting());
    const transform& blue = thing("beams/cube/emitter").transform;
    const vector3 way = blue.forward() * 2.3f;
    for (const vector3 place : {vector3(1.8f, 0, 10), {1.8f, 0, 13.6f}, {blue.position().x + way.x, 0, blue.position().z + way.z}})
        body().setPosition(place + vector3::up * 0.05f), play(0.3f);
    throwAt("beams/receiver");
    EXPECT_TRUE(thing("beams/door").get<doorSystem>()->isDoorOpened());
}

INSTANTIATE_TEST_SUITE_P(by, machinesByHand, testing::Values("gamepad", "finger"));
