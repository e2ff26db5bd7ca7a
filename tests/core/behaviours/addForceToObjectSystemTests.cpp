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
    const auto wind = build(
            R"({ "name": "wind", "addForceToObjectSystem": { "forceDirection": ".", "affectToPlayerOnlyOnAIr": true, "affectOnlyOnParagliderActive": true,
        "forceAmountRegularObjects": 10, "forceAmountCharacters": 10, "forceAmountOnParaglider": 3, "forceModeRegularObjects": "acceleration", "forceModeCharacters": "acceleration" } })")
                              ->get<addForceToObjectSystem>();
    const char* body = R"("sphereCollider": {}, "rigidBody": { "useGravity": false })";
    const auto leaf = build(std::string(R"({ "name": "leaf", )") + body + " }");
    const auto player = build(
            std::string(
                    R"({ "name": "player", "localPosition": [9, 0, 0], "tag": "Player", "gliderForTests": {}, "playerComponentsManager": { "mainParagliderSystem": "." }, )")
            + body + " }");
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
    wind->affectToPlayerOnlyOnAIr = false;  // then the player is pushed like anybody
    seconds(0.5f);
    EXPECT_GT(speed(player), 4);

    wind->affectOnlyOnParagliderActive = false;
    wind->removeObject(player);
    EXPECT_EQ(glider->inWind, 0);  // told whatever the settings are by now
    wind->removeAllObjects();
    EXPECT_FALSE(wind->objectsDetected);
}

TEST_F(pushedBodies, areLetGoAndBlownApart) {
    const auto set = build(
            R"({ "name": "set", "children": [ { "name": "a", "localPosition": [3, 0, 0], "sphereCollider": {}, "rigidBody": { "isKinematic": true, "useGravity": false } }, { "name": "b" } ],
        "setRigidbodyStateSystem": { "rigidbodyList": [ "a", "b" ], "forceMode": "velocityChange", "forceAmount": 10, "explosionRadius": 6 } })");
    const auto a = set->transform.find("a")->object().get<rigidBody>();
    set->get<setRigidbodyStateSystem>()->addForce(&set->transform);
    frames(1);
    EXPECT_NEAR(a->velocity().y, 10, 0.01f);
    a->setVelocity({});
    set->get<setRigidbodyStateSystem>()->addExplosiveForce(&set->transform);
    frames(1);
    EXPECT_NEAR(a->velocity().x, 5, 1);  // half way to the rim
}

TEST_F(pushedBodies, passThroughWhatTheyIgnore) {
    const auto floor =
            build(R"({ "name": "floor", "boxCollider": { "size": [10, 1, 10] }, "ignoreCollisionSystem": { "mainCollider": "." } })");
    const auto falls = build(R"({ "name": "falls", "localPosition": [0, 2, 0], "boxCollider": {}, "rigidBody": {} })"),
               lands = build(R"({ "name": "lands", "localPosition": [3, 2, 0], "boxCollider": {}, "rigidBody": {} })");
    floor->get<ignoreCollisionSystem>()->activateIgnoreCollision(falls->get<boxCollider>());
    seconds(1.5f);
    EXPECT_LT(falls->transform.position().y, -1);
    EXPECT_NEAR(lands->transform.position().y, 1, 0.1f);
}

/// Neither a zone nor a body that is switched off tells the trigger's events that somebody left.
TEST_F(pushedBodies, leaveTheWindWhenItOrTheyAreSwitchedOff) {
    const auto wind = build(R"({ "name": "wind", "boxCollider": { "size": [4, 4, 4], "isTrigger": true },
        "addForceToObjectSystem": { "forceDirection": ".", "forceAmountCharacters": 10, "forceAmountRegularObjects": 10, "forceModeCharacters": "acceleration", "forceModeRegularObjects": "acceleration" },
        "eventTriggerSystem": { "justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true, "dontUseDelay": true, "triggerEventType": "both",
            "enterEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "call": "addNewObject" } ] } ],
            "exitEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "call": "removeObject" } ] } ] } })");
    const auto leaf =
            build(R"({ "name": "leaf", "localPosition": [1, 0, 0], "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
    const auto player = build(
            R"({ "name": "player", "tag": "Player", "localPosition": [-1, 0, 0], "gliderForTests": {}, "playerComponentsManager": { "mainParagliderSystem": "." }, "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
    const auto glider = player->get<gliderForTests>();
    const auto speedThere = [&](const ref<sceneObject>& o) {
        o->get<rigidBody>()->setVelocity({});
        seconds(0.5f);
        return o->get<rigidBody>()->velocity().z;
    };
    frames(3);
    EXPECT_EQ(glider->inWind, 1);
    for (const bool blows : {false, true}) {
        wind->get<addForceToObjectSystem>()->setEnabled(blows);
        frames(1);
        EXPECT_EQ(glider->inWind, blows);
    }

    leaf->setActive(false);  // back to its pool, and out again somewhere else
    frames(2);
    leaf->transform.setPosition({50, 0, 0});
    leaf->setActive(true);
    EXPECT_EQ(speedThere(leaf), 0);

    wind->setActive(false);
    EXPECT_EQ(glider->inWind, 0);
    player->transform.setPosition({-50, 0, 0});
    frames(2);
    wind->setActive(true);
    EXPECT_EQ(speedThere(player), 0);

    player->transform.setPosition({});
    frames(2);
    world().destroyNow(wind);
    EXPECT_EQ(glider->inWind, 0);
}

TEST_F(pushedBodies, gatherNoForceWhileSwitchedOff) {
    const auto leaf = build(R"({ "name": "leaf", "sphereCollider": {}, "rigidBody": { "useGravity": false } })");
    leaf->setActive(false);
    for (int i = 0; i < 50; ++i) {
        leaf->get<rigidBody>()->addForce({0, 0, 10}, forceMode::acceleration);
        frames(1);
    }
    leaf->setActive(true);
    frames(1);
    EXPECT_EQ(leaf->get<rigidBody>()->velocity().z, 0);
}
