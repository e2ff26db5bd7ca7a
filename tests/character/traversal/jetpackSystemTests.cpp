#include "platform/graphics/particles.h"
#include "platform/ui/uiSlider.h"
#include "tests/character/traversal/inAir.h"
using enum keyCode;

class thrusting : public inAir {
protected:
    void wear(float framesPerSecond = 60, bool firstPerson = false) {
        beginOnPlain(framesPerSecond);
        if (firstPerson) tap(V), play(0.5f);
        jetpack().enableOrDisableJetpack(true);
        play(0.1f);
    }
};

TEST_F(thrusting, itLiftsWhileTheKeyIsHeldAndTheTankLasts) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            wear(rate, firstPerson);
            player().fallDamageEnabled = false;
            EXPECT_TRUE(isShown("gravityCenter/COM/model/hips/spine/chest/jetpack"));
            EXPECT_TRUE(jetpack().jetpackHUDInfo->isActiveInScene());
            hands.press(Space);
            hands.press(W);
            play(3);
            EXPECT_NEAR(velocity().y, 6.3f, 0.4f);
            EXPECT_NEAR(velocity().z, -8.4f, 0.5f);
            EXPECT_NEAR(jetpack().jetpackSlider->value, 46, 2);
            EXPECT_TRUE(jetpack().thrustsParticles[0]->isEmitting());
            play(2.8f);
            EXPECT_EQ(jetpack().jetpackFuelAmount, 0);
            expectFree();
            hands.release(W);
            hands.release(Space);
            play(1);
            EXPECT_FALSE(jetpack().thrustsParticles[0]->isEmitting());
            play(4.5f);
            EXPECT_EQ(jetpack().jetpackFuelAmount, 100);
        }
}

TEST_F(thrusting, aimingSuspendsTheTurbo) {
    wear();
    hands.press(Space);
    play(0.2f);
    hands.press(LeftShift);
    play(0.1f);
    EXPECT_TRUE(jetpack().turboActive);
    player().aimingInThirdPerson = true;
    play(0.1f);
    EXPECT_FALSE(jetpack().turboActive);
    player().aimingInThirdPerson = false;
    play(0.1f);
    EXPECT_TRUE(jetpack().turboActive);
    player().aimingInThirdPerson = true;
    play(0.1f);
    hands.release(LeftShift);
    play(0.1f);
    player().aimingInThirdPerson = false;
    play(0.1f);
    EXPECT_FALSE(jetpack().turboActive);
    hands.release(Space);
    play(0.1f);
    expectFree();
}

TEST_F(thrusting, wornItWaitsForItsTurn) {
    wear();
    jetpack().getJetpackFuel(-100);
    lift(40);
    hands.press(Space);  // dry, the same key opens the sail
    play(0.8f);
    EXPECT_TRUE(sail().paragliderModeActive);
    hands.release(Space);
    play(0.1f);
    EXPECT_TRUE(player().currentExternalControllerBehavior == &jetpack());
    jetpack().getJetpackFuel(30);
    EXPECT_EQ(jetpack().getJetpackFuelAmountToPick(), 70);

    flight().enableOrDisableFlyingMode(true);
    hold({Space}, 0.8f);  // only rises
    EXPECT_FALSE(jetpack().usingJetpack || sail().paragliderModeActive);
    flight().enableOrDisableFlyingMode(false);
    hands.press(Space);
    play(0.3f);
    EXPECT_TRUE(jetpack().usingJetpack);
    EXPECT_EQ(player().currentAirID, 2);

    player().setZeroGravityModeOnState(true);  // takes it off, and ends the thrust
    play(0.1f);
    EXPECT_FALSE(jetpack().jetPackEquiped || player().jetPackEquiped || player().usingJetpack);
    EXPECT_FALSE(player().currentExternalControllerBehavior);
    EXPECT_FALSE(jetpack().jetpackHUDInfo->isActiveInScene());
    player().setZeroGravityModeOnState(false);  // it was his
    play(0.1f);
    EXPECT_TRUE(jetpack().jetPackEquiped);
    player().setZeroGravityModeOnState(true);
    play(0.1f);
    jetpack().enableOrDisableJetpack(false);  // taken back in there
    player().setZeroGravityModeOnState(false);
    play(0.1f);
    EXPECT_FALSE(jetpack().jetPackEquiped);
}

TEST_F(thrusting, emptyAtTheStartItBurnsTheFuelItFinds) {
    wear();
    jetpack().jetpackFuelAmount = 0;
    jetpack().hudEnabled = false;
    jetpack().getJetpackFuel(9);
    EXPECT_TRUE(jetpack().jetpackHUDInfo->isActiveInScene());
    hold({Space}, 0.7f);
    EXPECT_FALSE(jetpack().usingJetpack || jetpack().canUseJetpack());
}

TEST_F(thrusting, itBurnsFuelWhoeverWoreItFirst) {
    beginOnPlain();
    const auto other = build(
            R"({ "template": "character", "localPosition": [5, 100, 0], "children": [ { "name": "body", "playerController": { "playerID": 2 }, "jetpackSystem": { "usedByAI": true } } ] })");
    play(0.5f);
    other->broadcast("setUsedByAIState", false);
    const auto pack = other->getBelow<jetpackSystem>();
    ASSERT_FALSE(pack->usedByAI);
    pack->enableOrDisableJetpack(true);
    EXPECT_TRUE(pack->jetpackHUDInfo->isActive());
    pack->startOrStopJetpack(true);
    play(1);
    EXPECT_NEAR(pack->jetpackFuelAmount, 82, 1);
}
