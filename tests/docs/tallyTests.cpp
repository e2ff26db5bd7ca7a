#include "tests/docs/tally.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"

using tallying = testScene;

TEST_F(tallying, goesOnInALoadedGame) {
    const auto file = persistentFolder() + "/tally.txt";
    build(R"({ "tally": { "count": 3 } })")->get<tally>()->saveGame(1, 0, file, false);
    const auto loaded = build(R"({ "tally": {} })")->get<tally>();
    loaded->loadGame(2, 0, file, false);  // another game
    EXPECT_EQ(loaded->count, 0);
    loaded->loadGame(1, 0, file, false);
    EXPECT_EQ(loaded->count, 3);
}

TEST_F(tallying, countsWhoeverComesInOnce) {
    const auto zone = build(R"({ "boxCollider": { "isTrigger": true, "size": [4, 4, 4] }, "tally": {} })")->get<tally>();
    build(R"({ "rigidBody": { "useGravity": false }, "sphereCollider": {}, "children": [ { "name": "foot", "sphereCollider": { "isTrigger": true } } ] })");
    seconds(0.1f);
    EXPECT_EQ(zone->count, 1);
}
