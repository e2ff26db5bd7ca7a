#include "devices/world/openStructure.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collider.h"
#include "tests/support/testScene.h"

class openStructureTests : public testScene {};

TEST_F(openStructureTests, wallsFadeAwayAndComeBack) {
    atAllRates([&] {
        const auto wall = build(
                R"({ "name": "wall", "meshRenderer": { "mesh": "box 1 1 1" }, "boxCollider": {}, "openStructure": { "objectsToFade": [".", "window"], "transparent": "transparent", "normalShader": "standard" },
            "children": [ { "name": "window", "meshRenderer": { "mesh": "box 1 1 1", "materials": ["glass"] } } ] })");
        const auto fades = wall->get<openStructure>();
        const auto alpha = [&] { return wall->get<renderer>()->useOwnMaterial()->mainColor().a; };
        fades->changeStructureState();
        seconds(1);
        EXPECT_NEAR(alpha(), 0.5f, 0.03f);
        EXPECT_TRUE(wall->get<collider>()->isEnabled());
        seconds(1.1f);
        EXPECT_NEAR(alpha(), 0, 0.02f);
        EXPECT_FALSE(wall->get<collider>()->isEnabled() || fades->activate);
        fades->changeStructureState();
        seconds(1);
        EXPECT_NEAR(alpha(), 0.5f, 0.03f);
        seconds(1.1f);
        EXPECT_EQ(alpha(), 1);
        EXPECT_TRUE(wall->get<collider>()->isEnabled());
    });
}
