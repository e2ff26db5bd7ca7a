#include "devices/world/placeObjectSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class placeObjectSystemTests : public testScene {};

TEST_F(placeObjectSystemTests, takesAPieceOfTwoColliders) {
    build(R"([ { "name": "slot", "localPosition": [0, 1, 2], "witness": {}, "boxCollider": { "isTrigger": true, "size": [0.2, 0.2, 0.2] },
        "placeObjectSystem": { "objectToPlace": "scene:piece", "placeObjectPositionSpeed": 1, "usePositionLimit": true, "maxPositionDistance": 0.05, "objectPlacedEvent": [ { "call": "hear", "with": "placed" } ] } },
        { "name": "piece", "localPosition": [-1, 1, 2], "boxCollider": { "size": [0.1, 0.1, 0.1] }, "boxCollider#2": { "size": [0.1, 0.1, 0.1], "center": [0.25, 0, 0] }, "rigidBody": { "isKinematic": true } } ])");
    for (float x = -1; x < 0.001f; x += 0.02f) world().find("piece")->transform.setPosition({x, 1, 2}), frames(2);
    seconds(1);
    EXPECT_EQ(world().find("slot")->get<witness>()->take(), "placed");
}
