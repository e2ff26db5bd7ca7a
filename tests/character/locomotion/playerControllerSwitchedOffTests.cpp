#include "tests/character/playedCourse.h"
#include "core/playerStatesManager.h"
using enum keyCode;

/// Whoever is hidden or switched off in the middle of something finds nothing of it under way later.
class switchedOff : public playedCourse {
protected:
    void SetUp() override { beginOnPlain(); }

    void hideAndShow() {
        player().object().setActive(false);
        player().object().setActive(true);
    }
};

TEST_F(switchedOff, inATurnItCanMoveAgain) {
    const auto target = world().create("target");
    target->transform.setRotation(rotation::fromEuler(0, 60, 0));
    player().rotateCharacterTowardDirection(&target->transform, 3, 0.2f, 1);
    play(0.1f);
    hideAndShow();
    EXPECT_TRUE(player().canMove);
    EXPECT_FALSE(player().actionActive);
}

TEST_F(switchedOff, whileItComesToRestItStandsStill) {
    hold({W}, 0.5f);
    player().smoothChangeScriptState(false);
    play(0.04f);
    hideAndShow();
    play(1);
    const vector3 place = gone();
    play(1);
    EXPECT_LT(distance(place, gone()), 0.01f);
}

TEST_F(switchedOff, whileSlowedForATimeItIsAsQuickAsBefore) {
    player().setReducedVelocity(0.3f);
    player().setNewAnimSpeedMultiplierDuringXTime(1);
    play(0.1f);
    hideAndShow();
    EXPECT_EQ(player().getAnimSpeedMultiplier(), 1);
    EXPECT_FALSE(player().overrideAnimationSpeedActive);
}

TEST_F(switchedOff, atAWalkItStops) {
    for (const char* view : {"third person", "first person"}) {
        hold({W}, 0.5f);
        const vector3 place = gone();
        player().object().get<playerStatesManager>()->setAllControllerComponentsState(false);
        play(2);
        EXPECT_LT(distance(place, gone()), 0.5f) << view;
        player().object().get<playerStatesManager>()->setAllControllerComponentsState(true);
        tap(V);
        play(1);
    }
}

TEST_F(switchedOff, whileAimingItLowersItsArms) {
    player().enableOrDisableAiminig(true);
    play(0.2f);
    ASSERT_TRUE(player().animator->getBool("Aiming Mode Active"));
    player().enableOrDisablePlayerControllerScript(false);
    EXPECT_FALSE(player().animator->getBool("Aiming Mode Active"));
}
