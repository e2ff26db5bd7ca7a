#include "character/traversal/paragliderSystem.h"
#include "core/behaviours/addForceToObjectSystem.h"
#include "core/behaviours/ignoreCollisionSystem.h"
#include "core/behaviours/setRigidbodyStateSystem.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/gliderForTests.h"
#include "tests/support/testScene.h"

using pushedBodies = testScene;

TEST_F(pushedBodies, areBlownByTheWind) {
    const auto wind = build(R"({ "name": "wind", "addForceToObjectSystem": { "forceDirection": ".", "affectToPlayerOnlyOnAIr": true, "affectOnlyOnParagliderActive": true,
        "forceAmountRegularObjects": 10, "forceAmountCharacters": 10, "forceAmountOnParaglider": 3, "forceModeRegularObjects": "acceleration", "forceModeCharacters": "acceleration" } })")->get<addForceToObjectSystem>();
    const char* body = R"("sphereCollider": {}, "rigidBody": { "useGravity": false })";
    const auto leaf = build(std::string(R"({ "name": "leaf", )") + body + " }");
    const auto player = build(std::string(R"({ "name": "player", "localPosition": [9, 0, 0], "tag": "Player", "gliderForTests": {}, "playerComponentsManager": { "mainParagliderSystem": "." }, )") + body + " }");
    const auto glider = player->get<gliderForTests>();
    for (const auto& o : {leaf, leaf, player, world().create("post")}) wind->addNewObject(o);
    EXPECT_TRUE(wind->rigidbodyInfoList.size() == 2 && glider->inWind == 1);
    const auto speed = [](const ref<sceneObject>& o) { return o->get<rigidBody>()->velocity().z; };
    seconds(1);
    EXPECT_NEAR(speed(leaf), 10, 0.5f);
    EXPECT_TRUE(speed(player) == 0 && glider->lift == 0);
    glider->onGround = false;
    seconds(0.5f);
    EXPECT_TRUE(speed(player) == 0 && glider->lift == 3);
    wind->affectToPlayerOnlyOnAIr = false;     // then the player is pushed like anybody
    seconds(0.5f);
    EXPECT_GT(speed(player), 4);

    wind->affectOnlyOnParagliderActive = false;
    wind->removeObject(player);
    EXPECT_EQ(glider->inWind, 0);              // told whatever the settings are by now
    wind->removeAllObjects();
    EXPECT_FALSE(wind->objectsDetected);
}

TEST_F(pushedBodies, areLetGoAndBlownApart) {
    const auto set = build(R"({ "name": "set", "children": [ { "name": "a", "localPosition": [3, 0, 0], "sphereCollider": {}, "rigidBody": { "isKinematic": true, "useGravity": false } }, { "name": "b" } ],
        "setRigidbodyStateSystem": { "rigidbodyList": [ "a", "b" ], "forceMode": "velocityChange", "forceAmount": 10, "explosionRadius": 6 } })");
    const auto a = set->transform.find("a")->object().get<rigidBody>();
    set->get<setRigidbodyStateSystem>()->addForce(&set->transform);
    frames(1);
    EXPECT_NEAR(a->velocity().y, 10, 0.01f);
    a->setVelocity({});
    set->get<setRigidbodyStateSystem>()->addExplosiveForce(&set->transform);
    frames(1);
    EXPECT_NEAR(a->velocity().x, 5, 1);        // half way to the rim
}

TEST_F(pushedBodies, passThroughWhatTheyIgnore) {
    const auto floor = build(R"({ "name": "floor", "boxCollider": { "size": [10, 1, 10] }, "ignoreCollisionSystem": { "mainCollider": "." } })");
    const auto falls = build(R"({ "name": "falls", "localPosition": [0, 2, 0], "boxCollider": {}, "rigidBody": {} })"), lands = build(R"({ "name": "lands", "localPosition": [3, 2, 0], "boxCollider": {}, "rigidBody": {} })");
    floor->get<ignoreCollisionSystem>()->activateIgnoreCollision(falls->get<boxCollider>());
    seconds(1.5f);
    EXPECT_LT(falls->transform.position().y, -1);
    EXPECT_NEAR(lands->transform.position().y, 1, 0.1f);
}
