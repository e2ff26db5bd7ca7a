#include "core/playerStatesManager.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "tests/character/traversal/inAir.h"
using enum keyCode;

class gliding : public inAir {
protected:
    void open(float framesPerSecond = 60, bool firstPerson = false) {
        drop(100, framesPerSecond, firstPerson);
        hands.press(Space);
        play(0.4f);
        ASSERT_TRUE(sail().paragliderModeActive);
    }
};

TEST_F(gliding, theKeyHeldInTheAirOpensTheSail) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + (firstPerson ? " in first person" : ""));
            drop(150, rate, firstPerson);
            hold({Space}, 0.2f);
            play(0.5f);
            EXPECT_FALSE(sail().paragliderModeActive);

            hands.press(Space);
            play(2.5f);
            EXPECT_EQ(player().currentAirID, 1);
            EXPECT_TRUE(isShown("gravityCenter/COM/sail"));
            EXPECT_NEAR(velocity().y, -3.6f, 0.6f);
            hands.press(W);
            play(1.5f);
            EXPECT_NEAR(velocity().z, -7.8f, 0.5f);
            hands.release(W);

            hands.release(Space);
            play(0.1f);
            expectFree();
            EXPECT_FALSE(isShown("gravityCenter/COM/sail"));
        }
}

TEST_F(gliding, whateverEndsItLeavesNothingBehind) {
    struct {
        const char* what;
        std::function<void()> happens;
    } const cases[] = {{"the ground",
                               [&] {
                                   body().setPosition({0, 100.5f, 0});
                               }},
            {"aiming", [&] { player().enableOrDisableAiminig(true); }}, {"water", [&] { player().swimModeActive = true; }},
            {"a pause", [&] { sail().setParagliderModePausedState(true); }},
            {"a full reset", [&] { player().object().get<playerStatesManager>()->checkPlayerStates(); }},
            {"a ledge", [&] { player().hold(playerController::held::gravity, &player()); }},
            {"death", [&] { part<health>().killByButton(); }}, {"sleep", [&] { player().object().setActive(false); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        open();
        c.happens();
        play(0.4f);
        hands.release(Space);
        play(0.1f);
        player().enableOrDisableAiminig(false);
        expectFree();
    }
}

TEST_F(gliding, windCarriesItUntilTheLastZoneIsLeft) {
    for (const bool firstPerson : {false, true}) {
        open(60, firstPerson);
        for (int i = 0; i < 2; ++i) sail().setExternalForceActiveState(true);
        sail().updateExternalForceActiveState(vector3::up, 5);
        play(1.7f);
        EXPECT_NEAR(velocity().y, 5, 1);
        sail().setExternalForceActiveState(false);
        play(0.5f);
        EXPECT_GT(velocity().y, 3);
        for (int i = 0; i < 2; ++i) sail().setExternalForceActiveState(false);  // one exit too many
        play(2);
        EXPECT_LT(velocity().y, -2);
        EXPECT_EQ(sail().externalForcesCounter, 0);
        hands.release(Space);
    }
}

TEST_F(gliding, anUpdraftLiftsWhoComesUnderASail) {
    drop(30);
    build(R"({ "template": "playground/updraft", "localPosition": [0, 100, 0] })");
    hands.press(Space);
    play(8);
    EXPECT_TRUE(sail().paragliderModeActive);
    EXPECT_NEAR(gone().y, 15.2f, 1);  // where the wind ends
    hold({W}, 2);
    EXPECT_LT(velocity().y, -2);
}

TEST_F(gliding, windForThoseInTheAirCarriesWhoHasNoSail) {
    beginOnPlain();
    const auto wind = build(
            R"({ "template": "air/wind", "boxCollider": { "size": [9, 99, 9] }, "addForceToObjectSystem": { "affectOnlyOnParagliderActive": false, "forceAmountCharacters": 30, "forceModeCharacters": "acceleration" } })");
    wind->transform.setPosition(body().position());
    play(0.5f);
    EXPECT_NEAR(velocity().y, 0, 0.1f) << "he stands";
    lift(4);
    play(1);
    EXPECT_GT(velocity().y, 2);
}

TEST_F(gliding, whoLandsInTheMeantimeHasToAskAgain) {
    drop(1);
    player().enabledDoubleJump = false;
    hands.press(Space);
    play(0.4f);
    EXPECT_TRUE(player().playerOnGround);
    lift(40);
    play(0.6f);
    EXPECT_FALSE(sail().paragliderModeActive);
}

TEST_F(gliding, theKeyCanBeRefusedForAWhile) {
    drop();
    sail().setUseLastTimeParagliderPauseActive(1);
    hold({Space}, 0.9f);
    EXPECT_FALSE(sail().paragliderModeActive);
    play(0.2f);
    hands.press(Space);
    play(0.4f);
    EXPECT_TRUE(sail().paragliderModeActive);
}

/// Rooms change what everybody in them weighs, and he may pass one.
TEST_F(gliding, theSailCarriesWhateverHeWeighsWithoutIt) {
    drop();
    player().setGravityForceValue(false, -2);
    hands.press(Space);
    play(0.8f);
    EXPECT_EQ(player().getGravityForce(), sail().gravityForce);
    player().setOriginalGravityForceValue();
    play(0.1f);
    EXPECT_EQ(player().getGravityForce(), sail().gravityForce);
    player().setGravityForceValue(false, -2);
    hands.release(Space);
    play(0.1f);
    EXPECT_EQ(player().getGravityForce(), -2);
}

TEST_F(gliding, theKeyHeldSinceTheLeapOpensItOverAnAbyssOnly) {
    for (const bool abyss : {false, true}) {
        SCOPED_TRACE(abyss ? "abyss" : "level");
        beginOnPlain();
        body().setPosition({0, 100, abyss ? -49.f : 0.f});
        play(0.2f);
        hands.press(W);
        play(0.2f);
        hands.press(Space);
        bool opened = false;
        for (int i = 0; i < 60; ++i) play(0.02f), opened |= sail().paragliderModeActive;
        EXPECT_EQ(opened, abyss);
        EXPECT_GT(gone().y, -5);
        hands.release(Space);
        hands.release(W);
    }
}

TEST_F(gliding, whoLosesHisJetpackWithTheKeyHeldHangsUnderHisSail) {
    drop(150);
    jetpack().enableOrDisableJetpack(true);
    hands.press(Space);
    play(2);
    ASSERT_TRUE(jetpack().usingJetpack);
    for (const bool paused : {true, false}) sail().setParagliderModePausedState(paused);  // a place without sails on the way
    jetpack().enableOrDisableJetpack(false);
    play(2);
    EXPECT_TRUE(sail().paragliderModeActive);
}
