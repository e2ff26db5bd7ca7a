#include "core/MVXConditionSystem.h"
#include "core/MVXMeleeConditionSystem.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/boxCollider.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using conditions = testScene;

static const char* door =
        R"({ "name": "door", "witness": {}, "MVXMeleeConditionSystem": { "conditionCheckEnabled": true, "layermaskToCheck": ["Default"],
    "eventOnConditionComplete": [ { "call": "hear", "with": "yes" } ], "eventOnConditionNotComplete": [ { "call": "hear", "with": "no" } ] } })";

TEST_F(conditions, askWhoEntersAndCanBeAskedAgain) {
    const auto o = build(door);
    const auto condition = o->get<MVXMeleeConditionSystem>();
    const auto heard = o->get<witness>();
    const auto player = build(R"({ "name": "player", "boxCollider": {}, "MVXConditionSystem": {}, "grabbedObjectMeleeAttackSystem": {},
        "playerComponentsManager": { "mainMVXConditionSystem": ".", "mainGrabbedObjectMeleeAttackSystem": "." } })");
    const auto foot = player->get<boxCollider>();
    const auto melee = player->get<grabbedObjectMeleeAttackSystem>();
    condition->checkTriggerInfo(foot, true);
    condition->checkIfWeaponOnHand = true;
    player->get<MVXConditionSystem>()->refreshConditionSystemCheckStatus();
    melee->carryingObject = true;
    player->get<MVXConditionSystem>()->checkIfConditionComplete();
    player->setLayer(5);  // on no layer that counts
    condition->checkTriggerInfo(foot, true);
    player->setLayer(0);
    condition->checkConditionPaused = true;
    condition->checkTriggerInfo(foot, true);
    EXPECT_EQ(heard->take(), "yes no yes");

    condition->checkConditionPaused = false;
    condition->checkTriggerInfo(foot, false);
    expectLog("no player controller has been assigned to the mission");
    player->get<MVXConditionSystem>()->checkIfConditionComplete();
    condition->currentPlayer = player;  // written past `setCurrentPlayer`: neither an answer nor a warning
    condition->checkIfConditionComplete();
    EXPECT_EQ(heard->take(), "");
    condition->setCurrentPlayer(world().create("somebody without parts"));
    condition->checkIfConditionComplete();
    EXPECT_EQ(heard->take(), "no");
}

TEST_F(conditions, meanThePlayerNotTheSolesOfTheFeet) {
    scriptedInput hands;
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } }, { "template": "input/actions" },
        { "template": "character", "children": [ { "name": "body", "grabbedObjectMeleeAttackSystem": {}, "playerComponentsManager": { "mainGrabbedObjectMeleeAttackSystem": "." } } ] },
        { "name": "door", "localPosition": [0, 1, 5], "boxCollider": { "isTrigger": true, "size": [4, 2, 6] }, "witness": {},
          "MVXMeleeConditionSystem": { "conditionCheckEnabled": true, "layermaskToCheck": ["Ignore Raycast"], "eventOnConditionComplete": [ { "call": "hear", "with": "yes" } ], "eventOnConditionNotComplete": [ { "call": "hear", "with": "no" } ] } } ])");
    frames(10, 1 / 60.f);
    hands.press(keyCode::W);
    frames(60, 1 / 60.f);
    hands.release(keyCode::W);
    frames(60, 1 / 60.f);  // now it stands in the door
    world().first<MVXConditionSystem>()->checkIfConditionComplete();
    EXPECT_EQ(world().first<witness>()->take(), "yes yes");
}

TEST_F(conditions, takeNoThingForThePlayer) {
    const auto condition = build(R"({ "name": "door", "witness": {}, "MVXMeleeConditionSystem": { "conditionCheckEnabled": true } })")
                                   ->get<MVXMeleeConditionSystem>();
    const auto player = build(
            R"({ "name": "player", "boxCollider": {}, "MVXConditionSystem": {}, "playerComponentsManager": { "mainMVXConditionSystem": "." } })");
    const auto crate = build(R"({ "name": "crate", "boxCollider": {} })");
    condition->checkTriggerInfo(player->get<boxCollider>(), true);
    condition->checkTriggerInfo(crate->get<boxCollider>(), true);
    EXPECT_EQ(condition->currentPlayer, player);
}

TEST_F(conditions, lookForAnotherPlayerWhenTheirsIsGone) {
    const auto condition = build(door)->get<MVXMeleeConditionSystem>();
    condition->searchPlayerOnSceneIfNotAssigned = true;
    const auto next = build(
            R"({ "name": "next", "grabbedObjectMeleeAttackSystem": {}, "playerComponentsManager": { "mainGrabbedObjectMeleeAttackSystem": "." },
        "playerCharactersManager": { "playerList": [ { "Name": "Player 1", "playerControllerSceneObject": "." } ] } })");
    const auto gone = world().create("gone");
    condition->setCurrentPlayer(gone);
    world().destroyNow(gone);
    condition->checkIfConditionComplete();
    EXPECT_EQ(condition->currentPlayer, next);
    EXPECT_EQ(condition->object().get<witness>()->take(), "yes");
}

TEST_F(conditions, forgetWhoDroveAway) {
    atAllRates([&] {
        build(R"([ { "name": "door", "boxCollider": { "isTrigger": true, "size": [4, 4, 4] }, "witness": {}, "MVXMeleeConditionSystem": { "conditionCheckEnabled": true, "layermaskToCheck": ["Default"],
                "eventOnConditionComplete": [ { "call": "hear", "with": "yes" } ], "eventOnConditionNotComplete": [ { "call": "hear", "with": "no" } ] } },
            { "name": "player", "rigidBody": { "isKinematic": true }, "boxCollider": {}, "MVXConditionSystem": {}, "grabbedObjectMeleeAttackSystem": {},
              "playerComponentsManager": { "mainMVXConditionSystem": ".", "mainGrabbedObjectMeleeAttackSystem": "." } } ])");
        const auto player = world().find("player");
        seconds(0.1f);
        player->get<boxCollider>()->setEnabled(false);  // as in a seat
        player->transform.setPosition({0, 0, 50});
        seconds(0.1f);
        player->get<boxCollider>()->setEnabled(true);
        seconds(0.1f);
        expectLog("no player controller has been assigned");
        player->get<MVXConditionSystem>()->checkIfConditionComplete();
        EXPECT_EQ(world().first<witness>()->take(), "yes");
    });
}

TEST_F(conditions, answerWhoAsks) {
    const auto person = [&](const char* at) {
        return build(std::string(R"({ "localPosition": [)") + at
                + R"(, 0, 0], "rigidBody": { "isKinematic": true }, "boxCollider": {}, "MVXConditionSystem": {}, "grabbedObjectMeleeAttackSystem": {},
            "playerComponentsManager": { "mainMVXConditionSystem": ".", "mainGrabbedObjectMeleeAttackSystem": "." } })");
    };
    const auto door = build(
            R"({ "name": "door", "boxCollider": { "isTrigger": true, "size": [8, 4, 4] }, "witness": {}, "MVXMeleeConditionSystem": { "conditionCheckEnabled": true, "layermaskToCheck": ["Default"],
        "checkIfWeaponOnHand": true, "eventOnConditionComplete": [ { "call": "hear", "with": "yes" } ], "eventOnConditionNotComplete": [ { "call": "hear", "with": "no" } ] } })");
    const auto armed = person("-2");
    armed->get<grabbedObjectMeleeAttackSystem>()->carryingObject = true;
    seconds(0.1f);
    const auto other = person("2");
    seconds(0.1f);
    EXPECT_EQ(door->get<witness>()->take(), "yes no");
    armed->get<MVXConditionSystem>()->checkIfConditionComplete();
    other->transform.setPosition({50, 0, 0});  // leaves
    seconds(0.1f);
    armed->get<MVXConditionSystem>()->checkIfConditionComplete();
    EXPECT_EQ(door->get<witness>()->take(), "yes yes");
}
