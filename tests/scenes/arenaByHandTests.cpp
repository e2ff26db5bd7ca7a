#include "platform/scene/loading.h"
#include "tests/support/newcomer.h"
#include "tests/support/testScene.h"

/// The arena, fought through by keys and mouse. Who plays here isn't good at it: he dies now and then, but always gets on.
class arenaByHand : public testScene {
protected:
    void SetUp() override { begin("arena"); }

    void begin(const char* scene) {
        loadScene(findOrListScene(scene));
        seconds(1);
        hands.emplace(world().find("players/Player 1"), world().find("story/goal"), 0.3f, 1);
        body = world().find("players/Player 1/body");
    }

    template <class F>
    void playUntil(F isReached, float atMost) {
        for (float time = 0; time < atMost && !isReached(); time += step) hands->play(step), frames(1);
        EXPECT_TRUE(isReached()) << "at z " << z() << " he " << hands->does;
        EXPECT_LT(hands->deaths, 5);
    }

    float z() const { return body->transform.position().z; }

    /// He has taken what lies on the bench, and seen the camp; all gates behind him stand open.
    void armAndGoTo(float there) {
        playUntil([&] { return z() > 8; }, 30);
        for (const char* gate : {"story/campGate", "story/marketGate"})
            if (const auto g = world().find(gate); g->transform.position().z < there) g->send("openDoors");
        for (const float stop : {20.f, there}) body->transform.setPosition({0, 0.1f, stop}), seconds(0.1f);
    }

    std::optional<newcomer> hands;
    ref<sceneObject> body;
};

TEST_F(arenaByHand, fightsThroughTheCamp) {
    playUntil([&] { return z() > 53; }, 240);
}

TEST_F(arenaByHand, fightsThroughTheCampWhileAPartnerWaits) {
    begin("arenaForTwo");
    playUntil([&] { return z() > 53; }, 240);
}

TEST_F(arenaByHand, fightsThroughTheMarket) {
    armAndGoTo(54);
    playUntil([&] { return z() > 88; }, 240);
}

TEST_F(arenaByHand, climbsTheTowerAndBeatsTheCaptain) {
    armAndGoTo(89);
    playUntil([] { return world().find("story/screen/end")->isActiveInScene(); }, 240);
}
