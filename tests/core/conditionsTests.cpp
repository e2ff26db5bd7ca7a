#include "core/MVXConditionSystem.h"
#include "core/MVXMeleeConditionSystem.h"
#include "core/playerComponentsManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/physics/boxCollider.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

using conditions = testScene;

static const char* door = R"({ "name": "door", "witness": {}, "MVXMeleeConditionSystem": { "conditionCheckEnabled": true, "layermaskToCheck": ["Default"],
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
    player->setLayer(5);                       // on no layer that counts
    condition->checkTriggerInfo(foot, true);
    player->setLayer(0);
    condition->checkConditionPaused = true;
    condition->checkTriggerInfo(foot, true);
    EXPECT_EQ(heard->take(), "yes no yes");

    condition->checkConditionPaused = false;
    condition->checkTriggerInfo(foot, false);
    expectLog("no player controller has been assigned to the mission");
    player->get<MVXConditionSystem>()->checkIfConditionComplete();
    condition->currentPlayer = player;         // written past `setCurrentPlayer`: neither an answer nor a warning
    condition->checkIfConditionComplete();
    EXPECT_EQ(heard->take(), "");
    condition->setCurrentPlayer(world().create("somebody without parts"));
    condition->checkIfConditionComplete();
    EXPECT_EQ(heard->take(), "no");
}
