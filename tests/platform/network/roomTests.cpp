#include "platform/network/room.h"
#include "platform/network/sharedObject.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using roomOfOne = testScene;

TEST_F(roomOfOne, ownsEverythingAndHearsItsOwnCalls) {
    setDataFolder("tests/data");
    EXPECT_TRUE(room::isMaster() && !room::isConnected() && room::players() == 1);
    const auto box = room::create("box", {1, 2, 3});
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
    EXPECT_FALSE(room::create("nothing", {}));
}
TEST_F(roomOfOne, makesNothingWhileTheSceneEnds) {
    setDataFolder("tests/data");
    build(R"({ "name": "last", "meddler": {} })");
    meddler::when = callback::removedFromScene;
    meddler::act = [](meddler&) { EXPECT_FALSE(room::create("box", {})); };
    world().clear(true);
    meddler::act = nullptr;
}
