#include "character/locomotion/playerControllerHeld.h"
#include "tests/support/testScene.h"

class characterHolds : public testScene {};

/// Whoever borrows a stance gives back his own only, in whatever order they end.
TEST_F(characterHolds, leaveTheStanceOfTheNewestAndAtLastWhatWasWanted) {
    using held = playerController::held;
    const auto who = world().create("who")->add<playerController>();

    const struct {
        held what;
        void (playerController::*want)(int);
        int playerControllerState::*is;
    } stances[] = {{held::strafeID, &playerController::setCurrentStrafeIDValue, &playerController::currentStrafeID},
            {held::crouchID, &playerController::setCurrentCrouchIDValue, &playerController::currentCrouchID},
            {held::idleID, &playerController::setCurrentIdleIDValue, &playerController::currentIdleID},
            {held::playerStatusID, &playerController::setPlayerStatusIDValue, &playerController::playerStatusID}};

    for (const auto& [what, want, is] : stances)
        for (const bool olderEndsFirst : {false, true}) {
            SCOPED_TRACE(static_cast<int>(what));
            const auto older = world().create("older")->add<playerController>(), newer = world().create("newer")->add<playerController>();
            ((*who).*want)(1);
            who->holdWithValue(what, older, 2);
            who->holdWithValue(what, newer, 3);
            EXPECT_EQ((*who).*is, 3);
            ((*who).*want)(4);
            EXPECT_EQ((*who).*is, 3);
            who->letGo(what, olderEndsFirst ? older : newer);
            EXPECT_EQ((*who).*is, olderEndsFirst ? 3 : 2);
            who->letGo(what, olderEndsFirst ? newer : older);
            EXPECT_EQ((*who).*is, 4);
        }
}
