#include "camera/playerCamera.h"
#include "character/traversal/jetpackSystem.h"
#include "character/traversal/paragliderSystem.h"
#include "core/playerSphereModeSystem.h"
#include "damage/health.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "platform/graphics/camera.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiText.h"
#include "tests/character/playedCourse.h"
using enum keyCode;

/// A player who knows the course: he turns to where he wants to go with the mouse and presses keys by where he is.
/// Places are those of the course's own data.
class allWays : public playedCourse {
public:
    void begin(float framesPerSecond) {
        oneFrame = 1 / framesPerSecond;
        beginAt("yard/ways/start", framesPerSecond);
    }

    ref<sceneObject> thing(const std::string& name) const { return world().find("yard/ways/" + name); }

    template <class T>
    T& part() const {
        return *player().object().get<T>();
    }

    vector3 at(vector3 place) const { return world().find("yard/ways")->transform.pointToWorld(place); }

    vector3 here() const { return world().find("yard/ways")->transform.pointToLocal(body().position()); }

    float farFrom(vector3 place) const { return length(projectOnPlane(place - here(), vector3::up)); }

    transform& eye() const { return rig().getMainCamera()->object().transform; }

    float aside(vector3 place) const {
        return signedAngle(projectOnPlane(eye().forward(), vector3::up), projectOnPlane(at(place) - body().position(), vector3::up),
                vector3::up);
    }

    /// One frame, in which he turns toward a place.
    void look(vector3 place) {
        const float up = angleBetween(eye().forward(), vector3::up) - angleBetween(at(place) - eye().position(), vector3::up);
        hands.moveMouse({clamp(aside(place) * 4, -60, 60), clamp(up * 4, -60, 60)});
        play(oneFrame);
    }

    /// Holds the keys and looks there until that is so; false when it never comes.
    bool until(const std::function<bool()>& isSo, const std::vector<keyCode>& keys, vector3 seen) {
        for (keyCode k : keys) hands.press(k);
        float time = 0;
        for (; time < 12 && !isSo(); time += oneFrame) look(seen);
        for (keyCode k : keys) hands.release(k);
        return time < 12;
    }

    bool turnTo(vector3 place) {
        return until([&] { return std::fabs(aside(place)) < 2; }, {}, place);
    }

    bool go(vector3 place) {
        place.y = here().y + 1.4f;
        return turnTo(place) && until([&] { return farFrom(place) < 0.4f; }, {W}, place);
    }

    void climb() {
        ASSERT_TRUE(go({-15.4f, 0, 3.2f}));
        ASSERT_TRUE(until([&] { return here().y > 6.55f && player().playerOnGround; }, {W}, {-15.4f, 7, 9}));
    }

    void runAlongTheWall() {
        const vector3 ahead = {20, 8, 8.95f};
        ASSERT_TRUE(go({-16.6f, 0, 8.95f}) && turnTo(ahead));
        ASSERT_TRUE(until([&] { return here().x > -13.7f; }, {W}, ahead));
        ASSERT_TRUE(until([&] { return player().wallRunningActive; }, {W, Space}, ahead));
        ASSERT_TRUE(until([&] { return here().x > 0; }, {W}, ahead));
        play(0.5f);
        ASSERT_NEAR(here().y, 4.9f, 0.05f);
    }

    void dive() {
        ASSERT_TRUE(go({4.6f, 0, 7}));
        play(1.5f);
        ASSERT_TRUE(player().swimModeActive || player().currentAirID == 5);
        ASSERT_TRUE(until([&] { return here().y < 0.4f; }, {C}, {12, 1, 7}));
        ASSERT_TRUE(until([&] { return here().x > 10.2f; }, {W}, {12, 1.4f, 7}));
        ASSERT_TRUE(until([&] { return here().y > 2.9f; }, {Space}, {16, 3, 7}));
        play(1);
        ASSERT_TRUE(until([&] { return here().x > 11.6f; }, {W}, {16, 5, 7}));
        tap(Space);
        play(3);
        ASSERT_NEAR(here().y, 4.9f, 0.05f);
    }

    void riseToTheRoof() {
        ASSERT_TRUE(go({14.9f, 0, 7}));
        ASSERT_TRUE(part<jetpackSystem>().jetPackEquiped);
        ASSERT_TRUE(until([&] { return here().y > 13.2f; }, {Space}, {8, 14, 7}));
        ASSERT_TRUE(until([&] { return here().x < 11.2f; }, {W, Space}, {8, 14, 7}));
        play(2);
        ASSERT_NEAR(here().y, 12.24f, 0.05f);
    }

    void riseBeyondTheTower() {
        ASSERT_TRUE(go({14.9f, 0, 7}));
        ASSERT_TRUE(until([&] { return here().y > 13.2f; }, {Space}, {25, 14, 7}));
        ASSERT_TRUE(until([&] { return here().x > 19; }, {W, Space}, {25, 14, 7}));
    }

    void glideThroughTheWind() {
        const vector3 wind = {3.5f, 12, -0.5f}, platform = {-9, 11, -3};
        ASSERT_TRUE(go({8, 0, 5.3f}) && turnTo(wind));
        ASSERT_TRUE(until([&] { return !player().playerOnGround; }, {W}, wind));
        hands.press(Space);  // until he has landed
        ASSERT_TRUE(until([&] { return farFrom(wind) < 1.6f; }, {W}, wind));
        ASSERT_TRUE(part<paragliderSystem>().paragliderModeActive && !part<jetpackSystem>().jetPackEquiped);
        ASSERT_TRUE(until([&] { return here().y > 13.2f; }, {}, platform));
        ASSERT_TRUE(until([&] { return here().x < -7.5f; }, {W}, platform));
        hands.release(Space);
        play(1.5f);
        ASSERT_NEAR(here().y, 10, 0.05f);
    }

    void rollThroughThePipe() {
        const auto& ball = part<playerSphereModeSystem>();
        ASSERT_TRUE(go({-10.6f, 0, -6.5f}));
        ASSERT_TRUE(until([&] { return ball.usingSphereMode; }, {W}, {0, 10.5f, -6.5f}));
        ASSERT_TRUE(until([&] { return !ball.usingSphereMode; }, {W}, {30, 5, -6.5f}));
        play(1);
        ASSERT_GT(here().x, 10.4f);
    }

private:
    float oneFrame = step;
};

TEST_F(allWays, tellWhomTheyTakeHisFlight) {
    begin(50);
    play(0.5f);
    const auto& news = part<pickUpsScreenInfo>().textList;
    ASSERT_EQ(news.size(), 1u);
    EXPECT_EQ(news[0]->pickupText->object().getBelow<uiText>()->text(), "No floating up here");
    tap(F);
    play(1);
    EXPECT_TRUE(player().playerOnGround);
}

TEST_F(allWays, leadFromTheLadderToTheFlag) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate) + " frames a second");
        begin(rate);
        for (const auto stage : {&allWays::climb, &allWays::runAlongTheWall, &allWays::dive, &allWays::riseToTheRoof,
                     &allWays::glideThroughTheWind, &allWays::rollThroughThePipe}) {
            (this->*stage)();
            if (HasFatalFailure()) return;
        }
        EXPECT_TRUE(thing("goal/door")->isActiveInScene());
        ASSERT_TRUE(go({15.4f, 0, -6.5f}));
        play(3);
        EXPECT_TRUE(thing("goal/cheers")->isActiveInScene() && !thing("goal/door")->isActiveInScene());
        EXPECT_GT(thing("goal/flag/cloth")->transform.position().y, 6);
        EXPECT_EQ(player().currentAirID, -1);
    }
}

class pipeForBalls : public testScene {};

TEST_F(pipeForBalls, staysOpenForWhoRollsBehindAnother) {
    build(R"({ "template": "playground/ways/pipe" })");
    ref<sceneObject> ball;
    for (int times = 0; times < 2; ++times) {
        ball = build(R"({ "template": "steered/sphere", "localPosition": [0, 11.3, 0] })");
        ball->get<rigidBody>()->setVelocity({3, -1, 0});
        seconds(1.5f);
    }
    seconds(3);
    EXPECT_LT(ball->transform.position().y, 6);
}

TEST_F(pipeForBalls, closesOnNobodyWhoRestsInIt) {
    build(R"({ "template": "playground/ways/pipe" })");
    const auto ball = build(R"({ "template": "steered/sphere", "localPosition": [0, 11.3, 0] })");
    ball->get<rigidBody>()->setVelocity({3, -1, 0});
    const auto lid = world().find("pipe/slide/lid");
    for (int i = 0; i < 40 && ball->transform.position().x < 2; ++i) seconds(0.1f);
    const vector3 place = ball->transform.position();
    for (int i = 0; i < 12 * 60; ++i) ball->transform.setPosition(place), ball->get<rigidBody>()->setVelocity({}), frames(1);
    EXPECT_FALSE(lid->isActive());
    seconds(3);
    EXPECT_LT(ball->transform.position().y, 6);
}

/// The wind lifts him from the ground, but nobody who has not been on the tower; and the pipe stays shut for feet.
TEST_F(allWays, leadOnAfterAFall) {
    const vector3 fan = {3.5f, 0.2f, -0.5f}, platform = {-9, 11, -3};
    begin(60);
    body().setPosition(at(fan));
    play(1);
    tap(Space);
    play(1.5f);
    EXPECT_LT(here().y, 0.2f);

    body().setPosition(at({8, 12.3f, 5}));
    ASSERT_TRUE(until([&] { return here().y < 11; }, {W}, {8, 12, -10}));
    play(2);
    EXPECT_EQ(player().healthManager->healthAmount, 100);
    ASSERT_TRUE(go(fan));
    tap(Space);
    play(0.4f);
    hands.press(Space);
    ASSERT_TRUE(until([&] { return here().y > 13.2f; }, {}, platform));
    ASSERT_TRUE(until([&] { return here().x < -7.5f; }, {W}, platform));
    hands.release(Space);
    play(1.5f);
    EXPECT_NEAR(here().y, 10, 0.05f);

    body().setPosition(at({-4.5f, 10.3f, -6.5f}));
    for (int i = 0; i < 100; ++i) hold({W}, 0.02f), look({30, 5, -6.5f});
    EXPECT_LT(here().x, -2);
}

/// Beyond the tower he keeps it as long as he is up there, and comes down unhurt.
TEST_F(allWays, leadPastTheRoofByJetpack) {
    begin(60);
    body().setPosition(at({12.8f, 5, 7}));
    riseBeyondTheTower();
    EXPECT_TRUE(part<jetpackSystem>().jetPackEquiped);
    play(5);
    EXPECT_TRUE(player().playerOnGround);
    EXPECT_EQ(player().healthManager->healthAmount, 100);
}
