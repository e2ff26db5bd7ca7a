#include "platform/network/room.h"
#include "platform/network/sharedObject.h"
#include "platform/storage/files.h"
#include "tests/platform/network/roomGuest.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using roomOfOne = testScene;

TEST_F(roomOfOne, ownsEverythingAndHearsItsOwnCalls) {
    setDataFolder("tests/data");
    EXPECT_TRUE(room::isMaster() && !room::isConnected() && room::playerCount() == 1);
    const auto box = room::spawn("box", {1, 2, 3});
    const auto shared = box->get<sharedObject>();
    EXPECT_EQ(box->transform.position(), (vector3{1, 2, 3}));
    EXPECT_TRUE(shared->isMine());
    shared->calls = {"drop"};
    shared->callEverywhere("drop", std::string("x"));
    EXPECT_EQ(box->get<thing>()->last, "drop named x");
    expectLog("none of the calls that other players may make");
    shared->callEverywhere("act");
    EXPECT_EQ(box->get<thing>()->last, "drop named x");
    room::destroy(box);
    frames(1);
    EXPECT_FALSE(box);
    expectLog("there is no template");
    EXPECT_FALSE(room::spawn("nothing", {}));
}

TEST_F(roomOfOne, answersEachWishBetweenTwoFramesAndOnce) {
    const auto guest = world().create("guest")->add<roomGuest>(), sleeper = world().create("sleeper")->add<roomGuest>();
    sleeper->object().setActive(false);
    expectAnyLog();  // that it is no address
    room::connect("nowhere:0");
    room::connect("nowhere:70000");
    EXPECT_EQ(guest->heard, "");
    frames(1);
    EXPECT_EQ(guest->heard, "disconnected ");
    EXPECT_EQ(sleeper->heard, "");
    room::joinRandom();
    room::open("arena", 4);
    frames(2);
    EXPECT_EQ(guest->heard, "disconnected joinFailed openFailed ");
    guest->heard.clear();
    guest->asksAgain = true;  // as a menu does that tries until somebody answers
    room::connect("nowhere:0");
    frames(3);
    EXPECT_EQ(guest->heard, "disconnected disconnected disconnected ");
    world().clear();
    const auto next = world().create("next")->add<roomGuest>();
    frames(2);
    EXPECT_EQ(next->heard, "");  // it never asked
    EXPECT_EQ(room::time(), gameTime().time);
}

TEST_F(roomOfOne, tellsWhatOthersWouldNeverHear) {
    setDataFolder("tests/data");
    expectLog("shares: \"thing.busi\" is nothing");
    expectLog("calls: nothing beside it can \"opne\"");
    EXPECT_TRUE(room::spawn("NetObjects/slip", {}));
}

TEST_F(roomOfOne, makesNothingWhileTheSceneEnds) {
    setDataFolder("tests/data");
    build(R"({ "name": "last", "meddler": {} })");
    meddler::when = callbackKind::removedFromScene;
    meddler::act = [](meddler&) { EXPECT_FALSE(room::spawn("box", {})); };
    world().clear(true);
    meddler::act = nullptr;
}
