#include "tests/support/playerScene.h"
#include "world/map/mapCreator.h"
#include "world/map/mapTileBuilder.h"

class mapPickups : public playerScene {};

TEST_F(mapPickups, showWhoTakesThemARoom) {
    makePlayer("character",
            R"({ "name": "plan", "template": "map/plan", "localPosition": [50, 0, 0], "mapCreator": { "buildingList": [ { "Name": "House", "isCurrentMap": true, "buildingFloorsList": [ { "floorEnabled": false } ] } ] },
          "children": [ { "name": "House", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [ { "name": "hall", "template": "map/part" }, { "name": "attic", "template": "map/part" } ] } ] } ] } ] },
        { "name": "sheet", "localPosition": [0, 0.1, 4], "rigidBody": {}, "boxCollider": { "size": [0.2, 0.2, 0.2] }, "sphereCollider": { "isTrigger": true, "radius": 0.6 }, "pickUpObject": {}, "mapPickup": {},
          "mapZoneUnlocker": { "buildingList": [ { "buildingFloorsList": [ { "floorEnabled": true, "mapPartsList": [ { "mapPartEnabled": true }, {} ] } ] } ] } })");
    const auto plan = world().first<mapCreator>();
    const auto sheet = world().find("sheet");
    const auto knows = [&](int room) { return plan->mapPartByIndex(0, 0, room)->mapPartEnabled; };
    frames(3);
    EXPECT_FALSE(knows(0));
    hold({keyCode::W}, 1.5f);
    EXPECT_TRUE(knows(0) && !knows(1));
    EXPECT_FALSE(sheet);
}
