#include "devices/world/doorSystem.h"
#include "platform/animation/animationClip.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "tests/weapons/armed.h"
#include "weapons/projectiles/projectileSystem.h"

class doorTests : public testScene {
protected:
    /// Its leaf hangs at 30 degrees and opens 2 metres to the side, or by 90 degrees. It looks along z; a zone of one metre lies around it.
    void makeDoor(const std::string& settings) {
        door = build(R"({ "name": "door", "boxCollider": { "isTrigger": true, "size": [2, 2, 2] }, "witness": {},
            "doorSystem": { "tagListToOpen": ["Player"], "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open", "rotatedPosition": "open" } ],
                "useEventOnOpenAndClose": true, "openEvent": [ { "call": "hear", "with": "opens" } ], "closeEvent": [ { "call": "hear", "with": "closes" } ], )"
                + settings + R"( },
            "children": [ { "name": "leaf", "localRotation": [0, 30, 0] }, { "name": "open", "localPosition": [2, 0, 0], "localRotation": [0, 90, 0] } ] })")
                       ->get<doorSystem>();
        leaf = door->object().transform.find("leaf");
        frames(2);
    }

    ref<sceneObject> makeBody(const std::string& tag, vector3 place) {
        const auto body = build(R"({ "sphereCollider": { "radius": 0.2 }, "rigidBody": { "isKinematic": true }, "tag": ")" + tag + "\" }");
        body->transform.setPosition(place);
        return body;
    }

    void put(const ref<sceneObject>& who, vector3 place) {
        who->transform.setPosition(place);
        seconds(0.1f);
    }

    std::string heard() { return door->object().get<witness>()->take(); }

    float angle() const { return deltaAngle(0, leaf->localEulerAngles().y); }

    float side() const { return leaf->localPosition().x; }

    static constexpr vector3 away{0, 0, 9}, before{0, 0, 0.7f}, behind{0, 0, -0.7f};
    ref<doorSystem> door;
    ref<transform> leaf;
};

TEST_F(doorTests, leavesMoveEvenlyAndComeBackToTheirOwnPose) {
    atAllRates([&] {
        makeDoor(R"("movementType": "translate", "openSpeed": 2)");
        door->openDoors();
        seconds(0.5f);
        EXPECT_NEAR(side(), 1, 0.1f);
        EXPECT_TRUE(door->isDoorClosing());  // at rest it was closed
        seconds(0.7f);
        EXPECT_TRUE(door->isDoorOpened() && leaf->localPosition() == vector3(2, 0, 0));

        makeDoor(R"("movementType": "rotate", "openSpeed": 3)");
        door->openDoors();
        seconds(1);
        EXPECT_NEAR(angle(), 60, 2);
        seconds(1.2f);
        EXPECT_NEAR(angle(), 90, 0.1f);
        door->closeDoors();
        seconds(2.2f);
        EXPECT_NEAR(angle(), 30, 0.1f);
        EXPECT_TRUE(door->isDoorClosed());
    });
}

TEST_F(doorTests, isHeardOnlyWhenItMoves) {
    makeDoor(R"("movementType": "translate", "openSpeed": 2)");
    const auto hinge = door->soundSource = door->object().add<soundSource>();
    door->openSound = door->closeSound = assetNamed<soundClip>("sounds/click.ogg");
    const auto isHeard = [&](void (doorSystem::*told)()) {
        (*door.*told)();
        return hinge->isPlaying();
    };
    EXPECT_FALSE(isHeard(&doorSystem::closeDoors));
    seconds(0.5f);
    EXPECT_TRUE(isHeard(&doorSystem::openDoors));
    seconds(0.5f);
    EXPECT_FALSE(isHeard(&doorSystem::openDoors)) << "on its way";
    seconds(1);
    EXPECT_FALSE(isHeard(&doorSystem::openDoors)) << "open";
    EXPECT_TRUE(isHeard(&doorSystem::closeDoors));
}

TEST_F(doorTests, withoutSpeedItIsThereAtOnceAndSlowedToNothingItStands) {
    makeDoor(R"("openSpeed": 0)");
    door->openDoors();
    frames(2);
    EXPECT_TRUE(door->isDoorOpened() && side() == 2);
    makeDoor(R"("openSpeed": 2)");
    door->setReducedVelocity(0);
    door->openDoors();
    seconds(1);
    EXPECT_EQ(side(), 0);
    door->setNormalVelocity();
    seconds(1.2f);
    EXPECT_TRUE(door->isDoorOpened());
}

TEST_F(doorTests, leavesWithoutAMarkerStayAndThoseThatAreGoneAreNotWaitedFor) {
    makeDoor(R"("openSpeed": 2)");
    world().destroy(&door->object().transform.find("open")->object());
    frames(1);
    door->openDoors();
    seconds(0.1f);
    EXPECT_TRUE(door->isDoorOpened() && side() == 0);
    world().destroy(&leaf->object());
    frames(1);
    door->closeDoors();
    seconds(0.1f);
    EXPECT_TRUE(door->isDoorClosed());
}

TEST_F(doorTests, turnsAwayFromWhoComes) {
    for (const auto& [place, expected] : {std::pair{before, -90.f}, {behind, 90.f}, {away, 90.f}}) {
        makeDoor(R"("movementType": "rotate", "rotateInBothDirections": true, "doorTypeInfo": "button")");
        const auto somebody = makeBody("Player", away);
        put(somebody, place);
        EXPECT_NEAR(angle(), 30, 0.1f);  // nobody has pressed yet
        door->changeDoorsStateByButton();
        frames(3);
        EXPECT_NEAR(angle(), expected, 0.1f);
        world().clear(true);
    }
}

TEST_F(doorTests, turnsAwayFromWhoIsStillThere) {
    makeDoor(R"("movementType": "rotate", "rotateInBothDirections": true, "doorTypeInfo": "button")");
    put(makeBody("Player", away), before);
    const auto second = makeBody("Player", away);
    put(second, behind);
    put(second, vector3(0, 0, -9));
    door->changeDoorsStateByButton();
    frames(3);
    EXPECT_NEAR(angle(), -90, 0.1f);
}

TEST_F(doorTests, opensToThoseItKnows) {
    makeDoor(R"("openSpeed": 2, "locked": true, "useEventOnDoorFound": true,
        "eventOnLockedDoorFound": [ { "call": "hear", "with": "locked" } ], "eventOnUnlockedDoorFound": [ { "call": "hear", "with": "free" } ])");
    const auto crate = makeBody("Untagged", away), player = makeBody("Player", away);
    put(crate, before);
    EXPECT_EQ(heard(), "");
    put(player, before);
    EXPECT_EQ(heard(), "locked");
    EXPECT_EQ(side(), 0);
    put(player, away);
    door->locked = false;
    put(player, before);  // found already
    seconds(1.2f);
    EXPECT_EQ(heard(), "opens");
    EXPECT_TRUE(door->isDoorOpened());
    put(player, away);
    EXPECT_TRUE(door->exit);
    put(player, before);  // back on the way
    EXPECT_TRUE(door->enter);
    seconds(1);
    EXPECT_TRUE(door->isDoorOpened());
    EXPECT_EQ(heard(), "closes opens");
}

TEST_F(doorTests, closesBehindWhoeverIsGoneFromIt) {
    ref<sceneObject> somebody;

    const struct {
        const char* what;
        std::function<void()> go;
    } cases[] = {
            {"destroyed", [&] { world().destroy(somebody); }},
            {"switched off", [&] { somebody->setActive(false); }},
            {"another tag", [&] { somebody->setTag("Untagged"), put(somebody, away); }},
            {"gone while its room was off", [&] { door->object().setActive(false), put(somebody, away), door->object().setActive(true); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeDoor(R"("openSpeed": 20)");
        somebody = makeBody("Player", away);
        put(somebody, before);
        seconds(0.2f);
        EXPECT_TRUE(door->isDoorOpened());
        c.go();
        seconds(0.4f);
        EXPECT_TRUE(door->isDoorClosed());
        world().clear(true);
    }
}

TEST_F(doorTests, aButtonWaitsForTheDoor) {
    makeDoor(R"("openSpeed": 2, "doorTypeInfo": "button")");
    door->changeDoorsStateByButton();
    door->changeDoorsStateByButton();  // two press at once
    seconds(0.5f);
    door->changeDoorsStateByButton();
    seconds(0.7f);
    EXPECT_TRUE(door->isDoorOpened());
    EXPECT_EQ(heard(), "opens");
    door->setEnableDisableDoorOpenCloseActionValue(true);
    door->changeDoorsStateByButton();
    EXPECT_TRUE(door->isDoorOpened());
}

TEST_F(doorTests, closesByItselfAndWaitsAnewAfterAShot) {
    atAllRates([&] {
        makeDoor(R"("doorTypeInfo": "shoot", "closeAfterTime": true, "timeToClose": 2, "doorState": "opened", "openSpeed": 2)");
        const auto bullet = world().create("bullet"), stone = world().create("stone");
        bullet->add<projectileSystem>();
        EXPECT_EQ(side(), 2);
        seconds(1.5f);
        door->doorsShooted(stone);
        door->doorsShooted(bullet);
        seconds(1.5f);
        EXPECT_TRUE(door->isDoorOpened());
        seconds(0.7f);
        EXPECT_TRUE(door->exit);
        door->doorsShooted(stone);
        EXPECT_TRUE(door->exit);
        door->doorsShooted(bullet);
        EXPECT_TRUE(door->enter);
    });
}

TEST_F(doorTests, locksBehindItselfAndOpensWhenUnlocked) {
    makeDoor(R"("openSpeed": 2, "doorTypeInfo": "button", "doorState": "opened", "useEventOnLockDoor": true, "useEventOnUnlockDoor": true,
        "eventOnLockDoor": [ { "call": "hear", "with": "locked" } ], "evenOnUnlockDoor": [ { "call": "hear", "with": "unlocked" } ])");
    door->lockDoor();
    EXPECT_FALSE(door->locked);
    seconds(1.2f);
    EXPECT_TRUE(door->locked && door->isDoorClosed());
    door->openDoors();
    EXPECT_TRUE(door->isDoorClosed());
    EXPECT_EQ(heard(), "closes locked");
    door->unlockDoor();
    seconds(1.2f);
    EXPECT_TRUE(!door->locked && door->isDoorOpened());
    EXPECT_EQ(heard(), "opens unlocked");
    door->openDoorWhenUnlocked = false;
    door->lockDoor();
    door->unlockDoor();  // the later one counts
    seconds(0.1f);
    EXPECT_TRUE(!door->locked && door->isDoorOpened());
    EXPECT_EQ(heard(), "unlocked");
}

TEST_F(doorTests, obeysInRoomsThatAreOff) {
    makeDoor(R"("openSpeed": 2, "locked": true)");
    door->unlockDoor();
    door->object().setActive(false);  // in the middle of it
    EXPECT_TRUE(!door->locked && door->enter);
    door->lockDoor();
    EXPECT_TRUE(door->locked && door->exit);
    door->unlockDoor();
    door->openDoors();
    door->object().setActive(true);
    seconds(1.2f);
    EXPECT_TRUE(door->isDoorOpened());

    for (const bool opens : {true, false}) {  // one that nobody has seen yet
        const auto room = build(
                std::string(
                        R"({ "active": false, "children": [ { "name": "leaf", "localPosition": [0, 1, 0] }, { "name": "open", "localPosition": [0, 3, 0] } ],
            "doorSystem": { "openSpeed": 1, "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open" } ], "doorState": ")")
                + (opens ? "closed" : "opened") + "\" } }");
        room->get<doorSystem>()->changeDoorsStateByButton();
        room->setActive(true);
        frames(3);
        EXPECT_EQ(room->transform.find("leaf")->localPosition().y, opens ? 3 : 1);
        EXPECT_EQ(room->get<doorSystem>()->isDoorOpened(), opens);
    }
}

TEST_F(doorTests, keepsItsSpeedWhateverItIsToldInItsSleep) {
    const auto sleeping = build(R"({ "active": false, "doorSystem": { "openSpeed": 2 } })");
    for (const auto& room : {sleeping, world().copy(sleeping)}) {
        room->get<doorSystem>()->setReducedVelocity(1);
        room->setActive(true);
        frames(2);
        room->get<doorSystem>()->setNormalVelocity();
        EXPECT_EQ(room->get<doorSystem>()->openSpeed, 2);
    }
}

TEST_F(doorTests, playsAClipThereAndBack) {
    animationClip aside;
    aside.parts = {{"leaf", {{0, {}, {}, vector3::one}, {1, {2, 0, 0}, {}, vector3::one}}}};
    const auto sleeping = build(
            R"({ "active": false, "clipPlayer": {}, "doorSystem": { "movementType": "animation", "animationName": "" }, "children": [ { "name": "leaf" } ] })");
    sleeping->get<clipPlayer>()->clips = {&aside};
    sleeping->get<doorSystem>()->openDoors();
    sleeping->setActive(true);
    seconds(1.2f);
    EXPECT_NEAR(sleeping->transform.find("leaf")->localPosition().x, 2, 0.001f);
    atAllRates([&] {
        makeDoor(R"("movementType": "animation")");
        door->mainAnimation = door->object().add<clipPlayer>();
        door->mainAnimation->clips = {&aside};
        frames(1);
        door->openDoors();
        seconds(0.5f);
        EXPECT_NEAR(side(), 1, 0.1f);
        door->closeDoors();
        seconds(0.3f);
        EXPECT_NEAR(side(), 0.2f, 0.1f);  // back from where it was
        seconds(0.4f);
        EXPECT_TRUE(door->isDoorClosed());
        EXPECT_NEAR(side(), 0, 0.001f);
        door->openDoors();
        seconds(1.1f);
        EXPECT_TRUE(door->isDoorOpened());
        EXPECT_NEAR(side(), 2, 0.001f);
        door->closeDoors();
        seconds(1.1f);
        EXPECT_TRUE(door->isDoorClosed());
        EXPECT_NEAR(side(), 0, 0.001f);
    });
}

class doorsAndPeople : public armedTests {};

TEST_F(doorsAndPeople, openToAShot) {
    makePlayer("armedPlayer",
            R"({ "name": "door", "localPosition": [0, 0, 6], "doorSystem": { "doorTypeInfo": "shoot", "openSpeed": 4, "doorsInfo": [ { "doorMesh": "leaf", "openedPosition": "open" } ] },
        "children": [ { "name": "leaf", "localPosition": [0, 1.5, 0], "boxCollider": { "size": [6, 3, 0.2] } }, { "name": "open", "localPosition": [0, 4.5, 0] } ] })");
    draw();
    aim();
    const int before = gun().getProjectilesInMagazine();
    hands.tap(keyCode::Mouse0);
    seconds(1.5f);
    ASSERT_LT(gun().getProjectilesInMagazine(), before);
    EXPECT_TRUE(world().find("door")->get<doorSystem>()->isDoorOpened());
}

TEST_F(doorsAndPeople, aGateFromTheGroundLiftsNobody) {
    makePlayer("character", R"({ "name": "gate", "template": "arena/gate", "doorSystem": { "doorState": "opened" } })");
    const auto gate = world().find("gate")->get<doorSystem>();
    gate->closeDoors();
    seconds(2);
    EXPECT_NEAR(body->transform.position().y, 0, 0.05f);
    hands.press(keyCode::W);
    seconds(4);
    EXPECT_TRUE(gate->isDoorClosed());
}
