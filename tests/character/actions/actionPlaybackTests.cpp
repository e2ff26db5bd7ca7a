#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "tests/character/playedCourse.h"
#include "tests/support/whistle.h"

using enum keyCode;

/// The playground's player plays acts that the test writes, each a list of steps.
class actionPlayback : public playedCourse {
protected:
    playerActionSystem& acts() const { return *player().mainPlayerActionSystem; }
    /// What the steps name hangs below the act, which stands where the world begins.
    void act(const std::string& steps, const std::string& children = {}) {
        system_ = build(R"({ "name": "act", "children": [ )" + children + R"( ], "actionSystem": { "actionInfoList": [ )" + steps + " ] } }")->get<actionSystem>();
        system_->activateCustomAction(&player().object());
        acts().playCurrentAnimation();
    }
    /// Seconds until it is so; 12 if never.
    template <class Condition> float until(Condition holds) {
        const double begin = gameTime().time;
        while (!holds() && gameTime().time < begin + 12) frames(1);
        return static_cast<float>(gameTime().time - begin);
    }
    float untilOver() { return until([&] { return !acts().actionActive; }); }
    ref<actionSystem> system_;
};

static const std::string roll = R"("useActionName": true, "actionName": "Roll", "animationDuration": 0.9, "resumePlayerAfterAction": true)";

TEST_F(actionPlayback, bringsTheBodyToTheSamePlaceInTheSameTimeAnywhere) {
    constexpr float far = 3.12f;               // as the clip goes, less its beginning, which fades in
    struct { const char* where; float slope; vector3 up, forward; float way; const char* settings; } cases[] = {
        {"on the level", 0, vector3::up, vector3::forward, far, ""},
        {"on the level, by velocity", 0, vector3::up, vector3::forward, far, R"(, "actionUsesMovement": true)"},
        {"downhill", 15, vector3::up, vector3::forward, far / std::cos(15 * degreesToRadians), ""},
        {"uphill", -15, vector3::up, vector3::forward, far / std::cos(15 * degreesToRadians), ""},
        {"against a wall", 0, vector3::up, vector3::right, 1.2f, ""},
        {"on a wall", 0, vector3::left, vector3::down, far, ""},
        {"on a wall, by velocity", 0, vector3::left, vector3::down, far, R"(, "actionUsesMovement": true)"},
        {"in the air", 0, vector3::up, vector3::forward, far, R"(, "checkIfPlayerOnGround": false, "disablePlayerGravity": true)"},
    };
    for (const float rate : {30.f, 60.f, 144.f}) {
        beginOnPlain(rate);
        playAt(rate);
        const auto floor = build(R"({ "localPosition": [0, 199.5, 0], "localScale": [40, 1, 40], "boxCollider": {} })");
        build(R"({ "localPosition": [1.525, 200, 0], "localScale": [0.05, 40, 40], "boxCollider": {} })");
        for (const auto& c : cases) {
            SCOPED_TRACE(c.where + (" at " + toText(rate)));
            floor->transform.setEulerAngles({c.slope, 0, 0});
            player().gravityManager->changeGravityDirectionDirectly(c.up, false);
            play(1.5f);
            body().setPose(c.up == vector3::up ? vector3{0, 200.1f, 0} : vector3{1.45f, 210, 0}, rotation::looking(c.forward, c.up));
            play(0.7f);
            if (c.where == std::string("in the air")) body().move(vector3::up * 3);
            const vector3 start = body().position();
            act("{" + roll + c.settings + "}");
            EXPECT_NEAR(untilOver(), 0.9f, 0.035f);
            EXPECT_NEAR(distance(body().position(), start), c.way, 0.05f);
            EXPECT_LT(angleBetween(body().position() - start, c.forward), std::fabs(c.slope) + 1);
        }
    }
}
