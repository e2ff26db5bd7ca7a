#include "core/behaviours/outlineObjectSystem.h"
#include "damage/health.h"
#include "devices/core/objectDistributorSystem.h"
#include "devices/core/usingDevicesSystem.h"
#include "devices/world/doorSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/seat.h"
#include "tests/support/witness.h"

/// Things around a player that are copied, broken, sent for, or begin by themselves.
class thingsToUse : public viewTest {
protected:
    void makeThings(const std::string& things) {
        makePlayer(things);
        devices = body().object().get<usingDevicesSystem>();
        play(0.1f);
    }

    static std::string thing(const std::string& name, const std::string& more, float x = 0) {
        return R"({ "name": ")" + name + R"(", "tag": "device", "localPosition": [)" + toText(x)
                + R"(, 1, 1], "boxCollider": { "isTrigger": true, "size": [6, 2, 8] },
            "deviceStringAction": { "deviceAction": "Use", "showIcon": true, "showTouchIconButton": true }, )"
                + more + " }, ";
    }

    /// Two metres to the side and back.
    ref<sceneObject> makeDoor(const std::string& more = "") {
        return build(
                R"({ "name": "door", "doorSystem": { "doorTypeInfo": "button", "openSpeed": 20, "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open" }, { "doorMesh": "other", "openedPosition": "open" } ] }, )"
                + more
                + R"("children": [ { "name": "leaf" }, { "name": "other", "localPosition": [0, 1, 0] }, { "name": "open", "localPosition": [2, 0, 0] } ] })");
    }

    void walkTo(float x) {
        body().setPosition({x, body().position().y, 0});
        play(0.3f);
    }

    ref<usingDevicesSystem> devices;
};

TEST_F(thingsToUse, whatBeganWithoutTheKeyHasItsIconAfterwards) {
    for (const bool isSent : {false, true}) {
        SCOPED_TRACE(isSent ? "he was sent there from afar" : "it began as he came");
        makeThings(thing("lever", R"("seat": { "keeps": false })")
                + thing("shop", R"("children": [ { "name": "chair", "seat": {} } ],
            "electronicDevice": { "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "on": "chair", "call": "setCurrentUser" } ], "functionToUseDevice": [ { "on": "chair", "call": "activateDevice" } ] })",
                        20));
        const auto shop = world().find("shop");
        walkTo(40);
        if (isSent) devices->useCurrentDevice(shop);
        walkTo(20);
        ASSERT_TRUE(devices->isUsing(shop));
        devices->inputActivateDevice();
        play(0.3f);
        EXPECT_TRUE(!devices->isUsing(shop) && devices->objectToUse == shop);
        EXPECT_TRUE(devices->getCurrentIconButtonState() && devices->touchButton->isActive());
        world().clear(true);
    }
}

TEST_F(thingsToUse, whoLeavesOneDoesNotLeaveTheZonesAround) {
    atAllRates([&] {
        makeThings(thing("sofa", R"("seat": {})")
                + R"({ "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] }, "witness": {},
            "doorSystem": { "tagListToOpen": ["Player"], "useEventOnOpenAndClose": true, "closeEvent": [ { "call": "hear", "with": "closes" } ] },
            "electronicDevice": { "useOnlyForTrigger": true, "activateEventOnTriggerExit": true, "triggerExitEvent": [ { "call": "hear", "with": "out" } ] } }, )");
        for (const bool sits : {true, false}) {
            hands.press(keyCode::E), play(0.1f);
            hands.release(keyCode::E), play(0.3f);
            EXPECT_EQ(devices->isUsing(world().find("sofa")), sits);
        }
        EXPECT_EQ(world().find("zone")->get<witness>()->take(), "");
    });
}

TEST_F(thingsToUse, aSlidingLeafMayTurnMeanwhile) {
    const auto door = makeDoor(R"("deviceToActive": { "activate": true, "centers": ["leaf"] }, )")->get<doorSystem>();
    frames(2);
    door->changeDoorsStateByButton();
    play(1);
    EXPECT_TRUE(door->isDoorOpened());
}

TEST_F(thingsToUse, copiesStartAnew) {
    makeThings(R"({ "name": "crate", "meshRenderer": { "mesh": "box 1 1 1", "materials": ["metal"] }, "outlineObjectSystem": {} }, )");
    const auto crate = world().find("crate");
    const auto plain = crate->get<renderer>()->useOwnMaterial()->shader();
    crate->get<outlineObjectSystem>()->setOutlineState(true, shaderNamed("outline"), 0.1f, color::white, devices->playerControllerManager);
    EXPECT_EQ(world().copy(crate)->get<renderer>()->useOwnMaterial()->shader(), plain) << "nobody looks at that one";

    const auto door = makeDoor();
    frames(2);
    door->get<doorSystem>()->openDoors();
    play(0.3f);
    const auto second = world().copy(door);
    frames(2);
    second->get<doorSystem>()->closeDoors();
    play(0.3f);
    EXPECT_EQ(second->transform.find("leaf")->localPosition().x, 0);
}

TEST_F(thingsToUse, whatIsToGoAfterItsUseGoesThen) {
    makeThings(thing("sofa", R"("seat": {})"));
    const auto sofa = world().find("sofa");
    devices->setObjectToRemoveAferStopUse(sofa);
    play(0.1f);
    EXPECT_TRUE(devices->existInDeviceList(sofa)) << "nobody has used it";
    devices->useCurrentDevice(sofa);
    devices->setObjectToRemoveAferStopUse(sofa);
    play(0.1f);
    devices->useDevice();
    play(0.3f);
    EXPECT_FALSE(devices->existInDeviceList(sofa));
}

TEST_F(thingsToUse, partsMayBeShotToPieces) {
    makeThings(thing("lever", R"("outlineObjectSystem": { "meshParent": "handle" }, "children": [ { "name": "handle" } ])", 20));
    world().destroyNow(world().find("lever/handle"));
    walkTo(20);
    EXPECT_TRUE(devices->getCurrentIconButtonState());

    const auto lamp = build(R"({ "simpleLamp": { "lampLight": "light", "hasLamp": true }, "children": [ { "name": "light" } ] })");
    world().destroyNow(&lamp->transform.find("light")->object());
    lamp->send("activateDevice");

    const auto door = makeDoor(R"("active": false, )");
    world().destroyNow(&door->transform.find("leaf")->object());
    door->setActive(true);
    for (const bool opens : {true, false}) {
        frames(2);
        door->get<doorSystem>()->changeDoorsStateByButton();
        play(0.3f);
        EXPECT_EQ(door->transform.find("other")->localPosition(), opens ? vector3(2, 0, 0) : vector3(0, 1, 0));
    }
}

TEST_F(thingsToUse, theLineStaysWhenTheHandsLookAway) {
    makeThings(R"({ "name": "crate", "children": [ )" + thing("place", R"("outlineObjectSystem": { "meshParent": ".." })") + "] }, ");
    const auto outline = world().find("crate/place")->get<outlineObjectSystem>();
    const auto grab = body().object().get<grabObjects>();
    EXPECT_TRUE(outline->isOutlineActive());
    grab->checkIfSetNewShaderToObjectToGrabFound(world().find("crate"));
    grab->checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    EXPECT_TRUE(outline->isOutlineActive());
}

TEST_F(thingsToUse, theIconPromisesNothingToWhoCannotUseIt) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {
            {"he is dead", [&] { body().object().get<health>()->killByButton(); }},
            {"he may use nothing", [&] { devices->canUseDevices = false; }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeThings(thing("lever", R"("seat": { "keeps": false })"));
        EXPECT_TRUE(devices->getCurrentIconButtonState());
        c.happens();
        play(0.5f);
        devices->useDevice();
        EXPECT_EQ(world().find("lever")->get<seat>()->uses, 0);
        EXPECT_FALSE(devices->getCurrentIconButtonState());
        world().clear(true);
    }
}

TEST_F(thingsToUse, aDispenserWakesWhatItGives) {
    const auto box = build(
            R"([ { "boxCollider": { "isTrigger": true }, "objectDistributorSystem": { "objectToSpawn": "../stone", "positionToSpawn": ".", "mainCollider": "." } },
        { "name": "stone", "active": false, "sphereCollider": { "radius": 0.1 }, "rigidBody": { "isKinematic": true } } ])")
                             ->get<objectDistributorSystem>();
    frames(2);
    box->spawnObject();
    play(0.2f);
    EXPECT_TRUE(box->currentObjectSpawned && box->currentObjectSpawned->isActiveInScene());
}
