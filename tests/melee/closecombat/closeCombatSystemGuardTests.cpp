#include "melee/closecombat/closeCombatSystem.h"
#include "tests/camera/viewTest.h"

/// The game's own player with his fists up.
class guardsByHand : public viewTest {};

TEST_F(guardsByHand, stayUpWhileTheirKeyIsHeld) {
    makePlayer();
    const auto fists = body().object().get<closeCombatSystem>();
    for (int i = 0; i < 4 && !fists->currentPlayerMode; ++i) hands.tap(keyCode::F4), play(0.6f);
    hands.press(keyCode::Mouse1);
    play(0.5f);
    ASSERT_TRUE(fists->blockActive);
    fists->checkIfBlockInputIsCurrentlyInUse();
    EXPECT_TRUE(fists->blockActive);
    hands.release(keyCode::Mouse1);
    play(0.5f);
    EXPECT_FALSE(fists->blockActive);
}
