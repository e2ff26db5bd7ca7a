#include "devices/world/hologramDoor.h"
#include "devices/world/doorSystem.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class hologramTests : public testScene {
protected:
    void make(const std::string& settings = "", const std::string& doorSettings = "") {
        build(R"([ { "name": "door", "doorSystem": { "doorTypeInfo": "hologram", "openSpeed": 4, "hologram": "scene:panel", "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open" } ])"
                + doorSettings + R"( }, "children": [ { "name": "leaf" }, { "name": "open", "localPosition": [1, 0, 0] } ] },
            { "name": "panel", "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "witness": {}, "canvas": { "kind": "world" }, "hologramDoor": { "doorToOpen": "scene:door", "tagListToOpen": ["Player"], "unlockedText": "Use", "lockedText": "Locked", "openText": "Welcome", "lockedColor": "#ff0000",
                "holograms": ["piece"], "hologramText": ["words"], "useEventOnOpen": true, "eventOnOpen": [ { "call": "hear", "with": "opens" } ])"
                + settings + R"( },
              "children": [ { "name": "piece", "children": [ { "name": "ring", "uiRawImage": { "color": "#0000ff" } } ] }, { "name": "words", "uiText": {} } ] } ])");
        panel = world().find("panel")->get<hologramDoor>();
        door = world().find("door")->get<doorSystem>();
        frames(2);
    }

    ref<sceneObject> come() {
        const auto who = build(R"({ "tag": "Player", "sphereCollider": { "radius": 0.2 }, "rigidBody": { "isKinematic": true } })");
        frames(3);
        return who;
    }

    void go(const ref<sceneObject>& who) { who->transform.setPosition({0, 0, 9}), frames(3); }

    color ring() const { return world().find("panel/piece/ring")->get<uiRawImage>()->color; }

    std::string words() const { return world().find("panel/words")->get<uiText>()->text; }

    ref<hologramDoor> panel;
    ref<doorSystem> door;
};

TEST_F(hologramTests, fadesWhileItsDoorIsOpen) {
    atAllRates([&] {
        make(R"(, "openDelay": 1)");
        const auto who = come();
        EXPECT_EQ(words(), "Welcome");
        panel->activateDevice();
        panel->activateDevice();
        seconds(0.5f);
        EXPECT_NEAR(ring().a, 0.25f, 0.01f);
        EXPECT_TRUE(door->isDoorClosed());
        seconds(1);
        EXPECT_TRUE(door->isDoorOpened());
        EXPECT_EQ(panel->object().get<witness>()->take(), "opens");
        door->closeDoors();
        seconds(0.7f);
        EXPECT_NEAR(ring().a, 0.25f, 0.01f);  // he is in its way
        go(who);
        seconds(0.4f);
        EXPECT_NEAR(ring().a, 1, 0.01f);
        EXPECT_EQ(words(), "Use");
    });
}

TEST_F(hologramTests, opensToWhoComesAndNotWhenLocked) {
    make(R"(, "openOnTrigger": true)");
    auto who = come();
    seconds(0.5f);
    EXPECT_TRUE(door->isDoorOpened());
    go(who);
    door->lockDoor();
    seconds(1);
    EXPECT_EQ(words(), "Locked");
    EXPECT_TRUE(ring().r > 0.99f && ring().b < 0.01f);
    who = come();
    seconds(0.5f);
    EXPECT_EQ(words(), "Locked");
    EXPECT_TRUE(door->isDoorClosed());
    go(who);
    door->unlockDoor();
    seconds(0.5f);
    EXPECT_TRUE(words() == "Use" && ring().b > 0.99f);
}

TEST_F(hologramTests, aLiftOpensAndClosesItWithoutAVisitor) {
    make();
    panel->openHologramDoorByExternalInput();
    seconds(1);
    EXPECT_TRUE(door->isDoorOpened() && !panel->inside);
    panel->openHologramDoorByExternalInput();
    seconds(1);
    EXPECT_TRUE(door->isDoorClosed() && words() == "Use");
    EXPECT_NEAR(ring().a, 1, 0.01f);
}

TEST_F(hologramTests, isThereAgainWhateverCutsItOff) {
    make(R"(, "openDelay": 1)");
    panel->activateDevice();
    seconds(0.1f);
    panel->object().setActive(false);
    seconds(1.5f);
    panel->object().setActive(true);
    seconds(0.5f);
    EXPECT_TRUE(door->isDoorClosed());
    EXPECT_NEAR(ring().a, 1, 0.01f);
    panel->activateDevice();
    seconds(1.5f);
    EXPECT_TRUE(door->isDoorOpened());

    world().clear(true);
    make("", R"(, "doorState": "opened")");
    EXPECT_LE(ring().a, 0);
    door->closeDoors();
    seconds(1);
    EXPECT_GT(ring().a, 0.6f);
}

TEST_F(hologramTests, isFreeAgainWithADoorThatHasAButton) {
    make("", R"(, "openDoorWhenUnlocked": false)");
    door->doorTypeInfo = doorSystem::doorType::button;
    door->lockDoor();
    seconds(0.5f);
    ASSERT_TRUE(panel->doorLocked);
    door->unlockDoor();
    seconds(0.5f);
    panel->activateDevice();
    seconds(0.5f);
    EXPECT_TRUE(door->isDoorOpened());
}

class doorsOfLight : public playerScene {};

TEST_F(doorsOfLight, closeBehindWhoRunsThrough) {
    for (const float delay : {0.f, 1.f}) {
        SCOPED_TRACE(delay);
        makePlayer("character",
                R"({ "name": "gate", "template": "playground/lifts/hologramDoor", "localPosition": [0, 0, 6], "doorSystem": { "openSpeed": 0.8 } })");
        const auto door = world().find("gate")->get<doorSystem>();
        const auto panel = door->hologramDoorManager;
        panel->openDelay = delay;
        panel->openOnTrigger = delay == 0;  // otherwise it is used
        body->transform.setPosition({0, 0.05f, 4.5f}), seconds(0.4f);
        panel->activateDevice(), seconds(0.3f);
        ASSERT_TRUE(panel->isAboutToOpen() || (door->moving && door->enter));
        body->transform.setPosition({0, 0.05f, 10}), seconds(5);  // before it stands wide open
        EXPECT_TRUE(door->isDoorClosed());
        EXPECT_FALSE(panel->openingDoor) << "its panel is back";
        world().clear(true);
    }
}
