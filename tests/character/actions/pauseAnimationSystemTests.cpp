#include "character/actions/pauseAnimationSystem.h"
#include "core/MVX_Utils.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/animation/animator.h"
#include "tests/character/playedCourse.h"
#include "tests/support/puppet.h"

class pausedAnimation : public playedCourse {
protected:
    ref<pauseAnimationSystem> pause;

    void makePause() {
        pause = player().object().add<pauseAnimationSystem>();
        pause->mainPlayerController = &player();
        pause->animator = player().animator;
    }
};

TEST_F(pausedAnimation, holdsThePoseForSoManyPicturesASecond) {
    atAllRates([&] {
        const auto o = build(
                R"({ "name": "body", "pauseAnimationSystem": { "transformList": ["bone"], "numberOfFrames": 4 }, "children": [ { "name": "bone" } ] })");
        const auto bone = o->transform.find("bone");
        const auto animation = o->add<puppet>();
        float time = 0;
        animation->at(callbackKind::frame, [&] { bone->setLocalPosition({time += frameTime(), 0, 0}); });
        const auto freeze = o->get<pauseAnimationSystem>();
        const auto countPoses = [&] {
            int poses = 0;
            float last = -1;
            const float end = time + 2;
            while (time < end) {
                frames(1);
                if (std::exchange(last, bone->localPosition().x) != bone->localPosition().x) ++poses;
            }
            return poses;
        };
        freeze->activatPauseAnimationXSeconds(2.5f);
        EXPECT_NEAR(countPoses(), 8, 1);
        seconds(1);
        EXPECT_GT(countPoses(), 50) << "it is over";
        freeze->setPauseAnimationActiveState(true);
        frames(1);
        EXPECT_EQ(bone->localPosition().x, time) << "not the pose of the last time";
    });
}

TEST_F(pausedAnimation, givesTheSpeedBackHoweverItEnds) {
    beginOnPlain();
    makePause();
    pause->pauseAnimatorStateInsteadOfReduceFrames = true;
    const std::pair<const char*, std::function<void()>> ends[] = {{"by itself", [&] { play(1.1f); }},
            {"switched off", [&] { player().object().setActive(false), player().object().setActive(true); }},
            {"the pause alone", [&] { pause->setEnabled(false), pause->setEnabled(true); }},
            {"forbidden",
                    [&] {
                        pause->pauseAnimationEnabled = false, pause->activatPauseAnimationXSeconds(1), pause->pauseAnimationEnabled = true;
                    }},
            {"begun anew", [&] { pause->activatPauseAnimationXSeconds(0.2f), play(0.3f); }}};
    for (const auto& [how, end] : ends) {
        SCOPED_TRACE(how);
        player().setReducedVelocity(0.7f);
        pause->activatPauseAnimationXSeconds(1);
        play(0.1f);
        EXPECT_EQ(player().animator->speed, 0);
        end();
        EXPECT_FALSE(player().overrideAnimationSpeedActive);
        EXPECT_EQ(player().getAnimSpeedMultiplier(), 0.7f);
        play(0.1f);
        EXPECT_GT(player().animator->speed, 0);
    }
}

TEST_F(pausedAnimation, leavesSomebodyElsesSpeedUnlessItIsNone) {
    beginOnPlain();
    makePause();
    pause->pauseAnimatorStateInsteadOfReduceFrames = true;
    for (const float speed : {0.5f, 0.f}) {
        player().setOverrideAnimationSpeedActiveState(true);
        player().setReducedVelocity(speed);
        pause->activatPauseAnimationXSeconds(0.2f);
        play(0.3f);
        EXPECT_EQ(player().overrideAnimationSpeedActive, speed > 0);
        EXPECT_EQ(player().getAnimSpeedMultiplier(), speed > 0 ? speed : 1);
    }
}

TEST_F(pausedAnimation, ofAWholeSceneLeavesTheSlowedSlow) {
    beginOnPlain();
    player().setOverrideAnimationSpeedActiveState(true);
    player().setReducedVelocity(0.3f);
    MVX_Utils::pauseOrResumeAllCharactersScene(true);
    play(0.1f);
    EXPECT_EQ(player().animator->speed, 0);
    MVX_Utils::pauseOrResumeAllCharactersScene(false);
    play(0.1f);
    EXPECT_EQ(player().animator->speed, 0.3f);
}

TEST_F(pausedAnimation, holdsNobodyUpWhoFallsLimp) {
    beginOnPlain();
    makePause();
    pause->storeCharacterBones();
    pause->setPauseAnimationActiveState(true);
    play(0.2f);
    player().object().get<ragdollActivator>()->pushCharacterWithoutForce();
    play(1.2f);
    EXPECT_LT(player().animator->bone(bodyBone::head)->position().y, 100.8f);
}
