#include "damage/ragdoll/ragdollActivator.h"
#include "devices/world/pressurePlate.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"

class plates : public playerScene {
protected:
    void SetUp() override {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [30, 1, 30] } },
          { "name": "place", "boxCollider": { "isTrigger": true, "size": [1.4, 1, 1.4], "center": [0, 0.7, 0] }, "pressurePlate": { "plate": "plate", "finalPosition": "down", "minDistance": 0.03,
              "unlockFunctionCall": [ { "on": "scene:door", "call": "setTag", "with": "open" } ], "lockFunctionCall": [ { "on": "scene:door", "call": "setTag", "with": "shut" } ] },
            "children": [ { "name": "down", "localPosition": [0, 0.1, 0] },
              { "name": "frame", "localPosition": [0, 0.05, 0], "boxCollider": { "size": [1.6, 0.1, 1.6] } },
              { "name": "plate", "localPosition": [0, 0.25, 0], "boxCollider": { "size": [1.3, 0.1, 1.3] }, "rigidBody": { "mass": 2 }, "springJoint": { "lowLimit": -0.16, "spring": 300, "damper": 30 } } ] },
          { "name": "door" } ])");
    }

    ref<sceneObject> drop(float height = 1, const std::string& how = "") {
        return build(R"({ "name": "crate", "localPosition": [0, )" + toText(height)
                + R"(, 0], "boxCollider": { "size": [0.5, 0.5, 0.5] }, "rigidBody": { "mass": 30 } )" + how + "}");
    }

    std::string door() const { return world().find("door")->tag(); }
};

TEST_F(plates, aWeightOpensAndItsLeavingShuts) {
    seconds(1);
    EXPECT_EQ(door(), "Untagged");
    const auto first = drop();
    seconds(1.5f);
    EXPECT_EQ(door(), "open");
    const auto second = drop(1.5f);
    seconds(1);
    world().destroy(first);
    seconds(1.5f);
    EXPECT_EQ(door(), "open") << "one lies there yet";
    world().destroy(second);
    seconds(1.5f);
    EXPECT_EQ(door(), "shut");
}

TEST_F(plates, aPlayerIsNoWeight) {
    drop(1, R"(, "tag": "Player")");
    seconds(2);
    EXPECT_EQ(door(), "Untagged");
}

TEST_F(plates, norIsAPlayerWhoLiesThere) {
    makePlayer();
    body->transform.setPosition({0, 0.4f, 0});
    seconds(0.1f);
    part<ragdollActivator>()->pushCharacterWithoutForce();
    seconds(2);
    EXPECT_EQ(door(), "Untagged");
}

TEST_F(plates, onTheCeilingItsOwnUpCounts) {
    const auto place = world().find("place");
    place->transform.find("plate")->object().get<rigidBody>()->setKinematic(true);
    place->transform.setPose({0, 3, 0}, rotation::fromEuler(180, 0, 0));
    const auto thing = drop(2.3f);
    thing->get<rigidBody>()->setKinematic(true);
    seconds(0.5f);
    EXPECT_EQ(door(), "Untagged");
    place->transform.find("plate")->setLocalPosition({0, 0.11f, 0});
    seconds(0.1f);
    EXPECT_EQ(door(), "open");
}
