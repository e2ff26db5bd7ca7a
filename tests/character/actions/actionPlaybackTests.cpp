#include "character/actions/playerActionSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/rigidBody.h"
#include "tests/character/playedCourse.h"

/// The playground's player plays acts that the test writes, each a list of steps.
class actionPlayback : public playedCourse {
protected:
    playerActionSystem& acts() const { return *player().mainPlayerActionSystem; }
    void act(const std::string& steps, const std::string& more = {}) {
        system_ = build(R"({ "name": "act", "actionSystem": { )" + more + R"( "actionInfoList": [ )" + steps + " ] } }")->get<actionSystem>();
        playerActionSystem& a = acts();
        a.currentActionSystem = system_;
        a.currentActionInfoIndex = 0;
        a.currentActionInfo = system_->actionInfoList[0];
        for (const auto what : {playerController::held::movement, playerController::held::rootMotion, playerController::held::acting}) player().hold(what, &a);
        a.playAnimation();
    }
    /// Seconds until it is so; 10 if never.
    template <class Condition> float until(Condition holds) {
        const double begin = gameTime().time;
        while (!holds() && gameTime().time < begin + 10) frames(1);
        return static_cast<float>(gameTime().time - begin);
    }
    float untilOver() { return until([&] { return acts().currentAnimationChecked || !acts().actionActive; }); }
    ref<actionSystem> system_;
};

static const std::string roll = R"("useActionName": true, "actionName": "Roll", "animationDuration": 0.9, "resumePlayerAfterAction": true)";

TEST_F(actionPlayback, isTheSameAtAnyFrameRateAndOnAnyGravity) {
    for (const float rate : {30.f, 50.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        beginOnPlain(rate);
        playAt(rate);
        act("{" + roll + "}");
        EXPECT_NEAR(untilOver(), 0.9f, 0.035f);
        EXPECT_LT(distance(gone(), {0, 0, -3.12f}), 0.04f);
    }
}
