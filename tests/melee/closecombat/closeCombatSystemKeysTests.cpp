#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "tests/camera/viewTest.h"

/// A whole player with his keys, and somebody before him.
class fightingPlayer : public viewTest {
protected:
    void SetUp() override {
        viewTest::SetUp();
        makePlayer();
        foe = build(
                R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, 0, 1], "localRotation": [0, 180, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })")
                      ->get<health>();
        play(0.5f);
    }

    sceneObject& player() const { return rig->playerControllerManager->object(); }

    void press(keyCode key) {
        hands.tap(key);
        play(0.05f);
    }

    ref<health> foe;
};

TEST_F(fightingPlayer, theSameKeyPunchesWhileTheFistsAreUpAndStrikesWithABlade) {
    const auto fists = player().get<closeCombatSystem>();
    const auto blades = player().get<grabbedObjectMeleeAttackSystem>();
    press(keyCode::Mouse0);
    EXPECT_TRUE(fists->combatPlaying) << "empty hands that strike become fists";
    press(keyCode::F4);
    EXPECT_FALSE(fists->currentPlayerMode);
    for (int others = 0; others < 3; ++others) press(keyCode::F4);
    ASSERT_TRUE(fists->currentPlayerMode);
    play(0.6f);
    const float before = foe->healthAmount;
    press(keyCode::Mouse0);
    play(0.6f);
    EXPECT_LT(foe->healthAmount, before);

    player().get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"));
    play(0.7f);
    EXPECT_TRUE(blades->carryingObject && !fists->currentPlayerMode);
    const float then = foe->healthAmount;
    press(keyCode::Mouse0);
    EXPECT_TRUE(blades->attackInProcess && !fists->combatPlaying);
    play(0.8f);
    EXPECT_LT(foe->healthAmount, then);
    EXPECT_TRUE(blades->carryingObject) << "the key that strikes throws nothing";
    press(keyCode::F4);
    EXPECT_TRUE(fists->currentPlayerMode);
    EXPECT_FALSE(blades->carryingObject) << "it goes away for them";
}

/// They would keep him outside for seconds yet.
TEST_F(fightingPlayer, whoWantsToLookThroughHisOwnEyesLowersHisFists) {
    press(keyCode::Mouse0);
    press(keyCode::V);
    EXPECT_FALSE(rig->isFirstPersonActive()) << "in the middle of a blow";
    play(1);
    ASSERT_TRUE(player().get<closeCombatSystem>()->currentPlayerMode);
    press(keyCode::V);
    EXPECT_TRUE(rig->isFirstPersonActive());
}

TEST_F(fightingPlayer, whoStrikesStepsUpToHisFoeAndNotIntoHim) {
    foe->setInvincibleState(true);
    player().get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"));
    play(0.7f);
    float least = 100;
    for (int i = 0; i < 150; ++i) {
        if (i % 25 == 0) hands.tap(keyCode::Mouse0);
        play(0.02f);
        least = std::min(least, distance(player().transform.position(), foe->object().transform.position()));
    }
    EXPECT_GT(least, 0.8f);
}

TEST_F(fightingPlayer, aShieldAloneLeavesAFistToStrikeWith) {
    player().get<grabObjects>()
            ->grabPhysicalObjectExternally(build(R"({ "template": "blades/onlyShield", "localPosition": [0.5, 0.5, 0] })"));
    play(0.7f);
    play(0.6f);
    const float before = foe->healthAmount;
    press(keyCode::Mouse0);
    play(0.6f);
    EXPECT_LT(foe->healthAmount, before);
}
