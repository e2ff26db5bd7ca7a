#include "abilities/effects/characterPropertiesSystem.h"
#include "abilities/effects/setCharacterAffectedState.h"
#include "character/locomotion/playerController.h"
#include "tests/support/playerScene.h"

using affected = playerScene;

TEST_F(affected, onlyWhoThinksForHimselfIsSlowedForAWhile) {
    makePlayer("character",
            R"({ "name": "trap", "setCharacterAffectedState": { "characterStateAffectedName": "Character Slow Down Velocity", "stateDuration": 1, "stateAmount": 0.3 } })");
    seconds(0.5f);
    const auto trap = world().find("trap")->get<setCharacterAffectedState>();
    playerController& who = *part<playerController>();
    const float usual = who.animSpeedMultiplier;
    trap->checkObjectDetected(&trap->object());
    trap->checkObjectDetected(body);
    EXPECT_EQ(who.animSpeedMultiplier, usual);
    who.usedByAI = true;
    part<characterPropertiesSystem>()->characeterStatesAffectedEnabled = false;
    trap->checkObjectDetected(body);
    EXPECT_EQ(who.animSpeedMultiplier, usual);
    part<characterPropertiesSystem>()->characeterStatesAffectedEnabled = true;
    trap->checkObjectDetected(body);
    seconds(0.7f);
    trap->checkObjectDetected(body);  // from now on
    seconds(0.7f);
    EXPECT_FLOAT_EQ(who.animSpeedMultiplier, 0.3f);
    seconds(0.5f);
    EXPECT_EQ(who.animSpeedMultiplier, usual);
}
