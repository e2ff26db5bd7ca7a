#include "world/map/mapTileBuilder.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/scene/dump.h"
#include "tests/support/testScene.h"
#include "world/map/mapCreator.h"

/// Plans with a single room each.
class plans : public testScene {
protected:
    /// Triangles of its block that are seen from inside only.
    static int turnedInward(const mapTileBuilder& room) {
        const meshShape& block = room.mapPart3dMeshRenderer->useOwnMesh()->shape();
        const std::vector<int>& all = block.submeshIndices[0];
        int wrong = 0;
        for (std::size_t i = 0; i + 2 < all.size(); i += 3) {
            const vector3 a = block.positions[all[i]], b = block.positions[all[i + 1]], c = block.positions[all[i + 2]];
            wrong += dot(cross(b - a, c - a), (a + b + c) / 3.f - block.box().center) < 0;
        }
        return wrong;
    }
};

TEST_F(plans, showBlocksFromOutsideHoweverTheirRoomsAreTurned) {
    for (const int turn : {0, 110, 180, 250}) {  // two of them are huts of the valley
        SCOPED_TRACE(turn);
        build(R"([ { "name": "plan", "template": "map/plan", "children": [ { "name": "Yard", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [
            { "name": "hut", "template": "map/part", "localRotation": [90, )"
                + toText(turn) + R"(, 0], "localScale": [6, 5, 1] } ] } ] } ] } ] } ])");
        frames(2);
        EXPECT_EQ(turnedInward(*world().first<mapCreator>()->mapPartByIndex(0, 0, 0)), 0);
        world().clear(true);
    }
}

TEST_F(plans, keepTheirRoomsWhenTheyAreWrittenDown) {
    expectAnyLog();  // meshes made by code are not written down
    build(R"([ { "name": "plan", "template": "map/plan", "children": [ { "name": "Yard", "children": [ { "name": "Building Content", "children": [ { "name": "Ground", "children": [ { "name": "lawn", "template": "map/part" } ] } ] } ] } ] } ])");
    frames(2);
    const std::string written = dump(world().find("plan"));
    world().clear(true);
    build(written);
    frames(2);
    EXPECT_EQ(world().first<mapCreator>()->mapPartByIndex(0, 0, 0)->mainMeshRenderer->useOwnMesh()->shape().positions.size(), 4u);
}
