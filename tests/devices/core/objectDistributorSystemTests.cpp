#include "damage/health.h"
#include "devices/core/clock.h"
#include "devices/core/objectDistributorSystem.h"
#include "devices/core/rechargerStation.h"
#include "devices/core/spawnObject.h"
#include "platform/physics/collider.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class simpleDevices : public testScene {
protected:
    /// A dispenser whose objects lie in its trigger. The button that players would touch is a collider of its own.
    void makeDispenser(const std::string& settings) {
        build(R"([ { "name": "box", "boxCollider": { "isTrigger": true }, "witness": {}, "children": [ { "name": "button", "boxCollider": { "isTrigger": true } } ],
            "objectDistributorSystem": { "objectToSpawn": "../stone", "positionToSpawn": ".", "mainCollider": "button",
                "useEventOnObjectInstatiated": true, "evenOnObjectInstantiated": [ { "call": "hearObject" } ], "eventOnOpenDistributor": [ { "call": "hear", "with": "opens" } ],
                "eventOnCloseDistributor": [ { "call": "hear", "with": "closes" } ], "eventOnEmptyUnits": [ { "call": "hear", "with": "empty" } ], )"
                + settings + R"( } },
            { "name": "stone", "localPosition": [0, 0, 9], "sphereCollider": { "radius": 0.1 }, "rigidBody": { "isKinematic": true } } ])");
        dispenser = world().find("box")->get<objectDistributorSystem>();
        frames(2);
    }

    bool canBeUsed() const { return dispenser->mainCollider->isEnabled(); }

    std::string heard() { return dispenser->object().get<witness>()->take(); }

    /// A booth that heals 20 in a second, with two players far away.
    void makeBooth() {
        build(R"([ { "name": "booth", "boxCollider": { "isTrigger": true, "size": [3, 2, 3] }, "rechargerStation": { "healSpeed": 20, "button": "button" },
            "children": [ { "name": "button", "boxCollider": { "isTrigger": true } } ] },
            { "name": "anna", "tag": "Player", "localPosition": [20, 0, 0], "sphereCollider": { "radius": 0.2 }, "rigidBody": { "isKinematic": true }, "health": { "healthAmount": 100 } },
            { "name": "ben", "tag": "Player", "localPosition": [20, 0, 0], "sphereCollider": { "radius": 0.2 }, "rigidBody": { "isKinematic": true }, "health": { "healthAmount": 100 } } ])");
        booth = world().find("booth")->get<rechargerStation>();
        frames(2);
    }

    void put(const char* who, float x) {
        world().find(who)->transform.setPosition({x, 0, 0});
        seconds(0.1f);
    }

    static health& healthOf(const char* who) { return *world().find(who)->get<health>(); }

    ref<objectDistributorSystem> dispenser;
    ref<rechargerStation> booth;
};

TEST_F(simpleDevices, aDispenserGivesTheNextWhenTheLastIsTaken) {
    const struct {
        const char* what;
        std::function<void(ref<sceneObject>)> take;
    } cases[] = {
            {"carried away",
                    [](auto o) {
                        o->transform.setPosition({5, 0, 0});
                    }},
            {"destroyed", [](auto o) { world().destroy(o); }},
            {"put into a pocket", [](auto o) { o->setActive(false); }},
            {"taken in hand, where it bumps into nothing", [](auto o) { o->template get<collider>()->setEnabled(false); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeDispenser(R"("useSpawnLimit": true, "spawnLimit": 2)");
        dispenser->spawnObject();
        dispenser->spawnObject();  // two press at once
        seconds(0.2f);
        EXPECT_EQ(heard(), "opens stone(Clone)");
        EXPECT_TRUE(!canBeUsed() && dispenser->currentUnitsAmount == 1);
        c.take(dispenser->currentObjectSpawned);
        seconds(0.1f);
        EXPECT_TRUE(heard() == "closes" && canBeUsed() && !dispenser->objectSpawned);
        dispenser->spawnObject();
        seconds(0.1f);
        c.take(dispenser->currentObjectSpawned);
        seconds(0.1f);
        EXPECT_EQ(heard(), "opens stone(Clone) closes empty");
        EXPECT_FALSE(canBeUsed());
        dispenser->spawnObject();
        EXPECT_FALSE(dispenser->objectSpawned);
        world().clear(true);
    }
}

TEST_F(simpleDevices, aDispenserThatFellAsleepOffersTheNext) {
    makeDispenser(R"("useSpawnLimit": false)");
    dispenser->spawnObject();
    seconds(0.1f);
    world().destroyNow(dispenser->currentObjectSpawned);
    frames(1);  // it closes
    dispenser->object().setActive(false);
    dispenser->object().setActive(true);
    EXPECT_TRUE(canBeUsed());
}

TEST_F(simpleDevices, aDispenserLooksAgainWhenItWakes) {
    for (const bool isTaken : {true, false}) {
        makeDispenser(R"("useSpawnLimit": false)");
        dispenser->spawnObject();
        seconds(0.1f);
        dispenser->object().setActive(false);
        if (isTaken) dispenser->currentObjectSpawned->transform.setPosition({5, 0, 0});
        seconds(0.1f);
        dispenser->object().setActive(true);
        seconds(0.1f);
        EXPECT_EQ(canBeUsed(), isTaken);
        world().clear(true);
    }
}

TEST_F(simpleDevices, aDispenserCanBeUsedBeforeItsOwnStart) {
    build(R"([ { "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [ { "on": "../box", "call": "spawnObject" } ] } },
        { "name": "box", "boxCollider": {}, "objectDistributorSystem": { "objectToSpawn": "../stone", "positionToSpawn": ".", "mainCollider": ".", "useSpawnLimit": true, "spawnLimit": 2 } }, { "name": "stone" } ])");
    frames(2);
    EXPECT_EQ(world().find("box")->get<objectDistributorSystem>()->currentUnitsAmount, 1);
}

TEST_F(simpleDevices, aSpawnerKeepsToItsLimit) {
    const auto spawner = build(
            R"([ { "name": "spawner", "localPosition": [0, 5, 0], "witness": {}, "spawnObject": { "objectToSpawn": "../stone", "storeSpawnedObjects": true,
        "useRaycastToSpawnObject": true, "launchRaycastToDownDirection": true, "layerToSpawnObject": "all", "raycastDistance": 10, "adjustSpawnedObjectToSurfaceNormal": true,
        "useSpawnLimitAmount": true, "spawnLimitAmount": 2, "eventOnLimitReached": [ { "call": "hear", "with": "full" } ], "eventOnLimitNotReached": [ { "call": "hear", "with": "more" } ] } },
        { "name": "stone", "active": false }, { "name": "slope", "localRotation": [0, 0, 30], "boxCollider": { "size": [9, 0.1, 9] } } ])")
                                 ->get<spawnObject>();
    const auto heard = [&] { return spawner->object().get<witness>()->take(); };
    frames(2);
    for (int i = 0; i < 3; ++i) spawner->activateSpawnObject();
    EXPECT_EQ(heard(), "more full");
    const transform& first = spawner->spawnedObjectList[0]->transform;
    EXPECT_TRUE(first.object().isActive() && first.object().name == "stone");
    EXPECT_NEAR(first.position().y, 0.15f, 0.05f);                                  // a little above the slope …
    EXPECT_NEAR(signedAngle(vector3::up, first.up(), vector3::forward), 30, 0.1f);  // … and upright on it
    world().destroyNow(&first.object());
    spawner->activateSpawnObject();
    EXPECT_EQ(heard(), "full");
    spawner->destroySpawnedObjects();
    EXPECT_EQ(spawner->currentNumberOfSpawnObjects, 0);
    spawner->objectToSpawn = nullptr;
    expectLog("There is no any object to spawn");
    spawner->activateSpawnObject();
}

TEST_F(simpleDevices, aBoothHealsWhoNeedsItAndOnlyWhileInside) {
    atAllRates([&] {
        makeBooth();
        put("anna", 0);
        EXPECT_FALSE(booth->buttonCollider->isEnabled());
        healthOf("anna").takeHealth(50);
        seconds(0.1f);
        EXPECT_TRUE(booth->buttonCollider->isEnabled());
        booth->healPlayer();
        seconds(1);
        EXPECT_NEAR(healthOf("anna").healthAmount, 70, 1);
        EXPECT_FALSE(booth->buttonCollider->isEnabled());
        put("anna", 20);
        const float left = healthOf("anna").healthAmount;
        seconds(1);
        EXPECT_TRUE(!booth->healing && healthOf("anna").healthAmount == left);
        put("anna", 0);
        booth->healPlayer();
        seconds(2);
        EXPECT_EQ(healthOf("anna").healthAmount, 100);
        EXPECT_FALSE(booth->healing || booth->buttonCollider->isEnabled());
    });
}

TEST_F(simpleDevices, whoLeavesABoothDoesNotEndTheHealingOfAnother) {
    makeBooth();
    put("anna", 0);
    healthOf("anna").takeHealth(50);
    put("ben", 0.5f);  // he needs nothing
    booth->healPlayer();
    seconds(0.1f);
    healthOf("ben").takeHealth(50);
    put("ben", 20);
    seconds(0.5f);
    EXPECT_TRUE(booth->healing && booth->player == world().find("anna"));
    EXPECT_EQ(healthOf("ben").healthAmount, 50);
    put("ben", 0.5f);
    world().destroyNow(world().find("anna"));
    seconds(0.1f);
    EXPECT_TRUE(!booth->healing && booth->buttonCollider->isEnabled() && booth->player == world().find("ben"));
}

TEST_F(simpleDevices, aBoothOffersNothingToNobody) {
    makeBooth();
    put("anna", 0);
    healthOf("anna").takeHealth(50);
    seconds(0.1f);
    put("anna", 20);
    EXPECT_FALSE(booth->buttonCollider->isEnabled());
}

TEST_F(simpleDevices, aLampNeedsABulb) {
    const auto lamp = build(R"({ "simpleLamp": { "lampLight": "light" }, "children": [ { "name": "light", "active": false } ] })");
    const auto light = lamp->transform.find("light");
    lamp->send("activateDevice");
    EXPECT_FALSE(light->object().isActive());
    lamp->send("lampPlaced");
    lamp->send("activateDevice");
    EXPECT_TRUE(light->object().isActive());
    lamp->send("activateDevice");
    EXPECT_FALSE(light->object().isActive());
}

TEST_F(simpleDevices, aButtonStartsAWheel) {
    atAllRates([&] {
        const auto button =
                build(R"([ { "name": "button", "simpleActionButton": { "objectToActive": "../machine", "functionName": "callEvent" } },
            { "name": "machine", "simpleEventSystem": { "eventToCallOnActivate": [ { "call": "changeStateMachine", "with": true } ] },
              "deviceToActive": { "centers": ["wheel"] }, "children": [ { "name": "wheel", "localRotation": [90, 0, 0] } ] } ])");
        const auto machine = world().find("machine");
        frames(2);
        button->send("activateDevice");
        seconds(0.5f);
        EXPECT_NEAR(angleBetween(machine->transform.find("wheel")->localRotation(), rotation::fromEuler(90, 0, 0)), 100, 4);
    });
}

TEST_F(simpleDevices, aClockGoesRoundMidnightAtAnySpeed) {
    atAllRates([&] {
        for (const float speed : {1.f, 3600.f}) {
            const auto c = build(
                    R"({ "clock": { "hours": 23, "minutes": 59, "seconds": 59 }, "children": [ { "name": "seconds" }, { "name": "minutes" }, { "name": "hours" } ] })")
                                   ->get<class clock>();
            c->speed = speed;
            frames(1);
            if (speed == 1) {
                EXPECT_NEAR(c->needleSeconds->transform.localEulerAngles().y, 354, 0.01f);
                EXPECT_NEAR(c->needleHours->transform.localEulerAngles().y, 330, 0.01f);
            }
            seconds(1.5f);
            EXPECT_EQ(c->hours, speed == 1 ? 0 : 1);
            EXPECT_NEAR(c->minutes, speed == 1 ? 0 : 30, 2);
        }
    });
}

TEST_F(simpleDevices, aClockTurnsTheNeedlesItIsGiven) {
    const auto wall = build(R"({ "clock": { "hours": 3, "needleHours": "short" }, "children": [ { "name": "short" } ] })");
    frames(2);
    EXPECT_NEAR(wall->transform.child(0)->localEulerAngles().y, 90, 0.01f);
}
